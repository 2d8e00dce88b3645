// Days with two banks, and with cheques of one number.
#include "driver/Bookkeeper.h"
#include "monkey/Dice.h"

#include <QMap>

#include <gtest/gtest.h>

namespace {

// Tests cheques that share a number and move between two banks, by one fixed story and by a clerk
// who acts by chance. The clerk does each job through the screens and notes it in his own lists of
// cheques and papers. After each step he works out balances and held cheques from those lists and
// compares them with the database. A paper is therefore noted only once it is saved, and a deleted
// one is taken out again.
const QString accounts =
    "Insert Into Subject (SubjectCode,SubjectName,ParentCode,AsnadD,AsnadP) Values "
    "('102003',N'بانک دوم','102','105003','302003'),('105003',N'در جریان وصول بانک دوم','105','',''),"
    "('302003',N'پرداختنی بانک دوم','302','',''),('103002',N'رضا احمدی','103','',''),"
    "('103003',N'سارا کریمی','103','',''),('301001',N'پخش مهر','301','','')";
// Accounts that come to zero are left out and the rest stand in order of code, just as the clerk
// builds his own list.
const QString balances =
    "Select SubjectCode,Sum(Bedehkar-Bestankar) From Documents Where IsNull(NotUse,'')<>'1' Group By SubjectCode "
    "Having Sum(Bedehkar-Bestankar)<>0 Order By 1";

// The amount goes to account and leaves from. In a receipt both hold the payer, and the receiving
// side is taken to be 104001.
struct Paper {
    QString form, account;  // the account in its header
    QString from;           // which the cheque left
};

struct Cheque {
    QString number, due, bank, payer;
    int amount = 0;
    QList<int> way;  // keys of papers; the first one is its receipt

    // The payer is left out on purpose: two cheques can look the same and differ only in who gave
    // them.
    QString looks() const { return QStringList{number, due, bank, QString::number(amount)}.join('|'); }
};

// Enters, moves, corrects and deletes by chance, and keeps the books himself.
class Clerk {
public:
    Clerk(Bookkeeper& she, unsigned seed) : m_she(she), m_dice(seed) {}

    // The table gives the odds: of seven draws two receive, three move, one corrects and one
    // deletes. A job that finds nothing fitting does nothing, yet the step counts. The first
    // failure ends the run, since later steps would build on books that already differ.
    void works(int steps) {
        void (Clerk::* const jobs[])() = {&Clerk::receives, &Clerk::receives, &Clerk::moves,  &Clerk::moves,
                                          &Clerk::moves,    &Clerk::corrects, &Clerk::deletes};
        for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step) {
            (this->*jobs[m_dice.below(std::size(jobs))])();
            compares();
        }
    }

private:
    // Needs at least one paper in the way. The last paper decides, so taking it away puts the
    // cheque back where it was before.
    QString placeOf(const Cheque& cheque) const {
        const Paper& last = m_papers[cheque.way.last()];
        return cheque.way.size() == 1 ? "104001" : last.account;
    }
    // Codes under 104 and 105 count as held, among them 104002, where bounced cheques go, so those
    // can move again. Collected, passed on and returned cheques are under 102, 301 and 103.
    bool isHeld(const Cheque& cheque) const {
        return placeOf(cheque).startsWith("104") || placeOf(cheque).startsWith("105");
    }
    // Fields and separator must match the queries below, for instance "103002 | ملی | 1405/02/10 |
    // 300 | 104001", because the rows are compared as text.
    QString rowOf(const Cheque& cheque) const {
        return QStringList{cheque.payer, cheque.bank, cheque.due, QString::number(cheque.amount), placeOf(cheque)}.join(
            " | ");
    }
    // Keys only grow and are not used again after a deletion, so their order is the order of
    // entry, which pathTo relies on.
    void notes(Cheque& cheque, const Paper& paper) {
        cheque.way << ++m_lastPaper;
        m_papers[m_lastPaper] = paper;
        m_did << paper.form + ' ' + paper.account + ": " + cheque.looks();
    }

    void receives() {
        // So few choices make equal numbers frequent, and these are the cases wanted here.
        Cheque cheque{m_dice.oneOf<QString>({"551", "552"}), m_dice.oneOf<QString>({"1405/02/10", "1405/03/10"}),
                      m_dice.oneOf<QString>({"", "ملی"}),    m_dice.oneOf<QString>({"103002", "103003"}),
                      m_dice.oneOf<int>({300, 400}),         {}};
        for (const Cheque& other : m_cheques)
            if (other.looks() == cheque.looks() && other.payer == cheque.payer) return;  // would be asked about
        m_she.opens("دریافت چک")
            .enters(
                {cheque.payer, "@FC16", cheque.number, cheque.due, cheque.bank, "", QString::number(cheque.amount)});
        m_she.presses("Ctrl+S Esc").isInMainWindow();
        notes(cheque, {"دریافت چک", cheque.payer, cheque.payer});
        m_cheques << cheque;
    }

