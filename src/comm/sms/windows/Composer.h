// Writes the common text of short messages, counting as one types. It can also become the survey's question.
#pragma once

#include "comm/sms/windows/SmsFrame.h"

class TFrmSetMessage : public SmsFrame {
public:
    explicit TFrmSetMessage(const QString& text = {});  // without one, the stored text

    bool FlagMsg = false;  // the text is the survey's question too

private:
    void save();

    QPlainTextEdit* m_text;
};

QString smsCountLine(const QString& text, bool concatenated = true);  // letters, messages, room left and coding
