/*
 * Reads a spreadsheet that the user picks and hands its rows to the grid. The window is checked
 * before the file is asked for, then the sheet is read and tidied, and only then does the kind of
 * match decide whether rows are entered or existing ones updated. An empty sheet means that the
 * user has chosen nothing or has been told already, so the import ends without another message.
 */
#include "actions/engines/loading/SheetToGrid.h"

#include "actions/engines/loading/ChooseSheet.h"
#include "actions/engines/messages/Refusals.h"
#include "session/Services.h"
#include "sheets/GridImport.h"
#include "sheets/SheetReader.h"
#include "toolkit/table/ListLines.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr Phrase onlyFirst{
    u"این فایل چند برگه دارد و تنها برگه اول خوانده می‌شود. هر برگه دیگر را در فایلی جدا ذخیره کنید",
    u"The file has several sheets, and only the first one is read. Save each of the others as a file of its own",
    u"في الملف عدة أوراق ولا تُقرأ إلا الأولى. احفظ كل ورقة أخرى في ملف مستقل"};

constexpr Phrase takesFilesAlone{
    u"در این پنجره تنها فایل‌ها و تصویرها عوض می‌شوند؛ از اکسل چیزی نمی‌گیرد",
    u"Only files and pictures change in this window. It takes nothing from a sheet",
    u"لا يتغير في هذه النافذة إلا الملفات والصور، ولا تأخذ شيئا من جدول"};

// Such a window shows records of other windows, such as invoices. A sheet's rows would become records without contents.
bool onlyTakesFiles(const Call& call) {
    const GridTable& grid = call.grid();
    // One editable column past the first that holds neither pictures nor files is enough for the
    // window to take a sheet.
    return overlap(call.window.profile(), In::Entries) && std::ranges::none_of(grid.screenColumns(), [&](int index) {
               const TZyColumn& column = grid.column(index);
               return index > 0 && !column.ReadOnly && column.ColumnType != EtImage &&
                      column.ColumnType != EtMultiMedia;
           });
}

bool hasSecondSheet(const QString& file) {
    try {
        // A second sheet without content doesn't count, so it causes no message.
        return !readSheet(file, 2).isEmpty();
    } catch (const sqlserver::Error&) {  // the file has no second sheet
        return false;
    }
}

void joinLines(QList<QStringList>& sheet) {
    // The text #$D stands for a carriage return here, and both are dropped. A cell with "a",
    // carriage return, line feed and "b" becomes "a b".
    static const QRegularExpression marks(QStringLiteral("#\\$D|\r"), QRegularExpression::CaseInsensitiveOption);
    for (QStringList& cells : sheet)
        cells.replaceInStrings(marks, QString()).replaceInStrings(QStringLiteral("\n"), QStringLiteral(" "));
}

// A window that loads no rows takes new ones. In their list a group's name may be merged beside all of its rows.
bool takesOnlyNewRows(const Call& call) {
    return overlap(call.window.profile(), In::Entries) && call.form.OnLoadForm.EventName.trimmed().isEmpty();
}

}  // namespace

QList<QStringList> chosenSheet(Call& call, SheetMatch match) {
    const QString file =
        chooseSheet(call, {.subfolders = match != SheetMatch::ByKey, .amongExports = match == SheetMatch::ByTitle});
    if (file.isEmpty()) return {};
    QList<QStringList> sheet = readSheet(file, 1, takesOnlyNewRows(call) ? MergedText::InEachRow : MergedText::Once);
    if (hasSecondSheet(file)) ShowInfoBox(onlyFirst);
    // Holds for ByTitle and ByPosition, so the order of the values in SheetMatch matters.
    if (match < SheetMatch::Aligned) joinLines(sheet);
    // Only blank rows on top go, which brings the titles to the first row; those further down
    // stay. A sheet of nothing but blank rows ends up empty and is reported below.
    sheet.erase(sheet.begin(), std::ranges::find_if_not(sheet, isBlank));
    if (sheet.isEmpty()) ShowInfoBox(emptySheet);
    return sheet;
}

void importSheet(Call& call, const SheetMatch& match) {
    GridTable& grid = call.grid();
    // The right to edit is asked for only where the window just shows. There mayChange() refuses
    // in any case and tells the user why.
    if (call.window.CanViewOnly && !mayChange(call, Right::Edit)) return;
    if (onlyTakesFiles(call)) return ShowInfoBox(takesFilesAlone);
    const QList<QStringList> sheet = chosenSheet(call, match);
    if (sheet.isEmpty()) return;
    // The rows stay only in this case. The other kinds enter the sheet's rows, and only ByPosition
    // passes a list of fields; with an empty list the titles decide.
    if (match == SheetMatch::ByKey)
        updateFromSheet(grid, sheet, call.p2, call.p3);
    else
        enterSheet(grid, sheet, call.window.pastedInto(),
                   match == SheetMatch::ByPosition ? fieldsInOrder(grid) : QStringList());
    grid.CalCulateFooter();
}
