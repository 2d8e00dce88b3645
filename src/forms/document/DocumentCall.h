// Document windows as their commands see them: the shared state, and a few functions of the window. A script stops by
// call.stop(), or by call.abandon() when its closing steps must not run either.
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

// What lay on the party's account for the document before it was paid, see payments/OpenToday.h.
struct MoneyBefore {
    QString party = {};
    Amount amount = {};                     // none: it is for something else
    Amount paid = {};                       // with the document already, when the user was asked
    Amount due(const Amount& total) const;  // what cash and card come to once nothing is open
};

// Of "all in cash" or "all by card": the amount that goes on taking what the other one leaves of the total.
struct RestOfTotal {
    QString amount = {}, other = {}, total = {};  // header fields; without the first no amount does
    Amount left = {};                             // to the amount; anything else was typed
    Amount otherStored = {};                      // when the key was pressed
    std::optional<Amount> counted = {};           // by somebody: the amount never takes more
    std::optional<MoneyBefore> before = {};       // as the user has answered
    bool wasPressed = false;                      // since the document was read
};

enum class StockCare { None, Looks, Accepted };  // whether the running script's changes may take a stock below zero

// The stored document that typing on has left for the next one. Whoever saves that one with nothing but another party
// has corrected this one's.
struct LastPaper {
    int number = 0;
    QString party = {};       // its code
    RestOfTotal rest = {};    // "all in cash" goes on following its total
    bool mayBeMeant = false;  // the next one began with a party, and not with a day
};

struct DocumentState {
    TFormMode FactorMode = FmNewMode;  // FmEditMode once the document is a stored one
    TFormMode FMode = FmNewMode;       // of the grid; FmViewMode without the right to insert
    int MasterNum = 0;                 // the number that loading or "new" gave; the header may hold another, typed one
    QString numberField = QStringLiteral("FactorNum");
    QString CondFactor;  // of the last load, with year and user
    QString MasterSubjectCode;
    bool FromSanadFlg = false;  // opened from a voucher line
    QString ownId, ownKinds;    // the document behind that line, as "atype=11" where the window's is another
    qint64 copyId = 0;          // of the last copy under other kinds: the header took it over
    QString lastEdit;           // user and time of the last save that this window knows
    LastPaper last;             // of a new one that typing on began
    std::map<QString, QString> continuedIn;  // views that hold rows of a document that must stay, and what names them
    ScannedUnits scannedUnits;
    QSet<int> scannedRows;  // ids of those that hold scans alone: nobody has typed in them
    bool hasScans = false;  // since the document was read or begun
    StoredRows storedRows;
    int readBy = 0;              // the script that has read the document last
    bool scans = false;          // what is written into the rows comes from a scanner
    bool hasUnreadRows = false;  // the document has some that this form doesn't show, and a save would delete them
    DocumentLock lock;

    // saving
    std::vector<std::pair<QString, QString>> untilSaved;  // header fields with what they go back to without a save
    StockCare stockCare = StockCare::None;
    RestOfTotal rest;
    CardMoney card;                  // payments that the card terminal took for this document
    QString paidByWalkIn;            // "id account": so the user has answered since the last save
    QStringList mayCountTwice;       // what other papers have, too, as the user was asked and let it stand
    qint64 begunFrom = 0;            // id of the stored document that a new one has its goods and its note from
    QHash<QString, QString> bought;  // items of this document, with "price id" of their newest purchase; "": none
    bool ShowSaveFactor = true;      // a save says so
    int RasidNumNew = 0;             // the id in the books after the last save

    // printing, and what other commands keep for later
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

    // Unsaved are changed rows (the grid's Modify) and stored header fields that differ from when markSaved() was
    // called; neither the number nor `but` counts, such as one that was typed to find another document.
    virtual bool hasUnsavedWork(const QStringList& but = {}) const = 0;
    virtual void markSaved() = 0;  // what the rest of the running script writes into the header is no change either
    virtual QString savedHeader(const TZyColumn& field) const = 0;  // the field's value when markSaved() was called
    virtual void scriptEnded() = 0;

    virtual bool finishCell() = 0;  // a typed cell is stored and its exit script runs, once; false: it refused
    virtual void keepCursor() = 0;  // in the cell or field whose exit script is running
    virtual void focusMarkedField(const QString& which) = 0;  // "1": the second one
    virtual void pressEnterInGrid() = 0;
    virtual void startNextPaper() = 0;  // as its key does
    virtual void storeRowPanel() = 0;   // the fields above the grid go into every row

    virtual void showMarks() = 0;                           // "has a note" and "final", as the header says
    virtual void showBalanceNote(const QString& text) = 0;  // in the tool strip, until the next key or click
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
    QString header(QStringView field) const;  // trimmed; "" where there is no such field
    void setHeader(QStringView field, const QString& text) const;
    QString titleOf(const QString& field) const;  // of the header

    TZyQuery query() const;        // one of the caller's own, on the database of the definition
    void abandon() const;          // no further step, and no closing steps
    void noteCurrentItem() const;  // CurrentMaterialCode follows the current row
};

QString kindCondition(int sType, int aType, int vType);

const TZyColumn* missingColumn(const GridTable& grid, int row, const DocumentProfile& profile);  // null: complete
bool reachedRowLimit(const GridTable& grid);  // of the option FactorCount; true: the user was told
