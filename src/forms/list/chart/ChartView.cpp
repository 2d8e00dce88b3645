/*
 * Draws bars, lines or a pie, on the screen or as an image for paper. draw() keeps a copy of the
 * figures and the look, clears the old series and axes, and builds new ones; a pie gets no axes.
 * The copy and its total then serve every later repaint, in which drawForeground() writes the
 * marks above the bars or points. onPaper() runs the same steps in a temporary view with paper
 * colours.
 */
#include "forms/list/chart/ChartView.h"

#include "session/Direction.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QBarCategoryAxis>
#include <QBarSeries>
#include <QBarSet>
#include <QGraphicsLayout>
#include <QLineSeries>
#include <QLocale>
#include <QPieSeries>
#include <QValueAxis>

namespace {

constexpr QSize paperSize{1000, 520};
constexpr int paperScale = 2;
constexpr QRgb paperAccent = 0x2266A4;  // the dark theme's accent is too pale on white
// The factor widens the value axis by 8 percent at both ends, so that marks beyond the longest
// bars have room.
constexpr double roomForMarks = 1.08, markPoints = 8.5, leastMarkPoints = 6;

// Colours look alike to some, and on grey paper to all: several series differ by their pattern, too.
constexpr Qt::BrushStyle fills[] = {Qt::SolidPattern, Qt::BDiagPattern,     Qt::Dense4Pattern,
                                    Qt::HorPattern,   Qt::DiagCrossPattern, Qt::VerPattern};
constexpr Qt::PenStyle strokes[] = {Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine, Qt::DashDotDotLine};

QLocale localeOfAmounts() {
    if (readsFromLeft()) return {QLocale::English, QLocale::UnitedStates};
    return session().CurrentLanguageId == 3 ? QLocale(QLocale::Arabic, QLocale::SaudiArabia)
                                            : QLocale(QLocale::Persian);
}

QFont wordsFont(double points, bool bold = false) {
    return readsFromLeft() ? latinFont(points, bold) : textFont(points, bold);
}

// Labels that are a little too wide for their bars get smaller letters. The chart cuts longer ones off, and reckons
// with the dots behind each.
void fitLabels(const QChart& chart, QBarCategoryAxis& axis) {
    constexpr double usual = 9, least = 7, besideLabel = 14;
    // A plot 860 wide with 10 labels leaves 86 for each, and 72 after the gap.
    const double room = chart.plotArea().width() / std::max(1, axis.count()) - besideLabel;
    const auto fits = [&](double points) {
        const QFontMetricsF metrics(wordsFont(points));
        return std::ranges::all_of(
            axis.categories(), [&](const QString& label) { return metrics.horizontalAdvance(label + "...") <= room; });
    };
    double points = usual;
    while (points >= least && !fits(points)) points -= 0.5;
    // If even size 7 is too wide, small letters would gain nothing: the usual size returns and the
    // chart cuts the labels.
    if (points < least) points = usual;
    // This runs whenever the plot area changes, and a new font may change it again. Setting the
    // font only if it differs ends that circle.
    if (const QFont font = wordsFont(points); axis.labelsFont() != font) axis.setLabelsFont(font);
}

QString plain(const QString& text) {
    return text.toHtmlEscaped();  // charts read every text as HTML
}

}  // namespace

