// Every entry of the start menu opens its real window, in Persian and in English, and Esc leaves it.
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QRegularExpression>
#include <QTabBar>
#include <QTextBrowser>

#include <gtest/gtest.h>

namespace {

// Direct entries show their window at once. Filter entries show a filter first, and Ctrl+Enter
// leads on to the list under the same title.
enum class Way { Direct, Filter };

struct Entry {
    const char *persian, *english;
    // Titles not given are the captions, each language by itself: the entry "Restore attachments"
    // has its own Persian title, while the English one stays as the caption. The defaults read the
    // members above, so those must remain first.
    const char *persianTitle = persian, *englishTitle = english;
    Way way = Way::Direct;
};

// For entries whose titles differ from their captions, as the four levels that all open the trial
// balance.
constexpr Entry filtered(const char* persian, const char* english, const char* persianTitle, const char* englishTitle) {
    return {persian, english, persianTitle, englishTitle, Way::Filter};
}

// The order counts: doesSomeBusiness takes the entries 0, 1, 9 and 10 by their place, so a new one
// belongs behind those.
constexpr Entry entries[] = {
    {"فاکتور فروش", "Sale invoice"},
    {"فاکتور خرید", "Purchase invoice"},
    {"برگشت از فروش", "Sales return"},
    {"برگشت از خرید", "Purchase return"},
    {.persian = "فهرست فروش", .english = "Sales list", .way = Way::Filter},
    {.persian = "فهرست خرید", .english = "Purchases list", .way = Way::Filter},
    {.persian = "همه برگه‌ها", .english = "All documents", .way = Way::Filter},
    {"دریافت نقد", "Cash received"},
    {"پرداخت و هزینه", "Payments and expenses"},
    {"دریافت چک", "Cheque received"},
    {"صدور چک", "Cheque issued"},
    {"وصول چک", "Cheque collected"},
    {"خرج چک", "Cheque passed on"},
    {"برگشت خوردن چک", "Cheque bounced"},
    {"پس دادن چک", "Cheque given back"},
    {"پاس شدن چک ما", "Our cheque paid"},
    {"چک‌های در دست", "Cheques in hand"},
    {"چک‌های پرداختنی", "Cheques payable"},
    {"قیمت و موجودی", "Prices and stock"},
    {"تعریف کالا", "Edit goods"},
    {.persian = "گردش کالا", .english = "Item ledger", .way = Way::Filter},
    {.persian = "ارزش موجودی", .english = "Stock value", .way = Way::Filter},
    {"رسید انبار", "Stock receipt"},
    {"حواله انبار", "Stock issue"},
    {"موجودی اول دوره", "Opening stock"},
    {"مانده اشخاص", "Debtors and creditors"},
    {"مشتریان", "Customers", "حساب‌ها", "Accounts"},
    {"فروشندگان", "Suppliers", "حساب‌ها", "Accounts"},
    {.persian = "دفتر حساب", .english = "Account ledger", .way = Way::Filter},
    {"سند حسابداری", "Voucher"},
    {.persian = "فهرست اسناد", .english = "Vouchers list", .way = Way::Filter},
    filtered("گروه", "Groups", "تراز آزمایشی", "Trial balance"),
    filtered("کل", "General", "تراز آزمایشی", "Trial balance"),
    filtered("معین", "Subsidiary", "تراز آزمایشی", "Trial balance"),
    filtered("تفصیلی", "Detail", "تراز آزمایشی", "Trial balance"),
    {"حساب‌ها", "Accounts"},
    {"تنظیمات برنامه", "Options"},
    {"کاربران", "Users"},
    {"انبارها", "Stores"},
    {"مراکز هزینه", "Cost centres"},
    {"پشتیبان‌گیری", "Backup", "پشتیبان", "Backup"},
    {"بازگرداندن پشتیبان", "Restore", "انتخاب فایل پشتیبان", "Choose the backup"},
    {"بازگرداندن پیوست‌ها", "Restore attachments", "بازیابی اطلاعات"},
    {"سال مالی جدید", "New fiscal year", "سال مالي جديد", "New Year"},
    {"شرکت جدید", "New company", "شرکت جديد", "new company"},
    {"حذف شرکت", "Remove a company"},
    {"راهنمای برنامه", "Help", "راهنما"},
    {"درباره برنامه", "About", "درباره"},
    {"بستن برنامه", "Close", "توجه", "Attention"},  // asks for a backup; Esc stays in the program
};
constexpr Entry repair{"کنترل و ترمیم اسناد", "Check and repair vouchers"};  // several boxes: CheckBooksTest.cpp
// Not in the table, because the test chooses it last and expects no main window after it.
constexpr Entry leaveCompany{"تعویض شرکت یا سال", "Change company or year", "پشتیبان", "Backup"};

// On pages of the ribbon that aren't shown at the start.
struct Key {
    const char* keys;
    Entry entry;
};
// Ctrl+S opens the voucher from the main window, though in a form the tests save with it. So the
// main window must be on top before each key.
constexpr Key menuKeys[] = {{"Ctrl+D", {"دریافت نقد", "Cash received"}},
                            {"Ctrl+G", {"قیمت و موجودی", "Prices and stock"}},
                            {"Ctrl+S", {"سند حسابداری", "Voucher"}}};

// Unset, 0 or a text that isn't a number all mean no.
bool throughNetwork() {
    return qEnvironmentVariableIntValue("SUITE_THROUGH_NETWORK") != 0;
}

// The parameter is the program's language, 1 for Persian and 2 for English. Captions and titles
// are chosen from the table by it, so the same steps run in both; the Arabic windows have a test
// of their own below.
class StartMenu : public testing::TestWithParam<int> {
protected:
    static bool isPersian() { return GetParam() == 1; }
    static QString caption(const Entry& entry) { return isPersian() ? entry.persian : entry.english; }
    static QString title(const Entry& entry) {
        // Compares the captions as QStrings, so it is their text that counts and not the pointers
        // in the table.
        if (throughNetwork() && caption(entry) == caption({"بازگرداندن پشتیبان", "Restore"}))
            return isPersian() ? "بازیابی اطلاعات" : "Restore";  // asks for a path on the server
        return isPersian() ? entry.persianTitle : entry.englishTitle;
    }

