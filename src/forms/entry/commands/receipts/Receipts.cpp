// Receipts: documents that stand in the voucher lines under a running number, F31 by custom. A new one, the next and
// the one before, deleting, and numbering the year's receipts anew. A number is proposed, not reserved.
#include "actions/Command.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/messages/PaperName.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/LastRow.h"
#include "actions/engines/saving/ClosedVouchers.h"
#include "catalog/Options.h"
#include "dialogs/WaitNotices.h"
#include "formbuilder/editors/PanelWalk.h"
#include "formbuilder/layout/FormBuilders.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/EntrySave.h"
#include "forms/entry/engines/PanelValues.h"
#include "forms/entry/engines/PostedRows.h"
#include "forms/entry/engines/RowKeys.h"
#include "forms/entry/engines/Splits.h"
#include "forms/frame/FormFrame.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

#include <set>

namespace {

// Each phrase holds its text in Persian, English and Arabic. A %1 is filled by arg where the
// phrase is used, so it has to stand in all three languages.
constexpr Phrase deleteIt{u"آیا مایل به حذف رسید می باشید؟", u"Delete the receipt?", u"هل تريد حذف الإيصال؟"},
    sortQuestion{
        u"لطفاً ابتدا از اطلاعات نسخه پشتیبان تهیه نمائید، در صورتی که برنامه را در شبکه اجرا می نمائید سایر "
        u"کاربران از نرم افزار خارج شوند. آیا مطمئنید؟",
        u"Make a backup first; in a network the other users must leave the program. Go on?",
        u"خذ نسخة احتياطية أولا، وفي الشبكة يجب أن يغادر المستخدمون الآخرون البرنامج. هل أنت متأكد؟"},
    sorting{u"در حال مرتب سازی رسیدها", u"Sorting the receipts", u"ترتيب الإيصالات"},
    savingReceipt{u"ذخیره سازی رسید %1", u"Saving receipt %1", u"حفظ الإيصال %1"},
    sorted{u"عمل مرتب سازی رسیدها براساس تاریخ انجام گردید", u"The receipts are numbered by their dates",
           u"تم ترتيب الإيصالات حسب التاريخ"},
    notSavedAgain{u"شماره رسیدها مرتب شد، اما این رسیدها دوباره ذخیره نشدند: %1",
                  u"The receipts have their new numbers, but these were not saved again: %1",
                  u"تم ترقيم الإيصالات، لكن هذه لم تحفظ من جديد: %1"},
    isDone{u"%1 انجام گردید ", u"%1 is done", u"تم %1"};

// The commands also serve definitions on other tables. Only Documents holds voucher lines, so only
// there do the questions about locked lines, the filter lineIsInUse and the receipt's name in the
// delete question apply.
bool standsInLines(const EntryCall& call) {
    return sameName(call.form.TableName, u"Documents");
}

// A window that was opened from a voucher line serves that one document: it closes instead.
bool mayLeaveDocument(EntryCall& call) {
    // The state is reset before the window may close. Callers have to return on false, since the
    // window that they would fill next has been told to close.
    call.state.ResidMode = FmNewMode;
    call.state.FlagLineBefor = false;
    if (call.state.FlagRunSanad) call.window.closeWindow();
    return !call.state.FlagRunSanad;
}

// Empties the window for the given number, without asking. newReceipt, insertReceipt and
// showReceipt therefore call mayDropChanges before they come here.
void startReceipt(EntryCall& call, const QString& numberName, qint64 number, const QStringList& emptied = {}) {
    GridTable& grid = call.grid();
    call.entry.rowsReplaced();
    grid.Readonly = false;
    // A cast to a reference throws std::bad_cast if the window is no FormFrame, so the rows below
    // are not cleared in that case.
    auto& window = dynamic_cast<FormFrame&>(call.window);
    // The next receipt goes on with the day and cash account of the one that was saved, but not of one that was looked
    // at.
    if (call.state.isLookedAt) window.presetPanel();
    window.takeSettings();
    // Row 0 is the header, so two rows mean one empty row for typing.
    grid.setRowCount(2);
    grid.Clear();
    // Values are emptied before the number is set, so the number stands even if the list names its
    // field, too.
    for (const QString& name : emptied) setValueOfAllRows(call, name, {});
    setValueOfAllRows(call, numberName, QString::number(number));
    grid.updateTotals();
    becomeNewReceipt(call, int(number));
    // What was agreed to about money that counts twice belongs to the receipt before, and must not
    // silence the question for this one.
    call.state.mayCountTwice.clear();
    // Comes after the number and the presets are filled in, so that these don't count as changes
    // of the user.
    call.entry.markSaved();
    const QScopedValueRollback quiet(call.form.ActionActive, false);  // the field that loses the cursor is no input
    grid.placeCursor(std::max(1, call.state.ColReal), 1);
    FocusGridMarkedEditor(call.window.panels().gridTop, QStringLiteral("0"));
}

// Takes the largest number that meets the condition and adds one. Gaps are not filled: after 1, 2
// and 5 comes 6. The column is the third parameter, so this also works for numbers other than F31.
void newReceipt(EntryCall& call) {
    if (!mayDropChanges(call)) return;
    call.entry.markSaved();  // closing the receipt would ask once more
    if (!mayLeaveDocument(call)) return;
    call.state.SaveLineBefor.clear();
    const QString largest = call.source().ExecSQLScaler(
        sql("Select Max(%c) As RS From %c Where %c", call.p3, call.form.TableName, recordCondition(call, call.p1)),
        "RS");
    startReceipt(call, call.p2.trimmed(), CleanTextToInt64(largest) + 1);
}

// Asks about locked lines only where the records are voucher lines; in other tables nothing stands
// in the way.
bool mayChangeRecords(const EntryCall& call, const QString& condition) {
    return !standsInLines(call) || mayChangeLines(call, condition);
}

// Names the receipt as the books have it; of several parties, the first.
QString whetherToDelete(const EntryCall& call, const QString& records) {
    // Picks one of three questions: to clear, when nothing is stored under the condition; the
    // plain one for other tables; and one that begins with number, date and party for voucher
    // lines. Number and date come from the books, since the header may have been typed over, but
    // the parties come from the grid. Two parties A and B are shown as "A …".
    TZyQuery lines = call.source();
    if (lines.ExecSQL(sql("Select Top 1 * From %c Where %c", call.form.TableName, records)) == 0) return whetherToClear;
    if (!standsInLines(call)) return deleteIt;
    QStringList parties;
    for (const int row : call.grid().dataRows()) parties << call.grid().GetByField(u"SubjectName", row).trimmed();
    parties.removeAll(QString());
    const bool hasMore = parties.size() > 1;
    return paperName(lines.text(u"F31").trimmed(), lines.text(u"SanadDate").trimmed(),
                     parties.value(0) + (hasMore ? QStringLiteral(" …") : QString())) +
           deleteIt;
}

void deleteReceipt(EntryCall& call) {
    if (!mayChange(call, Right::Delete)) return;
    // The same condition serves the question, the check for locked lines and the delete, so all
    // three speak of the same records.
    const QString records = recordCondition(call, call.p1);
    // The answer also goes into ScriptContinue, so that the steps of the script behind this one
    // don't run after a No.
    scriptState().ScriptContinue = confirm(whetherToDelete(call, records), messageText(messages::confirmation));
    if (!scriptState().ScriptContinue) return;
    if (!mayChangeRecords(call, records)) return;  // the receipt stays stored, and on show
    TZyQuery books = call.source();
    // run() stands inside the transaction, behind the delete, and committed() is called only once
    // the commit has returned. An exception in between skips it.
    StatementsBehind statements({});
    sqlserver::Transaction transaction(*books.connection());
    books.RunSQL(sql("Delete From %c Where %c", call.form.TableName, records));
    statements.run();
    transaction.commit();
    statements.committed();
    call.entry.markSaved();  // whoever deletes a paper has given up its changes
    // Nothing follows that would need the answer. The grid isn't emptied here: unless the window
    // closes, the rows stay on show in new mode.
    mayLeaveDocument(call);
}

// Makes room at a number and begins a receipt there. With 5 in the header, receipts 5, 6 and 7
// become 6, 7 and 8, and an empty 5 is on show. The column that moves is F31, whatever the
// definition.
void insertReceipt(EntryCall& call) {
    if (!mayChange(call, Right::Edit)) return;
    const qint64 number = CleanTextToInt64(call.value(call.p2.trimmed()).trimmed());
    if (number <= 0) return;  // every receipt would move, without making room
    // Covers every line that would move, not just those of the receipt at the number, so a locked
    // line further on is asked about before anything changes.
    const QString later = sql("%c And F31>=%n", recordCondition(call, call.p1), number);
    if (!mayChangeRecords(call, later) || !mayDropChanges(call)) return;
    call.entry.markSaved();
    if (!mayLeaveDocument(call)) return;
    // One statement moves all later receipts, so the books never hold a half-moved sequence. It
    // runs after the last question and after the check whether the window closes, as nothing here
    // would take it back.
    call.source().RunSQL(sql("Update %c Set F31=F31+1 Where %c", call.form.TableName, later));
    startReceipt(call, call.p2.trimmed(), number);
}

// The number is what the user sees and what sorting changes. rasidNum identifies the document and
// is what it is loaded by, so a receipt can still be found after it was renumbered.
struct StoredReceipt {
    QString number;
    int rasidNum = 0, voucher = 0;
};

// Where receipts are found: by their number, or in the order of another column.
struct ReceiptPlace {
    // The value goes into the statement as it is, so it has to be built with sql(), as
    // followNumber and showReceipt do.
    QString column, value;  // the value is SQL
};

// "=", or the nearest one with ">" and "<".
std::optional<StoredReceipt> findReceipt(const EntryCall& call, const QString& number, QStringView relation,
                                         const ReceiptPlace& place) {
    // The direction of the order makes Top 1 the nearest neighbour: ascending for ">" and
    // descending for "<". From 7 among 3, 5, 7 and 9, ">" finds 9 and "<" finds 5. With no match
    // the answer is empty.
    TZyQuery found = call.source();
    if (found.ExecSQL(sql("Select Top 1 * From %c Where %c%c%c And %c And %c Order By %c %c", call.form.TableName,
                          place.column, relation, place.value, recordCondition(call, call.p1),
                          standsInLines(call) ? lineIsInUse : "1=1", place.column, relation == u"<" ? "Desc" : "")) ==
        0)
        return {};
    // The number is read from its own column even when the search went by another one, such as the
    // date.
    return StoredReceipt{found.text(number).trimmed(), found.integer(u"RasidNum"), found.integer(u"SanadNum")};
}

// Loads a document and then remembers it as read. The copies are taken last, when the number and
// the voucher are in the rows; taken earlier, these values would later look like typed changes.
// beginNextReceipt compares receiptAsRead with the rows to tell new payers from stored ones.
void showFound(EntryCall& call, const QString& numberName, const StoredReceipt& receipt) {
    GridTable& grid = call.grid();
    showStoredDocument(call, receipt.rasidNum);
    setValueOfAllRows(call, numberName, receipt.number);
    call.state.ResidNumber = int(CleanTextToInt64(receipt.number));
    // The test of Param1 stands in the loop's condition, so without it no row gets the voucher's
    // number.
    for (int row = 1; !call.form.OnEdit.Param1.isEmpty() && row < grid.rowCount(); ++row)
        grid.SetByField(u"sanadnumm", row, QString::number(receipt.voucher));
    rememberRowKeys(call);
    call.state.receiptAsRead = typedRows(grid);
    call.state.aboveAsRead = textsAbove(grid);
    call.state.dayAsRead = dayOnShow(grid);
    call.state.readOn = session().WorkingDate;
    call.entry.markSaved();
}

// The rows stay on show, as those of a new receipt: nothing leads from them to the lines that they were read from.
void keepRowsAsNew(EntryCall& call) {
    GridTable& grid = call.grid();
    for (const int row : grid.dataRows()) {
        for (const QString& link : QStringList{"RasIdNum", "ColumnNum", "DocCode", "DocCode1"})
            grid.SetByField(link, row, {});
        // Nobody has typed into these rows since they were read, so each one that can be saved is
        // marked as edited, to be written with the new receipt.
        if (grid.CanSaveRow(row)) markEdited(grid, row);
    }
    becomeNewReceipt(call, 0);
}

// Brings the stored header back, after another number was typed into it.
void takeHeaderBack(EntryCall& call, const Items& names, int document) {
    // The names come in pairs, value name and then column: 0 and 1 for the number, 2 and 3 for the
    // date. Lines without a date are passed over, and of several dates the earliest is taken. If
    // nothing is found, the header stays as it was typed.
    TZyQuery stored = call.source();
    if (stored.ExecSQL(sql("Select Top 1 * From %c Where RasidNum=%n And %c<>'' Order By %c", call.form.TableName,
                           document, names[3], names[3])) == 0)
        return;
    for (const int item : {0, 2}) setValueOfAllRows(call, names[item], stored.text(names[item + 1]).trimmed());
}

// Whoever only meant to correct the number has two receipts now.
void tellWhatStays(const EntryCall& call, const QString& numberName, qint64 number) {
    static constexpr Phrase begins{
        u"%1 %2 آغاز می‌شود؛ %1 %3 همان‌طور که هست می‌ماند",
        u"%1 %2 begins; %1 %3 stays as it is", u"يبدأ %1 %2، ويبقى %1 %3 كما هو"};
    // The title is looked up by what stands behind the last dot: "Master.F31" leads to the column
    // F31. Without such a column there is no message.
    if (const TZyColumn* column = call.grid().ColumnByField(numberName.section(u'.', -1)))
        ShowAlert(begins.text().arg(column->Title).arg(number).arg(call.state.ResidNumber));
}

// Suppose receipt 12 is on show and 15 is typed. If 15 is free, the rows become a new receipt and
// 12 stays stored. If 15 is stored, it replaces the rows on show. If the number leads to the
// document already on show, nothing happens, and neither does it for 0.
void followNumber(EntryCall& call) {
    const Items names = dashItems(call.p2);
    const qint64 number = CleanTextToInt64(call.value(names[0]).trimmed());
    if (number == 0) return;
    const int onShow = int(CleanTextToInt64(call.value(QStringLiteral("Master.RasidNum"))));
    const auto receipt = findReceipt(call, names[1], u"=", {names[1], sql("%n", number)});
    // Reads the old number from the state, so it has to come before keepRowsAsNew. When onShow is
    // 0 the rows were never stored, and no receipt stays behind that the user should know of.
    if (!receipt && onShow != 0) tellWhatStays(call, names[0], number);
    if (!receipt) return keepRowsAsNew(call);
    if (receipt->rasidNum == onShow) return;
    // If only the header was typed, no work is lost and no question is needed. Otherwise a refusal
    // puts the stored number and date back, so that the header doesn't name one receipt above the
    // rows of another.
    const bool onlyHeaderWasTyped = call.state.hadChanges == false;
    if (!onlyHeaderWasTyped && !mayDropChanges(call)) return takeHeaderBack(call, names, onShow);
    showFound(call, names[0], *receipt);
    call.grid().placeCursor(1, rowToFill(call.grid()));
}

// The third parameter decides what happens. N and P go to a neighbour; anything else looks for the
// number in the header exactly. If that number is free, a text with "-" lists the values to empty
// for a fresh receipt, and any other text keeps the rows as a new one.
void showReceipt(EntryCall& call) {
    if (!mayDropChanges(call)) return;
    const Items names = dashItems(call.p2);
    const QString way = call.p3.trimmed();
    const bool browses = way == u"N" || way == u"P";
    const qint64 number = CleanTextToInt64(call.value(names[0]).trimmed());
    // Browsing may start without a number: from 0, N finds the lowest one above it.
    if (!browses && number == 0) return;
    // Four names mean that neighbours are sought by the column in the fourth, starting from the
    // value in the third. The exact search goes by the number even then.
    const bool byOrder = browses && names.size() == 4;
    const ReceiptPlace place = byOrder ? ReceiptPlace{names[3], sql("%s", call.value(names[2]).trimmed())}
                                       : ReceiptPlace{names[1], sql("%n", number)};
    const auto receipt = findReceipt(call, names[1], !browses ? u"=" : way == u"N" ? u">" : u"<", place);
    // At either end the window stays as it is. A record whose number reads as 0 counts as no
    // receipt, which P can meet below number 1.
    if (browses && (!receipt || CleanTextToInt64(receipt->number) == 0)) return;

    GridTable& grid = call.grid();
    if (receipt) {
        // Has to be read before showFound replaces the rows. It is true when an empty row stood
        // below the last one in use: with five grid rows and the last entry in row 3, 3 is less
        // than 4.
        const bool waitsForMore = lastRowInUse(grid) < grid.rowCount() - 1;
        showFound(call, names[0], *receipt);
        // startReceipt and beginNextReceipt rely on this to tell a receipt that was browsed to
        // from one that was just saved and read again.
        call.state.isLookedAt = browses;
        // Saved and read again: what is typed next must go into a new row and replace none.
        grid.placeCursor(1, browses ? grid.rowCount() - 1 : waitsForMore ? rowToFill(grid) : 1);
        if (browses) call.entry.focusGrid();
    } else if (way.contains(u'-')) {
        call.state.FlagLineBefor = false;
        call.state.SaveLineBefor.clear();
        startReceipt(call, names[0], number, dashItems(way).all());
    } else {
        keepRowsAsNew(call);
    }
    // Read back from the window, so the script gets the number that stands there after whichever
    // branch ran. The early returns above leave the result alone.
    call.result = call.value(names[0]);
}

// The whole plan is made before the first write, so that sortReceipts can ask about the vouchers
// and still stop with the books unchanged.
struct Renumbering {
    std::vector<StoredReceipt> receipts;         // under their new numbers
    std::vector<std::pair<int, QString>> lines;  // keys and new numbers of the lines that change
    std::set<int> vouchers;                      // vouchers of the lines
};

// Numbers receipts anew by their dates. Lines with the same number are one receipt if they are neighbours or belong to
// one document, whatever their dates.
Renumbering numbersByDate(const EntryCall& call, const QString& date, const QString& column, const QString& condition) {
    // Lines come by date, then old number. Take (document, old number) in the order (7, 4), (3,
    // 2), (9, 2), (7, 4). The first begins receipt 1 and the second receipt 2. The third has its
    // neighbour's number and joins receipt 2. The last is known from the first line and goes back
    // to receipt 1, whatever its date.
    TZyQuery lines = call.books();
    lines.ExecSQL(sql("Select %c,DocCode,RasidNum,SanadNum From Documents Where %c And %c Order By %c,%c,DocCode",
                      column, condition, lineIsInUse, date, column));
    Renumbering plan;
    std::map<std::pair<int, qint64>, size_t> numbers;  // by document and old number
    size_t number = 0;
    for (qint64 before = 0; !lines.atEnd(); lines.next()) {
        const qint64 old = CleanTextToInt64(lines.text(0));
        const int document = lines.integer(u"RasidNum"), voucher = lines.integer(u"SanadNum");
        // The test for an empty plan lets the first line begin a receipt even if its old number is
        // 0, which equals the starting value of before.
        const bool begins = std::exchange(before, old) != old || plan.receipts.empty();
        // A missing entry is created as 0, which means not yet seen, since new numbers start at 1.
        size_t& known = numbers[{document, old}];
        if (known == 0 && begins)
            plan.receipts.push_back({QString::number(plan.receipts.size() + 1), document, voucher});
        if (known == 0) known = begins ? plan.receipts.size() : number;
        // Also follows a known receipt back to its number, so that a neighbour from another
        // document joins that one and not the latest.
        number = known;
        // A line that keeps its number is neither written nor are its vouchers asked about, though
        // its receipt is still in the plan to be saved again.
        if (old == qint64(number)) continue;
        plan.lines.emplace_back(lines.integer(u"DocCode"), QString::number(number));
        plan.vouchers.insert(voucher);
    }
    return plan;
}

// Writes by the key of each line and not by its old number. If receipts 1 and 2 change places, an
// update by number would turn 1 into 2 and then could no longer tell them apart.
void renumberLines(const EntryCall& call, const QString& column, const Renumbering& plan) {
    TZyQuery writer = call.books();
    const WaitBoxGuard waiting(int(plan.lines.size()) + 1);
    // All lines share one commit, since a renumbering that stopped halfway could leave two
    // receipts under one number.
    sqlserver::Transaction transaction(*writer.connection());
    for (int step = 0; const auto& [key, number] : plan.lines) {
        SetWaitDProgressText(++step, sorting);
        writer.RunSQL(sql("Update Documents Set %c=%s Where DocCode=%n", column, number, key));
    }
    transaction.commit();
}

// False: a step stopped it, or the user gave up its posting.
bool runQuietly(const EntryCall& call, const QString& script) {
    QString result;
    runScript(call.window, scriptSteps(script, call.form), entryScripts, result);
    return scriptState().ScriptContinue && result != u"Abort";
}

// Answers the numbers of those that weren't saved. The others have left the program, so the saves stand in no queue.
QStringList saveEachAgain(EntryCall& call, const std::vector<StoredReceipt>& receipts) {
    const QString kind = DmLocal().GetOption(QStringLiteral("SoftwareKind"));
    // Set up before the option is changed and the notice is shown, so that both are undone on
    // every way out, exceptions included.
    const QScopeGuard restore([&] {
        DmLocal().OptionList.SetByName(u"SoftwareKind", kind);
        CloseWaitN();
    });
    if (sameName(kind.trimmed(), u"network")) DmLocal().OptionList.SetByName(u"SoftwareKind", {});
    QStringList unsaved;
    ShowWaitNProgress(int(receipts.size()) + 1);
    for (int step = 0; const StoredReceipt& receipt : receipts) {
        call.state.ResidNumber = receipt.number.toInt();
        SetWaitNProgressText(++step, savingReceipt.text().arg(receipt.number));
        // Such a receipt is passed over without being listed as unsaved.
        if (!whyClosed(receipt.voucher).isEmpty()) continue;  // receipts in closed vouchers keep their number
        // Set anew for each receipt, or one that failed would make those behind it count as
        // failed, too.
        scriptState().ScriptContinue = true;
        // The script runs only if the document could be shown; otherwise it would save whatever
        // rows were left in the window.
        if (!showStoredDocument(call, receipt.rasidNum) || !runQuietly(call, call.p2)) unsaved << receipt.number;
    }
    return unsaved;
}

// Everything that can refuse comes before renumberLines: the right, the question, unsaved changes
// and the vouchers. From then on the new numbers are in the books, and a receipt that can't be
// saved again is reported, not taken back.
void sortReceipts(EntryCall& call) {
    const Items items = dashItems(call.p1);
    const QString condition = recordCondition(call, items[2]);
    if (!mayChange(call, Right::Edit) || !confirm(sortQuestion, messageText(messages::confirmation)) ||
        !mayDropChanges(call))
        return;
    const Renumbering plan = numbersByDate(call, items[0], items[1], condition);
    // A single voucher that may not be changed stops the whole sorting, as numbers that run on by
    // date can't be given in part.
    if (!std::ranges::all_of(plan.vouchers, [&](int voucher) { return mayChangeVoucher(call, voucher); })) return;
    renumberLines(call, items[1], plan);
    call.state.FlagLineBefor = false;
    const QStringList unsaved = saveEachAgain(call, plan.receipts);
    if (unsaved.isEmpty())
        ShowAlert(sorted);
    else
        ShowInfoBox(notSavedAgain.text().arg(unsaved.join(u", ")));
    // The window still holds the last receipt that was loaded, so it is marked as saved before
    // closing, which would otherwise ask about it.
    call.entry.markSaved();
    call.window.closeWindow();
    if (!unsaved.isEmpty()) call.stop();
}

// Runs once per voucher line, not per receipt: three lines under number 8 run both scripts three
// times with 8.
void runForEachLine(EntryCall& call) {
    call.state.IsShowModal = false;
    // The numbers are read in full before the first script runs, so changes that the scripts make
    // to Documents don't disturb the loop.
    const QStringList numbers = call.books().ExecSQL(
        sql("Select F31 From Documents Where SanadYear=%n And (%c) Order By F31", session().ActiveYear, call.p1),
        "F31");
    const QScopeGuard boxes([] { CloseWaitN(), CloseWaitWeb(); });
    ShowWaitNProgress(int(numbers.size()));
    for (int step = 0; const QString& number : numbers) {
        SetWaitNProgressText(++step, call.form.Caption);
        // Set under both names, so that the scripts find the number with or without the prefix.
        call.setValue("BedF31", number);
        call.setValue("Top.BedF31", number);
        runQuietly(call, call.p2);
        runQuietly(call, call.p3);
    }
    ShowAlert(isDone.text().arg(call.form.Caption));
}

}  // namespace

