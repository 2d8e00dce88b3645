#include "toolkit/table/PastedColumns.h"

#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/WrittenNumber.h"

#include <QRegularExpression>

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

bool isDayOrTelephone(const QString& text) {
    static const QRegularExpression written(
        QStringLiteral(R"(\A(\d{2,4}([-/.])\d{1,2}\2\d{1,4}(\s.*)?|(\+|0)[\d ()-]{7,})\z)"));
    return latinDigits(text.trimmed()).contains(written);
}

bool isWord(const QString& text) {  // "#N/A" stands for a figure
    return !text.startsWith(u'#') && std::ranges::none_of(text, [](QChar letter) { return letter.isDigit(); });
}

// "5" of "5 pcs"
std::optional<QString> countIn(const QString& unit, const QString& text) {
    const bool isCount = !unit.isEmpty() && text.endsWith(unit) && text.front().isDigit();
    return isCount ? writtenNumber(text.chopped(unit.size()).trimmed()) : std::nullopt;
}

}  // namespace

bool isKnownText(const TZyColumn* column) {
    return column && column->ReadOnly && !column->isNumber() && !column->isDate();
}

PastedColumns::PastedColumns(GridTable& table, const std::vector<QStringList>& rows) : m_table(table), m_rows(rows) {
    qsizetype width = 0;
    for (const QStringList& texts : rows) width = std::max(width, texts.size());
    for (int across = 0; across < width; ++across) {
        QStringList filled;
        for (const QStringList& texts : rows)
            if (const QString text = texts.value(across); !isNoAmount(text)) filled << text;
        const auto are = [&](auto such) { return !filled.isEmpty() && std::ranges::all_of(filled, such); };
        m_kinds.push_back(are(isDayOrTelephone) ? Kind::Days
                          : are(isFigure)       ? Kind::Amounts
                          : are(isWord)         ? Kind::Words
                                                : Kind::Mixed);
    }
}

void PastedColumns::nameByFields(int firstCol, const QStringList& fields) {
    const TZyColumn* first = m_table.ColumnByCol(firstCol);
    if (!first || first->FieldName != fields.value(0)) return;  // quantities that become prices, for one
    for (int across = 0; across < fields.size(); ++across) {
        const int index = m_table.fieldIndex(fields[across]), col = index > 0 ? m_table.realCol(index) : 0;
        m_named[across] = col > 0 ? col : m_table.VisibleColumn();
    }
}

void PastedColumns::nameByTitles(const QStringList& titles) {
    for (int across = 1; across < titles.size(); ++across)
        for (int col = 1; col < m_table.VisibleColumn() && areFigures(across); ++col)
            if (const TZyColumn* column = m_table.ColumnByCol(col);
                column && (isFigureColumn(*column) || !column->ReadOnly) &&
                comparableText(column->Title) == comparableText(titles[across]))
                m_named[across] = col;
}

std::optional<int> PastedColumns::place(Line& line, int across) {
    if (const auto named = m_named.find(across); named != m_named.end()) return line.last = named->second;
    if (!areFigures(across)) line.col = std::max(line.col, line.last);  // a remark behind the amounts
    const int next = ++line.col;
    if (across == 0) return next;
    QString& text = line.texts[across];
    bool isFigure = areFigures(across);
    for (; isKnownText(m_table.ColumnByCol(line.col)); ++line.col) {
        line.isBehindText = true;
        const bool mayBeCount = !text.isEmpty() && text.front().isDigit();
        if (!isFigure && !mayBeCount) return line.col;
        const std::optional<QString> known = mayBeCount ? line.known(line.col) : QString();
        if (!known) return {};
        if (mayBeCount && latinDigits(known->trimmed()) == latinDigits(text.trimmed()))
            return line.col;  // named "6204"
        if (isFigure) continue;
        const std::optional<QString> count = countIn(*known, text);
        if (!count) return line.col;
        text = *count;
        isFigure = true;
    }
    while (isNamed(line.col)) ++line.col;
    const int free = line.col;
    const bool movesOn = isFigure && line.isBehindText;
    if (movesOn && !line.hasFigures) {
        const auto [stands, isNew] = m_standsAsHere.try_emplace({across, free});
        if (isNew) stands->second = standsAsHere(across, free);
        line.isForeign = free > next || !stands->second;
    }
    if (movesOn && line.isForeign) line.col = line.hasFigures ? nextFigures(free) : neededFrom(free);
    const TZyColumn* column = m_table.ColumnByCol(line.col);
    const bool isTypedNumber = column && column->isNumber() && !column->isCombo() && !column->ReadOnly;
    if (line.col == 0 || (isTypedNumber && (kind(across) == Kind::Words || kind(across) == Kind::Days))) {
        line.col = next - 1;
        return 0;
    }
    line.hasFigures = line.hasFigures || movesOn;
    return line.col;
}

// What others have behind a quantity or an amount is no note, nor a price in a currency.
int PastedColumns::nextFigures(int col) const {
    for (int next = col; next < m_table.VisibleColumn(); ++next)
        if (const TZyColumn* column = m_table.ColumnByCol(next);
            column && !isNamed(next) && (isUsual(*column) || (isFigureColumn(*column) && !isOfSomeShops(*column))))
            return next;
    return col;
}

int PastedColumns::neededFrom(int col) const {
    int needed = 0;
    for (int next = col; next < m_table.VisibleColumn(); ++next) {
        const TZyColumn* column = m_table.ColumnByCol(next);
        if (!column || !isUsual(*column) || isNamed(next)) continue;
        if (!column->IsNull) return next;
        if (needed == 0) needed = next;
    }
    return needed != 0 || !m_named.empty() ? needed : col;
}

bool PastedColumns::isNamed(int col) const {
    return col < m_table.VisibleColumn() &&
           std::ranges::any_of(m_named, [&](const auto& place) { return place.second == col; });
}

// Who copied it here and corrected it in a spreadsheet. It is wider than what each shop has there, an amount stands
// where the window has one, no text that a row must have is missing in front of it, and no name of a store is a figure.
bool PastedColumns::standsAsHere(int across, int col) const {
    const int needed = neededFrom(col);
    int usual = 0;
    for (int next = needed; next < m_table.VisibleColumn(); ++next)
        if (const TZyColumn* column = m_table.ColumnByCol(next); column && isUsual(*column)) ++usual;
    if (!m_named.empty() || int(m_kinds.size()) - across <= usual) return false;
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
