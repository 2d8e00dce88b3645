// Commands that show an account's balance, most of them before and after the document.
#include "actions/Command.h"
#include "actions/StatementsBehind.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/PaperBalances.h"
#include "forms/document/saving/DocumentStore.h"
#include "posting/OldLines.h"
#include "posting/settling/OpenPapers.h"
#include "posting/vouchers/ClosingLines.h"
#include "reports/layout/ReportValues.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

QString sideWord(Amount balance) {
    return balance.isZero() ? QStringLiteral(" --- ")
                            : messageText(balance > Amount() ? messages::debit : messages::credit);
}

const QString zeroText = QStringLiteral("0");

QString withoutSign(Amount balance) {
    return FormatRoundNumber(WithDecimals, std::abs(balance.toDouble()));
}

struct Lines {
    QString condition;
    QString table = QStringLiteral("Documents");
    const char* currencySuffix = "";
};

Amount balanceOf(const Lines& lines) {
    TZyQuery sums = companyRecords(sql("Select Sum(Bedehkar%c) As B1,Sum(Bestankar%c) As B2 From %c Where (%c) And %c",
                                       lines.currencySuffix, lines.currencySuffix, lines.table, lines.condition,
                                       countsInBalances(lines.table)));
    return amountOrZero(sums.text(0)) - amountOrZero(sums.text(1));
}

QString ofAccount(const QString& code) {
    return sql("SubjectCode=%s", code);
}

QString withDetail(const QString& condition, const QString& detail) {
    return detail.isEmpty() ? condition : sql("%c And SubjectFreeCode=%s", condition, detail);
}

// Account, detail and table that the command's first parameter names.
struct Account {
    // Codes of the account and its detail account. For a balance in one currency, `detail` is the currency's name, or
    // "0" for the home currency.
    QString code, detail;
    QString table;
};

Amount ownBalance(const Account& account) {
    return balanceOf({withDetail(ofAccount(account.code), account.detail), account.table});
}

Amount detailInAllAccounts(const Account& account) {
    if (account.detail.isEmpty()) return ownBalance(account);
    return balanceOf({sql("SubjectFreeCode=%s", account.detail), account.table});
}

Amount allLinkedAccounts(const Account& account) {
    if (companyQuery().ExecSQL("Select Top 1 Parent From DontLink") == 0) return ownBalance(account);
    return balanceOf({withDetail("Not (SubjectCode In (Select Parent From DontLink))", account.detail), account.table});
}

Amount balanceInCurrency(const Account& account) {
    if (account.detail.isEmpty()) return {};
    if (account.detail == u"0") return balanceOf({ofAccount(account.code)});
    return balanceOf({sql("%c And ExchangeName=%s", ofAccount(account.code), account.detail), account.table, "Ex"});
}

Amount balanceBeforeLine(const QString& code, const TZyQuery& line) {
    return balanceOf(
        {sql("%c And (IsNull(SanadDate,'')<%s Or (SanadDate=%s And "
             "(SanadNum<%n Or (SanadNum=%n And SanadOrder<%n))))",
             ofAccount(code), line.text(0), line.text(0), line.text(1), line.text(1), line.text(2))});
}

// Balance of the account before the document's first voucher line. If the document has no line on this account, it is
// the present balance.
Amount balanceBeforeOwnLines(const DocumentCall& call, const QString& code) {
    TZyQuery own = companyQuery();
    // IsNull makes the server search by the account: the voucher lines of all documents of this kind would be too many.
    own.ExecSQL(sql(
        "Select Top 1 SanadDate,SanadNum,SanadOrder From Documents d Where %c And SanadYear=%n And "
        "MadrakNo=%s And IsNull(AType,0)=%n And Not %c Order By SanadDate,SanadNum,SanadOrder",
        ofAccount(code), session().ActiveYear, call.header(u"FactorNum"), call.form.AType, linesOfOthers(call.form)));
    return own.atEnd() ? balanceOf({ofAccount(code)}) : balanceBeforeLine(code, own);
}

struct BalanceRule {
    Amount (*balance)(const Account&) = ownBalance;
    bool namesTable = false;  // the first parameter may name another table than Documents
    // The document's amount is subtracted, not added. A "*" behind the amount, which else turns its sign, does nothing.
    bool afterSubtracts = false;
    bool readsShownSide = true;  // a balance on show counts as negative beside the word "credit"; false: as positive
    bool fillsOnlyEmpty = false;
    // Balance before the document's first voucher line on the account. Without such a line, or if the command names a
    // detail account, too: all that is posted, this document included.
    bool asOfOwnLines = false;
    // With asOfOwnLines: while no account is typed, the document's amount is shown as the balance after the document.
    bool amountWithoutCode = false;
};

Account accountOf(const Call& call, const BalanceRule& rule) {
    const Items names = itemsOf(call.p1, u"-");
    return {call.value(names[0]).trimmed(), names.size() > 1 ? call.value(names[1]).trimmed() : QString(),
            rule.namesTable && names.size() == 3 ? names[2] : QStringLiteral("Documents")};
}

