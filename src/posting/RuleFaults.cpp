/*
 * Checks posting rules against the voucher lines made from them, and words each finding for the
 * user. A line leads back to its rule through RowName, which is compared with the rule's
 * ObjectDocId. Accounts are looked up in the table Subject, while names in the amount columns are
 * compared with the form's grid columns and header fields. The last function makes the lines
 * itself through LineWriter; the other checks get them from their caller.
 */
#include "posting/RuleFaults.h"

#include "catalog/OwnQueries.h"
#include "catalog/tokens/FormNames.h"
#include "catalog/tokens/ValueNames.h"
#include "posting/LineWriter.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>

namespace {

constexpr Phrase debit{u"%1 بدهکار به مبلغ %2", u"debit %1 with %2", u"%1 مدين بمبلغ %2"},
    credit{u"%1 بستانکار به مبلغ %2", u"credit %1 with %2", u"%1 دائن بمبلغ %2"},
    unknownAccount{u"حساب %1 وجود ندارد.", u"Account %1 doesn't exist.", u"الحساب %1 غير موجود."},
    groupAccount{u"حساب %1 زیرمجموعه دارد.", u"Account %1 has accounts below it.", u"للحساب %1 حسابات فرعية."},
    noAccount{u"حساب مشخص نیست.", u"An account is missing.", u"الحساب غير محدد."},
    unknownField{u"این فرم فیلد %1 ندارد.", u"The form has no field %1.", u"لا يوجد الحقل %1 في النموذج."},
    ruleCaption{u"قاعده صدور سند: %1", u"Posting rule: %1", u"قاعدة الترحيل: %1"},
    notSaved{u"ذخیره نشد.", u"Nothing was saved.", u"لم يحفظ شيء."};

// Keeps a Latin name at its place inside a Persian sentence.
QString isolated(const QString& text) {
    return u'\u2068' + text + u'\u2069';
}

int idOf(const TDualList& rule) {
    return rule.ByName(u"ObjectDocId").toInt();
}

// Follows isDebitRule(), so a rule without either amount gives Bedehkar, whose empty text
// ruleInWords() shows as dots.
QStringView amountOf(const TDualList& rule) {
    return isDebitRule(rule) ? QStringView(u"Bedehkar") : QStringView(u"Bestankar");
}

QString withRule(const QString& what, const TDualList& rule) {
    const QString words =
        ruleInWords(isDebitRule(rule), rule.ByName(u"SubjectCode"), rule.ByName(amountOf(rule)).trimmed());
    return what + u'\r' + ruleCaption.text().arg(words);
}

QString faultText(const QString& what, const TDualList& rule) {
    return withRule(notSaved.text() + u' ' + what, rule);
}

// Returns a pointer into `rules`, or null if no rule has the line's RowName as its id. Callers
// compare these pointers to see whether they have met a rule already, so the vector must not
// change meanwhile.
const TDualList* ruleOf(const std::vector<TDualList>& rules, const PostedLine& line) {
    const auto rule = std::ranges::find(rules, line.record.ByName(u"RowName"),
                                        [](const TDualList& each) { return each.ByName(u"ObjectDocId"); });
    return rule == rules.end() ? nullptr : &*rule;
}

// A grid column is known by FieldName and DisplayName, a header field by DisplayName. Without a
// grid the header fields are still added.
FormNames namesOf(const TFormInfo& form) {
    FormNames names(isPlaceholder);
    for (int index = 0; form.Grid && index < form.Grid->columnCount(); ++index)
        names.addColumn(form.Grid->column(index).FieldName, form.Grid->column(index).DisplayName);
    for (int index = 0; index < form.MasterColumn.columnCount(); ++index)
        names.addHeaderField(form.MasterColumn.column(index).DisplayName);
    return names;
}

QStringList unknownAmounts(const TDualList& rule, const FormNames& names) {
    QStringList unknown;
    for (const QStringView column : {u"Bedehkar", u"Bestankar"})
        unknown += unknownNamesInRule(rule.ByName(column), names);
    return unknown;
}

// Fault of a posting rule that reads an amount from a field which the form lacks. Such a rule may be left over from
// another form, and is no fault if other rules balance without it.
std::optional<RuleFault> missedLine(const TFormInfo& form, const std::vector<const TDualList*>& rules,
                                    const PostedLines& lines) {
    const bool isBalanced = ruleTotals(lines).balanced();
    if (isBalanced && std::ranges::any_of(lines, &PostedLine::hasAmounts)) return {};
    const FormNames names = namesOf(form);
    const auto reads = [&](const TDualList* rule) { return unknownAmounts(*rule, names).isEmpty(); };
    const auto misled = std::ranges::find_if_not(rules, reads);
    // Equal totals get this far if no line has an amount. Then one rule with readable amounts is
    // enough to report nothing: of two rules, both must be misled for a fault. If the totals
    // differ, a single misled rule is a fault.
    if (misled == rules.end() || (isBalanced && std::ranges::any_of(rules, reads))) return {};
    return RuleFault{faultText(unknownField.text().arg(unknownAmounts(**misled, names).first()), **misled)};
}

}  // namespace

