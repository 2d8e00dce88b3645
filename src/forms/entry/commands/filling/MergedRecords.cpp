// Adds records as rows. Records with a key find their row again, so that a second run adds nothing and leaves typed
// values alone.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/loading/AppendRecords.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/EditMark.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/LastRow.h"
#include "forms/entry/commands/filling/RecordCells.h"
#include "forms/entry/engines/Guards.h"
#include "session/Session.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

// Each phrase gives its text in Persian, English and Arabic, in that order. The %1 of noQuantity
// takes the row number.
constexpr Phrase noDocument{u"سندی برای دریافت این ردیف ها باز نیست.",
                            u"No document is open that could take these rows.",
                            u"لا يوجد مستند مفتوح لاستلام هذه السطور."},
    noQuantity{u"مقدار ردیف %1 عدد نیست", u"The quantity in row %1 is not a number", u"الكمية في السطر %1 ليست رقما"};

// Decides what happens when the grid holds a record's key already: Refresh writes the mapped
// fields into that row again, Skip leaves the row as it is.
enum class KnownKeys { Refresh, Skip };

// Matches records to rows by key text. The records must be loaded already, and just the key of a
// new row and the mapped columns are written, so other cells of a found row keep what the user
// typed.
void mergeRecords(GridTable& grid, TZyQuery& records, const Column& keys, const QString& keyField,
                  const std::vector<NamePair>& map, KnownKeys known) {
    QHash<QString, int> rows;
    // Runs from the bottom up, so that when two rows share a key, the upper one is stored last and
    // gets the record.
    for (int row = grid.rowCount() - 1; row >= 1; --row) rows[keys.text(row)] = row;
    for (; !records.atEnd(); records.next()) {
        const QString key = records.text(keyField).trimmed();
        // A record without a key could not be found again on the next run, so it is left out.
        // Since new keys enter the same table, Skip also passes over a second record with the same
        // key.
        if (key.isEmpty() || (known == KnownKeys::Skip && rows.contains(key))) continue;
        // The lookup inserts 0 for an unknown key, and 0 can mean "no row yet" because data rows
        // begin at 1. The reference stays valid as nothing else is inserted before the row number
        // is stored.
        int& row = rows[key];
        if (row == 0) {
            const int last = grid.rowCount() - 1;
            // The last row is reused if it has no key and nobody has worked in it. Row 1 is reused
            // even if it was touched, provided that its key is empty.
            if (!keys.text(last).isEmpty() || (last > 1 && !isUntouched(grid, last))) grid.AppendRow();
            row = grid.rowCount() - 1;
            keys.set(row, key);
        }
        takeFields(grid, row, map, &records);
    }
}

// Pairs a column with the record field of the same name, if the record has one and the test
// accepts the column. Call it after the query has run, because it asks the result for its fields.
template <class Test>
std::vector<NamePair> fieldsInBoth(const GridTable& grid, const TZyQuery& records, Test takesPart) {
    std::vector<NamePair> map;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index); takesPart(column) && records.hasField(column.FieldName))
            map.push_back({column.FieldName, column.FieldName});
    return map;
}

// The columns to fill are chosen in the definition, by a filter title of "*", and not in the
// script. Sorting by the key lets new rows arrive in key order.
void mergePersons(EntryCall& call) {
    const QString key = "SubjectFreeCode", table = call.p2.trimmed().isEmpty() ? "BimehInf" : call.p2.trimmed();
    TZyQuery records = call.books();
    records.ExecSQL(sql("Select * From %c Where %c Order By %c", table, call.form.ExpandSqlText(call.p1, true), key));
    GridTable& grid = call.grid();
    const auto map = fieldsInBoth(grid, records, [](const TZyColumn& column) { return column.TitleFilter == u"*"; });
    mergeRecords(grid, records, Column::byField(grid, key), key, map, KnownKeys::Refresh);
}

// The key field is derived from the table: without a second parameter, Subject gives SubjectCode.
// The columns filled are the calculated ones, so a refresh leaves the other columns of a known
// account alone, apart from the key of a new row.
void mergeAccounts(EntryCall& call) {
    const QString table = call.p2.trimmed().isEmpty() ? "Subject" : call.p2.trimmed(), key = table + "Code";
    const QString centres = session().ActiveMarkaz.trimmed(), order = call.state.OrderByField1.trimmed();
    QString condition = call.form.ExpandSqlText(call.p1, true);
    // The parentheses keep an Or in the script's condition from reaching past the limit to the
    // active centres.
    if (!centres.isEmpty()) condition = sql("(%c) And (%c)", condition, centres);
    // The order has to be added after the centres, or it would end up inside the parentheses.
    if (!order.isEmpty()) condition += " Order By " + order;
    TZyQuery records = call.books();
    records.ExecSQL(sql("Select * From %c Where %c", table, condition));
    GridTable& grid = call.grid();
    const auto map =
        fieldsInBoth(grid, records, [](const TZyColumn& column) { return column.FieldKind == fkCalculated; });
    mergeRecords(grid, records, Column::byField(grid, key), key, map, KnownKeys::Refresh);
}

