// Commands on the current row of a document and on the panels that show it. Some of them lock columns or fields against
// typing.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/FormBuilders.h"
#include "forms/document/commands/LookUps.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

#include <QLineEdit>

namespace {

// The lowest byte is the red one: FF of red with C4 each of green and blue gives the light red.
// The column ColorRow stores the colour as a decimal number, here 12895487.
constexpr TColor markColour = 0xC4C4FF;

// Finds the column and the current row anew at each call, so a caller that moves the cursor in
// between writes into the new row.
void setCurrentCell(const Call& call, QStringView field, const QString& text) {
    Column::byField(call.grid(), field).set(call.grid().currentRow(), text);
}

void fixItemCode(Call& call) {
    GridTable& grid = call.grid();
    const Column item = Column::byName(grid, u"MaterialCode");
    // Without a code, the cursor usually stands in the empty row below the last item. With items
    // in rows 1 to 3 and the cursor in row 4, it goes up to row 3, and the item there is looked up
    // again.
    if (!call.p1.isEmpty())
        item.set(grid.currentRow(), call.p1);
    else if (item.text(grid.currentRow()).isEmpty())
        grid.RowMove(grid.currentRow() - 1);
    // Kept before the first move, because currentCol() changes with it and the cursor has to come
    // back to the same cell.
    const int column = grid.currentCol();
    grid.ColMove(column + 1);  // leaving the cell runs its exit script, which looks the item up
    grid.ColMove(column);
    // Row 0 is the heading, so rowCount() - 1 is the last row. A row is added only if that one has
    // an item; otherwise repeated calls would pile up empty rows.
    if (!item.text(grid.rowCount() - 1).isEmpty()) grid.AppendRow();
}

void insertRow(DocumentCall& call) {
    GridTable& grid = call.grid();
    if (reachedRowLimit(grid)) return;
    // AppRow is followed by a count of the rows, since only a grown grid shows that a row was put
    // in. The scanned units are kept by row and must hear of the new one, or they would belong to
    // the wrong rows below it. Telling them without a new row would shift them just as wrongly.
    const int rows = grid.rowCount();
    grid.AppRow(grid.currentRow());
    if (grid.rowCount() > rows) call.state.scannedUnits.rowInserted(grid.currentRow());
}

void goToLastColumn(Call& call) {
    // Read before the cursor moves, because leaving the cell runs its exit script, which may
    // change the value.
    call.result = call.value(call.p1);
    call.grid().ColMove(call.grid().VisibleColumn() - 1);
}

void toggleMark(Call& call) {
    GridTable& grid = call.grid();
    // Without this column the mark would exist only on screen and not among the row's values, so
    // nothing is coloured at all.
    if (!Column::byName(grid, u"ColorRow").exists()) return;
    const TColor white = RowState().Color;
    // A row in a colour other than the default goes back to the default, even if the colour isn't
    // this mark. Taking the mark off writes the default colour's number into ColorRow and doesn't
    // empty the cell.
    const TColor colour = grid.rowState(grid.currentRow()).Color == white ? markColour : white;
    grid.setRowColor(grid.currentRow(), colour);
    setCurrentCell(call, u"ColorRow", QString::number(colour));
}

void mergeIntoCell(Call& call) {
    // Taken before the cell is written: if the third parameter reads the same field, the result is
    // its former value. Line breaks go from the text before its [values] are filled in, so breaks
    // inside those values stay.
    call.result = call.value(call.p3);
    setCurrentCell(call, call.p1, call.form.ExpandPlainText(call.p2.remove(u'\r').remove(u'\n')));
}

// Loose pieces that only repeat the row's quantity, as after a scan, become 0 when packs or cartons are typed in their
// place. Loose pieces that the user typed himself stay.
void replaceLoosePieces(Call& call) {
    // Runs when a cell is left, and compares the loose pieces with the quantity as it was before
    // the new packs count in it. Both lists need three names, because they are read by position.
    GridTable& grid = call.grid();
    const TZyColumn* left = grid.ColumnByCol(grid.currentCol());
    if (!left || !leftCell() || !leftCell()->changed) return;
    const int row = grid.currentRow();
    const Items names = itemsOf(call.p1, u"-"), counts = itemsOf(call.p2, u"-");
    const Column loose = Column::byField(grid, names[2]), typed = Column::byField(grid, call.p3);
    // Leaving the loose cell itself only notes its number in the column of typed pieces. That note
    // later tells pieces the user typed from pieces that came with a scan.
    if (left->index() == loose.index()) return typed.set(row, loose.text(row));
    const bool isCarton = sameName(left->FieldName, names[0]);
    // Packs of unknown size can't replace pieces, so nothing changes. A carton also needs its
    // number of packs.
    if (amountOf(call, counts[1]).isZero() || (isCarton && amountOf(call, counts[2]).isZero())) return;
    // The sum of the packs and cartons before this change, with the left cell's former value. They
    // are added without conversion, since it only matters whether there were none.
    Amount packs = amountOrZero(leftCell()->before);
    for (const QString& name : {names[0], names[1]})
        if (const Column other = Column::byField(grid, name); other.index() != left->index())
            packs += other.amount(row);
    const Amount pieces = loose.amount(row);
    // After a scan of 12 the quantity and the loose pieces are both 12 and the typed column has 0.
    // If 2 packs are then typed, the loose pieces become 0. Had the user typed the 12 himself, the
    // typed column would hold 12 too, and they would stay.
    if (packs.isZero() && pieces == amountOf(call, counts[0]) && pieces != typed.amount(row)) loose.set(row, "0");
}

struct PaymentKind {
    const char16_t* name;
    const char16_t* field;  // column that takes the amount of a row of this kind
    int fee = 0;
};

struct PaymentRule {
    const char16_t* kind;
    const char16_t* amount;
    const char16_t* fee;  // column of the fee; null: no fee
    // The loops in spreadPayment go through all three, so a rule has to fill each of them.
    PaymentKind kinds[3];
};

// The first two kinds share Fc14 and differ in the fee. A Price of 200000 goes into Fc14 for both,
// with 5000 in Fc20 for the first and 0 for the second.
constexpr PaymentRule bankPayment{
    u"Fc3", u"Price", u"Fc20", {{u"کارت به کارت", u"Fc14", 5000}, {u"بانک", u"Fc14"}, {u"اعتباری", u"Fc5"}}};
constexpr PaymentRule tillPayment{u"Fc1", u"Fc7", nullptr, {{u"نقد", u"Fc11"}, {u"کارت", u"Fc10"}, {u"سایر", u"Fc6"}}};

void spreadPayment(Call& call, const PaymentRule& rule) {
    // The result keeps the cell's own spelling; only the copy used for comparing is changed.
    call.result = currentCell(call, rule.kind);
    // A payment kind may be written with the Arabic or the Persian letter Yeh.
    const QString name = QString(call.result).replace(QChar(0x064A), QChar(0x06CC));
    for (const PaymentKind& chosen : rule.kinds) {
        // Names in the rules must have the Persian Yeh, since the typed text is brought to that
        // form. A kind that isn't in the rule leaves the row as it is.
        if (name != QStringView(chosen.name)) continue;
        // Clears what an earlier choice of another kind left behind. The amount is read only after
        // this, so its column must not be among the kinds' columns.
        for (const PaymentKind& kind : rule.kinds) setCurrentCell(call, kind.field, "0");
        setCurrentCell(call, chosen.field, currentCell(call, rule.amount));
        if (rule.fee) setCurrentCell(call, rule.fee, QString::number(chosen.fee));
    }
}

struct TwoUnits {  // cells of the current row, whose item is counted in two units without a fixed ratio
    explicit TwoUnits(GridTable& table) : grid(table) {}

