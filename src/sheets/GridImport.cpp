#include "sheets/GridImport.h"

#include "session/Services.h"
#include "session/UserPath.h"
#include "sheets/ImportWindow.h"
#include "sheets/SheetReader.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/table/TitledList.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TotalWord.h"
#include "toolkit/values/WrittenNumber.h"

#include <QRegularExpression>

#include <ranges>

namespace {

constexpr int shownProblems = 5, shownLetters = 40;
constexpr Phrase nothingTaken{u"هیچ سطری وارد نشد. این مقادیر با ستون خود سازگار نیستند:",
                              u"No row was imported. These values don't fit their columns:",
                              u"لم يتم استيراد أي سطر. هذه القيم لا تناسب أعمدتها:"};
constexpr Phrase problemLine{u"سطر %1، %2: %3", u"Row %1, %2: %3", u"السطر %1، %2: %3"};
constexpr Phrase emptySheet{u"این برگه سطری ندارد", u"The sheet has no rows", u"لا تحتوي الورقة على أسطر"};
constexpr Phrase noTitles{
    u"سطر اول این برگه نام هیچ ستونی از این پنجره را ندارد. نام ستون‌ها:",
    u"The first row of this sheet names no column of this window. Its columns are:",
    u"لا يسمي السطر الأول من هذه الورقة أي عمود في هذه النافذة. أعمدتها:"};
constexpr Phrase repeatedTitles{
    u"هیچ سطری وارد نشد. این عنوان‌ها چند بار در فایل آمده‌اند: %1\nتنها ستون‌هایی را نگه دارید که مبلغ آن‌ها را می‌خواهید",
    u"No row was imported. These titles stand in the sheet more than once: %1\nKeep only the columns whose amounts are meant",
    u"لم يتم استيراد أي سطر. تكررت هذه العناوين في الورقة: %1\nأبقِ الأعمدة التي تريد مبالغها فقط"};
constexpr Phrase noColumn{u"ستون «%1» پیدا نشد", u"The column \"%1\" is missing", u"العمود «%1» غير موجود"};

// What a spreadsheet shows where a formula failed fits no column.
bool isErrorValue(const QString& text) {
    static const QStringList errors = {"#DIV/0!", "#N/A",    "#NAME?",  "#NULL!", "#NUM!",
                                       "#REF!",   "#VALUE!", "#SPILL!", "#CALC!"};
    return text.startsWith(u'#') && errors.contains(text);
}

// What the column holds already is no slip: a list comes back as it left.
bool isSlipOfSign(const GridTable& grid, const TZyColumn& column, const QString& value) {
    const auto isStored = [&](int row) { return amountOrZero(column.ValueRow(row)) == amountOrZero(value); };
    return refusesSign(column, value) && std::ranges::none_of(std::views::iota(1, grid.rowCount()), isStored);
}

bool tellProblems(const QStringList& problems) {
    if (!problems.isEmpty()) ShowInfoBox(nothingTaken + u'\n' + problems.mid(0, shownProblems).join(u'\n'));
    return !problems.isEmpty();
}

QString textOfRow(QStringList cells) {
    cells.removeAll(QString());
    return cells.join(u' ').simplified();
}

// A trial balance has "Debit" for the opening, the turnover and the closing: only the user knows which one is meant.
bool tellRepeatedAmounts(const GridTable& grid, const QStringList& titles, const QList<int>& columns) {
    QStringList unused, repeated;
    const int count = int(std::min(titles.size(), columns.size()));
    for (int col = 0; col < count; ++col)
        if (columns[col] == 0) unused << comparableText(titles[col]);
    for (int col = 0; col < count; ++col)
        if (columns[col] > 0 && grid.column(columns[col]).isNumber() && !titles[col].trimmed().isEmpty() &&
            unused.contains(comparableText(titles[col])))
            repeated << titles[col].simplified();
    if (!repeated.isEmpty()) ShowInfoBox(repeatedTitles.text().arg(namesOfRows(repeated)));
    return !repeated.isEmpty();
}

bool isSum(const GridTable& grid, const QStringList& cells, const QList<int>& columns) {
    return isLineOfSums(cells, [&](qsizetype place) {
        const int column = columns.value(place);
        if (column == 0) return CellHolds::Nothing;
        return grid.column(column).isNumber() ? CellHolds::Amount : CellHolds::Text;
    });
}

int titleRow(const QList<QStringList>& sheet) {
    const auto isFilled = [](const QStringList& cells) { return !textOfRow(cells).isEmpty(); };
    return int(std::find_if(sheet.begin(), sheet.end(), isFilled) - sheet.begin());
}

}  // namespace

