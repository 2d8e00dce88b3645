#include "sheets/GridImport.h"

#include "session/Services.h"
#include "session/UserPath.h"
#include "sheets/SheetReader.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/ListProposal.h"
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

QStringList fieldsInOrder(const GridTable& grid) {
    QStringList fields;
    for (int index = 1; index < grid.columnCount(); ++index) fields << grid.column(index).FieldName;
    fields.removeIf([](const QString& field) { return sameName(field, u"Selected"); });
    return fields;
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

void enterSheet(GridTable& grid, QList<QStringList> sheet, PastedInto window, const QStringList& order) {
    if (order.isEmpty()) sheet.removeIf(isBlank);
    if (std::ranges::none_of(sheet, isFilled)) return ShowInfoBox(emptySheet);
    const CopiedCells cells{.text = blockText(sheet), .fields = order, .isFile = true};
    auto* typed = dynamic_cast<TZyStringGrid*>(grid.face());
    if (typed && typed->takesLists()) return typed->enterList(cells);
    window.isUntyped = true;
    ListProposal list(grid, cells, window);
    if (!window.show(list)) return;
    list.remember();
    const std::vector<int> columns = list.filled();
    std::vector<QStringList> rows;  // read while the former ones stand there, by which some figures are judged
    for (const size_t line : list.rows()) {
        rows.emplace_back();
        for (const int column : columns) rows.back() << list.textFor(line, column).value_or(QString());
    }
    grid.setRowCount(2);
    grid.Clear();
    for (size_t row = 1; row <= rows.size(); ++row) {
        if (row > 1) grid.AppendRow();
        for (size_t at = 0; at < columns.size(); ++at)
            grid.setShown(columns[at], int(row), rows[row - 1][qsizetype(at)]);
    }
    grid.Modify = true;
    grid.refresh();
}

void ImportExcelSheetToGrid(int sheetNumber, const QString& fileName, GridTable& grid, const PastedInto& window) {
    enterSheet(grid, readSheet(userPath(fileName), sheetNumber), window);
}
