// The owner's desk: finding a menu entry by typing, moving tiles, his own keys, the dashboard with its feeds.
#include "admin/backup/Backup.h"
#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "dialogs/WaitWindow.h"
#include "dialogs/tools/CallList.h"
#include "forms/frame/FormFrame.h"
#include "journey/driver/Bookkeeper.h"
#include "reports/FrmReports.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "shell/company/Reminders.h"
#include "shell/dashboard/Dashboard.h"
#include "shell/dashboard/Feed.h"
#include "shell/dashboard/HomeFigures.h"
#include "shell/window/MainWindow.h"
#include "shell/window/TileBoard.h"
#include "sqlserver/BatchWatcher.h"
#include "support/ModalAnswers.h"
#include "support/WebPeer.h"
#include "support/WholeProgram.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QDialog>
#include <QElapsedTimer>
#include <QGraphicsTextItem>
#include <QGraphicsView>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenuBar>
#include <QMouseEvent>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTabBar>
#include <QTabWidget>
#include <QTextEdit>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

// Looks through the top-level windows on each call instead of keeping a pointer, so it still finds
// the right window after a company was opened again. Without a main window it throws, which fails
// the test with a message rather than on a null pointer.
MainWindow& mainWindow() {
    for (QWidget* window : QApplication::topLevelWidgets())
        if (auto* main = dynamic_cast<MainWindow*>(window)) return *main;
    throw std::runtime_error("no main window");
}

// The statement has to select its value first: column 0 alone is handed back, and as text, which
// is why counts are compared with strings such as "4".
QString stored(const QString& statement) {
    TZyQuery query = companyQuery();
    query.ExecSQL(statement);
    return query.text(0);
}

// Polls a condition while the event loop keeps running, because timers, layouts and network
// answers arrive through it. The condition is called between two rounds of events, so it may look
// at widgets. After ten seconds it gives up with false, so callers have to check the result.
bool waitFor(const std::function<bool()>& isDone) {
    QElapsedTimer clock;
    // The condition comes before the first round of events: one that holds already returns true at
    // once, with nothing processed. Hence a wait for something that must not happen can't be
    // written with this function.
    for (clock.start(); clock.elapsed() < 10'000; QApplication::processEvents())
        if (isDone()) return true;
    return false;
}

// Takes a point in the widget's own coordinates and derives the global one. A move has no button
// that caused it, though the left one counts as held, since Qt tells the two apart. The event is
// delivered directly, so it has been handled when the call returns.
void sendMouse(QWidget* widget, QEvent::Type type, QPointF at) {
    QMouseEvent event(type, at, widget->mapToGlobal(at), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      Qt::LeftButton, {});
    QApplication::sendEvent(widget, &event);
}

// Keeps both points global and maps them anew for each event, as the tile may follow the mouse in
// between. With 40 down, the press is at (30, 30) and the move at (30, 70); if the tile has then
// moved by 40, the release is at (30, 30) again.
void drag(QWidget* tile, int down) {
    const QPoint from = tile->mapToGlobal(QPoint(30, 30)), to = from + QPoint(0, down);
    sendMouse(tile, QEvent::MouseButtonPress, tile->mapFromGlobal(from));
    sendMouse(tile, QEvent::MouseMove, tile->mapFromGlobal(to));
    sendMouse(tile, QEvent::MouseButtonRelease, tile->mapFromGlobal(to));
}

// Needs an open company, as the number of the menu comes from the session. An older rule for the
// same entry is deleted first, so that no second row can contradict the one that grants nothing
// but CanView.
void mayOnlyLookAtTheMenu() {
    const int menu = session().SelectMenuObjectId;
    DmLocal().connection().run(sql("Delete From UserRules Where ParentCode=101 And ObjectID=%n", menu));
    DmLocal().connection().run(sql("Insert Into UserRules (ParentCode,ObjectID,CanView) Values (101,%n,1)", menu));
}

// Builds a feed with numbered titles, so that no two items are the same. Each title has an
// apostrophe, which would end an SQL string if it weren't doubled, and a tag in escaped form, so
// reading and storing are both put to work.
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
        // Typed with the Arabic kaf and yeh, whereas the title of the window is written with the
        // Persian letters: the search has to take them for the same. The first Enter shows the
        // choice, the second one opens it.
        she.types("فاكتور خريد").presses("Enter").picture("desk-fast-selection").presses("Enter").isIn("فاکتور خرید");
        she.presses("Esc").isInMainWindow();
        she.types("nothing like it").presses("Enter Enter Esc").isInMainWindow();  // one Enter too many opens no sale
        she.types("0299").presses("Enter Enter Esc").isInMainWindow();
    });
}

