// Request for a posting, read from the texts that scripts pass: which tables receive the lines, and how the document's
// earlier lines are found.
#pragma once

#include "catalog/FormInfo.h"
#include "posting/vouchers/VoucherSeries.h"

#include <memory>

// Differences between the two ways to post: SaveToSanad (firstPosting) and EditToSanad (repeatedPosting).
struct PostingProfile {
    // Search and removal of the old lines
    bool ledgerOnly = false;           // lines and headers of stores (AnbarColCode) are left out
    bool refusesStrays = false;        // refuses to post if lines of the invoice have another document id
    bool searchesSecondField = false;  // finds old lines by a second column if the document id finds none
    bool marksOldLines = false;        // old lines found by document id stay in the voucher, without amounts
    bool keepsPlace = false;           // new lines take the place of old lines that were found by document id
    bool keepsStamps = false;          // new lines keep user and time of the document's first posting
    // Choice of the voucher
    bool takesInvoiceDate = false;   // takes the date of the document on show if the caller gives none
    bool asksAboutDate = false;      // asks if a document whose date isn't its voucher's moves to a new voucher
    bool movesOn = false;            // a new voucher replaces a chosen one that is final; false: the posting is refused
    bool datesEmptyVoucher = false;  // a voucher without lines takes the document's date
    // Making of the new lines
    bool mergesLines = false;          // merges neighbouring lines of one account and text (option SanadNotTekrari)
    bool heedsEditMarks = false;       // while EditedRowsMark is set, only rows with a CellEdit mark are posted
    bool skipsOnlineRows = false;      // leaves out rows that were written when they were typed
    bool marksOpeningRows = false;     // opening lines of kind 114 get the mark NoeSabt 1
    bool narrowsRulesToPage = false;   // each page of the window has posting rules of its own
    bool storesRowKinds = false;       // stores the kinds of each row in the …Tarkibi columns
    bool countsEdits = false;          // counts in the column Edited how often the document was posted again
    bool idForRowsBeforeSums = false;  // in the second database, each row has its own document id even if sums follow
    // Steps after the lines are written
    bool verifies = false;
    bool copiesOpeningToHistory = false;
    bool returnsLineKeys = false;  // rows get the keys of their lines in DocCode, in every posting mode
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

inline constexpr int cursorStays = 63102;  // value of SanadSaveRowSwitch: the current row stays

struct PostingRequest {
    VoucherSeries vouchers;  // the vouchers that may receive the lines
    QString field;           // column that identifies the document's lines; "" = by its document id
    QString value;
    QString secondField;  // column that is searched if the document id finds no lines
    bool checksForStrays = true;
    bool evenWithoutAmounts = false;
    bool opening = false;  // opening entries: their lines keep their place in the voucher

    // Values with the names by which scripts and windows hand them on, see ScriptPosting.h.
    QString PostingDate{};           // "": the date of the document on show, else the working date
    QString PostingYearMode{};       // "newyear": into the year that is being opened, where nobody else works yet
    bool EditedRowsMark = false;     // only rows with a CellEdit mark are posted
    int SanadSaveRowSwitch = 0;      // cursorStays, else the current row follows the posting
    int MasterSaveSanadNum = 0;      // voucher of the document before; a document without a date follows into it
    int DocumentDetailSanadNum = 0;  // voucher from which the document was opened
    int NewYearSanadNum = 0;         // voucher that recognizeField names, "column-N"
    bool followsDay = false;         // a document with another date moves to a new voucher unasked

    std::shared_ptr<const struct PostingPlan> plan{};  // plan made by planPosting(); null: the posting plans by itself

    //   tables           "" for Documents; "lines-headers" for other ones
    //   recognizeField   "" finds earlier lines by the document id; a column; "NoChek"; "column-N": opening entries for
    //                    voucher N of the next year's database
    //   recognizeValue   "value", "value-second column", "value-second column-0" (also lines without amounts)
    PostingRequest(const QString& tables, const QString& recognizeField, const QString& recognizeValue,
                   bool avalDore = false, const QString& yearMode = {});
    void setValue(const QString& recognizeValue);
};

QString yearOfNewDocuments();  // a year that is just being opened, else the active year

// Restores what a posting changes in the window meanwhile: the grid's current row, the form's year, and its kind codes
// unless the posting was completed.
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
