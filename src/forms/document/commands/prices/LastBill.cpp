#include "forms/document/commands/prices/LastBill.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Formula.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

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

// An item's rows in one bill.
class Billed {
public:
    void add(const TZyQuery& row) {
        const auto billed = [&](QStringView field) { return amountOrZero(row.text(field)); };
        if (m_pieces.isZero()) m_price = billed(u"Fi");
        m_goods = billed(u"SumFactor");
        m_discount = billed(u"T0");
        m_hasOnePrice = m_hasOnePrice && billed(u"Fi") == m_price;
        m_pieces += billed(u"FCount");
        m_amount += billed(u"Price");
    }

    const Amount& pieces() const { return m_pieces; }
    // What the rows came to, less their share of the bill's discount.
    Amount amount() const { return hasDiscount() ? m_amount * ((m_goods - m_discount) / m_goods) : m_amount; }
    Amount each() const { return m_hasOnePrice && !hasDiscount() ? m_price : eachOf(amount(), m_pieces); }

private:
    bool hasDiscount() const { return !m_discount.isZero() && !m_goods.isZero(); }

    bool m_hasOnePrice = true;
    Amount m_price, m_pieces, m_amount;  // of the item
    Amount m_goods, m_discount;          // of the whole bill
};

Amount priceOf(TZyQuery& rows) {
    Billed bill;
    for (rows.first(); !rows.atEnd(); rows.next()) bill.add(rows);
    return bill.each();
}

// Number with its year in front, "1405/17", since numbers and ids begin anew in each year's books. A return names last
// year's invoices so, too.
QString withYear(const QString& number, const QString& year) {
    return number.isEmpty() || number.contains(u'/') ? number : year + u'/' + number;
}

// Pieces of an item that the party still has, by the bills that it got them with.
class StillThere {
public:
    // Currency and rate of the return; "": it has none.
    StillThere(const QString& currency, const Amount& rate) : m_currency(currency), m_rate(rate) {}

    void bring(const TZyQuery& row) {
        const QString id = inItsYear(row, u"FactorId");
        if (m_bills.empty() || m_bills.back().id != id) {
            const bool isInCurrency = row.text(u"ExchangeName").trimmed() == m_currency;
            m_bills.push_back({.id = id,
                               .number = inItsYear(row, u"FactorNum"),
                               .day = row.text(u"FactorDate"),
                               .rate = isInCurrency ? amountOrZero(row.text(u"F46")) : m_rate});
        }
        m_bills.back().billed.add(row);
    }
    void takeReturned(const TZyQuery& row) {
        take(amountOrZero(row.text(u"FCount")), row.text(u"FactorDate"), inItsYear(row, u"Invoice"));
    }

    struct Taken {
        Amount pieces, amount, inCurrency;
        std::optional<Amount> price;  // nothing: they came to different prices
    };
    // Takes pieces back that came on this day: those of the named bill first, then those of the newest ones. `invoice`:
    // its year and number; "": none is named.
    Taken take(const Amount& pieces, const QString& day, const QString& invoice = {}) {
        while (!m_bills.empty() && m_bills.back().left() <= Amount()) m_bills.pop_back();
        Taken taken;
        for (const bool isNamed : {true, false})
            for (auto bill = m_bills.rbegin(); bill != m_bills.rend() && taken.pieces < pieces; ++bill)
                if ((bill->number == invoice) == isNamed && bill->day <= day) takeFrom(*bill, pieces, taken);
        return taken;
    }

private:
    struct One {
        QString id, number, day;
        Amount rate;  // of the return's currency
        Billed billed = {};
        Amount back = {};  // pieces that have come back
        Amount left() const { return billed.pieces() - back; }
    };

    static void takeFrom(One& bill, const Amount& pieces, Taken& taken) {
        const Amount part = std::min(bill.left(), pieces - taken.pieces), each = bill.billed.each();
        if (part <= Amount() || each.isZero()) return;
        taken.price = taken.pieces.isZero() || taken.price == each ? std::optional(each) : std::nullopt;
        const Amount amount = part == bill.billed.pieces() ? bill.billed.amount() : part * each;
        taken.pieces += part;
        taken.amount += amount;
        if (!bill.rate.isZero()) taken.inCurrency += amount / bill.rate;
        bill.back += part;
    }

    static QString inItsYear(const TZyQuery& row, QStringView field) {
        return withYear(row.text(field).trimmed(), row.text(u"SanadYear"));
    }

    const QString m_currency;
    const Amount m_rate;
    std::vector<One> m_bills;  // the newest one last
};

BilledVat vatOf(const TZyQuery& bill) {
    return {amountOrZero(bill.text(u"ArzeshAfzoode")), !amountOrZero(bill.text(u"VatCost")).isZero()};
}

