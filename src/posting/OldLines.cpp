#include "posting/OldLines.h"

#include "catalog/DmHesab.h"
#include "posting/Refusal.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/History.h"
#include "posting/vouchers/VoucherHeader.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

const QString strayVoucher =
    QStringLiteral("هشدار ، سند حسابداری این برگه اشکال دارد ، سند حسابداری را حذف نمایید و برگه را مجدد ذخیره نمایید");
const QString cannotSave = QStringLiteral("امکان ذخیره سند وجود ندارد.");
const QString savedByAnother = QStringLiteral("کاربر دیگری در شبکه ، فرم فوق را همزمان ذخیره نموده است");
const QString alreadyRetired = QStringLiteral("امکان ویرایش این سند وجود ندارد");

const QString inUse = QStringLiteral("IsNull(NotUse,'')<>'1'");

QString header(TFormInfo& form, QStringView field) {
    const TZyColumn* column = form.MasterColumn.ColumnByField(field);
    return column ? column->Value() : QString();
}

QString ofThisYear(const PostingProfile& profile) {
    return (profile.ledgerOnly ? QStringLiteral("(AnbarColCode='' Or AnbarColCode Is Null) And ") : QString()) +
           sql(u"SanadYear=%n", session().ActiveYear);
}

QString ofKinds(const TFormInfo& form) {
    return sql(u"AType=%n And SType=%n And VType=%n", form.AType, form.SType, form.VType);
}

// Lines of the same document under another id: an earlier save was cut off, and posting again would double them.
void refuseStrays(TFormInfo& form, const PostingProfile& profile) {
    const QString rasidNum = header(form, u"RasidNum"), number = header(form, u"FactorNum");
    if (!form.MasterColumn.ColumnByField(u"FactorNum") || header(form, u"SubjectCode").isEmpty() || rasidNum == u"0")
        return;
    const int strays = DmHesab().QryProcedure.ExecSQL(
        sql(u"Select Top 1 SanadNum From Documents Where %c And MadrakNo=%n And %c And RasidNum<>%n And %c",
            ofThisYear(profile), number, ofKinds(form), rasidNum, inUse));
    if (strays > 0) throw Refusal{.message = strayVoucher};
}

OldLines readLines(const QString& table, const QString& condition) {
    TZyQuery& query = DmHesab().QryProcedure;
    query.ExecSQL(
        sql(u"Select Top 1 SanadYear,SanadNum,SanadOrder,RasidNum,Edited,SndTime,SndDate,SndOpt From %i "
            u"Where %c And %c Order By SanadOrder",
            table, condition, inUse));
    OldLines lines;
    lines.condition = condition;
    lines.voucher = query.integer(u"SanadNum");
    lines.rasidNum = query.integer(u"RasidNum");
    lines.order = query.number(u"SanadOrder");
    lines.year = query.text(u"SanadYear").trimmed();
    lines.edited = query.text(u"Edited");
    lines.stampTime = query.text(u"SndTime");
    lines.stampDate = query.text(u"SndDate");
    lines.stampUser = query.text(u"SndOpt");
    return lines;
}

QString ofId(const PostingProfile& profile, int rasidNum) {
    return ofThisYear(profile) + sql(u" And RasidNum=%n", rasidNum);
}

OldLines findById(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile) {
    if (!profile.repost && request.checksForStrays) refuseStrays(form, profile);
    const int rasidNum = int(CleanTextToInt64(header(form, u"RasidNum")));
    if (rasidNum == 0) return {};
    OldLines lines = readLines(request.lineTable, ofId(profile, rasidNum));
    if (lines.found()) return lines;

    if (profile.repost) {
        const QString retired =
            sql(u"Select Top 1 SanadNum From %i Where %c", request.lineTable, ofId(profile, rasidNum));
        if (DmHesab().QryProcedure.ExecSQL(retired) > 0) throw Refusal{.message = alreadyRetired};
        return {};
    }
    if (request.secondField.isEmpty()) throw Refusal{.message = cannotSave + u'\r' + savedByAnother};
    lines = readLines(request.lineTable, ofThisYear(profile) + sql(u" And %i=%s And %c", request.secondField,
                                                                   request.value, ofKinds(form)));
    if (lines.found()) lines.condition = ofId(profile, lines.rasidNum);
    return lines;
}

OldLines findByField(const PostingRequest& request, const PostingProfile& profile) {
    OldLines lines =
        readLines(request.lineTable, ofThisYear(profile) + sql(u" And %i=%s", request.field, request.value));
    if (!request.opening) lines.order = 0;
    return lines;
}

}  // namespace

void refuseLockedVoucher(int number) {
    throw Refusal{.message = cannotSave + QStringLiteral("\rکاربر دیگری در حال بررسی سند شماره ") +
                             QString::number(number) + QStringLiteral(" می باشد.")};
}

OldLines findOldLines(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile) {
    if (request.intoSecondDatabase) return {};
    const bool byId = request.field.isEmpty();
    OldLines lines = byId ? findById(form, request, profile) : findByField(request, profile);
    if (!lines.found()) return lines;
    if (!mayChange(readHeader(request.headerTable, lines.voucher, profile.ledgerOnly).kind))
        throw Refusal{byId ? QStringLiteral("Busy") : QStringLiteral("Cancel"), messageText(11)};
    if (StateLock(request.headerTable, QStringLiteral("SanadNum"), QString::number(lines.voucher)))
        refuseLockedVoucher(lines.voucher);
    return lines;
}

void retireLines(const OldLines& lines, const PostingRequest& request, const PostingProfile& profile) {
    // They were found before the user was asked anything: somebody else may have saved the document meanwhile.
    const Refusal savedMeanwhile{.message = cannotSave + u'\r' + savedByAnother};
    if (!profile.repost || !request.field.isEmpty()) {
        if (DeleteDocument(request.lineTable, lines.condition) == u"0") throw savedMeanwhile;
        return;
    }
    // The voucher keeps showing which lines the document had, but no balance may count them again: their amounts are
    // in the history copy only.
    const QString chosen = lines.condition + QStringLiteral(" And ") + inUse;
    copyToHistory(request.lineTable, chosen, RowTarget::Company);
    QString statement =
        sql(u"Update %i Set NotUse='1',Bedehkar=0,Bestankar=0,BedehkarEx=0,BestankarEx=0,Mablagh=0,"
            u"MablaghG=0",
            request.lineTable);
    for (int currency = 1; currency <= 8; ++currency)
        statement += QStringLiteral(",ArzMab%1=0,ArzMabEx%1=0").arg(currency);
    statement += QStringLiteral(" Where ") + chosen;
    if (DmHesab().QryProcedure.RunSQL(statement) == 0) throw savedMeanwhile;
    mirrorStatement([&] { return statement; });
}