// The parameter texts show the order that the handlers count on: ";" separates p1, p2 and p3, and
// "-" the items that dashItems takes apart by position. FollowResid uses four names, while
// ShowResid takes two, or four to browse by another column. Changing an order here means changing
// the indexes in the handler and the scripts that call it.
extern const Commands entryReceiptCommands = {
    {"NewResid", In::PlainEntries, "condition; value name of the number; number column",
     "Empties the window for a receipt with the next number", newReceipt, threePacked},
    {"AskUnsaved", In::PlainEntries, "", "Asks before unsaved rows give way to others, and stops when they are to stay",
     [](EntryCall& call) { mayDropChanges(call); }},
    {"ShowResid", In::PlainEntries,
     "condition; value name of the number-number column[-value name-column that orders them]; N, P, or columns to empty with -",
     "Shows the receipt of that number, the next or the one before; a free number begins a new one", showReceipt},
    {"FollowResid", In::PlainEntries,
     "condition; value name of the number-number column-value name of the date-date column",
     "Shows the receipt whose number came into the header, and asks before changed rows give way. A free number makes "
     "the rows on show a new receipt, and the user reads which one stays",
     followNumber},
    {"DelResid", In::PlainEntries, "condition",
     "Asks, and deletes the year's records of the definition's table that meet it", deleteReceipt, threePacked},
    {"InsResid", In::PlainEntries, "condition; value name of the number",
     "Moves the receipts from that F31 on up by one and begins a new one in the gap", insertReceipt, threePacked},
    {"SortingResid", In::PlainEntries, "date column-number column-condition; script",
     "Numbers the year's receipts by date, runs the script on each, and closes the window", sortReceipts},
    {"TajdidMohasebat", In::PlainEntries, "condition; script; script",
     "Runs both scripts for each voucher line, with its F31 in BedF31", runForEachLine},
};
