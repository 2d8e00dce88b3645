// The program's sign and name, on show while the databases are prepared: at the first start that takes a moment.
// It stands before any language is chosen, and gives way to a message.
#pragma once

#include <QWidget>

class Splash : public QWidget {
public:
    Splash();  // shown and painted when it returns

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
};