// Everything comes packed in the first parameter: table, field list, condition. With Skip, the
// listed fields are written into new rows and a known code keeps its row unchanged.
void addMissingCodes(EntryCall& call) {
    const Items items = commaItems(call.p1);
    const QString table = items[0].trimmed(), key = table + "Code";
    TZyQuery records = call.books();
    records.ExecSQL(sql("Select * From %c Where %c Order By %c", table, call.form.ExpandSqlText(items[2], true), key));
    mergeRecords(call.grid(), records, Column::byName(call.grid(), key), key, columnMap(items[1]), KnownKeys::Skip);
}

// Looks at number columns on the screen that can be typed into. If the grid shows none of these,
// the answer is true as well, because none_of holds for an empty selection.
bool hasNoAmount(const GridTable& grid, int row) {
    return std::ranges::none_of(grid.screenColumns(), [&](int index) {
        const TZyColumn& column = grid.column(index);
        return column.isNumber() && !column.ReadOnly && !amountOrZero(grid.cell(index, row)).isZero();
    });
}

// Renews the last field in existing rows, after the user has seen which amounts change. Rows whose new amount is 0 are
// dropped, since they couldn't be saved.
void renewField(EntryCall& call) {
    static constexpr Phrase question{u"این مبلغ‌ها تغییر می‌کند:\r%1\rجایگزین شود؟",
                                     u"These amounts change:\r%1\rTake the new ones?",
                                     u"تتغير هذه المبالغ:\r%1\rهل تؤخذ الجديدة؟"};
    static constexpr Phrase change{u"%1: %2 به جای %3", u"%1: %2 instead of %3", u"%1: %2 بدلا من %3"};
    constexpr int mostNamed = 12;
    const Items items = commaItems(call.p1);
    const QString table = items[0].trimmed(), key = table + "Code";
    const std::vector<NamePair> map = columnMap(items[1]);
    // Everything below works with the last pair, which an empty list doesn't have.
    if (map.empty()) return;
    const Column keys = Column::byField(call.grid(), key), values = Column::byField(call.grid(), map.back().first);
    TZyQuery records = call.books();
    records.ExecSQL(sql("Select * From %c Where %c Order By %c", table, call.form.ExpandSqlText(items[2], true), key));
    // Changes are collected first and written after the question, so the comparisons below see the
    // old amounts throughout.
    std::map<int, QString> changed;  // by row
    QStringList named;
    for (; !records.atEnd(); records.next()) {
        const Amount value = amountOrZero(records.text(map.back().second).trimmed());
        for (const int row : call.grid().dataRows()) {
            if (keys.text(row) != records.text(key).trimmed() || values.amount(row) == value) continue;
            // Noted before the test for 0, so an empty amount is filled in later without being
            // named in the question.
            changed[row] = value.text();
            if (values.amount(row).isZero()) continue;  // nobody has entered a value
            named << change.text().arg(records.text(table + "Name").trimmed(), FormatThousands(value.text()),
                                       FormatThousands(values.amount(row).text()));
        }
    }
    // With 15 changed amounts the question names 12 and ends in "…"; all 15 are still in the map
    // and change on a yes.
    if (named.size() > mostNamed) named = named.first(mostNamed) << QStringLiteral("…");
    // If the changes just fill empty amounts, there is nothing to lose and no question is asked.
    const bool takesAll = named.isEmpty() || confirmUsual(question.text().arg(named.join(u'\r')));
    for (const auto& [row, value] : changed) {
        // After a no, rows that had no amount still get theirs, and those with an entered amount
        // keep it. The test must read the cell before it is set.
        if (!takesAll && !values.amount(row).isZero()) continue;
        values.set(row, value);
        markEdited(call.grid(), row);
    }
    // Just rows in the map can go. A row that was renewed to 0 stays if another writable number
    // column still holds an amount.
    keepRows(call.grid(), [&](int row) { return !changed.contains(row) || !hasNoAmount(call.grid(), row); });
}

void copyVoucherLines(EntryCall& call) {
    const auto map = columnMap(
        "F22=SubjectFreeCode-F23=SubjectFreeName-F4=SubjectCode-F5=SubjectName-F6=DocNote-"
        "Bedehkar-BestanKar");
    GridTable& grid = call.grid();
    TZyQuery lines = call.books();
    lines.ExecSQL(sql("Select * From Documents Where %c Order By SanadNum,DocCode", call.p1));
    // Overwrites from row 1 and adds a row whenever the last one was filled. Three lines in a grid
    // with one data row fill rows 1 to 3 and leave row 4 blank. With fewer lines than rows, the
    // remaining rows keep their content.
    for (int row = 1; !lines.atEnd(); lines.next(), ++row) {
        takeFields(grid, row, map, &lines);
        if (row == grid.rowCount() - 1) grid.AppendRow();
    }
}