TEST(Desk, GoingBackToAnEarlierPageOfTheRibbonKeepsTheWindowsWidth) {
    WholeProgram program;
    program.openCompany();
    auto* pages = mainWindow().findChild<QTabBar*>();
    const int width = mainWindow().width();
    // Starts at the last page, so that every later step goes back to an earlier one. The events
    // are processed before measuring, because a layout that needs more room widens the window only
    // then.
    for (int page = pages->count() - 1; page >= 0; --page) {
        pages->setCurrentIndex(page);
        QApplication::processEvents();
        EXPECT_EQ(mainWindow().width(), width) << page;
    }
}

TEST(Desk, TheSimpleMenuBarNamesItsEntries) {
    WholeProgram program;
    program.openCompany();
    // Has to come before open(), which is relied on to build the menu anew in the style that the
    // session names at that moment.
    session().RibbonMenuStyle = false;
    mainWindow().open("TradeMenu", {}, {}, noFilter);
    const QList<QAction*> entries = mainWindow().findChild<QMenuBar*>()->actions();
    ASSERT_EQ(entries.size(), 9);
    for (const QAction* entry : entries) {
        EXPECT_TRUE(entry->icon().isNull()) << entry->text().toStdString();  // it would stand in place of the name
        EXPECT_TRUE(entry->menu());
    }
}

TEST(Desk, WhoMayOnlyLookAtTheMenuRenumbersNoVouchers) {
    WholeProgram program;
    program.openCompany();
    // The voucher has the number 7, which a numbering from 1 would change. If it is still 7 at the
    // end, the command did nothing.
    DmHesab().connection().run(
        "Insert Into Documents (SanadYear,SanadNum,SanadDate,SubjectCode,Bedehkar) Values (1405,7,'1405/01/05','803',1)");
    mayOnlyLookAtTheMenu();
    // The answer is laid ready before run(): the refusal is a modal window, so no line after that
    // call could press its key.
    ModalAnswers windows;
    windows.then("the refusal", [](QWidget&) { typeKey(Qt::Key_Return); });
    mainWindow().run("Functions", "DateSorting#1;;#", {}, {});
    EXPECT_EQ(stored("Select SanadNum From Documents"), "7");
}

TEST(Desk, MenusFollowRightsThatWereChangedElsewhereAtTheNextOpening) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        EXPECT_TRUE(she.menuEntries().contains("سند حسابداری"));
        // Written straight into the table, past the running program. The menu on the screen may
        // therefore stay as it is until the company is opened again below.
        she.books(
            "Insert Into VOK.dbo.UserRules (ParentCode,ObjectID,CanView) Select 101,ObjectID,0 From "
            "VOK.dbo.Objects Where Name='Sanad'");
        she.chooses("تعویض شرکت یا سال").isIn("پشتیبان").presses("Esc Enter").isInMainWindow();
        EXPECT_FALSE(she.menuEntries().contains("سند حسابداری"));
        // A second entry that is still there shows that one right was taken away and not the whole
        // menu.
        EXPECT_TRUE(she.menuEntries().contains("فهرست اسناد"));
    });
}

// The board has other lists, too, so those whose parent isn't a Reminders are passed over, as are
// hidden ones. An empty result can mean that there are no reminders or that their list is hidden.
std::string shownReminders() {
    QStringList texts;
    for (const auto* list : mainWindow().board()->findChildren<QListWidget*>())
        for (int row = 0; dynamic_cast<Reminders*>(list->parent()) && row < list->count(); ++row)
            if (list->isVisible()) texts << list->item(row)->text();
    return texts.join(u' ').toStdString();
}

TEST(Desk, RemindersOfVouchersFollowEachClosedWindow) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        const auto reminders = [&] {
            std::string shown;
            she.looks([&] { shown = shownReminders(); });
            return shown;
        };
        // Leaves the window open after saving, because what follows differs: the first receipt can
        // be closed at once, while the second meets the locked voucher and has two messages to be
        // answered before Esc.
        const auto receives = [&](const char* amount) {
            she.opens("دریافت نقد").enters({"103001", "@Price", amount}).presses("Ctrl+S");
        };
        receives("300");
        she.presses("Esc").isInMainWindow().looks([] {
            DmLocal().OptionList.SetByName(u"SoftwareKind", "network");
            companyQuery().RunSQL("Update Sanads Set UserLock=55");  // a colleague has the day's voucher open
        });
        // The first receipt was saved before the lock was set, so there is nothing to remind of
        // yet.
        EXPECT_EQ(reminders(), "");
        receives("500");
        she.reads("سند").presses("Enter").reads("فاقد سند").presses("Enter").presses("Esc").isInMainWindow();
        EXPECT_THAT(reminders(), testing::HasSubstr("دريافت 2"));
        she.books("Update Sanads Set UserLock=0");
        // With the lock back at 0, saving once more is enough to give the receipt its voucher, and
        // closing the window must then clear the reminder.
        she.opens("دریافت نقد").presses("Ctrl+End Ctrl+S Esc").isInMainWindow();
        EXPECT_EQ(reminders(), "");
    });
}

