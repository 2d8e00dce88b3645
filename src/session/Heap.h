// How the program's memory is kept. A long list is a million small texts that come and go together.
#pragma once

void tuneHeapForLongLists();  // once, at the start
