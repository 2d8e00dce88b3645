// Two groups with goods or customers of any codes, names and numbers become one. Each thing has its own entries,
// pieces, barcode and price afterwards; only what both groups had under the same digits and name is one.
#include "forms/accounts/editor/CodeMove.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

// An empty "upper" puts the groups at the top of the table. With upper 103 and first group 100,
// the first group is 103100.
struct Kind {
    QString table, price, entries, number, upper;  // "entries" has its entries and "number" theirs; "upper" the groups
    int firstGroup, level;
};

// "digits" is the code without its group. It tells whether two things of different groups would
// meet on one code.
struct Thing {
    QString code, digits, name, number;  // the number stands wherever the thing is named
};

// Every round fills two new groups and joins them. The running number goes on from round to round,
// so it finds a thing again even after its code has changed.
class Groups {
public:
    Groups(const Kind& kind, unsigned seed) : m_kind(kind), m_table(kind.table, kind.table), m_random(seed) {}

    void join(int round) {
        // Round 3 of the goods uses the groups 26 and 27, so no round meets what an earlier one
        // left.
        const QString from = group(2 * round), to = group(2 * round + 1);
        const std::vector<Thing> old = fill(from), fresh = fill(to);
        const CodeMove move{m_table, from, to};
        ASSERT_EQ(obstacleTo(move).toStdString(), "");
        moveCode(move);
        std::set<QString> codes;
        // What was in the receiving group must keep its codes. They go into the set first, so that
        // a newcomer on one of them is noticed.
        for (const Thing& thing : fresh) {
            codes.insert(thing.code);
            expectAt(thing.code, thing, true);
        }
        int twins = 0;
        for (const Thing& thing : old) {
            // Names are compared without regard to case: "Tea" and "tea" under 0003 are one thing,
            // but "tea" and "rice" there are two and the old one needs another code.
            const bool isTwin = std::ranges::any_of(fresh, [&](const Thing& other) {
                return other.digits == thing.digits && other.name.toLower() == thing.name.toLower();
            });
            const QString code = find(m_kind.entries, m_table.codeField(), m_kind.number, thing.number);
            expectAt(code, thing, !isTwin);
            // A twin has to land on a code already in the set, anything else on one that nobody
            // has.
            EXPECT_EQ(codes.insert(code).second, !isTwin);
            EXPECT_TRUE(!isTwin || code == to + thing.digits);
            twins += isTwin;
        }
        // With 6 old things, 5 fresh ones and 2 twins, the old group counts 2 and the joined one 6
        // + 5 - 2 = 9.
        EXPECT_EQ(m_table.value(from, "Nsub").toInt(), twins);
        EXPECT_EQ(m_table.value(to, "Nsub").toInt(), int(codes.size()));
        m_twins += twins;
    }

    int twins() const { return m_twins; }

private:
    static void run(const QString& statement) { companyQuery().RunSQL(statement); }
    // All finds are joined with a plus sign, so neither a missing row nor a doubled one can equal
    // a single code.
    static QString find(const QString& table, const QString& column, const QString& where, const QString& value) {
        return companyQuery()
            .ExecSQL(sql("Select %i From %i Where %i=%s", column, table, where, value), column)
            .join(u'+');
    }
    int below(int end) { return int(m_random() % unsigned(end)); }
    QString group(int number) const { return m_kind.upper + QString::number(m_kind.firstGroup + number); }

    // The number goes into the price and into Mokhafaf1 as well, so a value taken from another
    // thing shows up.
    void add(const QString& code, const QString& parent, int level, const QString& name, const QString& number) {
        run(sql("Insert Into %c (%cCode,%cName,ParentCode,%cType,Mokhafaf1,%c) Values (%s,%u,%s,%n,%s,%s)",
                m_kind.table, m_kind.table, m_kind.table, m_kind.table, m_kind.price, code, name, parent, level, number,
                number));
    }

    std::vector<Thing> fill(const QString& group) {
        static const QStringList names{"tea", "Tea", "rice", "milk", "چای"};
        add(group, m_kind.upper.isEmpty() ? topCode : m_kind.upper, m_kind.level, group, "0");
        std::vector<Thing> things;
        for (int piece = 1; piece < 9; ++piece) {
            // About a third of the pieces are left out at random, so that the two groups have gaps
            // in different places.
            if (below(3) == 0) continue;
            // The last piece has a letter, since codes needn't be numbers.
            const QString digits = piece == 8 ? "000a" : QString::number(piece).rightJustified(4, u'0');
            const Thing thing{group + digits, digits, names[below(5)], QString::number(++m_number)};
            things.push_back(thing);
            add(thing.code, group, m_kind.level + 1, thing.name, thing.number);
            run(sql("Insert Into %c (%i,%i) Values (%s,%n)", m_kind.entries, m_table.codeField(), m_kind.number,
                    thing.code, thing.number));
            run(sql("Insert Into Link (Type,Parent,Code) Values ('Col',%s,%s)", thing.code, thing.number));
            if (!m_table.holdsGoods()) continue;
            // Some have a number that the next free code would have.
            const QString serial =
                below(4) == 0 ? group + QString::number(9 + piece).rightJustified(4, u'0') : "s" + thing.number;
            run(sql("Insert Into Serial (SerialNo,MaterialCode,FactorNumF) Values (%s,%s,%n)", serial, thing.code,
                    thing.number));
        }
        return things;
    }

    // A twin has no row of its own any more, so its price and link aren't checked, but its entries
    // and serials must have followed it.
    void expectAt(const QString& code, const Thing& thing, bool hasOwnRow) {
        SCOPED_TRACE(qPrintable(thing.code + ' ' + thing.name + " is at " + code));
        EXPECT_EQ(m_table.nameOf(code).toLower(), thing.name.toLower());
        // No serial may read the same as a code in use, or one barcode would mean two goods.
        EXPECT_EQ(find("Serial", "MaterialCode", "SerialNo", code), "");
        EXPECT_EQ(find(m_kind.entries, m_table.codeField(), m_kind.number, thing.number), code);
        if (m_table.holdsGoods()) {
            EXPECT_EQ(find("Serial", "MaterialCode", "FactorNumF", thing.number), code);
        }
        if (!hasOwnRow) return;
        EXPECT_EQ(m_table.value(code, m_kind.price), thing.number);
        EXPECT_EQ(m_table.value(code, "Mokhafaf1"), thing.number);
        EXPECT_EQ(find("Link", "Parent", "Code", thing.number), code);
    }

    const Kind m_kind;
    const CodedTable m_table;
    std::mt19937 m_random;
    // This start value reads m_kind, which therefore has to be declared before it.
    int m_number = m_kind.firstGroup * 1000, m_twins = 0;
};

}  // namespace

TEST(JoinedGroups, EachThingKeepsWhatIsItsOwn) {
    OpenCompany company;
    for (const Kind& kind : {Kind{"Material", "M3", "FactorRow", "FactorNum", "", 20, 0},
                             Kind{"Subject", "Mobile", "Documents", "SanadNum", "103", 100, 2}}) {
        Groups groups(kind, 5);
        // The rounds end with the first failure, as later ones would only add to its messages.
        for (int round = 0; round < 30 && !testing::Test::HasFailure(); ++round) groups.join(round);
        // Twins come about by chance, and without some of them their rules would not have been
        // tried.
        EXPECT_GT(groups.twins(), 5);
    }
}
