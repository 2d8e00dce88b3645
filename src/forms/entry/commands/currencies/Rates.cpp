// The rates of a day, one currency a row. The second parameter names date, key and rate, "D-K-V", in grid and table.
// ExchangeBasic holds the current rates, and in ArzMabEx1 to 8 those against the currency of that Sorting.
#include "actions/Command.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/saving/WriteRows.h"
#include "forms/entry/engines/Guards.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

using sqlserver::withPersianLetters;

// Also the highest Sorting for which a cross rate column exists.
constexpr int places = 8;

// stopWhenTodayIsDone compares this text with the stored Tarikh, so both must keep the same
// format.
QString today() {
    return DateToCalendarText(QDate::currentDate());
}

struct SheetRule {
    bool dateIsValue = false;  // D is a value name, the table has it in Tarikh, and the grid's rate is ExchangeCodeNow
};

// Resolves the packed parameter once for saving and loading: the column names, the day, and the
// grid columns of key and rate. Unless the date comes from a value, row 1 decides the day for the
// whole sheet. An empty date becomes today.
struct RateSheet {
    RateSheet(const Call& call, const SheetRule& rule)
        : names(itemsOf(call.p2, u"-")),
          dateField(rule.dateIsValue ? QStringLiteral("Tarikh") : names[0]),
          date((rule.dateIsValue ? call.value(names[0]) : call.grid().GetByName(names[0], 1)).trimmed()),
          key(Column::byName(call.grid(), names[1])),
          rate(Column::byName(call.grid(), rule.dateIsValue ? QStringLiteral("ExchangeCodeNow") : names[2])) {
        if (date.isEmpty()) date = today();
    }

    // Must stay the first member: members are initialised in the order of declaration, and the
    // others read the names from it.
    const Items names;
    const QString dateField;
    QString date;
    const Column key, rate;
};

// Opens no transaction of its own; both callers hold one around it, so the day and the date below
// are committed together.
void storeDay(const EntryCall& call, const RateSheet& sheet) {
    TZyQuery books = call.books();
    for (const int row : call.grid().dataRows()) {
        const QString key = sheet.key.text(row), rate = sheet.rate.amount(row).text();
        if (key.isEmpty()) continue;
        // Tries the Update first and inserts when it touched no row, so saving a day twice changes
        // its rates instead of doubling them.
        if (books.RunSQL(sql("Update %c Set %c=%n Where %c=%s And %c=%u", call.p1, sheet.names[2], rate,
                             sheet.dateField, sheet.date, sheet.names[1], key)) == 0)
            books.RunSQL(sql("Insert Into %c (%c,%c,%c) Values (%s,%u,%n)", call.p1, sheet.dateField, sheet.names[1],
                             sheet.names[2], sheet.date, key, rate));
    }
    // Has no Where: the whole table of the form takes the date of this sheet.
    books.RunSQL(sql("Update %c Set Tarikh=%s", call.form.TableName, sheet.date));
}

void saveRates(EntryCall& call, const SheetRule& rule) {
    if (!mayChange(call, Right::Edit)) return;
    sqlserver::Transaction transaction(*call.books().connection());
    // The sheet is marked as saved after the commit, so an error on the way leaves it unsaved.
    storeDay(call, RateSheet(call, rule));
    transaction.commit();
    call.entry.markSaved();
    showSavedAlert();
}

// Empty when the grid has no row of the base currency, whose name stands in its third column.
QStringList crossRatesOfBase(const EntryCall& call) {
    const QString base = withPersianLetters(
        call.books()
            .ExecSQLScaler("Select ExchangeName From ExchangeBasic Where BaseCurrency=1", "ExchangeName")
            .trimmed());
    QStringList rates;
    // Searches from the last row upwards and stops at the first one that bears the base currency's
    // name. The result is then eight texts, with the rate for place n at index n - 1.
    for (int row = call.grid().rowCount() - 1; row >= 1 && rates.isEmpty() && !base.isEmpty(); --row)
        for (int place = 1; place <= places && withPersianLetters(call.grid().cell(3, row).trimmed()) == base; ++place)
            rates << call.grid().GetByName(QStringLiteral("ArzMabEx%1").arg(place), row);
    return rates;
}

void restoreUsualOrder(TZyQuery& books) {
    // The order is rewritten only if this currency stands at 5. The list below puts it at 4, so
    // the next save finds nothing to do.
    if (books.ExecSQL("Select ExchangeId From ExchangeBasic Where ExchangeName=N'کالدار' And Sorting=5") == 0) return;
    int place = 0;
    for (const char* name : {"افغاني", "دالر", "تومان", "کالدار", "درهم", "پوند", "يورو", "يوان"})
        books.RunSQL(sql("Update ExchangeBasic Set Sorting=%n Where ExchangeName=%u", ++place, name));
}

