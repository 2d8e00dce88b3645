#include "toolkit/table/PastedColumns.h"

#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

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

bool isFigureColumn(const TZyColumn& column) {
    return (column.isNumber() || column.isDate()) && !column.isCombo();
}

bool isOfSomeShops(const TZyColumn& column) {  // an option shows it
    return column.TitleName.contains(u'[');
}

bool isUsual(const TZyColumn& column) {  // of those that figures are typed into
    const bool isNeededCode = !column.IsNull && column.FieldName.endsWith(u"Code");
    return !column.ReadOnly && !isOfSomeShops(column) && (isFigureColumn(column) || isNeededCode);
}

}  // namespace

bool isKnownText(const TZyColumn* column) {
    return column && column->ReadOnly && !column->isNumber() && !column->isDate();
}

PastedColumns::PastedColumns(GridTable& table, const std::vector<QStringList>& rows) : m_table(table), m_rows(rows) {
    qsizetype width = 0;
    for (const QStringList& texts : rows) width = std::max(width, texts.size());
    for (int across = 0; across < width; ++across) {
        const auto holds = [&](const QStringList& texts) { return isFigure(texts.value(across)); };
        const auto lacks = [&](const QStringList& texts) { return isNoAmount(texts.value(across)); };
        const auto fits = [&](const QStringList& texts) { return holds(texts) || lacks(texts); };
        m_areFigures.push_back(std::ranges::all_of(rows, fits) && std::ranges::any_of(rows, holds));
    }
}

bool PastedColumns::findPlace(Line& line, int across) {
    if (across == 0) return true;
    const QString text = latinDigits(line.texts[across].trimmed());
    const int next = line.col;
    for (; isKnownText(m_table.ColumnByCol(line.col)); ++line.col) {
        line.isBehindText = true;
        if (!areFigures(across)) return true;
        const std::optional<QString> known = text.isEmpty() ? QString() : line.known(line.col);
        if (!known) return false;
        if (!text.isEmpty() && latinDigits(known->trimmed()) == text) return true;  // an item may be called "6204"
    }
    if (!areFigures(across) || !line.isBehindText) return true;
    if (std::exchange(line.hasFigures, true)) {
        if (line.isForeign) line.col = nextFigures(line.col);
        return true;
    }
    const int needed = neededFrom(line.col);
    const auto [known, isNew] = m_standsAsHere.try_emplace({across, line.col});
    if (isNew) known->second = standsAsHere(across, line.col, needed);
    line.isForeign = line.col > next || !known->second;
    if (line.isForeign) line.col = needed;
    return true;
}

// What others have behind a quantity or an amount is no note, nor a price in a currency.
int PastedColumns::nextFigures(int col) const {
    for (int next = col; next < m_table.VisibleColumn(); ++next) {
        const TZyColumn* column = m_table.ColumnByCol(next);
        if (column && (isUsual(*column) || (isFigureColumn(*column) && !isOfSomeShops(*column)))) return next;
    }
    return col;
}

int PastedColumns::neededFrom(int col) const {
    int needed = 0;
    for (int next = col; next < m_table.VisibleColumn(); ++next) {
        const TZyColumn* column = m_table.ColumnByCol(next);
        if (!column || !isUsual(*column)) continue;
        if (!column->IsNull) return next;
        if (needed == 0) needed = next;
    }
    return needed == 0 ? col : needed;
}

// It is wider than what each shop has there, an amount stands where the window has one, no text that a row must have is
// missing in front of it, and no name of a store is a figure.
bool PastedColumns::standsAsHere(int across, int col, int needed) const {
    int usual = 0;
    for (int next = needed; next < m_table.VisibleColumn(); ++next)
        if (const TZyColumn* column = m_table.ColumnByCol(next); column && isUsual(*column)) ++usual;
    if (int(m_areFigures.size()) - across <= usual) return false;
    const auto lacks = [&](const QStringList& texts, int place) {
        const TZyColumn* column = m_table.ColumnByCol(place);
        return column && !column->IsNull && !column->ReadOnly && isNoAmount(texts.value(across + place - col));
    };
    for (int place = col; place < needed; ++place)
        if (areFigures(across + place - col) && isKnownText(m_table.ColumnByCol(place))) return false;
    bool reaches = false;
    for (const QStringList& texts : m_rows) {
        if (std::ranges::all_of(texts.mid(across), isNoAmount)) continue;
        for (int place = col; place < needed; ++place)
            if (lacks(texts, place)) return false;
        reaches = reaches || !std::ranges::all_of(texts.mid(across + needed - col), isNoAmount);
    }
    return reaches;
}
