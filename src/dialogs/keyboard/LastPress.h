// The user's last key press, in any window. A user who types from paper doesn't look at the screen, and goes on typing
// when a message comes; a user who gave a command waits for its effect. A command runs once, however long its key is
// held: on a far desktop the release may come late, and a document would be printed twenty times.
#pragma once

class QKeyEvent;

void watchPresses();                    // from now on; once is enough
bool isAmidTyping();                    // true also if presses aren't watched
void tookAsCommand();                   // the last key has answered a question, and wasn't typing
bool isHeldDown(const QKeyEvent& key);  // the desktop repeats the key
