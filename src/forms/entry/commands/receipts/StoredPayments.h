// What a stored receipt from several payers has from each of them.
#pragma once

#include "catalog/OwnQueries.h"
#include "toolkit/values/AmountRules.h"

#include <QSet>

class StoredPayments {
public:
    // `document`: RasidNum of its voucher lines; 0: the receipt isn't stored yet.
    explicit StoredPayments(qint64 document) {
        if (document == 0) return;
        for (TZyQuery lines = companyRecords(
                 sql("Select SubjectCode,Bedehkar+Bestankar From Documents Where RasidNum=%n", document));
             !lines.atEnd(); lines.next())
            m_payments << keyOf(lines.text(0).trimmed(), amountOrZero(lines.text(1)));
    }

    bool contains(const QString& party, const Amount& amount) const {
        return m_payments.contains(keyOf(party, amount));
    }

private:
    static QString keyOf(const QString& party, const Amount& amount) { return party + u' ' + amount.text(); }

    QSet<QString> m_payments;
};
