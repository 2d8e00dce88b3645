/*
 * Carries out the commands that create, store and delete the record of a tree node, and those that
 * store options. The record commands work on row 1 of the call's grid and share state.isNew:
 * startRecord sets it, and saveRecord chooses between insert and update by it. Each write ends in
 * loadTree, which sets it back and shows what is stored. Options take another way: storeOptions
 * checks all of them first, writes them in one transaction and then lets the running program take
 * them over.
 */
#include "forms/accounts/tree/TreeRecords.h"

#include "actions/engines/messages/Refusals.h"
#include "catalog/DmHesab.h"
#include "catalog/ListedName.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/OptionValues.h"
#include "forms/accounts/tree/OlderForms.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int saveQuestion = 0, deleteQuestion = 1;
constexpr Phrase rightsStay{
    u"«دسترسی جداگانه کاربران» در سال تازه‌تر این شرکت روشن است و برای همین اینجا هم می‌ماند. آن را در همان سال خاموش کنید.",
    u"Nothing changes: \"Rights per user\" is on in this company's newest year, and so it is here. Switch it off there.",
    u"لا يتغير شيء: «صلاحيات المستخدمين» مفعلة في أحدث سنة لهذه الشركة، فهي مفعلة هنا أيضا. أوقفها هناك."};

void startRecord(TreeCall& call) {
    const QString parent = call.view.tree().currentKey();
    if (parent.isEmpty()) return ShowInfoBox(messageText(messages::chooseGroup));
    if (!mayChange(call, Right::Insert)) return;
    GridTable& record = call.grid();
    // Clear() empties this field too, so the type of the record on show is kept for the new one.
    const QString kind = record.GetByField(u"DicType", 1);
    record.Clear();
    record.SetByField(u"DicType", 1, kind);
    // The first level hangs below the key 2, which no node stands for.
    record.SetByField(call.state.Parent, 1, parent == u"0" ? QStringLiteral("2") : parent);
    record.SetByField(call.state.Code, 1,
                      QString::number(sourceQuery(call.form).MaxRecord(call.form.TableName, call.state.Code)));
    // Holds until a node is shown or the tree is loaded again. Choosing another node therefore
    // gives up the new record without a question.
    call.state.isNew = true;
}

// The key is written too, unless the table numbers its rows itself.
int insertRecord(const TreeCall& call, const TDualList& record) {
    TZyQuery query = sourceQuery(call.form);
    // Fetches no rows. The columns alone are needed, to ask whether the key can be written.
    query.ExecSQL(sql("Select Top 0 * From %c", call.form.TableName));
    return query.ProInsert(session().CharsetText, call.form.TableName, record,
                           query.canModify(call.state.Code) ? QString() : call.state.Code);
}

// The tree is loaded again even if no row was hit. The chosen node is then read afresh, and what
// was typed gives way to what is stored.
void showOutcome(const TreeCall& call, int rows) {
    if (rows == 0) ShowInfoBox(messageText(messages::notDone));
    call.view.loadTree();
}

// A key that was typed over would hit the record of another node.
bool showsChosenRecord(const TreeCall& call) {
    const bool same = call.grid().GetByField(call.state.Code, 1).trimmed() == call.view.tree().currentKey();
    if (!same) ShowInfoBox(messageText(messages::notDone));
    return same;
}

void saveRecord(TreeCall& call) {
    if (!mayChange(call, call.state.isNew ? Right::Insert : Right::Edit) || ShowConfirmBox(saveQuestion) != AnswerYes)
        return;
    // A new record has a code that no node carries yet, so only a stored one is compared with the
    // chosen node.
    if (!call.state.isNew && !showsChosenRecord(call)) return;
    const TDualList record = call.grid().ToDualList(1, false);
    showOutcome(call, call.state.isNew ? insertRecord(call, record)
                                       : sourceQuery(call.form).proUpdate(session().CharsetText, call.form.TableName,
                                                                          record, call.state.Code));
}

void deleteRecord(TreeCall& call) {
    // The order counts: the right comes first, so a user without it isn't asked, and the key is
    // compared last, just before the delete.
    if (!mayChange(call, Right::Delete) || ShowConfirmBox(deleteQuestion) != AnswerYes || !showsChosenRecord(call))
        return;
    showOutcome(
        call, sourceQuery(call.form).ProDelete(call.form.TableName, call.grid().ToDualList(1, false), call.state.Code));
}

