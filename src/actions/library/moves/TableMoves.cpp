// Functions that replace a table of the company by that of the second database, usually a restored backup. With "!"
// before the table's name only the rows of the active year are meant. A move that fails leaves the old rows.
#include "actions/Command.h"
#include "actions/library/Supervisor.h"
#include "actions/library/moves/SecondBooks.h"
#include "admin/backup/Backup.h"
#include "admin/tables/InvoiceCopy.h"
#include "catalog/DocumentKinds.h"
#include "dialogs/RangeWindow.h"
#include "pickers/GetDate.h"
#include "session/Markers.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

constexpr Phrase notRestored{u"%1 اشکال در بازیابی", u"%1 could not be restored", u"تعذرت استعادة %1"},
    noUsers{u"در این بانک اطلاعاتی کاربری نیست. کاربران برنامه تغییری نکردند.",
            u"These books hold no users. Those of the program stay.",
            u"لا يوجد مستخدمون في هذه الدفاتر. بقي مستخدمو البرنامج."},
    notSerial{u" اطلاعات جدول %1 بصورت سریالی باید درج شود \n  تعداد رکورد های خالی  %2",
              u"The numbers in the table %1 must have no gaps.\nMissing: %2",
              u"يجب أن تتوالى أسطر الجدول %1.\nالأرقام الناقصة: %2"},
    numbersTaken{u" شماره فاکتور ها در سیستم تکراری می باشد ", u"Some of the invoice numbers are in use already",
                 u"بعض أرقام الفواتير مستعملة"},
    onlyInvoices{u"این دستور فقط جدول‌های Factor و FactorRow را منتقل می‌کند.",
                 u"This function moves only the tables Factor and FactorRow.",
                 u"هذا الأمر ينقل الجدولين Factor وFactorRow فقط."};

// Scripts give this condition as deleted rows when nothing is to be deleted. moveBatch() compares
// the text itself, so "1 = 2" would not be recognised.
const QString noRows = QStringLiteral("1=2");

// "!Factor" in the active year 1402 gives the name Factor and the condition SanadYear=1402.
// Without the mark `year` stays empty, which means no limit.
struct MovedTable {
    explicit MovedTable(const QString& parameter) : name(parameter.trimmed()) {
        if (!name.startsWith(u'!')) return;
        name.remove(0, 1);
        year = sql("SanadYear=%n", session().ActiveYear);
    }
    bool isProtected() const {
        return QStringList{"", "MenuDesign", "ObjectDetail", "ObjectDoc", "ObjectRows", "Objects"}.contains(name);
    }
    bool canMove() const { return hasTable(secondBooks(), name) && !isProtected(); }

    QString name, year;  // the year as a condition
};

// Whole tables

// The script goes on to its next table after a failure.
void restore(const TableCopy& copy) {
    try {
        // Written before the copy, so the statement is on record even when the copy fails.
        setMarker(Marker::LastTableMove, copyStatement(secondBooks(), DmHesab().connection(), copy));
        tellRowsWritten(copy.table, copyTable(secondBooks(), DmHesab().connection(), copy));
    } catch (const sqlserver::Error& error) {
        ShowInfoBox(notRestored.text().arg(copy.table) + u'\n' + reasonOf(error));
    }
}

void moveTable(Call& call) {
    const MovedTable table(call.p1);
    if (!table.canMove() || !askedBySupervisor(call)) return;
    const Items conditions = itemsOf(call.p3, u"-");
    // The conditions count only when both parts are there and the first isn't empty.
    // "AType=1-AType=2" deletes the rows with AType=1 and copies those with AType=2. With
    // "AType=1" alone both limits fall away, and only the year, if given, still applies.
    const bool limited = conditions.size() > 1 && !conditions[0].isEmpty();
    // The brackets keep an Or in the condition on copied rows from reaching around the year.
    restore({.table = table.name,
             .deleted = allOf({table.year, limited ? conditions[0] : QString()}),
             .selected = allOf({table.year, limited ? u'(' + conditions[1] + u')' : QString()}),
             .orderBy = call.p2});
}

void moveByClause(Call& call) {
    static const QRegularExpression where(R"(^\s*Where\b)", QRegularExpression::CaseInsensitiveOption);
    const MovedTable table(call.p1);
    if (!table.canMove() || !askedBySupervisor(call)) return;
    // With a year the clause in p3 is not used: the year alone chooses the deleted and the copied
    // rows, and p2 orders them.
    if (!table.year.isEmpty()) return restore({table.name, table.year, table.year, call.p2});
    const QString rows = call.p3.remove(where);
    restore({table.name, rows, rows});
}

