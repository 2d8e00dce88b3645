/*
 * Shows the network's text in a modal window and returns what the user typed in reply.
 */
#include "comm/sms/windows/UssdWindow.h"

#include "dialogs/DialogFrame.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>

namespace {

class TFormUSSD : public DialogFrame {
public:
    explicit TFormUSSD(const QString& text) : DialogFrame("chat-dots"), edReply(new QLineEdit(this)) {
        setHeading("USSD");
        setMinimumWidth(380);
        auto* lbUSSD = new QLabel(this);
        // Keeps characters such as "<" in the network's text from being taken for markup.
        lbUSSD->setTextFormat(Qt::PlainText);
        lbUSSD->setWordWrap(true);
        lbUSSD->setText(text);
        body().addWidget(lbUSSD);
        body().addWidget(edReply);
        addButton(Phrase{u"پاسخ", u"Reply", u"رد"}, "Enter", [this] { accept(); });
        addButton(Phrase{u"پایان", u"End", u"إنهاء"}, "Esc", [this] { reject(); });
        edReply->setFocus();
    }

    QLineEdit* edReply;
};

}  // namespace

QString askUssdReply(const QString& text) {
    TFormUSSD window(text);
    // Ending the window and accepting a blank reply both give an empty string, so the caller sees
    // no difference.
    return window.exec() == QDialog::Accepted ? window.edReply->text().trimmed() : QString();
}