    void moves() {
        const QString form = m_dice.oneOf<QString>({"وصول چک", "خرج چک", "پس دادن چک", "برگشت خوردن چک"});
        const bool bounces = form == "برگشت خوردن چک", isPassedOn = form == "خرج چک", isReturned = form == "پس دادن چک";
        QList<qsizetype> known;
        for (qsizetype index = 0; index < m_cheques.size(); ++index) {
            const QString last = m_papers[m_cheques[index].way.last()].form;
            // A cheque can bounce wherever it is, unless it has just bounced or went back to its
            // payer. The other forms need one that is still held.
            if (bounces ? last != form && last != "پس دادن چک" : isHeld(m_cheques[index])) known << index;
        }
        if (known.isEmpty()) return;
        Cheque& cheque = m_cheques[m_dice.oneOf(known)];
        // Taken before the new paper is noted, because afterwards placeOf would give the new
        // place.
        const QString place = placeOf(cheque);
        QString account = bounces ? "104002" : isPassedOn ? "301001" : isReturned ? cheque.payer : "102002";
        // Read before the form is opened, so the rows still show the old places. With more than
        // one row the form asks which cheque is meant, and the position in this list gives the key
        // to press.
        const QStringList sameNumber = m_she.books(
            QString("Select FC10,IsNull(FC12,''),FC14,Price,FC7 From %1 Where SanadYear+0=1405 And FC16='%2'")
                .arg(bounces ? "ChequeRowsBack" : "ChequeRows", cheque.number));
        m_she.opens(form);
        if (isPassedOn || isReturned) m_she.enters({account, "@Master.ChequeNo"});
        if (form == "وصول چک" && m_dice.percent(40)) {  // goes to a bank, which is to collect it
            account = m_dice.oneOf<QString>({"105002", "105003"});
            m_she.presses("Up Up Up Up Up Up").isAt("Master.SubjectCode").enters({account, "@Master.ChequeNo"});
        }
        // A cheque already with a bank is collected by that bank, whatever account was entered
        // above: from 105003 it goes to 102003, even if 105002 was typed.
        if (form == "وصول چک" && place.startsWith("105")) account = place == "105002" ? "102002" : "102003";
        m_she.enters({cheque.number});
        if (sameNumber.size() > 1)
            m_she.isIn("کدام").presses(QString::number(sameNumber.indexOf(rowOf(cheque)) + 1)).isIn(form);
        m_she.presses("Ctrl+S Esc").isInMainWindow();
        notes(cheque, {form, account, place});
    }

    // How often Ctrl+PgUp leads there from a new one.
    QString pathTo(int paper) const {
        QStringList keys;
        // Counts the papers of this form from this one to the newest, itself included. With
        // receipts 3, 5 and 8, receipt 5 takes two presses and receipt 8 takes one.
        for (auto other = m_papers.constFind(paper); other != m_papers.constEnd(); ++other)
            if (other->form == m_papers[paper].form) keys << "Ctrl+PgUp";
        return keys.join(' ');
    }

    void corrects() {
        if (m_cheques.isEmpty()) return;
        Cheque& cheque = m_cheques[m_dice.below(m_cheques.size())];
        // If another cheque differs only in its payer, the change could make the two the same.
        for (const Cheque& other : m_cheques)
            if (&other != &cheque && other.looks() == cheque.looks()) return;
        // A returned cheque names the old payer in a second paper, which correcting the receipt
        // here would leave behind.
        for (const int paper : cheque.way)
            if (m_papers[paper].form == "پس دادن چک") return;
        Paper& receipt = m_papers[cheque.way.first()];
        // Works from the right: the payer is swapped first, then both sides of the receipt follow,
        // so compares moves the amount to the other person.
        receipt.account = receipt.from = cheque.payer = cheque.payer == "103002" ? "103003" : "103002";
        m_did << "payer " + cheque.payer + ": " + cheque.looks();
        m_she.opens("دریافت چک").presses(pathTo(cheque.way.first())).presses("Up");
        m_she.enters({"@Master.SubjectCode", cheque.payer}).presses("Ctrl+S Esc").isInMainWindow();
    }

