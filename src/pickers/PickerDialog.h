// The frame of every dialog of this folder: title strip, body, a line for refusals, buttons. Ctrl+Enter and Ctrl+S
// confirm from anywhere, Enter from wherever the body doesn't use it, Esc cancels. Lives for one showing.
#pragma once

#include "session/Texts.h"

#include <QDialog>

#include <functional>

class QHBoxLayout;
class QLabel;
class QPushButton;
class QVBoxLayout;

enum ModalResult { ResultOk = 1, ResultCancel = 2 };

class PickerDialog : public QDialog {
public:
    static constexpr Phrase okCaption{u"تائید", u"OK", u"موافق"}, cancelCaption{u"انصراف", u"Cancel", u"إلغاء"};

    PickerDialog(const QString& title, const QString& iconName, const QString& confirmCaption = okCaption);

    QVBoxLayout& body() { return *m_body; }
    QPushButton& okButton() { return *m_ok; }
    QPushButton& cancelButton() { return *m_cancel; }
    // A further button, at the far end of the row.
    QPushButton* addButton(const QString& caption, const QKeySequence& key, std::function<void()> action);
    void refuse(const QString& reason);  // "" takes it away

    std::function<bool()> mayConfirm;  // false keeps the dialog open
    void confirm();
    bool run(QWidget* firstFocus);  // modal; true when confirmed

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QString m_icon;
    QVBoxLayout* m_body;
    QHBoxLayout* m_buttons;
    QLabel* m_refusal;
    QPushButton* m_ok;
    QPushButton* m_cancel;
};

Qt::LayoutDirection readingDirection();
bool isEnter(const QKeyEvent& event);     // either Enter key, without Ctrl
QLabel* fieldLabel(const QString& text);  // small and grey; the layout that takes it owns it
void colourText(QWidget* label, const QColor& colour);
