// Costs turned into columns: a row for each key, a column for each title. The definition provides numbered columns
// ("P1", "P2" …) for two kinds of cost; they take the titles in the order of their first record, the rest are hidden.
#include "actions/ScriptError.h"
#include "forms/list/ListRows.h"
#include "forms/list/engines/ListLoaders.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

// Thrown when a title needs a numbered column and its kind has used them all; the title takes the
// place of %1.
constexpr Phrase noColumnLeft{u"در این فهرست ستونی برای «%1» نمانده است", u"The list has no column left for \"%1\"",
                              u"لم يبق في القائمة عمود لـ «%1»"};

// columns holds the grid indexes of one kind's numbered columns, and used counts those already
// given a title. So columns[used] is the next free one as long as used is below columns.size().
struct CostKind {
    int titleField, valueField;
    std::vector<int> columns = {};
    size_t used = 0;
};

// An item has four parts parted by colons: the second names the title field, the third the value
// field, the fourth the prefix of the numbered columns. With prefix "P" it tries P1, P2 and so on
// by number, so gaps are skipped and the grid's own order plays no part.
CostKind costKind(const GridTable& grid, const TZyQuery& query, const QString& item) {
    const Items parts = itemsOf(item, u":");
    CostKind kind{query.fieldIndex(parts[1]), query.fieldIndex(parts[2])};
    for (int number = 1; number < grid.columnCount(); ++number)
        if (const int index = grid.fieldIndex(QString(parts[3] + QString::number(number))); index > 0)
            kind.columns.push_back(index);
    return kind;
}

}  // namespace

void FillGridColumn(const ListCall& call, const QString& specification) {
    const Items items = commaItems(specification), keys = itemsOf(items[0], u":");
    const QString filter = call.state.SqlCommandFilter.trimmed();
    TZyQuery query = sourceQuery(call.form);
    // The sort by key is needed because a new row starts wherever the key changes; scattered
    // records of one key would give it several rows.
    query.ExecSQL(sql("Select * From %c Where %c Order By %c,KindHazineh", call.form.TableName,
                      filter.isEmpty() ? QStringLiteral("1=1") : filter, keys[0]));
    GridTable& grid = call.grid();
    std::array kinds{costKind(grid, query, items[1]), costKind(grid, query, items[2])};
    std::vector<int> costColumns = kinds[0].columns;
    costColumns.insert(costColumns.end(), kinds[1].columns.begin(), kinds[1].columns.end());
    QHash<QString, int> columnOfTitle;
    // A column outside the numbered ones that already bears a cost's title receives that cost
    // itself, without using up a numbered one.
    for (const int index : grid.screenColumns())
        if (index > 0 && !std::ranges::count(costColumns, index))
            columnOfTitle[grid.column(index).Title.trimmed()] = index;

    call.list.rowsReplaced();
    emptyGrid(grid);
    call.state.RDataBreak = true;
    noteWhetherEmpty(call.state, query.atEnd());
    const int keyField = query.fieldIndex(keys[0]), nameField = query.fieldIndex(keys[1]);
    const int kindField = query.fieldIndex(u"KindHazineh");
    const int keyColumn = grid.nameIndex(keys[0]), nameColumn = grid.nameIndex(keys[1]);
    QString key;
    for (int row = 0; !query.atEnd(); query.next()) {
        // exchange stores the new key and hands back the former one. The test for row 0 starts the
        // first row even when its key is empty and so equals the initial one.
        if (std::exchange(key, query.text(keyField)) != key || row == 0) {
            // Row 0 holds the titles, so data row 1 needs a row count of 2.
            grid.setRowCount(++row + 1);
            for (const int index : costColumns) grid.setShown(index, row, QStringLiteral("0"));
            grid.setCell(keyColumn, row, key);
            grid.setCell(nameColumn, row, query.text(nameField));
        }
        // A false KindHazineh picks the kind of the second item, a true one that of the third.
        CostKind& kind = kinds[isTrue(query.text(kindField))];
        const QString title = query.text(kind.titleField).trimmed();
        if (!columnOfTitle.contains(title)) {
            if (kind.used == kind.columns.size()) throw ScriptError(noColumnLeft.text().arg(title));
            grid.column(columnOfTitle[title] = kind.columns[kind.used++]).Title = title;
        }
        // A later record with the same key and title replaces the value; nothing is added up.
        grid.setCell(columnOfTitle[title], row, query.text(kind.valueField));
    }
    for (const CostKind& kind : kinds)
        for (size_t place = 0; place < kind.columns.size(); ++place)
            grid.column(kind.columns[place]).setVisible(place < kind.used);
    grid.columnsChanged();
}
