// Days of a shop's owner, accountant, storekeeper and seller, by chance, each at a program of his own and with his own
// rights. Each leaves papers half typed while the others sell the same goods to the same people, correct, bill and
// delete; some are away for a day, and a day's vouchers become final. Whoever may not, comes too late or lets another
// one's change stand leaves no trace; all else is in the books once, on its day, and a seller's cash stays in her till.
#include "admin/users/Users.h"
#include "catalog/Definition.h"
#include "driver/ByChance.h"
#include "driver/Colleague.h"
#include "support/WholeProgram.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>
#include <array>
#include <list>
#include <map>

namespace {

// The values are also indexes into m_people, m_work and the names in tells, and are added to the
// first user's number. Their order has to be that in which hiresPeople saves the users.
enum Role { Owner, Accountant, Storekeeper, Seller };
constexpr int people = 4;

// Kinds are told apart by their address, as in &kind == &sale, so papers point to the constants
// below and a copy of a Kind would match none of them.
struct Kind {
    QString entry;
    QList<Role> writers;
};
const Kind sale{"فاکتور فروش", {Owner, Accountant, Seller}}, purchase{"فاکتور خرید", {Owner, Accountant}},
    receipt{"دریافت نقد", {Owner, Accountant, Seller}}, payment{"پرداخت و هزینه", {Owner, Accountant}},
    transfer{"انتقال بین انبارها", {Storekeeper}}, delivery{"حواله تحویل", {Storekeeper}};
// Repetition is weight. Sales have three places of nine and receipts two; for the seller, who may
// write nothing else, that makes three sales in five.
const std::array kinds{&sale, &sale, &sale, &purchase, &receipt, &receipt, &payment, &transfer, &delivery};

// What the books should know of one document. Amounts and stock are reckoned from these by
// compares, never read back from the program.
struct Paper {
    const Kind* kind;
    QString day, party, item, till;  // no till: on credit
    int count, price;
    // The version rises with each stored correction or deletion. Work remembers the one it began
    // with, and a difference at saving means that somebody was faster.
    int number = 0, version = 0;
    // A billed note and the invoice made from it both carry isBilled, and begins passes over both.
    // Deleted papers stay in the list with their mark.
    bool isDeleted = false, isBilled = false, isFinal = false;
};

// What somebody has typed, but not saved yet.
struct Work {
    // The paper as it will be if the save succeeds. The one it points to stays unchanged until
    // then.
    Paper paper;
    Paper* corrected = nullptr;
    Paper* billed = nullptr;
    int version = 0;  // of the paper that he corrects or bills, as he saw it
};

// Plays the four people and keeps a second set of books beside the program's. One turn begins a
// paper and a later turn of the same person saves it, so the others' turns fall between. The
// program gets the keys in any case; only then does the model decide by its own rules whether the
// change should count.
class Shop : public WorkByChance {
public:
    Shop(Bookkeeper& bookkeeper, unsigned seed, const std::array<QString, people>& desks, int firstUser, bool isOffice)
        : WorkByChance(bookkeeper, seed), m_isOffice(isOffice) {
        // User numbers are taken to follow one another in the order of Role, so the storekeeper
        // signs in as firstUser + 2.
        for (int each = 0; each < people; ++each) m_people[each].emplace(desks[each], firstUser + each);
    }

