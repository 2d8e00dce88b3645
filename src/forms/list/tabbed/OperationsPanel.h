// The panel that floats over the cheques and offers what may happen to them. Its buttons are the entries
// of the rows' menu that carry the code of an operation.
#pragma once

#include "catalog/menus/Menus.h"

#include <QFrame>
#include <QPointer>

class QKeyEvent;
class QPushButton;

class OperationsPanel : public QFrame {
public:
    explicit OperationsPanel(QWidget* parent);
    void fill(const std::vector<MenuEntry>& entries, const std::function<void(int menuCode)>& run);
    // Offers the operations that any of the states allows. A single unknown state leaves the buttons as they are.
    void offer(const QList<int>& chequeStates, QWidget& over);
    void leave();
    bool takeKey(const QKeyEvent& event);  // Esc, Up and Down

private:
    void addButtons(const std::vector<MenuEntry>& entries, const std::function<void(int)>& run);
    void focusFrom(qsizetype index, int step);

    QList<std::pair<int, QPushButton*>> m_buttons;  // with the code of their operation
    QPointer<QWidget> m_over;
};
