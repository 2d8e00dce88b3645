/*
 * Runs one case line by line, while a timer looks out for the modal windows that the lines open.
 * Such a line doesn't return before its window closes, so runLines is nested: enter makes the
 * window the current one and carries on with the next lines inside its loop. All levels share
 * m_next, and the outer one continues where the inner one stopped. The first failure ends every
 * level. The functions at the end type keys and find the cursor.
 */
#include "CaseRun.h"

#include "NamedValues.h"
#include "catalog/Languages.h"
#include "dialogs/WaitNotices.h"
#include "formbuilder/editors/ColumnEditor.h"
#include "forms/reconcile/ReconcileCall.h"
#include "hostile/Trial.h"
#include "pickers/filter/FilterView.h"
#include "session/UserPath.h"
#include "support/Spot.h"
#include "support/Widgets.h"
#include "toolkit/look/Fonts.h"

#include <QDialog>
#include <QDir>
#include <QRegularExpression>
#include <QSettings>

// The order matters: answers must lie ready before openCompany asks, and the listener is emptied
// behind it, so that nothing the start said counts against the case.
CaseRun::CaseRun(const Case& source, const QString& profile, RunMode mode, int triedBefore)
    : m_case(source),
      m_profile(profile),
      m_opensCopies(mode == RunMode::Copies),
      m_isHostile(mode == RunMode::Hostile),
      m_triedBefore(triedBefore) {
    m_listener.listen();
    m_listener.answers = QStringList(5, "no");  // whatever the start form asks
    useLanguage(programLanguages().first());    // with its numbered messages
    // The language is chosen before the company opens, wherever its line stands in the case. That
    // is why runLine has nothing to do for this word.
    for (const CaseLine& line : source.lines)
        for (const ProgramLanguage& language : line.word == u"language" ? programLanguages() : QList<ProgramLanguage>())
            if (language.LanguageId == line.rest.toInt()) chooseLanguage(language);
    QApplication::setLayoutDirection(session().BiDiModeText == u"LeftToRight" ? Qt::LeftToRight : Qt::RightToLeft);
    QApplication::setFont(textFont());
    // With a fixed day the case finds the same dates whenever it runs, until it sets State.Today
    // itself.
    comesTo(QStringLiteral("1405/01/31"));
    m_program.openCompany();
    m_listener.listen();
    m_listener.answers = m_listener.messages = m_listener.alerts = m_listener.opened = m_listener.told = {};
    QSettings(dataRoot() + "/settings.ini", QSettings::IniFormat).remove("PastedLists");  // what the case before took
    toldToWindow() = {};
    frmFilterView() = {};  // it remembers the entries of the case before
    m_watch.setSingleShot(true);
    QObject::connect(&m_watch, &QTimer::timeout, [this] { watchWindows(); });
    m_watch.start(0);
}

QString CaseRun::run() {
    runLines();
    m_watch.stop();
    // In hostile mode fail keeps nothing, so the result comes from the fault that was found or
    // else from what the books hold against it.
    if (m_isHostile) return m_hostileFault.isEmpty() ? Trial::heldInBooks().join(u", ") : m_hostileFault;
    checkNothingIsLeft();
    return m_failure;
}

// Only the first failure is kept, as later ones may just follow from it. Once it is set, runLines
// stops at every level.
void CaseRun::fail(const QString& what) {
    if (m_failure.isEmpty() && !m_isHostile) m_failure = QString::number(m_line) + ": " + what;
}

