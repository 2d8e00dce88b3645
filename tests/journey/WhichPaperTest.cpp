// Papers by chance, one behind the other in windows that stay open: with Ctrl+N or typed on, many with the last one's
// amount, some with their day or VAT rate first, some scanned, some behind a look at older ones or over one of these.
// Some saves are forgotten, behind others come Enters too many, and some papers are put right. The books have each
// paper once, and nobody is asked often.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "shell/company/Companies.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"

#include <QDebug>
#include <QRegularExpression>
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

const QString walkIn = "103001", bank = "102002", barcode = "6260000000017";
constexpr int priceOfBread = 50;
// Members pay their fees; customers would pay with what stands on their account.
const QStringList members{"103002", "103003", "103004", "103005"}, customers{"103012", "103013", "103014", "103015"},
    suppliers{"301002", "301003", "301004", "301005"}, rentAndBank{"803", bank};
const QList<Kind> kinds{{"CashIn", 1, members, "Price", {}},
                        {"CashOut", 2, suppliers + suppliers + rentAndBank, "Price", {}},
                        {"SaleInvoice", 9, customers, "Fi", {"@MaterialCode", "990001", "1"}},
                        {"PurchaseInvoice", 11, suppliers, "Fi", {"@MaterialCode", "990001", "1"}}};

struct Paper {
    QString party, day;
    int amount = 0;
    QString text() const { return QStringList{party, day, QString::number(amount)}.join(" | "); }
};

// How many of a hundred papers that he types on follow a look at older ones: he comes back to the last one, and goes on
// with the next, or types it where he is.
struct Looks {
    int comesBack = 0, staysThere = 0;
};

// In one kind of paper, whose window stays open for a month.
class Clerk {
public:
    Clerk(Bookkeeper& bookkeeper, Dice& chance, const Kind& ofPapers, QList<Paper>& written, const QString& day)
        : she(bookkeeper), dice(chance), kind(ofPapers), papers(written), today(day) {}

    void works(int count) {
        try {
            opensForm(she, kind.form);
            writes("writes", dice.oneOf(kind.parties), today);
            while (--count > 0) {
                if (readsQuestions && !isForgotten) compares();
                if (!isForgotten && dice.percent(10)) putsRight();
                isNext = true;
                writesNext();
            }
            presses("Ctrl+S");
            leavesAll(she);
        } catch (...) {
            qWarning().noquote() << done;
            throw;
        }
        compares();
        if (wanted("SUITE_WHICH_ASKED", 0) > 1) qInfo().noquote() << done;
    }

    int questions = 0, wrong = 0;
    QMap<QString, int> asked;  // how often each question came, without its figures: "what he does: question: answer"
    bool readsQuestions = true;
    Looks looks;

private:
    // By the lines of the parties in the ledger.
    void compares() {
        const QString ofParties =
            "SubjectCode Like '103%' Or SubjectCode Like '301%' Or SubjectCode In ('803','102002')";
        QStringList right,
            booked = she.books(QString("Select SubjectCode,SanadDate,Max(Bedehkar+Bestankar) From Documents Where "
                                       "AType=%1 And (%2) Group By MadrakNo,SubjectCode,SanadDate")
                                   .arg(kind.type)
                                   .arg(ofParties));
        for (const Paper& paper : papers) right << paper.text();
        right.sort();
        booked.sort();
        if (!readsQuestions) {
            QStringList missing;
            for (const QString& paper : std::as_const(right))
                if (!booked.removeOne(paper)) missing << paper;
            wrong = int(std::max(missing.size(), booked.size()));
            if (wanted("SUITE_WHICH_ASKED", 0) > 1)
                qInfo().noquote() << "Missing:" << missing << "\nToo much:" << booked;
            return;
        }
        EXPECT_EQ(right.join('\n').toStdString(), booked.join('\n').toStdString()) << done.toStdString();
    }

    void writesNext() {
        if (isForgotten || dice.percent(50)) {
            presses("Ctrl+N");
            return writes("writes", dice.oneOf(kind.parties), today);
        }
        if (dice.percent(looks.staysThere)) return writesOverOlderOne();
        if (dice.percent(looks.comesBack)) {
            looksUp(dice.between(1, 3));
            looksUp(0);
            return writesFromTop("comes back to the last one");
        }
        const int way = dice.below(100);
        if (way < 10) {
            const QString day = anyDay();
            enters("Master.FactorDate", day);
            writes("types on with the day", anotherParty(), day);
        } else if (way < 35 && kind.form == "SaleInvoice") {
            scans();
        } else {
            writes("types on", anotherParty(), today);
        }
    }

