// A pharmacy with two stores buys, sells, sends back and takes back by chance, and corrects or deletes papers
// afterwards. Its shelves are reckoned anew, piece by piece, behind each paper: whoever sells gives out what expires
// first. The list of expiry dates must say the same, and so must what the next year begins with.
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "driver/Years.h"
#include "monkey/Dice.h"
#include "session/Session.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

namespace {

// Keeps a pharmacy's papers in a list and reckons from it, piece by piece, what must lie on the
// shelves. Pharmacy tries a paper or correction on a copy of that list first, and only when
// shelves() finds enough stock is it typed into the program. Behind each step compares() holds the
// program's list of expiry dates against the reckoning and throws if they differ. At the new year
// what is left becomes the opening stock, and a late purchase in the old year makes that stock be
// reckoned again under the papers already written.
enum class Work { Opens, Buys, AddsLine, Sells, TakesBack, SendsBack };

// A line added to a purchase is an entry of its own with that purchase's day and number. Numbers
// count within one kind of paper and one year.
struct Paper {
    Work work;
    int day, number, count;
    QString store;
    QString expires = {};  // of what is bought; no two are alike
    int purchase = 0;      // whose first line it sends back
};

using Papers = std::vector<Paper>;

// purchase stays 0 for opening stock and added lines, so sending back on a purchase finds only
// pieces of its first line.
struct Piece {
    QString expires, store;
    int purchase;
};

const std::map<Work, const char*> windows{{Work::Buys, "فاکتور خرید"},
                                          {Work::AddsLine, "فاکتور خرید"},
                                          {Work::Sells, "فاکتور فروش"},
                                          {Work::TakesBack, "برگشت از فروش"},
                                          {Work::SendsBack, "برگشت از روی فاکتور خرید"}};

// "1405/08/01 | 101 | 6"; nothing if somebody gives out what isn't there.
std::optional<QStringList> shelves(Papers papers) {
    // An added line is put at the end of the list but belongs to its purchase's day, before later
    // sales. Papers of one day stay as they were written, opening stock first.
    std::ranges::stable_sort(papers, {}, &Paper::day);
    std::vector<Piece> there, sold;
    for (const Paper& paper : papers)
        for (int count = 0; count < paper.count; ++count) {
            // Only what comes in new has an expiry date: opening stock, purchases and added lines.
            if (!paper.expires.isEmpty()) {
                there.push_back({paper.expires, paper.store, paper.work == Work::Buys ? paper.number : 0});
            } else if (paper.work == Work::TakesBack) {
                // The piece sold last from this store comes back first, with its own expiry date.
                // Nothing sold in this list means nothing to take back, so a new year starts
                // without any.
                const auto last = std::ranges::find(sold.rbegin(), sold.rend(), paper.store, &Piece::store);
                if (last == sold.rend()) return {};
                there.push_back(*last);
                // A reverse iterator's base() lies one behind its element, so the next one's
                // base() is the element itself.
                sold.erase(std::next(last).base());
            } else {
                // With 2 pieces for 1406/03/05 and 4 for 1406/07/10, a sale of 3 takes both of the
                // first and one of the second. Sending back looks only among the pieces of its
                // purchase.
                auto first = there.end();
                for (auto piece = there.begin(); piece != there.end(); ++piece)
                    if (piece->store == paper.store && (paper.purchase == 0 || piece->purchase == paper.purchase) &&
                        (first == there.end() || piece->expires < first->expires))
                        first = piece;
                if (first == there.end()) return {};
                if (paper.work == Work::Sells) sold.push_back(*first);
                there.erase(first);
            }
        }
    // The map sorts by date and store, which have fixed widths here, so the lines come in the same
    // order as the sorted list in compares(). A batch that is used up has no line.
    std::map<QString, int> counts;
    for (const Piece& piece : there) ++counts[piece.expires + " | " + piece.store];
    QStringList lines;
    for (const auto& [batch, count] : counts) lines << batch + " | " + QString::number(count);
    return lines;
}

// m_papers holds only what shelves() could reckon when it was written, and that is why compares()
// may use the result unasked.
class Pharmacy {
public:
    Pharmacy(Bookkeeper& bookkeeper, unsigned seed) : she(bookkeeper), dice(seed) {}

    void worksFor(int papers, int year) {
        m_year = year;
        m_day = 0;
        buys("101");
        buys("102");
        for (int paper = 0; paper < papers; ++paper) {
            m_day += 1;
            // Of ten, 2 are purchases, 3 sales and 2 corrections, and the other three kinds have 1
            // each. A paper that the stock doesn't allow is left out, but the lists are compared
            // all the same.
            const int kind = dice.below(10);
            const QString store = dice.oneOf<QString>({"101", "101", "102"});
            if (kind < 2)
                buys(store);
            else if (kind < 5)
                writes({Work::Sells, m_day, next(Work::Sells), dice.between(1, 7), store});
            else if (kind == 5)
                writes({Work::TakesBack, m_day, next(Work::TakesBack), dice.between(1, 3), "101"});
            else if (kind == 6)
                sendsBack();
            else if (kind == 7)
                addsLine();
            else
                corrects();
            compares();
        }
    }