// Most desktops take a while to show a wait box, in which the program does other things, and leave the window below
// active.
class SlowDesktop : public QObject {
    // Sits on the whole application and sees each event before its receiver does. Returning true
    // swallows the event: from the first wait box on, no window learns that it was activated, so
    // nothing may count on that to refresh itself. All other events pass.
    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() == QEvent::WindowActivate) return m_hasShown;
        if (event->type() != QEvent::Show || !dynamic_cast<WaitWindow*>(object)) return false;
        m_hasShown = true;
        // Spends 60 milliseconds in a nested event loop before the box gets its own Show event.
        // Timers and network answers are handled meanwhile, so work that was put off can run in
        // the middle of whatever opened the box. Keys and clicks wait.
        for (const QDeadlineTimer appears(60); !appears.hasExpired();)
            QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
        return false;
    }
    // Stays set once a wait box has appeared; nothing puts it back.
    bool m_hasShown = false;
};

TEST(Desk, RemindersAndSalesAreThoseOfRestoredBooks) {
    SlowDesktop desktop;
    // Asks for the board and its figures on every call, since a restore may have replaced them,
    // and compares with the amount as the program formats it.
    const auto showsSale = [] {
        return std::ranges::any_of(mainWindow().board()->figures()->findChildren<QLabel*>(),
                                   [](const QLabel* label) { return label->text() == FormatThousands("123456789"); });
    };
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        QString file;
        she.looks([&] {
            // The backup is taken before the reminder and the sale are added. The restored books
            // contain neither, so both have to vanish from the screen.
            file = BackupCompanyDatabase(dataRoot()).file;
            companyQuery().RunSQL("Insert Into Warning (Sharh,Tik) Values ('cash 1',0)");
            mainWindow().board()->reloadReminders();
            EXPECT_EQ(shownReminders(), "cash 1");
            companyQuery().RunSQL(
                "Insert Into Factor (SanadYear,FactorDate,AType,SumFactor) Values (1405,'1405/01/30',9,123456789)");
            // The sale was inserted past the program. Coming back to the window is what makes the
            // figures be summed again, and here that is imitated by sending the activation by
            // hand.
            QEvent comesBack(QEvent::WindowActivate);
            QApplication::sendEvent(&mainWindow(), &comesBack);
            EXPECT_TRUE(waitFor(showsSale));
            // Installed after the sale was seen: if a wait box had been shown earlier, the filter
            // would already have swallowed the activation above.
            qApp->installEventFilter(&desktop);
        });
        she.chooses("بازگرداندن پشتیبان").isIn("انتخاب فایل پشتیبان").presses("Ctrl+A").enters({file});
        she.reads("آیا ادامه می دهید").presses("Y").isInMainWindow();
        she.looks([&] {
            EXPECT_EQ(shownReminders(), "");
            // The reminders must be right as soon as the main window is back, whereas the figures
            // are filled in later and have to be waited for.
            EXPECT_TRUE(waitFor([&] { return !showsSale(); }));
        });
    });
}

TEST(Desk, WhoMayOnlyLookAtTheMenuChangesNothingThatAllSee) {
    WholeProgram program;
    program.openCompany();
    mayOnlyLookAtTheMenu();
    companyQuery().RunSQL("Insert Into Warning (Sharh,Tik) Values ('cash 1',0)");
    mainWindow().open("TradeMenu", {}, {}, noFilter);

    Tile* tile = mainWindow().board()->tiles().at(1);
    const QPoint before = tile->pos();
    drag(tile, 200);  // a shorter way would be a click
    EXPECT_EQ(tile->pos(), before);
    EXPECT_EQ(shownReminders(), "cash 1");
    // An item without a check state returns an invalid value here and is drawn without a box, so
    // there is nothing with which to tick off a reminder that others see as well.
    for (const auto* list : mainWindow().board()->findChildren<QListWidget*>())
        for (int row = 0; row < list->count(); ++row) EXPECT_FALSE(list->item(row)->data(Qt::CheckStateRole).isValid());

    addToCallList("0912 | Reza");
    showCallList();
    ASSERT_TRUE(waitFor([] { return QApplication::activeWindow() && QApplication::activeWindow() != &mainWindow(); }));
    const QWidget& calls = *QApplication::activeWindow();
    EXPECT_TRUE(calls.findChild<QTextEdit*>()->isReadOnly());
    // Presses whatever buttons there are instead of naming them, so one that is added later is
    // covered, too. A disabled button ignores click(). The counts below show whether any of them
    // stored or removed a line.
    for (auto* button : calls.findChildren<QPushButton*>()) button->click();
    EXPECT_EQ(markerLines(Marker::CallLog).size(), 1);
    EXPECT_EQ(markerLines(Marker::PhoneList).size(), 1);

    // Reads the stored size anew on each call, so the value from before the dialog can be compared
    // with the one after it.
    const auto paper = [] {
        return mainQuery().ExecSQLScaler("Select PaperSize From Objects Where Name='FormChap1'", "PaperSize");
    };
    const QString ofAll = paper();
    ModalAnswers windows;
    // Down and Return choose another size. It has to hold for this one page, which becomes A5,
    // while the size stored for everybody stays what it was.
    windows.then("page set-up", [](QWidget&) { typeKey(Qt::Key_Down), typeKey(Qt::Key_Return); });
    ReportPage page;
    EXPECT_TRUE(TFrmPrinterOption::ShowForm(page, definitionId("FormChap1")));
    EXPECT_EQ(page.paperSize, "A5");
    EXPECT_EQ(paper(), ofAll);
}

