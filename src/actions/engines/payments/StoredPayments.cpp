/*
 * Turns the CardPaid column into id and amount pairs, and notes those payments again as unsaved
 * when their documents give them up.
 */
#include "actions/engines/payments/StoredPayments.h"

#include "catalog/OwnQueries.h"
#include "comm/terminal/UnsavedPayments.h"
#include "toolkit/values/Texts.h"

std::vector<std::pair<QString, Amount>> paymentsIn(const QString& column) {
    std::vector<std::pair<QString, Amount>> payments;
    // "C3 A=100;B=20" loses its first word and gives A with 100 and B with 20; an unreadable
    // amount becomes 0.
    for (const QString& payment : column.section(u' ', 1).split(u';', Qt::SkipEmptyParts))
        payments.emplace_back(payment.section(u'=', 0, 0), Amount::parse(payment.section(u'=', 1)).value_or(Amount()));
    return payments;
}

void releasePayments(const QString& documents, bool keepsHeaders) {
    const QString paid = sql("%c And CardPaid>''", documents);
    for (TZyQuery headers = companyRecords(sql("Select CardPaid,SubjectName From Factor Where %c", paid));
         !headers.atEnd(); headers.next())
        for (const auto& [id, amount] : paymentsIn(headers.text(0)))
            noteAgain({.id = id, .amount = amount, .payer = headers.text(1), .isCertain = true});
    // Must follow the loop, since it empties the column that the loop reads.
    if (keepsHeaders) companyQuery().RunSQL(sql("Update Factor Set CardPaid='' Where %c", paid));
}
