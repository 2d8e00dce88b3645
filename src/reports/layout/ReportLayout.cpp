/*
 * Builds page layouts out of stored definition rows and adapts them to the paper. readLayout sorts
 * the visible rows into bands by ClassName, with readElement translating one row into one element;
 * builtInListLayout makes a title and a footer without stored rows. fitToPage then sets zoom and
 * width for the paper at hand, and addFields appends labelled values to a band.
 * ReportLayout::width has to agree with the element places, because stretchTo scales them by the
 * ratio of new to old width.
 */
#include "reports/layout/ReportLayout.h"

#include "catalog/Definition.h"
#include "reports/layout/ReportValues.h"
#include "session/Direction.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "sqlserver/OnlyReads.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/values/Texts.h"

namespace {

template <class Value, size_t count>
Value named(const QString& word, const std::pair<QStringView, Value> (&words)[count], Value otherwise) {
    for (const auto& [name, value] : words)
        if (sameName(word.trimmed(), name)) return value;
    return otherwise;
}

using Element = ReportElement;
constexpr std::pair<QStringView, Element::Shape> shapes[] = {
    {u"line", Element::Line}, {u"box", Element::Box}, {u"total", Element::Total}, {u"barcode", Element::Barcode}};
constexpr std::pair<QStringView, Element::Type> types[] = {
    {u"EtNumber", Element::Number}, {u"EtDecimal", Element::Money}, {u"EtCurency", Element::Money}};
constexpr std::pair<QStringView, Qt::AlignmentFlag> alignments[] = {{u"tacenter", Qt::AlignHCenter},
                                                                    {u"taleft", Qt::AlignLeft}};
constexpr std::pair<QStringView, Band ReportLayout::*> bandNames[] = {{u"RepTitle", &ReportLayout::title},
                                                                      {u"RepHeader", &ReportLayout::header},
                                                                      {u"RepDetail", &ReportLayout::detail},
                                                                      {u"RepSummary", &ReportLayout::summary},
                                                                      {u"RepFooter", &ReportLayout::footer}};

// The caption in the session's language wins. Where that is empty, languages with Latin digits try
// RowCaption2 before RowCaption, the others go straight to RowCaption: language 5 with an empty
// RowCaption5 and a filled RowCaption2 prints the latter.
QString captionOf(const TDualList& row) {
    const QString translated = row.ByName(QStringLiteral("RowCaption%1").arg(session().CurrentLanguageId));
    if (!translated.isEmpty()) return translated;
    const QString english = printsLatinDigits() ? row.ByName(u"RowCaption2") : QString();
    return english.isEmpty() ? row.ByName(u"RowCaption") : english;
}

TextLook lookOf(const TDualList& row) {
    const QString style = row.ByName(u"PrintFieldFontStyle");
    TextLook look{.bold = style.contains(u"Bold", Qt::CaseInsensitive),
                  .italic = style.contains(u"Italic", Qt::CaseInsensitive),
                  .underline = style.contains(u"Underline", Qt::CaseInsensitive),
                  .color = storedColor(row.ByName(u"PrintFieldFontColor").toInt()),
                  .alignment = named(row.ByName(u"Alignment"), alignments, Qt::AlignRight)};
    if (const int size = row.ByName(u"PrintFieldFontSize").toInt(); size > 0) look.points = size;
    return look;
}

QString statementOf(const TDualList& object) {
    const QString written = sqlserver::bareStatement(object.ByName(u"SqlField").trimmed()),
                  dataSet = sqlserver::bareStatement(object.ByName(u"DataSet").trimmed());
    if (written.startsWith(u"select", Qt::CaseInsensitive)) return written;
    // The whole first word is compared, so that a table whose name merely begins with select is
    // still wrapped in Select * From. With both columns empty the statement is empty too, and
    // readData returns no rows for it.
    const bool isStatement = sameName(dataSet.simplified().section(u' ', 0, 0), u"select");
    return dataSet.isEmpty() || isStatement ? dataSet : sql("Select * From %c", dataSet);
}

}  // namespace

double Band::height() const {
    double bottom = 0;
    for (const Element& element : elements) bottom = std::max(bottom, element.place.bottom());
    return bottom;
}

void Band::append(const Band& lower, double gap) {
    // Taken once before the loop, since height() grows with the elements pushed. The lower band
    // must be another object: pushing may move the vector that the loop reads.
    const double top = height() + gap;
    for (Element element : lower.elements) {
        element.place.translate(0, top);
        elements.push_back(element);
    }
}

void ReportLayout::stretchTo(double newWidth) {
    // Only left edges and widths scale; tops and heights stay. From 700 to 1050 the factor is 1.5,
    // and an element at 500 with width 200 moves to 750 with width 300. A layout without width
    // keeps its places.
    const double factor = width > 0 ? newWidth / width : 1;
    for (Band* band : bands())
        for (Element& element : band->elements) element.place = QTransform::fromScale(factor, 1).mapRect(element.place);
    width = newWidth;
}

bool printsLatinDigits() {
    return session().CurrentLanguageId == 2 || session().CurrentLanguageId == 5;
}

