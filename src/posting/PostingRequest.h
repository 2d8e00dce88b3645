// What a posting is asked for, read from the texts that scripts pass: which tables receive the lines, and how the
// document's earlier lines are found.
#pragma once

#include "catalog/FormInfo.h"

#include <QString>

// The first posting of a saved document and the posting of an edited one are the same but for this.
struct PostingProfile {
    // the old lines
    bool ledgerOnly = false;           // lines and headers of stores are none of its business
    bool refusesStrays = false;        // lines of the same invoice under another id
    bool searchesSecondField = false;  // when the id finds nothing
    bool marksOldLines = false;        // found by id, they stay in the voucher without amounts
    bool keepsPlace = false;           // of lines found by id
    bool keepsStamps = false;          // who first posted the document
    // the voucher
    bool takesInvoiceDate = false;   // of the document on show, when the caller gave none
    bool asksAboutDate = false;      // … whether a document of another date wants a voucher of its own
    bool movesOn = false;            // to a new voucher when the chosen one may not be changed, else it gives up
    bool datesEmptyVoucher = false;  // one without lines takes the document's date
    // the new lines
    bool mergesLines = false;          // equal neighbours, option SanadNotTekrari
    bool heedsEditMarks = false;       // while EditedRowsMark is set, only rows with a CellEdit mark are posted
    bool skipsOnlineRows = false;      // rows that were written when they were typed
    bool marksOpeningRows = false;     // NoeSabt of kind 114
    bool narrowsRulesToPage = false;   // each page of the window has rules of its own
    bool storesRowKinds = false;       // the …Tarkibi columns
    bool countsEdits = false;          // Edited
    bool idForRowsBeforeSums = false;  // in the second database each row is a document, also where sums follow
    // afterwards
    bool verifies = false;
    bool copiesOpeningToHistory = false;
    bool returnsLineKeys = false;  // into DocCode of the rows, in every mode
    bool closesRows = false;       // posted rows can't be edited
};
inline constexpr PostingProfile firstPosting{.ledgerOnly = true,
                                             .refusesStrays = true,
                                             .searchesSecondField = true,
                                             .keepsPlace = true,
                                             .keepsStamps = true,
                                             .takesInvoiceDate = true,
                                             .asksAboutDate = true,
                                             .mergesLines = true,
                                             .heedsEditMarks = true,
                                             .skipsOnlineRows = true,
                                             .marksOpeningRows = true};
inline constexpr PostingProfile repeatedPosting{.marksOldLines = true,
                                                .movesOn = true,
                                                .datesEmptyVoucher = true,
                                                .narrowsRulesToPage = true,
                                                .storesRowKinds = true,
                                                .countsEdits = true,
                                                .idForRowsBeforeSums = true,
                                                .verifies = true,
                                                .copiesOpeningToHistory = true,
                                                .returnsLineKeys = true,
                                                .closesRows = true};

inline constexpr int cursorStays = 63102;  // as SanadSaveRowSwitch: the posting doesn't move the window's current row

struct PostingRequest {
    QString lineTable = QStringLiteral("Documents"), headerTable = QStringLiteral("Sanads");
    QString field;  // column that identifies the document's lines; "" = by its document id
    QString value;
    QString secondField;  // searched when the id finds nothing
    bool checksForStrays = true;
    bool evenWithoutAmounts = false;
    bool intoSecondDatabase = false;  // opening entries of the next year, under a given voucher number
    int presetNumber = 0;
    bool opening = false;  // the lines keep their place and year

    PostingRequest(const QString& tables, const QString& recognizeField, const QString& recognizeValue, bool avalDore);
};

// Puts everything back that a posting switches for its duration, on every way out: fiscal year, network option, tables,
// date, the grid's current row, and the kind codes of the form unless the posting was completed.
class PostingScope {
public:
    PostingScope(TFormInfo& form, const PostingRequest& request);
    ~PostingScope();
    PostingScope(const PostingScope&) = delete;
    PostingScope& operator=(const PostingScope&) = delete;

    void completed() { m_completed = true; }

private:
    void switchToNextYear();

    TFormInfo& m_form;
    QString m_activeYear;
    QString m_softwareKind;
    bool m_withoutNetwork = false, m_completed = false;
    int m_currentRow = 0;
    struct Kinds {
        int aType, sType, vType;
        QString aText, sText, vText;
    } m_kinds;
};
