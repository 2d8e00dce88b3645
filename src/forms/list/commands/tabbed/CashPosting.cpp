// Posts the current cash record, or all operations of the current cheque, in a single transaction. Lines of a former
// posting are replaced in their place; operations that are marked as deleted lose their lines. Questions and refusals
// come before the transaction.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/BookLanguage.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/list/commands/tabbed/CashLines.h"
#include "forms/list/commands/tabbed/RecordChanges.h"
#include "forms/list/tabbed/ChequeColumns.h"
#include "posting/PostingOptions.h"
#include "posting/RecordItems.h"
#include "posting/ScriptPosting.h"
#include "posting/vouchers/DocumentIds.h"
#include "posting/vouchers/VoucherChoice.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>

namespace {

constexpr int cancelled = 99;   // a spoilt leaf of the cheque book is never posted
constexpr int noneChosen = -1;  // the user isn't asked again for the other ticked records
const QString lineTable = QStringLiteral("Documents");

constexpr Phrase unbalanced{u"جمع ریز مبلغ با مبلغ کل برابر نیست؛ سندی ثبت نشد",
                            u"The parts don't add up to the amount; nothing was posted",
                            u"مجموع الأجزاء لا يساوي المبلغ؛ لم يسجل أي قيد"},
    changedMeanwhile{
        u"کاربر دیگری این رکورد را هم‌اکنون تغییر داد؛ سندی ثبت نشد",
        u"Another user has just changed this record; nothing was posted",
        u"غيّر مستخدم آخر هذا السجل الآن؛ لم يسجل أي قيد"},
    postedInOtherYear{
        u"سند «%1» در دفتر سال %2 است و با این اصلاح تغییر نکرد. آن را در همان سال هم اصلاح کنید",
        u"\"%1\" was posted in the books of %2: this edit doesn't change that voucher. Correct it there too",
        u"قيد «%1» في دفاتر سنة %2 ولم يتغير بهذا التعديل. صححه في تلك السنة أيضا"};

// Flattens rows and fields into one list, which run() compares with a later reading to notice a
// change.
QStringList textsOf(TZyQuery rows) {
    QStringList texts;
    for (; !rows.atEnd(); rows.next())
        for (int field = 0; field < rows.fieldCount(); ++field) texts << rows.text(field);
    return texts;
}

// A cash record, or one operation of a cheque.
struct Entry {
    // An entry is filled in stages: addEntry sets the voucher, order and stays; makeLines adds the
    // lines; chooseVoucher replaces a voucher of 0; post() writes the result.
    TDualList record;
    QString oldLines;  // a condition
    int voucher = 0;   // 0: the chosen voucher takes the lines
    // The place of the old lines in their voucher. Without a value there were none, and post()
    // works out a new place.
    std::optional<Amount> order = {};
    std::vector<TDualList> lines = {};
    bool stays = false;  // the old lines are right, and can't be changed

    qint64 number(QStringView field) const { return CleanTextToInt64(record.ByName(field)); }
    bool isDeleted() const { return number(u"DelFlag") == 1; }
    // F30 is the voucher of the last posting and AcTiveYear its year. A record without either
    // hasn't been posted in another year.
    bool isOfOtherYear() const {
        const qint64 year = number(u"AcTiveYear");
        return number(u"F30") != 0 && year != 0 && year != session().ActiveYear.toInt();
    }
};

class CashPosting {
public:
    explicit CashPosting(TabbedCall& call)
        : m_call(call),
          m_items(itemsOf(call.p1, u",")),
          m_kind{m_items[0].toLower(), int(CleanTextToInt64(m_items[1])), call.tabs.BankRHistory},
          m_keyField(m_items[3]),
          m_query(&DmHesab().connection()) {
        if (m_kind.partsTable.isEmpty()) m_kind.partsTable = m_kind.name == u"dcheck" ? "RCheck" : "RPCheck";
    }

