// At the sales counter: both quick sales with scale and receipt, an order that is delivered in two parts, the
// customer's display and messages about an invoice.
#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "comm/serial/CounterDevices.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "forms/document/goods/GoodsPane.h"
#include "reports/PrintCapture.h"
#include "session/SettingsFile.h"
#include "support/ModemPeer.h"
#include "support/TestTerminal.h"
#include "support/WebPeer.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QAbstractButton>
#include <QElapsedTimer>
#include <QPrinterInfo>

#include <gmock/gmock.h>
#include <thread>

namespace {

using namespace testing;

// A reference to the topmost document window, looked up anew at each call, so after another form
// is opened the helpers below act on that one. A document has to be open before it is called.
DocumentWindow& sale() {
    return *DocumentWindow::topmost();
}

// Puts 100 on the shelf for what is in Material at that moment, so it has to run after the items
// are inserted. The second half of the condition lets in goods of group 10 that have no price,
// which AsksForAPriceThatNoListHas needs.
void fillsTheShelves(Bookkeeper& she) {
    she.books(
        "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign,FactorDate) "
        "Select 1405,1,114,'101',MaterialCode,100,100,'1405/01/01' From Material Where M3>0 Or ParentCode='10'");
}

// The amounts expected in the tests come from the M3 prices here, so a changed price changes many
// totals. Cheese (100003) is the one item with the kilo as its unit, and so the one that the scale
// is asked about. Delivery (99001) is in group 99 and is reached through another group's tile or
// list.
void stocksTheShop(Bookkeeper& she) {
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode) Values "
        "('100001','نان سنگک','عدد',25000,'10'),('100002','شیر کم‌چرب یک لیتری','عدد',380000,'10'),"
        "('100003','پنیر لیقوان','کیلو',4200000,'10'),('100004','ماست','عدد',450000,'10'),"
        "('100005','چای','بسته',990000,'10'),('99001','ارسال','بار',150000,'99')");
    fillsTheShelves(she);
}

// Finds a tile by its exact caption among the buttons of the goods pane and clicks its centre.
// Only tiles of the group that is shown can be relied on, so a test touches the group's own button
// first when it wants something from another group.
void touch(const QString& name) {
    for (QAbstractButton* button : GoodsPane::of(sale()).findChildren<QAbstractButton*>())
        if (button->text() == name) return click(button, button->rect().center());
    // A wrong caption ends the test with its name, instead of a later check failing over a row
    // that was never added.
    throw std::runtime_error("no such button: " + name.toStdString());
}

// For touches that open no message. One that asks a question has to go through starts, or the look
// would wait for an answer that can only come after it.
void touches(Bookkeeper& she, const QString& name) {
    she.looks([&] { touch(name); });
}

// For what opens a message, which a look must not wait for.
void starts(Bookkeeper& she, const std::function<void()>& work) {
    // The timer with no delay puts the work into the event loop, so the look returns at once and
    // the test can go on to answer the message. The work runs after this call has returned, so
    // whatever it captures by reference must live longer than that.
    she.looks([&] { QTimer::singleShot(0, work); });
}

// Polls up to 200 times with 50 ms between, so it gives up after about ten seconds plus the time
// of the looks. It reports nothing when it gives up: the check that follows it in the test has to
// notice that the condition never held.
void waitsUntil(Bookkeeper& she, const std::function<bool()>& condition) {
    bool holds = false;
    for (int round = 0; round < 200 && !holds; ++round) {
        // The pause lies outside the look, so the program can work on its events in the meantime.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        she.looks([&] { holds = condition(); });
    }
}

// The list is the position of the grid in the goods pane: 0 holds the groups, 1 the goods of the
// chosen group. Goods stand in the order of their codes from row 1 on, so with the shop stocked as
// above row 3 of list 1 is the cheese.
void clickRow(int list, int row) {
    TZyStringGrid* grid = GoodsPane::of(sale()).findChildren<TZyStringGrid*>().at(list);
    grid->setFocus();  // as the mouse does
    click(grid->viewport(), grid->cellRect(1, row).center());
}

void clicksRow(Bookkeeper& she, int list, int row) {
    she.looks([=] { clickRow(list, row); });
}

// The capture has to exist before the key is pressed, or the receipt would be printed past it. It
// is made and ended inside looks, and the last printout is taken out of it before it ends. The
// total is looked for in the printed text, and the first page is saved as a picture.
void paysAndGetsReceipt(Bookkeeper& she, const QString& key, const char* total, const QString& picture) {
    std::optional<PrintCapture> printer;
    she.looks([&] { printer.emplace(); });
    she.presses(key).looks([&] {
        const Printout paper = printer->last();
        printer.reset();
        EXPECT_THAT(paper.text().toStdString(), HasSubstr(total));
        paper.picture(0).save(SUITE_SOURCE_DIR "/build/pictures/" + picture + ".png");
    });
}

// Runs one of the document's events directly by name, with up to three parameters, where no tile
// or key is being tested. An event that asks a question must be wrapped in starts.
void runs(const QString& name, const QString& p1 = {}, const QString& p2 = {}, const QString& p3 = {}) {
    sale().runEvent({name, p1, p2, p3});
}

