// Finds faults in a form's posting rules. For some of them a posting is refused, such as for an account that doesn't
// exist. With other faults documents are posted all the same.
#pragma once

#include "posting/PostedLine.h"
#include "posting/PostingRequest.h"

#include <QMap>

struct RuleFault {
    QString text;
    int gridRow = 0;     // row whose account is at fault; 0: the fault isn't in a row
    QString field = {};  // the faulty account as the rule writes it, such as "Master.F44"; "": none
};

QString ruleInWords(bool isDebit, const QString& account, const QString& amount);
bool isDebitRule(const TDualList& rule);

// First fault of the rules that stops a posting. `lines`: the voucher lines that they have made.
std::optional<RuleFault> findRuleFault(const TFormInfo& form, const std::vector<TDualList>& rules,
                                       const PostedLines& lines);

// Posting rules by their id (ObjectDocId), each with what a supervisor should mend.
using RulesToMend = QMap<int, QString>;
QString inLines(const RulesToMend& rules);

// The posting rules that read an amount from a field which the form lacks. Such rules may be left over from another
// form, so documents are posted without them if the other rules balance.
RulesToMend rulesWithoutEffect(const TFormInfo& form, const std::vector<TDualList>& rules, const PostedLines& lines);

// The posting rules that name an account which has accounts below it. What is booked on such a group appears in none of
// the accounts below.
RulesToMend rulesOnGroups(const std::vector<TDualList>& rules, const PostedLines& lines);

// First fault in the posting rules for which the document in the window couldn't be posted. Called before the document
// is stored: voucher lines are made for the test, but not written.
std::optional<RuleFault> findRuleFault(TFormInfo& form, const PostingRequest& request,
                                       const PostingProfile& profile = firstPosting);
