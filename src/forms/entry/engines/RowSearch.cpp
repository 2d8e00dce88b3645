/*
 * Filters the rows of a grid by the typed text and counts those left on show. Goods are first
 * sought by abbreviation in the company's database; if that shows no row, the words are sought in
 * the cells. Each pass sets the visibility of every data row afresh, so the second one undoes the
 * first.
 */
#include "forms/entry/engines/RowSearch.h"

#include "actions/engines/rows/BulkWrite.h"
#include "catalog/OwnQueries.h"
#include "sqlserver/Collation.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

namespace {

QStringList goodsAbbreviatedAs(const QString& word) {
    return companyQuery().ExecSQL(sql("Select MaterialCode From Material Where MaterialCode<>'' And %u In "
                                      "(Mokhafaf,Mokhafaf1,Mokhafaf2,Mokhafaf3,Mokhafaf4,Mokhafaf5,Mokhafaf6)",
                                      word),
                                  QStringLiteral("MaterialCode"));
}

bool oneCellHoldsAll(const GridTable& grid, int row, const QStringList& words) {
    return std::ranges::any_of(grid.screenColumns(), [&](int index) {
        if (index == 0) return false;
        // The search runs over the text as the editor would show it, with letters unified as in
        // the typed words.
        const QString text = sqlserver::withPersianLetters(editorText(grid.column(index), grid.cell(index, row)));
        return std::ranges::all_of(words,
                                   [&](const QString& word) { return text.contains(word, Qt::CaseInsensitive); });
    });
}

}  // namespace

int showRowsWith(GridTable& grid, const QString& typed, bool listsGoods) {
    QStringList words = SplitText(latinDigits(sqlserver::withPersianLetters(typed)), u"+");
    // "ab+" leaves the one word "ab". Without any word all data rows are shown.
    words.removeAll(QString());
    QStringList codes = listsGoods && !words.isEmpty() ? goodsAbbreviatedAs(typed.trimmed()) : QStringList();
    for (QString& code : codes) code = code.trimmed();

    const BulkWrite writing(grid);
    const auto keep = [&](const auto& matches) {
        int shown = 0;
        for (const int row : grid.dataRows()) {
            const bool stays = matches(row);
            grid.setRowHidden(row, !stays);
            shown += stays;
        }
        return shown;
    };
    const int code = grid.fieldIndex(u"MaterialCode");
    // An abbreviation may belong to goods that aren't in this grid. Then 0 rows are found, and the
    // search by words follows.
    if (const int found = codes.isEmpty() ? 0 : keep([&](int row) { return codes.contains(grid.cell(code, row)); }))
        return found;
    return keep([&](int row) { return words.isEmpty() || oneCellHoldsAll(grid, row, words); });
}
