// Scripts, other windows, and the panes and the tree of the browser itself.
#include "actions/common/Printing.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/formulas/RowTemplate.h"
#include "catalog/tokens/SqlTokens.h"
#include "catalog/tokens/Tokens.h"
#include "dialogs/details/GetRow.h"
#include "forms/accounts/browser/BrowserCall.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/WholeFile.h"
#include "toolkit/values/Texts.h"

#include <QDir>
#include <QFileInfo>

// The three script commands below run under this one policy, so a change here reaches all of them.
const ScriptPolicy accountScripts{};

namespace {

constexpr int usualEditorWidth = 510;
constexpr Phrase vouchersAreOpen{u"منوی مربوط به اسناد باز می باشد.", u"The voucher window is open already.",
                                 u"نافذة القيود مفتوحة."};

void runFunctions(Call& call) {
    runScript(call.window, scriptSteps(call.p1, call.form), accountScripts, call.result);
}

// Same path as runFunctions, but the script comes from the form's load event and p1 is ignored.
void runLoadScript(Call& call) {
    runScript(call.window, scriptSteps(call.form.OnLoadForm.Param1, call.form), accountScripts, call.result);
}

// Differs from runFunctions in how the text is split: assignmentSteps reads it, without the form.
void runLines(Call& call) {
    runScript(call.window, assignmentSteps(call.p1), accountScripts, call.result);
}

// Names in brackets are fields of the row, else values and options. With "=" or quotes it is a condition.
QString filledOption(const QString& option, TFormInfo& form, const TDualList& row) {
    // A name that the row lacks goes back in its brackets, marked as Sql, for the form to resolve.
    // If the row has Code = 15, "[Code]" gives 15 while "[Year]" stays "[Year]". The row is asked
    // first, so its field wins over a form value of the same name.
    const auto valueOf = [&](QStringView name) -> TokenValue {
        if (const TDualItem* field = row.ItemByName(name)) return {field->Value.trimmed()};
        return {u'[' + name.toString() + u']', TokenValue::Sql};
    };
    // The row's fields are filled in first and the form expands what is left. The other way round,
    // the form would see names that are meant for the row.
    if (option.contains(u'=') || option.contains(u'\'')) return form.ExpandSqlText(expandSql(option, valueOf), false);
    // Outside a condition each name is settled by itself. Text from the row is inserted as it is,
    // so brackets inside a field's value aren't expanded again.
    return expand(option, u"[", [&](const Token& token) {
        const TokenValue value = valueOf(token.name);
        return value.kind == TokenValue::Sql ? form.ExpandPlainText(value.text) : value.text;
    });
}

void openWithRow(Call& call) {
    // Taken once and used for both options, so they describe the same row.
    const TDualList row = call.grid().DualList(call.grid().currentRow());
    call.result =
        ShowObject(call.p1, filledOption(call.p2, call.form, row), ExpandRowOption(call.p3, row), call.form.filter);
}

// Hook that printWindow gets through the command table. An empty p3 leaves the title that the
// request already has.
void previewWithTitle(Call& call, ReportRequest& request) {
    request.WithDelay = true;
    if (!call.p3.isEmpty()) request.ReportTitle = call.p3;
}

void setEditorWidths(Call& call) {
    // A width of 0 means the usual one: "120" and "0" set 120 and 510. The width of the titles has
    // no such fallback.
    const int window = int(CleanTextToInt64(call.p2));
    recordWindowWidths() = {int(CleanTextToInt64(call.p1)), window != 0 ? window : usualEditorWidth};
}

void openVoucherLine(BrowserCall& call) {
    // The lines below the grid, not the browser's own rows. The pointer is null when there are
    // none, and the command then does nothing.
    const GridTable* lines = call.view.history();
    if (call.p1.isEmpty() || !lines) return;
    // Checked before the form is filled, so a voucher that is already open isn't replaced.
    if (services().vouchers->Visible()) return ShowInfoBox(vouchersAreOpen);
    const auto cell = [&](const QString& column) { return lines->GetByName(column.trimmed(), lines->currentRow()); };
    // "True-Y" allows editing and takes the year from column Y; "True" alone leaves the year
    // empty. The comparison is exact, so "true" opens the voucher without editing.
    const Items editAndYear = itemsOf(call.p3, u"-");
    if (cell(call.p2).isEmpty()) return;  // without a number a new voucher would open
    services().vouchers->ShowForm({.FormName = call.p1,
                                   .SanadNum = cell(call.p2),
                                   .DocCode = cell("DocCode"),
                                   .CanEdit = editAndYear[0] == u"True",
                                   .Sal = editAndYear.size() > 1 ? cell(editAndYear[1]) : QString()});
}

// The columns are found by their names, else they are the first three: parent, code, name.
void showAsTree(BrowserCall& call) {
    // p1 is a whole statement. The default one puts the rows of Subjectlink beside those of
    // Subject, and UNION ALL keeps a code that occurs in both.
    TZyQuery rows = companyRecords(
        !call.p1.trimmed().isEmpty()
            ? call.p1
            : QStringLiteral("SELECT ParentCode,SubjectCode,SubjectName FROM Subjectlink UNION ALL "
                             "SELECT ParentCode,SubjectCode,SubjectName FROM Subject ORDER BY ParentCode,SubjectCode"));
    // Looks the field up by name and falls back to a position, so a statement with other column
    // names still works if its order is parent, code, name.
    const auto place = [&](const QString& field, int otherwise) {
        return rows.hasField(field) ? rows.fieldIndex(field) : otherwise;
    };
    const CodedTable& table = call.list.table;
    const int parent = place("ParentCode", 0), code = place(table.codeField(), 1), name = place(table.nameField(), 2);
    CodeNodes nodes;
    for (; !rows.atEnd(); rows.next()) {
        const QString key = rows.text(code).trimmed();
        // The text reads "Cash [101]". The arg call with two values fills both places in one pass,
        // so a name that contains "%2" comes through unchanged.
        nodes.push_back(
            {key, rows.text(parent).trimmed(), QStringLiteral("%1 [%2]").arg(rows.text(name).trimmed(), key)});
    }
    // The statement sorts by parent, which isn't the order of a tree; inTreeOrder arranges the
    // nodes starting from topCode.
    call.view.showTree(inTreeOrder(nodes, topCode));
}

void sayNodeCode(BrowserCall& call) {
    const TreeFace* tree = call.view.tree();
    // Ends silently if no tree is on show or no node is chosen.
    if (tree && !tree->currentKey().isEmpty()) ShowInfoBox(tree->currentKey());
}

void saveTree(BrowserCall& call) {
    const TreeFace* tree = call.view.tree();
    if (!tree) return;
    WholeFile file(mappedPath(QStringLiteral("C:\\Tree.txt")));
    // The folder has to exist before the file is opened.
    QDir().mkpath(QFileInfo(file.fileName()).path());
    // The depth gives the number of tabs, so a node of depth 2 starts with two. If the file can't
    // be opened, the writing is skipped.
    if (file.open(QIODevice::WriteOnly))
        for (const CodeNode& node : tree->nodes())
            file.write((QString(node.depth, u'\t') + node.text + u'\n').toUtf8());
    // Reached whether or not the opening worked, so failures are reported in one place, with the
    // path and the reason.
    if (!file.commit()) refuse(call, {file.fileName() + QStringLiteral(": ") + file.errorString()});
}

// The default closes, which is why CollapseTree binds an empty rule.
struct FoldRule {
    bool open = false;
};

void foldTree(BrowserCall& call, const FoldRule& rule) {
    if (TreeFace* tree = call.view.tree()) tree->setAllOpen(rule.open);
}

void toggleDetail(BrowserCall& call) {
    call.view.toggleDetail();
}

}  // namespace