// A backup holds no passwords: whoever has one here keeps it. Supervisors stay as they are, and it brings no others,
// since whoever prepared it could be among them.
qint64 replaceUsers(sqlserver::Connection& books) {
    sqlserver::Connection& catalog = DmLocal().connection();
    // This outer transaction joins the copy with the two corrections after it. Without it a
    // failure in between could leave copied users with U15 set, or users without their U2.
    sqlserver::Transaction whole(catalog);
    // Read before the copy, since the copy replaces rows of this table.
    const sqlserver::ResultSet before = catalog.select("Select U11,U1,U2 From Users Where IsNull(U2,'')<>''");
    // The user at work is listed as well, so his row is left alone even without U15.
    const QStringList supervisors =
        mainQuery().ExecSQL(sql("Select U11 From Users Where U15=1 Or U11=%n", session().CurrentUserId), "U11");
    const QString others = sql("U11 Not In (%c)", supervisors.join(u','));
    // One condition serves for both sides, so rows of the books with a supervisor's U11 are not
    // brought in either.
    const qint64 rows = copyTable(books, catalog, {"Users", others, others});
    catalog.run("Update Users Set U15=0 Where " + others);
    // U2 returns only where the copied row has none and both U11 and U1 agree. If the books give
    // number 7 to a user with a different U1, he doesn't inherit the U2 of the former 7.
    for (int row = 0; row < before.rowCount(); ++row)
        catalog.run(sql("Update Users Set U2=%s Where U11=%n And IsNull(U2,'')='' And U1=%s", before.text(row, 2),
                        before.text(row, 0), before.text(row, 1)));
    whole.commit();
    return rows;
}

// Moves a table, and the users, which lie in the books of a restored backup.
void moveTableAndUsers(Call& call) {
    const bool usersOnly = isSet(Marker::MaintenanceOff) || isSet(Marker::MaintenanceOffDrive);
    if ((!usersOnly && !hasTable(secondBooks(), MovedTable(call.p1).name)) || !askedBySupervisor(call)) return;
    if (!usersOnly) moveTable(call);
    sqlserver::Connection& books = DmHesab().connection();
    // The users come from the company's own books, after the table move. An empty table there
    // would delete the program's other users and bring none, so the function stops here.
    if (!hasTable(books, "Users") || books.select("Select Top 1 U11 From Users").rowCount() == 0)
        return ShowInfoBox(noUsers);
    tellRowsWritten("Users", replaceUsers(books));
}

void moveFromScratchCatalog(Call& call) {
    // canMove() isn't used here because it looks into the second database, while the source is the
    // scratch database on the server of DmLocal().
    const MovedTable table(call.p1);
    if (table.isProtected() || !askedBySupervisor(call)) return;
    sqlserver::Connection scratch(DmLocal().server(), ScratchDatabase);
    tellRowsWritten(table.name, copyWithNewKeys(scratch, DmHesab().connection(), {table.name, table.year, table.year}));
}

// Batches

struct Batch {
    // Parts are divided by hyphens. "1=2-AType=1-Ser-NoD-FactorId" gives deleted 1=2, selected
    // AType=1 and the key FactorId, with both flags set. A parameter without a hyphen leaves the
    // batch empty.
    explicit Batch(const QString& parameter) {
        if (!parameter.contains(u'-')) return;
        const Items parts = itemsOf(parameter, u"-");
        deleted = parts[0];
        if (!deleted.isEmpty()) selected = parts[1];
        // Ser with NoD sets both flags. NoSer with NoD, and Ser with Dup, set only onlyNewKeys.
        // NoSer with Dup sets neither.
        refusesGaps = parts[2] == u"Ser" && parts[3] == u"NoD";
        onlyNewKeys =
            refusesGaps || (parts[2] == u"NoSer" && parts[3] == u"NoD") || (parts[2] == u"Ser" && parts[3] == u"Dup");
        key = parts[4];
        rangeColumn = parts[5];
        rangeTitle = parts[6];
    }

    QString deleted, selected, key, rangeColumn, rangeTitle;
    bool onlyNewKeys = false, refusesGaps = false;
};

struct BatchRule {
    int invoiceKind = 0;                         // not 0: invoices of a period, which get new keys
    int periodDialog = TFrmGetDate::NoInvoices;  // NoInvoices: no dialog, and the period is all time
    bool deletesOnlyRange = false;
    bool rowsUnlinkInvoices = true;  // false: only a move of the headers unlinks invoices
};

