#include "forms/reconcile/Movements.h"

#include "sheets/GridImport.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

bool isFigure(const QString& text) {
    const auto is = [&](bool (QChar::*kind)() const) {
        return std::ranges::any_of(text, [&](QChar letter) { return (letter.*kind)(); });
    };
    return is(&QChar::isDigit) && !is(&QChar::isLetter);
}

class SheetReader {
public:
    SheetReader(const GridTable& sheet, const SheetColumns& columns) : m_sheet(sheet), m_columns(columns) {
        m_anyDay.ColumnType = EtDate;
    }

    QString text(int col, int row) const { return m_sheet.cell(col, row).trimmed(); }

    bool hasDay(int row) const {
        return std::ranges::any_of(m_columns.days, [&](const auto& day) { return !text(day.inSheet, row).isEmpty(); });
    }
    // A day in the order of other countries is kept as it stands.
    bool hasNoDaysText(int row) const {
        static const QRegularExpression foreignDay(QStringLiteral(R"(\A\d{1,2}[-/.]\d{1,2}[-/.]\d{4}(\s+[\d:]+)?\z)"));
        return std::ranges::any_of(m_columns.days, [&](const auto& day) {
            const QString written = text(day.inSheet, row);
            return !written.isEmpty() && !valueFromSheet(m_anyDay, written) && !written.contains(foreignDay);
        });
    }

    std::vector<Amount> amounts(int row) const {
        std::vector<Amount> all;
        for (const auto& [col, column] : m_columns.amounts)
            all.push_back(amountOrZero(valueFromSheet(*column, text(col, row)).value_or(QString())));
        return all;
    }
    bool hasAmount(int row) const {
        return m_columns.amounts.empty() ||
               std::ranges::any_of(amounts(row), [](const Amount& amount) { return !amount.isZero(); });
    }

    // A total has no number of its own, and no new balance. Where no row has either, it has no day.
    bool lacksWhatOthersHave(int last, const std::vector<int>& others, bool sumsSeveral) const {
        bool haveFigures = false;
        for (int col = 1; col < m_sheet.columnCount(); ++col) {
            const auto stands = [&](const SheetColumns::Target& target) { return target.inSheet == col; };
            if (std::ranges::any_of(m_columns.amounts, stands) || std::ranges::any_of(m_columns.days, stands)) continue;
            if (!std::ranges::all_of(others, [&](int row) { return isFigure(text(col, row)); })) continue;
            haveFigures = true;
            const bool isRepeated = sumsSeveral && text(col, last) == text(col, others.back());
            if (!isFigure(text(col, last)) || isRepeated) return true;
        }
        return !haveFigures && !hasDay(last) && std::ranges::all_of(others, [&](int row) { return hasDay(row); });
    }

    // The sum of one row is that row again, and may be a second movement like it.
    bool addsUp(int last, const std::vector<int>& others) const {
        std::vector<Amount> sums(m_columns.amounts.size());
        std::vector<int> counts(sums.size());
        for (const int row : others) {
            const std::vector<Amount> own = amounts(row);
            for (size_t side = 0; side < sums.size(); ++side) {
                sums[side] += own[side];
                counts[side] += !own[side].isZero();
            }
        }
        if (sums.empty() || !hasAmount(last) || sums != amounts(last)) return false;
        const bool sumsSeveral = std::ranges::any_of(counts, [](int count) { return count > 1; });
        return lacksWhatOthersHave(last, others, sumsSeveral) && (sumsSeveral || !hasDay(last));
    }

    QString texts(int row) const {
        QStringList all;
        for (int col = 1; col < m_sheet.columnCount(); ++col)
            if (!text(col, row).isEmpty()) all << text(col, row);
        return all.join(u' ');
    }

private:
    const GridTable& m_sheet;
    const SheetColumns& m_columns;
    TZyColumn m_anyDay;
};

}  // namespace

SheetRows movementsAmong(const std::vector<int>& rows, const GridTable& sheet, const SheetColumns& columns) {
    const SheetReader reader(sheet, columns);
    SheetRows found;
    for (const int row : rows)
        if (!reader.hasNoDaysText(row) && !reader.texts(row).isEmpty()) found.movements.push_back(row);
    // What stands above the first amount or below the last one
    std::vector<int>& movements = found.movements;
    const auto hasAmount = [&](int row) { return reader.hasAmount(row); };
    movements.erase(movements.begin(), std::ranges::find_if(movements, hasAmount));
    while (!movements.empty() && !hasAmount(movements.back())) movements.pop_back();
    // The total is the last row, or has the difference below it.
    std::vector<int> others = movements;
    for (int below = 0; below < 2 && others.size() > 1; ++below) {
        const int last = others.back();
        others.pop_back();
        if (reader.addsUp(last, others)) movements = others;
        if (reader.hasDay(last)) break;
    }
    for (const bool withAmount : {true, false})
        for (const int row : rows)
            if (!std::ranges::binary_search(movements, row) && hasAmount(row) == withAmount)
                if (const QString texts = reader.texts(row); !texts.isEmpty()) found.others << texts;
    return found;
}
