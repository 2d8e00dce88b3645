/*
 * Runs a script's steps in order, handling a few itself and passing the others to the window or
 * the function library, under a policy that says which flags stop it and what happens at its start
 * and end. runScript() makes a ScriptRun, whose errors name the failing step. Through
 * StatementsBehind a saving command runs the steps after its own inside its transaction and, once
 * committed, has the loop pass over them. If such a statement forces the save to be undone, the
 * step runs again without them, and StepAnswers repeats the user's earlier answers.
 */
#include "actions/Script.h"

#include "actions/ScriptError.h"
#include "actions/StatementsBehind.h"
#include "actions/library/Library.h"
#include "catalog/DmLocal.h"
#include "catalog/formulas/Scripts.h"
#include "posting/vouchers/VoucherChoice.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sqlserver/LongReading.h"
#include "toolkit/query/FieldError.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

#include <algorithm>
#include <exception>
#include <vector>

namespace {

constexpr Phrase placeOfError{u"فرم %1، فرمان %2، گام %3", u"Form %1, command %2, step %3",
                              u"النموذج %1، الأمر %2، الخطوة %3"};
constexpr Phrase callsItself{u"این دستور بی‌پایان خودش را صدا می‌زند",
                             u"The script calls itself without end", u"هذا النص يستدعي نفسه بلا نهاية"};
constexpr int deepestScript = 100;  // in all windows together; the stack holds several times as many

// A column of the database goes by the caption that the form gives it.
QString reasonIn(TFormInfo& form, const std::exception& error) {
    const auto* misfit = dynamic_cast<const FieldError*>(&error);
    if (!misfit) return reasonOf(error);
    // The header's columns are searched before the grid's. A field in neither keeps the general
    // reason.
    const TZyColumn* column = form.MasterColumn.ColumnByField(misfit->field());
    if (!column && form.Grid) column = form.Grid->ColumnByField(misfit->field());
    return column ? misfit->text(column->Title.trimmed()) : reasonOf(error);
}

// Thrown through the save by a statement that took its transaction along.
struct SaveIsUndone {};

// What the user was asked during a step, and his answers to equal questions in their order.
template <typename Answer>
class Remembered {
public:
    template <typename Ask>
    Answer answer(const QString& question, const Ask& ask) {
        // If a question was answered first 1 and then 2, the repeated step gets 1, which is
        // erased, and then 2. A question that is new in the repetition is put to the user.
        const auto known = std::ranges::find(m_known, question, &Asked::first);
        if (known == m_known.end()) return m_given.emplace_back(question, ask()).second;
        const Answer answer = known->second;
        m_known.erase(known);
        return answer;
    }
    void repeat() { m_known = std::exchange(m_given, {}); }

private:
    using Asked = std::pair<QString, Answer>;
    std::vector<Asked> m_given, m_known;
};

// When a step is repeated, the user isn't asked again.
class StepAnswers : public MessageBoxes, public Prompts, public VoucherQuestions {
public:
    int show(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons, int defaultButton) override {
        return m_messages.answer(title + notes,
                                 [&] { return m_boxes->show(title, notes, icon, buttons, defaultButton); });
    }
    QString askValue(const ValueQuestion& question) override {
        return m_values.answer(question.title + question.label, [&] { return m_prompts->askValue(question); });
    }
    std::optional<QString> askNote(const QString& title, const QString& text) override {
        return m_notes.answer(title, [&] { return m_prompts->askNote(title, text); });
    }
    // Has no answer to remember, so a repeated step shows it again.
    void showError(const QString& text) override { m_prompts->showError(text); }
    VoucherChoice askForVoucher(const VoucherSeries& series, const QString& date, int sType, int aType) override {
        // Only year and date make two voucher questions equal; the types don't count.
        return m_vouchers.answer(series.year + u' ' + date,
                                 [&] { return m_window->askForVoucher(series, date, sType, aType); });
    }
    void repeat() {
        m_messages.repeat();
        m_values.repeat();
        m_notes.repeat();
        m_vouchers.repeat();
    }

private:
    Remembered<int> m_messages;
    Remembered<QString> m_values;
    Remembered<std::optional<QString>> m_notes;
    Remembered<VoucherChoice> m_vouchers;
    // These three must be declared before the rollbacks below: members are initialized in this
    // order, and read later they would point to this object, which would then call itself. In a
    // nested script they point to the outer step's StepAnswers, which so remembers the inner
    // questions too.
    MessageBoxes* m_boxes = services().messages;
    Prompts* m_prompts = services().prompts;
    VoucherQuestions* m_window = voucherQuestions();
    QScopedValueRollback<MessageBoxes*> m_boxesInPlace{services().messages, this};
    QScopedValueRollback<Prompts*> m_promptsInPlace{services().prompts, this};
    QScopedValueRollback<VoucherQuestions*> m_windowInPlace{voucherQuestions(), this};
};

void reopenGates() {
    scriptState().ScriptContinue = true;
    scriptState().ListActionsEnabled = true;
}

}  // namespace

