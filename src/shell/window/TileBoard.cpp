/*
 * Shows the start board: cards that trigger menu actions, with company, day, note, reminders,
 * users and figures around them on one scrolling backdrop. Methods that change what is on show
 * record it in m_sizes or in the widgets; place() then completes m_sizes, has planOf() work out
 * the rectangles and applies them. m_tiles, m_menus and m_sizes.tiles run in parallel, one element
 * for each card, so they are filled and emptied together. showTiles() adds to what is there, so
 * clear() comes before a new set, and groupTiles() comes after it because it counts m_menus.
 */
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

namespace {

constexpr int backdrops = 18;

// The tile's own picture file; without one it shows the icon of its entry.
QIcon pictureOf(const MenuEntry& entry) {
    // No file name and a picture that cannot be loaded both end in a null icon, the sign for
    // Tile::paintEvent() to paint the action's icon.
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
    // Without AlignAbsolute Qt would mirror left and right once more for a painter that runs from
    // right to left.
    const int lead = (rightToLeft ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignAbsolute;
    const bool isLow = height() < board::tileHeight;
    const int iconPlate = isLow ? 30 : 40, iconEdge = iconPlate / 5;
    const QRect inside = isLow ? rect().adjusted(12, 10, -12, -8) : rect().adjusted(16, 16, -16, -14);
    // QRect::right() is the last pixel inside, hence the + 1: with right() at 183 a plate of 40
    // starts at 144 and ends at 183.
    const QRect plate(rightToLeft ? inside.right() - iconPlate + 1 : inside.left(), inside.top(), iconPlate, iconPlate);
    painter.setPen(Qt::NoPen);
    painter.setBrush(theme().soft);
    painter.drawRoundedRect(plate, Measure::radius, Measure::radius);
    // The action's icon keeps a fifth of the plate free on each side, so 24 of 40 pixels or 18 of
    // 30; the tile's own picture fills the plate.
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
    // How much the caption is taller than the room below the plate. With 70 pixels inside and a
    // plate of 40 there are 30; a caption of 38 lacks 8 and may reach that far into the lower
    // margin. A negative result changes nothing.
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
    // The point where the centre of an equally large neighbour would lie. If no tile is there, as
    // at the rim of the board, the focus stays.
    const QPoint next =
        geometry().center() + QPoint(step->x() * (width() + board::gap), step->y() * (height() + board::gap));
    if (auto* tile = dynamic_cast<Tile*>(parentWidget()->childAt(next))) tile->setFocus();
}

void Tile::mousePressEvent(QMouseEvent* event) {
    m_grabbed = event->pos();
    QAbstractButton::mousePressEvent(event);
}

// A hand that trembles while it clicks moves nothing.
void Tile::mouseMoveEvent(QMouseEvent* event) {
    constexpr int smallest = 20;
    // Both points are relative to the tile. After a move the tile has caught up with the pointer,
    // so m_grabbed stays valid for the next event without being set again.
    const QPoint at = event->pos(), way = at - m_grabbed;
    // Once begun, a drag goes on even when the pointer comes back near its start. A tile whose
    // dragged is empty cannot be moved.
    m_isDragged |= dragged && event->buttons().testFlag(Qt::LeftButton) &&
                   way.manhattanLength() >= QApplication::startDragDistance();
    if (!m_isDragged) return;
    setDown(false);
    // With Shift the lower right corner follows the pointer; a side that would be 20 pixels or
    // less keeps its former length. Without it the tile stays within the board's width and below
    // its top, but may go down freely.
    if (event->modifiers().testFlag(Qt::ShiftModifier))
        resize(at.x() > smallest ? at.x() : width(), at.y() > smallest ? at.y() : height());
    else
        move(std::clamp(x() + way.x(), 1, std::max(1, parentWidget()->width() - width())), std::max(1, y() + way.y()));
}

void Tile::mouseReleaseEvent(QMouseEvent* event) {
    // After a drag the base class does not see the release, so no click is sent and the menu entry
    // does not open.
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
        // Negative where the picture is larger: 1000 by 700 in a window of 800 by 600 starts at
        // -200, -100, so the lower right corners meet. The width alone decides between the two
        // cases.
        const QSize left = size() - picture.size();
        const bool fits = left.width() > 0;
        QPainter(this).drawPixmap(fits ? left.width() / 2 : left.width(), fits ? left.height() / 2 : left.height(),
                                  picture);
    }

private:
    // The program's own backdrops go once around the hues, faint enough for light and dark.
    void paintTint() {
        // Number 1 and numbers outside the range stay plain.
        if (number < 2 || number > backdrops) return;
        // Number 2 gives hue 0 and number 18 gives 338; dividing by 17 keeps the last from
        // reaching 360, which would be the first hue again.
        const int hue = (number - 2) * 360 / (backdrops - 1);
        QLinearGradient tint(0, 0, 0, height());
        tint.setColorAt(0, QColor::fromHsv(hue, 150, 220, 12));
        tint.setColorAt(1, QColor::fromHsv(hue, 150, 220, 70));
        QPainter(this).fillRect(rect(), tint);
    }
};

// m_content is made first because the labels and panels are its children; they scroll with it and
// are deleted with it.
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

// The trimming removes the blank that is left over when there is no text behind the day.
void TileBoard::showToday() {
    m_note->showDay(QDate::currentDate());
    m_day->setText((dayBanner(QDate::currentDate()) + u' ' + m_behindDay).trimmed());
}

// The number of reminders decides whether their panel gets room, so the board is laid out again.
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
    m_sizes.users = on;
    if (on) m_users->reload();
    place();
}

