// "Scan" of lists and entry grids: one or two fields of another table by each row's key, with marks for reports.
// The windows differ in the tables that they read for the active year only; one without years is always read whole.
#include "actions/Command.h"
#include "actions/engines/loading/RowLookUp.h"
#include "actions/engines/rows/BulkWrite.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Splits a command's parameter into named items and then goes one of two ways. "Unic" counts the
// records of one key and marks the rows unless there is exactly one. The other modes look up the
// rows' keys in the table, write the fields found into the rows, and then colour or indent those
// with an amount above zero. That order matters, because indenting works on the text that the
// filling has just written.
constexpr TColor red = 0x0000FF;

// In "Unic" mode secondField isn't read from the table: it names the grid column that takes the
// mark.
struct ScanItems {
    QString field, secondField, keyColumn, keyField, keyKind, table, amount, secondAmount, mode, mark, repeats;

    bool hasNumericKey() const { return keyKind == u"Int"; }
    bool readsVoucherLines() const { return sameName(table, u"Documents") || sameName(table, u"DocumentsInfo"); }
    QString fields() const { return secondField.isEmpty() ? field : QString(field + u',' + secondField); }
};

// With ten items, as in "A,B,K,Int,T,…", the third is doubled: K becomes both key column and key
// field, Int moves to index 4 and T to 5.
ScanItems scanItems(const QString& text) {
    QStringList all = commaItems(text).all();
    for (QString& item : all) item = item.trimmed();
    if (all.size() == 10) all.insert(2, QString(all[2]));  // the key has one name in the grid and in the table
    const Items item(all);
    // Filled by position, so this order must stay that of the members of ScanItems.
    return {item[0], item[1], item[2], item[3], item[4], item[5], item[6], item[7], item[8], item[9], item[10]};
}

enum class YearOf { AllTables, AllButItems, AllButAccounts, VoucherLines };

struct ScanRule {
    YearOf year = YearOf::AllTables;
    bool onShow = false;          // searches the grid even if the list has a memory table
    bool countsAllYears = false;  // "Unic" on voucher lines
};

// True is only a wish for the active year: yearCondition still drops it for a table that has no
// SanadYear. Under the last two rules a numeric key with a single field is read by year, while the
// same key with two fields goes on to the tests by name.
bool wantsYear(const ScanItems& scan, YearOf year) {
    if (year == YearOf::AllTables) return true;
    if (year == YearOf::AllButItems) return !sameName(scan.table, u"Material");
    if (scan.readsVoucherLines() || (scan.hasNumericKey() && scan.secondField.isEmpty())) return true;
    if (year == YearOf::VoucherLines) return sameName(scan.field, u"SanadYear");
    const QStringList names{scan.fields(), scan.table, scan.keyField};
    return !scan.table.contains(u"subject", Qt::CaseInsensitive) &&
           names.filter(u"SanadYear", Qt::CaseInsensitive).isEmpty();
}

// The condition 1=2 brings no records but still the columns, which is all that hasField needs.
QString yearCondition(TZyQuery& source, const QString& table) {
    source.ExecSQL(sql("Select * From %c Where 1=2", table));
    return source.hasField(u"SanadYear") ? sql("SanadYear=%n", session().ActiveYear) : QString();
}

// The key in row 1 decides for the whole grid. Count skips records where the field is Null, so the
// mark is set on a count of 0 as well as on 2 or more.
void markUnlessUnique(GridTable& rows, TZyQuery& source, const ScanItems& scan, const ScanRule& rule) {
    const bool ofYear = scan.readsVoucherLines() && !rule.countsAllYears;
    source.ExecSQL(sql("Select Count(%c) From %c Where %c=%u And %c", scan.field, scan.table, scan.keyField,
                       Column::byField(rows, scan.keyColumn).text(1),
                       ofYear ? sql("SanadYear=%n", session().ActiveYear) : QStringLiteral("1=1")));
    if (source.text(0) == u"1") return;
    const Column target = Column::byField(rows, scan.secondField);
    for (const int row : rows.dataRows()) target.set(row, scan.mark);
}

// R needs no blanks, a number is taken as the count itself, and L fills the free width. In a
// column 100 wide, a text of 63 and a blank of 4 give 37 / 4 = 9 blanks. A text wider than its
// column gives zero or less, which the caller ignores.
int leadingBlanks(GridTable& grid, const ScanItems& scan, const QString& text) {
    if (scan.mark == u"R") return 0;
    if (scan.mark != u"L") return int(amountOrError(scan.mark).toDouble());
    const TZyColumn* column = grid.ColumnByField(scan.field);
    if (!column || !grid.measureText) return 0;
    return (column->Width - grid.measureText(*column, text)) / std::max(1, grid.measureText(*column, u" "));
}

