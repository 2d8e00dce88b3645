// The document window as its commands see it: the state that they share, and a few functions.
#pragma once

#include "actions/Call.h"
#include "catalog/ActiveYear.h"
#include "forms/document/CardMoney.h"
#include "forms/document/DocumentLocks.h"
#include "forms/document/DocumentProfile.h"
#include "forms/document/ScannedUnits.h"
#include "forms/document/StoredRows.h"
#include "toolkit/table/ZyColumn.h"
#include "toolkit/values/Amount.h"

#include <QMap>
#include <QSet>

#include <map>
#include <memory>

class TZyMultiEdit;

// Money on the party's account that pays for the document on show, as the user has said, or the books leave no doubt.
struct PaidAhead {
    QString party = {};
    // Perhaps more than the total; 0: none. Below 0: what was paid beyond the total, and was paid back or settled other
    // debts.
    Amount amount = {};
    Amount paid = {};                       // stored payments that this money doesn't replace; 0: none
    Amount due(const Amount& total) const;  // what cash and card must add up to, so that nothing stays open
};

// What was paid of the document before "All cash" or "All by card" was pressed. The next key begins from the same, so
// that a wrong one leaves no trace.
struct PaidBeforeKey {
    QMap<QString, Amount> amounts = {};  // by header field
    // Cash that only a walk-in customer's save has counted. He may not have paid it yet; 0: none.
    Amount unsure = {};
};

// A payment, in cash or by card, that follows the total: it takes what the other payment leaves open. Mostly the keys
// "All cash" and "All by card" begin this.
struct RestOfTotal {
    QString field = {}, otherField = {}, totalField = {};  // header fields; `field`: payment with the rest, "": none
    // Cash paid before a correction: the payment rises no higher; nothing: no limit.
    std::optional<Amount> counted = {};
    std::optional<PaidAhead> ahead = {};  // nothing: not known yet. paidAhead() ignores it once the party is another
    // "All cash" or "All by card" was pressed since the document was read. A next paper made of the document is paid
    // the same way, unless the user has typed another amount.
    bool wasPressed = false;
    std::optional<PaidBeforeKey> before = {};  // nothing: no key was pressed, or something else has changed since

    void end() { field.clear(), before.reset(); }  // another amount came into the payment
    void end(const QString& payment) {
        if (field == payment) end();
    }
};

// What a save or deletion does about stocks that it takes below zero. Accepted: nothing more, since the user has
// agreed.
enum class StockCare { None, Asks, Refuses, Accepted };

// The stored document that was on show when the user typed or scanned on, and so began a new one. If he saves the new
// one with nothing but a party, that may have been meant as a correction of the stored one.
struct LastPaper {
    int number = 0;
    QString party = {};
    RestOfTotal rest = {};  // which payment of the stored document follows its total
};

// What the user has entered since the document was read, saved or begun. Text counts also if the same text stood there
// before: who types an equal fee or the same day has said so. Passing a field with Enter is no entry.
struct Entered {
    QSet<QString> fields = {};  // names of header fields, in small letters
    QSet<int> rows = {};        // ids of rows (GridTable::rowId) in which he has typed, picked or pasted something
    // Their columns, in small letters. A key has entered the one that it fills, such as "All by card" in a receipt.
    QSet<QString> columns = {};
    bool has(QStringView field) const { return fields.contains(field.toString().toLower()); }
    void add(const TZyColumn& field) { fields << field.FieldName.toLower(), sinceRows << field.index(); }
    QSet<QString> answered = {};  // questions that aren't asked again before the document is saved
    // Texts of the header fields when he typed into a row last, or else when the document was read, saved or begun, and
    // indexes of those that he has entered since then. See noteHeaderOfRows().
    QStringList headerOfRows = {};
    QSet<int> sinceRows = {};
    bool hasNamedRows = false;  // he had entered the party before he typed into a row last
    bool isWhoseOpen = false;   // askWhoseRows() has asked him whose the rows are, and he hasn't said it
    bool isInVain = false;      // he was told that he may not save what he types here
    // What he typed into a row last, if it is the code of a party or cost, too: a price or note. The save before that
    // party's document may have been forgotten. "": it is no such code.
    struct PartyInRow {
        QString code = {}, before = {};  // before: what stood there
        int column = 0, row = 0;
    } partyInRow = {};
    // Called when the program writes another text there.
    void forget(QStringView field) { fields.remove(field.toString().toLower()); }
};

