/*
 * Adds points to chart data and turns the stored options into a look for the drawing code.
 */
#include "forms/list/chart/ChartData.h"

#include "catalog/Options.h"
#include "sqlserver/Collation.h"
#include "toolkit/look/StoredColors.h"

namespace {

// "clNavy", "navy", or a stored number.
QColor colorNamed(const QString& name) {
    bool isNumber = false;
    // A leading "$" marks a hexadecimal number: "$FF" is read as 255.
    const int stored = name.startsWith(u'$') ? name.mid(1).toInt(&isNumber, 16) : name.toInt(&isNumber);
    if (isNumber) return storedColor(stored);
    return QColor::fromString(name.startsWith(u"cl", Qt::CaseInsensitive) ? name.mid(2) : name);
}

}  // namespace

void ChartData::addPoint(const QString& label, Amount value) {
    labels << label;
    // Needs a series to be there already.
    series.back().values.push_back(value);
}

ChartLook chosenChartLook() {
    const QString kind = sqlserver::withPersianLetters(optionText(u"KindChart"));
    // Without spaces, both spellings of the model compare equal. Shading is on unless that model
    // is chosen.
    const QString model = sqlserver::withPersianLetters(optionText(u"ModelChart")).remove(u' ');
    return {.shape = kind == u"دایره" ? ChartLook::Pie : ChartLook::Bars,
            .shaded = model != u"دوبعدی",
            .percentMarks = !kind.isEmpty(),
            .color = colorNamed(optionText(u"ColorChart").trimmed())};
}
