// A co-operative by chance, through two years: members join, buy shares, give them back and leave, get certificates,
// turn out to have been entered twice, and papers are corrected and deleted, also those of the old year when the new
// one has begun. Each member must have the shares, the capital and the certificate that are reckoned here, and nobody
// less than nothing.
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "driver/Years.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

// Plays chance work on a co-operative through the program's windows and keeps the same books
// beside it in plain maps. Each action of Cooperative changes both sides, and compares() then
// holds the share ledger and the capital account against the Year that m_year points to. Shares
// and capital are never stored as totals: Year sums them from what was brought forward and its
// papers. Carrying over builds or renews the next Year from the current one. A year must be begun
// and have members before work is drawn, and each action ends in the main window, where the next
// one starts.
struct Paper {
    QString member;
    int shares, price;  // below 0: given back

    // Negative for shares given back: -3 shares at 200 are -600, so capital is a plain sum over
    // both kinds of papers.
    int value() const { return shares * price; }
};

// Zeros stand for no certificate. The shares are those at the time of issue and don't follow later
// papers, which is how certifies() sees that a certificate is out of date.
struct Certificate {
    int number = 0, shares = 0;
};

// One year as it should be. The lists of papers are in the order they were entered, because
// opensAny() finds a paper in the window by its place here.
struct Year {
    QString number;
    std::map<QString, QString> names = {};  // of the members, by code
    std::map<QString, int> broughtShares = {}, broughtCapital = {};
    QList<Paper> bought = {}, givenBack = {};
    std::map<QString, Certificate> certificates = {};
    std::map<QString, QString> now = {};  // what members of the year before are called here, by their codes there
    // Doesn't go down when a certificate is voided, so a number isn't given twice.
    int lastCertificate = 0;

    // The brought sums come in as a copy and serve as running totals. With 5 brought, 10 bought
    // and -4 given back, a member ends at 11. Someone with neither sums nor papers is missing from
    // the result, and reading him by [] gives 0.
    std::map<QString, int> sums(std::map<QString, int> brought, int (*of)(const Paper&)) const {
        for (const auto* papers : {&bought, &givenBack})
            for (const Paper& paper : *papers) brought[paper.member] += of(paper);
        return brought;
    }
    std::map<QString, int> shares() const {
        return sums(broughtShares, [](const Paper& paper) { return paper.shares; });
    }
    std::map<QString, int> capital() const { return sums(broughtCapital, &valueOf); }
    static int valueOf(const Paper& paper) { return paper.value(); }
    // Tells in advance whether the program must refuse a change that has just been made here. It
    // looks at all members, since handing a purchase to somebody else can leave its former owner
    // below nothing. Exactly 0 is allowed.
    bool owesNobody() const {
        return std::ranges::all_of(shares(), [](const auto& member) { return member.second >= 0; });
    }
};

class Cooperative {
public:
    Cooperative(Bookkeeper& bookkeeper, unsigned seed) : she(bookkeeper), m_dice(seed) {}

    using Work = void (Cooperative::*)();
    // Works listed twice are drawn more often: buying and correcting fill two of the six places
    // each. This list leaves out joining and moving, so codes stay put in an old year whose
    // members the next year already knows by them.
    static QList<Work> withPapers() {
        return {&Cooperative::buys,     &Cooperative::buys,     &Cooperative::givesBack,
                &Cooperative::corrects, &Cooperative::corrects, &Cooperative::deletes};
    }
    static QList<Work> all() {
        return withPapers() << &Cooperative::joins << &Cooperative::certifies << &Cooperative::certifies
                            << &Cooperative::moves << &Cooperative::leaves;
    }

    // Makes the year if it is new and otherwise returns to it. The pointer stays good when further
    // years are added, as a std::map doesn't move its entries.
    void begins(const QString& year) { m_year = &m_years[year], m_year->number = year; }

    void worksOn(int papers, const QList<Work>& works) {
        // Stops at the first failure, since once the two sides differ the later comparisons would
        // fail too. A drawn work that finds nothing to do still counts as a paper.
        for (int paper = 0; paper < papers && !testing::Test::HasFailure(); ++paper) {
            SCOPED_TRACE(QString("paper %1 of %2").arg(paper).arg(m_year->number).toStdString());
            (this->*m_dice.oneOf(works))();
            compares();
        }
    }

    void joins() {
        // The first member is "Z001q". The counter runs on through all years, so a name belongs to
        // one member and his code can be looked up by it.
        const QString name = QString("Z%1q").arg(++m_names, 3, 10, QChar(u'0'));
        she.opens("اعضا").presses("Insert").isIn("عضو").types(name).presses("Ctrl+S").isIn("اعضا").presses("Esc");
        she.isInMainWindow();
        // The program chooses the code itself, so it is read back from the books.
        m_year->names[she.books("Select SubjectFreeCode From SubjectFree Where SubjectFreeName='" + name + "'")[0]] =
            name;
    }

