#include "forms/reconcile/Movements.h"

#include "sheets/GridImport.h"
#include "sheets/TotalWord.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QSet>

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
    SheetReader(const GridTable& sheet, const SheetColumns& columns)
        : m_sheet(sheet), m_columns(columns), m_amounts(size_t(sheet.rowCount())) {
        m_anyDay.ColumnType = EtDate;
        for (int row = 1; row < sheet.rowCount(); ++row)
            for (const auto& [col, column] : columns.amounts)
                m_amounts[size_t(row)].push_back(
                    amountOrZero(valueFromSheet(*column, text(col, row)).value_or(QString())));
        for (int col = 1; col < sheet.columnCount(); ++col) {
            const auto stands = [&](const SheetColumns::Target& target) { return target.inSheet == col; };
            if (std::ranges::none_of(columns.amounts, stands) && std::ranges::none_of(columns.days, stands))
                m_others.push_back(col);
        }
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
    bool isNamedTotal(int row) const {
        return !hasDay(row) && std::ranges::any_of(m_others, [&](int col) { return namesTotal(text(col, row)); });
    }

    const std::vector<Amount>& amounts(int row) const { return m_amounts[size_t(row)]; }
    bool hasAmount(int row) const {
        return m_columns.amounts.empty() ||
               std::ranges::any_of(amounts(row), [](const Amount& amount) { return !amount.isZero(); });
    }

    // A sum has no number or text of its own, and no new balance. Where the other rows have none either, it has no day.
    bool lacksWhatOthersHave(int row, const std::vector<int>& others, bool sumsSeveral) const {
        const auto mostOthers = [&](const auto& have) {
            return 2 * std::ranges::count_if(others, have) > std::ssize(others);
        };
        bool haveTexts = false, isLacking = false;
        for (const int col : m_others) {
            if (!mostOthers([&](int other) { return !text(col, other).isEmpty(); })) continue;
            haveTexts = true;
            const QString own = text(col, row);
            const bool isFigureLikeOthers =
                isFigure(own) && mostOthers([&](int other) { return isFigure(text(col, other)); });
            const bool isRepeated = own == text(col, others.back());
            if (isFigureLikeOthers && !isRepeated) return false;
            isLacking = isLacking || own.isEmpty() || (isFigureLikeOthers && sumsSeveral);
        }
        if (haveTexts) return isLacking;
        return sumsSeveral && !hasDay(row) && std::ranges::all_of(others, [&](int other) { return hasDay(other); });
    }
    bool addsNoText(int row, int above) const {
        return std::ranges::all_of(m_others, [&](int col) {
            const QString own = text(col, row);
            return own.isEmpty() || (isFigure(own) && own == text(col, above));
        });
    }
    bool repeatsDays(const std::vector<int>& rows) const {
        QSet<QString> days;
        for (const int row : rows)
            for (const SheetColumns::Target& day : m_columns.days)
                days << valueFromSheet(m_anyDay, text(day.inSheet, row)).value_or(text(day.inSheet, row));
        return days.size() < std::ssize(rows) * std::ssize(m_columns.days);
    }

    // The balance before a movement or behind it, which may stand among the amounts of a row above or below.
    bool isBalanceOf(int row, int movement) const {
        const Amount own = turnover(row), moved = turnover(movement);
        return !hasDay(row) && std::ranges::any_of(m_others, [&](int col) {
            const QString balance = text(col, movement), written = text(col, row);
            if (!isFigure(balance) || (!written.isEmpty() && amountIn(written) != own)) return false;
            const Amount behind = amountIn(balance);
            return own == magnitude(behind) || own == magnitude(behind - moved) || own == magnitude(behind + moved);
        });
    }

    QString texts(int row) const {
        QStringList all;
        for (int col = 1; col < m_sheet.columnCount(); ++col)
            if (!text(col, row).isEmpty()) all << text(col, row);
        return all.join(u' ');
    }

private:
    static Amount amountIn(const QString& text) {
        TZyColumn number;
        number.ColumnType = EtCurency;
        return amountOrZero(valueFromSheet(number, text).value_or(QString()));
    }
    Amount turnover(int row) const {
        Amount sum;
        for (const Amount& amount : amounts(row)) sum += magnitude(amount);
        return sum;
    }

    const GridTable& m_sheet;
    const SheetColumns& m_columns;
    std::vector<std::vector<Amount>> m_amounts;  // of each row
    std::vector<int> m_others;                   // columns without days and amounts
    TZyColumn m_anyDay;
};

