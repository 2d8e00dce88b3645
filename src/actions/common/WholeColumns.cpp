// Commands of lists and entry grids over one column of the rows on show: tick a range of it, total it, join it into one
// text, store it, turn its dates. Whatever text stands in a column of ticks is a tick.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/EditMark.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/rows/WholeRows.h"
#include "catalog/OwnQueries.h"
#include "posting/DocumentStamp.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

struct RangeRule {
    Phrase from = {u"تیک زدن از ردیف :", u"Tick from row:", u"تحديد من السطر:"};
    Phrase to = {u"تیک زدن تا ردیف :", u"Tick up to row:", u"تحديد حتى السطر:"};
};

std::optional<int> askRowNumber(const Phrase& title) {
    static constexpr Phrase noNumber{u"«%1» شمارهٔ ردیف نیست", u"\"%1\" is not a row number", u"«%1» ليس رقم سطر"};
    const QString answer = latinDigits(askValue(title, {})).trimmed();
    if (answer.isEmpty()) return {};
    bool isNumber = false;
    const int row = answer.toInt(&isNumber);
    if (!isNumber) throw ScriptError(noNumber.text().arg(answer));
    return row;
}

// Cancelling ends the script: its next steps would work on ticks that the user didn't set.
void tickRange(Call& call, const RangeRule& rule) {
    const std::optional<int> from = askRowNumber(rule.from), to = from ? askRowNumber(rule.to) : std::nullopt;
    if (!to) return call.stop();
    const Column tick = Column::byName(call.grid(), u"Selected");
    const int last = std::min(*to, lastRowInUse(call.grid()));
    for (int row = std::max(*from, 1); row <= last; ++row)
        if (!call.grid().rowState(row).Hidden) tick.set(row, QStringLiteral("*"));
}

struct TotalRule {
    bool countNamesTicks = false;  // the third parameter is "value-column", and only ticked rows count
};

void totalColumn(Call& call, const TotalRule& rule) {
    const bool counts = !call.p3.trimmed().isEmpty(), ticksOnly = counts && rule.countNamesTicks;
    const Items names = ticksOnly ? itemsOf(call.p3, u"-") : Items({call.p3, QString()});
    const Column amount = Column::byName(call.grid(), call.p1), tick = Column::byName(call.grid(), names[1]);
    const QStringList amounts = wholeColumn(call, amount), ticks = wholeColumn(call, tick);
    Amount total;
    int count = 0;
    for (qsizetype row = 0; row < amounts.size(); ++row) {
        if (ticksOnly && ticks[row].isEmpty()) continue;
        total += amountOrZero(amounts[row]);
        ++count;
    }
    call.setValue(call.p2, total.text());
    if (counts) call.setValue(names[0], QString::number(count));
}

void joinColumn(Call& call) {
    call.setValue(call.p1, wholeColumn(call, Column::byName(call.grid(), call.p2)).join(u'#'));
    call.grid().Modify = false;
}

constexpr Phrase readAgain{u"چیزی ذخیره نشد. سطرها را دوباره بخوانید.", u"Nothing was saved. Load the rows again.",
                           u"لم يحفظ شيء. أعد قراءة الأسطر."};

// Where the grid keeps what it has read of a field, in a column "Read" and its name, a tick that somebody else has set
// since isn't replaced.
void controlRead(TZyQuery& query, const QString& table, const QString& itsRow, const QString& field, GridTable& grid,
                 int row) {
    static constexpr Phrase setElsewhere{u"در سطر %1 پس از باز شدن در این پنجره، در جای دیگری «%2» ثبت شده است.",
                                         u"Somebody else entered \"%2\" in row %1 since this window read it.",
                                         u"تم تسجيل «%2» في السطر %1 في مكان آخر بعد فتحه هنا."};
    const Column read = Column::byField(grid, QStringLiteral("Read") + field);
    if (!read.exists()) return;
    const QString stored =
        query.ExecSQLScaler(sql("Select %i From %i Where %c", field, table, itsRow), field).trimmed();
    if (stored.isEmpty() || stored == read.text(row) || stored == grid.GetByField(field, row).trimmed()) return;
    throw ScriptError(setElsewhere.text().arg(row).arg(stored), readAgain.text());
}

bool keepsWhatItRead(const GridTable& grid) {
    for (int column = 0; column < grid.columnCount(); ++column)
        if (grid.column(column).FieldName.startsWith(u"Read")) return true;
    return false;
}

