// Warns when a company opens whose last backup is too old. Dates are written as ISO texts; older rows may hold the
// short format of the machine that wrote them. A day that lies ahead is of a clock that was wrong: it is no backup's.
#include "catalog/DmHesab.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QLocale>

namespace {

constexpr int patience = 3;  // days

QDate storedDate(const QString& text) {
    const QDate date = QDate::fromString(text.trimmed(), Qt::ISODate);
    return date.isValid() ? date : QLocale::system().toDate(text.trimmed(), QLocale::ShortFormat);
}
QTime storedTime(const QString& text) {
    const QTime time = QTime::fromString(text.trimmed(), QStringLiteral("H:mm:ss"));
    return time.isValid() ? time : QLocale::system().toTime(text.trimmed(), QLocale::LongFormat);
}

constexpr Phrase noBackup{
    u"متاسفانه شما از اطلاعات خود پشتیبان تهیه نمینمایید ، جهت جلوگیری از حذف اطلاعات ، حتما هر روز از اطلاعات پشتیبان تهیه نموده و همراه خود داشته باشید ",
    u"Unfortunately, you do not back up your data, in order to avoid data deletion, make sure to back up your data every day and keep it with you.",
    u"لم تأخذ نسخة احتياطية من بياناتك منذ أيام. خذ نسخة كل يوم واحتفظ بها معك لئلا تضيع البيانات."};

constexpr Phrase automaticFailed{
    u"هشدار خطرناک : سیستم پشتیبان خودکار ، جهت دیروز ، هیچ پشتیبانی تولید ننموده است ! ! !  ، تاریخ آخرین پشتیبان : ",
    u"Warning: the automatic backup made no backup yesterday! The last one is of ",
    u"تحذير: لم يُنشئ النسخ الاحتياطي التلقائي أي نسخة أمس! تاريخ آخر نسخة: "};

constexpr Phrase scansLacking{
    u"پشتیبان خودکار دفترها را دارد، اما %1 تصویر یا فایل پیوست در دیسک یا فلش آن جا نشد.",
    u"The automatic backup has the books, but its disk doesn't take all pictures and scans (%1 are missing).",
    u"في النسخ الاحتياطي التلقائي كل الدفاتر، لكن قرصه لم يتسع لكل الصور والملفات المرفقة (ينقص %1)."};

// The backup tool that runs by itself leaves the day of its last run, and how many attached files it couldn't copy.
void checkAutomaticBackup() {
    const QStringList lines = markerLines(Marker::LastBackup);
    const QDate last = lines.size() > 1 ? storedDate(lines[1]) : QDate();
    if (last.isValid() && (last < QDate::currentDate().addDays(-1) || last > QDate::currentDate())) {
        ShowInfoBox(automaticFailed.text() + DateToCalendarText(last));
    } else if (const int lacking = lines.value(2).toInt(); lacking > 0) {
        ShowAlert(scansLacking.text().arg(lacking));
    }
}

bool isOverdue(QDate date, QTime time) {
    const QDateTime limit = QDateTime::currentDateTime().addDays(-patience);
    return limit.date() > date || date > QDate::currentDate() || (limit.date() == date && limit.time() >= time);
}

}  // namespace

void TDmHesab::remindOfBackup() {
    checkAutomaticBackup();
    const QDateTime now = QDateTime::currentDateTime();
    const QString today = now.date().toString(Qt::ISODate), hour = now.time().toString(QStringLiteral("HH:mm:ss"));
    TZyQuery query(&connection());
    if (query.ExecSQL("Select top 1 * from Dictionary where DicName='DateBackup'") == 0) {
        query.RunSQL(sql("Insert Into Dictionary(DicName,DicValue,DicValue2) Values('DateBackup',%s,%s)", today, hour));
        return;
    }
    if (query.text(u"DicValue").isEmpty()) return;
    const QDate date = storedDate(query.text(u"DicValue"));
    const QTime time = storedTime(query.text(u"DicValue2"));
    if (!date.isValid() || !time.isValid()) {
        query.RunSQL(sql("Update Dictionary SET DicValue=%s,DicValue2=%s where DicName='DateBackup'", today, hour));
    } else if (isOverdue(date, time) && !isSet(Marker::NetworkClient)) {
        ShowInfoBox(noBackup);
    }
}
