/*
 * Turns a block of texts into a ListLines, whose columns can then be judged and corrected in
 * place. One way in searches the upper lines for titles, joins and parts columns, and leaves sums
 * and repeated titles out of the rows; the other judges the first line alone. Rows are places in
 * `all`, so a line that is no row stays there and the places remain true. Either way the block
 * needs at least one line. What works on a single column reads the rows, so these must be set
 * before.
 */
#include "toolkit/table/ListLines.h"

#include "toolkit/table/PastedFigures.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TitleWords.h"
#include "toolkit/values/TotalWord.h"

#include <QRegularExpression>

#include <algorithm>
#include <numeric>
#include <optional>
#include <ranges>

namespace {

qsizetype countFilled(const QStringList& texts) {
    return std::ranges::count_if(texts, [](const QString& text) { return !text.trimmed().isEmpty(); });
}

// Titles hold no figure, and stand above figures or are known words. Different years behind a known word are titles,
// too: "Customer | 2025 | 2026".
bool areTitles(const std::vector<QStringList>& lines, size_t at, const QStringList& known) {
    const QStringList& texts = lines[at];
    const auto isKnown = [&](const QString& text) {
        const QString title = bareTitle(text);
        return meaningsOf(title) != 0 || known.contains(title);
    };
    static const QRegularExpression year(QStringLiteral("\\A\\s*(13|14|19|20)\\d\\d\\s*\\z"));
    const auto figures = std::ranges::count_if(texts, isFigure);
    QStringList years = textsFrom(texts, latinDigits).filter(year);
    years.removeDuplicates();
    // "Customer | 2025 | 2026" has two figures and two different years, so it passes. With 2025
    // twice, or 500 in place of 2026, the counts differ and the line is taken for a row.
    if (figures > 0) return figures > 1 && years.size() == figures && isKnown(texts.front());
    if (countFilled(texts) < 2) return false;
    if (std::ranges::count_if(texts, isKnown) > 1) return true;
    const std::vector<QStringList> below(lines.begin() + qsizetype(at) + 1, lines.end());
    return std::ranges::any_of(std::views::iota(qsizetype(0), texts.size()), [&](qsizetype across) {
        return !texts[across].trimmed().isEmpty() && columnHoldsOnly(below, across, isFigure);
    });
}

// Line of the titles: below the name of the list, its day and its customer.
std::optional<size_t> titleLine(const std::vector<QStringList>& lines, const QStringList& known) {
    constexpr size_t headLines = 20;
    // The last line is left out, as titles need something below them; a block of one line has
    // none.
    const auto head = std::views::iota(size_t(0), std::min(lines.size() - 1, headLines));
    const auto found = std::ranges::find_if(head, [&](size_t at) { return areTitles(lines, at, known); });
    return found == head.end() ? std::nullopt : std::optional(*found);
}

// First and last names in two columns are one name.
void joinNames(std::vector<QStringList>& lines, size_t titles) {
    const auto says = [&](qsizetype across) { return meaningsOf(bareTitle(lines[titles].value(across))); };
    // From right to left, since takeAt() shortens the lines: the columns still to be looked at
    // keep their places.
    for (qsizetype across = lines[titles].size() - 1; across > 0; --across) {
        const bool isLast = says(across) & SaysLastName, wasLast = says(across - 1) & SaysLastName;
        if (isLast == wasLast || !(says(across) & says(across - 1) & SaysAccountName)) continue;
        // The title of the last name stays. It is kept aside here because the loop below joins the
        // line of the titles, too.
        const QString title = lines[titles][across - wasLast];
        for (QStringList& texts : lines) {
            const QString behind = texts.takeAt(across);
            // The last name goes behind, whichever column came first; trimmed() drops the space if
            // one of them is empty.
            texts[across - 1] =
                (wasLast ? behind + u' ' + texts[across - 1] : texts[across - 1] + u' ' + behind).trimmed();
        }
        lines[titles][across - 1] = title;
    }
}

bool isSide(const QString& text) {
    return (meaningsOf(bareTitle(text)) & (SaysDebit | SaysCredit)) != 0;
}

// Balances with "Dr" or "Cr" behind them become debits and credits.
void partSides(ListLines& list, size_t first) {
    const std::vector<QStringList> below(list.all.begin() + qsizetype(first), list.all.end());
    for (qsizetype across = 1; across < list.titles.size(); ++across) {
        if (!columnHoldsOnly(below, across, isSide) || !columnHoldsOnly(below, across - 1, isFigure)) continue;
        for (QStringList& texts : std::views::drop(list.all, first)) {
            QString &amount = texts[across - 1], &side = texts[across];
            // "500 | Cr" becomes an empty debit and a credit of 500; "500 | Dr" keeps its amount
            // and loses the word.
            side = meaningsOf(bareTitle(side)) & SaysCredit ? std::exchange(amount, QString()) : QString();
        }
        list.titles[across - 1] = QStringLiteral("Dr");
        list.titles[across] = QStringLiteral("Cr");
    }
}

// `first` may equal the number of lines, which gives no rows, but a larger one would wrap around.
std::vector<size_t> linesFrom(size_t first, const ListLines& list) {
    std::vector<size_t> lines(list.all.size() - first);
    std::iota(lines.begin(), lines.end(), first);
    return lines;
}

ListLines ofOneWidth(std::vector<QStringList> block) {
    const qsizetype width = std::ranges::max(block, {}, &QStringList::size).size();
    // Short lines get empty texts at their end, so any line can be asked for any column.
    for (QStringList& texts : block) texts.resize(width);
    return {.all = std::move(block)};
}

}  // namespace

