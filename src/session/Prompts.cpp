/*
 * Passes questions and errors to the Prompts object that services() holds, and turns exceptions
 * into text that a user can act on. showError() for an exception takes its text from reasonOf(),
 * which walks through the nested causes and lets adviceOn() put a translated sentence before each
 * reason it recognises. Recognition rests on words in the message first and on the kind of
 * database error second. lacksRoom() relies on the same text, so the tables of advice decide its
 * answer too.
 */
#include "session/Prompts.h"

#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "sqlserver/LongReading.h"

#include <QDebug>

namespace {

// Stands in where nobody can be asked: a value comes back as an empty text, a note as no value at
// all, and errors go to the log.
struct NoPrompts : Prompts {
    QString askValue(const ValueQuestion&) override { return {}; }
    std::optional<QString> askNote(const QString&, const QString&) override { return {}; }
    void showError(const QString& text) override { qWarning().noquote() << text; }
};

}  // namespace

Prompts& silentPrompts() {
    static NoPrompts prompts;
    return prompts;
}

// The fields of ValueQuestion that aren't named here keep their defaults.
QString askValue(const QString& title, const QString& label, const QString& preset) {
    return askValue({.title = title, .label = label, .preset = preset});
}

QString askValue(const ValueQuestion& question) {
    return services().prompts->askValue(question);
}

std::optional<QString> askNote(const QString& title, const QString& text) {
    return services().prompts->askNote(title, text);
}

// Each phrase says the same in Persian, English and Arabic, in this order.
constexpr Phrase othersWrite{u"کاربر دیگری در حال ذخیره است. کمی بعد دوباره امتحان کنید.",
                             u"Another user is saving. Try again in a moment.",
                             u"مستخدم آخر يقوم بالحفظ. حاول مرة أخرى بعد قليل."};
// A line can break after the server has carried out a command but before its answer arrives, so
// repeating it blindly could save the same thing twice.
constexpr Phrase lineLost{
    u"ارتباط با سرور پایگاه داده قطع است. پیش از تکرار آخرین کار، ببینید ذخیره شده است یا نه.",
    u"The connection to the database server is lost. Check whether your last change was saved before you repeat it.",
    u"الاتصال بخادم قاعدة البيانات مقطوع. تحقق من حفظ آخر تغيير قبل تكراره."};

constexpr Phrase doesNotFit{
    u"یکی از مقدارها در جای خود نمی‌گنجد: بیش از حد بلند یا بزرگ است، یا عدد و تاریخ درستی نیست.",
    u"One of the values doesn't fit its place: it is too long or too large, or not a valid number or date.",
    u"إحدى القيم لا تناسب مكانها: إما أطول أو أكبر من اللازم، أو ليست رقما أو تاريخا صحيحا."};

constexpr Phrase diskIsFull{
    u"روی دیسک جا نمانده است. کمی جا باز کنید و همین کار را تکرار کنید. پنجره را تا آن زمان نبندید.",
    u"There is no room left on the disk. Free some and do the same again. Leave the window open until then.",
    u"لم تبق مساحة على القرص. أفرغ بعضها وكرر العملية نفسها. لا تغلق النافذة قبل ذلك."};
constexpr Phrase noAccess{
    u"شما اجازهٔ خواندن یا نوشتن این فایل را ندارید. مدیر سیستم باید آن را برای پوشه و همهٔ فایل‌هایش بدهد.",
    u"You may not read or write this file. The administrator has to allow it for the folder and all its files.",
    u"لا يسمح لك بقراءة هذا الملف أو الكتابة فيه. على مدير النظام أن يسمح بذلك للمجلد وكل ملفاته."};
constexpr Phrase fileIsDamaged{
    u"فایل آسیب دیده است. اگر اطلاعات شرکت در آن است، چیزی ثبت نکنید و آخرین نسخهٔ پشتیبان را بازیابی کنید.",
    u"The file is damaged. If it holds a company's books, enter nothing more and restore the last backup.",
    u"الملف تالف. إن كانت فيه بيانات الشركة فلا تسجل شيئا واستعد آخر نسخة احتياطية."};
constexpr Phrase diskFails{
    u"دیسک درست نمی‌خواند یا نمی‌نویسد. مدیر سیستم را خبر کنید و روی دیسک دیگری پشتیبان بگیرید.",
    u"The disk has read or write errors. Tell the administrator, and make a backup onto another disk.",
    u"القرص لا يقرأ أو لا يكتب كما يجب. أبلغ مدير النظام وخذ نسخة احتياطية على قرص آخر."};

