// Prices of goods that come back from a customer or go back to a supplier: the price in the party's newest bill for
// them, less the discount. Without such a bill, and for the walk-in customer, it is today's price. A typed price stays.
#include "forms/document/commands/prices/BilledPrices.h"

#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Formula.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "session/NumberFormat.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int mostDecimals = 6;  // decimals of a unit price, as in the command Math

struct Proposal {
    Amount price, inCurrency;  // `inCurrency`: price in foreign currency; 0: bill and return don't share one
    bool operator==(const Proposal&) const = default;
};

// Price of a piece: the one with the fewest decimals at which all pieces come to this amount, rounded as on an invoice.
Amount eachOf(const Amount& amount, const Amount& pieces) {
    const Amount all = amount.rounded(std::max(numberFormat().roundFactor, 0)), exact = all / pieces;
    Amount step(1);
    for (int decimals = 0; decimals < mostDecimals; ++decimals, step = step / Amount(10))
        for (const Amount& price : {exact.rounded(decimals), exact.rounded(decimals) + step})
            if (asInvoiced(price * pieces) == all) return price;
    return exact.rounded(mostDecimals);
}

// Newest bill of this party for the item. A bill that has the serial number `piece` is preferred to newer ones.
TZyQuery lastBillIn(const QString& books, const DocumentCall& call, const QString& party, const QString& item,
                    const QString& piece) {
    return companyRecords(sql(
        "Select Top 1 r.FCount,r.Fi,r.Price,f.SumFactor,f.T0,f.ExchangeName,f.F46,Case When r.FC9>'' And r.FC9=%s Then "
        "1 Else 0 End As IsOfPiece From %i.dbo.Factor f Join %i.dbo.FactorRow r On r.FactorId=f.FactorId Where "
        "f.SubjectCode=%s And f.AType=%n And f.FactorDate<=%s And f.SType=1 And r.MaterialCode=%s And r.Fi>0 And "
        "r.FCount>0 Order By IsOfPiece Desc,f.FactorDate Desc,f.FactorNum Desc,r.FacCode Desc",
        piece, books, books, party, call.form.AType - 1, call.header(u"FactorDate"), item));
}

// The name of last year's books is looked up once for each window, since doing so for each typed row would be slow.
struct LastYear {
    std::optional<QString> books;  // name of last year's books; "": there are none; no value: not looked up yet
};

// Newest bill of this party for the item, in this year's books or else in last year's: goods may come back after the
// turn of the year. A piece's own bill of last year counts before this year's bills for other pieces.
TZyQuery lastBill(const DocumentCall& call, const QString& party, const QString& item, const QString& piece) {
    const TZyQuery thisYears = lastBillIn(DmHesab().connection().catalog(), call, party, item, piece);
    if (!thisYears.atEnd() && (piece.isEmpty() || thisYears.integer(u"IsOfPiece") == 1)) return thisYears;
    std::optional<QString>& books = call.form.own<LastYear>().books;
    if (!books) {
        const auto lastYear = lastYearsBooks();
        books = lastYear ? lastYear->catalog() : QString();
    }
    if (books->isEmpty()) return thisYears;
    const TZyQuery lastYears = lastBillIn(*books, call, party, item, piece);
    return thisYears.atEnd() || lastYears.integer(u"IsOfPiece") == 1 ? lastYears : thisYears;
}

Proposal proposalFor(const DocumentCall& call, int row, const QString& party) {
    const QString item = Column::byField(call.grid(), u"MaterialCode").text(row);
    const TZyQuery bill = isWalkIn(call, party)
                              ? call.query()
                              : lastBill(call, party, item, Column::byField(call.grid(), u"FC9").text(row));
    if (bill.atEnd()) return {amountOrZero(codeTableValue("Material", call.p1, item)), {}};
    const auto billed = [&](QStringView field) { return amountOrZero(bill.text(field)); };
    const Amount goods = billed(u"SumFactor"), discount = billed(u"T0"),
                 price = discount.isZero() || goods.isZero()
                             ? billed(u"Fi")
                             : eachOf(billed(u"Price") * ((goods - discount) / goods), billed(u"FCount"));
    const Amount rate = amountOrZero(call.header(u"F46")), rateThen = billed(u"F46");
    const bool isInCurrency =
        !rate.isZero() && !rateThen.isZero() && bill.text(u"ExchangeName").trimmed() == call.header(u"ExchangeName");
    if (!isInCurrency) return {price, {}};
    const Amount inCurrency = (price / rateThen).rounded(mostDecimals);
    return {(inCurrency * rate).rounded(mostDecimals), inCurrency};
}

struct ProposedCells {
    explicit ProposedCells(GridTable& grid)
        : price(Column::byField(grid, u"Fi")),
          proposed(Column::byField(grid, u"FiList")),
          inCurrency(Column::byField(grid, u"FiEx")) {}

    static QString shown(const Amount& amount) { return amount.isZero() ? QString() : amount.text(); }

    const Column price, proposed, inCurrency;
};

void proposeForRow(const DocumentCall& call) {
    const int row = call.grid().currentRow();
    const ProposedCells cells(call.grid());
    const Proposal proposal = proposalFor(call, row, call.header(u"SubjectCode"));
    const QString before = cells.price.text(row);
    cells.proposed.set(row, ProposedCells::shown(proposal.price));
    call.run("SetFi", "1", "Fi", "FiList");
    if (cells.price.text(row) != before) cells.inCurrency.set(row, ProposedCells::shown(proposal.inCurrency));
}

// Proposes prices anew after the party or currency has changed. Typed prices stay, and so do those of rows that come
// from an invoice.
void proposeAnew(const DocumentCall& call) {
    const PricedFor now = PricedFor::of(call), before = std::exchange(call.form.own<PricedFor>(), now);
    if (before == now) return;
    const ProposedCells cells(call.grid());
    const Column item = Column::byField(call.grid(), u"MaterialCode"), invoice = Column::byField(call.grid(), u"FC17");
    const auto isProposed = [&](int row) {
        if (item.text(row).isEmpty() || !invoice.text(row).isEmpty()) return false;
        const QString price = cells.price.text(row), proposed = cells.proposed.text(row);
        // FiList has the proposed price, unless the document was loaded or its rate has changed. Then the proposal to
        // the former party is worked out again, to tell it from a typed price.
        return price.isEmpty() || (!proposed.isEmpty() && amountOrZero(price) == amountOrZero(proposed)) ||
               amountOrZero(price) == proposalFor(call, row, before.party).price;
    };
    bool hasChanged = false;
    for (const int row : call.grid().dataRows()) {
        if (!isProposed(row)) continue;
        const Proposal proposal = proposalFor(call, row, now.party);
        if (proposal == Proposal{cells.price.amount(row), cells.inCurrency.amount(row)}) continue;
        cells.proposed.set(row, ProposedCells::shown(proposal.price));
        cells.price.set(row, ProposedCells::shown(proposal.price));
        cells.inCurrency.set(row, ProposedCells::shown(proposal.inCurrency));
        hasChanged = true;
    }
    if (hasChanged) call.run("EachRow", "1");
}

}  // namespace

extern const Commands documentBilledPriceCommands = {
    {"SetFiBilled", In::Document, "item's column of today's price; \"rows\" for all that have the proposed one",
     "Goods that come back take what their party was last billed for them, less the discount, or else today's price",
     [](DocumentCall& call) { call.p2 == u"rows" ? proposeAnew(call) : proposeForRow(call); }},
};
