#include "shell/window/TileBoard.h"

#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "session/UserPath.h"
#include "shell/company/Reminders.h"
#include "shell/dashboard/HomeFigures.h"
#include "shell/window/DayBanner.h"
#include "shell/window/TileGroups.h"
#include "shell/window/UserList.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QStyle>

namespace {

constexpr int tileWidth = 240, narrowestTile = 147, tileHeight = 102, lowestTile = 74, gap = 12, lowGap = 8,
              headHeight = 108, lowHead = 36, noteWidth = 250, smallestBoard = 700, narrowBoard = 1200, lowBoard = 612,
              backdrops = 18, usersHeight = 110;

// The tile's own picture file; without one it shows the icon of its entry.
QIcon pictureOf(const MenuEntry& entry) {
    const QString file = entry.ThumbnailImage.trimmed();
    const QPixmap picture = file.isEmpty() ? QPixmap() : QPixmap(userPath(file));
    return picture.isNull() ? QIcon() : QIcon(picture);
}

}  // namespace

Tile::Tile(QAction* action, QWidget* parent) : QAbstractButton(parent), m_action(action) {
    setText(action->iconText());
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_Hover);
    connect(this, &QAbstractButton::clicked, action, &QAction::trigger);
}

void Tile::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    painter.setRenderHint(QPainter::Antialiasing);
    const QColor fill = isDown() ? theme().press : underMouse() ? theme().hover : theme().surface;
    drawBox(&painter, rect(), fill, hasFocus() ? theme().accent : theme().edge, hasFocus() ? 2 : 1,
            Measure::floatRadius);

    const bool rightToLeft = layoutDirection() == Qt::RightToLeft;
    const int lead = (rightToLeft ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignAbsolute;
    const bool isLow = height() < tileHeight;
    const int iconPlate = isLow ? 30 : 40, iconEdge = iconPlate / 5;
    const QRect inside = isLow ? rect().adjusted(12, 10, -12, -8) : rect().adjusted(16, 16, -16, -14);
    const QRect plate(rightToLeft ? inside.right() - iconPlate + 1 : inside.left(), inside.top(), iconPlate, iconPlate);
    painter.setPen(Qt::NoPen);
    painter.setBrush(theme().soft);
    painter.drawRoundedRect(plate, Measure::radius, Measure::radius);
    if (icon().isNull())
        m_action->icon().paint(&painter, plate.adjusted(iconEdge, iconEdge, -iconEdge, -iconEdge));
    else
        icon().paint(&painter, plate);

    painter.setPen(theme().text);
    // A long caption takes smaller letters, then two lines.
    const auto captionIn = [&](const QFont& font) {
        painter.setFont(font);
        return wrapped(text(), font, inside.width());
    };
    QString caption = captionIn(textFont(10.5, true));
    if (caption.contains(u'\n')) caption = captionIn(textFont(9, true));
    const int lacking = painter.fontMetrics().size(0, caption).height() - (inside.height() - iconPlate);
    painter.drawText(inside.adjusted(0, iconPlate, 0, std::max(0, lacking)), lead | Qt::AlignBottom, caption);
    painter.setPen(theme().text3);
    painter.setFont(latinFont(8.5));
    const int trail = (rightToLeft ? Qt::AlignLeft : Qt::AlignRight) | Qt::AlignAbsolute;
    painter.drawText(inside, trail | Qt::AlignTop, m_action->shortcut().toString());
}

// Arrows walk over the cards as they lie on the screen; Enter opens.
void Tile::keyPressEvent(QKeyEvent* event) {
    static const QHash<int, QPoint> steps{
        {Qt::Key_Left, {-1, 0}}, {Qt::Key_Right, {1, 0}}, {Qt::Key_Up, {0, -1}}, {Qt::Key_Down, {0, 1}}};
    if (isEnterKey(event->key())) return click();
    const auto step = steps.constFind(event->key());
    if (step == steps.constEnd()) return QAbstractButton::keyPressEvent(event);
    const QPoint next = geometry().center() + QPoint(step->x() * (width() + gap), step->y() * (height() + gap));
    if (auto* tile = dynamic_cast<Tile*>(parentWidget()->childAt(next))) tile->setFocus();
}

