/*
 * Asks for one value in a line of text, with a button that can fetch it from a picker. ShowForm()
 * sets up every part from the question, so the window can be used again, and waits for the answer.
 * The question is kept as a member because pick() needs its picker and options while the window is
 * open.
 */
#include "dialogs/prompts/InputField.h"

#include "dialogs/DialogLook.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

TFrmInputField::TFrmInputField(QWidget* parent)
    : DialogFrame(QStringLiteral("pencil-square"), parent),
      m_label(new QLabel(this)),
      m_value(new QLineEdit(this)),
      m_pick(makeButton(QStringLiteral("..."), QStringLiteral("F2"), [this] { pick(); })) {
    // A "<" in the label is shown as it stands, not read as markup.
    m_label->setTextFormat(Qt::PlainText);
    m_label->setAlignment(Qt::Alignment(leadingEdge(layoutDirection())));
    m_label->setWordWrap(true);
    m_value->setAlignment(m_label->alignment());
    m_value->setMinimumSize(340, 28);
    // The cursor stays in the field when the button is clicked.
    m_pick->setFocusPolicy(Qt::NoFocus);
    auto* line = new QHBoxLayout;
    line->addWidget(m_value, 1);
    line->addWidget(m_pick);
    body().addWidget(m_label);
    body().addLayout(line);
    addOkAndCancel();
}

QString TFrmInputField::ShowForm(const ValueQuestion& question) {
    m_question = question;
    setWindowTitle(question.caption);
    setHeading(question.title.isEmpty() ? question.label : question.title);
    m_label->setText(question.label);
    m_pick->setVisible(!question.picker.isEmpty());
    m_value->setEchoMode(question.secret ? QLineEdit::Password : QLineEdit::Normal);
    m_value->setText(question.preset);
    // Typing replaces the preset at once.
    m_value->selectAll();
    m_value->setFocus();
    // An empty answer that was confirmed looks the same to the caller as a cancelled one.
    if (exec() != Accepted) return {};
    // A secret is returned exactly as typed, since changing its digits would change the secret.
    return question.secret ? m_value->text() : latinDigits(m_value->text());  // answers are mostly read as numbers
}

void TFrmInputField::pick() {
    const QString picked = ShowObject(m_question.picker, m_question.pickerOption1, m_question.pickerOption2);
    // Leaving the picker without a choice keeps what was typed; a choice replaces all of it.
    if (!picked.isEmpty()) m_value->setText(picked);
    m_value->setFocus();
}
