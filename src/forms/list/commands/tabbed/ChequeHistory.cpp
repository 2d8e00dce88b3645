// Changing and deleting what happened to a cheque. Each operation hands the cheque from one party to the next, so an
// edit reaches its neighbours. What stands in a voucher is only marked here; the next posting makes the voucher follow.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/list/commands/tabbed/RecordChanges.h"
#include "forms/list/tabbed/ChequeColumns.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

// Compared with plain text state elsewhere, the colour is display only: colourDeleted paints it on
// rows whose DelFlag is 1, and nothing reads it back.
constexpr TColor deletedColor = 0x0000FF;

constexpr Phrase recordIsDeleted{u"رکورد مورد نظر در وضعیت حذف شده قرار دارد", u"This record is marked as deleted",
                                 u"هذا السجل في حالة الحذف"},
    deleteRecordQuestion{u"جهت حذف رکورد آیا مطمئنید؟", u"Delete the record?", u"هل تريد حذف السجل؟"},
    chequeIsDeleted{u"چک در وضعیت حذف شده قرار دارد", u"This cheque is marked as deleted", u"الشيك في حالة الحذف"},
    deleteChequeQuestion{u"جهت حذف چک آیا مطمئنید؟", u"Delete the cheque's last operation?",
                         u"هل تريد حذف آخر عملية للشيك؟"},
    nothingDeleted{u"امکان ابطال وضعیت حذف وجود ندارد", u"There is no deletion to take back", u"لا يوجد حذف لإلغائه"},
    reviveQuestion{u"جهت ابطال عملیات حذف چک آیا مطمئنید؟", u"Take the deletion back?", u"هل تريد إلغاء حذف الشيك؟"},
    statesDiffer{u"چکهای انتخابی دارای وضعیت یکسان نمی باشند", u"The ticked cheques aren't in the same state",
                 u"الشيكات المحددة ليست في حالة واحدة"};

// Shows the message first and then stops the script, so a command can refuse with a single return
// statement.
void stopWith(const Call& call, const QString& text) {
    ShowInfoBox(text);
    call.stop();
}

// A refusal by the user also stops the script, so the caller has nothing left to do but return.
bool agrees(const Call& call, const QString& question) {
    const bool yes = confirm(question, messageText(messages::attention));
    if (!yes) call.stop();
    return yes;
}

qint64 numberAt(RecordGrid& rows, int row, QStringView field) {
    return CleanTextToInt64(rows.textAt(row, field));
}

// The last operation up to the row `from` that isn't deleted; 0: no such operation.
int lastLiveOperation(RecordGrid& history, int from) {
    while (from > 0 && numberAt(history, from, u"DelFlag") != 0) --from;
    return from;
}

// Pairs field names with values by position, so values must hold at least as many entries as the
// party has names. That is also what lets the values of one party be written under the names of
// another.
FieldTexts asParty(const Party& party, const QStringList& values) {
    FieldTexts fields;
    for (size_t index = 0; index < party.size(); ++index) fields.append({party[index], values[qsizetype(index)]});
    return fields;
}

// Blank names are skipped, so a stray comma in a script's field list does no harm.
FieldTexts copied(RecordGrid& from, int row, const QStringList& fields) {
    FieldTexts values;
    for (const QString& field : fields)
        if (!field.trimmed().isEmpty()) values.append({field, from.textAt(row, field)});
    return values;
}

// Carries one change of parties through a cheque's history. The new parties are read from the
// script's variables when the object is built; run then writes the current operation, its
// neighbours, the operations that depend on a bank, and last the cheque itself. It needs a history
// with at least one row and belongs inside changeRecords, so that these writes succeed or fail
// together.
class OperationEdit {
public:
    explicit OperationEdit(const TabbedCall& call)
        : m_cheque(call.records),
          m_history(call.history),
          m_received(call.tabs.FlagKindChk == 1),
          m_first(variables(call, firstParty)),
          m_second(variables(call, secondParty)),
          m_banks(&DmHesab().connection()) {
        // The banks are read once here and searched again for each operation that needs one.
        m_banks.ExecSQL(sql("Select AsnadD,AsnadP,SubjectCode,SubjectName From Subject Where ParentCode=%s",
                            placeholderNamed(u"BanksKol").trimmed()));
    }

