// Under X11 a key belongs to the window that has the keyboard when it is pressed. While a modal window opens that is
// still its opener, which is blocked, and the key would be lost: whoever types "Ctrl+F 103002" in one go would find
// "02" in the invoice. So they wait here, and go to the new window once it has the keyboard. A message box gets none:
// they were typed before anybody could read it.
#pragma once

class QWidget;

void keepKeysForOpeningWindows();  // from now on; once is enough

// The first windows follow each other, and for a moment the program has none. To be called before the answered one
// closes: whoever types name, password and date in one go would else find a part of it missing.
void keepKeysForNextWindow(const QWidget& answered);

// When the last key was pressed that has come so far, as events tell it; 0 without X11.
unsigned long newestKeyTime();