    // The opening stock has its batches, but nobody knows any longer which purchase brought them.
    void beginsNextYear() {
        m_lastYear = std::exchange(m_papers, {});
        takesOver();
    }

    // Something was forgotten, and the old year is carried over again.
    void buysInLastYear() {
        // The old year's papers stand in for the current ones meanwhile, so that numbers, dates
        // and expiry days follow that year. The program must have been changed to it before.
        std::swap(m_papers, m_lastYear);
        --m_year;
        // Day 300 is 1405/11/01, well behind the 12 days that a run of 12 papers fills.
        m_day = 300;
        buys("101");
        addsLine();
        compares();
        std::swap(m_papers, m_lastYear);
        ++m_year;
    }

    void takesOver() {
        Papers opening;
        // Each line is one batch: "1406/08/01 | 101 | 6" becomes an opening entry of 6 pieces on
        // day 0.
        const QStringList left = *shelves(m_lastYear);
        for (const QString& line : left) {
            const QStringList cells = line.split(" | ");
            opening.push_back({Work::Opens, 0, 0, cells[2].toInt(), cells[1], cells[0]});
        }
        // An earlier opening is dropped and the year's own papers are kept behind the new one. If
        // they don't work out with it, nothing is compared.
        std::ranges::copy_if(m_papers, std::back_inserter(opening),
                             [](const Paper& paper) { return paper.work != Work::Opens; });
        m_papers = opening;
        if (shelves(m_papers)) compares();
    }

private:
    // Must give the number that the program gives, since sendsBack() has a purchase's number typed
    // in. Only the last paper of a kind is deleted, and its number is then used again.
    int next(Work work) const {
        int last = 0;
        for (const Paper& paper : m_papers)
            if (paper.work == work) last = std::max(last, paper.number);
        return last + 1;
    }

    // Such a purchase is neither corrected nor sent back: deleting its entry would leave the added
    // line behind in m_papers.
    bool hasMoreLines(const Paper& paper) const {
        return paper.work == Work::Buys && std::ranges::any_of(m_papers, [&](const Paper& other) {
                   return other.work == Work::AddsLine && other.number == paper.number;
               });
    }

    QString newExpiry() {
        QString day;
        do
            day = QString("%1/%2/%3")
                      .arg(m_year + 1)
                      .arg(dice.between(1, 12), 2, 10, QChar(u'0'))
                      .arg(dice.between(1, 29), 2, 10, QChar(u'0'));
        while (std::ranges::find(m_papers, day, &Paper::expires) != m_papers.end());
        return day;
    }

    void buys(const QString& store) {
        writes({Work::Buys, m_day, next(Work::Buys), dice.between(4, 12), store, newExpiry()});
    }

    // To the last purchase, whatever has gone back of it.
    void addsLine() {
        const auto last = std::ranges::find(m_papers.rbegin(), m_papers.rend(), Work::Buys, &Paper::work);
        if (last == m_papers.rend() || hasMoreLines(*last)) return;
        const Paper line{Work::AddsLine, last->day, last->number, dice.between(1, 6), last->store, newExpiry()};
        Papers papers = m_papers;
        papers.push_back(line);
        // The new batch may expire before others and so change what later sales gave out; all of
        // it is reckoned anew first.
        if (!shelves(papers)) return;
        m_papers = papers;
        she.opens(windows.at(line.work)).presses("Ctrl+End").enters({"@MaterialCode", "", "@MaterialCode"});
        types(line);
    }

    void types(const Paper& paper) {
        she.enters({"@MaterialCode", "100001", "@AnbarColCode", paper.store, "@FCount", QString::number(paper.count),
                    "@Fi", "90"});
        if (!paper.expires.isEmpty()) she.enters({"@FC8", QString(paper.expires).remove(u'/'), "B"});
        leaves();
        says("writes", paper);
    }

    void sendsBack() {
        Papers purchases;
        for (const Paper& paper : m_papers)
            if (paper.work == Work::Buys &&
                std::ranges::find(m_papers, paper.number, &Paper::purchase) == m_papers.end() && !hasMoreLines(paper))
                purchases.push_back(paper);
        if (purchases.empty()) return;
        const Paper purchase = purchases[size_t(dice.below(std::ssize(purchases)))];
        writes(
            {Work::SendsBack, m_day, next(Work::SendsBack), dice.between(1, 3), purchase.store, {}, purchase.number});
    }