    // The order matters: the parties are written first, because the bank lookups further down read
    // them back from the history, and the cheque comes last because it copies the finished result.
    void run() {
        const int row = m_history.row();
        // The party an operation takes the cheque from must equal the party the one before handed
        // it to. On a received cheque that source is the first party, on an issued one the second.
        // So with a received cheque, changing row 2 writes its first party into row 1 as second
        // party, and its second party into row 3 as first party.
        const FieldTexts giver = m_received ? asParty(secondParty, m_first) : asParty(firstParty, m_second);
        const FieldTexts taker = m_received ? asParty(firstParty, m_second) : asParty(secondParty, m_first);
        // Only the first operation says where the cheque came from, so the origin stays empty for
        // later rows and adds nothing to the lists below.
        const FieldTexts origin = row == 1 ? asParty(originParty, m_received ? m_first : m_second) : FieldTexts();
        // Deleted operations are stepped over to reach the one that really handed the cheque on.
        // For row 1 the search starts at 0 and finds nothing.
        if (const int before = lastLiveOperation(m_history, row - 1)) edit(before, giver);
        edit(row, origin + asParty(firstParty, m_first) + asParty(secondParty, m_second));
        if (row == 1) m_cheque.set(origin + nameFirstBank());
        // The row directly behind is written even when it is deleted, so it carries the right
        // holder if it is revived later.
        if (row < m_history.count()) edit(row + 1, origin + taker);
        // The next live operation is written only if it isn't the row just done. With row 2 edited
        // and row 3 deleted, rows 3 and 4 both get the new party; with row 3 live, the search
        // gives 3 and nothing is written twice.
        if (const int after = nextLiveOperation(row); after > row + 1) edit(after, origin + taker);
        const int last = m_history.count();
        // The whole history is walked, since a change may reach operations far from the edited
        // one. Only rows whose values differ are written, which keeps untouched posted operations
        // from being marked as edited.
        for (int at = 1; at <= last; ++at) editIfOther(at, followingFromKind(at, row == 1));

        // The cheque shows the parties of its last live operation. If all of them are deleted the
        // search gives 0, and row 1 is used instead.
        const int current = std::max(lastLiveOperation(m_history, last), 1);
        // The mark comes from the newest row, deleted or not, while the parties come from the last
        // live one.
        m_cheque.set(copied(m_history, current, {"F2", "F3", "F4", "F5", "F22", "F23", "F11", "F12", "F18"}) +
                     markOf(last));
    }

private:
    // The values keep the order of the party's fields, which asParty relies on.
    static QStringList variables(const Call& call, const Party& party) {
        QStringList values;
        for (const char* field : party) values << call.value(QStringLiteral("Variable.") + QLatin1String(field));
        return values;
    }

    // An operation that waits to be deleted keeps the text that says so.
    FieldTexts markOf(int row) {
        // An operation that isn't in a voucher needs no mark, as there is no posting to bring up
        // to date.
        if (numberAt(m_history, row, u"F30") <= 0) return {};
        return numberAt(m_history, row, u"DelFlag") == 0 ? marked(RecordMark::Edited) : FieldTexts{{"EdtFlag", "1"}};
    }
    void edit(int row, const FieldTexts& values) { m_history.setAt(row, values + markOf(row)); }
    // An empty list differs nowhere, so a row to which no rule applies is left alone.
    void editIfOther(int row, const FieldTexts& values) {
        const auto differs = [&](const auto& value) { return m_history.textAt(row, value.first) != value.second; };
        if (std::ranges::any_of(values, differs)) edit(row, values);
    }