// SQLite speaks of a "UNIQUE constraint", SQL Server of a "duplicate key"; both lead here.
constexpr Phrase isTaken{u"این شماره، کد یا نام پیش از این به کار رفته است. یکی دیگر وارد کنید.",
                         u"This number, code or name is in use already. Enter another one.",
                         u"هذا الرقم أو الرمز أو الاسم مستخدم من قبل. أدخل غيره."};

// By words of the reason, whoever speaks it: the database or the system.
constexpr std::pair<const char*, Phrase> adviceByWords[] = {
    {"UNIQUE constraint", isTaken},
    {"duplicate key", isTaken},
    {"disk is full", diskIsFull},
    {"No space left", diskIsFull},
    {"Disk quota exceeded", diskIsFull},  // of a network folder
    {"can't be written", noAccess},
    {"can't be opened", noAccess},
    {"Permission denied", noAccess},
    {"Read-only file system", noAccess},
    {"database file is damaged", fileIsDamaged},
    {"file is no database", fileIsDamaged},
    {"disk I/O error", diskFails},
    {"Input/output error", diskFails},
};

// The server speaks English, and to developers.
constexpr std::pair<sqlserver::ErrorKind, Phrase> adviceOnErrors[] = {{sqlserver::ErrorKind::Unreachable, lineLost},
                                                                      {sqlserver::ErrorKind::Busy, othersWrite},
                                                                      {sqlserver::ErrorKind::Conversion, doesNotFit}};

// Gives the advice with a line end behind it, ready to stand before the reason, or an empty text.
// `database` is null for errors that don't come from the database; these are judged by their words
// alone.
static QString adviceOn(const sqlserver::Error* database, const QString& reason) {
    // The first row whose words occur, in the same letter case, ends the search, so the order of
    // rows matters. It ends even if the reason already contains the advice: the result is then
    // empty, and the sentence isn't shown twice.
    for (const auto& [words, advice] : adviceByWords)
        if (reason.contains(QLatin1String(words)))
            return reason.contains(advice.text()) ? QString() : advice.text() + u'\n';  // a script tells of its step
    // Reached only if no words matched: a Busy error whose message holds "duplicate key" gets the
    // advice on taken numbers, not the one on other users.
    for (const auto& [kind, advice] : adviceOnErrors)
        if (database && database->kind() == kind) return advice.text() + u'\n';
    return {};
}

// "Copy failed" with a nested "No space left on device" gives three lines: "Copy failed", the
// advice on the full disk, and the system's words. The outer reason has no advice of its own here,
// as each level is looked up separately.
QString reasonOf(const std::exception& error) {
    const auto* database = dynamic_cast<const sqlserver::Error*>(&error);
    QString reason = database ? database->message() : QString::fromUtf8(error.what());
    reason.prepend(adviceOn(database, reason));
    try {
        // Does nothing if no cause is nested, which ends the recursion.
        std::rethrow_if_nested(error);
    } catch (const std::exception& cause) {
        reason += QLatin1Char('\n') + reasonOf(cause);
    }
    return reason;
}

// Looks for the advice, not for the system's words, so it covers each wording that leads to
// diskIsFull, in nested causes too.
bool lacksRoom(const std::exception& error) {
    return reasonOf(error).contains(diskIsFull.text());
}

constexpr Phrase readingStopped{u"خواندن متوقف شد، و فرمان تمام نشد.",
                                u"The reading was stopped, and the command with it.", u"أوقفت القراءة، ومعها الأمر."};

void showError(const QString& text) {
    services().prompts->showError(text);
}

// An exception that is caught, shown and thrown on with a plain "throw;" reaches outer handlers as
// the same object and is shown once. Wrapped in a new exception, it counts as another. Outside a
// handler there is no current exception, and the text is shown at each call.
void showError(const std::exception& error, const QString& where) {
    static std::exception_ptr shown;  // kept alive, so that no later exception can have its address
    const std::exception_ptr current = std::current_exception();
    if (current && current == shown) return;
    shown = current;
    // A reading that was given up is no failure to explain, so the user gets a plain notice
    // without reason or `where`. It comes after the exception is remembered, so this notice isn't
    // repeated either.
    if (dynamic_cast<const sqlserver::GivenUp*>(&error)) return ShowAlert(readingStopped);
    showError(where.isEmpty() ? reasonOf(error) : reasonOf(error) + QStringLiteral("\n\n") + where);
}
