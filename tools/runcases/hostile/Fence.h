// Commands that are run blindly must not reach the machine around them. Files go into the case's own data folder and
// pages into its PrintCapture; this shuts the other doors, for the rest of the process.
#pragma once

// No home folder, no other program, no viewer of the desktop, no web, no serial port. Once for each data folder.
void fenceIn();