    void carriesOverTo(const QString& next) {
        // Must be asked before m_years[next] below, which would create the year.
        const bool isAgain = m_years.contains(next);
        (isAgain ? carriesOverAgain(she) : carriesOver(she)).isIn("");
        bool isAsked = false;  // about a code that somebody else has there
        she.looks([&] { isAsked = wordsIn(topWindow()).contains("نام یکسان ندارند"); });
        if (isAsked) she.presses("Y");
        she.reads(next).presses("Enter");
        Year& year = m_years[next];
        // A first carry-over copies members and certificates, and everybody keeps his code. A
        // repeated one leaves these alone, because the new year may have changed them since.
        if (!isAgain) {
            year.names = m_year->names;
            year.certificates = m_year->certificates;
            year.lastCertificate = m_year->lastCertificate;
            for (const auto& [code, name] : m_year->names) year.now[code] = code;
        }
        // Who got another code there and has left since is looked for by his old one.
        for (auto& [before, code] : year.now)
            if (!year.names.contains(code)) code = before;
        // Brought sums are replaced, not added to, as the old year's papers may have been
        // corrected. The new year's own papers stay.
        year.broughtShares.clear();
        year.broughtCapital.clear();
        std::map<QString, int> shares = m_year->shares(), capital = m_year->capital();
        for (const auto& [code, name] : m_year->names) {
            // Both must be 0 to be left out: 5 shares bought at 300 and given back at 200 leave no
            // shares but 500 of capital.
            if (shares[code] == 0 && capital[code] == 0) continue;
            const QString now = year.now[code];
            // Added up, because two members of the old year may have become one in the new.
            year.broughtShares[now] += shares[code];
            year.broughtCapital[now] += capital[code];
            // Whoever is still a member there keeps his certificate of that year. Somebody who had
            // left comes back with his name, and with the old year's certificate if he has one.
            if (!year.names.try_emplace(now, name).second) continue;
            if (const auto its = m_year->certificates.find(code); its != m_year->certificates.end())
                year.certificates[now] = its->second;  // he had left there
        }
    }

    // The screen and the reckoning change together, and the year is compared before any work in
    // it. This is also what checks a carry-over.
    void changesYear(const QString& year) {
        changesTo(she, year);
        begins(year);
        compares();
    }

private:
    // Needs at least one member. Three join at the start, and leaves() doesn't go below two.
    QString anyMember() {
        QStringList codes;
        for (const auto& [code, name] : m_year->names) codes << code;
        return m_dice.oneOf(codes);
    }
    // The windows take a member by his code or his name, and chance tries both.
    QString nameOrCode(const QString& member) { return m_dice.percent(50) ? member : m_year->names[member]; }

    void buys() {
        writes("خرید سهام", m_year->bought, {anyMember(), m_dice.between(1, 20), m_dice.between(1, 9) * 100});
    }

    // Too many at first, sometimes.
    void givesBack() {
        const QString member = anyMember();
        const int has = m_year->shares()[member];
        // Without shares there is no number to draw from 1 up to what he has.
        if (has <= 0) return;
        // Three times in ten one share too many is typed first: with 7 shares, 8 is tried and must
        // be refused before a number from 1 to 7 is saved.
        writes("بازپرداخت سهام", m_year->givenBack, {member, -m_dice.between(1, has), m_dice.between(1, 9) * 100},
               m_dice.percent(30) ? has + 1 : 0);
    }

    void writes(const QString& window, QList<Paper>& papers, const Paper& paper, int tooMany = 0) {
        // The window for giving back takes a positive number; the minus sign exists here alone.
        const QString shares = QString::number(std::abs(paper.shares));
        she.opens(window).enters({nameOrCode(paper.member), "@FCount", tooMany ? QString::number(tooMany) : shares});
        she.enters({"@Fi", QString::number(paper.price)}).presses("Ctrl+S");
        // The refused paper stays open and its number is corrected in place, so one paper is saved
        // either way.
        if (tooMany) she.reads("نباید بیشتر").presses("Enter").clicks("FCount", 1).enters({shares}).presses("Ctrl+S");
        she.presses("Esc").isInMainWindow();
        papers << paper;
    }

    // Answers the place of the paper that is open then.
    int opensAny(QList<Paper>& papers) {
        const int index = m_dice.below(papers.size());
        // The window is chosen by the address of the list, so callers must pass the year's own
        // list and not a copy. Paging starts from the first paper: place 2 is reached by two steps
        // down.
        she.opens(&papers == &m_year->bought ? "خرید سهام" : "بازپرداخت سهام").presses("Ctrl+Home");
        for (int next = 0; next < index; ++next) she.presses("Ctrl+PgDown");
        return index;
    }