void Tile::mousePressEvent(QMouseEvent* event) {
    m_grabbed = event->pos();
    QAbstractButton::mousePressEvent(event);
}

// A hand that trembles while it clicks moves nothing.
void Tile::mouseMoveEvent(QMouseEvent* event) {
    constexpr int smallest = 20;
    const QPoint at = event->pos(), way = at - m_grabbed;
    m_isDragged |= dragged && event->buttons().testFlag(Qt::LeftButton) &&
                   way.manhattanLength() >= QApplication::startDragDistance();
    if (!m_isDragged) return;
    setDown(false);
    if (event->modifiers().testFlag(Qt::ShiftModifier))
        resize(at.x() > smallest ? at.x() : width(), at.y() > smallest ? at.y() : height());
    else
        move(std::clamp(x() + way.x(), 1, std::max(1, parentWidget()->width() - width())), std::max(1, y() + way.y()));
}

void Tile::mouseReleaseEvent(QMouseEvent* event) {
    if (!std::exchange(m_isDragged, false)) return QAbstractButton::mouseReleaseEvent(event);
    dragged();
}

// A picture narrower than the window stands in its middle, a larger one at its lower right corner.
class TileBoard::Backdrop : public QWidget {
public:
    QPixmap picture;
    int number = 1;

protected:
    void paintEvent(QPaintEvent*) override {
        if (picture.isNull()) return paintTint();
        const QSize left = size() - picture.size();
        const bool fits = left.width() > 0;
        QPainter(this).drawPixmap(fits ? left.width() / 2 : left.width(), fits ? left.height() / 2 : left.height(),
                                  picture);
    }

private:
    // The program's own backdrops go once around the hues, faint enough for light and dark.
    void paintTint() {
        if (number < 2 || number > backdrops) return;
        const int hue = (number - 2) * 360 / (backdrops - 1);
        QLinearGradient tint(0, 0, 0, height());
        tint.setColorAt(0, QColor::fromHsv(hue, 150, 220, 12));
        tint.setColorAt(1, QColor::fromHsv(hue, 150, 220, 70));
        QPainter(this).fillRect(rect(), tint);
    }
};

TileBoard::TileBoard(QWidget* parent)
    : QScrollArea(parent),
      m_content(new Backdrop),
      m_company(new QLabel(m_content)),
      m_day(new QLabel(m_content)),
      m_note(new DayNote(m_content)),
      m_reminders(new Reminders(m_content)),
      m_users(new UserList(m_content)) {
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);  // a click beside the tiles leaves the keyboard where it is
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setWidget(m_content);
    for (QLabel* label : {m_company, m_day}) label->setTextFormat(Qt::PlainText);
    m_company->setFont(textFont(17, true));
    m_company->setAlignment(Qt::AlignCenter);
    m_day->setAlignment(Qt::AlignCenter);
    m_day->setText(dayBanner(QDate::currentDate()));
}

void TileBoard::setCompany(const QString& name, const QString& behindDay) {
    m_company->setText(name);
    m_behindDay = behindDay;
    m_reminders->reload();
    showToday();
}

void TileBoard::showToday() {
    m_note->showDay(QDate::currentDate());
    m_day->setText((dayBanner(QDate::currentDate()) + u' ' + m_behindDay).trimmed());
}

void TileBoard::reloadReminders() {
    m_reminders->reload();
    if (m_figures) m_figures->refreshSoon();  // restored books have other sales, too
    place();
}

void TileBoard::setPicture(const QPixmap& picture) {
    m_content->picture = picture;
    m_content->update();
}

void TileBoard::setBackdrop(int number) {
    m_content->number = number;
    m_content->update();
}

