/*
 * Works out a page's measures in dots, knows the named papers, and moves a page to and from its
 * row of Objects. Width and height are kept upright; size() alone turns them, and the printable
 * measures build on it, so they follow the orientation.
 */
#include "reports/ReportPage.h"

#include "catalog/OwnQueries.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

struct Paper {
    const char16_t* name;
    double width, height;
};
constexpr Paper papers[] = {{u"A4", 210, 297},         {u"A5", 148, 210},        {u"A3", 297, 420},
                            {u"Letter", 215.9, 279.4}, {u"Legal", 215.9, 355.6}, {u"Roll", 76, 0}};

}  // namespace

QSizeF ReportPage::size() const {
    // A4 gives 210 * 96 / 25.4, about 794 dots, by 1123. A roll isn't turned, or its height of 0
    // would become its width.
    const QSizeF upright = QSizeF(width, height) * dotsPerMillimetre;
    return landscape && !isRoll() ? upright.transposed() : upright;
}

double ReportPage::printableWidth() const {
    // The floor of 20 dots keeps the result above zero when the margins take up the whole paper:
    // GridReport derives a zoom from it and divides by that.
    return std::max(20.0, size().width() - (margins.left() + margins.right()) * dotsPerMillimetre);
}

double ReportPage::printableHeight() const {
    return std::max(20.0, size().height() - (margins.top() + margins.bottom()) * dotsPerMillimetre);
}

void ReportPage::setPaper(const QString& name) {
    paperSize = name;
    for (const Paper& paper : papers) {
        if (!sameName(name, paper.name)) continue;
        paperSize = QString::fromUtf16(paper.name);
        width = paper.width;
        height = paper.height;
    }
}

QStringList paperNames() {
    QStringList names;
    for (const Paper& paper : papers) names << QString::fromUtf16(paper.name);
    return names;
}

ReportPage storedPage(const TDualList& object) {
    const auto number = [&](QStringView column) { return object.ByName(column).toDouble(); };
    ReportPage page;
    page.landscape = number(u"Orientation") == 1;
    // The name goes first, since setPaper() also sets width and height, which a stored PageWidth
    // then overrides.
    if (const QString name = object.ByName(u"PaperSize").trimmed(); !name.isEmpty()) page.setPaper(name);
    if (number(u"PageWidth") > 0) {
        page.width = number(u"PageWidth");
        page.height = number(u"PageHeight");
    }
    page.margins = {number(u"LeftMargin"), number(u"TopMargin"), number(u"RightMargin"), number(u"BottomMargin")};
    return page;
}

void storePage(int reportId, const ReportPage& page) {
    mainQuery().RunSQL(
        sql("Update Objects Set Orientation=%n,PaperSize=%u,PageWidth=%n,PageHeight=%n,LeftMargin=%n,"
            "TopMargin=%n,RightMargin=%n,BottomMargin=%n,DesignDate=%s Where ObjectID=%n",
            int(page.landscape), page.paperSize, page.width, page.height, page.margins.left(), page.margins.top(),
            page.margins.right(), page.margins.bottom(), DateToCalendarText(QDate::currentDate()), reportId));
}
