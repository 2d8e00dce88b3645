#include "dialogs/prompts/Note.h"

#include <QBoxLayout>
#include <QTextEdit>

QTextEdit* makeMemo(QWidget* parent) {
    auto* memo = new QTextEdit(parent);
    memo->setAcceptRichText(false);
    memo->setTabChangesFocus(true);
    QTextOption option = memo->document()->defaultTextOption();
    option.setTextDirection(sessionDirection());
    memo->document()->setDefaultTextOption(option);
    return memo;
}

TFrmNote::TFrmNote(QWidget* parent) : DialogFrame(QStringLiteral("chat-left-text"), parent), MemNote(makeMemo(this)) {
    body().addWidget(MemNote);
    addOkAndCancel(QStringLiteral("Ctrl+Enter"));
    resize(560, 360);
}

std::optional<QString> TFrmNote::ShowForm(const QString& title, const QString& text) {
    setHeading(title.isEmpty() ? Phrase{u"یادداشت", u"Note", u"ملاحظة"}.text() : title);
    MemNote->setPlainText(text);
    MemNote->moveCursor(QTextCursor::End);
    MemNote->setFocus();
    if (exec() != Accepted) return {};
    return MemNote->toPlainText();
}
