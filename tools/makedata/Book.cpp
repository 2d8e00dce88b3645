#include "Book.h"

#include "book/ChequeRegister.h"
#include "book/OtherBusiness.h"
#include "book/Year.h"

#include <stdexcept>

namespace {
constexpr int fewestLines = 100;
constexpr int fewestItems = 40, mostItems = 99990;  // ten groups with four digits each

void updateStatistics(sqlserver::Connection& company) {
    for (const char* table : {"Documents", "FactorRow", "Factor", "Sanads"})
        company.run(QStringLiteral("UPDATE STATISTICS ") + QLatin1String(table));
}
}  // namespace

void addBook(sqlserver::Server& server, int voucherLines, int items, bool allBusiness) {
    if (voucherLines < fewestLines)
        throw std::runtime_error("--book: a year needs " + std::to_string(fewestLines) + " voucher lines or more");
    if (items != 0 && (items < fewestItems || items > mostItems))
        throw std::runtime_error("--items: from " + std::to_string(fewestItems) + " to " + std::to_string(mostItems));
    const auto company = server.connect(QStringLiteral("VOKSimple"));
    const auto used = company->select(
        QStringLiteral("SELECT (SELECT COUNT(*) FROM Documents) + (SELECT COUNT(*) FROM Factor) AS Rows"));
    if (used.number(0, 0) > 0) throw std::runtime_error("--book: this company has books already");
    const int year = int(company->select(QStringLiteral("SELECT MAX(YearNum) FROM Year")).number(0, 0));

    sqlserver::Transaction transaction(*company);
    // All rows are new, so the costing marks are right as they come.
    company->run(QStringLiteral("ALTER TABLE FactorRow DISABLE TRIGGER flagchange"));
    company->run(QStringLiteral("UPDATE Dictionary SET DicValue = '10' WHERE DicName = 'VatPercent'"));
    Random random;
    Shop shop(random, voucherLines, items);
    shop.write(*company);
    Ledger ledger(*company, year);
    Year(ledger, shop, random, year, voucherLines).run();
    ledger.finish();
    addChequeRegister(*company, shop, year);
    if (allBusiness) {
        updateStatistics(*company);  // joins of so many rows would take hours without
        addOtherBusiness(*company);
    }
    for (const Item& item : shop.items) {
        company->run(QStringLiteral("UPDATE Material SET M2 = %1, M3 = %2 WHERE MaterialCode = '%3'")
                         .arg(item.cost)
                         .arg(item.price)
                         .arg(item.code));
    }
    company->run(QStringLiteral("ALTER TABLE FactorRow ENABLE TRIGGER flagchange"));
    transaction.commit();
    updateStatistics(*company);  // or the first start would count them
}
