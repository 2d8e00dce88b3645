// The sales of today, of this month and of the year, and this month's purchases, as four cards in a row.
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
