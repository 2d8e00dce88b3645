#include "shell/dashboard/TradeCards.h"

#include "catalog/FiscalYear.h"
#include "catalog/tokens/CalendarWords.h"
#include "dialogs/DialogFrame.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "shell/dashboard/TradeFigures.h"
#include "shell/window/Plate.h"
#include "toolkit/grids/FigureSize.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/values/Texts.h"

#include <QHBoxLayout>
#include <QLabel>

TradeCards::TradeCards(QWidget* parent) : QWidget(parent) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(12);
    for (int at = 0; at < 4; ++at) {
        auto* plate = new Plate;
        auto* lines = new QVBoxLayout(plate);
        const Card& card = m_cards.emplace_back(Card{fieldLabel({}), new QLabel, fieldLabel({})});
        lines->setSpacing(0);
        for (QLabel* label : {card.title, card.sum, card.count}) {
            label->setAlignment(Qt::AlignCenter);
            label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);  // all cards are as wide
            lines->addWidget(label);
        }
        row->addWidget(plate, 1);
    }
    fitSums();
}

void TradeCards::setFigures(const TradeFigures& figures) {
    static constexpr Phrase documents{u"%1 فاکتور", u"Invoices: %1", u"عدد الفواتير: %1"};
    static constexpr Phrase today{u"امروز", u"today", u"اليوم"};
    const int month = session().WorkingDate.mid(5, 2).toInt();
    const QString dates = monthRange(month).from.left(7);
    const std::tuple<Trade, QString, QString> shown[] = {{Trade::Sales, today, session().WorkingDate},
                                                         {Trade::Sales, monthName(month), dates},
                                                         {Trade::Purchases, monthName(month), dates},
                                                         {Trade::Sales, session().ActiveYear, {}}};
    for (int at = 0; const auto& [trade, period, its] : shown) {
        const Card& card = m_cards[at++];
        const Turnover turnover = figures.total(trade, its);
        card.title->setText(tradeName(trade) + u' ' + period);
        card.sum->setText(FormatThousands(turnover.sum.text()));
        card.count->setText(documents.text().arg(turnover.documents));
    }
    fitSums();
}

void TradeCards::fitSums() {
    for (const Card& card : m_cards) {
        QFont font = textFont(16, true);
        shrinkToFit(font, card.sum->text(), card.sum->width());
        card.sum->setFont(font);
    }
}
