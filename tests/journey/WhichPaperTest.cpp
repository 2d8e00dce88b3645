// Papers by chance, one behind the other in windows that stay open: with Ctrl+N or typed on, some with their day first,
// some into an old one that was only looked at, some as last month's with a new day. In between the last one is put
// right. Whoever reads the questions finds each paper once in the books, and isn't asked often.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "shell/company/Companies.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/DayOnWall.h"

#include <QScopedValueRollback>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct Kind {
    QString entry, form;
    int type;
    QStringList parties;
    QString price;      // the cell that makes the amount
    QStringList ahead;  // of it, in the same row
};

const QStringList customers{"103002", "103003", "103004", "103005"}, suppliers{"301002", "301003", "301004", "301005"};
const QList<Kind> kinds{{"Cash received", "CashIn", 1, customers, "Price", {}},
                        {"Payments and expenses", "CashOut", 2, suppliers, "Price", {}},
                        {"Sale invoice", "SaleInvoice", 9, customers, "Fi", {"@MaterialCode", "990001", "1"}},
                        {"Purchase invoice", "PurchaseInvoice", 11, suppliers, "Fi", {"@MaterialCode", "990001", "1"}}};

struct Paper {
    QString party, day;
    int amount = 0;
    QString text() const { return QStringList{party, day, QString::number(amount)}.join(" | "); }
};

class Clerk {
public:
    Clerk(Bookkeeper& bookkeeper, Dice& chance, const QString& today)
        : she(bookkeeper), dice(chance), month(today.left(8)) {}

    // `papers`: those that are there, and from now on those that should be.
    void works(const Kind& paperKind, QList<Paper>& papers, int count) {
        kind = &paperKind;
        isSaved = false;
        opensForm(she, kind->form);
        for (int paper = 0; paper < count; ++paper) {
            writes(papers);
            if (dice.percent(12)) corrects(papers.last());
        }
        leavesAll(she);
    }

    int questions = 0;
    QString done;

private:
    void writes(QList<Paper>& papers) {
        const int way = dice.below(100);
        const bool hasLast = !papers.isEmpty();
        Paper next{dice.oneOf(kind->parties), {}, 10 * dice.between(1, 90) + 1};
        if (hasLast && way < 8) return copies(papers);
        if (hasLast && way < 16) {
            presses("Ctrl+Home Ctrl+PgDn");
            says("looks up, and types " + next.text());
        } else if (!isSaved || !hasLast || way < 50 || next.party == papers.last().party) {
            presses("Ctrl+N");
            says("Ctrl+N, " + next.text());
        } else if (way < 60) {
            next.day = dayOfMonth();
            she.isIn({}).clicks("Master.FactorDate");
            enters({next.day});
            says("types on with the day, " + next.text());
        } else {
            says("types on, " + next.text());
        }
        if (next.party == shown("Master.SubjectCode")) presses("Ctrl+N");  // nobody could tell that it is another paper
        enters(QStringList{next.party} + kind->ahead + QStringList{'@' + kind->price, QString::number(next.amount)});
        next.day = shown("Master.FactorDate");
        saves(true);
        papers << next;
    }

    // Last month's rent, or whatever comes again.
    void copies(QList<Paper>& papers) {
        presses("Ctrl+Home");
        const QString party = shown("Master.SubjectCode"), before = shown("Master.FactorDate");
        const int amount = shown("Master.C1").remove(',').toInt();
        if (before.startsWith(month)) return writes(papers);
        const Paper next{party, dayOfMonth(), amount};
        says("the same again: " + next.text());
        she.isIn({}).clicks("Master.FactorDate");
        enters({next.day});
        saves(true);
        papers << next;
    }

