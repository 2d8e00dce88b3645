// "ScanFactor" makes a stock card of an item's movements: it copies quantities and amounts into the columns of their
// kind, after it has worked the stock's corrections into the rows that they correct.
#include "actions/ScriptError.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/KeepRows.h"
#include "forms/list/engines/Figures.h"
#include "forms/list/engines/Packs.h"

namespace {

Column neededColumn(GridTable& rows, const QString& name) {
    const Column column = Column::byField(rows, name);
    if (!column.exists()) throw ScriptError(phrases::noListColumn.text().arg(name));
    return column;
}

// "AType:9;12" and "In:FCount;InPrice:Price"
void copyInRowsOfKind(const ListCall& call, const QString& test, const QString& pairs) {
    TRamTable& rows = call.memory();
    const Items parts = itemsOf(test, u":");
    const QStringList kinds = SplitText(parts[1], u";");
    const Column kind = neededColumn(rows, parts[0]);
    std::vector<std::pair<Column, Column>> copies;
    for (int row = call.state.StartLine + 1; row < rows.rowCount(); ++row) {
        if (!kinds.contains(kind.text(row))) continue;
        if (copies.empty())
            for (const QString& pair : itemsOf(pairs, u";")) {
                const Items names = itemsOf(pair, u":");
                copies.emplace_back(neededColumn(rows, names[0]), neededColumn(rows, names[1]));
            }
        for (const auto& [target, source] : copies) target.set(row, source.text(row));
    }
}

// Evens out openings and corrections with a quantity below 0: they take from the next such rows of their item and
// store. A rest stays in the row, so that the card's stock doesn't change.
class Corrections {
public:
    Corrections(GridTable& rows, bool inThreeUnits) : m_rows(rows), m_inThreeUnits(inThreeUnits) {}

    void carry(int firstRow) {
        const Column kind = column(u"AType"), section = column(u"SType");
        const Column item = column(u"MaterialCode"), store = column(u"AnbarColCode");
        QHash<QString, QList<int>> waiting;
        for (int row = firstRow; row < m_rows.rowCount(); ++row) {
            if (kind.text(row) != u"14" || (section.text(row) != u"37" && section.text(row) != u"23")) continue;
            QList<int>& open = waiting[joinedKey({item.text(row), store.text(row)})];
            while (!open.isEmpty() && m_count.amount(row) > Amount()) {
                const Amount taken = std::min(m_count.amount(row), -m_count.amount(open.first()));
                change(row, -taken);
                change(open.first(), taken);
                if (m_usedUp.contains(open.first())) open.removeFirst();
            }
            if (m_count.amount(row) < Amount()) open << row;
        }
        if (!m_usedUp.isEmpty()) keepRows(m_rows, [&](int row) { return !m_usedUp.contains(row); });
    }

private:
    Column column(QStringView name) const { return Column::byField(m_rows, name); }

    void change(int row, Amount difference) {
        static constexpr Phrase corrected{u"اصلاح موجودی", u"Stock correction", u"تسوية المخزون"};
        const Amount before = m_count.amount(row), after = before + difference;
        m_count.set(row, after.text());
        column(u"Price").set(row, roundedText(column(u"Price").amount(row) * after / before));
        column(u"ATypeText").set(row, corrected.text());
        if (after.isZero()) m_usedUp << row;
        if (m_inThreeUnits)
            ThreeUnits{column(u"FCountK"), column(u"FCountB"), column(u"FCountJ"), column(u"Nesbat"),
                       column(u"NesbatB")}
                .write(row, after.text());
    }

    GridTable& m_rows;
    const bool m_inThreeUnits;
    const Column m_count = column(u"FCount");
    QSet<int> m_usedUp;
};

struct CardRule {
    bool corrects = false;
};

void copyByKind(ListCall& call, const CardRule& rule) {
    const Items items = commaItems(call.p1);
    if (dataRowCount(call.memory()) <= call.state.StartLine) return;
    const QString firstPairs = items[3];  // too few items change nothing
    if (rule.corrects && items.value(4).trimmed() != u"0")
        Corrections(call.memory(), items.value(5).trimmed() == u"3").carry(call.state.StartLine + 1);
    copyInRowsOfKind(call, items[0], firstPairs);
    copyInRowsOfKind(call, items[1], items[2]);
}

}  // namespace

extern const Commands listStockCardCommands = {
    {"ScanFactor", In::PlainLists,
     "column:value;value, column:value;value, second target:source;…, first target:source;…"
     "[, 0 for no corrections[, 3 for three units]]",
     "Takes corrections below 0 from the next rows of opening stock, then copies cells within the rows that hold one "
     "of the values",
     with(copyByKind, {.corrects = true})},
    {"ScanFactor", In::TabbedList,
     "column:value;value, column:value;value, second target:source;…, first target:source;…",
     "Copies cells within the rows that hold one of the values", with(copyByKind, {})},
};
