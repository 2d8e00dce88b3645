#include "comm/sms/windows/Composer.h"

#include "comm/sms/SmsSettings.h"
#include "comm/sms/codec/SmsText.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPlainTextEdit>

QString smsCountLine(const QString& text, bool concatenated) {
    constexpr Phrase line{u"%1 حرف، %2 پیام، جای %3 حرف دیگر (%4)", u"Letters: %1, messages: %2, room for %3 more (%4)",
                          u"الأحرف: %1، الرسائل: %2، المتبقي: %3 (%4)"};
    const QStringList count = CountSMSText(text, concatenated).split(u',');
    return line.text().arg(QString::number(text.size()), count[0], count[1], count[2]);
}

TFrmSetMessage::TFrmSetMessage(const QString& text)
    : SmsFrame("chat-left-text", Phrase{u"متن پیام کوتاه", u"Message text", u"نص الرسالة"}),
      m_text(memo("message", layoutDirection())) {
    resize(480, 320);
    QLabel* count = plainLabel("count", smsCountLine({}));
    connect(m_text, &QPlainTextEdit::textChanged, count,
            [=, this] { count->setText(smsCountLine(m_text->toPlainText())); });
    m_text->setPlainText(text.trimmed().isEmpty() ? commonSmsText() : text);
    m_text->moveCursor(QTextCursor::End);
    body().addWidget(m_text);
    body().addWidget(count);
    addButton(Phrase{u"تائيد", u"OK", u"موافق"}, "Ctrl+S", [this] { save(); });
    addButton(Phrase{u"متن جديد", u"New text", u"نص جديد"}, "Ctrl+N", [this] {
        m_text->clear();
        m_text->setFocus();
    });
    addClose();
    m_typed.watch({m_text});
    m_text->setFocus();
}

void TFrmSetMessage::save() {
    setCommonSmsText(m_text->toPlainText());
    if (FlagMsg) saveSurveyQuestion(m_text->toPlainText());
    accept();
}