// A row's place is its Sorting; in a grid without that column, its number. Where the base currency's row has no cross
// rate, the row keeps its own.
void saveCrossRates(EntryCall& call) {
    static constexpr Phrase wrongPlace{u"اشکال در سورتینگ ارزها", u"A currency's Sorting is above 8",
                                       u"خطأ في ترتيب العملات"};
    if (!mayChange(call, Right::Edit)) return;
    GridTable& grid = call.grid();
    const RateSheet sheet(call, {});
    // Collected before the loop, which overwrites rate cells in the grid.
    const QStringList rates = crossRatesOfBase(call);
    const Column sorting = Column::byName(grid, u"Sorting");
    TZyQuery books = call.books();
    sqlserver::Transaction transaction(*books.connection());
    bool placesFit = true;
    for (const int row : grid.dataRows()) {
        if (sheet.key.text(row).isEmpty()) continue;
        const int place = sorting.exists() ? sorting.text(row).toInt() : row;
        // value() gives an empty text for an index outside the list, so a place of 0 or above 8,
        // or a grid without a base row, means no cross rate. The direct index further down relies
        // on this check.
        const bool hasCrossRate = !rates.value(place - 1).trimmed().isEmpty();
        // A place above 8 doesn't stop the saving; the row keeps its own rate and the message
        // follows after the commit.
        placesFit &= place <= places;
        // The grid is changed too, because storeDay reads the day's rates from it after this loop.
        if (hasCrossRate)
            for (const QString field : {"ExchangeCode", "ExchangeCodeNow"})
                grid.SetByName(field, row, rates[place - 1]);
        const QString rate =
            (hasCrossRate && sorting.exists() ? amountOrZero(rates[place - 1]) : sheet.rate.amount(row)).text();
        // With a Sorting column the currency is found by its key, otherwise by the row number,
        // which then has to equal its Sorting in the table.
        const QString its =
            sorting.exists() ? sql("%c=%u", sheet.names[1], sheet.key.text(row)) : sql("Sorting=%n", row);
        books.RunSQL(sql("Update ExchangeBasic Set %c=%s,%c=%n Where %c", sheet.dateField, sheet.date, sheet.names[2],
                         rate, its));
        // Kept as a second statement: the rate column named by the script may be ExchangeCodeNow
        // itself, and SQL Server refuses an Update that sets one column twice.
        books.RunSQL(sql("Update ExchangeBasic Set ExchangeCodeNow=%n Where %c", rate, its));
    }
    storeDay(call, sheet);
    if (sorting.exists()) restoreUsualOrder(books);
    transaction.commit();
    call.entry.markSaved();
    if (!placesFit) ShowInfoBox(wrongPlace);
}

void crossRatesFromRates(EntryCall& call) {
    TZyQuery books = call.books();
    const int base = books.ExecSQLScaler("Select Sorting From ExchangeBasic Where BaseCurrency=1", "Sorting").toInt();
    // Without a base currency, or with its place outside 1 to 8, there is no column to fill and
    // the command ends silently.
    if (base < 1 || base > places || !mayChange(call, Right::Edit)) return;
    sqlserver::Transaction transaction(*books.connection());
    // Fills the table in two directions. With the base at 1 and a currency at 2 whose rate is 70,
    // this step sets ArzMabEx1 of that currency to 70, and the loop sets ArzMabEx2 of the base's
    // row to 70.
    books.RunSQL(sql("Update ExchangeBasic Set ArzMabEx%n=ExchangeCode Where Sorting<=%n", base, places));
    // A second query object, as `books` runs the updates while these rows are still being read.
    TZyQuery rates = call.books();
    rates.ExecSQL(sql("Select Sorting,ExchangeCode From ExchangeBasic Where Sorting Between 1 And %n", places));
    for (; !rates.atEnd(); rates.next())
        books.RunSQL(sql("Update ExchangeBasic Set ArzMabEx%n=%n Where Sorting=%n", rates.integer(u"Sorting"),
                         rates.text(u"ExchangeCode"), base));
    transaction.commit();
}

