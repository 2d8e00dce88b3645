#include "pickers/PickerDialog.h"

#include "dialogs/DialogLook.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QShortcut>
#include <QVBoxLayout>

namespace {

constexpr int headHeight = 40, margin = 16, iconSize = 18;

QPushButton* newButton(const QString& caption, const QString& keyName, QWidget* parent) {
    auto* button = new QPushButton(caption, parent);
    button->setAutoDefault(false);
    setKeyName(button, keyName);
    return button;
}

}  // namespace

Qt::LayoutDirection readingDirection() {
    return session().BiDiModeText == QLatin1String("LeftToRight") ? Qt::LeftToRight : Qt::RightToLeft;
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
    label->setTextFormat(Qt::PlainText);
    label->setFont(textFont(9));
    label->setAlignment(Qt::Alignment(leadingEdge(readingDirection())));
    colourText(label, theme().text2);
    return label;
}

PickerDialog::PickerDialog(const QString& title, const QString& iconName, const QString& confirmCaption)
    : QDialog(QApplication::activeWindow(),
              Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      m_icon(iconName),
      m_body(new QVBoxLayout),
      m_buttons(new QHBoxLayout),
      m_refusal(fieldLabel({})),
      m_ok(newButton(confirmCaption, QStringLiteral("Ctrl+Enter"), this)),
      m_cancel(newButton(cancelCaption, QStringLiteral("Esc"), this)) {
    setWindowTitle(title);
    setLayoutDirection(readingDirection());
    setFont(textFont());
    setFirstAction(m_ok);
    m_refusal->setObjectName(QStringLiteral("Refusal"));
    colourText(m_refusal, theme().danger);
    connect(m_ok, &QPushButton::clicked, this, &PickerDialog::confirm);
    connect(m_cancel, &QPushButton::clicked, this, &QDialog::reject);
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_S})
        connect(new QShortcut(Qt::CTRL | key, this), &QShortcut::activated, this, &PickerDialog::confirm);

    m_buttons->addWidget(m_ok);
    m_buttons->addWidget(m_cancel);
    m_buttons->addStretch();
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(margin, headHeight + 12, margin, 12);
    all->setSpacing(8);
    all->addLayout(m_body, 1);
    all->addWidget(m_refusal);
    all->addLayout(m_buttons);
}

QPushButton* PickerDialog::addButton(const QString& caption, const QKeySequence& key, std::function<void()> action) {
    QPushButton* button = newButton(caption, key.toString(), this);
    button->setShortcut(key);
    connect(button, &QPushButton::clicked, this, std::move(action));
    m_buttons->addWidget(button);
    return button;
}

void PickerDialog::refuse(const QString& reason) {
    m_refusal->setText(reason);
}

void PickerDialog::confirm() {
    refuse({});
    if (!mayConfirm || mayConfirm()) accept();
}

bool PickerDialog::run(QWidget* firstFocus) {
    if (firstFocus) firstFocus->setFocus(Qt::TabFocusReason);
    return exec() == QDialog::Accepted;
}

void PickerDialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) return QDialog::keyPressEvent(event);
    auto* button = qobject_cast<QPushButton*>(focusWidget());
    if (button && isEnter(*event)) return button->click();
    confirm();
}

void PickerDialog::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.fillRect(rect(), theme().surface);
    const QRect head(0, 0, width(), headHeight);
    const auto mirrored = [&](const QRect& place) { return QStyle::visualRect(layoutDirection(), head, place); };
    drawHeadStrip(painter, head);
    painter.setFont(textFont(10.5, true));
    painter.drawText(mirrored(head.adjusted(margin + iconSize + 8, 0, -margin, 0)), leadingEdge(layoutDirection()),
                     windowTitle());
    drawIcon(&painter, m_icon, mirrored(QRect(margin, (headHeight - iconSize) / 2, iconSize, iconSize)),
             painter.pen().color());
}
