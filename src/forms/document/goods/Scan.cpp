#include "forms/document/goods/Scan.h"

#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LeaveCell.h"
#include "catalog/DocumentKinds.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/Options.h"
#include "catalog/PaperFields.h"
#include "formbuilder/editors/ColumnEditor.h"
#include "forms/document/NextParty.h"
#include "forms/document/SameAgain.h"
#include "forms/document/TypedAccount.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/goods/CountedPieces.h"
#include "forms/document/goods/FetchedPieces.h"
#include "forms/document/goods/RowOfItem.h"
#include "forms/document/goods/StoreAbove.h"
#include "forms/document/goods/Weighing.h"
#include "forms/document/saving/PieceChecks.h"
#include "forms/frame/Typist.h"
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

constexpr Phrase unknownItem{u"بارکد ناشناخته %1", u"Unknown barcode %1", u"باركود غير معروف %1"},
    notHere{
        u"سریال %1 برای این برگه آزاد نیست: آن را در «شماره‌های سریال» ببینید",
        u"The piece %1 can't go into this document: see \"Serial numbers\"",
        u"القطعة %1 غير متاحة لهذا المستند: راجع «الأرقام التسلسلية»"},
    sharedBarcode{u"بارکد %1 از چند کالاست", u"Several items have the barcode %1", u"باركود %1 لعدة أصناف"};

// Row for a scanned item; 0: the document is full, and the user was told.
int rowForItem(GridTable& grid, const Column& item) {
    if (item.text(grid.currentRow()).isEmpty()) return grid.currentRow();
    if (!item.text(grid.rowCount() - 1).isEmpty()) {
        if (reachedRowLimit(grid)) return 0;
        grid.AppendRow();
    }
    return grid.rowCount() - 1;
}

// On a supplier's bill, a new row of an item costs what was entered for the item's row above it. Free goods have no
// price.
void takePriceFromAbove(const DocumentCall& call, const Column& item, int row) {
    if (!isInvoice(call.form, purchaseKind)) return;
    GridTable& grid = call.grid();
    for (const QStringView field : {u"FiEx", u"Fi"}) {
        const Column price = Column::byField(grid, field);
        for (int above = row - 1; above > 0; --above) {
            if (item.text(above) != item.text(row) || price.amount(above).isZero()) continue;
            if (price.amount(above) != price.amount(row)) typeInto(grid, price.index(), row, price.text(above));
            return;
        }
    }
}

// Counts one more piece of a scanned item, in its row or in a new one. `code` is the item's code. The exit script of
// the item's cell may weigh the goods.
void countItem(const DocumentCall& call, const Column& item, const Column& count, const QString& barcode,
               const QString& code) {
    GridTable& grid = call.grid();
    int row = rowOfItem(call, item, code);
    const bool isNew = row == 0 || (count.text(row).isEmpty() && isWeighed(code));
    if (isNew) {
        if (row == 0) row = rowForItem(grid, item);
        if (row == 0) return;
        count.set(row, {});
        typeInto(grid, item.index(), row, barcode);
        // If the scale gave no weight, goods whose code was scanned wait for it. A pack with a barcode of its own
        // counts as one piece.
        const bool awaitsWeight = std::exchange(typedKeys().taken, false) && barcode == code;
        if (item.text(row).isEmpty() || awaitsWeight) return;
        takePriceFromAbove(call, item, row);
        call.state.scannedRows << grid.rowId(row);
    }
    const Amount counted = count.amount(row);
    call.view.typist().countedOneMore(row, isNew ? Amount() : counted);
    typeInto(grid, count.index(), row, (isNew && !counted.isZero() ? counted : counted + Amount(1)).text());
}

// Each bag that a scale has labelled gets a row of its own, but for a count of the stock, where an item has one row.
void countBag(const DocumentCall& call, const Column& item, const Column& count, const LabelledBag& bag) {
    GridTable& grid = call.grid();
    const Amount inBag = isSoldByWeight(bag.item) ? Amount(bag.figure) / Amount(1000) : Amount(bag.figure);
    const WeighedBefore onLabel;
    int row = isInvoice(call.form, stockCountKind) ? rowOfItem(call, item, bag.item) : 0;
    if (row == 0) {
        row = rowForItem(grid, item);
        if (row == 0) return;
        count.set(row, {});
        typeInto(grid, item.index(), row, bag.item);
        if (item.text(row).isEmpty()) return;
        takePriceFromAbove(call, item, row);
    }
    typeInto(grid, count.index(), row, (count.amount(row) + inBag).text());
}

