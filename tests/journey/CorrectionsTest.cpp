// Invoices that were entered wrong, saved and corrected leave the books that they leave when they are entered right at
// once: in all kinds, by two users who have tills of their own, with other default accounts in between. So do those
// that live on: each field of their header may be corrected behind the save or later, the next paper is begun from
// them, also another customer's, what they sold comes back, prices change in between, and the next paper is typed over
// one whose save was forgotten. Half of the shops have a form of their own, which knows no percentages.
#include "catalog/DmLocal.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "forms/frame/FormFrame.h"
#include "monkey/Audit.h"
#include "session/Session.h"

#include <gtest/gtest.h>

#include <map>

namespace {

struct Kind {
    QString entry;
    QStringList parties;  // "" is the walk-in customer
};

const QList<Kind> kinds{{"فاکتور فروش", {"", "103002", "103003"}},
                        {"برگشت از فروش", {"", "103002", "103003"}},
                        {"فاکتور خرید", {"301001", "301002"}},
                        {"برگشت از خرید", {"301001", "301002"}}};

struct Paper {
    Kind kind = {};
    QString party = {}, day = {};
    QList<QStringList> rows = {};  // item, quantity, price
    QString discount = {};
    QStringList paid = {};  // in cash and by card; or the one key that takes all
};

using Settings = std::map<QString, QString>;

struct Clerk {
    int id;
    Settings accounts;
};

const Settings before{{"FroushCode", "601"}, {"KharidCode", "701"}, {"TFroushCode", "603"}, {"KartKhan", "102002"}},
    after{{"FroushCode", "694"}, {"KharidCode", "794"}, {"TFroushCode", "696"}, {"KartKhan", "102003"}};

// Each place in a paper has two items of its own, so that none stands in it twice.
Paper paperBy(Dice& dice, const Kind& kind) {
    Paper paper{kind, dice.oneOf(kind.parties), dice.oneOf<QString>({"05", "12", "31"})};
    for (int row = 1; row <= dice.between(1, 3); ++row)
        paper.rows << QStringList{QString("100%1%2").arg(row).arg(dice.between(1, 2)),
                                  dice.oneOf<QString>({"1", "2.5", "10"}),
                                  dice.oneOf<QString>({"990", "1250", "40000"})};
    paper.discount = dice.oneOf<QString>({"0", "0", "99"});
    paper.paid = dice.oneOf<QStringList>({{"0", "0"}, {"300", "0"}, {"0", "200"}, {"300", "200"}, {"F4"}, {"F5"}});
    return paper;
}

bool isPaidInCash(const Paper& paper) {
    return paper.paid.first() == "F4" || paper.paid.first() == "300" ||
           (paper.party.isEmpty() && paper.paid != QStringList{"F5"});
}

bool isPaidByCard(const Paper& paper) {
    return paper.paid.last() == "F5" || paper.paid.last() == "200";
}

void works(Bookkeeper& she, const Clerk& clerk) {
    she.looks([&] {
        session().CurrentUserId = clerk.id;
        for (const auto& [name, account] : clerk.accounts) DmLocal().OptionList.SetByName(name, account);
    });
}

// Whatever is asked, she puts this paper right, and its money came or was given back. Cash that she typed is less than
// the paper's total: it stayed where it went, also when the party owes so much that none of it was due.
void saves(Bookkeeper& she, bool hasTypedCash, QString key = "Ctrl+S") {
    const std::pair<const char*, const char*> answers[] = {{"آغاز برگه بعدی", "N"},
                                                           {"باز نمی‌ماند", "Y"},
                                                           {"پرداخت شده", "Y"},
                                                           {"در سند جدید", "Y"},
                                                           {"طلب دارد. آیا", "N"},
                                                           {"بدهکار است. آیا", "N"},
                                                           {"آیا اکنون فقط", "N"},
                                                           {"پس داده شد", hasTypedCash ? "N" : "Y"},
                                                           {"آیا همه این برگه با آن", "N"},
                                                           {"پیش از این ثبت شده", "Y"}};
    QString words;
    do {
        she.presses(std::exchange(key, {})).looks([&] { words = wordsIn(topWindow()); });
        for (const auto& [question, answer] : answers)
            if (words.contains(question)) key = answer, she.reads(question);
    } while (!key.isEmpty());
}

// A key takes nothing of a total that came down when the party's money from before had paid the rest of the former one.
// But this time all was paid with the paper, so she types it.
void typesWhatWasPaid(Bookkeeper& she, const QString& key) {
    const QString field = key == "F4" ? "Master.C2" : "Master.C3";
    QString proposed, total;
    she.looks([&] {
        auto& form = dynamic_cast<FormFrame&>(topWindow()).FormInfo;
        proposed = form.GetValue(field);
        total = form.GetValue("Master.C1");
    });
    if (proposed == "0") she.clicks(field).enters({total.remove(',')});
}

void types(Bookkeeper& she, const Paper& paper, const Paper& wrong) {
    const qsizetype rowsBefore = wrong.rows.size();
    she.presses("Up").enters({paper.day, paper.party.isEmpty() ? "103001" : paper.party});
    if (rowsBefore > 0) she.enters({"@MaterialCode"}).presses("Home");  // a code replaces only where she went herself
    for (const QStringList& row : paper.rows)
        she.enters({"@MaterialCode", row[0], "@FCount", row[1], "@Fi", row[2], "@MaterialCode"});
    for (qsizetype row = paper.rows.size(); row < rowsBefore; ++row)
        she.presses("Ctrl+Del").reads("حذف").presses("Y").isIn(paper.kind.entry);
    she.presses("F8").enters({paper.discount});
    const bool takesAll = paper.paid.size() == 1;  // a part that was typed would stay
    she.enters({"@Master.C2", takesAll ? "0" : paper.paid[0], "@Master.C3", takesAll ? "0" : paper.paid[1]});
    if (takesAll) she.presses(paper.paid.first());
    const bool wasPaidInPart = wrong.paid.contains("300") || wrong.paid.contains("200");
    if (takesAll && wasPaidInPart) typesWhatWasPaid(she, paper.paid.first());
    saves(she, !takesAll);
}

void enters(Bookkeeper& she, const Paper& paper) {
    she.opens(paper.kind.entry);
    types(she, paper, {});
    she.isIn(paper.kind.entry).presses("Esc").isInMainWindow();
}

void corrects(Bookkeeper& she, const Paper& wrong, const Paper& paper) {
    she.opens(paper.kind.entry).presses("Ctrl+End");
    types(she, paper, wrong);
    she.isIn(paper.kind.entry).presses("Esc").isInMainWindow();
}

// What the first save booked stays on its accounts; what came with the correction is on those of that day.
Clerk whoWouldHaveEntered(const Paper& wrong, const Clerk& first, const Clerk& second) {
    Clerk clerk{isPaidInCash(wrong) ? first.id : second.id, first.accounts};
    if (!isPaidByCard(wrong)) clerk.accounts["KartKhan"] = second.accounts.at("KartKhan");
    if (wrong.discount == "0") clerk.accounts["TFroushCode"] = second.accounts.at("TFroushCode");
    return clerk;
}

void stocksTheShop(Bookkeeper& she) {
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values ('10011','a','x',7,500,'10'),"
        "('10012','b','x',8,500,'10'),('10021','c','x',0,0,'10'),('10022','d','x',9,40,'10'),"
        "('10031','e','x',3,500,'10'),('10032','f','x',4,500,'10')");
    she.books(
        "Insert Into FactorRow (SanadYear,SType,AType,FactorNum,AnbarColCode,MaterialCode,FCount,FCountSign) "
        "Select 1405,1,114,1,'101',MaterialCode,9999,9999 From Material Where MaterialCode Like '100__'");
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103002','Reza','103'),('103003','Mina','103'),"
        "('301001','Sara','301'),('301002','Ali','301'),('102003','Bank 2','102'),('694','s','6'),('696','d','6'),('794','p','7')");
    she.books("Insert Into VOK.dbo.Users (Sandogh,U15) Values ('110002',1)");
}

