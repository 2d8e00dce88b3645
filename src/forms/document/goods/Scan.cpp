#include "forms/document/goods/Scan.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/Options.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/goods/FetchedPieces.h"
#include "forms/document/saving/PieceChecks.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/CheckDigits.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

constexpr int longestPrice = 11, shortestNumberOfPiece = 4, shortestLabel = 5;

constexpr Phrase asksForBarcode{u"هیچ کالایی بارکد %1 ندارد.\rآیا این عدد واقعاً «%2» است؟",
                                u"No item has the barcode %1.\rIs this number really meant as \"%2\"?",
                                u"لا يوجد صنف بالباركود %1.\rهل هذا الرقم هو «%2» فعلا؟"},
    asksForCode{u"%1 کد کالای «%2» است.\rآیا این عدد واقعاً «%3» است؟",
                u"%1 is the code of the item \"%2\".\rIs this number really meant as \"%3\"?",
                u"%1 هو رمز الصنف «%2».\rهل هذا الرقم هو «%3» فعلا؟"},
    unknownItem{u"بارکد ناشناخته %1", u"Unknown barcode %1", u"باركود غير معروف %1"},
    notHere{
        u"سریال %1 برای این برگه آزاد نیست: آن را در «شماره‌های سریال» ببینید",
        u"The piece %1 can't go into this document: see \"Serial numbers\"",
        u"القطعة %1 غير متاحة لهذا المستند: راجع «الأرقام التسلسلية»"},
    sharedBarcode{u"بارکد %1 از چند کالاست", u"Several items have the barcode %1", u"باركود %1 لعدة أصناف"};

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

// A quantity was typed, and the next item scanned behind it.
bool endsInBarcode(const QString& number) {
    for (qsizetype start = 1; number.size() - start >= shortestBarcode; ++start)
        if (!itemsWithBarcode(number.mid(start)).atEnd()) return true;
    return false;
}

// What was typed, and where.
struct Typed {
    enum Place { Item, Count, Other, Header, Nowhere };

    const TZyColumn* column;  // null: nothing could be typed there
    Place place;
    QString keys;    // as they came
    QString number;  // what a number keeps of them, and all that it has after a correction
    QString item;    // of the row

    bool isNumber() const { return column && column->isNumber(); }
    bool isFigure() const { return isNumber() && (place == Other || place == Header); }

    // Prices may have as many digits as a short barcode, but they are round.
    bool isPrice(const QString& typed) const {
        return isFigure() && typed.size() <= longestPrice && typed.endsWith(u"00");
    }

    QString barcode() const {
        for (const QString& typed : {keys, latinKeys(keys), number}) {
            if (typed.size() >= shortestBarcode && !isPrice(typed) && !itemsWithBarcode(typed).atEnd()) return typed;
        }
        return {};
    }

    // A barcode that no item has yet. Nobody counts so many digits, and whoever pays them pays thousands; 8 may be meant.
    QString unknownBarcode() const {
        const bool isFree = place == Item || place == Nowhere;
        const QString typed = isFree ? keys : number;
        const bool isAmount = isFigure() && typed.endsWith(u"000");
        const bool isLong = typed.size() > longestPrice || isFree;
        return isLong && !isAmount && hasCheckDigit(typed) && !isCode(typed) ? typed : QString();
    }

    // Nobody counts thousands of goods that have a number each.
    bool countsPieces(const QString& typed) const {
        return place == Count && typed.size() >= shortestNumberOfPiece &&
               companyQuery().ExecSQL(sql("Select Top 1 SerialNo From Serial Where MaterialCode=%s", item)) > 0;
    }

    // The number of one piece of goods, whether that is in stock or not.
    QString serial() const {
        for (const QString& typed : {keys, latinKeys(keys), number}) {
            const bool isNoAmount = isNumber() && std::ranges::any_of(typed, &isLetter);
            const bool mayBeOne = place == Item || place == Nowhere || isNoAmount || countsPieces(typed) ||
                                  (typed.size() >= shortestBarcode && !isPrice(typed));
            if (mayBeOne && !typed.isEmpty() && !isCode(typed) && !itemOfSerial(typed).isEmpty()) return typed;
        }
        return {};
    }

    // The label of an item without a barcode may have its code. No group is sold.
    QString labelledItem() const {
        const QString typed = place == Nowhere ? keys : place == Count || place == Other ? number : QString();
        if (typed.size() < shortestLabel || typed.endsWith(u"00")) return {};
        return companyQuery()
            .ExecSQLScaler(sql("Select MaterialName From Material m Where MaterialCode=%s And Not Exists (Select 1 From "
                               "Material c Where c.ParentCode=m.MaterialCode)",
                               typed),
                           "MaterialName")
            .trimmed();
    }

