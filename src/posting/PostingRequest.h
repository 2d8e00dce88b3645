// What a posting is asked for, read from the texts that scripts pass: which tables receive the lines, and how the
// document's earlier lines are found.
#pragma once

#include "catalog/FormInfo.h"
#include "posting/vouchers/VoucherSeries.h"

#include <memory>

// The first posting of a saved document and the posting of an edited one are the same but for this.
struct PostingProfile {
    // the old lines
    bool ledgerOnly = false;           // lines and headers of stores are none of its business
    bool refusesStrays = false;        // lines of the same invoice under another id
    bool searchesSecondField = false;  // when the id finds nothing
    bool marksOldLines = false;        // found by id, they stay in the voucher without amounts
    bool keepsPlace = false;           // of lines found by id
    bool keepsStamps = false;          // user and time of the first posting stay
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
    VoucherSeries vouchers;  // the vouchers that may receive the lines
    QString field;           // column that identifies the document's lines; "" = by its document id
    QString value;
    QString secondField;  // searched when the id finds nothing
    bool checksForStrays = true;
    bool evenWithoutAmounts = false;
    bool opening = false;  // the lines keep their place

    // Under the names by which scripts and windows hand them on, see ScriptPosting.h.
    QString PostingDate{};           // of the document; "": that of the header on show, else the working date
    QString PostingYearMode{};       // "newyear": into the year that is being opened, where nobody else works yet
    bool EditedRowsMark = false;     // only rows with a CellEdit mark are posted
    int SanadSaveRowSwitch = 0;      // or cursorStays
    int MasterSaveSanadNum = 0;      // voucher of the document before, which one without a date follows
    int DocumentDetailSanadNum = 0;  // voucher from which the document was opened
    int NewYearSanadNum = 0;         // voucher that the key field names
    bool followsDay = false;         // of a corrected document, as the user has said: he isn't asked about its voucher

    std::shared_ptr<const struct PostingPlan> plan{};  // made by planPosting(); null: the posting plans by itself

    //   tables           "" for Documents; "lines-headers" for other ones
    //   recognizeField   "" finds earlier lines by the document id; a column; "NoChek"; "column-N": opening entries for
    //                    voucher N of the next year's database
    //   recognizeValue   "value", "value-second column", "value-second column-0" (also lines without amounts)
    PostingRequest(const QString& tables, const QString& recognizeField, const QString& recognizeValue,
                   bool avalDore = false, const QString& yearMode = {});
    void setValue(const QString& recognizeValue);
};

QString yearOfNewDocuments();  // a year that is just being opened, else the active year

// Puts everything back that a posting changes in the window for its duration, on every way out: the grid's current row,
// the year of the form, and its kind codes unless the posting was completed.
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
