// The window of a document: header fields round a grid of rows. Invoices, documents whose definition has Type 19 and
// quick sales share this class. Its DocumentProfile says how they differ.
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

    static DocumentWindow* topmost();  // the document window that was in front last; null: none is open
    QString showForm(int objectId, const QString& option1, const QString& option2) override;
    void ShowFromSanad(const DocumentToShow& document);

    void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                    QString& result) override;
    void focusCell(const QString& field, int row) override;

    // functions of DocumentView, which commands call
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
    void awaitAgain() override;
    void focusMarkedField(const QString& which) override;
    void pressEnterInGrid() override;
    bool saveForgotten() override;
    bool startNextPaper() override;
    void storeRowPanel() override;
    void showMarks() override;
    void showBalanceNote(const QString& text) override { toolStrip().setNote(text); }
    void showDone(const QString& text) override { toolStrip().setNote(text, true); }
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
    bool awaitsNextPaper() override;
    bool beginsWithList() override;
    int untouchedFrom() const override;
    PastedInto pastedInto() override;
    bool isInFront() const override { return topmost() == this; }
    QString runColumnEvent(TZyColumn& column, int col, int row) override;
    void picked(const TZyColumn& column, const QString& code) override;
    bool mayClose() override;
    void closed() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool mayOpen() const;
    void keepKinds(const DocumentToShow& document, int kind);
    void relinkVouchers();

    // defined in DocumentWindowEvents.cpp
    void connectGrid();
    void endRow();
    bool typesIntoRows(const QKeyEvent& event);
    void rememberHeader();
    bool noteEntered(const TZyColumn& column, int row);

    // defined in DocumentNextPaper.cpp
    void awaitNextPaper(int row);
    bool leavesNextPaper(const QKeyEvent& key);
    bool refusesFigure(TZyColumn& field, const QString& typed);
    bool beginNextPaper(TZyColumn& field);
    bool beginNextWithRow(const TZyColumn& column, int row);
    bool beginNextWithNumber(TZyColumn& field);
    bool hasCorrections(const QString& typedInto = {}) const;
    bool hasOnlyPayment();
    bool savesForgotten();
    bool savePaper();
    // True: the paper on show is new, and startNextPaper() has begun it after a stored one.
    bool isBegunBehind() const { return m_state.last.number != 0; }
    bool isWhoseSettled();
    bool isPaperSettled();
    bool putLastPartyRight();
    // Name of the party that loses the stored document by a save. "": none does, or the user has said that he corrects
    // the document.
    QString nameOfFormerParty();

    const DocumentProfile& m_traits;
    DocumentState m_state;
    Showing m_showing = Showing::Modal;
    QLabel* m_picture;
    ColumnLook m_look{*this};
    QStringList m_savedHeader;  // texts of the header fields when the document was last saved, loaded or begun
    // The script that saved, loaded or began the document still runs, so what it writes isn't unsaved work.
    bool m_settling = false;
    int m_typedCol = 1;  // column of the rows in which the user has typed or scanned last
    int m_lastSanadNum = 0;
    // Number of the paper that putLastPartyRight() has asked about last; 0: none. A second time, Enter answers "No".
    int m_lastPutRight = 0;
    bool m_entersEqualFees = false;
    bool m_keepsPayment = false;     // the user has just said that this payment isn't to be saved before the next paper
    bool m_awaitsAgain = false;      // the running scan isn't entered: awaitAgain() has placed the cursor
    TZyColumn* m_leaving = nullptr;  // column whose cell or field is being left; null: none
};
