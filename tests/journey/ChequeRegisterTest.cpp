// The cheque register by chance: cheques at two banks and in all states, some of them ticked, the cursor anywhere, and
// a colleague who is quicker with one. An operation moves the ticked cheques whose state allows it, each from where it
// is, and without a tick the cursor's; from the menu of a row without a tick it moves that one alone. What the accounts
// hold in the end are those cheques.
#include "driver/ByChance.h"
#include "driver/Screen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

namespace {

// Keeps a model of the cheques in m_cheques beside the program's own tables. receives() and
// isPassedOn() write to both directly, while operates() works through the window and lets moves()
// repeat the outcome on the model. compares() then sets number, state and holder against MCheck,
// and works() derives the sums of the accounts from the same list at the end.
const QString registerWindow = "دفتر چک", box = "104001", bounced = "104002", supplier = "301001";

struct Operation {
    QString caption;
    int state;
    QList<int> from, picks;  // without picks the cheque itself tells who gets it
};
// States 5, 6, 7 and 17 are in no list of starting states, so a cheque that reaches one of them
// stays there. State 3 may lead to 3 again: then only the holder changes, from one bank to the
// other.
const QList<Operation> operations{{"وصول در بانک", 5, {3}, {102002, 102003}},
                                  {"برگشت خوردن", 8, {3}, {}},
                                  {"ارسال به بانک", 3, {1, 3, 8}, {102002, 102003}},
                                  {"وصول نقدی", 17, {1, 8}, {110001}},
                                  {"خرج چک", 6, {1, 8}, {301001}},
                                  {"پس دادن", 7, {1, 8}, {}}};

struct Cheque {
    int id;
    QString giver;
    int amount;
    int state = 1;
    QString holder = box;
    int shown = 1;  // the state that the register on the screen knows

    // Has the form of a row that books() answers, such as "501 | 1 | 104001", so that compares()
    // can match whole lines.
    QString text() const { return QString("%1 | %2 | %3").arg(500 + id).arg(state).arg(holder); }
};

class Cashier : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void works(int times) {
        doesAndCompares(times, [&] {
            for (int count = dice.between(1, 4); count > 0; --count) receives();
            she.opens(registerWindow);
            operates();
            she.presses("Esc").isInMainWindow();
        });
        she.opens(registerWindow).presses("Ctrl+A F5 Esc").isInMainWindow();
        Sums balances, unpaid;
        // A cheque of 300 from 103002 in the box gives +300 on 104001 and -300 on 103002. Once it
        // is handed back its holder is its giver, and the two cancel out.
        for (const Cheque& cheque : std::as_const(m_cheques)) {
            balances[cheque.holder] += cheque.amount;
            balances[cheque.giver] -= cheque.amount;
            if (cheque.holder == bounced) unpaid[cheque.giver] += cheque.amount;
        }
        agreesOn("Bedehkar-Bestankar", "Documents", balances);
        agreesOn("Bounced", "BouncedCheques", unpaid);
    }

private:
    using Sums = std::map<QString, int>;

    void agreesOn(const QString& amount, const QString& table, const Sums& sums) {
        QStringList expected;
        // The map is sorted by account, as the statement is. Sums of zero are left out on both
        // sides.
        for (const auto& [account, sum] : sums)
            if (sum != 0) expected << QString("%1 | %2").arg(account).arg(sum);
        agree(QString("Select SubjectCode,Sum(%1) From %2 Group By SubjectCode Having Sum(%1)<>0 Order By 1")
                  .arg(amount, table),
              expected);
    }

    void receives() {
        // The insert into MCheck names no IDMCheck, yet the id is used as one afterwards. So the
        // ids have to keep step with the table's own numbering, one for each insert and counted
        // from 1.
        const Cheque cheque{int(m_cheques.size()) + 1, dice.oneOf<QString>({"103002", "103003"}), dice.between(1, 900)};
        const QString fields = "AType,SType,FlagVaziat,F28,F6,F10,F4,F11",
                      values = QString("1,3,1,'%1','1405/03/10',%2,'%3','%4'")
                                   .arg(500 + cheque.id)
                                   .arg(cheque.amount)
                                   .arg(cheque.giver, box);
        she.books(QString("Insert Into MCheck (%1,F26) Values (%2,'%3')").arg(fields, values, cheque.giver));
        she.books(QString("Insert Into HCheck (IDMCheck,F14,%1) Values (%2,'1405/01/05',%3)")
                      .arg(fields)
                      .arg(cheque.id)
                      .arg(values));
        m_cheques << cheque;
    }

