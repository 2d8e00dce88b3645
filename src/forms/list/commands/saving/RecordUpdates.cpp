// Single fields of the records behind the rows, and deleting those records. A row without a key is passed over.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/WholeRows.h"
#include "actions/engines/saving/DeleteRecord.h"
#include "actions/engines/saving/WriteRows.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "forms/list/commands/saving/RowSaving.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Commands that work row by row describe their change as a RowUpdate, whose function gives the
// assignments for each row. updateRecords turns these into one statement per row and runs them in
// a single transaction; its answer tells the link commands whether the grid may count as
// unmodified. The commands on accounts write to Subject directly instead, in transactions of their
// own. The deleting commands either remove the current record or empty the base table.
constexpr Phrase faultyData{u" اطلاعات وارد شده دارای مشکل می باشد\r%1 / %2",
                            u"The visiting dates of this account are faulty\r%1 / %2",
                            u"توجد مشكلة في البيانات المدخلة\r%1 / %2"},
    noDocumentNumber{u"شماره فاکتور مشخص نیست", u"The document has no number", u"رقم الفاتورة غير محدد"};

// Table, column, assignments and condition enter the statement as SQL text; only the key is passed
// as a value.
struct RowUpdate {
    QString table, keyColumn;
    std::function<QString(int row)> assignments;  // "": this row's record stays
    QString condition = {};
};

// True also when there was nothing to write. False means that the rows or the right were refused,
// and then no record has changed.
bool updateRecords(const Call& call, sqlserver::Connection& database, const RowUpdate& update) {
    if (!showsRows(call, NeededRows::Changed)) return false;
    const QString table = update.table.trimmed(), keyColumn = update.keyColumn.trimmed();
    // In brackets, so that an Or in the condition cannot reach beyond the row's own key.
    const QString narrowed = update.condition.trimmed().isEmpty() ? QString() : sql(" And (%c)", update.condition);
    QStringList statements;
    for (const int row : call.grid().dataRows()) {
        const QString key = storedText(call.grid(), keyColumn, row), assignments = update.assignments(row);
        if (!key.isEmpty() && !assignments.isEmpty())
            statements << sql("Update %c Set %c Where %c=%u%c", table, assignments, keyColumn, key, narrowed);
    }
    // Stands before the check of the right, so a user who ticked nothing is not refused.
    if (statements.isEmpty()) return true;
    if (!mayWrite(call, table, Right::Edit)) return false;
    const WaitBoxGuard waiting(int(statements.size()));
    // One commit after the last statement, so the rows are stored together or not at all.
    sqlserver::Transaction transaction(database);
    for (int done = 0; const QString& statement : statements) {
        StepWaitBox(done++);
        database.run(statement);
    }
    transaction.commit();
    return true;
}

// The column is looked up once and the texts are copied into the function, so it can outlive the
// arguments. Any text in the cell counts as a tick. Without `others`, rows that are not ticked
// yield nothing and are passed over.
auto whereTicked(const Call& call, const QString& tickColumn, const QString& ticked, const QString& others = {}) {
    return [=, tick = Column::byName(call.grid(), tickColumn)](int row) {
        return tick.text(row).isEmpty() ? others : ticked;
    };
}

// Fields by which a serial number remembers a document that moved it.
struct Link {
    const char* flag = "";
    const char* ending = nullptr;  // ending of the names of the document's fields; null: these fields stay
};

void clearLinks(Call& call, const Link& link) {
    QString assignments = sql("%c=0", link.flag);
    // The ending "BF" gives ActiveYearBF=0, FactorNumBF=0 and so on, so the serial number forgets
    // the document as well as the flag. Without an ending only the flag is cleared.
    if (link.ending)
        assignments += QStringLiteral(
                           ",ActiveYear%1=0,FactorNum%1=0,AType%1=0,SType%1=0,VType%1=0,"
                           "ATypeText%1='',STypeText%1='',VTypeText%1=''")
                           .arg(link.ending);
    const RowUpdate update{.table = call.p3,
                           .keyColumn = call.p1,
                           .assignments = whereTicked(call, fourthItem(call), assignments),
                           .condition = call.form.ExpandSqlText(call.p2, true)};
    // Runs on the connection of the list's own query, unlike the commands below, which use that of
    // DmHesab. After a refusal the grid stays marked as modified.
    if (updateRecords(call, *sourceQuery(call.form).connection(), update)) call.grid().Modify = false;
}

