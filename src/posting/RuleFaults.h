// What no posting may pass over in silence: an amount on an account that doesn't exist, and a rule that reads a field
// which the form lacks, where its line is missed.
#pragma once

#include "posting/PostedLine.h"
#include "posting/PostingRequest.h"

struct RuleFault {
    QString text;
    int gridRow = 0;     // 0: the rule is for the whole document
    QString field = {};  // its account
};

QString ruleInWords(bool isDebit, const QString& account, const QString& amount);
bool isDebitRule(const TDualList& rule);

// Of lines as the rules gave them.
std::optional<RuleFault> findRuleFault(const TFormInfo& form, const std::vector<TDualList>& rules,
                                       const PostedLines& lines);

// For rules that read a field which the form lacks while the others balance: they may be left over from another form,
// so the document is booked without them, and RuleNotes.h tells of them. "": none.
QString rulesWithoutEffect(const TFormInfo& form, const std::vector<TDualList>& rules, const PostedLines& lines);

// Names rules that book on a group of accounts, since such amounts are missing in the balances of the accounts below
// it. "": no rule does.
QString rulesOnGroups(const std::vector<TDualList>& rules, const PostedLines& lines);

// The faults before a document is stored: the rules are worked out for what the window shows, and nothing is written.
std::optional<RuleFault> findRuleFault(TFormInfo& form, const PostingRequest& request,
                                       const PostingProfile& profile = firstPosting);