// What follows "expect closed" runs after the opening has returned.
void CaseRun::runLines() {
    while (m_next < m_case.lines.size() && m_failure.isEmpty()) {
        const CaseLine& line = m_case.lines[m_next];
        // A window that is hidden but not yet deleted ends this level. Once it is deleted,
        // m_window is null and the outer level goes on.
        if (m_window && !m_window->isVisible()) return;
        // Counted before the line runs, since the line may open a window whose loop takes the next
        // one.
        ++m_next;
        m_line = line.number;
        try {
            runLine(line);
        } catch (const std::exception& error) {
            QString before = m_listener.errors.isEmpty() ? "" : "\n  after the error: " + m_listener.errors.first();
            for (const QString& message : std::as_const(m_listener.messages))
                before += "\n  after the message: " + message;
            fail(reasonOf(error) + before);
        }
    }
}

void CaseRun::runLine(const CaseLine& line) {
    static const QHash<QString, Word> words{
        {"window", &CaseRun::openWindow},
        {"form", &CaseRun::openForm},
        {"rows", &CaseRun::fillTable},
        {"grid", &CaseRun::fillTable},
        {"bank", &CaseRun::fillTable},
        {"sql", &CaseRun::runStatements},
        {"option", &CaseRun::setOption},
        {"set", &CaseRun::setValue},
        {"clipboard", &CaseRun::copyBlock},
        {"row", &CaseRun::setRow},
        {"run", &CaseRun::runSteps},
        {"command", &CaseRun::runSteps},
        {"walk", &CaseRun::walk},
        {"keys", &CaseRun::pressKeys},
        {"wait", &CaseRun::wait},
        {"impatient", &CaseRun::losePatience},
        {"terminal", &CaseRun::connectTerminal},
        {"answer", &CaseRun::prepareAnswer},
        {"pick", &CaseRun::prepareAnswer},
        {"dialog", &CaseRun::prepareAnswer},
        {"picture", &CaseRun::takePicture},
        {"pages", &CaseRun::savePages},
        {"preview", &CaseRun::answerPreviews},
        {"expect", &CaseRun::expect},
        {"language", nullptr},
        {"object", nullptr},
        {"columns", nullptr},
        {"fields", nullptr},  // read with the definition
    };
    // Asked first, because the lookup below gives null for an unknown word too, and the case would
    // pass over it in silence.
    if (!words.contains(line.word)) throw CaseFailure("unknown word " + line.word);
    if (const Word word = words[line.word]) (this->*word)(line);
}

// Since fail keeps the first reason only, the order is a ranking: an error explains more than an
// answer that nobody asked for.
void CaseRun::checkNothingIsLeft() {
    if (!m_listener.errors.isEmpty()) fail("unexpected error: " + m_listener.errors.first());
    if (!m_listener.messages.isEmpty()) fail("unexpected message: " + m_listener.messages.first());
    if (!WholeProgram::unknownCommands().isEmpty()) fail(WholeProgram::unknownCommands().first());
    if (!m_listener.answers.isEmpty()) fail("nobody asked for the answer " + m_listener.answers.first());
    if (!m_listener.picks.isEmpty()) fail("nothing was opened for the pick " + m_listener.picks.first());
    if (!m_dialogKeys.empty()) fail("no dialog took the keys " + m_dialogKeys.front());
    for (QWidget* top : QApplication::topLevelWidgets())
        if (top->isVisible() && dynamic_cast<WaitWindow*>(top)) fail("a wait box stays open"), closeWaitBoxes();
}

