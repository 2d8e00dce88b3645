// Posts the rows to a voucher by the rules of the definition. Before that opening stock is checked, and the save waits
// for its turn in the queue of stations. The posting itself tells the user the result.
#include "actions/Command.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/saving/WriteRows.h"
#include "catalog/NewOptions.h"
#include "dialogs/FindingsWindow.h"
#include "forms/entry/engines/CodeChecks.h"
#include "forms/entry/engines/EntryQueue.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/EntrySave.h"
#include "forms/entry/engines/Guards.h"
#include "forms/entry/engines/LoadedState.h"
#include "forms/entry/engines/PanelValues.h"
#include "forms/entry/engines/UnpostedSave.h"
#include "forms/frame/Typist.h"
#include "posting/PostingOptions.h"
#include "posting/Refusal.h"
#include "posting/ScriptPosting.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

constexpr Phrase warning{u"هشدار", u"Warning", u"تحذير"},
    noPrice{u"خطا: كالاي وارد شده فاقد قيمت اول دوره مي باشد  - %1", u"Error: the item has no opening price - %1",
            u"خطأ: الصنف بلا سعر أول المدة - %1"},
    noTotal{u"خطا: كالاي وارد شده فاقد قيمت كل مي باشد - %1", u"Error: the item has no total - %1",
            u"خطأ: الصنف بلا مبلغ إجمالي - %1"},
    seeFindings{u"امکان ذخیره اطلاعات وجود ندارد. جهت مشاهده لیست خطاها کلید را بفشارید.",
                u"The rows can't be saved. Press the button to see the errors.",
                u"لا يمكن حفظ البيانات. اضغط الزر لعرض قائمة الأخطاء."},
    changedMeanwhile{
        u"پس از باز شدن این فرم، همین اطلاعات در جای دیگری ذخیره شده است. با ذخیره شما آن تغییرات از بین "
        u"می‌رود. ذخیره شود؟",
        u"These entries were saved elsewhere after this form was opened. Saving now discards those "
        u"changes. Save anyway?",
        u"حفظت هذه البيانات في مكان آخر بعد فتح هذا النموذج، والحفظ الآن يلغي تلك التغييرات. هل تحفظ؟"},
    broughtIn{
        u"حساب %1 از سال قبل یا از موجودی اول دوره مانده دارد و دو بار حساب می‌شود. آن را همان‌جا اصلاح کنید.",
        u"Account %1 has its balance from last year or from the opening stock, and would count twice. Correct it "
        u"there.",
        u"للحساب %1 رصيد من السنة السابقة أو من رصيد أول المدة وسيحسب مرتين. صححه هناك."};

enum class GridDate { Never, UnlessGiven, Always };  // BedF27 of the last row as the voucher's date

struct PostRule {
    bool again = false;    // the document was posted before, and changed
    bool opening = false;  // opening entries, whose key value is composed with "+"
    GridDate date = GridDate::Never;
    bool leavesLastRow = false;
    bool editedOnly = false;  // only edited rows are posted, if the grid marks rows
    bool leavesCell = false;  // runs its exit script first
    bool answers = true;      // the result is the posting's answer
    QStringList stopsAt = {"Cancel", "Busy", "Ignore"};
};

QString keyValue(const EntryCall& call, const PostRule& rule) {
    return rule.opening ? textWithValues(call, call.p3) : call.form.ExpandPlainText(call.p3).trimmed();
}

QString linesByField(const PostingRequest& request) {
    return sql("%c And %i=%s", request.vouchers.ofYear(), request.field, request.value);
}

QString linesOnShow(const EntryCall& call) {
    const qint64 id = CleanTextToInt64(call.form.MasterColumn.ItemByField(u"RasidNum"));
    return id == 0 ? QString() : sql("SanadYear=%n And RasidNum=%n", session().ActiveYear, id);
}

// A cell that was left by Tab or an arrow may name an account that isn't there.
bool booksTakeIt(const EntryCall& call, const PostRule& rule, const PostingRequest& request) {
    const std::optional<RuleFault> fault =
        findRuleFault(call.form, request, rule.again ? repeatedPosting : firstPosting);
    if (fault) reject(call, Refuse::saveCheck, {fault->text, fault->field, fault->gridRow});
    return !fault;
}

