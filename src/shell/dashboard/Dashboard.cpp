/*
 * Builds the whole page in the constructor and fills it later: draw takes one set of figures and
 * hands it to the cards and to seven charts. The charts sit in one list, m_charts, in the order in
 * which the two chart tabs are built, and draw finds them by fixed places in it. The tabs, their
 * numbers of small charts and draw therefore have to change together. dismiss takes the tab with
 * the feeds away before the base class does its part.
 */
#include "shell/dashboard/Dashboard.h"

#include "catalog/Options.h"
#include "formbuilder/layout/MenuWidgets.h"
#include "forms/list/chart/ChartView.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"
#include "shell/dashboard/Feed.h"
#include "shell/dashboard/SystemLoad.h"
#include "shell/dashboard/TradeCards.h"
#include "shell/dashboard/TradeFigures.h"
#include "shell/window/DayBanner.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QGridLayout>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSettings>
#include <QTabWidget>

namespace {

constexpr int columnWidth = 210, shownDays = 30, namedDays = 14, weekDays = 7, shownNews = 8, shownRates = 10,
              rateStepMs = 3000;

// The working date may be a Gregorian one.
QDate workingDay() {
    const QString text = session().StartWorkingDate;
    if (!IsValidDateText(text)) return QDate::currentDate();
    // The first digit tells the calendars apart: 2024/05/01 is read as Gregorian, 1403/02/12 as
    // Shamsi. Text that is no date, or a day that doesn't exist, falls back to the computer's
    // date, so the banner gets a valid day.
    const QDate day = text.startsWith(u'2') ? QDate::fromString(text, u"yyyy/MM/dd") : ShamsiTextToDate(text);
    return day.isValid() ? day : QDate::currentDate();
}

// Each user has a key of his own, such as notes/7 for the id 7. The stored text goes in through
// the constructor, before textChanged is connected, so loading writes nothing back. After that
// each edit saves the whole text, and closing the page needs no saving step.
QWidget* newPersonalNote() {
    const QString file = mappedPath("Notes.ini");
    const QString key = QStringLiteral("notes/%1").arg(session().CurrentUserId);
    auto* note = new QPlainTextEdit(QSettings(file, QSettings::IniFormat).value(key).toString());
    note->setPlaceholderText(Phrase{u"یادداشت شخصی", u"My note", u"ملاحظتي"});
    note->setTabChangesFocus(true);
    QObject::connect(note, &QPlainTextEdit::textChanged, note, [=] { writeSetting(file, key, note->toPlainText()); });
    return note;
}

QWidget* newFeedPage() {
    auto* page = new QWidget;
    // dismiss looks for this name; with another one it would pass the feeds by.
    page->setObjectName(QStringLiteral("feed"));
    auto* feeds = new QHBoxLayout(page);
    feeds->addWidget(new Feed(Phrase{u"اخبار", u"News", u"الأخبار"}, optionText(u"NewsRss"), shownNews));
    auto* rates = new Feed(Phrase{u"نرخ ارز", u"Rates of exchange", u"أسعار الصرف"}, optionText(u"ArzRss"), shownRates);
    rates->stepEvery(rateStepMs);
    feeds->addWidget(rates);
    return page;
}

}  // namespace

bool Dashboard::isWanted() {
    // newFeedPage hands NewsRss and ArzRss to the feeds unchecked, so an empty address has to be
    // turned down here.
    const auto isSet = [](QStringView option) { return !optionText(option).isEmpty(); };
    return optionIs(u"MenuStyle", u"new") && session().CurrentUserSupervisor == 1 &&
           std::ranges::all_of(std::array{u"KharidCodeAtype", u"FroushCodeAtype", u"NewsRss", u"ArzRss"}, isSet);
}