QString titlesOf(const GridTable& grid, const QList<int>& without) {
    QStringList titles;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TZyColumn& column = grid.column(index);
            column.Visible() && column.RowTops() == 0 && !without.contains(index))
            titles += column.Title.simplified();
    titles.removeAll(QString());
    return titles.join(Phrase{u"، ", u", ", u"، "}.text());
}

std::optional<QString> valueFromSheet(const TZyColumn& column, const QString& text) {
    return isErrorValue(text) ? std::nullopt : fittingText(column, column.ColumnType == EtTime ? text.left(5) : text);
}

bool isWrittenDay(const QString& text) {
    static const QRegularExpression foreign(QStringLiteral(R"(\A\d{1,2}[-/.]\d{1,2}[-/.]\d{4}(\s+[\d:]+)?\z)"));
    TZyColumn day;
    day.ColumnType = EtDate;
    return !text.trimmed().isEmpty() && (valueFromSheet(day, text) || text.trimmed().contains(foreign));
}

QString namesOfRows(const QStringList& rows) {
    constexpr int named = 4;
    QStringList names;
    for (const QString& row : rows.mid(0, named))
        names << QStringLiteral("\u2068%1\u2069").arg(row.size() > shownLetters ? row.left(shownLetters) + u'…' : row);
    if (rows.size() > named) names << QStringLiteral("…");
    return names.join(QStringLiteral("  |  "));
}

TitledColumns columnsByTitle(GridTable& grid, const QList<QStringList>& sheet, const CodesInBooks& inBooks) {
    constexpr int tellingRows = 200;  // enough to tell codes from figures
    const int top = titleRow(sheet);
    const QStringList titles = sheetTitles(sheet);
    std::vector<QStringList> rows{titles};
    for (const QStringList& cells : sheet.mid(top + 1, tellingRows)) rows.push_back(cells);
    const qsizetype named = countNamed(grid, titles), filled = titles.size() - titles.count(QString());
    if (named < std::min<qsizetype>(filled, 2) && !haveTitles(grid, 1, rows)) return {QList<int>(titles.size(), 0)};
    const TitledList list = arrangedByTitles(grid, rows, 1, Targets::All, inBooks);
    return {QList<int>(list.columns.begin(), list.columns.end()), list.question};
}

QList<int> columnsByPosition(const GridTable& grid, int count) {
    QList<int> columns;
    for (int index = 1; index < grid.columnCount() && columns.size() < count; ++index) {
        if (!sameName(grid.column(index).FieldName, u"Selected")) columns += index;
    }
    return columns;
}

QList<int> columnsInOrder(const GridTable& grid, const QStringList& titles) {
    QList<int> columns;
    int next = 1;
    for (const QString& title : titles) {
        int index = next;
        while (index < grid.columnCount() && comparableText(grid.column(index).Title) != comparableText(title)) ++index;
        const bool found = index < grid.columnCount() && !title.trimmed().isEmpty();
        columns += found ? index : 0;
        if (found) next = index + 1;
    }
    return columns;
}

QStringList dropHead(GridTable& grid, QList<QStringList>& sheet) {
    const qsizetype titles = titleLine(grid, sheet);
    QStringList head;
    for (qsizetype above = 0; above < titles; ++above)
        if (const QString text = textOfRow(std::exchange(sheet[above], {})); !text.isEmpty()) head << text;
    if (titles < sheet.size()) joinNames(std::span(sheet).subspan(size_t(titles)));
    return head;
}

QStringList sheetTitles(const QList<QStringList>& sheet) {
    QStringList titles = sheet.value(titleRow(sheet));
    for (const QStringList& cells : sheet) titles.resize(std::max(titles.size(), cells.size()));
    return titles;
}

