// A barcode scanner types like a keyboard, very fast and with Enter at the end, into whatever cell has the cursor.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/Options.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/saving/PieceChecks.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

constexpr int shortestBarcode = 8, longestPrice = 11, shortestNumberOfPiece = 4;

constexpr Phrase asksForBarcode{u"هیچ کالایی بارکد %1 ندارد.\rآیا این عدد واقعاً «%2» است؟",
                                u"No item has the barcode %1.\rIs this number really meant as \"%2\"?",
                                u"لا يوجد صنف بالباركود %1.\rهل هذا الرقم هو «%2» فعلا؟"},
    unknownItem{u"بارکد ناشناخته %1", u"Unknown barcode %1", u"باركود غير معروف %1"},
    notHere{
        u"سریال %1 برای این برگه آزاد نیست: آن را در «شماره‌های سریال» ببینید",
        u"The piece %1 can't go into this document: see \"Serial numbers\"",
        u"القطعة %1 غير متاحة لهذا المستند: راجع «الأرقام التسلسلية»"},
    sharedBarcode{u"بارکد %1 از چند کالاست", u"Several items have the barcode %1", u"باركود %1 لعدة أصناف"};

// The items with this barcode; two are enough to know that it isn't one's own.
TZyQuery itemsWith(const QString& barcode) {
    TZyQuery items = companyQuery();
    items.ExecSQL(
        sql("Select Top 2 MaterialCode From Material Where Mokhafaf=%s Or Mokhafaf1=%s Or Mokhafaf2=%s Or Mokhafaf3=%s "
            "Or Mokhafaf4=%s Or Mokhafaf5=%s Or Mokhafaf6=%s",
            barcode, barcode, barcode, barcode, barcode, barcode, barcode));
    return items;
}

bool isCode(const QString& typed) {
    return companyQuery().ExecSQL(
               sql("Select MaterialCode From Material Where MaterialCode=%s Or Mokhafaf=%s", typed, typed)) > 0;
}

bool isLetter(QChar character) {
    return character.isLetter();
}

QString itemOfSerial(const QString& serial) {
    return companyQuery()
        .ExecSQLScaler(sql("Select MaterialCode From Serial Where SerialNo=%s", serial), "MaterialCode")
        .trimmed();
}

// The last digit of a printed barcode follows from the others. That of a round number doesn't.
bool hasCheckDigit(const QString& number) {
    const auto isDigit = [](QChar letter) { return letter >= u'0' && letter <= u'9'; };
    const bool isPrinted = number.size() == 8 || number.size() == 12 || number.size() == 13;
    if (!isPrinted || !std::ranges::all_of(number, isDigit)) return false;
    int sum = 0;
    for (qsizetype place = 1; place <= number.size(); ++place)
        sum += number[number.size() - place].digitValue() * (place % 2 == 0 ? 3 : 1);
    return sum % 10 == 0;
}

// A quantity was typed, and the next item scanned behind it.
bool endsInBarcode(const QString& number) {
    for (qsizetype start = 1; number.size() - start >= shortestBarcode; ++start)
        if (!itemsWith(number.mid(start)).atEnd()) return true;
    return false;
}

// What was typed into a cell of the rows, or into a field of the header.
struct Typed {
    const TZyColumn& column;
    QString number;  // what a number keeps of the keys, and all that it has after a correction
    enum Place { Item, Count, Other } place;
    QString item = {};  // of the row

    // Prices may have as many digits as a short barcode, but they are round.
    bool isPrice(const QString& typed) const {
        return column.isNumber() && place == Other && typed.size() <= longestPrice && typed.endsWith(u"00");
    }

    QString barcode() const {
        const QString keys = typedKeys().text.trimmed();
        for (const QString& typed : {keys, latinKeys(keys), number}) {
            if (typed.size() >= shortestBarcode && !isPrice(typed) && !itemsWith(typed).atEnd()) return typed;
        }
        return {};
    }

    // A barcode that no item has yet. Nobody counts or pays so many digits; 8 of them may be meant.
    QString unknownBarcode() const {
        const QString typed = place == Item ? typedKeys().text.trimmed() : number;
        const bool isLong = typed.size() > longestPrice || place == Item;
        return isLong && hasCheckDigit(typed) && !isCode(typed) ? typed : QString();
    }

