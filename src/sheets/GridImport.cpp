#include "sheets/GridImport.h"

#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "sheets/ImportWindow.h"
#include "sheets/SheetReader.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int shownProblems = 5, shownLetters = 40;
constexpr Phrase nothingTaken{u"هیچ سطری وارد نشد. این مقادیر با ستون خود سازگار نیستند:",
                              u"No row was imported. These values don't fit their columns:",
                              u"لم يتم استيراد أي سطر. هذه القيم لا تناسب أعمدتها:"};
constexpr Phrase problemLine{u"سطر %1، %2: %3", u"Row %1, %2: %3", u"السطر %1، %2: %3"};
constexpr Phrase emptySheet{u"این برگه سطری ندارد", u"The sheet has no rows", u"لا تحتوي الورقة على أسطر"};

// Titles differ in letters that look alike, and in line breaks.
QString comparable(const QString& title) {
    return persianLetters(title).replace(u'ی', u'ي').simplified().toCaseFolded();
}

QString fromSheet(const TZyColumn& column, const QString& text) {
    if (column.ColumnType == EtTime) return text.left(5);
    const QDate date = column.isDate() ? QDate::fromString(text.left(10), QStringLiteral("yyyy/MM/dd")) : QDate();
    const bool otherCalendar = date.isValid() && date.year() > 1700;
    return otherCalendar ? DateToCalendarText(date) : text;
}

// What a spreadsheet shows where a formula failed fits no column.
bool isErrorValue(const QString& text) {
    static const QStringList errors = {"#DIV/0!", "#N/A",    "#NAME?",  "#NULL!", "#NUM!",
                                       "#REF!",   "#VALUE!", "#SPILL!", "#CALC!"};
    return text.startsWith(u'#') && errors.contains(text);
}

int titleRow(const QList<QStringList>& sheet) {
    const auto isFilled = [](const QStringList& cells) { return !cells.join(QString()).trimmed().isEmpty(); };
    return int(std::find_if(sheet.begin(), sheet.end(), isFilled) - sheet.begin());
}

}  // namespace

QList<int> columnsByTitle(const GridTable& grid, const QStringList& titles) {
    QList<int> columns;
    for (const QString& title : titles) {
        const QString wanted = comparable(title);
        int found = 0;
        for (int index = 1; index < grid.columnCount() && found == 0 && !wanted.isEmpty(); ++index) {
            const TZyColumn& column = grid.column(index);
            const bool same = wanted == comparable(column.Title) || sameName(title.trimmed(), column.FieldName);
            if (same && !columns.contains(index)) found = index;
        }
        columns += found;
    }
    return columns;
}

QList<int> columnsByPosition(const GridTable& grid, int count) {
    QList<int> columns;
    for (int index = 1; index < grid.columnCount() && columns.size() < count; ++index) {
        if (!sameName(grid.column(index).FieldName, u"Selected")) columns += index;
    }
    return columns;
}

bool fillFromSheet(GridTable& grid, const QList<QStringList>& sheet, const QList<int>& columns) {
    SheetImport import;
    QStringList problems;
    const QStringList titles = sheet.value(titleRow(sheet));
    for (int col = 0; col < int(titles.size()); ++col) {
        if (columns.value(col) == 0 && !titles[col].trimmed().isEmpty()) import.ignored += titles[col].simplified();
    }
    for (const int index : columns) {
        if (index > 0) import.columns += index;
    }
    for (int row = titleRow(sheet) + 1; row < int(sheet.size()); ++row) {
        QStringList values;
        for (int col = 0; col < int(columns.size()); ++col) {
            if (columns[col] == 0) continue;
            const TZyColumn& column = grid.column(columns[col]);
            const QString text = sheet[row].value(col);
            const std::optional<QString> value =
                isErrorValue(text) ? std::nullopt : fittingText(column, fromSheet(column, text));
            if (!value) problems += problemLine.text().arg(row + 1).arg(column.Title, text.left(shownLetters));
            values += value.value_or(QString());
        }
        import.rows += values;
    }
    if (!problems.isEmpty()) {
        problems = problems.mid(0, shownProblems);
        ShowInfoBox(nothingTaken + u'\n' + problems.join(u'\n'));
        return false;
    }
    if (import.rows.isEmpty() || import.columns.isEmpty()) {
        ShowInfoBox(emptySheet);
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
    const QList<QStringList> sheet = readSheet(userPath(fileName), sheetNumber);
    QList<int> columns = columnsByTitle(grid, sheet.value(titleRow(sheet)));
    if (columns.count(0) == columns.size()) columns = columnsByPosition(grid, int(columns.size()));
    fillFromSheet(grid, sheet, columns);
}