    // False: nothing was posted.
    bool run() {
        // Stops at the first entry that is refused. Nothing has been written by then, so one bad
        // operation keeps the whole cheque from being posted.
        if (!readEntries() || !std::ranges::all_of(m_entries, [this](Entry& entry) { return makeLines(entry); }))
            return false;
        // Set up before the choice, because takeVoucher may lock a voucher and then refuse it. The
        // lock is released on success, on refusal and when an exception passes through.
        const auto release = qScopeGuard([this] {
            if (m_locked != 0) releaseOwnLock(activeVouchers(), m_locked);
        });
        if (!chooseVoucher()) return false;
        m_call.tabs.RefreshAdoV = true;
        changeRecords(m_call, [this] {
            // The record is read again and compared before the first write. The exception leaves
            // changeRecords before any line is touched.
            if (textsOf(readSource()) != m_source) throw ScriptError(changedMeanwhile);  // while a voucher was chosen
            // The entries are posted before finishRecord, which looks at what is left of the
            // operations.
            for (Entry& entry : m_entries) post(entry);
            finishRecord();
            drawDocumentId(m_query, lineTable);
        });
        m_call.host.ShowHistory();
        showNotices(m_notices);
        return true;
    }

private:
    // The old lines of a cheque are found by operation, those of a cash record by the record
    // itself.
    QString idField() const { return m_kind.isCheque() ? QStringLiteral("IDHCheck") : m_keyField; }
    QString operations() const { return sql("%i Where %i=%n", m_items[2], m_keyField, m_key); }

    // The list on show may be hours old.
    TZyQuery readSource() {
        if (!m_kind.isCheque()) return storedRecord(m_call);
        // The fixed order matters twice: the two readings are compared text by text, and the lines
        // follow the sequence of the operations.
        TZyQuery history = companyRecords(sql("Select * From %c Order By IDHCheck", operations()));
        return history;
    }

    bool readEntries() {
        m_key = m_call.records.text(m_keyField);
        TZyQuery history = readSource();
        // Taken before cancelled leaves are passed over, so a change in one of those is noticed as
        // well.
        m_source = textsOf(history);
        if (!m_kind.isCheque()) return addEntry(history);
        for (; !history.atEnd(); history.next()) {
            if (history.integer(u"SType") == issuedChequeGroup && history.integer(u"AType") == cancelled) continue;
            if (!addEntry(history)) return false;
        }
        return true;
    }

    // Lines in a closed voucher or another year stay as they are; a change that would reach them is refused. A new
    // year's books have none of the old lines: what they did is in the opening balances.
    bool addEntry(const TZyQuery& source) {
        Entry entry{{}, linesOfRecord(source, idField())};
        entry.record.FillDataBase(source);
        entry.voucher = int(entry.number(u"F30"));
        // The "+0" has the few lines found and sorted; in the table's own order the whole book would be searched.
        if (m_query.ExecSQL(sql("Select Top 1 SanadYear,SanadNum,SanadOrder From Documents Where %c Order By DocCode+0",
                                entry.oldLines)) > 0) {
            entry.voucher = m_query.integer(u"SanadNum");  // vouchers may have been numbered anew
            // The new lines go back to this place, so an edit doesn't move the record to the end
            // of its voucher.
            entry.order = amountOrZero(m_query.text(u"SanadOrder")).rounded(2);
            const QString reason = whyLinesStay(entry.oldLines);
            entry.stays = !reason.isEmpty();
            // Lines that can't be changed are accepted only if the record would post the same
            // amounts to the same accounts; a new description alone is no reason to refuse.
            if (entry.stays && movesMoney(entry)) return refuseClosedVoucher(m_call, reason), false;
        } else if (entry.isOfOtherYear()) {
            // The voucher number stays in the entry, which keeps chooseVoucher from giving it
            // another one.
            entry.stays = true;
            if (entry.isDeleted()) return refuseClosedVoucher(m_call, messageText(messages::voucherClosed)), false;
            if (entry.number(u"EdtFlag") == 1)
                m_notices << postedInOtherYear.text().arg(
                    kindWord(int(entry.number(u"FlagVaziat")), entry.record.ByName(u"F17")),
                    entry.record.ByName(u"AcTiveYear"));
        } else if (!takesLines(entry.voucher)) {
            // The noted voucher is gone or closed; with 0 the entry waits for the one that is
            // chosen.
            entry.voucher = 0;
        }
        m_entries.push_back(std::move(entry));
        return true;
    }