// One sale with piece goods, a weighed item and a service, then a second one without a receipt.
// The running total is followed at each step: 3 x 25,000 for bread, and 1.25 x 4,200,000 =
// 5,250,000 for cheese, make 5,325,000.
TEST(Counter, SellsByTouchAndByWeight) {
    // Both the limit for a quick touch and the value that quickestMs starts from, so the loop
    // below runs at least once and ends with the first touch that takes less.
    constexpr qint64 waitsForScaleMs = 1000;
    // Declared outside the session because one look creates the peer and a later one ends it.
    std::unique_ptr<SerialPeer> scale;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        stocksTheShop(she);
        she.opens("فروش لمسی");
        for (int times = 0; times < 3; ++times) touches(she, "نان سنگک");
        she.seesRows("MaterialCode | FCount | Price", {"100001 | 3 | 75000"}).sees("Master.C1", "75,000");

        she.looks([&] {
            DmLocal().OptionList.SetByName(u"CommPort", "COM1");
            scale = std::make_unique<SerialPeer>("COM1");
            // The peer answers one request with this, in grams, and the row shows kilos: 1250
            // becomes 1.25. With no further answer lined up, it is silent from the next request
            // on.
            scale->expect(weightRequest, "1250\r\n");
        });
        touches(she, "پنیر لیقوان");
        she.sees("Master.C1", "5,325,000");
        // Now the scale is silent, and only the first touch waits a second for it. A busy machine may be slow at a
        // touch, but not at each of them.
        qint64 quickestMs = waitsForScaleMs;
        // Six tries at most, and one quick touch is enough. The first waits the full second, so it
        // takes a second round at least to get below the limit.
        for (int times = 0; times < 6 && quickestMs >= waitsForScaleMs; ++times) {
            QElapsedTimer clock;
            clock.start();
            touches(she, "پنیر لیقوان");
            quickestMs = std::min(quickestMs, clock.elapsed());
            // Without a weight the row stands with the cursor in its quantity. It is deleted, with
            // Y to the question, so that the next touch meets the same sale as the one before and
            // the total stays at 5,325,000.
            she.notices("ترازو").isAt("FCount").presses("Ctrl+Del").reads("").presses("Y").isIn("فروش لمسی");
        }
        EXPECT_LT(quickestMs, waitsForScaleMs);
        // The scale is still asked after it was given up as slow: when it answers again, its 500
        // grams arrive as 0.5. This row is deleted too, so it must show up neither in the total
        // nor in the stock.
        she.looks([&] { scale->expect(weightRequest, "500\r\n"); });
        touches(she, "پنیر لیقوان");
        she.sees("FCount", "0.5").presses("Ctrl+Del").reads("").presses("Y").isIn("فروش لمسی").looks([&] {
            scale.reset();
            DmLocal().OptionList.SetByName(u"CommPort", "");
        });
        touches(she, "خدمات و مصرف داخلی");
        touches(she, "ارسال");
        touches(she, "کالای عمومی");
        // F6 adds one more of the last item and F7 takes it back: 5,325,000 + 2 x 150,000 =
        // 5,625,000, then 5,475,000 with a single delivery left.
        she.presses("F6").sees("Master.C1", "5,625,000").presses("F7");
        she.seesRows("MaterialCode | FCount | Price",
                     {"100001 | 3 | 75000", "100003 | 1.25 | 5250000", "99001 | 1 | 150000"});
        she.picture("counter-touch");
        paysAndGetsReceipt(she, "F4", "5,475,000", "counter-receipt");
        // The paid sale is closed by the receipt: the next number and an empty item cell show that
        // a new one has begun.
        she.sees("Master.FactorNum", "2").sees("MaterialCode", "");

        she.enters({"100005"}).sees("Master.C1", "990,000").presses("Ctrl+S").sees("Master.FactorNum", "3");
        she.presses("Esc").isInMainWindow();
        // Both sales are paid in full, which C2 holds. The stock is 100 - 1.25 = 98.75, so the
        // deleted weighings took nothing from it.
        EXPECT_THAT(she.books("Select C2 From Factor Order By FactorNum"), ElementsAre("5475000", "990000"));
        EXPECT_THAT(she.books("Select Mojodi From MaterialMojodi Where MaterialCode='100003'"), ElementsAre("98.75"));
        // The customer's account was charged 5,475,000 + 990,000 = 6,465,000 and credited with the
        // same, so nothing is left owing.
        EXPECT_THAT(she.books("Select Sum(Bedehkar-Bestankar),Sum(Bedehkar) From Documents Where SubjectCode='103001'"),
                    ElementsAre("0 | 6465000"));
    });
}

