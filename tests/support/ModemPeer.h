// A GSM modem on a pseudo terminal: echoes, prompts, takes messages, and says OK to whatever it has no answer for.
#pragma once

#include "support/SerialPeer.h"

#include <QMap>

class ModemPeer : public SerialPeer {
public:
    explicit ModemPeer(const QString& portName) : SerialPeer(portName) {
        onHeard = [this](const QByteArray& bytes) {
            if (echoes && !silent) say(QByteArray(bytes).replace('\x1A', ""));
            for (const char letter : bytes) hear(letter);
        };
    }

    bool echoes = true, silent = false;
    QMap<QByteArray, QByteArray> answers;  // by command, with the last word
    // What it says to a message, in place of the confirmation when not null.
    std::function<QByteArray(const QByteArray& message)> verdict;
    QList<QByteArray> commands, messages;

private:
    void hear(char letter) {
        if (letter == '\x1B') {
            m_prompted = false;
            m_typed.clear();
        } else if (letter != (m_prompted ? '\x1A' : '\r')) {
            m_typed += letter;
        } else if (const QByteArray typed = std::exchange(m_typed, {}); !silent) {
            say(std::exchange(m_prompted, false) ? takeMessage(typed) : takeCommand(typed));
        }
    }
    QByteArray takeCommand(const QByteArray& command) {
        commands << command;
        if (answers.contains(command)) return "\r\n" + answers[command] + "\r\n";
        m_prompted = command.startsWith("AT+CMGS=");
        return m_prompted ? "\r\n> " : "\r\nOK\r\n";
    }
    QByteArray takeMessage(const QByteArray& message) {
        messages << message;
        const QByteArray said = verdict ? verdict(message) : QByteArray();
        return "\r\n" + (said.isNull() ? QByteArray("+CMGS: 7\r\n\r\nOK") : said) + "\r\n";
    }

    QByteArray m_typed;
    bool m_prompted = false;
};

// "سلام دنیا" from 989121234567, and the report that a message reached that number.
inline const QByteArray greetingPdu =
    "06918919015000000C918919123254760008624002900300001206330644062706450020062F064606CC0627";
inline const QByteArray deliveredPdu = "0006070C91891912325476624002900300006240029013000000";