void TileBoard::clear() {
    qDeleteAll(m_tiles);
    m_tiles.clear();
    m_menus.clear();
    m_sizes.tiles = m_sizes.grouped = {};
    // The member is null before dismiss() runs, so nothing that happens during the call can reach
    // the old figures through it.
    if (m_figures) std::exchange(m_figures, nullptr)->dismiss();
}

void TileBoard::showFigures() {
    m_figures = new HomeFigures(m_content);
    m_figures->show();
    place();
}

// Goes through the entries below each entry as well, so cards from all depths stand in one list in
// the order of the menu.
void TileBoard::showTiles(const std::vector<MenuEntry>& entries, MenuActions& actions, bool movable) {
    for (const MenuEntry& entry : entries) {
        if (entry.Thumbnail) {
            m_tiles.append(new Tile(actions.action(entry), m_content));
            m_tiles.last()->setIcon(pictureOf(entry));
            m_menus.append(entry.ParentCode);
            m_sizes.tiles.append(
                {entry.ThumbnailLeft, entry.ThumbnailTop, entry.ThumbnailWidth, entry.ThumbnailHeight});
            // The index holds until clear(), since cards are only added at the end. The menu code
            // is copied because the entry need not outlive this call.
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

// The plan's raised is added to the top again before storing: a card at y 70 with 30 raised is
// stored with 100.
void TileBoard::storePlace(qsizetype index, int menuCode) {
    QRect now = m_tiles[index]->geometry().translated(0, m_plan.raised);
    // The usual size is stored as 0 by 0, so that only a size the user has chosen is written as
    // numbers.
    if (now.size() == m_plan.usualTile) now.setSize({0, 0});
    DmLocal().connection().run(sql(
        "Update MenuDesign Set ThumbnailWidth=%n,ThumbnailHeight=%n,ThumbnailLeft=%n,ThumbnailTop=%n Where MenuCode=%n",
        now.width(), now.height(), now.left(), now.top(), menuCode));
    forgetMenus();
    m_sizes.tiles[index] = now;
    // Moving one card drops the places that groupTiles() worked out for all of them.
    m_sizes.grouped.clear();
    place();
}

void TileBoard::groupTiles() {
    // The option RightMargin serves as the distance of the first row from the board's head, not as
    // a margin at the side.
    const TileGrouping grouping{
        .tile = {optionNumber(u"WidthButton"), optionNumber(u"HeightButton")},
        .start = {optionNumber(u"LeftMargin"), board::headHeight + optionNumber(u"RightMargin")},
        .groupWidth = optionNumber(u"WidthPanel"),
        .boardHeight = viewport()->height()};
    if (grouping.tile.isEmpty()) return;
    QList<int> sizes;
    for (int i = 0; i < m_menus.size(); ++i) {
        // A group starts wherever the menu differs from that of the card before. Menus 5, 5, 7, 5
        // give the sizes 2, 1, 1, so no group is ever empty.
        if (i == 0 || m_menus[i] != m_menus[i - 1]) sizes += 0;
        ++sizes.last();
    }
    m_sizes.grouped = groupedTiles(sizes, grouping);
    // The groups stand side by side and may run past the window's width.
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

// Everything the plan depends on is read afresh here, so callers need only change their own part
// of m_sizes first.
void TileBoard::place() {
    m_sizes.room = viewport()->size();
    m_sizes.rightToLeft = layoutDirection() == Qt::RightToLeft;
    m_sizes.dayWidth = m_day->sizeHint().width();
    m_sizes.figures = m_figures ? m_figures->leastHeight() : 0;
    m_sizes.reminders = m_reminders->count() > 0;
    m_plan = planOf(m_sizes);
    const std::pair<QWidget*, QRect> parts[] = {{m_company, m_plan.company},
                                                {m_day, m_plan.day},
                                                {m_note, m_plan.note},
                                                {m_reminders, m_plan.reminders},
                                                {m_users, m_plan.users}};
    for (const auto& [part, place] : parts) {
        // An empty rectangle in the plan means that the part is hidden.
        part->setVisible(!place.isEmpty());
        part->setGeometry(place);
    }
    for (int i = 0; i < m_tiles.size(); ++i) m_tiles[i]->setGeometry(m_plan.tiles[i]);
    if (m_figures) m_figures->setGeometry(m_plan.figures);
    // The scroll area does not size its content itself; whatever exceeds the viewport can be
    // scrolled to.
    m_content->resize(m_plan.size);
}
