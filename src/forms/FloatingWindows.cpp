#include "forms/FloatingWindows.h"

#include "forms/FormWindow.h"

#include <QApplication>
#include <QPointer>

bool closeFloatingWindows() {
    QList<QPointer<QWidget>> floating;  // while a window asks, another that was closed before may be freed
    for (QWidget* window : QApplication::topLevelWidgets())
        if (dynamic_cast<FormWindow*>(window) && window->isVisible() && window->testAttribute(Qt::WA_DeleteOnClose))
            floating << window;
    return std::ranges::all_of(floating, [](const QPointer<QWidget>& window) { return !window || window->close(); });
}
