// Small commands that read other tables, for instance today's prices or the base currency. One of them makes an account
// for a new customer.
#include "actions/Command.h"
#include "actions/engines/codes/CodeChanges.h"
#include "actions/engines/loading/AppendRecords.h"
#include "actions/engines/messages/Refusals.h"
#include "catalog/DocumentKinds.h"
#include "forms/document/commands/appending/Source.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Serves small commands that look something up in another table and put it into the open document:
// a quantity, a price, a name, a currency, the rows of a request or a card's last purchase. Most
// build a condition from the script's parameters, read the record and write to the header or grid,
// leaving the target alone if nothing is found. The commands that come in variants share a
// function and get the differing part of the condition through a small rule. Adding a customer is
// the exception, as it creates a stored account before it fills the header.
constexpr Phrase noSuchName{u"مورد فوق وجود ندارد", u"There is no item of this name.", u"لا يوجد صنف بهذا الاسم."},
    noBaseCurrency{u"ارز پایه ، تعیین نشده است ، با پشتیبانی تماس بگیرید",
                   u"No base currency is set. Please call support.", u"لم تحدد العملة الأساسية. اتصل بالدعم."},
    badPeriod{u"تاریخ آغاز یا پایان دوره درست نیست.", u"The period's first or last day is not a valid date.",
              u"تاريخ بداية الفترة أو نهايتها غير صحيح."},
    codeTaken{u"حسابی با کد %1 وجود دارد.", u"There is an account %1 already.", u"يوجد حساب بالرمز %1."};

// Needs two names and two dates in the parameters: the field with the item and the one that takes
// the sum, then the first and last day. Both dates have to be valid, since the length of the
// period comes from them.
void sumPeriodBefore(Call& call) {
    const Items names = itemsOf(call.p1, u"-"), dates = itemsOf(call.p2, u"-");
    const QDate first = ShamsiTextToDate(call.value(dates[0])), last = ShamsiTextToDate(call.value(dates[1]));
    if (!first.isValid() || !last.isValid()) return refuse(call, {badPeriod});
    // Both end days count, hence the 1. For day 11 to day 20 this gives 10, and moving both ends
    // back by 10 gives day 1 to day 10, which ends just before the period.
    const qint64 days = first.daysTo(last) + 1;
    const QString period = sql("MaterialCode=%s And FactorDate>=%s And FactorDate<=%s", call.value(names[0]),
                               dateText(shamsiDay(first.addDays(-days))), dateText(shamsiDay(last.addDays(-days))));
    // Only the active year is summed, so days of the earlier period that fall into the year before
    // add nothing. Without matching rows the sum is null, and amountOrZero makes it 0.
    TZyQuery sum = companyRecords(
        sql("Select Sum(FCount) From FactorFull Where %c", inActiveYear(narrowed(call, call.p3, period))));
    call.setValue(names[1], amountOrZero(sum.text(0)).text());
    call.window.refreshEditors();
}

// The stem builds both names: a stem X reads the table XRow by the column XNum. The result is set
// before the check for a blank number, so the script gets the field's value even if no rows are
// appended.
void appendRequest(Call& call) {
    const QString stem = call.p2.trimmed(), number = call.result = call.value(call.p1);
    if (number.trimmed().isEmpty()) return;
    TZyQuery rows = recordsOf(stem + "Row", inActiveYear(narrowed(call, call.p3, sql("%cNum=%n", stem, number))));
    appendRecords(call.grid(), rows);
}

void takeStoredName(Call& call) {
    const QString typed = currentCell(call, call.p1.trimmed());
    if (typed.isEmpty()) return;
    const TZyQuery item = recordsOf("Material", sql("MaterialName=%u", typed));
    // The result is the stored spelling, which then replaces the typed text. If no item matches,
    // the user is told and the cell keeps what was typed.
    call.result = item.text(u"MaterialName");
    if (item.atEnd()) return ShowInfoBox(noSuchName);
    call.grid().SetByField(call.p1.trimmed(), call.grid().currentRow(), call.result);
}

// `stillOpen` is SQL text that is placed after an "And", so every rule has to set it; the empty
// default would leave the condition incomplete.
struct CardRule {
    const char* stillOpen = "";
    bool notesToday = false;
};

