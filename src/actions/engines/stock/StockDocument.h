// A grid saved as one goods document: an invoice, or the stock at the start or end of a period. A save replaces what
// the last one wrote, all or nothing. The active year is never switched; a save into the next one says so itself.
#pragma once

#include "actions/Call.h"

struct StockDocument {
    QString headerTable, rowTable, keyField;
    QString SType, AType;
    QString partyCode = {}, partyName = {};  // may be placeholders; blank: those of the first row
    // A number, or a word: "last" closes the period with negated amounts; "cut", "cutnew" (numbered by the store),
    // "cutnewcone" (by its first digit) and "cutsubjectcode" (rows keep party and number) go into the next year's
    // database; "cutnewconep" is numbered as "cutnewcone" and stays here.
    QString number = QStringLiteral("0");
    QString AvalDoreh = QStringLiteral("0");
    QString date = {};  // empty: that of the kind's first document, else today
    bool intoNextYear = false;
};

struct StockSaving {
    bool onePerKind = false;        // a kind has one document, whatever its number, with the party's name
    bool plainRows = false;         // only item, units, quantities and prices; none without a quantity
    bool cutReplacesStores = true;  // "cut" also replaces the rows that were carried under the stores' numbers
};

// Both answer false after a refusal: nothing is written, the user was told, and the script is stopped.
// With a column "CellEdit" only the marked rows are written, and the others stay as they are stored.
bool SaveFactorRow(const Call& call, const StockDocument& document, const StockSaving& rule = {});
// A stock count, one a kind and year: the rows with something in `countField`; their amount is in that field + "P".
bool SaveFactorRowE(const Call& call, const StockDocument& document, const QString& countField);
