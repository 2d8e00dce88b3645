#include "session/Prompts.h"

#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "sqlserver/Error.h"

#include <QDebug>

namespace {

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

QString askValue(const QString& title, const QString& label, const QString& preset) {
    return askValue({.title = title, .label = label, .preset = preset});
}

QString askValue(const ValueQuestion& question) {
    return services().prompts->askValue(question);
}

std::optional<QString> askNote(const QString& title, const QString& text) {
    auto note = services().prompts->askNote(title, text);
    scriptState().NoteAcceptedFlag = note.has_value();
    return note;
}

constexpr Phrase othersWrite{u"کاربر دیگری در حال ذخیره است. کمی بعد دوباره امتحان کنید.",
                             u"Another user is saving. Try again in a moment.",
                             u"مستخدم آخر يقوم بالحفظ. حاول مرة أخرى بعد قليل."};
constexpr Phrase lineLost{
    u"ارتباط با سرور پایگاه داده قطع است. پیش از تکرار آخرین کار، ببینید ذخیره شده است یا نه.",
    u"There is no line to the database server. Look whether your last change was saved before you repeat it.",
    u"الاتصال بخادم قاعدة البيانات مقطوع. تحقق من حفظ آخر تغيير قبل تكراره."};

QString reasonOf(const std::exception& error) {
    const auto* database = dynamic_cast<const sqlserver::Error*>(&error);
    QString reason = database ? database->message() : QString::fromUtf8(error.what());
    if (database && database->kind() == sqlserver::ErrorKind::Unreachable) reason.prepend(lineLost.text() + u'\n');
    if (database && database->kind() == sqlserver::ErrorKind::Busy) reason.prepend(othersWrite.text() + u'\n');
    try {
        std::rethrow_if_nested(error);
    } catch (const std::exception& cause) {
        reason += QLatin1Char('\n') + reasonOf(cause);
    }
    return reason;
}

void showError(const QString& text) {
    services().prompts->showError(text);
}

void showError(const std::exception& error, const QString& where) {
    static std::exception_ptr shown;  // kept alive, so that no later one can have its address
    const std::exception_ptr current = std::current_exception();
    if (current && current == shown) return;
    shown = current;
    showError(where.isEmpty() ? reasonOf(error) : reasonOf(error) + QStringLiteral("\n\n") + where);
}
