#include "admin/tables/InvoiceCopy.h"

#include "toolkit/values/Texts.h"

using sqlserver::Connection;

namespace {

// Columns that identify an invoice, as far as both catalogs have them. UserId is among them, since with the option
// Serial2User each user counts his own numbers.
QStringList marksOfInvoice(Connection& source) {
    const sqlserver::ResultSet theirs = source.select("Select Top 0 * From Factor");
    QStringList marks{"SanadYear", "AType", "SType", "VType", "FactorNum", "FactorDate", "UserId"};
    marks.removeIf([&](const QString& column) { return theirs.columnIndex(column) < 0; });
    return marks;
}

// SQL join that finds a document's copied header by the identifying columns. Of several equal headers the latest is
// taken.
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

// Lets newly copied rows wait for their header. Waiting rows of an earlier copy, whose header never came, are deleted,
// since they would stand twice.
void awaitHeaders(Connection& target, const QString& lastOldRow) {
    target.run(sql("Update FactorRow Set FactorId=-FactorId Where FacCode>%n And FactorId>0", lastOldRow));
    target.run(
        sql("Delete From FactorRow Where FacCode<=%n And FactorId<0 And Exists (Select 1 From FactorRow n Where "
            "n.FactorId=FactorRow.FactorId And n.FacCode>%n And IsNull(n.FactorNum,0)=IsNull(FactorRow.FactorNum,0) "
            "And n.MaterialCode=FactorRow.MaterialCode)",
            lastOldRow, lastOldRow));
}

void linkWaitingRows(Connection& source, Connection& target) {
    target.run(
        sql("Update r Set FactorId=h.Id From FactorRow r Join %i.dbo.Factor s On s.FactorId=-r.FactorId Join %c "
            "Where r.FactorId<0",
            source.catalog(), headerLike("s", marksOfInvoice(source))));
}

// Links rows to a replaced header by the invoice's number. First the user must agree, too; then rows follow that don't
// name the user.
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
