// Captions, keys, fonts and order of the entries of one definition's two menus. Entries are neither added nor deleted.
#pragma once

void editHotKeys(int objectId);
