// Options that vouchers depend on. Letter case matters in some of their values ("On" is not "on"), since stored
// companies rely on it.
#pragma once

enum class PostingOption {
    Network,           // several users work at once, so saves queue up and vouchers are locked
    DateCheck,         // vouchers are dated between the latest voucher's date and today
    SupervisorRights,  // a supervisor may change final vouchers
    MergeLines,
    AutomaticNumbers,
    NumbersByClass,  // each class of users numbers its own vouchers
    CopyStatements,  // changes go to the remote copy of the books, too
    UncheckedSales,  // voucher lines of sales needn't name the invoice in their description
};

bool isOn(PostingOption option);
int numberOption(const char* name);  // value of a numeric option; 0 if its text is no number
