// The frame of a small modal window: title strip, a body that the window fills, a line for the reason of a refusal,
// and buttons that name their keys. Enter presses the focused button, else the first one; Ctrl+Enter always the first.
// A window derives from it, or a function puts one together for a single showing:
//
//     DialogFrame dialog("funnel", heading);
//     dialog.body().addWidget(list);
//     if (dialog.run(list)) ...
#pragma once

#include "session/Direction.h"
#include "session/Texts.h"

#include <QDialog>

#include <functional>

class QBoxLayout;
class QLabel;
class QPushButton;

enum ModalResult { ResultOk = 1, ResultCancel = 2 };

class DialogFrame : public QDialog {
public:
    static constexpr Phrase okCaption{u"تائید", u"OK", u"موافق"}, cancelCaption{u"انصراف", u"Cancel", u"إلغاء"},
        closeCaption{u"بستن", u"Close", u"إغلاق"};

    // Without buttons. Without a parent it stands over the active window.
    explicit DialogFrame(const QString& iconName, QWidget* parent = nullptr);
    // With OK and cancel, for a body that uses Enter itself: Ctrl+Enter and Ctrl+S confirm from anywhere.
    DialogFrame(const QString& iconName, const QString& heading, const QString& confirmCaption = okCaption);

    void setHeading(const QString& heading);  // also the window's caption, unless that was set
    QString heading() const { return m_heading; }
    QBoxLayout& body() { return *m_body; }
    void refuse(const QString& reason);  // "" takes it away
    QString refusal() const;

    // The first one is the filled one. A key such as "Ctrl+S" works whatever alphabet the keyboard writes.
    QPushButton* addButton(const QString& caption, const QString& key, std::function<void()> action);
    void addOkAndCancel(const QString& okKey = QStringLiteral("Enter"), const QString& confirmCaption = okCaption);
    QPushButton& okButton() { return *m_first; }
    QPushButton& cancelButton() { return *m_cancel; }  // button made by addOkAndCancel()

    QList<QWidget*> enterWalk;         // Enter goes on from one of them to the next
    std::function<bool()> mayConfirm;  // false keeps the window open
    void accept() override;
    bool run(QWidget* firstFocus);  // modal; true when confirmed

protected:
    bool event(QEvent* event) override;
    QPushButton* makeButton(const QString& caption, const QString& key, std::function<void()> action);  // for the body
    void addClose();

    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool pressButtonOf(const QKeyEvent& event);  // for a body that keeps the keys to itself

private:
    QString m_icon, m_heading;
    QBoxLayout* m_body;
    QBoxLayout* m_buttonRow;
    QLabel* m_refusal;
    QPushButton *m_first = nullptr, *m_cancel = nullptr;
    QList<QPushButton*> m_buttons;
    bool m_ctrlSConfirms = false;
};

// For the body.
QFont sessionFont(double points = 10);    // with the digits of the session's language
QLabel* fieldLabel(const QString& text);  // small and grey; belongs to the layout that it is put into
void colourText(QWidget* label, const QColor& colour);
