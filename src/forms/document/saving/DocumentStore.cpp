/*
 * Saving starts by finding the stored header that the window's document replaces; what is learned
 * about it is kept in m_stored, and m_headers stays on the headers with the same kinds and number.
 * find() stops there, while write() goes on to compare stamps, write the header, swap the rows and
 * then test the result against the books. Refusals and questions leave write() before the commit.
 * The private methods lean on these two shared members, so those that read the stored header need
 * find() to have run first.
 */
#include "forms/document/saving/DocumentStore.h"

#include "actions/ScriptError.h"
#include "catalog/Options.h"
#include "forms/document/DocumentLoading.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "forms/document/saving/BookedCheques.h"
#include "forms/document/saving/FollowingCounts.h"
#include "forms/document/saving/KeptAccounts.h"
#include "forms/document/saving/StockGuard.h"
#include "posting/BookChanges.h"
#include "posting/RecordItems.h"
#include "posting/costing/ProductionCosts.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/query/RowsTogether.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase saveAgain{u"لطفا برگه را مجدد ذخیره نمایید", u"Please save the document again",
                           u"يرجى حفظ المستند مرة أخرى"};

// A table that lacks either column counts as not posted, so callers may read both columns once
// this returns true.
bool isPosted(const TZyQuery& header) {
    return header.hasField(u"RasidNum") && header.hasField(u"SanadNum") && header.integer(u"RasidNum") != 0;
}

// The order matters: guardingMarks() takes the next entry as the mark that follows.
const QStringList finalMarks{"FactorKind", "FactorKind1", "FactorKind2"};

QStringList guardingMarks(const DocumentCall& call, FinalMarks rule) {
    QStringList guarding;
    for (qsizetype index = 0; index < finalMarks.size(); ++index) {
        const TZyColumn* field = call.form.MasterColumn.ColumnByName(finalMarks[index]);
        const bool shown = field && field->Visible();
        // Under LastShown a visible mark gives way if the header also has the next one: with
        // FactorKind and FactorKind1 shown and no FactorKind2, FactorKind1 alone guards. Under the
        // other rules FactorKind guards even when hidden, and FirstAndShown adds the later marks
        // that are visible.
        const bool guards = rule == FinalMarks::LastShown ? shown && !call.hasHeader(finalMarks.value(index + 1))
                                                          : index == 0 || (rule == FinalMarks::FirstAndShown && shown);
        if (guards) guarding << finalMarks[index];
    }
    return guarding;
}

DocumentKinds kindsOfWindow(const DocumentCall& call, const DocumentFields& fields) {
    const DocumentKinds kinds = DocumentKinds::of(call.form);
    // The kinds noted in the window's state hold for one document. Once the header shows another
    // id than ownId, the form's own kinds count again.
    const bool hasOthers = !call.state.ownKinds.isEmpty() && call.header(fields.id) == call.state.ownId;
    return hasOthers ? kinds.replacedBy(call.state.ownKinds) : kinds;
}

}  // namespace

DocumentFields::DocumentFields(const QString& names)
    : id(names.section(u',', 0, 0).trimmed()), number(names.section(u',', 1).trimmed()) {
    // A single name is the number field, and the id falls back to FactorId: "FactorNum" first
    // lands in id, then moves to number.
    if (!names.contains(u',')) number = std::exchange(id, QStringLiteral("FactorId"));
}

// Includes who created the document and when: after a backup was restored, another document may have the same id.
// Includes the final marks, too, since they may change while user and time stay.
QString lastEditOf(const TZyQuery& header) {
    QStringList values;
    // Columns that the table lacks are skipped, so two stamps can be compared only if both come
    // from a full row of the same table.
    for (const QString field : {"FactorId", "UserId", "UserDate", "UserTime", "DateEdit", "TimeEdit", "UserIdEdit",
                                "DateEdit1", "TimeEdit1", "UserIdEdit1"})
        if (header.hasField(field)) values << header.text(field).trimmed();
    for (const QString& mark : finalMarks)
        if (header.hasField(mark)) values << QString::number(header.integer(mark));
    return values.join(u' ');
}

