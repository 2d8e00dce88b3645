// Sends one text to a typed list of numbers through the modem. Each number gets three attempts and ends in the list of
// the sent or the unsent ones.
#pragma once

#include "comm/sms/windows/SmsFrame.h"

class TFrmNewSMS : public SmsFrame {
public:
    TFrmNewSMS();

private:
    enum class Mode { Pdu, Text };
    void send(Mode mode);

    QPlainTextEdit *m_text, *m_numbers, *m_sent, *m_unsent, *m_log;
    QLabel* m_state;
};
