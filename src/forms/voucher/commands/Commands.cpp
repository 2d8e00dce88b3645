/*
 * Joins the lists of line, moving and saving commands, each defined elsewhere and only declared
 * here, into one table for the voucher window, which callers get by reference.
 */
#include "forms/voucher/VoucherKind.h"

extern const Commands voucherLineCommands;
extern const Commands voucherMovingCommands;
extern const Commands voucherSavingCommands;

// clang-format off
static std::vector<CommandFamily> families() {
    return {
        {"Lines of a voucher", voucherLineCommands},
        {"Moving between vouchers", voucherMovingCommands},
        {"Saving vouchers", voucherSavingCommands},
    };
}
// clang-format on

const CommandTable& voucherCommands() {
    // Built at the first call and kept for the rest of the run, so the reference stays valid.
    static const CommandTable table("Voucher window", In::Voucher, families());
    return table;
}
