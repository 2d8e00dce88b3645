// Menus made of menu entries; every part of a window that shows an entry shares its one action.
#pragma once

#include "catalog/menus/MenuActions.h"

#include <QMenu>

void fillMenu(QMenu* menu, const std::vector<MenuEntry>& entries, MenuActions& actions);
