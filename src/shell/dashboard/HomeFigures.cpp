/*
 * Stacks the cards above a plate with the chart of sales by month, and decides what a given height
 * can hold. heightIn names the height to take from the room there is, and resizeEvent shows or
 * hides the plate by the height that really came. The chart is made in the first draw and reused
 * by later ones.
 */
#include "shell/dashboard/HomeFigures.h"

#include "catalog/Options.h"
#include "forms/list/chart/ChartView.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "shell/dashboard/TradeCards.h"
#include "shell/dashboard/TradeFigures.h"
#include "shell/window/Plate.h"

#include <QVBoxLayout>

namespace {

constexpr int gap = 12, lowestChart = 180, highestChart = 560;

}  // namespace

bool HomeFigures::isWanted() {
    return session().CurrentUserSupervisor == 1 && optionIs(u"ShowSales", u"yes");
}

HomeFigures::HomeFigures(QWidget* parent) : TradePage(parent), m_cards(new TradeCards), m_plate(new Plate) {
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins({});
    all->setSpacing(gap);
    all->addWidget(m_cards);
    all->addWidget(m_plate, 1);
    // Takes up the spare height while the plate is hidden, so the cards stay at the top.
    all->addStretch();
    (new QVBoxLayout(m_plate))->setContentsMargins(4, 4, 4, 4);
}

int HomeFigures::leastHeight() const {
    return m_cards->sizeHint().height();
}

int HomeFigures::heightIn(int room, int cards) {
    // With cards of 80: a room of 70 gives 0, 200 is below 80 + 12 + 180 = 272 and gives 80 for
    // the cards alone, 400 is used in full, and 900 is cut to 80 + 12 + 560 = 652.
    if (room < cards) return 0;
    return room < cards + gap + lowestChart ? cards : std::min(room, cards + gap + highestChart);
}

void HomeFigures::draw(const TradeFigures& figures) {
    m_cards->setFigures(figures);
    if (!m_months) {
        m_months = new ChartView(ChartView::Ground::Screen);
        m_months->setFrameShape(QFrame::NoFrame);
        m_months->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
        m_months->viewport()->installEventFilter(this);
        m_plate->layout()->addWidget(m_months);
    }
    static constexpr Phrase firstSteps{
        u"هنوز چیزی فروخته نشده است. F1 می‌گوید از کجا شروع کنید",
        u"Nothing was sold yet. F1 says what comes first", u"لم يبع شيء بعد. F1 يقول بماذا تبدأ"};
    ChartData months = figures.byMonth(Trade::Sales);
    if (figures.total(Trade::Sales).documents == 0) months.title = firstSteps;
    m_months->draw(months, {});
}

void HomeFigures::resizeEvent(QResizeEvent*) {
    constexpr int air = 10;  // around the words of the cards, unless the screen is too small for a chart
    // leastHeight goes by the size hint, not by the minimum set below, so the added air doesn't
    // shift this limit.
    const bool hasChart = height() > leastHeight() + gap;
    m_plate->setVisible(hasChart);
    m_cards->setMinimumHeight(hasChart ? leastHeight() + air : 0);
}
