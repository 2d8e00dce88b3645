// Rows that refer to another document are put below it, or set off against its rows.
#include "actions/engines/rows/KeepRows.h"
#include "formbuilder/rows/GridSort.h"
#include "forms/list/engines/Reading.h"

#include <numeric>

namespace {

// Order of rows that refer to others. If two rows refer to each other, only the first moves.
class RowTree {
public:
    // Both lists are indexed by row number, hence one place more than there are rows; place 0
    // stays unused. At first each row is the top of its own tree.
    explicit RowTree(int lastRow) : m_above(size_t(lastRow) + 1), m_below(m_above.size()) {
        std::iota(m_above.begin(), m_above.end(), 0);
    }

    // Each step ties the row to the one two places up, which shortens later searches. In the chain
    // 4, 3, 2, 1 the call for 4 ties it to 2, then goes on to 1. The direct partner is lost in
    // m_above that way, so order relies on m_below.
    int top(int row) {
        while (m_above[row] != row) row = m_above[row] = m_above[m_above[row]];
        return row;
    }

    // Expects a row that hangs nowhere yet. If the partner's top is the row itself, hanging it
    // would close a circle in which top could not end. When 2 already hangs below 5, a reference
    // from 5 to 2 is refused.
    bool hang(int row, int partner) {
        if (top(partner) == row) return false;
        m_above[row] = partner;
        m_below[partner].push_back(row);
        return true;
    }

    // Order of the rows, each directly below its partner. Of several rows of one partner the last comes first.
    std::vector<int> order() const {
        std::vector<int> rows, waiting;
        // Tops are stacked from last to first, so that the first is taken first and the tops keep
        // their order.
        for (int row = int(m_above.size()) - 1; row >= 1; --row)
            if (m_above[row] == row) waiting.push_back(row);
        while (!waiting.empty()) {
            rows.push_back(waiting.back());
            waiting.pop_back();
            // What hangs below a row goes on the stack above the waiting ones, so a tree is
            // finished before the next begins. With 3 and 5 below 1, 4 below 3, and 2 alone, the
            // order is 1, 5, 3, 4, 2.
            waiting.insert(waiting.end(), m_below[rows.back()].begin(), m_below[rows.back()].end());
        }
        return rows;
    }

private:
    std::vector<int> m_above;  // some row further up in its tree; at the top the row itself
    std::vector<std::vector<int>> m_below;
};

QStringList textsOf(const std::array<Column, 4>& columns, int row) {
    QStringList texts;
    for (const Column& column : columns) texts << column.text(row);
    return texts;
}

void moveBelowPartners(ListCall& call) {
    TRamTable& rows = call.memory();
    const Column relation = Column::byField(rows, call.p1), tag = Column::byField(rows, u"Tag");
    const Column note = Column::byField(rows, u"DocNote");
    const auto identity = fieldsOf<4>(rows, Items({"SType", "AType", "VType", "F1"}));
    // Must name its columns in the order of identity, as the two lists of texts are compared place
    // by place.
    const auto reference = fieldsOf<4>(rows, Items({call.p2, call.p3, call.packed.value(3), call.packed.value(4)}));
    QHash<QStringList, QList<int>> documents;
    forRows(rows, [&](int row) { documents[textsOf(identity, row)] << row; });

    RowTree tree(dataRowCount(rows));
    std::vector<int> moved;
    forRows(rows, [&](int row) {
        if (wholeNumber(relation, row) == 0) return;
        const QList<int> matches = documents.value(textsOf(reference, row));
        // A row that finds itself first takes the second match. A place that doesn't exist gives
        // 0, so a reference to nothing, or just to itself, leaves the row where it is.
        const int partner = matches.value(matches.value(0) == row ? 1 : 0);
        if (partner != 0 && tree.hang(row, partner)) moved.push_back(row);
    });

    // Filled after all rows are hung, because a tree's top can still change until then.
    QHash<int, qsizetype> numbers;  // numbers of groups, by their top row
    for (const int row : moved) {
        if (!numbers.contains(tree.top(row))) numbers.insert(tree.top(row), numbers.size() + 1);
        rows.setShown(note.index(), row, "    " + note.text(row));
    }
    // Rows outside any group get 0. This has to precede the rearranging, since the tree knows the
    // old row numbers.
    forRows(rows, [&](int row) { tag.set(row, QString::number(numbers.value(tree.top(row)))); });
    arrangeWholeRows(rows, tree.order());
}

void keepOpenRelations(ListCall& call) {
    TRamTable& rows = call.memory();
    const auto [relation, difference, debit, credit] =
        fieldsOf<4>(rows, Items({call.p1, call.p2, call.p3, call.packed.value(3)}));
    std::vector<bool> open(size_t(dataRowCount(rows)) + 1);
    for (const RowRun run : rowRuns({relation}, dataRowCount(rows))) {
        // Rows with relation 0 belong to nothing and are judged singly, even side by side.
        const bool merges = run.size() > 1 && wholeNumber(relation, run.first) != 0;
        if (merges)
            for (const Column& sum : {debit, credit}) sum.set(run.first, sumOfRun(sum, run).text());
        // In a merged run just the first row is judged, after it has received the sums. The others
        // keep false in open and are dropped. Debits of 100 against credits of 60 leave one row
        // with the difference 40; against 100 the whole run goes.
        for (int row = run.first; row <= (merges ? run.first : run.last); ++row) {
            const Amount net = debit.amount(row) - credit.amount(row);
            difference.set(row, net.text());
            open[size_t(row)] = !net.isZero();
        }
    }
    keepRows(rows, [&](int row) { return open[size_t(row)]; });
}

}  // namespace

extern const Commands listRelatedRowCommands = {
    {"AnalyzeRelation",
     In::PlainLists,
     "relation column, and those with the other document's SType, AType, VType, F1",
     "Moves each related row below that document, and numbers the groups in Tag",
     moveBelowPartners,
     {.least = 5, .most = 3, .trims = true}},
    {"ControlRelation",
     In::PlainLists,
     "relation column, difference, debit, credit",
     "Merges neighbouring rows of one relation, and drops every row that balances",
     keepOpenRelations,
     {.least = 4, .most = 3, .trims = true}},
};
