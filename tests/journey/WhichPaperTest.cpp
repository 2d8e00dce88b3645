// Papers by chance, one behind the other in windows that stay open: with Ctrl+N or typed on, some with their day first,
// some scanned, some into an old one that was only looked at, and some as an old one with a new day or party. In
// between one is put right. The books have each paper once, and nobody is asked often.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "shell/company/Companies.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"

#include <QDebug>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct Kind {
    QString form;
    int type;
    QStringList parties;
    QString price;      // the cell that makes the amount
    QStringList ahead;  // of it, in the same row
};

const QString walkIn = "103001", barcode = "6260000000017";
constexpr int priceOfBread = 50;
const QStringList customers{"103002", "103003", "103004", "103005"}, suppliers{"301002", "301003", "301004", "301005"};
const QList<Kind> kinds{{"CashIn", 1, customers, "Price", {}},
                        {"CashOut", 2, suppliers, "Price", {}},
                        {"SaleInvoice", 9, customers, "Fi", {"@MaterialCode", "990001", "1"}},
                        {"PurchaseInvoice", 11, suppliers, "Fi", {"@MaterialCode", "990001", "1"}}};

struct Paper {
    QString party, day;
    int amount = 0;
    QString text() const { return QStringList{party, day, QString::number(amount)}.join(" | "); }
};

// In one kind of paper, whose window stays open for a month.
class Clerk {
public:
    Clerk(Bookkeeper& bookkeeper, Dice& chance, const Kind& ofPapers, QList<Paper>& written, const QString& day)
        : she(bookkeeper), dice(chance), kind(ofPapers), papers(written), today(day) {}

    void works(int count) {
        try {
            opensForm(she, kind.form);
            writes();
            while (--count > 0) {
                if (dice.percent(12)) putsRight();
                isNext = true;
                writesNext();
            }
            leavesAll(she);
        } catch (...) {
            qWarning().noquote() << done;
            throw;
        }
        compares();
    }

    int questions = 0, wrong = 0;
    bool readsQuestions = true;

private:
    // By the lines of the parties in the ledger.
    void compares() {
        QStringList right,
            booked = she.books(
                QString("Select SubjectCode,SanadDate,Max(Bedehkar+Bestankar) From Documents Where AType=%1 And "
                        "(SubjectCode Like '103%' Or SubjectCode Like '301%') Group By MadrakNo,SubjectCode,SanadDate")
                    .arg(kind.type));
        for (const Paper& paper : papers) right << paper.text();
        right.sort();
        booked.sort();
        if (!readsQuestions) {
            int missing = 0;
            for (const QString& paper : std::as_const(right)) missing += !booked.removeOne(paper);
            wrong = std::max(missing, int(booked.size()));
            return;
        }
        EXPECT_EQ(right.join('\n').toStdString(), booked.join('\n').toStdString()) << done.toStdString();
    }

    void writesNext() {
        const int way = dice.below(100);
        if (way < 45) {
            presses("Ctrl+N");
            writes();
        } else if (way < 51) {
            const QString day = anyDay();
            enters("Master.FactorDate", day);
            writesBehind("types on with the day", day);
        } else if (way < 59) {
            looksUp(dice.below(3));
            writesBehindOld();
        } else if (way < 64) {
            comesAgain();
        } else if (way < 69) {
            changesForNext();
        } else if (way < 77 && kind.form == "SaleInvoice") {
            scans();
        } else {
            writesBehind("types on");
        }
    }

    void writes() { writes("writes", dice.oneOf(kind.parties), today); }
    // Of the same party nobody could tell that it is another paper.
    void writesBehind(const QString& how, const QString& day = {}) {
        writes(how, anotherParty(), day.isEmpty() ? today : day);
    }
    // Where the cursor still stands at the party, he sees the old paper's day beside it.
    void writesBehindOld() {
        QString place;
        she.looks([&] { place = fieldWithCursor(); });
        if (place == "Master.SubjectCode" && papers[shown].day != today) enters("Master.FactorDate", today);
        writesBehind("looks up, and types on");
    }
    void writes(const QString& how, const QString& party, const QString& day) {
        const Paper next{party, day, anyAmount()};
        says(how + ": " + next.text());
        for (const QString& text : QStringList{party} + kind.ahead + QStringList{'@' + kind.price}) enters(text);
        enters(QString::number(next.amount));
        saves(next);
    }

    void scans() {
        const int count = dice.between(1, 3);
        const Paper next{walkIn, today, count * priceOfBread};
        says("scans: " + next.text());
        for (int scan = 0; scan < count; ++scan) enters(barcode);
        saves(next);
    }

    // Last month's rent.
    void comesAgain() {
        looksUp(int(papers.size()) - 1 - dice.below(3));
        if (papers[shown].day.left(7) == today.left(7)) return writesBehindOld();
        const Paper next{papers[shown].party, today, papers[shown].amount};
        says("the same again: " + next.text());
        enters("Master.FactorDate", next.day);
        saves(next);
    }

    // Into the paper that was saved last he would type the next one's rows, too.
    void changesForNext() {
        if (papers.size() < 2) return writesBehind("types on");
        looksUp(dice.between(1, 3));
        if (papers[shown].party == walkIn) return writesBehindOld();
        const Paper next{anotherParty(), papers[shown].day,
                         papers[shown].amount + 10};  // else it would be a correction
        says("the same for the next one: " + next.text());
        enters("Master.SubjectCode", next.party);
        enters(kind.price, QString::number(next.amount));
        saves(next);
    }

