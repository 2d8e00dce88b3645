/*
 * Finds the voucher lines that an earlier save booked for a document, and clears them away for new
 * ones. OldLineSearch looks them up by the document's RasidNum, or by the field that the request
 * names, and throws PostingRefusal if the voucher is final or locked or another save got in
 * between. find() gives the first result, and findAgain() compares a later search with it. The
 * condition stored in OldLines is what retireLines() works on, so it must cover all lines of the
 * document.
 */
#include "posting/OldLines.h"

#include "catalog/OwnQueries.h"
#include "posting/Refusal.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/History.h"
#include "posting/vouchers/VoucherHeader.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase strayVoucher{
    u"هشدار ، سند حسابداری این برگه اشکال دارد ، سند حسابداری را حذف نمایید و برگه را مجدد ذخیره نمایید",
    u"This document's voucher lines are damaged. Delete them and save the document again.",
    u"تحذير: أسطر قيد هذا المستند غير سليمة. احذفها ثم احفظ المستند مرة أخرى."},
    savedByAnother{u"امکان ذخیره سند وجود ندارد.\rکاربر دیگری در شبکه ، فرم فوق را همزمان ذخیره نموده است",
                   u"The voucher can't be saved.\rAnother user saved this document at the same time.",
                   u"لا يمكن حفظ القيد.\rحفظ مستخدم آخر هذا المستند في الوقت نفسه."},
    heldByAnother{u"امکان ذخیره سند وجود ندارد.\rکاربر دیگری در حال بررسی سند شماره %1 می باشد.",
                  u"The voucher can't be saved.\rAnother user is working on voucher %1.",
                  u"لا يمكن حفظ القيد.\rيعمل مستخدم آخر على القيد رقم %1."},
    alreadyRetired{u"امکان ویرایش این سند وجود ندارد", u"This voucher can't be edited", u"لا يمكن تعديل هذا القيد"};

QString header(TFormInfo& form, QStringView field) {
    const TZyColumn* column = form.MasterColumn.ColumnByField(field);
    return column ? column->Value() : QString();
}

// The first line in use, by SanadOrder, stands for all of them. The stored condition leaves out
// lineIsInUse, so whoever needs lines in use alone has to add it, as retireLines() does.
OldLines readLines(const QString& table, const QString& condition) {
    TZyQuery query =
        companyRecords(sql(u"Select Top 1 SanadNum,SanadOrder,RasidNum,Edited,SndTime,SndDate,SndOpt From %i "
                           u"Where %c And %c Order By SanadOrder",
                           table, condition, lineIsInUse));
    OldLines lines;
    lines.condition = condition;
    lines.voucher = query.integer(u"SanadNum");
    lines.rasidNum = query.integer(u"RasidNum");
    lines.order = query.number(u"SanadOrder");
    lines.repostings = query.text(u"Edited");
    lines.stamp = {query.text(u"SndOpt"), query.text(u"SndDate"), query.text(u"SndTime")};
    return lines;
}

}  // namespace

// Gives a condition for lines whose RasidNum belongs to a document with another FactorId. The
// table of the lines must have the alias d in the query. Without both fields in the form's table
// no owner can be found; 1=0 then matches no line, so that "Not" in front of it excludes nothing.
QString linesOfOthers(TFormInfo& form) {
    for (const QStringView link : {u"FactorId", u"RasidNum"}) {
        const TZyColumn* column = form.MasterColumn.ColumnByField(link);
        if (!column || column->FieldKind != fkData || form.BaseTable.isEmpty()) return QStringLiteral("1=0");
    }
    return sql(u"Exists (Select 1 From %c h Where h.RasidNum=d.RasidNum And h.RasidNum<>0 And h.FactorId<>%n)",
               form.BaseTable, CleanTextToInt64(header(form, u"FactorId")));
}

void refuseSavedByAnother() {
    throw PostingRefusal{.message = savedByAnother};
}

