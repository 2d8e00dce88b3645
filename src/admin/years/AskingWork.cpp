/*
 * Runs work in a transaction and repeats it from the start for each question that has no answer
 * yet. KeptMessages stands in for the message boxes meanwhile: it collects notices, replies with
 * known answers and throws a Question otherwise.
 */
#include "admin/years/AskingWork.h"

#include "session/Services.h"
#include "sqlserver/Connection.h"

#include <QHash>
#include <QScopedValueRollback>

namespace {

struct Question {  // thrown where the work needs an answer
    QString title, text;
    BoxIcon icon;
    BoxButtons buttons;
    int defaultButton;
};

class KeptMessages : public MessageBoxes {
public:
    QStringList notices;
    QHash<QString, int> answers;  // by the question's text

    int show(const QString& title, const QString& text, BoxIcon icon, BoxButtons buttons, int defaultButton) override {
        if (buttons == BoxButtons::One) return notices += text, AnswerYes;
        if (!answers.contains(text)) throw Question{title, text, icon, buttons, defaultButton};
        return answers[text];
    }
};

}  // namespace

QStringList inOneTransaction(sqlserver::Connection& books, const std::function<void(QStringList& notices)>& work) {
    for (KeptMessages messages;; messages.notices.clear()) {
        try {
            // Declared before the transaction, so a thrown Question ends the transaction first and
            // then restores the real message boxes, which the catch block needs.
            const QScopedValueRollback<MessageBoxes*> kept(services().messages, &messages);
            sqlserver::Transaction whole(books);
            work(messages.notices);
            whole.commit();
            return messages.notices;
        } catch (const Question& question) {
            // Kept by text across rounds: the work must word a question identically each time, or
            // it is asked again.
            messages.answers[question.text] =
                ShowDialogBox(question.title, question.text, question.icon, question.buttons, question.defaultButton);
        }
    }
}