QStringList contentOf(Bookkeeper& she) {
    QStringList rows;
    for (const char* statement :
         {"Select AType,FactorNum,FactorDate,SubjectCode,SumFactor,IsNull(T0,0),C1,IsNull(C2,0),IsNull(C3,0),"
          "IsNull(C5,0),F36 From Factor Order By AType,FactorNum",
          "Select AType,FactorNum,MaterialCode,FCountSign,Price,IsNull(FiKharid,0) From FactorRow Where AType<>114 "
          "Order By AType,FactorNum,MaterialCode",
          "Select AType,MadrakNo,SanadDate,SubjectCode,Bedehkar,Bestankar From Documents Where IsNull(NotUse,'')<>'1' "
          "Order By AType,MadrakNo,SubjectCode,Bedehkar,Bestankar",
          "Select MaterialCode,M2,Mojodi From MaterialMojodi Where MaterialCode Like '100__' Order By MaterialCode"})
        rows << she.books(statement);
    rows.sort();
    return rows;
}

class Corrections : public testing::TestWithParam<unsigned> {};

TEST_P(Corrections, LeaveTheBooksOfWhatIsRightAtOnce) {
    constexpr int papers = 8;
    QStringList corrected, rightAtOnce;
    QList<std::pair<Paper, Clerk>> meant;
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        stocksTheShop(she);
        Dice dice(GetParam());
        for (int count = 0; count < papers; ++count) {
            const Kind kind = dice.oneOf(kinds);
            const Paper wrong = paperBy(dice, kind), paper = paperBy(dice, kind);
            const Clerk first{dice.between(101, 102), dice.percent(50) ? before : after},
                second{dice.between(101, 102), dice.percent(50) ? before : after};
            works(she, first);
            enters(she, wrong);
            works(she, second);
            corrects(she, wrong, paper);
            meant.emplaceBack(paper, whoWouldHaveEntered(wrong, first, second));
        }
        corrected = contentOf(she);
    });
    Bookkeeper::works({}, [&](Bookkeeper& she) {
        stocksTheShop(she);
        for (const auto& [paper, clerk] : meant) {
            works(she, clerk);
            enters(she, paper);
        }
        rightAtOnce = contentOf(she);
    });
    EXPECT_EQ(differenceOf(rightAtOnce, corrected).toStdString(), "");
}

