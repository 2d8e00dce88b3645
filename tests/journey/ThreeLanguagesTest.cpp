// Clerks who work in Persian, English and Arabic keep the books of one shop together, each at a program of his own: by
// chance they sell, buy, take money and cheques, and correct each other's papers. Each types as he writes: names with
// his own letters, digits of three scripts, any signs for thousands and decimals, days of both calendars. The books
// must have what all of them meant, in the language of the shop.
#include "admin/users/Users.h"
#include "driver/ByChance.h"
#include "driver/Colleague.h"
#include "session/Session.h"
#include "support/WholeProgram.h"
#include "toolkit/values/Dates.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <array>
#include <list>
#include <map>

namespace {

// Three clerks, one for each language, write and correct papers at programs of their own in one
// folder, while a Bookkeeper looks at the books. writes() first settles what is meant, as a Paper,
// and then draws one of many ways to type it; compares() reckons balances, stock and due days from
// the Papers alone. The place in the enum is also the index into each Kind and into the clerks, so
// all of them must keep the same order.
enum Language { Persian, English, Arabic };
constexpr int languages = 3;

using Kind = std::array<QString, languages>;  // what each finds in the menu
const Kind sale{"فاکتور فروش", "Sale invoice", "فاتورة بيع"},
    purchase{"فاکتور خرید", "Purchase invoice", "فاتورة شراء"}, receipt{"دریافت نقد", "Cash received", "قبض نقدي"},
    cheque{"دریافت چک", "Cheque received", "استلام شيك"};

// A value is hundredths * (price / 100), which stays whole because prices are multiples of 100:
// 2.25 pieces at 45600 make 225 * 456 = 102600. The kind is told by its address, so it must point
// to one of the four constants above.
struct Paper {
    const Kind* kind;
    QString day, party, item = {}, due = {};
    int hundredths, price;  // of the quantity
};

// As it is stored, and what people type for it.
struct Name {
    QString code, stored;
    QStringList typed;
};
// Each typed form, whatever its letters or case, has to lead to its own name and to no other in
// the list, since the books are compared by code.
const QList<Name> customers{
    {"103002", "علي كاظمی", {"علی کاظمی", "علي كاظمي", "كاظمي", "کاظمی"}},
    {"103003", "Sara O'Neil", {"sara", "SARA", "o'neil", "Sara O'Neil"}},
    {"103004", "فاطمة أحمدي", {"فاطمه", "فاطمة احمدی", "أحمدي", "احمدی"}},
    {"103005", "مصطفى سُها", {"مصطفی", "مصطفي", "سها"}},
    {"103006", "علی‌رضا، مؤسسهٔ نور", {"علی رضا", "علیرضا", "موسسه نور", "مؤسسه"}}},
    goods{{"100001", "کابل USB‏ 2m", {"کابل", "usb", "كابل", "USB"}},
          {"100002", "چای كيسه‌ای", {"چای کیسه", "چاي كيسه", "کیسه‌ای"}},
          {"100003", "مرآة", {"مراه", "مرآة", "مرآه"}}};

class Shop : public WorkByChance {
public:
    Shop(Bookkeeper& bookkeeper, unsigned seed, const QString& folder, int firstUser) : WorkByChance(bookkeeper, seed) {
        // The users must have ids that follow each other, as only the first is passed on. The
        // languages are counted from 1 here, but from 0 in the enum.
        for (int each = 0; each < languages; ++each) m_clerks[each].emplace(folder, firstUser + each, each + 1);
    }

