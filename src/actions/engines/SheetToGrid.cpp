/*
 * Brings an Excel sheet into the current grid. Control runs from the rights check through
 * unpacking the parameters and choosing a file to reading the sheet and handing it to the filler
 * that suits the kind of match. The second and third parameters have two uses: they name folders
 * for the dialog, or, when rows are matched by key, they go to the update.
 */
#include "actions/engines/SheetToGrid.h"

#include "actions/engines/Refusals.h"
#include "dialogs/FileChooser.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sheets/GridExport.h"
#include "sheets/GridImport.h"
#include "sheets/SheetReader.h"

#include <QDir>
#include <QFile>

namespace {

constexpr Phrase chooseSheet{u"انتخاب فایل Excel", u"Choose the Excel file", u"اختر ملف Excel"},
    tooNarrow{u"فایل ورودی ناقص می باشد\nدر زمان خروجی اکسل تمام ستون ها باید انتخاب شود ",
              u"The file is incomplete.\nAll columns must be chosen when it is exported.",
              u"الملف ناقص.\nيجب اختيار كل الأعمدة عند التصدير."};
const QString sheetFiles = QStringLiteral(
    "Microsoft Office Excel (All) (*.xls *.xlsx);;Microsoft Office Excel (2003) (*.xls);;"
    "Microsoft Office Excel (2007) (*.xlsx)");

// Splits a first parameter such as "a,b,c" over all three. With more than three items just the
// first is kept and the other two parameters are emptied.
void unpack(Call& call) {
    if (!call.p1.contains(u',')) return;
    const Items items = commaItems(call.p1);
    const bool fits = items.size() <= 3;
    call.p1 = items[0];
    call.p2 = fits ? items.value(1).trimmed() : QString();
    call.p3 = fits ? items.value(2).trimmed() : QString();
}

QString ownFolder(const Call& call, SheetMatch match) {
    QString path = QStringLiteral("MyExcel\\%1\\%2").arg(call.form.ObjectId).arg(session().CurrentUserId);
    if (match != SheetMatch::ByKey && !call.p2.isEmpty()) {
        path += u'\\' + call.value(call.p2);
        if (!call.p3.isEmpty()) path += u'\\' + call.value(call.p3);
    }
    return mappedPath(path);
}

// The first line of a folder's Readme.txt tells the user which file is wanted.
QString titleIn(const QString& folder) {
    QFile readme(QDir(folder).filePath(QStringLiteral("Readme.txt")));
    const QString line = readme.open(QIODevice::ReadOnly) ? QString::fromUtf8(readme.readLine()).trimmed() : QString();
    return line.isEmpty() ? chooseSheet.text() : line;
}

QString chooseFile(const Call& call, SheetMatch match) {
    static QString lastFolder;
    const bool hasOwnFolder = !call.p1.trimmed().isEmpty();
    QString folder = hasOwnFolder ? ownFolder(call, match) : lastFolder;
    // On the first import nothing is remembered, so the test for the folder fails.
    // GetNewExcelFileName puts a file name in the variable, of which the path is kept.
    if (!hasOwnFolder && (match == SheetMatch::ByTitle || !QFileInfo::exists(folder))) {  // where exports go
        GetNewExcelFileName(folder);
        folder = QFileInfo(folder).path();
    }
    const QString file = chooseExistingFile(hasOwnFolder ? titleIn(folder) : chooseSheet.text(), folder, sheetFiles);
    // Also remembered after an import from an own folder, and left alone when the dialog is
    // cancelled.
    if (!file.isEmpty()) lastFolder = QFileInfo(file).path();
    return file;
}

void joinLines(QList<QStringList>& sheet) {
    for (QStringList& cells : sheet)
        for (QString& cell : cells) cell.remove(u'\r').remove(u'\n');
}

bool take(const Call& call, SheetMatch match, QList<QStringList> sheet) {
    GridTable& grid = call.grid();
    const QStringList titles = sheetTitles(sheet);
    if (match == SheetMatch::ByKey) return updateFromSheet(grid, sheet, call.p2, call.p3);
    if (match == SheetMatch::Aligned) return fillFromSheet(grid, sheet, columnsInOrder(grid, titles));
    // The titles were taken before this, so line breaks in them stay while the cells lose theirs.
    joinLines(sheet);
    if (match == SheetMatch::ByPosition) return fillFromSheet(grid, sheet, columnsByPosition(grid, int(titles.size())));
    // Column 0 of the grid needs no title: a grid of 12 columns asks for at least 11.
    if (titles.size() < grid.columnCount() - 1) {
        ShowInfoBox(tooNarrow);
        return false;
    }
    return fillFromSheet(grid, sheet, columnsByTitle(grid, titles));
}

}  // namespace

void importSheet(Call& call, const SheetMatch& match) {
    GridTable& grid = call.grid();
    if (call.window.CanViewOnly && !mayChange(call, Right::Edit)) return;
    unpack(call);
    const QString file = chooseFile(call, match);
    if (!file.isEmpty() && take(call, match, readSheet(file, 1))) grid.CalCulateFooter();
}
