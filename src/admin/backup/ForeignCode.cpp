#include "admin/backup/ForeignCode.h"

#include "admin/backup/TravellingTables.h"
#include "admin/update/BooksUpdate.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "dialogs/FindingsWindow.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase foundTitle{u"برنامه‌های درون پشتیبان", u"Programs inside the backup",
                            u"برامج داخل النسخة الاحتياطية"},
    mayTheyStay{
        u"این پشتیبان %1 تریگر، رویه یا تنظیم دارد که از این برنامه نیست (متن آن‌ها را همین حالا دیدید). آن‌ها می‌توانند هر "
        u"چیزی را تغییر دهند، حتی کاربران و رمزها را. فقط اگر خودتان یا متخصص شما آن‌ها را ساخته است «بلی» بزنید. با "
        u"«خیر» حساب‌ها کامل برمی‌گردند، بدون آن‌ها.",
        u"The backup holds %1 triggers, procedures or settings that are not this program's (you just saw them). They can "
        u"change anything, even users and passwords. Say Yes only if you or your technician made them. With No, the "
        u"books come back whole, without them.",
        u"تحتوي النسخة على %1 من المشغلات أو الإجراءات أو الإعدادات التي ليست من هذا البرنامج (رأيت نصها الآن). يمكنها تغيير أي شيء، "
        u"حتى المستخدمين وكلمات المرور. اختر «نعم» فقط إن كنت أنت أو فنّيّك من صنعها. مع «لا» تعود الحسابات كاملة بدونها."};

struct OwnCode {
    QString shown, statement;  // shown: text for the user; statement: SQL that brings the code or setting back
};

std::vector<OwnCode> takeOwnCode(sqlserver::Connection& books, const QStringList& known) {
    std::vector<OwnCode> found;
    const auto rows = books.select(
        "Select o.name, Case o.xtype When 'P' Then 'PROCEDURE' Else 'TRIGGER' End, m.definition From sysobjects o "
        "Join sys.sql_modules m On m.object_id=o.id Where o.xtype In ('P','TR') Order By o.name");
    for (int row = 0; row < rows.rowCount(); ++row) {
        if (known.contains(rows.text(row, 0), Qt::CaseInsensitive)) continue;
        found.push_back({rows.text(row, 2), rows.text(row, 2)});
        books.run(sql("DROP %c %i", rows.text(row, 1), rows.text(row, 0)));
    }
    return found;
}

// Setting by which a prepared backup could start a program, write files elsewhere or switch off the users' rights.
struct RiskySetting {
    const char* name;
    Phrase caption;
};
constexpr RiskySetting riskySettings[] = {
    {"PdfShow",
     {u"برنامه‌ای که فایل PDF را باز می‌کند", u"Program that opens PDF files",
      u"البرنامج الذي يفتح ملفات PDF"}},
    {"FormVideo", {u"پوشهٔ پیوست‌ها", u"Folder of the attachments", u"مجلد المرفقات"}},
    {"UserControl", {u"دسترسی جداگانه کاربران", u"Rights per user", u"صلاحيات المستخدمين"}},
};

// Removes risky settings from the backup and adds them to `found`. If books are open, their settings take the place.
void takeOwnSettings(sqlserver::Connection& books, std::vector<OwnCode>& found) {
    const auto write = [](const QString& name, const QString& value) {
        return sql("Update Dictionary Set DicValue=%u Where DicName=%s", value, name);
    };
    const auto valueHere = [](const QString& name) { return DmHesab().isOpen() ? optionText(name) : QString(); };
    // A folder for backups that the open books name stays, since later backups put a copy of the users there.
    const QString backups = QStringLiteral("FormBackup"), folder = valueHere(backups);
    if (!folder.isEmpty()) books.run(write(backups, folder));
    for (const RiskySetting& setting : riskySettings) {
        const QString name = QLatin1String(setting.name), ours = valueHere(name);
        const auto rows = books.select(sql("Select DicValue From Dictionary Where DicName=%s Order By DicCode", name));
        for (int row = 0; row < rows.rowCount(); ++row) {  // a setting may have several rows, of which the last counts
            const QString value = rows.text(row, 0).trimmed();
            if (value == ours || value.isEmpty() || (name == u"UserControl" && !sameName(value, u"no"))) continue;
            found.push_back(
                {setting.caption.text() + u" ("_qs + name + u") = \u2066"_qs + value + u'\u2069', write(name, value)});
            books.run(write(name, ours));
        }
    }
}

bool mayStay(const std::vector<OwnCode>& found) {
    QStringList lines;
    for (const OwnCode& code : found) lines += code.shown.split(u'\n') << QString();
    showFindings(foundTitle, lines);
    return confirm(mayTheyStay.text().arg(found.size()), {}, BoxIcon::Warning);
}

}  // namespace

void renewCode(const QString& copy, bool asks) {
    useBackupFile(copy, [&](sqlserver::Connection& books) {
        std::vector<OwnCode> found = takeOwnCode(books, renewBooks(books));
        takeOwnSettings(books, found);
        if (!asks || found.empty() || !mayStay(found)) return;
        for (const OwnCode& code : found) books.run(code.statement);
    });
}
