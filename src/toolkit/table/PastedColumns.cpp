#include "toolkit/table/PastedColumns.h"

#include "session/Services.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/table/TitledList.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TitleWords.h"
#include "toolkit/values/TotalWord.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <ranges>

namespace {

bool takesFigures(const TZyColumn& column) {
    const bool isNeededCode = !column.IsNull && column.FieldName.endsWith(u"Code");
    return !isOfSomeShops(column) && (isFigureColumn(column) || isNeededCode);
}

// Column with which the pasted list begins if the window's rows are given: the cursor stands behind their codes or
// names, but the list has these, too.
int columnOfKnown(GridTable& table, const std::vector<QStringList>& rows) {
    for (int col = 1; col < table.currentCol() && isKnownText(table.ColumnByCol(col)); ++col) {
        QSet<QString> known;
        for (const int row : table.dataRows()) known << comparableText(table.cell(table.RealToColumn(col), row));
        known.remove(QString());
        if (std::ranges::any_of(rows, [&](const QStringList& texts) {
                return texts.size() > 1 && known.contains(comparableText(latinDigits(texts[0])));
            }))
            return col;
    }
    return 0;
}

// True: the list begins with names of new records. They go past the column of codes, which are given by the save.
bool areNewNames(GridTable& table, int col, const std::vector<QStringList>& rows) {
    const TZyColumn *codes = table.ColumnByCol(col), *names = table.ColumnByCol(col + 1);
    const bool needsNoCode = codes && names && codes->IsNull && !names->IsNull;
    const auto isName = [](const QStringList& row) { return !row.front().trimmed().isEmpty() && !isCode(row.front()); };
    const auto first = rows.begin() + (rows.size() > 1);  // the first row may be titles
    return needsNoCode && std::any_of(first, rows.end(), isName);
}

int columnOfFirstText(GridTable& table, const std::vector<QStringList>& rows) {
    if (const int known = columnOfKnown(table, rows)) return known;
    const int col = table.currentCol();
    return areNewNames(table, col, rows) ? col + 1 : col;
}

// Joins titles that stand in two lines, such as "Price" and below it "(EUR)": the second one has words above figures.
void joinTitles(std::vector<QStringList>& rows) {
    QStringList &titles = rows[0], &below = rows[1];
    const std::vector<QStringList> lines(rows.begin() + 2, rows.end());
    const auto isAboveFigures = [&](qsizetype across) {
        return !isNoAmount(below[across]) && columnHoldsOnly(lines, across, isFigure);
    };
    const auto columns = std::views::iota(qsizetype(0), std::min(titles.size(), below.size()));
    if (std::ranges::any_of(below, isFigure) || std::ranges::none_of(columns, isAboveFigures)) return;
    for (const qsizetype across : columns) {
        const QString both = (titles[across] + u' ' + below[across]).trimmed();
        const bool isOneTitle = meaningsOf(bareTitle(both)) != 0;
        titles[across] = isOneTitle ? both : QStringLiteral("%1 (%2)").arg(titles[across], below[across]);
    }
    rows.erase(rows.begin() + 1);
}

// Drops what stands above a list's titles: its name, date and customer, titles of groups, blank lines. Lines with codes
// are none of it, since titles may stand for the first time on the second page.
std::vector<QStringList>& beginWithTitles(GridTable& table, std::vector<QStringList>& rows) {
    const auto isName = [](const QStringList& texts) {
        return std::ranges::count_if(texts, [](const QString& text) { return !text.trimmed().isEmpty(); }) < 2;
    };
    const auto hasCode = [](const QStringList& texts) { return isCode(texts.front()); };
    const auto first = std::ranges::find_if_not(rows, isName), named = rows.begin() + titleLine(table, rows);
    for (const auto titles : {named, first}) {
        if (titles == rows.end() || std::any_of(rows.begin(), titles, hasCode)) continue;
        std::vector<QStringList> below(titles, rows.end());
        if (!haveTitles(table, columnOfFirstText(table, below), below)) continue;
        rows = std::move(below);
        joinTitles(rows);
        break;
    }
    return rows;
}

}  // namespace

bool isKnownText(const TZyColumn* column) {
    return column && column->ReadOnly && !column->isNumber() && !column->isDate();
}

bool isCode(const QString& text) {
    static const QRegularExpression code(QStringLiteral("\\A[!-~]*[0-9][!-~]*\\z"));
    return code.match(latinDigits(text.trimmed())).hasMatch();
}

bool isBlank(const QStringList& texts) {
    return std::ranges::all_of(texts, [](const QString& text) { return text.trimmed().isEmpty(); });
}

PastedColumns::PastedColumns(GridTable& table, std::vector<QStringList>& rows, const QStringList& fields,
                             const CodesInBooks& inBooks)
    : m_table(table),
      m_rows(beginWithTitles(table, rows)),
      m_first(columnOfFirstText(table, rows)),
      m_last(m_first),
      m_places{m_first} {
    const bool wasCopiedHere = !fields.join(QString()).isEmpty();
    if (takeFields(fields) || wasCopiedHere) return;
    if (!haveTitles(table, m_first, rows)) {
        dropSums();
        beginInBooks(inBooks);
        return;
    }
    m_titles = rows.front();
    m_titled = arrangedByTitles(table, rows, m_first, Targets::OnScreen, inBooks);
    m_rows = m_titled.rows;
    m_places = m_titled.places;
    if (!m_places.empty()) m_first = m_places[0];
}

