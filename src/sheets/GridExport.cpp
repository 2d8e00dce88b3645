/*
 * Writes a grid's rows to files. Each export first settles a list of column indexes and then hands
 * it to writePlainSheet(), writeWorkbook() or writeText(). Indexes count from 1 in the definition,
 * and a negative one stands for a field that the grid lacks. Row 0 is the row of titles, so it
 * counts in each limit and range of rows. The exports differ in which columns they take, how they
 * name the file and what they do when the list is too long for an old sheet.
 */
#include "sheets/GridExport.h"

#include "catalog/FormInfo.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/UserPath.h"
#include "session/WholeFile.h"
#include "sheets/PlainSheet.h"
#include "sheets/TableText.h"
#include "sheets/Workbook.h"
#include "sqlserver/Error.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

#include <QDesktopServices>
#include <QDir>
#include <QUrl>

#include <climits>

namespace {

// What an old sheet holds, the row of titles included: a grid whose rowCount() is 65536 just fits.
constexpr int rowsOfSheet = 65536, columnsOfSheet = 256;
// The highest number that the four digits of ExcelNNNN hold.
constexpr int mostFiles = 9999;
constexpr Phrase folderFull{u"پوشه فایل های Excel پر است: \u2066%1\u2069", u"The folder of Excel files is full: %1",
                            u"مجلد ملفات Excel ممتلئ: \u2066%1\u2069"};
constexpr Phrase fileSaved{u"فایل Excel در مسیر \u2066%1\u2069 ذخیره گردید", u"The Excel file was saved as %1",
                           u"تم حفظ ملف Excel في \u2066%1\u2069"};

// The path of a file to write, in a folder that exists.
QString fileToWrite(const QString& name) {
    const QString path = userPath(name);
    QDir().mkpath(QFileInfo(path).path());
    return path;
}

// "List.xls" becomes "List.xlsx"; a name with another ending stays as it is. The folder is made on
// the way.
QString workbookName(const QString& name) {
    const QString path = fileToWrite(name);
    return path.endsWith(u".xls", Qt::CaseInsensitive) ? path + u'x' : path;
}

// Answers indexes in the order of the definition, whatever the order on the screen. Hidden columns
// are asked about too, so `wanted` has to refuse them where they don't belong.
template <class Wanted>
QList<int> columnsWhere(const GridTable& grid, Wanted&& wanted) {
    QList<int> columns;
    for (int index = 1; index < grid.columnCount(); ++index) {
        if (wanted(grid.column(index))) columns += index;
    }
    return columns;
}

bool isData(const TZyColumn& column) {
    return !sameName(column.FieldName, u"Selected");
}

// Column by column. Texts from `tooLong` letters on leave their cell empty.
bool writePlainSheet(const GridTable& grid, const QString& fileName, const QList<int>& columns, int tooLong = INT_MAX) {
    PlainSheetWriter sheet(fileToWrite(fileName));
    for (int col = 0; col < int(columns.size()); ++col) {
        // A missing field keeps an empty column, so the columns behind it don't move to the left.
        sheet.WriteXlsLabel(col, 0, columns[col] < 0 ? QString() : grid.column(columns[col]).Title);
    }
    for (int col = 0; col < int(columns.size()); ++col) {
        const TZyColumn* column = columns[col] >= 0 ? &grid.column(columns[col]) : nullptr;
        const bool hasNumbers = column && holdsNumbers(grid, column->index());
        // Two counters, because rows that aren't exported must leave no gap: if row 2 of 3 is
        // hidden, rows 1 and 3 land in sheet rows 1 and 2.
        for (int row = 1, sheetRow = 0; row < grid.rowCount(); ++row) {
            if (!isExported(grid, row)) continue;
            ++sheetRow;
            const QString value = column ? exportedText(grid, column->index(), row) : QString();
            // The order matters: a value goes in as a number where it can, an amount that can't
            // goes in as text without separators whatever its length, and the limit applies to the
            // remaining texts. With a limit of 100, 99 letters are written and 100 are not.
            if (const auto number = hasNumbers ? exactNumber(*column, value) : std::nullopt) {
                sheet.WriteXlsNumber(col, sheetRow, *number);
            } else if (column && column->ColumnType == EtCurency) {
                sheet.WriteXlsLabel(col, sheetRow, StripSeparators(value));
            } else if (value.trimmed().size() < tooLong) {
                sheet.WriteXlsLabel(col, sheetRow, value);
            }
        }
    }
    sheet.finish();
    return true;
}

// The mark at its start tells office programs that it is UTF-8.
void writeText(const QString& file, const QString& text) {
    // The first step that fails ends the chain, and its reason goes into the error. An older file
    // of this name stays in place until commit() succeeds.
    WholeFile saved(file);
    if (!saved.open(QIODevice::WriteOnly) || saved.write("\xEF\xBB\xBF" + text.toUtf8()) < 0 || !saved.commit())
        throw sqlserver::Error(sqlserver::ErrorKind::Storage, file + QStringLiteral(": ") + saved.errorString());
}

}  // namespace

bool ExportGridToXls(const GridTable& grid, const QString& fileName) {
    return writePlainSheet(grid, fileName, columnsWhere(grid, isData));
}

// "Filled" is judged by the current row alone, yet the chosen columns are written for all exported
// rows.
bool ExportGridToXlsMarked(const GridTable& grid, const QString& fileName) {
    const auto isFilled = [](const TZyColumn& column) { return isData(column) && !column.Value().isEmpty(); };
    return writePlainSheet(grid, fileName, columnsWhere(grid, isFilled), 100);
}

