// Waiting for a device without a frozen program: windows are painted, calls and messages arrive, and Esc gives up.
// Other keys and clicks reach no window meanwhile, since the window that waits is in the midst of a command.
#pragma once

#include "dialogs/keyboard/InputHold.h"

#include <functional>

// False when the user gave up; a long wait tells him how. Inside another hold that takes a second Esc: the first is
// that hold's, which stops its work after this step.
[[nodiscard]] bool waitUntil(const std::function<bool()>& condition, InputHold::Keys keys = InputHold::Keys::Dropped);

// From the event loop, and never in the midst of a transaction of the books: long work paints its progress there, and
// what a device reports must neither become part of that work nor hold it up with a window.
void whenNotWriting(QObject* context, std::function<void()> event);