    void works(int days) {
        for (int day = 1; day <= days; ++day) {
            // Two digits keep the dates in order as text: day 1 is 1405/02/01.
            m_day = QString("1405/02/%1").arg(day, 2, 10, QChar(u'0'));
            const int away = dice.below(2 * people);  // from half of the days nobody
            says(QString("== %1, without %2").arg(m_day).arg(away));
            for (int each = 0; each < people; ++each)
                if (each != away) m_people[each]->worksOn(m_day);
            doesAndCompares(12, [&] {
                // A turn that falls to the one who is away simply lapses. His half typed paper
                // waits, and may be out of date when he is back.
                const int person = dice.below(people);
                if (person == away) return;
                m_work[person] ? ends(person) : begins(person);
                m_people[person]->finishes();  // the next one comes behind him, not beside him
            });
            if (dice.percent(50)) closesDay();
        }
        // Papers still open after the last day are saved too, also by somebody who was away on it,
        // so that the last comparison leaves nothing pending.
        for (int each = 0; each < people; ++each)
            if (m_work[each]) ends(each);
        compares();
        for (auto& person : m_people) person.reset();
    }

private:
    // Decides about corrections and deletions, not about new papers. The owner may always, the
    // accountant until the voucher is final, the storekeeper for his own kinds. The seller may not
    // at all, though she tries: she opens and changes papers, and her save must leave no trace.
    static bool mayWrite(int person, const Paper& paper) {
        if (person == Accountant) return !paper.isFinal;
        return person == Owner || (person == Storekeeper && paper.kind->writers.contains(Storekeeper));
    }
    // In an office nobody else sees a paper that somebody has open, and pages past it.
    bool isHeld(const Paper& paper) const {
        // Applies to the office alone. With a shared folder the paper stays visible to the others,
        // and the version settles who was first.
        return m_isOffice &&
               std::ranges::any_of(m_work, [&](const auto& work) { return work && work->corrected == &paper; });
    }
    static bool isOfCash(const Kind& kind) { return &kind == &receipt || &kind == &payment; }
    // Matches the account that hiresPeople gives the seller. The others use the common till.
    static QString tillOf(int person) { return person == Seller ? "110005" : "110001"; }

    // Chooses between billing a note, opening a stored paper and writing a new one. Deleted,
    // billed and held papers are left out first, so the chances below apply to what the person can
    // really reach.
    void begins(int person) {
        QList<Paper*> others, notes;
        for (Paper& paper : m_papers) {
            if (paper.isDeleted || paper.isBilled || isHeld(paper)) continue;
            // Goes by the kind, not by who wrote it. The seller may thus get a sale of the owner's
            // to correct.
            if (paper.kind->writers.contains(Role(person))) others << &paper;
            if (paper.kind == &delivery) notes << &paper;
        }
        // The first in the list is the oldest open note, and so also the oldest of its customer.
        // The bill is made with keys that take the first one offered.
        if (person == Accountant && !notes.isEmpty() && dice.percent(50)) return bills(person, *notes.first());
        if (!others.isEmpty() && dice.percent(40)) return opens(person, *dice.oneOf(others));
        // Draws until the kind suits the person. This ends because kinds holds at least one for
        // each role.
        const Kind* kind = nullptr;
        while (!kind || !kind->writers.contains(Role(person))) kind = kinds[dice.below(int(kinds.size()))];
        writes(person, *kind);
    }

    // Types a new paper and leaves it unsaved. What is drawn goes both into the keys and into the
    // Work, which must agree, since the comparison relies on the latter.
    void writes(int person, const Kind& kind) {
        Colleague& he = *m_people[person];
        // The party is a supplier for purchases, an expense account for payments and otherwise one
        // of two customers. Transfers get one as well, but nothing is booked on it. Receipts and
        // payments have a till, and so do about four sales in ten.
        Paper paper{.kind = &kind,
                    .day = m_day,
                    .party = &kind == &purchase  ? "301001"
                             : &kind == &payment ? "803"
                                                 : dice.oneOf<QString>({"103002", "103003"}),
                    .item = dice.oneOf<QString>({"100001", "100002"}),
                    .till = isOfCash(kind) || (&kind == &sale && dice.percent(40)) ? tillOf(person) : QString(),
                    .count = dice.between(1, 9),
                    .price = dice.between(1, 900)};
        he.chooses(kind.entry);
        if (isOfCash(kind)) {
            // Cash papers have no goods. A count of 1 makes count x price the amount itself.
            paper.count = 1;
            he.enters({paper.party, "@Price", QString::number(paper.price)});
        } else {
            he.enters(&kind == &transfer ? QStringList{"101", "102"} : QStringList{paper.party});
            he.enters({"@MaterialCode", paper.item, "@FCount", QString::number(paper.count)});
            if (&kind == &sale || &kind == &purchase) he.enters({"@Fi", QString::number(paper.price)});
            he.enters({"@MaterialCode"});
            // F4 belongs to the cash sales: it is pressed just when the model has a till for the
            // sale.
            if (&kind == &sale && !paper.till.isEmpty()) he.presses("F4");
        }
        m_work[person] = Work{.paper = paper};
        tells(person, "types", paper);
    }