// All rows of the item in the party's newest bill that charged for it. The bill that has the piece, or that the return
// names, is preferred to newer ones. Of a piece only its own row is read.
TZyQuery rowsIn(const QString& books, const DocumentCall& call, const PricedFor& whose, const QString& item,
                const QString& piece) {
    const QString isSought = piece.isEmpty() ? sql("f.SanadYear=%n And f.FactorNum=%n",
                                                   whose.invoice.section(u'/', 0, 0), whose.invoice.section(u'/', 1))
                                             : sql("r.FC9=%s", piece);
    return companyRecords(sql(
        "Select b.*,r.FCount,r.Fi,r.Price From (Select Top 1 f.FactorId,f.SumFactor,f.T0,f.ExchangeName,f.F46,"
        "f.ArzeshAfzoode,f.VatCost,Case When %c Then 1 Else 0 End As IsSought From "
        "%i.dbo.Factor f Join %i.dbo.FactorRow r On r.FactorId=f.FactorId Where f.SubjectCode=%s And f.AType=%n And "
        "f.FactorDate<=%s And f.SType=1 And r.MaterialCode=%s And r.Fi>0 And r.FCount>0 Order By IsSought Desc,"
        "f.FactorDate Desc,f.FactorNum Desc,r.FacCode Desc) b Join %i.dbo.FactorRow r On r.FactorId=b.FactorId And "
        "r.MaterialCode=%s And r.FCount>0 And (b.IsSought=0 Or %s='' Or r.FC9=%s)",
        isSought, books, books, whose.party, call.form.AType - 1, call.header(u"FactorDate"), item, books, item, piece,
        piece));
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

PricedFor PricedFor::of(const DocumentCall& call) {
    return {call.header(u"SubjectCode"), withYear(call.header(u"F37"), session().ActiveYear),
            call.header(u"ExchangeName")};
}

std::optional<Bill> lastBill(const DocumentCall& call, const PricedFor& whose, const QString& item,
                             const QString& piece) {
    TZyQuery rows = rowsIn(DmHesab().connection().catalog(), call, whose, item, piece);
    const auto isFound = [&](const TZyQuery& found) {
        const bool isAny = piece.isEmpty() && whose.invoice.isEmpty();
        return !found.atEnd() && (isAny || found.integer(u"IsSought") == 1);
    };
    if (const QString books = isFound(rows) ? QString() : lastYearsName(call); !books.isEmpty()) {
        TZyQuery lastYears = rowsIn(books, call, whose, item, piece);
        if (rows.atEnd() || isFound(lastYears)) rows = std::move(lastYears);
    }
    if (rows.atEnd()) return {};
    const Amount price = priceOf(rows);
    rows.first();
    return Bill{price, vatOf(rows), rows.text(u"ExchangeName").trimmed(), amountOrZero(rows.text(u"F46"))};
}

std::optional<PiecePrice> priceOfPieces(const DocumentCall& call, const PricedFor& whose, const QString& item,
                                        const Amount& above, const Amount& pieces) {
    const int returns = call.form.AType, bills = returns - 1;
    const auto papersIn = [&](const QString& books, const QString& but) {
        return sql(
            "Select f.SanadYear,f.FactorId,f.FactorNum,f.FactorDate,f.AType,f.SumFactor,f.T0,f.ExchangeName,f.F46,"
            "r.FCount,r.Fi,r.Price,IsNull(NullIf(r.FC17,''),f.F37) As Invoice From %i.dbo.Factor f Join "
            "%i.dbo.FactorRow r On r.FactorId=f.FactorId Where f.SubjectCode=%s And f.SType=1 And f.AType In (%n,%n) "
            "And f.FactorId<>%n And r.MaterialCode=%s And r.FCount>0",
            books, books, whose.party, bills, returns, but, item);
    };
    const QString lastYears = lastYearsName(call),
                  before = lastYears.isEmpty() ? QString() : papersIn(lastYears, "0") + " Union All ",
                  own = QString::number(CleanTextToInt64(call.header(u"FactorId")));
    StillThere goods(whose.currency, amountOrZero(call.header(u"F46")));
    TZyQuery rows =
        companyRecords(before + papersIn(DmHesab().connection().catalog(), own) + " Order By FactorDate,FactorId");
    for (; !rows.atEnd(); rows.next()) rows.integer(u"AType") == bills ? goods.bring(rows) : goods.takeReturned(rows);
    const QString day = call.header(u"FactorDate");
    goods.take(above, day, whose.invoice);
    const StillThere::Taken taken = goods.take(pieces, day, whose.invoice);
    if (taken.pieces.isZero()) return {};
    return PiecePrice{taken.price ? *taken.price : eachOf(taken.amount, taken.pieces),
                      (taken.inCurrency / taken.pieces).rounded(mostPriceDecimals)};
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
