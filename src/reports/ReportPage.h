// The paper of a report. Size and margins are in millimetres, the places of elements in 1/96 inch.
#pragma once

#include <QMarginsF>
#include <QSizeF>
#include <QString>

class TDualList;

inline constexpr double dotsPerMillimetre = 96 / 25.4;

struct ReportPage {
    bool landscape = false;
    QString paperSize = QStringLiteral("A4");  // a name of paperNames()
    double width = 210, height = 297;          // upright; a height of 0 is a roll, as long as what is printed
    QMarginsF margins{10, 10, 10, 10};

    bool isRoll() const { return height <= 0; }
    QSizeF size() const;  // width and height as the page is read, in dots
    double printableWidth() const;
    double printableHeight() const;
    void setPaper(const QString& name);  // an unknown name keeps width and height

    bool operator==(const ReportPage&) const = default;
};

QStringList paperNames();
ReportPage storedPage(const TDualList& object);  // from a report's row of Objects
void storePage(int reportId, const ReportPage& page);