void refuseLockedVoucher(int number) {
    throw PostingRefusal{.message = heldByAnother.text().arg(number)};
}

// The header fields and kinds are read from the form once, here. findAgain() thus searches by the
// same values as find(), even if LineWriter has given the form the kinds of a row in between.
OldLineSearch::OldLineSearch(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile)
    : m_request(request),
      m_profile(profile),
      m_rasidNum(header(form, u"RasidNum")),
      m_invoiceNumber(header(form, u"FactorNum")),
      m_account(header(form, u"SubjectCode")),
      m_kinds(sql(u"AType=%n And SType=%n And VType=%n", form.AType, form.SType, form.VType)),
      m_othersLines(linesOfOthers(form)) {}

// The parentheses are needed, since And binds more tightly than Or in SQL and further conditions
// follow.
QString OldLineSearch::ofYear() const {
    return (m_profile.ledgerOnly ? QStringLiteral("(AnbarColCode='' Or AnbarColCode Is Null) And ") : QString()) +
           m_request.vouchers.ofYear();
}

QString OldLineSearch::ofId(int rasidNum) const {
    return ofYear() + sql(u" And RasidNum=%n", rasidNum);
}

// Postings to the second database have no old lines to replace. Each successful search also tests
// the voucher, so findAgain() notices a lock that was set after the first search.
OldLines OldLineSearch::find() const {
    if (m_request.vouchers.secondDatabase) return {};
    const OldLines lines = m_request.field.isEmpty() ? findById() : findByField();
    if (lines.found()) refuseUnchangeable(lines.voucher);
    return lines;
}

// Two searches without a result agree and pass. Lines that have appeared, vanished or moved to
// another voucher or id since then mean that another save came first.
OldLines OldLineSearch::findAgain(const OldLines& before) const {
    const OldLines lines = find();
    if (lines.voucher != before.voucher || lines.rasidNum != before.rasidNum) refuseSavedByAnother();
    return lines;
}

// Gives each voucher number once, and gives none at all if a single one of the vouchers can't be
// changed.
QList<int> OldLineSearch::changeableVouchers(const QString& condition) const {
    QList<int> vouchers;
    for (const QString& number : companyQuery().ExecSQL(
             sql(u"Select SanadNum From %i Where %c", m_request.vouchers.lines, condition), QStringLiteral("SanadNum")))
        if (!vouchers.contains(number.toInt())) vouchers << number.toInt();
    for (const int voucher : vouchers) refuseUnchangeable(voucher);
    return vouchers;
}

// An id of 0 means that there are no old lines, so none of the refusals below applies. An order of
// 0 gives up the old place in the voucher. If the id finds nothing, the profile picks either the
// second field or the search for the reason.
OldLines OldLineSearch::findById() const {
    const int rasidNum = int(CleanTextToInt64(m_rasidNum));
    if (rasidNum == 0) return {};
    if (m_profile.refusesStrays && m_request.checksForStrays) refuseStrays();
    OldLines lines = readLines(m_request.vouchers.lines, ofId(rasidNum));
    if (!m_profile.keepsPlace) lines.order = 0;
    if (lines.found()) return lines;
    if (m_profile.searchesSecondField) return findBySecondField();
    refuseReplaced(rasidNum);
    return {};
}

OldLines OldLineSearch::findByField() const {
    OldLines lines =
        readLines(m_request.vouchers.lines, ofYear() + sql(u" And %i=%s", m_request.field, m_request.value));
    if (!m_request.opening) lines.order = 0;
    return lines;
}

OldLines OldLineSearch::findBySecondField() const {
    if (m_request.secondField.isEmpty()) refuseSavedByAnother();
    OldLines lines = readLines(m_request.vouchers.lines,
                               ofYear() + sql(u" And %i=%s And %c", m_request.secondField, m_request.value, m_kinds));
    // The search went by field and kinds, but the lines to replace are all those with the id that
    // it found, whatever their kinds.
    if (lines.found()) lines.condition = ofId(lines.rasidNum);
    return lines;
}

