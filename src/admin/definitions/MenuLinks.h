// Links between menus: an entry whose caption is "[code]" shows the entry of that code with its submenu, even from
// another definition. Codes differ between installations, so a package's codes are translated.
#pragma once

#include "admin/definitions/Design.h"

int linkedCode(const TDualList& entry);  // code in the caption of a link; 0: the entry is no link

// Gives a package's menu entries the codes that they have in this installation, so that links from other menus still
// lead to them. New entries get codes below 0 until they are stored.
void useLocalMenuCodes(std::vector<Design>& designs);
// Puts the final codes of new menu entries into the links between definitions that have just been stored.
void settleMenuLinks(const std::vector<Design>& designs);
