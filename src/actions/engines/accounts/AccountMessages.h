// Short messages to accounts, as they are noted in the company's table SMS: to be sent at once, or later from a list.
#pragma once

#include "toolkit/values/Amount.h"

class TFormInfo;

struct MessageAccount {
    QString code, name, mobile;
    bool permits = false;  // SendSMS

    bool isReachable() const { return permits && !mobile.isEmpty(); }
};

enum class AccountTable { Subject, SubjectFree };
MessageAccount findMessageAccount(const QString& code, AccountTable table = AccountTable::Subject);

QString filledMessage(TFormInfo& form, const QString& text);  // in one line; [Name] may be a column of the current row
QString messageFromTemplate(TFormInfo& form, const QString& text);  // filledMessage() without separators and "/"

// Answers the Id of the new row.
qint64 noteMessage(const TFormInfo& form, const MessageAccount& account, const QString& text, Amount price,
                   const QString& kind);
void markHandedOver(qint64 noted);

// About the document that was last shown or saved.
struct InvoiceMessage {
    QString account, SmsFactorText;
};
InvoiceMessage& invoiceMessage();
