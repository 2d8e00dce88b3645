// Lists of other programs and of suppliers have titles and an order of their own. Whatever they are called, no figure
// lands in another one's column unseen: the list is shown first, and what is proposed is right where its titles are
// clear.
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"

#include <QApplication>
#include <QClipboard>
#include <QMap>

#include <gtest/gtest.h>

namespace {

using Line = QMap<QString, QString>;  // by what it is

// Within a line the figures differ from one another, so one that lands in a wrong column can't
// look right by chance. The sums agree with quantity and cost: 10 times 50 is 500, 3 times 400 is
// 1200.
const QList<Line> goods = {{{"no", "1"},
                            {"code", "100001"},
                            {"name", "lamp"},
                            {"unit", "pcs"},
                            {"quantity", "10"},
                            {"cost", "50"},
                            {"sale", "70"},
                            {"sum", "500"},
                            {"stock", "12"},
                            {"barcode", "6260001"},
                            {"phone", "02188776655"}},
                           {{"no", "2"},
                            {"code", "100002"},
                            {"name", "tea"},
                            {"unit", "pcs"},
                            {"quantity", "3"},
                            {"cost", "400"},
                            {"sale", "700"},
                            {"sum", "1200"},
                            {"stock", "4"},
                            {"barcode", "6260002"},
                            {"phone", "02188776656"}}};
// One has only a debit and the other only a credit, so exchanged columns show in both lines.
const QList<Line> people = {{{"no", "1"}, {"code", "103050"}, {"name", "Reza"}, {"debit", "900"}, {"credit", ""}},
                            {{"no", "2"}, {"code", "301050"}, {"name", "Mehr"}, {"debit", ""}, {"credit", "700"}}};

// The keys of fields are the same words as those of a Line. The map sorts by them, so keys() and
// values() run side by side: code, cost, quantity gives MaterialCode, Fi, FCount. The lines are
// only referred to and must live as long as the window.
struct Window {
    QString form;
    const QList<Line>& lines;
    QMap<QString, QString> fields;  // of what is typed there
};
// What a list has beyond these fields must not land in them. In the stock count that is the stock
// beside the counted quantity, and in an invoice the running number and the sum. Only the window
// for new goods takes names, sale prices and barcodes.
const Window opening{"OpeningStock", goods, {{"code", "MaterialCode"}, {"quantity", "FCount"}, {"cost", "Fi"}}},
    purchase{"PurchaseInvoice", goods, {{"code", "MaterialCode"}, {"quantity", "FCount"}, {"cost", "Fi"}}},
    counts{"StockCount", goods, {{"code", "MaterialCode"}, {"quantity", "Eini"}}},
    balances{"OpeningBalances", people, {{"code", "SubjectCode"}, {"debit", "Bedehkar"}, {"credit", "Bestankar"}}},
    newGoods{
        "GoodsFromSheet",
        goods,
        {{"code", "MaterialCode"}, {"name", "MaterialName"}, {"cost", "M2"}, {"sale", "M3"}, {"barcode", "Mokhafaf1"}}};

// Clear titles must lead to the right rows without help. With open ones it is only required that
// the list is shown before it is taken.
enum Titles { Clear, Open };
// Titles and holds are split at the same bars and must have equally many parts: each part of holds
// says what really stands under the title at its place.
struct Shape {
    int language;
    const Window& window;
    const char *titles, *holds;
    Titles kind = Clear;
};

// The same word may mean different things by window. "Stock" is the quantity in the opening stock,
// but something to keep apart from "Counted" in the stock count. "Price" is the cost in a purchase
// and stays open among new goods. German titles are open, since the program runs in language 2
// there.
const Shape shapes[] = {
    {2, opening, "Item | Description | Purchase price | Stock", "code | name | cost | quantity"},
    {2, opening, "Stock | Cost | Article no. | Name", "quantity | cost | code | name"},
    {2, opening, "Artikel | Text | EK | Bestand", "code | name | cost | quantity", Open},
    {2, opening, "Item | Sales price | Cost | On hand", "code | sale | cost | quantity", Open},
    {1, opening, "ردیف | کد کالا | شرح کالا | فی | موجودی", "no | code | name | cost | quantity"},
    {3, opening, "الرصيد | سعر الشراء | رقم الصنف | الاسم", "quantity | cost | code | name"},
    {2, purchase, "No. | Code | Item | Price | Qty | Total", "no | code | name | cost | quantity | sum"},
    {2, purchase, "Total (IRR) | UNIT PRICE | Qty. | Item name", "sum | cost | quantity | name"},
    {1, purchase, "کد | شرح | قیمت (ریال) | تعداد | جمع", "code | name | cost | quantity | sum"},
    {3, purchase, "الكمية | السعر | الصنف | رمز", "quantity | cost | name | code"},
    {2, purchase, "Item | Retail price | Qty", "code | sale | quantity", Open},
    {2, counts, "Code | Name | Counted | Stock", "code | name | quantity | stock"},
    {1, counts, "نام کالا | شمارش | موجودی | کد کالا", "name | quantity | stock | code"},
    {3, counts, "الصنف | المعدود | الرصيد", "code | quantity | stock"},
    {2, balances, "Account | Name | Cr | Dr", "code | name | credit | debit"},
    {1, balances, "نام | طلب | بدهی | کد", "name | credit | debit | code", Open},
    {3, balances, "دائن | مدين | رقم الحساب", "credit | debit | code"},
    {2, balances, "Konto | Name | Haben | Soll", "code | name | credit | debit", Open},
    {2, newGoods, "Barcode | Selling price | Item name | Cost", "barcode | sale | name | cost"},
    {1, newGoods, "بارکد | قیمت خرید | قیمت فروش | نام | کد", "barcode | cost | sale | name | code"},
    {3, newGoods, "سعر الشراء | الباركود | الاسم | سعر البيع", "cost | barcode | name | sale"},
    {2, newGoods, "Name | Price | EAN", "name | sale | barcode", Open},
};

// The first shape gives "Item⇥Description⇥Purchase price⇥Stock" and below it "100001⇥lamp⇥50⇥10".
// A word in holds that the line doesn't know gives an empty cell and no error.
QString listOf(const Shape& shape) {
    const QStringList holds = QString(shape.holds).split(" | ");
    QStringList lines{QString(shape.titles).split(" | ").join(u'\t')};
    for (const Line& line : shape.window.lines) {
        QStringList texts;
        for (const QString& what : holds) texts << line[what];
        lines << texts.join(u'\t');
    }
    return lines.join(u'\n');
}

// The cells follow the sorted keys of the window's fields and not the order of the list, because
// the rows are read from the window in that order too. The first shape gives "100001 | 50 | 10"
// for its first line.
QStringList rightRows(const Shape& shape) {
    const QStringList holds = QString(shape.holds).split(" | ");
    QStringList rows;
    for (const Line& line : shape.window.lines) {
        QStringList cells;
        for (const QString& what : shape.window.fields.keys()) {
            // A list without codes still has to end with the right code, found by the name. Among
            // new goods there is nothing to find, so the code stays empty there: "6260001 |  | 50
            // | lamp | 70".
            const bool isNamed = what == "code" && !holds.contains(what) && shape.window.form != "GoodsFromSheet";
            cells << (holds.contains(what) || isNamed ? line[what] : QString());
        }
        rows << cells.join(" | ");
    }
    return rows;
}

TEST(PastedTitles, NoFigureIsTakenForAnotherUnseen) {
    // The program is started once for each language and takes only the shapes of that language.
    for (const int language : {1, 2, 3})
        Bookkeeper::works({.language = language}, [&](Bookkeeper& she) {
            she.isInMainWindow().books("Update Dictionary Set DicValue='yes' Where DicName='UseStockCount'");
            // Names and codes are the same as in the lists above. Without that, the lists that
            // have only names couldn't lead to a code.
            she.books(
                "Insert Into Material (MaterialCode,MaterialName,M1,ParentCode) Values ('100001','lamp','pcs','10'),"
                "('100002','tea','pcs','10')");
            she.books(
                "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103050','Reza','103'),"
                "('301050','Mehr','301')");
            for (const Shape& shape : shapes) {
                if (shape.language != language) continue;
                QStringList found;
                opensForm(she, shape.window.form);
                // The cursor is put on the code of the first row before pasting, whatever column
                // the list itself begins with.
                she.clicks(shape.window.fields["code"], 1);
                she.looks([&] { QApplication::clipboard()->setText(listOf(shape)); });
                she.presses("Ctrl+V");
                // Asked of clear titles as well as open ones: no list with titles may go into the
                // rows unseen.
                EXPECT_TRUE(takesList(she).isShown) << shape.titles;
                if (shape.kind == Clear) {
                    // The fields are read in the order of their keys, the same that rightRows
                    // uses.
                    she.looks([&] { found = rowsOnTop(shape.window.fields.values()); });
                    // Commas that the window puts into figures are taken out, as the expected
                    // cells have none.
                    for (QString& row : found) row.remove(u',');
                    EXPECT_EQ(found.join(u'\n').toStdString(), rightRows(shape).join(u'\n').toStdString())
                        << shape.titles;
                }
                leavesAll(she);
            }
        });
}

}  // namespace
