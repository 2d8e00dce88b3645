// The update client's icon in the desktop's notification area, with the ways to update as its menu.
#pragma once

class QWidget;

// Shows the icon to supervisors if updates are set up, else hides it.
void showUpdateIcon(QWidget& mainWindow);