    void deletes() {
        if (m_cheques.isEmpty()) return;
        const qsizetype index = m_dice.below(m_cheques.size());
        Cheque& cheque = m_cheques[index];
        const int paper = m_dice.oneOf(cheque.way);
        m_did << "deletes " + m_papers[paper].form + ": " + cheque.looks();
        // The path is counted while the paper is still in the list; once removed, it would not be
        // found.
        m_she.opens(m_papers[paper].form).presses(pathTo(paper)).presses("Shift+Del");
        // Only the newest paper of a cheque may go. The refusal leaves the clerk's lists alone, so
        // compares also shows that nothing was deleted.
        if (paper != cheque.way.last())
            return void(m_she.reads("در برگه دیگری").presses("Enter").presses("Esc").isInMainWindow());
        m_she.reads("حذف").presses("Y").presses("Esc").isInMainWindow();
        m_papers.remove(paper);
        cheque.way.removeLast();
        // A cheque without papers has no last one for placeOf to read, so it must go too. The
        // reference to it is not used after this.
        if (cheque.way.isEmpty()) m_cheques.removeAt(index);
    }

    // Follows each amount through its papers. A cheque of 300 from 103002 passed on to 301001
    // gives 104001 +300 and -300, 103002 -300 and 301001 +300; the zero is then dropped.
    void compares() {
        QMap<QString, int> sums;
        QStringList expected, held;
        for (const Cheque& cheque : m_cheques) {
            for (const int paper : cheque.way) {
                const bool isReceipt = paper == cheque.way.first();
                sums[isReceipt ? "104001" : m_papers[paper].account] += cheque.amount;
                sums[m_papers[paper].from] -= cheque.amount;
            }
            if (isHeld(cheque)) held << cheque.number + " | " + rowOf(cheque);
        }
        for (auto sum = sums.cbegin(); sum != sums.cend(); ++sum)
            if (*sum != 0) expected << sum.key() + " | " + QString::number(*sum);
        // The query names no order, so both lists are sorted before they are compared. On failure
        // the clerk's whole history is printed.
        QStringList rows = m_she.books("Select FC16,FC10,IsNull(FC12,''),FC14,Price,FC7 From ChequeRows");
        rows.sort();
        held.sort();
        EXPECT_EQ(m_she.books(balances), expected) << qPrintable(m_did.join('\n'));
        EXPECT_EQ(rows, held) << qPrintable(m_did.join('\n'));
    }

    Bookkeeper& m_she;
    Dice m_dice;
    QList<Cheque> m_cheques;
    // Kept sorted by key, as pathTo walks from one paper to the newest.
    QMap<int, Paper> m_papers;
    int m_lastPaper = 0;
    QStringList m_did;
};

}  // namespace

TEST(TwoBanks, PayAndCollectTheirOwnCheques) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books(accounts);
        she.opens("صدور چک").enters({"301001", "@FC16", "1001", "14050210", "", "", "500000", "@FC7", "302003"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        // The number alone has to lead to the second bank, since the cheque was booked on 302003,
        // which the accounts above tie to 102003.
        she.opens("پاس شدن چک ما").enters({"1001"}).notices("بانک دوم").sees("Master.SubjectCode", "102003");
        she.presses("Ctrl+S Esc").isInMainWindow();

        // The two cheques differ only in their payer, so the number 551 cannot settle which one
        // goes back.
        she.opens("دریافت چک").enters({"103002", "@FC16", "551", "14050210", "", "", "300000"}).presses("Ctrl+S Esc");
        she.opens("دریافت چک").enters({"103003", "@FC16", "551", "14050210", "", "", "300000"}).presses("Ctrl+S Esc");
        she.opens("پس دادن چک").enters({"103003", "@Master.ChequeNo", "551"}).isIn("کدام").picture("which-cheque");
        she.presses("Down Enter").isIn("پس دادن چک").seesRows("FC16 | FC11", {"551 | سارا کریمی"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        // 103003 is missing because its cheque came and went back, and 302003 because the bank has
        // paid. Of 600000 received, 300000 is still held.
        EXPECT_EQ(she.books(balances),
                  QStringList({"102003 | -500000", "103002 | -300000", "104001 | 300000", "301001 | 500000"}));
    });
}

// SUITE_MONKEY_SEED and SUITE_MONKEY_STEPS take him through other days, and longer ones.
TEST(TwoBanks, ChequesOfOneNumberGoTheirOwnWays) {
    // An unset variable reads as 0, which stands for the defaults below: seed 2 and 40 steps. Seed
    // 0 itself can therefore not be asked for.
    const int seed = qEnvironmentVariableIntValue("SUITE_MONKEY_SEED"),
              steps = qEnvironmentVariableIntValue("SUITE_MONKEY_STEPS");
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        she.books(accounts);
        Clerk(she, seed == 0 ? 2 : unsigned(seed)).works(steps == 0 ? 40 : steps);
    });
}