    // A list without rows doesn't open.
    static void doesSomeBusiness(Bookkeeper& she) {
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('100001','Pen',900,'10')");
        // The number is looked for before Esc, so work that wasn't saved fails here and not later
        // as a list that doesn't open.
        const auto writes = [&](const Entry& entry, const QStringList& texts) {
            she.opens(caption(entry)).enters(texts).presses("Ctrl+S").sees("Master.SanadNum", "1").presses("Esc");
        };
        // The purchase comes first: 10 bought, less 4 and then 1 sold, leave 5 in stock for the
        // lists of goods.
        writes(entries[1], {"103001", "@MaterialCode", "100001", "10", "700", ""});
        writes(entries[0], {"", "", "100001", "4", "", ""});
        writes(entries[9], {"103001", "@FC16", "5501", "", "", "", "500"});
        writes(entries[10], {"103001", "@FC16", "7701", "", "", "", "300"});
        // The account must exist before the invoice below can name it.
        she.books("Insert Into Subject (SubjectCode,ParentCode,SubjectName) Values ('103002','103','Debtor')");
        she.opens(caption(entries[0]))
            .enters({"103002", "@MaterialCode", "100001", "1", "", ""})
            .presses("Ctrl+S")
            .presses("Esc");
    }
};

TEST_P(StartMenu, EveryEntryOpensAndEscLeaves) {
    Bookkeeper::works({.language = GetParam()}, [](Bookkeeper& she) {
        doesSomeBusiness(she);
        // Starts with the whole menu and loses each entry that is tried, so an entry added to the
        // program is tried below even if nobody adds it to the table.
        QStringList untried = she.menuEntries();
        for (const Entry& entry : entries) {
            she.chooses(caption(entry)).isIn(title(entry));
            if (entry.way == Way::Filter) she.presses("Ctrl+Enter").isIn(title(entry));
            // The picture has the English caption in both languages, for example
            // menu-en-Sale-invoice and menu-fa-Sale-invoice.
            she.picture(QString("menu-%1-%2").arg(isPersian() ? "fa" : "en", entry.english).replace(u' ', u'-'));
            she.presses("Esc").isInMainWindow();
            // Takes out one occurrence only: a caption that the menu has twice is tried once more
            // below.
            untried.removeOne(caption(entry));
        }
        untried.removeOne(caption(leaveCompany));
        untried.removeOne(caption(repair));
        for (const QString& entry : untried) {  // whatever the table doesn't list must still open a window
            // The title of such an entry isn't known, so it is enough that another window than
            // this one is on top.
            const QWidget* start = nullptr;
            she.looks([&] { start = &topWindow(); });
            she.chooses(entry).looks([&] { EXPECT_NE(&topWindow(), start) << qUtf8Printable(entry); });
            she.isIn("").presses("Esc").isInMainWindow();
        }
        she.chooses(caption(leaveCompany)).isIn(title(leaveCompany)).presses("Esc");
    });
}

TEST_P(StartMenu, ItsKeysWorkFromEveryPage) {
    Bookkeeper::works({.language = GetParam()}, [](Bookkeeper& she) {
        she.isInMainWindow();
        for (const Key& key : menuKeys) she.presses(key.keys).isIn(title(key.entry)).presses("Esc").isInMainWindow();
    });
}

// Hidden lists are passed over, so an empty result means that the user sees no entries.
QStringList listedEntries() {
    QStringList listed;
    for (const auto* list : topWindow().findChildren<QListWidget*>())
        for (int row = 0; list->isVisible() && row < list->count(); ++row) listed << list->item(row)->text();
    return listed;
}

TEST(MenuSearch, ListsAtEachLetterEntriesBeforeMenusBeforeTheHelp) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // Compares only as many lines as are wanted; the list may go on after them.
        const auto lists = [&](const QStringList& wanted) {
            she.looks([&] { EXPECT_EQ(listedEntries().mid(0, wanted.size()), wanted); });
        };
        she.isInMainWindow().types("حقوق");
        lists({"(0) لیست حقوق ماهانه", "(1) جدول مالیات حقوق", "(2) حقوق کارکنان"});
        // Added to what was typed before, so the search is now for both parts, and one line is
        // wanted first in place of three.
        she.types(" کا");
        lists({"(0) حقوق کارکنان"});
        // The line found is a menu, not a window: what follows are its own entries, numbered from
        // 0 again.
        she.presses("Enter Enter");
        lists({"(0) لیست حقوق ماهانه", "(1) وام کارکنان", "(2) جدول مالیات حقوق"});
        she.presses("Down Enter").isIn("وام کارکنان").presses("Esc").isInMainWindow();
    });
}