// Stores text that the user has typed before the scan, as Enter would. In a saved paper, this text corrects the paper
// and doesn't begin the next one.
void keepTyped(DocumentCall& call, const TZyColumn& typedInto, const QString& text) {
    GridTable& grid = call.grid();
    const int row = grid.currentRow();
    if (typedInto.Grid() == &grid) {
        grid.setCell(typedInto.index(), row, text);
        addToCounted(call, grid.column(typedInto.index()), row);
        leaveCell(grid, typedInto.index(), row);
    } else {
        call.setHeader(typedInto.FieldName, text);
        fireColumnEvent(call.form.MasterColumn.column(typedInto.index()), ColumnEvent::Exit);
    }
    call.view.typist().hadChanges = true;
}

// Leaves a field whose code was picked, as Enter would. Behind a save, a picked party begins the next paper, and a
// picked store goes along with it, as one that is typed there does.
void leavePicked(DocumentCall& call, const PickedCode& picked) {
    const QScopedValueRollback noScan(call.state.scans, false);
    call.setHeader(picked.column->FieldName, typedKeys().text = picked.code);
    fireColumnEvent(call.form.MasterColumn.column(picked.column->index()), ColumnEvent::Exit);
    if (call.view.hasUnsavedWork(fieldsAhead(call.form))) call.view.typist().hadChanges = true;
}

// Puts a picked code into the current row. A picked item is counted, as a scanned one is.
void keepPicked(DocumentCall& call, const PickedCode& picked) {
    GridTable& grid = call.grid();
    typeInto(grid, picked.column->index(), grid.currentRow(), picked.code);
    if (roleOf(*picked.column).findsGoods) countPickedItem(call);
}

bool namePiece(DocumentCall& call, int row, const Column& count, const QString& serial, const UnitScan& scan) {
    GridTable& grid = call.grid();
    if (!takePieceOfRow(call, row, serial, scan.role)) return false;
    Column::byField(grid, scan.field).set(row, serial);
    grid.placeCursor(grid.column(count.index()).RealCol(), row);
    return true;
}

// Gives the scanned serial number to the current row if that has one piece of the item without a number, as when the
// item was touched or typed just before. False: the row didn't take it.
bool namesPieceOfRow(DocumentCall& call, const Column& item, const Column& count, const QString& serial,
                     const UnitScan& scan) {
    GridTable& grid = call.grid();
    const int row = grid.currentRow();
    const Column kept = Column::byField(grid, scan.field);
    const bool isUnnamed = kept.exists() && kept.text(row).isEmpty() && count.amount(row) == Amount(1);
    return isUnnamed && item.text(row) == itemOfSerial(serial) && namePiece(call, row, count, serial, scan);
}

// Takes a scanned piece into a row of its own, which keeps its serial number. If the document keeps no serial numbers,
// a sale refuses the piece, and other papers count one more of its item.
void takePiece(DocumentCall& call, const Column& item, const Column& count, const QString& serial, bool inRow) {
    const std::optional<UnitScan> scan = unitScanOf(call.grid());
    if (scan ? !call.state.scannedUnits.canTake(serial, scan->role) : isSale(call.form))
        return ShowInfoBox(notHere.text().arg(serial));
    // The walk-in account isn't compared with the piece's buyer yet: it may still be replaced.
    const bool isNamed = call.header(u"SubjectCode") != optionText(u"CashCustomer");
    if (isNamed && !mayComeBack(call, serial)) return;
    if (!scan) {
        const QString code = itemOfSerial(serial);
        if (isFirstScan(call, serial, item, count)) countItem(call, item, count, code, code);
        return;
    }
    if (inRow && namesPieceOfRow(call, item, count, serial, *scan)) return;
    const std::optional<int> due =
        rowOfDuePiece(call, {serial, itemOfSerial(serial), *scan, [&] { return rowForItem(call.grid(), item); },
                             [&](int row, const QString& text) { typeInto(call.grid(), count.index(), row, text); }});
    if (!due || (*due > 0 && namePiece(call, *due, count, serial, *scan))) return;
    const int row = rowForItem(call.grid(), item);
    if (row == 0) return;
    count.set(row, {});
    typeInto(call.grid(), item.index(), row, serial);
    if (!item.text(row).isEmpty()) typeInto(call.grid(), count.index(), row, "1");
}

// Keeps a barcode that no item has, or several items, in a new row, which can't be saved until it has an item's code.
// The clerk scans on without looking, so a question or list would swallow the next scan.
void keepBarcode(GridTable& grid, const Column& item, const QString& barcode, const Phrase& why) {
    const int row = rowForItem(grid, item);
    if (row == 0) return;
    item.set(row, barcode);
    Column::byField(grid, u"MaterialName").set(row, why.text().arg(barcode));
    grid.placeCursor(grid.column(item.index()).RealCol(), row);
}

