// Functions that fill and check the remote copy of the year's vouchers. The remote tables have keys of their own.
#include "actions/Command.h"
#include "actions/engines/Refusals.h"
#include "catalog/DmHesab.h"
#include "comm/web/RemoteSql.h"
#include "posting/PostingOptions.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase switchedOff{u"نسخه راه دور دفاتر (WSModel) فعال نیست.",
                             u"The remote copy of the books (WSModel) is switched off.",
                             u"النسخة البعيدة من الدفاتر (WSModel) غير مفعلة."},
    replaceQuestion{u"اسناد سال %1 در نسخه راه دور با اسناد این دفاتر جایگزین شود؟",
                    u"Replace the vouchers of %1 in the remote copy by those of these books?",
                    u"هل تستبدل قيود سنة %1 في النسخة البعيدة بقيود هذه الدفاتر؟"},
    sentRows{u"%1 سطر به نسخه راه دور فرستاده شد.", u"%1 rows were sent to the remote copy.",
             u"أرسل %1 سطرا إلى النسخة البعيدة."},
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

void replaceRemoteYear(Call& call) {
    if (!isSwitchedOn(call)) return;
    const VelmoraWebService service = GetVelmoraWebService();
    if (!confirm(replaceQuestion.text().arg(session().ActiveYear))) return call.stop();
    const QString company = session().WebServiceCompanyCode;
    int sent = 0;
    for (const CopiedTable& table : copiedTables) {
        TZyQuery rows(&DmHesab().connection());
        const WaitBoxGuard waiting(rows.ExecSQL("Select * " + yearOf(table)) + 1);
        service.SqlExec(company + "Delete " + yearOf(table));
        for (; !rows.atEnd(); rows.next(), ++sent) {
            StepWaitBox(rows.recNo());
            service.SqlExec(company + insertOf(table, rows));
        }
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
        const QString here = TZyQuery(&DmHesab().connection()).ExecSQLScaler(count, "N");
        const QString there = service.FieldByName(session().WebServiceCompanyCode + count).trimmed();
        same = same && here == there;
        lines << counts.text().arg(table.caption.text(), here, there.left(40));
    }
    ShowInfoBox((same ? agree : differ).text() + u'\n' + lines.join(u'\n'));
}

const Command commands[] = {
    {"BackupWS", In::Library, "", "Asks, then replaces the year's vouchers in the remote copy by those of the books",
     replaceRemoteYear},
    {"VerifyWS", In::Library, "", "Compares the numbers of the year's vouchers and lines with the remote copy",
     compareRemoteYear},
};

}  // namespace

CommandFamily remoteCopyFunctions() {
    return {"Remote copy of the books", commands};
}
