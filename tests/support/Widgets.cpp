// Keyboard focus and pictures for widget tests.
#include "support/Widgets.h"

#include <QApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QPixmap>
#include <QWidget>

void activate(QWidget* widget) {
    QWidget* window = widget->window();
    window->show();
    window->activateWindow();
    QElapsedTimer timer;
    timer.start();
    while (!window->isActiveWindow() && timer.elapsed() < 5000) QApplication::processEvents(QEventLoop::AllEvents, 20);
    widget->setFocus();
    QApplication::processEvents();
}

QImage savePicture(QWidget* widget, const QString& name) {
    const QDir folder(QStringLiteral(SUITE_SOURCE_DIR "/build/pictures"));
    folder.mkpath(QStringLiteral("."));
    QApplication::processEvents();
    const QImage picture = widget->grab().toImage();
    picture.save(folder.filePath(name + QStringLiteral(".png")));
    return picture;
}
