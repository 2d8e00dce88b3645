/*
 * Reads vouchers from the company's books and writes them back: headers in Sanads, lines in
 * Documents. A voucher holds lines typed by hand and lines posted by documents; a save adds,
 * changes and removes only the former, though order and date are set on both. writeVoucher and
 * deleteVoucher work in a transaction: they lock the voucher, compare it with the version the
 * caller has read, copy the typed lines to the history and then make their changes. What can't be
 * done is thrown as VoucherRefused before the commit.
 */
#include "forms/voucher/StoredVouchers.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "posting/RecordItems.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/History.h"
#include "posting/vouchers/SaveQueue.h"
#include "posting/vouchers/VoucherHeader.h"
#include "posting/vouchers/VoucherHeaders.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QCryptographicHash>

namespace {

const QString lineTable = QStringLiteral("Documents");
// Tells the lines typed by hand from those posted by documents. It is spliced into statements as
// text and contains an And, so a Not before it needs parentheses.
const QString typedLines = lineIsTyped.toString() + QStringLiteral(" And ") + lineIsInUse;

constexpr Phrase changedElsewhere{
    u"سند %1 در این فاصله در جای دیگری تغییر کرده است. سطرهای خود را کپی کنید و سند را دوباره باز کنید.",
    u"Voucher %1 was changed elsewhere in the meantime. Copy your rows and open the voucher again.",
    u"تم تغيير القيد %1 في مكان آخر. انسخ أسطرك وافتح القيد من جديد."};
constexpr Phrase storedUnbalanced{
    u"با سطرهایی که در این فاصله از برگه‌ها ثبت شده، سند تراز نیست.",
    u"With the lines that documents have posted meanwhile, the voucher doesn't balance.",
    u"القيد غير متوازن مع الأسطر التي رحّلتها المستندات."};
constexpr Phrase unseenLines{
    u"از وقتی سند %1 باز شد، برگه‌ها سطرهای آن را تغییر داده‌اند. سطرهای تازه اکنون در سند هستند؛ ببینید و دوباره ذخیره کنید.",
    u"Documents have changed the lines of voucher %1 since it was opened. It shows the new ones now: look at them and "
    u"save again.",
    u"غيّرت المستندات أسطر القيد %1 منذ فتحه. تظهر الأسطر الجديدة الآن: راجعها ثم احفظ من جديد."};
constexpr Phrase holdsDocuments{
    u"این سند سطرهایی از برگه‌ها دارد. ابتدا آن برگه‌ها را حذف کنید.",
    u"This voucher holds lines of documents. Delete those documents first.",
    u"يحتوي هذا القيد على أسطر مستندات. احذف تلك المستندات أولا."};
constexpr Phrase datedByDocuments{
    u"این سند سطرهایی از برگه‌ها دارد که تاریخ دیگری دارند. تاریخ را در همان برگه‌ها عوض کنید؛ سپس به سند دیگری می‌روند.",
    u"This voucher holds lines of documents with another date. Change it in those documents: they then go to another "
    u"voucher.",
    u"يحتوي هذا القيد على أسطر مستندات بتاريخ آخر. غيّر التاريخ في تلك المستندات فتنتقل إلى قيد آخر."};

// Runs a statement on the company's books and passes the same text on to the mirror.
void runMirrored(const QString& statement) {
    companyQuery().RunSQL(statement);
    mirrorStatement([&] { return statement; });
}

// The conditions below are built on this one. A voucher number alone isn't enough: without year
// and ledger a statement would also reach vouchers of the same number elsewhere. It is used on
// Sanads and on Documents alike, so it may name only columns that both have.
QString ofLedger() {
    return sql(u"SanadYear=%n And %c", session().ActiveYear, ofLedgerHeaders());
}

QString ofVoucher(int number) {
    return sql(u"SanadNum=%n And %c", number, ofLedger());
}

QString handLinesOf(int number) {
    return sql(u"%c And %c", ofVoucher(number), typedLines);
}

// Locks first and compares afterwards; the other way round, someone could change the voucher
// between the comparison and the write. The stored state is then asked whether the voucher may be
// changed at all.
void checkStillOurs(int number, const QByteArray& version) {
    const VoucherSeries vouchers = activeVouchers();
    if (!LockSanad(vouchers, number, true)) throw VoucherRefused{heldByAnother(number)};
    if (voucherVersion(number) != version) throw VoucherRefused{changedElsewhere.text().arg(number)};
    if (!mayChange(readHeader(vouchers, number, true).kind)) throw VoucherRefused{closedToUser(number)};
}

// Lines in use that weren't typed by hand. readPostedLines is wider: it doesn't ask whether a line
// is in use.
QString postedLinesOf(int number) {
    return sql(u"%c And %c And Not (%c)", ofVoucher(number), lineIsInUse, typedLines);
}

// Matters only when a save moves the voucher to another state from Checked upwards. voucherVersion
// leaves out posted lines, so checkStillOurs doesn't notice when documents change them; here all
// lines are compared with those in draft.seen, which must come from stateOfLines over
// readVoucherLines too.
void checkAllIsSeen(const VoucherDraft& draft) {
    const int state = draft.header.ByName(u"SanadKind").toInt();
    if (state < Checked || state == readHeader(activeVouchers(), draft.number, true).kind) return;
    if (stateOfLines(readVoucherLines(draft.number)) != draft.seen)
        throw VoucherRefused{unseenLines.text().arg(draft.number), {}, true};
}

// Refuses a voucher date that isn't the date of the voucher's documents, since their lines alone would move to another
// month.
void checkDateOfDocuments(int number, const QString& date) {
    // Looks for a posted line with no document of the wanted date. A line whose RasidNum is 0 has
    // no match either and so refuses the date as well.
    const QString ofDate =
        sql(u"Select FactorId From Factor Where Factor.SanadYear=Documents.SanadYear And "
            u"Factor.RasidNum=Documents.RasidNum And Factor.RasidNum>0 And FactorDate=%s",
            date);
    if (companyRecords(
            sql(u"Select Top 1 DocCode From Documents Where %c And Not Exists (%c)", postedLinesOf(number), ofDate))
            .recordCount() > 0)
        throw VoucherRefused{datedByDocuments, QStringLiteral("SanadDate")};
}

// Takes a voucher number. The date is refused if the user may not book on it.
int takeNumber(int wanted, const QString& date) {
    // For a new voucher the wanted number is 0. In the answer 0 means refused, with the reason
    // beside it.
    const VoucherNumber taken = takeVoucher(activeVouchers(), wanted, date);
    if (taken.number == 0) throw VoucherRefused{taken.refusal};
    return taken.number;
}

// Date and time of a save, by which earlier states of the voucher are told apart. So two saves within a second must get
// different times.
EarlierState freshStamp(int number) {
    // Asks the history, so the present lines must have been copied there before, as writeVoucher
    // does. If the last save was at 10:15:07 and this one falls into the same second, it gets
    // 10:15:08.
    for (QDateTime now = QDateTime::currentDateTime();; now = now.addSecs(1)) {
        const EarlierState stamp{DateToCalendarText(now), now.time().toString(u"HH:mm:ss")};
        if (readEarlierLines(number, stamp).recordCount() == 0) return stamp;
    }
}

void dropRemovedLines(const VoucherDraft& draft) {
    // New lines still have DocCode 0, which matches no stored line. Since handLinesOf picks the
    // stored ones, lines posted by documents are never deleted here.
    QSet<int> kept;
    for (const VoucherDraft::Line& line : draft.lines) kept << line.DocCode;
    TZyQuery stored = companyRecords(sql(u"Select DocCode From Documents Where %c", handLinesOf(draft.number)));
    for (; !stored.atEnd(); stored.next())
        if (!kept.contains(stored.integer(u"DocCode"))) DeleteDocument(lineTable, sql(u"DocCode=%n", stored.text(0)));
}

// DocCode 0 means a new line. The key it gets on insertion is put back into the draft, because
// arrangeLines finds the line's place by it. Date and time are the same for all lines written in
// one save, which is how the history groups them.
void writeLine(VoucherDraft::Line& line, int number, const EarlierState& stamp) {
    TDualList& record = line.record;
    setItem(record, "DocCode", QString::number(line.DocCode), ftInteger);
    setItem(record, "SanadYear", session().ActiveYear, ftInteger);
    setItem(record, "SanadNum", QString::number(number), ftInteger);
    setItem(record, "UserId", QString::number(session().CurrentUserId), ftInteger);
    setItem(record, "SaveDate", stamp.date);
    setItem(record, "SaveTime", stamp.time);
    const RowVerdict verdict =
        completeVoucherRow(record, RowTarget::Company, false, {session().CurrentUserFullName, stamp.date, stamp.time});
    if (!verdict.accepted) throw VoucherRefused{verdict.reason};
    const bool isNew = line.DocCode == 0;
    const QString key = InsertDocument(lineTable, record, isNew ? FmNewMode : FmEditMode, RowTarget::Company);
    if (isNew) line.DocCode = key.toInt();
}

// Lines that were posted since the voucher was read come last.
void arrangeLines(const VoucherDraft& draft, const QString& date) {
    QHash<int, int> places;
    // The place is the number of lines entered so far: 0 for the first, 1 for the second.
    for (const VoucherDraft::Line& line : draft.lines) places.insert(line.DocCode, int(places.size()));
    std::vector<std::pair<int, QString>> stored;
    TZyQuery lines = companyRecords(
        sql(u"Select DocCode,SanadOrder From Documents Where %c Order By SanadOrder", ofVoucher(draft.number)));
    for (; !lines.atEnd(); lines.next()) stored.emplace_back(lines.integer(u"DocCode"), lines.text(1));
    // Lines that the draft doesn't know get INT_MAX and so go to the end; the stable sort keeps
    // them in their stored order.
    std::ranges::stable_sort(stored, {}, [&](const auto& line) { return places.value(line.first, INT_MAX); });
    // Numbers run from 1 without gaps, and only lines whose number changes are written: 1, 2, 4
    // becomes 1, 2, 3 with a single update. The count must go up for unchanged lines too.
    for (int order = 0; const auto& [code, before] : stored)
        if (before != QString::number(++order))
            runMirrored(sql(u"Update Documents Set SanadOrder=%n Where DocCode=%n", order, code));
    runMirrored(sql(u"Update Documents Set SanadDate=%s Where %c And IsNull(SanadDate,'')<>%s", date,
                    ofVoucher(draft.number), date));
}

void writeHeader(VoucherDraft& draft, const QString& time) {
    const QString key = QStringLiteral("SanadNum"), &charset = session().CharsetText;
    setItem(draft.header, key, QString::number(draft.number), ftInteger);
    // Must run before the header is updated: it compares the stored state with the new one, and
    // afterwards there would be no difference left to find.
    companyQuery().RunSQL(sql("Update Sanads Set KindBefore=Null Where %c And IsNull(SanadKind,0)<>%n",
                              ofVoucher(draft.number), draft.header.ByName(u"SanadKind")));
    // The update is built twice from the same arguments, once to run and once as text for the
    // mirror; a change to one belongs in the other.
    companyQuery().proUpdate(charset, voucherHeaders, draft.header, key, ofLedger());
    mirrorStatement([&] { return TZyQuery::proUpdateWS(charset, voucherHeaders, draft.header, key, ofLedger()); });
    SaveSanad(activeVouchers(), draft.number, FmEditMode, time);
}

// Adds up what is stored, posted lines included, so it gives the answer for a save only after its
// lines have been written.
bool isBalanced(int number) {
    TZyQuery lines = companyRecords(
        sql(u"Select Bedehkar,Bestankar From Documents Where %c And %c", ofVoucher(number), lineIsInUse));
    Amount open;
    for (; !lines.atEnd(); lines.next()) open += amountOrZero(lines.text(0)) - amountOrZero(lines.text(1));
    return open.isZero();
}

// A text by which a repeated save is recognised: the number, then names and values of the header
// and of each line. The version isn't part of it.
QString contentOf(const VoucherDraft& draft) {
    QStringList texts{QString::number(draft.number)};
    const auto add = [&texts](const TDualList& record) {
        for (const TDualItem& item : record) texts << item.Name << item.Value;
    };
    add(draft.header);
    for (const VoucherDraft::Line& line : draft.lines) add(line.record);
    return texts.join(u'\t');
}

// The last save, kept until the server's answer comes, since the line may break before.
struct Attempt {
    QString content = {};
    int number = 0;
    EarlierState stamp = {};
};
// Holds one attempt for the whole program. Its content is empty while no save is waiting for an
// answer.
Attempt& unanswered() {
    static Attempt attempt;
    return attempt;
}

// Finds the voucher of an unanswered save. If the save was stored, saving the same again corrects that voucher instead
// of entering it twice.
void findUnanswered(VoucherDraft& draft) {
    const auto& [content, number, stamp] = unanswered();
    // Date, time and user of the attempt identify its lines. If they are stored, the draft takes
    // over their number and present version, so checkStillOurs lets it through. Its new lines
    // still have DocCode 0: dropRemovedLines takes out those of the first save and they are
    // entered again.
    if (companyRecords(
            sql(u"Select Top 1 DocCode From Documents Where %c And SaveDate=%s And SaveTime=%s And UserId=%n",
                handLinesOf(number), stamp.date, stamp.time, session().CurrentUserId))
            .recordCount() == 0)
        return;
    draft.number = number;
    draft.version = voucherVersion(number);
}

}  // namespace

