// What comes back is worth what each piece came to on its bill, free pieces among them, and has that bill's VAT.
//
// Somebody has bought 100 bottles at 10, got 10 more free, and was billed without VAT. All 110 come back for 1,000, and
// five of them for 45; the return has no VAT, whatever the rate is today.
//
// The bill is the party's newest one that charged for the item. If more pieces come back than it still has there, the
// others belong to the bills before it: all that was billed never comes back for more. Pieces with serial numbers stand
// for themselves. Goods that the party was never billed for have today's price and VAT. The walk-in customer's have
// today's price, too, since his last one may have been somebody else's bargain, but the VAT of his last bill for them.
//
// Typed prices and a typed rate stay. So does all of a stored return that was paid when only its party is put right.
#include "forms/document/commands/prices/BilledPrices.h"

#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "forms/document/commands/prices/LastBill.h"
#include "forms/document/saving/KeptAccounts.h"
#include "session/Services.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

namespace {

const QString vatRate = QStringLiteral("ArzeshAfzoode");

struct Proposal {
    Amount price, inCurrency;           // `inCurrency`: price in foreign currency; 0: bill and return don't share one
    std::optional<BilledVat> vat = {};  // nothing: the party was never billed for the item
};

// Price of the row's pieces, once their number is known.
std::optional<Amount> priceByCount(const DocumentCall& call, int row, const QString& party) {
    const Column items = Column::byField(call.grid(), u"MaterialCode"),
                 counts = Column::byField(call.grid(), u"FCount");
    const Amount pieces = counts.amount(row);
    if (pieces <= Amount() || !Column::byField(call.grid(), u"FC9").text(row).isEmpty()) return {};
    const QString item = items.text(row);
    Amount above;
    for (const int each : call.grid().dataRows())
        if (each < row && items.text(each) == item) above += counts.amount(each);
    return priceOfPieces(call, party, item, above, pieces);
}

Proposal proposalFor(const DocumentCall& call, int row, const QString& party) {
    const QString item = Column::byField(call.grid(), u"MaterialCode").text(row);
    const auto todaysPrice = [&] { return amountOrZero(codeTableValue("Material", call.p1, item)); };
    if (isWalkIn(call, party)) return {todaysPrice(), {}, walkInsVat(call, party, item)};
    const auto bill = lastBill(call, party, item, Column::byField(call.grid(), u"FC9").text(row));
    if (!bill) return {todaysPrice(), {}};
    const Amount rate = amountOrZero(call.header(u"F46"));
    const bool isInCurrency =
        !rate.isZero() && !bill->currencyRate.isZero() && bill->currency == call.header(u"ExchangeName");
    if (!isInCurrency) return {priceByCount(call, row, party).value_or(bill->price), {}, bill->vat};
    const Amount inCurrency = (bill->price / bill->currencyRate).rounded(mostPriceDecimals);
    return {(inCurrency * rate).rounded(mostPriceDecimals), inCurrency, bill->vat};
}

struct ProposedCells {
    explicit ProposedCells(GridTable& grid)
        : price(Column::byField(grid, u"Fi")),
          proposed(Column::byField(grid, u"FiList")),
          inCurrency(Column::byField(grid, u"FiEx")) {}

    static QString shown(const Amount& amount) { return amount.isZero() ? QString() : amount.text(); }

