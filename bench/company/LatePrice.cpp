// A packhouse sorts and boxes fruit ten times a day, and learns in the end what the first load cost: all that was made
// since is looked at. Its year is a small book of its own.
#include "Office.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "forms/frame/FormFrame.h"
#include "session/Services.h"
#include "support/Marks.h"
#include "support/ModalAnswers.h"
#include "support/Widgets.h"
#include "toolkit/grids/ZyStringGrid.h"

namespace {

// Builds a year of purchases and productions, changes the price of the first purchase and times
// that save against another one with the same price. `openPackhouse` writes the options and goods
// and calls `fillYear`; `save` works through the real purchase window; `latePrice` joins them for
// one way of valuing stock. After each pair of saves it counts the products whose price has moved,
// so a quick save that left them behind fails.
constexpr int days = 300, productionsOfDay = 10, firstLoad = 1000, load = 100;
const int rounds = scaled(3);

// As much as comes in a day is sorted and boxed on the next one. The first load was more, and the rest of it lies there
// all the time: at the average its price counts for months.
void fillYear() {
    QStringList headers, rows;
    int id = 0;
    // `add` begins a paper and moves `id` on; the `move` calls after it put their rows under that
    // paper, so `add` has to come first. The insert leaves FactorId to the database, so rows and
    // papers fit together only if it numbers these from 1 in the same order.
    const auto add = [&](int kind, int number, const QString& day, double quantity) {
        headers << sql("(1405,1,%n,0,%n,%s,%n,%n,0)", kind, number, day, quantity, quantity * 100);
        ++id;
    };
    const auto move = [&](int kind, int number, const QString& day, const QString& item, double count, int sign) {
        rows << sql("(%n,1405,1,%n,0,%n,%s,'101',%s,%n,%n,100,%n)", id, kind, number, day, item, count, sign * count,
                    count * 100);
    };
    int made = 0;
    for (int day = 0; day < days; ++day) {
        // A month has 30 days here: day 37 becomes 1405/02/08, and the last one, day 299,
        // 1405/10/30.
        const QString date =
            QString("1405/%1/%2").arg(1 + day / 30, 2, 10, QChar(u'0')).arg(1 + day % 30, 2, 10, QChar(u'0'));
        const int bought = day == 0 ? firstLoad : load;
        add(11, day + 1, date, bought);
        move(11, day + 1, date, "100001", bought, 1);
        for (int production = 0; day > 0 && production < productionsOfDay; ++production) {
            // Sorting comes first, and the boxing after it takes the 20 just sorted. Five sortings
            // use up the 100 that came in, so 1,000 of the fruit remain at the end of each day.
            const bool isSorting = production % 2 == 0;
            add(70, ++made, date, 20);
            move(70, made, date, isSorting ? "100001" : "100002", 20, -1);
            move(113, made, date, isSorting ? "100002" : "100003", 20, 1);
        }
    }
    // SQL Server takes at most 1,000 rows in one list of values. The 6,280 rows of goods go in 13
    // statements, the last with 280.
    constexpr int atOnce = 500;
    const auto insert = [](const QString& into, const QStringList& values) {
        for (qsizetype first = 0; first < values.size(); first += atOnce)
            DmHesab().connection().run(into + values.mid(first, atOnce).join(u','));
    };
    sqlserver::Transaction whole(DmHesab().connection());
    insert("Insert Into Factor (SanadYear,SType,AType,VType,FactorNum,FactorDate,C4,SumFactor,H0) Values ", headers);
    insert(
        "Insert Into FactorRow (FactorId,SanadYear,SType,AType,VType,FactorNum,FactorDate,AnbarColCode,MaterialCode,FCount,"
        "FCountSign,Fi,Price) Values ",
        rows);
    whole.commit();
}

void openPackhouse(Office& office, int valuation) {
    DmHesab().connection().run(
        "Update Dictionary Set DicValue='yes' Where DicName='UseProduction' "
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('301001','Karimi','301') "
        "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('100001','fruit','kg',0,0,'10'),"
        "('100002','first quality','kg',0,0,'10'),('100003','boxed fruit','kg',0,0,'10')");
    DmHesab().connection().run(
        sql("Update Dictionary Set DicValue=%s Where DicName='FiExecute'", QString::number(valuation)));
    fillYear();
    DmHesab().connection().run("Update Factor Set SubjectCode='301001',SubjectName='Karimi' Where AType=11");
    DmHesab().SetOptions();
    require(
        office.value("Select Count(*) From Factor Where AType=70") == QString::number((days - 1) * productionsOfDay),
        "the year lacks its productions");
}

// The first purchase of the year.
void save(Stopwatch& watch, const QString& price) {
    ModalAnswers windows;
    windows.then("the purchase", [&](QWidget& window) {
        typeKey(Qt::Key_Home, Qt::ControlModifier);
        auto& rows = formIn(window).grid().table();
        // Unit price and total are set together, so that they agree: at 200 the 1,000 units come
        // to 200,000. Neither counts in the time, which is that of the save key alone.
        rows.SetByField(u"Fi", 1, price);
        rows.SetByField(u"Price", 1, QString::number(price.toInt() * firstLoad));
        watch.time([] { typeKey(Qt::Key_S, Qt::ControlModifier); });
        window.close();
    });
    ShowObject("PurchaseInvoice");
}

double latePrice(int valuation, int followers) {
    Office office{QString()};
    openPackhouse(office, valuation);
    Stopwatch late, again;
    for (int round = 0; round < rounds; ++round) {
        // A new price in each round, 200, then 201 and so on; with the same one, the first save of
        // a later round would have nothing to change either.
        const QString price = QString::number(200 + round);
        save(late, price);
        save(again, price);
        // `fillYear` gave every row a price of 100, so a product above that has followed the
        // purchase. Of the 2,990 products, the first mark wants at least 51 to have done so, the
        // second 1,001.
        require(office.value("Select Count(*) From FactorRow Where AType=113 And Fi>100.0001").toInt() > followers,
                "what was made hasn't followed the price");
    }
    return compared("a late price", late, again);
}

const Mark marks[] = {
    {"a late price in a year of 3,000 productions / the same save with nothing changed", 25,
     [] { return latePrice(0, 50); }},
    {"  at the average / the same", 60, [] { return latePrice(3, 1000); }},
};

}  // namespace