// Lines that are found by a key field give way to the new ones, whatever the window's mode: that is an edit.
bool mayPost(const EntryCall& call, const PostRule& rule, const PostingRequest& request) {
    const bool findsByField =
        !request.field.isEmpty() && !request.vouchers.secondDatabase && request.PostingYearMode.trimmed().isEmpty();
    const QString lines = findsByField ? linesByField(request) : QString();
    const bool replaces = findsByField && call.books().ExecSQL(sql("Select Top 1 SanadNum From %i Where %c",
                                                                   request.vouchers.lines, lines)) > 0;
    const bool edits = replaces || rule.again || call.state.ResidMode == FmEditMode;
    if (!mayChange(call, edits ? Right::Edit : Right::Insert) || !amountsHaveTheirRows(call) ||
        !mayBookCodes(call, findsByField ? lines : linesOnShow(call)) || !booksTakeIt(call, rule, request))
        return false;
    const bool mayOverwrite = replaces && rule.opening && sameName(request.vouchers.lines, u"Documents");
    while (mayOverwrite && hasUnseenLines(call, lines)) {
        const int newest = newestLine(call);
        const bool hadTurn = isInSaveQueue(call.form);
        leaveSaveQueue(call.form);  // other users needn't wait for the answer, and may post further lines meanwhile
        if (!confirm(changedMeanwhile.text()) || (hadTurn && !joinSaveQueue(call.form))) return call.stop(), false;
        noteSeenLines(call, newest);
    }
    return true;
}

// An edited row finds its old lines by RasIdNum and ColumnNum. Without them it would stand twice, so a document that a
// key field finds is then posted whole.
bool postsEditedRowsOnly(const EntryCall& call, const PostRule& rule, const PostingRequest& request) {
    const auto has = [&](QStringView field) { return call.grid().fieldIndex(field) >= 0; };
    return rule.editedOnly && has(editMarkField) &&
           (request.field.isEmpty() || (has(u"RasIdNum") && has(u"ColumnNum")));
}

// The row that waits for typing has none yet.
QString lastDate(const GridTable& grid) {
    QString date;
    for (int row = grid.rowCount() - 1; row > 0 && date.isEmpty(); --row)
        date = grid.GetByField(u"BedF27", row).trimmed();
    return date;
}

// The number of a new receipt, as ControlNetWork named it. Where two programs save at once only the transaction of the
// posting tells whether it is free.
struct ReceiptNumber {
    QString condition, valueName;
};
const QString numberIsTaken = QStringLiteral("Taken");

// A second save without a load between them finds the window's own lines.
bool isTaken(const EntryCall& call, qint64 number, int posted = 0) {
    const qint64 own = CleanTextToInt64(call.form.MasterColumn.ItemByField(u"RasidNum"));
    return call.books().ExecSQL(
               sql("Select Top 1 SanadYear From Documents Where IsNull(RasidNum,0) Not In (%n,%n) And (%c %s)",
                   own == 0 ? -1 : own, posted == 0 ? -1 : posted, call.form.own<ReceiptNumber>().condition,
                   QString::number(number))) > 0;
}

void takeFreeReceiptNumber(const EntryCall& call) {
    const QString& name = call.form.own<ReceiptNumber>().valueName;
    const qint64 shown = CleanTextToInt64(call.value(name));
    qint64 number = shown;
    while (isTaken(call, number)) ShowAlert(phrases::nextReceipt.text().arg(++number));
    if (number != shown) setValueOfAllRows(call, name, QString::number(number));
}

PostingStep beforeCommit(const EntryCall& call, StatementsBehind& statements) {
    const QString& name = call.form.own<ReceiptNumber>().valueName;
    const qint64 number = name.isEmpty() ? 0 : CleanTextToInt64(call.value(name));
    return [&call, &statements, asks = !name.isEmpty(), number](const PostedDocument& posted) {
        if (asks && isTaken(call, number, posted.rasidNum)) throw PostingRefusal{numberIsTaken, {}};
        statements.run();
    };
}

// The date of opening entries: the year's first day, whenever they are typed. If their voucher has got another date,
// the entries keep that date.
QString dateOfOpening(const EntryCall& call, const PostingRequest& request) {
    if (request.vouchers.secondDatabase) return {};
    if (request.field.isEmpty()) return firstDayOfYear();
    const QString stored = call.books().ExecSQLScaler(sql("Select Top 1 SanadDate From %i Where %c Order By SanadOrder",
                                                          request.vouchers.lines, linesByField(request)),
                                                      "SanadDate");
    return stored.trimmed().isEmpty() ? firstDayOfYear() : stored;
}

