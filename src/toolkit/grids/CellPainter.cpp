// Cell contents by column type.
#include "toolkit/grids/CellPainter.h"

#include "session/Direction.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/values/Texts.h"

#include <QCache>
#include <QCoreApplication>
#include <QImage>
#include <QPainter>
#include <QPixmapCache>
#include <QRegularExpression>
#include <QTextLayout>
#include <QtMath>

#include "session/UserPath.h"

namespace {

// 0x590 is where the Hebrew block begins. Letters of other scripts before it, such as Greek and
// Cyrillic, count here as well.
bool isLatinLetter(QChar letter) {
    return letter.unicode() < 0x590 && letter.isLetter();
}

// The direction test leaves out Arabic and Persian digits, which Unicode doesn't class as
// right-to-left letters.
bool isRightToLeft(QChar letter) {
    return letter.unicode() >= 0x590 && (letter.direction() == QChar::DirR || letter.direction() == QChar::DirAL);
}

// Text that can't be read as a number comes back untouched. With `grouped` the separators are
// taken out for reading and put in again afterwards.
QString amountText(const QString& stored, bool grouped) {
    const std::optional<double> value = textToNumber(grouped ? StripSeparators(stored) : stored.trimmed());
    if (!value) return stored;
    const QString plain = FormatRoundNumber(0, *value);
    return grouped ? FormatThousands(plain) : plain;
}

QString withSeparators(const QString& number) {
    return number.size() > 3 && textToNumber(number) ? FormatThousands(number) : number;
}

// Anything without a letter: amounts, dates and codes with dashes, but also an empty text.
bool isFigure(const QString& text) {
    return std::ranges::none_of(text, [](QChar letter) { return letter.isLetter(); });
}

const QString leftOut = QStringLiteral("…");

// A number that the cut goes through is left out with the rest.
QString withoutEnd(const QString& text, const QFontMetrics& metrics, int room) {
    const QString cut = metrics.elidedText(text, Qt::ElideRight, room);
    // A Persian letter that would join the next one has a joiner behind it, which isn't in the text.
    qsizetype end = std::ranges::mismatch(text, cut).in1 - text.begin();
    // The first difference between text and cut shows where the cut fell. If "Invoice 12345 paid"
    // is cut to "Invoice 123…", the next character is the digit 4, so the end moves back to the
    // space and "Invoice …" remains. A cut at any other character is taken as it is.
    if (end == 0 || end == text.size() || !text[end].isDigit()) return cut;
    while (end > 0 && !text[end - 1].isSpace() && !text[end - 1].isLetter()) --end;
    return end > 0 ? text.left(end) + leftOut : leftOut;
}

// "Card payment of sale invoice 12": its number tells it from the next one, so the words before it give way.
QString elided(const QString& text, const QFontMetrics& metrics, int room) {
    constexpr int longestNumber = 12;
    const QString last = text.mid(text.lastIndexOf(u' ') + 1);
    // The last word counts only if other words stand before it. Without a space lastIndexOf gives
    // -1, `last` is the whole text and the size test fails.
    const bool isNumber = last.size() <= longestNumber && last.size() < text.size() && isFigure(last) &&
                          std::ranges::any_of(last, [](QChar letter) { return letter.isDigit(); });
    const int rest = room - (isNumber ? metrics.horizontalAdvance(u' ' + last) : 0);
    // The words must keep at least half of the room. In a room of 100, a number that takes 30 with
    // its space leaves 70 and is kept. One that takes 60 leaves 40, so the text is cut at its end
    // as usual.
    if (!isNumber || rest < room / 2) return withoutEnd(text, metrics, room);
    return withoutEnd(text.chopped(last.size() + 1), metrics, rest) + u' ' + last;
}

// Holds what a laid out line depends on. The room belongs to it, since it decides how far a text
// is shrunk or cut, and so does the resolution, since screen and printer measure the same font
// differently.
struct LineKey {
    QString text;
    QFont font;
    Qt::LayoutDirection direction;
    int room, dotsPerInch;
    bool operator==(const LineKey&) const = default;
};

// Font, direction and resolution are left out of the hash. Keys that differ only in these share a
// hash value and are told apart by operator==.
size_t qHash(const LineKey& key, size_t seed) {
    return qHashMulti(seed, key.text, key.room);
}

std::unique_ptr<QTextLayout> laidOut(const LineKey& key, const QPaintDevice* device) {
    QTextOption option;
    option.setTextDirection(key.direction);
    option.setWrapMode(QTextOption::NoWrap);
    auto layout = std::make_unique<QTextLayout>(key.text, key.font, device);
    // QTextLayout otherwise drops most of its results after endLayout(), and a kept line would
    // have to be shaped again for drawing.
    layout->setCacheEnabled(true);
    layout->setTextOption(option);
    const auto arrange = [&] {
        layout->beginLayout();
        QTextLine line = layout->createLine();
        line.setLineWidth(100000);  // far more than its own width
        layout->endLayout();
        return line.naturalTextWidth();
    };
    // Codes and amounts get smaller first, as far as they can be read.
    const bool figure = isFigure(key.text);
    QFont font = key.font;
    double width = arrange();
    // Five steps, down to 75 percent of the original size. A figure 120 wide in a room of 100
    // measures about 114, 108, 102 and then 96 at 80 percent, where the loop stops.
    for (int percent = 95; width > key.room && figure && percent >= 75; percent -= 5) {
        font.setPointSizeF(key.font.pointSizeF() * percent / 100);
        layout->setFont(font);
        width = arrange();
    }
    if (width > key.room) {
        // A figure that is too wide even at 75 percent gives way to the mark alone. Other text was
        // never shrunk, so it is cut at its full size. The new text needs another arrange() before
        // it has a line.
        layout->setText(figure ? leftOut : elided(key.text, QFontMetrics(font), key.room));
        arrange();
    }
    return layout;
}

// Shaping is most of a cell's time, and a grid that scrolls by one row shows nearly the same texts again.
// The line holds until the next call.
QTextLine lineOf(const LineKey& key, const QPaintDevice* device) {
    constexpr int keptLines = 2000;  // the cells of a large screen
    static QCache<LineKey, QTextLayout> kept(keptLines);
    if (kept.isEmpty()) qAddPostRoutine([] { kept.clear(); });  // fonts must not outlive the application
    QTextLayout* layout = kept.object(key);
    // The cache takes ownership. Each line has the default cost of 1, so a full cache drops the
    // line that was unused for longest and never the new one, and `layout` stays valid below.
    if (!layout) kept.insert(key, layout = laidOut(key, device).release());
    return layout->lineAt(0);
}

}  // namespace