// Sorting by falling FactorNum makes the first record the latest purchase. Its number is put into
// the header first, because LoadMaster is told to load by the FactorNum field.
void loadInvoiceOfCard(DocumentCall& call, const CardRule& rule) {
    call.result = call.header(u"F33");
    if (call.result.isEmpty()) return;
    const TZyQuery found =
        recordsOf("Factor", inActiveYear(sql("F33=%u And AType=%n And %c", call.result, purchaseKind, rule.stillOpen)),
                  "FactorNum Desc");
    if (found.atEnd()) return;
    call.setHeader(u"FactorNum", found.text(u"FactorNum"));
    call.run("LoadMaster", "FactorNum", sql("(SType=1) And (AType=%n)", purchaseKind), "True");
    // Today's date is entered after the loading and only if the script is still alive then, so a
    // stopped load doesn't leave a date behind.
    if (rule.notesToday && documentFlags().ScriptAlive) call.setHeader(u"F35", placeholderNamed(u"Date"));
}

// Like `stillOpen`, this is SQL and has to be set, since "And Active=1" follows it.
struct CurrencyRule {
    const char* isBase = "";
};

void takeBaseCurrency(Call& call, const CurrencyRule& rule) {
    const TZyQuery currency = recordsOf("ExchangeBasic", sql("%c And Active=1", rule.isBase));
    if (currency.atEnd()) return ShowInfoBox(noBaseCurrency);
    call.setValue(call.p1, currency.text(u"ExchangeName").trimmed());
}

// Does nothing if the document already has an account, so running the command again doesn't create
// a second one.
void addCustomer(DocumentCall& call) {
    if (!call.header(u"SubjectCode").isEmpty() || !mayWrite(call)) return;
    const CodedTable accounts(QStringLiteral("Subject"), QStringLiteral("Subject"));
    const QString parent = call.p1.trimmed();
    TZyQuery children = recordsOf("Subject", sql("ParentCode=%s", parent), "SubjectCode");
    children.last();
    // Takes the code after the last child's, as the children are sorted by SubjectCode: after 1201
    // and 1202 comes 1203.
    const QString code = QString::number(CleanTextToInt64(children.text(u"SubjectCode")) + 1);
    TDualList record;
    for (const char* field : {"SubjectName", "Mobile"})
        record.AddItem(QLatin1String(field), call.header(QString::fromLatin1(field)));
    // The new account lies one level below its parent. If it can't be created, the command is
    // refused and the header stays without an account; the code is entered only after success.
    if (!createCode({accounts, code, parent, accounts.levelOf(parent) + 1, record}))
        return refuse(call, {codeTaken.text().arg(code)});
    call.setHeader(u"SubjectCode", code);
}

}  // namespace

// The two ArzPaye entries differ by form and condition: one looks for BaseCurrency=1, the other
// for ExchangeCode=1. Both also require an active currency, which takeBaseCurrency adds.
extern const Commands documentSmallLookUpCommands = {
    {"FiBerooz", In::FullDocuments, "", "Every row takes its item's present sale price",
     [](Call& call) { takeItemPrices(call, "M3", u"MaterialCode", u"Fi"); }},
    {"SearchTolid", In::Documents, "item-target; first day-last day; condition",
     "The item's quantity in the period of equal length just before", sumPeriodBefore},
    {"SearchDarkhast", In::Documents, "number; stem of the table's and the number's name; condition",
     "Appends the rows of this year's document with that number", appendRequest},
    {"SearchInPlace", In::Document, "column of the name", "A typed name must be an item's, and is spelt like it",
     takeStoredName},
    {"SearchLastCard", In::Document, "", "Loads the last purchase of the card in F33 that F29 doesn't close",
     with(loadInvoiceOfCard, {.stillOpen = "IsNull(F29,'')=''"})},
    {"SearchLastCardPelak", In::Document, "",
     "Loads the last purchase of the number plate in F33 that F15 doesn't close; F35 takes today's date",
     with(loadInvoiceOfCard, {.stillOpen = "IsNull(F15,'') In ('','0')", .notesToday = true})},
    {"ArzPaye", In::Document, "target", "The name of the currency that is marked as the base",
     with(takeBaseCurrency, {"BaseCurrency=1"})},
    {"ArzPaye", In::Document2, "target", "The name of the currency whose rate is 1",
     with(takeBaseCurrency, {"ExchangeCode=1"})},
    {"AddMoshtari", In::Document, "parent account",
     "A document without an account gets a new one, with the header's name and mobile", addCustomer},
};
