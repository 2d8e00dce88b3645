// Somebody changes by chance what a list prints: she ticks columns, gives them other widths, letters and another order,
// in the print settings of the list and in the report designer. She notes what she wants to see, and each paper has
// that, in each language, also once the list is opened anew; and nobody has to guess what stands there. Then she moves
// and sizes what stands on an invoice, and takes other paper: all rows are still there once, and their sum goes from
// page to page.
#include "actions/engines/messages/SharedPhrases.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "reports/PrintCapture.h"
#include "reports/pages/ReportPages.h"

#include <gtest/gtest.h>
#include <QLocale>
#include <QRegularExpression>
#include <QToolButton>

#include <numeric>

namespace {

// The index in columns is the number of a column, which people, totals, m_order and m_ticks all
// share; whoever adds or moves a column must do so in each of them.
struct Words {
    QString list, settings, designer, paper, row, total;
    QStringList columns;
};

// The words are static, so a caller may keep the reference, as Printing does. The settings are
// empty in English because language 2 never opens that window.
const Words& wordsOf(int language) {
    static const Words persian{"مانده اشخاص",
                               "تنظیمات چاپ",
                               "طراحی گزارش",
                               "تنظیم صفحه",
                               "ردیف",
                               "جمع",
                               {"کد حساب", "نام حساب", "موبایل", "گردش بدهکار", "گردش بستانکار", "بدهکار به ما",
                                "بستانکار از ما", "چک‌های برگشتی", "جمع بدهی"}},
        english{"Debtors and creditors",
                "",
                "Report designer",
                "Page set-up",
                "Row",
                "Total",
                {"Account", "Account name", "Mobile", "Debits", "Credits", "Owes us", "We owe", "Bounced cheques",
                 "Owes in all"}},
        arabic{"أرصدة الأشخاص",
               "إعدادات الطباعة",
               "مصمم التقارير",
               "إعداد الصفحة",
               "م",
               "المجموع",
               {"رمز الحساب", "اسم الحساب", "الجوال", "مجموع المدين", "مجموع الدائن", "مدين لنا", "دائن علينا",
                "شيكات مرتجعة", "مجموع ما عليه"}};
    return language == 1 ? persian : language == 2 ? english : arabic;
}

// The cells stand in the order of Words::columns. Only the first five are booked; the others are
// what the program has to reckon: 9,000 less 2,000 gives 7,000 for Anna, and 100 less 1,600 gives
// Clara 1,500 on the other side.
const QList<QStringList> people{{"103011", "Anna", "0912", "9,000", "2,000", "7,000", "0", "0", "7,000"},
                                {"103012", "Berta", "0919", "500", "0", "500", "0", "0", "500"},
                                {"103013", "Clara", "0935", "100", "1,600", "0", "1,500", "0", "0"}};
// Sums of the rows above, such as 7,000 + 500 + 0 = 7,500. An empty cell means that the column has
// no sum, and it leaves no gap in the expected line.
const QStringList totals{"", "", "", "", "", "7,500", "1,500", "0", "7,500"};

// One unit beyond each edge is allowed for rounding. The two corners are tested because
// QRectF::contains refuses a rectangle without height or width, even inside the paper.
bool isOnPaper(const Page& page, const QRectF& place) {
    const QRectF paper = QRectF({}, page.size).adjusted(-1, -1, 1, 1), taken = page.onPaper(place);
    return paper.contains(taken.topLeft()) && paper.contains(taken.bottomRight());  // also what has no height
}

void inEachLanguage(const std::function<void(Bookkeeper& she, int language, int rounds, unsigned seed)>& works) {
    const int rounds = wanted("SUITE_LOOK_ROUNDS", 6), seed = wanted("SUITE_LOOK_SEED", 1);
    // Each language has dice of its own: seed 1 gives 4, 5 and 6, seed 2 gives 7, 8 and 9, so
    // another seed doesn't repeat a run in another language.
    for (const int language : {1, 2, 3})
        Bookkeeper::works({.language = language},
                          [&](Bookkeeper& she) { works(she, language, rounds, unsigned(seed * 3 + language)); });
}

// Keeps its own record of ticks and order beside the program, changes it with each key that should
// change them, and holds each print against it. Nothing is read back from the screen, so a key
// that the record doesn't follow makes all later comparisons wrong.
class Printing {
public:
    Printing(Bookkeeper& bookkeeper, int language, unsigned seed)
        : she(bookkeeper), words(wordsOf(language)), hasSettings(language != 2), dice(seed) {}

