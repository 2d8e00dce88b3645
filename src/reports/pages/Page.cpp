// Texts are set at ten times their size and scaled down, so that they break at the same places on every device.
#include "reports/pages/Page.h"

#include "dialogs/pictures/Attachments.h"
#include "reports/pages/Barcode.h"
#include "toolkit/grids/CellPainter.h"
#include "toolkit/look/Fonts.h"

#include <QPaintEngine>
#include <QRegularExpression>
#include <QTextLayout>

namespace {

constexpr double fine = 10;
// Lengths count 96 to the inch, so a hairline is 0.1 mm and a rule 0.2 mm.
constexpr double hairline = 0.1 * 96 / 25.4, ruleWidth = 2 * hairline;
constexpr double leastSqueeze = 0.88;  // a text that fits at this size stays on one line

// The pixel size set here is the one that counts: 9 points are 9 * 96 / 72 * 10 = 120 pixels.
// Without hinting, letters keep their proportions when they are scaled down.
QFont fontFor(const TextLook& look) {
    QFont font = look.latin ? latinFont(look.points, look.bold) : textFont(look.points, look.bold);
    font.setPixelSize(qRound(look.points * 96 / 72 * fine));
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setItalic(look.italic);
    font.setUnderline(look.underline);
    return font;
}

// Values in a sentence stand between isolating marks and have no say in its direction.
Qt::LayoutDirection directionOf(const QString& text, bool latin) {
    static const QRegularExpression isolated(QStringLiteral(R"([\x{2066}-\x{2068}][^\x{2069}]*\x{2069})"));
    return readingDirection(latin && text.contains(QChar(0x2069)) ? QString(text).remove(isolated) : text);
}

// Fills the layout in fine units, so widths read from it must be divided by `fine`. Lines always
// start at the left, whatever the direction of the text, because paintText() aligns them itself.
void setText(QTextLayout& layout, QString text, const TextLook& look, double width, bool wraps) {
    QTextOption option(Qt::AlignLeft | Qt::AlignAbsolute);
    option.setTextDirection(directionOf(text, look.latin));
    option.setWrapMode(wraps ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::NoWrap);
    option.setUseDesignMetrics(true);
    // In an English line, too: "Phone: 021-5555 و 021-5566"
    if (std::ranges::any_of(text, [](QChar letter) { return letter.direction() == QChar::DirAL; }))
        text = withWholeNumbers(look.latin ? text : withSentenceDigits(text));
    // QTextLayout breaks at a line separator, not at "\n". On a single line the break becomes a
    // space, so that the words stay apart.
    layout.setText(text.remove(u'\r').replace(u'\n', wraps ? QChar::LineSeparator : QChar::Space));
    layout.setFont(fontFor(look));
    layout.setTextOption(option);
    layout.setCacheEnabled(true);
    layout.beginLayout();
    // QTextLayout wants its lines made one by one until none is left. The huge width keeps a text
    // without wrapping on its one line.
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine())
        line.setLineWidth(wraps ? width * fine : 1e6);
    layout.endLayout();
}

// Letter by letter, without joining them: a little too wide, and a hundred times as fast as setting the text.
double roughWidth(const QString& text, const TextLook& look) {
    // Letters from here on count as wide as a "0", which keeps the table small.
    constexpr int letters = 0x700;
    static float widths[2][letters] = {};
    double sum = 0;
    for (const QChar letter : text) {
        float& width = widths[look.bold][letter.unicode() < letters ? letter.unicode() : u'0'];
        // 0 means not measured yet. The tiny addition below keeps letters without a width from
        // being measured again each time.
        if (width == 0) {
            const QFontMetricsF metrics(fontFor({.points = 10, .bold = look.bold, .latin = true}));
            // Measured at 10 points and divided by 10, so the table holds widths for one point,
            // and the sum is multiplied by the points of the look.
            width = float(metrics.horizontalAdvance(letter.unicode() < letters ? letter : u'0') / fine / 10 + 1e-6);
        }
        sum += width;
    }
    return sum * look.points;
}

void paintText(QPainter& painter, const Mark& mark) {
    QTextLayout layout;
    setText(layout, mark.text, mark.look, mark.place.width(), mark.wraps);
    const int lines = layout.lineCount();
    if (lines == 0) return;
    // A wrapped text is shrunk to the height of its place, a single line to the width. A line of
    // 1250 fine units in a place of 100 gives 0.8. Larger places don't enlarge the text, as the
    // scale stops at 1.
    const double fitting = mark.wraps ? mark.place.height() / (lines * mark.look.lineHeight())
                                      : mark.place.width() * fine / std::max(1.0, layout.lineAt(0).naturalTextWidth());
    const double scale = std::min(1.0, fitting) / fine;
    // The width of the place in the scaled painter's units: 100 / 0.08 = 1250 in that example,
    // which leaves nothing to spare.
    const double pitch = mark.look.lineHeight() * fine, width = mark.place.width() / scale;
    painter.save();
    painter.translate(mark.place.left(), mark.place.center().y());
    painter.scale(scale, scale);
    painter.setPen(mark.look.color);
    for (int index = 0; index < lines; ++index) {
        const QTextLine line = layout.lineAt(index);
        const double spare = width - line.naturalTextWidth();
        const double x = mark.look.alignment == Qt::AlignLeft    ? 0
                         : mark.look.alignment == Qt::AlignRight ? spare
                                                                 : spare / 2;
        // Counted from the middle of the place: a single line has its baseline 0.22 of a line
        // below it, two lines have theirs at -0.28 and 0.72.
        const double baseline = (index - lines / 2.0 + 0.72) * pitch;
        // The line is drawn from its top, hence the baseline less the ascent.
        line.draw(&painter, {x - line.naturalTextRect().left(), baseline - line.ascent()});
    }
    painter.restore();
}

