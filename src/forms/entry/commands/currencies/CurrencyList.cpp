// The grid as the company's list of currencies: one is the base, with the rate 1; five may be active; what vouchers
// use stays as it is.
#include "actions/Command.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/rows/Column.h"
#include "forms/entry/commands/currencies/RateWindow.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/LoadedState.h"
#include "session/Session.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>

namespace {

using sqlserver::withPersianLetters;

// Keeps the ExchangeBasic table and the grid that shows it in step. markBase shows the stored
// base, editRate changes one currency's rate directly in the table, and saveList checks the whole
// grid and then saves it. The checks ask the Documents table whether a currency is in use, because
// that decides what may still change. saveList works in a transaction, and if that is undone
// forgetSave takes the grid back to its state before the save.
constexpr int mostActive = 5;
// What a ticked cell of the grid holds. The table has 1 or 0 instead, so the values are translated
// between the two.
const QString ticked = QStringLiteral("-");
constexpr Phrase chooseBase{u"لطفا ارز پایه را تعیین کنید!", u"Please choose the base currency",
                            u"يرجى تحديد العملة الأساسية"};

// Without a condition this asks whether there are any voucher lines at all. One found line is
// enough for the answer.
bool hasLines(const EntryCall& call, const QString& condition = QStringLiteral("1=1")) {
    return call.books().ExecSQL(sql("Select Top 1 DocCode From Documents Where %c", condition)) > 0;
}

// An empty name counts as unused, so a missing former base doesn't stand in the way of choosing
// the first one.
bool isUsed(const EntryCall& call, const QString& currency) {
    return !currency.isEmpty() && hasLines(call, sql("ExchangeName=%u", currency));
}

// Returns a list because the table may hold no base or several. The names are trimmed and their
// letters unified, so the other side of a comparison needs unified letters too.
QStringList storedBases(const EntryCall& call) {
    QStringList names =
        call.books().ExecSQL("Select ExchangeName From ExchangeBasic Where BaseCurrency=1", "ExchangeName");
    for (QString& name : names) name = withPersianLetters(name.trimmed());
    return names;
}

// Also keeps the base's name in the state. Without a stored base the loop doesn't run and no row
// is ticked.
void markBase(EntryCall& call) {
    call.state.BaseExName = storedBases(call).value(0);
    const Column name = Column::byName(call.grid(), u"ExchangeName");
    for (int row = 1; row < call.grid().rowCount() && !call.state.BaseExName.isEmpty(); ++row)
        if (withPersianLetters(name.text(row)) == call.state.BaseExName)
            call.grid().SetByField(u"BaseCurrency", row, ticked);
}

void editRate(EntryCall& call) {
    static constexpr Phrase tooLate{u"بدلیل ثبت سند امکان فعال سازی ارز جدید وجود ندارد",
                                    u"There are vouchers already: no further currency can be switched on",
                                    u"لا يمكن تفعيل عملة جديدة لوجود قيود"},
        isBase{u"نسبت ارز پایه 1 و غیر قابل تغییر می باشد", u"The rate of the base currency is always 1",
               u"سعر العملة الأساسية 1 دائما"};
    const QString its = sql("ExchangeId=%n", call.field(u"ExchangeId"));
    TZyQuery stored = call.books();
    // A row that isn't stored yet has no rate to change, so the command ends without a word.
    if (stored.ExecSQL(sql("Select * From ExchangeBasic Where %c", its)) == 0 || !mayChange(call, Right::Edit)) return;
    const QStringList bases = storedBases(call);
    // Storing a rate can also switch the currency on, which is refused once there are vouchers.
    // Currencies that are active already can still get a new rate.
    if (hasLines(call) && !stored.boolean(u"Active")) return ShowInfoBox(tooLate);
    // The rate is a ratio to the base, so there must be exactly one.
    if (bases.size() != 1) return ShowInfoBox(chooseBase);
    if (stored.boolean(u"BaseCurrency")) return ShowInfoBox(isBase);
    const auto ratio =
        askRateRatio(stored.text(u"ExchangeName"), bases[0],
                     {amountOrZero(stored.text(u"ExchangeCodeRb")), amountOrZero(stored.text(u"ExchangeCodeRt"))});
    if (!ratio) return;

    // The stored rate is the larger number divided by the smaller, so it is never below 1, and
    // Kind tells how to apply it. 1 of the currency for 50 of the base gives 50 with "/"; 1000 for
    // 1 gives 1000 with "*"; equal numbers give 1 with "*".
    const bool divides = ratio->ofBase > ratio->ofCurrency;
    const Amount smaller = std::min(ratio->ofBase, ratio->ofCurrency),
                 rate = std::max(ratio->ofBase, ratio->ofCurrency) / smaller;
    // An active currency stays active. Another is switched on while fewer than five are; after
    // that its rate is stored but it remains inactive.
    const bool active = stored.boolean(u"Active") ||
                        call.books().ExecSQL("Select ExchangeId From ExchangeBasic Where Active=1") < mostActive;
    const std::pair<QString, QString> values[] = {{"ExchangeCode", rate.text()},
                                                  {"ExchangeCodeNow", rate.text()},
                                                  {"Kind", divides ? "/" : "*"},
                                                  {"ExchangeCodeRb", ratio->ofCurrency.text()},
                                                  {"ExchangeCodeRt", ratio->ofBase.text()}};
    QStringList assignments{sql("Active=%n", int(active))};
    for (const auto& [field, value] : values) assignments << sql("%c=%s", field, value);
    call.books().RunSQL(sql("Update ExchangeBasic Set %c Where %c", assignments.join(u','), its));
    for (const auto& [field, value] : values) call.setField(field, value);  // the list's next save writes its own cells
    call.setField(u"Active", active ? ticked : QString());
}

// 0: refused.
int checkedBaseRow(EntryCall& call) {
    static constexpr Phrase staysActive{u"امکان غیر فعال کردن ارز %1 بدلیل استفاده در اسناد وجود ندارد",
                                        u"Vouchers use %1: it stays active",
                                        u"العملة %1 مستخدمة في القيود وتبقى فعالة"},
        oneBase{u"فقط یک ارز به عنوان ارز پایه انتخاب شود", u"Only one currency can be the base",
                u"عملة أساسية واحدة فقط"},
        baseIsActive{u"امکان غیر فعال کردن ارز پایه وجود ندارد", u"The base currency stays active",
                     u"تبقى العملة الأساسية فعالة"},
        tooMany{u"تعداد ارزهای فعال نمی تواند بیشتر از 5 ارز باشد!", u"At most 5 currencies can be active",
                u"خمس عملات فعالة على الأكثر"};
    GridTable& grid = call.grid();
    const Column name = Column::byField(grid, u"ExchangeName"), active = Column::byField(grid, u"Active"),
                 base = Column::byField(grid, u"BaseCurrency");
    // Shows the reason and yields 0, so a refusal can be returned in one expression.
    const auto refused = [&](const QString& text) { return reject(call, Refuse::info, {text}), 0; };
    int baseRow = 0, actives = 0;
    for (const int row : grid.dataRows()) {
        const bool isBase = base.text(row) == ticked;
        // The exchange hands back the base row found before; anything but 0 means that this is the
        // second one.
        if (isBase && std::exchange(baseRow, row) != 0) return refused(oneBase);
        if (active.text(row) != ticked && (isBase || isUsed(call, name.text(row)))) {
            // The tick is put back before the refusal, so the grid shows the state that is allowed
            // and the user can save again.
            active.set(row, ticked);
            return refused(isBase ? baseIsActive.text() : staysActive.text().arg(name.text(row)));
        }
        actives += active.text(row) == ticked;
    }
    // A missing base is reported before too many active currencies.
    return baseRow == 0 ? refused(chooseBase) : actives > mostActive ? refused(tooMany) : baseRow;
}

// The key of row 1 is at index 0. forgetSave counts on the rows keeping their places between the
// two.
QStringList keysOf(const GridTable& grid) {
    QStringList keys;
    for (int row = 1; row < grid.rowCount(); ++row) keys << grid.GetByField(u"ExchangeId", row);
    return keys;
}

// The rows were saved, but the transaction around that was undone: the next save must write them all.
void forgetSave(const EntryCall& call, const QStringList& keys) {
    // Rows that were new before the save get their empty key back, or the next save would take
    // them for stored ones.
    for (int row = 1; row < call.grid().rowCount(); ++row)
        call.grid().SetByField(u"ExchangeId", row, keys.value(row - 1));
    forgetStoredRows(call);
    call.grid().Modify = true;
}

void saveList(EntryCall& call) {
    static constexpr Phrase once{u"بدلیل ثبت سند و عدم تعیین ارز پایه برای یک مرتبه امکان تغییرات وجود دارد",
                                 u"There are vouchers but no base currency: the list can be changed this once",
                                 u"توجد قيود بلا عملة أساسية: يمكن التغيير مرة واحدة"},
        fixed{u"بدلیل ثبت سند امکان تغییرات در ارزهای فعال سیستم وجود ندارد",
              u"There are vouchers already: the currencies stay as they are", u"لا يمكن تغيير العملات لوجود قيود"},
        baseStays{u"امکان تغییر ارز پایه بدلیل استفاده در اسناد وجود ندارد، ارز پایه \"%1\" می باشد",
                  u"Vouchers use the base currency: it stays \"%1\"",
                  u"العملة الأساسية مستخدمة في القيود وتبقى \"%1\""};
    if (!mayChange(call, Right::Edit)) return;
    const QString oldBase = storedBases(call).value(0);
    // A notice and no refusal: with vouchers but no base, the list has to stay open to changes so
    // that a base can be chosen.
    if (hasLines(call) && oldBase.isEmpty()) ShowInfoBox(once);
    if (hasLines(call) && !oldBase.isEmpty() && call.p2.isEmpty()) return reject(call, Refuse::info, {fixed});
    const int baseRow = checkedBaseRow(call);
    if (baseRow == 0) return;
    GridTable& grid = call.grid();
    const QString base = grid.GetByField(u"ExchangeName", baseRow).trimmed();
    // The base may change as long as no voucher line uses the old one. The grid's name gets
    // unified letters first, because oldBase has them already.
    if (withPersianLetters(base) != oldBase && isUsed(call, oldBase))
        return reject(call, Refuse::info, {baseStays.text().arg(oldBase)});

    // Set in the grid before the save, so that what SaveRecord writes agrees with the update
    // below.
    for (const QString field : {"ExchangeCode", "ExchangeCodeNow", "ExchangeCodeRb", "ExchangeCodeRt"})
        grid.SetByField(field, baseRow, "1");
    TZyQuery books = call.books();
    StatementsBehind others({"ExchangeId", "SetFlag"}, {"RunSQL", "SaveArz"});
    // Declared before the transaction, so on an exception it runs after the transaction has been
    // undone. The keys are taken now, before the save can fill in new ones.
    auto undone = qScopeGuard([&, before = keysOf(grid)] { forgetSave(call, before); });
    sqlserver::Transaction transaction(*books.connection());
    // SaveRecord reports a refusal by clearing this flag. It is raised first, so that an older
    // false isn't mistaken for one.
    scriptState().ScriptContinue = true;
    call.run("SaveRecord", call.p1, "False");
    if (scriptState().ScriptContinue) {
        // Clears the mark everywhere before setting it in one row, so the former base can't remain
        // beside the new one. The key is read from the grid after the save, when a new row has it
        // too.
        books.RunSQL("Update ExchangeBasic Set BaseCurrency=0");
        books.RunSQL(sql(
            "Update ExchangeBasic Set BaseCurrency=1,ExchangeCode=1,ExchangeCodeNow=1,ExchangeCodeRb=1,ExchangeCodeRt=1 Where ExchangeId=%n",
            grid.GetByField(u"ExchangeId", baseRow)));
        others.run();
    }
    transaction.commit();
    // Dismissed after the commit and not before, so a commit that throws still takes the grid
    // back.
    undone.dismiss();
    others.committed();
}

}  // namespace

// The second parameter of SaveRecordValidate matters by its presence alone: whatever it says, it
// allows saving when there are vouchers and a base.
extern const Commands entryCurrencyListCommands = {
    {"FillBaseCurrency", In::PlainEntries, "", "Ticks BaseCurrency in the row of the stored base currency", markBase},
    {"ShowExchangeForm", In::PlainEntries, "", "Asks for the rate of the row's currency and stores it", editRate},
    {"SaveRecordValidate", In::PlainEntries,
     "key column[, 0 for a notice[, table]]; anything: also when there are vouchers",
     "Checks the list of currencies and saves it", saveList},
};
