// One long piece of work on a thread of its own, behind a wait box with a moving bar and the time that has passed.
// The box only paints: no key, timer or other window is served meanwhile, so the work has the database to itself.
#pragma once

#include <functional>

void waitForWork(const std::function<void()>& work);  // what it throws is thrown here, once the box is gone
