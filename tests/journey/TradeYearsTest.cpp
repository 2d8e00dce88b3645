// A shop with many kinds of business goes into its second year with everything half done, and ends it there.
#include "actions/library/books/BookFaults.h"
#include "driver/Bookkeeper.h"
#include "driver/Years.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

namespace {

// Plays one shop's books from 1405 into 1406 and 1407, checking that unfinished business survives
// each carry-over and can be ended afterwards. One session fills the accounts and goods, and a
// second one in the same folder does the rest. Small helpers write entries through the screens,
// leave things open in 1405, and look at the lists of what is open. The test then carries over,
// compares, ends things in 1406 and ends some of them again in 1405. The order matters, because
// invoice numbers and the final sums follow from the earlier entries.
void hasGoodsAndPeople(Bookkeeper& she) {
    she.isInMainWindow().books(
        "Update Dictionary Set DicValue='yes' Where DicParent=1700 And DicName Not In ('CommPort','UseCurrencies','ShowCallers','UseTerminal','UseDisplay')");
    // M3 is the price the later sales are reckoned with: 4 lamps and 7 syrups make 4*200 + 7*20 =
    // 940.
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','lamp','pcs',100,200,'10'),"
        "('100002','clock','pcs',50,90,'10'),('100003','phone','pcs',900,1000,'10'),('100004','syrup','pcs',10,20,'10')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('301001','Mehr','301')");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode,S7,S8) Values ('108001','Sara','108','100','8')");
    she.books(
        "Insert Into SubjectFree (SubjectFreeCode,SubjectFreeName,SubjectFreeType,ParentCode) Values "
        "('90','m',0,'0'),('90001','Ali',1,'90')");
    // The code has to be that of the account above, since the leave list shows its rest under
    // 108001.
    she.books(
        "Insert Into OtherFree (OtherFreeCode,OtherFreeName,ActiveYear,ActiveMonth,OfAccount,r1t,r1i) "
        "Values ('108001','Sara',1405,1,1,'1405/01/05',N'مرخصی')");
}

// Each text with Enter; "item 5" is a row of so many.
void writes(Bookkeeper& she, const QString& entry, const QString& party, const QStringList& rows) {
    she.opens(entry).enters({party});
    // The first word is the code or a serial number, and what follows the first space is the
    // count. Going back to MaterialCode at the end finishes the row before the next one or the
    // save.
    for (const QString& row : rows)
        she.enters({"@MaterialCode", row.section(u' ', 0, 0), "@FCount", row.section(u' ', 1), "@MaterialCode"});
    she.presses("Ctrl+S Esc").isInMainWindow();
}

// F3 brings in what the party still has open. An empty count leaves the fetched one as it is, so
// after 5 of 12 lamps came back, the next fetch takes the remaining 7.
void fetches(Bookkeeper& she, const QString& entry, const QString& party, const QString& count) {
    she.opens(entry).enters({party}).presses("F3");
    if (!count.isEmpty()) she.enters({"@FCount", count});
    she.presses("Ctrl+S Esc").isInMainWindow();
}

void delivers(Bookkeeper& she, const QString& entry) {
    // F3 asks something first, and the entry has to be in front again before it can be saved.
    she.opens(entry).presses("F3").isIn("").enters({"1"}).isIn(entry).presses("Ctrl+S Esc").isInMainWindow();
}

// Ctrl+A takes the listed notes together, so one invoice covers them.
void billsNotes(Bookkeeper& she, const QString& entry, const QString& party) {
    she.opens(entry).enters({party}).presses("F3").isIn("انتخاب حواله‌ها").presses("Ctrl+A Enter");
    she.isIn(entry).presses("Ctrl+S Esc").isInMainWindow();
}