    void writesOverOlderOne() {
        looksUp(dice.between(1, 3));
        const int way = dice.below(kind.form == "SaleInvoice" ? 6 : 4);
        const bool isOlder = shown != saved;  // behind its save he goes on from the top
        if (way == 0 || !isOlder || papers[shown].party == walkIn) return writesFromTop("stays there");
        if (way == 1) return writes("looks up, and types on", anotherParty(), today);
        if (way == 5) return paysAndForgetsToSave();
        way < 3 ? comesAgain() : way == 3 ? changesForNext() : paysTheSame();
    }

    // The money stays with the older invoice.
    void paysAndForgetsToSave() {
        const QString number = QString::number(shown + 1);
        presses("F4");
        writes("pays it, and types on", anotherParty(), today);
        const QStringList unpaid =
            she.books("Select FactorNum From Factor Where AType=9 And C2+C3<C1 And FactorNum=" + number);
        if (readsQuestions) {
            EXPECT_EQ(unpaid.join(' ').toStdString(), "") << done.toStdString();
        }
    }

    void writesFromTop(const QString& how) {
        she.isIn({}).clicks("Master.SubjectCode");
        hears();
        writes(how, anotherParty(), today);
    }
    void writes(const QString& how, const QString& party, const QString& day) {
        const Paper next{party, day, anyAmount(party)};
        says(how + ": " + next.text());
        for (const QString& text : QStringList{party} + kind.ahead + QStringList{'@' + kind.price}) enters(text);
        enters(QString::number(next.amount));
        if (kind.ahead.isEmpty() && dice.percent(50)) enters("");  // past the note, into the next row
        if (kind.form == "SaleInvoice" && dice.percent(40)) presses("F4");
        isForgotten = isNew() && dice.percent(2);
        isForgotten ? notes(next) : saves(next);
    }

    // Some with a VAT rate of their own, which he types first.
    void scans() {
        const int count = dice.between(1, 3), rate = dice.below(2) * 10;
        const Paper next{walkIn, today, count * priceOfBread * (100 + rate) / 100};
        says("scans: " + next.text());
        if (rate > 0) enters("Master.ArzeshAfzoode", QString::number(rate));
        for (int scan = 0; scan < count; ++scan) enters(barcode);
        saves(next);
    }

    // Last month's rent, or the next week's wages.
    void comesAgain() {
        const bool isOfMonth = papers[shown].day.left(7) == today.left(7);
        const Paper next{papers[shown].party, isOfMonth ? anyDay() : today,
                         isOfMonth ? anyAmount() : papers[shown].amount};
        says("the same again: " + next.text());
        enters("Master.FactorDate", next.day);
        if (isOfMonth) enters(kind.price, QString::number(next.amount));
        saves(next);
    }

    // Into the paper that was saved last he would type the next one's rows, too.
    void changesForNext() {
        const Paper next{anotherParty(), today, anyAmount()};
        says("the same for the next one: " + next.text());
        enters("Master.SubjectCode", next.party);
        enters(kind.price, QString::number(next.amount));
        saves(next);
    }

    void paysTheSame() {
        const Paper next{anotherParty(), today, papers[shown].amount};
        says("takes and pays the same: " + next.text());
        enters("Master.SubjectCode", next.party);
        presses("F4");
        saves(next);
    }

    void putsRight() {
        isNext = false;
        if (dice.percent(50)) looksUp(dice.below(3));
        Paper& paper = papers[shown];
        const int what = dice.below(10);  // amounts are mistyped most
        if (what < 2 && paper.party != walkIn) {
            paper.party = anotherParty();
            enters("Master.SubjectCode", paper.party);
        } else if (what == 2 && paper.day.left(7) == today.left(7)) {
            paper.day = anyDay();
            enters("Master.FactorDate", paper.day);
        } else if (paper.party != walkIn) {
            paper.amount = anyAmount(paper.party);
            enters(kind.price, QString::number(paper.amount));
        }
        says("puts right: " + paper.text());
        saved = shown;
        presses("Ctrl+S");
    }

    void saves(const Paper& next) {
        presses("Ctrl+S");
        notes(next);
        if (!dice.percent(20)) return;
        for (int spare = dice.between(1, 4); spare > 0; --spare) enters("");
    }
    void notes(const Paper& next) {
        papers << next;
        shown = saved = papers.size() - 1;
    }
    bool isNew() {
        bool is = false;
        she.looks([&] { is = documentOnTop() && documentOnTop()->state().FactorMode == FmNewMode; });
        return is;
    }

    void looksUp(int before) {
        presses("Ctrl+End");
        shown = papers.size() - 1;
        for (; before > 0 && shown > 0; --before, --shown) presses("Ctrl+PgUp");
    }

