// The monkey's next move in the window on top. It mostly does what the place asks for, so that documents get complete
// and saved; its wildness says how often it doesn't. All of it runs in the program's thread.
#pragma once

#include "Dice.h"

#include <QEvent>
#include <QPointer>
#include <QStringList>

class QAbstractButton;

struct Click {
    QPointer<QWidget> part;
    QPoint place;
    QEvent::Type kind;  // the press of a plain click, a double click, the context menu, or the window's own "X"
};

struct Move {
    QString text = {};                      // typed first
    QStringList keys = {};                  // "Ctrl+S"
    QPointer<QAbstractButton> button = {};  // clicked
    Click click = {};
};

Move nextMove(Dice& dice, int wildness);  // in percent
Move offeredMove(Dice& dice);             // one of the keys that the window's menu, buttons and hints name
Move savingMove();
Move leavingMove(Dice& dice);
Move agreeingMove(Dice& dice, const QString& file);  // yes to every question, the offered folder, that file
bool isInDesigner();
bool isOffered(const QString& key);

// They return at once: the program gets the keys when it goes on.
void postText(const QString& text);
void postKey(const QString& name, bool down);
void postClick(const Click& click);