// One run of one script. The two rollbacks make it the innermost one and put the outer script back
// at the end, also after an exception. It keeps references to the window, policy and result, so
// all three must outlive it.
class ScriptRun {
public:
    static inline ScriptRun* innermost = nullptr;

    ScriptRun(CommandWindow& window, const ScriptPolicy& policy, QString& result)
        : m_window(window),
          m_policy(policy),
          m_result(result),
          m_running(window.runningScript, &policy),
          m_innermost(innermost, this) {}

    bool run(const Steps& steps) {
        start();
        m_steps = &steps;
        for (m_index = 0; m_index < steps.size() && !isStopped(); ++m_index) {
            m_passedOver = 0;
            runStep(steps[m_index], m_index);
            // If step index 2 saved and took two statements along, the index becomes 4 here and
            // the loop goes on with 5.
            m_index += size_t(m_passedOver);
            // runBehind() stops at the statement that failed and counts it, so the index now
            // stands on it and the error names the right step.
            if (m_passedOver > 0 && m_failure)
                named(steps[m_index], m_index, [this] { std::rethrow_exception(m_failure); });
            if (m_policy.stopsByDocumentFlags) m_index += size_t(std::exchange(documentFlags().skipSteps, 0));
            // The loop's ++ wraps this to 0. start() isn't called again, so flags, result and
            // reference keep what they have.
            if (std::exchange(m_startsAgain, false)) m_index = size_t(-1);  // starts again with the first step
        }
        // Must be read before finish(), which may reopen the gates and so hide the stop.
        const bool stopped = isStopped();
        // With ScriptAlive off nothing of finish() happens: no reference value, no reopened gates,
        // no atEnd.
        if (!m_policy.stopsByDocumentFlags || documentFlags().ScriptAlive) finish();
        if (stopped) CloseWaitBox();  // the step that would have closed the box was passed over
        m_window.refreshEditors();
        return !stopped;
    }

    int statementsBehind(const QStringList& givenBack, const QStringList& commands) const {
        int count = 0;
        // Nothing is taken along when the step is being repeated, or when the asking command was
        // itself run by another command, as the count is then more than one above that at the
        // script's start.
        if (m_savesAlone || runningCommands != m_outerCommands + 1) return count;
        static const QRegularExpression standsAlone(
            QStringLiteral("\\b(backup|restore|database|dbcc|use|tran|transaction|commit|rollback)\\b"),
            QRegularExpression::CaseInsensitiveOption);
        // With the name ID in givenBack, "[Master.ID]" matches. Such a statement needs a value
        // that the save hands out, so it has to wait until the save is over.
        const QRegularExpression given(QStringLiteral("\\[[^\\]]*(%1)[^\\]]*\\]").arg(givenBack.join(u'|')),
                                       QRegularExpression::CaseInsensitiveOption);
        // Counts an unbroken row of statements and ends at the first that can't come along, so the
        // order of steps is kept. After passOver() a further save in the same step gets 0, since
        // those statements have already run.
        for (size_t index = m_index + 1; m_passedOver == 0 && index < m_steps->size(); ++index, ++count) {
            const Step& step = (*m_steps)[index];
            const QString name = step.name.trimmed();
            if (!commands.contains(name)) break;
            // A second parameter, a value given back by the save or a word such as BACKUP or
            // COMMIT keeps the statement out of the transaction. The words match whole and in any
            // case: "use" but not "user".
            if (name == u"RunSQL" && (!step.p2.trimmed().isEmpty() || given.match(step.p1).hasMatch() ||
                                      standsAlone.match(step.p1).hasMatch()))
                break;
        }
        return count;
    }
    // What these books can never run must not keep the shop from saving: the user learns of it after the save.
    // Answers how many ran.
    int runBehind(int count, StatementsBehind::Refused refused) {
        m_failure = nullptr;
        for (int done = 0; done < count; ++done) {
            const size_t index = m_index + 1 + size_t(done);
            named((*m_steps)[index], index, [&] { runOrKeepFailure((*m_steps)[index], refused); });
            // The failed statement counts as run, otherwise the loop would run it a second time.
            if (m_failure) return done + 1;
        }
        return count;
    }
    void passOver(int count) { m_passedOver = count; }
    void startAgain() { m_startsAgain = true; }
    int number() const { return m_number; }

private:
    void start() {
        scriptState().SetFlagState = false;
        if (m_policy.stopsByContinue) scriptState().ScriptContinue = true;
        if (m_policy.stopsByListGate) scriptState().ListActionsEnabled = true;
        if (m_policy.stopsByDocumentFlags) documentFlags() = {};
        if (m_policy.atStart) m_policy.atStart(m_window);
    }

