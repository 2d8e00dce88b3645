// Links between menus: an entry whose caption is "[code]" shows the entry of that code with its submenu, even from
// another definition. Codes differ between installations, so a package's codes are translated.
#pragma once

#include "admin/definitions/Design.h"

int linkedCode(const TDualList& entry);  // 0: it is no link

// Before the import: an entry that the stored definition has too takes its code, so links from other menus hold. New
// ones get codes below 0. Parents and links follow.
void useLocalMenuCodes(std::vector<Design>& designs);
// Once those were stored: the links from one of them to a new entry of another get that entry's code.
void settleMenuLinks(const std::vector<Design>& designs);