TEST(Desk, AnUnsavedNoteOutlivesItsDayAndTheWindow) {
    WholeProgram program;
    program.openCompany();
    // The text box is found first and its parent taken as the note. The cast to a reference throws
    // if the box is ever put into another widget, instead of going on with a null pointer.
    auto& note = dynamic_cast<DayNote&>(*mainWindow().findChild<QPlainTextEdit*>()->parentWidget());
    auto* text = note.findChild<QPlainTextEdit*>();
    const QDate today = QDate::currentDate();
    text->insertPlainText("call the bank");
    // A note can be left in two ways, and neither may lose text: today's is left here by showing
    // another day, tomorrow's further down by hiding the widget.
    note.showDay(today.addDays(1));
    EXPECT_EQ(text->toPlainText(), "");
    text->insertPlainText("pay the rent");
    note.hide();
    note.showDay(today);
    EXPECT_EQ(text->toPlainText(), "call the bank");
    note.showDay(today.addDays(1));
    EXPECT_EQ(text->toPlainText(), "pay the rent");
}

TEST(Desk, ANoteFromBeforeACompanyIsOpenIsTodays) {
    WholeProgram program;
    program.openCompany();
    TileBoard board;  // stands there while the company is chosen
    board.findChild<QPlainTextEdit*>()->insertPlainText("call the bank");
    // The text was typed while the board had no company to store it in. It must be kept through
    // this call and end up under today's date, which the table holds as text in the program's
    // calendar.
    board.setCompany({}, {});
    EXPECT_EQ(mainQuery().ExecSQLScaler("Select ShamsiDate From Tozihat Where Tozihat='call the bank'", "ShamsiDate"),
              DateToCalendarText(QDate::currentDate()));
}

TEST(Desk, AColleaguesNoteOfTheDayStaysAndANoteCanBeEmptied) {
    WholeProgram program;
    program.openCompany();
    auto& note = dynamic_cast<DayNote&>(*mainWindow().findChild<QPlainTextEdit*>()->parentWidget());
    auto* text = note.findChild<QPlainTextEdit*>();
    const QDate today = QDate::currentDate();
    // Stands for a user who rewrites the whole note: showing the same day again stores the text
    // and loads it, so the result is what the books now contain and not merely what was typed.
    const auto saves = [&](const QString& typed) {
        text->setPlainText(typed);
        // setPlainText() marks the document as unmodified, unlike real typing. Without this line
        // there would be no sign of a change to be saved.
        text->document()->setModified(true);
        note.showDay(today);
        return text->toPlainText();
    };
    EXPECT_EQ(saves("call the bank"), "call the bank");
    DmLocal().connection().run("Update Tozihat Set Tozihat='call the bank'+Char(10)+'Sara: done', UserName='Sara'");
    // Both sides started from "call the bank". Sara added her line in the table, this user adds
    // "pay the rent" in the box: the shared line is kept once, hers comes next and the new one
    // last.
    EXPECT_EQ(saves("call the bank\npay the rent"), "call the bank\nSara: done\npay the rent");
    // By now Sara's line has been loaded into the box, so emptying it deletes her line as well. An
    // empty text is a change like any other and mustn't be merged back.
    EXPECT_EQ(saves(""), "");
}

