// What comes back is worth what each piece came to on its bill, free pieces among them, and has that bill's VAT and
// cost centre.
//
// Somebody has bought 100 bottles at 10, got 10 more free, and was billed without VAT. All 110 come back for 1,000, and
// five of them for 45; the return has no VAT, whatever the rate is today.
//
// The bill is the one that the return names, or else the party's newest one that charged for the item. If more pieces
// come back than it still has there, the others belong to the bills before it, also last year's: all that was billed
// never comes back for more. Pieces with serial numbers stand for themselves. Goods that the party was never billed for
// have today's price and VAT. The walk-in customer's have today's price, too, since his last one may have been somebody
// else's bargain, but the VAT of his last bill for them.
//
// Typed prices and a typed rate stay. So does all of a stored return that was paid when only its party is put right.
#include "forms/document/commands/prices/BilledPrices.h"

#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/PaperFields.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/payments/PaidAmounts.h"
#include "forms/document/commands/prices/CustomerPrices.h"
#include "forms/document/commands/prices/LastBill.h"
#include "forms/document/saving/KeptAccounts.h"
#include "session/Services.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

namespace {

const QString vatRate = QStringLiteral("ArzeshAfzoode");

struct Proposal {
    Amount price, inCurrency;  // `inCurrency`: price in foreign currency; 0: bill and return don't share one
    std::optional<BilledTerms> terms = {};  // nothing: the party was never billed for the item
};

struct Goods {
    static Goods in(const DocumentCall& call, int row) {
        return {Column::byField(call.grid(), u"MaterialCode").text(row),
                Column::byField(call.grid(), u"FC9").text(row)};
    }
    // What the first row with goods had when the return was read or saved.
    static Goods storedFirst(const DocumentCall& call) {
        const auto stored = [&](QStringView field) {
            return call.state.storedRows.cellOfFirstItem(call.grid(), Column::byField(call.grid(), field).index());
        };
        return {stored(u"MaterialCode"), stored(u"FC9")};
    }
    bool operator==(const Goods&) const = default;

    QString item, piece;  // `piece`: its serial number; "": none
};

enum class Counted { Now, AsStored };  // the pieces of rows, or of stored ones when they were last read or saved

// Price of the row's pieces, once their number is known.
std::optional<PiecePrice> priceByCount(const DocumentCall& call, int row, const PricedFor& whose, Counted counted) {
    const StoredRows& stored = call.state.storedRows;
    const Column items = Column::byField(call.grid(), u"MaterialCode"),
                 counts = Column::byField(call.grid(), u"FCount");
    const bool isAsStored = counted == Counted::AsStored && !stored.isNew(call.grid(), row);
    const Amount pieces =
        isAsStored ? amountOrZero(stored.storedCell(call.grid(), row, counts.index())) : counts.amount(row);
    if (pieces <= Amount() || !Column::byField(call.grid(), u"FC9").text(row).isEmpty()) return {};
    const QString item = items.text(row);
    Amount above = isAsStored ? stored.storedAbove(call.grid(), row, counts.index()) : Amount();
    for (const int each : call.grid().dataRows())
        if (!isAsStored && each < row && items.text(each) == item) above += counts.amount(each);
    return priceOfPieces(call, whose, item, above, pieces);
}

Proposal proposalFor(const DocumentCall& call, int row, const PricedFor& whose, Counted counted = Counted::Now) {
    const QString item = Column::byField(call.grid(), u"MaterialCode").text(row);
    const auto todaysPrice = [&] {
        return call.p1 == u"M3" ? customerPrice(whose.party, item)
                                : amountOrZero(codeTableValue("Material", call.p1, item));
    };
    if (isWalkIn(call, whose.party)) return {todaysPrice(), {}, walkInsTerms(call, whose.party, item)};
    const auto bill = lastBill(call, whose, item, Column::byField(call.grid(), u"FC9").text(row));
    if (!bill) return {todaysPrice(), {}};
    const Amount rate = amountOrZero(call.header(u"F46"));
    const bool isInCurrency = !rate.isZero() && !bill->currencyRate.isZero() && bill->currency == whose.currency;
    const auto byCount = priceByCount(call, row, whose, counted);
    if (!isInCurrency) return {byCount ? byCount->price : bill->price, {}, bill->terms};
    const Amount inCurrency =
        byCount ? byCount->inCurrency : (bill->price / bill->currencyRate).rounded(mostPriceDecimals);
    return {(inCurrency * rate).rounded(mostPriceDecimals), inCurrency, bill->terms};
}

struct ProposedCells {
    explicit ProposedCells(GridTable& grid)
        : price(Column::byField(grid, u"Fi")),
          proposed(Column::byField(grid, u"FiList")),
          inCurrency(Column::byField(grid, u"FiEx")) {}

    static QString shown(const Amount& amount) { return amount.isZero() ? QString() : amount.text(); }