// An amount of the header that takes a percentage, too, such as the discount; see commands/Percentages.h.
struct PercentageOfSum {
    TZyColumn *amount, *percentage, *sum;
    TZyMultiEdit* field;       // of the amount
    bool isAmounts = false;    // false: the amount was never this share of the sum
    QString computedFor = {};  // text of the sum
};

// Code that was picked from a list, by F2 or a field's button, into a cell or field that wasn't left since.
struct PickedCode {
    const TZyColumn* column = nullptr;  // null: none was
    QString code = {};
};

struct DocumentState {
    TFormMode FactorMode = FmNewMode;  // FmEditMode: the document on show is stored
    int MasterNum = 0;                 // the document's number; the header may hold another that the user has typed
    QString numberField = QStringLiteral("FactorNum");
    qint64 wantedId = 0;  // id of the document that the next load means, where several have its number; 0: not known
    QString CondFactor;   // SQL condition for the documents that a typed number may name; "": those of the form's kind
    QString MasterSubjectCode;
    bool FromSanadFlg = false;  // the window was opened from a row of a voucher or list
    // Set if the document has another kind than the voucher line that opened it: its id, and its kind as "atype=11".
    // Its saves keep that kind.
    QString ownId, ownKinds;
    qint64 copyId = 0;  // id of the copy that the window saved last as another kind of document; 0: none
    QString lastEdit;   // stamp by which the window sees that others have changed the document (lastEditOf)
    QString cancelled;  // the stamp that the document got when this window cancelled it; its rows may still be on show
    LastPaper last;
    Entered typed;  // noted when a cell or field is left
    PickedCode picked;
    // Code and name of the store that the form proposes for rows; empty: they begin with it. See goods/StoreAbove.h.
    QStringList usualStore;
    // SQL views of rows that other documents depend on (a billed delivery note's), each with the column that names a
    // row for the user. While a view has a row of this document, the document can't be deleted.
    std::map<QString, QString> continuedIn;
    ScannedUnits scannedUnits;
    QSet<int> scannedRows;  // ids of rows that hold only scans, nothing typed
    // Ids of rows that waited for typing when a key filled a column, such as "All by bank": an account alone is no row.
    QSet<int> filledByKey;
    bool hasScans = false;  // a barcode, label or serial number was scanned since the rows were loaded or emptied
    // Pieces that were scanned into a paper whose rows keep no serial numbers, each with its item; nothing: not read
    // yet.
    std::optional<QHash<QString, QString>> countedPieces;
    StoredRows storedRows;
    int readBy = 0;      // number of the script run of the last LoadMaster(); 0: none
    bool scans = false;  // a scan is being written into the rows
    // The stored document has rows that this form doesn't show, and that a save would delete.
    bool hasUnreadRows = false;
    DocumentLock lock;

    // Header fields, each with the value that it gets back if the running script ends without a save.
    std::vector<std::pair<QString, QString>> untilSaved;
    StockCare stockCare = StockCare::None;
    RestOfTotal rest;
    CardMoney card;
    std::vector<PercentageOfSum> percentages;
    QStringList mayCountTwice;  // goods or money that other papers have, too, and that the user lets count again
    qint64 begunFrom = 0;       // id of the stored document that the user has turned into this new one; 0: none
    // By item: price and invoice id of its newest purchase this year, as "price id"; "": none. Noted before a save or
    // deletion, which may change them.
    QHash<QString, QString> bought;
    bool ShowSaveFactor = true;  // true: a save that posts nothing tells the user when it is done
    int RasidNumNew = 0;         // RasidNum, the link to the voucher lines, after the last save or posting

