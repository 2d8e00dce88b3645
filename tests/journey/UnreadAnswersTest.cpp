// Whoever types from paper answers each question with Enter, unread. Behind a day of papers of many kinds, in windows
// that stay open between them, and with some forgotten saves, the books are those of a clerk who reads the questions.
#include "driver/AnyPaper.h"
#include "driver/ByChance.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "monkey/Audit.h"
#include "shell/window/MainWindow.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QRegularExpression>

namespace {

enum class Begin { InNewWindow, ByKey, TypedOn };

struct PaperOfDay {
    QString form;
    Begin begin = Begin::InNewWindow;
    bool isForgotten = false;  // its save
    QStringList texts = {};    // each with Enter
    QStringList said = {};     // to who reads
};

class PaperClerk {
public:
    explicit PaperClerk(Bookkeeper& bookkeeper) : she(bookkeeper) {}
    virtual ~PaperClerk() = default;

    QStringList heard;

protected:
    virtual QString answerTo(const QString& question) = 0;
    virtual void reads(const QString& message) = 0;

    void begins() {
        if (paper.begin == Begin::ByKey) presses("Ctrl+N");
        if (paper.begin != Begin::InNewWindow) return;
        leaves();
        opensForm(she, paper.form);
        hears();
    }
    // Who looks for the menu sees that the last window is still open.
    void leaves() {
        for (int tries = 0; tries < 10 && !isOnTop<MainWindow>(); ++tries) {
            presses("Esc");
            if (isOnTop<DocumentWindow>()) presses("Ctrl+S");
        }
    }
    void enters(const QString& text) {
        she.isIn({}).notices({}).types(text);
        presses("Enter");
    }
    void presses(const QString& keys) {
        for (const QString& key : keys.split(' ')) {
            she.isIn({}).notices({}).presses(key);
            hears();
        }
    }
    template <class Window>
    bool isOnTop() {
        bool isThere = false;
        she.looks([&] { isThere = dynamic_cast<Window*>(&topWindow()); });
        return isThere;
    }

    Bookkeeper& she;
    PaperOfDay paper;

private:
    void hears() {
        for (std::optional<ReadMessage> message;;) {
            bool asksOfCount = false;
            she.looks([&] {
                message = messageOnTop();
                asksOfCount = topWindow().windowTitle().contains("The count and the books");
            });
            if (asksOfCount) she.isIn({}).presses("Enter");  // what moved since
            if (asksOfCount) continue;
            if (!message) return;
            heard << paper.form + ": " + message->words.simplified();
            if (!message->isQuestion) reads(message->words);
            she.isIn({}).presses(message->isQuestion ? answerTo(message->words) : "Enter");
        }
    }
};

// Looks where the cursor is, and so makes the day's papers.
class ReadingClerk : public PaperClerk {
public:
    ReadingClerk(Bookkeeper& bookkeeper, Dice& chance) : PaperClerk(bookkeeper), dice(chance) {
        forms = she.books(
            "Select Name From VOK.dbo.Objects Where Model=1 And Type In (11,19) And BaseTable='Factor' "
            "Order By ObjectID");
    }

    QList<PaperOfDay> works(int count) {
        while (day.size() < count) {
            paper = nextPaper();
            writes();
        }
        leaves();
        return day;
    }

private:
    PaperOfDay nextPaper() {
        if (!isOnTop<DocumentWindow>() || dice.percent(30)) return {dice.oneOf(forms)};
        const PaperOfDay& last = day.last();
        const bool mayTypeOn = !last.isForgotten && parties.contains(last.form);
        return {last.form, mayTypeOn && dice.percent(60) ? Begin::TypedOn : Begin::ByKey};
    }