TEST(MenuSearch, SaysWhatItDoesNotFindAndStays) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        // The name isn't in the menu, so the list is empty and Enter brings a message in place of
        // a window.
        she.isInMainWindow().types("رضا").looks([] { EXPECT_EQ(listedEntries(), QStringList()); });
        she.presses("Enter").reads("در منو «رضا» نیست");
        // Typed straight after the message, which shows that the search still works. The same name
        // is then entered as a customer and gets the next code after 103001.
        she.types("مشتریان")
            .presses("Enter Enter")
            .isIn("حساب‌ها")
            .presses("Ins")
            .isIn("")
            .types("رضا")
            .presses("Ctrl+S");
        she.isIn("حساب‌ها")
            .seesRows("SubjectCode | SubjectName", {"103001 | مشتری متفرقه", "103002 | رضا"})
            .presses("Esc");
    });
}

// One language with the title of its help window and the words to type there.
struct Words {
    int language;
    const char* help;
    QStringList typed;
};

class WordsOfPeople : public testing::TestWithParam<Words> {};

// What people call things, though no menu has the word.
TEST_P(WordsOfPeople, LeadToTheirLineOfTheHelp) {
    const auto& [language, help, typed] = GetParam();
    Bookkeeper::works({.language = language}, [&](Bookkeeper& she) {
        for (const QString& word : typed) {
            QString line;
            // The first listed line that has the word itself. If there is none, value gives an
            // empty text and the assertion below fails.
            she.isInMainWindow().types(word).looks([&] { line = listedEntries().filter(word).value(0); });
            // From "(3) Some line" the first cut takes the 3, which is typed later to choose the
            // line, and the one at 4 leaves "Some line". This holds for numbers of one digit.
            const QString digit = line.mid(1, 1);  // "(0) …"
            line = line.mid(4);
            ASSERT_TRUE(line.contains(word)) << qUtf8Printable(word);
            she.picture("help-search-" + QString::number(language)).presses("Enter").types(digit).isIn(help);
            she.picture("help-found-" + QString::number(language)).looks([&] {
                // It isn't enough that the help opens: the line must be found in its text and
                // stand in the visible part, so the help has to open at that place.
                const auto* text = topWindow().findChild<QTextBrowser*>();
                const QRect place = text->cursorRect(text->document()->find(line));
                EXPECT_TRUE(text->viewport()->rect().contains(place)) << qUtf8Printable(word);
            });
            she.presses("Esc");
        }
    });
}