ChartView::ChartView(Ground ground, QWidget* parent)
    : QChartView(parent),
      m_ground(ground == Ground::Paper ? QColor(Qt::white) : theme().surface),
      m_text(ground == Ground::Paper ? QColor(Qt::black) : theme().text),
      m_lines(ground == Ground::Paper ? QColor(Qt::lightGray) : theme().line) {
    setRenderHint(QPainter::Antialiasing);
    // The chart keeps its value axis on the left in languages that read from the right, too.
    setLayoutDirection(Qt::LeftToRight);
    setFocusPolicy(Qt::NoFocus);
    setBackgroundBrush(m_ground);
    // The marks of drawForeground() belong to no item of the scene, so a partial repaint could
    // leave old ones behind.
    setViewportUpdateMode(FullViewportUpdate);
    // Lets the view's own background show through.
    chart()->setBackgroundVisible(false);
    chart()->layout()->setContentsMargins(0, 0, 0, 0);
    chart()->setMargins({8, 4, 12, 4});
    // Groups thousands as the amounts of the grids do.
    chart()->setLocale(localeOfAmounts());
    chart()->setLocalizeNumbers(true);
    chart()->setTitleFont(wordsFont(12, true));
    chart()->setTitleBrush(m_text);
    chart()->legend()->setFont(wordsFont(9.5));
    chart()->legend()->setLabelColor(m_text);
}