struct Sum {
    std::vector<Amount> sides = {};
    std::vector<int> counts = {};
    int rows = 0;

    void add(const std::vector<Amount>& amounts) {
        sides.resize(amounts.size());
        counts.resize(amounts.size());
        ++rows;
        for (size_t side = 0; side < amounts.size(); ++side) {
            sides[side] += amounts[side];
            counts[side] += !amounts[side].isZero();
        }
    }
};

// A sum of several may have amounts on both sides, a movement hasn't. The sum of one row is that row again, and may be
// a second movement like it.
bool addsUp(const SheetReader& reader, int row, const Sum& sum, const std::vector<int>& above) {
    const std::vector<Amount>& own = reader.amounts(row);
    if (sum.sides.empty() || !reader.hasAmount(row) || sum.sides != own) return false;
    const auto sides = std::ranges::count_if(own, [](const Amount& amount) { return !amount.isZero(); });
    if (sides > 1 && sum.rows > 1) return true;
    const bool sumsSeveral = std::ranges::any_of(sum.counts, [](int count) { return count > 1; });
    return reader.lacksWhatOthersHave(row, above, sumsSeveral) &&
           (sumsSeveral || (!reader.hasDay(row) && reader.addsNoText(row, above.back())));
}

// Sums stand below the rows of a day or page, and below all. Behind the last one may hang the difference and the
// balance, which have no day.
std::vector<int> withoutSums(const SheetReader& reader, const std::vector<int>& rows) {
    constexpr int mostBelow = 2;
    std::vector<int> movements;
    Sum all, part;
    qsizetype summed = 0;
    for (const int row : rows) {
        const bool sumsAll = addsUp(reader, row, all, movements);
        if (sumsAll) summed = std::ssize(movements);
        if (sumsAll || addsUp(reader, row, part, movements)) {
            part = {};
            continue;
        }
        movements.push_back(row);
        all.add(reader.amounts(row));
        part.add(reader.amounts(row));
    }
    const auto below = movements.begin() + summed;
    if (summed > 0 && movements.end() - below <= mostBelow &&
        std::none_of(below, movements.end(), [&](int row) { return reader.hasDay(row); }))
        movements.erase(below, movements.end());
    return movements;
}

// The last row, if it alone has no day.
bool isClosingBalance(const SheetReader& reader, const std::vector<int>& rows) {
    if (rows.size() < 2 || reader.hasDay(rows.back())) return false;
    const std::vector<int> others(rows.begin(), rows.end() - 1);
    const bool allHaveDays = std::ranges::all_of(others, [&](int row) { return reader.hasDay(row); });
    return (allHaveDays && reader.repeatsDays(others)) || reader.isBalanceOf(rows.back(), others.back());
}

}  // namespace

SheetRows movementsAmong(const std::vector<int>& rows, const GridTable& sheet, const SheetColumns& columns) {
    const SheetReader reader(sheet, columns);
    SheetRows found;
    std::vector<int>& movements = found.movements;
    for (const int row : rows)
        if (!reader.hasNoDaysText(row) && !reader.isNamedTotal(row) && !reader.texts(row).isEmpty())
            movements.push_back(row);
    // What stands above the first amount or below the last one
    const auto hasAmount = [&](int row) { return reader.hasAmount(row); };
    movements.erase(movements.begin(), std::ranges::find_if(movements, hasAmount));
    while (!movements.empty() && !hasAmount(movements.back())) movements.pop_back();
    // Nor does a balance that was brought forward have a day, while the first movement always names its own.
    if (const auto first = std::ranges::find_if(movements, [&](int row) { return reader.hasDay(row); });
        first != movements.end())
        movements.erase(movements.begin(), first);
    movements = withoutSums(reader, movements);
    if (isClosingBalance(reader, movements)) movements.pop_back();
    for (const bool withAmount : {true, false})
        for (const int row : rows)
            if (!std::ranges::binary_search(movements, row) && hasAmount(row) == withAmount)
                if (const QString texts = reader.texts(row); !texts.isEmpty()) found.others << texts;
    return found;
}
