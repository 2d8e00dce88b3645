#include "forms/voucher/VoucherKind.h"

CommandFamily voucherLineCommands();
CommandFamily voucherMovingCommands();
CommandFamily voucherSavingCommands();

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        voucherLineCommands(),
        voucherMovingCommands(),
        voucherSavingCommands(),
    };
}
// clang-format on

const CommandTable& voucherCommands() {
    static const CommandTable table("Voucher window", In::Voucher, families());
    return table;
}
