// What the rest of the program sees of the voucher window: its class, services().vouchers and its commands.
#pragma once

#include "actions/CommandTable.h"

class FormRegistry;

void registerVoucherWindow(FormRegistry& registry);
const CommandTable& voucherCommands();
