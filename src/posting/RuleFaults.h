// Faults in posting rules that refuse a posting: an amount on an account that doesn't exist, and a field that the form
// lacks, if the voucher doesn't balance without the rule's line.
#pragma once

#include "posting/PostedLine.h"
#include "posting/PostingRequest.h"

struct RuleFault {
    QString text;
    int gridRow = 0;     // 0: the posting rule is for the whole document
    QString field = {};  // name of the form's field that gives the account
};

QString ruleInWords(bool isDebit, const QString& account, const QString& amount);
bool isDebitRule(const TDualList& rule);

// First fault in the posting rules that have given `lines`.
std::optional<RuleFault> findRuleFault(const TFormInfo& form, const std::vector<TDualList>& rules,
                                       const PostedLines& lines);

// Text about posting rules that read a field which the form lacks, while the other rules balance. Such rules may be
// left over from another form, so the document is booked without them, and RuleNotes.h tells a supervisor. "": there
// are none.
QString rulesWithoutEffect(const TFormInfo& form, const std::vector<TDualList>& rules, const PostedLines& lines);

// Text about posting rules that book on a group of accounts, since such amounts are missing in the balances of the
// accounts below the group. "": there are none.
QString rulesOnGroups(const std::vector<TDualList>& rules, const PostedLines& lines);

// First fault in the form's posting rules, found before the document is stored: the rules are worked out for what the
// window shows, and nothing is written.
std::optional<RuleFault> findRuleFault(TFormInfo& form, const PostingRequest& request,
                                       const PostingProfile& profile = firstPosting);