TZyQuery readVoucherHeader(int number) {
    return companyRecords(sql(u"Select Top 1 * From Sanads Where %c Order By SanadId", ofVoucher(number)));
}

TZyQuery readVoucherLines(int number) {
    return companyRecords(sql(u"Select * From Documents Where %c Order By SanadOrder,DocCode", ofVoucher(number)));
}

TZyQuery readPostedLines(int number) {
    return companyRecords(sql(u"Select * From Documents Where %c And Not (%c) Order By SanadOrder,DocCode",
                              ofVoucher(number), typedLines));
}

// Covers posted lines and NotUse as well, unlike voucherVersion. The rows are hashed in the order
// they come, so states can only be compared if they were read by the same query. The tab keeps 12
// and 3 apart from 1 and 23.
QByteArray stateOfLines(TZyQuery lines) {
    QCryptographicHash hash(QCryptographicHash::Sha256);
    for (; !lines.atEnd(); lines.next())
        for (const QStringView field : {u"DocCode", u"SubjectCode", u"Bedehkar", u"Bestankar", u"NotUse"})
            hash.addData(lines.text(field).toUtf8() + '\t');
    return hash.result();
}

// A fingerprint of the header and of the lines typed by hand. Documents may post to an open
// voucher without making it outdated, since their lines are left out. SaveDate and SaveTime are
// included, so lines that were saved again count as changed even with the same amounts.
QByteArray voucherVersion(int number) {
    QCryptographicHash hash(QCryptographicHash::Sha256);
    const auto add = [&](TZyQuery rows) {
        for (; !rows.atEnd(); rows.next())
            for (int field = 0; field < rows.fieldCount(); ++field) hash.addData(rows.text(field).toUtf8() + '\t');
    };
    add(companyRecords(
        sql(u"Select SanadId,SanadDate,SanadKind,SanadNote From Sanads Where %c Order By SanadId", ofVoucher(number))));
    add(
        companyRecords(sql(u"Select DocCode,SubjectCode,SubjectFreeCode,DocNote,Bedehkar,Bestankar,SaveDate,SaveTime "
                           u"From Documents Where %c Order By DocCode",
                           handLinesOf(number))));
    return hash.result();
}

