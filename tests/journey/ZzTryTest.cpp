/*
 * Takes a small business through its papers by keyboard, in the language that TRY_LANGUAGE gives,
 * and takes pictures along the way. The subjects and the material are written straight into the
 * books first, because the papers then name them by code. Cash, purchase, expense and sale papers
 * follow in one set of books, so the order of the steps matters: a later paper meets what the
 * earlier ones saved.
 */
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include <gtest/gtest.h>
namespace {
TEST(ZzTry, Paid) {
    const int language = qEnvironmentVariableIntValue("TRY_LANGUAGE");
    Bookkeeper::works({.language = language}, [&](Bookkeeper& she) {
        // Keeps the pictures of two languages apart, such as p-303-0 and p-303-1.
        const QString end = QString("-%1").arg(language);
        // Only 1 picks the first text. An unset variable reads as 0 and so gives the English one.
        const auto t = [&](const char* fa, const char* en) { return QString(language == 1 ? fa : en); };
        const QString sale = t("فاکتور فروش", "Sale invoice"), in = t("دریافت نقد", "Cash received"), out = t("پرداخت و هزینه", "Payments and expenses"), buy = t("فاکتور خرید", "Purchase invoice");
        she.books(QString("Insert Into Subject (SubjectCode,ParentCode,SubjectName,SubjectType) Values ('103002','103',N'%1',2),('301001','301',N'%2',2)").arg(t("رضا احمدی", "Reza Ahmadi"), t("پخش البرز", "Alborz")));
        she.books(QString("Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode,MaterialType) Values ('990001',N'%1','x',3000000,'99',1)").arg(t("شب اقامت", "night")));
        she.opens(in).enters({"103001", "@Price", "5000000"}).presses("Ctrl+S").picture("p-303" + end).isIn("").presses("Esc");
        she.isInMainWindow().opens(buy).enters({"103001", "@MaterialCode", "990001", "1", "500000", ""}).presses("Ctrl+S Esc");
        she.isInMainWindow().opens(out).enters({"103001", "@Price", "500000"}).presses("Ctrl+S").picture("p-out" + end).isIn("").presses("Esc");
        she.isInMainWindow().opens(sale).enters({"103002", "@MaterialCode", "990001", "2", ""}).clicks("Master.C2").enters({"2000000"}).presses("Ctrl+S");
        // Goes on in the invoice that was just saved with 2000000 in C2, so this second Ctrl+S
        // saves a change and not a new paper.
        she.clicks("Master.C3").enters({"6000000"}).presses("Ctrl+S").picture("p-change" + end).isIn("").presses("Enter").picture("p-changed" + end).isIn("").presses("Esc");
        she.isInMainWindow().opens(in).enters({"103002", "@Price", "2000000"}).presses("Ctrl+S Esc");
        she.isInMainWindow().opens(sale).enters({"103002", "@MaterialCode", "990001", "1", ""}).presses("F4 Ctrl+S").picture("p-ahead" + end).isIn("").presses("Enter").picture("p-ahead2" + end).isIn("").presses("Esc");
        // Moves the papers saved so far to one early date. An empty DateEdit stays empty, and only
        // a filled one is moved along.
        she.books("Update Factor Set UserDate='1405/01/01',DateEdit=Case When IsNull(DateEdit,'')='' Then '' Else '1405/01/01' End");
        she.isInMainWindow().opens(out).enters({"301001", "", "", "300000", "", ""}).presses("F5").picture("p-f5" + end).presses("Ctrl+S").picture("p-f5s" + end).isIn("").presses("Esc");
        // The 9000000 is more than two of the material at its M3 of 3000000, which make 6000000.
        she.isInMainWindow().opens(sale).enters({"103002", "@MaterialCode", "990001", "2", ""}).clicks("Master.C3").enters({"9000000"}).presses("Ctrl+S").picture("p-more" + end).isIn("").presses("Esc").picture("p-more2" + end).isIn("").presses("Esc").picture("p-more3" + end);
    });
}
}
