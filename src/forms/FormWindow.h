// What every window of a stored definition answers to, whatever kind it is.
#pragma once

#include <QString>
#include <QWidget>

class FormWindow : public QWidget {
public:
    using QWidget::QWidget;

    // Opens the definition; modal kinds return when they close. The answer is the window's result text.
    virtual QString showForm(int objectId, const QString& option1, const QString& option2) = 0;
    // One step of a script or menu: the window's own actions first, then the function library.
    virtual QString actionForm(const QString& action, const QString& p1, const QString& p2, const QString& p3) = 0;

    bool CanViewOnly = false;
};
