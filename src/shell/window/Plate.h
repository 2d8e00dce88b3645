// What the cards of the main window stand on.
#pragma once

#include <QWidget>

class Plate : public QWidget {
public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent* event) override;
};
