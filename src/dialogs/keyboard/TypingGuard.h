// Whoever types on when a message has come in his way gives no answer: he hasn't seen it. Neither the letters of a word
// or a scanned code are one, nor the Enter behind them, nor those with which he then passes cells: the message stays,
// and the beep tells that nothing was taken. A letter answers once it has stayed alone, or a command follows, which
// then goes to the next window. Whoever was not typing waits for what his command does: his Enter answers as soon as he
// can have read the question. Where the answers stand in a table, a blank that no typing precedes changes one at once.
#pragma once

#include <QList>

class QWidget;

void guardFromTyping(const QList<QWidget*>& whatTakesKeys);  // the buttons of a message, or a window's table
