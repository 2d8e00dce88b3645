// The conversation with a modem, for all drivers. A command ends with the modem's final word ("OK", "ERROR"…), and only
// then the next one goes out. Answers may come in pieces, with or without an echo.
#pragma once

#include "comm/serial/SerialPort.h"
#include "comm/sms/codec/OutgoingPdu.h"

#include <deque>

struct AtCommand {
    QByteArray text;        // without the carriage return
    QByteArray data = {};   // a message: goes out at the prompt, and only "+CMGS:" confirms it
    int networkWaitMs = 0;  // longest wait for an answer that comes from the network
};
AtCommand submitCommand(const Pdu& pdu);
// No commands if the text isn't plain Latin.
QList<AtCommand> textModeSubmit(const QByteArray& address, const QString& text);
QByteArray quotedValue(const QString& value);  // in quotes, without anything that could end them or the command

struct AtReply {
    enum End { Ok, Refused, Unconfirmed, Silent, Lost } end = Ok;  // unconfirmed: a message got its OK, but no number
    QList<QByteArray> lines = {};  // of the last command that ran, without echo and last word
    QString reason = {};           // for the user, unless it ended well
    bool inDoubt = false;          // the message, or a part of it, may have been sent all the same

    bool ok() const { return end == Ok; }
    bool down() const { return end == Silent || end == Lost; }
    QByteArray line(const char* start) const;  // the answer's first line with this beginning
};

class AtLine {
public:
    AtLine();

    void open(const PortSettings& settings);  // DeviceError
    void close();                             // jobs that wait end as Lost
    bool isOpen() const { return m_port.isOpen(); }
    const PortSettings& settings() const { return m_port.settings(); }
    bool isIdle() const { return m_jobs.empty(); }

    // The commands of a job follow each other with nothing between; the first that fails ends it. A modem that is
    // silent or lost ends all jobs.
    using Done = std::function<void(const AtReply& reply)>;
    void queue(const QList<AtCommand>& job, Done done = {});
    AtReply run(const QList<AtCommand>& job);              // waits
    void waitFor(const std::function<bool()>& condition);  // when the user gives up, all jobs end as Lost

    std::function<void(const QByteArray& cluster)> onCluster;
    // Notices that the modem sends unasked. A delivery report brings its PDU as `data`.
    std::function<void(const QByteArray& notice, const QByteArray& data)> onNotice;
    std::function<void(const QString& reason)> onLost;

private:
    struct Job {
        QList<AtCommand> commands;
        Done done;
    };

    void start();
    void receive(const QByteArray& cluster);
    void sendData();
    void takeLine(const QByteArray& line);
    bool takeNotice(const QByteArray& line);
    bool isEcho(const QByteArray& line);
    void endCommand(const QByteArray& lastWord);
    bool awaitsPrompt() const;
    void giveUp(AtReply::End end, const QString& reason);
    void endAll(AtReply::End end, const QString& reason);

    SerialPort m_port;
    QTimer m_timeLimit;  // runs exactly while a command is under way
    int m_waitMs = 0;    // for an answer of the modem itself: the setting Sms/answerMilliseconds
    std::deque<Job> m_jobs;
    AtReply m_reply;
    bool m_dataWentOut = false;  // of the command under way
    QByteArray m_received, m_openNotice;
    QList<QByteArray> m_echo;
};

void waitMilliseconds(int milliseconds);  // DeviceError when the user gives up

QString unsendableText(const QString& number);  // why the codec gave no PDU: this number, or else the text