TEST(Desk, ADraggedTileStaysAndOpensNothing) {
    WholeProgram program;
    program.openCompany();
    mainWindow().setGeometry(0, 0, 960, 475);
    Tile* tile = mainWindow().board()->tiles().at(1);
    // Positions are copied as values, and further down the tiles are fetched by index again,
    // because open() may replace the widgets that these pointers lead to.
    const QPoint before = tile->pos(), ofNext = mainWindow().board()->tiles().at(2)->pos();
    drag(tile, 40);
    mainWindow().open("TradeMenu", {}, {}, noFilter);
    EXPECT_EQ(mainWindow().board()->tiles().at(1)->pos(), before + QPoint(0, 40));
    EXPECT_EQ(mainWindow().board()->tiles().at(2)->pos(), ofNext);
    mainWindow().setGeometry(0, 0, 1920, 1040);  // tiles are larger there, this one, too
    // The new size reaches the tiles through the event loop. A width above 160 tells that the
    // larger layout is in place; comparing earlier would measure the old one.
    EXPECT_TRUE(waitFor([] { return mainWindow().board()->tiles().at(1)->width() > 160; }));
    EXPECT_EQ(mainWindow().board()->tiles().at(1)->size(), mainWindow().board()->tiles().at(2)->size());
    // Its neighbour wasn't moved, so it marks the row in which both would stand. The distance of
    // 40 must survive the change of size.
    EXPECT_EQ(mainWindow().board()->tiles().at(1)->y(), mainWindow().board()->tiles().at(2)->y() + 40);
    drag(mainWindow().board()->tiles().at(0), 40);
    mainWindow().setGeometry(0, 0, 960, 475);  // whoever has a smaller screen sees it, too
    // right() is the last column that belongs to the tile, so 959 is the largest value that still
    // fits into a window 960 wide.
    EXPECT_TRUE(waitFor([] { return mainWindow().board()->tiles().at(0)->geometry().right() < 960; }));
}

TEST(Desk, TheTitleOfAListOffersSizes) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        TZyStringGrid* grid = nullptr;
        she.opens("دفتر چک").looks([&] {
            grid = &dynamic_cast<FormFrame&>(*QApplication::activeWindow()).grid();
            const QPoint title = grid->cellRect(2, 0).center();
            // Posted, not sent, so that looks() can return before the menu opens: a menu with an
            // event loop of its own would hold it up, and the keys below would never come. Qt
            // deletes a posted event itself.
            QApplication::postEvent(grid->viewport(), new QContextMenuEvent(QContextMenuEvent::Mouse, title, title));
        });
        she.presses("Down Enter Down Down Down Enter").looks([&] {
            // Translates the column as shown into the table's own numbering before reading its
            // font. Column 2 is the one whose title was clicked; column 1 is compared to show that
            // its neighbour keeps its size.
            const auto sizeOf = [&](int col) {
                return grid->table().column(grid->table().RealToColumn(col)).Font.size;
            };
            EXPECT_EQ(sizeOf(2), 11);
            EXPECT_NE(sizeOf(1), 11);
        });
        she.presses("Esc");
    });
}

TEST(Desk, AnAccountIsLinkedAndMovedFromItsMenu) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books(
            "Insert Into SubjectFree (SubjectFreeCode,SubjectFreeName,ParentCode,SubjectFreeType) Values ('100001','Shop','10',1)");
        she.opens("حساب‌ها").goesTo("SubjectCode", "8").presses("Enter").goesTo("SubjectCode", "803");
        she.presses("F9 Up Enter").isIn("مراکز هزینه حساب").presses("Down Space").picture("account-links");
        she.presses("Ctrl+S")
            .isIn("حساب‌ها")
            .presses("F9 Up Up Enter")
            .isIn("انتقال")
            .enters({"850"})
            .isIn("حساب‌ها");
        // The links were made while the account was 803 and are found under 850 after the move,
        // with none left behind. There are two rows: the shop 100001 and the group 10 to which it
        // belongs.
        EXPECT_EQ(she.books("Select Parent,Code From Link Order By Code"), QStringList({"850 | 10", "850 | 100001"}));
        she.presses("Esc");
    });
}

TEST(Desk, TheRegisterAveragesTheDueDatesOfTickedCheques) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Two cheques of the same amount, ten days apart: weighted by amount, the average lies (0
        // × 100 + 10 × 100) / 200 = 5 days after the first, which turns 1405/03/01 into
        // 1405/03/06.
        she.books(
            "Insert Into MCheck (AType,SType,FlagVaziat,F6,F10) Values (1,3,1,'1405/03/01',100),(1,3,1,'1405/03/11',100)");
        she.opens("دفتر چک").presses("Ctrl+A Ctrl+R").isIn("راس").presses("Ctrl+Enter").picture("register-due-date");
        she.looks([] {
            EXPECT_EQ(QApplication::activeModalWidget()->findChild<QLineEdit*>("EdtDBed")->text(), "1405/03/06");
        });
        she.presses("Esc").isIn("دفتر چک").presses("Esc");
    });
}

TEST(Desk, TheDashboardsMenusTakeKeysAndAFailureIsToldOnce) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books(
            "Update Dictionary Set DicValue='http://127.0.0.1:1' Where DicName In ('NewsRss','ArzRss') "
            "Update Dictionary Set DicValue='new' Where DicName='MenuStyle'");
        she.looks([] {
            // The options were changed in the table, so they are read again first; open() then
            // builds the desk from the new ones. The other order would show the old style once
            // more.
            DmHesab().SetOptions();
            mainWindow().open("TradeMenu", {}, {}, noFilter);
        });
        she.isInMainWindow().presses("Enter Down Enter").isIn("فاکتور").presses("Esc").isInMainWindow();
        she.books("Drop Table Factor");
        // Runs the refresh from the event loop, after looks() has returned. Called directly, it
        // would stop at its own message, and the step that answers this message could not begin.
        const auto refresh = [] { QTimer::singleShot(0, mainWindow().dashboard(), &Dashboard::refresh); };
        she.looks(refresh);
        // The table is still gone at the second refresh, but the user has been told. Being in the
        // main window straight afterwards means that no second message stands in the way.
        she.isIn("").reads("Factor").presses("Enter").looks(refresh);
        she.isInMainWindow();
    });
}