// Refuses to post if a cut-off save has left lines of the document under another id, since the document would be booked
// twice. Isn't called for a document that wasn't posted yet: such lines belong to a former document of the same number.
void OldLineSearch::refuseStrays() const {
    if (m_invoiceNumber.isEmpty() || m_account.isEmpty()) return;
    if (postedUnderAnotherId(QStringLiteral("Documents"), m_invoiceNumber))
        throw PostingRefusal{.message = strayVoucher};
}

// Refuses to post if the document's lines were replaced by another save. Lines that somebody deleted by hand are no
// obstacle.
void OldLineSearch::refuseReplaced(int rasidNum) const {
    // findById() has found no line in use by now, so any line that this query finds is a retired
    // one. Lines deleted by hand leave no trace here and let the posting go on.
    const QString retired = sql(u"Select Top 1 SanadNum From %i Where %c", m_request.vouchers.lines, ofId(rasidNum));
    if (companyQuery().ExecSQL(retired) > 0) throw PostingRefusal{.message = alreadyRetired};
    if (CleanTextToReal(m_request.value) != 0 && postedUnderAnotherId(m_request.vouchers.lines, m_request.value))
        refuseSavedByAnother();
}

// Looks for lines in use with the same number and kinds but another id. Lines that belong to
// another document of the form's table don't count, since two documents may have the same number.
bool OldLineSearch::postedUnderAnotherId(const QString& table, const QString& number) const {
    return companyQuery().ExecSQL(sql(
               u"Select Top 1 SanadNum From %i d Where %c And MadrakNo=%n And %c And RasidNum<>%n And %c And Not %c",
               table, ofYear(), number, m_kinds, m_rasidNum, lineIsInUse, m_othersLines)) > 0;
}

// Tests for a final voucher first, so the user reads that reason even if the voucher is locked as
// well.
void OldLineSearch::refuseUnchangeable(int voucher) const {
    if (!mayChange(readHeader(m_request.vouchers, voucher, m_profile.ledgerOnly).kind))
        throw PostingRefusal{m_request.field.isEmpty() ? QStringLiteral("Busy") : QStringLiteral("Cancel"),
                             messageText(messages::voucherIsFinal)};
    if (StateLock(m_request.vouchers, voucher)) refuseLockedVoucher(voucher);
}

// Deletes the old lines if the profile doesn't mark them or if they were found by a field;
// otherwise they stay, marked as not in use.
void retireLines(const OldLines& lines, const PostingRequest& request, const PostingProfile& profile) {
    if (!profile.marksOldLines || !request.field.isEmpty()) {
        DeleteDocument(request.vouchers.lines, lines.condition);
        return;
    }
    // The old lines stay in the voucher to show what the document had booked there. They lose their amounts, so that no
    // balance counts them again; the history usually has a copy with the amounts.
    const QString chosen = lines.condition + QStringLiteral(" And ") + lineIsInUse;
    // Must come before the update, which sets the amounts to 0. Since `chosen` takes lines in use
    // alone, lines retired earlier aren't copied again with their zeros.
    copyToHistory(request.vouchers.lines, chosen, RowTarget::Company);
    QString statement =
        sql(u"Update %i Set NotUse='1',Bedehkar=0,Bestankar=0,BedehkarEx=0,BestankarEx=0,Mablagh=0,"
            u"MablaghG=0",
            request.vouchers.lines);
    // Clears the numbered pairs of columns 1 to 8; for 3 this adds ",ArzMab3=0,ArzMabEx3=0".
    for (int currency = 1; currency <= 8; ++currency)
        statement += QStringLiteral(",ArzMab%1=0,ArzMabEx%1=0").arg(currency);
    statement += QStringLiteral(" Where ") + chosen;
    companyQuery().RunSQL(statement);
    mirrorStatement([&] { return statement; });
}
