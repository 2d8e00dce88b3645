#include "forms/reconcile/Movements.h"

#include "toolkit/table/FittingText.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TotalWord.h"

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

// True also for a day in the order of other countries, which no column takes.
bool isWrittenDay(const QString& text) {
    static const QRegularExpression foreign(QStringLiteral(R"(\A\d{1,2}[-/.]\d{1,2}[-/.]\d{4}(\s+[\d:]+)?\z)"));
    TZyColumn day;
    day.ColumnType = EtDate;
    return !text.trimmed().isEmpty() && (fittingText(day, text) || text.trimmed().contains(foreign));
}

class SheetReader {
public:
    SheetReader(const GridTable& sheet, const SheetColumns& columns)
        : m_sheet(sheet), m_columns(columns), m_amounts(size_t(sheet.rowCount())) {
        m_anyDay.ColumnType = EtDate;
        for (int row = 1; row < sheet.rowCount(); ++row)
            for (const auto& [col, column] : columns.amounts)
                m_amounts[size_t(row)].push_back(
                    amountOrZero(fittingText(*column, text(col, row)).value_or(QString())));
        for (int col = 1; col < sheet.columnCount(); ++col) {
            const auto stands = [&](const SheetColumns::Target& target) { return target.inSheet == col; };
            if (std::ranges::none_of(columns.amounts, stands) && std::ranges::none_of(columns.days, stands))
                m_others.push_back(col);
        }
    }

    QString text(int col, int row) const { return m_sheet.cell(col, row).trimmed(); }

    bool hasDay(int row) const {
        return std::ranges::any_of(m_columns.days, [&](const auto& day) {
            const QString written = text(day.inSheet, row);
            return !written.isEmpty() && !namesTotal(written);
        });
    }
    bool hasNoDaysText(int row) const {
        return std::ranges::any_of(m_columns.days, [&](const auto& day) {
            const QString written = text(day.inSheet, row);
            return !written.isEmpty() && !isWrittenDay(written) && !namesTotal(written);
        });
    }
    bool isNamedTotal(int row) const {
        const auto isName = [&](int col) { return namesTotal(text(col, row)); };
        return !hasDay(row) && (std::ranges::any_of(m_others, isName) ||
                                std::ranges::any_of(m_columns.days, isName, &SheetColumns::Target::inSheet));
    }

    const std::vector<Amount>& amounts(int row) const { return m_amounts[size_t(row)]; }
    bool hasAmount(int row) const {
        return m_columns.amounts.empty() ||
               std::ranges::any_of(amounts(row), [](const Amount& amount) { return !amount.isZero(); });
    }