    void writes() {
        constexpr int mostTexts = 200;
        wasReminded = false;
        begins();
        if (wasReminded && paper.begin == Begin::ByKey) presses("Ctrl+S Ctrl+N");
        const int before = lastStored();
        if (paper.begin == Begin::TypedOn) types(anyLike(parties[paper.form]));
        for (bool isDone = false; paper.texts.size() < mostTexts;) {
            QString text;
            bool isParty = false;
            she.looks([&] {
                DocumentWindow* window = documentOnTop();
                const TZyColumn* column = window ? columnWithCursor(window->FormInfo) : nullptr;
                isDone = !column || isComplete(window->FormInfo, *column);
                if (!isDone) text = textFor(*column, *window->FormInfo.Grid);
                // Equal papers of one day would be asked about.
                const bool isFigure =
                    !text.isEmpty() && (column->FieldName == u"FCount" || column->FieldName == u"Price");
                if (isFigure) text = QString::number(text.toInt() + day.size());
                isParty = fieldWithCursor() == u"Master.SubjectCode" && !text.isEmpty();
            });
            if (isDone) break;
            if (isParty && paper.texts.isEmpty()) parties[paper.form] = text;
            types(isParty ? anyLike(text) : text);
        }
        // Without a party nothing tells that the next paper's goods are none of this one's.
        paper.isForgotten = known.contains(paper.form) && parties.contains(paper.form) && dice.percent(15);
        if (!paper.isForgotten) presses("Ctrl+S");
        if (paper.isForgotten || (isOnTop<DocumentWindow>() && lastStored() > before)) {
            known << paper.form;
            day << paper;
        } else {  // it needs more than a paper
            forms.removeOne(paper.form);
            leavesAll(she);
        }
    }

    // Goods aren't counted twice, what was counted lay there, and a cheque goes back to whom it came from.
    QString answerTo(const QString& question) override {
        static const QRegularExpression isWrong("not saved|another (document|sheet)|came from|was counted",
                                                QRegularExpression::CaseInsensitiveOption);
        wasReminded = wasReminded || question.contains("not saved", Qt::CaseInsensitive);
        return question.contains(isWrong) ? "N" : "Y";
    }
    void reads(const QString& message) override { paper.said << message; }

    void types(const QString& text) {
        paper.texts << text;
        enters(text);
    }
    QString anyLike(const QString& party) {
        return party.mid(3, 2) == u"05" ? party.chopped(1) + QString::number(dice.below(4)) : party;
    }
    int lastStored() { return she.books("Select IsNull(Max(FactorId),0) From Factor")[0].toInt(); }

    Dice& dice;
    QStringList forms, known;
    QHash<QString, QString> parties;  // with which their papers begin
    QList<PaperOfDay> day;
    bool wasReminded = false;
};

// Only what typing doesn't close lets him look up.
class UnreadTypist : public PaperClerk {
public:
    using PaperClerk::PaperClerk;

    void works(const QList<PaperOfDay>& day) {
        for (const PaperOfDay& next : day) {
            paper = next;
            begins();
            for (int tries = 0; tries < 3 && !types(); ++tries) looksUp();
            if (!paper.isForgotten) presses("Ctrl+S");
        }
        leaves();
    }

private:
    bool types() {
        isStopped = false;
        for (const QString& text : paper.texts) {
            enters(text);
            if (isStopped || !isOnTop<DocumentWindow>()) return false;
        }
        return true;
    }
    // The last paper isn't saved, and he was about to write the next one into it.
    void looksUp() {
        while (!isOnTop<DocumentWindow>() && !isOnTop<MainWindow>()) presses("Esc");
        bool holdsText = false;
        she.looks([&] {
            const DocumentWindow* window = documentOnTop();
            holdsText = window && (window->grid().isEditing() || window->hasRefusedText());
        });
        if (holdsText) presses("Esc");
        presses("Ctrl+S Ctrl+N");
    }
    QString answerTo(const QString&) override { return "Enter"; }
    void reads(const QString& message) override { isStopped = isStopped || !paper.said.contains(message); }

