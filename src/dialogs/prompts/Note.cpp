/*
 * Shows a text of several lines in a modal window and hands it back once the user confirms.
 * ShowForm fills the memo and runs the window; while it runs, accept holds back a text over the
 * limit and reject first asks m_typed whether the typing may be lost.
 */
#include "dialogs/prompts/Note.h"

#include <QBoxLayout>
#include <QTextEdit>

namespace {

constexpr Phrase tooLong{u"متن %1 نویسه است و تنها %2 نویسه جا دارد.",
                         u"The text has %1 characters; there is room for %2.", u"عدد أحرف النص %1 والحد الأقصى %2."};

QTextEdit* makeMemo(QWidget* parent) {
    auto* memo = new QTextEdit(parent);
    memo->setAcceptRichText(false);
    memo->setTabChangesFocus(true);
    QTextOption option = memo->document()->defaultTextOption();
    option.setTextDirection(sessionDirection());
    memo->document()->setDefaultTextOption(option);
    return memo;
}

}  // namespace

TFrmNote::TFrmNote(QWidget* parent, bool readOnly)
    : DialogFrame(QStringLiteral("chat-left-text"), parent), MemNote(makeMemo(this)) {
    body().addWidget(MemNote);
    MemNote->setReadOnly(readOnly);
    readOnly ? addClose() : addOkAndCancel(QStringLiteral("Ctrl+Enter"));
    resize(560, 360);
}

std::optional<QString> TFrmNote::ShowForm(const QString& title, const QString& text) {
    setHeading(title.isEmpty() ? Phrase{u"یادداشت", u"Note", u"ملاحظة"}.text() : title);
    MemNote->setPlainText(text);
    MemNote->moveCursor(QTextCursor::End);
    m_typed.watch({MemNote});
    MemNote->setFocus();
    // A cancel gives an empty optional; a memo that was confirmed while blank gives an empty
    // string, so callers can tell the two apart.
    if (exec() != Accepted) return {};
    return MemNote->toPlainText();
}

void TFrmNote::accept() {
    // The size is in UTF-16 units with line breaks included, so an emoji usually takes two places
    // or more.
    const qsizetype length = MemNote->toPlainText().size();
    if (m_most > 0 && length > m_most) return refuse(tooLong.text().arg(length).arg(m_most));
    DialogFrame::accept();
}

void TFrmNote::reject() {
    if (m_typed.mayBeLost()) DialogFrame::reject();
}