// Nobody knows in which order a menu or the help has his words, or what stands between them; and some ask a question.
TEST(WordsOfPeopleTogether, FindTheLineThatHasThemAll) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        // Words may come in another order than in the line, and in part: "stock price" finds
        // "Prices and stock".
        for (const auto& [typed, line] : {std::pair{"new year", "(0) New fiscal year"},
                                          {"stock price", "(0) Prices and stock"},
                                          {"customer", "(0) Customers"},
                                          {"invoice discount", "(0) Sale invoice: Discount (F8)"}}) {
            she.isInMainWindow().types(typed).looks([&] { EXPECT_EQ(listedEntries().value(0), line); });
            she.presses("Esc");
        }
        // The question mark must not keep the line from being found. Only the words are checked
        // here, not the whole line.
        she.isInMainWindow().types("wages pay?").looks([] {
            const QString line = listedEntries().value(0);
            EXPECT_TRUE(line.contains("wages", Qt::CaseInsensitive) && line.contains("pay", Qt::CaseInsensitive))
                << qUtf8Printable(line);
        });
        // One word that is found nowhere empties the list, even beside one that is known.
        she.presses("Esc").isInMainWindow().types("wages xyzzy").looks([] { EXPECT_TRUE(listedEntries().isEmpty()); });
        she.presses("Esc");
    });
}

INSTANTIATE_TEST_SUITE_P(
    MenuSearch, WordsOfPeople,
    testing::Values(Words{1, "راهنما", {"دستمزد", "سپرده", "استرداد", "تنخواه", "حسن انجام کار"}},
                    Words{2, "Help", {"wage", "salary", "deposit", "refund", "retention", "petty cash"}},
                    Words{3, "مساعدة", {"راتبا", "وديعة", "استرداد", "محتجزات", "نثرية"}}));

INSTANTIATE_TEST_SUITE_P(Languages, StartMenu, testing::Values(1, 2));

// The program's own words on the screen, without what the books say.
QStringList captionsIn(const QWidget& window) {
    QStringList captions{window.windowTitle()};
    for (const QWidget* part : window.findChildren<QWidget*>()) {
        // Hidden parts may hold captions that the user never gets to see.
        if (!part->isVisible()) continue;
        if (const auto* label = qobject_cast<const QLabel*>(part)) captions << label->text();
        if (const auto* button = qobject_cast<const QAbstractButton*>(part)) captions << button->text();
        if (const auto* tabs = qobject_cast<const QTabBar*>(part))
            for (int tab = 0; tab < tabs->count(); ++tab) captions << tabs->tabText(tab);
        // All choices are taken, also those that show only when the box is opened.
        if (const auto* choice = qobject_cast<const QComboBox*>(part))
            for (int item = 0; item < choice->count(); ++item) captions << choice->itemText(item);
        // Of a grid only the titles of visible columns count; its cells hold what the books say.
        if (const auto* grid = dynamic_cast<const TZyVelmoraGrid*>(part))
            for (int column = 0; column < grid->table().columnCount(); ++column)
                if (grid->table().column(column).Visible()) captions << grid->table().column(column).Title;
    }
    return captions;
}

