// Functions that fill and check the remote copy of the year's vouchers. The remote tables have keys of their own.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/OwnQueries.h"
#include "comm/web/RemoteSql.h"
#include "posting/PostingOptions.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase switchedOff{u"نسخه راه دور دفاتر (WSModel) فعال نیست.",
                             u"The remote copy of the books (WSModel) is switched off.",
                             u"النسخة البعيدة من الدفاتر (WSModel) غير مفعلة."},
    replaceQuestion{
        u"همه اسناد سال %1 نخست از نسخه راه دور حذف و سپس از این دفاتر دوباره فرستاده می‌شود. "
        u"اگر ارسال نیمه‌کاره بماند، آن نسخه تا ارسال کامل بعدی ناقص است. ادامه می‌دهید؟",
        u"All vouchers of %1 are first deleted from the remote copy, then sent again from these books. "
        u"If sending breaks off, the copy is incomplete until it is sent again. Go on?",
        u"تحذف أولا كل قيود سنة %1 من النسخة البعيدة ثم ترسل من هذه الدفاتر. "
        u"إذا انقطع الإرسال تبقى النسخة ناقصة حتى ترسل مجددا. هل تتابع؟"},
    brokenOff{
        u"ارسال پس از %1 سطر نیمه‌کاره ماند و نسخه راه دور ممکن است ناقص باشد. آن را دوباره بفرستید.",
        u"Sending broke off (rows sent: %1). The remote copy may be incomplete: send it again.",
        u"انقطع الإرسال (الأسطر المرسلة: %1). قد تكون النسخة البعيدة ناقصة: أرسلها مجددا."},
    sentRows{u"%1 سطر به نسخه راه دور فرستاده شد.", u"Rows sent to the remote copy: %1",
             u"الأسطر المرسلة إلى النسخة البعيدة: %1"},
    counts{u"%1: اینجا %2، راه دور %3", u"%1: %2 here, %3 remote", u"%1: هنا %2، البعيدة %3"},
    agree{u"تعداد سطرها برابر است.", u"The numbers of rows agree.", u"أعداد الأسطر متطابقة."},
    differ{u"نسخه راه دور با دفاتر یکی نیست.", u"The remote copy differs from the books.",
           u"النسخة البعيدة تختلف عن الدفاتر."};

struct CopiedTable {
    const char* name;
    const char* remoteKey;
    Phrase caption;
};
constexpr CopiedTable copiedTables[] = {{"Sanads", "GoId", {u"اسناد", u"Vouchers", u"القيود"}},
                                        {"Documents", "GoCode", {u"سطرهای اسناد", u"Voucher lines", u"أسطر القيود"}}};

bool isSwitchedOn(const Call& call) {
    if (!isOn(PostingOption::CopyStatements)) refuse(call, {switchedOff});
    return isOn(PostingOption::CopyStatements);
}

QString yearOf(const CopiedTable& table) {
    return sql("From %i Where SanadYear=%n", table.name, session().ActiveYear);
}

QString insertOf(const CopiedTable& table, const TZyQuery& row) {
    QStringList names, values;
    for (int field = 0; field < row.fieldCount(); ++field) {
        const QString name = row.fieldName(field);
        if (row.isNull(name) || sameName(name, QString(table.remoteKey))) continue;
        names << sql("%i", name);
        values << sql("%u", row.text(field));
    }
    return sql("Insert Into %i (%c) Values (%c)", table.name, names.join(u','), values.join(u','));
}

void replaceRemoteRows(const VelmoraWebService& service, const CopiedTable& table, int& sent) {
    const QString company = session().WebServiceCompanyCode;
    TZyQuery rows = companyQuery();
    const WaitBoxGuard waiting(rows.ExecSQL("Select * " + yearOf(table)) + 1);
    service.RunSqlExec(company + "Delete " + yearOf(table));
    for (; !rows.atEnd(); rows.next(), ++sent) {
        StepWaitBox(rows.recNo());
        service.RunSqlExec(company + insertOf(table, rows));
    }
}

void replaceRemoteYear(Call& call) {
    if (!isSwitchedOn(call)) return;
    const VelmoraWebService service = GetVelmoraWebService();
    if (!confirm(replaceQuestion.text().arg(session().ActiveYear))) return call.stop();
    int sent = 0;
    try {
        for (const CopiedTable& table : copiedTables) replaceRemoteRows(service, table, sent);
    } catch (const DeviceError& error) {
        return refuse(call, {brokenOff.text().arg(sent) + u'\n' + error.reason()});
    }
    ShowAlert(sentRows.text().arg(sent));
}

void compareRemoteYear(Call& call) {
    if (!isSwitchedOn(call)) return;
    const VelmoraWebService service = GetVelmoraWebService();
    QStringList lines;
    bool same = true;
    for (const CopiedTable& table : copiedTables) {
        const QString count = "Select Count(*) As N " + yearOf(table);
        const QString here = companyQuery().ExecSQLScaler(count, "N");
        const QString there = service.FieldByName(session().WebServiceCompanyCode + count).trimmed();
        same = same && here == there;
        lines << counts.text().arg(table.caption.text(), here, there.left(40));
    }
    ShowInfoBox((same ? agree : differ).text() + u'\n' + lines.join(u'\n'));
}

}  // namespace

extern const Commands remoteCopyFunctions = {
    {"BackupWS", In::Library, "",
     "Asks, then deletes the year's vouchers in the remote copy and sends those of the books", replaceRemoteYear},
    {"VerifyWS", In::Library, "", "Compares the numbers of the year's vouchers and lines with the remote copy",
     compareRemoteYear},
};