// The period as a condition; nothing when it is cancelled, or its numbers are in use.
std::optional<QString> invoicePeriod(const BatchRule& rule) {
    // Dates are compared as text with the year first, so this upper bound lies above any real
    // date.
    QString from, to = QStringLiteral("9999/99/99");
    if (rule.periodDialog != TFrmGetDate::NoInvoices) {
        TFrmGetDate& dialog = FrmGetDate();
        // The dialog outlives this call, so its Tag is put back when the block ends, also after a
        // cancel.
        const QScopedValueRollback numbers(dialog.Tag, rule.periodDialog);
        if (dialog.ShowForm() != AnswerYes) return {};
        from = dialog.TT1;
        to = dialog.TT2;
    }
    const QString period = sql("FactorDate>=%s And FactorDate<=%s", from, to);
    // Runs in the second database and reaches into the company's books by name. One common number
    // of the kind in the active year stops the whole move. Once Factor is moved, its numbers can
    // be found here and a later move of FactorRow would be refused, so FactorRow has to go first.
    const QString taken =
        sql("Select Top 1 FactorNum From Factor Where AType=%n And %c And FactorNum In "
            "(Select FactorNum From %i.dbo.Factor Where AType=%n And SanadYear=%n)",
            rule.invoiceKind, period, DmHesab().connection().catalog(), rule.invoiceKind, session().ActiveYear);
    if (secondBooks().select(taken).rowCount() == 0) return period;
    ShowInfoBox(numbersTaken);
    return {};
}

// The rows above the company's highest key, as a condition; nothing when their keys have gaps that they may not have.
std::optional<QString> newKeys(const QString& table, const Batch& batch) {
    const QString rows = allOf({"1=1", batch.selected});
    const QString highest =
        DmHesab().connection().select(sql("Select Max(%c) From %i Where %c", batch.key, table, rows)).text(0, 0);
    // A highest key of 120 gives the condition key>=121, so rows up to 120 are left out.
    const QString above = sql("%c>=%n", batch.key, CleanTextToInt64(highest) + 1);
    if (!batch.refusesGaps) return above;
    const sqlserver::ResultSet keys =
        secondBooks().select(sql("Select Min(%c), Max(%c), Count(%c) From %i Where %c And %c", batch.key, batch.key,
                                 batch.key, table, rows, above));
    const auto figure = [&](int column) { return CleanTextToInt64(keys.text(0, column)); };
    // With keys from 121 to 130 but only 8 rows, 130-121+1-8 = 2 are missing.
    const qint64 missing = figure(1) - figure(0) + 1 - figure(2);
    if (figure(2) == 0 || missing == 0) return above;
    ShowInfoBox(notSerial.text().arg(table, QString::number(missing)));
    return {};
}

// Top 0 brings the column names without any rows.
bool invoicesHave(const QString& column) {
    return DmHesab().connection().select("Select Top 0 * From Factor").columnIndex(column) >= 0;
}

// Invoices that were copied without their vouchers forget the voucher's number. An invoice whose lines are in these
// books keeps the number, or its next save would post it a second time.
void forgetVouchers(const QString& unlinked) {
    // The brackets keep the whole filter under the Not Exists test, even if it contains an Or.
    DmHesab().connection().run(
        sql("Update Factor Set RasidNum=0, SanadNum=0 Where (%c) And Not Exists (Select 1 From Documents d Where "
            "d.RasidNum=Factor.RasidNum And d.SanadYear=Factor.SanadYear And d.SanadNum=Factor.SanadNum And "
            "d.MadrakNo=Factor.FactorNum And d.AType=Factor.AType)",
            unlinked));
}

// Copy and unlinking are one transaction, so a failure in the second step doesn't leave copied
// invoices with the voucher numbers of the other books.
void copyBatch(const TableCopy& copy, const QString& unlinked) {
    sqlserver::Connection& books = DmHesab().connection();
    sqlserver::Transaction transaction(books);
    const qint64 rows =
        copy.keepsKeys ? copyTable(secondBooks(), books, copy) : copyWithNewKeys(secondBooks(), books, copy);
    if (rows > 0 && !unlinked.isEmpty()) forgetVouchers(unlinked);
    transaction.commit();
    tellRowsWritten(copy.table, rows);
}

