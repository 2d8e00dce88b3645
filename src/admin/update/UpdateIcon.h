// The update client's icon in the desktop's notification area, with the ways to update as its menu.
#pragma once

class QWidget;

// Only for a supervisor, and where updates are set up. It goes with the main window.
void showUpdateIcon(QWidget& mainWindow);