// Adds the window's own values to the request of the script.
void complete(PostingRequest& request, const EntryCall& call, const PostRule& rule) {
    const GridTable& grid = call.grid();
    const bool takesDate =
        rule.date == GridDate::Always || (rule.date == GridDate::UnlessGiven && request.PostingDate.isEmpty());
    if (takesDate && grid.fieldIndex(u"BedF27") >= 0) request.PostingDate = lastDate(grid);
    if (rule.opening && request.PostingDate.isEmpty() && request.PostingYearMode.trimmed().isEmpty())
        request.PostingDate = dateOfOpening(call, request);
    request.EditedRowsMark = postsEditedRowsOnly(call, rule, request);
    if (rule.leavesCell) request.SanadSaveRowSwitch = cursorStays;
}

// The posting walks the rows with the cursor. No script of a column runs meanwhile: it could hold the cursor back.
QString postRows(const EntryCall& call, const PostRule& rule, PostingRequest request) {
    GridTable& grid = call.grid();
    const int last = grid.rowCount() - 1;
    const QScopedValueRollback deaf(grid.FirstShow, false);
    if (rule.leavesLastRow && last > 1 && call.row() == last) grid.setCurrentRow(last - 1);
    complete(request, call, rule);
    StatementsBehind statements(givenByPosting);
    const QString answer =
        postForScript(call.form, request, beforeCommit(call, statements), rule.again ? EditToSanad : SaveToSanad);
    if (answer == u"Ok") statements.committed();
    return answer;
}

void post(EntryCall& call, const PostRule& rule) {
    const QScopeGuard usedOnce([] { postingState().PostingDate.clear(); });
    if (rule.leavesCell) leaveCellOnce(call);
    scriptState().ScriptContinue = true;
    if (call.window.CanViewOnly) return reject(call, Refuse::tellOnly, {.text = phrases::onlyShows, .title = warning});
    notePostingStarts(call);
    PostingRequest request = requestOfScript(call.p1, call.p2, keyValue(call, rule), rule.opening);
    if (!mayPost(call, rule, request)) return;

    QString answer = postRows(call, rule, request);
    while (answer == numberIsTaken) {
        takeFreeReceiptNumber(call);
        request.setValue(keyValue(call, rule));  // may name that number
        answer = postRows(call, rule, request);
    }
    if (rule.answers) call.result = answer;
    if (rule.stopsAt.contains(answer)) {
        leaveSaveQueue(call.form);
        return call.stop();
    }
    if (answer != u"Ok") return;
    call.entry.markSaved();
    call.entry.typist().sheetSaved();
    notePosted(call);
    noteNewestLine(call);
    const TEvents after = call.form.OnExitForm;
    if (!after.Param1.isEmpty()) call.run(after.Param1, after.Param2, after.Param3);
}

struct PriceRule {
    bool computesTotals = false;  // works out totals and copies the price into M2
};

void checkOpeningPrices(EntryCall& call, const PriceRule& rule) {
    GridTable& grid = call.grid();
    const Column count = Column::byName(grid, call.p1), price = Column::byName(grid, call.p2);
    const Column total = Column::byName(grid, call.p3), copy = Column::byName(grid, u"M2");
    const Column name = Column::byName(grid, call.packed.size() > 0 ? call.packed[3] : QString());
    QStringList findings;
    for (const int row : grid.dataRows()) {
        if (rule.computesTotals && !isUntouched(grid, row)) {
            total.set(row, (count.amount(row) * price.amount(row)).text());
            copy.set(row, price.text(row));
        }
        if (count.amount(row).isZero()) continue;
        if (price.amount(row).isZero())
            findings << noPrice.text().arg(name.text(row));
        else if (total.amount(row).isZero())
            findings << noTotal.text().arg(name.text(row));
    }
    scriptState().ScriptContinue = true;
    if (findings.isEmpty()) return;
    reject(call, Refuse::info, {seeFindings});
    saveFindings(findings);
    showFindings(call.state.LblLogo, findings);
}