// Item whose code was typed where the cursor waits behind a save. Somebody's account, or a store, goes before an item
// with the same code; a till or an expense buys nothing.
QString itemInPlaceOfParty(const DocumentCall& call, const TZyColumn& field, const QString& typed) {
    if (!awaitsNextPaper(call, field)) return {};
    const bool isParty =
        hasParty(call.form) ? isPerson(TypedAccount::find(typed).code) : nameOfCode(field, typed) != typed;
    return isParty ? QString() : codeTableValue("Material", "MaterialCode", typed).trimmed();
}

}  // namespace

// Begins the next invoice if the scanned goods are for it. False: it didn't begin, and the goods go nowhere.
bool beginNextInvoice(DocumentCall& call, const QString& typedItem) {
    static constexpr Phrase question{
        u"این فاکتور ذخیره شده است.\rآیا %2 برای مشتری بعدی است؟ «خیر» آن را به فاکتور «%1» می‌افزاید.",
        u"This invoice is saved.\rIs %2 the next customer's? \"No\" adds it to the invoice of %1.",
        u"تم حفظ هذه الفاتورة.\rهل %2 للزبون التالي؟ «لا» تضيفه إلى فاتورة «%1»."},
        thisItem{u"این کالا", u"this item", u"هذا الصنف"}, itemNamed{u"«%1»", u"\"%1\"", u"«%1»"},
        addsHere{
            u"این فاکتور ذخیره شده است و شما در این فرم نمی‌توانید فاکتور دیگری آغاز کنید.\rاین کالا به فاکتور «%1» افزوده "
            u"شود؟",
            u"This invoice is saved, and you can't begin another one here.\rAdd the item to the invoice of %1?",
            u"تم حفظ هذه الفاتورة ولا يمكنك بدء فاتورة أخرى هنا.\rهل يضاف الصنف إلى فاتورة «%1»؟"},
        isDropped{
            u"کالای آخر وارد نشد: فاتورهٔ «%1» هنوز تغییر ذخیره‌نشده دارد",
            u"The last item isn't entered: the invoice of %1 still has unsaved changes",
            u"لم يدخل الصنف الأخير: لا تزال في فاتورة «%1» تغييرات غير محفوظة"};
    if (const int isForgotten = askWhoseRows(call); isForgotten != AnswerNo) {
        if (isForgotten == AnswerCancel) call.view.awaitAgain();
        return isForgotten == AnswerYes && call.view.saveForgotten();
    }
    Typist& typist = call.view.typist();
    const Meant meant = meantByScan(call);
    if (meant == Meant::ThisPaper) return true;
    const bool hasHisGoods = call.state.storedRows.changeOf(call.grid()) == StoredRows::Change::OnlyAdded;
    const QString customer = call.header(u"SubjectName"),
                  item = typedItem.isEmpty() ? thisItem.text() : itemNamed.text().arg(typedItem),
                  text = question.text().arg(customer, item) + (hasHisGoods ? rowsOfNextParty(call) : QString());
    const auto ask = [&]() -> int {
        if (!canBeginPaper(call)) return confirm(addsHere.text().arg(customer)) ? AnswerNo : AnswerCancel;
        if (meant == Meant::NextAtOnce) return AnswerYes;
        if (!typedItem.isEmpty() && !typist.hadChanges) return askWhose(text);
        return (meant == Meant::NextPaper ? confirmUsual(text) : confirm(text)) ? AnswerYes : AnswerNo;
    };
    const int answer = ask();
    typist.corrects = answer == AnswerNo;
    if (typist.corrects) return true;
    if (answer == AnswerYes && hasHisGoods) return beginNextWithAddedRows(call), true;
    if (answer == AnswerYes && call.view.startNextPaper()) return true;
    if (answer == AnswerYes) ShowAlert(isDropped.text().arg(customer));
    call.view.awaitAgain();
    return false;
}

void addToCounted(const DocumentCall& call, TZyColumn& column, int row) {
    if (!leftCell() || column.Grid() != &call.grid()) return;
    // A 3 typed over a scanned 3 changes no text, but counts as typed.
    if (!leftCell()->changed && typedKeys().text.isEmpty()) return;
    call.state.scannedRows.remove(call.grid().rowId(row));
    if (!countsGoods(column)) return;
    const Amount before = call.view.typist().takeCountedBefore(row);
    const QString typed = column.ValueRow(row).trimmed();
    if (before.isZero() || typed.isEmpty()) return;
    const Amount sum = before + amountOrZero(typed);
    column.setValueRow(row, sum.text());
    ShowAlert(QStringLiteral("\u2066%1 + %2 = %3\u2069")
                  .arg(FormatThousands(before.text()), typed, FormatThousands(sum.text())));
}