// Amount with which the document stands in the books: the header field as last saved, not as typed since. A value that
// isn't a stored header field is read as it is now.
Amount savedAmount(const DocumentCall& call, const QString& name) {
    const bool ofHeader = sameName(name.section(u'.', 0, 0), u"Master");
    const TZyColumn* field = ofHeader ? call.form.MasterColumn.ColumnByField(name.section(u'.', 1)) : nullptr;
    const qint64 id = CleanTextToInt64(call.header(u"FactorId"));
    const bool isJustRead = call.state.readBy != 0 && call.state.readBy == runningScriptNumber();
    if (!field || field->FieldKind != fkData || id == 0 || (isJustRead && !call.view.hasUnsavedWork()))
        return amountOf(call, name);
    TZyQuery saved = call.query();
    saved.ExecSQL(sql("Select %c From %c Where FactorId=%n", field->FieldName, call.form.BaseTable, id));
    return amountOrZero(saved.text(0));
}

enum class AsOf { Now, LastSave };

Amount documentAmount(const DocumentCall& call, const BalanceRule& rule, AsOf time) {
    const QString name = call.p3.section(u'*', 0, 0).trimmed();
    const Amount amount = time == AsOf::Now ? amountOf(call, name) : savedAmount(call, name);
    return call.p3.contains(u'*') && !rule.afterSubtracts ? -amount : amount;
}

// Shows a balance as two values: `name` takes the amount without its sign, and `name` + "T" the word for debit or
// credit. With `onlyEmpty`, an amount other than 0 stays with the word beside it.
void showPair(const Call& call, const QString& name, Amount balance, bool onlyEmpty = false) {
    const auto isFree = [&](const QString& target) {
        const QString shown = call.value(target).trimmed();
        return !onlyEmpty || shown.isEmpty() || shown == u"0";
    };
    const bool isReplaced = isFree(name);
    if (isReplaced) call.setValue(name, withoutSign(balance));
    if (isReplaced || isFree(name + u'T')) call.setValue(name + u'T', sideWord(balance));
}

Amount shownBalance(const Call& call, const QString& name, const BalanceRule& rule) {
    const bool isCredit = rule.readsShownSide && sameWords(call.value(name + u'T'), messageText(messages::credit));
    return isCredit ? -amountOf(call, name) : amountOf(call, name);
}

Amount balanceBefore(const DocumentCall& call, const Account& account, const BalanceRule& rule) {
    if (rule.asOfOwnLines)
        return account.detail.isEmpty() ? balanceBeforeOwnLines(call, account.code) : ownBalance(account);
    // The books' balance includes a posted document, so its amount is taken off again.
    const bool isPosted =
        CleanTextToInt64(call.header(u"SanadNum")) != 0 && account.code == call.state.MasterSubjectCode.trimmed();
    return rule.balance(account) - (isPosted ? documentAmount(call, rule, AsOf::LastSave) : Amount());
}

bool isClosedToUser(const Call& call, const QString& account) {
    const int kind = call.form.AType;
    return (kind == receiptKind || kind == saleKind || kind == saleReturnKind) && isBalanceClosed(account);
}

void showBalance(DocumentCall& call, const BalanceRule& rule) {
    if (lookUpsAreOff()) return;
    const Items names = itemsOf(call.p2, u"-");
    if (isClosedToUser(call, call.value(call.p1.section(u'-', 0, 0)).trimmed())) {
        for (const QString& name : names) {
            call.setValue(name, {});
            call.setValue(name + u'T', {});
        }
        return;
    }
    const Amount amount = documentAmount(call, rule, AsOf::Now), change = rule.afterSubtracts ? -amount : amount;
    if (call.p1.trimmed().isEmpty()) return showPair(call, names[1], shownBalance(call, names[0], rule) + change);

    const Account account = accountOf(call, rule);
    const Amount before = balanceBefore(call, account, rule);
    showPair(call, names[0], before, rule.fillsOnlyEmpty);
    if (!rule.asOfOwnLines || !account.code.isEmpty())
        return showPair(call, names[1], before + change, rule.fillsOnlyEmpty);
    showPair(call, names[1], before);
    if (rule.amountWithoutCode) call.setValue(names[1], withoutSign(before + change));
}

// Only balances that are empty or 0 are filled. All are emptied first if the header field vsubjectcode names another
// account than the document's.
void showBalanceOnce(DocumentCall& call) {
    const QString shownFor = call.header(u"vsubjectcode"), account = call.header(u"SubjectCode");
    if (!lookUpsAreOff() && !shownFor.isEmpty() && shownFor != account) {
        for (const QString& name : itemsOf(call.p2, u"-")) {
            call.setValue(name, {});
            call.setValue(name + u'T', {});
        }
    }
    showBalance(call, {.namesTable = true, .fillsOnlyEmpty = true});
    call.setHeader(u"vsubjectcode", account);
}