    void works(int papers) {
        doesAndCompares(papers, [&] {
            const int clerk = dice.below(languages);
            !m_papers.empty() && dice.percent(30) ? corrects(clerk) : writes(clerk);
        });
        // Lets the colleagues go while the Bookkeeper is still at work.
        for (auto& clerk : m_clerks) clerk.reset();
    }

private:
    QString inDigits(QString text) {
        // One script for the whole text. In each of them the digits follow each other, so 7
        // becomes zero + 7; signs and letters stay.
        const char16_t zero = dice.oneOf<char16_t>({u'0', u'۰', u'٠'});
        for (QChar& letter : text)
            if (letter.isDigit()) letter = QChar(zero + letter.digitValue());
        return text;
    }
    QString typed(const Name& name) { return dice.percent(50) ? inDigits(name.code) : dice.oneOf(name.typed); }
    QString amount(int number) {
        // 45600 may come as 45600, 45,600, 45/600 or 45600.00. Here the slash parts thousands,
        // while in quantity() it is the decimal sign, as in 2/25 for 2.25.
        const QString plain = QString::number(number), grouped = QLocale(QLocale::English).toString(number);
        return inDigits(dice.oneOf<QString>({plain, grouped, QString(grouped).replace(',', QChar(0x066C)),
                                             QString(grouped).replace(',', u'،'), QString(grouped).replace(',', '/'),
                                             plain + ".00"}));
    }
    QString quantity(int hundredths) {
        // Quantities go in steps of 0.25, which a double holds exactly, so 225 gives 2.25 and 1000
        // gives 10 without stray digits.
        QString number = QString::number(hundredths / 100.0);
        return inDigits(number.replace('.', dice.oneOf<QString>({".", "/", "٫"})));
    }
    QString day(const QString& solar) {
        QDate date;
        TryShamsiTextToDate(solar, date);
        const QString sign = dice.oneOf<QString>({"/", "-", "."});
        const auto parts = [&](const char* order) { return date.toString(QString(order).replace('/', sign)); };
        // The day comes before the month only where it cannot be misread: 1405/02/16 is 6 May
        // 2026, and 6/5/2026 might be 5 June, but 1405/02/25 may be typed as 15/5/2026.
        switch (dice.below(date.day() > 12 ? 5 : 4)) {
            case 0:
                return inDigits(QString(solar).remove('/'));
            case 1:
                return inDigits(parts("yyyy/M/d"));
            case 2:
                return inDigits(parts("yyyyMMdd"));
            case 3:
                return inDigits(QString(solar).replace('/', sign));
            default:
                return inDigits(parts("d/M/yyyy"));
        }
    }

    void writes(int clerk) {
        const Kind* kind = dice.oneOf<const Kind*>({&sale, &sale, &purchase, &receipt, &cheque});
        const Name& party = customers[dice.below(customers.size())];
        const Name& item = goods[dice.below(goods.size())];
        Paper paper{.kind = kind,
                    .day = QString("1405/02/%1").arg(dice.between(1, 31), 2, 10, QChar('0')),
                    .party = kind == &purchase ? "301001" : party.code,
                    .hundredths = dice.between(1, 40) * 25,
                    .price = dice.between(1, 900) * 100};
        Colleague& he = *m_clerks[clerk];
        he.chooses((*kind)[clerk]);
        QStringList keys{"@Master.FactorDate", day(paper.day), "@Master.SubjectCode"};
        keys << (kind == &purchase ? "301001" : typed(party));
        if (kind == &sale || kind == &purchase) {
            paper.item = item.code;
            keys << "@MaterialCode" << typed(item) << "@FCount" << quantity(paper.hundredths) << "@Fi"
                 << amount(paper.price) << "@MaterialCode";
        } else {
            // Money has no quantity; 100 makes it one, so that the value equals the price.
            paper.hundredths = 100;
            if (kind == &cheque) {
                // Days from 10 to 30 need no leading zero, and months 3 to 6 have 31 days each.
                paper.due = QString("1405/0%1/%2").arg(dice.between(3, 6)).arg(dice.between(10, 30));
                keys << "@FC16" << QString::number(++m_cheques) << "@FC14" << day(paper.due);
            }
            keys << "@Price" << amount(paper.price);
        }
        says(QString("%1: %2").arg((*kind)[clerk], keys.join(" | ")));
        he.presses("Shift+Tab");
        he.enters(keys);
        leaves(clerk);
        m_papers.push_back(paper);
    }

    // The last one of its kind, whoever has written it.
    void corrects(int clerk) {
        // The last of all papers is also the last of its kind, which is where Ctrl+End has to
        // lead. So m_papers must stay in the order of writing.
        Paper& paper = m_papers.back();
        Colleague& he = *m_clerks[clerk];
        he.chooses((*paper.kind)[clerk]);
        he.presses("Ctrl+End");
        paper.price = dice.between(1, 900) * 100;
        const QStringList keys{paper.item.isEmpty() ? "@Price" : "@Fi", amount(paper.price)};
        says(QString("%1 again: %2").arg((*paper.kind)[clerk], keys.join(" | ")));
        he.enters(keys);
        leaves(clerk);
    }
    void leaves(int clerk) {
        m_clerks[clerk]->presses("Ctrl+S");
        m_clerks[clerk]->leaves();
        m_clerks[clerk]->finishes();
    }