    bool isMistaken() const {
        return place == Count && (hasCheckDigit(number) || endsInBarcode(number)) &&
               !confirm(asksForBarcode.text().arg(number, column->Title));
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

bool namePiece(DocumentCall& call, int row, const Column& count, const QString& serial, const UnitScan& scan) {
    GridTable& grid = call.grid();
    if (!takePieceOfRow(call, row, serial, scan.role)) return false;
    Column::byField(grid, scan.field).set(row, serial);
    grid.placeCursor(grid.column(count.index()).RealCol(), row);
    return true;
}

// An item was touched or typed, and then its number scanned into the same cell.
bool namesPieceOfRow(DocumentCall& call, const Column& item, const Column& count, const QString& serial,
                     const UnitScan& scan) {
    GridTable& grid = call.grid();
    const int row = grid.currentRow();
    const Column kept = Column::byField(grid, scan.field);
    const bool isUnnamed = kept.exists() && kept.text(row).isEmpty() && count.amount(row) == Amount(1);
    return isUnnamed && item.text(row) == itemOfSerial(serial) && namePiece(call, row, count, serial, scan);
}

// Each piece has a row to itself, which keeps its number. A document that keeps none takes it as one more of its item,
// but no sale goes without the number.
void takePiece(DocumentCall& call, const Column& item, const Column& count, const QString& serial, bool inItemCell) {
    const std::optional<UnitScan> scan = unitScanOf(call.grid());
    const bool isSale = call.form.SType == 1 && call.form.AType == 9;
    if (scan ? !call.state.scannedUnits.canTake(serial, scan->role) : isSale)
        return ShowAlert(notHere.text().arg(serial));
    if (!scan) {
        const QString code = itemOfSerial(serial);
        return countItem(call.grid(), item, count, code, code);
    }
    if (inItemCell && namesPieceOfRow(call, item, count, serial, *scan)) return;
    const std::optional<int> due = rowOfDuePiece(
        call, {serial, itemOfSerial(serial), *scan, [&] { return rowForItem(call.grid(), item); },
               [&](int row, const QString& text) { type(call.grid(), count, row, text); }});
    if (!due || (*due > 0 && namePiece(call, *due, count, serial, *scan))) return;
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

// The item's own code, from a label. Where there is time to look, the user says what the number is.
QString codeOnLabel(const DocumentCall& call, const Typed& typed) {
    const QString name = typed.labelledItem(), code = typed.place == Typed::Nowhere ? typed.keys : typed.number;
    const bool isQuickSale = call.profile.goods != GoodsPicker::None;
    if (name.isEmpty() || (!isQuickSale && typed.place == Typed::Nowhere)) return {};
    return isQuickSale || !confirm(asksForCode.text().arg(code, name, typed.column->Title)) ? code : QString();
}

// What the next customer brings to the counter isn't the last one's. Other papers are saved on the way and scanned on.
void beginNextInvoice(DocumentCall& call) {
    static constexpr Phrase question{u"این فاکتور ذخیره شده است.\rآیا این کالا برای مشتری بعدی است؟",
                                     u"This invoice is saved.\rIs this item the next customer's?",
                                     u"تم حفظ هذه الفاتورة.\rهل هذا الصنف للزبون التالي؟"},
        begun{u"فاکتور %1 آغاز شد", u"Invoice %1 has begun", u"بدأت الفاتورة %1"};
    const bool isSale = call.form.SType == 1 && call.form.AType == 9;
    const bool isOnShow = CleanTextToInt64(call.header(u"FactorId")) == call.state.savedHere;
    if (!isSale || !call.state.wasBegunHere || call.state.savedHere == 0 || !isOnShow) return;
    const bool isPaid = amountOrZero(call.header(u"C5")).isZero() && !call.state.hadUnsavedWork;
    if (!isPaid && !confirm(question)) {
        call.state.wasBegunHere = false;  // the answer counts for what follows, too
        return;
    }
    call.view.startNextPaper();
    ShowAlert(begun.text().arg(call.header(u"FactorNum")));
}

Typed::Place placeOf(const GridTable& grid, const TZyColumn* column, const Column& item, const Column& count) {
    if (!column) return Typed::Nowhere;
    if (column->Grid() != &grid) return Typed::Header;
    return column->index() == item.index() ? Typed::Item : column->index() == count.index() ? Typed::Count : Typed::Other;
}

bool canBeTyped(const TZyColumn& column) {
    return column.Visible() && !column.ReadOnly && column.RowTops() == 0;
}

}  // namespace

std::optional<ScanColumns> scanColumnsOf(const GridTable& rows) {
    const TZyColumn *item = nullptr, *count = nullptr;
    for (int index = 1; index < rows.columnCount(); ++index) {
        const TZyColumn& column = rows.column(index);
        const QString& script = column.OnExit.Param1;
        if (script.startsWith(u"TakeScan#")) {
            const Items names = itemsOf(script.section(u'#', 1, 1), u";");
            return ScanColumns{names[0], names[1]};
        }
        if (!item && canBeTyped(column) && script.contains("SearchMaterial#" + column.FieldName + u';')) item = &column;
        if (!canBeTyped(column) || !column.isNumber() || !item) continue;
        if (!count || sameName(column.FieldName, u"FCount")) count = &column;
    }
    return item && count ? std::optional(ScanColumns{item->FieldName, count->FieldName}) : std::nullopt;
}

void countPickedItem(DocumentCall& call) {
    const std::optional<ScanColumns> columns = scanColumnsOf(call.grid());
    if (!columns) return;
    const Column count = Column::byField(call.grid(), columns->count);
    const int row = call.grid().currentRow();
    if (count.text(row).isEmpty()) type(call.grid(), count, row, "1");
}

bool takeScan(DocumentCall& call, const TZyColumn* column, const QString& keys) {
    GridTable& grid = call.grid();
    const std::optional<ScanColumns> columns = scanColumnsOf(grid);
    if (!columns) return false;
    const Column item = Column::byField(grid, columns->item), count = Column::byField(grid, columns->count);
    const Typed::Place place = placeOf(grid, column, item, count);
    const bool isInRows = place != Typed::Header && place != Typed::Nowhere;
    if (!item.exists() || !count.exists() || (isInRows && !leftCell())) return false;

    const int row = grid.currentRow();
    const QString before = isInRows ? leftCell()->before : typedKeys().entered;
    const bool isChanged = column && column->isNumber() && (!isInRows || leftCell()->changed);
    const QString number = isChanged ? StripSeparators(isInRows ? column->ValueRow(row) : column->Value()) : QString();
    const Typed typed{column, place, keys.trimmed(), number.trimmed(), isInRows ? item.text(row) : QString()};
    QString barcode = typed.barcode();
    const QString serial = barcode.isEmpty() && optionIs(u"SerialQue", u"yes") ? typed.serial() : QString();
    QString unknown = barcode.isEmpty() && serial.isEmpty() ? typed.unknownBarcode() : QString();
    const bool isKnown = !barcode.isEmpty() || !serial.isEmpty() || !unknown.isEmpty();
    const QString code = isKnown ? QString() : codeOnLabel(call, typed);
    if (!isKnown && code.isEmpty() && !typed.isMistaken()) return false;

    const TZyQuery found = barcode.isEmpty() ? companyQuery() : itemsWithBarcode(barcode);
    const bool isShared = found.recordCount() > 1;
    if (isShared) std::swap(barcode, unknown);
    typedKeys().text.clear();
    if (place == Typed::Header) call.setHeader(column->FieldName, before);
    if (isInRows) grid.setCell(column->index(), row, before);
    if (isKnown || !code.isEmpty()) beginNextInvoice(call);
    if (!barcode.isEmpty())
        countItem(grid, item, count, barcode, found.recordCount() == 1 ? found.text(0).trimmed() : QString());
    if (!code.isEmpty()) countItem(grid, item, count, code, code);
    if (!serial.isEmpty()) takePiece(call, item, count, serial, typed.place == Typed::Item);
    if (!unknown.isEmpty()) keepBarcode(grid, item, unknown, isShared ? sharedBarcode : unknownItem);
    grid.Modify = true;
    call.noteCurrentItem();
    // Where the cursor stays, a cell with a text is entered anew: what is typed next replaces that.
    const bool stays = isInRows && grid.currentRow() == row && grid.ColumnByCol(grid.currentCol()) == column;
    if (barcode.isEmpty() && code.isEmpty() && stays && (serial.isEmpty() || !before.isEmpty()))
        call.view.keepCursor();
    else
        typedKeys().taken = true;
    return true;
}