QImage ChartView::onPaper(const ChartData& figures, const ChartLook& look) {
    ChartView view(Ground::Paper);
    // The view has to be shown to be laid out like a real one, but no window should appear.
    view.setAttribute(Qt::WA_DontShowOnScreen);
    view.setFrameShape(QFrame::NoFrame);
    view.resize(paperSize);
    ChartLook printed = look;
    // An invalid colour would make colorOf() fall back to the theme's accent.
    if (!printed.color.isValid()) printed.color = QColor(paperAccent);
    view.draw(figures, printed);
    view.show();
    // Finishes the layout now, as no event loop runs before the view is rendered.
    view.chart()->layout()->activate();
    QImage image(paperSize * paperScale, QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // Without a target rectangle the view fills the whole image, which enlarges 1000 x 520 to 2000
    // x 1040.
    view.render(&painter);
    return image;
}

void ChartView::draw(const ChartData& figures, const ChartLook& look) {
    m_data = figures;
    m_look = look;
    m_total = {};
    // Gives each series one value per label, with zeros for the missing ones. The drawing methods
    // index values by label and rely on this.
    for (ChartSeries& series : m_data.series) series.values.resize(size_t(figures.labels.size()));
    if (!figures.series.empty())
        for (const Amount value : figures.series.front().values)
            if (look.shape != ChartLook::Pie || value > Amount()) m_total += magnitude(value);

    chart()->removeAllSeries();
    for (QAbstractAxis* axis : chart()->axes()) {
        chart()->removeAxis(axis);
        // removeAxis() hands the axis back to the caller, who has to delete it; removeAllSeries()
        // deletes the series itself.
        delete axis;
    }
    chart()->setTitle(plain(figures.title));
    const bool isPie = look.shape == ChartLook::Pie;
    chart()->legend()->setVisible(isPie || figures.series.size() > 1);
    const bool isLine = !isPie && look.shape != ChartLook::Bars;
    chart()->legend()->setMarkerShape(isLine ? QLegend::MarkerShapeFromSeries : QLegend::MarkerShapeRectangle);
    chart()->legend()->setAlignment(isPie ? Qt::AlignLeft : Qt::AlignBottom);
    // Without labels just the title remains. addAxes() needs at least one, as it takes the first
    // and last category.
    if (figures.labels.isEmpty()) return;
    if (isPie) return addPie();
    look.shape == ChartLook::Bars ? addBars() : addLines();
    // Follows the series, since it attaches the axes to those already in the chart.
    addAxes();
}

// Hues a golden angle apart stay distinct however many there are.
QColor ChartView::colorOf(size_t index) const {
    const QColor first = m_look.color.isValid() ? m_look.color : theme().accent;
    // From hue 210 the second series gets 347 and the third 124. Greys have the hue -1, which is
    // raised to 0.
    return index == 0 ? first : QColor::fromHsl((std::max(0, first.hslHue()) + int(index) * 137) % 360, 130, 125);
}

QBrush ChartView::brushOf(const QColor& color) const {
    if (!m_look.shaded) return color;
    QLinearGradient shade(0, 0, 1, 0);
    // The gradient runs from left to right across each shape, whatever its size.
    shade.setCoordinateMode(QGradient::ObjectMode);
    shade.setStops({{0, color}, {0.3, color.lighter(145)}, {1, color.darker(135)}});
    return shade;
}

QString ChartView::markOf(Amount value) const {
    if (!m_look.percentMarks) return chart()->locale().toString(value.toDouble(), 'f', QLocale::FloatingPointShortest);
    // Multiplies before dividing: 30 of 90 gives 33.3%.
    return (value * Amount(100.0) / m_total).rounded(1).text() + u'%';
}

void ChartView::addBars() {
    auto* bars = new QBarSeries(chart());
    for (size_t index = 0; index < m_data.series.size(); ++index) {
        auto* set = new QBarSet(plain(m_data.series[index].title), bars);
        for (const Amount value : m_data.series[index].values) set->append(value.toDouble());
        const Qt::BrushStyle fill = fills[index % std::size(fills)];
        // Shading goes to solid fills alone, as a gradient can't be combined with a pattern in one
        // brush.
        set->setBrush(fill == Qt::SolidPattern ? brushOf(colorOf(index)) : QBrush(colorOf(index), fill));
        // Solid bars are parted by a line in the background's colour; patterned ones need an edge
        // in their own.
        set->setPen(QPen(fill == Qt::SolidPattern ? m_ground : colorOf(index), 1));
        bars->append(set);
    }
    bars->setBarWidth(0.65);
    chart()->addSeries(bars);
}

void ChartView::addLines() {
    for (size_t index = 0; index < m_data.series.size(); ++index) {
        auto* line = new QLineSeries(chart());
        line->setName(plain(m_data.series[index].title));
        // The count before adding is the point's place, 0, 1, 2 and so on, which is where the
        // category axis puts its labels.
        for (const Amount value : m_data.series[index].values) line->append(line->count(), value.toDouble());
        // The strokes repeat from the sixth series on, where the colour alone tells lines apart.
        line->setPen(QPen(colorOf(index), 2.5, strokes[index % std::size(strokes)]));
        line->setPointsVisible();
        chart()->addSeries(line);
    }
}

// Nothing below zero has a slice. Each says its name, since colours look alike to some; where slices are too thin for
// that, the legend does, in their order.
void ChartView::addPie() {
    static const Amount thinnest(0.04);
    auto* pie = new QPieSeries(chart());
    for (qsizetype index = 0; index < m_data.labels.size(); ++index) {
        const Amount value = m_data.series.front().values[size_t(index)];
        if (value <= Amount()) continue;
        const QString name = m_data.labels[index].isEmpty() ? QString() : plain(m_data.labels[index]) + u':' + u' ';
        QPieSlice* slice = pie->append(name + markOf(value), value.toDouble());
        // The colour goes by the label's place, so skipped values leave out their hue.
        slice->setBrush(brushOf(colorOf(size_t(index))));
        slice->setPen(QPen(m_ground, 1.5));
        slice->setLabelFont(wordsFont(9));
        slice->setLabelColor(m_text);
        // Slices below 4 percent show no label: with a total of 1000, those under 40.
        slice->setLabelVisible(value >= m_total * thinnest);
    }
    chart()->addSeries(pie);
}

void ChartView::addAxes() {
    auto* bottom = new QBarCategoryAxis(chart());
    QHash<QString, int> seen;  // the axis drops a label that it has already
    // Adds one invisible zero-width space for the first use of a label, two for the second and so
    // on, so that equal labels stay separate categories.
    for (const QString& label : std::as_const(m_data.labels))
        bottom->append(plain(label) + QString(++seen[label], QChar(0x200B)));
    bottom->setGridLineVisible(false);
    bottom->setLabelsVisible(m_look.hasLabels);
    bottom->setTitleText(plain(m_data.bottomTitle));

    // Both start at zero, so the axis includes it even if all values are, say, between 20 and 50.
    Amount lowest, highest;
    for (const ChartSeries& series : m_data.series)
        for (const Amount value : series.values)
            std::tie(lowest, highest) = std::pair(std::min(lowest, value), std::max(highest, value));
    const bool isEmpty = lowest == highest;
    // With nothing but zeros the axis would have no length. It runs from 0 to 1 then, and its
    // labels are hidden because they would mean nothing.
    if (isEmpty) highest = Amount(1.0);
    auto* left = new QValueAxis(chart());
    left->setLabelsVisible(!isEmpty);
    left->setTitleText(plain(m_data.leftTitle));
    left->setGridLineColor(m_lines);

    for (const auto& [axis, side] :
         {std::pair<QAbstractAxis*, Qt::Alignment>{bottom, Qt::AlignBottom}, {left, Qt::AlignLeft}}) {
        axis->setLabelsFont(wordsFont(9));
        axis->setLabelsColor(m_text);
        axis->setTitleFont(wordsFont(9.5, true));
        axis->setTitleBrush(m_text);
        axis->setLinePenColor(m_lines);
        chart()->addAxis(axis, side);
        // An axis can be attached only once the chart has it.
        for (QAbstractSeries* series : chart()->series()) series->attachAxis(axis);
    }
    // With the axis as context the connection ends when the next draw() deletes it, so the pointer
    // can't go stale.
    connect(chart(), &QChart::plotAreaChanged, bottom, [this, bottom] { fitLabels(*chart(), *bottom); });
    fitLabels(*chart(), *bottom);  // drawn anew, the chart may keep its place
    bottom->setRange(bottom->categories().first(), bottom->categories().last());
    // A highest value of 100 gives 108 and a lowest of -50 gives -54, while zero stays zero.
    left->setRange(lowest.toDouble() * roomForMarks, highest.toDouble() * roomForMarks);
    left->applyNiceNumbers();
    // Measured after the rounding, which may change both range and tick count. From 0 to 120 with
    // 5 ticks the step is 30 and needs no decimals; 0 to 1 with 3 ticks gives 0.5 and shows one.
    const double step = (left->max() - left->min()) / (left->tickCount() - 1);
    left->setLabelFormat(QLatin1String(step == std::floor(step) ? "%.0f" : "%.1f"));
}

// Writes the values above the bars. Their text shrinks to the bar's width, and is left out if values would still touch.
void ChartView::drawForeground(QPainter* painter, const QRectF&) {
    if (!m_look.hasMarks || m_look.shape == ChartLook::Pie || m_data.series.size() != 1 || m_data.labels.isEmpty())
        return;
    const std::vector<Amount>& values = m_data.series.front().values;
    // There is at least one value here, since draw() has given the series as many as there are
    // labels.
    const double room = chart()->plotArea().width() / double(values.size());
    QStringList marks;
    for (const Amount value : values) marks << markOf(value);
    const auto collide = [&](double points) {  // measured anew: small letters are wider than their share
        const QFontMetricsF metrics(wordsFont(points));
        return std::ranges::any_of(marks,
                                   [&](const QString& mark) { return metrics.horizontalAdvance(mark) + 4 > room; });
    };
    double points = markPoints;
    while (points >= leastMarkPoints && collide(points)) points -= 0.5;
    // Tried from 8.5 down to 6 in half points. One mark that is still too wide leaves out all of
    // them, so that no value seems to be missing.
    if (points < leastMarkPoints) return;
    painter->setFont(wordsFont(points));
    painter->setPen(m_text);
    const double height = painter->fontMetrics().height() + 4;
    for (size_t index = 0; index < values.size(); ++index) {
        const QPointF end = chart()->mapToScene(chart()->mapToPosition({double(index), values[index].toDouble()}));
        // The scene's y grows downwards: the mark of a negative value hangs below the end of its
        // bar, others stand above it.
        const double top = values[index] < Amount() ? end.y() : end.y() - height;
        // Twice the room, centred on the bar, keeps the mark in the middle.
        painter->drawText(QRectF(end.x() - room, top, 2 * room, height), Qt::AlignCenter, marks[qsizetype(index)]);
    }
}