void leavesMuchOpen(Bookkeeper& she) {
    she.opens("فاکتور خرید").enters({"301001", "@MaterialCode", "100001", "@FCount", "40", "@MaterialCode"});
    she.enters({"100003", "@FCount", "3", "@MaterialCode"});
    // The batch that expires later is entered first, so taking syrup in order of entry would give
    // another result than taking it by expiry.
    she.enters({"100004", "@FCount", "10", "@FC8", "14060801", "B-2", "@MaterialCode"});
    she.enters({"100004", "@FCount", "6", "@FC8", "14060501", "B-1", "@MaterialCode"}).presses("Ctrl+S");
    // Three phones were bought, so three serial numbers are given; the sales below use them in
    // place of a goods code.
    she.goesTo("MaterialCode", "100003").presses("Ctrl+U").isIn("سریال").enters({"SN-1", "SN-2", "SN-3"});
    she.presses("Ctrl+S Esc").isIn("فاکتور خرید").presses("Esc").isInMainWindow();
    writes(she, "حواله تحویل", "103002", {"100001 3"});
    writes(she, "رسید کالا", "301001", {"100002 5"});
    writes(she, "امانی به مشتری", "103002", {"100001 12"});
    writes(she, "امانی از دیگران", "301001", {"100002 10"});
    writes(she, "سفارش فروش", "103002", {"100001 6"});
    writes(she, "سفارش به تامین‌کننده", "301001", {"100002 8"});
    writes(she, "فاکتور فروش", "103002", {"100001 4", "100004 7"});
    writes(she, "فاکتور فروش", "103002", {"SN-1 1"});
    // FC5 names invoice 1, so 940 - 300 = 640 stays open on it.
    she.opens("دریافت نقد").enters({"103002", "@Price", "300", "@FC5", "1"}).presses("Ctrl+S Esc").isInMainWindow();
    she.opens("خرید سهام").enters({"90001", "@FCount", "10", "500", ""}).presses("Ctrl+S Esc").isInMainWindow();
}

// Only looks and closes its lists again, so it can be repeated after each step that must not
// change what is open. It starts and ends in the main window.
void seesWhatIsOpen(Bookkeeper& she) {
    she.opens("حواله‌ها و رسیدهای بی‌فاکتور")
        .seesRows("AType | FactorNum | SubjectName", {"28 | 1 | Reza", "40 | 1 | Mehr"});
    she.presses("Esc").opens("کالاهای امانی");
    she.seesRows("SubjectName | MaterialName | Rest", {"Reza | lamp | 12", "Mehr | clock | 10"}).presses("Esc");
    she.opens("سفارش‌های باز")
        .seesRows("SubjectName | MaterialName | Rest", {"Mehr | clock | 8", "Reza | lamp | 6"});
    she.presses("Esc").opens("شماره‌های سریال");
    she.seesRows("SerialNo | Mojodi | SubjectName", {"SN-1 | 0 | Reza", "SN-2 | 1 | ", "SN-3 | 1 | "}).presses("Esc");
    // Of 6 + 10 syrups 7 were sold: the 6 of B-1, which expire first, and 1 of B-2, which leaves
    // 9.
    she.opens("تاریخ انقضای کالاها").seesRows("FC17 | BatchNo | MMMM", {"1406/08/01 | B-2 | 9"}).presses("Esc");
    // The year is part of the number, because 1406 has an invoice 1 of its own later.
    she.opens("فاکتورهای تسویه‌نشده")
        .seesRows("PaperNum | Tick2", {"1405/1 | 640", "1405/2 | 1000"})
        .presses("Esc");
    she.opens("مانده مرخصی").seesRows("SubjectCode | Rest", {"108001 | 1.5"}).presses("Esc");
    she.opens("دفتر سهام").seesRows("SubjectFreeCode | Shares", {"90001 | 10"}).presses("Esc");
}