    // False: the row has these prices already.
    bool set(int row, const Proposal& proposal) const {
        const bool isSame = price.amount(row) == proposal.price && inCurrency.amount(row) == proposal.inCurrency;
        if (isSame) return false;
        proposed.set(row, shown(proposal.price));
        price.set(row, shown(proposal.price));
        inCurrency.set(row, shown(proposal.inCurrency));
        return true;
    }

    const Column price, proposed, inCurrency;
};

// The bill's rate, or else today's, which the field proposes in a new document.
Amount proposedRate(const DocumentCall& call, const std::optional<BilledTerms>& terms) {
    const TZyColumn* field = call.form.MasterColumn.ColumnByField(vatRate);
    return terms ? terms->vatRate : field ? amountOrZero(field->Default) : Amount();
}

// The branch that has sold the goods loses their income again. Last year's bill may name a centre that is gone.
void takeCentre(const DocumentCall& call, const std::optional<BilledTerms>& terms) {
    const QString code = QStringLiteral("SubjectFreeCode"), name = QStringLiteral("SubjectFreeName");
    const TZyColumn* field = call.form.MasterColumn.ColumnByField(code);
    if (!field || !field->Visible() || call.state.FactorMode == FmEditMode || call.state.typed.has(code)) return;
    const bool isKnown = terms && !terms->centre.isEmpty() &&
                         codeTableValue("SubjectFree", name, terms->centre).trimmed() == terms->centreName;
    call.setHeader(code, isKnown ? terms->centre : QString());
    call.setHeader(name, isKnown ? terms->centreName : QString());
}

// A bill without VAT doesn't say whether VAT is a cost.
void noteWhetherCost(const DocumentCall& call, const std::optional<BilledTerms>& terms) {
    const bool isKnown = terms && !terms->vatRate.isZero();
    call.form.own<PurchaseVat>().isInvoicesCost = isKnown ? std::optional(terms->isVatCost) : std::nullopt;
}

// The document has the terms of its first goods' bill. The user is told of others that were billed at another rate.
void takeTerms(const DocumentCall& call, int row, const std::optional<BilledTerms>& terms, bool isFirst) {
    static constexpr Phrase needsOwnReturn{
        u"ارزش افزوده «%1» در فاکتورش %2٪ بود و اینجا %3٪ است: برگشت جداگانه‌ای می‌خواهد.",
        u"\"%1\" was billed with %2 % VAT, and this return has %3 %: it needs a return of its own.",
        u"ضريبة «%1» في فاتورته %2٪ وهي هنا %3٪: يحتاج إلى مرتجع خاص به."};
    if (isFirst) takeCentre(call, terms);
    if (isFirst) noteWhetherCost(call, terms);
    const Amount now = amountOrZero(call.header(vatRate)), proposed = proposedRate(call, terms);
    if (proposed == now || !call.hasHeader(vatRate) || call.state.typed.has(vatRate)) return;
    if (isFirst) return call.setHeader(vatRate, proposed.text());
    const QString name = Column::byField(call.grid(), u"MaterialName").text(row);
    if (terms) ShowAlert(needsOwnReturn.text().arg(name, proposed.text(), now.text()));
}

// Whether the row is the document's first goods.
bool isFirstItem(const DocumentCall& call, int row) {
    const Column item = Column::byField(call.grid(), u"MaterialCode");
    for (const int each : call.grid().dataRows())
        if (each != row && !item.text(each).isEmpty()) return false;
    return true;
}

// Whether the row's price is the one that was proposed for this party. FiList has that one, unless the document was
// loaded or its rate has changed. Then the proposal is worked out again, to tell it from a typed price.
bool hasProposedPrice(const DocumentCall& call, const ProposedCells& cells, int row, const PricedFor& whose) {
    const QString price = cells.price.text(row), proposed = cells.proposed.text(row);
    return price.isEmpty() || (!proposed.isEmpty() && amountOrZero(price) == amountOrZero(proposed)) ||
           amountOrZero(price) == proposalFor(call, row, whose, Counted::AsStored).price;
}

// Prices this row and those below it anew, since rows above may have got other pieces, or be gone: each takes what they
// leave of the bills. Typed prices stay, and so do rows that come from an invoice. `only`: item of the rows; "": all.
void proposeFrom(const DocumentCall& call, int first, const QString& only) {
    const PricedFor whose = PricedFor::of(call);
    const ProposedCells cells(call.grid());
    const Column item = Column::byField(call.grid(), u"MaterialCode"),
                 invoice = Column::byField(call.grid(), goodsFrom::invoice);
    bool hasOthers = false;
    for (const int row : call.grid().dataRows()) {
        if (row < first || !invoice.text(row).isEmpty() || !(only.isEmpty() || item.text(row) == only)) continue;
        if (cells.price.amount(row).isZero() || !hasProposedPrice(call, cells, row, whose)) continue;
        const bool isNew = cells.set(row, proposalFor(call, row, whose));
        hasOthers = hasOthers || (isNew && row > first);
    }
    if (hasOthers) call.run("EachRow", "1");
}

void proposeForRow(const DocumentCall& call) {
    const int row = call.grid().currentRow();
    const ProposedCells cells(call.grid());
    const Proposal proposal = proposalFor(call, row, PricedFor::of(call));
    const QString before = cells.price.text(row);
    cells.proposed.set(row, ProposedCells::shown(proposal.price));
    call.run("SetFi", "1", "Fi", "FiList");
    const bool isPriced = cells.price.text(row) != before;
    if (isPriced) cells.inCurrency.set(row, ProposedCells::shown(proposal.inCurrency));
    const bool isOtherItem = leftCell() && leftCell()->changed;
    if (isPriced || isOtherItem) takeTerms(call, row, proposal.terms, isFirstItem(call, row));
    if (isOtherItem) proposeFrom(call, row, {});
}

std::optional<BilledTerms> termsOfBill(const DocumentCall& call, const PricedFor& whose, const Goods& goods) {
    if (isWalkIn(call, whose.party)) return walkInsTerms(call, whose.party, goods.item);
    const auto bill = lastBill(call, whose, goods.item, goods.piece);
    return bill ? std::optional(bill->terms) : std::nullopt;
}

// Whether the rate of a stored return was typed before its save: neither the bill of its first goods nor the settings
// had proposed it.
bool wasVatTyped(const DocumentCall& call, const PricedFor& before) {
    return call.state.FactorMode == FmEditMode &&
           amountOrZero(call.header(vatRate)) !=
               proposedRate(call, termsOfBill(call, before, Goods::storedFirst(call)));
}

// Takes the terms of the return's first goods if others stood above them.
void takeTermsOfFirst(const DocumentCall& call) {
    const PricedFor whose = PricedFor::of(call);
    const Column invoice = Column::byField(call.grid(), goodsFrom::invoice);
    const QString before = call.header(vatRate);
    const bool isStored = call.state.FactorMode == FmEditMode;
    bool isFirst = true;
    for (const int row : call.grid().dataRows()) {
        const Goods goods = Goods::in(call, row);
        if (goods.item.isEmpty()) continue;
        if (isFirst && isStored && (goods == Goods::storedFirst(call) || wasVatTyped(call, whose))) return;
        if (invoice.text(row).isEmpty()) takeTerms(call, row, termsOfBill(call, whose, goods), isFirst);
        if (std::exchange(isFirst, false) && call.header(vatRate) == before) return;
    }
}

// Proposes prices and VAT anew after the party, the named invoice or the currency has changed. What was typed stays,
// and so do rows that come from an invoice.
void proposeAnew(const DocumentCall& call) {
    PricedFor& known = call.form.own<PricedFor>();
    const PricedFor now = PricedFor::of(call);
    const bool hasOtherBills = !known.hasBillsOf(now);
    if (known == now) {
        takeTermsOfFirst(call);
        return proposeFrom(call, 0, {});
    }
    if (hasOtherBills && !paidAsStored(call, storedHeader(call)).isZero()) return;
    const PricedFor before = std::exchange(known, now);
    const ProposedCells cells(call.grid());
    const Column item = Column::byField(call.grid(), u"MaterialCode"),
                 invoice = Column::byField(call.grid(), goodsFrom::invoice);
    const bool isAsStored = call.state.storedRows.changeOf(call.grid()) == StoredRows::Change::None;
    const QString vatBefore = call.header(vatRate);
    bool isFirst = true, takesVat = hasOtherBills, hasChanged = false;
    for (const int row : call.grid().dataRows()) {
        if (item.text(row).isEmpty()) continue;
        const bool decides = std::exchange(isFirst, false);  // over the document's VAT
        if (!invoice.text(row).isEmpty()) continue;
        if (decides && wasVatTyped(call, before)) takesVat = false;
        const Proposal proposal = proposalFor(call, row, now);
        if (takesVat) takeTerms(call, row, proposal.terms, decides);
        if (hasProposedPrice(call, cells, row, before) && cells.set(row, proposal)) hasChanged = true;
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

void noteVatOfNextReturn(const DocumentCall& call) {
    if (isReturn(call)) noteWhetherCost(call, termsOfBill(call, PricedFor::of(call), Goods::in(call, 1)));
}

extern const Commands documentBilledPriceCommands = {
    {"SetFiBilled", In::Document,
     "item's column of today's price; \"rows\" for all that have the proposed one, \"count\" behind a typed quantity",
     "Goods that come back take what each piece came to on their party's last bills, and VAT and cost centre of the last "
     "one, or else today's price",
     [](DocumentCall& call) {
         const int row = call.grid().currentRow();
         if (call.p2 == u"rows") return proposeAnew(call);
         if (call.p2 != u"count") return proposeForRow(call);
         proposeFrom(call, row, Column::byField(call.grid(), u"MaterialCode").text(row));
     }},
};