// Settles what can stop the move before the first row changes: rights, period, range and keys. An
// optional without a value means stop, while an empty text means no limit.
void moveBatch(Call& call, const BatchRule& rule) {
    const MovedTable table(call.p1);
    const Batch batch(call.p3);
    if (!table.canMove()) return;
    // With 1=2 nothing is deleted, so the right to insert is enough. Otherwise a supervisor is
    // asked for.
    if (!(batch.deleted == noRows ? mayChange(call, Right::Insert) : askedBySupervisor(call))) return;
    if (rule.invoiceKind != 0 && !isInvoiceTable(table.name)) throw ScriptError(onlyInvoices);

    std::optional<QString> filter = rule.invoiceKind != 0 ? invoicePeriod(rule) : QString();
    if (!filter) return;
    bool unlinks = rule.rowsUnlinkInvoices || sameName(table.name, u"Factor");
    // A typed range takes the place of the period. When no range comes back, the filter stays as
    // it was.
    if (const auto range = batch.rangeColumn.isEmpty() ? std::nullopt : askMovedRange(batch.rangeTitle)) {
        filter = sql("%c>=%n And %c<=%n", batch.rangeColumn, range->from, batch.rangeColumn, range->to);
        // forgetVouchers() uses the filter on Factor, so it can't run with a column that Factor
        // lacks.
        unlinks = unlinks && invoicesHave(batch.rangeColumn);
    }
    const bool appends = batch.onlyNewKeys && table.year.isEmpty() && batch.deleted == noRows && !batch.key.isEmpty();
    const std::optional<QString> keys = appends ? newKeys(table.name, batch) : QString();
    if (!keys) return;

    const QString deleted = allOf({table.year, batch.deleted});
    // No range is not the whole table, nor a whole year.
    const bool lacksRange = !batch.rangeColumn.isEmpty() && batch.deleted.isEmpty();
    // A move with 1=2 passes, since its condition on deleted rows isn't empty.
    if (filter->isEmpty() && (lacksRange || (rule.deletesOnlyRange && deleted.isEmpty()))) return;
    // With deletesOnlyRange and no condition on deleted rows, the filter itself chooses them, for
    // example FactorNum>=10 And FactorNum<=20.
    copyBatch({.table = table.name,
               .deleted = deleted.isEmpty() && rule.deletesOnlyRange ? *filter : deleted,
               .selected = allOf({table.year, batch.selected, *keys, *filter}),
               .orderBy = call.p2,
               .keepsKeys = rule.invoiceKind == 0},
              unlinks ? *filter : QString());
}

constexpr const char *tableParameters = "[!]table; order; deleted rows-copied rows",
                     *batchParameters =
                         "[!]table; order; deleted rows-copied rows-Ser or NoSer-NoD or Dup-key-range column-its title";

}  // namespace

extern const Commands tableMoveFunctions = {
    {"MoveTable", In::Library, tableParameters, "Replaces rows of a table by those of the second database", moveTable},
    {"MoveTableSubject119", In::Library, "[!]table; order; Where clause",
     "Replaces the rows of a table that meet the clause by those of the second database that meet it", moveByClause},
    {"MoveTableNoServer", In::Library, tableParameters,
     "Replaces rows of a table by those of the second database, then the program's users by those that the books "
     "hold",
     moveTableAndUsers},
    {"MoveTableNew", In::Library, "[!]table", "Replaces a table by that of the catalog VOKTmp; its rows get new keys",
     moveFromScratchCatalog},
    {"MoveTableNewP", In::Library, batchParameters,
     "Moves a range that the user types, or with 1=2 as deleted rows those above the highest key", with(moveBatch, {})},
    {"MoveTableNewJume", In::Library, batchParameters,
     "Moves a range that the user types, or with 1=2 as deleted rows those above the highest key; without "
     "conditions only the range is replaced",
     with(moveBatch, {.deletesOnlyRange = true})},
    {"MoveTableNewTeskol", In::Library, batchParameters,
     "Asks for a period and moves its FactorRow or Factor, unless sale numbers are in use: so the rows go first",
     with(moveBatch, {.invoiceKind = saleKind, .periodDialog = TFrmGetDate::MovedSales, .rowsUnlinkInvoices = false})},
    {"MoveTableNewTeskolBF", In::Library, batchParameters,
     "Asks for a period and moves FactorRow or Factor of its returns of sales, unless their numbers are in use: "
     "so the rows go first",
     with(moveBatch, {.invoiceKind = saleReturnKind, .periodDialog = TFrmGetDate::SaleReturns})},
    {"MoveTableNewTeskolTotal", In::Library, batchParameters,
     "Moves FactorRow or Factor of the sales of all dates, unless their numbers are in use: so the rows go first",
     with(moveBatch, {.invoiceKind = saleKind})},
};