// A weighed item gets a new row for each weighing, where piece goods add up in one. The question
// about another bag comes when the scale shows the same weight again, since the program can't tell
// a bag that was left lying from a second one just as heavy.
TEST(Counter, EachWeighingIsABagOfItsOwn) {
    std::unique_ptr<SerialPeer> scale;
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        stocksTheShop(she);
        she.opens("Touch sale").looks([&] {
            DmLocal().OptionList.SetByName(u"CommPort", "COM1");
            scale = std::make_unique<SerialPeer>("COM1");
            // One answer for each time cheese is taken below, in that order. A step that weighed
            // once too often, or not at all, would shift the weights of those behind it.
            for (const char* answer : {"1200", "800", "800", "800", "1000", "1000", "800"})
                scale->expect(weightRequest, QByteArray(answer) + "\r\n");
        });
        const QString cheese = "پنیر لیقوان", bread = "نان سنگک";
        // The message opens only after the scale has answered, so its words are waited for before
        // they are read. The weight in it tells which weighing is being asked about.
        const auto isAskedWhether = [&](const char* weight, const char* answer) {
            waitsUntil(she, [] { return wordsIn(topWindow()).contains("another bag"); });
            she.reads(weight).presses(answer).isIn("Touch sale");
        };
        touches(she, cheese);
        touches(she, cheese);
        // 0.8 comes a second time and N adds no row; it comes a third time and Y adds one.
        // Together with the first two touches that makes rows of 1.2, 0.8 and 0.8.
        for (const char* answer : {"N", "Y"}) {  // the bag still lies there; then it is another one
            starts(she, [&] { touch(cheese); });
            isAskedWhether("0.8", answer);
        }
        touches(she, bread);
        touches(she, bread);
        // Two touches made the quantity 2, and the typed 5 replaces it rather than adding to it.
        she.isAt("FCount").enters({"5"});
        touches(she, "ماست");
        // The 1 here equals the yogurt's quantity in the row above, but not the last weight of
        // cheese, which was 0.8. So nothing is asked and a row is added.
        touches(she, cheese);  // a kilo behind one yogurt
        touches(she, "چای");
        // The scale shows 1 again. Tea was sold in between, and still the question comes, so the
        // weight is compared with the last weighing of cheese and not just with the row above.
        starts(she, [&] { touch(cheese); });
        isAskedWhether("1", "N");
        // The weighing that was answered with N doesn't count as sold, so F6 raises the tea to 2.
        she.presses("F6");  // one more of what was sold last
        she.seesRows("MaterialCode | FCount | Price",
                     {"100003 | 1.2 | 5040000", "100003 | 0.8 | 3360000", "100003 | 0.8 | 3360000",
                      "100001 | 5 | 125000", "100004 | 1 | 450000", "100003 | 1 | 4200000", "100005 | 2 | 1980000",
                      " | 1 | "});  // it waits for the next item
        // Row 4 is the bread. The cheese typed over it weighs 0.8, the same as the row above, and
        // is refused with N.
        she.looks([] { gridOnTop().select(1, 4); });
        she.types("100003").presses("Enter");  // instead of the bread
        isAskedWhether("0.8", "N");
        // The seven filled rows make 18,515,000. Without the bread's 125,000 it is 18,390,000, so
        // the overwritten row is gone and no cheese has taken its place.
        she.sees("Master.C1", "18,390,000").looks([&] {
            scale.reset();
            DmLocal().OptionList.SetByName(u"CommPort", "");
        });
        she.presses("Ctrl+S Esc").isInMainWindow();
        // 1.2 + 0.8 + 0.8 + 1: the bags refused with N were not saved.
        EXPECT_THAT(she.books("Select Sum(FCount) From FactorRow Where AType=9 And MaterialCode='100003'"),
                    ElementsAre("3.8"));
    });
}

// The peer is given no answers, so the weight is typed after the notice. The second touch of
// cheese must not add to the typed 1, while the two touches of bread still join in one row.
TEST(Counter, BesideASilentScaleEachTypedWeightIsABag) {
    std::unique_ptr<SerialPeer> silent;
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        stocksTheShop(she);
        she.opens("Touch sale").looks([&] {
            DmLocal().OptionList.SetByName(u"CommPort", "COM1");
            silent = std::make_unique<SerialPeer>("COM1");
        });
        const QString cheese = "پنیر لیقوان", bread = "نان سنگک";
        for (const char* weight : {"1", "0.5"}) {
            touches(she, cheese);
            she.notices("scale").enters({weight});
        }
        for (int times = 0; times < 2; ++times) touches(she, bread);
        she.seesRows("MaterialCode | FCount", {"100003 | 1", "100003 | 0.5", "100001 | 2"});
        she.looks([&] {
            silent.reset();
            DmLocal().OptionList.SetByName(u"CommPort", "");
        });
        she.presses("Ctrl+S Esc").isInMainWindow();
    });
}

// Nobody sells a kilo that he never weighed: the row has no quantity until the bag lies there, or its weight is typed.
TEST(Counter, AnEmptyScaleSellsNothing) {
    std::unique_ptr<SerialPeer> scale;
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        stocksTheShop(she);
        she.books("Update Material Set Mokhafaf1='6260000000017' Where MaterialCode='100003'");
        const QString cheese = "پنیر لیقوان";
        // Lines up one answer for the next request. It is called right before each step that
        // weighs, so that the answer belongs to that step.
        const auto lies = [&](const char* grams) {
            she.looks([&] { scale->expect(weightRequest, QByteArray(grams) + "\r\n"); });
        };
        // The same course through both forms, each with its own way of taking the cheese. The peer
        // is ended at the close of a round because the next one opens COM1 again.
        for (const QString form : {"Touch sale", "Sale from lists"}) {
            const bool isTouched = form == u"Touch sale";
            const auto takes = [&] { isTouched ? touches(she, cheese) : clicksRow(she, 1, 3); };
            she.opens(form).looks([&] {
                DmLocal().OptionList.SetByName(u"CommPort", "COM1");
                scale = std::make_unique<SerialPeer>("COM1");
            });
            lies("0");
            takes();
            she.isAt("FCount").seesRows("MaterialCode | FCount", {"100003 | "});
            if (isTouched) {  // one more of nothing is nothing
                lies("0");
                she.looks([] { runs("ReplaceCount", "FCount", "U"); });
                she.seesRows("MaterialCode | FCount", {"100003 | "});
            }
            // The waiting row takes the 0.3 once the bag lies there; no second row is added for
            // it.
            lies("300");
            takes();
            she.seesRows("MaterialCode | FCount", {"100003 | 0.3"});
            lies("0");
            she.enters({"100003"});
            // The code was typed into the quantity's cell and weighed there, so both the new row
            // and the cursor in its quantity are waited for before the weight is typed.
            waitsUntil(she, [] { return rowsOnTop({"MaterialCode"}).size() == 2 && fieldWithCursor() == u"FCount"; });
            lies("0");
            // 0.4 fills the waiting row. The scanned code then counts as one piece although the
            // scale shows nothing, unlike the typed code, whose quantity stayed empty.
            she.enters({"0.4", "6260000000017"});  // a pack
            waitsUntil(she, [] { return rowsOnTop({"MaterialCode"}).size() == 3 && fieldWithCursor() == u"FCount"; });
            she.seesRows("MaterialCode | FCount", {"100003 | 0.3", "100003 | 0.4", "100003 | 1"});
            she.looks([&] {
                scale.reset();
                DmLocal().OptionList.SetByName(u"CommPort", "");
            });
            she.presses("Ctrl+S Esc").isInMainWindow();
        }
    });
}

