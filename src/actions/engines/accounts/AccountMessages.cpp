/*
 * Finds whom a message goes to, fills its template from the form and notes it in the table SMS.
 * The Id that noteMessage() answers is what markHandedOver() takes to mark the same row. The
 * object behind invoiceMessage() is shared by all callers, so what one sets the next one reads.
 */
#include "actions/engines/accounts/AccountMessages.h"

#include "catalog/DmHesab.h"
#include "catalog/FormInfo.h"
#include "catalog/Lines.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

MessageAccount findMessageAccount(const QString& code, AccountTable table) {
    // One word serves as the table's name and as the start of its columns: Subject gives
    // SubjectName and SubjectCode.
    const char* name = table == AccountTable::Subject ? "Subject" : "SubjectFree";
    TZyQuery found =
        companyRecords(sql("Select %cName,Mobile,SendSMS From %c Where %cCode=%s", name, name, name, code));
    // An unknown code yields no mobile number and no permission, so isReachable() is false.
    if (found.atEnd()) return {code, {}, {}};
    return {code, found.text(0), found.text(1).trimmed(), found.boolean(u"SendSMS")};
}

QString filledMessage(TFormInfo& form, const QString& text) {
    static const QRegularExpression token(QStringLiteral("\\[([^\\[\\]]+)\\]"));
    QString filled;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch& match : token.globalMatch(text)) {
        const QString name = match.captured(1);
        // Without a grid, or for a name that is no column, the token goes to ExpandPlainText with
        // its brackets.
        const bool isColumn = form.Grid && form.Grid->nameIndex(name) >= 0;
        // In "A [X] B" the token starts at 2: "A " is copied, then the value, and copying goes on
        // at 5. This loop doesn't search the inserted values for tokens.
        filled += text.mid(copied, match.capturedStart() - copied) +
                  (isColumn ? form.GetValue(name).trimmed() : form.ExpandPlainText(match.captured()));
        copied = match.capturedEnd();
    }
    return textLines(filled + text.mid(copied)).join(u' ');
}

QString messageFromTemplate(TFormInfo& form, const QString& text) {
    return StripSeparators(filledMessage(form, text));
}

qint64 noteMessage(const TFormInfo& form, const MessageAccount& account, const QString& text, Amount price,
                   const QString& kind) {
    return DmHesab()
        .connection()
        .run(sql("Insert Into SMS (SubjectFreeCode,SubjectFreeName,ParentCode,S20,UserName,MsgText,SType,AType,VType,"
                 "Price,Tarikh,Kind) Values (%s,%u,'',%u,%u,%u,%n,%n,%n,%n,%s,%u)",
                 account.code, account.name, account.mobile, placeholderNamed(u"UserName"), text, form.SType,
                 form.AType, form.VType, price.text(), placeholderNamed(u"Date"), kind))
        .identity;
}

void markHandedOver(qint64 noted) {
    DmHesab().connection().run(sql("Update SMS Set TS3=1 Where Id=%n", noted));
}

InvoiceMessage& invoiceMessage() {
    static InvoiceMessage message;
    return message;
}
