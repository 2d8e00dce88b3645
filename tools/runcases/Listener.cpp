#include "Listener.h"

#include "NamedValues.h"
#include "dialogs/details/CountQuestions.h"

Listener::~Listener() {
    services() = silentServices();
    countQuestionsAnswer() = nullptr;
}

void Listener::listen() {
    m_definitions = services().definitions;
    services().messages = this;
    services().alerts = this;
    services().definitions = this;
    services().prompts = this;
    // "yes" or "no" for all rows; the window itself takes the keys of a dialog.
    countQuestionsAnswer() = [this]() -> std::optional<bool> {
        if (answers.isEmpty() || standingAnswer) return std::nullopt;
        return answers.takeFirst() == u"yes";
    };
    services().findingsViewer = [this](const QString&, const QStringList& lines) { messages << lines; };
}

QString Listener::answerTo(const QString& question) {
    if (standingAnswer) return standingAnswer->times-- > 0 ? standingAnswer->text : QString();
    if (answers.isEmpty()) errors << "no answer for: " + question;
    const QString answer = answers.isEmpty() ? QString() : answers.takeFirst();
    return answer == u"cancel" ? QString() : answer;
}

int Listener::show(const QString& title, const QString& notes, BoxIcon, BoxButtons buttons, int defaultButton) {
    const QString text = (title + u' ' + notes).simplified();
    if (buttons == BoxButtons::One) {
        messages << text;
        return AnswerYes;
    }
    alerts << text;
    const QString answer = answerTo(text);
    if (standingAnswer && !answer.isEmpty()) return AnswerYes;
    if (answer == u"Enter") return defaultButton == 1 ? AnswerNo : defaultButton == 3 ? AnswerCancel : AnswerYes;
    return answer == u"yes" ? AnswerYes : answer == u"no" ? AnswerNo : AnswerCancel;
}

QString Listener::askValue(const ValueQuestion& question) {
    const QString answer = answerTo(question.title + u' ' + question.label);
    return answer == u"Enter" ? question.preset : answer;
}

std::optional<QString> Listener::askNote(const QString& title, const QString&) {
    const QString answer = answerTo(title);
    return answer.isEmpty() ? std::nullopt : std::optional(answer);
}

QString Listener::open(const QString& name, const QString& option1, const QString& option2, const Opening& opening) {
    toldToWindow() = opening;
    opened << QStringList{name, option1, option2}.join(u';');
    if (standingAnswer) return answerTo(name);
    return picks.isEmpty() ? m_definitions->open(name, option1, option2, opening) : picks.takeFirst();
}

QString Listener::open(int objectId, const QString& option1, const QString& option2, const Opening& opening) {
    toldToWindow() = opening;
    opened << QStringList{QString::number(objectId), option1, option2}.join(u';');
    if (standingAnswer) return answerTo({});
    return picks.isEmpty() ? m_definitions->open(objectId, option1, option2, opening) : picks.takeFirst();
}

QString Listener::run(const QString& action, const QString& p1, const QString& p2, const QString& p3) {
    return m_definitions->run(action, p1, p2, p3);
}