    void works(int rounds) {
        she.opens(words.list);
        // After a failure the record and the program may differ, so further rounds would say
        // nothing. HasFailure looks at the whole test, so the languages that follow make no rounds
        // either.
        for (; rounds > 0 && !testing::Test::HasFailure(); --rounds) {
            if (hasSettings && dice.percent(60))
                changesSettings();
            else
                changesInDesigner();
            // The record isn't reset here: what was saved must still hold when the list is opened
            // anew.
            if (dice.percent(30)) she.presses("Esc").opens(words.list);
            compares();
        }
        she.presses("Esc");
    }

private:
    Bookkeeper& she;
    const Words& words;
    const bool hasSettings;
    Dice dice;
    // Goes from place to column: once the first column has moved down by one, this begins with 1,
    // 0, 2. Only the designer changes it.
    QList<int> m_order{0, 1, 2, 3, 4, 5, 6, 7, 8};                                // of the columns, on paper
    // Must be what the program ticks at first, as nothing asks it: all but the debits and credits.
    QList<bool> m_ticks{true, true, true, false, false, true, true, true, true};  // by column
    // The keys so far, shown with a failure so that it can be done again by hand.
    QStringList m_done;

    // Noted before it is pressed, so that the log also has the key at which something breaks.
    void does(const QString& keys) {
        m_done << keys;
        she.presses(keys);
    }

    // The closing Enter isn't in the log; who repeats the keys by hand must add it after each
    // number.
    void types(const QString& keys, int number) {
        does(keys);
        m_done << QString::number(number);
        she.types(QString::number(number)).presses("Enter");
    }

    void changesSettings() {
        she.looks([this] {
            // The click is queued, so it runs only after this look has returned to the event loop;
            // a direct one would run whatever the button opens inside the look.
            for (QToolButton* button : topWindow().findChildren<QToolButton*>())
                if (button->toolTip() == phrases::printSettings.text())
                    QMetaObject::invokeMethod(button, "click", Qt::QueuedConnection);
        });
        she.isIn(words.settings);
        // The rows here keep the order of the columns, whatever the order on paper, so the row is
        // the index into m_ticks. Each turn must end at the tick of the next row.
        for (int column = 0; column < m_ticks.size(); ++column) {
            if (dice.percent(30)) {
                does("Space");
                m_ticks[column] = !m_ticks[column];
            }
            if (dice.percent(20)) {
                // Enter is taken to go one cell on, so two steps back lead to the tick. Numbers
                // typed here aren't recorded: they may change how a text is set, but not which
                // texts are printed.
                types("Left", dice.between(40, 250));
                does("Right Right");
            }
            // Enter in the last cell already leads to the next row, so a Down here would skip one.
            if (dice.percent(20))
                types("Left Left Left", dice.between(6, 30));  // the last cell of its row
            else
                does("Down");
        }
        does("Ctrl+S Esc");
    }

    void changesInDesigner() {
        does("Ctrl+F11");
        she.isIn(words.designer);
        // Here the rows stand in the order on paper, so the column has to be looked up through
        // m_order.
        for (int place = 0; place < m_order.size(); ++place) {
            if (dice.percent(30)) {
                does("Space");
                m_ticks[m_order[place]] = !m_ticks[m_order[place]];
            }
            // The last place has no neighbour to change with. The cursor goes along with the moved
            // column, so the next turn meets the same one again and may carry it further: 0, 1, 2
            // becomes 1, 0, 2 and then 1, 2, 0.
            if (dice.percent(20) && place + 1 < m_order.size()) {
                does("Ctrl+Down");
                m_order.swapItemsAt(place, place + 1);
            } else {
                does("Down");
            }
        }
        does("Ctrl+S Esc");
    }

    // Who ticks nothing gets what the list shows.
    QString reckoned() const {
        QList<int> printed = m_order;
        // With no tick at all, all nine columns are expected, and sorting the copy gives their
        // first order, whatever was moved; m_order itself stays.
        if (m_ticks.contains(true))
            printed.removeIf([this](int column) { return !m_ticks[column]; });
        else
            std::ranges::sort(printed);
        const auto line = [&](const QString& title, const QStringList& cells) {
            QStringList texts{title};
            for (const int column : printed)
                if (!cells[column].isEmpty()) texts << cells[column];
            return texts.join(u" | ");
        };
        QStringList lines{line(words.row, words.columns)};
        for (int person = 0; person < people.size(); ++person)
            lines << line(QString::number(person + 1), people[person]);
        // Where no printed column has a sum, only the title would be left, and then no such line
        // is expected. onPaper drops it in the same way.
        if (const QString sums = line(words.total, totals); sums != words.total) lines << sums;
        return lines.join(u'\n');
    }

