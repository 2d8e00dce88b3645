// What every window of a stored definition answers to, whatever kind it is.
#pragma once

#include <QString>
#include <QWidget>

struct Opening;

class FormWindow : public QWidget {
public:
    using QWidget::QWidget;

    virtual void openedFrom(const Opening& /*opening*/) {}  // before showForm()
    // Opens the definition; modal kinds return when they close. The answer is the window's result text.
    virtual QString showForm(int objectId, const QString& option1, const QString& option2) = 0;
};

// Frees a window at the end of the scope that opened it, since each opening makes a window of its own. A window that
// isn't modal, and still shows then, frees itself when it closes.
struct FreeWhenClosed {
    void operator()(QWidget* window) const {
        if (window->isVisible())
            window->setAttribute(Qt::WA_DeleteOnClose);
        else
            delete window;
    }
};
template <class Window>
using OpenedWindow = std::unique_ptr<Window, FreeWhenClosed>;
