// Commands for the currency of a document. The document keeps the currency's stored name, whatever name, code or sign
// the user types.
#include "actions/Command.h"
#include "catalog/CurrencyNames.h"
#include "catalog/PaperFields.h"
#include "dialogs/ChoiceWindow.h"
#include "forms/document/commands/LookUps.h"
#include "session/Prompts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypingRules.h"

namespace {

constexpr Phrase unknown{u"ارز «%1» در فهرست ارزها نیست", u"There is no currency \"%1\" in the list",
                         u"العملة «%1» ليست في القائمة"},
    whichCurrency{u"کدام ارز؟", u"Which currency?", u"أي عملة؟"}, currencyTitle{u"ارز", u"Currency", u"العملة"},
    noCurrency{u"این برگه ارزی ندارد. %1 به کدام ارز است؟", u"This document has no currency. In which one is %1?",
               u"ليس لهذا المستند عملة. بأي عملة %1؟"},
    rateMissing{u"«%1» نرخی ندارد. نرخ آن چند است؟", u"\"%1\" has no rate yet. What is it?",
                u"ليس لـ«%1» سعر صرف بعد. كم هو؟"},
    withoutCurrency{u"ارز %1 گفته نشد و این مبلغ کنار گذاشته شد", u"%1 is in no known currency: it was not taken",
                    u"لم تحدد عملة %1 فلم يؤخذ"};

// One of the currencies `names`. If there are several, the user chooses; "": he chose none.
QString chosenOf(const DocumentCall& call, const QStringList& names) {
    if (names.size() == 1) return names[0];
    ChoiceWindow window(whichCurrency, QStringLiteral("list-ul"), {{currencyTitle, 200}}, call.window.widget());
    QList<QStringList> rows;
    for (const QString& name : names) rows << QStringList{name};
    window.setRows(rows);
    return window.exec() == QDialog::Accepted ? names[window.current()] : QString();
}

void findCurrency(DocumentCall& call) {
    const QString typed = call.value(call.p1).trimmed(), own = call.value(call.p2).trimmed();
    // The document's own currency stays, even if the list has another name for it by now.
    if (typed.isEmpty() || typed == own) return;
    const QStringList names = currenciesNamed(typed);
    const QString chosen = names.isEmpty() ? QString() : chosenOf(call, names);
    call.setValue(call.p1, chosen.isEmpty() ? own : chosen);
    if (!chosen.isEmpty()) return;
    call.result = own;
    if (names.isEmpty()) warn(call, unknown.text().arg(typed));
    holdCursorAndStop(call);
}

bool isMissing(const QString& text) {
    return text.trimmed().isEmpty() || text.trimmed() == u"0";
}

// Asks for a header field that is empty or 0. The answer is treated as if the user had typed it there. False: the field
// still has no value.
bool askField(DocumentCall& call, const QString& name, const QString& question) {
    const TZyColumn* field = call.form.MasterColumn.ColumnByField(name);
    if (!field || !isMissing(field->Value())) return true;
    QString typed = askValue(field->Title, question).trimmed();
    if (const TypedNumber number = readTypedNumber(typed, numberPlace(*field));
        field->isNumber() && !number.text.isEmpty())
        typed = number.text;  // a number is read as the field itself would read it
    const TEvents named = field->OnExit;
    call.setHeader(name, typed);
    if (!typed.isEmpty()) call.run(named.EventName, named.Param1, named.Param2, named.Param3);
    return !isMissing(call.header(name));
}

// Asks for the document's currency or rate if a price in currency needs it. Without an answer the price is cleared, and
// the user is told so.
void askCurrency(DocumentCall& call) {
    const QString price = call.value(call.p1).trimmed(), currency = QStringLiteral("ExchangeName");
    if (CleanTextToReal(price) == 0) return;
    bool isKnown = askField(call, currency, noCurrency.text().arg(price));
    if (isKnown && !call.p2.isEmpty()) {
        // The script of the currency field may have emptied the price, since the rate was still missing.
        call.setValue(call.p1, price);
        isKnown = askField(call, call.p2, rateMissing.text().arg(call.header(currency)));
    }
    if (isKnown) return;
    call.setValue(call.p1, {});
    warn(call, withoutCurrency.text().arg(price));
    holdCursorAndStop(call);
}

void showInCurrency(DocumentCall& call) {
    constexpr int decimals = 2;
    const auto amount = [&](QStringView field) { return amountOrZero(call.header(field)); };
    const Amount rate = amount(u"F46"), total = amount(invoiceMoney::total),
                 totalInCurrency = (total / rate + amount(u"CurrencyRest")).rounded(decimals);
    const auto show = [&](QStringView field, const Amount& inCurrency) {
        call.setHeader(field, rate.isZero() ? QString() : inCurrency.text());
    };
    // A payment of the whole total takes the whole total in currency, so that rounding leaves no cent open.
    const auto part = [&](const Amount& paid) {
        return paid == total ? totalInCurrency : (paid / rate).rounded(decimals);
    };
    show(u"C1Ex", totalInCurrency);
    show(u"F47", part(amount(invoiceMoney::inCash)));
    show(u"F50", part(amount(invoiceMoney::byBank)));
}

}  // namespace

extern const Commands documentCurrencyCommands = {
    {"FindCurrency", In::Documents, "value; value of the document's own currency",
     "A currency's usual spelling, English name, code or sign becomes its stored name; of several the user chooses, and "
     "one that isn't in the list is refused",
     findCurrency},
    {"AskCurrency", In::Documents, "value; header field of the rate; header field of the currency, or none",
     "When an amount in currency stands in a document without one, or without its rate, asks for it; without an answer "
     "the amount goes. Enter goes past its cell while that field of the currency is empty",
     askCurrency},
    {"InCurrency", In::Documents, "",
     "C1Ex, F47 and F50 take the total and what was paid of it in cash and otherwise (C1 to C3) in the document's currency",
     showInCurrency},
};
