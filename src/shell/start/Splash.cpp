/*
 * Shows a small bordered box with the application's icon and name, painted by hand. The
 * constructor lets events run until the desktop has exposed the window and then paints it at once,
 * and event() hides it when another window blocks it.
 */
#include "shell/start/Splash.h"

#include "toolkit/look/Fonts.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QPainter>
#include <QScreen>
#include <QThread>
#include <QWindow>

namespace {

constexpr QSize splashSize(380, 200);
constexpr int signSize = 72, signTop = 36, patienceMs = 100;

}  // namespace

// No message loop runs yet, so the desktop's call to paint is awaited here.
Splash::Splash() : QWidget(nullptr, Qt::SplashScreen) {
    setFixedSize(splashSize);
    move(screen()->availableGeometry().center() - rect().center());
    show();
    // Ends as soon as the window is exposed, or after 100 ms without that. Keys and clicks stay in
    // the queue meanwhile.
    for (const QDeadlineTimer patience(patienceMs); !patience.hasExpired(); QThread::msleep(1)) {
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        if (windowHandle()->isExposed()) break;
    }
    repaint();
}

bool Splash::event(QEvent* event) {
    if (event->type() == QEvent::WindowBlocked) hide();
    return QWidget::event(event);
}

void Splash::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    drawBox(&painter, rect(), theme().surface, theme().edge, 1, 0);
    QApplication::windowIcon().paint(&painter, (width() - signSize) / 2, signTop, signSize, signSize);
    painter.setPen(theme().text);
    painter.setFont(latinFont(17, true));
    // The name is centred in what is left below the sign, from 36 + 72 = 108 down to 200 - 18 =
    // 182.
    painter.drawText(rect().adjusted(0, signTop + signSize, 0, -signTop / 2), Qt::AlignCenter,
                     QApplication::applicationName());
}
