// Window for the captions, keys, fonts and order of a definition's menu entries. It neither adds nor deletes entries.
#pragma once

void editHotKeys(int objectId);
