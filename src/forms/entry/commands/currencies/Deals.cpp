// The rows of an exchange office (dealRow). BedF14 and BedF33 to BedF35 hold what the shop's own form puts there.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/loading/RecordsByKey.h"
#include "catalog/PaperFields.h"
#include "catalog/formulas/Formula.h"
#include "forms/entry/EntryCall.h"
#include "session/Services.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

using sqlserver::withPersianLetters;

// Names compared with == must pass through here first, or stray spaces and differing letter forms
// would split one currency in two.
QString nameIn(const QString& text) {
    return withPersianLetters(text.trimmed());
}

// A zero divisor gives 0 instead of infinity or NaN, so an empty row shows a plain 0. Where a
// missing rate must stop the script, dividedOrRefused is used instead.
double divided(double dividend, double divisor) {
    return divisor == 0 ? 0 : dividend / divisor;
}

// Throws before the caller has written its target, which therefore keeps its old value when the
// rate is 0.
double dividedOrRefused(double dividend, double divisor) {
    static constexpr Phrase noRate{u"نرخ نمی‌تواند صفر باشد", u"The rate can't be 0",
                                   u"لا يمكن أن يكون السعر صفرا"};
    if (divisor == 0) throw ScriptError(noRate);
    return dividend / divisor;
}

// The default, rate 0 and no multiplying, also stands for a currency without a valid Sorting.
// orient then treats the known rate as below 1.
struct CrossRate {
    double rate = 0;
    bool multiplies = false;

    // Divides, or the other way round, so that the rate lies on the same side of 1 as the known rate.
    double orient(double dividend, double divisor) const {
        // With a known rate of 70, 2 and 140 give 0.014, which is on the wrong side of 1, so the
        // result is 140 / 2 = 70. A known rate of exactly 1 turns nothing round. The test for a
        // zero dividend keeps the second division from dividing by it.
        const double ratio = divided(dividend, divisor);
        return dividend != 0 && ((rate > 1 && ratio < 1) || (rate < 1 && ratio > 1)) ? divisor / dividend : ratio;
    }
};

class Currencies {
public:
    QString text(const QString& currency, QStringView field) {
        return m_rows.text(currency.trimmed(), field).trimmed();
    }
    bool has(const QString& currency) { return m_rows.first(currency.trimmed()) != nullptr; }

    // What the row of `holder` says of `currency`.
    CrossRate cross(const QString& currency, const QString& holder) {
        // The Sorting of the currency picks the column in the holder's row: 3 reads ArzMabEx3 and
        // NArzMabEx3. Text that is no number becomes 0 and so falls out of the range with the
        // other invalid places.
        const int place = text(currency, u"Sorting").toInt();
        if (place < 1 || place > 8) return {};
        return {CleanTextToReal(text(holder, QStringLiteral("ArzMabEx%1").arg(place))),
                text(holder, QStringLiteral("NArzMabEx%1").arg(place)) == u"1"};
    }

    // Throws for an unknown currency, where cross would quietly go on with a rate of 0.
    void require(const QString& currency) {
        static constexpr Phrase unknown{u"ارز «%1» تعریف نشده است", u"There is no currency \"%1\"",
                                        u"العملة «%1» غير معرفة"};
        if (!has(currency)) throw ScriptError(unknown.text().arg(currency));
    }

private:
    RecordsByKey m_rows{"Select * From ExchangeBasic", u"ExchangeName"};
};

// The base currency. "": none is set, and the user was told.
QString baseCurrency(const EntryCall& call) {
    static constexpr Phrase noBase{u"ارز پایه ، تعیین نشده است ، با پشتیبانی تماس بگیرید", u"No base currency is set",
                                   u"لم تحدد العملة الأساسية"};
    // A base currency that isn't active doesn't count here, whereas gainOfDeal accepts it. The
    // commands that call this change nothing when the result is empty.
    const QString base =
        call.books()
            .ExecSQLScaler("Select ExchangeName From ExchangeBasic Where BaseCurrency=1 And Active=1", "ExchangeName")
            .trimmed();
    if (base.isEmpty()) ShowInfoBox(noBase);
    return base;
}

// One deal, read either from a grid row or from a stored voucher line: `in` is what the office
// receives, `out` what it pays.
struct Deal {
    QString in, out;
    Amount units, paid, held;                  // of `in`, of `out`, of `in` after the deal
    double rate = 0, rateOut = 0, rateIn = 0;  // a ratio needs more decimals than an amount has
    bool counts = true;                        // a deal has two voucher lines; the debit one stands for it
};