bool isQuantity(const TZyColumn& column) {
    return column.ColumnType == EtDecimal ||
           (column.ColumnType == EtNumber && column.Alignment == taRightJustify && !column.isCombo());
}

QString shownText(const TZyColumn& column, const QString& stored) {
    const QString text = editorText(column, stored);
    switch (column.ColumnType) {
        case EtText:
            // A memo's content isn't shown in its cell, only a note in the window's language that
            // there is some.
            return column.ColumnModel == EmMemo ? Phrase{u"متنی انبوه", u"Long text", u"نص طويل"}.text() : text;
        case EtNumber:
            if (column.isCombo() || text.isEmpty()) return text;
            return isQuantity(column) ? withSeparators(amountText(text, false)) : amountText(text, false);
        case EtCurency:
            return text.isEmpty() ? text : moneyOnScreen(amountText(text, true));
        case EtTime:
            return stored.isEmpty() ? QStringLiteral("  :  ") : stored;
        case EtDecimal:
            // Takes the stored text and not amountText, so the digits after the point stay as they
            // were stored.
            return withSeparators(stored);
        case EtDate:
        case EtMasterDate:
            return stored.endsWith(QLatin1String("/00")) ? QString() : stored;
        default:
            // EtBoolean and EtImage end up here, as they have no text to show.
            return {};
    }
}

// Digits and signs don't decide. Unless the window reads from the left, Latin letters are passed
// over too, so one right-to-left letter anywhere is enough. A text without a deciding letter reads
// from the left.
Qt::LayoutDirection readingDirection(QStringView text) {
    const auto decides = [](QChar letter) {
        return isRightToLeft(letter) || (readsFromLeft() && isLatinLetter(letter));
    };
    const auto first = std::find_if(text.begin(), text.end(), decides);
    return first != text.end() && isRightToLeft(*first) ? Qt::RightToLeft : Qt::LeftToRight;
}

