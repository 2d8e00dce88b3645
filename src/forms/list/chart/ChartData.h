// What a chart shows, and how the options want it drawn.
#pragma once

#include "toolkit/values/Amount.h"

#include <QColor>
#include <QStringList>

#include <vector>

struct ChartSeries {
    QString title = {};
    std::vector<Amount> values = {};  // by label; the last labels may have no value
};

struct ChartData {
    QString title = {}, bottomTitle = {}, leftTitle = {};
    QStringList labels = {};
    std::vector<ChartSeries> series = {};

    void addPoint(const QString& label, Amount value);  // to a chart of one series
};

struct ChartLook {
    enum Shape { Bars, Line, Pie };  // a pie has one series
    Shape shape = Bars;
    bool shaded = false;
    bool hasMarks = true;
    bool percentMarks = false;  // false: the marks show the values
    QColor color = {};          // of a single series; invalid: the theme's
    bool hasLabels = true;      // below the points
};
ChartLook chosenChartLook();
