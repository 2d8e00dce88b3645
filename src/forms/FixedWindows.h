// Definitions that stand for a window of the program's own: their row gives only a name and rights.
#pragma once

class FormRegistry;

void registerFixedWindows(FormRegistry& registry);