// The chart cuts off what it finds too wide for its bar.
TEST(Desk, TheChartNamesEachMonthInFull) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        she.isInMainWindow().looks([] {
            // Takes the zero-width spaces out of the labels, as the name of a month would
            // otherwise not be equal to the plain word. The list is searched for whole entries, so
            // a label that was cut off doesn't count.
            const auto labels = [] {
                QStringList texts;
                for (const QGraphicsView* view : mainWindow().findChildren<QGraphicsView*>())
                    for (const QGraphicsItem* item : view->items())
                        if (const auto* text = qgraphicsitem_cast<const QGraphicsTextItem*>(item))
                            texts << text->toPlainText().remove(QChar(0x200B));
                return texts;
            };
            EXPECT_TRUE(waitFor([&] { return labels().contains("Ordibehesht"); })) << labels().join(", ").toStdString();
        });
    });
}

TEST(Desk, SupervisorsSeeTheirTradeBelowTheTilesUnlessAnOptionHidesIt) {
    WholeProgram program;
    program.openCompany();
    // Looked up on each call, because the board may be built anew and the figures can be null,
    // which is just what the last part expects.
    const auto figures = [] { return mainWindow().board()->figures(); };
    ASSERT_TRUE(figures());
    ASSERT_TRUE(waitFor([&] { return figures()->isComplete(); }));
    DmHesab().connection().run(
        "Insert Into Factor (SanadYear,FactorDate,AType,SumFactor) Values (1405,'1405/01/30',9,12345678901.25)");
    QEvent comesBack(QEvent::WindowActivate);
    QApplication::sendEvent(&mainWindow(), &comesBack);
    // It isn't enough that the label has the right text: its width must hold all of it in its own
    // font, or the long amount would be cut off on the screen.
    EXPECT_TRUE(waitFor([&] {
        return std::ranges::any_of(figures()->findChildren<QLabel*>(), [](const QLabel* label) {
            return label->text() == FormatThousands("12345678901.25") &&
                   label->fontMetrics().horizontalAdvance(label->text()) <= label->width();
        });
    }));
    // Counts what is really visible, not the size of the widget: figures that are covered or
    // pushed out of the window have a small region or none.
    const auto hasCards = [&] { return figures()->visibleRegion().boundingRect().height() > 60; };
    mainWindow().setGeometry(0, 0, 960, 475);  // a small laptop with large letters has room for the cards,
    EXPECT_TRUE(waitFor(hasCards));
    mainWindow().board()->showUsers(true);  // also beside the list of users
    EXPECT_TRUE(waitFor(hasCards));

    // Each pair fails in one respect: a supervisor whose option says no, then an option that says
    // yes for someone who is no supervisor. Either is enough to hide the figures.
    for (const auto& [option, supervisor] : {std::pair{"no", 1}, {"yes", 0}}) {
        DmHesab().connection().run(sql("Update Dictionary Set DicValue=%s Where DicName='ShowSales'", option));
        DmHesab().SetOptions();
        session().CurrentUserSupervisor = supervisor;
        mainWindow().open("TradeMenu", {}, {}, noFilter);
        EXPECT_FALSE(figures()) << option;
    }
}

TEST(Desk, AWindowThatOpensDoesntWaitForTheFiguresBehindIt) {
    WholeProgram program;
    program.openCompany();
    // The sums of the opening itself have to be over before counting starts, or they would be
    // taken for an answer to the activation below.
    ASSERT_TRUE(waitFor([] { return mainWindow().board()->figures()->isComplete(); }));
    int sums = 0;
    // Counts the batches that sum up the sales. The previous watcher returns when the test ends,
    // however it ends, and before the counter that this one refers to is gone.
    const QScopedValueRollback watching(sqlserver::batchWatcher,
                                        {[&](const QString& batch) { sums += batch.contains(u"Sum(SumFactor)"); }});
    QDialog list(&mainWindow());
    QEvent filterCloses(QEvent::WindowActivate);
    QApplication::sendEvent(&mainWindow(), &filterCloses);
    // Opens in the same breath as the activation, as when closing a filter leads to a list. The
    // figures must hold back while it stands there and be summed once it is closed.
    list.open();
    // Always lets the full 100 milliseconds pass, since it is there to show that something doesn't
    // happen. A delay before the sums that is longer than this would make the check of 0
    // meaningless.
    const auto waits = [] {
        QElapsedTimer clock;
        for (clock.start(); clock.elapsed() < 100;) QApplication::processEvents();
    };
    waits();
    EXPECT_EQ(sums, 0);
    list.close();
    EXPECT_TRUE(waitFor([&] { return sums > 0; }));
    waits();
    // Two reasons for new figures follow at once, a reload and an activation. They have to be
    // combined into a single sum.
    sums = 0;
    mainWindow().board()->reloadReminders();  // as behind each document that was saved
    QApplication::sendEvent(&mainWindow(), &filterCloses);
    waits();
    EXPECT_EQ(sums, 1);
}