// With vouchers 3, 5 and 9, Next from 5 gives 9 and Previous gives 3. First and Last ignore the
// number and take 3 and 9.
int neighbourOf(int number, Neighbour which) {
    const bool upwards = which == Neighbour::First || which == Neighbour::Next;
    const QString beyond = which == Neighbour::Next       ? sql(u"SanadNum>%n", number)
                           : which == Neighbour::Previous ? sql(u"SanadNum<%n", number)
                                                          : QStringLiteral("SanadNum>0");
    return companyRecords(sql(u"Select Top 1 SanadNum From Sanads Where %c And %c Order By SanadNum %c", ofLedger(),
                              beyond, upwards ? "Asc" : "Desc"))
        .integer(u"SanadNum");
}

// Reserves nothing. The number that counts is taken while saving, and may be another one if
// someone else saves first.
int nextVoucherNumber() {
    return lastVoucherNumber(activeVouchers()) + 1;
}

// Gives the note of the last voucher for use in a new one, but only while there is no voucher
// dated today and if that last one has lines typed by hand.
QString lastDescription(const QString& today) {
    if (companyRecords(sql(u"Select Top 1 SanadNum From Sanads Where %c And SanadDate=%s", ofLedger(), today))
            .recordCount() > 0)
        return {};
    // Only the last voucher is asked: looking further back would read the year's lines at every opening.
    const int last = neighbourOf(0, Neighbour::Last);
    if (companyRecords(sql(u"Select Top 1 DocCode From Documents Where %c", handLinesOf(last))).recordCount() == 0)
        return {};
    return readVoucherHeader(last).text(u"SanadNote");
}

