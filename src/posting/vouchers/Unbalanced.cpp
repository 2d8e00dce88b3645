/*
 * Lets the server add up each voucher and returns the numbers whose sum isn't zero, in rising
 * order.
 */
#include "posting/vouchers/Unbalanced.h"

#include "catalog/OwnQueries.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

QStringList unbalancedVouchers(const QString& condition) {
    // Lines without a number are added up together as voucher 0. Because of the rounding, a
    // difference of 0.00004 counts as balanced.
    return companyQuery().ExecSQL(
        sql(u"Select IsNull(SanadNum,0) As Number From Documents Where SanadYear=%n And %c And %c "
            u"Group By IsNull(SanadNum,0) Having Round(Sum(IsNull(Bedehkar,0)-IsNull(Bestankar,0)),4)<>0 Order By 1",
            session().ActiveYear, lineIsInUse, condition),
        QStringLiteral("Number"));
}
