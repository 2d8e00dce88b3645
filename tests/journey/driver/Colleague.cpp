/*
 * Lets a second user work at the same time, in a second process of this same test program. The
 * Colleague object starts the process and writes orders to its input, one line each with tabs
 * between the words. The test at the other end obeys a line and answers "done", and what else it
 * prints is kept for failure messages. tell() doesn't wait for its own order, only for the one
 * before; finishes() waits for the current one.
 */
#include "Colleague.h"

#include "Bookkeeper.h"
#include "Screen.h"
#include "dialogs/MessageWindow.h"
#include "shell/company/Companies.h"
#include "shell/window/MainWindow.h"

#include <gtest/gtest.h>
#include <QCoreApplication>

#include <iostream>

namespace {

constexpr char folderVariable[] = "SUITE_COLLEAGUE_FOLDER", userVariable[] = "SUITE_COLLEAGUE_USER",
               languageVariable[] = "SUITE_COLLEAGUE_LANGUAGE";
// Milliseconds, so four minutes for each wait.
constexpr int patience = 240'000;
const QByteArray done = "done\n";

enum class Place { MainWindow, Message, Form };

// Also clears the way for keys: notices({}) takes any error as read, and isIn({}) names whatever
// window is on top. What is neither main window nor message counts as a form.
Place place(Bookkeeper& he) {
    Place found = Place::Form;
    he.notices({}).looks([&] {
        if (dynamic_cast<MainWindow*>(&topWindow())) found = Place::MainWindow;
        if (dynamic_cast<MessageWindow*>(&topWindow())) found = Place::Message;
        if (found == Place::Message) std::puts(qPrintable(wordsIn(topWindow())));  // told when he gets stuck
    });
    he.isIn({});
    return found;
}

void closeMessages(Bookkeeper& he) {
    while (place(he) == Place::Message) he.presses("Enter");
}

void press(Bookkeeper& he, const QString& key) {
    closeMessages(he);
    he.presses(key);
}

// From a changed form the way is Esc, then Y to the question, then a fresh look. A message that
// doesn't follow an Esc in a form gets Esc itself.
void leave(Bookkeeper& he) {
    bool wantsToLeave = false;  // true: a question that comes up is whether to leave without saving
    for (Place where = place(he); where != Place::MainWindow; where = place(he)) {
        he.presses(where == Place::Form ? "Esc" : wantsToLeave ? "Y" : "Esc");
        wantsToLeave = where == Place::Form;
    }
}

void obey(Bookkeeper& he, const QStringList& words) {
    if (words[0] == u"chooses") he.chooses(words[1]);
    if (words[0] == u"leaves") leave(he);
    if (words[0] == u"works on") he.looks([&] { workOn(words[1]); });
    // Goes past press(), which would close the very message that is to be answered.
    if (words[0] == u"answers") he.isIn({}).presses(words[1]);
    if (words[0] == u"presses")
        for (const QString& key : words[1].split(u' ')) press(he, key);
    if (words[0] == u"enters")
        for (const QString& text : words.mid(1)) {
            if (text.startsWith(u'@')) {
                closeMessages(he);
                he.enters({text});
                continue;
            }
            if (place(he) == Place::Form && !text.isEmpty()) he.types(text);
            press(he, "Enter");
        }
}

// The other program: this one again, with only this test.
TEST(Colleague, DISABLED_Works) {
    const Workplace desk{.folder = qEnvironmentVariable(folderVariable),
                         .user = qEnvironmentVariableIntValue(userVariable),
                         .language = qEnvironmentVariableIntValue(languageVariable)};
    Bookkeeper::works(desk, [](Bookkeeper& he) {
        // Output into a pipe is buffered; without the flush the other side would go on waiting.
        const auto say = [] { std::fputs(done, stdout), std::fflush(stdout); };
        place(he);
        say();
        // Ends when the input is closed, which the destructor of Colleague does.
        for (std::string line; std::getline(std::cin, line); say()) obey(he, QString::fromStdString(line).split(u'\t'));
        leave(he);
    });
}

}  // namespace

Colleague::Colleague(const QString& folder, int number, int language) : user(number) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(folderVariable, folder);
    environment.insert(userVariable, QString::number(user));
    environment.insert(languageVariable, QString::number(language));
    m_program.setProcessEnvironment(environment);
    // Errors and warnings come in the same stream, so they are kept in m_said too.
    m_program.setProcessChannelMode(QProcess::MergedChannels);
    m_program.start(QCoreApplication::applicationFilePath(),
                    {"--gtest_filter=Colleague.DISABLED_Works", "--gtest_also_run_disabled_tests"});
}

Colleague::~Colleague() {
    m_program.closeWriteChannel();
    // The exit code is 0 only if the test over there passed.
    const bool isWell = m_program.waitForFinished(patience) && m_program.exitCode() == 0;
    EXPECT_TRUE(isWell) << m_said.data() << m_program.readAll().data();
}

void Colleague::tell(const QStringList& words) {
    finishes();
    m_isBusy = true;
    m_program.write(words.join(u'\t').toUtf8() + '\n');
}

void Colleague::finishes() {
    // The flag is cleared before waiting, so a colleague who got stuck is not waited for again.
    // Each line other than "done" sets it once more and the loop goes on.
    while (std::exchange(m_isBusy, false)) {
        while (!m_program.canReadLine() && m_program.waitForReadyRead(patience)) continue;
        if (!m_program.canReadLine()) {
            ADD_FAILURE() << "a colleague is stuck: " << m_said.data();
            return;
        }
        const QByteArray line = m_program.readLine();
        m_isBusy = line != done;
        if (m_isBusy) m_said += line;
    }
}