// The initialisers build on each other: m_kinds is derived from m_ownKinds, so the members must
// stay declared in this order. The call is held by reference and has to outlive the store.
DocumentStore::DocumentStore(const DocumentCall& call, const DocumentFields& fields,
                             const std::optional<QString>& otherKinds)
    : m_call(call),
      m_rules(saveRules(call.profile)),
      m_fields(fields),
      m_ownKinds(kindsOfWindow(call, fields)),
      m_kinds(otherKinds ? m_ownKinds.replacedBy(*otherKinds) : m_ownKinds),
      m_replacesKinds(otherKinds.has_value()),
      m_headers(call.query()) {
    if (m_rules.numbersByUser && optionIs(u"Serial2User", u"on")) m_user = QString::number(session().CurrentUserId);
    m_stored.number = documentNumberIn(call.header(fields.number));
    // Compared by condition, so other kinds that equal the window's own make an ordinary save, not
    // a copy.
    m_stored.isWindowsOwn = m_kinds.condition() == m_ownKinds.condition();
}

const StoredDocument& DocumentStore::find() {
    if (findOwnHeader()) {
        noteHeader();
        m_stored.lastEdit = lastEditOf(m_headers);
    } else {
        // No stamp is noted here. An empty lastEdit therefore means that the window's document has
        // no stored header.
        takeFreeNumber();
    }
    if (m_stored.isWindowsOwn) return m_stored;
    // For a copy, the stamp and any voucher lines found so far stay those of the window's
    // document, but the id is looked up anew under the copy's kinds and the same number. From here
    // on m_headers holds the copy's headers, which isFinal() and updateHeader() then read.
    m_stored.id = 0;
    if (readHeaders(m_kinds.condition()) > 0) noteHeader();
    return m_stored;
}

// Notes id and voucher of the stored document. They are read from the books, since another window may have posted the
// document meanwhile.
void DocumentStore::noteHeader() {
    m_stored.id = CleanTextToInt64(m_headers.text(m_fields.id));
    const QString state = m_call.form.BaseTable + "State";
    m_stored.awaitsVoucher = !isPosted(m_headers) && m_headers.hasField(state) && m_headers.text(state) != u"SAVE";
    m_stored.isUsersOwn = m_headers.hasField(u"UserId") && m_headers.integer(u"UserId") == session().CurrentUserId;
    // find() may come here twice, first for the window's document, then for the stored copy.
    // Voucher lines found the first time are kept, while the id and the flags above are taken from
    // the latest header.
    if (m_stored.ownerOfLines != 0 || !isPosted(m_headers)) return;
    m_stored.ownerOfLines = m_stored.id;
    m_stored.rasidNum = m_headers.text(u"RasidNum");
    m_stored.sanadNum = m_headers.text(u"SanadNum");
}

DocumentStore::KeyedRows DocumentStore::rowsIn(const QString& view) const {
    KeyedRows rows;
    // A new document has no id yet, so its rows before the save are an empty set, and whatever the
    // view shows afterwards counts as brought in by this save.
    if (view.isEmpty() || m_stored.id == 0) return rows;
    TZyQuery query = m_call.query();
    for (query.ExecSQL(sql("Select * From %i Where %c=%n", view, m_fields.id, m_stored.id)); !query.atEnd();
         query.next()) {
        QStringList texts;
        for (int field = 0; field < query.fieldCount(); ++field) texts << query.text(field);
        // Since the key holds every cell, a row with one changed cell counts as another row. Rows
        // that are equal in all cells fall together.
        rows[texts.join(u'\t')].FillDataBase(query);
    }
    return rows;
}

