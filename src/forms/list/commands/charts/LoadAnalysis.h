// Results of the analysis of a station's load, for the charts. They last until the next analysis.
#pragma once

#include <QList>
#include <QString>

#include <array>

struct LoadAnalysis {
    QList<std::pair<QString, int>> classes;  // label and count, by SendQry
    std::array<int, 10> bands{};             // how many groups reach 0 to 10 percent, and so on, by ScanMax
};
LoadAnalysis& loadAnalysis();
