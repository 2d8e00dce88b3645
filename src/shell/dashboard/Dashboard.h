// The supervisor's first page while the option MenuStyle says "new": this month's trade, charts, news and rates, the
// machine's load, his own note, and the menu as a column. It stands in the place of the tiles.
#pragma once

#include "catalog/menus/MenuActions.h"
#include "shell/dashboard/TradePage.h"

class ChartView;
class TradeCards;

class Dashboard : public TradePage {
public:
    // True only if the options name the kinds of sales and purchases, and the addresses of both feeds.
    static bool isWanted();

    Dashboard(const std::vector<MenuEntry>& menu, MenuActions& actions, QWidget* parent);
    void dismiss();

protected:
    void draw(const TradeFigures& figures) override;

private:
    QWidget* newMenuColumn(const std::vector<MenuEntry>& menu, MenuActions& actions);
    QWidget* newChartPage(int small);

    TradeCards* m_cards;
    QList<ChartView*> m_charts;
};