    GridTable& grid;
    // The row is fixed when the object is made. The grid has to stay declared above it and the
    // columns, as members are initialised in the order of their declaration.
    int row = grid.currentRow();
    Column count = Column::byName(grid, u"FCount"), price = Column::byName(grid, u"FiEx"),
           amount = Column::byName(grid, u"PriceEx"), secondCount = Column::byName(grid, u"FCountK"),
           secondPrice = Column::byName(grid, u"Fc13"), secondAmount = Column::byName(grid, u"Fc14");

    bool holdsWholeNumber(const Column& column) const { return CleanTextToInt64(column.text(row)) != 0; }
    // Divides by the second count, so callers check first that it isn't 0. An amount of 600 for 4
    // of the second unit gives a price of 150.
    void deriveSecondPrice() const {
        secondAmount.set(row, amount.text(row));
        secondPrice.set(row, numberText((amount.amount(row) / secondCount.amount(row)).toDouble()));
    }
};

void priceByMainUnit(Call& call) {
    const TwoUnits cells(call.grid());
    const int row = cells.row;
    // Without a price the amount stays as it stands and is still the base for the second unit's
    // price. This step comes first because deriveSecondPrice() reads the amount: 12 at 50 make
    // 600, and 4 of the second unit then cost 150 each.
    if (cells.holdsWholeNumber(cells.price))
        cells.amount.set(row, (cells.price.amount(row) * cells.count.amount(row)).text());
    if (cells.holdsWholeNumber(cells.secondCount)) cells.deriveSecondPrice();
}

void priceBySecondUnit(Call& call) {
    const TwoUnits cells(call.grid());
    const int row = cells.row;
    // Without a second price the work goes the other way, from the amount already there. If the
    // second count is 0 as well, nothing can be derived, and the script is stopped with the result
    // 0.
    if (!cells.holdsWholeNumber(cells.secondPrice)) {
        if (!cells.secondCount.amount(row).isZero()) return cells.deriveSecondPrice();
        call.result = QStringLiteral("0");
        return call.stop();
    }
    const Amount amount = cells.secondPrice.amount(row) * cells.secondCount.amount(row),
                 count = cells.count.amount(row);
    cells.secondAmount.set(row, amount.text());
    cells.amount.set(row, amount.text());
    // The reverse of priceByMainUnit: 4 at 150 make 600, which is 50 for each of 12. With a main
    // count of 0 the main price keeps its value.
    if (!count.isZero()) cells.price.set(row, numberText((amount / count).toDouble()));
}

void showRowOnPanels(Call& call) {
    LoadPanelFromGrid(call.window.panels().gridTop, call.grid());
    LoadPanelFromGrid(call.window.panels().gridBottom, call.grid());
}

struct PanelRule {
    // False means the panel below the grid, which is why ClearButt passes an empty rule.
    bool top = false;
};

void clearPanelValues(Call& call, const PanelRule& rule) {
    // The values are emptied before the panel is loaded, or it would show the old ones again.
    for (const QString& name : itemsOf(call.p1, u"-")) call.setValue(name, {});
    LoadPanelFromGrid(rule.top ? call.window.panels().gridTop : call.window.panels().gridBottom, call.grid());
}

void lockColumn(const Call& call, const QString& field, bool locked) {
    // The lock belongs to the column and so holds for all rows. A condition that depends on the
    // row must be tested again when the cursor changes rows. Names without a column are passed
    // over.
    if (TZyColumn* column = call.grid().ColumnByField(field.trimmed())) column->ReadOnly = locked;
}

void lockColumnsAtZero(Call& call) {
    call.result = call.value(call.p3);
    // Sets the lock either way, so the same command opens the columns again once the value is no
    // longer 0.
    for (const QString& field : itemsOf(call.p2, u"-")) lockColumn(call, field, amountOf(call, call.p1).isZero());
}

void lockItemName(Call& call) {
    call.result = call.value(call.p3);
    lockColumn(call, call.p1, optionIs(u"ChangeKala", u"no"));
}

void lockHeaderFieldAtZero(Call& call) {
    call.result = call.value(call.p3);
    TZyColumn* field = call.form.MasterColumn.ColumnByName(call.p2.trimmed());
    if (!field) return;
    // This marks the field's description; editors already on screen are changed one by one below.
    field->ReadOnly = amountOf(call, call.p1).isZero();
    for (QWidget* panel : {call.window.panels().masterTop, call.window.panels().masterBottom}) {
        forEachEditor(panel, [&](ColumnEditor& editor) {
            if (&editor.column() != field) return true;
            // A line edit that is read-only still lets its text be selected and copied. Other
            // editors have no such common state and are disabled.
            if (auto* line = qobject_cast<QLineEdit*>(editor.widget()))
                line->setReadOnly(field->ReadOnly);
            else
                editor.widget()->setEnabled(!field->ReadOnly);
            // False ends the walk through this panel, since the field's editor was found. The
            // other panel is still searched.
            return false;
        });
    }
}

}  // namespace

