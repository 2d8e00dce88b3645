// Messages, waiting, alerts and opened definitions as lists that a test reads; answers as a list that it fills.
#pragma once

#include "session/Services.h"

#include <QStringList>

class FakeServices : MessageBoxes, WaitBoxes, Alerts, Definitions, Prompts {
public:
    FakeServices() : m_before(services()) {
        services().messages = this;
        services().waiting = this;
        services().alerts = this;
        services().definitions = this;
        services().prompts = this;
    }
    ~FakeServices() { services() = m_before; }

    QList<int> answers;    // taken from the front; Yes when none is left
    QStringList messages;  // "title|notes"
    QStringList alerts;
    QStringList opened;  // "name|option1|option2"
    OpenedFor told{};    // purpose that the last opened definition was given
    QStringList picked;  // what opened definitions answer, from the front; "" when none is left
    QStringList actions;
    QStringList asked;  // values and notes: "title|label|preset"
    QStringList typed;  // answers to `asked`, from the front; cancelled when none is left
    QStringList errors;
    int waitBoxes = 0;  // still open

private:
    int show(const QString& title, const QString& notes, BoxIcon, BoxButtons, int) override {
        messages << title + QLatin1Char('|') + notes;
        return answers.isEmpty() ? AnswerYes : answers.takeFirst();
    }
    void open(int maximum) override {
        m_maximum = maximum;
        waitBoxes = 1;
    }
    void step(int value, const QString&) override {
        if (value == m_maximum) waitBoxes = 0;
    }
    void close() override { waitBoxes = 0; }
    void show(const QString& text, const QString&, bool) override { alerts << text; }
    QString open(const QString& name, const QString& option1, const QString& option2, const Opening& opening) override {
        told = opening;
        opened << name + QLatin1Char('|') + option1 + QLatin1Char('|') + option2;
        return picked.isEmpty() ? QString() : picked.takeFirst();
    }
    QString open(int objectId, const QString& option1, const QString& option2, const Opening& opening) override {
        return open(QString::number(objectId), option1, option2, opening);
    }
    QString run(const QString& action, const QString& p1, const QString& p2, const QString& p3) override {
        actions << QStringList({action, p1, p2, p3}).join(QLatin1Char('|'));
        return {};
    }
    QString askValue(const ValueQuestion& question) override {
        asked << QStringList({question.title, question.label, question.preset}).join(QLatin1Char('|'));
        return typed.isEmpty() ? QString() : typed.takeFirst();
    }
    std::optional<QString> askNote(const QString& title, const QString& text) override {
        asked << title + QStringLiteral("||") + text;
        return typed.isEmpty() ? std::nullopt : std::optional(typed.takeFirst());
    }
    void showError(const QString& text) override { errors << text; }

    Services m_before;
    int m_maximum = 0;
};