TEST(TradeYears, WhatIsOpenIsEndedInTheNextYear) {
    const QTemporaryDir folder;
    Bookkeeper::works({folder.path()}, hasGoodsAndPeople);
    Bookkeeper::works({folder.path()}, [](Bookkeeper& she) {
        leavesMuchOpen(she);
        // Kept to show that carrying over leaves the existing rows of goods as they were.
        const QStringList before = she.books("Select * From FactorRow");
        carriesOver(she).reads("1406").presses("Enter");
        EXPECT_EQ(she.books("Select * From FactorRow"), before);
        changesTo(she, "1406");
        seesWhatIsOpen(she);
        // Reads the stock anew at each call. Rows of zero are left out and the order is fixed, so
        // two lists can be compared as they are.
        const auto stock = [&] {
            return she.books("Select AnbarColCode,MaterialCode,Mojodi From AnbarMojodi Where Mojodi<>0 Order By 1,2");
        };
        const QStringList carried = stock();
        // Saving the carried opening stock once more, unchanged, must neither double nor lose
        // anything.
        she.opens("موجودی اول دوره").presses("Ctrl+End Ctrl+S Esc").isInMainWindow();
        EXPECT_EQ(stock(), carried);
        seesWhatIsOpen(she);
        // The carry-over starts from the old year, and doing it a second time must give the same
        // 1406.
        changesTo(she, "1405");
        carriesOverAgain(she).reads("1406").presses("Enter");
        changesTo(she, "1406");
        EXPECT_EQ(stock(), carried);
        seesWhatIsOpen(she);

        // These entries end what was carried: 3 lamps billed for 600, 5 of the 12 lent lamps
        // returned and 7 sold for 1400, and the order of 6 delivered for 1200.
        billsNotes(she, "فاکتور از حواله‌ها", "103002");
        billsNotes(she, "خرید از رسید کالا", "301001");
        fetches(she, "برگشت امانی از مشتری", "103002", "5");
        fetches(she, "فروش کالای امانی", "103002", "");
        fetches(she, "پس دادن امانی دیگران", "301001", "4");
        fetches(she, "خرید کالای امانی", "301001", "");
        delivers(she, "فاکتور از سفارش");
        delivers(she, "خرید از سفارش");
        writes(she, "فاکتور فروش", "103002", {"SN-2 1"});
        // This phone was sold in 1405, so its return has to find a sale of the year before.
        writes(she, "برگشت از فروش", "103002", {"SN-1 1"});
        she.opens("دریافت نقد").enters({"103002", "@Price", "640", "@FC5", "1405/1"}).presses("Ctrl+S Esc");
        // This receipt names no invoice; the next step ties it to one by hand.
        she.opens("دریافت نقد").enters({"103002", "@Price", "1000", ""}).presses("Ctrl+S Esc");
        she.opens("تسویه فاکتورها").enters({"103002"});
        // The same number in Tick3 pairs the two: receipt 2 of 1000 pays invoice 1405/2 of 1000.
        for (const char* paper : {"فاکتور فروش 1405/2 - Reza", "رسید دریافت 2 - Reza"})
            she.goesTo("DocNote", paper).enters({"@Tick3", "7"});
        she.presses("Ctrl+S Esc").isInMainWindow();
        // Nothing is left for these lists, so choosing them must leave her in the main window.
        for (const char* list :
             {"حواله‌ها و رسیدهای بی‌فاکتور", "کالاهای امانی", "سفارش‌های باز"})
            she.chooses(list).isInMainWindow();
        she.looks([] { EXPECT_EQ(bookFaults(), QStringList()); });

        // The same is ended late in the old year, too.
        changesTo(she, "1405");
        // In 1405 these things are still open, although 1406 has already ended them. The new
        // invoices are 1405/3 of 600, 1405/4 of 1000 and 1405/5 of 1200.
        billsNotes(she, "فاکتور از حواله‌ها", "103002");
        fetches(she, "برگشت امانی از مشتری", "103002", "");
        writes(she, "فاکتور فروش", "103002", {"SN-2 1"});
        delivers(she, "فاکتور از سفارش");
        // What was ended in both years is told one message at a time, and each needs Enter before
        // the next. The 12 lamps came back in 1405, while 1406 had already returned 5 and sold 7,
        // hence lamp (12).
        carriesOverAgain(she).reads("سفارش‌ها در سال جدید").presses("Enter");
        she.reads("حواله‌ها در سال جدید")
            .presses("Enter")
            .reads("Reza: lamp (12)")
            .presses("Enter")
            .reads("SN-2");
        she.presses("Enter").reads("1406").presses("Enter");
        changesTo(she, "1406");
        // The 12 lamps too many belong to 1406 as well, so the next carry-over tells of them
        // again.
        carriesOver(she).reads("Reza: lamp (12)").presses("Enter").reads("1407").presses("Enter");
        changesTo(she, "1407");
        she.opens("فاکتورهای تسویه‌نشده");
        // What came back names no invoice: its 1000 settled the oldest, 1405/3, and a part of the next.
        she.seesRows("PaperNum | Tick2", {"1405/4 | 600", "1405/5 | 1200", "1406/1 | 600", "1406/2 | 1400",
                                          "1406/3 | 1200", "1406/4 | 1000"});
        she.presses("Esc").isInMainWindow();
        // Reza was billed 8940 over the two years. Receipts of 300, 640 and 1000 and the returned
        // phone of 1000 leave 6000.
        EXPECT_EQ(she.books("Select Sum(Bedehkar-Bestankar) From Documents Where SubjectCode='103002'"),
                  QStringList{"6000"});  // as much as these invoices
    });
}

}  // namespace
