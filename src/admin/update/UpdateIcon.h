// The update client's icon in the desktop's notification area, with the ways to update as its menu.
#pragma once

class QWidget;

// Shows the icon for a supervisor, if updates are set up. The icon goes with the main window.
void showUpdateIcon(QWidget& mainWindow);
