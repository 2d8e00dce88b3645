// An accountant takes last year's books home, corrects them by chance, and brings them back, while the shop sells on in
// this year's. Both must then hold what was typed on either side.
#include "driver/ByChance.h"
#include "driver/Years.h"

#include <gtest/gtest.h>
#include <QDir>
#include <QSet>
#include <QTemporaryDir>

#include <map>

namespace {

using Sums = std::map<QString, int>;  // by account or item

// The number is known only once the paper is saved. It's what finds the paper again when it is
// corrected.
struct Sale {
    int number;
    QString customer, item;
    int count;
};

constexpr char till[] = "110001", bank[] = "102002", inHand[] = "104001";
// Must agree with the prices that opensTheShop writes, as the expected debts are worked out from
// these.
const std::map<QString, int> prices{{"100001", 900}, {"100002", 250}};

struct Cheque {
    QString number;
    int amount;
};

// What one year's books should hold, kept beside the program and changed only after a paper is
// through. Sales are kept singly because they can be corrected or deleted later; the rest is only
// summed.
struct Year {
    Sums opening = {}, money = {};  // what doesn't come from sales
    QList<Sale> sales = {};
    QList<Cheque> cheques = {};  // in hand

    // Works everything out anew each time, so a corrected sale needs no correcting entry. Three of
    // 100001 to 103002 add 3 x 900 = 2700 to the customer and take 3 from the stock of 500.
    Sums sums() const {
        Sums sums = opening;
        for (const auto& [account, amount] : money) sums[account] += amount;
        for (const Sale& sale : sales) {
            sums[sale.customer] += sale.count * prices.at(sale.item);
            sums[sale.item] -= sale.count;
        }
        // Settled accounts are left out, as compares leaves them out of what it finds.
        std::erase_if(sums, [](const auto& sum) { return sum.second == 0; });
        return sums;
    }
};

// Types papers by chance and notes each one in a Year, which it holds by reference. So one clerk
// goes on where the last one stopped, in another program or at another place, as long as the Year
// outlives them.
class Clerk : public WorkByChance {
public:
    Clerk(Bookkeeper& bookkeeper, unsigned seed, Year& year, bool isThisYear = false)
        : WorkByChance(bookkeeper, seed), m_year(year), m_isThisYear(isThisYear) {}

    // Of ten chances three sell, three correct, one takes cash and two take cheques. The last
    // collects a cheque in this year's books if there is one, and pays rent otherwise. Without
    // sales it sells whatever the dice say, as there would be nothing to correct.
    void works(int papers) {
        doesAndCompares(papers, [&] {
            const int chance = dice.below(10);
            if (chance < 3 || m_year.sales.isEmpty())
                sells();
            else if (chance < 6)
                corrects();
            else if (chance < 7)
                takesCash();
            else if (chance < 9)
                takesCheque();
            else if (m_isThisYear && !m_year.cheques.isEmpty())
                collects();
            else
                paysRent();
        });
    }

    // Reads the customers, cheques in hand, bank, till and stock from the books. Other accounts,
    // such as the rent's and the supplier's, aren't looked at, and neither does the Year hold
    // them.
    void compares() override {
        Sums found;
        for (const QString& row :
             she.books("Select SubjectCode,Cast(Sum(Bedehkar-Bestankar) As int) From Documents Where SubjectCode Like "
                       "'10[34]%' Or SubjectCode In ('102002','110001') Group By SubjectCode Union All "
                       "Select MaterialCode,Cast(Sum(FCountSign) As int) From FactorRow Group By MaterialCode"))
            if (const int sum = row.section(" | ", 1).toInt()) found[row.section(" | ", 0, 0)] = sum;
        // Each expected account is set to zero once it's compared. One that the books lack counts
        // as 0 and fails here; whatever is left over wasn't expected and fails in the next line.
        for (const auto& [code, sum] : m_year.sums()) EXPECT_EQ(std::exchange(found[code], 0), sum) << qPrintable(code);
        for (const auto& [code, sum] : found) EXPECT_EQ(sum, 0) << qPrintable(code);
        endsIfTheBooksDiffer();
    }

private:
    // Takes from one account what it gives to the other, so the two sides stay equal. A customer
    // who pays goes down by the amount.
    void moves(int amount, const QString& from, const QString& to) {
        m_year.money[from] -= amount;
        m_year.money[to] += amount;
    }
    QString customer() { return dice.oneOf<QString>({"103002", "103003"}); }

