// A record a row: rows with a key are updated, the others inserted. Whatever keeps a row from being saved stops the
// script, so that nothing is posted that the table lacks.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/saving/WriteRows.h"
#include "admin/definitions/NameCheck.h"
#include "catalog/Options.h"
#include "catalog/formulas/Scripts.h"
#include "comm/web/RemoteSql.h"
#include "forms/FormKinds.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/EntrySave.h"
#include "forms/entry/engines/LoadedState.h"
#include "forms/entry/engines/Splits.h"
#include "posting/StatementMirror.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Writes the rows of an entry grid into database tables, and notes about rows into a log. The
// saving commands ask startSave for leave, choose their rows, describe table, key column and
// fields in a RowWriting, and hand both to write(), which stops the script if the writing fails.
// How a command behaves in a given kind of window comes from the SaveRule bound to it in the table
// at the end. The log commands stay off this path and insert within a transaction of their own.
constexpr Phrase noAccount{u"کد حساب %1 در ردیف%2 در کدینگ حساب ها تعریف نشده است",
                           u"Account %1 in row %2 is not in the chart of accounts",
                           u"الحساب %1 في السطر %2 غير معرّف في دليل الحسابات"},
    unknownStep{u"فرمان «%1» وجود ندارد", u"There is no command \"%1\"", u"لا يوجد الأمر «%1»"},
    endsAstray{u"پس از «%1» یک # کم است", u"A # is missing behind \"%1\"", u"تنقص # بعد «%1»"},
    saveAllTheSame{u"با این حال ذخیره شود؟", u"Save all the same?", u"هل يحفظ رغم ذلك؟"},
    noCondition{u"شرط سطرهایی که جایگزین می‌شوند خالی است",
                u"The condition of the rows to replace is empty", u"شرط السطور المستبدلة فارغ"};

// The defaults take all rows, so an entry in the command table names just what differs. Which of
// the three Marked values counts depends on the first parameter: byKeyAlone without a comma,
// intoTable with exactly three items, withNotice otherwise.
struct SaveRule {
    Marked byKeyAlone = Marked::AllRows, withNotice = Marked::AllRows, intoTable = Marked::AllRows;  // by form of call
    PeriodColumns period = PeriodColumns::WithDay;
    bool fillsKinds = true;       // fills the kinds in a table that the call names
    bool copiesRemotely = false;  // a save by the key alone goes to the remote copy, too, if the grid has no marks
    bool loadsAgain = false;      // by the key alone, unless the second parameter is "False"; else it sets SetFlag
};

// Takes the description by value because it adds its own callbacks to it. They refer to locals of
// this call, so they must not be kept beyond it. A false result means that the script has been
// stopped already, and callers just skip their notice.
bool write(const EntryCall& call, const std::vector<int>& rows, RowWriting how) {
    // A description with findKey never counts as the form's own table, even if it names that
    // table: its rows are neither compared with what was loaded nor noted as stored afterwards.
    const bool isOwnTable = !how.findKey && sameName(bareTable(how.table), bareTable(call.form.TableName));
    // A copy elsewhere gets every row each time: it may have missed the last ones.
    if (isOwnTable && !how.statements) {
        how.isAsStored = [&](int row) { return isAsStored(call, row); };
        how.staysInRecord = [&](int row, const QString& field) {
            return staysInRecord(call, row, field, how.keyColumn.trimmed());
        };
    }
    // Works in two stages: run() is called from beforeCommit, while the rows can still be refused,
    // and committed() follows only when writeRows has succeeded. The object must therefore outlive
    // writeRows.
    StatementsBehind statements({how.keyColumn.trimmed(), "SetFlag"});
    how.beforeCommit = [&] { statements.run(); };
    if (!writeRows(call, withoutForwardRows(call, rows), how)) return call.stop(), false;
    statements.committed();
    // Stands behind the failure return, since a row noted as stored without being written would
    // look unchanged to the next save. With a list of fields, that list goes along.
    if (isOwnTable) noteStoredRows(call, rows, how.fields);
    endSave(call);
    return true;
}

void announce(const EntryCall& call, const QString& prefix = {}) {
    ShowAlert(prefix + messageText(messages::done));
    call.setValue(QStringLiteral("Variable.SetFlag"), QStringLiteral("1"));
    call.entry.loadTopPanel();
}

void saveByKey(EntryCall& call, const SaveRule& rule) {
    if (!startSave(call)) return;
    const bool remote = rule.copiesRemotely && optionIs(u"WSModel", u"on");
    QStringList copies;
    // The list for copies is passed only if the remote option is on and the grid has no mark
    // column. Passing it also switches off the comparison in write(), so unchanged rows are
    // written again.
    const bool saved = write(call, savableRows(call.grid(), rule.byKeyAlone),
                             {.table = call.form.TableName,
                              .keyColumn = call.p1,
                              .period = rule.period,
                              .statements = remote && call.grid().fieldIndex(editMarkField) < 0 ? &copies : nullptr});
    sendCopies(copies, [](const QString& statement) {
        GetVelmoraWebService().RunSqlExec(session().WebServiceCompanyCode + statement);
    });
    if (!saved) return;
    // Two endings: either announce() sets SetFlag and refreshes the top panel, or the load event
    // runs again. The comparison with "False" minds case, so "false" still loads.
    if (!rule.loadsAgain) return announce(call, remote ? QStringLiteral("WS:") : QString());
    showSavedAlert();
    if (call.p2 != u"False") call.entry.runLoadEvent();
}

