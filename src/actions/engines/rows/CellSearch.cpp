/*
 * Finds the cells that match the search dialog and moves the cursor to them. askCellSearch turns
 * the confirmed dialog into a CellSearch, Finder walks the grid from a given place, and goToHit
 * selects the cell and leaves the search and its column in the window. goToNextHit goes on from
 * these, so the window must be a SearchedWindow, or the cast throws.
 */
#include "actions/engines/rows/CellSearch.h"

#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypingRules.h"

namespace {

constexpr Phrase foundIn{u"مورد جستجو \"%1\" در ستون \"%2\" پیدا گردید",
                         u"Search item \"%1\" has been found on column \"%2\"",
                         u"تم العثور على \"%1\" في العمود \"%2\""};

struct Place {
    int col, row;  // column and row on the screen
};

class Finder {
public:
    Finder(const GridTable& grid, const CellSearch& search) : m_grid(grid), m_asked(search.asked) {
        // Keeps screen columns in rising order, so that hits follow each other as they stand on
        // the screen.
        for (int col = 1; col < grid.VisibleColumn(); ++col)
            if (search.fields.contains(grid.column(grid.RealToColumn(col)).FieldName)) m_cols.push_back(col);
    }

    // The first hit behind `start`, or before it. Rows that a filter hides are passed over.
    std::optional<Place> after(Place start, int direction) const {
        // The walk ends at the first or last row and doesn't go round.
        for (int row = start.row; row >= 1 && row < m_grid.rowCount(); row += direction) {
            if (m_grid.rowState(row).Hidden) continue;
            for (size_t step = 0; step < m_cols.size(); ++step) {
                const int col = m_cols[direction > 0 ? step : m_cols.size() - 1 - step];
                // In the start row only cells beyond the start count. Going back from column 3,
                // column 4 gives -1 and is skipped, while column 2 gives 1 and is tried.
                if (row == start.row && (col - start.col) * direction <= 0) continue;
                const int index = m_grid.RealToColumn(col);
                const QString text = m_grid.cell(index, row);
                if (!text.isEmpty() && m_asked.finds(text, numberPlace(m_grid.column(index)).isMoney))
                    return Place{col, row};
            }
        }
        return {};
    }

private:
    // Both are references, so the grid and the search must outlive the Finder.
    const GridTable& m_grid;
    const TFrmSearchSarfasl& m_asked;
    std::vector<int> m_cols;
};

void goToHit(const Call& call, const CellSearch& search, std::optional<Place> hit, const SearchRule& rule) {
    auto& window = dynamic_cast<SearchedWindow&>(call.window);
    window.showNotice({});
    if (!hit) return sayNoHit();
    GridTable& grid = call.grid();
    const TZyColumn& column = *grid.ColumnByCol(hit->col);
    const QString field = column.FieldName, title = column.Title.simplified();
    // Stored before the move: if the current cell refuses to be left, "next" already looks for the
    // new text, though LastCol is still the old one.
    window.lastSearch = search;
    if (!grid.select(hit->col, hit->row)) return;  // the current cell refused to be left
    call.window.focusCell(field, hit->row);
    window.LastCol = hit->col;
    if (rule.tellsColumn) window.showNotice(foundIn.text().arg(search.asked.text(), title));
}

}  // namespace

std::optional<CellSearch> askCellSearch(const Call& call, const SearchRule& rule) {
    GridTable& grid = call.grid();
    const QString& table = call.form.TableName;
    const bool english = rule.mayAskEnglish && call.form.OnEdit.Param1.trimmed() == u"Eng";
    const QString statement = FrmSearchSarfasl().ShowForm(grid, table, table + QStringLiteral("Name"),
                                                          QStringLiteral("Show"), QString::number(english));
    call.result = statement.isEmpty() ? QString() : FrmSearchSarfasl().text();
    if (call.result.isEmpty()) return {};
    CellSearch search{FrmSearchSarfasl(), {}};
    for (int index = 1; index < grid.columnCount(); ++index)
        if (rule.everyColumn || search.asked.searches(grid.column(index)))
            search.fields += grid.column(index).FieldName;
    return search;
}

void goToFirstHit(const Call& call, const CellSearch& search, const SearchRule& rule) {
    // Column 0 lies before the first column searched, so row 1 is looked through from its start.
    goToHit(call, search, Finder(call.grid(), search).after({0, 1}, 1), rule);
}

void goToNextHit(Call& call, const int& direction) {
    const auto& window = dynamic_cast<SearchedWindow&>(call.window);
    // A copy, because goToHit assigns to window.lastSearch while it still reads the search.
    const CellSearch search = window.lastSearch;
    // Without an earlier hit in this window there is nothing to go on with.
    if (search.asked.text().isEmpty()) return;
    const Place start{window.LastCol, call.grid().currentRow()};
    // The default rule applies here, so the hit is named in the status bar whatever the first
    // search was told.
    goToHit(call, search, Finder(call.grid(), search).after(start, direction), {});
}

std::vector<int> rowsWithHit(const GridTable& grid, const CellSearch& search) {
    const Finder finder(grid, search);
    std::vector<int> rows;
    // Each step goes on at the start of the row below the hit, so a row with several hits is
    // listed once.
    for (auto hit = finder.after({0, 1}, 1); hit; hit = finder.after({0, hit->row + 1}, 1)) rows.push_back(hit->row);
    return rows;
}

void sayNoHit() {
    ShowDialogBox({}, messageText(messages::nothingFound), BoxIcon::Information, BoxButtons::One);
}
