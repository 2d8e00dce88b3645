#include "forms/document/commands/prices/LastBill.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Formula.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"

namespace {

// Price of a piece: the one with the fewest decimals at which all pieces come to this amount, cut as on an invoice, so
// that no parts of them come to more.
Amount eachOf(const Amount& amount, const Amount& pieces) {
    constexpr int certain = 4;  // decimals that a quotient has right
    const Amount all = asInvoiced(amount.rounded(certain)), exact = all / pieces;
    Amount step(1);
    for (int decimals = 0; decimals < mostPriceDecimals; ++decimals, step = step / Amount(10))
        for (const Amount& price : {exact.rounded(decimals), exact.rounded(decimals) + step})
            if (asInvoiced(price * pieces) == all) return price;
    return exact.rounded(mostPriceDecimals);
}

// What a piece came to: the average of the item's rows, less the bill's discount.
Amount priceOf(TZyQuery& rows) {
    const auto billed = [&](QStringView field) { return amountOrZero(rows.text(field)); };
    const Amount goods = billed(u"SumFactor"), discount = billed(u"T0"), price = billed(u"Fi");
    const bool hasDiscount = !discount.isZero() && !goods.isZero();
    bool hasOnePrice = true;
    Amount pieces, amount;
    for (rows.first(); !rows.atEnd(); rows.next()) {
        hasOnePrice = hasOnePrice && billed(u"Fi") == price;
        pieces += billed(u"FCount");
        amount += billed(u"Price");
    }
    if (hasOnePrice && !hasDiscount) return price;
    return eachOf(hasDiscount ? amount * ((goods - discount) / goods) : amount, pieces);
}

BilledVat vatOf(const TZyQuery& bill) {
    return {amountOrZero(bill.text(u"ArzeshAfzoode")), !amountOrZero(bill.text(u"VatCost")).isZero()};
}

// All rows of the item in the party's newest bill that charged for it. A bill that has the piece is preferred to newer
// ones, and only the piece's own row is read.
TZyQuery rowsIn(const QString& books, const DocumentCall& call, const QString& party, const QString& item,
                const QString& piece) {
    return companyRecords(sql(
        "Select b.*,r.FCount,r.Fi,r.Price From (Select Top 1 f.FactorId,f.SumFactor,f.T0,f.ExchangeName,f.F46,"
        "f.ArzeshAfzoode,f.VatCost,Case When r.FC9>'' And r.FC9=%s Then 1 Else 0 End As IsOfPiece From "
        "%i.dbo.Factor f Join %i.dbo.FactorRow r On r.FactorId=f.FactorId Where f.SubjectCode=%s And f.AType=%n And "
        "f.FactorDate<=%s And f.SType=1 And r.MaterialCode=%s And r.Fi>0 And r.FCount>0 Order By IsOfPiece Desc,"
        "f.FactorDate Desc,f.FactorNum Desc,r.FacCode Desc) b Join %i.dbo.FactorRow r On r.FactorId=b.FactorId And "
        "r.MaterialCode=%s And r.FCount>0 And (b.IsOfPiece=0 Or r.FC9=%s)",
        piece, books, books, party, call.form.AType - 1, call.header(u"FactorDate"), item, books, item, piece));
}

// Name of last year's books; "": there are none. Looked up once for each window, since doing so for each typed row
// would be slow.
struct LastYear {
    std::optional<QString> books;
};

const QString& lastYearsName(const DocumentCall& call) {
    std::optional<QString>& books = call.form.own<LastYear>().books;
    if (!books) {
        const auto lastYear = lastYearsBooks();
        books = lastYear ? lastYear->catalog() : QString();
    }
    return *books;
}

}  // namespace

std::optional<Bill> lastBill(const DocumentCall& call, const QString& party, const QString& item,
                             const QString& piece) {
    TZyQuery rows = rowsIn(DmHesab().connection().catalog(), call, party, item, piece);
    const auto isFound = [&](const TZyQuery& found) {
        return !found.atEnd() && (piece.isEmpty() || found.integer(u"IsOfPiece") == 1);
    };
    if (const QString books = isFound(rows) ? QString() : lastYearsName(call); !books.isEmpty()) {
        TZyQuery lastYears = rowsIn(books, call, party, item, piece);
        if (rows.atEnd() || isFound(lastYears)) rows = std::move(lastYears);
    }
    if (rows.atEnd()) return {};
    const Amount price = priceOf(rows);
    rows.first();
    return Bill{price, vatOf(rows), rows.text(u"ExchangeName").trimmed(), amountOrZero(rows.text(u"F46"))};
}

// His bills are so many that the search begins with the item's rows, which have an index by date. "IsNull" keeps the
// server from beginning with the customer.
std::optional<BilledVat> walkInsVat(const DocumentCall& call, const QString& party, const QString& item) {
    const auto lastIn = [&](const QString& books, int year) -> std::optional<BilledVat> {
        const TZyQuery bill = companyRecords(sql(
            "Select Top 1 f.ArzeshAfzoode,f.VatCost From %i.dbo.FactorRow r Join %i.dbo.Factor f On "
            "f.FactorId=r.FactorId Where r.SanadYear=%n And r.MaterialCode=%s And r.AType=%n And r.FactorDate<=%s And "
            "r.SType=1 And IsNull(f.SubjectCode,'')=%s And r.Fi>0 And r.FCount>0 Order By r.FactorDate Desc,"
            "r.FactorNum Desc",
            books, books, year, item, call.form.AType - 1, call.header(u"FactorDate"), party));
        return bill.atEnd() ? std::nullopt : std::optional(vatOf(bill));
    };
    const int year = session().ActiveYear.toInt();
    if (const auto thisYears = lastIn(DmHesab().connection().catalog(), year)) return thisYears;
    const QString& books = lastYearsName(call);
    return books.isEmpty() ? std::nullopt : lastIn(books, year - 1);
}