    // A table that is too wide for its paper goes on below, or on the next one.
    QString onPaper(const Printout& paper) const {
        // Gathers the parts of a row by their first cell: "1 | 103011 | Anna" and, further on, "1
        // | 7,000" become "1 | 103011 | Anna | 7,000". This needs the title at the start of each
        // part, and one number here for each of the people.
        QStringList titles{words.row, "1", "2", "3", words.total}, lines = titles;
        for (const QString& line : paper.text().split(u'\n')) {
            const qsizetype at = titles.indexOf(line.section(" | ", 0, 0));
            // Lines with another beginning, such as headings, are passed over, and so is a lone
            // "1" without cells.
            if (at >= 0 && line.contains(u'|')) lines[at] += " | " + line.section(" | ", 1);
        }
        if (lines.last() == words.total) lines.removeLast();
        return lines.join(u'\n');
    }

    // Room for the letters of each text, on the paper and beside all others.
    static QString unreadable(const Page& page) {
        std::vector<std::pair<QRectF, QString>> texts;
        for (const Mark& mark : page.marks) {
            if (mark.kind != Mark::Text || mark.text.isEmpty()) continue;
            QRectF place = mark.place;
            const double letters = mark.look.points;  // of a digit, in dots: three quarters of its size
            // A text on one line is judged by its letters, not by its box: with 12 points and a
            // box from 100 to 110, it takes 99 to 111. So a box that is too low is noticed, and
            // the empty room in a high one does no harm.
            if (!mark.wraps) place = {place.left(), place.center().y() - letters / 2, place.width(), letters};
            if (!isOnPaper(page, place)) return mark.text + " leaves the paper";
            // Edges that only touch don't count as covering.
            for (const auto& [other, text] : texts)
                if (place.intersects(other)) return mark.text + " covers " + text;
            texts.emplace_back(place, mark.text);
        }
        return {};
    }

