/*
 * Fills an empty company database with a generated year of business. addBook checks its arguments,
 * refuses a company that has documents or invoices already, and lets Shop and Year make the new
 * ones, the year writing through a Ledger. If the language id of the session is above 1, texts of
 * the catalog and starter names are rewritten first, and the kind texts follow once their rows
 * exist. Everything from the shop onwards goes into one transaction, which is committed only if no
 * step throws.
 */
#include "Book.h"

#include "book/Accounts.h"
#include "book/ChequeRegister.h"
#include "book/OtherBusiness.h"
#include "book/Year.h"

#include "catalog/StarterNames.h"
#include "session/Texts.h"

#include <stdexcept>

namespace {
constexpr int fewestLines = 100;
constexpr int fewestItems = 40, mostItems = 99990;  // ten groups with four digits each

// Null until speakLanguage has run. It points to a static object there, so it stays valid after
// that function returns.
const StarterNames* starterNames = nullptr;

// As if the first start had been in the language of the session.
void speakLanguage(sqlserver::Connection& catalog, sqlserver::Connection& company) {
    static StarterNames names(catalog);
    starterNames = &names;
    names.write(company);
    const auto quoted = [](const Phrase& text) { return sqlserver::unicodeLiteral(text.text()); };
    catalog.run(QStringLiteral("UPDATE Language SET Sel = CASE LanguageId WHEN %1 THEN 1 ELSE 0 END")
                    .arg(session().CurrentLanguageId));
    catalog.run(QStringLiteral("UPDATE Users SET U5 = %1").arg(quoted({u"مدیر", u"Owner", u"المدير"})));
    const QString shop = quoted({u"فروشگاه", u"Shop", u"المحل"});
    catalog.run(QStringLiteral("UPDATE Company SET ComName = %1 WHERE ParentCode = 0").arg(shop));
    catalog.run(QStringLiteral("UPDATE MenuProgram SET Company = %1").arg(shop));
}

// A window writes the kind of a document as its user reads it.
void speakOfKinds(sqlserver::Connection& company) {
    const int language = session().CurrentLanguageId;
    // For AType in Factor and language 2 this sets Factor.ATypeText from DicCaption2. NULLIF turns
    // an empty caption into NULL, MAX gives NULL when no entry fits, and ISNULL then keeps the
    // text that the row has.
    for (const char* table : {"Documents", "Factor", "FactorRow"})
        for (const char* kind : {"AType", "SType"})
            company.run(QStringLiteral(
                            "UPDATE %1 SET %2Text = ISNULL((SELECT MAX(NULLIF(d.DicCaption%3, '')) FROM Dictionary d "
                            "WHERE d.DicModel = '%2' AND d.DicValue = CAST(%1.%2 AS nvarchar(10))), %2Text)")
                            .arg(QLatin1String(table), QLatin1String(kind))
                            .arg(language));
}

void updateStatistics(sqlserver::Connection& company) {
    for (const char* table : {"Documents", "FactorRow", "Factor", "Sanads"})
        company.run(QStringLiteral("UPDATE STATISTICS ") + QLatin1String(table));
}
}  // namespace

// The answer depends on the order of calls: before speakLanguage the name comes back unchanged,
// afterwards it is what StarterNames has for it.
QString named(const char16_t* starterName) {
    const QString name = QString::fromUtf16(starterName);
    return starterNames ? starterNames->of(name) : name;
}

void addBook(sqlserver::Server& server, int voucherLines, int items, bool allBusiness) {
    if (voucherLines < fewestLines)
        throw std::runtime_error("--book: a year needs " + std::to_string(fewestLines) + " voucher lines or more");
    // Zero passes and goes on to Shop as it is. Otherwise 39 and 99991 are refused, 40 and 99990
    // accepted.
    if (items != 0 && (items < fewestItems || items > mostItems))
        throw std::runtime_error("--items: from " + std::to_string(fewestItems) + " to " + std::to_string(mostItems));
    const auto company = server.connect(QStringLiteral("VOKSimple"));
    const auto used = company->select(
        QStringLiteral("SELECT (SELECT COUNT(*) FROM Documents) + (SELECT COUNT(*) FROM Factor) AS Rows"));
    if (used.number(0, 0) > 0) throw std::runtime_error("--book: this company has books already");
    const int year = int(company->select(QStringLiteral("SELECT MAX(YearNum) FROM Year")).number(0, 0));

    // Must come before the shop and the year are made, or a name they ask named() for would come
    // back untranslated.
    if (session().CurrentLanguageId > 1) speakLanguage(*server.connect(QStringLiteral("VOK")), *company);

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
    // Only rows that exist get their texts, so this follows the ledger and the cheque register.
    if (session().CurrentLanguageId > 1) speakOfKinds(*company);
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
    // Stays behind speakOfKinds, whose updates of FactorRow would fire the trigger, and before the
    // commit, so that the committed table has it enabled.
    company->run(QStringLiteral("ALTER TABLE FactorRow ENABLE TRIGGER flagchange"));
    transaction.commit();
    updateStatistics(*company);  // or the first start would count them
}