// Bread is sold by the piece, whatever lies on the scale.
TEST(Counter, GoodsByWeightAreWeighedHoweverTheyCome) {
    std::unique_ptr<SerialPeer> scale;
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        stocksTheShop(she);
        she.books("Update Material Set Mokhafaf1='6260000000017' Where MaterialCode='100003'");
        // A second spelling of the unit: with it the yogurt must be weighed as well.
        she.books("Update Material Set M1='K.G.' Where MaterialCode='100004'");
        she.opens("Touch sale").looks([&] {
            DmLocal().OptionList.SetByName(u"CommPort", "COM1");
            scale = std::make_unique<SerialPeer>("COM1");
        });
        // The answers are lined up before the steps begin and are used in the order of the
        // requests. One that is left over would go to the next item by weight.
        const auto lies = [&](const QList<const char*>& grams) {
            she.looks([&] {
                for (const char* answer : grams) scale->expect(weightRequest, QByteArray(answer) + "\r\n");
            });
        };
        const auto isSameBag = [&] {
            waitsUntil(she, [] { return wordsIn(topWindow()).contains("another bag"); });
            she.reads("another bag").presses("N");
        };
        // Quantity times price per kilo: 0.3 x 4,200,000 = 1,260,000, 0.4 x 4,200,000 = 1,680,000
        // and 0.5 x 450,000 = 225,000. Both forms must arrive at the same rows.
        const QStringList weighed{"100003 | 0.3 | 1260000", "100003 | 0.4 | 1680000", "100004 | 0.5 | 225000"},
            bread{"100001 | 1 | 25000"};
        lies({"300", "400", "500", "600"});
        she.enters({"100003", "6260000000017", "100004"});  // into the item's cell, scanned, and into a quantity's
        waitsUntil(she, [] { return rowsOnTop({"FCount"}).contains("0.5"); });
        // The 600 is still lined up here. Had the bread asked the scale, it would have used that
        // answer, and the cheese chosen from the price list below would not get its 0.6.
        touches(she, "نان سنگک");
        she.seesRows("MaterialCode | FCount | Price", weighed + bread);
        she.enters({"", ""}).isAt("MaterialCode").presses("Enter").isIn("Prices and stock");
        she.types("100003").presses("Enter Enter").isIn("Touch sale");
        waitsUntil(she, [] { return rowsOnTop({"FCount"}).contains("0.6"); });
        she.seesRows("MaterialCode | FCount | Price", weighed + bread + QStringList{"100003 | 0.6 | 2520000"});
        she.presses("Ctrl+S Esc").opens("Sale from lists");

        // 300 and 400 make the first two rows. The next three answers are 400 again, for a click,
        // a typed code and a scan, and each is refused as the same bag. 500 is left for the
        // yogurt.
        lies({"300", "400", "400", "400", "400", "500"});
        for (const int row : {3, 3}) clicksRow(she, 1, row);
        starts(she, [] { clickRow(1, 3); });
        isSameBag();
        for (const char* typed : {"100003", "6260000000017"}) {
            she.isIn("Sale from lists").enters({typed});
            isSameBag();
        }
        clicksRow(she, 1, 4);
        clicksRow(she, 1, 1);
        she.isIn("Sale from lists").seesRows("MaterialCode | FCount | Price", weighed + bread);
        she.looks([&] {
            scale.reset();
            DmLocal().OptionList.SetByName(u"CommPort", "");
        });
        she.presses("Ctrl+S Esc").isInMainWindow();
    });
}

TEST(Counter, WhatIsTypedOrScannedWhileTheScaleIsAskedIsTaken) {
    std::unique_ptr<SerialPeer> silent;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        stocksTheShop(she);
        she.books("Update Material Set Mokhafaf1='6260000000017' Where MaterialCode='100002'");
        she.opens("فروش لمسی").looks([&] {
            DmLocal().OptionList.SetByName(u"CommPort", "COM1");
            silent = std::make_unique<SerialPeer>("COM1");
            // The keys are typed at the moment the request reaches the peer, while the program is
            // waiting for an answer that doesn't come. The 3 must become the cheese's quantity,
            // and the scan behind it the next row.
            silent->onHeard = [](const QByteArray&) {
                for (const char* typed : {"3", "6260000000017"}) {
                    typeText(typed);
                    typeKey(Qt::Key_Return);
                }
            };
        });
        touches(she, "پنیر لیقوان");
        waitsUntil(she, [] { return rowsOnTop({"FCount"}).size() == 2; });
        she.notices("ترازو").seesRows("MaterialCode | FCount", {"100003 | 3", "100002 | 1"});
        she.looks([&] {
            silent.reset();
            DmLocal().OptionList.SetByName(u"CommPort", "");
        });
        she.presses("Ctrl+S Esc").isInMainWindow();
    });
}

