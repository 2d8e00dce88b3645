/*
 * Builds the shared window and decides what its keys do. Bodies and buttons are put in first, then
 * run() sets the focus rules and shows the window modally. Key presses go from keyPressEvent() to
 * the next field of enterWalk, or to a button found by its key name in m_buttons. Confirming ends
 * in accept(), where mayConfirm can hold the window open and give its reason through refuse().
 * m_first, the button that Enter falls back on, is set by the first addButton() call, so the order
 * of these calls matters.
 */
#include "dialogs/DialogFrame.h"

#include "dialogs/DialogLook.h"
#include "dialogs/keyboard/KeyLetters.h"
#include "dialogs/keyboard/TypedAhead.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LineLayout.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/ReadOut.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>
#include <QScreen>
#include <QStyle>

namespace {

constexpr int headHeight = 40, margin = 16;

}  // namespace

QFont sessionFont(double points) {
    return sessionDirection() == Qt::RightToLeft ? textFont(points) : latinFont(points);
}

void colourText(QWidget* label, const QColor& colour) {
    QPalette colours = label->palette();
    colours.setColor(QPalette::WindowText, colour);
    label->setPalette(colours);
}

QLabel* fieldLabel(const QString& text) {
    auto* label = new QLabel(text);
    // Plain text keeps a "<" in a caption from being read as markup.
    label->setTextFormat(Qt::PlainText);
    label->setFont(sessionFont(9));
    label->setAlignment(Qt::Alignment(leadingEdge(sessionDirection())));
    colourText(label, theme().text2);
    return label;
}