    void sells() {
        // The braces fix the order in which the dice are rolled, from left to right, so a seed
        // gives the same sale with every compiler.
        Sale sale{0, customer(), dice.oneOf<QString>({"100001", "100002"}), dice.between(1, 9)};
        she.opens("فاکتور فروش")
            .enters({sale.customer, "@MaterialCode", sale.item, QString::number(sale.count), "", ""});
        leaves();
        // Asked for after the window has been left, since the paper has its number only then.
        sale.number = lastNumber(9);
        m_year.sales << sale;
        says(QString("sale %1: %2 of %3").arg(sale.number).arg(sale.count).arg(sale.item));
    }

    void takesCash() {
        // Rolled once and kept, as the paper and the Year must name the same customer.
        const QString from = customer();
        const int amount = dice.between(1, 50) * 10;
        she.opens("دریافت نقد").enters({from, "@Price", QString::number(amount)});
        leaves();
        moves(amount, from, till);
        says(QString("%1 from %2").arg(amount).arg(from));
    }

    void takesCheque() {
        const QString from = customer();
        // The number is used up at once and shared by all clerks, at home and in the shop.
        const Cheque cheque{QString::number(s_nextCheque++), dice.between(1, 50) * 10};
        she.opens("دریافت چک")
            .enters({from, "@FC16", cheque.number, "14060210", "", "", QString::number(cheque.amount)});
        leaves();
        // The customer's debt falls as soon as the cheque is taken. The amount waits in hand until
        // it's collected, and only then reaches the bank.
        moves(cheque.amount, from, inHand);
        m_year.cheques << cheque;
        says("cheque " + cheque.number + " of " + from);
    }

    void collects() {
        // Taken out of the list as it is picked, so no cheque is collected twice. The list mustn't
        // be empty; works sees to that.
        const Cheque cheque = m_year.cheques.takeAt(dice.below(m_year.cheques.size()));
        she.opens("وصول چک").enters({cheque.number});
        leaves();
        moves(cheque.amount, inHand, bank);
        says("collected cheque " + cheque.number);
    }

    // By a voucher, as accountants do.
    void paysRent() {
        const QString amount = QString::number(dice.between(1, 50) * 10);
        she.opens("سند حسابداری").enters({"@SubjectCode", "803", "@DocNote", "اجاره", amount});
        she.enters({"@SubjectCode", till, "@DocNote", "اجاره", "@Bestankar", ""});
        leaves();
        // Only the till's side is noted, because compares doesn't read account 803.
        m_year.money[till] -= amount.toInt();
        says("rent of " + amount);
    }

    void corrects() {
        const int index = dice.below(m_year.sales.size());
        // Points into the list, so it's good only until something is removed from it.
        Sale& sale = m_year.sales[index];
        opens("فاکتور فروش", 9, sale.number);
        // About three of ten corrections delete the sale, and the others give it a new count,
        // which may be the old one.
        if (dice.percent(30)) {
            she.presses("Shift+Del").reads("حذف شود").presses("Y").presses("Esc").isInMainWindow();
            // Said before the sale is removed, as the reference is dead after that.
            says(QString("deleted sale %1").arg(sale.number));
            m_year.sales.removeAt(index);
        } else {
            sale.count = dice.between(1, 9);
            she.enters({"@FCount", QString::number(sale.count)});
            leaves();
            says(QString("sale %1 is of %2").arg(sale.number).arg(sale.count));
        }
    }

