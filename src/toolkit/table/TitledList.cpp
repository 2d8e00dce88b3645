#include "toolkit/table/TitledList.h"

#include "session/Texts.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/ListLines.h"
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
        u"با «خیر» چیزی چسبانده نمی‌شود؛ آنگاه تنها ستون‌های لازم را، با عنوان‌های این پنجره، بچسبانید.",
        u"After No nothing is pasted: then paste only the columns that you need, below the titles of this window.",
        u"عند اختيار «لا» لا يلصق شيء، فألصق حينئذ الأعمدة اللازمة وحدها، تحت عناوين هذه النافذة."},
    notTaken{u"کنار گذاشته می‌شود", u"Left out", u"لا يؤخذ"};

constexpr unsigned anyName = SaysItemName | SaysAccountName;
constexpr unsigned knownToRows =  // found by the code, or worked out by the window
    anyName | SaysCode | SaysRowNumber | SaysBarcode | SaysUnit | SaysTotal;

bool isDay(const QString& text) {
    return writtenDate(text).has_value();
}

bool holdsNames(const TZyColumn& column) {
    const unsigned says = meaningsOf(bareTitle(column.Title));
    return (says & anyName) && !column.FieldName.endsWith(u"Code");
}

bool areSameTitles(const QString& one, const QString& other) {  // with all their marks
    return comparableText(one) == comparableText(other);
}

class TitleReader {
public:
    TitleReader(GridTable& table, const std::vector<QStringList>& rows, int firstCol, Targets targets,
                const CodesInBooks& inBooks);
    TitledList list() const {
        return {rows(), places(), question(), m_columns, m_people, m_isOpen ? QStringList() : leftOut()};
    }

private:
    enum class Holds { Words, Amounts, Days };
    struct Given {  // a column of the list
        int across;
        QString shownTitle, title;
        unsigned says;
        bool areCodes = false, areFigures = false;  // figures: also days, and "5 pcs" in one cell
        Holds holds = Holds::Words;
        int col = 0;
        bool isInBooks = false;
    };
    struct Target {  // a column of the window
        int col, index;
        QString shownTitle, title;
        unsigned says = 0;
        Holds holds = Holds::Words;
        bool isKnown = false, isNeeded = false, isTyped = false, isOfSomeShops = false, beginsRow = false,
             isHidden = false;
        bool isTaken = false, isDoubtful = false;  // doubtful: by a title that is only related to its own

        bool takesFigures() const { return isTyped && holds != Holds::Words; }
        bool hasFigures() const { return isTaken && takesFigures(); }
    };
    enum class Titles { Same, OfOneMeaning, Related };

    std::vector<QStringList> rows() const;
    std::vector<int> places() const;
    QString question() const;
    QStringList leftOut() const;

    void readTargets(GridTable& table);
    void addHiddenTargets(GridTable& table);
    void readGiven();
    void leaveRepeated();
    void findInBooks(const TZyColumn* column);
    void placeKeys(int firstCol);
    void placeAlike(Titles titles);
    void placeRelated(Given& given);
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
    readTargets(table);
    if (targets == Targets::All) addHiddenTargets(table);
    readGiven();
    leaveRepeated();
    findInBooks(table.ColumnByCol(1));
    placeKeys(firstCol);
    for (const Titles titles : {Titles::Same, Titles::OfOneMeaning, Titles::Related}) placeAlike(titles);
    proposeFigures();
    notePeople();
    arrange();
}

void TitleReader::readTargets(GridTable& table) {
    for (int col = 1; col < table.VisibleColumn(); ++col) {
        const TZyColumn& column = *table.ColumnByCol(col);
        const bool isNumber = column.isNumber() && !column.isCombo();
        m_targets.push_back({.col = col,
                             .index = column.index(),
                             .shownTitle = column.Title.simplified(),
                             .title = bareTitle(column.Title),
                             .says = meaningsOf(bareTitle(column.Title)) | meaningsOf(bareTitle(column.Tag)),
                             .holds = isNumber          ? Holds::Amounts
                                      : column.isDate() ? Holds::Days
                                                        : Holds::Words,
                             .isKnown = isKnownText(&column),
                             .isNeeded = !column.IsNull,
                             .isTyped = !column.ReadOnly,
                             .isOfSomeShops = isOfSomeShops(column),
                             .beginsRow = col == 1 && column.ColumnType == EtText && !holdsNames(column)});
    }
}