    // Next operation that isn't deleted; 0: no such operation.
    int nextLiveOperation(int row) {
        while (++row <= m_history.count())
            if (numberAt(m_history, row, u"DelFlag") == 0) return row;
        return 0;
    }

    // The bank whose account for cheques stands in this field.
    bool findBank(int row, QStringView field) {
        // Received cheques are matched by AsnadD, issued ones by AsnadP. An empty code counts as
        // not found, so it can't match a bank without an account.
        const QString code = m_history.textAt(row, field).trimmed();
        return !code.isEmpty() && m_banks.locate(m_received ? "AsnadD" : "AsnadP", code);
    }
    // Reads the bank that findBank last stopped at, so call this and bankAs only after it has
    // returned true.
    FieldTexts bankCode() const { return {{"F18", m_banks.text(u"SubjectCode")}}; }
    FieldTexts bankAs(const Party& party) const {
        // The first two fields of the party are emptied, so nothing of the former holder remains
        // beside the bank's code and name.
        return asParty(party, {{}, {}, m_banks.text(u"SubjectCode"), m_banks.text(u"SubjectName")}) + bankCode();
    }

    // Runs after the first operation has been written, because it looks up the bank in the fields
    // just stored there. The same values are returned for the cheque, which keeps the two alike;
    // without a matching bank neither changes.
    FieldTexts nameFirstBank() {
        if (!findBank(1, m_received ? u"F11" : u"F4")) return {};
        FieldTexts bank = bankCode();
        if (!m_received) bank.append({"F19", m_banks.text(u"SubjectName")});
        m_history.setAt(1, bank);
        return bank;
    }

    // A refund goes back to where the cheque came from, which only the first operation tells.
    FieldTexts followingFromKind(int row, bool firstWasEdited) {
        // The kind decides what follows. A collected or cleared cheque takes the bank as a party,
        // one lying at the bank takes only the bank's code, and a returned one takes the first
        // operation's new party, provided that row 1 was the one edited. If the bank isn't found,
        // the result is empty and the row stays as it is.
        const qint64 kind = numberAt(m_history, row, u"AType");
        if (m_received && kind == collectedChequeKind && findBank(row, u"F4")) return bankAs(secondParty);
        if (m_received && kind == chequeAtBankKind && findBank(row, u"F11")) return bankCode();
        if (!m_received && kind == clearedChequeKind && findBank(row, u"F11")) return bankAs(firstParty);
        return kind == chequeBackKind && firstWasEdited ? asParty(secondParty, m_first) : FieldTexts();
    }

    RecordGrid &m_cheque, &m_history;
    const bool m_received;
    const QStringList m_first, m_second;
    TZyQuery m_banks;
};

// The history is read again before the checks, so they judge the stored state and not an old
// display. An empty history ends the command without a message or a stop.
void editOperation(TabbedCall& call) {
    readHistoryAgain(call);
    if (call.history.count() > 0 && call.history.number(u"DelFlag") == 1) return stopWith(call, recordIsDeleted);
    if (call.history.count() > 0 && mayChange(call, Right::Edit))
        changeRecords(call, [&] { OperationEdit(call).run(); });
}

// A record with voucher lines, or with a voucher number in F30, is kept and marked; otherwise it
// is removed, along with its HDTankhah lines if the second parameter is 1. The checks and the
// question come before the transaction, which therefore never waits for the user.
void deleteCashRecord(TabbedCall& call) {
    const Items items = itemsOf(call.p1, u",");
    RecordGrid& records = call.records;
    if (records.count() == 0) return call.stop();
    if (records.number(u"DelFlag") == 1) return stopWith(call, recordIsDeleted);
    if (!mayChange(call, Right::Delete) || !agrees(call, deleteRecordQuestion.text())) return;
    // The lines tell where they stand: the record's voucher number may be older than the list or a renumbering.
    const QString lines = items[0].isEmpty() ? QStringLiteral("1=2") : linesOfRecord(records.record(), items[0]);
    if (const QString reason = whyLinesStay(lines); !reason.isEmpty()) return refuseClosedVoucher(call, reason);
    bool posted = false;
    changeRecords(call, [&] {
        // Either sign is enough: lines deleted although F30 is 0, or an F30 left although no line
        // was found.
        posted = CleanTextToInt64(DeleteDocument("Documents", lines)) > 0 || records.number(u"F30") != 0;
        // F30 returns to 0 because the voucher lines are gone by now.
        if (posted) return records.set(marked(RecordMark::Deleted) + FieldTexts{{"F30", "0"}});
        if (items.value(1) == u"1")
            companyQuery().RunSQL(sql("Delete From HDTankhah Where IDMNaghd=%n", records.text(u"IDMNaghd")));
        records.remove();
    });
    if (posted) call.host.reloadRecords();
}