// Grid rows and stored lines share this one mapping and differ only in the reader passed in.
// Currency names are unified here, so later code can compare them directly.
Deal dealOf(const std::function<QString(const QString& field)>& read) {
    const auto amount = [&](const QString& field) { return amountOrZero(read(field)); };
    const auto rate = [&](const QString& field) { return CleanTextToReal(read(field)); };
    return {.in = nameIn(read(dealRow::currencyIn)),
            .out = nameIn(read(dealRow::currencyOut)),
            .units = amount(dealRow::unitsIn),
            .paid = amount(dealRow::unitsOut),
            .held = amount(dealRow::heldIn),
            .rate = rate(dealRow::rate),
            .rateOut = rate(dealRow::averageOut),
            .rateIn = rate(dealRow::averageIn)};
}

// Reads the cells as they are now, so a Deal taken before a write to the row is out of date
// afterwards.
Deal dealInRow(const EntryCall& call, int row) {
    return dealOf([&](const QString& field) { return call.grid().GetByName(field, row); });
}

// Takes the lines of the same SType whose F1 lies below the number in the current row, with the
// currency on either side. They come oldest first, and both callers rely on that: one walks back
// from the end, the other takes the last line as the latest deal.
std::vector<Deal> earlierDeals(const EntryCall& call, const QString& currency) {
    TZyQuery lines = call.books();
    lines.ExecSQL(sql(
        "Select F2,F12,F18,F20,F28,F46,F47,F49,BedehkarEx From Documents Where SType=%n And F1<%s And (F18=%u Or F2=%u) Order By SanadDate,DocCode",
        call.form.SType, call.grid().GetByName(dealRow::number, call.row()), currency, currency));
    std::vector<Deal> deals;
    for (; !lines.atEnd(); lines.next()) {
        // The table's columns have the grid's field names without the leading "Bed": BedF18 is
        // read from F18.
        deals.push_back(dealOf([&](const QString& field) { return lines.text(field.mid(qstrlen("Bed"))); }));
        // Without this mark a stored deal would be summed twice. The other line stays in the list
        // and is merely left out of the sums.
        deals.back().counts = lines.number(u"BedehkarEx") > 0;
    }
    return deals;
}

// The list is taken by value, so the grid rows 1 to lastRow are added to a copy and the caller's
// history stays as it was. A lastRow of 0 gives the stored deals alone. 100 received and 30 paid
// out leave 70.
Amount holding(const EntryCall& call, std::vector<Deal> deals, const QString& currency, int lastRow) {
    for (int row = 1; row <= lastRow; ++row) deals.push_back(dealInRow(call, row));
    Amount units;
    for (const Deal& deal : deals) {
        if (deal.counts && deal.in == currency) units += deal.units;
        if (deal.counts && deal.out == currency) units -= deal.paid;
    }
    return units;
}

void setNumber(const EntryCall& call, QStringView column, double value) {
    call.grid().SetByName(column, call.row(), numberText(value));
}

// Writes the Amount's own text, without the detour through double that setNumber takes for rates.
void setHolding(const EntryCall& call, QStringView column, Amount units) {
    call.grid().SetByName(column, call.row(), units.text());
}