// A dented tin: whatever is taken afterwards costs what it always does, in whichever way either comes.
TEST(Counter, APriceIsChangedForOnePiece) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        stocksTheShop(she);
        she.books("Update Material Set Mokhafaf1='6260000000017' Where MaterialCode='100004'");
        const QString barcode = "6260000000017", code = "100004", dented = "100004 | 1 | 300000";
        she.opens("Touch sale");
        touches(she, "ماست");
        // The at sign moves to the named field. Both rows at 300,000 stay as they are; the scan
        // begins a third at the usual 450,000, which the typed code and the touch then raise to 3,
        // or 1,350,000.
        she.enters({"@Fi", "300000", code, "@Fi", "300000", barcode, code});  // in the next row, then behind the scan
        touches(she, "ماست");
        she.seesRows("MaterialCode | FCount | Price", {dented, dented, "100004 | 3 | 1350000"});
        she.enters({"", ""}).isAt("MaterialCode").presses("Enter").isIn("Prices and stock").types(code);
        she.presses("Enter Enter").isIn("Touch sale").enters({"@Fi", "300000"});
        // The last filled row is again one at 300,000, so the touched piece passes it over and
        // joins the row at the usual price: 4 x 450,000 = 1,800,000.
        touches(she, "ماست");
        she.seesRows("MaterialCode | FCount | Price", {dented, dented, "100004 | 4 | 1800000", dented, " | 1 | "});
        she.presses("Ctrl+S Esc");

        she.opens("Sale from lists");
        clicksRow(she, 1, 4);
        // The empty entry leaves the quantity at 1 and the next one is the price. The scan and the
        // typed code then share a row at 450,000 each, while the click after them gets a row of
        // its own.
        she.enters({"", "300000", barcode, code});
        clicksRow(she, 1, 4);
        she.seesRows("MaterialCode | FCount | Price", {dented, "100004 | 2 | 900000", "100004 | 1 | 450000"});
        she.presses("Ctrl+S Esc").isInMainWindow();
    });
}

// A tile leaves the cursor in the quantity, as a scan does: what follows is one, a whole code or a scan is the next
// item.
TEST(Counter, BehindATouchedItemItsQuantityIsTyped) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        stocksTheShop(she);
        // Tea gets the short code 5 on purpose: a 5 typed behind the touched bread must be its
        // quantity and not a tea.
        she.books("Update Material Set Mokhafaf1='5' Where MaterialCode='100005'");
        she.books("Update Material Set Mokhafaf1='6260000000017' Where MaterialCode='100002'");
        she.opens("فروش لمسی");
        touches(she, "نان سنگک");
        she.enters({"5"});
        touches(she, "ماست");
        // The scan goes into the yogurt's quantity and becomes the next item, 2 is the quantity of
        // that item, and the whole code 100005 is the next item again. The last touch finds the
        // bread's row further up and makes its 5 a 6.
        she.enters({"6260000000017", "2", "100005"});
        touches(she, "نان سنگک");
        she.seesRows("MaterialCode | FCount | Price",
                     {"100001 | 6 | 150000", "100004 | 1 | 450000", "100002 | 2 | 760000", "100005 | 1 | 990000"});
        she.sees("Master.C1", "2,350,000").presses("Ctrl+S Esc").isInMainWindow();
    });
}

TEST(Counter, TheNextScanClosesAReceiptThatNoPrinterTook) {
    // The test rests on the notice that there is no printer and on the preview that follows it,
    // neither of which would come where one is installed.
    if (!QPrinterInfo::availablePrinterNames().isEmpty()) GTEST_SKIP() << "a printer would take it";
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        stocksTheShop(she);
        she.books("Update Material Set Mokhafaf1='6260000000017' Where MaterialCode='100002'");
        she.opens("Touch sale").enters({"100001"}).presses("F4").notices("No printer").isIn("Preview");
        // Scanned into the preview: it closes, and the item becomes the first row of a new sale
        // instead of getting lost.
        she.types("6260000000017").presses("Enter");
        waitsUntil(she, [] { return !rowsOnTop({"MaterialCode"}).isEmpty(); });
        she.isIn("Touch sale");
        she.seesRows("MaterialCode | FCount", {"100002 | 1"}).presses("F4").notices("No printer").isIn("Preview");
        she.presses("Esc").isIn("Touch sale");
        // A typed number counts for what was touched since the last entry, so the row grows by 2,
        // by 3 and, with nothing typed, by the one touched piece: 6 in all.
        for (const QString count : {"2", "3", ""}) {  // a touched item doesn't join the paid sale, either
            touches(she, "چای");
            she.enters({count});
        }
        she.seesRows("MaterialCode | FCount", {"100005 | 6"}).presses("Ctrl+S Esc").isInMainWindow();
        EXPECT_THAT(she.books("Select FactorNum,MaterialCode From FactorRow Where AType=9 Order By FactorNum"),
                    ElementsAre("1 | 100001", "2 | 100002", "3 | 100005"));
    });
}

