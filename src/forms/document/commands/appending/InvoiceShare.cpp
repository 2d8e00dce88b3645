// Amounts of returned goods. A return of one invoice takes its share of what the other returns have left: amounts of
// the rows, discount, VAT, amount in currency. So no rounding is left over once everything has come back.
// Goods without an invoice may be in the same document, and take no share.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "catalog/formulas/Formula.h"
#include "forms/document/DocumentCall.h"
#include "forms/document/commands/Percentages.h"
#include "forms/document/saving/KeptAccounts.h"
#include "session/NumberFormat.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <cmath>

namespace {

const Amount grain(0.0005);

class InvoiceShare {
public:
    explicit InvoiceShare(DocumentCall& call) : m_call(call) {}

    void take() {
        const bool isOfOne = isOfOneInvoice();
        if (!m_rows.empty()) m_call.form.own<PurchaseVat>().isInvoicesCost.reset();
        if (!isOfOne) return;
        m_sold = linesWhere("LineId", ofInvoice());
        m_gone = linesWhere("LineTaken", otherReturns());
        for (const int row : m_rows) takeAmount(row);
        m_call.grid().CalCulateFooter();

        TZyQuery left = companyRecords(sql(
            "Select Sum(Part*Goods) As Goods,Sum(Part*Discount) As Discount,Sum(Part*Vat) As Vat,Sum(Part*InCurrency) As "
            "InCurrency,Max(Rate) As Rate,Max(Vat) As Charged,Max(VatCost) As VatCost,Count(*) As Papers From (Select 1 As "
            "Part,SumFactor As Goods,T0 As Discount,SumArzesh As Vat,C1Ex As InCurrency,ArzeshAfzoode As Rate,VatCost From "
            "Factor Where %c Union All Select -1,Goods,Discount,Vat,InCurrency,0,0 From ReturnedParts r "
            "Where %c) p",
            ofInvoice(), otherReturns()));
        const auto amount = [&](QStringView column) { return amountOrZero(left.text(column)); };
        if (!amount(u"Charged").isZero()) m_call.form.own<PurchaseVat>().isInvoicesCost = !amount(u"VatCost").isZero();
        const bool isLast = magnitude(countOf(m_sold) - countOf(m_gone)) <= grain && amount(u"Goods") == m_sum;
        if (isLast) takeCommission((amount(u"Papers") + Amount(double(m_rows.size()))) * unit());

        const bool isOwnDiscount = takeDiscount(amount(u"Discount"), amount(u"Goods"), isLast);
        const Amount net = m_sum - headerAmount(u"T0"), netLeft = amount(u"Goods") - amount(u"Discount"),
                     rate = headerAmount(u"ArzeshAfzoode");
        const bool isWhole = isLast && !isOwnDiscount;
        const Amount computed = net * rate / Amount(100);
        Amount vat = asInvoiced(computed + headerAmount(u"VatRest"));
        if (const Amount due = isWhole ? amount(u"Vat") : part(amount(u"Vat"), net, netLeft);
            (m_hasAllRows || isWhole) && rate == amount(u"Rate") && due >= Amount()) {
            vat = share(vat, due, isWhole);
            makeUp(u"VatRest", asInvoiced(computed) == vat ? Amount() : vat - computed);
        }
        const Amount inCurrency = (net + vat) / headerAmount(u"F46"), missing = amount(u"InCurrency") - inCurrency;
        makeUp(u"CurrencyRest", isWhole && !missing.rounded(2).isZero() ? missing : Amount());
    }

private:
    struct Line {
        QString item, name;
        // `invoiced`: only in a return, the row's last price that agreed with the invoice.
        Amount count, price, invoiced, amount, commission;
    };

    bool isOfOneInvoice() {
        const Column source = column(goodsFrom::invoice), item = column(u"MaterialCode");
        for (const int row : m_call.grid().dataRows()) {
            if (item.text(row).isEmpty()) continue;
            if (source.text(row).isEmpty()) {
                m_hasAllRows = false;
                continue;
            }
            const qint64 id = CleanTextToInt64(column(u"TakenFrom").text(row));
            if (!m_rows.empty() && (source.text(row) != m_invoice || isTwin(id))) return false;
            m_invoice = source.text(row);
            if (id != 0) m_id = id;
            m_rows.push_back(row);
        }
        return !m_rows.empty();
    }

