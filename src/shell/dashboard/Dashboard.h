// The supervisor's first page while the option MenuStyle says "new": this month's trade, charts, news and rates, the
// machine's load, his own note, and the menu as a column. It stands in the place of the tiles.
#pragma once

#include "catalog/menus/MenuActions.h"

#include <QTimer>
#include <QWidget>

class ChartView;
class QBoxLayout;
class QLabel;

class Dashboard : public QWidget {
public:
    // Also needs the kinds of sales and purchases, and the addresses of both feeds.
    static bool isWanted();

    Dashboard(const std::vector<MenuEntry>& menu, MenuActions& actions, QWidget* parent);
    void refresh();
    void dismiss();                                 // one of its own entries may be running
    bool isComplete() const { return m_complete; }  // the figures come once the window takes keys

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QWidget* newMenuColumn(const std::vector<MenuEntry>& menu, MenuActions& actions);
    QWidget* newChartPage(int small);
    void addCard(QBoxLayout& row);

    struct Card {
        QLabel *title, *sum, *count;
    };
    QList<Card> m_cards;
    QList<ChartView*> m_charts;
    QTimer m_refreshSoon;
    bool m_complete = false, m_failed = false;
};