    void corrects(Paper& last) {
        const int what = dice.below(3);
        if (what == 0) {
            QStringList others = kind->parties;
            others.removeOne(last.party);
            last.party = dice.oneOf(others);
            she.isIn({}).clicks("Master.SubjectCode");
            enters({last.party});
        } else if (what == 1 || !last.day.startsWith(month)) {
            last.amount += 1000;
            she.isIn({}).clicks(kind->price, 1);
            enters({QString::number(last.amount)});
        } else {
            last.day = dayOfMonth();
            she.isIn({}).clicks("Master.FactorDate");
            enters({last.day});
        }
        says("puts it right: " + last.text());
        saves(false);
    }

    QString dayOfMonth() { return month + QString::number(dice.between(10, 30)); }

    void says(const QString& what) { done += kind->entry + ": " + what + '\n'; }

    QString shown(const QString& name) {
        QString value;
        she.looks([&] { value = documentOnTop()->FormInfo.GetValue(name).trimmed(); });
        return value;
    }

    void saves(bool isNext) {
        presses("Ctrl+S", isNext);
        isSaved = true;
    }

    void presses(const QString& keys, bool isNext = true) {
        for (const QString& key : keys.split(' ')) {
            she.isIn({}).presses(key);
            hears(isNext);
        }
    }

    void enters(const QStringList& texts) {
        for (const QString& text : texts) {
            she.isIn({}).enters({text});
            hears(true);
        }
    }

    void hears(bool isNext) {
        for (std::optional<ReadMessage> message;;) {
            she.looks([&] { message = messageOnTop(); });
            if (!message) return;
            questions += message->isQuestion;
            done += "  " + message->words.simplified() + '\n';
            const bool isOfNext = message->words.contains("begin the next one");
            const QString meant = isOfNext && !isNext ? "N" : "Y";
            she.isIn({}).presses(message->isQuestion ? meant : "Enter");
        }
    }

    Bookkeeper& she;
    Dice& dice;
    const QString month;
    const Kind* kind = nullptr;
    bool isSaved = false;
};

void hasParties(Bookkeeper& she) {
    she.books(
        "Insert Into Material (MaterialCode,MaterialName,M1,M3,ParentCode,MaterialType) Values "
        "('990001','work','x',100,'99',1)");
    for (const QString& party : customers + suppliers)
        she.books(
            QStringLiteral("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('%1','Party %1','%2')")
                .arg(party, party.left(3)));
}

// SUITE_WHICH_PAPERS and SUITE_WHICH_SEED make more papers, and others.
TEST(WhichPaper, IsToldByWhoWhenAndWhat) {
    const QTemporaryDir folder;
    const int papers = wanted("SUITE_WHICH_PAPERS", 40);
    Dice dice(wanted("SUITE_WHICH_SEED", 1));
    QHash<QString, QList<Paper>> meant;
    int questions = 0;
    for (const QString today : {"1405/01/31", "1405/02/31"}) {
        const QScopedValueRollback clock(dayOnWall, std::function<QDate()>([&] { return ShamsiTextToDate(today); }));
        Bookkeeper::works({.folder = folder.path(), .language = 2}, [&](Bookkeeper& she) {
            if (meant.isEmpty()) hasParties(she);
            she.isInMainWindow().looks([&] { workOn(today); });
            Clerk clerk(she, dice, today);
            for (const Kind& kind : kinds) {
                QList<Paper>& ofKind = meant[kind.form];
                clerk.works(kind, ofKind, papers / int(2 * kinds.size()));
                QStringList wanted;
                for (const Paper& paper : ofKind) wanted << paper.text();
                wanted.sort();
                EXPECT_EQ(wanted,
                          she.books(QString("Select SubjectCode,FactorDate,C1 From Factor Where AType=%1 Order By "
                                            "SubjectCode+' | '+FactorDate+' | '+Cast(C1 As nvarchar(20))")
                                        .arg(kind.type)))
                    << clerk.done.toStdString();
            }
            questions += clerk.questions;
        });
        if (HasFailure()) return;
    }
    constexpr int mostOfHundred = 25;
    EXPECT_LE(100 * questions, mostOfHundred * papers) << questions;
}

}  // namespace