    void compares() override {
        std::map<QString, int> sums;
        std::map<QString, int> stock;
        QStringList dues;
        for (const Paper& paper : m_papers) {
            const int value = paper.hundredths * (paper.price / 100);
            const bool buys = paper.kind == &purchase;
            // A sale is a debit to the customer; a purchase and money received are credits to
            // whoever gave the goods or the money.
            sums[paper.day + " | " + paper.party] += buys ? -value : paper.kind == &sale ? value : -value;
            if (!paper.item.isEmpty()) stock[paper.item] += buys ? paper.hundredths : -paper.hundredths;
            if (!paper.due.isEmpty()) dues << paper.due;
        }
        dues.sort();
        // Zero figures are left out as the Having clauses do it, and the map has its keys in the
        // order that Order By asks for.
        const auto lines = [](const std::map<QString, int>& figures) {
            QStringList texts;
            for (const auto& [key, figure] : figures)
                if (figure != 0) texts << QString("%1 | %2").arg(key).arg(figure);
            return texts.join('\n').toStdString();
        };
        const auto books = [&](const char* statement) { return she.books(statement).join('\n').toStdString(); };
        EXPECT_EQ(
            books(
                "Select SanadDate,SubjectCode,Sum(Bedehkar-Bestankar) From Documents Where SubjectCode Like '103%' Or "
                "SubjectCode Like '301%' Group By SanadDate,SubjectCode Having Sum(Bedehkar-Bestankar)<>0 Order By "
                "SanadDate,SubjectCode"),
            lines(sums));
        EXPECT_EQ(
            books("Select MaterialCode,Sum(FCountSign)*100 From FactorRow Where MaterialCode<>'' Group By MaterialCode "
                  "Having Sum(FCountSign)<>0 Order By MaterialCode"),
            lines(stock));
        // A due day may have been typed in either calendar, but has to be stored as the solar one.
        EXPECT_EQ(books("Select F10 From Documents Where SubjectCode='104001' Order By F10"),
                  dues.join('\n').toStdString());
        // Notes are kept in the language of the shop, so these English and Arabic words may not be
        // in them, whoever wrote the paper.
        EXPECT_EQ(
            books("Select DocNote From Documents Where DocNote Like '%invoice%' Or DocNote Like '%cheque%' Or DocNote "
                  "Like N'%فاتورة%' Or DocNote Like N'%شيك%'"),
            "");
        endsIfTheBooksDiffer();
    }

    std::array<std::optional<Colleague>, languages> m_clerks;
    std::list<Paper> m_papers;
    int m_cheques = 700;
};

// SUITE_LANGUAGES_PAPERS and SUITE_LANGUAGES_SEED let it go on for longer, and otherwise.
TEST(ThreeLanguages, KeepTheBooksThatAllOfThemMeant) {
    const QTemporaryDir folder;
    int firstUser = 0;
    Bookkeeper::works({.folder = folder.path()}, [&](Bookkeeper& she) {
        // The name of the table also makes the names of its columns. Customers go under the first
        // three digits of their code, 103002 under 103, and goods under two, 100001 under 10.
        // Quotes are doubled for names such as O'Neil.
        const auto add = [&](const char* table, const QList<Name>& names, const char* more, const char* values) {
            for (const Name& name : names)
                she.books(QString("Insert Into %1 (%1Code,%1Name,ParentCode%2) Values ('%3',N'%4','%5'%6)")
                              .arg(table, more, name.code, QString(name.stored).replace("'", "''"),
                                   name.code.left(name.code.size() == 6 && name.code.startsWith("103") ? 3 : 2),
                                   values));
        };
        add("Subject", customers, "", "");
        add("Material", goods, ",M1,M2,M3", ",'pcs',5,10");
        she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('301001','Mehr','301')");
        she.looks([&] {
            for (int each = 0; each < languages; ++each) {
                User user = readUser(0);
                user.name = QString("clerk%1").arg(each);
                user.newPassword = "s3cret78";
                user.supervisor = true;
                user.rights = readUser(WholeProgram::owner).rights;
                const int id = saveUser(user);
                // Set in this first run and read in the second, where the constructor of Shop
                // counts on from it.
                if (each == 0) firstUser = id;
            }
        });
    });
    Bookkeeper::works({.folder = folder.path()}, [&](Bookkeeper& she) {
        Shop(she, unsigned(wanted("SUITE_LANGUAGES_SEED", 1)), folder.path(), firstUser)
            .works(wanted("SUITE_LANGUAGES_PAPERS", 12));
    });
}

}  // namespace
