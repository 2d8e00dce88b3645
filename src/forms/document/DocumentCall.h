// The document window as its commands see it: the shared state, and a few functions. call.stop() ends a script, and
// call.abandon() also skips the steps that a script runs at its end.
#pragma once

#include "actions/Call.h"
#include "catalog/ActiveYear.h"
#include "forms/document/CardMoney.h"
#include "forms/document/DocumentLocks.h"
#include "forms/document/DocumentProfile.h"
#include "forms/document/ScannedUnits.h"
#include "forms/document/StoredRows.h"
#include "toolkit/values/Amount.h"

#include <QSet>

#include <map>

// Money on the party's account from before the document, which pays for it in full or in part. See
// payments/OpenToday.h.
struct MoneyBefore {
    QString party = {};
    Amount amount = {};                     // 0: the user said that the money is for something else
    Amount paid = {};                       // stored payments, which this money doesn't replace
    Amount due(const Amount& total) const;  // what cash and card must add up to, so that nothing stays open
};

struct BeforeKey;  // see payments/PaymentKeys.cpp

// After "All cash" or "All by card", one payment keeps taking what the other leaves of the total, even if the total
// changes.
struct RestOfTotal {
    QString amount = {}, other = {}, total = {};  // header fields; `amount` is empty while no payment follows
    Amount left = {};                             // value that the program gave to `amount`; any other value was typed
    Amount otherStored = {};                      // the other payment as stored, when the key was pressed
    std::optional<Amount> counted = {};           // cash that somebody counted, the most that `amount` takes
    std::optional<MoneyBefore> before = {};       // the user's answer about money from before
    bool wasPressed = false;                      // "All cash" or "All by card" was pressed since the document was read
    std::shared_ptr<const BeforeKey> beforeKey = {};  // what the next key brings back first
};

// Care for stocks that a save or deletion takes below zero. Looks: it asks or refuses. Accepted: the user said Yes.
enum class StockCare { None, Looks, Accepted };

// The stored document from which the user has typed on into a new one. If he saves the new one with nothing but a
// party, he probably meant to correct the party of this one.
struct LastPaper {
    int number = 0;
    QString party = {};
    RestOfTotal rest = {};    // payment that follows the document's total
    bool mayBeMeant = false;  // the user began with a party and no date, as in a correction
};

struct DocumentState {
    TFormMode FactorMode = FmNewMode;  // FmEditMode: the document on show is stored
    TFormMode FMode = FmNewMode;       // mode of the grid; FmViewMode: no right to insert
    int MasterNum = 0;                 // the document's number; the header may hold another that the user has typed
    QString numberField = QStringLiteral("FactorNum");
    QString CondFactor;  // SQL condition of the last load, with year and user
    QString MasterSubjectCode;
    bool FromSanadFlg = false;  // opened from a voucher line
    // Id of the document behind the voucher line, and its kind ("atype=11") if the line has another.
    QString ownId, ownKinds;
    qint64 copyId = 0;  // id of the last copy that was saved under other kinds; the header shows this id
    QString lastEdit;   // user and time of the last save that this window knows
    LastPaper last;
    // Views of rows that forbid a deletion, with the column that names such a row.
    std::map<QString, QString> continuedIn;
    ScannedUnits scannedUnits;
    QSet<int> scannedRows;  // ids of rows that hold only scans, nothing typed
    bool hasScans = false;  // something was scanned since the document was read or begun
    StoredRows storedRows;
    int readBy = 0;              // number of the script that last read the document
    bool scans = false;          // the text that is being written into the rows comes from a scanner
    bool hasUnreadRows = false;  // the stored document has rows that this form doesn't show and a save would delete
    DocumentLock lock;

    // values that a save needs

    // Header fields, with the values that come back if the script doesn't save.
    std::vector<std::pair<QString, QString>> untilSaved;
    StockCare stockCare = StockCare::None;
    RestOfTotal rest;
    CardMoney card;
    QString paidByWalkIn;       // "FactorId SubjectCode" for which the user confirmed the walk-in customer's payment
    QStringList mayCountTwice;  // goods or money that other papers have, too, and the user let stand
    qint64 begunFrom = 0;       // id of the stored document that was changed into this new one
    QHash<QString, QString> bought;  // newest purchase of each item, as "price id"; "": never bought
    bool ShowSaveFactor = true;      // true: a message tells the user of each save
    int RasidNumNew = 0;             // RasidNum, which links header and voucher, after the last save

    // values of printing and other commands for later steps
    bool RunPrint = false;
    int ReportID = 0;
    QString SubjectCode, SubjectNameFactor, ParamVar;
};

class Typist;

class DocumentView {
public:
    virtual ~DocumentView() = default;

    virtual const DocumentProfile& traits() const = 0;
    virtual DocumentState& state() = 0;
    virtual Typist& typist() = 0;
    virtual int& LastSanadNum() = 0;  // the voucher of the last save; 0 when a script starts and ends

    // Unsaved work is a changed row (the grid's Modify), or a header field that differs from its value at markSaved().
    // The number doesn't count, nor do the fields `but`, such as one in which another document was looked up.
    virtual bool hasUnsavedWork(const QStringList& but = {}) const = 0;
    virtual void markSaved() = 0;  // header values that the running script still writes don't count as changes
    virtual QString savedHeader(const TZyColumn& field) const = 0;  // the field's value when markSaved() was called
    virtual void scriptEnded() = 0;

    virtual bool finishCell() = 0;  // stores a typed cell and runs its exit script, once; false: the script refused
    virtual void keepCursor() = 0;  // the cell or field whose exit script is running isn't left
    virtual void focusMarkedField(const QString& which) = 0;  // "1": the second marked field
    virtual void pressEnterInGrid() = 0;
    virtual void startNextPaper() = 0;  // begins a new document, as the key for that does
    virtual void storeRowPanel() = 0;   // copies the fields above the grid into every row

    virtual void showMarks() = 0;                           // badges "has a note" and "final", by the header
    virtual void showBalanceNote(const QString& text) = 0;  // a text in the tool strip, until the next key or click
    virtual void showRowCount(int count) = 0;
    virtual void showPicture(const QString& file) = 0;  // a missing file clears the picture
    virtual void setTitleHeight(int height) = 0;
};

struct DocumentCall : Call {
    explicit DocumentCall(Call& call);

    DocumentView& view;
    DocumentState& state;
    const DocumentProfile& profile;

    bool hasHeader(QStringView field) const;
    QString header(QStringView field) const;  // trimmed text of a header field; "": no such field
    void setHeader(QStringView field, const QString& text) const;
    QString titleOf(const QString& field) const;

    TZyQuery query() const;        // a new query on the database of the form's definition
    void abandon() const;          // ends the script without its closing steps
    void noteCurrentItem() const;  // stores the current row's item as CurrentMaterialCode
};

QString kindCondition(int sType, int aType, int vType);

// First empty required cell of the row; null: none.
const TZyColumn* missingColumn(const GridTable& grid, int row, const DocumentProfile& profile);
bool reachedRowLimit(const GridTable& grid);  // limit from the option FactorCount; true: a message told the user