    // Nobody counts thousands of goods that have a number each.
    bool countsPieces(const QString& typed) const {
        return place == Count && typed.size() >= shortestNumberOfPiece &&
               companyQuery().ExecSQL(sql("Select Top 1 SerialNo From Serial Where MaterialCode=%s", item)) > 0;
    }

    // The number of one piece of goods, whether that is in stock or not.
    QString serial() const {
        const QString keys = typedKeys().text.trimmed();
        for (const QString& typed : {keys, latinKeys(keys), number}) {
            const bool isNoAmount = column.isNumber() && std::ranges::any_of(typed, &isLetter);
            const bool mayBeOne = place == Item || isNoAmount || countsPieces(typed) ||
                                  (typed.size() >= shortestBarcode && !isPrice(typed));
            if (mayBeOne && !typed.isEmpty() && !isCode(typed) && !itemOfSerial(typed).isEmpty()) return typed;
        }
        return {};
    }

    bool isMistaken() const {
        return place == Count && (hasCheckDigit(number) || endsInBarcode(number)) &&
               !confirm(asksForBarcode.text().arg(number, column.Title));
    }
};

// Pieces with a number and goods that are given away have their row to themselves, and so have those of another store
// than the usual one.
int rowOfItem(GridTable& grid, const Column& item, const QString& code) {
    if (code.isEmpty()) return 0;
    const std::optional<UnitScan> scan = unitScanOf(grid);
    const Column price = Column::byField(grid, u"Fi"), store = Column::byField(grid, u"AnbarColCode"),
                 serial = Column::byField(grid, scan ? scan->field : QString());
    const QString usualStore = store.exists() ? grid.column(store.index()).Default.trimmed() : QString();
    int row = grid.rowCount() - 1;
    const auto takesMore = [&] {
        const bool isGift = !price.text(row).isEmpty() && price.amount(row).isZero();
        return item.text(row) == code && !isGift && store.text(row) == usualStore && serial.text(row).isEmpty();
    };
    while (row > 0 && !takesMore()) --row;
    return row;
}

// 0: the document is full, and the user was told.
int rowForItem(GridTable& grid, const Column& item) {
    if (item.text(grid.currentRow()).isEmpty()) return grid.currentRow();
    if (!item.text(grid.rowCount() - 1).isEmpty()) {
        if (reachedRowLimit(grid)) return 0;
        grid.AppendRow();
    }
    return grid.rowCount() - 1;
}

// As the user would: the cell's exit script runs, and the cursor stays there.
void type(GridTable& grid, const Column& cell, int row, const QString& text) {
    const QScopedValueRollback left(leftCell(), std::optional(LeftCell{.changed = true, .before = cell.text(row)}));
    cell.set(row, text);
    leaveCell(grid, cell.index(), row);
}

// `code`: the item's, "" while several have the barcode.
void countItem(GridTable& grid, const Column& item, const Column& count, const QString& barcode, const QString& code) {
    int row = rowOfItem(grid, item, code);
    if (row == 0) {
        row = rowForItem(grid, item);
        if (row == 0) return;
        count.set(row, {});
        type(grid, item, row, barcode);
    }
    type(grid, count, row, (count.amount(row) + Amount(1)).text());
}

// An item was touched or typed, and then its number scanned into the same cell.
bool namesPieceOfRow(DocumentCall& call, const Column& item, const Column& count, const QString& serial,
                     const UnitScan& scan) {
    GridTable& grid = call.grid();
    const int row = grid.currentRow();
    const Column kept = Column::byField(grid, scan.field);
    const bool isUnnamed = kept.exists() && kept.text(row).isEmpty() && count.amount(row) == Amount(1);
    if (!isUnnamed || item.text(row) != itemOfSerial(serial) || !takePieceOfRow(call, row, serial, scan.role))
        return false;
    kept.set(row, serial);
    grid.placeCursor(grid.column(count.index()).RealCol(), row);
    return true;
}

