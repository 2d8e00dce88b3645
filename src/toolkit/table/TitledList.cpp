#include "toolkit/table/TitledList.h"

#include "session/Texts.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedColumns.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TitleWords.h"
#include "toolkit/values/TotalWord.h"
#include "toolkit/values/WrittenNumber.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr Phrase whichIsWhich{
    u"عنوان‌های این فهرست روشن نمی‌گوید کدام رقم چیست. این‌طور گرفته شود؟",
    u"The titles of this list leave open which figure is which. Take them like this?",
    u"عناوين هذه القائمة لا توضح أي رقم هو أي. هل تؤخذ هكذا؟"},
    elseNothing{
        u"با «خیر» چیزی چسبانده نمی‌شود؛ آنگاه عنوان‌های این پنجره را بالای ستون‌های فهرست بنویسید.",
        u"After No nothing is pasted: then write the titles of this window above the columns of your list.",
        u"عند اختيار «لا» لا يلصق شيء، فاكتب حينئذ عناوين هذه النافذة فوق أعمدة قائمتك."},
    notTaken{u"کنار گذاشته می‌شود", u"Left out", u"لا يؤخذ"};

constexpr unsigned anyName = SaysItemName | SaysAccountName;
constexpr unsigned knownToRows =  // found by the code, or worked out by the window
    anyName | SaysCode | SaysRowNumber | SaysBarcode | SaysUnit | SaysTotal;

bool isDay(const QString& text) {
    return writtenDate(text).has_value();
}

bool holdsNames(const TZyColumn& column) {
    const unsigned says = meaningsOf(bareTitle(column.Title));
    return (says & anyName) && !(says & SaysCode) && !column.FieldName.endsWith(u"Code");
}

// What a column of the window takes. In Persian and Arabic the title of its notes may also stand above a list's items.
unsigned takenBy(const TZyColumn& column) {
    const unsigned says = meaningsOf(bareTitle(column.Title)) | meaningsOf(bareTitle(column.Tag));
    return (says & SaysNote) && !isKnownText(&column) ? says & ~anyName : says;
}

bool countRows(const std::vector<QStringList>& rows, int across) {  // true: the column counts the rows, 1, 2, 3 …
    int count = 0;
    const bool isCount = std::ranges::all_of(rows, [&](const QStringList& texts) {
        const QString number = latinDigits(texts.value(across)).trimmed();
        return number.isEmpty() || number.toInt() == ++count;
    });
    return isCount && count > 0;
}

bool areSameTitles(const QString& one, const QString& other) {  // with all their marks
    return comparableText(one) == comparableText(other);
}

class TitleReader {
public:
    TitleReader(GridTable& table, const std::vector<QStringList>& rows, int firstCol, Targets targets,
                const CodesInBooks& inBooks);
    TitledList list() const { return {rows(), places(), question(), m_columns, m_people, m_isOpen ? QStringList() : leftOut()}; }

private:
    struct Given {  // a column of the list
        int across;
        QString shownTitle, title;
        unsigned says;
        bool areCodes, areFigures, areAmounts, areDays, countsRows;
        int col = 0;
        bool isInBooks = false;
    };
    struct Target {  // a column of the window
        int col, index;
        QString shownTitle, title;
        unsigned says = 0;
        bool isKnown = false, isNeeded = false, isTyped = false, isNumber = false, isDate = false,
             isOfSomeShops = false, beginsRow = false, isHidden = false;
        bool isTaken = false, isDoubtful = false;  // doubtful: by a title that is only related to its own

        bool takesFigures() const { return isTyped && (isNumber || isDate); }
    };
    enum class Titles { Same, OfOneMeaning, Related };

    std::vector<QStringList> rows() const;
    std::vector<int> places() const;
    QString question() const;
    QStringList leftOut() const;

    void readTargets(GridTable& table, Targets targets);
    void readGiven();
    void leaveRepeated();
    void findInBooks(const TZyColumn* column);
    void placeKeys(int firstCol);
    void placeAlike(Titles titles);
    void placeRelated(Given& given);
    void placeNames();
    void proposeFigures();
    void notePeople();
    void arrange();

    static bool areAlike(const Given& given, const Target& target, Titles titles);
    static void place(Given& given, Target& target);
    const Target* targetOf(const Given& given) const;
    QString sampleOf(const Given& given) const;

    QStringList m_titles;
    std::vector<QStringList> m_rows;
    const CodesInBooks& m_inBooks;
    std::vector<Given> m_given;
    std::vector<Target> m_targets;
    std::vector<int> m_columns;
    QStringList m_people;
    bool m_isOpen = false;  // the titles don't tell which figure is which
};

