// Functions that take rows from a spreadsheet or write them into one, and open files.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/loading/SheetToGrid.h"
#include "comm/web/Outside.h"
#include "session/Services.h"
#include "sheets/GridExport.h"

namespace {

constexpr Phrase savedAs{u"فایل Excel در مسیر \u2066%1\u2069 ذخیره گردید", u"The sheet was saved as %1",
                         u"تم حفظ ملف Excel في \u2066%1\u2069"},
    notOpened{u"باز نمی‌شود: \u2066%1\u2069", u"Can't be opened: %1", u"تعذر فتح: \u2066%1\u2069"};

struct ExportRule {
    bool namedColumns = false;  // false: the columns that are filled in the current row
};

void exportColumns(Call& call, const ExportRule& rule) {
    QString file;
    GetNewExcelFileName(file);
    const bool written = rule.namedColumns
                             ? ExportGridFieldsToXls(call.grid(), file, itemsOf(call.p1, u",").all().join(u','))
                             : ExportGridToXlsMarked(call.grid(), file);
    if (written) ShowAlert(savedAs.text().arg(file));
}

void openFile(Call& call) {
    const QString place = call.form.ExpandPlainText(call.p1).trimmed();
    if (!place.isEmpty() && !ShellApi(place)) throw ScriptError(notOpened.text().arg(place));
}

constexpr const char* folderParameters = "any text for the form's own folder; subfolder; subfolder";

}  // namespace

extern const Commands sheetFunctions = {
    {"ImportExcelNew", In::Library, folderParameters,
     "Corrects the rows that a sheet names, and adds its others; its columns are found by their titles",
     with(importSheet, SheetMatch::ByTitle)},
    {"ImportExcel", In::Library, folderParameters, "Takes a sheet that has the window's columns in their order",
     with(importSheet, SheetMatch::ByPosition)},
    {"ImportExcelFit", In::Library, folderParameters, "As ImportExcelNew, and the lines of a cell stay apart",
     with(importSheet, SheetMatch::Aligned)},
    {"ImportExcelDast", In::Library, "any text for the form's own folder; key column; column",
     "Takes one column from a sheet, in the rows whose key is the same in both", with(importSheet, SheetMatch::ByKey)},
    {"ExportMarked", In::Library, "", "Writes the columns that are filled in the current row into a new sheet",
     with(exportColumns, {})},
    {"ExportFields", In::Library, "field,…", "Writes these columns into a new sheet",
     with(exportColumns, {.namedColumns = true})},
    {"OpenFile", In::Library, "file, folder or address",
     "Opens a file, folder or address in the program that the desktop has for it", openFile},
};