// What is held of the foreign currency is what was bought last.
void valueByLatestLots(EntryCall& call) {
    const QString base = nameIn(baseCurrency(call));
    if (base.isEmpty()) return;
    const Deal deal = dealInRow(call, call.row());
    // The side that isn't the base currency. It is empty when both sides are the base or neither
    // is; the average then normally comes out as 0.
    const QString foreign = deal.in == base    ? (deal.out == base ? QString() : deal.out)
                            : deal.out == base ? deal.in
                                               : QString();
    // When the row sells the foreign currency, deal.in is the base, so this history is that of the
    // base currency. That is why the sums and the loop below compare with `foreign` again.
    const std::vector<Deal> history = earlierDeals(call, deal.in);
    Currencies currencies;
    // Comes before the first write to the grid, so an unknown currency leaves the row untouched.
    currencies.require(deal.out);

    // Starts as the stock from stored deals, before any row of the grid. The grid's own purchases
    // up to this row then enter the cost in full, and the stored lots fill up what `uncovered`
    // asks for.
    Amount cost, units, uncovered = holding(call, history, foreign, 0);
    for (int row = 1; row <= call.row(); ++row) {
        const Deal typed = dealInRow(call, row);
        if (typed.in != foreign) continue;
        cost += typed.paid;
        units += typed.units;
    }
    // Walks from the newest purchase backwards until the stock is covered. With lots of 100 for
    // 7000 and later 50 for 3600, and 70 sold since, 80 are uncovered: the last lot gives 50 for
    // 3600, the earlier one 30 for 2100, so the average is 5700 / 80 = 71.25.
    for (auto lot = history.rbegin(); lot != history.rend() && uncovered > Amount(); ++lot) {
        if (!lot->counts || lot->in != foreign) continue;
        const Amount taken = std::min(lot->units, uncovered);
        // A lot that is used up whole brings its exact price without rounding. This branch also
        // catches a lot of 0 units, which would otherwise be a divisor of 0.
        cost += taken == lot->units ? lot->paid : lot->paid * taken / lot->units;
        units += taken;
        uncovered -= taken;
    }
    const CrossRate cross = currencies.cross(deal.out, deal.in);
    const double average = cross.orient(cost.toDouble(), units.toDouble()), paid = deal.paid.toDouble();
    // Where the rate multiplies, 100 paid out at 72 with an average of 71.25 gain 75. Otherwise
    // both rates divide: 1000 at 0.01 against 0.0125 is 100000 - 80000 = 20000.
    const double gain =
        cross.multiplies ? paid * (deal.rate - average) : divided(paid, deal.rate) - divided(paid, average);
    // Includes the current row, unlike the stock used for the cost above.
    setHolding(call, dealRow::heldIn, holding(call, history, foreign, call.row()));
    setNumber(call, dealRow::average, average);
    // A gain arises when the foreign currency goes out; a purchase leaves the cell alone. A
    // missing rate or average gives 0, not a gain worked out from half the figures.
    if (deal.out == foreign) setNumber(call, dealRow::gain, deal.rate == 0 || average == 0 ? 0 : gain);
}

// The rate of a currency after its last deal; the very first one is asked for.
void carryRate(const EntryCall& call, QStringView column, const QString& currency, const QString& base, double stored,
               const Deal& last, double lotRate) {
    static constexpr Phrase question{u" نرخ تمام شد %1 به %2 را وارد نمایید ", u"What did %1 cost in %2?",
                                     u"ما تكلفة %1 بـ %2؟"},
        label{u"نرخ", u"Rate", u"السعر"};
    // A sale leaves the average as it was, so the old rate is carried on. A purchase mixes the
    // stock before it with the new lot: 100 held at 70 and 50 bought at 73 give (3650 + 7000) /
    // 150 = 71. Without a stored rate the user is asked, unless the cell already holds one, so
    // running the command again doesn't repeat the question.
    if (stored != 0)
        setNumber(call, column,
                  last.out == currency ? last.rateOut
                                       : divided(last.units.toDouble() * lotRate + last.held.toDouble() * last.rateIn,
                                                 (last.held + last.units).toDouble()));
    else if (CleanTextToReal(call.grid().GetByName(column, call.row())) == 0)
        call.grid().SetByName(column, call.row(),
                              latinDigits(askValue(question.text().arg(currency, base), label)).trimmed());
}

void valueByRunningAverage(EntryCall& call) {
    const QString base = baseCurrency(call);
    if (base.isEmpty()) return;
    Currencies currencies;
    // True when one of the two currencies is multiplied by its rate to the base and the other
    // divided.
    const auto differInDirection = [&](const Deal& deal) {
        return currencies.cross(deal.out, base).multiplies != currencies.cross(deal.in, base).multiplies;
    };
    Deal deal = dealInRow(call, call.row());
    currencies.require(deal.in);
    const std::vector<Deal> ofOut = earlierDeals(call, deal.out), ofIn = earlierDeals(call, deal.in);
    // Without earlier deals an empty Deal stands in. Its rates are 0, which is what makes
    // carryRate ask the user.
    const Deal lastOut = ofOut.empty() ? Deal() : ofOut.back(), lastIn = ofIn.empty() ? Deal() : ofIn.back();
    carryRate(call, dealRow::averageOut, deal.out, base, lastOut.rateOut, lastOut,
              differInDirection(lastOut) ? divided(lastOut.rate, lastOut.rateOut) : lastOut.rate * lastOut.rateOut);
    carryRate(call, dealRow::averageIn, deal.in, base, lastIn.rateIn, lastIn, lastIn.rate * lastIn.rateOut);
    // The stock stops at the row before this one. carryRate depends on that when a later deal
    // reads the figure back, because it adds the deal's own units to it.
    setHolding(call, dealRow::heldOut, holding(call, ofOut, deal.out, call.row() - 1));
    setHolding(call, dealRow::heldIn, holding(call, ofIn, deal.in, call.row() - 1));

    // Read again because carryRate has just put the two average rates into the row; the copy from
    // above still has the old ones.
    deal = dealInRow(call, call.row());
    // Rates of opposite direction are multiplied. Otherwise their ratio is turned to the side of 1
    // where the stored cross rate lies: 70 and 280 give 4 when that rate is above 1, else 0.25.
    const double average = differInDirection(deal) ? deal.rateOut * deal.rateIn
                                                   : currencies.cross(deal.in, base).orient(deal.rateOut, deal.rateIn);
    setNumber(call, dealRow::average, average);
    setNumber(call, dealRow::gain, (deal.rate - average) * deal.paid.toDouble());
}