    // An edit also marks neighbours that it leaves as they are, and may have been taken back by another.
    bool movesMoney(const Entry& entry) {
        if (entry.isDeleted()) return true;
        if (m_kind.isCheque() && entry.number(u"EdtFlag") != 1) return false;
        // New lines are added and old ones taken off, by account. An amount of 500 that stays on
        // account A leaves 0. Moved from A to B it leaves -500 and 500, so the sums are tested one
        // by one and not as a total.
        QHash<QString, Amount> moved;
        for (const CashLine& line : cashLines(m_kind, entry.record))
            moved[line.account[0] + u'|' + line.account[2]] += amountOrZero(line.debit) - amountOrZero(line.credit);
        m_query.ExecSQL(
            sql("Select SubjectFreeCode,SubjectCode,Bedehkar,Bestankar From Documents Where %c", entry.oldLines));
        for (; !m_query.atEnd(); m_query.next())
            moved[m_query.text(0).trimmed() + u'|' + m_query.text(1).trimmed()] +=
                amountOrZero(m_query.text(3)) - amountOrZero(m_query.text(2));
        return !std::ranges::all_of(moved, &Amount::isZero);
    }

    bool takesLines(int voucher) {
        // The date serves as a test that the voucher exists in the active year; only then is it
        // asked whether it is closed.
        return voucher != 0 && !dateOf(voucher).isEmpty() && whyVoucherStays(voucher).isEmpty();
    }

    QString dateOf(int voucher) {
        return m_query.ExecSQLScaler(
            sql("Select SanadDate From Sanads Where SanadYear=%n And SanadNum=%n", session().ActiveYear, voucher),
            "SanadDate");
    }

    // The fields on show travel with the lines, as far as a line has them.
    void addShownFields(TDualList& line, const TDualList& record) {
        const GridTable& shown = m_kind.isCheque() ? m_call.history.grid() : m_call.grid();
        // The query has no rows; it is run to learn which fields Documents has.
        m_query.ExecSQL(QStringLiteral("Select * From Documents Where 1=2"));
        for (int index = 1; index < shown.columnCount(); ++index) {
            const QString field = shown.column(index).FieldName.trimmed();
            // The key field is left out, since it identifies the record and not the line.
            if (record.ItemByName(field) && m_query.hasField(field) && !sameName(field, m_keyField))
                addMissingItem(line, field, record.ByName(field));
        }
    }

    // The line is complete but for its voucher: post() sets the number, date and order when they
    // are known. Empty numbers are written as 0.
    TDualList lineOf(const Entry& entry, const CashLine& made) {
        TDualList line;
        const auto number = [&](const char* name, const QString& value) {
            line.AddItem(name, value.isEmpty() ? QStringLiteral("0") : value, ftInteger);
        };
        number("IDCheck", entry.record.ByName(idField()));
        if (m_kind.isCheque()) number("IDMCheck", entry.record.ByName(u"IDMCheck"));
        for (const char* name : {"SanadNum", "SanadOrder", "MadrakNo"}) number(name, {});
        for (const char* name : {"AType", "SType", "VType", "ASType", "VSType"})
            number(name, entry.record.ByName(QString::fromLatin1(name)));
        number("UserId", sql("%n", session().CurrentUserId));
        number("SanadYear", session().ActiveYear);
        number("Bedehkar", made.debit);
        number("Bestankar", made.credit);
        const QStringList accountFields{"SubjectFreeCode", "SubjectFreeName", "SubjectCode", "SubjectName"};
        // Paired by position, so the account of a CashLine must have its four texts in this order.
        for (qsizetype index = 0; index < accountFields.size(); ++index)
            line.AddItem(accountFields[index], made.account[index]);
        line.AddItem("SaveTime", QTime::currentTime().toString(u"HH:mm:ss"));
        line.AddItem("SaveDate", DateToCalendarText(QDate::currentDate()));
        line.AddItem("DocNote", made.note);
        if (!made.partNote.isEmpty()) line.AddItem("F13", made.partNote);
        addShownFields(line, entry.record);
        return line;
    }

