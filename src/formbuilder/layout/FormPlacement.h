// Remembers size and place of every window by its definition, and by user on installations that ask for it.
#pragma once

#include "catalog/FormInfo.h"

#include <QWidget>

enum class Placement { Restore, Save };
void SyncFormPlacement(QWidget& window, const TFormInfo& form, Placement what, QSize mainWindow);