    void opens(int person, Paper& paper) {
        Colleague& he = *m_people[person];
        he.chooses(paper.kind->entry);
        he.presses("Ctrl+End");
        // From the newest paper of the kind, one step back for each later one that can be seen.
        // With 1 to 5 stored and 3 deleted, number 2 is two steps away: over 5 and 4.
        for (const Paper& each : m_papers)
            if (each.kind == paper.kind && !each.isDeleted && !isHeld(each) && each.number > paper.number)
                he.presses("Ctrl+PgUp");
        tells(person, "opens", paper);
        // A note is corrected to less than it had, which a count of 1 doesn't allow; such a note
        // is deleted instead. The seller never gets to a note, so sparing her the deletion can't
        // lead to a range from 1 to 0.
        const bool canGetLess = paper.kind != &delivery || paper.count > 1;
        if (person != Seller && (!canGetLess || dice.percent(20))) return deletes(person, paper);
        Work work{.paper = paper, .corrected = &paper, .version = paper.version};
        if (isOfCash(*paper.kind)) {
            work.paper.price = dice.between(1, 900);
            he.enters({"@Price", QString::number(work.paper.price)});
        } else {
            // A note that somebody bills meanwhile has less than that then.
            work.paper.count = dice.between(1, paper.kind == &delivery ? paper.count - 1 : 9);
            he.enters({"@MaterialCode", "@FCount", QString::number(work.paper.count), "@MaterialCode"});
            // The till has to get the new sum, so a cash sale is paid again after its count has
            // changed.
            if (paper.kind == &sale && !paper.till.isEmpty()) he.presses("F4");
        }
        m_work[person] = work;
    }

    // Unlike typing, this is finished within one turn and leaves no Work behind. The keys are the
    // same for those who may not; then the paper simply stays as it is in the model.
    void deletes(int person, Paper& paper) {
        m_people[person]->presses("Shift+Del");
        m_people[person]->answers("Y");
        m_people[person]->leaves();
        m_people[person]->finishes();
        if (!mayWrite(person, paper)) return;
        paper.isDeleted = true;
        // Makes any correction or bill of this paper that another person still has open come too
        // late.
        ++paper.version;
        tells(person, "has deleted", paper);
    }

    void bills(int person, Paper& note) {
        Colleague& he = *m_people[person];
        he.chooses("فاکتور از حواله‌ها");
        he.enters({note.party});
        he.presses("F3 Enter");
        // Begins as a copy of the note, so party, goods and count are the same and there is no
        // till. Kind, day and price are then those of the new invoice.
        Work work{.paper = note, .billed = &note, .version = note.version};
        work.paper.kind = &sale;
        work.paper.day = m_day;
        work.paper.price = note.item == "100001" ? 10 : 100;  // as the item has it
        m_work[person] = work;
        tells(person, "bills", note);
    }

    void ends(int person) {
        Colleague& he = *m_people[person];
        // Empties the place first. Whichever way the save ends below, the person is free for
        // something new and no longer holds the paper.
        Work work = *std::exchange(m_work[person], std::nullopt);
        he.presses("Ctrl+S");
        he.leaves();
        he.finishes();
        tells(person, "saves", work.paper);
        if (Paper* paper = work.corrected) {
            // The change is lost without the right to it, or if the paper was billed, corrected or
            // deleted since it was opened. The stored paper then stands as the other one left it.
            if (!mayWrite(person, *paper) || paper->isBilled || paper->version != work.version) return;
            work.paper.version = paper->version + 1;
            // Taken from the stored paper, not from the copy made on opening, because its day may
            // have been closed in between.
            work.paper.isFinal = paper->isFinal;
            *paper = work.paper;
            return;
        }
        // A note that was billed, corrected or deleted meanwhile gives no invoice, so no paper is
        // added.
        if (work.billed && (work.billed->isBilled || work.billed->version != work.version)) return;
        if (work.billed) work.billed->isBilled = true;
        work.paper.isBilled = work.billed;  // its rows are the note's
        // One more than the highest number still in use for the kind. After 1, 2 and 3 the next is
        // 4, but 3 again if the third was deleted.
        work.paper.number = 1;
        for (const Paper& each : m_papers)
            if (each.kind == work.paper.kind && !each.isDeleted)
                work.paper.number = std::max(work.paper.number, each.number + 1);
        if (person == Owner)  // a supervisor's late paper goes into its day's voucher, final or not
            work.paper.isFinal = she.books(
                                     "Select Count(*) From Factor f Join Sanads s On s.SanadNum=f.SanadNum Where "
                                     "s.SanadKind=3 And f.FactorId=(Select Max(FactorId) From Factor)")[0] == "1";
        m_papers.push_back(work.paper);
    }

