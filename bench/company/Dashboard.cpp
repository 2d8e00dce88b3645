// The owner's first page on a large book: the main window takes keys first, and the figures follow soon.
#include "Office.h"

#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "session/Services.h"
#include "shell/dashboard/Dashboard.h"
#include "shell/window/MainWindow.h"
#include "support/Marks.h"
#include "support/WebPeer.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QLabel>
#include <QMenu>

namespace {

// Shows a menu page with its dashboard, presses F9 while the figures are still on their way, and
// waits until they are complete. The start menu must be open before that, or the run fails. The
// time is set against a bare sum from the same round, and the sales on the page against a direct
// query. The options are changed for this and written again at the end.
constexpr int patienceMs = 60'000;
const int rounds = scaled(3);

void awaitFigures(const Dashboard& dashboard) {
    QElapsedTimer clock;
    // The figures arrive through events, so the wait has to let these run; the patience is looked
    // at before each further wait.
    for (clock.start(); !dashboard.isComplete(); QApplication::processEvents(QEventLoop::WaitForMoreEvents))
        require(clock.elapsed() < patienceMs, "the dashboard stays empty");
}

double dashboardAgainstBareSum() {
    Office office(largeBook);
    WebPeer silent;  // a feed that never answers must hold nothing up
    const auto setOptions = [](const QString& style, const QString& feeds) {
        DmHesab().connection().run(sql("Update Dictionary Set DicValue=%s Where DicName='MenuStyle'", style));
        DmHesab().connection().run(
            sql("Update Dictionary Set DicValue=%s Where DicName In ('NewsRss','ArzRss')", feeds));
        DmHesab().SetOptions();
    };
    setOptions("new", silent.address());
    auto& window = dynamic_cast<MainWindow&>(*services().definitions);
    const QString sales =
        FormatThousands(office.value("Select Round(Sum(SumFactor),0) From Factor Where AType=9 And SanadYear=1405"));
    Stopwatch bare, whole;
    for (int round = 0; round < rounds; ++round) {
        timeBareSum(bare);
        whole.time([&] {
            window.showMenuOf(definition("TradeMenu")->ObjectId);
            require(window.dashboard(), "there is no dashboard");
            QKeyEvent start(QEvent::KeyPress, Qt::Key_F9, {});
            // `sendEvent` delivers the key at once, past the event queue, so the check below sees
            // whether the menu opens while the dashboard is still filling.
            QApplication::sendEvent(&window, &start);
            require(window.startMenu()->isVisible() && !window.dashboard()->isComplete(), "the keys had to wait");
            window.startMenu()->close();
            awaitFigures(*window.dashboard());
        });
        // Outside the stopwatch, and read from the labels, so that what counts is what the page
        // really shows.
        require(std::ranges::any_of(window.dashboard()->findChildren<QLabel*>(),
                                    [&](const QLabel* label) { return label->text() == sales; }),
                "the dashboard shows other sales");
    }
    setOptions("yes", "");  // the marks that follow have the same books
    return compared("dashboard", whole, bare);
}

const Mark mark("the dashboard of a large book / one bare grouped sum", 5, dashboardAgainstBareSum);

}  // namespace
