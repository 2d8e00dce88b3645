// Vouchers by chance that name cost centres, through two years: corrected, also while the option is off, and deleted.
// Centres get other names and codes, join others and go. Whatever happened, each account's share of a centre is what
// was typed, the lists say so, and the new year begins with what was no cost of the old one, whatever its centres are
// called by now.
#include "catalog/DmHesab.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QTemporaryDir>

#include <map>

namespace {

// Accounts that begin with 8 stay behind when a year is carried over; the other three take their
// centres into the next. The last three exist only once hasPeople has put them into Subject.
const QStringList accounts{"803", "804", "805", "103901", "103902", "301901"};

void hasPeople(Bookkeeper& she) {
    she.books("Update Dictionary Set DicValue='yes' Where DicName='ShowTafsil'");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103901','Sara','103'),('103902','Reza','103'),"
        "('301901','Mehr','301')");
}

struct Line {
    QString account, centre;
    int debit;  // a credit lies below 0
};

// Gives the field that holds the amount, both for typing and for clicking. The sign decides, so a
// correction must not let a debit pass through 0, or the old amount would stay in the other field.
QString sideOf(const Line& line) {
    return line.debit > 0 ? "Bedehkar" : "Bestankar";
}

QString amountOf(const Line& line) {
    return QString::number(std::abs(line.debit));
}

// What the books of one year should hold, kept beside the program and never read from it, but for
// the codes and voucher numbers that the program gives out itself.
struct Year {
    QString number;
    std::map<QString, QString> centres = {};  // names by code
    std::map<int, QList<Line>> vouchers = {};
    // Replaced as a whole by each carry over, while the vouchers typed in this year stay. Both
    // together make up the shares, so whatever changes a centre's code has to change it in both.
    QList<Line> brought = {};
    std::map<QString, QString> now = {};  // what centres of the year before are called here, by their codes there

    QList<Line> lines() const {
        QList<Line> all = brought;
        for (const auto& [voucher, its] : vouchers) all += its;
        return all;
    }
};

// Each work does something on the screen and then the same to m_year, and compares holds the books
// against it. beginsYear comes first, as m_year is null until then. The program's year and m_year
// must be the same whenever a work or a comparison runs; changesYear changes both, while
// carriesOverTo fills the next year but leaves m_year at the old one.
class Office {
public:
    Office(Bookkeeper& bookkeeper, unsigned seed) : she(bookkeeper), m_dice(seed) {}

    // Makes the year if it isn't known yet, and otherwise goes on with what it held. The pointer
    // stays good when other years are added, since a std::map doesn't move its elements.
    void beginsYear(const QString& number) { m_year = &m_years[number], m_year->number = number; }

    using Work = void (Office::*)();
    static QList<Work> withVouchers() {
        // A work that stands here twice is drawn twice as often: writing and correcting fill two
        // places of five each, deleting one.
        return {&Office::writes, &Office::writes, &Office::corrects, &Office::corrects, &Office::deletes};
    }
    static QList<Work> all() {
        return withVouchers() << &Office::adds << &Office::renames << &Office::moves << &Office::moves
                              << &Office::drops;
    }

    void worksOn(int papers, const QList<Work>& works) {
        // Papers count draws, not vouchers: a work that finds nothing to do returns and still uses
        // one up. After a failure nothing more is drawn, so the last work done is the one that
        // broke the shares.
        for (; papers > 0 && !testing::Test::HasFailure(); --papers) {
            (this->*m_dice.oneOf(works))();
            compares();
        }
        comparesLists();
    }

    void adds() {
        const QString name = newName(), beside = anyCentre();
        she.opens("مراکز هزینه").enters({beside});  // without any, Enter opens their group
        if (beside.isEmpty()) she.presses("Enter");
        she.presses("Insert").isIn("مرکز هزینه").types(name).presses("Ctrl+S").isIn("مراکز هزینه").presses("Esc");
        // The program chooses the code itself, so it is looked up by the name, which newName gives
        // only once.
        const QString code =
            she.books("Select SubjectFreeCode From SubjectFree Where SubjectFreeName='" + name + "'")[0];
        m_year->centres[code] = name;
    }

