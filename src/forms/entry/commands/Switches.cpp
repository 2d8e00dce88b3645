// Small commands that set one thing of the window: whether and how it shows, its panels, pictures and search box.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/CurrentRow.h"
#include "catalog/Options.h"
#include "dialogs/pictures/Attachments.h"
#include "forms/entry/EntryCall.h"
#include "session/Services.h"
#include "session/UserPath.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QFileInfo>
#include <QProcess>

namespace {

// Without a name the result stays what it was before the command; it isn't emptied.
void answerValue(const EntryCall& call) {
    if (!call.p1.isEmpty()) call.result = call.value(call.p1);
}

// The named value is read before the editors are refreshed, and the refresh happens with or
// without a name.
void showPanels(EntryCall& call) {
    answerValue(call);
    call.window.refreshEditors();
}

// Reads the named value first and computes the footer after it. Without a name only the footer is
// computed.
void showTotals(EntryCall& call) {
    answerValue(call);
    call.grid().CalCulateFooter();
}

// The totals have to be updated first, because showModally comes back only when the window is
// closed.
void showUntilClosed(EntryCall& call) {
    call.grid().updateTotals();
    call.entry.showModally();
}

// IsClose has to be set before closeWindow is called. It is all that sets Exit apart from the
// command Close, which calls the same closeWindow and so gets the question about unsaved rows.
void leave(EntryCall& call) {
    call.state.IsClose = true;
    call.window.closeWindow();
}

// Counts cells by their text alone and doesn't trim it, so a cell with "0" or a blank counts as a
// relation. Cells "12", "" and "7" give 2.
void countRelations(EntryCall& call) {
    static constexpr Phrase relations{u"تعداد ارتباطها: %1", u"Relations: %1", u"عدد الارتباطات: %1"};
    const Column column = Column::byName(call.grid(), call.p1);
    int count = 0;
    // The comparison is added as 0 or 1.
    for (const int row : call.grid().dataRows()) count += !column.text(row).isEmpty();
    call.state.LblTed = relations.text().arg(count);
}

// When the titles run out the last one stands over the further groups.
void titleGroups(EntryCall& call) {
    // The order by Sorting decides which group gets which title: the first title goes to G1, the
    // second to G2.
    const QStringList titles = call.books().ExecSQL(
        QStringLiteral("Select FTitle From MaterialDetail Where FTitle4='FiQuvren' Order By Sorting"), "FTitle");
    // The index is the smaller of number and count, less one. With three titles G2 takes index 1,
    // and G7 takes index 2, the last. With no titles the index is -1, for which value() gives an
    // empty text, so the groups lose their titles instead of the list being read out of its
    // bounds.
    for (int number = 1; number <= 10; ++number)
        for (TGroupColumn& group : call.grid().Groups)
            if (sameName(group.Name, QStringLiteral("G%1").arg(number)))
                group.Title = titles.value(std::min<qsizetype>(number, titles.size()) - 1);
    // Called once, after all titles are set, so the grid takes them up together.
    call.grid().columnsChanged();
}

void showAttachments(EntryCall& call) {
    showAttachmentFolder(call.field(u"attachLink").trimmed());
}

// The option names the viewer with its own arguments; the cell is one more, and only ever an existing file.
void showPdf(EntryCall& call) {
    // The cell's text is the result in all cases, also when it is blank or when no viewer starts.
    // Only the trimmed text is used to find the file.
    call.result = call.grid().GetByName(call.p1, call.row());
    if (call.result.trimmed().isEmpty()) return;
    const QFileInfo file(attachmentFile(call.result.trimmed()));
    // splitCommand cuts at spaces and respects quotes, so a program path with spaces needs quotes
    // in the option. "view -p 2" gives the program "view" with the arguments "-p" and "2", and the
    // file's full path becomes the third argument.
    QStringList viewer = QProcess::splitCommand(optionText(u"PdfShow"));
    if (file.isFile() && !viewer.isEmpty()) {
        const QString program = viewer.takeFirst();
        // startDetached returns false when the program can't be started. Control then falls
        // through to openAttachment, as it does for an empty option or a missing file.
        if (QProcess::startDetached(program, viewer << file.absoluteFilePath())) return;
    }
    openAttachment(call.result.trimmed());  // in the desktop's viewer; a missing file is named
}

// The search only hides rows, so what is typed meanwhile is kept anyway.
void answerThirdCell(EntryCall& call) {
    // In a window on another table the command does nothing and the earlier result stays.
    // RealToColumn turns the fixed number 3 into the grid's present column, which cell() expects.
    if (sameName(call.form.BaseTable.trimmed(), u"search"))
        call.result = call.grid().cell(call.grid().RealToColumn(3), call.row());
}

constexpr const char* showsFolder = "Shows the folder that the row's column attachLink names";

}  // namespace

