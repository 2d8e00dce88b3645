// Has screen readers speak the passing notes, which never take the keyboard.
#pragma once

#include <QString>

class QWidget;

void letReadOut(QWidget& note);  // once, when it is made
void readOut(QWidget& note, const QString& text);
