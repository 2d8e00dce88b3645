// Waiting for a device without a frozen program: windows are painted, calls and messages arrive, and Esc gives up.
// Other keys and clicks reach no window meanwhile, since the window that waits is in the midst of a command.
#pragma once

#include "dialogs/keyboard/InputHold.h"

#include <functional>

// Waits until the condition holds. False: the user gave up with Esc, as a long wait tells him. Inside another
// InputHold the first Esc ends the outer work after this step, and only a second Esc ends the wait.
[[nodiscard]] bool waitUntil(const std::function<bool()>& condition, InputHold::Keys keys = InputHold::Keys::Dropped);

// From the event loop, and never in the midst of a transaction of the books: long work paints its progress there, and
// what a device reports must neither become part of that work nor hold it up with a window.
void whenNotWriting(QObject* context, std::function<void()> event);
