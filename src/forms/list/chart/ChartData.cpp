#include "forms/list/chart/ChartData.h"

#include "catalog/Options.h"
#include "toolkit/look/StoredColors.h"

namespace {

// "clNavy", "navy", or a stored number.
QColor colorNamed(const QString& name) {
    bool isNumber = false;
    const int stored = name.startsWith(u'$') ? name.mid(1).toInt(&isNumber, 16) : name.toInt(&isNumber);
    if (isNumber) return storedColor(stored);
    return QColor::fromString(name.startsWith(u"cl", Qt::CaseInsensitive) ? name.mid(2) : name);
}

}  // namespace

void ChartData::addPoint(const QString& label, Amount value) {
    std::vector<Amount>& values = series.back().values;
    qsizetype place = labels.indexOf(label, qsizetype(values.size()));
    if (place < 0) {
        place = labels.size();
        labels << label;
    }
    values.resize(size_t(place));
    values.push_back(value);
}

ChartLook chosenChartLook() {
    const QString kind = optionText(u"KindChart");
    return {.shape = kind == u"دايره" ? ChartLook::Pie : ChartLook::Bars,
            .shaded = optionText(u"ModelChart").remove(u' ') != u"دوبعدي",
            .percentMarks = !kind.isEmpty(),
            .color = colorNamed(optionText(u"ColorChart").trimmed())};
}