    void putsRight() {
        isNext = false;
        if (dice.percent(50)) looksUp(dice.below(3));
        Paper& paper = papers[shown];
        const int what = dice.below(3);
        if (what == 0 && paper.party != walkIn) {
            paper.party = anotherParty();
            enters("Master.SubjectCode", paper.party);
        } else if (what == 1 && paper.day.left(7) == today.left(7)) {
            paper.day = anyDay();
            enters("Master.FactorDate", paper.day);
        } else if (paper.party != walkIn) {
            paper.amount = anyAmount();
            enters(kind.price, QString::number(paper.amount));
        }
        says("puts right: " + paper.text());
        presses("Ctrl+S");
    }

    void saves(const Paper& next) {
        presses("Ctrl+S");
        papers << next;
        shown = papers.size() - 1;
    }

    void looksUp(int before) {
        presses("Ctrl+End");
        shown = papers.size() - 1;
        for (; before > 0 && shown > 0; --before, --shown) presses("Ctrl+PgUp");
    }

    QString anotherParty() {
        QStringList others = kind.parties;
        others.removeOne(papers[shown].party);
        return dice.oneOf(others);
    }
    // Equal ones would be asked about as entered twice.
    static int anyAmount() {
        static int count = 0;
        return 20 * ++count + 1;
    }
    QString anyDay() { return today.left(8) + QString::number(dice.between(10, 30)); }

    void says(const QString& what) { done += kind.form + ' ' + what + '\n'; }

    void presses(const QString& key) {
        she.isIn({}).presses(key);
        hears();
    }
    void enters(const QString& text) {
        she.isIn({}).enters({text});
        hears();
    }
    void enters(const QString& place, const QString& text) {
        she.isIn({}).clicks(place, 1);
        hears();
        enters(text);
    }

    void hears() {
        for (std::optional<ReadMessage> message;;) {
            she.looks([&] { message = messageOnTop(); });
            if (!message) return;
            questions += message->isQuestion;
            done += "  " + message->words.simplified() + '\n';
            const bool asksOfNext = message->words.contains("next");
            const bool isUnread = !message->isQuestion || !readsQuestions;
            she.isIn({}).presses(isUnread ? "Enter" : asksOfNext && !isNext ? "N" : "Y");
        }
    }

    Bookkeeper& she;
    Dice& dice;
    const Kind& kind;
    QList<Paper>& papers;
    const QString today;
    qsizetype shown = 0;
    bool isNext = true;
    QString done;
};

void hasParties(Bookkeeper& she) {
    she.books(QStringLiteral("Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode,MaterialType,Mokhafaf1) "
                             "Values ('990001','work','x',100,'99',1,''),('990002','bread','x',%1,'99',1,'%2')")
                  .arg(priceOfBread)
                  .arg(barcode));
    for (const QString& party : customers + suppliers)
        she.books(
            QStringLiteral("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('%1','Party %1','%2')")
                .arg(party, party.left(3)));
}

struct Outcome {
    int papers = 0, questions = 0, wrong = 0;
};

// SUITE_WHICH_PAPERS and SUITE_WHICH_SEED make more papers, and others.
Outcome worksTwoMonths(bool readsQuestions) {
    const QTemporaryDir folder;
    const int count = wanted("SUITE_WHICH_PAPERS", 48);
    Dice dice(unsigned(wanted("SUITE_WHICH_SEED", 1)));
    QHash<QString, QList<Paper>> meant;
    Outcome outcome{.papers = count};
    for (const QString today : {"1405/01/31", "1405/02/31"}) {
        const QScopedValueRollback clock(dayOnWall, std::function<QDate()>([&] { return ShamsiTextToDate(today); }));
        Bookkeeper::works({.folder = folder.path(), .language = 2}, [&](Bookkeeper& she) {
            she.isInMainWindow().looks([&] { workOn(today); });
            if (meant.isEmpty()) hasParties(she);
            for (const Kind& kind : kinds) {
                Clerk clerk(she, dice, kind, meant[kind.form], today);
                clerk.readsQuestions = readsQuestions;
                clerk.works(count / int(2 * kinds.size()));
                outcome.questions += clerk.questions;
                if (today.endsWith("02/31")) outcome.wrong += clerk.wrong;  // the books have both months
            }
        });
        if (testing::Test::HasFailure()) break;
    }
    testing::Test::RecordProperty("questions", outcome.questions);
    testing::Test::RecordProperty("wrong", outcome.wrong);
    return outcome;
}

TEST(WhichPaper, IsToldByWhoWhenAndWhat) {
    constexpr int mostOfHundred = 25;
    const Outcome outcome = worksTwoMonths(true);
    EXPECT_LE(100 * outcome.questions, mostOfHundred * outcome.papers);
}

TEST(WhichPaper, IsMostlyRightWhenNobodyReadsTheQuestions) {
    constexpr int mostOfHundred = 6;
    const Outcome outcome = worksTwoMonths(false);
    EXPECT_LE(100 * outcome.wrong, mostOfHundred * outcome.papers);
}

}  // namespace