void paintPicture(QPainter& painter, const Mark& mark) {
    // Of several attachments the first; behind a "#" stands a note.
    const QImage image = loadPicture(attachmentFile(mark.text.section(u'#', 0, 0).section(u'^', 0, 0)));
    if (image.isNull()) return;
    // The picture keeps its proportions: 400 by 200 in a place of 100 by 100 becomes 100 by 50, in
    // the middle.
    QRectF place({}, QSizeF(image.size()).scaled(mark.place.size(), Qt::KeepAspectRatio));
    place.moveCenter(mark.place.center());
    // The painter skips points of a picture that it makes much smaller, and the words of a chart fall apart.
    const QSize onDevice = painter.deviceTransform().mapRect(place).size().toSize();
    // Only a raster device gets a picture scaled to its own points beforehand. Others, such as a
    // PDF, receive it in full.
    const bool shrinks = painter.paintEngine()->type() == QPaintEngine::Raster && onDevice.width() < image.width();
    painter.drawImage(place, shrinks ? image.scaled(onDevice, Qt::IgnoreAspectRatio, Qt::SmoothTransformation) : image);
}

void paintMark(QPainter& painter, const Mark& mark) {
    switch (mark.kind) {
        case Mark::Text:
            return paintText(painter, mark);
        case Mark::Picture:
            return paintPicture(painter, mark);
        case Mark::Barcode:
            return paintBarcode(painter, mark.place, mark.text);
        case Mark::Line:
            painter.setPen(
                QPen(mark.look.color, mark.look.bold ? 2 * ruleWidth : ruleWidth, Qt::SolidLine, Qt::FlatCap));
            return painter.drawLine(mark.place.topLeft(), mark.place.bottomRight());
        case Mark::Box:
            // An invalid colour stands for no frame and an invalid fill for none. Both are set
            // each time, since the painter still holds those of the mark before.
            painter.setPen(mark.look.color.isValid() ? QPen(mark.look.color, hairline) : QPen(Qt::NoPen));
            painter.setBrush(mark.fill.isValid() ? QBrush(mark.fill) : QBrush());
            return painter.drawRect(mark.place);
    }
}

}  // namespace

void paint(QPainter& painter, const Page& page) {
    painter.save();
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // Moved before it is scaled, so the zoom doesn't change the origin.
    painter.translate(page.origin);
    painter.scale(page.zoom, page.zoom);
    // Boxes go first, wherever they stand among the marks; otherwise a fill could cover texts and
    // rules.
    for (const Mark& mark : page.marks)
        if (mark.kind == Mark::Box) paintMark(painter, mark);
    for (const Mark& mark : page.marks)
        if (mark.kind != Mark::Box) paintMark(painter, mark);
    painter.restore();
}

// The width on one line at full size, before paintText() shrinks anything. Line breaks count as
// spaces.
double textWidth(const QString& text, const TextLook& look) {
    QTextLayout layout;
    setText(layout, text, look, 0, false);
    return layout.lineCount() == 0 ? 0 : layout.lineAt(0).naturalTextWidth() / fine;
}

int linesNeeded(const QString& text, const TextLook& look, double width) {
    const bool broken = text.contains(u'\n');
    // The quick estimate spares most of the work. In a width of 100, a rough 110 gives 96.8 and
    // counts as one line, while 115 gives 101.2 and is set properly. A text with line breaks
    // always takes the slow way.
    if (!broken && roughWidth(text, look) * leastSqueeze <= width) return 1;
    QTextLayout layout;
    setText(layout, text, look, width, true);
    // An empty text needs a line, too.
    return std::max(1, layout.lineCount());
}

// Undoes what isolated() and amountText() add for paper: the direction marks go, and the decimal
// sign becomes a point again.
QString plainText(const Mark& mark) {
    QString text = mark.text;
    text.removeIf([](QChar sign) { return sign.unicode() >= 0x2066 && sign.unicode() <= 0x2069; });
    return text.replace(u'٫', u'.');
}

QString pageText(const Page& page) {
    // The outer map orders lines from top to bottom, the inner one the texts within a line. Two
    // texts at the same place are both kept.
    std::map<int, std::multimap<double, QString>> lines;
    for (const Mark& mark : page.marks)
        if (mark.kind == Mark::Text)
            lines[mark.line].emplace(page.rightToLeft ? -mark.place.right() : mark.place.left(), plainText(mark));
    QStringList text;
    for (const auto& [number, line] : lines) {
        QStringList cells;
        for (const auto& [place, cell] : line) cells << cell;
        text << cells.join(QStringLiteral(" | "));
    }
    return text.join(u'\n');
}