TEST(Desk, AYearThatLeadsToAnotherCompanyAsksFirstAndItsNameDoesnt) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.looks([] {
            // Every existing entry is copied twice, for 1405 and 1406, with its path unchanged.
            // The second company thus opens the same books, and its title is what tells the two
            // apart.
            DmLocal().connection().run(
                "Insert Into MenuProgram(ParentCode,Application,AppForm,Company,YearName,AppPath,Sorting) Select "
                "ParentCode,Application,AppForm,N'شعبه',y.Num,AppPath,2 From MenuProgram, (Select '1405' As Num Union All "
                "Select '1406') y");
        });
        she.isInMainWindow().presses("F4").picture("desk-years").presses("Down Enter");
        // Enter takes the default of the question, which is to stay, so the year is still 1405.
        // The next attempt answers Y and does change the company.
        she.reads("شعبه").presses("Enter").isInMainWindow();
        she.looks([] { EXPECT_EQ(session().ActiveYear, "1405"); });
        she.presses("F4 Down Enter").reads("شعبه").presses("Y").isInMainWindow();
        she.looks([] { EXPECT_EQ(session().ActiveCompanyTitle, "شعبه"); });
        // No question is read here: whoever picks an entry that names the company knows where he
        // is going.
        she.presses("F4").takes("1405  فروشگاه / شعبه").takes("حسابداری و فروش فروشگاه 1405").isInMainWindow();
        she.looks([] { EXPECT_EQ(session().ActiveCompanyTitle, "فروشگاه"); });
    });
}

// With twenty clients nobody goes through the menu. "14" is a client and the year 1404: the question says whose books
// open.
TEST(Desk, AClientOpensByHisTypedNameInTheMenuOfYears) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        QStringList clients{"Bakhtiari", "O'Brien"};
        for (int client = 1; client <= 20; ++client) clients << QStringLiteral("Client %1").arg(client);
        for (const QString& client : clients)
            she.books(
                sql("Insert Into VOK.dbo.MenuProgram(ParentCode,Application,AppForm,Company,YearName,AppPath,Sorting) "
                    "Select ParentCode,Application,AppForm,%s,Num,AppPath,2 From VOK.dbo.MenuProgram, "
                    "(Select '1404' As Num Union All Select '1405') y Where Company=N'فروشگاه'",
                    client));
        she.isInMainWindow().presses("F4").picture("desk-clients").presses("Esc");
        // Naming a client always leads to the question whose books to open, so Y belongs to each
        // of these openings. The client's title and the year are checked afterwards.
        const auto opens = [&](const QString& typed, const QString& company, const QString& year) {
            she.isInMainWindow().presses("F4").types(typed).picture("desk-client").presses("Enter");
            she.reads(company).presses("Y").isInMainWindow().looks([&] {
                EXPECT_EQ(session().ActiveCompanyTitle, company);
                EXPECT_EQ(session().ActiveYear, year);
            });
        };
        opens("client 12", "Client 12", "1405");
        opens("۱۴", "Client 14", "1405");
        opens("زمهثدف ۱۲", "Client 12", "1405");  // the keys of "client 12" while the keyboard writes Persian
        opens("o'brien", "O'Brien", "1405");
        // "client 1" is also the beginning of Client 10 to Client 19. The full name has to win,
        // with the rest of the text taken as the year.
        opens("client 1 1404", "Client 1", "1404");
        // A year alone stays with the client who is open, so nothing is asked.
        she.presses("F4").types("1405").presses("Enter").isInMainWindow().looks([&] {
            EXPECT_EQ(session().ActiveCompanyTitle, "Client 1");
            EXPECT_EQ(session().ActiveYear, "1405");
        });
        for (const char* ofNobody : {"ک ۱۲", "هث"})  // the keys of "; 12" and "ie"
            she.presses("F4").types(ofNobody).presses("Enter").reads("The menu has no").presses("Esc").isInMainWindow();
        // The letters are swapped, so Enter opens nothing by itself. The similar name has to be
        // chosen with Down, and Enter then declines the question, which leaves Client 1 open.
        she.presses("F4").types("bakhtairi").picture("desk-client-similar").presses("Enter").reads("The menu has no");
        she.isInMainWindow().presses("Down Enter").reads("Bakhtiari").presses("Enter").isInMainWindow();
        she.looks([] { EXPECT_EQ(session().ActiveCompanyTitle, "Client 1"); });
    });
}