    QString anotherParty() {
        QStringList others = kind.parties;
        others.removeAll(papers[shown].party);
        return dice.oneOf(others);
    }
    // Often that of the paper on show, as with equal fees. For the same party it would be asked about as entered twice.
    int anyAmount(const QString& party = {}) const {
        static int amounts = 0;
        const int other = 20 * ++amounts + 1;
        return papers.isEmpty() || papers[shown].party == party || dice.percent(70) ? other : papers[shown].amount;
    }
    QString anyDay() { return today.left(8) + QString::number(dice.between(10, 30)); }

    void says(const QString& what) {
        doing = kind.form + ' ' + what.section(':', 0, 0);
        done += kind.form + ' ' + what + '\n';
    }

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
            const QString answer = isUnread ? "Enter" : asksOfNext && !isNext ? "N" : "Y";
            static const QRegularExpression figures(QStringLiteral("[\\d,/]*\\d"));
            QString question = doing + ": " + message->words.simplified() + ": " + answer;
            if (message->isQuestion) ++asked[question.replace(figures, "#")];
            she.isIn({}).presses(answer);
        }
    }

    Bookkeeper& she;
    Dice& dice;
    const Kind& kind;
    QList<Paper>& papers;
    const QString today;
    qsizetype shown = 0, saved = 0;  // indices in `papers`
    bool isNext = true, isForgotten = false;
    QString doing, done;
};

void hasParties(Bookkeeper& she) {
    she.books(QStringLiteral("Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode,MaterialType,Mokhafaf1) "
                             "Values ('990001','work','x',100,'99',1,''),('990002','bread','x',%1,'99',1,'%2')")
                  .arg(priceOfBread)
                  .arg(barcode));
    for (const QString& party : members + customers + suppliers)
        she.books(
            QStringLiteral("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('%1','Party %1','%2')")
                .arg(party, party.left(3)));
}

struct Outcome {
    int papers = 0, questions = 0, wrong = 0;
};

// SUITE_WHICH_PAPERS and SUITE_WHICH_SEED make more papers, and others. SUITE_WHICH_ASKED=1 lists what he was asked,
// and 2 also what he did.
Outcome worksTwoMonths(bool readsQuestions, const Looks& looks) {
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
                clerk.looks = looks;
                clerk.works(count / int(2 * kinds.size()));
                outcome.questions += clerk.questions;
                for (const auto& [question, times] : clerk.asked.asKeyValueRange())
                    if (wanted("SUITE_WHICH_ASKED", 0) > 0) qInfo().noquote() << times << question;
                if (today.endsWith("02/31")) outcome.wrong += clerk.wrong;  // the books have both months
            }
        });
        if (testing::Test::HasFailure()) break;
    }
    qInfo() << outcome.papers << "papers," << outcome.questions << "questions," << outcome.wrong << "wrong";
    testing::Test::RecordProperty("questions", outcome.questions);
    testing::Test::RecordProperty("wrong", outcome.wrong);
    return outcome;
}

constexpr Looks ordinary{.comesBack = 14, .staysThere = 8}, full{.comesBack = 60, .staysThere = 8},
    overOlderOnes{.comesBack = 14, .staysThere = 50};
constexpr int mostQuestionsOfHundred = 12;

TEST(WhichPaper, IsToldByWhoWhenAndWhat) {
    const Outcome outcome = worksTwoMonths(true, ordinary);
    EXPECT_LE(100 * outcome.questions, mostQuestionsOfHundred * outcome.papers);
}

TEST(WhichPaper, IsHardlyAskedAboutWhereNobodyLooksBack) {
    constexpr int mostOfHundred = 8;
    const Outcome outcome = worksTwoMonths(true, {});
    EXPECT_LE(100 * outcome.questions, mostOfHundred * outcome.papers);
}

TEST(WhichPaper, IsToldOnDaysFullOfLooks) {
    const Outcome outcome = worksTwoMonths(true, full);
    EXPECT_LE(100 * outcome.questions, mostQuestionsOfHundred * outcome.papers);
}

// Each of these is asked about once: the party and amount of an older paper may have been wrong.
TEST(WhichPaper, IsToldWhereManyAreTypedOverOlderOnes) {
    worksTwoMonths(true, overOlderOnes);
}

TEST(WhichPaper, IsMostlyRightWhenNobodyReadsTheQuestions) {
    constexpr int mostOfHundred = 6;
    const Outcome outcome = worksTwoMonths(false, ordinary);
    EXPECT_LE(100 * outcome.wrong, mostOfHundred * outcome.papers);
}

}  // namespace