    bool isStopped() const {
        if (m_policy.stopsByContinue && !scriptState().ScriptContinue) return true;
        if (m_policy.stopsByListGate && !scriptState().ListActionsEnabled) return true;
        // Either document flag stops the script, but only ContinueScript leaves finish() to run.
        return m_policy.stopsByDocumentFlags && !(documentFlags().ContinueScript && documentFlags().ScriptAlive);
    }

    void runOrKeepFailure(const Step& statement, StatementsBehind::Refused refused) {
        using enum sqlserver::ErrorKind;
        try {
            runCommand(statement);
        } catch (const sqlserver::Error& error) {
            const bool isOfData = error.kind() == Conversion || error.kind() == Constraint || error.kind() == Raised;
            // SaveIsUndone is no std::exception, so named() lets it through without recover(), up
            // to runStep(), which repeats the step.
            if (isOfData && refused == StatementsBehind::Refused::ComesAfterwards) throw SaveIsUndone();
            // Other errors go on as they are and end the save, among them errors of the data when
            // `refused` isn't ComesAfterwards.
            if (error.kind() != Name && error.kind() != Syntax && error.kind() != Unsupported) throw;
            if (DmLocal().server().dataFolder().isEmpty()) throw SaveIsUndone();  // as a server in the network does it
            m_failure = std::current_exception();
        }
    }

    void runStep(const Step& step, size_t index) {
        named(step, index, [&] {
            if (runOwnStep(step)) return;
            // Lives for both attempts, which is how the second one knows the answers of the first.
            StepAnswers answers;
            try {
                runCommand(step);
            } catch (const SaveIsUndone&) {  // saves once more; the statements follow the save
                answers.repeat();
                // Makes statementsBehind() answer 0, so this run takes no statements along that
                // could undo the save again. They then run as ordinary steps.
                const QScopedValueRollback alone(m_savesAlone, true);
                runCommand(step);
            }
        });
    }

    // An error tells the step.
    template <typename Work>
    void named(const Step& step, size_t index, const Work& work) {
        try {
            work();
        } catch (const sqlserver::GivenUp&) {
            // Passed on unchanged, without the place of the step.
            recover();
            throw;
        } catch (const std::exception& error) {
            recover();
            const auto* known = dynamic_cast<const ScriptError*>(&error);
            // In nested scripts the innermost step has already added its place; the outer ones
            // only recover and pass the error on.
            if (known && known->hasPlace()) throw;
            throw ScriptError(reasonIn(m_window.FormInfo, error),
                              placeOfError.text().arg(m_window.FormInfo.Name, step.name, QString::number(index + 1)));
        }
    }

    bool runOwnStep(const Step& step) {
        if (m_policy.referenceSteps && sameName(step.name.trimmed(), u"reference")) {
            // The value is read now, but finish() sets it as the result, over those of all steps.
            // A later reference step replaces it.
            m_reference = m_window.FormInfo.GetValue(step.p1).trimmed();
        } else if (m_policy.waitSteps && step.name == u"ShowWait") {
            ShowWaitBox(int(CleanTextToInt64(step.p1)));
            m_waits = true;
        } else if (m_policy.waitSteps && step.name == u"CloseWait") {
            CloseWaitBox();
        } else {
            return false;
        }
        return true;
    }

    void runCommand(const Step& step) {
        // When shared, a step sees the text that the step before it left.
        if (!m_policy.sharesStepResult) m_stepResult.clear();
        if (m_policy.toLibrary)
            RunAction(m_window, step.name, step.p1, step.p2, step.p3, m_stepResult);
        else
            m_window.ActionForm(step.name, step.p1, step.p2, step.p3, m_stepResult);
        // A step without a result doesn't wipe that of an earlier step.
        if (!m_stepResult.isEmpty()) m_result = m_stepResult;
    }

    void finish() {
        if (m_reference) m_result = *m_reference;
        // Comes after the reference, so that clearing wins over it.
        if (m_policy.stopsByDocumentFlags && documentFlags().ClearScriptResult) m_result.clear();
        if (m_policy.reopensAtEnd) reopenGates();
        if (m_waits) CloseWaitBox();
        if (m_policy.atEnd) m_policy.atEnd(m_window);
    }