void fillFields(GridTable& rows, const ScanItems& scan, const LookUp& lookUp, const std::vector<int>& wanted) {
    const Column key = Column::byField(rows, scan.keyColumn);
    const Column first = Column::byField(rows, scan.field), second = Column::byField(rows, scan.secondField);
    const bool hasSecond = !scan.secondField.isEmpty();
    RowLookUp records(rows, key, lookUp);
    QString previous;
    // With "Uniq", keys 7, 7, 8 fill the first and third rows and blank the second. Rows with an
    // empty key don't touch the remembered one, so 7, empty, 7 still counts the last as a repeat.
    for (const int row : wanted) {
        if (key.text(row).isEmpty()) {
            first.set(row, {});
        } else if (scan.repeats == u"Uniq" && std::exchange(previous, key.text(row)) == key.text(row)) {
            // Without a second field the first is named twice, which only blanks it again.
            for (const Column& blank : {key, first, hasSecond ? second : first})
                rows.setShown(blank.index(), row, QStringLiteral(" "));
        } else {
            // A key without a record empties the fields, so no value of an earlier key stays
            // behind. The fields stand at 1 and 2, in the order of ScanItems::fields.
            const TZyQuery* record = records.first(row);
            first.set(row, record ? record->text(1) : QString());
            if (hasSecond) second.set(row, record ? record->text(2) : QString());
        }
    }
}

void markRowsWithAmounts(GridTable& rows, GridTable& grid, const ScanItems& scan, const std::vector<int>& wanted) {
    const Column text = Column::byField(rows, scan.field), tag = Column::byField(rows, u"Tag");
    const auto isAboveZero = [&](const QString& name, int row) {
        return !name.isEmpty() && amountOrError(rows.GetByField(name, row).trimmed()) > Amount();
    };
    for (const int row : wanted) {
        // One amount above zero is enough, and an amount column without a name counts as none.
        if (!isAboveZero(scan.amount, row) && !isAboveZero(scan.secondAmount, row)) continue;
        if (scan.mode == u"Color") rows.setRowColor(row, red);
        // Rows with tag 5 are left out of the indenting only; the colour above has already been
        // set on them.
        if (scan.mode != u"Align" || tag.text(row) == u"5") continue;
        const int blanks = leadingBlanks(grid, scan, text.text(row));
        if (blanks > 0) rows.setShown(text.index(), row, QString(blanks, u' ') + text.text(row));
    }
}

void scanRows(Call& call, const ScanRule& rule) {
    const ScanItems scan = scanItems(call.p1);
    GridTable& rows = rule.onShow ? call.grid() : call.rows();
    // The "Unic" check reads the key of row 1, so a grid without data rows must not get that far.
    if (dataRowCount(rows) == 0) return;
    TZyQuery source = sourceQuery(call.form);
    const BulkWrite writing(rows);
    // Leaves before the filter below, so "Unic" also marks a row with tag 9999.
    if (scan.mode == u"Unic") return markUnlessUnique(rows, source, scan, rule);

    std::vector<int> wanted;  // all but the brought-forward row
    const Column tag = Column::byField(rows, u"Tag");
    for (const int row : rows.dataRows())
        if (tag.text(row) != u"9999") wanted.push_back(row);
    const LookUp lookUp{.table = scan.table,
                        .keyField = scan.keyField,
                        .fields = scan.fields(),
                        .condition = wantsYear(scan, rule.year) ? yearCondition(source, scan.table) : QString(),
                        .numericKey = scan.hasNumericKey(),
                        .connection = source.connection()};
    fillFields(rows, scan, lookUp, wanted);
    // Widths are measured on the grid, even where the rows filled are those of call.rows().
    markRowsWithAmounts(rows, call.grid(), scan, wanted);
}

constexpr const char* items =
    "field, second field, key column[, key field], Int, table, amount column, amount column, Unic|Align|Color, "
    "mark or L|R|blanks, Uniq";

}  // namespace

// "Scan" stands here four times, and the kind of window picks the rule. The same parameter can
// therefore read one year in one window and all years in another.
extern const Commands commonScanCommands = {
    {"Scan", In::List, items, "Fills columns from a table by each row's key; tables of accounts count for all years",
     with(scanRows, {.year = YearOf::AllButAccounts})},
    {"ScanSgMain", In::List, items,
     "Fills columns of the rows on show from a table by each row's key; most tables count for all years",
     with(scanRows, {.year = YearOf::VoucherLines, .onShow = true})},
    {"Scan", In::List2, items, "Fills columns from a table's active year by each row's key", with(scanRows, {})},
    {"Scan", In::TabbedList, items, "Fills columns from a table's active year by each row's key; Unic counts all years",
     with(scanRows, {.countsAllYears = true})},
    {"Scan", In::PlainEntries, items,
     "Fills columns from a table by each row's key; the table of items counts for all years",
     with(scanRows, {.year = YearOf::AllButItems})},
};
