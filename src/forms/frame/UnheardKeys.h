// Keys that are typed where nothing can be typed, up to the key that ends the entry. They may be a scan or a value for
// another cell, and a user who types from paper doesn't see that they are lost.
#pragma once

#include <QString>

class QKeyEvent;
class QWidget;
class TZyStringGrid;

class UnheardKeys {
public:
    explicit UnheardKeys(TZyStringGrid& grid) : m_grid(grid) {}

    // Keys of the entry that `key` ends. "" while typing goes on, or if a cell or field takes the keys.
    QString endedBy(const QKeyEvent& key, QWidget* focus);
    void noteLackOfRoom(const QKeyEvent& key);  // the key would begin a new row, which has no room
    bool tell(const QString& keys);             // tells why the keys weren't taken; false: they mean nothing
    bool isEmpty() const { return m_keys.isEmpty(); }

private:
    TZyStringGrid& m_grid;
    QString m_keys;
    bool m_lacksRoom = false;  // for the row that the last refused keys would begin
};

bool takesText(QWidget* focus, TZyStringGrid& grid);
