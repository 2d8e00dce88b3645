// Options that vouchers depend on. Each is compared in its own way ("On" is not "on"): stored companies rely on it.
#pragma once

enum class PostingOption {
    Network,           // several users at once: queue and voucher locks
    DateCheck,         // vouchers only between the last date and today
    SupervisorRights,  // a supervisor may change final vouchers
    MergeLines,
    AutomaticNumbers,
    NumbersByClass,  // each class of users numbers its own vouchers
    CopyStatements,  // to the remote copy of the books
    UncheckedSales,  // sale lines needn't name their document
};

bool isOn(PostingOption option);
int numberOption(const char* name);  // 0 for a text that is no number