    const Column price, proposed, inCurrency;
};

// The bill's rate, or else today's, which the field proposes in a new document.
Amount proposedRate(const DocumentCall& call, const std::optional<BilledVat>& vat) {
    const TZyColumn* field = call.form.MasterColumn.ColumnByField(vatRate);
    return vat ? vat->rate : field ? amountOrZero(field->Default) : Amount();
}

// The document has one rate of VAT, that of its first goods. The user is told of others that were billed at another.
void takeVat(const DocumentCall& call, int row, const std::optional<BilledVat>& vat, bool isFirst) {
    static constexpr Phrase needsOwnReturn{
        u"ارزش افزوده «%1» در فاکتورش %2٪ بود و اینجا %3٪ است: برگشت جداگانه‌ای می‌خواهد.",
        u"\"%1\" was billed with %2 % VAT, and this return has %3 %: it needs a return of its own.",
        u"ضريبة «%1» في فاتورته %2٪ وهي هنا %3٪: يحتاج إلى مرتجع خاص به."};
    if (isFirst) call.form.own<PurchaseVat>().isInvoicesCost = vat ? std::optional(vat->isCost) : std::nullopt;
    const Amount now = amountOrZero(call.header(vatRate)), proposed = proposedRate(call, vat);
    if (proposed == now || !call.hasHeader(vatRate) || call.state.typed.has(vatRate)) return;
    if (isFirst) return call.setHeader(vatRate, proposed.text());
    const QString name = Column::byField(call.grid(), u"MaterialName").text(row);
    if (vat) ShowAlert(needsOwnReturn.text().arg(name, proposed.text(), now.text()));
}

// Whether the row is the document's first goods.
bool isFirstItem(const DocumentCall& call, int row) {
    const Column item = Column::byField(call.grid(), u"MaterialCode");
    for (const int each : call.grid().dataRows())
        if (each != row && !item.text(each).isEmpty()) return false;
    return true;
}

void proposeForRow(const DocumentCall& call) {
    const int row = call.grid().currentRow();
    const ProposedCells cells(call.grid());
    const Proposal proposal = proposalFor(call, row, call.header(u"SubjectCode"));
    const QString before = cells.price.text(row);
    cells.proposed.set(row, ProposedCells::shown(proposal.price));
    call.run("SetFi", "1", "Fi", "FiList");
    const bool isPriced = cells.price.text(row) != before;
    if (isPriced) cells.inCurrency.set(row, ProposedCells::shown(proposal.inCurrency));
    if (isPriced || (leftCell() && leftCell()->changed)) takeVat(call, row, proposal.vat, isFirstItem(call, row));
}

// Prices a row anew whose pieces have been counted, unless its price was typed.
void proposeForCount(const DocumentCall& call) {
    const int row = call.grid().currentRow();
    const ProposedCells cells(call.grid());
    const Amount before = cells.price.amount(row);
    if (before.isZero() || before != cells.proposed.amount(row) || !cells.inCurrency.amount(row).isZero()) return;
    const QString price = ProposedCells::shown(proposalFor(call, row, call.header(u"SubjectCode")).price);
    cells.proposed.set(row, price);
    cells.price.set(row, price);
}

// Whether the rate of a stored return was typed before its save: neither the former party's bill nor the settings had
// proposed it.
bool wasVatTyped(const DocumentCall& call, int row, const QString& formerParty) {
    return call.state.FactorMode == FmEditMode &&
           amountOrZero(call.header(vatRate)) != proposedRate(call, proposalFor(call, row, formerParty).vat);
}

// Takes the VAT of a new return's first goods, since others may have stood above them.
void takeVatOfFirst(const DocumentCall& call) {
    if (call.state.FactorMode == FmEditMode) return;
    const Column item = Column::byField(call.grid(), u"MaterialCode"),
                 invoice = Column::byField(call.grid(), goodsFrom::invoice);
    const QString before = call.header(vatRate);
    bool isFirst = true;
    for (const int row : call.grid().dataRows()) {
        if (item.text(row).isEmpty()) continue;
        if (invoice.text(row).isEmpty())
            takeVat(call, row, proposalFor(call, row, call.header(u"SubjectCode")).vat, isFirst);
        if (std::exchange(isFirst, false) && call.header(vatRate) == before) return;
    }
}

// Proposes prices and VAT anew after the party or currency has changed. What was typed stays, and so do rows that come
// from an invoice.
void proposeAnew(const DocumentCall& call) {
    PricedFor& known = call.form.own<PricedFor>();
    const PricedFor now = PricedFor::of(call);
    const bool hasOtherParty = known.party != now.party;
    if (known == now) return takeVatOfFirst(call);
    if (hasOtherParty && !paidAsStored(call, storedHeader(call)).isZero()) return;
    const PricedFor before = std::exchange(known, now);
    const ProposedCells cells(call.grid());
    const Column item = Column::byField(call.grid(), u"MaterialCode"),
                 invoice = Column::byField(call.grid(), goodsFrom::invoice);
    const auto isProposed = [&](int row) {
        const QString price = cells.price.text(row), proposed = cells.proposed.text(row);
        // FiList has the proposed price, unless the document was loaded or its rate has changed. Then the proposal to
        // the former party is worked out again, to tell it from a typed price.
        return price.isEmpty() || (!proposed.isEmpty() && amountOrZero(price) == amountOrZero(proposed)) ||
               amountOrZero(price) == proposalFor(call, row, before.party).price;
    };
    const bool isAsStored = call.state.storedRows.changeOf(call.grid()) == StoredRows::Change::None;
    const QString vatBefore = call.header(vatRate);
    bool isFirst = true, takesVat = hasOtherParty, hasChanged = false;
    for (const int row : call.grid().dataRows()) {
        if (item.text(row).isEmpty()) continue;
        const bool decides = std::exchange(isFirst, false);  // over the document's VAT
        if (!invoice.text(row).isEmpty()) continue;
        if (decides && wasVatTyped(call, row, before.party)) takesVat = false;
        const Proposal proposal = proposalFor(call, row, now.party);
        if (takesVat) takeVat(call, row, proposal.vat, decides);
        if (!isProposed(row) ||
            (proposal.price == cells.price.amount(row) && proposal.inCurrency == cells.inCurrency.amount(row)))
            continue;
        cells.proposed.set(row, ProposedCells::shown(proposal.price));
        cells.price.set(row, ProposedCells::shown(proposal.price));
        cells.inCurrency.set(row, ProposedCells::shown(proposal.inCurrency));
        hasChanged = true;
    }
    if (hasChanged || call.header(vatRate) != vatBefore) call.run("EachRow", "1");
    // Prices that follow the party are no sign that the user has begun the next return over this one.
    if (isAsStored && call.state.FactorMode == FmEditMode) call.state.storedRows.note(call.grid());
}

}  // namespace

void priceNextReturn(DocumentCall& call) {
    if (!isReturn(call)) return;
    // Goods that were typed below the stored ones have their prices, but lack the VAT that the header has lost since.
    if (PricedFor& known = call.form.own<PricedFor>(); known == PricedFor::of(call)) known.party.clear();
    call.run("SetFiBilled", isOwedToUs(call) ? "M2" : "M3", "rows");
}

extern const Commands documentBilledPriceCommands = {
    {"SetFiBilled", In::Document,
     "item's column of today's price; \"rows\" for all that have the proposed one, \"count\" behind a typed quantity",
     "Goods that come back take what each piece came to on their party's last bills, and the VAT of the last one, or "
     "else today's price",
     [](DocumentCall& call) {
         call.p2 == u"rows" ? proposeAnew(call) : call.p2 == u"count" ? proposeForCount(call) : proposeForRow(call);
     }},
};
