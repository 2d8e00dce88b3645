#include "toolkit/table/TitledList.h"

#include "session/Texts.h"
#include "toolkit/table/GridTable.h"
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

QString sample(const std::vector<QStringList>& rows, int across) {  // an example; 0 tells nothing
    const auto tells = [across](const QStringList& texts) {
        return std::ranges::any_of(latinDigits(texts.value(across)),
                                   [](QChar digit) { return digit > u'0' && digit <= u'9'; });
    };
    const auto found = std::ranges::find_if(rows, tells);
    return found == rows.end() ? QString() : found->value(across).simplified();
}

class TitleReader {
public:
    TitleReader(GridTable& table, const std::vector<QStringList>& rows, int firstCol, Targets targets);
    TitledList list() const { return {rows(), places(), question(), m_columns, m_people}; }

private:
    struct Given {  // a column of the list
        int across;
        QString shownTitle, title;
        unsigned says;
        bool areCodes, areFigures, areAmounts, areDays, countsRows;
        int col = 0;
    };
    struct Target {  // a column of the window
        int col, index;
        QString shownTitle, fieldName, title;
        unsigned says = 0;
        bool isKnown = false, isNeeded = false, isTyped = false, isNumber = false, isDate = false,
             isOfSomeShops = false, beginsRow = false, isHidden = false;
        bool isTaken = false;

        bool takesFigures() const { return isTyped && (isNumber || isDate); }
    };

    std::vector<QStringList> rows() const;
    std::vector<int> places() const;
    QString question() const;

    void readTargets(GridTable& table);
    void addHiddenTargets(GridTable& table);
    void readGiven();
    bool isOfThisWindow();
    void leaveRepeated();
    void placeCodes();
    void placeNamed();
    void placeRelated();
    void findRivals();
    void placeUnknownTexts(int firstCol);
    void proposeFigures();
    void notePeople();
    void arrange();

    template <class Fits>
    void placeEach(const Fits& fits);
    static void place(Given& given, Target& target);
    bool isLeftOut(const Given& given) const;
    bool isAsked(const Given& given) const { return m_isOpen && given.col == 0; }  // named in the question already
    Target* free(int col);

    QStringList m_titles;
    std::vector<QStringList> m_rows;
    std::vector<Given> m_given;
    std::vector<Target> m_targets;
    std::vector<int> m_columns;
    QStringList m_people;
    bool m_isOpen = false;  // the titles don't tell which figure is which
};

TitleReader::TitleReader(GridTable& table, const std::vector<QStringList>& rows, int firstCol, Targets targets)
    : m_titles(rows.front()), m_rows(rows) {
    std::erase(m_rows, m_titles);  // titles may be repeated on each page
    readTargets(table);
    if (targets == Targets::All) addHiddenTargets(table);
    readGiven();
    if (!isOfThisWindow()) {
        leaveRepeated();
        placeCodes();
        placeNamed();
        placeRelated();
        findRivals();
        placeUnknownTexts(firstCol);
        proposeFigures();
    }
    notePeople();
    arrange();
}

void TitleReader::readTargets(GridTable& table) {
    for (int col = 1; col < table.VisibleColumn(); ++col) {
        const TZyColumn& column = *table.ColumnByCol(col);
        m_targets.push_back({.col = col,
                             .index = column.index(),
                             .shownTitle = column.Title.simplified(),
                             .fieldName = column.FieldName,
                             .title = bareTitle(column.Title),
                             .says = takenBy(column),
                             .isKnown = isKnownText(&column),
                             .isNeeded = !column.IsNull,
                             .isTyped = !column.ReadOnly,
                             .isNumber = column.isNumber() && !column.isCombo(),
                             .isDate = column.isDate(),
                             .isOfSomeShops = isOfSomeShops(column),
                             .beginsRow = col == 1 && !isFigureColumn(column) && !holdsNames(column)});
    }
}

// Columns that aren't on the screen say nothing but their titles.
void TitleReader::addHiddenTargets(GridTable& table) {
    for (int index = 1; index < table.columnCount(); ++index)
        if (const TZyColumn& column = table.column(index); table.realCol(index) == 0)
            m_targets.push_back({.col = int(m_targets.size()) + 1,
                                 .index = index,
                                 .shownTitle = column.Title.simplified(),
                                 .fieldName = column.FieldName,
                                 .title = bareTitle(column.Title),
                                 .isHidden = true});
}