    bool isStopped = false;
};

// Where he clicks, and what belongs there.
using RightText = std::pair<QString, QString>;

struct WrongPaper {
    QString form;
    QStringList texts;
    RightText party;
    QList<RightText> others;
};

const RightText ofCustomer{"Master.SubjectCode", "103052"}, ofSupplier{"Master.SubjectCode", "301052"};
const QList<RightText> inGoods{{"FCount", "3"}, {"Fi", "150"}, {"FC3", "blue"}, {"Master.FactorNote", "urgent"}},
    inCash{{"Price", "3000"}, {"FC3", "for May"}, {"Master.FactorNote", "by post"}};
const QStringList goods{"@MaterialCode", "100001", "@FCount", "5", "@Fi", "200", "@MaterialCode"};

const QList<WrongPaper> wrongPapers{{"SaleInvoice", QStringList{"103051"} + goods, ofCustomer, inGoods},
                                    {"SaleReturn", QStringList{"103051"} + goods, ofCustomer, inGoods},
                                    {"SaleOrder", QStringList{"103051"} + goods, ofCustomer, inGoods},
                                    {"PurchaseInvoice", QStringList{"301051"} + goods, ofSupplier, inGoods},
                                    {"PurchaseReturn", QStringList{"301051"} + goods, ofSupplier, inGoods},
                                    {"CashIn", {"103051", "@Price", "5000"}, ofCustomer, inCash},
                                    {"CashOut", {"301051", "@Price", "5000"}, ofSupplier, inCash},
                                    {"ChequeIn",
                                     {"103051", "@FC16", "551", "1405/05/20", "@Price", "5000"},
                                     ofCustomer,
                                     inCash + QList<RightText>{{"FC16", "552"}}}};

// Sees behind a save that two or three texts are wrong, one of them the party, and answers unread. A party that is
// wrong alone looks as the next paper does, so it isn't the first.
class UnreadCorrector : public PaperClerk {
public:
    using PaperClerk::PaperClerk;

    QStringList corrects(const WrongPaper& wrong, Dice& dice) {
        paper = {wrong.form};
        begins();
        she.isIn({}).enters(wrong.texts);
        presses("Ctrl+S");
        QList<RightText> rights = dice.shuffled(wrong.others).first(dice.between(1, 2));
        rights.insert(dice.between(1, int(rights.size())), wrong.party);
        for (const auto& [place, text] : rights) {
            she.isIn({}).clicks(place, 1);
            enters(text);
        }
        presses("Ctrl+S");
        QStringList lost;
        she.looks([&] {
            TFormInfo& form = documentOnTop()->FormInfo;
            for (const auto& [place, text] : rights) {
                const QString stored =
                    place.startsWith(u"Master.") ? form.GetValue(place) : form.Grid->GetByField(place, 1);
                if (StripSeparators(stored) != text) lost << place + " is " + stored + ", not " + text;
            }
        });
        if (!lost.isEmpty()) lost << heard;
        return lost;
    }

private:
    QString answerTo(const QString&) override { return "Enter"; }
    void reads(const QString&) override {}
};

void hasParties(Bookkeeper& she) {
    hasAllKindsOfBusiness(she);
    she.books(
        "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('103051','Sara','103'),"
        "('103052','Nina','103'),('103053','Omid','103'),('301051','Mill','301'),('301052','Farm','301'),"
        "('301053','Port','301')");
    // Goods for a customer bring it, also where that paper is refused.
    she.books("Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('999','with customers')");
}

// Who saves a paper once more puts its lines behind the others of their voucher.
QStringList contentOfDay() {
    static const QRegularExpression place(" ¦ SanadOrder=[^¦]*(?= ¦|$)");
    QStringList content = contentOfBooks().replaceInStrings(place, "");
    content.sort();
    return content;
}

// SUITE_UNREAD_PAPERS and SUITE_UNREAD_SEED make a longer day, and another one.
TEST(UnreadAnswers, LeaveTheBooksOfWhoReadsTheQuestions) {
    Dice dice(wanted("SUITE_UNREAD_SEED", 1));
    QList<PaperOfDay> day;
    QStringList books, ofTypist, heard;
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        hasParties(she);
        day = ReadingClerk(she, dice).works(wanted("SUITE_UNREAD_PAPERS", 60));
        she.looks([&] { books = contentOfDay(); });
    });
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        hasParties(she);
        UnreadTypist he(she);
        he.works(day);
        heard = he.heard;
        she.looks([&] { ofTypist = contentOfDay(); });
    });
    EXPECT_EQ(differenceOf(books, ofTypist).toStdString(), "") << heard.join('\n').toStdString();
}

TEST(UnreadAnswers, KeepWhatIsPutRightBehindASave) {
    Dice dice(wanted("SUITE_UNREAD_SEED", 1));
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        hasParties(she);
        for (int times = 0; times < wanted("SUITE_UNREAD_CORRECTIONS", 2); ++times)
            for (const WrongPaper& wrong : wrongPapers)
                EXPECT_EQ(UnreadCorrector(she).corrects(wrong, dice).join('\n').toStdString(), "")
                    << wrong.form.toStdString();
        leavesAll(she);
    });
}

}  // namespace
