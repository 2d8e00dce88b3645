// Commands that reach beyond the document: files, the picture beside the rows, the title strip, the screen keyboard.
#include "actions/Command.h"
#include "actions/engines/loading/ChooseSheet.h"
#include "catalog/OwnQueries.h"
#include "forms/document/DocumentCall.h"
#include "session/DesktopPrograms.h"
#include "session/Services.h"
#include "session/UserPath.h"
#include "sheets/GridImport.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase openAgain{u"از برگه خارج و مجددا وارد شوید", u"Close the document and open it again",
                           u"اخرج من المستند وادخل من جديد"};

// An empty file name means that there is nothing to import, and the rows stay as they are.
void importSheet(Call& call) {
    const QString file = chooseSheet(call);
    if (!file.isEmpty()) ImportExcelSheetToGrid(1, file, call.grid(), call.window.pastedInto());
}

// If no line can be had, the value keeps its content. A line that is there but blank empties it.
void readFirstLine(DocumentCall& call) {
    if (const std::optional<QString> line = firstLineOf(userPath(call.p1))) call.setValue(call.p2, line->trimmed());
}

// Changes the stored definition of the form, not the open window, which is why the user is told to
// open the document again.
void showStoreColumns(Call& call) {
    TZyQuery rows = mainQuery();
    const int id = call.form.ObjectId;
    rows.ExecSQL(sql("Select RowVisible From ObjectRows Where ObjectID=%n And FieldName='AnbarColCode'", id));
    // Only AnbarColCode decides. If the definition lacks it or already shows it, nothing is
    // written and no message appears, so running the command again does no harm.
    if (rows.recordCount() == 0 || rows.boolean(u"RowVisible")) return;
    // Code and name of the store become visible together, even if the name was visible before.
    rows.RunSQL(sql(
        "Update ObjectRows Set RowVisible=1 Where ObjectID=%n And FieldName In ('AnbarColCode','AnbarColName')", id));
    ShowInfoBox(openAgain);
}

void openScreenKeyboard(Call&) {
    // The order is the order of preference: the keyboard of Windows comes first, then those of
    // Linux desktops.
    startFirstOf({"osk", "onboard", "florence", "matchbox-keyboard", "xvkbd"});
}

}  // namespace

// "PnlHeader" takes its height from the parameter itself, whereas "ShowPicture" takes the name of
// a value and looks up the file name there.
extern const Commands documentSurroundingCommands = {
    {"ImportExcel", In::FullDocuments, "any text for the form's own folder; value of a subfolder; of a second one",
     "Fills the rows from the first sheet of a spreadsheet that the user chooses", importSheet},
    {"LoadFromFile", In::Document | In::QuickSale, "file; value", "The value takes the first line of the file",
     readFirstLine},
    {"ShowPicture", In::FullDocuments, "value that names a file", "Shows the picture beside the rows, or none",
     [](DocumentCall& call) { call.view.showPicture(call.value(call.p1).trimmed()); }},
    {"PnlHeader", In::Document, "height", "Sets the height of the title strip",
     [](DocumentCall& call) { call.view.setTitleHeight(int(CleanTextToInt64(call.p1))); }},
    {"AnbarShow", In::Document, "", "Makes the definition's columns of the store visible from its next opening on",
     showStoreColumns},
    {"OSK", In::Document, "", "Opens the desktop's screen keyboard, where it has one", openScreenKeyboard},
};