    // Null when the list drawn is empty; corrects() and deletes() then do nothing.
    QList<Paper>* anyPapers() {
        QList<Paper>& papers = m_dice.percent(60) ? m_year->bought : m_year->givenBack;
        return papers.isEmpty() ? nullptr : &papers;
    }

    void corrects() {
        QList<Paper>* papers = anyPapers();
        if (!papers) return;
        const int index = opensAny(*papers);
        const Paper before = papers->at(index);
        // The change is made in the list at once, so that owesNobody() can say below how the
        // program must answer. The copy above is kept for taking it back.
        Paper& paper = (*papers)[index];
        if (m_dice.percent(40)) {
            paper.member = anyMember();
            she.clicks("Master.SubjectFreeCode").enters({nameOrCode(paper.member)});
        } else {
            // Keeps the sign of the paper: -4 shares corrected to 12 become -12.
            paper.shares = (paper.shares > 0 ? 1 : -1) * m_dice.between(1, 20);
            she.clicks("FCount", 1).enters({QString::number(std::abs(paper.shares))});
        }
        she.presses("Ctrl+S");
        // Making a purchase smaller can be refused too: with 10 bought and 6 given back,
        // correcting the 10 to 4 would leave -2. The program must then drop the change, and so
        // does the list.
        if (!m_year->owesNobody()) {
            she.reads(paper.shares > 0 ? "" : "نباید بیشتر").presses("Enter Esc").reads("").presses("Y");
            paper = before;
        } else {
            she.presses("Esc");
        }
        she.isInMainWindow();
    }

    void deletes() {
        QList<Paper>* papers = anyPapers();
        if (!papers) return;
        const int index = opensAny(*papers);
        // Taken out before the key is pressed, again to know whether the program must ask or
        // refuse.
        const Paper before = papers->takeAt(index);
        she.presses("Shift+Del");
        if (m_year->owesNobody()) {
            she.reads("حذف").presses("Y");
        } else {
            she.reads("").presses("Enter");
            // Put back in its old place, not at the end, or later paging would open a different
            // paper.
            papers->insert(index, before);
        }
        she.presses("Esc").isInMainWindow();
    }

    // Asks about each certificate that has another number of shares by now; one that isn't void stays as it is.
    void certifies() {
        std::map<QString, int> shares = m_year->shares();
        const QString member = anyMember();
        she.opens("دفتر سهام").goesTo("SubjectFreeCode", member).presses("F6");
        // The questions are expected in the order of the codes, which is the order of this map.
        // Erasing is harmless to the loop, as it runs over the names and not the certificates.
        for (const auto& [code, name] : m_year->names) {
            const auto its = m_year->certificates.find(code);
            if (its == m_year->certificates.end() || its->second.shares == shares[code]) continue;
            const bool isVoid = m_dice.percent(60);
            she.reads(name).presses(isVoid ? "Y" : "N");
            if (isVoid) m_year->certificates.erase(its);
        }
        // A new one is issued if the member has shares and no certificate left. After number 4, a
        // member with 12 shares gets number 5 for 12. If he kept an outdated one, that one is
        // shown.
        if (shares[member] > 0 && !m_year->certificates.contains(member))
            m_year->certificates[member] = {++m_year->lastCertificate, shares[member]};
        if (m_year->certificates.contains(member)) she.isIn("پیش‌نمایش").presses("Esc");
        she.isIn("دفتر سهام").presses("Esc").isInMainWindow();
    }

    // To a free code, or onto another member who is the same person.
    void moves() {
        // The free codes are 901000 to 901009. They are so few that one may be taken by an earlier
        // move, which then becomes a joining as well.
        const QString from = anyMember(),
                      to = m_dice.percent(40) ? anyMember() : "90" + QString::number(m_dice.between(1000, 1009));
        if (from == to) return;
        const bool joins = m_year->names.contains(to);
        she.opens("مراکز هزینه").goesTo("SubjectFreeCode", "90").presses("Enter").goesTo("SubjectFreeCode", from);
        she.presses("F9 Up Enter").isIn("").enters({to});
        if (joins) she.reads("تکراری").presses("Y");
        she.isIn("مراکز هزینه").presses("Esc").isInMainWindow();
        for (auto* papers : {&m_year->bought, &m_year->givenBack})
            for (Paper& paper : *papers)
                if (paper.member == from) paper.member = to;
        for (auto* brought : {&m_year->broughtShares, &m_year->broughtCapital}) {
            (*brought)[to] += (*brought)[from];
            brought->erase(from);
        }
        // Keeps the way from the old year's code to the present one, so that a repeated carry-over
        // brings his shares to the new code.
        for (auto& [before, code] : m_year->now)
            if (code == from) code = to;
        // When two are joined, the emptied member stays on the list with his name and any
        // certificate of his. Only a move to a free code takes these along.
        if (joins) return;
        const auto follow = [&](auto& byCode) {
            // Changes the key and keeps the value; nothing happens if there is no entry, as for a
            // member without a certificate.
            if (auto its = byCode.extract(from)) its.key() = to, byCode.insert(std::move(its));
        };
        follow(m_year->names);
        follow(m_year->certificates);
    }

