// What comes back of an invoice in parts is cut to whole amounts each time. The return that completes it takes what the
// others leave, to the rial, also when an earlier one is corrected last: who gave all back owes nothing.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Formula.h"
#include "forms/document/DocumentCall.h"
#include "session/NumberFormat.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <cmath>

namespace {

// Gives the return that completes an invoice the difference between the invoice and its other
// returns, so that the parts add up to the whole. It first collects the document's rows, then
// checks per item that nothing stays open; a failed check leaves the document untouched. Only then
// are commission, row amount, discount, VAT and currency adjusted, in that order, each within a
// limit for what rounding can explain. The two checks fill the fields that the later steps read,
// so they must run first.
class LastReturn {
public:
    explicit LastReturn(DocumentCall& call) : m_call(call) {}

    void takeWhatIsLeft() {
        // The order matters: the second check needs the invoice number and the quantities that the
        // first one gathers.
        if (!isOfOneInvoice() || !completesIt()) return;
        TZyQuery left = companyQuery();
        // The invoice counts as +1 and each other return as -1, so every sum is what is left.
        // Returns are picked by FactorId, so one with several rows still counts once in Papers.
        left.ExecSQL(sql(
            "Select Sum(Part*SumFactor) As Goods,Sum(Part*IsNull(T0,0)) As Discount,Sum(Part*IsNull(SumArzesh,0)) "
            "As Vat,Sum(Part*IsNull(C1Ex,0)) As InCurrency,Count(*) As Papers From (Select 1 As Part,f.* From Factor "
            "f Where %c And FactorNum=%n Union All Select -1,f.* From Factor f Where FactorId In (Select r.FactorId "
            "From FactorRow r Where %c)) p",
            ofKind(m_call.form.AType - 1), m_invoice, otherReturns()));
        const auto amount = [&](QStringView column) { return amountOrZero(left.text(column)); };
        const int decimals = std::max(numberFormat().roundFactor, 0);
        // Each paper may be off by one unit, and each row here by one more. With no decimals, an
        // invoice, two other returns and two rows here give mostCut 3 and mostInRows 5.
        const Amount unit(std::pow(10.0, -decimals)), mostCut = amount(u"Papers") * unit,
                                                      mostInRows = mostCut + Amount(double(m_rows.size())) * unit;
        takeCommission(mostInRows);

        // More than was cut off is a price, a discount or a rate of its own.
        const Amount missing = amount(u"Goods") - m_sum;
        if (magnitude(missing) > mostInRows) return;
        addToFirstRow(missing);
        // Stopping here also leaves VAT and currency alone, since both are worked out from the net
        // after this discount.
        if (magnitude(amount(u"Discount") - headerAmount(u"T0")) > mostCut) return;
        takeDiscount(amount(u"Discount"), amount(u"Goods"));
        const Amount net = amount(u"Goods") - amount(u"Discount"), vat = amount(u"Vat");
        makeUp(u"VatRest", vat, net * headerAmount(u"ArzeshAfzoode") / Amount(100), mostCut, asInvoiced);
        // A zero rate would be a divisor. The limit is 0.01 per paper, because this amount is cut
        // to two decimals whatever the session's rounding.
        if (const Amount course = headerAmount(u"F46"); !course.isZero())
            makeUp(u"CurrencyRest", amount(u"InCurrency"), (net + vat) / course, amount(u"Papers") / Amount(100),
                   [](Amount value) { return value.rounded(2); });
    }

private:
    bool isOfOneInvoice() {
        const Column source = column(u"FC17"), item = column(u"MaterialCode");
        for (const int row : m_call.grid().dataRows()) {
            if (item.text(row).isEmpty()) continue;
            if (source.text(row).isEmpty() || (!m_rows.empty() && source.text(row) != m_invoice)) return false;
            m_invoice = source.text(row);
            m_rows.push_back(row);
            // Adds up, since an item may stand in several rows: 3 and 4 make 7.
            m_back[item.text(row)] += column(u"FCount").amount(row);
            m_sum += column(u"Price").amount(row);
        }
        return !m_rows.empty();
    }

