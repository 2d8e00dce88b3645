// Figures below the supervisor's tiles: cards with sales and purchases, and where there is room a chart of the months.
#pragma once

#include "shell/dashboard/TradePage.h"

class ChartView;
class Plate;
class TradeCards;

class HomeFigures : public TradePage {
public:
    static bool isWanted();  // the option ShowSales hides it: at a counter customers see the screen

    explicit HomeFigures(QWidget* parent);
    int leastHeight() const;                   // of the cards alone
    static int heightIn(int room, int cards);  // 0: they don't fit

protected:
    void draw(const TradeFigures& figures) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    TradeCards* m_cards;
    Plate* m_plate;
    ChartView* m_months = nullptr;  // made behind the first paint
};