TitleReader::TitleReader(GridTable& table, const std::vector<QStringList>& rows, int firstCol, Targets targets,
                         const CodesInBooks& inBooks)
    : m_titles(rows.front()), m_rows(rows), m_inBooks(inBooks) {
    std::erase(m_rows, m_titles);  // titles may be repeated on each page
    readTargets(table, targets);
    readGiven();
    leaveRepeated();
    findInBooks(table.ColumnByCol(1));
    placeKeys(firstCol);
    for (const Titles titles : {Titles::Same, Titles::OfOneMeaning, Titles::Related}) placeAlike(titles);
    placeNames();
    proposeFigures();
    notePeople();
    arrange();
}

// Columns that aren't on the screen say nothing but their titles.
void TitleReader::readTargets(GridTable& table, Targets targets) {
    const auto add = [&](int index, bool isHidden) {
        const TZyColumn& column = table.column(index);
        const int col = int(m_targets.size()) + 1;
        m_targets.push_back({.col = col,
                             .index = index,
                             .shownTitle = column.Title.simplified(),
                             .title = bareTitle(column.Title),
                             .says = isHidden ? 0 : takenBy(column),
                             .isKnown = isKnownText(&column),
                             .isNeeded = !column.IsNull,
                             .isTyped = !column.ReadOnly && !isHidden,
                             .isNumber = column.isNumber() && !column.isCombo(),
                             .isDate = column.isDate(),
                             .isOfSomeShops = isOfSomeShops(column),
                             .beginsRow = col == 1 && !isFigureColumn(column) && !holdsNames(column),
                             .isHidden = isHidden});
    };
    for (const int index : table.screenColumns() | std::views::drop(1)) add(index, false);
    for (int index = 1; targets == Targets::All && index < table.columnCount(); ++index)
        if (table.realCol(index) == 0) add(index, true);
}

void TitleReader::readGiven() {
    std::vector<QStringList> lines = m_rows;
    std::erase_if(lines, [](const QStringList& texts) { return std::ranges::any_of(texts, beginsWithTotal); });
    if (lines.empty()) lines = m_rows;
    qsizetype width = m_titles.size();
    for (const QStringList& texts : m_rows) width = std::max(width, texts.size());
    for (int across = 0; across < width; ++across) {
        const QString title = bareTitle(m_titles.value(across));
        const unsigned says = meaningsOf(title);
        const bool areFigures = columnHoldsOnly(lines, across, isCount),
                   areWords = columnHoldsOnly(lines, across, isNeverAmount);
        m_given.push_back({.across = across,
                           .shownTitle = m_titles.value(across).simplified(),
                           .title = title,
                           .says = says,
                           .areCodes = columnHoldsOnly(lines, across, isCode),
                           .areFigures = areFigures,
                           .areAmounts = areFigures && !areWords,
                           .areDays = areWords && columnHoldsOnly(lines, across, isDay),
                           .countsRows = (says & SaysRowNumber) && countRows(lines, across)});
    }
    // "Description" is a note only where another column has the names, and of two prices the one that was paid counts.
    std::ranges::stable_sort(m_given, {}, [](const Given& given) { return given.says & (SaysNote | SaysSalePrice); });
}

// Takes only the last of several columns with one title: a trial balance has the turnover's debits and credits in front
// of those of the balance.
void TitleReader::leaveRepeated() {
    const auto isAgainBehind = [this](const Given& given, bool amountsOnly) {
        return !given.title.isEmpty() && std::ranges::any_of(m_given, [&](const Given& other) {
            return other.across > given.across && other.title == given.title && (other.areAmounts || !amountsOnly);
        });
    };
    m_isOpen = std::ranges::any_of(m_given,
                                   [&](const Given& given) { return given.areAmounts && isAgainBehind(given, true); });
    if (!m_isOpen) return;
    for (Given& given : m_given) {
        if (!isAgainBehind(given, false)) continue;
        given.title.clear();
        given.says = SaysOther;
    }
}

