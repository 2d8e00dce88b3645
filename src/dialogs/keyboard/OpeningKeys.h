// Keys that are typed while a window opens. Under X11 a key belongs to the window that has the keyboard when the key is
// pressed. While a modal window opens, that is still its blocked opener, and the key would be lost: a user who types
// "Ctrl+F 103002" in one go would find "02" in the invoice. So keys wait here, and go to the new window once it has the
// keyboard. A message box gets no such keys, since they were typed before anybody could read it.
#pragma once

class QWidget;

void keepKeysForOpeningWindows();  // from now on; once is enough

// Keeps keys between the first windows, which follow each other, so that for a moment the program has no window. A user
// who types name, password and date in one go would else miss a part of it. Called before the answered window closes.
void keepKeysForNextWindow(const QWidget& answered);

// Time at which the newest key was pressed, as events tell it; 0 without X11.
unsigned long newestKeyTime();
