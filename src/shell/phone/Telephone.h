// Caller ID: each call that the modem reports is recorded and shown in a corner of the screen, over whatever window is
// in use, until it is closed. The keyboard stays where it was: the call names F4, F5 and Esc only while the main window
// has it, since elsewhere they are keys of that window.
#pragma once

#include "comm/serial/CallerLine.h"
#include "shell/phone/CallCard.h"

#include <QPointer>

class Telephone : public QObject {
public:
    explicit Telephone(QWidget& mainWindow);
    ~Telephone() override;

    void switchOn();  // tells the user when the port doesn't open
    std::function<void(bool listens)> onSwitched = [](bool) {};

private:
    void answerWaiting();
    void show(const Caller& caller);
    void popUp();
    void putAway(size_t card);
    void follow(size_t card, CallLink link);
    void nameKeys();
    CallCard* firstCard() const { return m_cards[0] ? m_cards[0] : m_cards[1]; }
    bool takesKey(QEvent& event);
    bool eventFilter(QObject* watched, QEvent* event) override;

    QWidget& m_main;
    CallerLine m_line;
    QStringList m_waiting;
    QPointer<QWidget> m_window;
    std::array<QPointer<CallCard>, 2> m_cards;
};