// Finds the columns of which half of the texts or more are codes, barcodes or names of what this window's column takes;
// without a window's column, of accounts.
void TitleReader::findInBooks(const TZyColumn* column) {
    constexpr qsizetype tellingRows = 50;
    constexpr unsigned keys = anyName | SaysCode | SaysRowNumber | SaysBarcode | SaysBankAccount | SaysNote;
    const auto textsOf = [&](const Given& given) {
        QStringList texts;
        const bool mayBeKeys = given.col == 0 && !given.countsRows && !given.areDays && (given.says & ~keys) == 0;
        for (const QStringList& line : m_rows | std::views::take(mayBeKeys ? tellingRows : 0))
            texts << line.value(given.across).trimmed();
        texts.removeAll(QString());
        return texts;
    };
    QStringList all;
    for (const Given& given : m_given) all << textsOf(given);
    const QHash<QString, QString> known = m_inBooks && !all.isEmpty() ? m_inBooks(column, all) : QHash<QString, QString>();
    for (Given& given : m_given) {
        const QStringList texts = textsOf(given);
        const auto isKnown = [&](const QString& text) { return known.contains(bareName(text)); };
        given.isInBooks = !texts.isEmpty() && 2 * std::ranges::count_if(texts, isKnown) >= texts.size();
    }
}

void TitleReader::place(Given& given, Target& target) {
    given.col = target.col;
    target.isTaken = true;
}

const TitleReader::Target* TitleReader::targetOf(const Given& given) const {
    return given.col == 0 ? nullptr : &m_targets[size_t(given.col) - 1];
}

// Finds what a row stands for: the column whose texts are in the books, whatever its title. Of codes and names beside
// each other, and where neither is known yet, the titles tell.
void TitleReader::placeKeys(int firstCol) {
    if (m_targets.empty() || !m_targets[0].beginsRow) return;
    Target& keys = m_targets[0];
    const bool mayBeNames = keys.isNeeded && m_targets.size() > 1 && m_targets[1].isKnown;
    const auto rank = [&](const Given& given) {
        const bool isSame = !given.title.isEmpty() && given.title == keys.title,
                   isFirst = given.across == 0 && given.says == 0 && firstCol == 1;
        if (given.countsRows || !(keys.isNeeded || given.areCodes)) return 0;
        const int known = given.isInBooks ? 16 : 0;
        if (isSame || (given.says & SaysCode)) return known + 2 + 4 * given.areCodes + 2 * isSame;
        return known + (isFirst || (given.says & SaysBarcode) || (mayBeNames && (given.says & anyName)) ? 1 : 0);
    };
    const auto best = std::ranges::max_element(m_given, {}, rank);
    if (best != m_given.end() && rank(*best) > 0) place(*best, keys);
}

bool TitleReader::areAlike(const Given& given, const Target& target, Titles titles) {
    if (target.isHidden) return titles == Titles::Same && areSameTitles(given.shownTitle, target.shownTitle);
    const bool isOwnName = (target.says & SaysNote) && (given.says & anyName);  // the window's notes, the list's goods
    if (titles == Titles::Same) return given.title == target.title && !isOwnName;
    return sayTheSame(given.says, target.says) ||
           (!target.isNumber && target.title.startsWith(given.title + u' '));  // "Bank" for "Bank, branch"
}

void TitleReader::placeAlike(Titles titles) {
    for (Given& given : m_given) {
        if (given.col != 0 || given.countsRows || given.title.isEmpty()) continue;
        if (titles == Titles::Related) {
            placeRelated(given);
            continue;
        }
        const auto target = std::ranges::find_if(
            m_targets, [&](const Target& to) { return !to.isTaken && !to.beginsRow && areAlike(given, to, titles); });
        if (target != m_targets.end()) place(given, *target);
    }
}

// Places a column with a related title. The user is asked if "Price" may be either of the window's two prices, if a sale
// price would go into a cost, and if the list has two prices for one column.
void TitleReader::placeRelated(Given& given) {
    std::vector<Target*> fitting;
    for (Target& target : m_targets) {
        if (target.beginsRow || !areRelated(given.says, target.says)) continue;
        if (!target.isTaken) fitting.push_back(&target);
        m_isOpen = m_isOpen || (target.isDoubtful && given.areAmounts);
    }
    if (fitting.empty()) return;
    std::ranges::stable_partition(fitting, &Target::takesFigures);
    const auto typed = std::ranges::count_if(fitting, &Target::takesFigures);
    m_isOpen = m_isOpen || typed > 1 || (typed > 0 && (given.says & SaysSalePrice));
    fitting[0]->isDoubtful = fitting[0]->takesFigures();
    place(given, *fitting[0]);
}

