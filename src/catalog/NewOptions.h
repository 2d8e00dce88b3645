// Options that a colleague has changed since this program read them. What a start menu or a script has set here stays,
// and rights per user count as the books had them when they were opened.
#pragma once

enum class Taken {
    All,    // for a window that is about to be built
    Values  // for one on show: what it was built from, the switches, stays as it was
};
void takeNewOptions(Taken taken);

// A document that was begun keeps the decimals that it was begun with, whatever is opened meanwhile.
struct Decimals {
    int number = 0, invoices = 0, vouchers = 0;
};
Decimals decimalsOfOptions();
void useDecimals(const Decimals& decimals);
