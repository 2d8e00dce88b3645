// A shop's helper changes forms by chance: fields, captions and keys of the shop's own, saved or not, while a colleague
// has the same form open elsewhere, and the invoice's paper. In between he takes the newer forms that came with the
// program, and keeps the shop's own or brings them back. What was saved must be there, nothing else, and the windows go
// on selling.
#include "admin/definitions/Design.h"
#include "admin/update/BooksUpdate.h"
#include "driver/ByChance.h"
#include "support/DefinitionRows.h"

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <map>

namespace {

// The part of a form that is compared: its caption, and the fields and keys that the shop has
// added.
struct Form {
    QString caption;
    QStringList fields = {}, keys = {};
};

const QStringList forms{"SaleInvoice", "PurchaseInvoice", "SaleReturn", "CashIn"};
const QString paper = "FormChap1";

// Keeps in m_forms what each form should look like and does one change, sale or update after
// another. A draft gets into m_forms only if it was saved, so compares finds both what was lost
// and what was kept against his will. The paper is followed by its rows alone, around an update.
class ShopsHelper : public WorkByChance {
public:
    using WorkByChance::WorkByChance;

    // Of ten chances six change a form, one the paper, two sell and one takes the newer forms. The
    // starting state is read first, since the changes are counted from there.
    void works(int changes) {
        she.looks([&] {
            for (const QString& name : forms) m_forms[name] = stored(name);
        });
        doesAndCompares(changes, [&] {
            const int work = dice.below(10);
            work < 6 ? changesForm() : work < 7 ? changesPaper() : work < 9 ? sells() : takesNewerForms();
        });
        // Chance may have left the update out, so every run ends with one, and with a sale through
        // the forms after it.
        doesAndCompares(1, [&] { takesNewerForms(), sells(); });
    }

private:
    const QTemporaryDir m_stick;
    std::map<QString, Form> m_forms;
    bool m_isChanged = false;  // some window, since the starter
    // The first one numbers captions, packages and the colleague's names alike, so it has gaps in
    // each of them, but no name comes twice.
    int m_made = 0, m_sold = 0;

    // Reads a form as it is saved. The fields and keys that came with the program are passed over,
    // as only captions that begin with Own are the shop's.
    static Form stored(const QString& name) {
        const Design design = *loadDesign(name);
        Form form{design.object.ByName(u"Caption")};
        const auto add = [](QStringList& own, const QString& caption) {
            if (caption.startsWith(u"Own")) own << caption;
        };
        for (const TDualList& field : design.rows) add(form.fields, field.ByName(u"RowCaption2"));
        for (const TDualList& entry : design.menus) add(form.keys, entry.ByName(u"MenuCaption"));
        // Sorted, because their place in the form isn't what is compared.
        form.fields.sort(), form.keys.sort();
        return form;
    }

    // As it is on his screen, unsaved.
    Form draftOf(const QString& name) {
        // A copy: the caller decides whether it becomes what is expected.
        Form draft = m_forms[name];
        // Three digits keep the order of the texts that of the numbers: Own009 comes before
        // Own010, while Own9 would come after Own10. So a name added at the end leaves the list
        // sorted like the stored one.
        const QString made = QString("Own%1").arg(++m_made, 3, 10, QChar(u'0'));
        she.opens("Form designer").enters({name});
        // A form gets at most six fields of the shop's own, F7 to F12. With six there, only the
        // caption or a key is changed.
        const int sort = dice.below(draft.fields.size() < 6 ? 3 : 2);
        if (sort == 0) {
            she.presses("Ctrl+1").types(draft.caption = made);
        } else if (sort == 1) {
            she.presses("Ctrl+4 Ins").enters({made});
            draft.keys << made;
        } else {
            // Named by the count of saved fields, so the name of a dropped draft is free for the
            // next: with two saved it's F9.
            she.presses("Ctrl+2 Home Ins").enters({QString("F%1").arg(7 + draft.fields.size()), made, made});
            draft.fields << made;
        }
        says(name + " gets the " + QStringList{"caption ", "key ", "field "}[sort] + made);
        return draft;
    }

    void changesForm() {
        const QString name = dice.oneOf(forms);
        std::optional<Design> others;
        // Read before the helper opens the form, so the colleague starts from the same state and
        // knows nothing of the draft. He saves while it is on the screen.
        if (dice.percent(30)) she.looks([&] { others = loadDesign(name); });
        const Form draft = draftOf(name);
        if (others) colleagueSaves(name, *others);
        // One way to leave the designer: the keys, the question that must follow, its answer, and
        // whether the draft is then in the books. An empty question means that none is expected.
        struct Way {
            const char *keys, *question, *answer;
            bool isSaved;
        };
        const QList<Way> ways{{"Esc", "Save", "N", false},
                              {"Ctrl+S", "meanwhile", "Y Esc", true},
                              {"Ctrl+S Ctrl+S Esc", "", "", true},
                              {"Esc", "Save", "Y", true},
                              {"Ctrl+R", "Drop the changes", "Y Esc", false}};
        // With a colleague's change the helper either drops his own or is asked about it and saves
        // all the same. The question about it can't come otherwise, so the second way is left out
        // without one.
        const Way way = ways[others ? dice.below(2) : dice.oneOf(QList{0, 2, 3, 4})];
        says(way.keys + QString(" ") + way.answer);
        she.presses(way.keys);
        if (*way.question) she.reads(way.question).presses(way.answer);
        she.isInMainWindow();
        // The draft replaces the whole form. It was copied before the colleague saved, so his
        // caption goes with it; if the draft is dropped, his caption stays.
        if (way.isSaved) m_forms[name] = draft, m_isChanged = true;
    }