void linkToDeliveryNote(Call& call) {
    // The fourth item is only asked for when there are packed items; without them the command is
    // refused like one with an empty number.
    const QString number = call.packed.size() == 0 ? QString() : call.value(fourthItem(call)).trimmed();
    if (number.isEmpty()) return refuse(call, {noDocumentNumber});
    // The year is stored along with the number, from the session and not from the row.
    const QString assignments = sql("BH=1,FactorNumBH=%n,ActiveYearBH=%n", number, session().ActiveYear);
    if (updateRecords(call, DmHesab().connection(), {call.p2, call.p1, whereTicked(call, call.p3, assignments)}))
        call.grid().Modify = false;
}

void storeTicks(Call& call) {
    // The tick column's name is also the name of the field in the table. Rows without a tick get
    // 0, so each row with a key is written.
    updateRecords(call, DmHesab().connection(),
                  {call.p3, call.p2, whereTicked(call, call.p1, sql("%c=1", call.p1), sql("%c=0", call.p1))});
}

void handDownPermanence(Call& call) {
    if (!mayWrite(call, "Subject", Right::Edit)) return;
    const QString length = placeholderNamed(call.p1.trimmed());
    sqlserver::Transaction transaction(DmHesab().connection());
    // For a length of 3, account 101 with 1 gives 1 to 10105 as well. Null counts as 0 and any
    // number above zero as 1. The account matches its own code too, so its value is brought to 0
    // or 1. The second round finds its accounts unaltered by the first.
    for (const int permanent : {0, 1})
        DmHesab().connection().run(
            sql("Update Subject Set DaemMov=%n Where Left(SubjectCode,%n) In (Select p.SubjectCode From Subject p "
                "Where Len(p.SubjectCode)=%n And Sign(IsNull(p.DaemMov,0))=%n)",
                permanent, length, length, permanent));
    transaction.commit();
}

// The first day of the account's round that isn't past; none when its data are faulty.
QDate nextVisit(const TZyQuery& account) {
    // The round goes on from the planned visit; without one, empty or "0", it starts from S15.
    const QString planned = account.text(u"S17").trimmed();
    const auto start = readDateText(planned.isEmpty() || planned == u"0" ? account.text(u"S15").trimmed() : planned);
    // Converted to a real date, since intervals are counted in days across the ends of months.
    const QDate day = start ? EncodeShamsiDate(start->year, start->month, start->day) : QDate();
    const qint64 interval = CleanTextToInt64(account.text(u"S16"));
    // Also guards the division below against an interval of zero.
    if (!day.isValid() || interval <= 0) return {};
    // A day still ahead counts as zero days late and is kept.
    const qint64 late = std::max<qint64>(day.daysTo(QDate::currentDate()), 0);
    // Rounds up to whole intervals: 10 days late with an interval of 7 gives (10+6)/7 = 2, so 14
    // days are added and the visit falls 4 days from now. Exactly 7 days late gives 1, which is
    // today.
    return day.addDays((late + interval - 1) / interval * interval);
}