// The switches read their parameters differently. IsShowModal trims and turns off for "off" alone,
// so an empty parameter means on. SetPanel compares the text as it stands, so only exactly "1"
// turns it on and " 1" turns it off. ShowImage also switches the picture off when the window has
// no picture field.
extern const Commands entrySwitchCommands = {
    {"ShowModal", In::Entries, "", "Shows the window until it is closed", showUntilClosed},
    {"ShowModalForm", In::PlainEntries, "", "In the load event: the opening doesn't show the window",
     [](EntryCall& call) { call.state.IsSanadModal = true; }},
    {"IsShowModal", In::PlainEntries, "off or on", "In the load event: whether the opening shows the window",
     [](EntryCall& call) { call.state.IsShowModal = !sameName(call.p1.trimmed(), u"off"); }},
    {"Close", In::PlainEntries, "", "Closes the window, after a question when rows are unsaved",
     [](Call& call) { call.window.closeWindow(); }},
    {"Exit", In::PlainEntries, "", "Closes the window without asking", leave},

    {"HideGrid", In::Entries, "", "Hides the grid and its titles; the fields stay",
     [](EntryCall& call) { call.state.SgMainIsVisible = false; }},
    {"DisableGrid", In::PlainEntries, "", "The grid takes neither keys nor clicks any more",
     [](EntryCall& call) { call.entry.gridWidget().setEnabled(false); }},
    {"ReadonlyGrid", In::PlainEntries, "", "Nothing can be typed into the grid any more",
     [](Call& call) { call.grid().Readonly = true; }},
    {"SetFocus", In::PlainEntries, "", "Puts the cursor into the grid",
     [](EntryCall& call) { call.entry.focusGrid(); }},
    {"SearchKhas", In::Entry, "", "Hides the rows that don't hold the text of the search box",
     [](EntryCall& call) { call.entry.narrowToSearch(); }},
    {"SaveTMP", In::Entry, "", "In a window with a search box the result is the row's third cell", answerThirdCell},

    {"RefreshTop", In::PlainEntries, "[value name]", "The fields show their values; the result is the named one",
     showPanels},
    {"RefreshBottom", In::Entries, "[value name]", "Computes the totals again; the result is the named value",
     showTotals},
    {"UpdatePanel", In::Entries, "", "The fields above the grid take the values of the current row",
     [](EntryCall& call) { call.entry.loadTopPanel(); }},
    {"UpdatePanelBottom", In::Entries, "", "The fields below the grid take the values of the current row",
     [](EntryCall& call) { call.entry.loadBottomPanel(); }},
    {"SetPanel", In::PlainEntries, "1 or 0", "Whether the fields above the grid follow the current row",
     [](EntryCall& call) { call.state.RefreshPanel = call.p1 == u"1"; }},

    {"HeaderColor", In::Entries, "colour", "Colours the title strip",
     [](EntryCall& call) { call.state.HeaderColor = TColor(CleanTextToInt64(call.p1)); }},
    {"GroupTitle", In::Entry, "", "The groups G1 to G10 take the names of the selling prices", titleGroups},
    {"ShowRelation", In::PlainEntries, "column", "Shows in the tool strip how many rows have a value in the column",
     countRelations},
    {"ExitChkTick", In::PlainEntries, "", "Shows the row's value of the column g",
     [](EntryCall& call) { ShowInfoBox(call.grid().GetByName(u"g", call.row())); }},

    {"ShowImage", In::Entries, "", "The picture of the current row is shown in the window",
     [](EntryCall& call) { call.state.ShowImageInForm = !call.entry.pictureField().isEmpty(); }},
    {"ShowPicture", In::PlainEntries, "value that names a file", "Shows the picture; a missing file takes it away",
     [](EntryCall& call) { call.entry.showPicture(call.value(call.p1).trimmed()); }},
    {"PdfShow", In::Picture, "column", "Opens the file that the cell names in the viewer of the option PdfShow",
     showPdf},
    {"ShowAttachment", In::PlainEntries, "", showsFolder, showAttachments},
    {"ShowAttachmentLink", In::PlainEntries, "", showsFolder, showAttachments},
};
