// How the program's memory is kept. A long list is a million small texts that come and go together.
#pragma once

void tuneHeapForLongLists();  // once, at the start
void giveBackFreedMemory();   // behind a list that was much longer than others: the system gets what nobody uses
