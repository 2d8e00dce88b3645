// Tells a key that repeats itself from one that is pressed again. Under X11 a key that stays down is released and
// pressed anew in the same moment, and behind other keys not always marked.
#pragma once

#include <QKeyEvent>

class HeldKey {
public:
    void release(const QKeyEvent& key) { m_released = {key.key(), key.timestamp()}; }
    bool isPressedBy(const QKeyEvent& key) const {
        return key.isAutoRepeat() || (key.timestamp() != 0 && m_released == std::pair(key.key(), key.timestamp()));
    }

private:
    std::pair<int, quint64> m_released;
};
