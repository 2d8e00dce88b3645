#pragma once

#include "forms/document/DocumentCall.h"

// Party and currency for which prices of returned goods were proposed last.
struct PricedFor {
    static PricedFor of(const DocumentCall& call) {
        return {call.header(u"SubjectCode"), call.header(u"ExchangeName")};
    }
    bool operator==(const PricedFor&) const = default;
    QString party, currency;
};
