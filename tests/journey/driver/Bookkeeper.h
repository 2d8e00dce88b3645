// A person at the keyboard of the whole program, with its real windows. The first thing that isn't as the journey says
// ends it, with the line, the window on top and its words, and the picture build/pictures/stuck.png. Keys go only to
// windows that the journey has named; an unknown command or an error notice that it doesn't read ends it too.
#pragma once

#include <QStringList>

#include <chrono>
#include <functional>
#include <memory>
#include <source_location>

struct Workplace {
    QString folder = {};  // of the databases; empty: fresh starter data
    int user = 101;       // the owner
    int language = 1;
    std::chrono::seconds patience{60};  // longest time for one step
};

class Bookkeeper {
public:
    using Line = std::source_location;
    static void works(const Workplace& place, const std::function<void(Bookkeeper&)>& journey);

    // Doing
    Bookkeeper& chooses(const QString& entry, Line = Line::current());  // in the main window's menu, by F9 and arrows
    Bookkeeper& takes(const QString& entry, Line = Line::current());    // from the menu that is open
    Bookkeeper& opens(const QString& entry, Line = Line::current());   // chooses(), and expects the window of that name
    Bookkeeper& presses(const QString& keys, Line = Line::current());  // "Ctrl+S Esc"
    Bookkeeper& types(const QString& text, Line = Line::current());
    // Each with Enter; "@FCount" and "@Master.C3" go on with Enter until the cursor is there.
    Bookkeeper& enters(const QStringList& texts, Line = Line::current());
    Bookkeeper& clicks(const QString& place, int row = 0, Line = Line::current());   // as support/Spot.h names it
    Bookkeeper& opensMenuOn(const QString& place, int row, Line = Line::current());  // by the right button
    // by arrows, to the row with the text
    Bookkeeper& goesTo(const QString& field, const QString& text, Line = Line::current());

    // Looking. Texts are found as parts; separators of thousands don't count.
    Bookkeeper& isIn(const QString& title, Line = Line::current());
    Bookkeeper& isInMainWindow(Line = Line::current());
    Bookkeeper& isAt(const QString& field, Line = Line::current());     // a column, or "Master.X"
    Bookkeeper& reads(const QString& words, Line = Line::current());    // in the window on top, a message mostly
    Bookkeeper& notices(const QString& words, Line = Line::current());  // the card in the corner
    Bookkeeper& sees(const QString& valueName, const QString& value, Line = Line::current());
    Bookkeeper& seesRows(const QString& fields, const QStringList& rows, Line = Line::current());  // "a | b"
    Bookkeeper& picture(const QString& name);

    // For what the screen doesn't tell.
    QStringList menuEntries();
    QStringList books(const QString& statement);
    void looks(const std::function<void()>& look, Line = Line::current());  // in the program's thread; may throw

private:
    struct Desk;
    explicit Bookkeeper(Desk& desk) : m_desk(desk) {}
    void goesOnTo(const QString& field, Line line);
    Bookkeeper& press(Qt::MouseButton button, const QString& place, int row, Line line);
    void strike(int key, Qt::KeyboardModifiers modifiers, const QString& text, Line line);

    Desk& m_desk;
};
