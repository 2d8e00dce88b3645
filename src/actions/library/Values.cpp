// Functions that copy, compute and convert values. A computed amount is cut as the amounts of invoices are: half a unit
// in a total would unbalance the voucher.
#include "actions/Command.h"
#include "catalog/formulas/Formula.h"
#include "toolkit/values/AmountWords.h"
#include "toolkit/values/Texts.h"

namespace {

void copyValue(Call& call) {
    if (call.p3 == u"*") return call.setValue(call.p1, call.p2);
    const Items items = call.p1.contains(u',') ? itemsOf(call.p1, u",") : Items({call.p1, call.p2, call.p3});
    if (!items.value(2).isEmpty()) call.result = call.value(items[2]);
    call.setValue(items[0], call.value(items[1]));
}

const TZyColumn* columnOf(TFormInfo& form, const QString& valueName) {
    const qsizetype point = valueName.indexOf(u'.');
    const QString place = valueName.left(std::max<qsizetype>(point, 0)), name = valueName.mid(point + 1);
    if (place == u"Master") return form.MasterColumn.ColumnByName(name);
    if (!form.Grid) return nullptr;
    if (place == u"Main") return form.Grid->ColumnByName(name);
    return place.isEmpty() || place == u"Top" || place == u"Default" ? form.Grid->ColumnByField(name) : nullptr;
}

struct FormulaRule {
    const char* placeOfBareNames = "";
};

void compute(Call& call, const FormulaRule& rule) {
    const auto inFull = [&](const QString& name) { return name.contains(u'.') ? name : rule.placeOfBareNames + name; };
    Amount value = Formula(call.p2).exactValue([&](const QString& name, bool) { return call.value(inFull(name)); });
    const QString target = inFull(call.p1.trimmed());
    if (const TZyColumn* column = columnOf(call.form, target); column && column->ColumnType == EtCurency) {
        const int decimals = numberFormat().roundFactor;
        value = decimals > 0 ? value.rounded(decimals) : value.truncated();
    }
    call.setValue(target, value.text());
}

void writeInWords(Call& call) {
    call.setValue(call.p1, NumberToPersianWords(call.value(call.p2)).trimmed());
}

const Command commands[] = {
    {"SetVariable", In::Library, "target; source; value name of the result, or \"*\"",
     "Copies a value; with \"*\" the source is the text itself", copyValue},
    {"Math", In::Library, "target; formula", "Computes a formula over value names, such as [FCount]*[Fi]",
     with(compute, {})},
    {"MathMaster", In::Library, "target; formula", "The same where names without a place are fields of the header",
     with(compute, {.placeOfBareNames = "Master."})},
    {"AmountWords", In::Library, "target; amount", "Writes an amount in Persian words", writeInWords},
};

}  // namespace

CommandFamily valueCommands() {
    return {"Values", commands};
}
