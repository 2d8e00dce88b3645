// Starts the tax office's client for a document, which that separate program reads from the database server. The
// arguments hold the server's password, so they are never shown, and no shell sees them.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/SettingsFile.h"

#include <QProcess>

namespace {

constexpr Phrase noTaxNumber{u"یا شماره اقتصادی یا کد ملی خالی است", u"The tax number or the national ID is missing",
                             u"الرقم الضريبي أو الرقم الوطني فارغ"};
constexpr Phrase notStarted{u"برنامه سامانه مودیان اجرا نشد: \u2066%1\u2069",
                            u"The tax client could not be started: %1", u"تعذر تشغيل برنامج الضرائب: \u2066%1\u2069"};

QStringList clientArguments(const Call& call) {
    const auto has = [&](const char* name) { return !call.value(name).trimmed().isEmpty(); };
    if (!has("bid") && !has("tinb")) return {};
    return {session().ServerName,
            session().CurrentDatabaseName.trimmed(),
            "sa",
            setting(isSet(Marker::SecondPassword) ? Setting::ServerPasswordSecond : Setting::ServerPassword),
            call.p1,
            call.value("inno"),
            has("tinb") ? "1" : "2",
            has("crn") ? "4" : "1"};
}

void startClient(Call& call) {
    const QStringList arguments = clientArguments(call);
    if (arguments.isEmpty()) ShowInfoBox(noTaxNumber);
    const QString program = mappedPath(QStringLiteral("Moadi\\Moadiapp.exe"));
    if (!QProcess::startDetached(program, arguments)) throw ScriptError(notStarted.text().arg(program));
}

}  // namespace

extern const Commands listTaxClientCommands = {
    {"ShellExec", In::List, "text for the client", "Starts the tax client for the current row's document", startClient},
};