// A joined key holds a "-" and stands for several voucher lines.
void expandJoinedRows(EntryCall& call) {
    // Columns and fields are paired by position, so the fifth item must list at least as many
    // fields as the fourth lists columns.
    const Items items = commaItems(call.p1), targets = dashItems(items[3]), sources = dashItems(items[4]);
    const NamePair skipped = pairOf(items[2], u':');
    GridTable& grid = call.grid();
    const Column keys = Column::byName(grid, items[0]);
    TZyQuery lines = call.books();
    // The row count is read anew on each pass, because the loop body adds rows.
    for (int row = 1; row < grid.rowCount(); ++row) {
        if (!keys.text(row).contains(u'-')) continue;
        lines.ExecSQL(sql("Select * From Documents Where %c=%u Order By DocCode", items[1], keys.text(row)));
        for (bool isFilled = false; !lines.atEnd(); lines.next()) {
            if (sameWords(lines.text(skipped.first), skipped.second)) continue;
            // The first line goes into the joined row itself, and each further one gets a new row.
            // Moving the outer counter along makes the loop go on below them: a joined row 3 with
            // three lines fills rows 3, 4 and 5, and row 6 is looked at next.
            if (std::exchange(isFilled, true)) grid.AppRow(++row);
            for (qsizetype item = 0; item < targets.size(); ++item)
                takeStored(grid, grid.nameIndex(targets[item]), row, lines.text(sources[item]));
            // Without its key the row isn't expanded again on a second run. If all lines were
            // skipped, this isn't reached and the row keeps its joined key.
            keys.set(row, {});
        }
    }
}

// Takes the rule by value because it adds a field choice that refers to this query. That choice
// gives an empty name for columns that aren't data columns and for fields the components lack.
void appendComponents(GridTable& document, TZyQuery& components, const QString& codeField, AppendRule rule) {
    rule.fieldFor = [&](const TZyColumn& column, const QString& field) {
        return column.FieldKind == fkData && components.hasField(field) ? field : QString();
    };
    // The copier is built from the rule, so fieldFor has to be set before this.
    const RecordCopier copier(document, components, rule);
    for (; !components.atEnd(); components.next())
        if (!components.text(codeField).isEmpty()) copier.copyTo(takeRowAtEnd(document));
}

void explodeProducts(EntryCall& call) {
    GridTable* document = services().documents->onShow();
    if (!document) return reject(call, Refuse::saveCheck, {noDocument});
    const Column codes = Column::byField(call.grid(), call.p1), counts = Column::byField(call.grid(), call.p2);
    const int last = call.grid().rowCount() - 1;
    // All quantities are checked before the first component is written, so a bad one in row 5
    // doesn't leave the document half filled. An empty quantity passes here and its row is skipped
    // below.
    for (int row = 1; row <= last; ++row)
        if (!counts.text(row).isEmpty() && !Amount::parseGrouped(counts.text(row)))
            throw ScriptError(noQuantity.text().arg(row));
    TZyQuery records = call.books();
    // The active period of the year names the table to read: a TolidDoreh of 2 leads to Analyze2.
    const QString &year = session().ActiveYear,
                  period = records.ExecSQLScaler(
                      sql("Select * From Doreh Where SanadYear=%n And ActiveDoreh<>''", year), "TolidDoreh");
    for (int row = 1; row <= last; ++row) {
        if (counts.amount(row).isZero()) continue;
        records.ExecSQL(sql("Select * From %i Where SanadYear=%n And MahsoulCode=%s Order By 1",
                            QString("Analyze" + period.trimmed()), year, codes.text(row)));
        // The row's quantity is the factor for the quantity field: a component needed 3 times, in
        // a product with quantity 4, arrives as 12.
        appendComponents(*document, records, call.p1.trimmed(),
                         {.multiplied = {call.p2.trimmed()}, .factor = counts.amount(row)});
    }
    // The sums are computed once, after the components of all rows are in.
    document->CalCulateFooter();
}

}  // namespace

// In the parameter texts a semicolon parts the first parameter from the second, and commas part
// the items within the first. The handlers read these items by position, so text and handler must
// change together.
extern const Commands entryMergedRecordCommands = {
    {"FillBimehInf", In::PlainEntries, "condition; table, else BimehInf",
     "Adds or finds a row for each SubjectFreeCode and fills its columns whose filter title is \"*\"", mergePersons},
    {"FillSubject", In::Entries, "condition; table, else Subject",
     "Adds or finds a row for each code of the table and fills its calculated columns", mergeAccounts},
    {"ControlAvalDore", In::PlainEntries, "table,field[-field…],condition",
     "Adds a row with these fields for each code of the table that the grid lacks", addMissingCodes},
    {"RenewField", In::PlainEntries, "table,field[-field…],condition",
     "Rows with a code of the table take the last field anew, and go if no amount is left; asks once, naming whose amount changes",
     renewField},
    {"ReciveFromSnd", In::Entries, "condition on Documents",
     "Writes account, detail account, note and amounts of the voucher lines into the rows, from the first on",
     copyVoucherLines},
    {"ChangeChkJoin", In::PlainEntries,
     "key column,key field of Documents,field:value of lines to skip,column[-column…],field[-field…]",
     "A row whose key holds a \"-\" becomes one row for each voucher line with that key", expandJoinedRows},
    {"SearchMahsoul", In::Entries, "code field; quantity field",
     "Adds the components of each row's product, times its quantity, to the open document", explodeProducts},
};
