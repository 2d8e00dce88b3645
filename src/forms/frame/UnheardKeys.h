// What is typed where nothing can be typed, up to the key that ends it: a scan all the same, or a value that was meant
// for another cell. Nobody who types from paper sees that it went nowhere.
#pragma once

#include <QString>

class QKeyEvent;
class QWidget;
class TZyStringGrid;

class UnheardKeys {
public:
    explicit UnheardKeys(TZyStringGrid& grid) : m_grid(grid) {}

    QString endedBy(const QKeyEvent& key,
                    QWidget* focus);    // "" while typing goes on, and where a cell or field takes it
    void refuse(const QKeyEvent& key);  // it would begin a new row, and there is no room for one
    bool tell(const QString& keys);     // why they weren't taken; false: nothing could be meant by them
    bool isEmpty() const { return m_keys.isEmpty(); }

private:
    TZyStringGrid& m_grid;
    QString m_keys;
    bool m_lacksRoom = false;  // for what was refused last
};

bool takesText(QWidget* focus, TZyStringGrid& grid);