// Places texts without a known title behind the codes, as names.
void TitleReader::placeNames() {
    if (m_targets.size() < 2 || m_targets[1].isTaken) return;
    Target& names = m_targets[1];
    const auto mayBeName = [&](const Given& given) {
        return given.col == 0 && !given.areFigures && !given.title.isEmpty() &&
               (given.says & ~(names.says & anyName)) == 0;
    };
    const auto text = std::ranges::find_if(m_given, mayBeName);
    if (text != m_given.end() && (names.isKnown || (names.isNeeded && !names.takesFigures()))) place(*text, names);
}

// Proposes columns for unknown figures as in lists without titles: required columns come first. "Stock" may be the title
// of quantities that were counted or bought.
void TitleReader::proposeFigures() {
    const auto isFilled = [](const Target& target) { return target.isTaken && target.takesFigures(); };
    const bool hasNamed = std::ranges::any_of(m_targets, isFilled);
    for (Given& given : m_given) {
        const Target* own = targetOf(given);
        if (given.countsRows || (own && (own->isTyped || !(given.says & SaysStock)))) continue;
        const auto isOpen = [&](const Target& target) {
            const bool isWanted = target.isNeeded || !hasNamed || given.says == 0;
            return isWanted && !target.isTaken && target.isTyped && !target.isOfSomeShops &&
                   !areOpposed(given.says, target.says) &&
                   ((target.isNumber && given.areAmounts) || (target.isDate && given.areDays));
        };
        auto target = std::ranges::find_if(m_targets, [&](const Target& to) { return to.isNeeded && isOpen(to); });
        if (target == m_targets.end()) target = std::ranges::find_if(m_targets, isOpen);
        if (target == m_targets.end()) continue;
        place(given, *target);
        m_isOpen = true;
    }
}

// Notes whom the lines name in columns that the window lacks, whatever their titles.
void TitleReader::notePeople() {
    findInBooks(nullptr);
    for (const Given& given : m_given)
        if (given.col == 0 && (given.isInBooks || (!given.areAmounts && (given.says & SaysAccountName))))
            for (const QStringList& texts : m_rows) m_people << texts.value(given.across).simplified();
    m_people.removeAll(QString());
    m_people.removeDuplicates();
}

// Columns that the window works out can't take the list's only figures.
void TitleReader::arrange() {
    const bool hasFigures =
        std::ranges::any_of(m_targets, [](const Target& target) { return target.isTaken && target.takesFigures(); });
    m_columns.assign(m_given.size(), 0);
    for (Given& given : m_given) {
        const Target* target = targetOf(given);
        if (target && target->isNumber && !hasFigures && given.title != target->title) given.col = 0;
        if (given.col != 0) m_columns[size_t(given.across)] = target->index;
        if (target && target->isNumber && !hasFigures) given.col = 0;
    }
    std::ranges::stable_sort(m_given, {}, &Given::col);
}

std::vector<QStringList> TitleReader::rows() const {
    std::vector<QStringList> arranged;
    for (const QStringList& texts : m_rows) {
        QStringList line;
        std::vector<CellHolds> kinds;
        for (const Given& given : m_given) {
            if (given.col == 0) continue;
            line << texts.value(given.across);
            kinds.push_back(targetOf(given)->isNumber ? CellHolds::Amount : CellHolds::Text);
        }
        if (!isLineOfSums(line, [&](qsizetype place) { return kinds[size_t(place)]; })) arranged.push_back(line);
    }
    return arranged;
}

std::vector<int> TitleReader::places() const {
    std::vector<int> cols;
    for (const Given& given : m_given)
        if (given.col != 0) cols.push_back(given.col);
    return cols;
}

QString TitleReader::sampleOf(const Given& given) const {  // "Discount (50)"; 0 tells nothing
    const auto tells = [&](const QStringList& texts) {
        return std::ranges::any_of(latinDigits(texts.value(given.across)),
                                   [](QChar digit) { return digit > u'0' && digit <= u'9'; });
    };
    const auto found = std::ranges::find_if(m_rows, tells);
    return found == m_rows.end()
               ? given.shownTitle
               : QStringLiteral("%1 (%2)").arg(given.shownTitle, found->value(given.across).simplified());
}

// Figures that the user must know of. Texts without a column, and what the window finds by the code, need no word.
QStringList TitleReader::leftOut() const {
    QStringList names;
    for (const Given& given : m_given)
        if (given.col == 0 && !given.countsRows && given.areFigures && !(given.says & knownToRows))
            names << sampleOf(given);
    return names;
}

