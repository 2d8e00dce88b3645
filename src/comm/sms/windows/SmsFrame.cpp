/*
 * Gives the message windows ready-made fields, a common way to report device errors, and their
 * keyboard and closing behaviour. The field makers create a named child of the window, set its
 * direction and content, and leave placing it to the caller. Closing by reject first asks the
 * watched fields whether typing may be lost, so a derived window has to register its fields in
 * m_typed.
 */
#include "comm/sms/windows/SmsFrame.h"

#include "comm/DeviceError.h"
#include "session/Services.h"
#include "toolkit/fields/Keys.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QTabWidget>

namespace {

constexpr Phrase sendTitle{u"ارسال پیام", u"Send messages", u"إرسال الرسائل"},
    sendQuestion{u"%1 پیام فرستاده شود؟", u"Messages to send: %1. Send now?", u"عدد الرسائل: %1. هل تُرسل الآن؟"};

// The parent owns the widget and deletes it, so callers keep plain pointers.
template <class Widget>
Widget* named(const char* name, QWidget* parent) {
    auto* widget = new Widget(parent);
    widget->setObjectName(name);
    return widget;
}

}  // namespace

SmsFrame::SmsFrame(const QString& iconName, const QString& heading) : DialogFrame(iconName) {
    setHeading(heading);
}

QLineEdit* SmsFrame::latinField(const char* name, const QString& text) {
    auto* field = named<QLineEdit>(name, this);
    field->setLayoutDirection(Qt::LeftToRight);
    field->setText(text);
    return field;
}

QLineEdit* SmsFrame::secretField(const char* name, const QString& text) {
    QLineEdit* field = latinField(name, text);
    field->setEchoMode(QLineEdit::Password);
    return field;
}

QComboBox* SmsFrame::choice(const char* name, const QStringList& items, const QString& current) {
    auto* box = named<QComboBox>(name, this);
    box->setLayoutDirection(Qt::LeftToRight);
    // Text typed into an editable box stays in its edit line and doesn't become a new entry on
    // Enter.
    box->setInsertPolicy(QComboBox::NoInsert);
    box->addItems(items);
    // A stored value missing from the list is added, or it couldn't be shown: COM7 with the items
    // COM1 and COM3 gives three entries. An empty value adds nothing.
    if (!current.isEmpty() && !items.contains(current)) box->addItem(current);
    box->setCurrentText(current);
    return box;
}

QCheckBox* SmsFrame::tickBox(const char* name, const QString& caption, bool ticked) {
    auto* box = named<QCheckBox>(name, this);
    box->setText(caption);
    box->setChecked(ticked);
    return box;
}

QPlainTextEdit* SmsFrame::memo(const char* name, Qt::LayoutDirection direction) {
    auto* edit = named<QPlainTextEdit>(name, this);
    edit->setLayoutDirection(direction);
    QTextOption option = edit->document()->defaultTextOption();
    option.setTextDirection(direction);
    // AlignAbsolute keeps left and right as they are; without it Qt would swap them in a
    // right-to-left layout.
    option.setAlignment(Qt::AlignAbsolute | (direction == Qt::RightToLeft ? Qt::AlignRight : Qt::AlignLeft));
    edit->document()->setDefaultTextOption(option);
    edit->setTabChangesFocus(true);
    return edit;
}

QLabel* SmsFrame::plainLabel(const char* name, const QString& text) {
    auto* label = named<QLabel>(name, this);
    label->setTextFormat(Qt::PlainText);
    label->setAlignment(Qt::AlignVCenter | Qt::AlignAbsolute |
                        (layoutDirection() == Qt::RightToLeft ? Qt::AlignRight : Qt::AlignLeft));
    label->setText(text);
    return label;
}

QFormLayout* SmsFrame::addPage(QTabWidget* pages, const QString& title) {
    auto* page = new QWidget(pages);
    pages->addTab(page, title);
    return new QFormLayout(page);
}

// Clears the previous refusal, then runs the work. Only a DeviceError turns into false; other
// exceptions pass on to the caller.
bool SmsFrame::attempt(const std::function<void()>& work) {
    refuse({});
    try {
        work();
        return true;
    } catch (const DeviceError& error) {
        refuse(error.reason());
        return false;
    }
}

bool SmsFrame::maySend(qsizetype messages) {
    return confirm(sendQuestion.text().arg(messages), sendTitle);
}

void SmsFrame::reject() {
    if (m_typed.mayBeLost()) DialogFrame::reject();
}

void SmsFrame::keyPressEvent(QKeyEvent* event) {
    // On a button, Enter keeps its usual meaning; from elsewhere it moves to the next field.
    if (isEnter(*event) && !qobject_cast<QPushButton*>(focusWidget()))
        focusNextChild();
    else
        DialogFrame::keyPressEvent(event);
}

QBoxLayout* rowOf(std::initializer_list<QWidget*> widgets) {
    auto* row = new QHBoxLayout;
    // Buttons keep their own width, and the other widgets share the spare room equally.
    for (QWidget* widget : widgets) row->addWidget(widget, qobject_cast<QAbstractButton*>(widget) ? 0 : 1);
    return row;
}

QStringList typedNumbers(const QString& text) {
    static const QRegularExpression between("\\s*[;؛\\n]\\s*");
    // Empty pieces are dropped: "12 ; 34;;56" gives 12, 34 and 56.
    return text.trimmed().split(between, Qt::SkipEmptyParts);
}