// Without a base currency the value keeps what it had.
void nameBase(EntryCall& call) {
    if (const QString base = baseCurrency(call); !base.isEmpty()) call.setValue(call.p1, base);
}

void sidesInBase(EntryCall& call) {
    static constexpr Phrase needsBase{u"یک طرف باید حتما ارز پایه باشد ردیف #  %1",
                                      u"One side must be the base currency: row %1",
                                      u"يجب أن يكون أحد الطرفين العملة الأساسية: السطر %1"};
    const QString base = nameIn(baseCurrency(call));
    QStringList faulty;
    // Row 0 is skipped. The test for a base currency sits in the loop condition, so without one no
    // row is changed or reported.
    for (int row = 1; row < call.grid().rowCount() && !base.isEmpty(); ++row) {
        const auto cell = [&](QStringView field) { return call.grid().GetByField(field, row); };
        // The side in the base currency has the rate 1 by definition, its amount is the amount in
        // base, and the other side takes the rate of the deal.
        const auto takeSide = [&](QStringView amount, QStringView ownRate, QStringView otherRate) {
            call.grid().SetByField(ownRate, row, "1");
            call.grid().SetByField(dealRow::unitsInBase, row, cell(amount));
            call.grid().SetByField(otherRate, row, cell(dealRow::rate));
        };
        if (nameIn(cell(dealRow::currencyOut)) == base)
            takeSide(dealRow::unitsOut, dealRow::baseRateOut, dealRow::baseRateIn);
        // Runs second, so if both sides are the base currency the amount that came in is the one
        // that stays.
        if (nameIn(cell(dealRow::currencyIn)) == base)
            takeSide(dealRow::unitsIn, dealRow::baseRateIn, dealRow::baseRateOut);
        // In a blank row both cells are empty and therefore equal, which keeps it out of the
        // report.
        if (cell(dealRow::unitsOut) != cell(dealRow::rate) && cell(dealRow::unitsInBase).isEmpty())
            faulty << needsBase.text().arg(row);
    }
    if (!faulty.isEmpty()) ShowInfoBox(faulty.join(u'\n'));
}

// For what is multiplied or divided by a rate.
double numberNamed(const Call& call, const QString& name) {
    return CleanTextToReal(call.value(name));
}

// Rounds at the very end, after the calculation has run in double or Amount.
void setAmount(const Call& call, const QString& name, Amount amount) {
    call.setValue(name, asInvoiced(amount).text());
}

// An unknown currency leaves the target as it is.
void takeRate(Call& call) {
    Currencies currencies;
    if (currencies.has(call.value(call.p1)))
        call.setValue(call.p2, currencies.text(call.value(call.p1), u"ExchangeCode"));
}

struct DollarRule {
    bool sells = false;
    bool atStoredRate = false;  // false: at the rate in the first value
};

void convertToDollars(Call& call, const DollarRule& rule) {
    const QString dollar = QStringLiteral("دالر");
    // The first parameter names four values, in the order of `conversion`: rate, currency, amount,
    // target. The indexes below depend on that order.
    const Items names = itemsOf(call.p1, u"-");
    const QString currency = call.value(names[1]);
    const CrossRate cross = Currencies().cross(currency, dollar);
    const double rate = rule.atStoredRate ? cross.rate : numberNamed(call, names[0]),
                 amount = (rule.sells ? -1 : 1) * numberNamed(call, names[2]);
    // 7000 at a rate of 70 that doesn't multiply become 100, and -100 for a sale.
    setAmount(call, names[3], Amount(cross.multiplies ? amount * rate : dividedOrRefused(amount, rate)));
    if (rule.sells && !rule.atStoredRate) setAmount(call, "BedF35", -amountOrZero(call.value("BedF35")));
    // For the currency that the deal brings in, the stored rate gives way to the row's average:
    // the target is overwritten with the average times BedF33, divided by the units in. The
    // conversion above has still run, so a stored rate of 0 that would divide is refused even
    // here.
    if (!rule.atStoredRate || nameIn(currency) != nameIn(call.value(dealRow::currencyIn))) return;
    setAmount(call, names[3],
              Amount(dividedOrRefused(numberNamed(call, dealRow::average) * numberNamed(call, "BedF33"),
                                      numberNamed(call, dealRow::unitsIn))));
    call.setValue(dealRow::heldOut, call.value("BedF34"));
}

