/*
 * Fills a row of cards, one for each pair of a trade and a period in a fixed table. The
 * constructor builds the empty cards from that table, and setFigures() walks it again in the same
 * order, so card and pair meet by position. A period is worked out anew at each setFigures(),
 * hence a new working date shows at the next call. Sums are fitted to their width whenever the
 * texts or the size change.
 */
#include "shell/dashboard/TradeCards.h"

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

namespace {

struct Period {
    QString name, dates;  // what the dates of its invoices begin with; "": the whole year
};

Period today(const TradeFigures&) {
    static constexpr Phrase name{u"امروز", u"today", u"اليوم"};
    return {name, session().WorkingDate};
}

// The month is read from places 5 and 6 of the working date: "1403/07/15" gives "07" and so 7.
Period thisMonth(const TradeFigures& figures) {
    const int month = session().WorkingDate.mid(5, 2).toInt();
    return {monthName(month), figures.datesOfMonth(month)};
}

Period thisYear(const TradeFigures&) {
    return {session().ActiveYear, {}};
}

// Functions rather than finished periods, since the session's date and year are known only at run
// time.
constexpr std::pair<Trade, Period (*)(const TradeFigures&)> shownCards[] = {
    {Trade::Sales, today}, {Trade::Sales, thisMonth}, {Trade::Purchases, thisMonth}, {Trade::Sales, thisYear}};

}  // namespace

TradeCards::TradeCards(QWidget* parent) : QWidget(parent) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(12);
    while (m_cards.size() < std::ssize(shownCards)) {
        auto* plate = new Plate;
        auto* lines = new QVBoxLayout(plate);
        // This reference holds only until the next emplace_back, so it isn't kept beyond one pass.
        const Card& card = m_cards.emplace_back(Card{fieldLabel({}), new QLabel, fieldLabel({})});
        lines->setContentsMargins(8, 4, 8, 4);
        lines->setSpacing(0);
        for (QLabel* label : {card.title, card.sum, card.count}) {
            label->setAlignment(Qt::AlignCenter);
            label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);  // all cards are as wide
            lines->addWidget(label);
        }
        row->addWidget(plate, 1);
    }
    fitSums();
    // The board asks for the cards' height before they have any text.
    for (const Card& card : m_cards)
        for (QLabel* label : {card.title, card.sum, card.count}) label->setMinimumHeight(label->fontMetrics().height());
}

void TradeCards::setFigures(const TradeFigures& figures) {
    static constexpr Phrase documents{u"%1 فاکتور", u"Invoices: %1", u"عدد الفواتير: %1"};
    for (qsizetype at = 0; const auto& [trade, periodOfNow] : shownCards) {
        const Period period = periodOfNow(figures);
        const Card& card = m_cards[at++];
        const Turnover turnover = figures.total(trade, period.dates);
        card.title->setText(tradeName(trade) + u' ' + period.name);
        card.sum->setText(moneyOnScreen(FormatThousands(turnover.sum.text())));
        card.count->setText(documents.text().arg(turnover.documents));
    }
    fitSums();
}

void TradeCards::fitSums() {
    for (const Card& card : m_cards) {
        // Starting from the full size each time lets a sum that was shrunk grow again in a wider
        // card.
        QFont font = amountFont(16, true);
        shrinkToFit(font, card.sum->text(), card.sum->width());
        card.sum->setFont(font);
    }
}