// Returns the voucher's number, or 0 if this save didn't get its turn in the queue. The draft is a
// copy, so numbers and codes that it receives during a failed save don't reach the caller, who can
// send the same content again.
int writeVoucher(VoucherDraft draft) {
    const SaveQueueTicket ticket(voucherQueue);
    if (!ticket.hasTurn()) return 0;
    const QString content = contentOf(draft);
    // Comes before the number is looked at, so that a voucher found this way passes through the
    // checks for an existing one.
    if (content == unanswered().content) findUnanswered(draft);
    MirroredTransaction transaction(DmHesab().connection());

    const int numberBefore = draft.number;
    const QString date = draft.header.ByName(u"SanadDate");
    if (draft.number != 0) {
        checkStillOurs(draft.number, draft.version);
        checkAllIsSeen(draft);
    }
    // A new voucher and a changed date both need a number for that date. It may differ from the
    // former one, so the steps below use draft.number, while numberBefore is kept to release its
    // lock too.
    if (draft.number == 0 || date != readHeader(activeVouchers(), draft.number, true).date) {
        if (draft.number != 0) checkDateOfDocuments(draft.number, date);
        draft.number = takeNumber(draft.number, date);
    }
    // Has to come before lines are removed or overwritten, and before freshStamp, which looks into
    // the history.
    copyToHistory(lineTable, handLinesOf(draft.number), RowTarget::Company);
    dropRemovedLines(draft);

    const EarlierState stamp = freshStamp(draft.number);
    // A line with an empty record isn't written. It still belongs in the draft: its DocCode keeps
    // it from being dropped and gives it its place.
    for (VoucherDraft::Line& line : draft.lines)
        if (line.record.Count() > 0) writeLine(line, draft.number, stamp);
    arrangeLines(draft, date);
    writeHeader(draft, stamp.time);
    // Asked of the stored lines, since documents may have posted more than the draft knows. A
    // voucher in state Note may stay unbalanced. The exception leaves before the commit.
    if (draft.header.ByName(u"SanadKind").toInt() != Note && !isBalanced(draft.number))
        throw VoucherRefused{storedUnbalanced};
    for (const int number : {numberBefore, draft.number}) releaseOwnLock(activeVouchers(), number);

    // Noted before the commit and cleared after it. If the commit throws, the note stays and the
    // next save with the same content looks for this voucher.
    unanswered() = {content, draft.number, stamp};
    transaction.commit();
    unanswered() = {};
    return draft.number;
}

