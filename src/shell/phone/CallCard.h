// One call in the call window: number, account, balance, address, and what can be done about it. Takes no keyboard.
#pragma once

#include "shell/phone/Caller.h"

#include <QWidget>

#include <functional>
#include <optional>

class QLabel;
class QPushButton;

enum class CallLink { Invoice, Register, AddToContact, List, Close };

struct CallOffers {
    bool invoice = true, contact = false;
};

class CallCard : public QWidget {
public:
    CallCard(QWidget* parent, const Caller& caller, const CallOffers& offers, std::function<void(CallLink)> follow);

    const Caller& caller() const { return m_caller; }
    bool offersContact() const { return m_offersContact; }

    // Puts the names of the keys on the card's links; only keys that are named there work.
    void nameKeys(bool reachable);
    std::optional<CallLink> linkOfKey(const QString& name) const;  // nothing: no link has this key now

private:
    void paintEvent(QPaintEvent* event) override;
    QLayout* makeLines();

    struct KeyedLink {
        CallLink link;
        const char* key;
        QPushButton* button;
    };

    Caller m_caller;
    bool m_offersContact;
    QList<KeyedLink> m_keyed;
};
