// A window that the whole program shares: made on first use, freed when the program ends.
#pragma once

#include <QCoreApplication>
#include <QPointer>

template <class Window>
Window& sharedWindow(QPointer<Window>& window) {
    if (window) return *window;
    window = new Window;
    window->setAttribute(Qt::WA_QuitOnClose, false);
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, window, &QObject::deleteLater);
    return *window;
}
