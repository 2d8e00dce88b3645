// The bank reconciliation: the ledger's lines beside those of the bank's statement. Its definition's header fields are
// the ledger's columns, its grid columns the bank's. Only the step ShowModal of a script shows it.
#pragma once

#include "forms/frame/FormFrame.h"
#include "forms/reconcile/ReconcileCall.h"

class FilterTags;
class QLabel;

class ReconcileWindow : public FormFrame, public ReconcileHost {
public:
    ReconcileWindow();
    ~ReconcileWindow() override;

    // CommandWindow
    void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                    QString& result) override;
    GridTable* memoryRows() override { return &state.RData; }

    // ReconcileHost
    GridTable& bankRows() override;
    void showRows() override;
    void showFilter(const QList<FilterWords>& words) override;
    void showOutcome(const QString& text) override { statusStrip().setFacts(text); }
    void showLeftOut(const QString& why, const QStringList& rows) override;
    void forgetLeftOut() override;

private:
    FormLayout buildLayout() override;
    std::vector<ToolButton> toolButtons() const override { return {Tools::find}; }
    void built() override;
    bool load() override;
    void shown() override;
    bool takeKey(const QKeyEvent& key) override;
    QString runColumnEvent(TZyColumn& column, int col, int row) override;
    bool mayClose() override;
    void closed() override;

    void setUpSide(TZyStringGrid& side, TZyStringGrid& other);
    void showPartner(GridTable& from, GridTable& other);
    void sortBy(TZyColumn& column);
    void changeSide();

    TZyStringGrid* m_bank;
    QLabel* m_leftOut;
    FilterTags* m_filterValues;
    const TZyColumn* m_sortedUpBy = nullptr;
    bool m_inColumnEvent = false, m_following = false;
};

const CommandTable& reconcileCommands();
