// Sheets that went through other people's hands, by chance: lists of new goods and of prices, and the shop's own
// opening balances and stock, sent out, changed there and read back. Their columns stand in any order among others,
// below a head, with headings, sums and empty rows between the goods; figures are texts as people write them, and names
// have the letters of another keyboard. Prices, balances and stock must be those that are reckoned here.
#include "driver/AnyPaper.h"
#include "driver/BankSheet.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "session/Markers.h"
#include "sheets/GridExport.h"
#include "sheets/SheetReader.h"

#include <gtest/gtest.h>
#include <QApplication>
#include <QTemporaryDir>

#include <map>

namespace {

// Drives the program's import windows with sheets made up by dice, and checks the database against
// a model kept here. Shop holds that model in m_prices, m_balances and m_stock, and a work changes
// it while it builds the rows of its sheet. The rows then pass through writes, which gives them
// their disorder, and reads, which hands the file to the import window. Balances and stock start
// earlier, with sentOut, and changes decides what differs before comesBack returns the sheet.
// compares sets the model against queries, so a change to one of them must be made to the other as
// well.
const QString newGoods = "کالا از فایل اکسل", prices = "تصویر و قیمت کالاها",
              balances = "مانده‌های اول دوره", stock = "موجودی اول دوره",
              readsIn = "دريافت گزارش از فايل اکسل";
// changes touches rows of these accounts alone. Other accounts in the exported sheet go back as
// they came.
const QStringList cashAndPeople = {"110001", "102002", "103001", "106", "501"};

QString named(int number) {
    return QString("کیک %1 یزدی").arg(number);
}

class Shop : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    void works(int sheets) {
        // Price lists stand here twice, to be drawn more often than the others.
        const QList<void (Shop::*)()> kinds = {&Shop::takesNewGoods, &Shop::takesPrices, &Shop::takesPrices,
                                               &Shop::sendsBalancesOut, &Shop::sendsStockOut};
        // Goods must come first: takesPrices would find no row to write, and sendsStockOut no
        // code.
        takesNewGoods();
        doesAndCompares(sheets, [&] { (this->*dice.oneOf(kinds))(); });
    }

private:
    using Cells = std::map<QString, QString>;  // by title

    // One number in a form drawn from six. The grouped text is turned into Persian digits letter
    // by letter, and what is no digit becomes the Persian thousands separator, so 12500 may come
    // out as 12500, 12,500 or ۱۲٬۵۰۰. A minus sign would become a separator too, which is why
    // callers pass no negative numbers.
    QString figure(int number) {
        const QString plain = QString::number(number), grouped = QLocale(QLocale::English).toString(number);
        QString persian = grouped;
        for (QChar& letter : persian) letter = letter.isDigit() ? QChar(0x06F0 + letter.digitValue()) : QChar(0x066C);
        return dice.oneOf<QString>({plain, grouped, persian, plain + ".00", grouped + " ریال", ' ' + plain});
    }
    // Arabic yeh and kaf in place of the Persian ones, or spaces before and within the name. The
    // last two throws leave the name alone, so that sheets mix odd spellings with plain ones.
    QString spelled(const QString& name) {
        switch (dice.below(4)) {
            case 0:
                return QString(name).replace(u'ی', u'ي').replace(u'ک', u'ك');
            case 1:
                return ' ' + QString(name).replace(" ", "  ");
            default:
                return name;
        }
    }

