/*
 * Supplies a dialog that is confirmed or cancelled, with small helpers for fonts, labels and keys.
 * run shows it modally; the OK button and Ctrl+S both go through confirm, where mayConfirm can
 * keep it open, while the cancel button skips that check.
 */
#include "pickers/PickerDialog.h"

#include "dialogs/DialogLook.h"
#include "dialogs/KeyLetters.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"

#include <QKeyEvent>
#include <QLabel>

QFont sessionFont(double points) {
    return sessionDirection() == Qt::RightToLeft ? textFont(points) : latinFont(points);
}

bool isEnter(const QKeyEvent& event) {
    return (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter) &&
           !(event.modifiers() & Qt::ControlModifier);
}

void colourText(QWidget* label, const QColor& colour) {
    QPalette colours = label->palette();
    colours.setColor(QPalette::WindowText, colour);
    label->setPalette(colours);
}

QLabel* fieldLabel(const QString& text) {
    auto* label = new QLabel(text);
    // Otherwise a caption that looks like HTML would be shown as markup.
    label->setTextFormat(Qt::PlainText);
    label->setFont(sessionFont(9));
    label->setAlignment(Qt::Alignment(leadingEdge(sessionDirection())));
    colourText(label, theme().text2);
    return label;
}

PickerDialog::PickerDialog(const QString& title, const QString& iconName, const QString& confirmCaption)
    : DialogFrame(iconName),
      m_ok(addButton(confirmCaption, QStringLiteral("Ctrl+Enter"), [this] { confirm(); })),
      m_cancel(addButton(cancelCaption, QStringLiteral("Esc"), [this] { reject(); })) {
    setHeading(title);
}

void PickerDialog::confirm() {
    // Takes back an earlier refusal first, so that mayConfirm can set its own.
    refuse({});
    if (!mayConfirm || mayConfirm()) accept();
}

bool PickerDialog::run(QWidget* firstFocus) {
    if (firstFocus) firstFocus->setFocus(Qt::TabFocusReason);
    return exec() == QDialog::Accepted;
}

void PickerDialog::keyPressEvent(QKeyEvent* event) {
    // Ctrl has to be the only modifier: Ctrl+Shift+S goes on to the frame.
    if (event->modifiers() == Qt::ControlModifier && latinKey(*event) == Qt::Key_S) return confirm();
    DialogFrame::keyPressEvent(event);
}
