#pragma once

#include "forms/document/DocumentCall.h"

// Whom, and in which currency, goods that come back have their proposed prices for.
struct PricedFor {
    static PricedFor of(const DocumentCall& call) {
        return {call.header(u"SubjectCode"), call.header(u"ExchangeName")};
    }
    bool operator==(const PricedFor&) const = default;
    QString party, currency;
};
