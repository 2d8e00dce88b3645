// The monkey's next move in the window on top. It mostly does what the place asks for, so that documents get complete
// and saved; its wildness says how often it doesn't. All of it runs in the program's thread.
#pragma once

#include "Dice.h"

#include <QPointer>
#include <QStringList>

class QAbstractButton;

struct Move {
    QString text = {};                      // typed first
    QStringList keys = {};                  // "Ctrl+S"
    QPointer<QAbstractButton> button = {};  // clicked
};

Move nextMove(Dice& dice, int wildness);  // in percent
Move savingMove();
Move leavingMove(Dice& dice);
bool isInDesigner();

// They return at once: the program gets the keys when it goes on.
void postText(const QString& text);
void postKey(const QString& name, bool down);
