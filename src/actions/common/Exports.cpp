// The rows on show as a file in the export folder; the user is told where it lies.
#include "actions/Command.h"
#include "session/Services.h"
#include "sheets/GridExport.h"

#include <QWidget>

namespace {

constexpr Phrase fileSaved{u"فایل %1 در مسیر \u2066%2\u2069 ذخیره گردید", u"The %1 file was saved as %2",
                           u"تم حفظ ملف %1 في \u2066%2\u2069"};

struct ExportRule {
    ExportFormat format = ExportFormat::Workbook;
    QString name = {};
};

void exportRows(Call& call, const ExportRule& rule) {
    const QWidget* window = call.window.widget();
    // A window may have no widget; the export then gets an empty title.
    const QString file = exportShownColumns(call.grid(), rule.format, window ? window->windowTitle() : QString());
    // Both places are filled in one pass, the second with a new "%1": "The Excel file was saved as
    // %1" goes on, with one place left for the path.
    tellOfFile(fileSaved.text().arg(rule.name, u"%1"), file);
}

// Unlike exportRows, this picks the file name first and hands over the grid as it is, without a
// choice of format or a title.
void exportAllColumns(Call& call) {
    QString file;
    GetNewExcelFileName(file);
    ExportGridToXls(call.grid(), file);
    tellOfFile(fileSaved.text().arg(u"Excel", u"%1"), file);
}

}  // namespace

extern const Commands exportCommands = {
    {"ExportExcel", In::Lists | In::Entries | In::Voucher, "", "Saves the columns on show as a workbook",
     with(exportRows, {.format = ExportFormat::Workbook, .name = "Excel"})},
    {"ExportWord", In::Lists | In::Entries, "", "Saves the columns on show as a table for a word processor",
     with(exportRows, {.format = ExportFormat::Document, .name = "Word"})},
    {"ExportHtml", In::Lists | In::Entries, "", "Saves the columns on show as a web page",
     with(exportRows, {.format = ExportFormat::Page, .name = "HTML"})},
    {"ExportText", In::Lists | In::Entries, "", "Saves the columns on show as text, with tabs between the cells",
     with(exportRows, {.format = ExportFormat::Text, .name = "Text"})},
    {"ExportExcelView", In::PlainLists, "", "Saves all columns, hidden ones too, as a plain sheet", exportAllColumns},
};
