// Steps of the script behind a scanned cell: they split the scan, add an item that the document has already to its row,
// and make that row the current one for the steps that follow. "movebarcode" then frees the scanned row for the next
// scan.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/MoveOnly.h"
#include "catalog/Options.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Twenty characters are still a plain code; from 21 on, a scan is read as a scale's label.
constexpr int longestPlainCode = 20;

// Carries the result of a scan to a later step: splitScan and addOne write it, and
// returnToScannedRow reads it by position, so the order of the fields matters.
struct LastScan {
    bool BarcodeDuplicateFound = false;
    int BarcodeScanRow = 0;
} lastScan;

// Keeps the row that was current when it was made, so a later placeCursor does not change which
// row is the scanned one. `grid` has to stay the first member, because the others are initialised
// from it in the order of their declaration.
struct Scan {
    explicit Scan(const Call& call)
        : grid(call.grid()),
          row(grid.currentRow()),
          item(column(u"MaterialCode")),
          name(column(u"MaterialName")),
          quantity(column(u"FCount")),
          price(column(u"Fi")) {}

    Column column(QStringView displayName) const { return Column::byName(grid, displayName); }
    void add(int target, Amount more) const { quantity.set(target, (quantity.amount(target) + more).text()); }

    // Rows are searched from 1, which leaves 0 free as an answer. An empty code matches nothing,
    // or blank rows would pass as repeats.
    int otherRowWith(const QString& code, std::initializer_list<Column> columns) const {  // 0: none
        for (int other = 1; other < grid.rowCount() && !code.isEmpty(); ++other)
            if (other != row && std::ranges::any_of(columns, [&](const Column& in) { return in.text(other) == code; }))
                return other;
        return 0;
    }

    GridTable& grid;
    int row;
    Column item, name, quantity, price;
};

struct CodeColumns {
    Column scanned, first, second;
};

// The second column is tried only after the other two fail in all rows, so a match there loses
// even to one further down.
int earlierRow(const Scan& scan, const CodeColumns& codes, const QString& code) {
    const int row = scan.otherRowWith(code, {codes.first, codes.scanned});
    return row != 0 ? row : scan.otherRowWith(code, {codes.second});
}

// Changes nothing in a document that lacks one of these columns. A total of 29 with 12 in a pack
// gives 2 packs and 5 loose.
void splitIntoPacks(const Scan& scan, int row) {
    const Column packs = scan.column(u"FCountK"), loose = scan.column(u"FCountJ"), ratio = scan.column(u"Nesbat");
    if (!packs.exists() || !loose.exists() || !ratio.exists()) return;
    const Amount total = scan.quantity.amount(row).rounded(3), perPack = ratio.amount(row).rounded(3);
    const Amount whole = (total / perPack).truncated();
    packs.set(row, whole.text());
    loose.set(row, FormatRoundNumber(WithDecimals, perPack.isZero() ? 0 : (total - whole * perPack).toDouble()));
}

// Each answers the row that holds the item already, or 0.

int takeScaleLabel(const Scan& scan, const CodeColumns& codes, const Items& places) {
    const QString label = codes.scanned.text(scan.row);
    // Places count from 1 but `mid` from 0, and a start below 1 is taken as 1. With 1*7-8*5-13*9,
    // characters 1 to 7 are the code, 8 to 12 the grams and 13 to 21 the price, so "01250" adds
    // 1.25. Five characters are read for the grams whatever length is given.
    const auto part = [&](int place, int length = -1) {
        const Items figures = itemsOf(places[place], u"*");
        return label.mid(std::max(figures[0].toInt(), 1) - 1, length < 0 ? figures[1].toInt() : length).trimmed();
    };
    const QString code = part(0), grams = part(1, 5), price = part(2);
    const int earlier = earlierRow(scan, codes, code), target = earlier != 0 ? earlier : scan.row;
    // A repeat leaves the scanned row without an item, and its weight goes to the earlier row. The
    // new price replaces the one there, and Price is worked out after both, for the whole
    // quantity.
    scan.item.set(scan.row, earlier != 0 ? QString() : code);
    scan.add(target, amountOrZero(grams) / Amount(1000));
    scan.price.set(target, price);
    scan.column(u"Price").set(target, (scan.price.amount(target) * scan.quantity.amount(target)).text());
    splitIntoPacks(scan, target);
    return earlier;
}

