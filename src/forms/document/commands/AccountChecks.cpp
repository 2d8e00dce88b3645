// Commands that check a document's account: its credit limit, bounced cheques and the black list. A credit limit of 0
// means that there is none. Another command asks for a supervisor's password.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/ScriptError.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "catalog/BookLanguage.h"
#include "catalog/Options.h"
#include "catalog/users/PasswordHash.h"
#include "forms/document/commands/LookUps.h"
#include "session/MessageNumbers.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int currencyCount = 8;
constexpr Phrase beyondLimit{u"مانده حساب مشتری از حد اعتباری بیشتر می باشد",
                             u"The customer's balance exceeds the credit limit", u"رصيد العميل يتجاوز حد الائتمان"},
    beyondLimitWithCheques{u"مانده حساب مشتری بعلاوه چکهای معوق ، از حد اعتباری  بیشتر می باشد",
                           u"The customer's balance and open cheques exceed the credit limit",
                           u"رصيد العميل مع الشيكات المؤجلة يتجاوز حد الائتمان"},
    nothingSaved{u"%1 بیش از حد است. چیزی ذخیره نشد.", u"It is %1 too much, and nothing was saved.",
                 u"تجاوزه بمقدار %1، ولم يحفظ شيء."},
    withBounced{u"%1 چک برگشتی او هم حساب شده است.", u"His bounced cheques count, too: %1.",
                u"تحسب معه شيكاته المرتجعة: %1."},
    withOpen{u"%1 چک وصول‌نشده او هم حساب شده است.", u"His open cheques count, too: %1.",
             u"تحسب معه شيكاته غير المحصلة: %1."},
    ratesMissing{u"نرخ روز ارزها تعیین نشده است",
                 u"Today's exchange rates are not set. Enter them in the window of currency rates",
                 u"لم تحدد أسعار الصرف اليوم. أدخلها في نافذة أسعار العملات"},
    blackListed{u"امکان ثبت برگه برای حساب وارد شده وجود ندارد، شخص مورد نظر در لیست سیاه می باشد.",
                u"No document can be written for this account: it is on the black list.",
                u"لا يمكن تسجيل مستند لهذا الحساب، فهو في القائمة السوداء."},
    neitherYesNorNo{u"«%1» مقدار بله یا خیر نیست", u"\"%1\" is neither true nor false", u"«%1» ليست قيمة منطقية"},
    rials{u" ریال ", u" Rials ", u" ريال "};

void refuseCredit(Call& call, const QString& text) {
    warn(call, text);
    call.result.clear();
    call.stop();
}

// Balance on show, below 0 if the account is in credit. The header has only its size, beside a word for debit or
// credit.
Amount debitBalance(const DocumentCall& call, const QString& shown) {
    const QString side = persianLetters(call.header(u"MondehPosT"));
    const bool isCredit = side == u"بستانکار" || side == persianLetters(messageText(messages::credit));
    const Amount balance = amountOf(call, shown);
    return isCredit ? -magnitude(balance) : balance;
}

struct CreditRule {
    bool refuses = false;  // stops the script once the balance reaches the limit; false: warns once it passes the limit
};

void checkCredit(DocumentCall& call, const CreditRule& rule) {
    call.result = call.value(call.p3);
    const Amount limit = amountOf(call, call.p1), balance = debitBalance(call, call.p2);
    if (limit.isZero() || balance < limit) return;
    if (rule.refuses) return refuseCredit(call, beyondLimit);
    if (balance > limit) warn(call, beyondLimit);
}

// Amount that the document on show left open when it was saved; 0: it is new, or was another customer's.
Amount owedAlready(const DocumentCall& call, const QString& openAmount) {
    if (call.state.FactorMode == FmNewMode) return {};
    TZyQuery stored = companyRecords(sql("Select SubjectCode,%i As Owed From Factor Where FactorId=%n", openAmount,
                                         CleanTextToInt64(call.header(u"FactorId"))));
    const bool isHis = sameName(stored.text(u"SubjectCode").trimmed(), call.header(u"SubjectCode"));
    return isHis ? amountOrZero(stored.text(u"Owed")) : Amount();
}

// Refuses a document beyond the credit limit only if it leaves more open than before: the customer may still pay at
// once, or have an old invoice corrected. Who pays by post-dated cheques reaches the limit where the option says so.
void checkNewCredit(DocumentCall& call) {
    const Amount open = amountOf(call, call.p1);
    if (open <= Amount() || open <= owedAlready(call, call.p1.section(u'.', -1))) return;
    const Amount limit = amountOrZero(codeTableValue("Subject", "S13", call.header(u"SubjectCode")));
    if (limit.isZero()) return;  // the walk-in customer has too many voucher lines to sum them for nothing
    const Items shown = itemsOf(call.p2, u"-");
    if (shown.size() > 1) call.run("RemainPOld", "Master.SubjectCode", call.p2, call.p1);
    const QString party = call.header(u"SubjectCode");
    const bool countsOpen = optionIs(u"ChequesInLimit", u"yes");
    const Amount cheques = countsOpen ? unpaidChequesOf(party) : bouncedChequesOf(party);
    const Amount beyond = debitBalance(call, shown.all().last()) + cheques - limit;
    if (beyond <= Amount()) return;
    if (shown.size() > 1) call.run("RemainPOld", "Master.SubjectCode", call.p2, {});  // what he owes without it
    QStringList text{beyondLimit.text() + u'.', nothingSaved.text().arg(FormatThousands(beyond.text()))};
    if (cheques > Amount()) text << (countsOpen ? withOpen : withBounced).text().arg(FormatThousands(cheques.text()));
    refuseCredit(call, text.join(u'\r'));
}