TEST(Counter, AsksForAPriceThatNoListHas) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.books("Insert Into Material (MaterialCode,MaterialName,ParentCode) Values ('100001','نان','10')");
        // Called directly rather than through stocksTheShop, since this item has neither price nor
        // unit. It gets its stock through its group alone.
        fillsTheShelves(she);
        she.opens("فروش لمسی");
        touches(she, "نان");
        // The save is refused while the price is empty, and behind the message the cursor is where
        // the price is typed. The second touch takes over the 1500, so the saved row reads 2 at
        // 1500.
        she.presses("Ctrl+S").reads("خالی است").presses("Enter").enters({"1500"});
        touches(she, "نان");
        she.presses("Ctrl+S Esc").opens("فروش از فهرست");
        clicksRow(she, 1, 1);
        she.presses("Ctrl+S")
            .reads("خالی است")
            .presses("Enter")
            .enters({"1200"})
            .presses("Ctrl+S Esc")
            .isInMainWindow();
        EXPECT_THAT(she.books("Select FCount,Fi From FactorRow Where AType=9"), ElementsAre("2 | 1500", "1 | 1200"));
    });
}

TEST(Counter, ATouchedItemFollowsTheSharedPriceRule) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        stocksTheShop(she);
        // Doubles the result of the shared formula in the database. Two loaves then cost 2 x
        // 25,000 x 2 = 100,000, which shows that a touch computes by that formula and not by one
        // of its own.
        she.looks([] {
            DmLocal().connection().run(
                "Update Reference Set OnExitParam1=Replace(OnExitParam1,'[FCount]*[Fi]','[FCount]*[Fi]*[2]') "
                "Where ReferenceName='1'");
        });
        she.opens("فروش لمسی");
        for (int times = 0; times < 2; ++times) touches(she, "نان سنگک");
        she.seesRows("FCount | Price", {"2 | 100000"}).sees("Master.C1", "100,000");
        she.presses("Esc").reads("").presses("Y");
    });
}

// With SerialQue on, each touched piece keeps a row for its own number, where the same touches
// would otherwise add up to 2. The scanned number goes into FC9, and saving marks it as sold in
// Serial.
TEST(Counter, ATouchedPhoneTakesTheNumberThatIsScannedNext) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        stocksTheShop(she);
        she.books(
            "Insert Into Serial (SerialNo,MaterialCode,ActiveYear,ATypeK,STypeK,FactorNumK) Values "
            "('SN-1','100004',1405,11,1,7),('SN-2','100004',1405,11,1,7)");
        she.looks([] { DmLocal().OptionList.SetByName(u"SerialQue", "yes"); });
        she.opens("فروش لمسی");
        for (const char* number : {"SN-1", "SN-2"}) {
            touches(she, "ماست");
            she.enters({number});
        }
        she.seesRows("MaterialCode | FCount | FC9", {"100004 | 1 | SN-1", "100004 | 1 | SN-2"});
        she.presses("Ctrl+S").sees("Master.FactorNum", "2").presses("Esc").isInMainWindow();
        EXPECT_THAT(she.books("Select SerialNo From Serial Where FlagSale=1"), ElementsAre("SN-1", "SN-2"));
        she.looks([] { DmLocal().OptionList.SetByName(u"SerialQue", "no"); });
    });
}

TEST(Counter, SellsFromTwoLists) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        stocksTheShop(she);
        she.opens("Sale from lists");
        clicksRow(she, 1, 2);
        clicksRow(she, 1, 5);
        she.picture("counter-lists");
        // The second group is chosen in the left list, after which row 1 of the right list is the
        // delivery and no longer the bread.
        clicksRow(she, 0, 2);
        clicksRow(she, 1, 1);
        she.seesRows("MaterialCode | FCount | Price",
                     {"100002 | 1 | 380000", "100005 | 1 | 990000", "99001 | 1 | 150000"});
        she.sees("Master.C1", "1,520,000");
        paysAndGetsReceipt(she, "F5", "1,520,000", "counter-receipt-english");
        she.presses("Esc").isInMainWindow();
        // F5 puts the whole amount into C3 and leaves C2 at nought, where F4 in the first test put
        // it into C2.
        EXPECT_THAT(she.books("Select C2,C3,C5 From Factor"), ElementsAre("0 | 1520000 | 0"));
    });
}

// After the refusal the sale is still open and Ctrl+S saves it as paid in cash, in C2. The second
// sale is accepted and lands in C3.
TEST(Counter, WhatTheTerminalRefusesIsPaidInCash) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        stocksTheShop(she);
        she.looks([] {
            DmLocal().OptionList.SetByName(u"UseTerminal", "yes");
            useTestTerminal("$POSBUY,51");
        });
        she.opens("فروش لمسی").enters({"100005"}).presses("Ctrl+K").reads("990,000").presses("Enter");
        waitsUntil(she, [] { return wordsIn(topWindow()).contains("موجودي کافي نمي باشد"); });
        she.reads("موجودي").presses("Enter").isIn("فروش لمسی").presses("Ctrl+S");
        she.sees("Master.FactorNum", "2").enters({"100004"}).looks([] { useTestTerminal("$POSBUY,0,450000,881"); });
        // Needed before the payment starts, since the accepted sale prints a receipt. It is ended
        // only when the next number shows that the sale is closed.
        std::optional<PrintCapture> printer;
        she.looks([&] { printer.emplace(); });
        she.presses("Ctrl+K").reads("450,000").presses("Enter");
        waitsUntil(she, [] { return wordsIn(topWindow()).contains("881"); });
        she.reads("881").presses("Enter");
        she.isIn("فروش لمسی").sees("Master.FactorNum", "3").looks([&] { printer.reset(); });
        she.presses("Esc").isInMainWindow();
        EXPECT_THAT(she.books("Select C2,C3 From Factor Order By FactorNum"), ElementsAre("990000 | 0", "0 | 450000"));
        she.looks([] { DmLocal().OptionList.SetByName(u"UseTerminal", "no"); });
    });
}