    void writes(const Paper& paper) {
        Papers papers = m_papers;
        papers.push_back(paper);
        if (!shelves(papers)) return;
        m_papers = papers;
        she.looks([&] { session().WorkingDate = dateOf(paper.day); });
        she.opens(windows.at(paper.work));
        if (paper.work != Work::SendsBack) {
            she.enters({paper.work == Work::Buys ? "301001" : "103002"});
            return types(paper);
        }
        // Here the purchase is called up by its number, so only the count is typed.
        she.presses("F3").isIn("").enters({QString::number(paper.purchase)}).isIn(windows.at(paper.work));
        she.enters({"@FCount", QString::number(paper.count)});
        leaves();
        says("writes", paper);
    }

    // The last paper of its kind had another count, or should never have been.
    void corrects() {
        const Work work = dice.oneOf<Work>({Work::Buys, Work::Sells, Work::TakesBack});
        const auto last = std::ranges::find(m_papers.rbegin(), m_papers.rend(), work, &Paper::work);
        if (last == m_papers.rend() || hasMoreLines(*last) ||
            std::ranges::find(m_papers, last->number, &Paper::purchase) != m_papers.end())
            return;
        Papers corrected = m_papers;
        // Turns the reverse iterator into an index that also holds for the copy: among 5 papers
        // the one at index 3 is 4 steps from rend(), and 4 - 1 is 3.
        const auto place = size_t(std::distance(last, m_papers.rend()) - 1);
        const bool deletes = dice.percent(40);
        if (deletes)
            corrected.erase(corrected.begin() + std::ptrdiff_t(place));
        else
            corrected[place].count = dice.between(1, 9);
        // A purchase of 6 can't shrink to 2 when 5 of it were sold and no other stock is there.
        if (!shelves(corrected)) return;
        says(deletes ? "deletes" : "corrects", deletes ? m_papers[place] : corrected[place]);
        she.opens(windows.at(work)).presses("Ctrl+End");
        if (deletes) {
            she.presses("Shift+Del").reads("حذف").presses("Y").isIn(windows.at(work)).presses("Esc").isInMainWindow();
        } else {
            she.enters({"@MaterialCode", "@FCount", QString::number(corrected[place].count)});
            leaves();
        }
        m_papers = corrected;
    }

    void compares() {
        QStringList listed;
        she.opens("تاریخ انقضای کالاها").looks([&] { listed = rowsOnTop({"FC17", "AnbarColCode", "MMMM"}); });
        she.presses("Esc").isInMainWindow();
        listed.sort();
        if (listed != *shelves(m_papers))
            throw std::runtime_error(("listed:\n" + listed.join(u'\n') + "\non the shelves:\n" +
                                      shelves(m_papers)->join(u'\n') + "\nbehind:\n" + m_done)
                                         .toStdString());
    }

    // Reckons in months of 30 days from 0: day 35 is 35 / 30 + 1 = 2 and 35 % 30 + 1 = 6, so the
    // 6th of the second month.
    QString dateOf(int day) const {
        return QString("%1/%2/%3")
            .arg(m_year)
            .arg(day / 30 + 1, 2, 10, QChar(u'0'))
            .arg(day % 30 + 1, 2, 10, QChar(u'0'));
    }
    void leaves() { she.presses("Ctrl+S Esc").isInMainWindow(); }
    void says(const QString& what, const Paper& paper) {
        m_done += QString("%1 %2 %3 %4: %5 in %6 %7 %8\n")
                      .arg(dateOf(m_day), what, windows.at(paper.work))
                      .arg(paper.number)
                      .arg(paper.count)
                      .arg(paper.store, paper.expires)
                      .arg(paper.purchase);
    }

    Bookkeeper& she;
    Dice dice;
    int m_year = 0, m_day = 0;
    Papers m_papers, m_lastYear;
    QString m_done;
};

// SUITE_BATCH_PAPERS and SUITE_BATCH_SEED let it go on for longer, and otherwise.
TEST(Batches, AreListedAsTheyLieOnTheShelves) {
    // A variable that is not set reads as 0, so these are the least values as well: 5 papers would
    // still become 12.
    const int papers = std::max(qEnvironmentVariableIntValue("SUITE_BATCH_PAPERS"), 12),
              seed = std::max(qEnvironmentVariableIntValue("SUITE_BATCH_SEED"), 1);
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        she.books(
            "Update Dictionary Set DicValue='yes' Where DicName In ('UseBatches','MultiAnbar','UseDocumentLinks')");
        she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('102','depot')");
        she.books(
            "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','syrup','pcs',0,90,'10')");
        she.books(
            "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    });
    // The order matters: the program has to be in the year that Pharmacy reckons with before it
    // compares or types. The late purchase reaches 1406 only by the second carrying over, so
    // takesOver() comes last.
    Bookkeeper::works({folder.path()}, [&](Bookkeeper& she) {
        Pharmacy pharmacy(she, unsigned(seed));
        pharmacy.worksFor(papers, 1405);
        carriesOver(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        pharmacy.beginsNextYear();
        pharmacy.worksFor(papers, 1406);
        changesTo(she, "1405");
        pharmacy.buysInLastYear();
        carriesOverAgain(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        pharmacy.takesOver();
    });
}

}  // namespace