    // Between the rows stand headings and sums, which name neither goods nor accounts.
    QString writes(QStringList titles, const QList<Cells>& rows, const QString& nameTitle, bool hasHeadings) {
        // The titles are shuffled before the lambda below reads them, so that goods, headings and
        // repeated titles all follow one order. The four added columns have no cells in the rows
        // made here and stay empty.
        titles = dice.shuffled(titles << "ردیف"
                                      << "یادداشت فروشنده"
                                      << "وزن"
                                      << "رنگ");
        const auto line = [&](const Cells& cells) {
            QStringList texts;
            for (const QString& title : titles) texts << (cells.contains(title) ? cells.at(title) : QString());
            return texts.join('|');
        };
        const QString empty = line({});
        QStringList lines;
        // The supplier's name fills the first cell above the titles, so the reader can't take the
        // first line for the titles.
        if (dice.percent(50)) lines << "پخش البرز" + empty << empty;
        lines << titles.join('|');
        for (const Cells& cells : rows) {
            if (dice.percent(15)) lines << empty;
            if (hasHeadings && dice.percent(20)) lines << line({{nameTitle, "گروه شیرینی"}});
            if (dice.percent(10)) lines << titles.join('|');  // on top of the next page
            lines << line(cells);
        }
        // The sum has a name but no figure. If it were taken for goods, a price list would say
        // that it isn't found.
        if (hasHeadings) lines << line({{nameTitle, "جمع کل"}});
        says(lines.join('\n'));
        return writesStatement(she, m_folder.path(), lines);
    }
    // Expects the file dialog and then the import window. What is to be told must be read before
    // the list is taken, and an empty text means that nothing special is expected.
    void reads(const QString& file, const QString& told = {}, const QString& way = {}) {
        she.isIn("انتخاب فایل").enters({file}).isIn("ورود اطلاعات");
        if (!told.isEmpty()) she.reads(told);
        takesList(she, way);
    }