TEST(Counter, AnInvoiceIsSavedOnceTheTerminalHasTakenTheMoney) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        stocksTheShop(she);
        she.looks([] {
            DmLocal().OptionList.SetByName(u"UseTerminal", "yes");
            useTestTerminal("$POSBUY,51");
        });
        she.opens("فاکتور فروش").enters({"", "@MaterialCode", "99001", "1"});
        she.presses("Ctrl+K").reads("150,000").presses("Enter");
        waitsUntil(she, [] { return wordsIn(topWindow()).contains("موجودي کافي نمي باشد"); });
        she.reads("موجودي").presses("Enter").isIn("فاکتور فروش");
        // The refused payment must leave no invoice behind. The sale form and the invoice share
        // this rule, but here nothing is saved in cash afterwards.
        EXPECT_THAT(she.books("Select Count(*) From Factor Where AType=9"), ElementsAre("0"));
        she.looks([] { useTestTerminal("$POSBUY,0,150000,881"); });
        she.presses("Ctrl+K").reads("150,000").presses("Enter");
        waitsUntil(she, [] { return wordsIn(topWindow()).contains("881"); });
        // Esc leads straight to the main window, without a question about unsaved work, so the
        // invoice was saved by the payment itself.
        she.reads("881").presses("Enter").isIn("فاکتور فروش").presses("Esc").isInMainWindow();
        EXPECT_THAT(she.books("Select C1,C3 From Factor Where AType=9"), ElementsAre("150000 | 150000"));
        she.looks([] { DmLocal().OptionList.SetByName(u"UseTerminal", "no"); });
    });
}

// The save is refused, since the terminal's account is missing; then she gives it up, and enters the sale once more.
TEST(Counter, WhatTheTerminalHasTakenIsAskedForNoMore) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        stocksTheShop(she);
        she.looks([] {
            DmLocal().OptionList.SetByName(u"UseTerminal", "yes");
            useTestTerminal("$POSBUY,0,150000,881");
        });
        // Makes each insert into Factor fail, so the terminal takes the money and the save after
        // it is refused.
        she.books("Create Trigger Refuses On Factor For Insert As RaisError('no room for it',16,1)");
        she.opens("فاکتور فروش").enters({"", "@MaterialCode", "99001", "1"});
        she.presses("Ctrl+K").reads("150,000").presses("Enter");
        waitsUntil(she, [] { return wordsIn(topWindow()).contains("881"); });
        she.reads("881")
            .presses("Enter")
            .reads("no room")
            .presses("Enter")
            .isIn("فاکتور فروش")
            .sees("Master.C3", "150,000");
        // The second Ctrl+K shows no amount to confirm and goes right to the save. The 150,000 in
        // C3 stays, so the customer isn't charged twice.
        she.presses("Ctrl+K").reads("no room").presses("Enter").isIn("فاکتور فروش").sees("Master.C3", "150,000");
        she.presses("Esc").reads("ذخیره نشده").presses("Y").isInMainWindow();
        she.books("Drop Trigger Refuses");
        std::optional<PrintCapture> printer;
        she.looks([&] { printer.emplace(); });
        // The order matters. The first sale of the same amount is offered the payment that was
        // given up and uses it with Y; the second must find it used, and is asked whether to send
        // the amount to the terminal.
        for (const QString name : {"فروش لمسی", "فاکتور فروش"}) {
            const bool isNext = name == u"فاکتور فروش";
            she.opens(name).enters(isNext ? QStringList{"", "@MaterialCode", "99001", "1"} : QStringList{"99001"});
            she.presses("Ctrl+K")
                .reads(isNext ? "فرستاده شود؟" : "از «مشتری متفرقه» برای فروشی")
                .presses(isNext ? "N" : "Y");
            she.isIn(name).presses("Esc");
            // The invoice was answered with N and is unsaved, so closing it asks. The touch sale
            // was saved with the earlier payment and closes at once.
            if (isNext) she.reads("ذخیره نشده").presses("Y");
            she.isInMainWindow();
        }
        she.looks([&] { printer.reset(); });
        // One row: the abandoned invoice and the last one left nothing, and the payment is booked
        // once.
        EXPECT_THAT(she.books("Select C1,C3 From Factor Where AType=9"), ElementsAre("150000 | 150000"));
        she.looks([] { DmLocal().OptionList.SetByName(u"UseTerminal", "no"); });
    });
}