// A modal window gets the next keys that wait for a dialog, or is the case's own; any other one fails the case.
void CaseRun::watchWindows() {
    // Started again before anything else: the keys or lines below may open another window, and
    // this must be called within its loop as well.
    m_watch.start(1);
    const QPointer<QWidget> top = QApplication::activeModalWidget();
    if (!top || !top->isVisible() || m_served.contains(top)) return;
    if (m_takenBefore && top->objectName() == u"cardPayment") return;  // the terminal ends it
    // The timer ticks on while this window is being served, so the list keeps it from being served
    // twice. A window opened meanwhile is added behind it and removed first, which is why
    // removeLast fits.
    m_served << top;
    auto* frame = dynamic_cast<FormFrame*>(top.data());
    if (Trial::isRunning()) {
        Trial::answer(*top);
    } else if (!m_dialogKeys.empty()) {
        const QString keys = m_dialogKeys.front();
        m_dialogKeys.pop_front();
        activate(top->focusWidget() ? top->focusWidget() : top.data());
        try {
            typeKeys(keys);
        } catch (const CaseFailure& failure) {
            fail(failure.what());
        }
        if (top && top->isVisible()) fail("the keys " + keys + " left this window open: " + top->windowTitle());
    } else if (frame && std::exchange(m_awaitsWindow, false)) {
        // The flag is cleared on the way here, so one opening accepts one window. A second that
        // comes unasked fails the case.
        enter(*frame);
    } else {
        fail("unexpected window: " + top->windowTitle());
    }
    m_served.removeLast();
    if (!top || !top->isVisible()) return;
    // One that asks before it is left would stay, and the run with it.
    if (auto* dialog = qobject_cast<QDialog*>(top)) return dialog->done(QDialog::Rejected);
    leave(*top);
}

// Closes the window whatever it asks: with "yes" to up to three questions, then with "no" if it is
// still there. The answers that the case has prepared are put back afterwards. The window may be
// deleted on closing, hence the QPointer.
void CaseRun::leave(QWidget& window) {
    const QStringList answers = m_listener.answers;
    const QPointer<QWidget> left = &window;
    for (const char* answer : {"yes", "no"}) {  // leave without saving; don't save what can't be saved
        m_listener.answers = QStringList(3, answer);
        if (left && left->isVisible()) left->close();
    }
    m_listener.answers = answers;
}

// A window that isn't modal is on show when its opening has returned.
void CaseRun::enterFloatingWindow() {
    for (QWidget* top : m_awaitsWindow ? QApplication::topLevelWidgets() : QWidgetList()) {
        auto* frame = dynamic_cast<FormFrame*>(top);
        if (!frame || !frame->isVisible() || !frame->testAttribute(Qt::WA_DeleteOnClose) || frame->isModal()) continue;
        // The window would delete itself on closing, while the lines and the check below still use
        // it. So it is owned here and deleted when this returns.
        frame->setAttribute(Qt::WA_DeleteOnClose, false);
        const std::unique_ptr<FormFrame> owned(frame);
        // Cleared before the lines go on, since they may open windows of their own.
        m_awaitsWindow = false;
        enter(*frame);
        if (frame->isVisible()) leave(*frame);
        return;
    }
}

void CaseRun::enter(FormFrame& frame) {
    const QPointer<FormFrame> below = std::exchange(m_window, &frame);
    activate(frame.focusWidget() ? frame.focusWidget() : &frame);
    runLines();
    if (below && below->isVisible()) m_window = below;  // the lines go on in the window that it covered
}

CommandWindow& CaseRun::window() {
    // Without a window, steps and values go to m_noWindow, so a case can use them before it opens
    // anything.
    return m_window ? *m_window : m_noWindow;
}

GridTable& CaseRun::table(const QString& which) {
    if (!m_window) throw CaseFailure("no window is open");
    // In a window that is no ReconcileHost the cast throws, and runLines reports it as this line's
    // failure.
    if (which == u"bank") return dynamic_cast<ReconcileHost&>(*m_window).bankRows();
    // "rows" means the rows in memory where the window has such, else the same grid as "grid".
    GridTable* memory = which == u"rows" ? m_window->memoryRows() : nullptr;
    return memory ? *memory : *m_window->FormInfo.Grid;
}

QWidget* topWindow() {
    if (QWidget* modal = QApplication::activeModalWidget()) return modal;
    for (QWidget* top : QApplication::topLevelWidgets())
        if (top->isVisible() && dynamic_cast<FormFrame*>(top)) return top;
    return nullptr;
}

