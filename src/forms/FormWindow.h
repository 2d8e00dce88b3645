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

// A window lives for one opening. This frees it at the end of the scope that opened it; one that is still on show
// then, because it isn't modal, frees itself when it closes.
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