    // Does to the model what the program should do: the first time the new year gets all centres
    // of the old one, later it keeps its own. m_year is the old year throughout, and brought is
    // made anew from its present lines.
    void carriesOverTo(const QString& next) {
        const bool isAgain = m_years.contains(next);
        (isAgain ? carriesOverAgain(she) : carriesOver(she)).isIn("");
        bool isAsked = false;  // about those that she has renamed there
        she.looks([&] { isAsked = wordsIn(topWindow()).contains("نام یکسان ندارند"); });
        if (isAsked) she.presses("Y");
        she.reads(next).presses("Enter");
        Year& year = m_years[next];
        if (!isAgain) year.centres = m_year->centres;
        // An old code first stands for itself. If 101003 has become 101007 in the new year,
        // now[101003] is 101007 and is kept as long as that centre exists there; once it has been
        // dropped, the old code holds again.
        for (const auto& [code, name] : m_year->centres)
            if (QString& now = year.now[code]; !year.centres.contains(now)) now = code;
        year.brought.clear();
        for (const Line& line : m_year->lines()) {
            if (line.account.startsWith('8') || line.centre.isEmpty()) continue;
            year.brought << Line{line.account, year.now[line.centre], line.debit};
            // try_emplace adds a centre only where its code is absent, so a name given in the new
            // year isn't overwritten by the old one.
            year.centres.try_emplace(year.now[line.centre], m_year->centres[line.centre]);  // deleted there
        }
    }

    // Compares before any other work, so that a fault of the carry over shows by itself and isn't
    // put down to a later voucher.
    void changesYear(const QString& number) {
        changesTo(she, number);
        beginsYear(number);
        compares();
        comparesLists();
    }

private:
    void writes() {
        // One side for all lines but the last, so their sum can't be 0 and the last line always
        // has something to balance: 300 and 45 in debit give -345 on 110001.
        const int side = m_dice.percent(70) ? 1 : -1;
        QList<Line> lines;
        she.opens("سند حسابداری");
        for (int count = m_dice.between(1, 3), sum = 0; count >= 0; --count) {
            Line line{m_dice.oneOf(accounts), anyCentre(), side * m_dice.between(1, 900)};
            if (count == 0) line = {"110001", "", -sum};
            sum += line.debit;
            she.enters({"@SubjectCode", line.account, "note", "@" + sideOf(line)});
            she.enters({amountOf(line), "@SubjectFreeCode", nameOrCode(line.centre)});
            lines << line;
        }
        she.presses("Ctrl+S Esc").isInMainWindow();
        // Read after saving: the highest number of the year is taken for the new voucher's, and it
        // is the key by which opensVoucher finds it later.
        const QString last = "Select Max(SanadNum) From Documents Where SanadYear=" + m_year->number;
        m_year->vouchers[she.books(last)[0].toInt()] = lines;
    }

    // Changes one thing in a voucher: a line's centre, its account or its amount. With the option
    // off, the centre is left alone on the screen and in the model, so compares finds out if
    // saving has lost it.
    void corrects() {
        if (m_year->vouchers.empty()) return;
        const bool showsCentres = m_dice.percent(70);
        showsCentresFromNowOn(showsCentres);
        QList<Line>& lines = opensVoucher();
        // Leaves out the last line, which only balances the others and has no centre.
        const int row = m_dice.below(lines.size() - 1);
        Line &line = lines[row], &till = lines.last();
        if (showsCentres && m_dice.percent(50)) {
            line.centre = anyCentre();
            she.clicks("SubjectFreeCode", row + 1).presses("Delete").enters({nameOrCode(line.centre)});
        } else if (m_dice.percent(50)) {
            line.account = m_dice.oneOf(accounts);
            she.clicks("SubjectCode", row + 1).enters({line.account});
        } else {
            // Both amounts move away from 0, so each stays in its field: 45 becomes 52 and the
            // balancing -345 becomes -352. The voucher remains balanced only because both lines
            // are typed again.
            const int more = line.debit > 0 ? 7 : -7;
            line.debit += more;
            till.debit -= more;
            she.clicks(sideOf(line), row + 1).enters({amountOf(line)});
            she.clicks(sideOf(till), int(lines.size())).enters({amountOf(till)});
        }
        she.presses("Ctrl+S Esc").isInMainWindow();
        // The other works type into the centre field, so the option must be on again before the
        // next one.
        showsCentresFromNowOn(true);
    }