void TileBoard::showUsers(bool on) {
    m_withUsers = on;
    if (on) m_users->reload();
    place();
}

void TileBoard::clear() {
    qDeleteAll(m_tiles);
    m_tiles.clear();
    m_places.clear();
    m_grouped.clear();
    if (m_figures) std::exchange(m_figures, nullptr)->dismiss();
}

void TileBoard::showFigures() {
    m_figures = new HomeFigures(m_content);
    m_figures->show();
    place();
}

void TileBoard::showTiles(const std::vector<MenuEntry>& entries, MenuActions& actions, bool movable) {
    for (const MenuEntry& entry : entries) {
        if (entry.Thumbnail) {
            m_tiles.append(new Tile(actions.action(entry), m_content));
            m_tiles.last()->setIcon(pictureOf(entry));
            m_places.append({entry.ThumbnailWidth, entry.ThumbnailHeight, entry.ThumbnailLeft, entry.ThumbnailTop,
                             entry.ParentCode});
            if (movable)
                m_tiles.last()->dragged = [this, index = m_tiles.size() - 1, code = entry.MenuCode] {
                    storePlace(index, code);
                };
            m_tiles.last()->show();
        }
        showTiles(entry.children, actions, movable);
    }
    m_note->raise();  // behind the cards also for the Tab key
    m_reminders->raise();
    m_users->raise();
    place();
}

void TileBoard::storePlace(qsizetype index, int menuCode) {
    const QRect now = m_tiles[index]->geometry();
    const QSize size = now.size() == m_usualTile ? QSize(0, 0) : now.size();  // 0: the usual size of the screen
    const int top = now.top() + m_raised;
    DmLocal().connection().run(sql(
        "Update MenuDesign Set ThumbnailWidth=%n,ThumbnailHeight=%n,ThumbnailLeft=%n,ThumbnailTop=%n Where MenuCode=%n",
        size.width(), size.height(), now.left(), top, menuCode));
    forgetMenus();
    m_places[index] = {size.width(), size.height(), now.left(), top, m_places[index].menu};
    m_grouped.clear();
    place();
}

void TileBoard::groupTiles() {
    const TileGrouping grouping{.tile = {optionNumber(u"WidthButton"), optionNumber(u"HeightButton")},
                                .start = {optionNumber(u"LeftMargin"), headHeight + optionNumber(u"RightMargin")},
                                .groupWidth = optionNumber(u"WidthPanel"),
                                .boardHeight = viewport()->height()};
    if (grouping.tile.isEmpty()) return;
    QList<int> sizes;
    for (int i = 0; i < m_places.size(); ++i) {
        if (i == 0 || m_places[i].menu != m_places[i - 1].menu) sizes += 0;
        ++sizes.last();
    }
    m_grouped = groupedTiles(sizes, grouping);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    place();
}

void TileBoard::focusFirstTile() {
    if (!m_tiles.isEmpty()) m_tiles.first()->setFocus();
}

void TileBoard::resizeEvent(QResizeEvent* event) {
    QScrollArea::resizeEvent(event);
    place();
}

