/*
 * Works out the rectangles of the home page in one pass: head, tiles, figures, then note. m_bottom
 * carries the lowest line used so far from one step to the next, so their order counts. Most
 * places are counted from the reading side and mirrored by shown(), while stored tile places are
 * already those of the screen.
 */
#include "shell/window/BoardPlan.h"

#include "shell/dashboard/HomeFigures.h"

#include <QStyle>

namespace {

constexpr int tileWidth = 240, narrowestTile = 147, lowestTile = 74, lowGap = 8, lowHead = 36, noteWidth = 250,
              longestNote = 2000, usersHeight = 110, smallestBoard = 700, narrowBoard = 1200, lowBoard = 612;

class BoardPlanner {
public:
    explicit BoardPlanner(const BoardSizes& sizes) : m_has(sizes) {
        // Grouped tiles may need more width than the room has. This comes before any placing,
        // because shown() mirrors within m_width.
        for (const QRect& tile : m_has.grouped) m_width = std::max(m_width, tile.right() + m_margin + m_noteSpace);
        m_plan.raised = board::headHeight - m_head;
        placeHead();
        placeTiles();
        if (m_has.figures > 0) placeFigures();
        if (m_noteSpace > 0) placeNote();
        m_plan.size = {m_width, std::max(m_bottom + m_down, m_has.room.height())};
    }
    BoardPlan plan() const { return m_plan; }

private:
    // Place on the screen of what is counted from the reading side.
    QRect shown(const QRect& place) const {
        // Only x is mirrored. On a board 1000 wide, a tile 240 wide at x = 46 goes to 1000 - 46 -
        // 240 = 714 when reading from the right.
        return QStyle::visualRect(m_has.rightToLeft ? Qt::RightToLeft : Qt::LeftToRight, {0, 0, m_width, 1}, place);
    }

    void placeHead() {
        const QRect line(m_margin, 4, m_width - 2 * m_margin, 32);
        const int day = std::max(noteWidth, m_has.dayWidth);
        m_plan.company = m_isLow ? shown(line.adjusted(0, 0, -day - board::gap, 0)) : QRect(0, 20, m_width, 38);
        m_plan.day = m_isLow ? shown(line.adjusted(line.width() - day, 0, 0, 0)) : QRect(0, 58, m_width, 24);
    }

    void placeTiles() {
        // One gap is added because each column is counted as a tile with its gap, and the last one
        // needs none.
        const int room = m_width - 2 * m_margin - m_noteSpace + board::gap,
                  count = std::max(1, int(m_has.tiles.size()));
        const int most = std::max(1, room / (narrowestTile + board::gap));
        // As few rows as the narrowest tile allows, then as few columns as fill them. A room of
        // 690 takes 690 / 159 = 4 tiles a row; 9 tiles need 3 rows, and so stand 3 by 3 and not 4,
        // 4 and 1.
        const int rows = (count + most - 1) / most, columns = (count + rows - 1) / rows;
        const int figures = m_has.figures > 0 ? m_has.figures + m_down : 0;
        // The rows share the height that head and figures leave. With a room of 600, a low head of
        // 36, figures of 300 + 8 and 3 rows, a tile gets 256 / 3 - 8 = 77, within the limits of 74
        // and 102.
        const QSize usual(
            std::min(tileWidth, room / columns - board::gap),
            std::clamp((m_has.room.height() - m_head - figures) / rows - m_down, lowestTile, board::tileHeight));
        m_plan.usualTile = usual;
        for (int i = 0; i < m_has.tiles.size(); ++i) {
            const QPoint next(m_margin + i % columns * (usual.width() + board::gap),
                              m_head + i / columns * (usual.height() + m_down));
            m_plan.tiles += i < m_has.grouped.size() ? shown(m_has.grouped[i]) : placeOf(m_has.tiles[i], next);
            m_tiles |= m_plan.tiles.last();
        }
        // Without tiles m_tiles is empty and its bottom is -1, so the head decides.
        m_bottom = std::max(m_head, m_tiles.bottom());
    }

    // `next`: place of a tile that has none of its own. A stored place may be that of another screen, and lie beyond
    // the board here, or below the note.
    QRect placeOf(const QRect& stored, QPoint next) const {
        const int width = stored.width() ? stored.width() : m_plan.usualTile.width(),
                  height = stored.height() ? stored.height() : m_plan.usualTile.height();
        if (stored.topLeft().isNull()) return shown({next, QSize(width, height)});
        // When reading from the right the note stands at the left, and the free space begins
        // behind it. On a board 1000 wide, read from the left, with 298 taken beside the note, a
        // tile 240 wide stored at 900 moves to 1000 - 298 - 240 = 462. The outer max wins when a
        // tile is wider than the space.
        const int besideNote = m_noteSpace + m_margin, first = m_has.rightToLeft ? besideNote : 0;
        return {std::max(first, std::min(stored.left(), first + m_width - besideNote - width)),
                std::max(0, stored.top() - m_plan.raised), width, height};
    }

    void placeFigures() {
        // QRect::bottom() is the last row inside the rectangle, hence the 1.
        const int top = m_bottom + 1 + m_down;
        const int height = HomeFigures::heightIn(m_has.room.height() - top - m_down, m_has.figures);
        m_plan.figures = {m_tiles.left(), top, m_tiles.width(), height};
        if (height > 0) m_bottom = m_plan.figures.bottom();
    }

    // Reminders take the lower half of the note's place. Users stand below, beside the figures.
    void placeNote() {
        const int users = m_has.users ? usersHeight + board::gap : 0;
        const int least = std::clamp(m_has.room.height() - m_head - board::gap - users,
                                     m_has.reminders ? 2 * board::tileHeight + board::gap : board::tileHeight,
                                     3 * board::tileHeight + 2 * board::gap);
        // The note grows with the tiles and figures, so that the users below end level with them.
        // With m_bottom at 700, a head of 108 and 122 for the users it gets 471: it ends at 578,
        // and the users stand from 591 to 700.
        const int height = std::max(least, std::min(m_bottom, longestNote) - m_head + 1 - users);
        QRect& note = m_plan.note = shown({m_width - m_margin - noteWidth, m_head, noteWidth, height});
        m_bottom = std::max(m_bottom, note.bottom() + users);
        if (m_has.users) m_plan.users = {note.left(), note.bottom() + 1 + board::gap, noteWidth, usersHeight};
        if (!m_has.reminders) return;
        // `note` refers to the plan itself. The users' place and m_bottom need its full height, so
        // it is halved only after them: 471 gives two parts of 229 with a gap of 12.
        note.setHeight((height - board::gap) / 2);
        m_plan.reminders = note.translated(0, note.height() + board::gap);
    }

    const BoardSizes& m_has;
    BoardPlan m_plan;
    // Margin, note space and the low head are fixed here from the room, in the order of
    // declaration; widening the board later in the constructor doesn't change them.
    int m_width = m_has.room.width(), m_bottom = 0;
    const int m_margin = m_width < narrowBoard ? 24 : 46;
    const int m_noteSpace = m_width < smallestBoard ? 0 : noteWidth + 2 * board::gap;
    const bool m_isLow = m_has.room.height() < lowBoard;
    const int m_head = m_isLow ? lowHead : board::headHeight, m_down = m_isLow ? lowGap : board::gap;
    QRect m_tiles;
};

}  // namespace

BoardPlan planOf(const BoardSizes& sizes) {
    return BoardPlanner(sizes).plan();
}
