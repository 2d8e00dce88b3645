/*
 * Asks for the purchase prices that are missing for a set of goods and returns them with their
 * item codes. askPurchasePrices() builds the dialog around the query, and PriceGrid copies the
 * records into its rows, where just the last column can be edited. Saving and cancelling both go
 * through hasAllPrices(), which puts the cursor on the first price it doesn't take. After saving,
 * the prices are read back from the grid row by row.
 */
#include "dialogs/details/PurchasePrices.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/Theme.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QLabel>

namespace {

constexpr Phrase title{u"کالا هاي فاقد قيمت خريد", u"Goods without a purchase price", u"أصناف بلا سعر شراء"},
    note{
        u"قيمت خريد کالاهاي ذيل در تاريخ ذکر شده در سيستم شناسايي نشد ، جهت محاسبه قيمت لطفا قيمت خريد هر کالا را در ستون خريد وارد نماييد :",
        u"No purchase of these goods is known on that day. Enter what a unit of each has cost:",
        u"لا يعرف شراء لهذه الأصناف في ذلك اليوم. أدخل سعر شراء الوحدة من كل منها:"},
    priceMissing{u"لطفا! قیمت خرید  کالا های  بدون قیمت را وارد نمایید", u"Enter the purchase prices that are missing",
                 u"أدخل أسعار الشراء الناقصة"},
    saveCaption{u"تاييد و ذخيره", u"Save", u"حفظ"}, resetCaption{u"پيش فرض", u"As stored", u"كما حفظ"},
    rowTitle{u"رديف", u"No.", u"رقم"};

struct Field {
    const char16_t* name;
    Phrase title;
    int width;
    TVelmoraEditorType type = EtText;
};
constexpr Field fields[] = {
    {u"MaterialCode", {u"کد کالا", u"Item code", u"رمز الصنف"}, 85},
    {u"FactorDate", {u"تاريخ فاکتور", u"Invoice date", u"تاريخ الفاتورة"}, 100, EtDate},
    {u"MaterialName", {u"نام کالا", u"Item", u"الصنف"}, 200},
    {u"T1", {u"تعداد فروش", u"Sold", u"الكمية المباعة"}, 85, EtDecimal},
    {u"M1", {u"واحد", u"Unit", u"الوحدة"}, 60},
    {u"FF1", {u"میانگین فروش", u"Average price", u"متوسط البيع"}, 110, EtCurency},
    {u"KK1", {u"قیمت خرید", u"Purchase price", u"سعر الشراء"}, 120, EtCurency},
};
// Column 0 is the row number, so the fields begin at 1 and the last of the 7 is column 7. The item
// code must stay first and the price last in the array.
constexpr int itemColumn = 1, priceColumn = int(std::size(fields)), rowsShown = 8;

class PriceGrid : public TZyStringGrid {
public:
    PriceGrid() {
        GridTable& sheet = table();
        TZyColumn& number = sheet.columnCount() == 0 ? sheet.addColumn() : sheet.column(0);
        number.Title = rowTitle;
        // Sets the number column's width and starts the sum: 20 + 45 = 65, and the fields add 760,
        // which makes 825 the least width of the grid.
        int width = 20 + (number.Width = 45);
        for (const Field& field : fields) {
            TZyColumn& column = sheet.addColumn();
            column.FieldName = column.DisplayName = QString::fromUtf16(field.name);
            column.Title = field.title;
            column.ColumnType = field.type;
            column.ReadOnly = column.index() != priceColumn;
            column.Alignment =
                column.isNumber() || sessionDirection() == Qt::RightToLeft ? taRightJustify : taLeftJustify;
            width += column.Width = field.width;
        }
        sheet.column(priceColumn).MaxLength = 20;
        sheet.columnsChanged();
        sheet.AdvOptions = DualColor;
        colourRows(sheet);
        setDefaultRowHeight(Measure::row);
        setMinimumSize(width, Measure::columnTitles + rowsShown * Measure::row + 4);
    }

    void load(TZyQuery& goods) {
        table().face()->closeEditor(true);
        // Row 0 holds the titles, so the record numbers, which count from 1, serve as row numbers.
        // Loading again for the reset button overwrites prices already typed.
        table().setRowCount(goods.recordCount() + 1);
        for (goods.first(); !goods.atEnd(); goods.next())
            for (const Field& field : fields)
                table().SetByField(field.name, goods.recNo(),
                                   goods.hasField(field.name) ? goods.text(field.name) : QString());
        table().placeCursor(priceColumn, 1);
        table().FirstShow = true;
        setFocus();
    }

    // Text that is no number becomes -1, so that it fails the check like a negative price and
    // isn't mistaken for zero.
    Amount price(int row) const { return Amount::parseGrouped(table().cell(priceColumn, row)).value_or(Amount(-1)); }

    // False: the cursor stands on the first price that is no number, or below zero, or zero where that isn't taken.
    bool hasAllPrices(bool takesZero) {
        table().face()->closeEditor(true);
        for (const int row : table().dataRows()) {
            // For the prices 1200, 0 and -5 the cursor stops at row 3 if zero is taken, otherwise
            // at row 2.
            if (price(row) > Amount() || (takesZero && price(row).isZero())) continue;
            table().select(priceColumn, row);
            setFocus();
            return false;
        }
        return true;
    }

protected:
    bool gridKey(QKeyEvent& event) override {
        if (!isEnter(event)) return TZyStringGrid::gridKey(event);
        // Enter goes down within the price column and stays on the last row: with 3 goods, row 3
        // leads to min(4, 3) = 3. If the edit can't be finished the cursor stays, and the key
        // still counts as handled.
        if (finishEdit()) table().select(priceColumn, std::min(table().currentRow() + 1, table().rowCount() - 1));
        return true;
    }
};

class TFrmNobuy : public DialogFrame {
public:
    explicit TFrmNobuy(TZyQuery& goods) : DialogFrame(QStringLiteral("box-seam")) {
        setHeading(title);
        QLabel* explanation = fieldLabel(note);
        explanation->setWordWrap(true);
        body().addWidget(explanation);
        body().addWidget(grid, 1);
        addOkAndCancel(QStringLiteral("Ctrl+S"), saveCaption);
        // The button keeps a reference to the query, which therefore has to outlive the dialog.
        addButton(resetCaption, QStringLiteral("Ctrl+D"), [this, &goods] { grid->load(goods); });
        mayConfirm = [this] {
            if (!grid->hasAllPrices(true)) refuse(priceMissing);
            return refusal().isEmpty();
        };
        grid->load(goods);
    }

    // Goods without a price falsify the report, so the first attempt to leave them so is answered by a reminder.
    void reject() override {
        // Zero counts as missing here, although saving takes it. While a refusal stands, be it
        // from an earlier cancel or from saving, the window closes without a check.
        if (refusal().isEmpty() && !grid->hasAllPrices(false)) return refuse(priceMissing);
        DialogFrame::reject();
    }

    PriceGrid* const grid = new PriceGrid;
};

}  // namespace

std::vector<PurchasePrice> askPurchasePrices(TZyQuery goods) {
    TFrmNobuy dialog(goods);
    std::vector<PurchasePrice> prices;
    // Declining gives an empty list. After saving, no price below zero is left, since mayConfirm
    // has let none through.
    if (!dialog.run(dialog.grid)) return prices;
    for (int row = 1; row <= goods.recordCount(); ++row)
        prices.push_back({dialog.grid->table().cell(itemColumn, row), dialog.grid->price(row)});
    return prices;
}
