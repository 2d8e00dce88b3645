// The window of a document: header fields round a grid of rows. One class serves invoices, the second kind of document
// and the quick sale; its DocumentProfile says how they differ. Everything that the user does in it is a command.
#pragma once

#include "forms/document/DocumentCall.h"
#include "forms/frame/ColumnLook.h"
#include "forms/frame/FormFrame.h"

class QLabel;
struct DocumentToShow;

class DocumentWindow : public FormFrame, public DocumentView {
public:
    explicit DocumentWindow(const DocumentProfile& profile);
    ~DocumentWindow() override;

    static DocumentWindow* topmost();  // null: no document window is on show
    QString showForm(int objectId, const QString& option1, const QString& option2) override;
    void ShowFromSanad(const DocumentToShow& document);

    void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                    QString& result) override;
    void focusCell(const QString& field, int row) override;

    // DocumentView
    const DocumentProfile& traits() const override { return m_traits; }
    DocumentState& state() override { return m_state; }
    Typist& typist() override { return FormFrame::typist(); }
    int& LastSanadNum() override;
    bool hasUnsavedWork(const QStringList& but = {}) const override;
    void markSaved() override;
    QString savedHeader(const TZyColumn& field) const override;
    void scriptEnded() override;
    bool finishCell() override;
    void keepCursor() override;
    void focusMarkedField(const QString& which) override;
    void pressEnterInGrid() override;
    void startNextPaper() override;
    void storeRowPanel() override;
    void showMarks() override;
    void showBalanceNote(const QString& text) override { toolStrip().setNote(text); }
    void showRowCount(int count) override;
    void showPicture(const QString& file) override;
    void setTitleHeight(int height) override { titleStrip().setFixedHeight(std::max(0, height)); }

protected:
    void adjustContext() override;
    std::vector<ToolButton> toolButtons() const override;
    void built() override;
    bool load() override;
    Showing showing() const override { return m_showing; }
    void shown() override;
    bool takeKey(const QKeyEvent& event) override;
    void addRow() override;
    bool takeScan(const TZyColumn* column, const QString& keys) override;
    bool hasNextPaper() override;
    int untouchedFrom() const override;
    bool isInFront() const override { return topmost() == this; }
    QString runColumnEvent(TZyColumn& column, int col, int row) override;
    bool mayClose() override;
    void closed() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool mayOpen() const;
    void keepKinds(const DocumentToShow& document, int kind);
    void relinkVouchers();

    // DocumentWindowEvents.cpp
    void connectGrid();
    void rowEntered();
    void endRow();
    bool typesIntoRows(const QKeyEvent& event);
    void rememberHeader();

    // DocumentNextPaper.cpp
    bool beginNextPaper(const TZyColumn& column);
    bool beginsWithPick(const TZyColumn& column);
    QString dayOfNextPaper();
    bool isBegunBehind() const;
    bool isPaperSettled();
    bool putLastPartyRight();
    QString nameOfFormerParty();  // party that a save replaces by another; "": none, or the user was asked about it

    const DocumentProfile& m_traits;
    DocumentState m_state;
    Showing m_showing = Showing::Modal;
    QLabel* m_picture;
    ColumnLook m_look{*this};
    QStringList m_savedHeader;  // the header's values at the last save or load
    QString m_typedDay;         // date that the user has typed since the last save or load
    bool m_settling = false;    // the script that saved, loaded or began the document is still running
    int m_lastSanadNum = 0;
    int m_lastPutRight = 0;  // number of the paper whose party was corrected last by a new paper without rows
    bool m_entersEqualFees = false;
    TZyColumn* m_leaving = nullptr;  // the column whose exit script is running
};
