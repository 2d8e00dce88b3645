#include "admin/tables/InvoiceCopy.h"

#include "toolkit/values/Texts.h"

using sqlserver::Connection;

namespace {

// Of headers with one year, kind and number the latest is the one that has just come.
QString headerLike(const char* document) {
    return QStringLiteral(
               "(Select Max(FactorId) As Id, SanadYear, AType, SType, VType, FactorNum From Factor Group By "
               "SanadYear, AType, SType, VType, FactorNum) h On h.SanadYear=%1.SanadYear And h.AType=%1.AType "
               "And h.SType=%1.SType And h.VType=%1.VType And h.FactorNum=%1.FactorNum")
        .arg(QLatin1String(document));
}

void linkWaitingRows(Connection& source, Connection& target) {
    target.run(
        sql("Update r Set FactorId=h.Id From FactorRow r Join %i.dbo.Factor s On s.FactorId=-r.FactorId Join %c "
            "Where r.FactorId<0",
            source.catalog(), headerLike("s")));
}

void linkRowsOfReplacedHeaders(Connection& target) {
    target.run(
        sql("Update r Set FactorId=h.Id From FactorRow r Join %c "
            "Where r.FactorId>0 And Not Exists (Select 1 From Factor f Where f.FactorId=r.FactorId)",
            headerLike("r")));
}

}  // namespace

bool isInvoiceTable(const QString& table) {
    return sameName(table, u"Factor") || sameName(table, u"FactorRow");
}

qint64 copyWithNewKeys(Connection& source, Connection& target, TableCopy copy) {
    copy.keepsKeys = false;
    if (!isInvoiceTable(copy.table)) return copyTable(source, target, copy);
    sqlserver::Transaction transaction(target);
    const QString lastRow = target.select("Select IsNull(Max(FacCode),0) From FactorRow").text(0, 0);
    const qint64 rows = copyTable(source, target, copy);
    target.run(sql("Update FactorRow Set FactorId=-FactorId Where FacCode>%n And FactorId>0", lastRow));
    linkWaitingRows(source, target);
    if (sameName(copy.table, u"Factor")) linkRowsOfReplacedHeaders(target);
    transaction.commit();
    return rows;
}
