// An icon engine that draws the embedded outlines, so one file serves light, dark, disabled and every screen scale.
#include "toolkit/look/Icons.h"

#include "toolkit/look/Resources.h"
#include "toolkit/look/Theme.h"

#include <QHash>
#include <QIconEngine>
#include <QPainter>
#include <QPixmap>
#include <QSvgRenderer>

namespace {

// One renderer for each outline and colour: parsing costs more than drawing.
QSvgRenderer* renderer(const QString& name, const QColor& colour) {
    static QHash<QPair<QString, QRgb>, std::shared_ptr<QSvgRenderer>> known;
    // The reference stays valid because nothing else is inserted into the hash before the function
    // returns. Entries are kept until the program ends, so the returned pointer may be used
    // without owning it.
    auto& entry = known[{name, colour.rgba()}];
    if (!entry) {
        QByteArray outline = lookResource(QStringLiteral("icons/%1.svg").arg(name));
        // The entry is filled even then, so the warning comes once for each name and colour and
        // not at each repaint.
        if (outline.isEmpty()) qWarning("icon %s is not in icons.txt", qPrintable(name));
        entry = std::make_shared<QSvgRenderer>(outline.replace("currentColor", colour.name().toLatin1()));
    }
    return entry.get();
}

// Asks the theme for its colour at each painting, so an icon made under one theme is drawn in the
// colours of the next. It also hands out its name, by which drawButtonLabel can draw the same
// outline in another colour.
class OutlineEngine : public QIconEngine {
public:
    explicit OutlineEngine(const QString& name) : m_name(name) {}

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
        drawIcon(painter, m_name, rect, mode == QIcon::Disabled ? theme().text3 : theme().text2);
    }
    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        return scaledPixmap(size, mode, state, 1);
    }
    QPixmap scaledPixmap(const QSize& size, QIcon::Mode mode, QIcon::State state, qreal) override {
        QPixmap pixmap(size);
        // A new pixmap has undefined content, and the outline covers just a part of it.
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        paint(&painter, pixmap.rect(), mode, state);
        return pixmap;
    }
    QString iconName() override { return m_name; }
    QIconEngine* clone() const override { return new OutlineEngine(m_name); }

private:
    QString m_name;
};

}  // namespace

QIcon icon(const QString& name) {
    return name.isEmpty() ? QIcon() : QIcon(new OutlineEngine(name));
}

QString iconName(int number) {
    static const QHash<int, QString> names = [] {
        QHash<int, QString> result;
        const QList<QByteArray> lines = lookResource(QStringLiteral("icons.txt")).split('\n');
        for (const QByteArray& line : lines) {
            const int blank = int(line.indexOf(' '));
            // A line "12 house" maps 12 to "house". Lines without a blank, with a blank in front
            // or with "#" are skipped; of two lines with one number the later holds.
            if (blank > 0 && !line.startsWith('#'))
                result.insert(line.left(blank).toInt(), QString::fromLatin1(line.mid(blank + 1)));
        }
        return result;
    }();
    return names.value(number);
}

QIcon storedIcon(int number) {
    return icon(iconName(number));
}

void drawIcon(QPainter* painter, const QString& name, const QRectF& place, const QColor& colour) {
    // The outline stays square and centred: in a place of 30 x 16 it takes 16 x 16 and starts 7 px
    // from the left.
    const qreal side = qMin(place.width(), place.height());
    renderer(name, colour)->render(painter, QRectF(place.center() - QPointF(side / 2, side / 2), QSizeF(side, side)));
}
