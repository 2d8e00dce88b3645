/*
 * Runs a caller's calculation over stored invoice rows and then rebuilds the profit total of their
 * invoices, all inside one transaction. The callback finds its row through the shared query
 * QryTajdid and changes it there.
 */
#include "actions/engines/stock/RecomputeInvoices.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

#include <QScopeGuard>

bool recomputeInvoices(const QString& invoices, const QString& rows, const std::function<void()>& computeRow) {
    static constexpr Phrase invoiceNumber{u"شماره فاکتور : ", u"Invoice: ", u"رقم الفاتورة: "};
    TZyQuery& row = DmHesab().QryTajdid;
    // The query is shared, so it is closed on every way out, also when computeRow throws.
    const auto closing = qScopeGuard([&row] { row.close(); });
    sqlserver::Transaction transaction(DmHesab().connection());
    const int count = row.ExecSQL(sql(
        "Select * From FactorRow Where FactorId In (Select FactorId From Factor Where %c) And (%c) Order By FactorNum",
        invoices, rows));
    if (count == 0) return false;
    const WaitBoxGuard waiting(count);
    for (; !row.atEnd(); row.next()) {
        SetWaitDProgressText(row.recNo() - 1, invoiceNumber + row.text(u"FactorNum"));
        row.edit();
        computeRow();
        row.post();
    }
    // The sum takes all rows of an invoice, not just those that met `rows`, so the total stays
    // whole after a partial run. An invoice without rows gets 0. This must follow the loop, which
    // stores the SoodKala values summed here.
    row.RunSQL(
        sql("Update Factor Set SoodFactorF=Round(IsNull((Select Sum(r.SoodKala) From FactorRow r "
            "Where r.FactorId=Factor.FactorId),0),%n) Where %c",
            numberFormat().roundNumber, invoices));
    transaction.commit();
    return true;
}
