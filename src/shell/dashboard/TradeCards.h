// This month's sales, purchases and returns and the year's sales, as four cards in a row.
#pragma once

#include <QWidget>

class QLabel;
class TradeFigures;

class TradeCards : public QWidget {
public:
    explicit TradeCards(QWidget* parent = nullptr);
    void setFigures(const TradeFigures& figures);

protected:
    void resizeEvent(QResizeEvent*) override { fitSums(); }

private:
    void fitSums();

    struct Card {
        QLabel *title, *sum, *count;
    };
    QList<Card> m_cards;
};