Dashboard::Dashboard(const std::vector<MenuEntry>& menu, MenuActions& actions, QWidget* parent)
    : TradePage(parent), m_cards(new TradeCards) {
    auto* all = new QHBoxLayout(this);
    auto* middle = new QVBoxLayout;
    auto* pages = new QTabWidget;
    all->setContentsMargins(16, 12, 16, 8);
    all->setSpacing(12);
    all->addWidget(newMenuColumn(menu, actions));
    all->addLayout(middle, 1);
    middle->addWidget(m_cards);
    middle->addWidget(pages, 1);
    // This call fills places 0 to 3 of m_charts and the next one 4 to 6; draw counts on that
    // order.
    pages->addTab(newChartPage(3), Phrase{u"نمودارها", u"Charts", u"الرسوم"});
    pages->addTab(newChartPage(2), Phrase{u"روزهای اخیر", u"Recent days", u"الأيام الأخيرة"});
    pages->addTab(newFeedPage(), Phrase{u"اخبار و ارز", u"News and rates", u"الأخبار والأسعار"});
    pages->addTab(new SystemLoad, Phrase{u"سیستم", u"System", u"النظام"});
}

QWidget* Dashboard::newMenuColumn(const std::vector<MenuEntry>& menu, MenuActions& actions) {
    auto* column = new QWidget;
    auto* entries = new QVBoxLayout(column);
    column->setFixedWidth(columnWidth);
    entries->setContentsMargins({});
    auto* day = new QLabel(dayBanner(workingDay()));
    day->setFont(textFont(11, true));
    day->setAlignment(Qt::AlignCenter);
    day->setWordWrap(true);
    entries->addWidget(day);
    for (const MenuEntry& entry : menu) {
        if (entry.isSeparator()) continue;
        QAction* action = actions.action(entry);
        auto* button = new QPushButton(action->icon(), action->iconText());
        if (entry.children.empty()) {
            connect(button, &QPushButton::clicked, action, &QAction::trigger);
        } else {
            button->setMenu(new QMenu(button));
            fillMenu(button->menu(), entry.children, actions);
        }
        entries->addWidget(button);
        // Focus given to the page lands on the first button; the test keeps later ones from
        // replacing it.
        if (!focusProxy()) setFocusProxy(button);
    }
    entries->addWidget(newPersonalNote(), 1);
    return column;
}

// A wide chart above some small ones.
QWidget* Dashboard::newChartPage(int small) {
    auto* page = new QWidget;
    auto* places = new QGridLayout(page);
    // With small = 3, the round with at = -1 puts a chart in row 0 across columns 0 to 2, and the
    // rounds 0, 1 and 2 put one each into row 1: four charts for three small ones.
    for (int at = -1; at < small; ++at) {
        m_charts << new ChartView(ChartView::Ground::Screen);
        m_charts.last()->setFocusPolicy(Qt::NoFocus);
        m_charts.last()->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
        m_charts.last()->viewport()->installEventFilter(this);
        places->addWidget(m_charts.last(), at < 0 ? 0 : 1, std::max(at, 0), 1, at < 0 ? small : 1);
    }
    return page;
}

// The deletion is immediate. A Feed owns its network manager and through it the running request,
// so both end here, before the base class goes on.
void Dashboard::dismiss() {
    qDeleteAll(findChildren<QWidget*>(QStringLiteral("feed")));  // a late answer must not reach other books
    TradePage::dismiss();
}

void Dashboard::draw(const TradeFigures& figures) {
    const ChartLook line{.shape = ChartLook::Line, .hasMarks = false};
    const ChartLook smallLine{.shape = ChartLook::Line, .hasMarks = false, .hasLabels = false};
    m_cards->setFigures(figures);
    m_charts[0]->draw(figures.byMonth(Trade::Sales), {});
    // The values of Trade serve as offsets: these three need 0, 1 and 2 between them to fill
    // places 1 to 3, and Sales and Purchases need 0 and 1 to fill places 5 and 6 below.
    for (const Trade trade : {Trade::Sales, Trade::Purchases, Trade::Returns})
        m_charts[1 + int(trade)]->draw(figures.byDay({trade}, shownDays), smallLine);
    m_charts[4]->draw(figures.byDay({Trade::Sales, Trade::Purchases, Trade::Returns}, namedDays), line);
    for (const Trade trade : {Trade::Sales, Trade::Purchases})
        m_charts[5 + int(trade)]->draw(figures.byDay({trade}, weekDays), {});
}