bool updateFromSheet(GridTable& grid, const QList<QStringList>& sheet, const QString& keyName,
                     const QString& valueName) {
    QStringList titles = sheetTitles(sheet);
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
    const int top = titleRow(sheet);
    for (int row = 1; row < grid.rowCount() && top + row < sheet.size(); ++row) {
        const QStringList& cells = sheet[top + row];
        const std::optional<QString> own = fittingText(*key, key->ValueRow(row));
        if (!own || own->isEmpty() || own != valueFromSheet(*key, cells.value(keyPlace))) continue;
        const QString text = cells.value(valuePlace);
        if (const auto value = valueFromSheet(*target, text); value && !isSlipOfSign(grid, *target, *value))
            changes.emplaceBack(row, *value);
        else
            problems += problemLine.text().arg(top + row + 1).arg(target->Title, text.left(shownLetters));
    }
    if (tellProblems(problems)) return false;
    for (const auto& [row, value] : changes) grid.setShown(target->index(), row, value);
    if (!changes.isEmpty()) grid.Modify = true;
    return true;
}

bool fillFromSheet(GridTable& grid, const QList<QStringList>& sheet, const QList<int>& columns, const QStringList& head,
                   EmptyRows emptyRows, const QString& question) {
    SheetImport import{.columns = {}, .rows = {}, .ignored = {}, .leftOut = head};
    QStringList problems;
    const int top = titleRow(sheet);
    const QStringList titles = sheet.value(top);
    if (tellRepeatedAmounts(grid, titles, columns)) return false;
    if (!question.isEmpty() && !confirm(question)) return false;
    for (int col = 0; col < int(titles.size()); ++col) {
        if (columns.value(col) == 0 && !titles[col].trimmed().isEmpty()) import.ignored += titles[col].simplified();
    }
    for (const int index : columns) {
        if (index > 0) import.columns += index;
    }
    for (int row = top + 1; row < int(sheet.size()); ++row) {
        if (emptyRows == EmptyRows::LeftOut && textOfRow(sheet[row]).isEmpty()) continue;
        if (sheet[row] == titles) {  // on top of each page
            import.leftOut << textOfRow(titles);
            continue;
        }
        if (isSum(grid, sheet[row], columns)) {
            import.leftOut << textOfRow(sheet[row]);
            continue;
        }
        QStringList values;
        for (int col = 0; col < int(columns.size()); ++col) {
            if (columns[col] == 0) continue;
            const TZyColumn& column = grid.column(columns[col]);
            const QString text = sheet[row].value(col);
            const std::optional<QString> value = valueFromSheet(column, text);
            if (!value || isSlipOfSign(grid, column, *value))
                problems += problemLine.text().arg(row + 1).arg(column.Title, text.left(shownLetters));
            values += value.value_or(QString());
        }
        import.rows += values;
    }
    if (tellProblems(problems)) return false;
    if (import.rows.isEmpty() || import.columns.isEmpty()) {
        ShowInfoBox(import.rows.isEmpty() ? emptySheet.text() : noTitles + u'\n' + titlesOf(grid));
        return false;
    }
    const auto& preview = services().importPreview;
    if (!(preview ? preview(grid, import) : showImportWindow(grid, import))) return false;

    grid.setRowCount(2);
    grid.Clear();
    for (int row = 2; row <= int(import.rows.size()); ++row) grid.AppendRow();
    for (int row = 0; row < int(import.rows.size()); ++row) {
        for (int col = 0; col < int(import.columns.size()); ++col) {
            grid.setShown(import.columns[col], row + 1, import.rows[row][col]);
        }
    }
    grid.Modify = true;
    grid.refresh();
    return true;
}

void ImportExcelSheetToGrid(int sheetNumber, const QString& fileName, GridTable& grid) {
    QList<QStringList> sheet = readSheet(userPath(fileName), sheetNumber);
    const QStringList head = dropHead(grid, sheet);
    TitledColumns titled = columnsByTitle(grid, sheet);
    if (const qsizetype count = titled.columns.size(); titled.columns.count(0) == count)
        titled = {columnsByPosition(grid, int(count))};
    fillFromSheet(grid, sheet, titled.columns, head, EmptyRows::LeftOut, titled.question);
}