QString TitleReader::question() const {
    if (!m_isOpen) return {};
    QStringList lines{whichIsWhich.text()};
    for (const Given& given : m_given)
        if (const Target* target = targetOf(given); target && target->takesFigures())
            lines << QStringLiteral("%1: %2").arg(target->shownTitle, sampleOf(given));
    for (const QString& figures : leftOut()) lines << QStringLiteral("%1: %2").arg(notTaken, figures);
    return lines.join(u'\n') + QStringLiteral("\n\n") + elseNothing.text();
}

}  // namespace

// Tells whether a list's first line has titles. Titles hold no figure, and stand above codes or figures, or are known
// words. If rows need no code, a single known word isn't enough, since it may be somebody's name.
bool haveTitles(GridTable& table, int firstCol, const std::vector<QStringList>& rows) {
    const QStringList& titles = rows.front();
    const std::vector<QStringList> below(rows.begin() + 1, rows.end());
    const auto next = std::ranges::find_if_not(below, isBlank);
    const auto isFilled = [](const QString& text) { return !text.trimmed().isEmpty(); };
    if (next == below.end() || std::ranges::count_if(titles, isFilled) < 2 || std::ranges::any_of(titles, isFigure))
        return false;
    const auto isKnown = [&](const QString& text) {
        const QString title = bareTitle(text);
        return isFilled(text) && (meaningsOf(title) != 0 || std::ranges::any_of(table.screenColumns(), [&](int index) {
                                      return index > 0 && bareTitle(table.column(index).Title) == title;
                                  }));
    };
    const auto known = std::ranges::count_if(titles, isKnown);
    if (known > 1) return true;
    const TZyColumn* codes = table.ColumnByCol(firstCol);
    if (!codes || codes->IsNull || !isFilled(titles[0]) || std::ranges::any_of(titles, isCode)) return false;
    const auto isAboveFigures = [&](qsizetype across) { return columnHoldsOnly(below, across, isFigure); };
    return known > 0 || isCode(next->front()) ||
           std::ranges::any_of(std::views::iota(qsizetype(1), titles.size()), isAboveFigures);
}

qsizetype countNamed(GridTable& table, const QStringList& titles) {
    return std::ranges::count_if(titles, [&](const QString& text) {
        const QString title = bareTitle(text);
        return !title.isEmpty() && std::ranges::any_of(std::views::iota(1, table.columnCount()), [&](int index) {
            const TZyColumn& column = table.column(index);
            if (column.RealCol() == 0 && areSameTitles(column.Title, text)) return true;
            const QString own = bareTitle(column.RealCol() == 0 ? QString() : column.Title);
            return own == title || own.startsWith(title + u' ') || sameName(column.FieldName, text.trimmed()) ||
                   areRelated(meaningsOf(title), meaningsOf(own));
        });
    });
}

qsizetype titleLine(GridTable& table, std::span<const QStringList> rows) {
    constexpr qsizetype headLines = 20;
    const auto isFilled = [](const QString& text) { return !text.trimmed().isEmpty(); };
    const auto first = std::ranges::find_if_not(rows, isBlank) - rows.begin();
    qsizetype line = first, most = 0;
    for (qsizetype at = first; at < std::min<qsizetype>(first + headLines, std::ssize(rows)); ++at) {
        const QStringList& texts = rows[size_t(at)];
        const qsizetype named = countNamed(table, texts);
        if (named <= most || named < std::min<qsizetype>(std::ranges::count_if(texts, isFilled), 2))
            continue;  // a text may be like one title by chance
        line = at;
        most = named;
    }
    return line;
}

void joinNames(std::span<QStringList> rows) {
    const auto placeOf = [&](auto isMeant) {
        return std::ranges::find_if(rows.front(), [&](const QString& title) { return isMeant(meaningsOf(bareTitle(title))); }) -
               rows.front().begin();
    };
    const qsizetype width = rows.front().size(), last = placeOf([](unsigned says) { return says & SaysLastName; }),
                    first = placeOf([](unsigned says) { return (says & SaysAccountName) && !(says & SaysLastName); });
    if (first == width || last == width) return;
    for (QStringList& texts : rows | std::views::drop(1))
        if (last < texts.size()) texts[first] = (texts[first] + u' ' + std::exchange(texts[last], {})).trimmed();
    rows.front()[last].clear();
}

TitledList arrangedByTitles(GridTable& table, std::vector<QStringList> rows, int firstCol, Targets targets,
                            const CodesInBooks& inBooks) {
    joinNames(rows);
    return TitleReader(table, rows, firstCol, targets, inBooks).list();
}