    // One side alone must never reach the voucher.
    bool makeLines(Entry& entry) {
        // A deleted entry only loses its old lines and one that stays keeps them, so neither needs
        // new ones.
        if (entry.isDeleted() || entry.stays) return true;
        Amount balance;
        for (const CashLine& made : cashLines(m_kind, entry.record)) {
            // The reference is to the line inside the entry, so what completeVoucherRow fills in
            // is what post() inserts. It isn't kept beyond this round, as the next line may move
            // the vector.
            TDualList& line = entry.lines.emplace_back(lineOf(entry, made));
            const RowVerdict verdict = completeVoucherRow(line, RowTarget::Company, false, m_stamp);
            if (!verdict.accepted) return refuse(m_call, {.text = verdict.reason, .row = refusedRow(m_call)}), false;
            m_notices << verdict.notices;
            // Debit counts up and credit down. A debit of 500 against parts of 300 and 200 ends at
            // 0; against 300 and 150 it ends at 50 and is refused.
            balance += amountOrZero(made.debit) - amountOrZero(made.credit);
        }
        if (!balance.isZero()) refuse(m_call, {.text = unbalanced, .row = refusedRow(m_call)});
        return balance.isZero();
    }

    bool chooseVoucher() {
        // A reference to the state of the tabs: the choice made here is remembered for the records
        // that follow.
        int& chosen = m_call.tabs.CallSave;
        // A cash record that keeps its voucher makes it the choice. readEntries always leaves one
        // entry for cash, while a cheque may have none, so the kind is tested before front().
        if (!m_kind.isCheque() && m_entries.front().voucher != 0 && !m_entries.front().stays)
            chosen = m_entries.front().voucher;
        // The remembered voucher may have been closed or removed since; then a new one is asked
        // for.
        if (chosen != noneChosen && !takesLines(chosen)) chosen = 0;
        for (Entry& entry : m_entries) {
            if (entry.voucher != 0 || entry.isDeleted()) continue;
            // The question comes at most once for the entries of a record: after it, chosen is
            // either a voucher or the loop is left below.
            if (chosen == 0) {
                if (takeVoucher())
                    chosen = m_locked;
                else if (m_call.tabs.walksRecords)
                    chosen = noneChosen;
            }
            // Covers a refusal just now as well as noneChosen from an earlier record.
            if (chosen <= 0) return false;
            entry.voucher = chosen;
        }
        return true;
    }

    // Automatic numbering takes any day.
    bool takeVoucher() {
        const QString date = bookingDate(takePostingDate());
        if (isOn(PostingOption::AutomaticNumbers) && !isInFiscalYear(date))
            return refuse(m_call, {phrases::outsideYear.text().arg(session().ActiveYear)}), false;
        // On success the voucher is left in m_locked, where the guard in run() finds it.
        if (ControlSanad(activeVouchers(), date, 0, 0, m_locked) != VoucherChoice::Chosen || m_locked == 0)
            return false;
        // The chosen voucher can still be closed. It remains locked until run() ends, also after
        // this refusal.
        const QString reason = whyVoucherStays(m_locked);
        if (!reason.isEmpty()) refuseClosedVoucher(m_call, reason);
        return reason.isEmpty();
    }

    // Lines of one record lie 0.01 apart, and records about 1 apart: after a highest order of
    // 12.03 the next is 13.03. An empty voucher has no highest order, which counts as 0 and gives
    // 1.
    Amount nextOrder(int voucher) {
        m_query.ExecSQL(sql("Select Max(SanadOrder) As Highest From Documents Where SanadYear=%n And SanadNum=%n",
                            session().ActiveYear, voucher));
        return amountOrZero(m_query.text(u"Highest")).rounded(2) + Amount(1.0);
    }

    // Which invoice a cheque pays, and with which others, is written in its line alone.
    void keepSettling(Entry& entry) {
        // The marks go to the new lines with the same account code. An old line whose account is
        // no longer used passes nothing on.
        for (m_query.ExecSQL(sql("Select SubjectCode,Tick,Tick3 From Documents Where (%c) And (Tick>'' Or Tick3>'')",
                                 entry.oldLines));
             !m_query.atEnd(); m_query.next())
            for (TDualList& line : entry.lines)
                if (line.ByName(u"SubjectCode").trimmed() == m_query.text(0).trimmed())
                    for (const char* mark : {"Tick", "Tick3"})
                        addMissingItem(line, mark, m_query.text(QString::fromLatin1(mark)));
    }

