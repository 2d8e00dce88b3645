// What the user's hands did last, in whatever window. Whoever types from paper doesn't look at the screen, and goes on
// typing when a message comes; whoever gave a command waits for what it does.
#pragma once

void watchPresses();   // from now on; once is enough
bool isAmidTyping();   // without watching nobody knows, and it counts as typing
bool isCommandHeld();  // the key of a command repeats itself, as Ctrl+P does under a heavy hand
void tookAsCommand();  // the last key, though it is one that types: it has answered a question