// Places the columns of a list that comes back to its window, with all of its titles as they are there.
bool TitleReader::isOfThisWindow() {
    for (Given& given : m_given) {
        const QString title = comparableText(given.shownTitle);
        const auto target = std::ranges::find_if(m_targets, [&](const Target& to) {
            return !to.isTaken && (comparableText(to.shownTitle) == title || sameName(to.fieldName, given.shownTitle));
        });
        if (!title.isEmpty() && target != m_targets.end()) place(given, *target);
    }
    const auto isPlaced = [](const Given& given) { return given.col != 0 || given.shownTitle.isEmpty(); };
    const bool lacksCodes =
                   !m_targets.empty() && m_targets[0].beginsRow && m_targets[0].isNeeded && !m_targets[0].isTaken,
               lacksNames = m_targets.size() > 1 && m_targets[1].isKnown && !m_targets[1].isTaken;
    if (!lacksCodes && !lacksNames && std::ranges::all_of(m_given, isPlaced)) return true;
    for (Given& given : m_given) given.col = 0;
    for (Target& target : m_targets) target.isTaken = false;
    return false;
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
        m_given.push_back(
            {.across = across,
             .shownTitle = m_titles.value(across).simplified(),
             .title = title,
             .says = says,
             .areCodes = columnHoldsOnly(lines, across, isCode),
             .areFigures = columnHoldsOnly(lines, across, isCount),
             .areAmounts = columnHoldsOnly(lines, across, isCount) && !columnHoldsOnly(lines, across, isNeverAmount),
             .areDays = columnHoldsOnly(lines, across, isNeverAmount) && columnHoldsOnly(lines, across, isDay),
             .countsRows = (says & SaysRowNumber) && countRows(lines, across)});
    }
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

void TitleReader::place(Given& given, Target& target) {
    given.col = target.col;
    target.isTaken = true;
}

TitleReader::Target* TitleReader::free(int col) {
    const auto found = std::ranges::find(m_targets, col, &Target::col);
    return found == m_targets.end() || found->isTaken ? nullptr : &*found;
}

// Finds the list's column of codes, with which the window's rows begin. "Item" may stand above codes or names, "No."
// above codes or 1, 2, 3, and an account number behind a name is the bank's.
void TitleReader::placeCodes() {
    if (m_targets.empty() || !m_targets[0].beginsRow) return;
    Target& codes = m_targets[0];
    const bool hasBarcodes =
        std::ranges::any_of(m_targets, [](const Target& target) { return target.says & SaysBarcode; });
    const auto name =
        std::ranges::find_if(m_given, [](const Given& given) { return (given.says & anyName) && !given.areCodes; });
    const bool hasNumbers = std::ranges::any_of(m_targets | std::views::drop(1),
                                                [](const Target& target) { return target.says & SaysRowNumber; });
    const auto rank = [&](const Given& given) {
        if ((given.says & SaysBankAccount) && name != m_given.end() && name->across < given.across) return 0;
        const bool isSame = !given.title.isEmpty() && given.title == codes.title;
        if (!isSame && (given.says & SaysRowNumber) && hasNumbers) return 0;
        if (given.countsRows || (!codes.isNeeded && !given.areCodes)) return 0;
        if (!isSame && !(given.says & SaysCode)) return (given.says & SaysBarcode) && !hasBarcodes ? 1 : 0;
        return 2 + 4 * given.areCodes + 2 * isSame + !(given.says & SaysRowNumber);
    };
    const auto best = std::ranges::max_element(m_given, {}, rank);
    if (best != m_given.end() && rank(*best) > 0) place(*best, codes);
}

template <class Fits>
void TitleReader::placeEach(const Fits& fits) {
    for (Given& given : m_given) {
        if (given.col != 0 || given.countsRows || given.title.isEmpty()) continue;
        const auto target = std::ranges::find_if(
            m_targets, [&](const Target& to) { return !to.isTaken && !to.beginsRow && fits(given, to); });
        if (target != m_targets.end()) place(given, *target);
    }
}