    void showsCentresFromNowOn(bool shows) {
        she.books(QString("Update Dictionary Set DicValue='%1' Where DicName='ShowTafsil'").arg(shows ? "yes" : "no"));
        she.looks([] { DmHesab().SetOptions(); });
    }

    // Deletes only where three or more are left, so that there are vouchers to correct afterwards.
    // It is m_number, set by opensVoucher, that says which one goes.
    void deletes() {
        if (m_year->vouchers.size() < 3) return;
        opensVoucher();
        she.presses("Shift+Del").reads("حذف").presses("Y Esc").isInMainWindow();
        m_year->vouchers.erase(m_number);
    }

    // Needs at least one voucher. The reference points into the year's map, so changing it changes
    // what is expected; it ends when that voucher is erased.
    QList<Line>& opensVoucher() {
        QList<int> numbers;
        for (const auto& [number, lines] : m_year->vouchers) numbers << number;
        m_number = m_dice.oneOf(numbers);
        she.opens("سند حسابداری").presses("Ctrl+G").isIn("").enters({QString::number(m_number)}).isIn("سند حسابداری");
        return m_year->vouchers[m_number];
    }

    void renames() {
        const QString code = anyCentre();
        if (code.isEmpty()) return;
        const QString name = newName();
        she.opens("مراکز هزینه").enters({code}).presses("Ctrl+E").isIn("مرکز هزینه").types(name).presses("Ctrl+S");
        she.isIn("مراکز هزینه").presses("Esc").isInMainWindow();
        m_year->centres[code] = name;
    }

    // To a free code, or into another centre, which stays.
    void moves() {
        const QString from = anyCentre(),
                      to = m_dice.percent(40) ? anyCentre() : "10" + QString::number(m_dice.between(1000, 1009));
        if (from.isEmpty() || to.isEmpty() || from == to) return;
        // Must be known before centres changes, since it decides whether the program asks about
        // the duplicate code.
        const bool joins = m_year->centres.contains(to);
        she.opens("مراکز هزینه").enters({from}).presses("F9 Up Enter").isIn("").enters({to});
        if (joins) she.reads("تکراری").presses("Y");
        she.isIn("مراکز هزینه").presses("Esc").isInMainWindow();
        // After a join both codes stay in centres. The one that was left has no lines any more, so
        // drops may take it later.
        if (!joins) {
            m_year->centres[to] = m_year->centres[from];
            m_year->centres.erase(from);
        }
        const auto follow = [&](QList<Line>& lines) {
            for (Line& line : lines)
                if (line.centre == from) line.centre = to;
        };
        follow(m_year->brought);
        for (auto& [number, lines] : m_year->vouchers) follow(lines);
        // Without this the next carry over would bring the old year's lines to the code that the
        // centre had before the move.
        for (auto& [before, code] : m_year->now)
            if (code == from) code = to;
    }