    // Saves past the designer, as another computer would. Only the caption differs, and it's noted
    // as expected at once.
    void colleagueSaves(const QString& name, Design draft) {
        const QString caption = QString("Theirs%1").arg(m_made);
        says("a colleague calls it " + caption);
        she.looks([&] {
            setValue(draft.object, "Caption", caption);
            storeDesign(draft);
        });
        m_forms[name].caption = caption;
        m_isChanged = true;
    }

    void changesPaper() {
        says("the paper");
        // Moves something on the paper and saves it. The flag for changed windows stays as it is,
        // since the paper isn't one.
        she.opens("Report designer").enters({paper}).presses("Down Ctrl+Right Ctrl+S Esc").isInMainWindow();
    }

    void sells() {
        says("a sale");
        she.opens("Sale invoice").enters({"103001", "@MaterialCode", "990001", "2", "", ""});
        leaves();
        ++m_sold;
    }

    // All rows of the four forms and the paper, so an update is judged by everything in them and
    // not just by the shop's own names.
    QStringList rowsOfAll() {
        QStringList rows;
        she.looks([&] {
            for (const QString& name : forms + QStringList{paper}) rows += definitionRows(name);
        });
        return rows;
    }

    // Packs up the shop's forms, takes the program's, and brings the packed ones back. In the end
    // every row must be as before, whether the update replaced them or not.
    void takesNewerForms() {
        says("the newer forms");
        const QStringList before = rowsOfAll();
        const QString package = m_stick.filePath(QString("%1.dll").arg(++m_made));
        she.opens("Form designer").enters({forms.first()});
        // The first form is open already. The others and the paper join it one by one, so the
        // package holds five.
        for (const QString& name : forms.mid(1) + QStringList{paper}) she.presses("Ctrl+6").enters({name});
        she.presses("Ctrl+E").isIn("Package").presses("Ctrl+A").enters({package}).notices("dll").isIn("Form designer");
        she.presses("Esc").chooses("Update from files").isIn("").enters({starterFolder() + "/forms.dll"});
        she.isIn("Update files").presses("Enter").reads("backup").presses("Y");
        // The dice are rolled only if a window was changed, as the question comes only then. The
        // flag stays set afterwards, since the package brings the changes back.
        const bool replaces = m_isChanged && dice.percent(50);
        if (m_isChanged) she.reads("would go").presses(replaces ? "Y" : "N");
        she.reads("The update is done").presses("Esc").isInMainWindow();
        // The rows must differ if he agreed and must be the same if he refused or wasn't asked.
        EXPECT_EQ(rowsOfAll() != before, replaces) << "the starter's";
        she.opens("Form designer").presses("Ctrl+6 Ctrl+I").isIn("Package").enters({package});
        // Runs once more than there are forms, for the paper: five questions.
        for (qsizetype form = 0; form <= forms.size(); ++form) she.reads("Replace it?").presses("Y");
        she.isIn("Form designer").presses("Esc").isInMainWindow();
        EXPECT_EQ(rowsOfAll(), before);
    }

    void compares() override {
        she.looks([&] {
            for (const auto& [name, form] : m_forms) {
                const Form now = stored(name);
                EXPECT_EQ(now.caption, form.caption) << qPrintable(name);
                EXPECT_EQ(now.fields, form.fields) << qPrintable(name);
                EXPECT_EQ(now.keys, form.keys) << qPrintable(name);
            }
        });
        // Each sale is two repairs at 900, so three sales give "3 | 5400". Without any, the sum is
        // turned from null into 0.
        EXPECT_EQ(she.books("Select Count(*),IsNull(Sum(C1),0) From Factor Where AType=9"),
                  QStringList{QString("%1 | %2").arg(m_sold).arg(m_sold * 1800)});
        endsIfTheBooksDiffer();
    }
};

TEST(OwnForms, StayAsTheShopLeftThemThroughUpdates) {
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        // The price is fixed here, because compares reckons 1800 for a sale.
        she.books("Insert Into Material (MaterialCode,MaterialName,M3,ParentCode) Values ('990001','Repair',900,'99')");
        ShopsHelper(she, unsigned(wanted("SUITE_FORMS_SEED", 1))).works(wanted("SUITE_FORMS_CHANGES", 8));
    });
}

}  // namespace