// Each piece has a row to itself, which keeps its number. A document that keeps none takes it as one more of its item,
// but no sale goes without the number.
void takePiece(DocumentCall& call, const Column& item, const Column& count, const QString& serial, bool inItemCell) {
    const std::optional<UnitScan> scan = unitScanOf(call.grid());
    const bool isSale = call.form.SType == 1 && call.form.AType == 9;
    if (scan ? !call.state.scannedUnits.canTake(serial, scan->role) : isSale)
        return ShowInfoBox(notHere.text().arg(serial));
    if (!scan) {
        const QString code = itemOfSerial(serial);
        return countItem(call.grid(), item, count, code, code);
    }
    if (inItemCell && namesPieceOfRow(call, item, count, serial, *scan)) return;
    const int row = rowForItem(call.grid(), item);
    if (row == 0) return;
    count.set(row, {});
    type(call.grid(), item, row, serial);
    if (!item.text(row).isEmpty()) type(call.grid(), count, row, "1");
}

// The scanner goes on, and nobody looks: a question or picker would take the next item. The row can't be saved until
// its barcode is a code; Enter there offers those that have it.
void keepBarcode(GridTable& grid, const Column& item, const QString& barcode, const Phrase& why) {
    const int row = rowForItem(grid, item);
    if (row == 0) return;
    item.set(row, barcode);
    Column::byField(grid, u"MaterialName").set(row, why.text().arg(barcode));
    grid.placeCursor(grid.column(item.index()).RealCol(), row);
}

void takeScan(DocumentCall& call) {
    GridTable& grid = call.grid();
    const Column item = Column::byField(grid, call.p1), count = Column::byField(grid, call.p2);
    const bool isInHeader = !call.p3.isEmpty();
    const int row = grid.currentRow();
    const TZyColumn* column =
        isInHeader ? call.form.MasterColumn.ColumnByField(call.p3) : grid.ColumnByCol(grid.currentCol());
    if (!column || !item.exists() || !count.exists() || (!isInHeader && !leftCell())) return;

    const QString before = isInHeader ? typedKeys().entered : leftCell()->before;
    const bool isTyped = column->isNumber() && (isInHeader || leftCell()->changed);
    const QString number = isTyped ? StripSeparators(isInHeader ? column->Value() : column->ValueRow(row)) : QString();
    const Typed typed{*column, number.trimmed(),
                      isInHeader                         ? Typed::Other
                      : column->index() == item.index()  ? Typed::Item
                      : column->index() == count.index() ? Typed::Count
                                                         : Typed::Other,
                      isInHeader ? QString() : item.text(row)};
    QString barcode = typed.barcode();
    const QString serial = barcode.isEmpty() && optionIs(u"SerialQue", u"yes") ? typed.serial() : QString();
    QString unknown = barcode.isEmpty() && serial.isEmpty() ? typed.unknownBarcode() : QString();
    if (barcode.isEmpty() && serial.isEmpty() && unknown.isEmpty() && !typed.isMistaken()) return;

    const TZyQuery found = barcode.isEmpty() ? companyQuery() : itemsWith(barcode);
    const bool isShared = found.recordCount() > 1;
    if (isShared) std::swap(barcode, unknown);
    typedKeys().text.clear();
    isInHeader ? call.setHeader(column->FieldName, before) : grid.setCell(column->index(), row, before);
    if (!barcode.isEmpty())
        countItem(grid, item, count, barcode, found.recordCount() == 1 ? found.text(0).trimmed() : QString());
    if (!serial.isEmpty()) takePiece(call, item, count, serial, typed.place == Typed::Item);
    if (!unknown.isEmpty()) keepBarcode(grid, item, unknown, isShared ? sharedBarcode : unknownItem);
    call.noteCurrentItem();
    // Where the cursor stays, a cell with a text is entered anew: what is typed next replaces that.
    const bool stays = !isInHeader && grid.currentRow() == row && grid.ColumnByCol(grid.currentCol()) == column;
    if (barcode.isEmpty() && stays && (serial.isEmpty() || !before.isEmpty()))
        call.view.keepCursor();
    else
        typedKeys().taken = true;
    if (!isInHeader) call.stop();  // last: the scripts of the new row start with open flags
}

}  // namespace

extern const Commands documentScanningCommands = {
    {"TakeScan", In::Documents, "item field; quantity field; header field that was typed into instead of a cell",
     "A barcode typed into the cell begins the item's row or counts one more there, and the cell keeps what it had. With "
     "\"InsertSerial\" in the item's script a serial number begins a row, too; elsewhere it counts as its item's barcode",
     takeScan},
};
