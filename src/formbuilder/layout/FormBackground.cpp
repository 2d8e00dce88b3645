// Our own pictures are drawn, so they fit every size and both themes: six colours in three patterns.
#include "formbuilder/layout/FormBackground.h"

#include "session/Markers.h"
#include "toolkit/look/StoredColors.h"

#include <QFileInfo>
#include <QLabel>
#include <QPainter>

namespace {

// Six colours times the three patterns in stockPicture make 18; a change of one number needs the
// others to follow.
constexpr int pictureCount = 18, colourCount = 6;

// Takes 1 to 18 only, which the caller checks, as the number picks from an array. For 14, 13 % 6 +
// 1 gives colour 2, and 13 / 6 gives pattern 2, the dots.
QPixmap stockPicture(int number, QSize size) {
    QPixmap picture(size);
    QPainter painter(&picture);
    const FormStyleLook look = formStyleLook((number - 1) % colourCount + 1);
    QLinearGradient ground(0, 0, 0, size.height());
    ground.setColorAt(0, look.stripTop);
    ground.setColorAt(1, look.stripBottom);
    painter.fillRect(picture.rect(), ground);
    const Qt::BrushStyle patterns[] = {Qt::NoBrush, Qt::BDiagPattern, Qt::Dense7Pattern};
    painter.fillRect(picture.rect(), QBrush(look.selectedRow, patterns[(number - 1) / colourCount]));
    return picture;
}

QPixmap backgroundPicture(int kind, const QString& value, QSize size) {
    if (kind == 1) {
        // A text that is no number becomes 0 and so falls out of the range.
        const int number = value.trimmed().toInt();
        return number >= 1 && number <= pictureCount ? stockPicture(number, size) : QPixmap();
    }
    // Only what follows the last backslash counts, so a path stored on another computer still
    // finds its file in Bin.
    const QString name = value.section(QLatin1Char('\\'), -1).trimmed();
    if (kind != 2 || name.isEmpty()) return {};
    const QString file = mappedPath(QStringLiteral("Bin\\") + name);
    return QFileInfo::exists(file) ? QPixmap(file) : QPixmap();
}

}  // namespace

void ShowFormBackground(QWidget* panel, QLabel* image, int kind, const QString& value) {
    const QPixmap picture = backgroundPicture(kind, value, panel->size());
    image->setPixmap(picture);
    panel->setVisible(!picture.isNull());
    image->setVisible(!picture.isNull());
}
