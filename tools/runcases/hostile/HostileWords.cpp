// The word "walk", and what "run" does first when a file is run with --hostile.
#include "../CaseRun.h"
#include "GuessedSteps.h"
#include "Trial.h"
#include "TypedValues.h"
#include "Walk.h"
#include "shell/ShellCommands.h"
#include "shell/company/SelectWindow.h"
#include "shell/window/MainWindow.h"

// The first word of the line chooses the window in which the command is tried. The list of
// companies is made for this walk alone and has to outlive the context that refers to it.
void CaseRun::walk(const CaseLine& line) {
    const QString profile = line.rest.section(u' ', 0, 0);
    MainWindow& main = *m_program.opening().window();
    if (profile == u"main") {
        ShellContext context(main, In::Main);
        walkIn(context, walkedCommand(line));
    } else if (profile == u"companies") {
        SelectWindow list(main);
        list.listCompanies();
        ShellContext context(list, In::Companies);
        walkIn(context, walkedCommand(line));
    } else {
        if (!m_window && profile != u"library") throw CaseFailure("no window is open");
        walkIn(window(), walkedCommand(line));
    }
}

// The try block spans the whole body, so an exception between the trials also ends as a fault of
// this line and doesn't leave the walk.
void CaseRun::walkIn(CommandWindow& window, const Command& command) try {
    m_isHostile = true;
    const TypedValues typed(window, variablesSet());
    // Each plausible step is tried with hostile text first and then once as it is. The walk ends
    // at the first trial that finds a fault or loses the window.
    for (const Step& step : plausibleSteps(command))
        if (!attack(window, step) || (!skips() && !attempt(window, step))) return;
    for (const Step& step : carelessSteps(command)) {
        if (skips()) continue;
        // An earlier step may have changed the values, so each careless step starts from those
        // that were there when the walk began.
        typed.restore();
        if (!attempt(window, step)) return;
    }
} catch (const std::exception& error) {
    m_hostileFault = QString::number(m_line) + ": the walk broke off: " + reasonOf(error);
}

// Each step is attacked in the state that the steps before it have left.
bool CaseRun::attackAndRun(const Steps& steps) {
    return std::ranges::all_of(steps, [this](const Step& step) {
        return attack(window(), step) && runScript(window(), {step}, window().scriptPolicy(), m_result);
    });
}

// Hostile text in one place after the other, since the first that is refused hides the rest, and then in all.
bool CaseRun::attack(CommandWindow& window, const Step& step) {
    // Remembers the values so that each trial has hostile text in one place only. Three names make
    // four trials: one for each name and one for all together. Without names the last one still
    // runs.
    const TypedValues typed(window, variablesSet());
    for (const QString& name : typed.names()) {
        if (skips()) continue;
        typed.overwrite(name, hostileText);
        if (!attempt(window, step, name)) return false;
        typed.restore();
    }
    if (skips()) return true;
    for (const QString& name : typed.names()) typed.overwrite(name, hostileText);
    if (!attempt(window, step, "everything")) return false;
    typed.restore();
    return true;
}

// What was tried before the command closed another such window.
bool CaseRun::skips() {
    // Counts with each call, so it has to be called exactly once before each trial, also before
    // one that is left out. With 5 tried before, the first five calls return true and the sixth
    // trial runs. The order of the trials must be the same each time.
    return ++m_tried <= m_triedBefore;
}

bool CaseRun::attempt(CommandWindow& window, const Step& step, const QString& hostilePlace) {
    QString description = step.name + u'#' + QStringList{step.p1, step.p2, step.p3}.join(u';').simplified().left(200);
    if (!hostilePlace.isEmpty()) description += ", hostile text in " + hostilePlace;
    const bool hadWindow = m_window;
    const QStringList faults =
        Trial(m_listener, m_case.title + " [" + m_profile + "] " + description).run(window, step);
    // Only the first fault is kept; later ones are often just its consequences.
    if (!faults.isEmpty() && m_hostileFault.isEmpty())
        m_hostileFault = QString::number(m_line) + ": " + description + "\n  " + faults.first();
    // A command that closes or hides its window is no fault, but the steps after it have nothing
    // to run in, so the result is false as well.
    m_isCutShort = hadWindow && !(m_window && m_window->isVisible());
    return faults.isEmpty() && !m_isCutShort;
}

// Looks through all lines of the case, also those after the current one.
QStringList CaseRun::variablesSet() const {
    QStringList names;
    for (const CaseLine& line : m_case.lines)
        if (line.word == u"set" && line.rest.startsWith(u"Variable.")) names << nameAndValue(line.rest).first;
    return names;
}