// Places columns whose titles say the same as the window's. "Description" in a list of goods is their name, though the
// window may call its notes so.
void TitleReader::placeNamed() {
    const auto isSame = [](const Given& given, const Target& target) {
        return target.isHidden ? areSameTitles(given.shownTitle, target.shownTitle) : given.title == target.title;
    };
    const auto saysSame = [](const Given& given, const Target& target) { return sayTheSame(given.says, target.says); };
    placeEach([&](const Given& given, const Target& target) { return target.isKnown && isSame(given, target); });
    placeEach([&](const Given& given, const Target& target) {
        return target.isKnown && !(given.says & SaysNote) && saysSame(given, target);
    });
    placeEach([&](const Given& given, const Target& target) { return target.isKnown && saysSame(given, target); });
    placeEach(isSame);
    placeEach(saysSame);
    placeEach([](const Given& given, const Target& target) {  // "Bank" for "Bank, branch"
        return !target.isNumber && !target.isHidden && target.title.startsWith(given.title + u' ');
    });
}

// Places columns with related titles. The user is asked if "Price" may be either of the window's two prices, or if a
// sale price would go into a cost.
void TitleReader::placeRelated() {
    for (Given& given : m_given) {
        if (given.col != 0 || given.countsRows) continue;
        std::vector<Target*> fitting;
        for (Target& target : m_targets)
            if (!target.isTaken && !target.beginsRow && areRelated(given.says, target.says)) fitting.push_back(&target);
        if (fitting.empty()) continue;
        std::ranges::stable_partition(fitting, &Target::takesFigures);
        const auto typed = std::ranges::count_if(fitting, &Target::takesFigures);
        m_isOpen = m_isOpen || typed > 1 || (typed > 0 && (given.says & SaysSalePrice));
        place(given, *fitting[0]);
    }
}

// Finds two prices of the list for one column of the window, neither with the window's title. The purchase price is
// proposed, and the user is asked.
void TitleReader::findRivals() {
    constexpr unsigned ofOneKind = SaysPurchasePrice | SaysSalePrice;
    for (Given& given : m_given) {
        if (given.col != 0 || !given.areAmounts) continue;
        for (const Target& target : m_targets) {
            if (!target.isTaken || !target.takesFigures() || !areRelated(given.says, target.says)) continue;
            Given& other = *std::ranges::find(m_given, target.col, &Given::col);
            if (other.title == target.title || (other.says & target.says & ofOneKind)) continue;
            m_isOpen = true;
            if (given.says & SaysPurchasePrice) std::swap(given.col, other.col);
            break;
        }
    }
}

void TitleReader::placeUnknownTexts(int firstCol) {
    // The list's first column goes where it goes in lists without titles
    const auto first = std::ranges::find(m_given, false, &Given::countsRows);
    if (Target* target = free(firstCol);
        target && !target->isNumber && first != m_given.end() && first->col == 0 && first->says == 0)
        place(*first, *target);
    if (m_targets.size() < 2) return;
    Target &codes = m_targets[0], &named = m_targets[1];
    // Texts behind codes are names
    const auto mayBeName = [&](const Given& given) {
        const bool isOfOthers = (named.says & anyName) && !(given.says & named.says & anyName);
        return given.col == 0 && !given.areFigures && (given.says == 0 || ((given.says & anyName) && !isOfOthers));
    };
    const auto text = std::ranges::find_if(m_given, mayBeName);
    if (!named.isTaken && (named.isKnown || (named.isNeeded && !named.takesFigures())) && text != m_given.end())
        place(*text, named);
    // Names may stand for missing codes
    const auto name = std::ranges::find(m_given, named.col, &Given::col);
    if (!codes.isTaken && codes.isNeeded && codes.isTyped && !codes.takesFigures() && named.isKnown &&
        name != m_given.end()) {
        named.isTaken = false;
        place(*name, codes);
    }
}

