// A handheld on a pseudo terminal: it greets on "S" and answers "X" and every data record, as long as it has patience.
#pragma once

#include "support/SerialPeer.h"

class HandheldPeer : public SerialPeer {
public:
    explicit HandheldPeer(const QString& portName) : SerialPeer(portName) {
        onHeard = [this](const QByteArray&) {
            while (m_answered < patience && heard().size() >= (m_answered == 0 ? 1 : 2 + (m_answered - 1) * 204)) {
                if (m_answered > 1 && record(m_answered - 2).startsWith('E')) return;
                say(m_answered++ == 0 ? greeting : answer);
            }
        };
    }

    QByteArray record(int index) const { return heard().mid(2 + index * 204, 204); }
    QByteArray text(int index) const { return record(index).mid(1, 200).split('\0').first(); }
    bool gotAll(int records) const {
        return eventually([&] { return heard().size() == 3 + records * 204 && heard().endsWith('E'); }, 3000);
    }

    QByteArray greeting = QByteArray(40, '.') + "HT-630       ", answer = "K";
    int patience = 1 << 20;

private:
    int m_answered = 0;
};
