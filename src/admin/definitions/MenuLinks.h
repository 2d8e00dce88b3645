// A menu entry whose caption is "[code]" shows another entry with all below it, also one of another definition. Codes
// differ between installations, so those that a package brings are translated.
#pragma once

#include "admin/definitions/Design.h"

int linkedCode(const TDualList& entry);  // 0: it is no link

// Before the import: an entry that the stored definition has too takes its code, so links from other menus hold. New
// ones get codes below 0. Parents and links follow.
void useLocalMenuCodes(std::vector<Design>& designs);
// Once those were stored: the links from one of them to a new entry of another get that entry's code.
void settleMenuLinks(const std::vector<Design>& designs);