// Checks the rows that this save has brought into the view. A correction may take more than the rest of an order or
// note (OfRest) if the user agrees: more goods may really have come or gone.
ChangeAnswer DocumentStore::refusalOf(const KeyedRows& rows, const KeyedRows& before, const QString& column,
                                      const GivenAnswers& given) const {
    QStringList unknown;
    for (const auto& [texts, row] : rows) {
        if (before.contains(texts)) continue;
        // Headers in m_headers mean that a stored document is being corrected. For a new one
        // takeFreeNumber() leaves the query empty, so going beyond the rest is no matter of
        // consent there, and the checks below decide.
        const bool isBeyondRest = row.ByName(u"OfRest") == u"1" && m_headers.recordCount() > 0;
        if (isBeyondRest && given.goesBeyondRest) continue;
        if (isBeyondRest) return {Outcome::BeyondRest, {row.ByName(column)}};
        if (row.ByName(u"Arrived") != u"0") return {Outcome::StandsElsewhere, {row.ByName(column)}};
        const ChangeAnswer answer = answerOfBooks(row);
        // Unknown cheques are collected over all rows, so that the user gets one question for
        // them. Other refusals end the check at once.
        if (answer.outcome == Outcome::NotInBooks)
            unknown += answer.about;
        else if (!answer.isDone())
            return answer;
    }
    // The user's consent covers exactly the list he was shown. If one more cheque is unknown by
    // now, the question comes again.
    if (unknown.isEmpty() || unknown == given.unknownCheques) return {};
    return {Outcome::NotInBooks, unknown};
}

ChangeAnswer DocumentStore::write(bool markAsSaved, const QString& refusedRows, const GivenAnswers& given,
                                  const std::function<void(const StoredDocument&)>& beforeCommit) {
    RowRecords rows(m_call, m_kinds, m_replacesKinds);
    std::vector<TDualList> records = rows.records();

    TZyQuery query = m_call.query();
    sqlserver::Transaction transaction(*query.connection());
    // The lookup runs inside the transaction and must come first: isFinal() and changeElsewhere()
    // judge what it has noted.
    const bool isStored = find().id != 0;
    if (isStored && isFinal()) return {Outcome::FinalToSave};
    // The stored stamp goes back with the question. A repeated save passes this check once the
    // window's state holds the same stamp.
    if (const Outcome change = changeElsewhere(); change != Outcome::Done)
        return {change, {QString::number(m_stored.number)}, m_stored.lastEdit};

    TDualList header = headerRecord();
    // Another document owns the voucher lines, as when document 7 is posted and its copy is stored
    // as 9. The copy is marked as saved at once, or noteHeader() would later take it for one that
    // still awaits its voucher.
    const bool postedAsOriginal = m_stored.ownerOfLines != 0 && m_stored.ownerOfLines != m_stored.id;
    if (markAsSaved || postedAsOriginal) setItem(header, m_call.form.BaseTable + "State", "SAVE");
    // Three parts divided by hyphens: the view whose new rows are refused, the column that names a
    // row in the answer, and the view whose rows must not vanish. A missing part comes out empty,
    // and rowsIn() then returns no rows, which turns that check off.
    const QStringList check = refusedRows.split(u'-');
    const QString column = check.value(1);
    // Both views have to be read before anything is written, since the checks below compare them
    // with their state after the save.
    const KeyedRows refusedBefore = rowsIn(check.value(0)), heldBefore = rowsIn(check.value(2));
    const QString stored = m_stored.id == 0 ? QString() : sql("%c=%n", m_fields.id, m_stored.id);
    const StockGuard stock(m_call, stored);
    // Its constructor reads the quantities that the stored rows moved, so it must stand before the
    // first write.
    FollowingCounts counts(m_call, stored);
    ProductionCosts costs(m_call.form, stored);
    isStored ? updateHeader(header) : insertHeader(header);
    // Without posted lines, the document just written owns the ones that a posting may add. This
    // has to wait until insertHeader() has supplied the id.
    if (m_stored.ownerOfLines == 0) m_stored.ownerOfLines = m_stored.id;
    // This step and the next take values from the stored rows into the new records, so both must
    // run before deleteOldRows(). A copy takes nothing over.
    if (isStored && m_stored.isWindowsOwn && recordsPerRow(m_call) == 1) keepUnseenCells(records, rows.lineKinds());
    if (isStored && m_stored.isWindowsOwn) keepWhatFollowed(m_call, m_stored.id, records);
    deleteOldRows(rows.lineKinds());
    // Set this late because a new document gets its id from insertHeader(), and its number may
    // have been raised by find().
    for (TDualList& record : records) {
        setItem(record, m_fields.id, QString::number(m_stored.id), ftInteger);
        setItem(record, "FactorNum", QString::number(m_stored.number), ftInteger);
    }
    insertTogether(*query.connection(), session().CharsetText, m_call.form.TableName, records);
    const KeyedRows held = heldBefore.empty() ? KeyedRows() : rowsIn(check.value(2));
    // A row that was there before must still be there with the same texts. Even a changed cell
    // stops the save as Continued.
    for (const auto& [texts, row] : heldBefore)
        if (!held.contains(texts)) return {Outcome::Continued, {row.ByName(column)}};
    if (const ChangeAnswer refusal = refusalOf(rowsIn(check.value(0)), refusedBefore, column, given); !refusal.isDone())
        return refusal;
    // The counts compare the rows now in the books with the former ones, so this can't move above
    // the insert.
    if (const ChangeAnswer question = counts.follow(given.unchangedCounts, m_stored.id); !question.isDone())
        return question;
    if (const ChangeAnswer shortage = stock.check(sql("%c=%n", m_fields.id, m_stored.id)); !shortage.isDone())
        return shortage;
    // Read back from the books, so that the new stamp is built from the same stored texts that the
    // next find() will compare. m_headers still has the former values.
    query.ExecSQL(sql("Select * From %c Where %c=%n", m_call.form.BaseTable, m_fields.id, m_stored.id));
    m_stored.lastEdit = lastEditOf(query);
    beforeCommit(m_stored);
    costs.follow(m_stored.id);
    const QString changedFinals = costs.changedFinals();
    transaction.commit();
    // The text is fetched inside the transaction but shown after the commit, so it speaks of a
    // save that stands.
    if (!changedFinals.isEmpty()) ShowAlert(changedFinals);
    ++bookChanges;  // lists read their rows again, even if no posting follows
    return {};
}