void countPickedItem(DocumentCall& call) {
    const std::optional<ScanColumns> columns = scanColumnsOf(call.grid());
    if (!columns) return;
    call.state.hasScans = true;
    const Column count = Column::byField(call.grid(), columns->count);
    const int row = call.grid().currentRow();
    if (count.text(row).isEmpty()) typeInto(call.grid(), count.index(), row, "1");
}

bool takeScan(DocumentCall& call, const TZyColumn* column, const QString& keys) {
    GridTable& grid = call.grid();
    const std::optional<ScanColumns> columns = scanColumnsOf(grid);
    if (!columns) return false;
    const Column item = Column::byField(grid, columns->item), count = Column::byField(grid, columns->count);
    const bool isInRows = column && column->Grid() == &grid;
    if (!item.exists() || !count.exists() || (isInRows && !leftCell())) return false;

    const int row = grid.currentRow();
    const QString before = isInRows ? leftCell()->before : typedKeys().entered;
    const ScannedText typed(grid, *columns, column, keys);
    QString barcode = typed.barcode();
    const QString typedBefore = typed.typedBefore(barcode);
    const QString serial = barcode.isEmpty() && optionIs(u"SerialQue", u"yes") ? typed.serial() : QString();
    const bool isQuickSale = call.profile.goods != GoodsPicker::None;
    QString unknown = barcode.isEmpty() && serial.isEmpty() ? typed.unknownBarcode(isQuickSale) : QString();
    const bool isKnown = !barcode.isEmpty() || !serial.isEmpty() || !unknown.isEmpty();
    // Behind a paid sale an item's code is the next customer's, as a barcode is, and no price.
    const auto isNextCustomers = [&] {
        return call.view.typist().cursorWasPlacedByProgram() && meantByScan(call) == Meant::NextAtOnce;
    };
    const QString code = isKnown                              ? QString()
                         : typed.place == ScannedText::Header ? itemInPlaceOfParty(call, *column, keys)
                                                              : typed.codeOnLabel(isQuickSale || isNextCustomers());
    if (!isKnown && code.isEmpty() && !typed.isMistaken()) return false;

    const TZyQuery found = barcode.isEmpty() ? companyQuery() : itemsWithBarcode(barcode);
    const auto bag = found.atEnd() ? bagWithLabel(barcode) : std::nullopt;
    const bool isShared = found.recordCount() > 1;
    if (isShared) std::swap(barcode, unknown);
    typedKeys().text.clear();
    typedKeys().isMisread = false;  // scripts of other cells, which run from here on, must not see this mark
    if (typed.place == ScannedText::Header) call.setHeader(column->FieldName, before);
    if (isInRows) grid.setCell(column->index(), row, before);
    if (!typedBefore.isEmpty()) keepTyped(call, *column, typedBefore);
    const PickedCode picked = std::exchange(call.state.picked, {});
    const bool isPicked = picked.column && picked.column == column;
    if (isPicked && !isInRows) leavePicked(call, picked);
    const QString typedItem = code.isEmpty() ? QString() : codeTableValue("Material", "MaterialName", code).trimmed();
    if ((isKnown || !code.isEmpty()) && !beginNextInvoice(call, typedItem.isEmpty() ? code : typedItem)) {
        grid.Modify = call.view.typist().hadChanges;  // a scan that adds nothing is no change
        return typedKeys().taken = true;
    }
    call.state.hasScans = true;
    if (isPicked && isInRows) keepPicked(call, picked);
    if (bag)
        countBag(call, item, count, *bag);
    else if (!barcode.isEmpty())
        countItem(call, item, count, barcode, found.recordCount() == 1 ? found.text(0).trimmed() : QString());
    if (!code.isEmpty()) {
        countItem(call, item, count, code, code);
        // The cursor goes on as after Enter in the item's cell: a store or the cartons may come before the quantity.
        const bool isTaken = !item.text(grid.currentRow()).isEmpty();
        if (isTaken) goToCellBehind(grid, grid.column(item.index()).RealCol(), grid.currentRow());
    }
    if (!serial.isEmpty()) takePiece(call, item, count, serial, isInRows);
    if (!unknown.isEmpty()) keepBarcode(grid, item, unknown, isShared ? sharedBarcode : unknownItem);
    grid.Modify = true;
    // Scans that counted no item: text typed next replaces the cell's text.
    const bool stays = isInRows && grid.currentRow() == row && grid.ColumnByCol(grid.currentCol()) == column;
    if (barcode.isEmpty() && code.isEmpty() && stays && (serial.isEmpty() || !before.isEmpty()))
        call.view.keepCursor();
    else
        typedKeys().taken = true;
    return true;
}
