// Notes that come by themselves and never take the keyboard. Who can't see them hears them.
#pragma once

#include <QString>

class QWidget;

void letReadOut(QWidget& note);  // once, when it is made
void readOut(QWidget& note, const QString& text);
