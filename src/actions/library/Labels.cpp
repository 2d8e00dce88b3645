// Functions that print barcode labels for rows of the grid. P1 to P3 name the fields of goods, barcode and seller.
#include "reports/labels/Labels.h"
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/SourceQueries.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int mostLabels = 10'000;
constexpr QStringView itemCode = u"MaterialCode";
constexpr Phrase onlyForItems{u"گروه کالا برچسب ندارد؛ کالاهای آن را با Enter باز کنید",
                              u"A group of goods has no label. Enter opens its items",
                              u"ليس لمجموعة الأصناف ملصق؛ افتح أصنافها بـ Enter"};

struct LabelRule {
    bool preview = false;
    bool showsSeller = false;
    bool takesCurrentRow = true;  // without a selected row, the current row is taken
};

// "name,name": the first of the fields that has a value. With the item's code behind its barcode, an item that has none
// gets one: on a label its code would be typed as a quantity.
Label labelOf(const Call& call, int row) {
    const auto cell = [&](const QString& fields) {
        for (const QString& field : fields.split(u','))
            if (const QString text = Column::byField(call.grid(), field).text(row); !text.isEmpty()) return text;
        return QString();
    };
    return {cell(call.p1), cell(call.p2), cell(call.p3)};
}

bool givesBarcodes(const Call& call) {
    return call.p2.contains(u',') && sameName(call.p2.section(u',', -1), itemCode);
}

Label labelWithBarcode(const Call& call, int row) {
    Label label = labelOf(call, row);
    if (!givesBarcodes(call)) return label;
    const QString barcode = barcodeOfItem(Column::byField(call.grid(), itemCode).text(row));
    if (barcode.isEmpty()) return label;
    const Column shown = Column::byField(call.grid(), call.p2.section(u',', 0, 0));
    if (shown.text(row).isEmpty()) shown.set(row, barcode);
    label.BarCodeTxt = barcode;
    return label;
}

// An empty group of goods shows a row, but nothing to label.
QList<int> chosenRows(const Call& call, const LabelRule& rule) {
    GridTable& grid = call.grid();
    const Column selected = Column::byField(grid, u"Selected");
    QList<int> rows;
    for (const int row : grid.dataRows())
        if (!selected.text(row).isEmpty()) rows += row;
    if (rows.isEmpty() && rule.takesCurrentRow && grid.currentRow() > 0) rows += grid.currentRow();
    rows.removeIf([&](int row) {
        const Label label = labelOf(call, row);
        return label.KalaName.isEmpty() && label.BarCodeTxt.isEmpty();
    });
    const auto isGroup = [&](int row) {
        return HasChildRows(QStringLiteral("Material"), Column::byField(grid, itemCode).text(row));
    };
    if (givesBarcodes(call) && rows.removeIf(isGroup) > 0 && rows.isEmpty()) ShowAlertErr(onlyForItems);
    return rows;
}

void printStrips(Call& call, const LabelRule& rule) {
    QList<Label> strip;
    for (const int row : chosenRows(call, rule)) {
        strip += labelWithBarcode(call, row);
        if (!rule.showsSeller) strip.last().Desc.clear();
        if (strip.size() == 3) printLabelStrip(std::exchange(strip, {}), rule.preview);
    }
    printLabelStrip(strip, rule.preview);
}

// As many as the row's quantity, where the grid has one.
void printSheets(Call& call, const LabelRule& rule) {
    const Column quantity = Column::byField(call.grid(), u"FCount");
    for (const int row : chosenRows(call, rule)) {
        const double count = quantity.exists() ? quantity.amount(row).toDouble() : 1;
        printLabelSheet(labelWithBarcode(call, row), {.BarCodeCount = int(std::clamp<double>(count, 0, mostLabels))},
                        rule.preview);
    }
}

constexpr char fields[] = "goods field; barcode field; seller field";

}  // namespace

extern const Commands labelFunctions = {
    {"CreateBarCodeTSC", In::Library, fields, "Previews labels of the selected rows, or the current one, three abreast",
     with(printStrips, LabelRule{.preview = true})},
    {"ChpaBarCodeTSC", In::Library, fields, "Prints labels of the selected rows, or the current one, three abreast",
     with(printStrips, LabelRule{})},
    {"ChpaBarCodeBaiox", In::Library, fields, "Previews labels of the selected rows with their seller, three abreast",
     with(printStrips, LabelRule{.preview = true, .showsSeller = true, .takesCurrentRow = false})},
    {"CreateBarCodeTSC35", In::Library, fields, "Previews a 35 mm label for each piece of the selected or current rows",
     with(printSheets, LabelRule{.preview = true})},
    {"ChpaBarCodeTSC35", In::Library, fields, "Prints a 35 mm label for each piece of the selected or current rows",
     with(printSheets, LabelRule{})},
};
