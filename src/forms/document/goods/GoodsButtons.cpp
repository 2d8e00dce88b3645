// Buttons for groups and items of goods. The definition's PrintRowHeight sets the size of the items' buttons, the
// option PicMenuSize the width of the pane.
#include "catalog/Options.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/goods/GoodsPane.h"
#include "forms/document/goods/TouchButtons.h"
#include "forms/document/goods/TouchedItem.h"
#include "forms/frame/FormFrame.h"
#include "session/UserPath.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QScrollArea>
#include <QScrollBar>

namespace {

constexpr int usualWidth = 500, smallestTile = 64;

class ScrolledBoard : public QScrollArea {
public:
    ScrolledBoard(TouchBoard& board, QWidget* parent) : QScrollArea(parent) {
        setFrameShape(QFrame::NoFrame);
        setFocusPolicy(Qt::NoFocus);
        setWidgetResizable(true);
        setWidget(&board);
    }
    QSize sizeHint() const override { return {0, widget()->minimumHeight()}; }

protected:
    bool event(QEvent* event) override {
        // Other tiles may need a board of another height.
        if (event->type() == QEvent::LayoutRequest) updateGeometry();
        return QScrollArea::event(event);
    }
};

class GoodsButtons : public GoodsPane {
public:
    explicit GoodsButtons(FormFrame& window) : GoodsPane(window) {
        const int side = std::max(smallestTile, window.FormInfo.PrintRowHeight), width = optionNumber(u"PicMenuSize");
        setFixedWidth(width > 0 ? width : usualWidth);
        m_groups = new TouchBoard({side, touchHeight}, this);
        m_items = new TouchBoard({side, side}, this);
        m_groupScroller = new ScrolledBoard(*m_groups, this);
        m_groupScroller->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
        m_scroller = new ScrolledBoard(*m_items, this);
        column().addWidget(m_groupScroller);
        column().addWidget(m_scroller, 1);
    }

    void showGroups(TZyQuery& groups) override {
        m_groups->clear();
        for (; !groups.atEnd(); groups.next()) {
            const QString code = groups.text(u"MaterialCode");
            TouchButton* tile = m_groups->add(groups.text(u"MaterialName"));
            tile->setToolTip(code);
            tile->setCheckable(true);
            tile->setAutoExclusive(true);
            connect(tile, &TouchButton::clicked, this,
                    [this, code] { perform([&](DocumentCall&) { openGroup(code); }); });
            if (groups.recNo() > 1) continue;
            tile->setChecked(true);
            openGroup(code);
        }
    }

protected:
    // Groups take at most half of the pane, so that items have room and the keys below stay on the screen.
    void resizeEvent(QResizeEvent*) override { m_groupScroller->setMaximumHeight(std::max(touchHeight, height() / 2)); }

private:
    // Shows the items of a group. `group` may also be an item outside all groups, which is then shown alone.
    void openGroup(const QString& group) {
        TZyQuery items = companyRecords(
            sql("Select Image,MaterialCode,MaterialId,MaterialName From Material Where ParentCode=%s Or "
                "(MaterialCode=%s And ParentCode='0' And MaterialCode Not In (Select IsNull(ParentCode,'') From "
                "Material)) Order By MaterialCode",
                group, group));
        m_items->clear();
        for (; !items.atEnd(); items.next()) {
            const QString picture = items.text(u"Image").trimmed();
            TouchButton* tile = m_items->add(items.text(u"MaterialName"));
            tile->setToolTip(items.text(u"MaterialCode"));
            // No cache is needed here, since Qt has one for pictures from files.
            if (!picture.isEmpty()) tile->setIcon(QPixmap(userPath(picture)));
            connect(tile, &TouchButton::clicked, this, [this, id = items.integer(u"MaterialId")] {
                perform([&](DocumentCall& call) {
                    if (!sellItem(call, id)) return;
                    runAfterPick(call);
                    sale().grid().setFocus();
                });
            });
        }
        m_scroller->verticalScrollBar()->setValue(0);
    }

    QScrollArea *m_groupScroller, *m_scroller;
    TouchBoard *m_groups, *m_items;
};

}  // namespace

GoodsPane* newGoodsButtons(FormFrame& window) {
    return new GoodsButtons(window);
}
