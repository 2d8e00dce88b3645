// What an item last cost or sold for: its stored rows, the newest first, and one of them in a group of the form's
// values. The groups are K (purchase), F (sale), F with the ending 1 (the sale before it) and FS (sale to this party).
#pragma once

#include "actions/Call.h"

struct PriceHistory {
    QString item;
    QString condition;                             // SQL
    int most = 0;                                  // 0: all rows
    QString source = QStringLiteral("FactorRow");  // FactorRow or a view of it
    QString order = QStringLiteral("FactorDate Desc,FacCode Desc");
};
// Kind, number, date, party, currency and prices. Without a row every field reads as empty.
TZyQuery priceHistory(const PriceHistory& history);

struct PriceGroup {
    QString letters, ending = {};
    bool inRow = false;  // the current row's columns take it as well as the header's fields
};
struct LastPrice {
    QString number = {}, date = {}, party = {}, price = {};
};
LastPrice lastPriceAt(const TZyQuery& history, const QString& priceColumn);
void showLastPrice(const Call& call, const PriceGroup& group, const LastPrice& last);
void showDetailName(const Call& call, const PriceGroup& group, const TZyQuery& history);
void clearLastPrices(const Call& call, bool inRow);  // all four groups

bool showsSaleBefore(const Call& call);
QString priceColumnOfKind(const QString& kind);  // purchases with their costs where the option LastFiTamam says so
QString openingStockText();                      // stands where such a row has no party