TEST(Counter, AnOrderIsDeliveredInTwoParts) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        stocksTheShop(she);
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('99002','نصب',1000,'99')");
        she.books("Insert Into Subject (SubjectCode,ParentCode,SubjectName) Values ('103002','103','رضا احمدی')");
        she.opens("سفارش فروش").enters({"103002", "@MaterialCode", "99001", "10", "@MaterialCode", "99002", "2"});
        she.presses("Ctrl+S").presses("Esc").isInMainWindow();
        // An order alone changes no account.
        EXPECT_THAT(she.books("Select Count(*) From Documents"), ElementsAre("0"));

        // Fetches order 1 into the open invoice form. It is used twice, and what it brings the
        // second time depends on the delivery saved in between.
        const auto takesOrder = [&] { she.presses("F3").isIn("شماره برگه").enters({"1"}).isIn("فاکتور از سفارش"); };
        she.opens("فاکتور از سفارش");
        takesOrder();
        she.sees("Master.SubjectCode", "103002").enters({"@FCount", "4"});
        // FC14 keeps the ordered quantity beside the delivered one. 4 x 150,000 + 2 x 1,000 gives
        // the 602,000 of the first invoice.
        she.seesRows("FCount | FC14 | Price", {"4 | 10 | 600000", "2 | 2 | 2000"}).picture("counter-order");
        she.presses("Ctrl+S").sees("Master.C1", "602,000");
        takesOrder();
        // Of the 10 ordered, 4 were delivered, as FC15 shows, so 6 are offered. The second item
        // was delivered in full and doesn't appear again.
        she.seesRows("MaterialCode | FCount | FC15", {"99001 | 6 | 4"}).enters({"", "", ""}).presses("Ctrl+S");
        she.sees("Master.FactorNum", "2").presses("Esc").isInMainWindow();
        // 602,000 from the first part and 6 x 150,000 = 900,000 from the second: the customer owes
        // 1,502,000.
        EXPECT_THAT(she.books("Select Sum(Bedehkar-Bestankar) From Documents Where SubjectCode='103002'"),
                    ElementsAre("1502000"));
    });
}

TEST(Counter, TheDisplayShowsAmountAndText) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        she.opens("فاکتور فروش").looks([] {
            SerialPeer display("COM1");
            runs("ShowPricePos", "2500000");
            runs("ShowPricePos", "1250", "TOTAL", "1");
            runs("ShowTextPosRotate", "Hello");
            runs("CursorOffPos");
            // The bytes of the four events in one piece, so their order counts too. An amount is
            // grouped by thousands and followed by the currency; a text given with it goes on the
            // line above.
            const QByteArray bytes = "\f\v2,500,000 Rials\f\vTOTAL\n\r1,250 Rials\f\x1bQDHello\r\x1b_0";
            // The bytes arrive at the peer some time after the events have run, so they are
            // compared repeatedly until they match or the time is up.
            EXPECT_TRUE(eventually([&] { return display.heard() == bytes; })) << display.heard().toStdString();
            // Lets go of the port while the peer still exists, as that ends with this block.
            setDisplayPort({});
        });
        she.presses("Esc");
    });
}

TEST(Counter, MessagesGoByWebAndByModem) {
    std::unique_ptr<WebPeer> service;
    std::unique_ptr<ModemPeer> modem;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        she.books("Update Subject Set SendSMS=1, Mobile='09125550101' Where SubjectCode='103001'");
        // Gives the customer a debt of 2500, the amount that the balance message must name.
        she.books("Insert Into Documents (SanadYear,SanadNum,SubjectCode,Bedehkar) Values (1405,1,'103001',2500)");
        she.opens("فاکتور فروش").looks([&] {
            service = std::make_unique<WebPeer>();
            service->lastingAnswer = WebPeer::result("1");
            modem = std::make_unique<ModemPeer>("COM4");
            setSetting("smsProvider", "address", service->address());
            setSetting("smsProvider", "domain", "shop");
            DmLocal().OptionList.SetByName(u"SmsFactor", "no");
        });
        // The event stops at its question, so it is begun with starts. The texts are copied into
        // the work, as it runs later. After the Y the sending goes on for a while, and the next
        // step must not begin before the event has ended.
        const auto agrees = [&](const QString& command, const QString& text, const QString& question) {
            starts(she, [=] { runs(command, "Master.SubjectCode", text); });
            she.isIn("").reads(question).presses("Y");
            waitsUntil(she, [] { return !sale().isRunningEvent(); });
        };
        agrees("SendSmsWebFastMandeh", {}, "مانده");
        agrees("SendSmsPersonalFast", "thanks,,own", "پیام");
        // The same balance message once more: after the first question comes a second one about
        // the repetition, and N to it sends nothing. So the service still counts one request
        // below.
        starts(she, [] { runs("SendSmsWebFastMandeh", "Master.SubjectCode"); });
        she.isIn("").reads("مانده").presses("Y").reads("همین پیام").presses("N").isIn("فاکتور فروش");
        she.looks([&] {
            EXPECT_EQ(service->requests.size(), 1);
            EXPECT_THAT(service->requests.value(0).body.toStdString(), HasSubstr("2500ریال بدهکار"));
            EXPECT_EQ(modem->messages.size(), 1);
            service.reset();
            modem.reset();
        });
        // TS3 tells the ways apart: 1 for the message through the web service, 0 for the one
        // through the modem. Both are entered in the history as well, and the refused one in
        // neither table.
        EXPECT_THAT(she.books("Select Cast(TS3 As int) From SMS Order By Id"), ElementsAre("1", "0"));
        EXPECT_THAT(she.books("Select Mobile From HistorySMS Where Ersal=1"),
                    ElementsAre("09125550101", "09125550101"));
        she.presses("Esc");
    });
}

}  // namespace
