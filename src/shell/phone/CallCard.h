// One call in the call window: number, account, balance, address, and what can be done about it. Takes no keyboard.
#pragma once

#include "shell/phone/Caller.h"

#include <QWidget>

#include <functional>

class QLabel;
class QPushButton;

enum class CallLink { Invoice, Register, AddToContact, List, Close };

struct CallOffers {
    bool invoice = true, contact = false;
    bool namesKeys = false;
};

class CallCard : public QWidget {
public:
    CallCard(QWidget* parent, const Caller& caller, const CallOffers& offers, std::function<void(CallLink)> follow);

    const Caller& caller() const { return m_caller; }
    bool offersContact() const { return m_offersContact; }

private:
    void paintEvent(QPaintEvent* event) override;
    QLayout* makeLines();

    Caller m_caller;
    bool m_offersContact;
};
