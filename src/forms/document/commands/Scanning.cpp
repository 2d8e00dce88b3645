// The window takes scans by itself (goods/Scan.h). The command only names the columns for them, so it does nothing when
// it runs.
#include "actions/Command.h"

extern const Commands documentScanningCommands = {
    {"TakeScan", In::Documents, "item field; quantity field",
     "As the first step of a cell's exit script it names the columns that take what is scanned into the window, "
     "wherever the cursor stands. Without one these are the column that finds goods by their code, and FCount",
     [](Call&) {}},
};
