/*
 * Fills CarriedAgent in the new books with customers and their sellers from the old ones, under
 * the codes that both have now. Deleting and inserting share one transaction, so a failure leaves
 * the former rows.
 */
#include "admin/years/CarriedAgents.h"

#include "admin/years/CarriedCodes.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

void carryAgents(sqlserver::Connection& newBooks, const QString& year) {
    const CarriedCodes codes(newBooks, year);
    TZyQuery customers = companyRecords(
        "Select a.SubjectCode, a.VizitorCode From AgentOfCustomer a Join Subject c On c.SubjectCode=a.SubjectCode Where "
        "IsNull(c.S18,'')='' And a.VizitorCode>''");
    sqlserver::Transaction transaction(newBooks);
    newBooks.run("Delete From CarriedAgent");
    for (; !customers.atEnd(); customers.next())
        newBooks.run(sql("Insert Into CarriedAgent(SanadYear,SubjectCode,SellerCode) Values(%n,%s,%s)", year,
                         codes.now("Subject", customers.text(0).trimmed()),
                         codes.now("Seller", customers.text(1).trimmed())));
    // Sellers are checked only now, by their new codes: customers whose seller the new books lack
    // are dropped.
    newBooks.run("Delete From CarriedAgent Where SellerCode Not In (Select SellerCode From Seller)");
    transaction.commit();
}