QStringList unknownSteps(const QString& script) {
    QStringList faults;
    for (const ScriptStep& step : ParseActionScript(script)) {
        const QString name = step.name.trimmed();
        // Empty names, names with a bracket and "reference" are let through unjudged; any other
        // name must be a command of some window.
        const bool isKnown =
            name.isEmpty() || name.contains(u'[') || sameName(name, u"reference") || isCommandOfAnyWindow(name);
        if (!isKnown) faults << unknownStep.text().arg(name);
    }
    // Takes what follows the last #. "A#B#" leaves nothing and passes, "A#B" reports B, and a
    // script without any # is reported itself, cut to 40 characters.
    const QString rest = script.section(u'#', -1).trimmed();  // no step: it never runs
    if (!rest.isEmpty()) faults << endsAstray.text().arg(rest.left(40));
    return faults;
}

// The scripts that all forms share work out what every invoice amounts to. A name that no form has may still come.
bool acceptsScripts(const EntryCall& call) {
    if (!sameName(bareTable(call.form.TableName), u"Reference")) return true;
    const Column script = Column::byField(call.grid(), u"OnExitParam1"),
                 number = Column::byField(call.grid(), u"ReferenceName");
    QStringList numbers, unknown;
    // All numbers are gathered before any script is checked, so a script may name a form that
    // stands further down in the same grid.
    for (const int row : call.grid().dataRows()) numbers << number.text(row).trimmed();
    for (const int row : call.grid().dataRows()) {
        const QString text = script.text(row), place = number.text(row) + QStringLiteral(": ");
        QStringList faults = formulaFaults(text);
        // Formulas are checked in each row, but command names and references only in changed ones.
        // An old script with an unknown command thus doesn't block the saving of another row.
        if (!isAsStored(call, row)) {
            faults += unknownSteps(text);
            for (const QString& problem : nameProblemsOfShared(text, numbers)) unknown << place + problem;
        }
        // Ends at the first faulty row, before startSave is reached, so nothing has been written.
        // Unknown references are milder: they are gathered over all rows and put to the user in
        // one question.
        if (!faults.isEmpty()) throw ScriptError(place + faults.join(u'\n'));
    }
    return unknown.isEmpty() || confirm(unknown.join(u'\n') + QStringLiteral("\n\n") + saveAllTheSame.text(),
                                        messageText(messages::attention), BoxIcon::Warning);
}

void saveRows(EntryCall& call, const SaveRule& rule) {
    if (!acceptsScripts(call)) return call.stop();
    // Must come before startSave, because saveByKey calls it itself.
    if (!call.p1.contains(u',')) return saveByKey(call, rule);
    const Items items = commaItems(call.p1);
    // "Id,0" saves into the form's table with a notice, "Id,1" does so silently, and "Id,0,Stock"
    // writes into Stock. Any count other than three keeps the form's table.
    const bool namesTable = items.size() == 3;
    if (!startSave(call)) return;
    const bool saved = write(call, savableRows(call.grid(), namesTable ? rule.intoTable : rule.withNotice),
                             {.table = namesTable ? items[2] : call.form.TableName,
                              .keyColumn = items[0],
                              .period = rule.period,
                              .fillsKinds = namesTable && rule.fillsKinds});
    if (saved && items[1].trimmed() == u"0") showSavedAlert();
}

// "0" stands for all records and becomes 1=1. An empty condition is refused before the save
// starts, rather than taken for all.
void replaceRecords(EntryCall& call) {
    const QString condition = call.p2.trimmed();
    if (condition.isEmpty()) throw ScriptError(noCondition);
    if (!startSave(call)) return;
    write(call, savableRows(call.grid()),
          {.table = call.p3,
           .keyColumn = call.p1,
           .replaced = condition == u"0" ? QStringLiteral("1=1") : call.form.ExpandSqlText(condition, false),
           .findKey = [](int) { return QString(); }});
}

void updateAccounts(EntryCall& call) {
    if (!startSave(call)) return;
    const Column code = Column::byName(call.grid(), call.p1);
    TZyQuery query = call.source();
    std::vector<int> known;
    // Only rows whose code exists reach write(). Rows without a code are skipped silently; an
    // unknown code gets a message box, and the remaining rows are still saved.
    for (const int row : savableRows(call.grid())) {
        if (code.text(row).isEmpty()) continue;
        if (query.ExistRecord(bareTable(call.form.TableName), call.p1.trimmed(), sql("%u", code.text(row))))
            known.push_back(row);
        else
            ShowInfoBox(noAccount.text().arg(code.text(row), QString::number(row)));
    }
    if (write(call, known, {.table = call.form.TableName, .keyColumn = call.p1, .period = PeriodColumns::WithDay}))
        announce(call);
}

