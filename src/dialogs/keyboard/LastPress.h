// What the user's hands did last, in whatever window. Whoever types from paper doesn't look at the screen, and goes on
// typing when a message comes; whoever gave a command waits for what it does. That is done once, however long the key
// is held: on a far desktop its release may come late, and a paper would be printed twenty times.
#pragma once

class QKeyEvent;

void watchPresses();                    // from now on; once is enough
bool isAmidTyping();                    // without watching nobody knows, and it counts as typing
void tookAsCommand();                   // the last key, though it is one that types: it has answered a question
bool isHeldDown(const QKeyEvent& key);  // still: the desktop repeats it