ReportElement readElement(const TDualList& row) {
    const auto number = [&](QStringView column) { return row.ByName(column).toDouble(); };
    Element element{.place = {number(u"PrintLeft"), number(u"PrintTop"), number(u"PrintWidth"), number(u"PrintHeight")},
                    .field = row.ByName(u"FieldName").trimmed(),
                    .caption = captionOf(row),
                    .shape = named(row.ByName(u"Model"), shapes, Element::Plain),
                    .type = named(row.ByName(u"RowType"), types, Element::Text),
                    .look = lookOf(row),
                    .required = !isTrue(row.ByName(u"IsNull1"))};
    if (sameName(row.ByName(u"RowType"), u"EtImage")) element.shape = Element::Picture;
    if (sameName(row.ByName(u"RowType"), u"EtCurency")) element.leastDecimals = numberFormat().roundFactor;
    // Anything outside 1 to 0xFFFFFE leaves fill as the invalid QColor it starts with.
    if (const int fill = row.ByName(u"PrintFieldColor").toInt(); fill > 0 && fill < 0xFFFFFF)
        element.fill = storedColor(fill);
    TZyColumn kinds;
    kinds.TextToFooterKind(row.ByName(u"Footer"));
    element.sum = kinds.FooterKind;
    return element;
}

bool printsRightToLeft(const TDualList& object) {
    // An Alignment of 1 turns a report to left-to-right even where the language reads from the
    // right; where it reads from the left, the column has no effect.
    return !readsFromLeft() && object.ByName(u"Alignment") != u"1";
}

ReportLayout readLayout(const Definition& stored) {
    ReportLayout layout;
    layout.id = stored.ObjectId;
    layout.name = stored.object.ByName(u"Name");
    layout.statement = statementOf(stored.object);
    layout.page = storedPage(stored.object);
    layout.rightToLeft = printsRightToLeft(stored.object);
    for (const TDualList& row : stored.rows) {
        // A class name that isn't in bandNames gives a null member pointer, and the row is skipped
        // like an invisible one, so neither adds to the width.
        const auto band = named<Band ReportLayout::*>(row.ByName(u"ClassName"), bandNames, nullptr);
        if (!band || !isTrue(row.ByName(u"PrintVisible"))) continue;
        const Element& element = (layout.*band).elements.emplace_back(readElement(row));
        layout.width = std::max(layout.width, element.place.right());
    }
    return layout;
}

ReportLayout builtInListLayout(const QString& name, const ReportPage& page) {
    ReportLayout layout;
    layout.name = name;
    layout.page = page;
    layout.rightToLeft = !readsFromLeft();
    layout.width = 700;
    const auto text = [](QRectF place, const QString& caption, TextLook look) {
        return Element{.place = place, .caption = caption, .look = look};
    };
    const TextLook heading{.points = 12, .bold = true, .alignment = Qt::AlignHCenter}, far{.alignment = Qt::AlignLeft};
    layout.title.elements = {text({0, 0, 700, 26}, QStringLiteral("[CorporationName]"), heading),
                             text({0, 28, 700, 24}, QStringLiteral("[Title]"), heading),
                             text({0, 54, 490, 20}, QStringLiteral("[Filter]"), {}),
                             text({500, 54, 200, 20}, QStringLiteral("[Date] - [Time]"), far)};
    layout.footer.elements = {text(
        {0, 4, 200, 18}, Phrase{u"صفحه [Page] از [Pages]", u"Page [Page] of [Pages]", u"صفحة [Page] من [Pages]"}, {})};
    return layout;
}

ReportLayout fitToPage(ReportLayout layout, const ReportPage& page) {
    // A report that leaves part of its own paper free keeps that share: labels, printed forms. But one that fills the
    // paper upright, whatever margins that has now, was drawn for it, and turned since.
    ReportPage upright = layout.page;
    upright.landscape = false;
    upright.margins = {};
    const double share = layout.width / upright.printableWidth();
    // If the upright paper offers 800 and the elements take 700, the share is 0.875, and a
    // landscape page counts as turned: the 700 will fill the new paper. Otherwise the wider of the
    // elements and their own printable width is the measure, so labels of 300 on 800 keep their
    // free space.
    const bool isTurned = layout.page.landscape && share > 0.75 && share <= 1;
    const double drawnFor = isTurned ? layout.width : std::max(layout.width, layout.page.printableWidth());
    // The old width must be set before stretchTo, which divides by it. Drawn for 1000 on paper of
    // 700, zoom is 0.7 and the target 700 / 0.7 = 1000, so the places stay and zoom does the
    // shrinking. Drawn for 700 on paper of 1000, zoom stays 1 and the places stretch to 1000.
    layout.width = drawnFor;
    layout.page = page;
    layout.zoom = std::min(1.0, page.printableWidth() / drawnFor);
    layout.stretchTo(page.printableWidth() / layout.zoom);
    return layout;
}

void addFields(Band& band, const ReportFields& fields, double width) {
    constexpr double pitch = 20, narrowest = 230, gap = 12;
    const int across = std::max(1, int(width / narrowest));
    const double each = width / across;
    Band lines{{{.place = {0, 0, width, 0}, .literal = true}}};  // all begin below the lowest of what is above
    int at = 0;
    for (const ReportField& field : fields) {
        if (field.value.trimmed().isEmpty()) continue;
        const QString value = isolated(printedWords({field.value, field.isAmount, field.isAmount}));
        QString label = field.label.trimmed();
        if (label.endsWith(u':')) label.chop(1);
        Element element{.caption = label.isEmpty() ? value : label + QStringLiteral(": ") + value, .literal = true};
        element.look.points = 9;
        const int span = linesNeeded(element.caption, element.look, each - gap) > 1 ? across : 1;
        if (span > 1) at = (at + across - 1) / across * across;  // a long field has a line of its own
        // at counts slots line by line. With three columns and at = 4, a long field is first moved
        // to slot 6, the start of the third line at top 40, and leaves at = 9.
        element.place = {at % across * each, at / across * pitch, span * each - gap, pitch};
        lines.elements.push_back(element);
        at += span;
    }
    // Without a printed field the band stays as it was, without even the gap.
    if (at > 0) band.append(lines, 4);
}