// ShowObject is listed twice: the browser fills its options from the current row, while the picker
// passes them on as written. Detail and ShowDetail are two names for the same command.
extern const Commands codeWindowCommands = {
    {"Functions", BrowserAndPicker | In::Tree, "script",
     "Runs every step; the result is the last one that wasn't empty", runFunctions},
    {"Functions1", In::Browser, "", "Runs the script that the load event has as its first parameter", runLoadScript},
    {"Execute", BrowserAndPicker, "lines Name=parameter",
     "Runs the steps, one a line; the result is the last one that wasn't empty", runLines},
    {"ShowObject", In::Browser, "definition; option; second option",
     "Opens a definition; names in brackets take the values of the current row", openWithRow},
    {"ShowObject", In::Picker, "definition; option; second option", "Opens a definition; the result is its answer",
     [](Call& call) { call.result = ShowObject(call.p1, call.p2, call.p3, call.form.filter); }},
    {"Close", In::Picker, "", "Closes the window", [](Call& call) { call.window.closeWindow(); }},
    {"Print", In::Browser, "layout; (unused); title", "Previews the rows on show",
     with(printWindow, {.source = PrintSource::Grid, .adjust = previewWithTitle}), threePacked},
    {"ColWidth", BrowserAndPicker, "width of the titles; width of the window", "Sizes the next record editor",
     setEditorWidths},
    {"Detail", BrowserAndPicker, "", "Opens or closes the details beside the grid", toggleDetail},
    {"ShowDetail", BrowserAndPicker, "", "Opens or closes the details beside the grid", toggleDetail},
    {"ShowHistory", BrowserAndPicker, "", "Shows the voucher lines of the current account below the grid",
     [](BrowserCall& call) { call.view.showHistory(); }},
    {"GoToArtiklR", In::Browser, "voucher form; column of the number; True to edit[-column of the year]",
     "Opens the voucher of the current line below the grid", openVoucherLine, threePacked},
    {"SubjectTree", BrowserAndPicker, "statement: parent, code, name",
     "Shows its rows (none: the accounts) as a tree in place of the grid", showAsTree},
    {"SelectTree", BrowserAndPicker, "", "Says the code of the chosen node", sayNodeCode},
    {"SaveTree", BrowserAndPicker, "", "Writes the tree into C:\\Tree.txt, a tab for each level", saveTree},
    {"CollapseTree", BrowserAndPicker, "", "Closes every node", with(foldTree, {})},
    {"ExpandTree", BrowserAndPicker, "", "Opens every node", with(foldTree, {.open = true})},
};