    void closesDay() {
        // Reaches only the vouchers that exist by now. A paper typed on this day but saved
        // afterwards isn't in m_papers yet and so doesn't become final here.
        she.books("Update Sanads Set SanadKind=3 Where SanadDate='" + m_day + "'");
        for (Paper& paper : m_papers)
            paper.isFinal |= paper.day == m_day;  // what is saved later gets a voucher of its own
        says("its vouchers are final");
    }

    void tells(int person, const char* does, const Paper& paper) {
        // In the order of Role, as the person's number picks the name.
        static constexpr const char* names[]{"owner", "accountant", "storekeeper", "seller"};
        says(QString("%1 %2 %3 %4 of %5: %6, %7 x %8 at %9")
                 .arg(names[person], does, paper.kind->entry)
                 .arg(paper.number)
                 .arg(paper.day, paper.party, paper.item)
                 .arg(paper.count)
                 .arg(paper.price) +
             (paper.till.isEmpty() ? QString() : " into " + paper.till));
    }

    // Reckons everything anew from the papers, so a mistake in one turn can't be carried along.
    // Delivery notes change nothing here: the goods leave the stock with the invoice.
    void compares() override {
        // The thousand of each item are the opening rows that the test inserts. Papers don't
        // account for them, so they are put in beforehand.
        std::map<QString, int> sums, stock{{"100001 | 101", 1000}, {"100002 | 101", 1000}};
        for (const Paper& paper : m_papers) {
            if (paper.isDeleted) continue;
            const int amount = paper.count * paper.price;
            // Debits count up and credits down. Three pens at 10 sold to 103002 give 103002 +30
            // and 601 -30; if they were paid into 110005, that gets +30 and the customer falls
            // back to 0, and the row is left out on both sides.
            const auto books = [&](const QString& debit, const QString& credit) {
                sums[paper.day + " | " + debit] += amount;
                sums[paper.day + " | " + credit] -= amount;
            };
            const QString here = paper.item + " | 101", there = paper.item + " | 102";
            if (paper.kind == &sale) books(paper.party, "601"), stock[here] -= paper.count;
            if (paper.kind == &purchase) books("701", paper.party), stock[here] += paper.count;
            if (paper.kind == &transfer) stock[here] -= paper.count, stock[there] += paper.count;
            if (paper.kind == &payment)
                books(paper.party, paper.till);
            else if (!paper.till.isEmpty())
                books(paper.till, paper.party);
        }
        agree(
            "Select SanadDate,SubjectCode,Sum(Bedehkar-Bestankar) From Documents Where SanadDate>'1405/02' Group By "
            "SanadDate,SubjectCode Having Sum(Bedehkar-Bestankar)<>0 Order By SanadDate,SubjectCode",
            sums);
        agree(
            "Select MaterialCode,AnbarColCode,Sum(FCountSign) From FactorRow Group By MaterialCode,AnbarColCode "
            "Having Sum(FCountSign)<>0 Order By MaterialCode,AnbarColCode",
            stock);
    }
    // The keys have the form in which books joins its columns, and the map sorts them as the
    // statements do. Zero sums are dropped as by Having, so the two texts can be compared as they
    // are.
    void agree(const QString& statement, const std::map<QString, int>& expected) {
        QStringList rows;
        for (const auto& [key, sum] : expected)
            if (sum != 0) rows << QString("%1 | %2").arg(key).arg(sum);
        EXPECT_EQ(she.books(statement).join('\n').toStdString(), rows.join('\n').toStdString());
        endsIfTheBooksDiffer();
    }