// What may stand in each field above and below the rows. A field that the form gets is missed here at once.
const QHash<QString, QStringList> textsOfFields{{"FactorDate", {"05", "12", "31"}},  // behind the month
                                                {"SubjectCode", {}},
                                                {"FactorNote", {"", "urgent"}},
                                                {"ExchangeName", {"", "لیر"}},
                                                {"F46", {}},  // the currency brings it
                                                {"T0", {"0", "99", "10%", "2.5%"}},
                                                {"ArzeshAfzoode", {"10", "0"}},
                                                {"C2", {"0", "300"}},
                                                {"C3", {"0", "200"}},
                                                {"Hazineh", {"0", "700"}}};

const QString sale = kinds[0].entry, purchase = kinds[2].entry;

struct LivingPaper {
    QString entry;
    QStringList parties;
    QMap<QString, QString> header = {};  // texts by field
    QStringList rows = {};               // quantities, each of an item of its own
    QString price = {};                  // of each item; that of a sale is the first customer's, who has it by his list
    int twin = 1;                        // last digit of its items
    int invoice = 0;                     // whose goods come back; 0: none's
};

class Lives : public WorkByChance {
public:
    using WorkByChance::WorkByChance;
    const QString& story() const { return m_story; }

    // Answers the papers as they are in the end.
    QList<LivingPaper> goOn(int papers) {
        doesAndCompares(papers, [this] {
            worksInMonth(1);
            LivingPaper paper = begins(dice.oneOf(kinds));
            for (int changes = dice.between(1, 4); changes > 0; --changes) {
                const bool isLater = dice.percent(40);
                tells(isLater ? "later" : "behind the save");
                if (isLater) she.presses("Esc").isInMainWindow();
                if (isLater) pricesAre(she, 4700, 4600), she.opens(paper.entry).presses("Ctrl+End");
                const bool isNext = dice.percent(25);
                if (isNext) beginsNextFrom(paper, isLater);
                corrects(paper, isLater && !isNext);
            }
            she.presses("Esc").isInMainWindow();
            pricesAre(she, 4000, 3500);
            m_papers << paper;
            if (paper.entry == sale && dice.percent(50)) takesBack(paper);
        });
        return m_papers;
    }

    void enters(const LivingPaper& paper) {
        she.opens(paper.entry);
        if (paper.invoice != 0) she.presses("F3").isIn("").enters({QString::number(paper.invoice)}).isIn(paper.entry);
        types(paper, paper.header, paper.rows, paper.price);
        saves(she, true);
        she.presses("Esc").isInMainWindow();
    }
    static void pricesAre(Bookkeeper& she, int usual, int listed) {
        she.books(QString("Update Material Set M3=%1,M12=%2 Where MaterialCode Like '100__'").arg(usual).arg(listed));
    }

private:
    void compares() override {}  // once all are done, with those that were right at once

    LivingPaper begins(const Kind& kind) {
        tells(kind.entry);
        she.opens(kind.entry);
        LivingPaper paper = anyPaper(kind);
        if (dice.percent(30)) {
            types(paper, paper.header, paper.rows, paper.entry == sale ? QString() : paper.price);
            tells("  its save is forgotten");
            m_papers << paper;
            do paper = anyPaper(kind);
            while (paper.header["SubjectCode"] == m_papers.last().header["SubjectCode"]);
            paper.twin = 2;
        }
        types(paper, paper.header, paper.rows, paper.entry == sale ? QString() : paper.price);
        saves(she, true);
        return paper;
    }

