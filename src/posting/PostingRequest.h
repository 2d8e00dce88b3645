// What a posting is asked to do: which vouchers may receive the document's lines, and how its old lines are found.
// Scripts give both as texts.
#pragma once

#include "catalog/FormInfo.h"
#include "posting/vouchers/VoucherSeries.h"

#include <memory>

// Differences between SaveToSanad (firstPosting) and EditToSanad (repeatedPosting). Both commands post new documents as
// well as documents that were posted before.
struct PostingProfile {
    bool ledgerOnly = false;           // seeks old lines and headers among the ledger's vouchers, not those of stores
    bool refusesStrays = false;        // may refuse to post if a cut-off save left lines under another document id
    bool searchesSecondField = false;  // seeks a posted document's old lines by secondField, too, if its id finds none
    bool marksOldLines = false;        // old lines found by the document id stay in the voucher, without amounts
    bool keepsPlace = false;   // new lines take the place of the old ones; no effect if the request has a `field`
    bool keepsStamps = false;  // new lines keep the first old line's user, date and time (SNDOpt, SNDDate, SNDTime)

    bool takesInvoiceDate = false;   // a document's window posts by the date in its header if the request names none
    bool asksAboutDate = false;      // a document may leave a voucher of another date: the user or followsDay decides
    bool movesOn = false;            // without old lines: takes a new voucher if the chosen one's state forbids changes
    bool datesEmptyVoucher = false;  // a voucher that has no lines yet is dated anew, like a new one

    bool mergesLines = false;  // PostingMode::Rules: option SanadNotTekrari adds up neighbouring lines that are alike
    bool heedsEditMarks = false;      // PostingMode::Rows: EditedRowsMark limits the posting to edited rows
    bool marksKind114 = false;        // PostingMode::RowsThenSums: NoeSabt defaults to 1 for rows of document kind 114
    bool narrowsRulesToPage = false;  // rows on a page need rules with its TabName, except in PostingMode::Rules
    bool storesRowKinds = false;      // lines hold their row's kinds (STypeTarkibi…), except in PostingMode::Rules
    // with PostingMode::Rows, the column Edited counts how often the document was posted again
    bool countsEdits = false;
    // in the second database each row gets its own document id in PostingMode::RowsThenSums, too
    bool idForRowsBeforeSums = false;

    bool verifies = false;
    bool copiesOpeningToHistory = false;
    bool returnsLineKeys = false;  // writes the keys of the new lines into the grid's column DocCode, in every mode
    bool closesRows = false;       // posted rows can't be edited until the window loads them again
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
                                             .marksKind114 = true};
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

// Value of SanadSaveRowSwitch with which a window tells the posting to leave the cursor in its row.
inline constexpr int cursorStays = 63102;

struct PostingRequest {
    VoucherSeries vouchers;  // vouchers among which the posting chooses
    QString field;           // column by which the old lines are found; "": by the document id
    QString value;
    // Column by which SaveToSanad seeks a posted document's old lines if the document's id finds none. "": it then
    // refuses to post.
    QString secondField;
    bool checksForStrays = true;
    bool evenWithoutAmounts = false;
    bool opening = false;  // true: the document consists of opening entries

    QString PostingDate{};           // date that decides on the voucher; "": the document's own, or the working date
    QString PostingYearMode{};       // "newyear": posts into the year that is being opened
    bool EditedRowsMark = false;     // true: SaveToSanad in PostingMode::Rows posts only rows with a mark in CellEdit
    int SanadSaveRowSwitch = 0;      // cursorStays, or 0: the cursor goes through the posted rows
    int MasterSaveSanadNum = 0;      // voucher that the document may join (see postsIntoLastVoucher); 0: none
    int DocumentDetailSanadNum = 0;  // voucher from which the document's window was opened, until it posts; 0: none
    int NewYearSanadNum = 0;         // voucher of the second database, from recognizeField "column-N"; 0: none
    bool followsDay = false;         // a document whose date isn't its voucher's moves to another voucher unasked

    std::shared_ptr<const struct PostingPlan> plan{};  // plan made by planPosting(); null: the posting plans by itself

    // `tables`: table of the voucher lines, or "lines-headers"; "": the usual tables.
    // `recognizeField`: column by which the old lines are found; "": the document id finds them; "NoChek": the same,
    // without a search for lines of a cut-off save; "column-N": the lines go to voucher N of the second database.
    // `recognizeValue`: "value" or "value-second column"; with a third part, lines for the whole document are written
    // even without amounts.
    PostingRequest(const QString& tables, const QString& recognizeField, const QString& recognizeValue,
                   bool avalDore = false, const QString& yearMode = {});
    void setValue(const QString& recognizeValue);
};

QString yearOfNewDocuments();  // the year that is being opened, else the year that the user works in

// Lends the form the posting's year. Afterwards it puts the cursor back into its row and, unless the posting was
// completed, gives the form its former document kinds.
class PostingScope {
public:
    PostingScope(TFormInfo& form, const PostingRequest& request);
    ~PostingScope();
    PostingScope(const PostingScope&) = delete;
    PostingScope& operator=(const PostingScope&) = delete;

    void completed() { m_completed = true; }

private:
    TFormInfo& m_form;
    bool m_completed = false;
    int m_currentRow = 0;
    struct Kinds {
        int aType, sType, vType;
        QString aText, sText, vText;
    } m_kinds;
};