    void post(Entry& entry) {
        // Returns before the deletion, so the old lines remain and only the operation is marked.
        if (entry.stays) return markPosted(entry);
        // Must come before the old lines are deleted, as the marks are read from them.
        keepSettling(entry);
        DeleteDocument(lineTable, entry.oldLines);
        const QString id = entry.record.ByName(idField());
        if (entry.isDeleted()) {
            // Only an operation of a cheque is removed here; a cash record is removed by
            // finishRecord.
            if (m_kind.isCheque()) m_query.RunSQL(sql("Delete From %i Where IDHCheck=%n", m_items[2], id));
            return;
        }
        // The exchange also notes the voucher for the next entry and for finishRecord.
        const bool continues = std::exchange(m_lastVoucher, entry.voucher) == entry.voucher;
        // The old place goes first. Otherwise lines for the same voucher as the entry before carry
        // on from it: if that ended at 5.01, these begin at 5.02. A different voucher starts after
        // its own highest order.
        m_order = entry.order ? *entry.order : continues ? m_order : nextOrder(entry.voucher);
        const QString voucher = QString::number(entry.voucher), date = dateOf(entry.voucher);
        for (TDualList& line : entry.lines) {
            // Replaces the zeros that lineOf put in for number and order.
            setItem(line, "SanadNum", voucher);
            setItem(line, "SanadNumC", voucher);
            setItem(line, "SanadDate", date);
            setItem(line, "SanadOrder", m_order.text());
            InsertDocument(lineTable, line, FmNewMode, RowTarget::Company);
            m_order += Amount(0.01);
        }
        markPosted(entry);
    }

    void markPosted(const Entry& entry) {
        if (!m_kind.isCheque()) return;
        // For an entry that stays, the column is set to itself, so the year of its old posting is
        // kept; the others take the active year.
        const QString year = entry.stays ? QStringLiteral("AcTiveYear") : session().ActiveYear;
        m_query.RunSQL(sql("Update %i Set EdtFlag=0,VazFlag='',F30=%n,AcTiveYear=%c Where IDHCheck=%n", m_items[2],
                           entry.voucher, year, entry.record.ByName(u"IDHCheck")));
    }

    void finishRecord() {
        RecordGrid& records = m_call.records;
        // The main record goes only when it is deleted itself or, for a cheque, when no operation
        // is left. Cancelled leaves still count as operations here, although they aren't posted.
        const bool deleted = std::ranges::any_of(m_entries, &Entry::isDeleted);
        if (deleted && (!m_kind.isCheque() || m_query.ExecSQL(sql("Select IDHCheck From %c", operations())) == 0)) {
            // The petty-cash lines and the parts of a cheque depend on the record, whose fields
            // are still needed to find them; so they go first.
            if (m_kind.isPettyCash())
                m_query.RunSQL(sql("Delete From HDTankhah Where IDMNaghd=%n", records.text(u"IDMNaghd")));
            if (m_kind.isCheque() && records.number(u"F29") == hasChequeParts)
                m_query.RunSQL(sql("Delete From %i Where IDMCheck=%n", m_kind.partsTable, records.text(u"IDMCheck")));
            return records.remove();
        }
        FieldTexts posted = marked(RecordMark::None) + FieldTexts{{"SndFlag", "1"}};
        // m_lastVoucher is 0 if no lines were written, for instance when the entry stays; F30 then
        // keeps its value.
        if (!m_kind.isCheque() && m_lastVoucher != 0) posted.append({"F30", QString::number(m_lastVoucher)});
        records.set(posted);
    }

    TabbedCall& m_call;
    const Items m_items;
    CashKind m_kind;
    const QString m_keyField;
    QString m_key;
    // Shared by the methods of this class, so a result has to be read before another of them runs
    // its own statement.
    TZyQuery m_query;
    QStringList m_source;
    std::vector<Entry> m_entries;
    QStringList m_notices;
    const LineStamp m_stamp = stampOfNow();
    int m_locked = 0, m_lastVoucher = 0;
    // The order for the next line; it carries over from one entry to the next within the same
    // voucher.
    Amount m_order;
};

void postRecord(TabbedCall& call) {
    // The tests run from left to right, so a posting is begun only with a record at hand and the
    // right to change it. Any failure stops the script, so later commands don't act as if it had
    // been posted.
    if (call.records.count() == 0 || !mayChange(call, Right::Any) || !CashPosting(call).run()) call.stop();
}

}  // namespace

extern const Commands tabbedPostingCommands = {
    {"SaveToDocument", In::TabbedList, "kind, account set, history table, key field",
     "Posts the current cash record or cheque, again where it was edited or deleted; stops when nothing was posted",
     postRecord},
};