// The key goes with the fields even where the list forgets it: an update needs it.
void saveFields(EntryCall& call) {
    // Comes before the rows are read, so that the exit script of the open cell has already run.
    leaveCellOnce(call);
    if (!startSave(call)) return;
    QStringList fields = dashItems(call.p2).all();
    // The first parameter is a column name while the list holds fields, hence the lookup. If the
    // grid lacks such a column, the list stays as given.
    if (const TZyColumn* key = call.grid().ColumnByName(call.p1.trimmed())) fields << key->FieldName;
    if (write(call, savableRows(call.grid()),
              {.table = call.form.TableName, .keyColumn = call.p1, .period = PeriodColumns::WithDay, .fields = fields}))
        announce(call);
}

// Puts a space before each cell: "Code-Qty" with 12 and 5 gives " 12 5", then the ending. Date and
// time are taken once, so all rows of a call share them.
void writeLog(const EntryCall& call, const std::vector<int>& rows, const QString& ending) {
    const Items names = dashItems(call.p1);
    const QString date = DateToCalendarText(QDate::currentDate()), time = QTime::currentTime().toString(u"HH:mm:ss");
    TZyQuery query = call.books();
    sqlserver::Transaction transaction(*query.connection());
    for (const int row : rows) {
        QString text;
        for (const QString& name : names) text += u' ' + call.grid().GetByName(name, row);
        query.RunSQL(
            sql("Insert Into Log (InsAction,LogDate,LogTime,NameOfUser,logAction,LogRadif) Values (%u,%s,%s,%u,%u,%s)",
                QString(text + ending), date, time, session().CurrentUserFullName, call.form.Caption, row));
    }
    // Stands behind the loop, so a statement that throws leaves before any row of this call is
    // committed.
    transaction.commit();
}

void logEditedRows(EntryCall& call) {
    const Column mark = Column::byName(call.grid(), editMarkField);
    std::vector<int> rows;
    // Any text in the mark counts as edited, even "0".
    for (const int row : call.grid().dataRows())
        if (!mark.text(row).isEmpty()) rows.push_back(row);
    writeLog(call, rows, {});
}

constexpr SaveRule editedOnly{.byKeyAlone = Marked::OnlyEdited,
                              .withNotice = Marked::OnlyEdited,
                              .intoTable = Marked::OnlyEdited,
                              .copiesRemotely = true};
constexpr const char* saveItems = "key column[, 0 for a notice[, table]]";
constexpr const char* logItems = "column[-column…], (unused), (unused)";

}  // namespace

// A name may stand several times, for different windows and with different rules. SaveRecordOnly
// is bound straight to saveByKey, so its parameter isn't split at commas and shared scripts aren't
// checked. DelToLog reads the cells from the grid and must run while the row is still there.
extern const Commands entryRowSavingCommands = {
    {"SaveRecord", In::Entry, saveItems, "Inserts or updates the rows; with a column CellEdit only the edited ones",
     with(saveRows, editedOnly)},
    {"SaveRecord", In::Picture | In::Entry2, saveItems,
     "Inserts or updates the rows; with two items and a column CellEdit only the edited ones",
     with(saveRows, {.withNotice = Marked::OnlyEdited})},
    {"SaveRecord", In::TabbedEntry, "key column[, 0 for a notice[, table]]; False",
     "Inserts or updates every row; with the key alone the load event runs again, unless \"False\" follows",
     with(saveRows, {.period = PeriodColumns::YearAndMonth, .fillsKinds = false, .loadsAgain = true})},
    {"SaveRecordOnly", In::Entry, "key column",
     "Inserts or updates the rows in the definition's table; with a column CellEdit only the edited ones",
     with(saveByKey, editedOnly)},
    {"SaveRecordKhas", In::PlainEntries, "key column; condition, or 0 for all; table",
     "The rows take the place of the table's records that meet the condition", replaceRecords, threePacked},
    {"SaveRecordSaham", In::PlainEntries, "column of the account's code",
     "Updates the accounts that exist and names the others", updateAccounts},
    {"SaveAvalDore", In::PlainEntries, "key column; field[-field…]", "Inserts or updates some fields of every row",
     saveFields, twoPacked},
    {"SaveToLog", In::Entry, logItems, "Writes some cells of each edited row into the log", logEditedRows,
     threeTrimmed},
    {"DelToLog", In::Entry, logItems, "Writes some cells of the current row into the log as deleted",
     [](EntryCall& call) { writeLog(call, {call.row()}, QStringLiteral("  !!!  حذف !!!  ")); }, threeTrimmed},
    {"SaveToCheck", In::Entries, "", "Only says that it is not available",
     [](Call&) { ShowInfoBox(QStringLiteral("Function Error ...")); }},
};