// Sums stand below other lines, and have no code.
void PastedColumns::dropSums() {
    const auto isSum = [](const QStringList& texts) {
        return isLineOfSums(texts, [&](qsizetype across) {
            return across > 0 && isFigure(texts[across]) ? CellHolds::Amount : CellHolds::Text;
        });
    };
    m_rows.erase(std::remove_if(m_rows.begin() + 1, m_rows.end(), isSum), m_rows.end());
}

// Drops row numbers, and what stands between them and a list's codes or names, such as a class. Without titles only the
// books tell what the list is about.
void PastedColumns::beginInBooks(const CodesInBooks& inBooks) {
    if (!countRows(m_rows, 0)) return;
    QStringList all;
    for (const QStringList& texts : m_rows) all << texts;
    QHash<QString, QString> known = inBooks(m_table.ColumnByCol(m_first), all);
    for (int col = 1; isKnownText(m_table.ColumnByCol(col)); ++col)
        for (const int row : m_table.dataRows()) known[bareName(m_table.cell(m_table.RealToColumn(col), row))];
    const auto says = [&](qsizetype across) {
        QStringList column;
        for (const QStringList& texts : m_rows) column << texts.value(across).trimmed();
        column.removeAll(QString());
        return !countRows(m_rows, across) && areInBooks(column, known);
    };
    const auto columns = std::views::iota(qsizetype(0), m_rows.front().size());
    const auto first = std::ranges::find_if(columns, says);
    if (first == columns.end()) return;
    for (QStringList& texts : m_rows) texts.remove(0, std::min(*first, texts.size()));
    m_first = m_last = columnOfFirstText(m_table, m_rows);
    m_places = {m_first};
}

bool PastedColumns::takeFields(const QStringList& fields) {
    std::vector<int> places;
    for (const QString& field : fields) {
        const int col = m_first + int(places.size());
        const TZyColumn* column = m_table.ColumnByCol(col);
        if (!column || column->FieldName != field) return false;
        places.push_back(col);
    }
    m_places = places;
    return true;
}

bool PastedColumns::areAgreed() const {
    return m_titled.question.isEmpty() || confirm(m_titled.question);
}

int PastedColumns::likelyPlace(int across) const {
    return across < int(m_places.size()) ? m_places[size_t(across)] : m_first + across;
}

std::optional<int> PastedColumns::place(int across, const QString& text, const Shown& shown) {
    if (across == int(m_places.size())) {
        const std::optional<int> col = find(across, text, shown);
        if (!col) return col;
        m_places.push_back(*col);
        m_last = std::max(m_last, *col);
    }
    return m_places[size_t(across)];
}

std::optional<int> PastedColumns::find(int across, const QString& text, const Shown& shown) {
    const auto isKnown = [this](int col) { return isKnownText(m_table.ColumnByCol(col)); };
    int col = m_last + 1;
    for (const bool areCounts = columnHoldsOnly(m_rows, across, isCount); isKnown(col); ++col) {
        if (!areCounts) return col;
        const std::optional<QString> own = text.isEmpty() ? QString() : shown(col);
        if (!own) return {};
        if (!own->isEmpty() && !areOtherNames(*own, text)) return col;  // an item may be called "6204"
    }
    const TZyColumn* column = m_table.ColumnByCol(col);
    const auto takesNumbers = [&] { return column && column->isNumber() && !column->isCombo(); };
    const bool areFigures =
        columnHoldsOnly(m_rows, across, isFigure) || (takesNumbers() && columnHoldsOnly(m_rows, across, isCount));
    if (areFigures && std::ranges::any_of(std::views::iota(firstColumn(), col), isKnown)) {
        col = columnOfFigures(across, col);
        column = m_table.ColumnByCol(col);
    }
    if (takesNumbers() && columnHoldsOnly(m_rows, across, isNeverAmount)) return 0;
    m_hasFigures |= areFigures;
    return col;
}

// Column of the window for a list's figures. Figures behind a quantity or an amount don't go into a note or a
// currency's price. A list with more figures than the window's typed columns also has figures that the window works
// out, as the sheet of a count has the stock in the books.
int PastedColumns::columnOfFigures(int across, int from) const {
    size_t figures = 0;
    while (columnHoldsOnly(m_rows, across + qsizetype(figures), isFigure)) ++figures;
    std::vector<int> all, typed;
    for (int col = from; col < m_table.VisibleColumn(); ++col) {
        const TZyColumn* column = m_table.ColumnByCol(col);
        if (!column || !takesFigures(*column)) continue;
        all.push_back(col);
        if (!column->ReadOnly) typed.push_back(col);
    }
    if (m_hasFigures && !all.empty()) return all[0];
    if (typed.empty()) return m_hasFigures ? 0 : from;
    if (figures > typed.size()) return all[0];
    const auto isNeeded = [this](int col) { return !m_table.ColumnByCol(col)->IsNull; };
    const auto needed = std::ranges::find_if(typed, isNeeded);
    return needed == typed.end() ? typed[0] : *needed;
}