    LivingPaper anyPaper(const Kind& kind) {
        LivingPaper paper{kind.entry, kind.parties};
        paper.parties.removeAll("");
        for (const QString& field : fieldsOnTop()) paper.header[field] = anyText(paper, field);
        for (int row = dice.between(1, 3); row > 0; --row) paper.rows << anyQuantity();
        if (kind.entry == sale)
            paper.price = paper.header["SubjectCode"] == "103003" ? "3500" : "4000";
        else  // what comes back has another price than on any bill, or it would count as proposed
            paper.price = kind.entry == purchase ? "4000" : "4321";
        return paper;
    }

    void takesBack(const LivingPaper& sold) {
        const int number = int(std::ranges::count(m_papers, sale, &LivingPaper::entry));
        LivingPaper back{"برگشت از روی فاکتور فروش", {}, {}, {"0.5"}, {}, sold.twin, number};
        back.header["FactorDate"] = anyText(back, "FactorDate");
        tells("all of its first item comes back, and not a half");
        enters(back);
        back.rows = {sold.rows[0]};
        she.opens(back.entry).presses("Ctrl+End");
        types(back, {}, back.rows);
        saves(she, true);
        she.presses("Esc").isInMainWindow();
        m_papers << back;
    }

    // Behind its save a party would begin the next paper.
    void corrects(LivingPaper& paper, bool isOpened) {
        QMap<QString, QString> header;
        for (const QString& field : dice.shuffled(paper.header.keys()).mid(0, dice.between(0, 2)))
            if (isOpened || field != "SubjectCode") header[field] = anyText(paper, field);
        paper.header.insert(header);
        QStringList rows(paper.rows.size());
        if (dice.percent(70)) rows[dice.below(rows.size())] = anyQuantity();
        for (qsizetype row = 0; row < rows.size(); ++row)
            if (!rows[row].isEmpty()) paper.rows[row] = rows[row];
        types(paper, header, rows);
        saves(she, true);
    }

    // Money and freight belong to the paper that it is begun from.
    // Another party's return has the VAT of his own bill.
    void beginsNextFrom(LivingPaper& paper, bool isOpened) {
        const bool hasBill = paper.entry != sale && paper.entry != purchase;
        m_papers << paper;
        for (const char* field : {"C2", "C3", "Hazineh"})
            if (paper.header.contains(field)) paper.header[field] = "0";
        tells("  begins the next one");
        worksInMonth(m_month + 1);
        const QString day = paper.header["FactorDate"] = anyText(paper, "FactorDate");
        she.clicks("Master.FactorDate").enters({day});
        if (isOpened && !hasBill) {
            const QString party = paper.header["SubjectCode"] = anyText(paper, "SubjectCode");
            she.clicks("Master.SubjectCode").enters({party});
        }
        she.presses("Ctrl+S").reads("آغاز برگه بعدی");
        saves(she, true, "Y");
    }

    // An empty quantity leaves the row as it is, and a new one without a price takes what is proposed.
    void types(const LivingPaper& paper, const QMap<QString, QString>& header, const QStringList& rows,
               const QString& price = {}) {
        tells("  " + rows.join(' '));
        for (const auto& [field, text] : header.asKeyValueRange()) tells("  " + field + ' ' + text);
        const bool isForgotten = paper.twin == 2 && rowsOnTop(she).contains("10011");
        QStringList first{"FactorDate", "SubjectCode", "ExchangeName"};
        if (isForgotten) first << "T0" << "ArzeshAfzoode";
        const auto typesInto = [&](const QString& field) {
            she.clicks("Master." + field);
            if (textsOfFields[field].contains("")) she.presses("Ctrl+A Del");
            she.enters({header[field]});
        };
        for (const QString& field : first)
            if (header.contains(field)) typesInto(field);
        for (qsizetype row = 0; row < rows.size(); ++row) {
            if (rows[row].isEmpty()) continue;
            const QString item = QString("100%1%2").arg(row + 1).arg(paper.twin);
            const QStringList rowsThere = rowsOnTop(she);
            const bool isNew = !rowsThere.contains(item);
            if (isNew && isForgotten && row == 0) {
                she.clicks("MaterialCode", int(rowsThere.size()) + 1).enters({item}).reads("هنوز برای");
                saves(she, true, "Y");
                she.enters({"@FCount", rows[row]});
            } else if (isNew) {
                she.enters({"@MaterialCode", item, "@FCount", rows[row]});
            }
            if (isNew && !price.isEmpty()) she.enters({"@Fi", price});
            if (!isNew) she.clicks("FCount", int(row) + 1).enters({rows[row]});
        }
        for (const QString& field : header.keys())
            if (!first.contains(field)) typesInto(field);
    }

