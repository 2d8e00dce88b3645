#include "sheets/GridImport.h"

#include "session/Services.h"
#include "session/UserPath.h"
#include "sheets/SheetReader.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/PastedFigures.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"

#include <QRegularExpression>

#include <ranges>

namespace {

constexpr int shownLetters = 40;
constexpr Phrase nothingTaken{u"هیچ سطری وارد نشد. این مقادیر با ستون خود سازگار نیستند:",
                              u"No row was imported. These values don't fit their columns:",
                              u"لم يتم استيراد أي سطر. هذه القيم لا تناسب أعمدتها:"};
constexpr Phrase problemLine{u"سطر %1، %2: %3", u"Row %1, %2: %3", u"السطر %1، %2: %3"};
constexpr Phrase emptySheet{u"این برگه سطری ندارد", u"The sheet has no rows", u"لا تحتوي الورقة على أسطر"};
constexpr Phrase noTitles{
    u"هیچ ستونی از این برگه به این پنجره نرفت. نام ستون‌های پنجره:",
    u"No column of this sheet goes to this window. Its columns are:",
    u"لا يذهب أي عمود من هذه الورقة إلى هذه النافذة. أعمدتها:"};
constexpr Phrase noColumn{u"ستون «%1» پیدا نشد", u"The column \"%1\" is missing", u"العمود «%1» غير موجود"};

bool isFilled(const QStringList& cells) {
    return !isBlank(cells);
}

}  // namespace

QString titlesOf(const GridTable& grid) {
    QStringList titles = titlesOn(grid).mid(1);
    titles.removeAll(QString());
    titles.removeAll(unnamed);
    return titles.join(Phrase{u"، ", u", ", u"، "}.text());
}

bool isWrittenDay(const QString& text) {
    static const QRegularExpression foreign(QStringLiteral(R"(\A\d{1,2}[-/.]\d{1,2}[-/.]\d{4}(\s+[\d:]+)?\z)"));
    TZyColumn day;
    day.ColumnType = EtDate;
    return !text.trimmed().isEmpty() && (fittingText(day, text) || text.trimmed().contains(foreign));
}

QString namesOfRows(const QStringList& rows) {
    constexpr int named = 4;
    QStringList names;
    for (const QString& row : rows.mid(0, named))
        names << QStringLiteral("\u2068%1\u2069").arg(row.size() > shownLetters ? row.left(shownLetters) + u'…' : row);
    if (rows.size() > named) names << QStringLiteral("…");
    return names.join(QStringLiteral("  |  "));
}

QList<int> columnsByPosition(const GridTable& grid) {
    QList<int> columns;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (!sameName(grid.column(index).FieldName, u"Selected")) columns += (index);
    return columns;
}

QList<int> columnsInOrder(const GridTable& grid, const QStringList& titles) {
    QList<int> columns;
    int next = 1;
    for (const QString& title : titles) {
        int index = next;
        while (index < grid.columnCount() && comparableText(grid.column(index).Title) != comparableText(title)) ++index;
        const bool found = index < grid.columnCount() && !title.trimmed().isEmpty();
        columns += (found ? index : 0);
        if (found) next = index + 1;
    }
    return columns;
}

