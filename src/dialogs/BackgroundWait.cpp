#include "dialogs/BackgroundWait.h"

#include "dialogs/WaitWindow.h"
#include "toolkit/look/Theme.h"

#include <QPainter>
#include <QTime>

#include <cmath>
#include <future>

namespace {

class ElapsedWindow : public WaitWindow {
public:
    ElapsedWindow() { m_since.start(); }
    void showTime() { openNotice(QTime(0, 0).addMSecs(int(m_since.elapsed())).toString(u"hh:mm:ss"), {}); }

private:
    void paintEvent(QPaintEvent* event) override {
        WaitWindow::paintEvent(event);
        const QRectF track(16, height() - 19, width() - 32, 4);
        const double length = track.width() / 4, swing = (1 - std::cos(double(m_since.elapsed()) / 400)) / 2;
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(theme().alt);
        painter.drawRoundedRect(track, 2, 2);
        painter.setBrush(theme().accent);
        painter.drawRoundedRect(QRectF(track.left() + swing * (track.width() - length), track.top(), length, 4), 2, 2);
    }

    QElapsedTimer m_since;
};

}  // namespace

void waitForWork(const std::function<void()>& work) {
    ElapsedWindow window;
    window.showTime();
    std::future<void> done = std::async(std::launch::async, work);
    while (done.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready) window.showTime();
    done.get();
}