// With a column "CellEdit" only what was changed here: another user may have changed the rest. A document that he saves
// again gets new records, so a tick may find its own gone: where the grid keeps what it has read, that is told.
// Elsewhere a row may have no record in that table, and never had one.
void storeTicks(Call& call) {
    static constexpr Phrase noColumn{u"ستون «%1» در جدول نیست", u"The grid has no column \"%1\"",
                                     u"لا يوجد عمود «%1» في الجدول"},
        changedElsewhere{u"سند سطر %1 پس از باز شدن در این پنجره، در جای دیگری تغییر کرده یا حذف شده است.",
                         u"Somebody else has changed or deleted the document of row %1 since this window read it.",
                         u"تم تغيير مستند السطر %1 أو حذفه في مكان آخر بعد فتحه هنا."};
    if (!mayChange(call, Right::Edit) || !showsRows(call, NeededRows::Changed)) return;
    GridTable& grid = call.grid();
    const QString table = call.p3.trimmed().isEmpty() ? QStringLiteral("Documents") : call.p3.trimmed();
    const QStringList fields = SplitText(call.p2, u",");
    for (const QString& field : fields)  // a missing column would wipe out every stored tick
        if (grid.fieldIndex(field) < 0) throw ScriptError(noColumn.text().arg(field));
    const Column key = Column::byField(grid, call.p1), edited = Column::byField(grid, editMarkField);
    const bool needsRecord = edited.exists() && keepsWhatItRead(grid);
    TZyQuery query = sourceQuery(call.form);
    const WaitBoxGuard waiting(grid.rowCount() - 1);
    StatementsBehind others({}, {"SaveTick", "SaveTickA", "RunSQL"});
    sqlserver::Transaction transaction(*query.connection());
    for (const int row : grid.dataRows()) {
        StepWaitBox(row);
        const qint64 number = CleanTextToInt64(key.text(row));
        if (number == 0 || (edited.exists() && edited.text(row).isEmpty())) continue;
        const QString itsRow = sql("%i=%n", call.p1.trimmed(), number);
        TDualList record;
        for (const QString& field : fields) {
            controlRead(query, table, itsRow, field.trimmed(), grid, row);
            record.AddItem(field, grid.GetByField(field, row));
        }
        record.AddItem(call.p1.trimmed(), QString::number(number), ftInteger);
        const int stored = query.proUpdate(session().CharsetText, table, record, call.p1.trimmed());
        if (needsRecord && stored == 0) throw ScriptError(changedElsewhere.text().arg(row), readAgain.text());
        if (edited.exists() && (sameName(table, u"FactorRow") || sameName(table, u"Factor")))
            stampDocuments(query, sql("Select FactorId From %i Where %c", table, itsRow));
    }
    others.run();
    transaction.commit();
    others.committed();
}

void storeLayout(Call& call) {
    if (ShowConfirmBox(0) == AnswerYes) DmLocal().SaveGridColumns(call.grid(), call.form.ObjectId);
}

// The first digit tells the calendar, so a column that holds both ends in one.
void turnDates(Call& call) {
    const bool toSolar = call.p2 == u"0";
    const Column column = Column::byName(call.grid(), call.p1);
    for (const int row : call.grid().dataRows()) {
        const QString date = column.text(row);
        if (date.startsWith(toSolar ? u'2' : u'1'))
            column.set(row, toSolar ? MiladiTextToShamsiText(date) : ShamsiTextToMiladiText(date));
    }
}

constexpr const char* ticksRange = "Asks for two row numbers and ticks the rows from one to the other";

}  // namespace

extern const Commands commonWholeColumnCommands = {
    {"SelectAzta", In::List | In::Entry, "", ticksRange, with(tickRange, {})},
    {"SelectAzta", In::List2, "", ticksRange,
     with(tickRange, {.from = {u"از ردیف", u"From row", u"من السطر"}, .to = {u"تا ردیف", u"To row", u"إلى السطر"}})},
    {"SumPrice", In::PlainLists, "column; value for the total; [value for the count-column of ticks]",
     "Totals a column; with the third parameter its ticked rows only, and counts them",
     with(totalColumn, {.countNamesTicks = true}), twoOrThreePacked},
    {"SumPrice", In::PlainEntries, "column; value for the total; [value for the count]",
     "Totals a column and counts the rows", with(totalColumn, {}), twoOrThreePacked},
    {"SaveRecordMemo", In::PlainLists | In::PlainEntries, "value; column",
     "The value takes the column's cells, joined by \"#\"; the rows count as saved", joinColumn, twoPacked},
    {"ChangeTarikh",
     In::PlainLists | In::PlainEntries,
     "column; 0 for Solar Hijri, else Gregorian",
     "The column's dates on show take this calendar",
     turnDates,
     {2, 2, true}},
    {"SaveTick", In::PlainLists | In::Entries, "key field; field[,field]; table, else Documents",
     "Stores these fields of every row that has a key, all or none", storeTicks, twoOrThreePacked},
    {"SaveGrid", In::Browser | In::Lists, "",
     "Asks, then stores widths, order and fonts of the columns in the definition", storeLayout},
};
