// Whoever types on when a message has come in his way gives no answer: he hasn't seen it. Neither the letters of a word
// or a scanned code are one, nor the Enter behind them, nor those with which he then passes cells: the message stays,
// and the beep tells that nothing was taken. A letter answers once it has stayed alone.
#pragma once

#include <QList>

class QPushButton;

void guardFromTyping(const QList<QPushButton*>& buttonsOfMessage);