    static inline int s_nextCheque = 5501;  // no two people write the same number
    Year& m_year;
    const bool m_isThisYear;  // last year's cheques are collected there
};

// The purchase brings 500 of each item, which is what the test gives last year's books as their
// opening. The supplier isn't among the accounts compared.
void opensTheShop(Bookkeeper& she) {
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10'),('100002','Ink',250,'10')"
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('103003','Mina','103'),('301001','Mehr','301')");
    she.opens("فاکتور خرید")
        .enters({"301001", "@MaterialCode", "100001", "500", "700", "", "@MaterialCode", "100002", "500", "100", ""});
    she.presses("Ctrl+S Esc").isInMainWindow();
}

// The shop and the accountant's home have a data folder each, and only backups on the stick go
// between them. Two Years follow the books: last for the year that both places work in, by turns,
// and now for the shop's new one.
TEST(OutsideAccountant, CorrectsLastYearWhileTheShopSellsOn) {
    const unsigned seed = unsigned(wanted("SUITE_ACCOUNTANT_SEED", 1));
    const int papers = wanted("SUITE_ACCOUNTANT_PAPERS", 3);
    const QTemporaryDir folder;
    const QDir place(folder.path());
    ASSERT_TRUE(place.mkpath("stick"));
    const QString stick = place.filePath("stick"), shop = place.filePath("shop"), home = place.filePath("home");
    Year last{{{"100001", 500}, {"100002", 500}}}, now;
    // Does to the Years what carrying over does to the books, and must be called right after it.
    // The opening is replaced as a whole, while this year's own papers stay. The set remembers
    // what was carried: cheque 5501, collected since, mustn't come back into the hand the second
    // time.
    auto carries = [&, carried = QSet<QString>()]() mutable {
        now.opening = last.sums();
        for (const Cheque& cheque : std::as_const(last.cheques))
            if (!carried.contains(cheque.number)) now.cheques << cheque, carried << cheque.number;
    };
    QString backup;
    Bookkeeper::works({shop}, [&](Bookkeeper& she) {
        opensTheShop(she);
        Clerk(she, seed, last).works(papers);
        carriesOver(she).reads("1406").presses("Enter");
        carries();
        // Made before the shop changes the year, so it holds last year's books.
        backup = backsUp(she, stick);
        changesTo(she, "1406");
        Clerk(she, seed + 1, now, true).works(papers);
    });
    // Stops after a failure, because every later comparison would only repeat it. Adding ten for
    // each trip gives its four clerks seeds of their own: 0 to 3, then 10 to 13.
    for (int trip = 0; trip < 2 && !HasFailure(); ++trip) {
        Bookkeeper::works({home}, [&](Bookkeeper& he) {
            // The accountant's last state is replaced by what the shop has sent, including the
            // paper that the shop typed there itself.
            restores(he.isInMainWindow(), backup);
            Clerk(he, seed + 10 * trip, last).works(papers);
            backup = backsUp(he, stick);
        });
        Bookkeeper::works({shop}, [&](Bookkeeper& she) {
            startsIn(she, "1406");
            // The opening is still the old one here. The corrections made at home mustn't show in
            // this year before they're carried.
            Clerk(she, seed + 10 * trip + 1, now, true).works(papers);
            // Chosen within 1406, the backup of 1405 isn't restored but answered with a message.
            // So the shop changes to that year first and restores there.
            choosesBackup(she, backup).reads("1405 است که اینجا دفتر جداگانه").presses("Enter").isInMainWindow();
            changesTo(she, "1405");
            restores(she, backup);
            // One paper shows that the restored books can be worked in, and gives the next backup
            // something that the accountant doesn't have yet.
            Clerk(she, seed + 10 * trip + 2, last).works(1);
            carriesOverAgain(she).reads("1406").presses("Enter");
            carries();
            // Taken after that paper and before the year changes, so the next trip starts from the
            // state that last describes.
            backup = backsUp(she, stick);
            changesTo(she, "1406");
            Clerk(she, seed + 10 * trip + 3, now, true).works(papers);
        });
    }
}

}  // namespace
