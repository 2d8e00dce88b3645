#pragma once

#include "forms/document/DocumentCall.h"

// Party and currency that the prices of the returned goods on show belong to.
struct PricedFor {
    static PricedFor of(const DocumentCall& call) {
        return {call.header(u"SubjectCode"), call.header(u"ExchangeName")};
    }
    bool operator==(const PricedFor&) const = default;
    QString party, currency;
};

// Gives a return that another party has begun over a stored one its own prices and VAT. Other documents stay as they
// are.
void priceNextReturn(DocumentCall& call);