void showGroupBalance(DocumentCall& call, QString accountName, const QString& detail, Places places) {
    const QString code = call.value(accountName.remove(u'!'));
    if (code.isEmpty()) return;
    const Amount balance =
        balanceOf({detail.isEmpty() ? sql("SubjectCode Like %s", code + u'%') : withDetail(ofAccount(code), detail)});
    showFigure(call, call.p2, places, balance, sideWord(balance));
}

void showDetailBalance(DocumentCall& call) {
    const Items names = itemsOf(call.p1, u"-");
    showGroupBalance(call, names[0], call.value(names[1]).trimmed(), Places::ValueNames);
}

constexpr auto plainForm = "account[-detail]; before-after; amount[*]",
               tableForm = "account[-detail[-table]]; before-after; amount[*]";

}  // namespace

extern const Commands documentBalanceCommands = {
    {"RemainPOld", In::Document, plainForm,
     "Shows the account's balance before and after the document; \"*\" turns the amount's sign", with(showBalance, {})},
    {"RemainP", In::Document, plainForm,
     "Shows the account's balance before and after the document's own voucher lines; \"*\" turns the amount's "
     "sign",
     with(showBalance, {.asOfOwnLines = true})},
    {"RemainP", In::Document2 | In::QuickSale, plainForm,
     "Shows the account's balance before and after the document's own voucher lines",
     with(showBalance, {.asOfOwnLines = true, .amountWithoutCode = true})},
    {"RemainPlus", In::Document, tableForm, "Balance before and after a document that lowers it",
     with(showBalance, {.namesTable = true, .afterSubtracts = true, .readsShownSide = false})},
    {"RemainPlus", In::Document2, tableForm, "Balance before and after a document that lowers it",
     with(showBalance, {.namesTable = true, .afterSubtracts = true})},
    {"RemainPSmart", In::Document, tableForm,
     "Balance before and after; figures on show stay until the account is changed", showBalanceOnce},
    {"RemainPTotal", In::Document, tableForm, "Balance before and after, of the detail account in all accounts",
     with(showBalance, {.balance = detailInAllAccounts, .namesTable = true})},
    {"RemainPDont", In::Document, tableForm,
     "Balance before and after, in all accounts but those of the table DontLink",
     with(showBalance, {.balance = allLinkedAccounts, .namesTable = true})},
    {"RemainTA", In::Documents, "account-currency; before-after; amount[*]",
     "Balance before and after in one currency; \"0\" is the home currency",
     with(showBalance, {.balance = balanceInCurrency})},
    {"Remain", In::Documents, "account; header fields: signed, side, unsigned, plain",
     "Shows the balance of the account and all below it",
     [](DocumentCall& call) { showGroupBalance(call, call.p1, {}, Places::HeaderFields); }},
    {"RemainTafsil", In::Documents, "account-detail; values: signed, side, unsigned, plain",
     "Shows the balance of a detail account in the account; without one, of the account and all below it",
     showDetailBalance},
};

void showPaperBalances(DocumentCall& call) {
    const QString account = call.header(u"SubjectCode").trimmed();
    const bool isNamed = !lookUpsAreOff() && !account.isEmpty() && account != optionText(u"CashCustomer");
    const bool isShown = isNamed && !isClosedToUser(call, account);
    QString before, after;
    Amount open = amountOrZero(call.header(invoiceMoney::onAccount));
    if (isNamed) {
        const auto text = [](Amount balance) {
            return balance.isZero() ? QString() : moneyText(withoutSign(balance)) + u' ' + sideWord(balance);
        };
        const Amount today = balanceOf({ofAccount(account)});
        const QString own =
            sql("%c And RasidNum=%n And RasidNum<>0", ofAccount(account), CleanTextToInt64(call.header(u"RasidNum")));
        TZyQuery first = companyRecords(
            sql("Select Top 1 SanadDate,SanadNum,SanadOrder From Documents Where %c And IsNull(NotUse,'')<>'1' "
                "Order By SanadDate,SanadNum,SanadOrder",
                own));
        if (first.atEnd()) {
            // While the document waits for its voucher, today's balance is the one before the document.
            const bool waits = DocumentStore(call, DocumentFields("FactorId,FactorNum"), {}).find().awaitsVoucher;
            (waits ? before : after) = text(today);
        } else {
            const Amount balance = balanceBeforeLine(account, first), change = balanceOf({own});
            before = text(balance);
            if (balance + change == today) after = today.isZero() ? zeroText : text(today);
            if (const auto rest = OpenPapers(DmHesab().connection(), session().ActiveYear, {account})
                                      .find(account, call.form.AType, call.header(u"FactorNum")))
                open = isSale(call.form) ? *rest : std::min(open, *rest);
        }
    }
    call.setValue("Variable.PaperBefore", isShown ? before : QString());
    call.setValue("Variable.PaperAfter", isShown ? after : QString());
    // The printed amount keeps its sign: below 0, more was paid than the document's amount.
    call.setValue("Variable.PaperOpen",
                  open.isZero() ? QString() : moneyText(FormatRoundNumber(WithDecimals, open.toDouble())));
}