    // True: the row has a number or a balance of its own, as only movements have.
    bool hasOwnFigure(int row, const std::vector<int>& others) const {
        return std::ranges::any_of(m_others, [&](int col) {
            const QString own = text(col, row);
            return isFigure(own) && own != text(col, others.back()) &&
                   isOfMost(others, [&](int other) { return isFigure(text(col, other)); });
        });
    }
    // True: the row says what it was for, as movements do. A sum or balance only says what it is.
    bool hasOwnText(int row) const {
        return std::ranges::any_of(m_others, [&](int col) {
            const QString own = text(col, row);
            return !mentionsTotal(own) && std::ranges::any_of(own, [](QChar letter) { return letter.isLetter(); });
        });
    }
    bool saysWhatItIs(int row) const {
        return std::ranges::any_of(m_others, [&](int col) { return mentionsTotal(text(col, row)); });
    }
    // A sum has no number or text of its own, and no new balance. If the other rows have none either, a sum has no day.
    bool lacksWhatOthersHave(int row, const std::vector<int>& others, bool sumsSeveral) const {
        if (hasOwnFigure(row, others)) return false;
        bool haveTexts = false, isLacking = false;
        for (const int col : m_others) {
            if (!isOfMost(others, [&](int other) { return !text(col, other).isEmpty(); })) continue;
            haveTexts = true;
            const QString own = text(col, row);
            isLacking = isLacking || own.isEmpty() || (sumsSeveral && isFigure(own) && isOfMost(others, [&](int other) {
                                                           return isFigure(text(col, other));
                                                       }));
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
                days << fittingText(m_anyDay, text(day.inSheet, row)).value_or(text(day.inSheet, row));
        return days.size() < std::ssize(rows) * std::ssize(m_columns.days);
    }

    // True: the row only holds the balance before or after a movement, written among the amounts.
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
    template <class Has>
    static bool isOfMost(const std::vector<int>& rows, const Has& has) {
        return 2 * std::ranges::count_if(rows, has) > std::ssize(rows);
    }
    static Amount amountIn(const QString& text) {
        TZyColumn number;
        number.ColumnType = EtCurency;
        return amountOrZero(fittingText(number, text).value_or(QString()));
    }
    Amount turnover(int row) const {
        Amount sum;
        for (const Amount& amount : amounts(row)) sum += magnitude(amount);
        return sum;
    }

    const GridTable& m_sheet;
    const SheetColumns& m_columns;
    std::vector<std::vector<Amount>> m_amounts;  // amounts of each row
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

// True: the row is the sum of rows above it. A sum of several rows may have amounts on both sides, which no movement
// has. The sum of a single row equals that row, and may be a second movement like it. Only the sum of all rows may have
// a day.
bool addsUp(const SheetReader& reader, int row, const Sum& sum, const std::vector<int>& above, bool mayHaveDay) {
    const std::vector<Amount>& own = reader.amounts(row);
    if (sum.sides.empty() || !reader.hasAmount(row) || sum.sides != own) return false;
    const auto sides = std::ranges::count_if(own, [](const Amount& amount) { return !amount.isZero(); });
    if (sides > 1 && sum.rows > 1) return true;
    if (reader.hasOwnText(row) || (reader.hasDay(row) && !mayHaveDay)) return false;
    const bool sumsSeveral = std::ranges::any_of(sum.counts, [](int count) { return count > 1; });
    return reader.lacksWhatOthersHave(row, above, sumsSeveral) &&
           (sumsSeveral || (!reader.hasDay(row) && reader.addsNoText(row, above.back())));
}

// Leaves out sums, which stand below the rows of a day or page, and below all rows. After the last sum, difference and
// balance may follow, which have neither a day nor a number.
std::vector<int> withoutSums(const SheetReader& reader, const std::vector<int>& rows) {
    constexpr int mostBelow = 2;
    std::vector<int> movements;
    Sum all, part;
    qsizetype summed = 0;
    for (const int row : rows) {
        const bool isNamed = !movements.empty() && reader.isNamedTotal(row) && !reader.hasOwnFigure(row, movements);
        const bool sumsAll = isNamed || addsUp(reader, row, all, movements, row == rows.back());
        if (sumsAll) summed = std::ssize(movements);
        if (sumsAll || addsUp(reader, row, part, movements, false)) {
            part = {};
            continue;
        }
        movements.push_back(row);
        all.add(reader.amounts(row));
        part.add(reader.amounts(row));
    }
    const std::vector<int> above(movements.begin(), movements.begin() + summed),
        below(movements.begin() + summed, movements.end());
    const auto hangs = [&](int row) {
        return !reader.hasDay(row) && !reader.hasOwnText(row) && !reader.hasOwnFigure(row, above) &&
               (reader.saysWhatItIs(row) || reader.lacksWhatOthersHave(row, above, true));
    };
    return summed > 0 && std::ssize(below) <= mostBelow && std::ranges::all_of(below, hangs) ? above : movements;
}

// True: the last row is the closing balance, since it alone has no day.
bool isClosingBalance(const SheetReader& reader, const std::vector<int>& rows) {
    if (rows.size() < 2 || reader.hasDay(rows.back())) return false;
    const std::vector<int> others(rows.begin(), rows.end() - 1);
    if (reader.hasOwnFigure(rows.back(), others)) return false;
    const bool allHaveDays = std::ranges::all_of(others, [&](int row) { return reader.hasDay(row); });
    return (allHaveDays && reader.repeatsDays(others) && !reader.hasOwnText(rows.back())) ||
           reader.isBalanceOf(rows.back(), others.back());
}

}  // namespace

SheetRows movementsAmong(const std::vector<int>& rows, const GridTable& sheet, const SheetColumns& columns) {
    const SheetReader reader(sheet, columns);
    SheetRows found;
    std::vector<int>& movements = found.movements;
    for (const int row : rows)
        if (!reader.hasNoDaysText(row) && !reader.texts(row).isEmpty()) movements.push_back(row);
    // Rows above the first amount and below the last one are no movements, but for a day that is the title of its
    // movements.
    const auto hasAmount = [&](int row) { return reader.hasAmount(row); };
    auto start = std::ranges::find_if(movements, hasAmount);
    if (start != movements.begin() && start != movements.end() && !reader.hasDay(*start) &&
        *(start - 1) == *start - 1 && reader.hasDay(*(start - 1)))
        --start;
    movements.erase(movements.begin(), start);
    while (!movements.empty() && !hasAmount(movements.back())) movements.pop_back();
    // A balance that was brought forward has no day, while the first movement always names its own day.
    if (const auto first = std::ranges::find_if(movements, [&](int row) { return reader.hasDay(row); });
        first != movements.end())
        movements.erase(movements.begin(), first);
    movements = withoutSums(reader, movements);
    if (isClosingBalance(reader, movements)) movements.pop_back();
    const auto doubt = [&](int row) { return hasAmount(row) ? 1 + reader.hasDay(row) : 0; };
    for (const int of : {2, 1, 0})
        for (const int row : rows)
            if (!std::ranges::binary_search(movements, row) && doubt(row) == of)
                if (const QString texts = reader.texts(row); !texts.isEmpty()) found.others << texts;
    return found;
}