bool isSum(const QStringList& texts) {
    return isLineOfSums(texts, [&](qsizetype place) {
        return isNeverAmount(texts[place]) ? CellHolds::Text : CellHolds::Amount;  // what has a day is a payment
    });
}

bool isBlank(const QStringList& texts) {
    return countFilled(texts) == 0;
}

// One word of printable ASCII with a digit in it, after other digits have become Latin ones: "A 7"
// and "Lamp" are none.
bool isWrittenCode(const QString& text) {
    static const QRegularExpression code(QStringLiteral("\\A[!-~]*[0-9][!-~]*\\z"));
    return code.match(latinDigits(text.trimmed())).hasMatch();
}

void markDecimals(ListLines& list, int across) {
    static const QRegularExpression decimals(QStringLiteral(R"(\A\s*(-?[\d,]*\.\d{3}|\D*)\s*\z)")),
        noThousands(QStringLiteral(R"(\A\s*-?[\d,]{4,}\.\d{3}\s*\z)"));
    static const QRegularExpression lastDecimals(QStringLiteral("\\.(\\d{3})\\z"));
    const auto has = [&](const QRegularExpression& form) {
        return [&, across](size_t line) { return latinDigits(list.all[line][across]).contains(form); };
    };
    // Every row must have three decimals or no digit at all, so a single "750" leaves the column
    // as it is. One row must also have four or more digits or commas before its point, which a
    // point between thousands can't have.
    if (!std::ranges::all_of(list.rows, has(decimals)) || std::ranges::none_of(list.rows, has(noThousands))) return;
    for (const size_t line : list.rows) {
        QString& text = list.all[line][across];
        text = latinDigits(text).trimmed();
        // There is one group, so "\\10" means that group and a zero: "12.345" becomes "12.3450",
        // and "500.000" becomes "500.0000" and then "500". A second pass changes nothing, as such
        // texts no longer fit `decimals`.
        text.replace(lastDecimals, QStringLiteral(".\\10")).remove(QStringLiteral(".0000"));  // four can't be thousands
    }
}

void dropSigns(ListLines& list, int across) {
    static const QRegularExpression signs(QStringLiteral("[-()\\x{2212}]"));
    const bool isSide = meaningsOf(bareTitle(list.titles.value(across))) & (SaysDebit | SaysCredit);
    const auto isAbove = [&](size_t line) { return amountIn(list.all[line][across]) > Amount(); };
    // One amount above zero keeps all signs: beside "20", "-900" is meant as it stands.
    const bool areBelow = isSide && std::ranges::none_of(list.rows, isAbove);
    for (const size_t line : areBelow ? list.rows : std::vector<size_t>()) list.all[line][across].remove(signs);
}

bool countsLines(const ListLines& list, int across) {
    int count = 0;
    return list.rows.size() > 1 && std::ranges::all_of(list.rows, [&](size_t line) {
               const QString number = latinDigits(list.all[line][across]).trimmed();
               // The count rises at filled cells only, so 1, empty, 2 still counts, while 1, 2, 4
               // doesn't. Words give 0, which is no number of a line. A column without any text
               // passes, too.
               return number.isEmpty() || number.toInt() == ++count;
           });
}

ListLines linesInOrder(std::vector<QStringList> block) {
    ListLines list = ofOneWidth(std::move(block));
    const bool hasTitles = std::ranges::none_of(list.all.front(), isFigure);
    if (hasTitles) list.titles = list.all.front();
    // `hasTitles` serves as the first place: 1 below titles, else 0.
    list.rows = linesFrom(hasTitles, list);
    return list;
}

ListLines readLines(std::vector<QStringList> block, const QStringList& ownTitles) {
    ListLines list = ofOneWidth(std::move(block));
    const QStringList known = textsFrom(ownTitles, bareTitle);
    size_t first = 0;
    QStringList repeated;  // titles stand on top of each page
    if (const std::optional<size_t> titles = titleLine(list.all, known)) {
        joinNames(list.all, *titles);
        list.head = textsFrom(std::views::take(list.all, *titles), std::identity());
        // `repeated` keeps the line as it stands in `all`, because the titles may still be changed
        // by a second line or by partSides().
        list.titles = repeated = list.all[*titles];
        first = *titles + 1;
        const bool haveTwoLines = first + 1 < list.all.size() && areTitles(list.all, first, known);
        for (qsizetype across = 0; haveTwoLines && across < list.titles.size(); ++across) {
            const QString &above = list.titles[across], &below = list.all[first][across],
                          both = (above + u' ' + below).simplified();
            // Words that mean something together become one title, as does an upper one with
            // nothing below; otherwise the lower text goes in brackets behind the upper.
            const bool isOne = below.isEmpty() || meaningsOf(bareTitle(both)) != 0;
            list.titles[across] = isOne ? both : QStringLiteral("%1 (%2)").arg(above, below);
        }
        first += haveTwoLines;
        // Comes after the titles are joined, since it replaces those of the columns it parts.
        partSides(list, first);
    }
    list.rows = linesFrom(first, list);
    std::erase_if(list.rows, [&](size_t line) { return list.all[line] == repeated || isSum(list.all[line]); });
    return list;
}
