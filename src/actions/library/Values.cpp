// Functions that compute and convert values.
#include "actions/Command.h"
#include "catalog/BookLanguage.h"
#include "catalog/DmHesab.h"
#include "catalog/formulas/Formula.h"
#include "toolkit/values/AmountWords.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Finds the column that a value name means, or null. "Master.C1" splits into the place "Master"
// and the name "C1"; without a point indexOf gives -1, so the place is empty and the name is the
// whole text.
const TZyColumn* columnOf(TFormInfo& form, const QString& valueName) {
    const qsizetype point = valueName.indexOf(u'.');
    const QString place = valueName.left(std::max<qsizetype>(point, 0)), name = valueName.mid(point + 1);
    // Answered before the grid is looked at, so a form without a grid still finds the columns of
    // its header.
    if (place == u"Master") return form.MasterColumn.ColumnByName(name);
    if (!form.Grid) return nullptr;
    if (place == u"Main") return form.Grid->ColumnByName(name);
    return place.isEmpty() || place == u"Top" || place == u"Default" ? form.Grid->ColumnByField(name) : nullptr;
}

// An amount has the decimals of invoices. A unit price keeps its own: a fraction of it counts a thousand times.
QString textFor(TFormInfo& form, const QString& target, Amount value) {
    constexpr int decimalsOfPrices = 6;  // with these a stored price reads as it was written
    const TZyColumn* column = columnOf(form, target);
    // A target without a column, or with one that holds no money, keeps every decimal of the
    // result.
    if (!column || column->ColumnType != EtCurency) return value.text();
    return (sameName(column->FieldName, u"Fi") ? value.rounded(decimalsOfPrices) : asInvoiced(value)).text();
}

struct FormulaRule {
    // Ends with its point, as compute puts it straight before a bare name.
    const char* placeOfBareNames = "";
};

void compute(Call& call, const FormulaRule& rule) {
    const Amount value = EvalFormValueExpression(call.p2, call.form, rule.placeOfBareNames);
    // With "Master." a target "C1" becomes "Master.C1", while "Main.C1" stays as it is. The same
    // prefix goes to the formula, so both sides read bare names alike.
    const QString bare = call.p1.trimmed(), target = bare.contains(u'.') ? bare : rule.placeOfBareNames + bare;
    call.setValue(target, textFor(call.form, target, value));
}

void computeOnRecord(Call& call) {
    // A reference to the shared query: its current record gives the formula its values and takes
    // the result, so it must already stand on the right row.
    TZyQuery& record = DmHesab().QryTajdid;
    const Amount value = EvalQueryRecordExpression(call.p2, call.form, record);
    const QString target = call.p1.trimmed(), text = textFor(call.form, target, value);
    // Only a bare target goes to the record. Its rounding still comes from the form, where textFor
    // looks the name up among the fields of the grid.
    if (target.contains(u'.'))
        call.setValue(target, text);
    else
        record.setField(target, text);
}

using DateConversion = QString (*)(const QString&);

void convertDate(Call& call, const DateConversion& convert) {
    // The value is replaced in its own place and is the function's result too.
    call.result = convert(call.value(call.p1).trimmed());
    call.setValue(call.p1, call.result);
}

void writeInWords(Call& call) {
    // The first parameter is where the words go, the second names the amount; both are value
    // names.
    call.setValue(call.p1, amountInWords(call.value(call.p2), booksLanguage()));
}

}  // namespace

extern const Commands valueFunctions = {
    {"Math", In::Library, "target; formula", "Computes a formula over value names, such as [FCount]*[Fi]",
     with(compute, {}), twoPacked},
    {"MathMaster", In::Library, "target; formula",
     "Computes a formula in which names without a place are fields of the header",
     with(compute, {.placeOfBareNames = "Master."})},
    {"AmountWords", In::Library, "target; amount", "Writes an amount in words, in the language of the books",
     writeInWords},
    {"MathFactorTable", In::Library, "target; formula",
     "A formula whose bare names are fields of the invoice row being computed again", computeOnRecord},
    {"ToMiladi", In::Library, "date", "Turns a Solar Hijri date into the Gregorian one",
     with(convertDate, ShamsiTextToMiladiText)},
    {"ToShamsi", In::Library, "date", "Turns a Gregorian date into the Solar Hijri one",
     with(convertDate, MiladiTextToShamsiText)},
};