// Asks the books, not the rows: those that show such a balance may have been removed from the grid.
void refuseSecondOpening(EntryCall& call) {
    QStringList periods;
    for (const QString& period : call.p1.split(u'-')) periods += sql("%s", period.trimmed());
    const QStringList opened = call.books().ExecSQL(
        sql("Select Distinct SubjectCode From Documents Where SanadYear=%n And AvalDoreh In (%c) And "
            "IsNull(NotUse,'')<>'1' And SubjectCode<>%s",
            session().ActiveYear, periods.join(u','), ResolvePlaceholder(QStringLiteral("[TarazE]")).trimmed()),
        "SubjectCode");
    GridTable& grid = call.grid();
    const Column account = Column::byField(grid, u"SubjectCode");
    for (const QString side : {"Bedehkar", "Bestankar"}) {
        const Column amount = Column::byField(grid, side);
        for (const int row : grid.dataRows())
            if (!amount.amount(row).isZero() && opened.contains(account.text(row)))
                return reject(call, Refuse::saveCheck, {broughtIn.text().arg(account.text(row)), side, row});
    }
}

// A save begins here, and what follows may write before it posts. A new document may still find old lines by a key
// field.
bool mayBegin(const EntryCall& call) {
    const bool edits = call.state.ResidMode == FmEditMode || !hasRight(call, Right::Insert);
    return mayChange(call, edits ? Right::Edit : Right::Insert);
}

void queueUp(EntryCall& call) {
    scriptState().ScriptContinue = true;
    call.form.own<ReceiptNumber>() = {};
    if (sameName(call.p1.trimmed(), u"off")) return leaveSaveQueue(call.form);
    if (!mayBegin(call)) return;
    if (isOn(PostingOption::Network) && !joinSaveQueue(call.form)) return call.stop();
    takeNewOptions(Taken::Values);  // a first save books on the accounts of now
    if (call.state.ResidMode != FmNewMode || call.p2.trimmed().isEmpty()) return;
    call.form.own<ReceiptNumber>() = {call.form.ExpandSqlText(call.p2, false), call.p3.trimmed()};
    takeFreeReceiptNumber(call);
}

constexpr const char* postItems = "table; key field; key value";
constexpr const char* openingItems = "table; key field; key value[+value name]";
constexpr const char* priceItems = "quantity column, price column, total column, name column";

}  // namespace

extern const Commands entryPostingCommands = {
    {"SaveToSanad", In::Entry, postItems,
     "Posts the rows, with a column CellEdit the edited ones; then runs the command in the close event's parameters",
     with(post, {.date = GridDate::UnlessGiven, .leavesLastRow = true, .editedOnly = true}), threePacked},
    {"SaveToSanad", In::Picture | In::Entry2, postItems,
     "Posts all rows with the date in BedF27; then runs the command in the close event's parameters",
     with(post, {.date = GridDate::Always}), threePacked},
    {"SaveToSanad", In::TabbedEntry, postItems,
     "Posts all rows without a date or a result, then runs the command in the close event's parameters; only a "
     "refusal stops the script",
     with(post, {.answers = false, .stopsAt = {"Cancel", "Busy"}}), threePacked},
    {"EditToSanad", In::PlainEntries, postItems, "Posts a changed document in the place of its old lines",
     with(post, {.again = true}), threePacked},
    {"SaveToSanadAvalDoreh", In::PlainEntries, openingItems, "Posts the rows as opening entries",
     with(post, {.opening = true, .leavesCell = true, .stopsAt = {"Cancel", "Busy"}}), threePacked},
    {"SaveToSanadAvalDoreh", In::TabbedEntry, openingItems, "Posts the rows as opening entries, without a result",
     with(post, {.opening = true, .answers = false, .stopsAt = {"Cancel", "Busy"}}), threePacked},
    {"ControlBroughtIn", In::Entry, "period codes joined by -",
     "Stops at an amount whose account has opening lines of these periods", refuseSecondOpening},
    {"ControlFiAvalDoreh", In::Entry, priceItems,
     "Computes the totals of opening stock, and stops when a quantity has no price",
     with(checkOpeningPrices, {.computesTotals = true}), threePacked},
    {"ControlFiAvalDoreh", In::Picture | In::Entry2, priceItems, "Stops when a quantity has no price or no total",
     with(checkOpeningPrices, {}), threePacked},
    {"ControlNetWork", In::PlainEntries, "off or on; condition that ends before the number; value name of the number",
     "Moves a new receipt past used numbers; in a network it waits for the turn to save first, and \"off\" gives it back",
     queueUp, threePacked},
};
