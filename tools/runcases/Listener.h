// Stands between the program and its user while a case runs: notes what is said, and answers what is asked from the
// case's lists. Other windows are the real ones.
#pragma once

#include "session/Services.h"

#include <QStringList>

class ListProposal;

class Listener : MessageBoxes, Alerts, Definitions, Prompts {
public:
    Listener() = default;
    ~Listener() override;
    void listen();  // again after the main window has installed its own services

    QStringList messages, alerts, errors, opened;
    QStringList told;     // in red in the window of a pasted list; no case needs to expect it
    QStringList answers;  // to questions: "yes", "no", "cancel"; to a value or note: the text; to both: "Enter"
    QStringList picks;    // what the next opened definitions answer, without opening

    struct StandingAnswer {
        QString text;  // for every value and every definition that is opened; questions get "yes"
        int times;     // after so many everything is cancelled
    };
    std::optional<StandingAnswer> standingAnswer;  // goes before the lists

private:
    int show(const QString& title, const QString& notes, BoxIcon, BoxButtons buttons, int defaultButton) override;
    void show(const QString& text, const QString&, bool) override { alerts << text; }
    QString open(const QString& name, const QString& option1, const QString& option2, const Opening& opening) override;
    QString open(int objectId, const QString& option1, const QString& option2, const Opening& opening) override;
    QString run(const QString& action, const QString& p1, const QString& p2, const QString& p3) override;
    QString askValue(const ValueQuestion& question) override;
    std::optional<QString> askNote(const QString& title, const QString&) override;
    void showError(const QString& text) override { errors << text; }
    QString answerTo(const QString& question);
    bool answerList(ListProposal& list);

    Definitions* m_definitions = nullptr;
};