    std::array<std::optional<Colleague>, people> m_people;
    std::array<std::optional<Work>, people> m_work;
    // A list, because Work points to single papers while others are added. Nothing is erased from
    // it, so these pointers hold for the whole run.
    std::list<Paper> m_papers;
    QString m_day;
    const bool m_isOffice;
};

// The first of them; the others follow.
int hiresPeople() {
    // Saves the four users with their rights and returns the number of the first. The seller's
    // till must already be in the accounts, so the test inserts it before calling this.
    int first = 0;
    for (const Role role : {Owner, Accountant, Storekeeper, Seller}) {
        User user = readUser(0);
        user.name = QString("person%1").arg(role);
        user.newPassword = "s3cret78";
        user.supervisor = role == Owner;
        if (role == Owner) user.rights = readUser(WholeProgram::owner).rights;
        if (role == Accountant) user.rights = rightsOfPattern(RightsPattern::Accountant);
        if (role == Seller) user.accounts["sandogh"] = "110005";
        if (role == Storekeeper) {
            // Reduces the rights he starts with to looking, and only in windows where he couldn't
            // have added anything. The two forms he works with then get full rights back.
            for (auto& [window, may] : user.rights) may = {.CanView = may.CanView && !may.CanInsert};
            for (const char* name : {"DeliveryNote", "StockTransfer"})
                user.rights[definitionId(name)] = {true, true, true, true};
            user.rights[definitionId("subject")].CanView = true;
        }
        const int id = saveUser(user);
        if (first == 0) first = id;
    }
    return first;
}

class FourPeople : public testing::TestWithParam<std::tuple<int, const char*>> {};

// SUITE_SHOP_DAYS and SUITE_SHOP_SEED let it go on for longer, and otherwise.
TEST_P(FourPeople, LeaveTheBooksThatTheyMayWrite) {
    const auto [seed, place] = GetParam();
    const QTemporaryDir folder;
    std::optional<NetworkOffice> office;
    // One desk more than there are people: the last belongs to the bookkeeper who prepares the
    // books and looks into them.
    std::array<QString, people + 1> desks;
    desks.fill(folder.path());
    // In the folder case all share one path; in the office each gets an installation of its own.
    // The string_view makes this a comparison of text, not of pointers.
    if (place == std::string_view("office")) {
        office.emplace();
        for (QString& desk : desks) desk = office->newInstallation();
    }
    int firstUser = 0;
    // Prepares the settings, accounts, goods and people in a run of its own. The second run at the
    // same desk starts with them in place.
    Bookkeeper::works({.folder = desks.back()}, [&](Bookkeeper& she) {
        she.books(
            QString("Update Dictionary Set DicValue='%1' Where DicName='SoftwareKind' "
                    "Update Dictionary Set DicValue='yes' Where DicName In ('MultiAnbar','UseDocumentLinks') "
                    "Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','back') "
                    "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),"
                    "('103003','Sara','103'),('301001','Mehr','301'),('110005','her till','110') "
                    "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values "
                    "('100001','pen','pcs',5,10,'10'),('100002','ink','pcs',50,100,'10') "
                    "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign,Fi) "
                    "Values (1405,1,11,'101','100001',1000,1000,5),(1405,1,11,'101','100002',1000,1000,50)")
                .arg(office ? "network" : "single"));
        she.looks([&] { firstUser = hiresPeople(); });
    });
    Bookkeeper::works({.folder = desks.back()}, [&](Bookkeeper& she) {
        std::array<QString, people> theirs;
        std::ranges::copy_n(desks.begin(), people, theirs.begin());
        Shop(she, unsigned(seed), theirs, firstUser, bool(office)).works(wanted("SUITE_SHOP_DAYS", 2));
    });
}

const int firstSeed = wanted("SUITE_SHOP_SEED", 1);
// The range holds one seed, so there are two tests, named after their place alone. A wider range
// would need the seed in the name, since GoogleTest wants names to be unique.
INSTANTIATE_TEST_SUITE_P(, FourPeople,
                         testing::Combine(testing::Range(firstSeed, firstSeed + 1),
                                          testing::Values("folder", "office")),
                         [](const auto& its) { return std::string(std::get<1>(its.param)); });

}  // namespace