// Whether the user must be asked, since his document was changed or deleted elsewhere, or another document has its
// number. Done: no.
Outcome DocumentStore::changeElsewhere() const {
    const QString& known = m_call.state.lastEdit;
    // A copy under other kinds raises no question here, nor does a document whose stamp is still
    // the one the window knows.
    if (!m_stored.isWindowsOwn || m_stored.lastEdit == known) return Outcome::Done;
    if (m_stored.id != 0)
        return m_stored.original != 0                        ? Outcome::NumberTaken
               : m_stored.lastEdit == m_call.state.cancelled ? Outcome::Cancelled
                                                             : Outcome::ReplacesChanges;
    // No header was found, although the window shows the id of a loaded document. If original is
    // set, that document still exists and merely lies under other kinds, so nothing was deleted.
    const bool wasStored = m_stored.original == 0 && m_call.state.FactorMode != FmNewMode &&
                           CleanTextToInt64(m_call.header(m_fields.id)) != 0;
    return wasStored ? Outcome::DeletedElsewhere : Outcome::Done;
}

// Finds the stored document that a save of the window replaces. Its id counts before its number, since the user may
// have typed another number. False: there is none.
bool DocumentStore::findOwnHeader() {
    if (m_call.state.FactorMode == FmNewMode) return false;
    const qint64 id = CleanTextToInt64(m_call.header(m_fields.id));
    if (id == 0) return readHeaders(m_ownKinds.condition()) > 0;

    TZyQuery own = m_call.query();
    // Looked up without kinds, so the document is found even if the window's kinds have changed
    // since it was loaded.
    if (own.ExecSQL(sql("Select * From %c Where %c=%n", m_call.form.BaseTable, m_fields.id, id)) == 0) return false;
    const qint64 number = CleanTextToInt64(own.text(u"FactorNum"));
    // The stored number replaces the window's, and the old one is compared with it: with 120 in
    // the window and 118 in the books, number becomes 118 and keptNumber true.
    m_stored.keptNumber = std::exchange(m_stored.number, number) != number;
    // Where each user has his own numbers, those of the document's creator count, so a correction
    // by someone else still finds it.
    if (!m_user.isEmpty() && !own.isNull(u"UserId")) m_user = own.text(u"UserId");
    const bool isStored = readHeaders(m_ownKinds.condition()) > 0;
    if (isStored && m_headers.locate(m_fields.id, QString::number(id))) return true;
    // The document exists, but not under the window's kinds, so this save writes another one. That
    // one replaces the first header with these kinds and number, or is new if there is none.
    if (m_stored.isWindowsOwn && id != m_call.state.copyId) m_stored.original = id;
    m_headers.first();
    return isStored;
}