TEST(StartMenuInArabic, NoWindowSpeaksPersian) {
    if (throughNetwork()) GTEST_SKIP() << "a server in the network keeps only the Persian Yeh and Kaf";
    // These letters, with the Persian forms of Kaf and Yeh, aren't those of standard Arabic, so a
    // single one gives a Persian caption away. The second pattern has names that come from the
    // books and are cut out before the check.
    static const QRegularExpression persian(QStringLiteral("[پچژگکی]")),
        ofTheBooks(QStringLiteral(
            "فروشگاه|بانک اصلی|حساب‌های پرداختنی تجاری|کالای عمومی|خدمات و مصرف داخلی"));
    // Skipped, because the loop needs the same main window again after each entry.
    const QStringList leavingTheBooks{"تغيير الشركة أو السنة", "إغلاق"};
    Bookkeeper::works({.language = 3}, [&](Bookkeeper& she) {
        she.books("Update VOK.dbo.Users Set U5=U5A");
        const QWidget* start = nullptr;
        she.looks([&] { start = &topWindow(); });
        // Compares the window itself and not its title, which the program may change.
        const auto isBack = [&] {
            bool back = false;
            she.looks([&] { back = &topWindow() == start; });
            return back;
        };
        for (const QString& entry : she.menuEntries()) {
            if (leavingTheBooks.contains(entry)) continue;
            she.chooses(entry);
            // Ctrl+Enter passes a filter if there is one, and up to five Esc close what is open.
            // Each window on the way is checked before the next key, and the loop ends once the
            // main window is back.
            for (const char* key : {"Ctrl+Enter", "Esc", "Esc", "Esc", "Esc", "Esc"}) {  // through a filter and back
                if (isBack()) break;
                she.looks([&] {
                    // A copy, because remove changes the text it works on.
                    for (QString caption : captionsIn(topWindow()))
                        EXPECT_FALSE(caption.remove(ofTheBooks).contains(persian))
                            << qUtf8Printable(entry + ": " + caption);
                });
                she.isIn("").picture("menu-ar-" + QString(entry).replace(u' ', u'-')).presses(key);
            }
            she.isInMainWindow();
        }
    });
}

TEST(ShortcutKeys, OnlyAMoveChangesTheOrder) {
    const QString keys = "Select ShortCut From VOK.dbo.MenuDesign Where MenuCode=6103",
                  order = "Select MenuCode From VOK.dbo.MenuDesign Where ParentCode=6100 Order By MenuOrder,MenuCode";
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        const auto goesToReturns = [&] {
            // Eleven times Down leads to the entry whose code the first query has, 6103. The
            // window is opened anew each time, so every change starts from the same row.
            she.isInMainWindow().opens("Shortcut keys").presses(QString("Down ").repeated(11).trimmed());
        };
        const QString isChanged = "Select Count(*) From VOK.dbo.Objects Where DesignDate>''";
        const QStringList before = she.books(order);
        goesToReturns();
        // Confirmed without a change, which must not mark the menu as changed.
        she.presses("Ctrl+Enter");
        EXPECT_EQ(she.books(isChanged), QStringList{"0"});
        goesToReturns();
        she.presses("Right").types("Ctrl+J").presses("Enter Ctrl+Enter");
        EXPECT_EQ(she.books(keys), QStringList{"Ctrl+J"});
        EXPECT_EQ(she.books(isChanged), QStringList{"1"}) << "an update asks before it takes the key";
        // A new key alone must leave the entries where they were.
        EXPECT_EQ(she.books(order), before);
        goesToReturns();
        she.presses("Ctrl+D Ctrl+Enter");
        QStringList moved = before;
        // Of a, b, c, d the move makes a, b, d, c; all other entries keep their places.
        moved.swapItemsAt(2, 3);
        EXPECT_EQ(she.books(order), moved);
    });
}

}  // namespace