    // Some have been here for long. They stay as they are.
    void takesNewGoods() {
        QList<Cells> rows;
        bool hasKnown = false;
        std::map<QString, int> added;
        for (int count = dice.between(2, 5); count > 0; --count) {
            const bool isKnown = !m_prices.empty() && dice.percent(20);
            // The range takes in names made a moment ago for this same sheet, so one name can
            // stand in it twice. added keeps the first price then, as the later row counts as
            // known.
            const QString name = named(isKnown ? dice.between(1, m_names) : ++m_names);
            const int price = dice.between(1, 5'000) * 500;
            hasKnown = hasKnown || isKnown;
            if (!isKnown) added[name] = price;
            // The purchase price is 7, which is no multiple of 500. Were the two price columns
            // mixed up, compares would see it.
            rows << Cells{{"نام کالا", spelled(name)}, {"قیمت فروش", figure(price)}, {"قیمت خرید", figure(7)}};
        }
        she.opens(newGoods).presses("F3");
        reads(writes({"نام کالا", "قیمت فروش", "قیمت خرید"}, rows, "نام کالا", false));
        she.presses("Ctrl+S");
        // Rows that are known already stay behind unsaved in the window, so closing it asks once
        // more. Without them both questions must not come.
        if (hasKnown) she.reads("از پیش هست").presses("Enter").isIn(newGoods);
        she.presses("Esc");
        if (hasKnown) she.reads("ذخیره نشده").presses("Y");
        she.isInMainWindow();
        // merge leaves names alone that are there already, just as the program must keep the old
        // price.
        m_prices.merge(added);
    }

    // By name, by code, or both. Nobody has told the supplier what this shop doesn't sell.
    void takesPrices() {
        QList<Cells> rows;
        const bool hasCodes = dice.percent(50), hasHeadings = dice.percent(50);
        bool hasOthers = false;
        for (auto& [name, price] : m_prices) {
            if (dice.percent(40)) continue;
            Cells cells{{"نام کالا", spelled(name)}};
            if (hasCodes)
                cells["کد کالا"] =
                    she.books("Select MaterialCode From Material Where Replace(MaterialName,'  ',' ')=N'" + name + "'")
                        .value(0);
            // The new price goes into the model by the reference within this same expression. A
            // row without a price leaves both as they were.
            if (dice.percent(80)) cells["قیمت فروش"] = figure(price = dice.between(1, 5'000) * 500);
            rows << cells;
        }
        if (rows.isEmpty()) return;
        // These goods never enter m_prices. If the import made them, the list of goods in compares
        // would be one too long.
        if (dice.percent(30)) rows << Cells{{"نام کالا", "پشمک"}, {"قیمت فروش", "5"}}, hasOthers = true;
        she.opens(prices).clicks(readsIn);
        reads(writes({"کد کالا", "نام کالا", "قیمت فروش"}, dice.shuffled(rows), "نام کالا", hasHeadings),
              hasOthers ? "پیدا نشد" : "");
        for (const char* key : {"Ctrl+S", "Esc"}) {
            she.isInMainWindow().looks([] {  // they float, and without a screen nobody brings them to the front
                for (QWidget* window : QApplication::topLevelWidgets())
                    if (window->isVisible() && window->windowTitle().startsWith(prices)) window->activateWindow();
            });
            she.isIn(prices).presses(key);
        }
        she.isInMainWindow();
    }

    // What the window's own export holds, as a colleague sends it back.
    QList<Cells> sentOut(QStringList& titles) {
        QString file;
        // The name is asked for right before the export, and the sheet is read back under it.
        // Nothing else may take a new file name in between.
        she.looks([&] { GetNewExcelFileName(file); });
        she.clicks("خروجي گزارش به اکسل").isIn("ارسال").presses("Ctrl+Enter");
        she.reads(".xls").presses("Enter");
        QList<Cells> rows;
        she.looks([&] {
            const QList<QStringList> sheet = readSheet(mappedPath(file), 1);
            // The titles are brought to Persian yeh, because the cells are looked up by titles
            // typed that way, and at throws for one that is missing.
            titles = QStringList(sheet[0]).replaceInStrings("ي", "ی");
            for (const QStringList& texts : sheet.mid(1)) {
                Cells& cells = rows.emplaceBack();
                // value gives an empty text where a row is shorter than the titles, so each row
                // has a cell for each title.
                for (int col = 0; col < titles.size(); ++col) cells[titles[col]] = texts.value(col);
            }
        });
        return rows;
    }

    void sendsBalancesOut() {
        she.opens(balances);
        QStringList titles;
        QList<Cells> rows = sentOut(titles);
        // Rows without a code, such as sums, belong to no account and don't go back.
        rows.removeIf([](const Cells& cells) { return cells.at("کد حساب").isEmpty(); });
        changes(rows, "کد حساب", cashAndPeople, m_balances, [this](Cells& cells, int& amount) {
            amount = dice.between(-900, 900) * 1'000;
            // An amount of -300000 gives a dash as debit and 300000 as credit. Zero gives a dash
            // and an empty cell, and both must be read as nothing.
            cells["بدهکار"] = amount > 0 ? figure(amount) : "-";
            cells["بستانکار"] = amount < 0 ? figure(-amount) : QString();
        });
        comesBack(titles, rows, readsIn);
    }
    void sendsStockOut() {
        QStringList codes;
        for (const QString& code : she.books("Select MaterialCode From Material Where MaterialType=1")) codes << code;
        she.opens(stock);
        QStringList titles;
        QList<Cells> rows = sentOut(titles);
        rows.removeIf([](const Cells& cells) { return cells.at("کد کالا").isEmpty(); });
        changes(rows, "کد کالا", codes, m_stock, [this](Cells& cells, int& value) {
            const int count = dice.between(1, 40), price = dice.between(1, 90) * 100;
            // The books are compared by value: 12 pieces at 700 must be stored as 8400. The unit
            // is taken off the count, as pieces aren't money.
            value = count * price;
            cells["تعداد"] = figure(count).remove(" ریال");
            cells["قیمت واحد"] = figure(price);
        });
        comesBack(titles, rows, "ورودی گزارش از اکسل");
    }

    // Some rows are lost there, some figures changed, and some rows are new.
    void changes(QList<Cells>& rows, const QString& key, const QStringList& keys, std::map<QString, int>& sums,
                 const std::function<void(Cells&, int&)>& change) {
        m_lost.clear();
        // The loop runs over a copy because rows shrinks within it. Nothing more is taken once a
        // single row is left.
        for (const Cells& cells : QList<Cells>(rows))
            if (rows.size() > 1 && keys.contains(cells.at(key)) && dice.percent(15)) {
                m_lost << cells.at(key);
                rows.removeIf([&](const Cells& other) { return other.at(key) == cells.at(key); });
            }
        for (Cells& cells : rows)
            if (keys.contains(cells.at(key)) && dice.percent(40)) change(cells, sums[cells.at(key)]);
        for (const QString& code : keys) {
            // A code in the model is either in the sheet or lost on purpose, and must not come
            // back as new. When no rows are left, the first code that is missing is added without
            // asking the dice.
            if (sums.contains(code) || (!rows.isEmpty() && dice.percent(60))) continue;
            Cells& added = rows.emplaceBack();
            added[key] = code;
            change(added, sums[code]);
        }
        // comesBack learns here from which sums the lost codes are to be erased, so changes has to
        // run before it.
        m_losing = &sums;
    }
    void comesBack(const QStringList& titles, const QList<Cells>& rows, const QString& tool) {
        if (rows.isEmpty()) return void(she.presses("Esc").isInMainWindow());
        // Replacing everything is tried only when something is lost. Otherwise both ways would end
        // alike.
        const bool drops = !m_lost.isEmpty() && dice.percent(50);
        she.clicks(tool);
        reads(writes(titles, dice.shuffled(rows), {}, false), m_lost.isEmpty() ? "" : "در فایل نیست",
              drops ? "جای همه را بگیرد" : "می‌ماند");
        says(drops ? "the others go" : "the others stay");
        for (const QString& code : m_lost)
            if (drops) m_losing->erase(code);
        leaves();
    }

    void compares() override {
        QStringList goods, accounts, rows;
        for (const auto& [name, price] : m_prices) goods << QString("%1 | %2").arg(name).arg(price);
        // A balance of zero is left out here, while the query would list it as 0, so it must leave
        // no entries behind. The map orders codes as texts, 102002 before 106 before 110001, and
        // the query must do the same.
        for (const auto& [code, amount] : m_balances)
            if (amount != 0) accounts << QString("%1 | %2").arg(code).arg(amount);
        for (const auto& [code, value] : m_stock) rows << QString("%1 | %2").arg(code).arg(value);
        QStringList stored = she.books("Select MaterialName,M3 From Material Where MaterialType=1");
        // Yeh and double spaces are evened out before sorting, as otherwise the same names could
        // stand in a different order. Kaf isn't, so the import has to turn it itself.
        for (QStringList* each : {&goods, &stored}) each->replaceInStrings("ي", "ی").replaceInStrings("  ", " ").sort();
        const auto text = [](const QStringList& lines) { return lines.join('\n').toStdString(); };
        EXPECT_EQ(text(stored), text(goods));
        EXPECT_EQ(text(she.books("Select SubjectCode,Sum(Bedehkar-Bestankar) From Documents Where AvalDoreh='15' And "
                                 "SubjectCode Not In ('950','114') Group By SubjectCode Order By SubjectCode")),
                  text(accounts));
        EXPECT_EQ(text(she.books("Select MaterialCode,Sum(Price) From FactorRow Group By MaterialCode Order By 1")),
                  text(rows));
        endsIfTheBooksDiffer();
    }

    // The written sheets lie here, and go when the Shop does.
    const QTemporaryDir m_folder;
    int m_names = 0;
    std::map<QString, int> m_prices, m_balances, m_stock;  // by name and by code
    QStringList m_lost;
    // Points to m_balances or m_stock, whichever changes worked on last.
    std::map<QString, int>* m_losing = nullptr;
};

// SUITE_SHEETS and SUITE_SHEETS_SEED let it go on for longer, and otherwise.
TEST(SheetsOfOthers, BringWhatTheirWritersMeant) {
    Bookkeeper::works({}, [](Bookkeeper& she) {
        Shop(she, unsigned(wanted("SUITE_SHEETS_SEED", 1))).works(wanted("SUITE_SHEETS", 8));
    });
}

}  // namespace
