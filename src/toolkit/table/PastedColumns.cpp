#include "toolkit/table/PastedColumns.h"

#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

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

// A word, a day or a telephone. "12/5" and "#N/A" stand for amounts.
bool isNeverAmount(const QString& text) {
    static const QRegularExpression written(
        QStringLiteral(R"(\A\s*([^#\d]+|\d{2,4}([-/.])\d{1,2}\2\d{1,4}(\s.*)?|(\+|0)\d[\d ()-]{6,})\s*\z)"));
    return latinDigits(text).contains(written);
}

bool isFigureColumn(const TZyColumn& column) {
    return (column.isNumber() || column.isDate()) && !column.isCombo();
}

bool takesFigures(const TZyColumn& column) {
    const bool isOfSomeShops = column.TitleName.contains(u'['),  // an option shows it
        isNeededCode = !column.IsNull && !column.ReadOnly && column.FieldName.endsWith(u"Code");
    return !isOfSomeShops && (isFigureColumn(column) || isNeededCode);
}

}  // namespace

bool isKnownText(const TZyColumn* column) {
    return column && column->ReadOnly && !column->isNumber() && !column->isDate();
}

PastedColumns::PastedColumns(GridTable& table, int firstCol, const std::vector<QStringList>& rows)
    : m_table(table), m_rows(rows), m_places{firstCol}, m_last(firstCol) {}

void PastedColumns::takeFields(const QStringList& fields) {
    std::vector<int> places;
    for (const QString& field : fields) {
        const int col = m_places[0] + int(places.size());
        const TZyColumn* column = m_table.ColumnByCol(col);
        if (!column || column->FieldName != field) return;
        places.push_back(col);
    }
    m_places = places;
}

void PastedColumns::takeTitles(const QStringList& titles) {
    for (int across = 1; across < titles.size(); ++across)
        for (int col = m_places[0]; col < m_table.VisibleColumn(); ++col)
            if (const TZyColumn* column = m_table.ColumnByCol(col);
                column && isFigureColumn(*column) && comparableText(column->Title) == comparableText(titles[across]))
                m_titled[across] = col;
}

std::optional<int> PastedColumns::place(int across, const QString& text, const Known& known) {
    if (across == int(m_places.size())) {
        const std::optional<int> col = find(across, text, known);
        if (!col) return col;
        m_places.push_back(*col);
        m_last = std::max(m_last, *col);
    }
    return m_places[size_t(across)];
}

std::optional<int> PastedColumns::find(int across, const QString& text, const Known& known) {
    if (const auto titled = m_titled.find(across); titled != m_titled.end()) return titled->second;
    const auto isKnown = [this](int col) { return isKnownText(m_table.ColumnByCol(col)); };
    const bool areFigures = areAll(across, isFigure);
    int col = m_last + 1;
    for (; isKnown(col); ++col) {
        const std::optional<QString> own = areFigures && !text.isEmpty() ? known(col) : QString();
        if (!own) return {};
        const bool isNamedSo = !own->isEmpty() && latinDigits(own->trimmed()) == latinDigits(text.trimmed());
        if (!areFigures || isNamedSo) return col;  // an item may be called "6204"
    }
    if (areFigures && std::ranges::any_of(std::views::iota(m_places[0], col), isKnown))
        col = columnOfFigures(across, col);
    const TZyColumn* column = m_table.ColumnByCol(col);
    const bool isTypedNumber = column && column->isNumber() && !column->isCombo() && !column->ReadOnly;
    if (isTypedNumber && areAll(across, isNeverAmount)) return 0;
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
    if (typed.empty()) return m_titled.empty() ? from : 0;
    if (m_hasFigures || figures > typed.size()) return all[0];
    const auto isNeeded = [this](int col) { return !m_table.ColumnByCol(col)->IsNull; };
    const auto needed = std::ranges::find_if(typed, isNeeded);
    return needed == typed.end() ? typed[0] : *needed;
}

bool PastedColumns::areAll(int across, bool (*such)(const QString& text)) const {
    const auto lacks = [&](const QStringList& texts) { return isNoAmount(texts.value(across)); };
    const auto fits = [&](const QStringList& texts) { return lacks(texts) || such(texts.value(across)); };
    return std::ranges::all_of(m_rows, fits) && !std::ranges::all_of(m_rows, lacks);
}
