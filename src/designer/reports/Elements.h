// The elements of a layout as rows of its draft: their bands, their places, and where a moved one comes to rest.
// Places count from the edge where reading starts, so nothing here knows of right to left.
#pragma once

#include "admin/definitions/Design.h"
#include "session/Texts.h"

#include <QRect>

struct BandKind {
    const char* className;
    Phrase title;
};
inline constexpr BandKind bandKinds[] = {
    {"RepTitle", {u"سربرگ", u"Title", u"الترويسة"}},
    {"RepHeader", {u"عنوان ستون‌ها", u"Column titles", u"عناوين الأعمدة"}},
    {"RepDetail", {u"هر سطر", u"Each row", u"كل سطر"}},
    {"RepSummary", {u"پس از آخرین سطر", u"After the last row", u"بعد آخر سطر"}},
    {"RepFooter", {u"پای صفحه", u"Foot of the page", u"أسفل الصفحة"}}};
inline constexpr int bandCount = std::size(bandKinds), titlesBand = 1, rowBand = 2, gridPitch = 8;

int bandOf(const TDualList& row);  // -1: the row is no element
QRectF placeOf(const TDualList& row);
bool setPlace(TDualList& row, int band, const QRectF& place);  // false: the element had this place already

QList<int> elementsIn(const Design& design, int band);  // row indexes of the band's elements, in reading order
double bandHeight(const Design& design, int band);
double layoutWidth(const Design& design);  // between the margins, or what the elements need beyond that
QRectF freePlace(const Design& design, int band, const QSizeF& size);
int neighbour(const Design& design, int element, const QPoint& way);  // -1: none that way

// The lines at which an edge rests: those of the grid, and the edges of the other elements.
class Stops {
public:
    Stops(const Design& design, int band, Qt::Orientation along, int without = -1);

    double next(double from, int way) const;
    double pull(const QList<double>& edges) const;  // the shift that brings the nearest of these edges to rest

private:
    QList<double> m_edges;
};