    QStringList fieldsOnTop() {
        QStringList fields;
        she.looks([&] {
            const TZyColumnList& header = dynamic_cast<FormFrame&>(topWindow()).FormInfo.MasterColumn;
            for (int index = 0; index < header.columnCount(); ++index) {
                const TZyColumn& field = header.column(index);
                if (!field.Visible() || field.ReadOnly || field.RowTops() == 0 || field.FieldName == "FactorNum")
                    continue;
                if (!textsOfFields.contains(field.FieldName))
                    throw std::runtime_error("what may stand in " + field.FieldName.toStdString() + '?');
                if (field.FieldName != "F46") fields << field.FieldName;
            }
        });
        return fields;
    }

    static QStringList rowsOnTop(Bookkeeper& she) {
        QStringList items;
        she.looks([&] { items = ::rowsOnTop({"MaterialCode"}); });
        return items;
    }

    QString anyText(const LivingPaper& paper, const QString& field) {
        const bool isReturn = paper.entry != sale && paper.entry != purchase;
        if (isReturn && field == "ArzeshAfzoode") return dice.oneOf<QString>({"7", "8"});  // no bill's, as its price
        const QString text = dice.oneOf(field == "SubjectCode" ? paper.parties : textsOfFields[field]);
        return field == "FactorDate" ? QString("14050%1%2").arg(m_month).arg(text) : text;
    }

    void worksInMonth(int month) {
        m_month = month;
        she.looks([&] { session().WorkingDate = QString("1405/0%1/31").arg(month); });
    }
    QString anyQuantity() { return dice.oneOf<QString>({"1", "2.5", "10", "40"}); }

    void tells(const QString& what) {
        says(what);
        m_story += what + '\n';
    }

    QList<LivingPaper> m_papers;
    QString m_story;
    int m_month = 1;
};

void opensAShopWithPriceLists(Bookkeeper& she) {
    stocksTheShop(she);
    she.books(
        "Update Dictionary Set DicValue='yes' Where DicName In ('UseCurrencies','UsePriceLists','UseDocumentLinks')");
    she.books("Update Subject Set S20='2' Where SubjectCode='103003'");
    Lives::pricesAre(she, 4000, 3500);
    she.books(
        "Insert Into ExchangeBasic (ExchangeName,Active,BaseCurrency,ExchangeCodeNow,Sorting) Values (N'لیر',1,0,8,6)");
}

// Vouchers have their numbers in the order in which days were first booked on.
QStringList contentWithoutVoucherNumbers(Bookkeeper& she) {
    static const QRegularExpression number("Sanad(Num|Order)C?=[0-9]+( ¦ |$)");
    QStringList content;
    she.looks([&] { content = contentOfBooks().replaceInStrings(number, {}); });
    content.sort();
    return content;
}

TEST_P(Corrections, OfPapersThatLiveOnLeaveTheBooksOfWhatIsRightAtOnce) {
    QList<LivingPaper> papers;
    QStringList lived, rightAtOnce;
    QString story;
    worksInShop(opensAShopWithPriceLists, [&](Bookkeeper& she) {
        if (GetParam() % 2 == 0) she.books("Update VOK.dbo.ObjectRows Set ParentName='' Where FieldName='T0'");
        Lives lives(she, GetParam());
        papers = lives.goOn(wanted("SUITE_LIVES", 8));
        story = lives.story();
        lived = contentWithoutVoucherNumbers(she);
    });
    worksInShop(opensAShopWithPriceLists, [&](Bookkeeper& she) {
        for (const LivingPaper& paper : papers) Lives(she, 0).enters(paper);
        rightAtOnce = contentWithoutVoucherNumbers(she);
    });
    EXPECT_EQ(differenceOf(rightAtOnce, lived).toStdString(), "") << story.toStdString();
}

// SUITE_CORRECTIONS_SEED makes others.
const unsigned firstSeed = unsigned(wanted("SUITE_CORRECTIONS_SEED", 1));
INSTANTIATE_TEST_SUITE_P(Seeds, Corrections, testing::Range(firstSeed, firstSeed + 3));

}  // namespace
