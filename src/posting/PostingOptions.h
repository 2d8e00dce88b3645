// Options that vouchers depend on. Letter case matters in some of their values, since stored companies rely on it:
// UserAccess "yEs" switches on more than "yes".
#pragma once

enum class PostingOption {
    Network,           // several users work at once, so saves queue up and vouchers are locked
    DateCheck,         // users who aren't supervisors can't freely choose the dates of vouchers
    SupervisorRights,  // on: supervisors may change final vouchers; off: nobody may
    MergeLines,
    AutomaticNumbers,
    NumbersByClass,  // each class of users has vouchers of its own; one sequence numbers the vouchers of all classes
    CopyStatements,  // changes of vouchers, accounts and items also go to a remote copy of the books
    UncheckedSales,  // the text of a sale's voucher line needn't contain the invoice's number
};

bool isOn(PostingOption option);
int numberOption(const char* name);  // value of a numeric option; 0 if its text is no number
