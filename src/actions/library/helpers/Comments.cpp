// Functions that let the user pick a standard text from a definition. Their result is the text for the cell or field.
#include "actions/Command.h"
#include "session/Services.h"
#include "session/Session.h"

namespace {

// Opens the picker named by p1 with the option p2 and the form's filter, and joins the trimmed
// answer to a text that was there before. The commands differ in where that earlier text comes
// from (a cell, a field or a named value) and in what stands between the two. Each reads it before
// the picker opens. They leave the outcome in call.result; commentCell may also write a cell
// itself.
QString pick(const Call& call) {
    return ShowObject(call.p1, call.p2, {}, call.form.filter).trimmed();
}

// A picker that was left without a choice changes nothing.
QString joined(const QString& before, QChar between, const QString& picked) {
    if (picked.isEmpty()) return before;
    // A blank text before gets no separator, so "" and "Rent" give "Rent", while "Rent " and "May"
    // give "Rent May" with a space between.
    return before.trimmed().isEmpty() ? picked : before.trimmed() + between + picked;
}

QString cellNamed(const Call& call, const QString& displayName) {
    return call.grid().GetByName(displayName.trimmed(), call.grid().currentRow());
}

struct CommentRule {
    bool replaces = false;
};

// An answer "result#cell" names both.
void commentCell(Call& call, const CommentRule& rule) {
    // An order still pending from earlier would otherwise be taken up by the next fill of a grid.
    scriptState().PendingOrderBy.clear();
    GridTable& grid = call.grid();
    const int column = grid.RealToColumn(grid.currentCol()), row = grid.currentRow();
    const QString field = call.p3.trimmed();
    const QString before = field.isEmpty() ? grid.cell(column, row) : grid.GetByField(field, row);
    const Items answer = itemsOf(pick(call), u"#");
    // "Rent#12" puts 12 into the current cell and answers "Rent"; the earlier text is then dropped
    // even without the rule replaces.
    if (answer.size() > 1) grid.setCell(column, row, answer[1]);
    call.result = rule.replaces || answer.size() > 1 ? answer[0] : joined(before, u' ', answer[0]);
}

void commentByVariable(Call& call) {
    const QString variable = QStringLiteral("Variable.CommentValue"), before = cellNamed(call, call.p3);
    scriptState().PendingOrderBy.clear();
    // Emptied first, so that a picker left without a choice can't pass off the previous pick as a
    // new one. The direct answer of pick is ignored here.
    call.setValue(variable, {});
    pick(call);
    const QString picked = GlobalVariables().ByName(u"CommentValue").trimmed();
    call.result = joined(before, u' ', picked);
}

// Unlike joined, this keeps the cell's text untrimmed and sets the dash behind an empty cell too:
// "" and "Rent" give "-Rent".
void commentBehindCell(Call& call) {
    const QString before = cellNamed(call, call.p3), picked = pick(call);
    call.result = picked.isEmpty() ? before : before + u'-' + picked;
}

void commentBehindValue(Call& call) {
    const QString before = call.value(call.p3);
    call.result = joined(before, u'-', pick(call));
}

}  // namespace

extern const Commands commentFunctions = {
    {"Comment", In::Library, "picker; option; field", "The current cell's text, or that field's, and the picked one",
     with(commentCell, {})},
    {"CommentReplace", In::Library, "picker; option", "The picked text alone", with(commentCell, {.replaces = true})},
    {"CommentSanad", In::Library, "picker; option; column",
     "The column's text and the one that the picker left in Variable.CommentValue", commentByVariable},
    {"MasterComment", In::Library, "picker; option", "The picked text, for a field of the header",
     [](Call& call) { call.result = pick(call); }},
    {"MasterComment_", In::Library, "picker; option; column", "The column's text, a dash and the picked one",
     commentBehindCell},
    {"MasterCommentMerge", In::Library, "picker; option; value name",
     "The value, a dash when it isn't empty, and the picked text", commentBehindValue},
};