// Raises the number of a new document until it is free. All variants of a kind (VType) share their numbers, since
// returns and payments name a document by kind and number alone.
void DocumentStore::takeFreeNumber() {
    const QString ofKind = sql("(SType=%n) And (AType=%n)", m_ownKinds.sType, m_ownKinds.aType);
    // If 57 and 58 are taken, a document that starts at 57 gets 59, with numbersPassed at 2. The
    // last query finds nothing and leaves m_headers empty.
    for (; readHeaders(ofKind) > 0; ++m_stored.numbersPassed) ++m_stored.number;
}

int DocumentStore::readHeaders(const QString& kinds) {
    return m_headers.ExecSQL(sql("Select * From %c Where %c", m_call.form.BaseTable, ofDocument(kinds)));
}

QString DocumentStore::ofDocument(const QString& kinds) const {
    const QString condition = sql("%c And (FactorNum=%n)", inActiveYear(kinds), m_stored.number);
    // Headers without a user match whichever user is meant, so their numbers are taken for
    // everybody.
    return m_user.isEmpty() ? condition : sql("%c And (IsNull(UserId,%n)=%n)", condition, m_user, m_user);
}

// Whether the stored document is marked as final, and this user may not change it any more.
bool DocumentStore::isFinal() const {
    // A supervisor may change final documents, but where the rules ask for it, only while the
    // option UserAccess is on yes.
    if (session().CurrentUserSupervisor == 1 && (!m_rules.finalNeedsOption || optionIs(u"UserAccess", u"yes")))
        return false;
    return std::ranges::any_of(guardingMarks(m_call, m_rules.finalMarks), [this](const QString& mark) {
        return m_headers.hasField(mark) && m_headers.integer(mark) == 1;
    });
}

TDualList DocumentStore::headerRecord() const {
    TDualList record = m_call.form.MasterColumn.ToDualList(false);
    m_kinds.addTo(record);
    // The number settled by find() replaces the typed one in both FactorNum and the form's own
    // number field, which may be different columns.
    setItem(record, "FactorNum", QString::number(m_stored.number), ftInteger);
    record.SetByName(m_fields.number, QString::number(m_stored.number));
    record.SetByName(u"SubjectCode", record.ByName(u"SubjectCode").trimmed());
    if (m_rules.trimsAccountName) record.SetByName(u"SubjectName", record.ByName(u"SubjectName").trimmed());
    if (m_call.hasHeader(u"FactorDate")) setItem(record, "FactorDate", m_call.header(u"FactorDate"));
    const bool isCopy = !m_stored.isWindowsOwn || m_stored.original != 0;
    // The RasidNum on show may belong to another document, the original or a copy. Stored here, too, it would give both
    // the same voucher lines.
    if (isCopy || m_call.state.copyId != 0)
        for (const QStringView link : {u"RasidNum", u"SanadNum"}) record.SetByName(link, "0");
    if (!isCopy && m_headers.hasField(u"CardPaid")) setItem(record, "CardPaid", m_call.state.card.column());
    if (m_headers.hasField(u"WorkingDate")) setItem(record, "WorkingDate", session().WorkingDate);
    const bool isVatCost = m_call.form.own<PurchaseVat>().isCost;
    if (isVatCost) record.SetByName(u"F43", "");
    // Where VAT is a cost, the amount comes from SumArzesh. Otherwise a stored value goes back to
    // 0, so that no former cost remains, and a null is left alone.
    if (m_headers.hasField(u"VatCost") && (isVatCost || !m_headers.isNull(u"VatCost")))
        setItem(record, "VatCost", isVatCost ? amountOrZero(m_call.header(u"SumArzesh")).text() : QStringLiteral("0"),
                ftFloat);
    return record;
}