TEST(Desk, ACurrencyShowsItsLatestRate) {
    WholeProgram program;
    WebPeer rates;
    const auto feed = [](const QByteArray& rate) {
        return WebPeer::http("<rss><channel><item><title>USD</title><description>" + rate +
                             "</description></item></channel></rss>");
    };
    program.openCompany();
    for (const char* rate : {"42000", "43000"}) {
        rates.lastingAnswer = feed(rate);
        Feed shown("rates", rates.address(), 10);
        EXPECT_TRUE(waitFor([&] { return stored("Select description From Rss Where IDp>0") == rate; })) << rate;
        // Sets the day for the next round, so the second rate arrives as that of a new working
        // date and has to take the place of the first. The feed of this round is gone by then.
        session().WorkingDate = "1405/02/01";
    }
    WebPeer others;  // the address of another provider, who has the same currency
    others.lastingAnswer = feed("44000");
    Feed shown("rates", others.address(), 10);
    // The row of the first provider may still be there, so the largest rate is asked for: 44000
    // can have come from the second address alone.
    EXPECT_TRUE(waitFor([&] { return stored("Select Max(description) From Rss Where IDp>0") == "44000"; }));
}

// The parameter is the number of the language, counted from 1, and therefore one more than its
// index in programLanguages(): 1 is Persian, 2 is English.
class DeskIn : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Languages, DeskIn, testing::Values(1, 2));

TEST_P(DeskIn, TheDashboardShowsThisMonthAndStoresFourNewItemsADay) {
    WholeProgram program;
    useLanguage(programLanguages().at(GetParam() - 1));
    WebPeer news, rates;
    news.lastingAnswer = feedOf(20);
    // Breaks off inside an item. An answer that can't be read must neither keep the dashboard from
    // being completed nor count as today's rates, so it is asked for again at the second opening.
    rates.lastingAnswer = WebPeer::http("<rss><channel><item>");
    program.openCompany(WholeProgram::owner, "1405/02/10");
    // Forty days up to the working date, with months of 30 days: day 30 becomes 1405/01/30, day 31
    // becomes 1405/02/01 and day 40 becomes 1405/02/10. The sums vary by remainders, so some days
    // have returns or purchases of zero.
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
    session().RibbonMenuStyle = false;  // as the next opening would

    for (int opening = 0; opening < 2; ++opening) {
        mainWindow().open("TradeMenu", {}, {}, noFilter);
        ASSERT_TRUE(mainWindow().dashboard());
        ASSERT_TRUE(waitFor([&] {
            return mainWindow().dashboard()->isComplete() && rates.requests.size() > opening &&
                   stored("Select Count(*) From Rss Where IDp>0") == "4";
        }));
    }
    // Both openings fall on the same day, so the news that was read at the first one isn't fetched
    // again.
    EXPECT_EQ(news.requests.size(), 1);
    EXPECT_EQ(stored("Select Count(*) From Rss Where IDp=0"), "2");
    QStringList words;
    for (const QLabel* label : mainWindow().dashboard()->findChildren<QLabel*>()) words << label->text();
    // The month is that of the working date, so days 31 to 40 count: ten times 1,000,000 plus 33
    // times 300,000 makes 19,900,000. A figure over all forty days would differ.
    EXPECT_TRUE(words.contains(
        FormatThousands(stored("Select Sum(SumFactor) From Factor Where AType=9 And FactorDate Like '1405/02%'"))));
    auto* pages = mainWindow().dashboard()->findChild<QTabWidget*>();
    for (int page = 0; page < pages->count(); ++page) {
        pages->setCurrentIndex(page);
        QApplication::processEvents();
        savePicture(&mainWindow(), QStringLiteral("dashboard-%1-%2").arg(GetParam() == 1 ? "fa" : "en").arg(page));
    }
    if (GetParam() == 2) {
        ModalAnswers windows;
        // Closes the wizard at the end, since ShowObject() below doesn't return while the modal
        // window is open.
        windows.then("the wizard", [](QWidget& wizard) {
            savePicture(&wizard, "wizard-en-start");
            for (const int key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Return}) typeKey(key);
            savePicture(&wizard, "wizard-en");
            wizard.close();
        });
        ShowObject("Wizard");
    }

    pages->setCurrentIndex(2);
    auto* headlines = dynamic_cast<Feed*>(pages->currentWidget()->findChild<QListWidget*>()->parentWidget());
    headlines->stepEvery(1);
    // The four stored headlines are rows 0 to 3. Seeing row 3 and after it row 0 shows that the
    // list starts over at its end.
    for (const int row : {3, 0})
        EXPECT_TRUE(waitFor([&] { return headlines->findChild<QListWidget*>()->currentRow() == row; }));
}