void checkCreditWithCheques(DocumentCall& call) {
    call.setValue("Variable.SubjectCode", call.value(call.p3).trimmed());
    call.setValue("Variable.MabChk", {});  // the list below may fail to open, and must not leave another account's sum
    ShowObject("ListAsnadDMoavaghSadrBed");  // this list puts the sum of open cheques into Variable.MabChk
    call.result = call.value(call.p3);
    const Amount limit = amountOf(call, call.p1),
                 total = debitBalance(call, call.p2) + amountOf(call, "Variable.MabChk");
    if (!limit.isZero() && total >= limit) refuseCredit(call, beyondLimitWithCheques);
}

// Checks the credit limit against the balances in all currencies. An account's first balance is in the first currency
// of the list of rates, and so on. Balances beyond the end of the list take the rate of its last currency.
void checkCreditInCurrencies(DocumentCall& call) {
    TZyQuery account = companyQuery(), rates = companyQuery();
    account.ExecSQL(sql("Select * From SubjectMondehAfg Where SubjectCode=%s", call.header(u"SubjectCode")));
    rates.ExecSQL("Select * From ExchangeBasic Order By Sorting,ExchangeID");
    if (rates.number(u"ExchangeCodeNow") == 0) ShowInfoBox(ratesMissing);
    Amount debt;
    for (int currency = 1; currency <= currencyCount; ++currency, rates.next()) {
        const Amount balance = amountOrZero(account.text(QStringLiteral("MondehArzMabEx%1").arg(currency)));
        const Amount rate = amountOrZero(rates.text(u"ExchangeCodeNow"));
        const bool divides = rates.text(u"Kind").trimmed() == u"/";
        if (divides && rate.isZero()) throw ScriptError(ratesMissing);
        debt -= divides ? balance / rate : balance * rate;
    }
    call.result = call.value(call.p3);
    const Amount limit = amountOrZero(account.text(u"S13"));
    if (!limit.isZero() && debt > limit) warn(call, beyondLimit);
}

void showBouncedCheques(Call& call) {
    const QString statement = sql("Select Sum(Bedehkar) As SB From Documents Where (%c) And SubjectCode=%s",
                                  call.form.ExpandSqlText(call.p1, false), ResolvePlaceholder("[AsnadB]"));
    const Amount sum = amountOrZero(companyQuery().ExecSQLScaler(statement, "SB")).truncated();
    if (sum > Amount()) warn(call, call.p2 + u' ' + FormatThousands(sum.text()) + withMoneyName(rials));
    call.setValue(call.p2, sum.text());
    call.result = call.value(call.p3);
}

void checkBlackList(DocumentCall& call) {
    call.result = call.value(call.p3);
    const QString flag = call.value(call.p1).trimmed();
    if (call.state.FactorMode != FmNewMode || flag.isEmpty() || sameName(flag, u"False")) return;
    const std::optional<double> number = textToNumber(flag);
    if (!number && !sameName(flag, u"True")) throw ScriptError(neitherYesNorNo.text().arg(flag));
    if (number == 0) return;
    warn(call, blackListed);
    call.setValue(call.p2, {});
    call.stop();
}

bool isSupervisorPassword(const QString& typed) {
    QStringList stored = mainQuery().ExecSQL("Select U2 From Users Where U15=1", "U2");
    return std::ranges::any_of(stored, [&](QString& password) { return acceptPassword(typed, password); });
}

void askSupervisor(Call&) {
    const QString typed = askValue({.title = messageText(messages::supervisorTitle),
                                    .label = messageText(messages::supervisorCode),
                                    .secret = true});
    if (!typed.isEmpty() && isSupervisorPassword(typed)) return;
    ShowInfoBox(messageText(messages::notValid));
    documentFlags().skipSteps = 1;
}

constexpr auto creditForm = "limit; balance; value that is the result";

}  // namespace

extern const Commands documentAccountCheckCommands = {
    {"ControlEtebar", In::Document, creditForm, "Refuses when a debit balance reaches the credit limit",
     with(checkCredit, {.refuses = true})},
    {"ControlEtebar", In::Document2 | In::QuickSale, creditForm, "Warns when a debit balance passes the credit limit",
     with(checkCredit, {})},
    {"ControlNewCredit", In::Document, "open amount; [before-]balance after it",
     "Refuses a document that leaves more open than it did, and takes its account beyond the credit limit. With \"before-\" "
     "both balances are read first, as by RemainPOld. The option ChequesInLimit counts open cheques, too",
     checkNewCredit},
    {"ControlEtebarChk", In::Document, "limit; balance; account",
     "Refuses when balance and open cheques together reach the credit limit", checkCreditWithCheques},
    {"ControlEtebarAfg", In::Document, "(unused); (unused); value that is the result",
     "Warns when the debts in all currencies, at today's rates, pass the credit limit", checkCreditInCurrencies},
    {"ControlChekBargashti", In::Document, "condition; target; value that is the result",
     "Sums the bounced cheques under the condition, and tells of them", showBouncedCheques},
    {"ControlBlackList", In::FullDocuments, "flag; value to clear; value that is the result",
     "Refuses a new document for an account on the black list", checkBlackList},
    {"ChkCodeFactor", In::Document, "", "Passes over the next step unless a supervisor types his password",
     askSupervisor},
};
