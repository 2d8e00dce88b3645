#include "admin/tables/InvoiceCopy.h"

#include "toolkit/values/Texts.h"

using sqlserver::Connection;

namespace {

// Columns that together identify an invoice, as far as the source has them. UserId is one of them, since users may have
// serial numbers of their own (option Serial2User).
QStringList marksOfInvoice(Connection& source) {
    const sqlserver::ResultSet theirs = source.select("Select Top 0 * From Factor");
    QStringList marks{"SanadYear", "AType", "SType", "VType", "FactorNum", "FactorDate", "UserId"};
    marks.removeIf([&](const QString& column) { return theirs.columnIndex(column) < 0; });
    return marks;
}

// SQL for a join with the stored header that has the same `marks` as the row or header `document`. Of several such
// headers the latest counts.
QString headerLike(const char* document, const QStringList& marks) {
    QStringList values, named, equal;
    for (const QString& mark : marks) {
        const char* none = mark == u"FactorDate" ? "''" : "0";
        values += sql("IsNull(%i,%c)", mark, none);
        named += sql("%c As %i", values.last(), mark);
        equal += sql("h.%i=IsNull(%c.%i,%c)", mark, document, mark, none);
    }
    return sql("(Select Max(FactorId) As Id, %c From Factor Group By %c) h On %c", named.join(u','), values.join(u','),
               equal.join(" And "));
}

// Makes newly copied invoice rows wait for their header, by a negative FactorId. Rows of an earlier copy that still
// wait are deleted if the same rows have come again.
void awaitHeaders(Connection& target, const QString& lastOldRow) {
    target.run(sql("Update FactorRow Set FactorId=-FactorId Where FacCode>%n And FactorId>0", lastOldRow));
    target.run(
        sql("Delete From FactorRow Where FacCode<=%n And FactorId<0 And Exists (Select 1 From FactorRow n Where "
            "n.FactorId=FactorRow.FactorId And n.FacCode>%n And IsNull(n.FactorNum,0)=IsNull(FactorRow.FactorNum,0) "
            "And n.MaterialCode=FactorRow.MaterialCode)",
            lastOldRow, lastOldRow));
}

// Rows of another database may still wait under the same key. Their invoice's number or year tells them apart.
void linkWaitingRows(Connection& source, Connection& target) {
    const QStringList marks = marksOfInvoice(source);
    QString isTheirs;
    for (const char* mark : {"SanadYear", "FactorNum"})
        if (marks.contains(mark)) isTheirs += sql(" And IsNull(r.%i,0) In (0,IsNull(s.%i,0))", mark, mark);
    target.run(
        sql("Update r Set FactorId=h.Id From FactorRow r Join %i.dbo.Factor s On s.FactorId=-r.FactorId%c Join %c "
            "Where r.FactorId<0",
            source.catalog(), isTheirs, headerLike("s", marks)));
}

// Links rows whose header was replaced to the new header with the invoice's number. First the user must be the same,
// too; rows that still have no header are then linked without that.
void linkRowsOfReplacedHeaders(Connection& target) {
    const QStringList number{"SanadYear", "AType", "SType", "VType", "FactorNum"};
    for (const QStringList& marks : {number + QStringList{"UserId"}, number})
        target.run(
            sql("Update r Set FactorId=h.Id From FactorRow r Join %c "
                "Where r.FactorId>0 And Not Exists (Select 1 From Factor f Where f.FactorId=r.FactorId)",
                headerLike("r", marks)));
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
    awaitHeaders(target, lastRow);
    linkWaitingRows(source, target);
    if (sameName(copy.table, u"Factor")) linkRowsOfReplacedHeaders(target);
    transaction.commit();
    return rows;
}