    void operates() {
        // The register has just been opened, so it knows the true states. From here on
        // isPassedOn() changes state but not shown.
        for (Cheque& cheque : m_cheques) cheque.shown = cheque.state;
        // These point into m_cheques, so nothing may be appended to it before the operation is
        // done.
        QList<Cheque*> chosen;
        // Half of the rounds have no tick at all, so that the cursor's cheque gets its turn often
        // enough.
        const int ticks = dice.percent(50) ? 40 : 0;
        for (Cheque& cheque : m_cheques)
            if (dice.percent(ticks)) {
                she.goesTo("F28", QString::number(500 + cheque.id)).presses("Space");
                chosen << &cheque;
            }
        Cheque& current = m_cheques[dice.below(m_cheques.size())];
        const int row = dice.percent(50) ? rowOf(current) : 0;  // else she goes there, and has the operations below
        if (row == 0) she.goesTo("F28", QString::number(500 + current.id));
        // With A and B ticked, the menu on A moves both, the menu on C moves C alone, and F4 moves
        // A and B wherever the cursor is.
        if (chosen.isEmpty() || (row > 0 && !chosen.contains(&current))) chosen = {&current};

        QList<Operation> offered = operations;
        // The window can judge only by the states it shows, and one suitable cheque is enough.
        // With cheques shown in 1 and 3, what starts from 1 is offered, and the other cheque is
        // refused later.
        offered.removeIf([&](const Operation& operation) {
            return std::ranges::none_of(chosen, [&](Cheque* each) { return operation.from.contains(each->shown); });
        });
        if (offered.isEmpty()) return;
        // Has to come after the offer is worked out and before the operation is taken, so that the
        // window acts on a state that is out of date.
        if (dice.percent(30)) isPassedOn(*dice.oneOf(chosen));
        const Operation operation = dice.oneOf(offered);
        const QString picked = operation.picks.isEmpty() ? QString() : QString::number(dice.oneOf(operation.picks));
        row > 0 ? she.presses("Ctrl+Home").opensMenuOn("F28", row).takes(operation.caption)
                : she.presses("F4").clicks(operation.caption);
        if (!picked.isEmpty()) she.isIn("انتخاب حساب").types(picked).presses("Enter Enter");

        QStringList refused;
        // Here the true state decides. A cheque shown in 1 that the colleague has moved to 6 is
        // refused, and its number has to be in the message, while the others still move.
        for (Cheque* cheque : chosen) {
            says(QString("%1 to %2: %3").arg(operation.caption, picked, cheque->text()));
            if (operation.from.contains(cheque->state))
                moves(*cheque, operation.state, picked);
            else
                refused << QString::number(500 + cheque->id);
        }
        if (!refused.isEmpty()) she.reads(refused.join("، ")).presses("Enter");
        she.isIn(registerWindow);
    }

    int rowOf(const Cheque& cheque) {  // 0: she would have to scroll
        QStringList shown;
        she.looks([&] { shown = rowsOnTop({"F28"}); });
        // A number that is not found gives -1, and so row 0 as well.
        const qsizetype row = shown.indexOf(QString::number(500 + cheque.id)) + 1;
        return row <= 8 ? int(row) : 0;
    }

    static void moves(Cheque& cheque, int state, const QString& picked) {
        // Read before the holder is overwritten below. For state 5 the bank where the cheque lies
        // decides and not the picked account: from 105003 it goes to 102003 even if 102002 was
        // picked.
        const bool isSecondBank = cheque.holder == "105003";
        cheque.state = state;
        cheque.holder = state == 5   ? isSecondBank ? "102003" : "102002"
                        : state == 3 ? picked == "102003" ? "105003" : "105002"
                        : state == 8 ? bounced
                        : state == 7 ? cheque.giver
                                     : picked;
    }

    void isPassedOn(Cheque& cheque) {
        if (cheque.state != 1) return;
        says("a colleague passes on: " + cheque.text());
        // No operation leads back to state 1, so such a cheque has just the one row in HCheck from
        // receives(), and the Select adds exactly one more.
        she.books(QString("Insert Into HCheck (IDMCheck,AType,SType,FlagVaziat,F14,F28,F6,F10,F4,F11) Select "
                          "IDMCheck,6,3,6,F14,F28,F6,F10,F11,'%1' From HCheck Where IDMCheck=%2")
                      .arg(supplier)
                      .arg(cheque.id));
        // An Update reads the old values on its right-hand sides, so F4 gets the former holder
        // although F11 is set in the same statement.
        she.books(QString("Update MCheck Set AType=6,FlagVaziat=6,F4=F11,F11='%1' Where IDMCheck=%2")
                      .arg(supplier)
                      .arg(cheque.id));
        cheque.state = 6;
        cheque.holder = supplier;
    }

    void compares() override {
        QStringList cheques;
        for (const Cheque& cheque : std::as_const(m_cheques)) cheques << cheque.text();
        agree("Select F28,FlagVaziat,F11 From MCheck Order By F28", cheques);
    }
    void agree(const QString& statement, const QStringList& expected) {
        EXPECT_EQ(she.books(statement).join('\n').toStdString(), expected.join('\n').toStdString());
        endsIfTheBooksDiffer();
    }

    QList<Cheque> m_cheques;
};

class ChequeRegister : public testing::TestWithParam<int> {};

// SUITE_REGISTER_STEPS and SUITE_REGISTER_SEED let it go on for longer, and otherwise.
TEST_P(ChequeRegister, MovesWhatIsTicked) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // 102003 names 105003 in AsnadD, the pair that moves() expects when a cheque is sent to
        // the second bank.
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode,AsnadD) Values ('102003','Second','102','105003'),"
            "('105003','Second, under way','105',''),('103002','Reza','103',''),('103003','Sara','103',''),"
            "('301001','Mehr','301','')");
        Cashier(she, unsigned(GetParam())).works(wanted("SUITE_REGISTER_STEPS", 8));
    });
}

const int firstSeed = wanted("SUITE_REGISTER_SEED", 1);
// Range leaves out its end: from 1 it runs the seeds 1 and 2.
INSTANTIATE_TEST_SUITE_P(Seeds, ChequeRegister, testing::Range(firstSeed, firstSeed + 2));

}  // namespace