// Resets flags only. The voucher lines removed by the deletion don't come back, and F30 stays 0.
void reviveCashRecord(TabbedCall& call) {
    if (call.records.number(u"DelFlag") != 1 || !mayChange(call, Right::Delete)) return;
    call.records.set({{"SndFlag", "0"}, {"DelFlag", "0"}, {"VazFlag", ""}});
    call.host.reloadRecords();
}

// Takes the part behind the hyphen and splits it at commas: "X-F2,F3" gives F2 and F3. Callers
// first make sure that there is a hyphen.
QStringList sharedFields(const Call& call) {
    return commaItems(itemsOf(call.p1, u"-")[1]).all();
}

// True: it stands in a voucher, and was only marked.
bool dropOperation(const TabbedCall& call, int row) {
    // Read before the row is touched, since after a removal this number would point at another row
    // or none. The row found in `before` lies above it and keeps its number.
    const bool posted = numberAt(call.history, row, u"F30") != 0;
    const int before = lastLiveOperation(call.history, row - 1);
    call.history.goTo(row);
    if (posted)
        call.history.set(marked(RecordMark::Deleted));
    else
        call.history.remove();
    // The cheque falls back to the state of the operation before. If no live one is left, its
    // fields stay as they are.
    if (before > 0) call.records.set(copied(call.history, before, sharedFields(call)));
    // The cheque itself goes only when its history is empty; rows that are merely marked keep it.
    if (posted || call.history.count() > 0) return posted;
    // The parts go before the cheque, while its IDMCheck can still be read.
    if (call.records.number(u"F29") == hasChequeParts)
        companyQuery().RunSQL(
            sql("Delete From %i Where IDMCheck=%n", call.tabs.BankRHistory, call.records.text(u"IDMCheck")));
    call.records.remove();
    return false;
}

int operationToDelete(const TabbedCall& call) {
    readHistoryAgain(call);
    return lastLiveOperation(call.history, call.history.count());
}

// Deletes from the end of the history, one live operation per call, so the chain from holder to
// holder has no gap. Without a hyphen in the parameter the history isn't touched, and the cheque's
// own F30 decides between marking and removing.
void deleteOperation(TabbedCall& call) {
    const int row = operationToDelete(call);
    if (row == 0) return stopWith(call, chequeIsDeleted);
    const QString question = QStringLiteral("%1 (%2)").arg(deleteChequeQuestion.text(), chequeNumber(call));
    if (!mayChange(call, Right::Delete) || !agrees(call, question)) return;
    // The question may stay open for long, so the history is read again, and the deletion goes on
    // only if the same row is still the last live one.
    if (operationToDelete(call) != row) return call.stop();  // another user was quicker
    bool onlyMarked = false;
    changeRecords(call, [&] {
        if (call.p1.contains(u'-'))
            onlyMarked = dropOperation(call, row);
        else if (!(onlyMarked = call.records.number(u"F30") != 0))
            call.records.remove();
        // A marked operation marks the cheque as well, even when earlier live operations remain.
        if (onlyMarked) call.records.set(marked(RecordMark::Deleted));
    });
    if (onlyMarked) call.host.reloadRecords();
}