    static std::vector<Line> linesWhere(const char* name, const QString& condition) {
        std::vector<Line> lines;
        TZyQuery rows = companyRecords(
            sql("Select MaterialCode,%i As Name,FCount,Fi,FiInvoiced,Price,Pursant From FactorRow r Where %c", name,
                condition));
        for (; !rows.atEnd(); rows.next()) {
            const auto amount = [&](QStringView column) { return amountOrZero(rows.text(column)); };
            lines.push_back({rows.text(0).trimmed(), rows.text(1).trimmed(), amount(u"FCount"), amount(u"Fi"),
                             amount(u"FiInvoiced"), amount(u"Price"), amount(u"Pursant")});
        }
        return lines;
    }

    static Amount countOf(const std::vector<Line>& lines) {
        Amount count;
        for (const Line& line : lines) count += line.count;
        return count;
    }

    // Works out a row's amount as its share of the invoice's. A price that the user has typed, as for damaged goods, is
    // this return's alone: the other returns share the invoice's amount as if it had been the usual price.
    void takeAmount(int row) {
        const Column amount = column(u"Price"), rest = column(u"AmountRest");
        Line own{.item = column(u"MaterialCode").text(row),
                 .name = column(u"LineTaken").text(row),
                 .count = column(u"FCount").amount(row),
                 .price = column(u"Fi").amount(row),
                 .invoiced = column(u"FiInvoiced").amount(row),
                 .amount = amount.amount(row),
                 .commission = column(u"Pursant").amount(row)};
        const auto isOfItem = [&](const Line& line) { return line.item == own.item; };
        const bool isNamed = std::ranges::count_if(m_sold, isOfItem) > 1 && amountOrZero(own.name) > Amount();
        const auto isMeant = [&](const Line& line) { return isOfItem(line) && (!isNamed || line.name == own.name); };
        Line sold;
        QList<Amount> prices;
        for (const Line& line : m_sold)
            if (isMeant(line)) {
                sold.count += line.count;
                sold.amount += line.amount;
                prices << line.price;
            }
        const auto isTyped = [&](const Line& line) {
            return line.price != line.invoiced && !prices.contains(line.price);
        };
        Line left = sold;
        for (const Line& line : m_gone)
            if (isMeant(line)) {
                left.count -= line.count;
                left.amount -= isTyped(line) ? part(sold.amount, line.count, sold.count) : line.amount;
            }
        const bool hasItsPrice = prices.contains(own.price);
        if (hasItsPrice && own.invoiced != own.price)
            StoredRows::keep(m_call.grid(), row, "FiInvoiced", (own.invoiced = own.price).text());

        const Amount cutBefore = rest.amount(row), product = own.count * own.price;
        if (isTyped(own)) {
            if (!cutBefore.isZero()) own.amount = asInvoiced(product);
        } else if (hasItsPrice && left.count >= own.count - grain && left.amount >= Amount()) {
            const bool isWhole = magnitude(left.count - own.count) <= grain;
            own.amount = share(own.amount, isWhole ? left.amount : part(left.amount, own.count, left.count), isWhole);
        }
        const bool isPlain = isTyped(own) || asInvoiced(product) == own.amount;
        if (!isPlain || !cutBefore.isZero())
            StoredRows::keep(m_call.grid(), row, "AmountRest", isPlain ? QString() : (own.amount - product).text());
        if (own.amount != amount.amount(row)) amount.set(row, FormatThousands(own.amount.text()));
        m_sum += own.amount;
        m_gone.push_back(own);
    }

    void takeCommission(Amount mostCut) const {
        const Column commission = column(u"Pursant");
        Amount missing;
        for (const Line& line : m_sold) missing += line.commission;
        for (const Line& line : m_gone) missing -= line.commission;
        if (!commission.exists() || missing.isZero() || magnitude(missing) > mostCut) return;
        const auto row =
            std::ranges::find_if(m_rows, [&](int each) { return commission.amount(each) + missing >= Amount(); });
        if (row != m_rows.end()) commission.set(*row, FormatThousands((commission.amount(*row) + missing).text()));
    }