QString inLines(const RulesToMend& rules) {
    return QStringList(rules.values()).join(u'\r');
}

QString ruleInWords(bool isDebit, const QString& account, const QString& amount) {
    const auto orDots = [](const QString& text) { return isolated(text.isEmpty() ? QStringLiteral("…") : text); };
    // Passing both texts to one arg() fills the places in a single pass, so a "%2" inside an
    // account isn't replaced by the amount.
    return (isDebit ? debit : credit).text().arg(orDots(account), orDots(amount));
}

bool isDebitRule(const TDualList& rule) {
    // A rule with both amounts filled is a debit, and so is one with neither. A credit needs an
    // empty Bedehkar and a filled Bestankar.
    return !rule.ByName(u"Bedehkar").trimmed().isEmpty() || rule.ByName(u"Bestankar").trimmed().isEmpty();
}

std::optional<RuleFault> findRuleFault(const TFormInfo& form, const std::vector<TDualList>& rules,
                                       const PostedLines& lines) {
    QSet<QString> known;
    std::vector<const TDualList*> used;
    for (const PostedLine& line : lines) {
        const TDualList* rule = ruleOf(rules, line);
        if (!rule) continue;
        // Collected before the checks below, so that missedLine() also gets rules whose lines were
        // refused or have no amounts.
        if (std::ranges::find(used, rule) == used.end()) used.push_back(rule);
        const QString account = line.record.ByName(u"SubjectCode").trimmed();
        if (line.state == LineState::Refused || !line.hasAmounts() || known.contains(account)) continue;
        // A name that the line has but the rule doesn't give was found while the line was made, so
        // the account needs no further statement.
        const bool wasLookedUp =
            rule->ByName(u"SubjectName").isEmpty() && !line.record.ByName(u"SubjectName").isEmpty();
        const bool exists =
            wasLookedUp ||
            (!account.isEmpty() &&
             companyQuery().ExecSQL(sql("Select SubjectCode From Subject Where SubjectCode=%s", account)) > 0);
        if (!exists)
            return RuleFault{
                faultText(account.isEmpty() ? noAccount.text() : unknownAccount.text().arg(account), *rule),
                line.gridRow, rule->ByName(u"SubjectCode")};
        known << account;
    }
    // Comes after the account checks, so a missing account is reported ahead of an amount that
    // can't be read.
    return missedLine(form, used, lines);
}

RulesToMend rulesWithoutEffect(const TFormInfo& form, const std::vector<TDualList>& rules, const PostedLines& lines) {
    const FormNames names = namesOf(form);
    RulesToMend found;
    for (const TDualList& rule : rules) {
        const QStringList unknown = unknownAmounts(rule, names);
        // A rule counts as used if it made a line, even one without amounts.
        const bool isUsed = std::ranges::any_of(lines, [&](const PostedLine& line) {
            return line.record.ByName(u"RowName") == rule.ByName(u"ObjectDocId");
        });
        if (isUsed && !unknown.isEmpty()) found[idOf(rule)] = withRule(unknownField.text().arg(unknown.first()), rule);
    }
    return found;
}

RulesToMend rulesOnGroups(const std::vector<TDualList>& rules, const PostedLines& lines) {
    static const QRegularExpression code(QStringLiteral("^\\d+$"));
    std::vector<const TDualList*> fixed;
    QStringList codes;
    for (const PostedLine& line : lines) {
        const TDualList* rule = line.hasAmounts() ? ruleOf(rules, line) : nullptr;
        if (!rule || std::ranges::find(fixed, rule) != fixed.end()) continue;
        // Takes a rule whose account is written as digits, such as "1101". An account read from a
        // field, such as "Master.F44", doesn't match and is left out.
        if (const QString account = rule->ByName(u"SubjectCode").trimmed(); code.match(account).hasMatch()) {
            fixed.push_back(rule);
            codes << sql("%s", account);
        }
    }
    // Without codes the statement would end in "In ()", which is a syntax error in SQL.
    if (codes.isEmpty()) return {};
    // A code that is the ParentCode of some account has accounts below it. One statement answers
    // this for all collected codes.
    const QStringList groups = companyQuery().ExecSQL(
        sql("Select Distinct ParentCode From Subject Where ParentCode In (%c)", codes.join(u',')), "ParentCode");
    RulesToMend found;
    for (const TDualList* rule : fixed)
        if (const QString account = rule->ByName(u"SubjectCode").trimmed(); groups.contains(account))
            found[idOf(*rule)] = withRule(groupAccount.text().arg(account), *rule);
    return found;
}

std::optional<RuleFault> findRuleFault(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile) {
    // An empty result can also mean that nothing was tested, as for a second database or a form
    // without a grid.
    if (request.vouchers.secondDatabase || !form.Grid) return {};
    const PostingScope scope(form, request);
    const OldLines none;
    return LineWriter(form, request, profile, none).fault();
}
