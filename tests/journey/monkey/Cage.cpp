/*
 * Shuts the program in while a monkey plays with it. Cage points the environment at its folder,
 * sends network traffic to a dead proxy and swallows quit events; its destructor puts the
 * environment back. DatabaseErrors takes over Qt's message handler, collects the messages of one
 * category in a list under a mutex, and tells which of them stands on the screen.
 */
#include "Cage.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLoggingCategory>
#include <QNetworkProxy>
#include <QProcess>

#include <mutex>

namespace {

constexpr const char* placesOutside[] = {"HOME", "XDG_CONFIG_HOME", "PATH"};

std::mutex errorsGuard;  // some work has a thread of its own
QStringList errors;
QtMessageHandler otherMessages = nullptr;

void noteError(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    if (qstrcmp(context.category, "suite.sql") != 0) return otherMessages(type, context, text);
    const std::lock_guard lock(errorsGuard);
    if (!errors.contains(text.simplified())) errors << text.simplified();
}

}  // namespace

Cage::Cage(const QString& folder) : m_place(folder.isEmpty() ? m_folder.path() : folder) {
    const QString databases = m_place + "/databases";
    // makedata runs before the environment changes. m_before was read even earlier, as a member
    // initialiser, so it holds the old values.
    if (folder.isEmpty() && QProcess::execute(SUITE_BUILD_DIR "/bin/makedata", {"--data", databases, "--book", "200"}))
        throw std::runtime_error("makedata made no book");
    for (const char* name : placesOutside) qputenv(name, m_place.toUtf8());
    QNetworkProxy::setApplicationProxy({QNetworkProxy::HttpProxy, "127.0.0.1", 1});  // where nobody listens
    QGuiApplication::clipboard()->clear();
    qApp->installEventFilter(this);
}

Cage::~Cage() {
    QNetworkProxy::setApplicationProxy({});
    for (const char* name : placesOutside)
        m_before.contains(name) ? qputenv(name, m_before.value(name).toUtf8()) : qunsetenv(name);
}

bool Cage::eventFilter(QObject*, QEvent* event) {
    return event->type() == QEvent::Quit;
}

DatabaseErrors::DatabaseErrors() {
    QLoggingCategory::setFilterRules("suite.sql.debug=true");
    otherMessages = qInstallMessageHandler(noteError);
}

DatabaseErrors::~DatabaseErrors() {
    qInstallMessageHandler(otherMessages);
    QLoggingCategory::setFilterRules({});
    errors.clear();
}

QString DatabaseErrors::among(const std::function<QString()>& wordsOnScreen) {
    // The lock is held while wordsOnScreen runs, so that function must not log a database error
    // itself: this mutex can't be taken twice by one thread.
    const std::lock_guard lock(errorsGuard);
    const QString words = errors.isEmpty() ? QString() : wordsOnScreen().simplified();
    for (qsizetype index = 0; index < errors.size(); ++index)
        if (words.contains(errors[index].left(60))) return errors.takeAt(index);
    return {};
}