void saveOptions(TreeCall& call) {
    if (!mayChange(call, Right::Edit) || ShowConfirmBox(saveQuestion) != AnswerYes) return;
    // Loading drops the gathered changes, so it happens only after they were stored. After a
    // refusal they stay for the user to correct.
    if (storeOptions(call.form, call.view.changedOptions())) call.view.loadTree();
}

void pickIntoCell(Call& call) {
    call.result = ShowObject(call.p1, call.p2, call.p3, call.form.filter);
    // The grid is turned, so its current row is the number of the column that holds the option or
    // field.
    TZyColumn* line = call.grid().ColumnByCol(call.grid().currentRow());
    // An empty answer leaves the value as it was.
    if (line && !call.result.isEmpty()) line->setValue(call.result);
}

}  // namespace

// Without extern, a const at namespace level would be visible in this source file alone.
extern const Commands treeRecordCommands = {
    {"NewDetail", In::Tree, "", "Starts a record below the chosen node", startRecord},
    {"SaveDetail", In::Tree, "", "Asks, then stores the record on show", saveRecord},
    {"DeleteDetail", In::Tree, "", "Asks, then deletes the record on show", deleteRecord},
    {"SaveOption", In::Tree, "", "Asks, then stores the options that were changed, in whatever group", saveOptions},
    {"ShowObject", In::Tree, "definition; option; second option",
     "Opens a definition; its answer goes into the current line", pickIntoCell},
    {"Print", In::Tree, "", "Does nothing: a tree has no printed form", [](Call&) {}},
};

QString optionCaption(const TZyQuery& option) {
    // For language 2 this is "DicCaption2". A table without that column, or a row where it is
    // empty, falls back to "DicCaption".
    const QString own = QStringLiteral("DicCaption%1").arg(session().CurrentLanguageId);
    const QString caption = option.hasField(own) ? option.text(own).trimmed() : QString();
    return caption.isEmpty() ? option.text(u"DicCaption").trimmed() : caption;
}

bool storeOptions(const TFormInfo& form, const QMap<QString, QString>& values) {
    TZyQuery query = sourceQuery(form);
    // stored is keyed by DicCode for the updates, byName by DicName for the checks that need to
    // know which option it is.
    QMap<QString, QString> stored, byName;
    QStringList objections, withoutWindow;
    for (const auto& [key, typed] : values.asKeyValueRange()) {
        query.ExecSQL(sql("Select * From %c Where DicCode=%n", form.TableName, key));
        const QString name = query.text(u"DicName").trimmed(), value = isPlainOption(name) ? latinDigits(typed) : typed;
        // Objections are collected over all options, so the user reads them together and not one
        // at each try.
        if (const QString objection = objectionToOption(name, value); !objection.isEmpty())
            objections << optionCaption(query) + ": " + objection;
        if (value == u"yes" && lacksWindow(query)) withoutWindow << optionCaption(query);
        stored[key] = byName[name] = value;
    }
    if (!objections.isEmpty()) return ShowInfoBox(objections.join(u'\n')), false;
    // Asked before the transaction begins, so no lock is held while the user thinks.
    if (const QString doubt = doubtOfOptions(byName); !doubt.isEmpty() && !confirm(doubt)) return false;
    bool allFound = true;
    // Read before the update, because followShopName further down needs the name as it was.
    const QString shop = optionText(u"CorporationName").trimmed();
    // Uses the query's own connection, so that the updates below belong to the transaction.
    sqlserver::Transaction transaction(*query.connection());
    for (const auto& [key, value] : stored.asKeyValueRange())
        allFound &= query.RunSQL(sql("Update %c Set DicValue=%u Where DicCode=%n", form.TableName, value, key)) > 0;
    // Documents show the usual store's name beside its code.
    if (byName.contains("DefaultAnbar") && !byName.contains("DefaultAnbarName"))
        query.RunSQL(
            sql("Update %c Set DicValue=(Select AnbarColName From AnbarCol Where AnbarColCode=%s) Where "
                "DicName='DefaultAnbarName'",
                form.TableName, byName["DefaultAnbar"]));
    transaction.commit();
    // Comes after the commit, so that the options are set from values that hold.
    DmHesab().SetOptions();
    followShopName(shop);
    // The user switched the rights off, yet the session still has them on after SetOptions.
    if (sameName(byName.value("UserControl"), u"no") && !session().UserControlOff) ShowInfoBox(rightsStay);
    // An option whose row is gone doesn't undo the others: they are committed, and the user is
    // told.
    if (!allFound) ShowInfoBox(messageText(messages::notDone));
    tellOfMissing(withoutWindow);
    return true;
}