void refillTable(EntryCall& call) {
    // The script names the table to be emptied, so the right is checked for that table and not for
    // the form's.
    if (!mayWrite(call, call.p1.trimmed(), Right::Edit)) return;
    const Items names = itemsOf(call.p2, u"-");
    const Column key = Column::byName(call.grid(), names[0]), rate = Column::byName(call.grid(), names[1]);
    TZyQuery books = call.books();
    sqlserver::Transaction transaction(*books.connection());
    // Emptying and refilling share one transaction, so an error between them doesn't commit an
    // empty or half-filled table.
    books.RunSQL(sql("Delete From %c", call.p1));
    for (const int row : call.grid().dataRows())
        if (!key.text(row).isEmpty())
            books.RunSQL(sql("Insert Into %c (%c,%c) Values (%u,%n)", call.p1, names[0], names[1], key.text(row),
                             rate.amount(row).text()));
    transaction.commit();
    call.entry.markSaved();
}

// The third parameter's column: "1" takes the row's ExchangeCodeRt, "0" the current rate; any other text stands in for
// a rate that the day lacks.
void loadRates(EntryCall& call, const SheetRule& rule) {
    GridTable& grid = call.grid();
    const RateSheet sheet(call, rule);
    const QString keyField = sheet.names[1], rateField = sheet.names[2];
    // `shown` is the column named in the parameter, while sheet.rate is ExchangeCodeNow when the
    // date comes from a value. In that case a stored rate and the mode's rate land in different
    // columns.
    const Column mode = Column::byName(grid, call.p3), shown = Column::byName(grid, rateField);
    RecordsByKey ofDay(sql("Select * From %c Where %c=%s", call.p1, sheet.dateField, sheet.date), keyField);
    for (const int row : grid.dataRows()) {
        // The word is read before the row is written, since the mode column may be one that gets
        // overwritten.
        const QString key = sheet.key.text(row), word = mode.text(row);
        if (key.isEmpty()) continue;
        if (const TZyQuery* stored = ofDay.first(key))
            sheet.rate.set(row, stored->text(rateField));
        else
            shown.set(row, word);
        // Runs after the day's rate was set, so where both use the same column, "1" and "0" win
        // over a stored rate.
        if (word == u"1") shown.set(row, grid.GetByName(u"ExchangeCodeRt", row));
        if (word == u"0")
            shown.set(row, call.books().ExecSQLScaler(sql("Select * From ExchangeBasic Where %c=%u", keyField, key),
                                                      rateField));
    }
    // Filling the cells isn't an edit by the user, so the sheet counts as unchanged.
    call.entry.markSaved();
}

void stopWhenTodayIsDone(EntryCall& call) {
    // Reset before the check, so an earlier setting doesn't outlast this call.
    call.state.ShowModalOff = false;
    // The date of the first currency by ExchangeId stands for the whole table.
    if (call.books().ExecSQLScaler("Select Tarikh From ExchangeBasic Order By ExchangeId", "Tarikh").trimmed() ==
        today())
        reject(call, Refuse::loadCheck);
}

constexpr auto sheet = "table; date-key-rate", sheetAndMode = "table; date-key-rate; [mode column]";

}  // namespace

// Saving and loading each have two commands on one function, and the bound SheetRule decides where
// the date comes from and which grid column holds the rate.
extern const Commands entryRateCommands = {
    {"SaveArz", In::PlainEntries, sheet, "Stores the rates of the first row's date", with(saveRates, {}), twoPacked},
    {"SaveArzDate", In::Entry, sheet, "Stores the rates in ExchangeCodeNow for the date that a value holds",
     with(saveRates, {.dateIsValue = true}), twoPacked},
    {"SaveArzSarafi", In::PlainEntries, sheet,
     "The cross rates of the base currency's row become the day's and the current rates", saveCrossRates, twoPacked},
    {"SaveArzSarafiBack", In::Entry, "", "The stored rates become the cross rates of the base currency",
     crossRatesFromRates},
    {"SaveArzTmp", In::PlainEntries, "table; key-rate", "The rows replace the rates that the table holds", refillTable,
     twoPacked},
    {"LoadArz", In::PlainEntries, sheetAndMode, "Shows the rates of the first row's date, else of today",
     with(loadRates, {}), twoOrThreePacked},
    {"LoadArzDate", In::Entry, sheetAndMode,
     "Shows the rates of the date that a value holds, else of today, in ExchangeCodeNow",
     with(loadRates, {.dateIsValue = true}), twoOrThreePacked},
    {"ControlArz", In::PlainEntries, "", "Stops the script, and keeps the window hidden, when today's rates are stored",
     stopWhenTodayIsDone},
};