    // An error must not leave a window deaf, in another year or behind a wait box.
    void recover() {
        reopenGates();
        scriptState().EventScriptsEnabled = true;
        documentFlags() = {};
        // Flag and year go back to their values at the start of this run, not to fixed ones.
        m_window.FormInfo.ActionActive = m_wasActive;
        session().ActiveYear = m_year;
        CloseWaitBox();
        if (m_policy.atEnd) m_policy.atEnd(m_window);
    }

    CommandWindow& m_window;
    const ScriptPolicy& m_policy;
    QString& m_result;
    QScopedValueRollback<const ScriptPolicy*> m_running;
    QScopedValueRollback<ScriptRun*> m_innermost;
    const Steps* m_steps = nullptr;
    size_t m_index = 0;
    int m_passedOver = 0;
    bool m_savesAlone = false;
    std::exception_ptr m_failure;  // of the last statement passed over
    // The count before any step of this script runs; a step's own command makes it one higher.
    // Numbers start at 1, which leaves 0 for "no script" in runningScriptNumber().
    const int m_outerCommands = runningCommands, m_number = ++lastNumber;
    static inline int lastNumber = 0;
    const QString m_year = session().ActiveYear;
    const bool m_wasActive = m_window.FormInfo.ActionActive;
    QString m_stepResult;
    std::optional<QString> m_reference;
    bool m_waits = false, m_startsAgain = false;
};

int runningScriptNumber() {
    return ScriptRun::innermost ? ScriptRun::innermost->number() : 0;
}

void startScriptAgain() {
    // Only sets a mark: the current step still runs to its end, and a stopped script doesn't start
    // again.
    if (ScriptRun::innermost) ScriptRun::innermost->startAgain();
}

StatementsBehind::StatementsBehind(const QStringList& givenBack, const QStringList& commands)
    : m_script(ScriptRun::innermost), m_count(m_script ? m_script->statementsBehind(givenBack, commands) : 0) {}

void StatementsBehind::run(Refused refused) {
    // Belongs inside the save's transaction. Without a script the count is 0, so the null pointer
    // isn't used.
    if (m_count > 0) m_ran = m_script->runBehind(m_count, refused);
}

void StatementsBehind::committed() const {
    // To be called only once the transaction is committed. Without this call the loop runs the
    // statements again as steps of their own.
    if (m_ran > 0) m_script->passOver(m_ran);
}

// Steps skip the window's own commands and go directly to RunAction.
const ScriptPolicy libraryScripts{
    .stopsByContinue = true,
    .reopensAtEnd = true,
    .toLibrary = true,
    .waitSteps = true,
    .atStart = [](CommandWindow& window) { window.FormInfo.SetValue("Variable.SetFlag", "0"); },
};

DocumentFlags& documentFlags() {
    static DocumentFlags flags;
    return flags;
}

Steps scriptSteps(const QString& script, TFormInfo& form) {
    Steps steps;
    for (const ScriptStep& stored : ParseActionScript(script, &form)) {
        const QStringList parameters = SplitText(stored.params, u";");
        // "a;b" gives p1 "a", p2 "b" and an empty p3; a fourth parameter is dropped.
        steps.push_back({stored.name, parameters.value(0), parameters.value(1), parameters.value(2)});
    }
    return steps;
}

Steps assignmentSteps(const QString& lines) {
    Steps steps;
    // The whole text goes into p1, semicolons included; commands with an Unpack rule spread it at
    // its commas.
    for (const ScriptStep& stored : SplitAssignments(lines)) steps.push_back({stored.name, stored.params});
    return steps;
}

bool runScript(CommandWindow& window, const Steps& steps, const ScriptPolicy& policy, QString& result) {
    // While event scripts are off, no step runs: the caller gets the jump text as the result and
    // true, as after a full run.
    if (policy.holdsForJump && !scriptState().EventScriptsEnabled) {
        result = scriptState().JumpCellText;
        return true;
    }
    static int depth = 0;
    // 100 scripts may be nested; the 101st throws. The rollback counts down after errors too.
    if (depth >= deepestScript) throw ScriptError(callsItself);
    const QScopedValueRollback deeper(depth, depth + 1);
    return ScriptRun(window, policy, result).run(steps);
}

void stopScript(const ScriptPolicy& policy) {
    // Has to pick a flag that isStopped() reads under the same policy. The current step still
    // finishes, and ScriptAlive is left alone so that finish() runs.
    if (policy.stopsByDocumentFlags)
        documentFlags().ContinueScript = false;
    else if (policy.stopsByListGate)
        scriptState().ListActionsEnabled = false;
    else
        scriptState().ScriptContinue = false;
}