// Only digits that begin a word after a Latin one are changed: in "A4 80" the 4 stays and 80 is
// replaced. Characters are exchanged one for one, so a position in `text` is the same in `result`.
QString withSentenceDigits(const QString& text) {
    if (readsFromLeft()) return text;
    const char16_t zero = session().CurrentLanguageId == 3 ? u'٠' : u'۰';
    QString result = text;
    bool afterLatin = false, wordStarts = true;
    for (int at = 0; at < text.size(); ++at) {
        const QChar letter = text[at];
        // The word runs up to a space or a Latin letter, and only at a space or the end of the
        // text is it a number. Otherwise its first digit is handled as a common character, which
        // clears wordStarts and so keeps the rest of the word from being tried.
        if (afterLatin && wordStarts && isLatinDigit(letter)) {
            int end = at;
            while (end < text.size() && !text[end].isSpace() && !isLatinLetter(text[end])) ++end;
            const bool number = end == text.size() || text[end].isSpace();  // "80" and "0.7", but not "80GSM"
            for (; number && at < end; ++at)
                if (isLatinDigit(text[at])) result[at] = QChar(text[at].unicode() - u'0' + zero);
            // `at` stands on the space behind the number, which the loop now skips. wordStarts is
            // still true, so a second number directly after it is changed as well.
            if (number) continue;
        }
        if (isLatinLetter(letter))
            afterLatin = true;
        else if (isRightToLeft(letter))
            afterLatin = false;
        wordStarts = letter.isSpace() || letter == QLatin1Char('(');
    }
    return result;
}

QString withWholeNumbers(const QString& text) {
    // Matches a negative number, or numbers joined by dashes, which are then put between the marks
    // of a left-to-right isolate. In "A-4" nothing matches, because a letter stands before the
    // dash. A number already behind such a mark isn't wrapped a second time.
    static const QRegularExpression dashed(
        QStringLiteral(
            R"((?<![\p{L}\d\x{2066}-])(-\d+(?:[.,/]\d+)*+|\d[\d.,/]*+(?:-\d+(?:[.,/]\d+)*+)++)(?![A-Za-z]))"),
        QRegularExpression::UseUnicodePropertiesOption);
    // Most dashes stand between words.
    for (qsizetype at = text.indexOf(u'-'); at >= 0; at = text.indexOf(u'-', at + 1))
        if (at + 1 < text.size() && text[at + 1].isDigit())
            return QString(text).replace(dashed, QStringLiteral("\u2066\\1\u2069"));
    return text;
}

Qt::Alignment alignmentOf(const TZyColumn& column) {
    if (column.ColumnType == EtBoolean || column.ColumnType == EtImage) return Qt::AlignCenter;  // as their marks
    const Qt::Alignment across = column.Alignment == taCenter         ? Qt::AlignHCenter
                                 : column.Alignment == taRightJustify ? Qt::AlignRight
                                                                      : Qt::AlignLeft;
    return across | Qt::AlignVCenter;
}

// True for "0", "0.00" and "0/00". An empty text, or points and slashes without any 0, is not a
// zero.
bool isZero(QStringView text) {
    return !text.isEmpty() && std::all_of(text.begin(), text.end(), [](QChar each) {
        return each == QLatin1Char('0') || each == QLatin1Char('.') || each == QLatin1Char('/');
    }) && text.contains(QLatin1Char('0'));
}

void drawCellText(QPainter& painter, const QRect& place, const QString& text, const CellStyle& style) {
    if (text.isEmpty() || place.width() <= 0) return;
    const QTextLine line =
        lineOf({text, style.font, style.direction, place.width(), painter.device()->logicalDpiY()}, painter.device());
    const double width = line.naturalTextWidth();
    double x = place.left();
    // QRect::right() is the last pixel inside, so the edge lies one further.
    if (style.alignment & Qt::AlignRight) x = place.right() + 1 - width;
    if (style.alignment & Qt::AlignHCenter) x = place.left() + (place.width() - qRound(width) - 1) / 2;  // as QLineEdit
    const bool isCut = !style.view.isNull() && (x < style.view.left() || x + width > style.view.right() + 1);
    // Part of the figure would lie beyond the grid's edge, so the mark takes its place within the
    // visible part. The second call can't come back here, because its text is the mark itself.
    if (isCut && text != leftOut && isFigure(text)) {
        QRect seen = place;
        seen.setLeft(std::max(place.left(), style.view.left()));
        seen.setRight(std::min(place.right(), style.view.right()));
        return drawCellText(painter, seen, leftOut, style);
    }
    // One base line for the whole row: a letter from another font may make its own line higher.
    const QFontMetrics metrics(style.font);
    // Puts the base line where the cell's own font would have it. In a height of 24, with a font
    // 16 high and an ascent of 12, it lies at 16. A line with an ascent of 15 therefore starts at
    // 1.
    const double y = place.top() + (place.height() - metrics.height()) / 2 + metrics.ascent() - qRound(line.ascent());
    // Text of a right-to-left line begins at the line's far end.
    const double start = style.direction == Qt::RightToLeft ? line.naturalTextRect().left() : 0;
    painter.setPen(style.color);
    line.draw(&painter, QPointF(qRound(x - start), qRound(y)));
}

