/*
 * Opens a menu over a column's title and changes that column's fonts and colours. The event filter
 * finds the column under the click and hands it to popUp. The menu's actions write straight into
 * the column through references, and popUp then tells the table that its columns changed. Nothing
 * is stored here.
 */
#include "forms/list/panes/ColumnStyleMenu.h"

#include "dialogs/tools/LookChoice.h"
#include "session/Texts.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QContextMenuEvent>
#include <QMenu>

namespace {

// As stored. A grid shows 8 to 12 points, and takes the 8 of a new column for "as usual".
constexpr std::pair<Phrase, int> sizes[] = {{{u"خيلي كوچك", u"Very small", u"صغير جدا"}, 7},
                                            {{u"كوچك", u"Small", u"صغير"}, 9},
                                            {{u"نرمال", u"Normal", u"عادي"}, 8},
                                            {{u"بزرگ", u"Large", u"كبير"}, 11},
                                            {{u"خيلي بزرگ", u"Very large", u"كبير جدا"}, 13}};

// The actions keep a reference to the column's own font, so the column must outlive the menu,
// which popUp runs to its end. A size chosen through "Other" that isn't in the table, such as 10,
// leaves no entry checked.
void addSizes(QMenu& menu, const Phrase& caption, FontSpec& font) {
    QMenu* choices = menu.addMenu(caption.text());
    for (const auto& [name, size] : sizes) {
        QAction* choice = choices->addAction(name.text(), [&font, points = size] { font.size = points; });
        choice->setCheckable(true);
        choice->setChecked(font.size == size);
    }
    // The caption is captured by value because the caller's temporary is gone by the time the
    // action runs. A dialog left without a choice gives no value, and value_or keeps the font.
    choices->addAction(Phrase{u"دلخواه", u"Other", u"آخر"}.text(),
                       [&font, caption] { font = chooseFont(caption, font).value_or(font); });
}

// Works like the "Other" entry of the sizes: a cancelled dialog writes the old colour back.
void addColour(QMenu& menu, const Phrase& caption, TColor& colour, ColorUse use) {
    menu.addAction(caption.text(),
                   [&colour, caption, use] { colour = chooseColor(caption, colour, use).value_or(colour); });
}

}  // namespace

ColumnStyleMenu::ColumnStyleMenu(TZyStringGrid& grid) : QObject(&grid), m_grid(grid) {
    // The context menu event of a scroll area arrives at its viewport, in the same coordinates as
    // the cells' rectangles.
    grid.viewport()->installEventFilter(this);
}

bool ColumnStyleMenu::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::ContextMenu) return false;
    const auto& click = *static_cast<QContextMenuEvent*>(event);
    GridTable& table = m_grid.table();
    // Counts from 1, so the title of column 0 offers no menu. RealToColumn turns the place on
    // screen into the column's index.
    for (int col = 1; col < table.VisibleColumn(); ++col)
        if (m_grid.cellRect(col, 0).contains(click.pos()))
            return popUp(table.column(table.RealToColumn(col)), click.globalPos()), true;
    return false;
}

void ColumnStyleMenu::popUp(TZyColumn& column, QPoint place) {
    QMenu menu(&m_grid);
    addSizes(menu, {u"تغيير اندازه قلم گزارش", u"Size of the cells' text", u"حجم خط الخلايا"}, column.Font);
    addSizes(menu, {u"تغيير اندازه قلم عنوان", u"Size of the title", u"حجم خط العنوان"}, column.TitleFont);
    menu.addSeparator();
    addColour(menu, {u"تغيير رنگ قلم گزارش", u"Colour of the cells' text", u"لون خط الخلايا"}, column.Font.color,
              ColorUse::Text);
    addColour(menu, {u"تغيير رنگ قلم عنوان", u"Colour of the title", u"لون خط العنوان"}, column.TitleFont.color,
              ColorUse::Text);
    addColour(menu, {u"تغيير رنگ زمينه گزارش", u"Background of the cells", u"خلفية الخلايا"}, column.Color,
              ColorUse::Fill);
    addColour(menu, {u"تغيير رنگ زمينه عنوان", u"Background of the title", u"خلفية العنوان"}, column.TitleColor,
              ColorUse::Fill);
    // exec gives null when the menu closes without a choice; otherwise the action has already run,
    // and the grid can take over the new look.
    if (menu.exec(place)) m_grid.table().columnsChanged();
}