    bool completesIt() {
        TZyQuery left = companyQuery();
        left.ExecSQL(
            sql("Select MaterialCode,Sum(Part*FCount) As Rest,Sum(Part*IsNull(Pursant,0)) As Commission From (Select 1 "
                "As Part,MaterialCode,FCount,Pursant From FactorRow Where %c And FactorNum=%n Union All Select "
                "-1,MaterialCode,FCount,Pursant From FactorRow r Where %c) p Group By MaterialCode",
                ofKind(m_call.form.AType - 1), m_invoice, otherReturns()));
        const Amount grain(0.0005);
        for (; !left.atEnd(); left.next()) {
            // An item that isn't in this document counts as 0 here, so it passes only if other
            // returns brought all of it back. With 10 sold and 6 returned elsewhere, this document
            // must hold 4.
            if (magnitude(amountOrZero(left.text(1)) - m_back.value(left.text(0).trimmed())) > grain) return false;
            m_commission += amountOrZero(left.text(2));
        }
        return true;
    }

    void takeCommission(Amount mostCut) const {
        const Column commission = column(u"Pursant");
        Amount missing = m_commission;
        for (const int row : m_rows) missing -= commission.amount(row);
        if (!commission.exists() || missing.isZero() || magnitude(missing) > mostCut) return;
        // The whole difference goes to one row, the first that it doesn't make negative. With -2
        // missing and commissions of 1 and 5, the second row becomes 3.
        const auto row =
            std::ranges::find_if(m_rows, [&](int each) { return commission.amount(each) + missing >= Amount(); });
        if (row != m_rows.end()) commission.set(*row, FormatThousands((commission.amount(*row) + missing).text()));
    }

    void addToFirstRow(Amount missing) {
        if (missing.isZero()) return;
        const int row = m_rows.front();
        // AmountRest holds what the amount has beyond quantity times price: 3 at 33 with 1 missing
        // gives 100 and a rest of 1.
        const Amount amount = column(u"Price").amount(row) + missing,
                     cut = amount - column(u"FCount").amount(row) * column(u"Fi").amount(row);
        StoredRows::keep(m_call.grid(), row, "AmountRest", cut.isZero() ? QString() : cut.text());
        column(u"Price").set(row, FormatThousands(amount.text()));
        m_call.grid().CalCulateFooter();
    }

    // The script that works it out, as its share of a former rest (F38 on F39), runs once more when a save leaves the
    // cell.
    void takeDiscount(Amount discount, Amount goods) {
        const Amount restOn = headerAmount(u"F39"), share = asInvoiced(headerAmount(u"F38") * goods / restOn);
        // A matching T0 isn't enough while F39 is filled, since the share computed from it must
        // give the same discount. Otherwise F38 and F39 become the discount and goods left, whose
        // share is that discount.
        if (headerAmount(u"T0") == discount && (restOn.isZero() || share == discount)) return;
        for (const QStringView field : {u"T0", u"F38"}) m_call.setHeader(field, discount.text());
        m_call.setHeader(u"F39", goods.text());
    }

    // `field` is what the script adds to the computed amount before it is cut.
    void makeUp(QStringView field, Amount wanted, Amount computed, Amount most, Amount (*cut)(Amount)) {
        // A rest that already leads to the wanted amount stays. Otherwise the new one replaces it:
        // 10 wanted and 9.4 computed gives 0.6.
        if (cut(computed + headerAmount(field)) == wanted || magnitude(wanted - computed) > most) return;
        m_call.setHeader(field, (wanted - computed).text());
    }

    static QString ofKind(int kind) { return sql("SanadYear=%n And SType=1 And AType=%n", session().ActiveYear, kind); }
    // "+ 0" makes the server search by the invoice's number.
    QString otherReturns() const {
        // Leaves out this document's own saved rows, which would otherwise be subtracted as
        // another return. Queries that use this must name FactorRow "r".
        return sql("r.FC17=%s And r.SanadYear+0=%n And r.SType+0=1 And r.AType+0=%n And r.FactorId<>%n", m_invoice,
                   session().ActiveYear, m_call.form.AType, CleanTextToInt64(m_call.header(u"FactorId")));
    }
    Amount headerAmount(QStringView field) const { return amountOrZero(m_call.header(field)); }
    Column column(QStringView field) const { return Column::byField(m_call.grid(), field); }

    DocumentCall& m_call;
    QString m_invoice;
    std::vector<int> m_rows;
    QHash<QString, Amount> m_back;  // by item
    // Sum of this document's row amounts before any correction, and the commission that the other
    // returns leave.
    Amount m_sum, m_commission;
};

}  // namespace

// Each call needs a new object, because the rows and sums only grow.
extern const Commands documentLastReturnCommands = {
    {"CompleteReturn", In::Documents, "",
     "A return that brings back the last of its invoice takes what other returns have left of its amounts",
     [](DocumentCall& call) { LastReturn(call).takeWhatIsLeft(); }},
};
