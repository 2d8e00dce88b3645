// Shortcuts are Latin letters: Ctrl+S. While the keyboard writes Persian, Qt takes them from a Latin layout of the
// desktop. Where there is none, each is what the key in its place writes on a Latin keyboard.
#pragma once

void findShortcutsWithoutLatinLayout();  // from now on, in all windows