// Proposes columns for unknown figures as in lists without titles: required columns come first.
void TitleReader::proposeFigures() {
    const auto isPlaced = [](const Target& target) { return target.isTaken && target.takesFigures(); };
    const bool hasNamed = std::ranges::any_of(m_targets, isPlaced);
    const auto propose = [&](Given& given) {
        const auto isOpen = [&](const Target& target) {
            return !target.isTaken && target.isTyped && !target.isOfSomeShops && !areOpposed(given.says, target.says) &&
                   ((target.isNumber && given.areAmounts) || (target.isDate && given.areDays));
        };
        const auto isNeeded = [&](const Target& target) { return isOpen(target) && target.isNeeded; };
        auto target = std::ranges::find_if(m_targets, isNeeded);
        if (target == m_targets.end() && (given.says == 0 || !hasNamed))
            target = std::ranges::find_if(m_targets, isOpen);
        if (target == m_targets.end()) return;
        place(given, *target);
        m_isOpen = true;
    };
    for (Given& given : m_given)
        if (given.col == 0 && !given.countsRows) propose(given);
    // "Stock" may be the title of quantities that were counted or bought
    const auto lacksQuantity = [](const Target& target) {
        return !target.isTaken && target.isNeeded && (target.says & SaysQuantity);
    };
    const auto stock = std::ranges::find_if(m_given, [](const Given& given) { return given.says & SaysStock; });
    if (stock != m_given.end() &&
        (std::ranges::none_of(m_targets, isPlaced) || std::ranges::any_of(m_targets, lacksQuantity)))
        propose(*stock);
}

// True: a column of the list is left out without a word, since it holds texts that the window has no column for, or
// values that the window finds by the code. The user is told of other figures.
bool TitleReader::isLeftOut(const Given& given) const {
    return given.col == 0 && (given.countsRows || !given.areFigures || (given.says & knownToRows));
}

void TitleReader::notePeople() {
    for (const Given& given : m_given)
        if (given.col == 0 && (given.areCodes || !given.areFigures) && (given.says & SaysAccountName))
            for (const QStringList& texts : m_rows) m_people << texts.value(given.across).simplified();
    m_people.removeAll(QString());
    m_people.removeDuplicates();
}

void TitleReader::arrange() {
    for (const Given& given : m_given) m_columns.push_back(given.col == 0 ? 0 : m_targets[size_t(given.col) - 1].index);
    std::erase_if(m_given, [this](const Given& given) { return isLeftOut(given); });
    const auto isFilled = [](const Target& target) { return target.isTaken && target.takesFigures(); };
    const auto lacksPrice = [](const Target& target) {
        return !target.isTaken && target.takesFigures() && (target.says & SaysPrice);
    };
    // Columns that the window works out can't take the list's only figures. Nor can they take a total if the window's
    // price stays empty, since the total would come to something else.
    const bool isAll = std::ranges::none_of(m_targets, isFilled),
               isOfOther = std::ranges::any_of(m_targets, lacksPrice);
    for (Given& given : m_given) {
        const Target* target = given.col == 0 ? nullptr : &m_targets[size_t(given.col) - 1];
        if (!target || !target->isNumber || !(isAll || (isOfOther && (given.says & SaysTotal)))) continue;
        given.col = 0;
        if (given.title != target->title) m_columns[size_t(given.across)] = 0;
    }
    std::ranges::stable_sort(m_given, {}, [](const Given& given) { return given.col == 0 ? INT_MAX : given.col; });
}

std::vector<QStringList> TitleReader::rows() const {
    std::vector<QStringList> arranged;
    for (const QStringList& texts : m_rows) {
        QStringList line;
        for (const Given& given : m_given) line << (isAsked(given) ? QString() : texts.value(given.across));
        const auto holds = [&](qsizetype place) {
            const int col = m_given[size_t(place)].col;
            const bool isNumber = col == 0 || m_targets[size_t(col) - 1].isNumber;
            return isNumber ? CellHolds::Amount : CellHolds::Text;
        };
        if (!isLineOfSums(line, holds)) arranged.push_back(line);
    }
    return arranged;
}

std::vector<int> TitleReader::places() const {
    std::vector<int> cols;
    for (const Given& given : m_given) cols.push_back(given.col);
    return cols;
}

QString TitleReader::question() const {
    if (!m_isOpen) return {};
    QStringList lines{whichIsWhich.text()};
    for (const Given& given : m_given) {
        const Target* target = given.col == 0 ? nullptr : &m_targets[size_t(given.col) - 1];
        if (target && !target->takesFigures()) continue;
        const QString figure = sample(m_rows, given.across);
        lines << QStringLiteral("%1: %2").arg(target ? target->shownTitle : notTaken, given.shownTitle) +
                     (figure.isEmpty() ? QString() : QStringLiteral(" (%1)").arg(figure));
    }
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

TitledList arrangedByTitles(GridTable& table, const std::vector<QStringList>& rows, int firstCol, Targets targets) {
    return TitleReader(table, rows, firstCol, targets).list();
}
