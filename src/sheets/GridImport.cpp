/*
 * Brings the rows of a sheet into a grid in two ways. updateFromSheet() changes one column where
 * row and key agree; enterSheet() hands the sheet to a grid that takes lists itself, or shows a
 * proposal and then replaces all rows. Both work out their new values before they write the first
 * one, so a misfit or a refusal leaves the grid as it was. Writing ends with Modify set.
 */
#include "sheets/GridImport.h"

#include "session/Services.h"
#include "session/UserPath.h"
#include "sheets/SheetReader.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/ListProposal.h"
#include "toolkit/values/SameWords.h"

#include <algorithm>

namespace {

constexpr Phrase nothingTaken{u"هیچ سطری وارد نشد. این مقادیر با ستون خود سازگار نیستند:",
                              u"No row was imported. These values don't fit their columns:",
                              u"لم يتم استيراد أي سطر. هذه القيم لا تناسب أعمدتها:"};
constexpr Phrase problemLine{u"سطر %1، %2: %3", u"Row %1, %2: %3", u"السطر %1، %2: %3"};
constexpr Phrase noColumn{u"ستون «%1» پیدا نشد", u"The column \"%1\" is missing", u"العمود «%1» غير موجود"};

}  // namespace

// Starts at 1, as the columns of fields do, and gives hidden ones too.
QStringList fieldsInOrder(const GridTable& grid) {
    QStringList fields;
    for (int index = 1; index < grid.columnCount(); ++index) fields << grid.column(index).FieldName;
    fields.removeIf([](const QString& field) { return sameName(field, u"Selected"); });
    return fields;
}

bool updateFromSheet(GridTable& grid, const QList<QStringList>& sheet, const QString& keyName,
                     const QString& valueName) {
    constexpr int shownProblems = 5, shownLetters = 40;
    const TZyColumn *key = grid.ColumnByName(keyName), *target = grid.ColumnByName(valueName);
    // An empty sheet gives no titles here, so it is reported as a missing column.
    QStringList titles = sheet.value(0);
    std::ranges::transform(titles, titles.begin(), comparableText);
    // The key is looked at first, and the first failure ends the call. A column that the grid
    // lacks is named as the caller wrote it, one that the sheet lacks by its title.
    for (const auto& [column, name] : {std::pair(key, keyName), std::pair(target, valueName)})
        if (!column || !titles.contains(comparableText(column->Title)))
            return ShowInfoBox(noColumn.text().arg(column ? column->Title : name)), false;
    // If a title stands twice in the sheet, its last column counts.
    const qsizetype keyPlace = titles.lastIndexOf(comparableText(key->Title)),
                    valuePlace = titles.lastIndexOf(comparableText(target->Title));
    QList<std::pair<int, QString>> changes;
    QStringList problems;
    // Row 0 holds the titles on both sides. Rows beyond the shorter side are left alone.
    for (int row = 1; row < std::min(grid.rowCount(), int(sheet.size())); ++row) {
        // Both keys go through fittingText(), so the same key written in two ways can still agree.
        // A row is passed over without a message if its key is empty or the sheet's key differs or
        // doesn't fit.
        const QString own = fittingText(*key, key->ValueRow(row)).value_or(QString()),
                      text = sheet[row].value(valuePlace);
        if (own.isEmpty() || own != fittingText(*key, sheet[row].value(keyPlace))) continue;
        // Nothing is written yet: one misfit must stop the whole import. Problems count rows as
        // the sheet does, so grid row 1 is reported as row 2.
        if (const auto value = listedText(grid, *target, text))
            changes.emplaceBack(row, *value);
        else
            problems += problemLine.text().arg(row + 1).arg(target->Title, text.left(shownLetters));
    }
    if (!problems.isEmpty())
        return ShowInfoBox(nothingTaken + u'\n' + problems.mid(0, shownProblems).join(u'\n')), false;
    for (const auto& [row, value] : changes) grid.setShown(target->index(), row, value);
    // Keeps a mark that an earlier change has set; a sheet without a matching row adds none and
    // still answers true.
    grid.Modify |= !changes.isEmpty();
    return true;
}

void enterSheet(GridTable& grid, QList<QStringList> sheet, PastedInto window, const QStringList& order) {
    // Blank rows go before the test, so a sheet of nothing else counts as empty.
    sheet.removeIf(isBlank);
    if (sheet.isEmpty()) return ShowInfoBox(emptySheet);
    const CopiedCells cells{.text = blockText(sheet), .fields = order, .isFile = true};
    auto* typed = dynamic_cast<TZyStringGrid*>(grid.face());
    // Such a grid enters the list in its own way, and the replacement below doesn't take place.
    if (typed && typed->takesLists()) return typed->enterList(cells);
    // `window` is this function's own copy, so the caller's stays unchanged.
    window.isUntyped = true;
    ListProposal list(grid, cells, window);
    if (!window.show(list)) return;
    list.remember();
    const std::vector<int> columns = list.filled();
    std::vector<QStringList> rows;  // read while the former ones stand there, by which some figures are judged
    // Each row gets one text per entry of `columns`, in the same order and empty where textFor()
    // has none, so rows[row][at] belongs to columns[at] below.
    for (const size_t line : list.rows()) {
        rows.emplace_back();
        for (const int column : columns) rows.back() << list.textFor(line, column).value_or(QString());
    }
    grid.setRowCount(2);
    grid.Clear();
    // Row 0 is for the titles and one row must remain even without data: three lines give 4 rows,
    // none gives 2.
    grid.setRowCount(int(std::max<size_t>(rows.size(), 1)) + 1);
    for (size_t row = 0; row < rows.size(); ++row)
        for (size_t at = 0; at < columns.size(); ++at)
            grid.setShown(columns[at], int(row) + 1, rows[row][qsizetype(at)]);
    grid.Modify = true;
    grid.refresh();
}

// The file is read in full before the grid is touched. No order of fields is given.
void ImportExcelSheetToGrid(int sheetNumber, const QString& fileName, GridTable& grid, const PastedInto& window) {
    enterSheet(grid, readSheet(userPath(fileName), sheetNumber), window);
}