// Not once the cheque has gone another way: both operations would take it from the same holder. What was changed
// before the deletion still has to be posted.
void reviveOperation(TabbedCall& call) {
    readHistoryAgain(call);
    // Looks for the first marked row, so several deletions are taken back in the order of the
    // operations. With row 1 live and rows 2 and 3 deleted, this revives row 2, and the next call
    // row 3.
    int row = 1;
    while (row <= call.history.count() && numberAt(call.history, row, u"DelFlag") != 1) ++row;
    call.history.goTo(row);
    // A live operation behind the marked one means the cheque has moved on: with row 2 deleted and
    // row 3 live, 2 < 3 and the revival is refused.
    if (row > call.history.count() || row < lastLiveOperation(call.history, call.history.count()))
        return stopWith(call, nothingDeleted);
    if (!mayChange(call, Right::Delete) || !agrees(call, reviveQuestion.text()) || !call.p1.contains(u'-')) return;
    changeRecords(call, [&] {
        // Must be read before the marks are cleared, because that also sets EdtFlag to 0.
        const bool edited = call.history.number(u"EdtFlag") == 1;
        call.history.set(marked(RecordMark::None));
        if (edited) call.history.set(marked(RecordMark::Edited));
        call.records.set(copied(call.history, row, sharedFields(call)));
    });
}

// Ends on the first record, whichever one was current before.
void colourDeleted(TabbedCall& call) {
    for (int row = 1; row <= call.records.count(); ++row)
        if (numberAt(call.records, row, u"DelFlag") == 1) call.grid().setRowColor(row, deletedColor);
    call.records.goTo(1);
    call.host.followRecord();
}

void stopInState(const Call& call, RecordGrid& rows) {
    // With a second parameter only that state stops the script; without one, any state but 0 does.
    // Given 3, a record in state 2 passes, but it is stopped when no state is given.
    const qint64 state = rows.number(u"FlagVaziat");
    if (call.packed.size() > 1 ? state == CleanTextToInt64(call.p2) : state != 0) stopWith(call, call.p1);
}

// Collects the distinct states, so with one cheque ticked, or none, the script goes on.
void stopAtMixedStates(TabbedCall& call) {
    QSet<QString> states;
    for (const int row : call.records.ticked()) states << call.records.textAt(row, u"F17").trimmed();
    if (states.size() > 1) stopWith(call, statesDiffer);
}

}  // namespace

// A const at namespace scope is private to its file by default; extern makes the table visible to
// the rest of the program.
extern const Commands tabbedChequeCommands = {
    {"SetVariableAdoH", In::TabbedList, "",
     "The variables F2 to F5 and F22, F23, F11, F12 become the parties of the current operation and its neighbours",
     editOperation},
    {"DeleteAmaliat", In::TabbedList, "key field[, 1 with its petty-cash lines]",
     "Deletes a cash record after a question; a posted one loses its voucher lines and is marked", deleteCashRecord},
    {"UndoDeleteAmaliat", In::TabbedList, "", "Takes the mark of deletion off a cash record", reviveCashRecord},
    {"DeleteCheck", In::TabbedList, "column-field, ...",
     "Deletes the cheque's last operation, or marks it when posted; the cheque takes the fields of the one before",
     deleteOperation},
    {"UnDeleteCheck", In::TabbedList, "column-field, ...", "Brings the first marked operation back", reviveOperation},
    {"ChangeColor", In::TabbedList, "", "Colours the records that are marked as deleted", colourDeleted},
    {"ControlFlagVaziat", In::TabbedList, "message[, state]",
     "Stops the script when the record has this state, or any but 0",
     [](TabbedCall& call) { stopInState(call, call.records); }, twoPacked},
    {"ControlFlagVaziatR", In::TabbedList, "message[, state]",
     "Stops the script when the history's current row has this state, or any but 0",
     [](TabbedCall& call) { stopInState(call, call.history); }, twoPacked},
    {"ControlVaziat", In::TabbedList, "", "Stops the script when the ticked cheques are in different states",
     stopAtMixedStates},
};