    std::optional<QString> SubjectNameFactor;  // customer's name before ChangeName asked for another; none: not asked
    QString ParamVar;
};

class Typist;

class DocumentView {
public:
    virtual ~DocumentView() = default;

    virtual const DocumentProfile& traits() const = 0;
    virtual DocumentState& state() = 0;
    virtual Typist& typist() = 0;
    // Number of the voucher that the running script has posted into last, or has set by LoadSanadNum; 0: none.
    virtual int& LastSanadNum() = 0;

    // Whether changes would get lost: in the rows, or in header fields that the user can type in. `but`: fields that
    // don't count, such as one in which he looks up another document.
    virtual bool hasUnsavedWork(const QStringList& but = {}) const = 0;
    // Counts all on show as saved, also what the running script still writes into the header.
    virtual void markSaved() = 0;
    // The field's value when the document was last saved, loaded or begun.
    virtual QString savedHeader(const TZyColumn& field) const = 0;
    virtual void scriptEnded() = 0;

    // Completes the cell being typed, with its exit script; false: the cell can't be left.
    virtual bool finishCell() = 0;
    virtual void keepCursor() = 0;  // called while a cell or field is being left: the cursor stays there
    // Called when an item isn't entered after all, and is to be typed once more. The cursor waits for it where no
    // figure that is typed first changes a row.
    virtual void awaitAgain() = 0;
    // Puts the cursor into the header field that the form marks for it. "1": into the second one, if it marks two.
    virtual void focusMarkedField(const QString& which) = 0;
    virtual void pressEnterInGrid() = 0;
    // Saves the document with what stood above its rows when they were typed, and begins the next one with what stands
    // there now. False: the save was refused, and the document stays that of the former party.
    virtual bool saveForgotten() = 0;
    // Begins a new document by the form's key Ctrl+N. False: the stored one stays, since the user keeps its changes.
    virtual bool startNextPaper() = 0;
    virtual void storeRowPanel() = 0;  // copies the fields of the panel gridTop into every row

    virtual void showMarks() = 0;  // shows beside the title whether the document has a note and is final
    // Shows a text in the tool strip, until the next key, or a click in the rows.
    virtual void showBalanceNote(const QString& text) = 0;
    virtual void showDone(const QString& text) = 0;  // the same, in the colour of what is done
    virtual void showRowCount(int count) = 0;
    virtual void showPicture(const QString& file) = 0;  // shows a picture beside the rows; none if the file is missing
    virtual void setTitleHeight(int height) = 0;
};

struct DocumentCall : Call {
    explicit DocumentCall(Call& call);

    DocumentView& view;
    DocumentState& state;
    const DocumentProfile& profile;

    // By FieldName or DisplayName, in any letter case, as scripts and shops write them. Null: the form has none.
    TZyColumn* headerField(QStringView name) const;
    bool hasHeader(QStringView field) const;
    QString header(QStringView field) const;       // trimmed text of a header field; "": empty, or no such field
    QString savedHeader(QStringView field) const;  // the same, when the document was last saved, loaded or begun
    void setHeader(QStringView field, const QString& text) const;
    QString titleOf(const QString& field) const;

    TZyQuery query() const;  // a new query on the database that the form's definition names
    void abandon() const;    // ends the script as stop() does, but without ScriptPolicy::atEnd
};

QString kindCondition(int sType, int aType, int vType);

// Column of the first required cell in which the row lacks a value; null: none.
const TZyColumn* missingColumn(const GridTable& grid, int row, const DocumentProfile& profile);
// True: the rows have reached the option FactorCount, and the user was told.
bool reachedRowLimit(const GridTable& grid);