bool ExportGridFieldsToXls(const GridTable& grid, const QString& fileName, const QString& fieldList) {
    QList<int> columns;
    // The order of the list is that of the file, and a field named twice is written twice.
    for (const QString& field : fieldList.split(u',')) columns += grid.fieldIndex(field);
    return writePlainSheet(grid, fileName, columns);
}

bool ExportGridToXlsChosen(TFormInfo& form, GridTable& grid, const QString& fileName) {
    // The choice comes back as field names joined by hyphens; an empty one ends the export before
    // any file is touched.
    const QStringList chosen = services().chooseColumns(form, grid).split(u'-', Qt::SkipEmptyParts);
    if (chosen.isEmpty()) return false;
    // A hidden second column of a field belongs to the filter and is empty.
    const auto isChosen = [&](const TZyColumn& column) {
        return chosen.contains(column.FieldName) &&
               (column.Visible() || grid.fieldIndex(column.FieldName) == column.index());
    };
    const QList<int> columns = columnsWhere(grid, isChosen);
    const bool isPlain = grid.rowCount() <= rowsOfSheet;  // a longer list has room in a workbook only
    // For a plain sheet this path serves the message only. writePlainSheet() gets the name, as it
    // resolves the path and makes the folder itself.
    const QString file = isPlain ? userPath(fileName) : workbookName(fileName);
    if (isPlain)
        writePlainSheet(grid, fileName, columns, 200);
    else
        writeWorkbook(file, grid, {{QStringLiteral("Export"), columns, 0, grid.rowCount() - 1}});
    tellOfFile(fileSaved, file);
    return true;
}

bool ExportGridToExcelApp(const GridTable& grid, const QString& sheetName, const QString& fileName) {
    // Taken from the screen, so unlike the exports above this one follows the columns and the
    // order that the user sees.
    const auto& shown = grid.screenColumns();
    writeWorkbook(workbookName(fileName), grid,
                  {{sheetName, QList<int>(shown.begin(), shown.end()), 0, grid.rowCount() - 1}});
    return true;
}

bool ExportGridToExcelBooks(const GridTable& grid, const QString& sheetName, const QString& fileName, bool keepOpen) {
    const auto& shown = grid.screenColumns();
    const QList<int> columns(shown.begin(), shown.end());
    const QFileInfo first(workbookName(fileName));
    QStringList files;
    // Rows are split over files and columns over the sheets of each. With a rowCount() of 70000
    // and 300 columns, the files hold rows 0 to 65535 and 65536 to 69999, and each has one sheet
    // of 256 columns and one of 44.
    for (int row = 0; row < grid.rowCount(); row += rowsOfSheet) {
        QList<SheetPart> sheets;
        for (int col = 0; col < int(columns.size()); col += columnsOfSheet) {
            sheets += {sheetName + QString::number(sheets.size() + 1), columns.mid(col, columnsOfSheet), row,
                       std::min(row + rowsOfSheet, grid.rowCount()) - 1};
        }
        // The first file takes the name asked for; the further ones look for a free name. Each is
        // written before the next name is sought, so that its own name is taken by then.
        files += files.isEmpty() ? first.filePath()
                                 : freeFileName(first.path(), first.completeBaseName(), QStringLiteral(".xlsx"));
        writeWorkbook(files.last(), grid, sheets);
    }
    // Opened after the last one is written, so an error on the way opens none.
    for (const QString& file : std::as_const(files)) {
        if (keepOpen) QDesktopServices::openUrl(QUrl::fromLocalFile(file));
    }
    return true;
}

QString exportShownColumns(const GridTable& grid, ExportFormat format, const QString& title) {
    // In the order of ExportFormat, whose value is the index; a new format needs its ending at the
    // same place. A .doc file gets the same HTML as a page.
    constexpr const char* endings[] = {".xlsx", ".doc", ".html", ".txt"};
    const QString name = QStringLiteral("Export");
    const QString file = freeFileName(exportFolder(), name, QString::fromLatin1(endings[int(format)]));
    const QList<int> columns =
        columnsWhere(grid, [](const TZyColumn& column) { return column.RealCol() > 0 && isData(column); });
    if (format == ExportFormat::Workbook)
        writeWorkbook(file, grid, {{name, columns, 0, grid.rowCount() - 1}});
    else
        writeText(file, format == ExportFormat::Text ? tabbedText(grid, columns) : htmlPage(grid, columns, title));
    return file;
}

void GetNewExcelFileName(QString& fileName) {
    const QDir folder(exportFolder());
    for (int number = 1; number <= mostFiles; ++number) {
        fileName = folder.filePath(QStringLiteral("Excel%1.xls").arg(number, 4, 10, QLatin1Char('0')));
        // The name with an x is tested too, since workbookName() turns Excel0001.xls into
        // Excel0001.xlsx and would write over that file.
        if (!QFileInfo::exists(fileName) && !QFileInfo::exists(fileName + u'x')) return;
    }
    throw sqlserver::Error(sqlserver::ErrorKind::Storage, folderFull.text().arg(folder.path()));
}

QString exportFolder() {
    const QString chosen = ResolvePlaceholder(QStringLiteral("[PathExcel]")).trimmed();
    // An answer that is just the placeholder's own name counts as no setting.
    const bool isSet = !chosen.isEmpty() && chosen.compare(u"pathexcel", Qt::CaseInsensitive) != 0;
    const QString own =
        QStringLiteral("C:\\MyExcel\\%1").arg(session().CurrentUserId);  // nobody is led to others' files
    // The first folder that exists or can be made wins: the one set, then the user's own. If
    // neither can be had, the root below is the last resort.
    for (const QString& name : {isSet ? chosen : QString(), own}) {
        const QString folder = name.isEmpty() ? QString() : userPath(name);
        if (!folder.isEmpty() && QDir().mkpath(folder)) return folder;
    }
    return mappedPath(QStringLiteral("C:\\"));
}