void DocumentStore::insertHeader(TDualList record) {
    setItem(record, "UserId", QString::number(session().CurrentUserId), ftInteger);
    setItem(record, "UserName", session().CurrentUserFullName);
    setItem(record, "UserDate", DateToCalendarText(dayOnWall()));
    setItem(record, "UserTime", QTime::currentTime().toString(u"HH:mm:ss"));
    m_stored.id = m_call.query().ProInsert(session().CharsetText, m_call.form.BaseTable, record, m_fields.id);
    // The exception leaves write() before its commit, and no rows are written for a header without
    // an id.
    if (m_stored.id <= 0) throw ScriptError(saveAgain);
}

void DocumentStore::updateHeader(TDualList record) {
    // The links in the books win over those in the record, which may be outdated or, for a copy,
    // were set to 0 by headerRecord().
    if (isPosted(m_headers))
        for (const QStringView link : {u"RasidNum", u"SanadNum"}) record.SetByName(link, m_headers.text(link));
    if (m_headers.hasField(u"Tick3") && m_headers.text(u"SubjectCode").trimmed() != record.ByName(u"SubjectCode"))
        setItem(record, "Tick3", "");  // group of papers that were settled together on the account stored before
    // This moves the current record of m_headers, so the reads above, which need the replaced
    // header, must come before it.
    dropDoubles();
    setItem(record, m_fields.id, QString::number(m_stored.id), ftInteger);
    stampEditor(m_call, record, true);
    m_call.query().proUpdate(session().CharsetText, m_call.form.BaseTable, record, m_fields.id);
}

// Deletes other headers with the document's kinds and number. Those of other users are documents of their own: they got
// the number while the option Serial2User was on.
void DocumentStore::dropDoubles() {
    const auto owner = [this] { return m_headers.hasField(u"UserId") ? m_headers.integer(u"UserId") : 0; };
    // Has to be read before the loop, because owner() looks at the current record, which the loop
    // moves.
    const int own = owner();
    for (m_headers.first(); !m_headers.atEnd(); m_headers.next()) {
        const qint64 id = CleanTextToInt64(m_headers.text(m_fields.id));
        // Doubles without a user are deleted too; those of another known user stay.
        if (id == m_stored.id || (owner() != 0 && owner() != own)) continue;
        for (const QString& table : {m_call.form.TableName, m_call.form.BaseTable})
            m_call.query().RunSQL(sql("Delete From %c Where %c=%n", table, m_fields.id, id));
    }
}

void DocumentStore::keepUnseenCells(std::vector<TDualList>& records,
                                    const std::vector<DocumentKinds>& lineKinds) const {
    for (const DocumentKinds& line : lineKinds) {
        TZyQuery stored = m_call.query();
        stored.ExecSQL(sql("Select * From %c Where %c=%n And SType=%n And AType=%n", m_call.form.TableName, m_fields.id,
                           m_stored.id, line.sType, line.aType));
        StoredRows::addToUnseen(records, goodsColumn(m_call), m_call.form.TableName, stored);
    }
}

// Deletes the stored rows of the document. Rows that have its kinds and number, but belong to no header, go as well.
void DocumentStore::deleteOldRows(const std::vector<DocumentKinds>& lineKinds) {
    const QString &rows = m_call.form.TableName, &id = m_fields.id;
    QStringList statements{sql("Delete From %c Where %c=%n", rows, id, m_stored.id)};
    QStringList kinds{m_kinds.condition()};
    // Rows may carry other kinds than their header, so leftovers are searched under each of them.
    // Two line kinds give four statements: one by id and three for leftovers.
    for (const DocumentKinds& line : lineKinds) kinds << sql("SType=%n And AType=%n", line.sType, line.aType);
    for (const QString& kind : kinds)
        statements << sql("Delete From %c Where %c And Not Exists (Select 1 From %c h Where h.%c=%c.%c)", rows,
                          ofDocument(kind), m_call.form.BaseTable, id, rows, id);
    m_call.query().RunSQL(statements.join(u'\n'));
}
