// Under X11 a key belongs to the window that has the keyboard when it is pressed. While a modal window opens that is
// still its opener, which is blocked, and the key would be lost: whoever types "Ctrl+F 103002" in one go would find
// "02" in the invoice. So they wait here, and go to the new window once it has the keyboard. A message box gets none:
// they were typed before anybody could read it.
#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>
#include <QPointer>
#include <QTimer>
#include <QWidget>

#include <deque>
#include <memory>

struct xcb_key_press_event_t;

class OpeningKeys : public QObject, QAbstractNativeEventFilter {
public:
    OpeningKeys();
    ~OpeningKeys() override;

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;
    bool takesBack(const xcb_key_press_event_t& key);
    void sendOn();
    void letGo();

    QPointer<QWidget> m_opening;  // on show, and never had the keyboard yet
    std::deque<std::shared_ptr<const xcb_key_press_event_t>> m_keys;
    int m_underWay = 0;  // sent through the server, which puts them behind what was typed in the meantime
    QTimer m_patience;
};
