// Bands are computed in fractions of a pixel, cut to whole ones, and overlap by one so that no gap shows.
#include "toolkit/fields/ZyPanel.h"

#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"

#include <QPainter>

#include <algorithm>

namespace {

struct Bands {
    QColor from, to;
    int count;

    // Goes evenly from `from` in band 0 to `to` in the last band. With 20 bands and a red of 0 to
    // 190, band 10 gets 100 and band 19 gets 190. A single band has no distance to divide by,
    // hence the early return.
    QColor colour(int band) const {
        if (count < 2) return from;
        const auto mix = [&](int start, int end) { return start + qRound(double(band) * (end - start) / (count - 1)); };
        return QColor(mix(from.red(), to.red()), mix(from.green(), to.green()), mix(from.blue(), to.blue()));
    }
};

// Drawing starts at the top, the left or the outside, whatever the style. Two styles such as
// GsTopToBottom and GsBottomToTop differ only in the colour they start with, and for those listed
// here that is the second one.
bool startsWithSecond(TGradientStyle style) {
    static constexpr TGradientStyle those[] = {GsTopToBottom,    GsLeftToRight,    GsEdgesToCenter,
                                               GsEdgesToHCenter, GsEdgesToVCenter, GsEllipticIn};
    return std::find(std::begin(those), std::end(those), style) != std::end(those);
}

// From one side to the other, or from both sides to the middle line.
void drawStripes(QPainter& painter, const QRect& area, const Bands& bands, bool horizontal, bool bothSides) {
    const int size = horizontal ? area.height() : area.width();
    // One part more than there are bands, or two when both sides are drawn: what is left over gets
    // the pure end colour below. A height of 210 with 20 bands makes steps of 10.
    const double step = double(size) / (bothSides ? 2 * bands.count + 2 : bands.count + 1);
    const auto fill = [&](int from, int to, const QColor& colour) {
        from = std::max(from, 0);
        painter.fillRect(horizontal ? QRect(area.left(), area.top() + from, area.width(), to - from)
                                    : QRect(area.left() + from, area.top(), to - from, area.height()),
                         colour);
    };
    for (int band = 0; band < bands.count; ++band) {
        // `to` is the first pixel after the band. With steps of 10, band 0 fills 0 to 10 and band
        // 1 fills 9 to 20, so each later band covers the last pixel line of the one before.
        const int from = std::max(0, int(band * step) - 1), to = int((band + 1) * step);
        fill(from, to, bands.colour(band));
        // The same band mirrored, counted from the far end.
        if (bothSides) fill(size - to, size - from, bands.colour(band));
    }
    // In the example the bands end at 200, and 200 to 210 is filled here. With both sides the rest
    // lies in the middle.
    const int covered = int(bands.count * step);
    fill(covered, bothSides ? size - covered : size, bands.to);
}

// Each band is a smaller copy of the whole, anchored where `across` and `down` say: 0 start, 1 middle, 2 end.
void drawNested(QPainter& painter, const QRect& area, const Bands& bands, int across, int down, bool ellipses) {
    painter.setPen(Qt::NoPen);
    // From the largest to the smallest, since each copy is painted over the one before and leaves
    // only its border visible.
    for (int band = 0; band < bands.count; ++band) {
        // Dividing by one more than the count keeps the last copy from vanishing: of 20 bands on a
        // width of 210, band 19 is still 20 wide, and when centred it starts 95 from the left.
        const double part = double(band) / (bands.count + 1);
        const double width = area.width() * (1 - part), height = area.height() * (1 - part);
        const QRectF place(area.left() + (area.width() - width) * across / 2,
                           area.top() + (area.height() - height) * down / 2, width, height);
        painter.setBrush(bands.colour(band));
        ellipses ? painter.drawEllipse(place) : painter.drawRect(place.toRect());
    }
}

}  // namespace

void drawGradient(QPainter& painter, const QRect& area, TGradientStyle style, int step, const QColor& one,
                  const QColor& two) {
    const bool second = startsWithSecond(style);
    // A step of zero or less still makes one band, so the divisions by the count have something to
    // work with.
    const Bands bands{second ? two : one, second ? one : two, std::max(step, 1)};
    switch (style) {
        case GsTopToBottom:
        case GsBottomToTop:
            return drawStripes(painter, area, bands, true, false);
        case GsLeftToRight:
        case GsRightToLeft:
            return drawStripes(painter, area, bands, false, false);
        case GsHCenterToEdges:
        case GsEdgesToHCenter:
            return drawStripes(painter, area, bands, true, true);
        case GsVCenterToEdges:
        case GsEdgesToVCenter:
            return drawStripes(painter, area, bands, false, true);
        case GsEdgesToCenter:
        case GsCenterToEdges:
            return drawNested(painter, area, bands, 1, 1, false);
        case GsTopLeft:
            return drawNested(painter, area, bands, 0, 0, false);
        case GsBottomLeft:
            return drawNested(painter, area, bands, 0, 2, false);
        case GsTopRight:
            return drawNested(painter, area, bands, 2, 0, false);
        case GsBottomRight:
            return drawNested(painter, area, bands, 2, 2, false);
        case GsEllipticIn:
        case GsEllipticOut:
            // The largest ellipse only touches the sides, so the corners need the first colour
            // beforehand.
            painter.fillRect(area, bands.from);
            return drawNested(painter, area, bands, 1, 1, true);
    }
}

TZyPanel::TZyPanel(QWidget* parent) : QWidget(parent) {}

void TZyPanel::setSettings(const PanelSettings& settings) {
    m_settings = settings;
    // CenterShow may just have been switched on, and no resize event would follow from that.
    centre();
    update();
}

void TZyPanel::centre() {
    if (m_settings.CenterShow && parentWidget())
        move((parentWidget()->width() - width()) / 2, (parentWidget()->height() - height()) / 2);
}

void TZyPanel::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    // move() changes the position and not the size, so this doesn't lead to another resize event.
    centre();
}

void TZyPanel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (m_settings.GradientShow) {
        const auto [one, two] = gradientColors(m_settings.OneColor, m_settings.TwoColor);
        drawGradient(painter, rect(), m_settings.Style, m_settings.Step, one, two);
    }
    if (!m_settings.DrawLine) return;
    const int inset = m_settings.LineWidth;
    const QColor line = textColor(m_settings.LineColor, theme().canvas);
    painter.setPen(QPen(line, inset, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(inset, inset, width() - 2 * inset, height() - 2 * inset);
}