// Columns that aren't on the screen say nothing but their titles.
void TitleReader::addHiddenTargets(GridTable& table) {
    for (int index = 1; index < table.columnCount(); ++index)
        if (const TZyColumn& column = table.column(index); table.realCol(index) == 0)
            m_targets.push_back({.col = int(m_targets.size()) + 1,
                                 .index = index,
                                 .shownTitle = column.Title.simplified(),
                                 .title = bareTitle(column.Title),
                                 .isHidden = true});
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
        if ((says & SaysRowNumber) && countRows(lines, across)) {  // says nothing of its line
            m_given.push_back({.across = across, .shownTitle = {}, .title = {}, .says = SaysOther});
            continue;
        }
        const bool areFigures = columnHoldsOnly(lines, across, isCount),
                   areAmounts = areFigures && !columnHoldsOnly(lines, across, isNeverAmount);
        m_given.push_back({.across = across,
                           .shownTitle = m_titles.value(across).simplified(),
                           .title = title,
                           .says = says,
                           .areCodes = columnHoldsOnly(lines, across, isWrittenCode),
                           .areFigures = areFigures,
                           .holds = areAmounts                              ? Holds::Amounts
                                    : columnHoldsOnly(lines, across, isDay) ? Holds::Days
                                                                            : Holds::Words});
    }
    // "Description" is a note only where another column has the names, and of two prices the one that was paid counts.
    std::ranges::stable_sort(m_given, {}, [](const Given& given) { return given.says & (SaysNote | SaysSalePrice); });
}

// Takes only the last of several columns with one title: a trial balance has the turnover's debits and credits in front
// of those of the balance. Where amounts are typed they are alike, too: what is due stands behind the fee and the bus.
void TitleReader::leaveRepeated() {
    unsigned typedAmounts = 0;
    for (Target& target : m_targets) {
        if (!target.takesFigures()) continue;
        if (target.says & SaysTotal) target.says |= SaysPaid;
        typedAmounts |= target.says & (SaysTotal | SaysPaid);
    }
    const auto nameOf = [&](const Given& given) {
        return given.says & typedAmounts ? QStringLiteral("amount") : given.title;
    };
    QHash<QString, int> last;  // place of each title
    for (const Given& given : m_given) last[nameOf(given)] = std::max(last.value(nameOf(given)), given.across);
    last.remove(QString());
    const auto isAgainBehind = [&](const Given& given) {
        return last.value(nameOf(given), given.across) != given.across;
    };
    m_isOpen = std::ranges::any_of(
        m_given, [&](const Given& given) { return given.holds == Holds::Amounts && isAgainBehind(given); });
    for (Given& given : m_given) {
        if (!m_isOpen || !isAgainBehind(given)) continue;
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
        const bool mayBeKeys = (given.says & ~keys) == 0;
        for (const QStringList& line : m_rows | std::views::take(tellingRows * mayBeKeys))
            texts << line.value(given.across).trimmed();
        texts.removeAll(QString());
        return texts;
    };
    QStringList all;
    for (const Given& given : m_given) all << textsOf(given);
    const QHash<QString, QString> known = m_inBooks(column, all).codes;
    for (Given& given : m_given) given.isInBooks = areInBooks(textsOf(given), known);
}

// An amount that the window works out takes all columns that say so: a line may have it before and behind a discount.
void TitleReader::place(Given& given, Target& target) {
    given.col = target.col;
    target.isTaken = target.isTyped || target.isKnown;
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
    const unsigned meant = mayBeNames ? SaysCode | SaysBarcode | anyName : SaysCode;
    unsigned elsewhere = 0;  // "No." is the key, unless the window has a column of numbers besides
    for (const Target& target : m_targets | std::views::drop(1)) elsewhere |= target.says & SaysRowNumber;
    const auto rank = [&](const Given& given) {
        if ((given.says & elsewhere) || !(mayBeNames || given.areCodes)) return 0;
        const bool isSame = given.title == keys.title, saysCode = isSame || (given.says & SaysCode),
                   isFirst = given.says == 0 && given.across == 0 && firstCol == 1;
        return 16 * given.isInBooks + 8 * (saysCode && given.areCodes) + 4 * isSame + 2 * saysCode +
               (isFirst || (given.says & meant));
    };
    const auto best = std::ranges::max_element(m_given, {}, rank);
    if (rank(*best) > 0) place(*best, keys);
}