int countCode(const Scan& scan, const CodeColumns& codes) {
    const QString code = codes.scanned.text(scan.row), repeated = code + u'*';
    // Say row 2 holds the code with quantity 4 and row 5 scans it again. Row 5's item becomes the
    // code with "*", its quantity and price are emptied, row 2 goes to 5, and row 5 shows 1 until
    // returnToScannedRow empties it. A code equal to the option BarCodeCode is not looked for in
    // the scanned column.
    int earlier = code == optionText(u"BarCodeCode") ? 0 : scan.otherRowWith(code, {codes.scanned});
    if (earlier != 0) {
        scan.item.set(scan.row, repeated);
        scan.quantity.set(scan.row, {});
        scan.price.set(scan.row, {});
    } else {
        earlier = scan.otherRowWith(code, {codes.second});
    }
    if (scan.quantity.text(scan.row) == u"0") scan.quantity.set(scan.row, "1");
    if (code != u"0" && scan.item.text(scan.row) == repeated) {
        scan.add(earlier != 0 ? earlier : scan.row, Amount(1));
        scan.name.set(scan.row, {});
    }
    if (scan.quantity.text(scan.row).isEmpty() && scan.item.text(scan.row).contains(u'*'))
        scan.quantity.set(scan.row, "1");
    return earlier;
}

int findCode(const Scan& scan, const CodeColumns& codes) {
    const int earlier = earlierRow(scan, codes, codes.scanned.text(scan.row));
    // The quantity is left alone: the row found becomes the current one, where addOne can count
    // the piece.
    if (earlier != 0) scan.item.set(scan.row, {});
    return earlier;
}

struct ScanRule {
    bool counts = true;  // a plain code is one piece more
};

void splitScan(Call& call, const ScanRule& rule) {
    const Scan scan(call);
    const Items names = itemsOf(call.p3, u"-");
    const CodeColumns codes{scan.column(call.p1), scan.column(names[0]), scan.column(names.value(1, "?"))};
    lastScan = {false, scan.row};
    const int earlier = codes.scanned.text(scan.row).size() > longestPlainCode
                            ? takeScaleLabel(scan, codes, itemsOf(call.p2, u"-"))
                            : (rule.counts ? countCode : findCode)(scan, codes);
    lastScan.BarcodeDuplicateFound = earlier != 0;
    if (earlier != 0) scan.grid.placeCursor(scan.grid.currentCol(), earlier);
    // When plain codes are counted, an item in the last row without a quantity becomes one piece.
    if (const int last = scan.grid.rowCount() - 1;
        rule.counts && scan.quantity.amount(last).isZero() && !scan.item.text(last).isEmpty())
        scan.quantity.set(last, "1");
}

void takeWeighedCode(Call& call) {
    const Scan scan(call);
    const QString label = scan.item.text(scan.row);
    // "00750991234" gives the item 991234 and the quantity 00750; a code whose last six characters
    // do not begin with 99 stays as it is.
    if (!label.right(6).startsWith(u"99")) return;
    scan.item.set(scan.row, label.right(6));
    scan.quantity.set(scan.row, label.left(5));
}

void addOne(Call& call) {
    const Scan scan(call);
    // This clears the mark of a repeat, so a returnToScannedRow that follows empties nothing.
    lastScan = {false, scan.row};
    scan.name.text(scan.row).isEmpty() ? scan.quantity.set(scan.row, "0") : scan.add(scan.row, Amount(1));
}

void returnToScannedRow(Call& call) {
    const Scan scan(call);
    const auto [merged, row] = lastScan;
    // Both flags are written for an ordinary scan too, so what a repeat set to false becomes true
    // again.
    if (TZyColumn* column = scan.grid.ColumnByCol(scan.grid.currentCol())) column->IsMove = !merged;
    documentFlags().ContinueScript = !merged;
    if (!merged) return;
    documentFlags().ClearScriptResult = true;
    call.stop();
    // The scanned row may be gone by now; the script is stopped all the same.
    if (row >= scan.grid.rowCount()) return;
    scan.grid.placeCursor(scan.grid.currentCol(), row);
    scan.item.set(row, {});
    scan.quantity.set(row, {});
}

void stopPassingColumns(Call& call) {
    // The shared list and the MoveOnly of the named columns are both cleared; a field that the
    // grid lacks is skipped.
    moveOnlyUntilRowEnds().clear();
    for (const QString& field : itemsOf(call.p1, u"-"))
        if (TZyColumn* column = call.grid().ColumnByField(field)) column->MoveOnly = false;
}

constexpr const char* scanParameters = "scanned column; start*length of code-weight-price; code column[-second one]";

}  // namespace

extern const Commands barcodeFunctions = {
    {"dividebarcode", In::Library, scanParameters,
     "Splits a scale's label; adds a repeated item to its row, which becomes the current one", with(splitScan, {})},
    {"dividebarcode1", In::Library, scanParameters,
     "Splits a scale's label and adds a repeated item to its row; a plain code only finds its row: upfcount "
     "counts it",
     with(splitScan, {.counts = false})},
    {"BarcodeVazni", In::Library, "", "A code that ends in six digits 99… is the item, its first five the quantity",
     takeWeighedCode},
    {"upfcount", In::Library, "", "One more of the current row's item; 0 while it has no name", addOne},
    {"movebarcode", In::Library, "", "After a repeated item: empties the scanned row, stays in it and ends the script",
     returnToScannedRow},
    {"movebarcodeNull", In::Library, "field-…", "Enter stops at these columns again", stopPassingColumns},
};