    void drops() {
        const QString code = anyCentre();
        const QList<Line> lines = m_year->lines();
        // Any line keeps a centre from being dropped, one brought from the old year too, even if
        // its lines add up to 0.
        if (code.isEmpty() || std::ranges::any_of(lines, [&](const Line& line) { return line.centre == code; })) return;
        she.opens("مراکز هزینه")
            .enters({code})
            .presses("Ctrl+Del")
            .reads("حذف")
            .presses("Y")
            .isIn("مراکز هزینه")
            .presses("Esc");
        she.isInMainWindow();
        m_year->centres.erase(code);
    }

    // Adds up by centre and account and leaves out sums of 0, as the query does. The map's order
    // has to be that of Order By: the blank after the code sorts before digits, so a shorter code
    // comes before a longer one that begins with it.
    void compares() {
        std::map<QString, int> shares;
        for (const Line& line : m_year->lines())
            if (!line.centre.isEmpty()) shares[line.centre + " | " + line.account] += line.debit;
        QStringList rows;
        for (const auto& [share, sum] : shares)
            if (sum != 0) rows << share + " | " + QString::number(sum);
        EXPECT_EQ(she.books("Select SubjectFreeCode,SubjectCode,Sum(Bedehkar-Bestankar) From Documents Where "
                            "SubjectFreeCode>'' Group By SubjectFreeCode,SubjectCode Having "
                            "Sum(Bedehkar-Bestankar)<>0 Order By SubjectFreeCode,SubjectCode"),
                  rows);
    }

    // One row for each centre over all its accounts, with the balance on one side and 0 on the
    // other: 300 on 803 and -345 on 804 are two rows for compares, but 0 and 45 here.
    void comparesLists() {
        std::map<QString, int> sums;
        for (const Line& line : m_year->lines())
            if (!line.centre.isEmpty()) sums[line.centre] += line.debit;
        QStringList rows;
        for (const auto& [code, sum] : sums)
            if (sum != 0)
                rows << QStringList{code, m_year->centres[code], sum > 0 ? QString::number(sum) : QString("0"),
                                    sum < 0 ? QString::number(-sum) : QString("0")}
                            .join(" | ");
        if (rows.isEmpty()) return;
        she.opens("مانده مراکز هزینه").presses("Ctrl+Enter").isIn("مانده مراکز هزینه");
        she.seesRows("AccCode | AccName | BedRest | BesRest", rows).presses("Esc").isInMainWindow();
    }

    QString anyCentre() {
        QStringList codes;
        for (const auto& [code, name] : m_year->centres) codes << code;
        return m_dice.oneOf(codes);
    }
    // The empty centre is returned before centres is asked, because operator[] would add a centre
    // with an empty code to the year.
    QString nameOrCode(const QString& centre) {
        return centre.isEmpty() || m_dice.percent(50) ? centre : m_year->centres[centre];
    }
    QString newName() { return QString("Z%1q").arg(++m_names, 3, 10, QChar(u'0')); }

    Bookkeeper& she;
    Dice m_dice;
    std::map<QString, Year> m_years;
    Year* m_year = nullptr;
    int m_names = 0, m_number = 0;
};

// SUITE_CENTRES_PAPERS and SUITE_CENTRES_SEED let it go on for longer, and otherwise.
TEST(CostCentres, HaveWhatVouchersSayWhateverTheyAreCalled) {
    const int papers = wanted("SUITE_CENTRES_PAPERS", 12), seed = wanted("SUITE_CENTRES_SEED", 1);
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, hasPeople);
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Office office(she, unsigned(seed));
        office.beginsYear("1405");
        for (int centre = 0; centre < 3; ++centre) office.adds();
        office.worksOn(papers, Office::all());
        office.carriesOverTo("1406");
        office.changesYear("1406");
        office.worksOn(papers, Office::all());
        office.changesYear("1405");
        // Only vouchers change in the old year now. Its centres keep their codes, by which the new
        // year's map of present codes is looked up.
        office.worksOn(papers / 3, Office::withVouchers());
        office.carriesOverTo("1406");
        // This is what checks the second carry over, since carriesOverTo itself compares nothing.
        office.changesYear("1406");
    });
}

}  // namespace