bool updateFromSheet(GridTable& grid, const QList<QStringList>& sheet, const QString& keyName,
                     const QString& valueName) {
    constexpr int shownProblems = 5;
    const qsizetype top = std::ranges::find_if(sheet, isFilled) - sheet.begin();
    QStringList titles = sheet.value(top);
    for (QString& title : titles) title = comparableText(title);
    const TZyColumn *key = grid.ColumnByName(keyName), *target = grid.ColumnByName(valueName);
    const auto placeOf = [&](const TZyColumn* column) {
        return column ? titles.lastIndexOf(comparableText(column->Title)) : -1;
    };
    const qsizetype keyPlace = placeOf(key), valuePlace = placeOf(target);
    if (keyPlace < 0 || valuePlace < 0) {
        const TZyColumn* missing = keyPlace < 0 ? key : target;
        ShowInfoBox(noColumn.text().arg(missing ? missing->Title : keyPlace < 0 ? keyName : valueName));
        return false;
    }
    QList<std::pair<int, QString>> changes;
    QStringList problems;
    for (int row = 1; row < grid.rowCount() && top + row < sheet.size(); ++row) {
        const QStringList& cells = sheet[top + row];
        const std::optional<QString> own = fittingText(*key, key->ValueRow(row));
        if (!own || own->isEmpty() || own != fittingText(*key, cells.value(keyPlace))) continue;
        const QString text = cells.value(valuePlace);
        if (const auto value = listedText(grid, *target, text))
            changes.emplaceBack(row, *value);
        else
            problems += problemLine.text().arg(top + row + 1).arg(target->Title, text.left(shownLetters));
    }
    if (!problems.isEmpty()) {
        ShowInfoBox(nothingTaken + u'\n' + problems.mid(0, shownProblems).join(u'\n'));
        return false;
    }
    for (const auto& [row, value] : changes) grid.setShown(target->index(), row, value);
    if (!changes.isEmpty()) grid.Modify = true;
    return true;
}

SheetLines linesOfSheet(GridTable& grid, const QList<QStringList>& sheet, const QList<int>& columns) {
    SheetLines lines;
    if (sheet.isEmpty()) return lines;
    if (columns.isEmpty()) static_cast<ListLines&>(lines) = readLines({sheet.begin(), sheet.end()}, titlesOn(grid));
    if (!lines.titles.isEmpty()) return lines;
    lines = {{.all = {sheet.begin(), sheet.end()}}, columns};
    const qsizetype width = std::ranges::max(sheet, {}, &QStringList::size).size();
    for (QStringList& texts : lines.all) texts.resize(width);
    if (std::ranges::none_of(lines.all.front(), isFigure)) lines.titles = lines.all.front();
    for (size_t line = 0; line < lines.all.size(); ++line)
        if (lines.all[line] != lines.titles) lines.rows.push_back(line);
    return lines;
}

std::optional<TakenCells> fillFromSheet(GridTable& grid, const QList<QStringList>& sheet, const PastedInto& window,
                                        const QList<int>& columns) {
    if (std::ranges::none_of(sheet, isFilled)) return ShowInfoBox(emptySheet), std::nullopt;
    ListProposal list(grid, {}, window, linesOfSheet(grid, sheet, columns));
    if (!window.show(list)) return {};
    list.remember();
    TakenCells said{.areRowsKnown = list.areGiven(), .currency = list.currency(), .vat = list.vat()};
    for (const int column : list.places() | std::views::filter([](int place) { return place > 0; }))
        said.columns << column;
    if (said.columns.isEmpty()) return ShowInfoBox(noTitles + u'\n' + titlesOf(grid)), std::nullopt;
    std::vector<QStringList> rows;  // read while the former ones stand there, by which some figures are judged
    for (const size_t line : list.rows()) {
        rows.emplace_back(grid.columnCount());
        for (const int column : std::as_const(said.columns)) {
            const std::optional<QString> value = list.valueOf(line, list.placedAt(column));
            rows.back()[column] = value.value_or(QString());
            if (rows.back()[column].isEmpty()) said.silent << std::pair(column, int(rows.size()));
        }
    }
    grid.setRowCount(2);
    grid.Clear();
    for (size_t row = 1; row <= rows.size(); ++row) {
        if (row > 1) grid.AppendRow();
        for (const int column : std::as_const(said.columns)) grid.setShown(column, int(row), rows[row - 1][column]);
    }
    grid.Modify = true;
    grid.refresh();
    return said;
}

std::optional<TakenCells> ImportExcelSheetToGrid(int sheetNumber, const QString& fileName, GridTable& grid,
                                                 const PastedInto& window) {
    QList<QStringList> sheet = readSheet(userPath(fileName), sheetNumber);
    sheet.removeIf(isBlank);
    const ListProposal list(grid, {}, {}, linesOfSheet(grid, sheet));
    const bool isKnown = std::ranges::any_of(list.places(), [](int column) { return column > 0; });
    return fillFromSheet(grid, sheet, window, isKnown ? QList<int>() : columnsByPosition(grid));
}