extern const Commands documentCurrentRowCommands = {
    {"MaterialFix", In::Document, "[item code]",
     "Enters the code as if typed, or the last one again; an empty row follows", fixItemCode},
    {"InsertRow", In::Documents, "", "Puts an empty row before the current one, up to the option FactorCount",
     insertRow},
    {"AppendRow", In::Documents, "value that is the result", "Puts the cursor into the last column", goToLastColumn},
    {"GoLine1", In::Document, "", "Puts the cursor into the first row", [](Call& call) { call.grid().RowMove(1); }},
    {"SetColor", In::Documents, "", "Marks the row in light red, or takes the mark off; needs the column ColorRow",
     toggleMark},
    {"AutoNumberInt", In::Document, "field", "The field takes the number of its row",
     [](Call& call) { setCurrentCell(call, call.p1, QString::number(call.grid().currentRow())); }},
    {"TogleMode", In::Document, "field; other field", "Empties the other field when the first holds a whole number",
     [](Call& call) {
         // Works in one direction only: a 0 in the first field empties nothing, and for the
         // reverse the command is called with the fields exchanged.
         if (CleanTextToInt64(currentCell(call, call.p1.trimmed())) != 0) setCurrentCell(call, call.p2, {});
     }},
    {"Merge",
     In::FullDocuments,
     "field; text with [values]; value that is the result",
     "The field takes the text",
     mergeIntoCell,
     {.least = 2, .most = 2, .trims = true}},
    {"MenuToLine", In::FullDocuments, "",
     "Price goes into Fc14 or Fc5 by the kind of payment in Fc3, its fee into Fc20", with(spreadPayment, bankPayment)},
    {"MenuToLineUser", In::FullDocuments, "", "Fc7 goes into Fc11, Fc10 or Fc6 by the kind of payment in Fc1",
     with(spreadPayment, tillPayment)},
    {"2VMostaghelV1", In::Document, "", "Computes the amount, and the second unit's price, from the main unit's price",
     priceByMainUnit},
    {"2VMostaghelV2", In::Document, "", "Computes the amount, and the main unit's price, from the second unit's price",
     priceBySecondUnit},
    {"LoosePieces", In::Document,
     "cartons-packs-loose pieces; quantity-pieces a pack-packs a carton; column that keeps typed loose pieces",
     "Typed cartons or packs take the place of loose pieces that came with the quantity", replaceLoosePieces},
    {"UpdatePanel", In::Documents, "", "The fields above and below the grid show the current row", showRowOnPanels},
    {"ClearTop", In::Documents, "value-value", "Empties the values; the fields above the grid show the current row",
     with(clearPanelValues, {.top = true})},
    {"ClearButt", In::FullDocuments, "value-value",
     "Empties the values; the fields below the grid show the current row", with(clearPanelValues, {})},
    {"RefreshMaster", In::QuickSale, "", "The header shows its values again",
     [](Call& call) { call.window.refreshEditors(); }},
    {"ControlNesbat", In::Documents, "value to test; field-field; value that is the result",
     "The columns can be typed in only when the value isn't 0", lockColumnsAtZero},
    {"ChangeKalaName", In::Documents, "field; (unused); value that is the result",
     "The column can be typed in unless the option ChangeKala says no", lockItemName},
    {"ReadOnly", In::Document, "value to test; header field; value that is the result",
     "The header field can be typed in only when the value isn't 0", lockHeaderFieldAtZero},
};