void drawPictureMark(QPainter& painter, const QRect& cell, const QColor& colour, bool film) {
    const QRect place(cell.center().x() - 7, cell.center().y() - 7, 16, 16);
    drawIcon(&painter, film ? QStringLiteral("film") : QStringLiteral("image"), place, colour);
}

void drawPictureFile(QPainter& painter, const QRect& cell, const QString& text) {
    // The path ends at the first # or ^, whichever comes first.
    const QString path = userPath(text.section(u'#', 0, 0).section(u'^', 0, 0));
    if (path.isEmpty()) return;
    const int side = cell.height() - 2;
    // The side is part of the key, so another row height gets its own scaled copy.
    const QString key = QStringLiteral("cell:%1:%2").arg(side).arg(path);
    QPixmap picture;
    if (!QPixmapCache::find(key, &picture)) {
        const QImage image(path);
        if (!image.isNull())
            picture = QPixmap::fromImage(image.scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
        // A file that gave no image is entered too, so that it needn't be opened at each painting.
        QPixmapCache::insert(key, picture);
    }
    if (!picture.isNull()) painter.drawPixmap(cell.center().x() - side / 2, cell.top() + 1, picture);
}

// The upright box around the turned title. A title of 80 by 16 at 30 degrees needs 78 by 54,
// rounded up. At 90 degrees width and height change places.
QSize turnedSize(const TZyColumn& column, const QString& title) {
    const QFontMetrics metrics(fontOf(column.TitleFont, FontUse::ColumnTitle));
    const double angle = qDegreesToRadians(double(column.TitleAngle));
    const double width = metrics.horizontalAdvance(title), height = metrics.height();
    return {qCeil(std::abs(width * std::cos(angle)) + std::abs(height * std::sin(angle))),
            qCeil(std::abs(width * std::sin(angle)) + std::abs(height * std::cos(angle)))};
}

void drawTurnedTitle(QPainter& painter, const QRect& cell, const TZyColumn& column, const QString& title) {
    const QFont font = fontOf(column.TitleFont, FontUse::ColumnTitle);
    const QFontMetrics metrics(font);
    const QSize size = turnedSize(column, title);
    // The middle of the cell holds unless an alignment moves it. At the left, a turned title 40
    // wide has its middle 23 from the edge: half its width and a margin of 3.
    QPointF middle = QRectF(cell).center();
    if (column.Alignment == taLeftJustify) middle.setX(cell.left() + size.width() / 2.0 + 3);
    if (column.Alignment == taRightJustify) middle.setX(cell.right() - size.width() / 2.0 - 3);
    if (column.TitleVAlign == VtaTop) middle.setY(cell.top() + size.height() / 2.0 + 4);
    if (column.TitleVAlign == VtaBottom) middle.setY(cell.bottom() - size.height() / 2.0 - 4);
    painter.save();
    painter.setFont(font);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(middle);
    // QPainter turns clockwise for positive angles, so a positive TitleAngle turns the title
    // counterclockwise.
    painter.rotate(-column.TitleAngle);
    const double width = metrics.horizontalAdvance(title), height = metrics.height();
    painter.setLayoutDirection(readingDirection(title));
    // The origin is now the middle of the title, so the rectangle lies around zero. Two spare
    // pixels at each end keep rounding from cutting the text.
    painter.drawText(QRectF(-width / 2 - 2, -height / 2, width + 4, height), Qt::AlignCenter | Qt::TextSingleLine,
                     title);
    painter.restore();
}
