// Windows that aren't modal outlive the command that opened them, but not the books that they were opened on.
#pragma once

// Closes these windows, each of which asks about its unsaved work. False: the user keeps a window open, so company and
// year must stay.
bool closeFloatingWindows();