void gainOfDeal(EntryCall& call) {
    // Read before the target is written, so the result is the earlier value if both parameters
    // name the same one.
    call.result = call.value(call.p3);
    const Items names = itemsOf(call.p2, u"-");
    const QString base =
        call.books().ExecSQLScaler("Select ExchangeName From ExchangeBasic Where BaseCurrency=1", "ExchangeName");
    Currencies currencies;
    // What one unit is worth in the base currency: the rate itself where it multiplies, else its
    // inverse, so 0.02 gives 50. A cross rate of 1 counts as the base itself. The incoming side
    // uses the rate typed in the deal, the outgoing side the stored one.
    const auto worthOfUnit = [&](const QString& currency, std::optional<double> rate) {
        if (base.isEmpty()) return 0.0;
        currencies.require(currency);
        const CrossRate cross = currencies.cross(currency, base);
        return cross.rate == 1    ? 1
               : cross.multiplies ? rate.value_or(cross.rate)
                                  : dividedOrRefused(1, rate.value_or(cross.rate));
    };
    const double in = worthOfUnit(call.value(dealRow::currencyIn), numberNamed(call, dealRow::rate)),
                 out = worthOfUnit(call.value(dealRow::currencyOut), {});
    const bool inIsWorthMore = numberNamed(call, dealRow::unitsIn) * in > numberNamed(call, dealRow::unitsOut) * out;
    const bool baseComesIn = currencies.cross(call.value(dealRow::currencyIn), base).rate == 1 && out != 1;
    const Amount difference = amountOrZero(call.value(names[0])) - amountOrZero(call.value(names[1]));
    // Foreign money worth 7100 that comes in for 7000 of the base keeps the sign of the
    // difference. When the base itself comes in, the comparison is reversed.
    setAmount(call, call.p1, inIsWorthMore != baseComesIn ? difference : -difference);
}

// The result is read first and doesn't depend on the quotient.
void divideByRate(Call& call) {
    call.result = call.value(call.p3);
    setAmount(call, call.p1, Amount(dividedOrRefused(numberNamed(call, call.p2), numberNamed(call, "BedF14"))));
}

// Shown as the parameter help of the four conversions; it must match the order in which
// convertToDollars splits the names.
constexpr auto conversion = "rate-currency-amount-target";

}  // namespace

// The four conversions share one function, and `with` binds the rule that tells them apart; an
// empty rule means a purchase at the typed rate.
extern const Commands entryDealCommands = {
    {"ArzPaye", In::Entry, "value", "The value takes the name of the base currency", nameBase},
    {"SetNerkhVaArzPaye", In::Entry, "",
     "In every row BedF17 takes the amount in the base currency, BedF19 and BedF21 the rates of the two sides",
     sidesInBase},
    {"MoadelYab", In::Entry, "", "Holding, average rate and gain of the row, by the latest purchases",
     valueByLatestLots},
    {"MoadelYabT", In::Entry, "", "Holding, average rate and gain of the row, by the running average",
     valueByRunningAverage},
    {"ExchangeDollarRate", In::Entry, "currency; target", "The target takes the currency's rate", takeRate},
    {"ExchangeConvSarafiDollar", In::Entry, conversion, "An amount in dollars", with(convertToDollars, {})},
    {"ExchangeConvSarafiDollarFrosh", In::Entry, conversion,
     "An amount in dollars for a sale: it and BedF35 change their sign", with(convertToDollars, {.sells = true})},
    {"ExchangeConvSarafiDollar1", In::Entry, conversion, "An amount in dollars at the stored cross rate",
     with(convertToDollars, {.atStoredRate = true})},
    {"ExchangeConvSarafiDollar1Frosh", In::Entry, conversion,
     "An amount in dollars at the stored cross rate for a sale, which changes its sign",
     with(convertToDollars, {.sells = true, .atStoredRate = true})},
    {"MathSmart", In::Entry, "target; value-value; value that is the result",
     "The difference of two values, with the sign of the deal's gain", gainOfDeal},
    {"MathSmart1", In::Entry, "target; value; value that is the result", "The value divided by BedF14", divideByRate},
};
