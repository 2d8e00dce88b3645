/*
 * Reads an item's stored rows and puts one of them into a group of the form's values. A caller
 * opens the history, takes the row that the query stands on as a LastPrice and shows it under the
 * group's names. Clearing goes the same way with an empty LastPrice, so showing and clearing can't
 * drift apart in the names they write.
 */
#include "actions/engines/stock/LastPrice.h"

#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "session/MessageNumbers.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

TZyQuery priceHistory(const PriceHistory& history) {
    // The brackets around the condition keep an Or inside it from reaching the rows of other
    // items.
    TZyQuery rows = companyRecords(
        sql("Select %c AType,FactorNum,FactorDate,SubjectCode,SubjectName,SubjectFreeCode,SubjectFreeName,"
            "ExchangeName,Fi,FiEx,FiTamam From %c Where MaterialCode=%u And (%c) Order By %c",
            history.most > 0 ? sql("Top %n", history.most) : QString(), history.source, history.item, history.condition,
            history.order));
    return rows;
}

// Reads the current row and doesn't move the query, so the caller chooses the row by stepping
// first.
LastPrice lastPriceAt(const TZyQuery& history, const QString& priceColumn) {
    return {history.text(u"FactorNum"), history.text(u"FactorDate"), history.text(u"SubjectName"),
            history.text(priceColumn)};
}

void showLastPrice(const Call& call, const PriceGroup& group, const LastPrice& last) {
    const auto show = [&](const char* field, const QString& text) {
        // Letters "F", field "FNumber" and ending "1" give FLastFNumber1, the very column that
        // showsSaleBefore looks for.
        const QString name = group.letters + "Last" + field + group.ending;
        if (group.inRow) call.setValue("Main." + name, text);
        call.setValue("Master." + name, text);
    };
    show("FNumber", last.number);
    show("Date", last.date);
    show("Hesab", last.party);
    show("Fi", last.price);
}

void showDetailName(const Call& call, const PriceGroup& group, const TZyQuery& history) {
    call.setValue("Master." + group.letters + "LastHesab" + group.ending + "Free", history.text(u"SubjectFreeName"));
}

void clearLastPrices(const Call& call, bool inRow) {
    // This group goes to the header alone, even when inRow is set for the other three.
    if (showsSaleBefore(call)) showLastPrice(call, {"F", "1"}, {});
    for (const char* letters : {"F", "K", "FS"}) showLastPrice(call, {.letters = letters, .inRow = inRow}, {});
}

bool showsSaleBefore(const Call& call) {
    return call.form.MasterColumn.ColumnByName(u"FLastFNumber1") != nullptr;
}

QString priceColumnOfKind(const QString& kind) {
    // The option is resolved only for the purchase kind; any other kind gets "Fi" whatever the
    // option says.
    const bool withCosts =
        CleanTextToInt64(kind) == purchaseKind && sameName(ResolvePlaceholder("[LastFiTamam]").trimmed(), u"yes");
    return withCosts ? "FiTamam" : "Fi";
}

QString openingStockText() {
    return messageText(messages::openingStock);
}