QString fieldWithCursor() {
    QWidget* focus = QApplication::focusWidget();
    QWidget* top = topWindow();  // offscreen, none is active after a dialog has closed
    if (!focus && top) focus = top->focusWidget();
    // An editor of the header is asked first. Otherwise the way leads up through the parents to
    // the nearest frame with a grid, whose current column counts.
    if (const ColumnEditor* editor = columnEditor(focus)) return "Master." + editor->column().FieldName;
    for (QWidget* place = focus; place; place = place->parentWidget()) {
        const auto* frame = dynamic_cast<FormFrame*>(place);
        if (!frame || !frame->FormInfo.Grid) continue;
        const TZyColumn* column = frame->FormInfo.Grid->ColumnByCol(frame->FormInfo.Grid->currentCol());
        return column ? column->FieldName : QString();
    }
    return {};
}

EnterWay& enterWay() {
    static EnterWay way;
    return way;
}

// Behind each Enter of a case.
static void keepToWay() {
    EnterWay& way = enterWay();
    if (way.use == EnterWay::Learn) way.fields << fieldWithCursor();
    if (way.use != EnterWay::Keep || way.next >= way.fields.size()) return;
    const QString wanted = way.fields[way.next++];
    constexpr int mostNewFields = 6;
    for (int presses = 0; presses < mostNewFields; ++presses) {
        // Any learned field will do, not just the wanted one. Say A and C were learned and the
        // second Enter now lands on a new field B: B isn't among them, so Enter is pressed again
        // and reaches C. typeKey doesn't come back here, so the extra presses leave way.next
        // alone.
        if (const QString field = fieldWithCursor(); field == wanted || way.fields.contains(field)) return;
        typeKey(Qt::Key_Return);
    }
}

// Enter moves on until the cursor is there, however many fields lie between. Where it does nothing the case fails, as
// the user would be stopped there.
static void goOnTo(const QString& field) {
    for (int presses = 0; fieldWithCursor() != field; ++presses) {
        const QString from = fieldWithCursor();
        if (presses == 60) throw CaseFailure("Enter doesn't lead to " + field + ", but to " + from);
        typeKey(Qt::Key_Return);
    }
}

void typeKeys(const QString& keys) {
    static const QRegularExpression item(R"keys("([^"]*)"|\S+)keys");
    for (const QRegularExpressionMatch& match : item.globalMatch(keys)) {
        // Looked up for each item, as the one before may have opened or closed a window.
        QWidget* top = topWindow();  // offscreen, none is active after a dialog has closed
        if (top && !QApplication::focusWidget()) activate(top->focusWidget() ? top->focusWidget() : top);
        if (!QApplication::focusWidget() && !QApplication::activePopupWidget())
            throw CaseFailure("nothing is there to take " + match.captured());
        // True for a pair of quotes with nothing between them as well, so that it isn't taken for
        // the name of a key.
        if (match.hasCaptured(1)) {
            typeText(match.captured(1));
            continue;
        }
        if (match.captured().startsWith(u'@')) {
            goOnTo(match.captured().mid(1));
            continue;
        }
        if (match.captured().startsWith(u"picture:")) {
            savePicture(top, match.captured().mid(8), QDir::currentPath());
            continue;
        }
        // "click:Price:3" is column Price in row 3. Without a row it is row 0.
        if (const QStringList click = match.captured().split(u':'); click.first().endsWith(u"click")) {
            const Spot spot = spotOf(*top, click.value(1), click.value(2).toInt());
            (click.first() == u"doubleclick" ? doubleClick : ::click)(spot.part, spot.place);
            continue;
        }
        // Qt's names are PgDown and Return. Its "Enter" is the key of the number pad, which the
        // test below wouldn't recognise.
        const QKeyCombination key =
            QKeySequence(match.captured().replace("PgDn", "PgDown").replace("Enter", "Return"))[0];
        typeKey(key.key(), key.keyboardModifiers());
        if (key.key() == Qt::Key_Return) keepToWay();
    }
}