// Tiles without a stored place stand in rows of equal length from the reading side, and don't close up when one is
// moved; the day's note takes the far end. On a low board company and day share a line, and the tiles are as low as it
// takes to show the figures below them.
void TileBoard::place() {
    int width = viewport()->width();
    const int sideMargin = width < narrowBoard ? 24 : 46;
    const bool rightToLeft = layoutDirection() == Qt::RightToLeft;
    const bool withNote = width >= smallestBoard;
    const int noteSpace = withNote ? noteWidth + 2 * gap : 0;
    for (const QRect& grouped : m_grouped) width = std::max(width, grouped.right() + sideMargin + noteSpace);
    const int room = width - 2 * sideMargin - noteSpace + gap;
    const int most = std::max(1, room / (narrowestTile + gap)), count = std::max(1, int(m_tiles.size()));
    const int rows = (count + most - 1) / most, columns = (count + rows - 1) / rows;
    const int usualWidth = std::min(tileWidth, room / columns - gap);
    const bool isLow = viewport()->height() < lowBoard;
    const int head = isLow ? lowHead : headHeight, dayWidth = std::max(noteWidth, m_day->sizeHint().width());
    m_raised = headHeight - head;
    const int down = isLow ? lowGap : gap, figures = m_figures ? m_figures->leastHeight() + down : 0;
    const int usualHeight = std::clamp((viewport()->height() - head - figures) / rows - down, lowestTile, tileHeight);
    m_usualTile = {usualWidth, usualHeight};
    const QRect line(sideMargin, 4, width - 2 * sideMargin, 32);
    const auto shown = [&](const QRect& place) {
        return QStyle::visualRect(layoutDirection(), {0, 0, width, 1}, place);
    };
    m_company->setGeometry(isLow ? shown(line.adjusted(0, 0, -dayWidth - gap, 0)) : QRect(0, 20, width, 38));
    m_day->setGeometry(isLow ? shown(line.adjusted(line.width() - dayWidth, 0, 0, 0)) : QRect(0, 58, width, 24));

    int bottom = head;
    QRect tiles;
    for (int i = 0; i < m_tiles.size(); ++i) {
        const Geometry& stored = m_places[i];
        QRect place(stored.left, stored.top, stored.width ? stored.width : usualWidth,
                    stored.height ? stored.height : usualHeight);
        if (stored.left == 0 && stored.top == 0) {
            const int x = sideMargin + i % columns * (usualWidth + gap);
            place.moveTopLeft({rightToLeft ? width - x - place.width() : x, head + i / columns * (usualHeight + down)});
        } else {  // on another screen, perhaps: here it would lie beyond the board, or below the note
            const int besideNote = noteSpace + sideMargin, first = rightToLeft ? besideNote : 0;
            place.moveTopLeft({std::max(first, std::min(stored.left, first + width - besideNote - place.width())),
                               std::max(0, stored.top - m_raised)});
        }
        if (i < m_grouped.size()) place = shown(m_grouped[i]);
        m_tiles[i]->setGeometry(place);
        tiles |= place;
    }
    bottom = std::max(bottom, tiles.bottom());
    if (m_figures) {
        const int top = bottom + 1 + down, height = m_figures->heightIn(viewport()->height() - top - down);
        m_figures->setGeometry(tiles.left(), top, tiles.width(), height);
        if (height > 0) bottom = top + height - 1;
    }
    const int users = m_withUsers ? usersHeight + gap : 0;  // users stand below the note, beside the figures
    const bool reminds = m_reminders->count() > 0;          // reminders take the lower half of the note's place
    const int leastNote = std::clamp(viewport()->height() - head - gap - users,
                                     reminds ? 2 * tileHeight + gap : tileHeight, 3 * tileHeight + 2 * gap);
    const int noteHeight = std::max(leastNote, std::min(bottom, 2000) - head + 1 - users);
    QRect side(rightToLeft ? sideMargin : width - sideMargin - noteWidth, head, noteWidth, noteHeight);
    m_note->setVisible(withNote);
    if (withNote) bottom = std::max(bottom, side.bottom());
    m_users->setVisible(withNote && m_withUsers);
    m_users->setGeometry(side.left(), side.bottom() + 1 + gap, noteWidth, usersHeight);
    if (m_users->isVisibleTo(this)) bottom = std::max(bottom, m_users->geometry().bottom());
    m_reminders->setVisible(withNote && reminds);
    if (m_reminders->isVisibleTo(this)) {
        side.setHeight((noteHeight - gap) / 2);
        m_reminders->setGeometry(side.translated(0, side.height() + gap));
    }
    m_note->setGeometry(side);
    m_content->resize(width, std::max(bottom + down, viewport()->height()));
}