void planVisits(Call& call) {
    // Accounts planned for today or later are not read, nor are those whose S17 is Null, because
    // the comparison then does not hold.
    TZyQuery accounts = companyRecords(
        sql("Select SubjectId,SubjectName,S15,S16,S17 From Subject Where (%c) And Not (S16='0' Or S15='0' Or S16='') "
            "And S17<%s Order By SubjectId",
            call.p1.trimmed().isEmpty() ? QStringLiteral("1=1") : call.p1, dateText(shamsiDay(QDate::currentDate()))));
    // Collected and shown after the commit, so no message box holds the transaction open. A faulty
    // account does not stop the others.
    QStringList faults;
    sqlserver::Transaction transaction(DmHesab().connection());
    for (; !accounts.atEnd(); accounts.next()) {
        const QString id = accounts.text(u"SubjectId");
        if (const QDate day = nextVisit(accounts); day.isValid())
            DmHesab().connection().run(
                sql("Update Subject Set S17=%s Where SubjectId=%n", dateText(shamsiDay(day)), id));
        else
            faults << faultyData.text().arg(accounts.text(u"SubjectName"), id);
    }
    transaction.commit();
    for (const QString& fault : faults) ShowInfoBox(fault);
}

void emptyBaseTable(Call& call) {
    sqlserver::Connection& database = databaseBySwitch(call);
    if (!mayChange(call, Right::Delete)) return;
    // There is no condition: all records of the table go, also those that the list does not show.
    database.run(sql("Delete From %c", call.form.BaseTable));
}

void deleteOneOrAll(Call& call) {
    // The second item decides. Without a key column the command does not fall back to the current
    // row but empties the table.
    if (call.packed.size() == 0 || call.p2.trimmed().isEmpty()) return emptyBaseTable(call);
    deleteCurrentRecord(call, call.p1, call.p2);
}

constexpr auto linkItems = "key column,condition,table,tick column";

}  // namespace

// clang-format off
extern const Commands listRecordUpdateCommands = {
    {"UpdateRecordTik", In::PlainLists, linkItems, "The ticked serial numbers lose their sale",
     with(clearLinks, {.flag = "FlagSale", .ending = "F"}), threePacked},
    {"UpdateRecordTikBF", In::List, linkItems, "The ticked serial numbers lose their return from a sale",
     with(clearLinks, {.flag = "FlagSaleBF", .ending = "BF"}), threePacked},
    {"UpdateRecordTikBR", In::PlainLists, linkItems, "The ticked serial numbers lose their return to the supplier",
     with(clearLinks, {.flag = "BR", .ending = "BR"}), threePacked},
    {"UpdateRecordTikBH", In::PlainLists, linkItems,
     "The ticked serial numbers lose the mark BH", with(clearLinks, {.flag = "BH"}), threePacked},
    {"SaveRecordTikBH", In::PlainLists, "key column,table,tick column,value name of the number",
     "The ticked serial numbers get the mark BH with the document's number and the year",
     linkToDeliveryNote, threePacked},
    {"UpdateTik", In::PlainLists, "tick column; key column; table", "Stores every row's tick as 1 or 0", storeTicks, threePacked},
    {"UpdateKindHesab", In::PlainLists, "option that holds a length of codes",
     "Accounts of that level hand down whether they are permanent", handDownPermanence},
    {"updateVisit", In::List, "condition on accounts",
     "Moves the next visit by whole intervals until it is today or later", planVisits},
    {"DeleteRecord", In::PlainLists, "table,key column; or 0, or 1 for the second database",
     "Deletes the current row and its record after a question; with a number, the whole base table unasked",
     deleteOneOrAll, twoPacked},
    {"DeleteRecord", In::TabbedList, "0, or 1 for the second database", "Empties the base table, unasked", emptyBaseTable},
    {"DeleteRecordBnk", In::List, "table; second table; key column",
     "Deletes the current row and the records with its key in both tables, after a question",
     [](Call& call) { deleteCurrentRecord(call, call.p1, call.p3, {.secondTable = call.p2}); }, threePacked},
    {"DeleteRecordBnk", In::List2, "table; field; value column",
     "Deletes the current row and the records with its value in that field, after a question",
     [](Call& call) { deleteCurrentRecord(call, call.p1, call.p3, {.storedField = call.p2.trimmed()}); }, threePacked},
};
// clang-format on
