/*
 * Writes a fixed set of sample cheques, each with a history of steps. Every step becomes a row of
 * HCheck, while MCheck gets one row per cheque that shows its last step. Both tables share one
 * column list and one lambda that fills it.
 */
#include "ChequeRegister.h"

#include "Accounts.h"
#include "BulkInsert.h"

namespace {

constexpr Account atBank{u"105002", u"اسناد در جریان وصول بانک اصلی"};

// The taker is the account that has the cheque after this step, and so the giver of the next.
struct Operation {
    int kind;
    const char16_t* state;
    Account taker;
};
constexpr Operation received{1, u"دريافت", chequesInHand}, sent{3, u"ارسالي", atBank}, collected{5, u"وصول", bank},
    returned{8, u"برگشت", bounced};

// One entry per cheque, steps in order of time. None may be empty, since the last step is looked
// up by size() - 1.
const std::vector<Operation> histories[] = {
    {received, sent, collected}, {received, sent, returned}, {received, sent}, {received, sent}, {received}, {received},
};

const QString columns = QStringLiteral(
    "IDMCheck,AType,FlagVaziat,SType,AcTiveYear,F1,F14,F17,F4,F5,F11,F12,F26,F27,"
    "F28,F6,F7,F8,F10");

}  // namespace

void addChequeRegister(sqlserver::Connection& company, const Shop& shop, int year) {
    BulkInsert cheques(company, QStringLiteral("MCheck"), columns);
    BulkInsert operations(company, QStringLiteral("HCheck"), columns, false);
    for (int id = 1; id <= int(std::size(histories)); ++id) {
        const Party& drawer = shop.customers[size_t(id) % shop.customers.size()];
        const std::vector<Operation>& history = histories[id - 1];
        // Days aren't carried into the next month. The due day 11 + 3 * id reaches 29 for the
        // sixth cheque; a seventh would get 32.
        const auto dateOf = [&](int day) { return QString::asprintf("%d/12/%02d", year, day); };
        const auto write = [&](BulkInsert& table, size_t step) {
            const Operation& operation = history[step];
            const LedgerLine giver = step == 0 ? credit(drawer, 0, {}) : history[step - 1].taker.credit(0);
            const LedgerLine taker = operation.taker.debit(0);
            table.add(id).add(operation.kind).add(operation.kind).add(chequeIn.sType).add(year);
            table.add(QString::number(id)).add(dateOf(id + 7 * int(step))).add(QString::fromUtf16(operation.state));
            table.add(giver.account).add(giver.name).add(taker.account).add(taker.name);
            table.add(drawer.code).add(drawer.name).add(QString::number(740100 + 37 * id)).add(dateOf(11 + 3 * id));
            table.add(Phrase{u"بانک ملی شعبه مرکزی", u"National Bank, Main Street"}).add(QString::number(2204500 + id));
            table.add(qint64(id + 2) * 12'500'000).endRow();
        };
        for (size_t step = 0; step < history.size(); ++step) write(operations, step);
        // Cheque 1 has steps on days 1, 8 and 15; this row repeats the one of day 15, from atBank
        // to bank.
        write(cheques, history.size() - 1);
    }
    cheques.flush();
    operations.flush();
}