DialogFrame::DialogFrame(const QString& iconName, QWidget* parent)
    : QDialog(parent ? parent : QApplication::activeWindow(),
              Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      m_icon(iconName),
      m_body(new QVBoxLayout),
      m_buttonRow(new LineLayout),
      m_refusal(new QLabel(this)) {
    setLayoutDirection(sessionDirection());
    letEnterPressFocused(this);
    setFont(sessionFont());
    colourText(m_refusal, theme().danger);
    m_refusal->setTextFormat(Qt::PlainText);
    m_refusal->setWordWrap(true);
    m_refusal->hide();
    letReadOut(*m_refusal);
    m_body->setSpacing(8);
    m_buttonRow->setSpacing(8);
    // This stretch stays the last item of the row; addButton() inserts before it.
    m_buttonRow->addStretch();

    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(margin, headHeight + margin, margin, 12);
    all->setSpacing(12);
    all->addLayout(m_body, 1);
    all->addWidget(m_refusal);
    all->addLayout(m_buttonRow);
}

DialogFrame::DialogFrame(const QString& iconName, const QString& heading, const QString& confirmCaption)
    : DialogFrame(iconName) {
    setHeading(heading);
    addOkAndCancel(QStringLiteral("Ctrl+Enter"), confirmCaption);
    m_ctrlSConfirms = true;
}

void DialogFrame::accept() {
    // The old reason goes before the question, not after: mayConfirm may call refuse() itself, and
    // that text has to stay.
    if (mayConfirm) refuse({});
    if (!mayConfirm || mayConfirm()) QDialog::accept();
}

// The radio buttons are gathered once, here, so the body must be complete before this call.
bool DialogFrame::run(QWidget* firstFocus) {
    // Tab comes to the chosen radio button, arrows choose another. While none is, Tab comes to each.
    const QList<QRadioButton*> choices = findChildren<QRadioButton*>();
    const bool isOpen = std::ranges::none_of(choices, &QRadioButton::isChecked);
    for (QRadioButton* choice : choices) {
        const auto follow = [choice](bool chosen) {
            choice->setFocusPolicy(chosen ? Qt::StrongFocus : Qt::ClickFocus);
        };
        follow(isOpen || choice->isChecked());
        connect(choice, &QRadioButton::toggled, choice, follow);
    }
    // The Tab reason makes a line edit select its text, so that typing replaces it.
    if (firstFocus) firstFocus->setFocus(Qt::TabFocusReason);
    return exec() == QDialog::Accepted;
}

// Texts that come later, such as a refusal, have room of their own: Qt would cut others in half.
bool DialogFrame::event(QEvent* event) {
    const bool isDone = QDialog::event(event);
    if (event->type() == QEvent::LayoutRequest) {
        // The window only grows, and not past the screen's lower edge. With 140 pixels left below
        // its top, a window 120 high that needs 230 becomes 140. The + 1 is there because
        // QRect::bottom() is the last row inside.
        const int toEdge = screen()->availableGeometry().bottom() + 1 - y();
        resize(width(), std::max(height(), std::min(layout()->minimumHeightForWidth(width()), toEdge)));
    }
    return isDone;
}

void DialogFrame::setHeading(const QString& heading) {
    // The caption follows the heading as long as it is empty or equal to the old one, so compare
    // before m_heading changes. A caption set to something else stays.
    if (windowTitle().isEmpty() || windowTitle() == m_heading) setWindowTitle(heading);
    m_heading = heading;
    update();
}

// Doesn't place the button; the caller does. Being in m_buttons, it still answers its key while
// visible.
QPushButton* DialogFrame::makeButton(const QString& caption, const QString& key, std::function<void()> action) {
    auto* button = new QPushButton(caption, this);
    button->setAutoDefault(false);
    setKeyName(button, key);
    connect(button, &QPushButton::clicked, this, [run = std::move(action)] { run(); });
    m_buttons << button;
    return button;
}

QPushButton* DialogFrame::addButton(const QString& caption, const QString& key, std::function<void()> action) {
    QPushButton* button = makeButton(caption, key, std::move(action));
    // Alone it stands there while a device works: Esc or a click stops that, never Enter.
    const bool stopsDevice = !m_first && caption == cancelCaption.text();
    if (stopsDevice) {
        button->setFocusPolicy(Qt::NoFocus);
        setFocusPolicy(Qt::StrongFocus);  // the window itself takes the keys
        setFocus();
    }
    // A button that stops a device doesn't become m_first, so plain Enter finds nothing to press
    // and keyPressEvent() beeps. A lone close button does become it, and Enter closes.
    if (!m_first && !stopsDevice) setFirstAction(m_first = button);
    m_buttonRow->insertWidget(m_buttonRow->count() - 1, button);
    return button;
}

// OK has to come first: it becomes m_first, and cancel is then not taken for a button that stops a
// device.
void DialogFrame::addOkAndCancel(const QString& okKey, const QString& confirmCaption) {
    addButton(confirmCaption, okKey, [this] { accept(); });
    m_cancel = addButton(cancelCaption, QStringLiteral("Esc"), [this] { reject(); });
}

void DialogFrame::addClose() {
    addButton(closeCaption, QStringLiteral("Esc"), [this] { reject(); });
}

void DialogFrame::refuse(const QString& reason) {
    m_refusal->setText(reason);
    m_refusal->setVisible(!reason.isEmpty());
    readOut(*m_refusal, reason);
    // Taking the reason away connects nothing. A shown reason goes with the first edit of any
    // field: textEdited comes only from the user, but a box also reports an index set by code.
    if (reason.isEmpty()) return;
    const auto mended = [this] { refuse({}); };
    for (const QLineEdit* edit : findChildren<QLineEdit*>())
        connect(edit, &QLineEdit::textEdited, m_refusal, mended, Qt::SingleShotConnection);
    for (const QComboBox* box : findChildren<QComboBox*>())
        connect(box, &QComboBox::currentIndexChanged, m_refusal, mended, Qt::SingleShotConnection);
}

QString DialogFrame::refusal() const {
    return m_refusal->text();
}

bool DialogFrame::pressButtonOf(const QKeyEvent& event) {
    const Qt::KeyboardModifiers held = heldKeys(event);
    const bool enter = isEnterKey(event.key());
    // Both Enter keys become Key_Enter, which is what a key name "Enter" is parsed to; other keys
    // are read by their Latin letter.
    const QKeySequence pressed(QKeyCombination(held, enter ? Qt::Key_Enter : Qt::Key(latinKey(event))));
    for (QPushButton* button : std::as_const(m_buttons)) {
        // Ctrl+Enter presses the first button even if its name is just "Enter". For other keys the
        // name must match exactly, modifiers included, and of two visible buttons with one key the
        // earlier added wins.
        const bool saves = button == m_first && enter && held == Qt::ControlModifier;
        if (!button->isVisible() || (!saves && QKeySequence(keyNameOf(button)) != pressed)) continue;
        button->click();
        return true;
    }
    return false;
}

void DialogFrame::keyPressEvent(QKeyEvent* event) {
    if (m_ctrlSConfirms && event->modifiers() == Qt::ControlModifier && latinKey(*event) == Qt::Key_S) return accept();
    if (!isEnter(*event)) {
        if (!pressButtonOf(*event)) QDialog::keyPressEvent(event);
        return;
    }
    // Looks only forward from the focused field. In a walk of A, B and C with B hidden, Enter goes
    // from A to C, and on C it presses a button. Focus outside the walk gives end() at once, so
    // Enter goes straight to the button.
    const auto here = std::ranges::find(enterWalk, focusWidget());
    const auto next = std::find_if(here, enterWalk.end(), [this](const QWidget* field) {
        return field != focusWidget() && field->isVisible() && field->isEnabled();
    });
    if (next != enterWalk.end()) return (*next)->setFocus(Qt::TabFocusReason);
    auto* focused = qobject_cast<QPushButton*>(focusWidget());
    if (QPushButton* button = focused ? focused : m_first) return button->click();
    QApplication::beep();  // a scan while a device works
    TypedAhead::tellGone();
}

void DialogFrame::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.fillRect(rect(), theme().surface);
    const QRect head(0, 0, width(), headHeight);
    drawHeadStrip(painter, head);
    // Turns a place given from the left. In a strip 300 wide the icon at 16 moves to 266 from
    // right to left.
    const auto mirrored = [&](const QRect& place) { return QStyle::visualRect(layoutDirection(), head, place); };
    const QRect words = mirrored(head.adjusted(margin + 28, 0, -margin, 0));
    painter.setFont(layoutDirection() == Qt::RightToLeft ? textFont(10.5, true) : latinFont(10.5, true));
    painter.drawText(words, leadingEdge(layoutDirection()),
                     painter.fontMetrics().elidedText(m_heading, Qt::ElideRight, words.width()));
    drawIcon(&painter, m_icon, mirrored(QRect(margin, 11, 18, 18)), painter.pen().color());
}