    // Whoever has nothing in the books can go.
    void leaves() {
        const QString member = anyMember();
        const auto isHis = [&](const Paper& paper) { return paper.member == member; };
        // Sums of 0 aren't enough: 5 shares bought and given back at one price leave nothing, but
        // the papers still name him.
        if (m_year->names.size() < 3 || m_year->certificates.contains(member) || m_year->capital()[member] != 0 ||
            m_year->shares()[member] != 0 || std::ranges::any_of(m_year->bought, isHis) ||
            std::ranges::any_of(m_year->givenBack, isHis))
            return;
        she.opens("اعضا").goesTo("SubjectFreeCode", member).presses("Ctrl+Del").reads("حذف").presses("Y").isIn("اعضا");
        she.presses("Esc").isInMainWindow();
        // The entry in now is left pointing to a code that is gone; carriesOverTo() notices this
        // and returns to his old code.
        m_year->names.erase(member);
    }

    // Compares whole lists, so a member too many or in the wrong place is found as well as a wrong
    // number. Shares and certificates are read from the window, capital from the documents.
    void compares() {
        QStringList listed, rows, capital;
        for (const auto& [code, name] : m_year->names) {
            const auto its = m_year->certificates.find(code);
            const Certificate certificate = its == m_year->certificates.end() ? Certificate() : its->second;
            // A missing certificate is 0 here but blank in the window.
            const auto shown = [](int number) { return number ? QString::number(number) : QString(); };
            rows << QStringList{code, name, QString::number(m_year->shares()[code]), shown(certificate.number),
                                shown(certificate.shares)}
                        .join(" | ");
        }
        she.opens("دفتر سهام").looks([&] {
            listed = rowsOnTop({"SubjectFreeCode", "SubjectFreeName", "Shares", "SahamNo", "SahamCount"});
        });
        she.presses("Esc").isInMainWindow();
        EXPECT_EQ(listed.join(u'\n').toStdString(), rows.join(u'\n').toStdString());
        for (const auto& [code, sum] : m_year->capital())
            if (sum != 0) capital << QString("%1 | %2").arg(code).arg(sum);
        EXPECT_EQ(she.books("Select SubjectFreeCode,Sum(Bestankar-Bedehkar) From Documents Where SubjectCode='501' And "
                            "SubjectFreeCode>'' Group By SubjectFreeCode Having Sum(Bestankar-Bedehkar)<>0 Order By "
                            "SubjectFreeCode"),
                  capital);
    }

    // Held by reference, so the bookkeeper must outlive the co-operative.
    Bookkeeper& she;
    Dice m_dice;
    std::map<QString, Year> m_years;
    // Null until begins() has been called, and everything but the lists of works relies on it.
    Year* m_year = nullptr;
    int m_names = 0;
};

// SUITE_SHARES_PAPERS and SUITE_SHARES_SEED let it go on for longer, and otherwise.
TEST(Shares, AndCapitalAndCertificatesAreTheMembersOwn) {
    const int papers = wanted("SUITE_SHARES_PAPERS", 15), seed = wanted("SUITE_SHARES_SEED", 2);
    const QTemporaryDir folder;
    // Shares are switched on in a run of their own, so the second run starts with the setting
    // already in the books.
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books("Update Dictionary Set DicValue='yes' Where DicName='UseShares'");
    });
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Cooperative cooperative(she, unsigned(seed));
        cooperative.begins("1405");
        for (int member = 0; member < 3; ++member) cooperative.joins();
        cooperative.worksOn(papers, Cooperative::all());
        cooperative.carriesOverTo("1406");
        cooperative.changesYear("1406");
        cooperative.worksOn(papers, Cooperative::all());
        cooperative.changesYear("1405");
        // Back in the old year after the new one has begun, a third as many papers, 5 of the usual
        // 15, are changed there.
        cooperative.worksOn(papers / 3, Cooperative::withPapers());
        // The second carry-over must bring those changes into a 1406 that has papers, moves and
        // certificates of its own; changing to it compares the result.
        cooperative.carriesOverTo("1406");
        cooperative.changesYear("1406");
    });
}

}  // namespace