bool TitleReader::areAlike(const Given& given, const Target& target, Titles titles) {
    if (target.isHidden) return titles == Titles::Same && areSameTitles(given.shownTitle, target.shownTitle);
    const bool isOwnName = (target.says & SaysNote) && (given.says & anyName);  // the window's notes, the list's goods
    if (titles == Titles::Same) return given.title == target.title && !isOwnName;
    return sayTheSame(given.says, target.says) ||
           (target.holds != Holds::Amounts &&
            target.title.startsWith(given.title + u' '));  // "Bank" for "Bank, branch"
}

void TitleReader::placeAlike(Titles titles) {
    for (Given& given : m_given) {
        if (given.col != 0 || given.title.isEmpty()) continue;
        if (titles == Titles::Related) {
            placeRelated(given);
            continue;
        }
        const auto target = std::ranges::find_if(
            m_targets, [&](const Target& to) { return !to.isTaken && !to.beginsRow && areAlike(given, to, titles); });
        if (target != m_targets.end()) place(given, *target);
    }
}

// Places a column with a related title. The user is asked if "Price" may be either of the window's two prices, if a
// sale price would go into a cost, and if the list has two prices for one column. Texts under an unknown title may be
// names.
void TitleReader::placeRelated(Given& given) {
    const bool isUnknownText = given.says == 0 && !given.areFigures;
    const unsigned says = isUnknownText ? anyName : given.says;
    std::vector<Target*> fitting;
    for (Target& target : m_targets) {
        const bool isOptional = target.isTyped && !target.isNeeded;
        if (target.beginsRow || (isUnknownText && isOptional) || !areRelated(says, target.says)) continue;
        if (!target.isTaken) fitting.push_back(&target);
        m_isOpen |= target.isDoubtful && given.holds == Holds::Amounts;
    }
    if (fitting.empty()) return;
    std::ranges::stable_partition(fitting, &Target::takesFigures);
    const auto typed = std::ranges::count_if(fitting, &Target::takesFigures);
    m_isOpen |= typed + ((given.says & SaysSalePrice) != 0) > 1;
    fitting[0]->isDoubtful = fitting[0]->takesFigures();
    place(given, *fitting[0]);
}

// Proposes columns for unknown figures as in lists without titles: required columns come first. "Stock" may be the
// title of quantities that were counted or bought.
void TitleReader::proposeFigures() {
    const bool hasNamed = std::ranges::any_of(m_targets, &Target::hasFigures);
    for (Given& given : m_given) {
        const Target* own = targetOf(given);
        const bool isStock = own && !own->isTyped && (given.says & SaysStock);
        if (own && !isStock) continue;
        const auto rank = [&](const Target& target) {
            const bool isWanted = target.isNeeded || !hasNamed || given.says == 0,
                       fits =
                           target.takesFigures() && target.holds == given.holds && !areOpposed(given.says, target.says);
            return isWanted && fits && !target.isTaken && !target.isOfSomeShops ? 1 + target.isNeeded : 0;
        };
        const auto target = std::ranges::max_element(m_targets, {}, rank);
        if (target == m_targets.end() || rank(*target) == 0) continue;
        place(given, *target);
        m_isOpen = true;
    }
}

// Notes whom the lines name in columns that the window lacks, whatever their titles.
void TitleReader::notePeople() {
    findInBooks(nullptr);
    for (const Given& given : m_given)
        if (given.col == 0 && (given.isInBooks || (given.says & SaysAccountName)))
            for (const QStringList& texts : m_rows) m_people << texts.value(given.across).simplified();
    m_people.removeAll(QString());
    m_people.removeDuplicates();
}

