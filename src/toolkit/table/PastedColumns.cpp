#include "toolkit/table/PastedColumns.h"

#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/OtherNames.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <ranges>

namespace {

bool isAmount(const QString& text) {  // "1,200 ریال", too
    static TZyColumn amounts;
    amounts.ColumnType = EtCurency;
    return fittingText(amounts, text).has_value();
}

bool isFigure(const QString& text) {  // also a day, an hour and a telephone
    const auto has = [&](auto kind) { return std::ranges::any_of(text, kind); };
    return has([](QChar letter) { return letter.isDigit(); }) &&
           (!has([](QChar letter) { return letter.isLetter(); }) || isAmount(text));
}

bool isCount(const QString& text) {  // "5 pcs" in one cell
    static const QRegularExpression count(QStringLiteral(R"(\A\s*[\d.,/]+\s*\p{L}+\s*\z)"));
    return isFigure(text) || latinDigits(text).contains(count);
}

// A word, a day or a telephone. "12/5" and "#N/A" stand for amounts.
bool isNeverAmount(const QString& text) {
    static const QRegularExpression written(
        QStringLiteral(R"(\A\s*([^#\d]+|\d{2,4}([-/.])\d{1,2}\2\d{1,4}(\s.*)?|(\+|0)\d[\d ()-]{6,})\s*\z)"));
    return latinDigits(text).contains(written);
}

bool isFigureColumn(const TZyColumn& column) {
    return (column.isNumber() || column.isDate() || column.ColumnType == EtTime) && !column.isCombo();
}

bool takesFigures(const TZyColumn& column) {
    const bool isOfSomeShops = column.TitleName.contains(u'['),  // an option shows it
        isNeededCode = !column.IsNull && !column.ReadOnly && column.FieldName.endsWith(u"Code");
    return !isOfSomeShops && (isFigureColumn(column) || isNeededCode);
}

// In a list of known rows the cursor is behind the codes or names that his own list begins with.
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

// They go past the codes, which their save gives.
bool areNewNames(GridTable& table, int col, const std::vector<QStringList>& rows) {
    const TZyColumn *codes = table.ColumnByCol(col), *names = table.ColumnByCol(col + 1);
    const bool needsNoCode = codes && names && codes->IsNull && !names->IsNull && codes->FieldName.endsWith(u"Code") &&
                             names->FieldName.endsWith(u"Name");
    const auto isName = [](const QStringList& row) { return !row.front().trimmed().isEmpty() && !isCode(row.front()); };
    const auto first = rows.begin() + (rows.size() > 1 ? 1 : 0);  // which may be titles
    return needsNoCode && std::any_of(first, rows.end(), isName);
}

int firstColumn(GridTable& table, const std::vector<QStringList>& rows) {
    if (const int known = columnOfKnown(table, rows)) return known;
    const int col = table.currentCol();
    return areNewNames(table, col, rows) ? col + 1 : col;
}

bool isTitled(const TZyColumn& column, const QString& title) {
    return comparableText(column.Title) == comparableText(title);
}

// With no figure beside them, titles stand above codes or say what a column here says, too. Where a row needs no code,
// the place of each line may be what counts.
bool haveTitles(GridTable& table, int firstCol, const std::vector<QStringList>& rows) {
    const TZyColumn* codes = table.ColumnByCol(firstCol);
    const auto next = std::ranges::find_if_not(rows | std::views::drop(1), isBlank);
    if (!codes || codes->IsNull || next == rows.end() || rows[0].size() < 2 || rows[0][0].trimmed().isEmpty() ||
        std::ranges::any_of(rows[0], isCode))
        return false;
    return isCode(next->front()) || std::ranges::any_of(rows[0], [&](const QString& text) {
               return std::ranges::any_of(table.screenColumns(),
                                          [&](int index) { return index > 0 && isTitled(table.column(index), text); });
           });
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

PastedColumns::PastedColumns(GridTable& table, std::vector<QStringList>& rows, const QStringList& fields)
    : m_table(table), m_rows(rows), m_places{firstColumn(table, rows)}, m_last(first()) {
    if (haveTitles(table, first(), rows)) takeTitles();
    takeFields(fields);
}

void PastedColumns::takeTitles() {
    const QStringList titles = m_rows.front();
    m_rows.erase(m_rows.begin());
    for (int across = 1; across < titles.size(); ++across)
        for (int col = first(); col < m_table.VisibleColumn(); ++col)
            if (const TZyColumn* column = m_table.ColumnByCol(col);
                column && isFigureColumn(*column) && isTitled(*column, titles[across]))
                m_titled[across] = col;
}

void PastedColumns::takeFields(const QStringList& fields) {
    std::vector<int> places;
    for (const QString& field : fields) {
        const int col = first() + int(places.size());
        const TZyColumn* column = m_table.ColumnByCol(col);
        if (!column || column->FieldName != field) return;
        places.push_back(col);
    }
    m_places = places;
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
    if (const auto titled = m_titled.find(across); titled != m_titled.end()) return titled->second;
    const auto isKnown = [this](int col) { return isKnownText(m_table.ColumnByCol(col)); };
    int col = m_last + 1;
    for (const bool areCounts = areAll(across, isCount); isKnown(col); ++col) {
        if (!areCounts) return col;
        const std::optional<QString> own = text.isEmpty() ? QString() : shown(col);
        if (!own) return {};
        if (!own->isEmpty() && !areOtherNames(*own, text)) return col;  // an item may be called "6204"
    }
    const TZyColumn* column = m_table.ColumnByCol(col);
    const auto isTypedNumber = [&] { return column && column->isNumber() && !column->isCombo() && !column->ReadOnly; };
    const bool areFigures = areAll(across, isFigure) || (isTypedNumber() && areAll(across, isCount));
    if (areFigures && std::ranges::any_of(std::views::iota(first(), col), isKnown)) {
        col = columnOfFigures(across, col);
        column = m_table.ColumnByCol(col);
    }
    if (isTypedNumber() && areAll(across, isNeverAmount)) return 0;
    m_hasFigures = m_hasFigures || areFigures;
    return col;
}

// What others have behind a quantity or an amount is no note, nor a price in a currency. A list with more figures than
// are typed here has those that the window works out, too, as the sheet of a count has the stock in the books.
int PastedColumns::columnOfFigures(int across, int from) const {
    size_t figures = 0;
    while (areAll(across + int(figures), isFigure)) ++figures;
    std::vector<int> all, typed;
    for (int col = from; col < m_table.VisibleColumn(); ++col) {
        const TZyColumn* column = m_table.ColumnByCol(col);
        const bool isTitled = std::ranges::any_of(m_titled, [&](const auto& place) { return place.second == col; });
        if (!column || !takesFigures(*column) || isTitled) continue;
        all.push_back(col);
        if (!column->ReadOnly) typed.push_back(col);
    }
    if (m_hasFigures && !all.empty()) return all[0];
    if (typed.empty()) return m_hasFigures || !m_titled.empty() ? 0 : from;
    if (figures > typed.size()) return all[0];
    const auto isNeeded = [this](int col) { return !m_table.ColumnByCol(col)->IsNull; };
    const auto needed = std::ranges::find_if(typed, isNeeded);
    return needed == typed.end() ? typed[0] : *needed;
}

bool PastedColumns::areAll(int across, bool (*such)(const QString& text)) const {
    const auto lacks = [&](const QStringList& texts) { return isNoAmount(texts.value(across)); };
    const auto fits = [&](const QStringList& texts) { return lacks(texts) || such(texts.value(across)); };
    return std::ranges::all_of(m_rows, fits) && !std::ranges::all_of(m_rows, lacks);
}
