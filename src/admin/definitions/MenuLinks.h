// Links between menus: an entry whose caption is "[code]" shows the entry of that code with its submenu, even from
// another definition. Codes differ between installations, so a package's codes are translated.
#pragma once

#include "admin/definitions/Design.h"

int linkedCode(const TDualList& entry);  // 0: the entry is no link

// Called before an import: menu entries that the stored definition has, too, take their stored codes, so that links
// from other menus hold. New entries get codes below 0. Codes of parents and links are changed with them.
void useLocalMenuCodes(std::vector<Design>& designs);
// Called after the import: links between the imported definitions get the codes that new menu entries have received.
void settleMenuLinks(const std::vector<Design>& designs);