void deleteVoucher(int number, const QByteArray& version) {
    MirroredTransaction transaction(DmHesab().connection());
    checkStillOurs(number, version);
    if (companyRecords(sql(u"Select Top 1 DocCode From Documents Where %c", postedLinesOf(number))).recordCount() > 0)
        throw VoucherRefused{holdsDocuments};
    copyToHistory(lineTable, handLinesOf(number), RowTarget::Company);
    // Takes the lines that are left, also those not in use: the check above stops only for posted
    // lines in use.
    DeleteDocument(lineTable, ofVoucher(number));
    runMirrored(sql(u"Delete From Sanads Where %c", ofVoucher(number)));
    transaction.commit();
}

std::vector<EarlierState> earlierStates(int number) {
    // One state for each date and time of saving, the newest first. A group needs a single user
    // name, hence Max. The columns are read by position, so their order must match the fields of
    // EarlierState.
    TZyQuery saves = companyRecords(
        sql(u"Select SaveDate,SaveTime,Max(UserName) As Who,Count(*) As Lines,Sum(Bedehkar) As Debit From %c Where %c "
            u"Group By SaveDate,SaveTime Order By SaveDate Desc,SaveTime Desc",
            historyTable(), handLinesOf(number)));
    std::vector<EarlierState> states;
    for (; !saves.atEnd(); saves.next())
        states.push_back({saves.text(0), saves.text(1), saves.text(2), saves.text(3), saves.text(4)});
    return states;
}

TZyQuery readEarlierLines(int number, const EarlierState& state) {
    // IsNull makes lines without a date or time match a state whose texts are empty; a plain
    // comparison would never find them.
    return companyRecords(
        sql(u"Select * From %c Where %c And IsNull(SaveDate,'')=%s And IsNull(SaveTime,'')=%s "
            u"Order By SanadOrder",
            historyTable(), handLinesOf(number), state.date, state.time));
}

QString heldByAnother(int number) {
    constexpr Phrase text{u"سند %1 توسط کاربر دیگر در حال بررسی است", u"Another user is working on voucher %1",
                          u"مستخدم آخر يراجع القيد %1"};
    return text.text().arg(number);
}
