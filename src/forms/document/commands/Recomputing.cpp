// Two kinds of commands: some work out the charge for a span of time, and another runs a script on stored rows of
// invoices.
#include "actions/Command.h"
#include "actions/Script.h"
#include "actions/ScriptError.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/stock/RecomputeInvoices.h"
#include "catalog/formulas/Scripts.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QTime>

namespace {

constexpr Phrase noTime{u"«%1» ساعت معتبری نیست", u"\"%1\" is not a valid time", u"«%1» ليس وقتا صالحا"},
    noRate{u"«%1» نرخ معتبری نیست", u"\"%1\" is not a valid rate", u"«%1» ليس سعرا صالحا"};

// Two colons mean that seconds are given: "8:30" and "8:30:15" are both read. Anything that is no
// time of day, such as "25:00", ends the script with a message.
QTime timeIn(const QString& text) {
    const QTime time = QTime::fromString(text, text.count(u':') == 2 ? u"h:m:s" : u"h:m");
    if (!time.isValid()) throw ScriptError(noTime.text().arg(text));
    return time;
}

struct ChargeRule {
    int perQuarter = 0;            // charge for each quarter of an hour begun, beyond the full hours
    bool firstHourIsFull = false;  // less than an hour costs the rate of a full hour
    bool namesDuration = false;    // the script names the column that takes the duration; false: it is AllTime
};

// From 22:30 to 01:10 is 2:40. The 40 minutes are three quarters begun, so a rate of 10000 with
// 500 a quarter gives 2 * 10000 + 3 * 500 = 21500. Nothing is written while either time is
// missing.
void chargeTime(Call& call, const ChargeRule& rule) {
    const int row = call.grid().currentRow();
    const auto column = [&](const QString& name) { return Column::byName(call.grid(), name); };
    const QString start = column(call.p1).text(row), end = column(call.p2).text(row);
    if (start.isEmpty() || end.isEmpty()) return;
    const Items names = itemsOf(call.p3, u"-");
    // secsTo is negative when the end is earlier in the day, and addSecs wraps it around midnight:
    // -76800 seconds become 2:40. A span is therefore always shorter than 24 hours, and equal
    // times give zero.
    const QTime duration = QTime(0, 0).addSecs(timeIn(start).secsTo(timeIn(end)));  // right for spans over midnight
    column(rule.namesDuration ? names[2] : "AllTime").set(row, duration.toString(u"hh:mm:ss"));

    const QString rateText = column(names[1]).text(row);
    // Without a rate the row keeps the duration just written, and its charge stays as it was.
    if (rateText.isEmpty()) return;
    const std::optional<Amount> rate = Amount::parseGrouped(rateText);
    if (!rate) throw ScriptError(noRate.text().arg(rateText));
    // Rounds up to quarters: 0 minutes give 0, 1 to 15 give 1, 46 to 59 give 4. Seconds are left
    // out, so 2:00:59 costs two hours.
    const int quarters = (duration.minute() + 14) / 15;
    const Amount charge = *rate * Amount(duration.hour()) + Amount(quarters * rule.perQuarter);
    // Below one hour the full rate replaces the sum, quarters included, instead of being added to
    // it.
    column(names[0]).set(row, (rule.firstHourIsFull && duration.hour() == 0 ? *rate : charge).text());
}

// The script is looked up and split into steps once, before the invoices are touched; the callback
// reuses these steps at each call. Without item codes the condition "1=1" lets all rows through.
void recomputeRows(Call& call) {
    if (!mayChange(call, Right::Edit)) return;
    const QString script = sharedScript(call.p3);
    const Steps steps = scriptSteps(script, call.form);
    const QString items = itemCodeList(call);
    QString ignored;
    if (recomputeInvoices(call.form.ExpandSqlText(call.p1, false),
                          items.isEmpty() ? QStringLiteral("1=1") : sql("MaterialCode In (%c)", items),
                          [&] { runScript(call.window, steps, call.window.scriptPolicy(), ignored); }))
        ShowAlert(phrases::recomputed);
}

}  // namespace

// Both time commands share chargeTime and differ by rule: for 40 minutes AllTimeNew charges 3 *
// 500 = 1500, AllTimelength the rate of a full hour.
extern const Commands documentRecomputingCommands = {
    {"AllTimeNew", In::Document, "start column; end column; charge column-rate column",
     "AllTime takes the duration; the charge is the rate an hour and 500 a quarter begun",
     with(chargeTime, {.perQuarter = 500})},
    {"AllTimelength", In::Document, "start column; end column; charge column-rate column-duration column",
     "The charge is the rate an hour, at least one, and 5000 for each further quarter begun",
     with(chargeTime, {.perQuarter = 5000, .firstHourIsFull = true, .namesDuration = true})},
    {"TajdidMohasabat", In::Document, "condition on invoices; (unused); stored script",
     "Runs the script on these invoices' stored rows of the goods on show (or all), then sums their profit",
     recomputeRows},
};
