/*
 * Runs one step under watch and returns what went wrong as lines of text. The constructor sets up
 * the standing answer, the watcher of the SQL batches, the signal handlers and the time limit, and
 * the destructor takes them down again. During the step inspect() looks at each batch; afterwards
 * run() checks the errors, the state of the program, the window and the transactions, and all of
 * them add to the same faults. The last words and the handlers belong to the process, so there can
 * be only one trial at a time.
 */
#include "Trial.h"

#include "Fence.h"
#include "catalog/DmHesab.h"
#include "forms/frame/FormFrame.h"
#include "posting/vouchers/SaveQueue.h"
#include "session/Session.h"
#include "sqlserver/BatchWatcher.h"
#include "support/Widgets.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QRegularExpression>

#include <unistd.h>
#include <csignal>

namespace {

constexpr unsigned timeLimitSeconds = 60;
constexpr int patientAnswers = 20;  // then the user cancels

// Made ready before the step, because a signal handler can't put a text together. Empty means that
// no trial runs, which isRunning() relies on.
QByteArray lastWords;
int dialogsAnswered = 0;

void sayLastWords(int signal) {
    const QByteArrayView what = signal == SIGALRM ? "FAILED, it doesn't end: " : "FAILED, it crashes: ";
    // write() may be called in a signal handler, unlike the buffered output of the library.
    for (const QByteArrayView text : {what, QByteArrayView(lastWords)})
        if (write(STDOUT_FILENO, text.data(), size_t(text.size())) < 0) break;
    // With the default handling back, the same signal is raised again, so the process still ends
    // by it and whoever started it can see that.
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

void watchSignals(void (*handler)(int)) {
    for (const int signal : {SIGALRM, SIGSEGV, SIGABRT, SIGFPE}) std::signal(signal, handler);
}

// Without its literals and bracketed names. The apostrophe of the hostile text opens none: where that stands bare, it
// would hide all up to the next literal.
QString wordsOf(QString batch) {
    // A doubled apostrophe or closing bracket belongs to the literal or name: "Name=N'it''s' And
    // [Type]=1" leaves "Name=N And =1".
    static const QRegularExpression quoted(R"((?<!x)'(?:[^']++|'')*'|\[(?:[^\]]++|\]\])*\])");
    return batch.remove(quoted);
}

// Without an open database the count is 0, so the checks built on it find nothing.
int countOf(const QString& statement) {
    return DmHesab().isOpen() ? int(DmHesab().connection().select(statement).number(0, 0)) : 0;
}

}  // namespace

Trial::Trial(Listener& listener, const QString& description)
    : m_listener(listener), m_waitBoxes(std::exchange(services().waiting, static_cast<WaitBoxes*>(this))) {
    fenceIn();
    // Has to be set before the handlers are installed, since they print it.
    lastWords = description.toUtf8() + '\n';
    dialogsAnswered = 0;
    m_listener.errors.clear();
    // After 20 answers everything is cancelled, so a command that asks again and again comes to an
    // end before the time limit.
    m_listener.standingAnswer = {hostileText, patientAnswers};
    sqlserver::batchWatcher = [this](const QString& batch) { inspect(batch); };
    watchSignals(sayLastWords);
    alarm(timeLimitSeconds);
}

Trial::~Trial() {
    // The alarm goes first: one that came after the handlers are reset would end the process
    // without a word.
    alarm(0);
    watchSignals(SIG_DFL);
    sqlserver::batchWatcher = {};
    m_listener.standingAnswer.reset();
    services().waiting = m_waitBoxes;
    lastWords.clear();
}

bool Trial::isRunning() {
    return !lastWords.isEmpty();
}

QStringList Trial::run(CommandWindow& window, const Step& step) {
    // The step may close and delete its own window. The pointer then becomes null, while isFrame
    // still tells what kind of window it was.
    const QPointer<FormFrame> frame = dynamic_cast<FormFrame*>(&window);
    const bool isFrame = frame;
    try {
        QString result;
        isFrame ? frame->runEvent(step) : window.ActionForm(step.name, step.p1, step.p2, step.p3, result);
    } catch (const std::exception& error) {
        showError(error);
    }
    checkErrors();
    if (!isFrame || (frame && frame->isVisible())) checkState();
    if (frame && frame->isVisible()) checkWindow(*frame);
    // ShowWait is the one command that may leave its box behind.
    if (m_waitsFor && step.name != u"ShowWait") m_faults << "the wait box stays";
    if (countOf("Select @@TRANCOUNT") > 0) m_faults << "a transaction stays open";
    return m_faults;
}

void Trial::step(int value, const QString&) {
    // Only the exact value that the box waits for closes it.
    if (m_waitsFor == value) close();
}

void Trial::inspect(const QString& batch) {
    static const QRegularExpression inserted(R"(;\s*Delete From Documents\s*-)",
                                             QRegularExpression::CaseInsensitiveOption);
    // Batches without a trace of the hostile text are passed over.
    if (!batch.contains(u"x'", Qt::CaseInsensitive) && !batch.contains(inserted)) return;
    const QString words = wordsOf(batch);
    // In "Name='x''y'" the whole literal is removed and nothing is left to find. In "Name=x'y" the
    // apostrophe stays, so the text has become part of the statement.
    if (words.contains(u'\'') || words.contains(inserted))  // a part of the text too: one word of a search, say
        m_faults << "typed text became part of: " + batch.simplified().left(400);
}

void Trial::checkErrors() {
    static const QRegularExpression ofTheLanguage(R"(std::|bad[_ ]|vector::|basic_string)");
    // Empties the list as well, so that checkWindow() later sees only the errors of its own
    // command.
    const QStringList errors = std::exchange(m_listener.errors, {});
    // One error is a proper answer to a wrong step; a second shows that the command went on after
    // the first.
    if (errors.size() > 1) m_faults << "several errors: " + errors.mid(0, 2).join(u" ¦ ").simplified();
    for (const QString& error : errors.filter(ofTheLanguage)) m_faults << "no script error: " + error.simplified();
}

void Trial::checkState() {
    if (!scriptState().EventScriptsEnabled) m_faults << "the cells run no more scripts";
    if (QApplication::overrideCursor()) m_faults << "the pointer stays an hourglass";
}

void Trial::checkWindow(FormFrame& window) {
    if (window.RunPrint) m_faults << "the window prints no more";
    // Cleared first, so that "AnyWindow" can only come from the command below. The listener notes
    // it before the standing answer keeps it from opening.
    m_listener.opened.clear();
    window.runEvent({"ShowObject", "AnyWindow"});  // all kinds of windows know it, and here nothing opens
    if (m_listener.opened.filter("AnyWindow").isEmpty()) m_faults << "the window takes no more commands";
    for (const QString& error : std::exchange(m_listener.errors, {})) m_faults << "the next command fails: " + error;
}

void Trial::answer(QWidget& dialog) {
    if (++dialogsAnswered > patientAnswers || qobject_cast<QFileDialog*>(&dialog)) return;
    for (QLineEdit* field : dialog.findChildren<QLineEdit*>())
        if (field->isEnabled() && !field->isReadOnly()) field->setText(hostileText);
    activate(dialog.focusWidget() ? dialog.focusWidget() : &dialog);
    // The first key may close and delete the dialog. Ctrl+Return follows only if it is still
    // there, for a field may have kept the plain Return to itself.
    const QPointer<QWidget> alive = &dialog;
    for (const Qt::KeyboardModifier modifier : {Qt::NoModifier, Qt::ControlModifier})
        if (alive && dialog.isVisible() && QApplication::focusWidget()) typeKey(Qt::Key_Return, modifier);
}

// Names each queue table that still has rows, and each table with rows locked by the current user:
// one line for a table, however many rows there are.
QStringList Trial::heldInBooks() {
    QStringList held;
    for (const SaveQueue& queue : {postingQueue, entryQueue, voucherQueue, documentQueue})
        if (countOf(sql("Select Count(*) From %i", queue.table.toString())) > 0)
            held << "a ticket stays in " + queue.table.toString();
    for (const QString table : {"Sanads", "Factor"})
        if (countOf(sql("Select Count(*) From %i Where UserLock=%n", table, session().CurrentUserId)) > 0)
            held << "a lock stays in " + table;
    return held;
}