    // The capture must be there before Ctrl+P. It is optional so that it can be made and dropped
    // within looks, not where this method happens to end.
    void compares() {
        std::optional<PrintCapture> capture;
        she.looks([&] { capture.emplace(); });
        she.presses("Ctrl+P").looks([&] {
            const Printout paper = capture->last();
            EXPECT_EQ(onPaper(paper).toStdString(), reckoned().toStdString()) << qPrintable(m_done.join(u' '));
            for (int page = 0; page < paper.pageCount(); ++page)
                EXPECT_EQ(unreadable(paper.pages->page(page)).toStdString(), "") << qPrintable(m_done.join(u' '));
            capture.reset();
        });
    }
};

TEST(PapersLook, AListPrintsWhatWasTickedHoweverItWasDone) {
    inEachLanguage([](Bookkeeper& she, int language, int rounds, unsigned seed) {
        for (const QStringList& person : people) {
            // The cells are written as they are printed; SQL would take the comma in "9,000" for
            // the end of a value.
            const QString debit = QString(person[3]).remove(u','), credit = QString(person[4]).remove(u',');
            she.books(
                QString("Insert Into Subject (SubjectCode,SubjectName,Mobile,ParentCode) Values ('%1','%2','%3','103') "
                        "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar,Bestankar) "
                        "Values (1405,1,'1405/01/05','%1',%4,%5)")
                    .arg(person[0], person[1], person[2], debit, credit));
        }
        // A new object for each language, since its record begins with the untouched list.
        Printing(she, language, seed).works(rounds);
    });
}

// An invoice of so many rows, each with an amount of its own.
QList<int> sells(Bookkeeper& she, int rows) {
    QList<int> amounts;
    QString lines;
    for (int row = 1; row <= rows; ++row) {
        // Squares make each amount differ, 200,008 then 200,014, so a row can be known by its
        // amount alone. Even 60 rows stay below 210,000 each, while two together pass 400,000, so
        // no later sum looks like a row.
        amounts << 2 * (100003 + row * row);
        // Each row is two pieces at half the amount. Max(FactorId) finds the invoice only if that
        // has been inserted before.
        lines +=
            QString(
                " Insert Into FactorRow (FactorId,FactorNum,SanadYear,SType,AType,MaterialCode,MaterialName,FCount,Fi,"
                "Price) Select Max(FactorId),7,1405,1,9,'1000%1',N'چراغ %1',2,%2,%3 From Factor")
                .arg(row, 2, 10, QChar(u'0'))
                .arg(amounts.last() / 2)
                .arg(amounts.last());
    }
    const int sum = std::accumulate(amounts.begin(), amounts.end(), 0);
    // The invoice goes before its rows in the same text, as they ask for its number.
    she.books(QString("Insert Into Factor (FactorNum,FactorDate,SanadYear,SType,AType,SubjectCode,SumFactor,C1) "
                      "Values (7,'1405/01/16',1405,1,9,'103001',%1,%1)")
                  .arg(sum) +
              lines);
    return amounts;
}

// English whatever the language of the program or the machine: 200008 becomes "200,008", as the
// paper is expected to have it.
QString grouped(int amount) {
    return QLocale(QLocale::English).toString(amount);
}

// What is missing or wrong on the paper of such an invoice.
QString faultOf(const Printout& paper, const QList<int>& amounts) {
    // Splits into single texts, so that amounts are compared whole and 200,008 isn't found within
    // 1,200,008.
    static const QRegularExpression between(QStringLiteral(R"( \| |\n)"));
    int sum = 0;
    qsizetype row = 0;
    // Row and sum run on over the pages. If the first two rows fill page 1, 400,022 must stand
    // there and again on page 2, before the third row is added.
    for (int page = 0; page < paper.pageCount(); ++page) {
        const QStringList texts = paper.text(page).split(between);
        if (page > 0 && !texts.contains(grouped(sum)))
            return QString("page %1 doesn't begin with %2").arg(page + 1).arg(sum);
        // Takes rows only in their order and stops at the first that isn't on this page; that one
        // is looked for on the next.
        for (; row < amounts.size() && texts.contains(grouped(amounts[row])); ++row) {
            sum += amounts[row];
            // The first row is let off: if it stands alone on its page, its amount and the sum are
            // both 200,008.
            if (texts.count(grouped(amounts[row])) != 1 && row > 0) return grouped(amounts[row]) + " is there twice";
        }
        if (!texts.contains(grouped(sum))) return QString("page %1 doesn't end with %2").arg(page + 1).arg(sum);
        const Page drawn = paper.pages->page(page);
        // Only leaving the paper counts here; texts that cover each other are let pass, as she
        // moves them about at will.
        for (const Mark& mark : drawn.marks)
            if (mark.kind == Mark::Text && !isOnPaper(drawn, mark.place)) return mark.text + " leaves the paper";
    }
    return row == amounts.size() ? QString() : grouped(amounts[row]) + " is missing";
}

TEST(PapersLook, AnInvoiceKeepsItsRowsAndSumsHoweverItIsDrawn) {
    inEachLanguage([](Bookkeeper& she, int language, int rounds, unsigned seed) {
        Dice dice(seed);
        // Up to 60 rows, so that an invoice may need more than one page.
        const QList<int> amounts = sells(she, dice.between(2, 60));
        QStringList done;
        // The text is put in the log first, and the logged one is then pressed.
        const auto does = [&](const QString& keys) { she.presses(done.emplace_back(keys)); };
        std::optional<PrintCapture> capture;
        she.looks([&] { capture.emplace(); });
        she.opens(wordsOf(language).designer).enters({"FormChap1"});
        // Nothing is put back between rounds, so each print shows all changes so far.
        for (int round = 0; round < rounds && !testing::Test::HasFailure(); ++round) {
            for (int times = dice.between(1, 8); times > 0; --times) {
                does(dice.oneOf<QString>({"PgDown", "PgUp", "PgDown PgDown", "Down", "Right"}));
                for (int steps = dice.below(6); steps > 0; --steps) does(dice.oneOf<QString>({"Left", "Right"}));
                // Way and held key are chosen once for all steps, so that they add up to a real
                // move instead of cancelling each other.
                const QString way = dice.oneOf<QString>({"Left", "Right", "Up", "Down"}),
                              held = dice.oneOf<QString>({"Ctrl+", "Shift+", "Alt+"});
                for (int steps = dice.below(9); steps > 0; --steps) does(held + way);
                // Ctrl+Z has to bring back all that Ctrl+D changed, since the next print is held
                // to the same rows and sums.
                if (dice.percent(20)) does("Ctrl+D Ctrl+Z");
            }
            if (dice.percent(40)) {
                does("Ctrl+G");
                she.isIn(wordsOf(language).paper);
                for (int steps = dice.below(4); steps > 0; --steps) does(dice.oneOf<QString>({"Up", "Down"}));
                does("Enter");
                // Waits for the designer again, or the next keys could go to the window for the
                // paper.
                she.isIn(wordsOf(language).designer);
            }
            // Prints what is drawn but not yet saved; saving comes only after the last round. One
            // capture serves all rounds, so the newest print is asked for.
            she.presses("Ctrl+P").looks([&] {
                EXPECT_EQ(faultOf(capture->last(), amounts).toStdString(), "")
                    << qPrintable(done.join(u' ') + u'\n' + capture->last().text());
            });
        }
        she.presses("Ctrl+S Esc").looks([&] { capture.reset(); });
    });
}

}  // namespace
