// What is typed where nothing can be typed, up to the key that ends it: a scan all the same, or a value that was meant for
// another cell. Nobody who types from paper sees that it went nowhere.
#pragma once

#include <QString>

class QKeyEvent;
class QWidget;
class TZyStringGrid;

class UnheardKeys {
public:
    explicit UnheardKeys(TZyStringGrid& grid) : m_grid(grid) {}

    QString endedBy(const QKeyEvent& key, QWidget* focus);  // "" while typing goes on, and where a cell or field takes it
    bool tell(const QString& keys) const;  // that the cell with the cursor takes no text; false: it isn't in one
    bool isEmpty() const { return m_keys.isEmpty(); }

private:
    TZyStringGrid& m_grid;
    QString m_keys;
};

bool isTypedText(const QKeyEvent& key);
bool endsEntry(const QKeyEvent& key);  // Enter or Tab
bool takesText(QWidget* focus, TZyStringGrid& grid);
