// The owner's desk: finding a menu entry by typing, moving tiles, his own keys, the dashboard with its feeds.
#include "catalog/DmHesab.h"
#include "journey/driver/Bookkeeper.h"
#include "shell/dashboard/Dashboard.h"
#include "shell/window/MainWindow.h"
#include "shell/window/TileBoard.h"
#include "support/WebPeer.h"
#include "support/WholeProgram.h"
#include "support/Widgets.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QLabel>
#include <QMouseEvent>
#include <QTabWidget>

#include <gtest/gtest.h>

namespace {

MainWindow& mainWindow() {
    for (QWidget* window : QApplication::topLevelWidgets())
        if (auto* main = dynamic_cast<MainWindow*>(window)) return *main;
    throw std::runtime_error("no main window");
}

QString stored(const QString& statement) {
    TZyQuery query(&DmHesab().connection());
    query.ExecSQL(statement);
    return query.text(0);
}

bool waitFor(const std::function<bool()>& isDone) {
    QElapsedTimer clock;
    for (clock.start(); !isDone() && clock.elapsed() < 10'000;) QApplication::processEvents(QEventLoop::AllEvents, 10);
    return isDone();
}

void sendMouse(QWidget* widget, QEvent::Type type, QPointF at) {
    QMouseEvent event(type, at, widget->mapToGlobal(at), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      Qt::LeftButton, {});
    QApplication::sendEvent(widget, &event);
}

QByteArray feedOf(int items) {
    QByteArray feed = "<rss><channel><title>all</title>";
    for (int item = 1; item <= items; ++item)
        feed += "<item><title>it's &lt;b&gt;" + QByteArray::number(item) + "</title><link>l</link></item>";
    return WebPeer::http(feed + "</channel></rss>");
}

}  // namespace

TEST(Desk, TypingFindsAMenuEntry) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.isInMainWindow();
        she.types("فاكتور خريد").presses("Enter").picture("desk-fast-selection").presses("Enter").isIn("فاکتور خرید");
        she.presses("Esc").isInMainWindow();
        she.types("nothing like it").presses("Enter").isInMainWindow();
    });
}

TEST(Desk, ADraggedTileStaysAndOpensNothing) {
    WholeProgram program;
    program.openCompany();
    Tile* tile = mainWindow().board()->tiles().at(1);
    const QPoint before = tile->pos(), ofNext = mainWindow().board()->tiles().at(2)->pos();
    sendMouse(tile, QEvent::MouseButtonPress, {30, 30});
    sendMouse(tile, QEvent::MouseMove, {30, 70});
    sendMouse(tile, QEvent::MouseButtonRelease, {30, 30});
    mainWindow().open("TradeMenu", {}, {});
    EXPECT_EQ(mainWindow().board()->tiles().at(1)->pos(), before + QPoint(0, 40));
    EXPECT_EQ(mainWindow().board()->tiles().at(2)->pos(), ofNext);
}

TEST(Desk, TheDashboardShowsThisMonthAndStoresFourNewItemsADay) {
    WholeProgram program;
    WebPeer news, rates;
    news.lastingAnswer = feedOf(20);
    rates.lastingAnswer = WebPeer::http("<rss><channel><item>");
    program.openCompany(WholeProgram::owner, "1405/02/10");
    for (int day = 1; day <= 40; ++day)
        for (const auto& [kind, sum] :
             {std::pair{9, 1'000'000 + day % 7 * 300'000}, {11, day % 5 * 900'000}, {10, day % 9 == 0 ? 200'000 : 0}})
            DmHesab().connection().run(
                sql("Insert Into Factor (SanadYear,FactorDate,AType,SumFactor) Values (1405,%s,%n,%n)",
                    QString::asprintf("1405/%02d/%02d", 1 + day / 31, 1 + (day - 1) % 30), kind, sum));
    for (const auto& [option, value] :
         {std::pair<QString, QString>{"MenuStyle", "new"}, {"NewsRss", news.address()}, {"ArzRss", rates.address()}})
        DmHesab().connection().run(sql("Update Dictionary Set DicValue=%s Where DicName=%s", value, option));
    DmHesab().SetOptions();

    for (int opening = 0; opening < 2; ++opening) {
        mainWindow().open("TradeMenu", {}, {});
        ASSERT_TRUE(mainWindow().dashboard());
        ASSERT_TRUE(waitFor([&] {
            return mainWindow().dashboard()->isComplete() && rates.requests.size() > opening &&
                   stored("Select Count(*) From Rss Where IDp>0") == "4";
        }));
    }
    EXPECT_EQ(news.requests.size(), 1);
    EXPECT_EQ(stored("Select Count(*) From Rss Where IDp=0"), "2");
    QStringList words;
    for (const QLabel* label : mainWindow().dashboard()->findChildren<QLabel*>()) words << label->text();
    EXPECT_TRUE(words.contains(
        FormatThousands(stored("Select Sum(SumFactor) From Factor Where AType=9 And FactorDate Like '1405/02%'"))));
    auto* pages = mainWindow().dashboard()->findChild<QTabWidget*>();
    for (int page = 0; page < pages->count(); ++page) {
        pages->setCurrentIndex(page);
        QApplication::processEvents();
        savePicture(&mainWindow(), QStringLiteral("dashboard-%1").arg(page));
    }
}
