/*
 * Lays out a pane as one column, with the definition's buttons on top and room below for the goods
 * that a derived class adds. Those buttons run their menu event through the window, while touches
 * on goods go through perform, which makes a new call for each touch. Commands get hold of the
 * pane by searching the window's children.
 */
#include "forms/document/goods/GoodsPane.h"

#include "actions/ScriptError.h"
#include "catalog/menus/MenuActions.h"
#include "comm/DeviceError.h"
#include "forms/document/goods/TouchButtons.h"
#include "forms/frame/FormFrame.h"
#include "session/Prompts.h"
#include "session/Services.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QBoxLayout>

namespace {

constexpr Phrase noGoods{u"این پنجره فهرست کالا ندارد.", u"This window shows no goods.",
                         u"لا تعرض هذه النافذة أصنافا."};
constexpr QSize favouriteSize(110, touchHeight);

}  // namespace

GoodsPane::GoodsPane(FormFrame& window) : QWidget(&window), m_window(window), m_column(new QVBoxLayout(this)) {
    m_column->setContentsMargins(tileGap, tileGap, tileGap, tileGap);
    m_column->setSpacing(tileGap * 2);
    const std::vector<MenuEntry> entries = goodsButtons(window.FormInfo);
    if (entries.empty()) return;
    auto* favourites = new TouchBoard(favouriteSize, this);
    m_column->addWidget(favourites);
    for (const MenuEntry& entry : entries)
        connect(favourites->add(keyButtonText(entry)), &TouchButton::clicked, this, [this, code = entry.MenuCode] {
            // The entries end with the constructor, so a button keeps only its code and looks the
            // event up at each click.
            if (const std::optional<MenuEvent> event = menuEvent(m_window.FormInfo, code))
                m_window.runEvent({event->name, event->param1, event->param2, event->param3});
        });
}

GoodsPane& GoodsPane::of(CommandWindow& window) {
    // Only direct children are searched: a pane moved into a container within the window would not
    // be found.
    for (QObject* child : window.widget()->children())
        if (auto* pane = dynamic_cast<GoodsPane*>(child)) return *pane;
    throw ScriptError(noGoods);
}

void GoodsPane::runAfterPick(DocumentCall& call) {
    for (const QString& piece : itemsOf(call.state.ParamVar, u"$"))
        for (const Step& step : assignmentSteps(piece)) call.run(step.name, step.p1);
    call.grid().CalCulateFooter();
}

void GoodsPane::perform(const std::function<void(DocumentCall&)>& work) {
    // Qt doesn't support exceptions that leave a slot or event handler, so they must end here.
    try {
        // If the cell can't be finished, the work must not start.
        if (!m_window.grid().finishEdit()) return;
        QString result;
        Call plain{m_window, m_window.FormInfo, {}, {}, {}, result};
        DocumentCall call(plain);
        work(call);
        m_window.refreshEditors();
    } catch (const DeviceError& error) {
        ShowInfoBox(error.reason());
    } catch (const std::exception& error) {
        showError(error);
    }
}