// Columns that the window works out can't take the list's only figures.
void TitleReader::arrange() {
    const bool hasFigures = std::ranges::any_of(m_targets, &Target::hasFigures);
    m_columns.assign(m_given.size(), 0);
    for (Given& given : m_given) {
        const Target* target = targetOf(given);
        const bool isIdle = target && target->holds == Holds::Amounts && !hasFigures;
        if (target && !(isIdle && given.title != target->title)) m_columns[size_t(given.across)] = target->index;
        if (isIdle) given.col = 0;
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
            kinds.push_back(targetOf(given)->holds == Holds::Amounts ? CellHolds::Amount : CellHolds::Text);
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
        if (given.col == 0 && given.areFigures && !(given.says & knownToRows))
            names << QStringLiteral("%1: %2").arg(notTaken, sampleOf(given));
    return names;
}

QString TitleReader::question() const {
    if (!m_isOpen) return {};
    QStringList lines{whichIsWhich.text()};
    for (const Given& given : m_given)
        if (const Target* target = targetOf(given); target && target->takesFigures())
            lines << QStringLiteral("%1: %2").arg(target->shownTitle, sampleOf(given));
    return (lines << leftOut()).join(u'\n') + QStringLiteral("\n\n") + elseNothing.text();
}

}  // namespace

bool countRows(const std::vector<QStringList>& rows, qsizetype across) {
    int count = 0;
    return std::ranges::all_of(rows, [&](const QStringList& texts) {
        const QString number = latinDigits(texts.value(across)).trimmed();
        return number.isEmpty() || number.toInt() == ++count;
    });
}

bool areInBooks(const QStringList& texts, const QHash<QString, QString>& known) {
    const auto isKnown = [&](const QString& text) { return known.contains(bareName(text)); };
    return !texts.isEmpty() && 2 * std::ranges::count_if(texts, isKnown) >= texts.size();
}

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
        return meaningsOf(title) != 0 || countNamed(table, {text}) > 0;
    };
    const auto known = std::ranges::count_if(titles, isKnown);
    if (known > 1) return true;
    const TZyColumn* codes = table.ColumnByCol(firstCol);
    if (!codes || codes->IsNull || !isFilled(titles[0]) || std::ranges::any_of(titles, isWrittenCode)) return false;
    const auto isAboveFigures = [&](qsizetype across) { return columnHoldsOnly(below, across, isFigure); };
    return known > 0 || isWrittenCode(next->front()) ||
           std::ranges::any_of(std::views::iota(qsizetype(1), titles.size()), isAboveFigures);
}

qsizetype countNamed(GridTable& table, const QStringList& titles) {
    return std::ranges::count_if(titles, [&](const QString& text) {
        const QString title = bareTitle(text);
        return !title.isEmpty() && std::ranges::any_of(std::views::iota(1, table.columnCount()), [&](int index) {
            const TZyColumn& column = table.column(index);
            if (column.RealCol() == 0) return areSameTitles(column.Title, text);
            const QString own = bareTitle(column.Title);
            return (own + u' ').startsWith(title + u' ') || sameName(column.FieldName, text.trimmed()) ||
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
    const QStringList& titles = rows.front();
    const auto says = [&](qsizetype across) { return meaningsOf(bareTitle(titles[across])); };
    const auto all = std::views::iota(qsizetype(0), titles.size());
    const auto last = std::ranges::find_if(all, [&](qsizetype across) { return says(across) & SaysLastName; });
    if (last == all.end()) return;
    // First names stand beside the last ones: a supplier's own name may stand in front of both.
    const auto distance = [&](qsizetype across) {
        const bool isFirstName = (says(across) & (SaysAccountName | SaysLastName)) == SaysAccountName;
        return isFirstName ? std::abs(across - *last) : titles.size();
    };
    const qsizetype first = *std::ranges::min_element(all, {}, distance);
    if (distance(first) == titles.size()) return;
    for (QStringList& texts : rows | std::views::drop(1)) {
        texts.resize(std::max(texts.size(), titles.size()));
        texts[first] = (texts[first] + u' ' + std::exchange(texts[*last], {})).trimmed();
    }
    rows.front()[*last].clear();
}

TitledList arrangedByTitles(GridTable& table, std::vector<QStringList> rows, int firstCol, Targets targets,
                            const CodesInBooks& inBooks) {
    joinNames(rows);
    return TitleReader(table, rows, firstCol, targets, inBooks).list();
}
