// The frame of this folder's dialogs, opened up so that a function can put one together for a single showing.
// Ctrl+Enter and Ctrl+S confirm from anywhere, Enter from wherever the body doesn't use it, Esc cancels.
#pragma once

#include "dialogs/DialogFrame.h"

enum ModalResult { ResultOk = 1, ResultCancel = 2 };

class PickerDialog : public DialogFrame {
public:
    static constexpr Phrase okCaption{u"تائید", u"OK", u"موافق"}, cancelCaption{u"انصراف", u"Cancel", u"إلغاء"};

    PickerDialog(const QString& title, const QString& iconName, const QString& confirmCaption = okCaption);

    using DialogFrame::addButton;
    using DialogFrame::body;
    using DialogFrame::refuse;
    QPushButton& okButton() { return *m_ok; }
    QPushButton& cancelButton() { return *m_cancel; }

    std::function<bool()> mayConfirm;  // false keeps the dialog open
    void confirm();
    bool run(QWidget* firstFocus);  // modal; true when confirmed

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    QPushButton* m_ok;
    QPushButton* m_cancel;
};

bool isEnter(const QKeyEvent& event);     // either Enter key, without Ctrl
QFont sessionFont(double points = 10);    // with the digits of the session's language
QLabel* fieldLabel(const QString& text);  // small and grey; the layout that takes it owns it
void colourText(QWidget* label, const QColor& colour);