    // Takes the share of the invoice's discount. A discount that the user has typed instead (F38, for goods worth F39)
    // grows and shrinks with the value of the goods; one that was typed as a percentage has its exact share of them
    // already. True: it was typed.
    bool takeDiscount(Amount discount, Amount goods, bool isLast) {
        const Amount now = headerAmount(u"T0"),
                     ofInvoice = discount < Amount()
                                     ? Amount()
                                     : share(now, isLast ? discount : part(discount, m_sum, goods), isLast);
        if (m_call.p1 == u"T0" || followsSum(m_call, u"T0")) {
            const bool isTyped = now != ofInvoice;
            m_call.setHeader(u"F38", isTyped ? now.text() : QString());
            m_call.setHeader(u"F39", isTyped ? m_sum.text() : QString());
        }
        const Amount typedFor = headerAmount(u"F39");
        const Amount own = typedFor.isZero() ? ofInvoice : asInvoiced(part(headerAmount(u"F38"), m_sum, typedFor));
        if (own != now) m_call.setHeader(u"T0", own.text());
        return !typedFor.isZero();
    }

    // An amount that differs from its share by rounding alone stays, unless nothing is left for a further return.
    static Amount share(Amount now, Amount due, bool isLast) {
        return isLast ? due : magnitude(now - due) < unit() ? now : asInvoiced(due);
    }

    // Large amounts are divided first, since their product may not fit into 128 bits.
    static Amount part(Amount amount, Amount of, Amount all) {
        const Amount large(1e12);
        return magnitude(amount) < large && magnitude(of) < large ? amount * of / all : amount * (of / all);
    }

    // Notes in `field` what a computed amount lacks of its share of the invoice. Later computations add it before they
    // cut decimals off.
    void makeUp(QStringView field, Amount missing) {
        if (headerAmount(field) != missing) m_call.setHeader(field, missing.isZero() ? QString() : missing.text());
    }

    static Amount unit() { return Amount(std::pow(10.0, -std::max(numberFormat().roundFactor, 0))); }
    static QString ofKind(int kind) { return sql("SanadYear=%n And SType=1 And AType=%n", session().ActiveYear, kind); }
    // Ids of other invoices with its number: users may number their own.
    QString twins() const { return sql("(Select OtherId From SameNumber Where FactorId=%n)", m_id); }
    bool isTwin(qint64 id) const {
        return id != m_id && companyQuery().ExecSQL(
                                 sql("Select FactorId From SameNumber Where FactorId=%n And OtherId=%n", m_id, id)) > 0;
    }
    QString ofInvoice() const {
        return sql("%c And FactorNum=%n And FactorId Not In %c", ofKind(m_call.form.AType - 1), m_invoice, twins());
    }
    // Condition for the rows of the invoice's other returns. "+0" keeps the server from searching by year and kind,
    // which far more rows share than the invoice's number.
    QString otherReturns() const {
        return sql(
            "r.FC17=%s And r.SanadYear+0=%n And r.SType+0=1 And r.AType+0=%n And r.FactorId<>%n And "
            "IsNull(r.TakenFrom,0) Not In %c",
            m_invoice, session().ActiveYear, m_call.form.AType, CleanTextToInt64(m_call.header(u"FactorId")), twins());
    }
    Amount headerAmount(QStringView field) const { return amountOrZero(m_call.header(field)); }
    Column column(QStringView field) const { return Column::byField(m_call.grid(), field); }

    DocumentCall& m_call;
    QString m_invoice;
    qint64 m_id = 0;  // 0: the rows only name its number
    std::vector<int> m_rows;
    bool m_hasAllRows = true;          // all rows of the document come from the invoice
    std::vector<Line> m_sold, m_gone;  // rows of the invoice; rows of its other returns, then this document's too
    Amount m_sum;                      // sum of this document's rows from the invoice
};

}  // namespace

extern const Commands documentInvoiceShareCommands = {
    {"CompleteReturn", In::Documents, "\"T0\" behind a typed discount",
     "What comes back of an invoice gets its share of what that still has: amounts, discount and VAT",
     [](DocumentCall& call) { InvoiceShare(call).take(); }},
};
