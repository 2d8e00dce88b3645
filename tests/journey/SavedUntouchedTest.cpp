// Whatever window a document is opened in, and from whatever list: saved with nothing typed, it stays as it was. Kinds
// of documents and their openers are found in the definitions, so that a new one is tried by itself.
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "forms/document/DocumentWindow.h"
#include "monkey/Audit.h"
#include "shell/window/MainWindow.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>
#include <QProcess>
#include <QTemporaryDir>

namespace {

// Of the rows of a list those that name another document each.
QList<int> rowsOfDocuments(const GridTable& list) {
    QList<int> found;
    QSet<QString> seen;
    for (const int row : list.dataRows()) {
        QStringList names;
        // MadrakNo has to stay last, since names.last() below takes the document's number from it.
        for (const char16_t* column : {u"ObjectNum", u"SType", u"AType", u"VType", u"MadrakNo"})
            names << list.GetByName(column, row).trimmed();
        const QString document = names.join(u' ');
        // A row without a positive number is left out, and of rows alike in all five columns only
        // the first is kept. The check has to come before the insertion below, or each row would
        // find itself in seen and none would be listed.
        if (names.last().toInt() > 0 && !seen.contains(document)) found << row;
        seen << document;
    }
    return found;
}

// Leads a Bookkeeper through forms and lists, and counts in tried what was really saved. On books
// without documents writesADocumentOfEachKind has to come first: savesUntouched passes over a
// window that shows no stored document.
class Shop {
public:
    explicit Shop(Bookkeeper& bookkeeper) : she(bookkeeper) {}

    void writesADocumentOfEachKind() {
        for (const QString& form : documentForms(she)) {
            opensForm(she, form);
            writesPaper(she);
            she.presses("Ctrl+S");
            answers(she);
            leavesTo(she);
        }
    }

    void savesThemInEachWindow() {
        for (const QString& form : documentForms(she)) {
            opensForm(she, form);
            she.presses("Ctrl+End");
            savesUntouched(form);
            leavesTo(she);
        }
    }

    // With a count of 12, Ctrl+End is pressed once and Ctrl+PgUp eleven times, and a save is tried
    // after each of them.
    void savesTheLastOnesOfEachKind(int count) {
        for (const QString& form : documentForms(she)) {
            opensForm(she, form);
            answers(she);
            for (int back = 0; back < count; ++back) {
                she.isIn({}).presses(back == 0 ? "Ctrl+End" : "Ctrl+PgUp");
                savesUntouched(form);
            }
            leavesTo(she);
        }
    }

    void savesThemFromEachList() {
        // Each row comes as one text with " | " between the columns, split again below: the list's
        // name, the key that opens a document from it, and two parameters for opening the list.
        // IsNull gives an empty text where the Left Join finds no menu entry.
        const QStringList lists = she.books(
            "Select Distinct o.Name,m.ShortCut,IsNull(s.MenuEventP2,''),IsNull(s.MenuEventP3,'') "
            "From VOK.dbo.Objects o Join VOK.dbo.MenuDesign m On m.ObjectID=o.ObjectID "
            "Left Join VOK.dbo.MenuDesign s On s.MenuEvent='ShowObject' And s.MenuEventP1=o.Name "
            "Where m.MenuEvent In ('EditDoc','ViewForm','DocumentDetail') And o.Type<>5 Order By 1");
        for (const QString& list : lists)
            for (const char* account : {"103050", "301050"}) {
                const QStringList parts = list.split(" | ");
                opensForm(she, parts[0], parts[2], parts[3]);
                const Filter passed = passesFilter(account);
                if (passed != Filter::NothingListed) savesEach(parts[0], parts[1]);
                leavesTo(she);
                // A filter that did not ask for an account would show the same list for the second
                // one. After AskedForAccount or NothingListed the other account gets its turn.
                if (passed == Filter::Passed) break;
            }
    }

    // The tests demand a minimum of this, because savesUntouched returns without a failure where
    // nothing is stored, and a walk that met no documents would pass unnoticed.
    int tried = 0;

private:
    enum class Filter { NothingListed, Passed, AskedForAccount };
    // Looks at the top window in each round. A FormFrame is the list and ends the search, the main
    // window means that nothing was opened, and any other window is taken for a filter, which is
    // filled in and sent off with Ctrl+Enter. After five rounds it gives up with NothingListed.
    Filter passesFilter(const QString& account) {
        Filter passed = Filter::Passed;
        for (int tries = 0; tries < 5; ++tries) {
            bool isList = false, isOut = false;
            QString field;
            she.looks([&] {
                isOut = dynamic_cast<MainWindow*>(&topWindow());
                isList = dynamic_cast<FormFrame*>(&topWindow());
                field = fieldWithCursor();
            });
            if (isList || isOut) return isList ? passed : Filter::NothingListed;
            she.isIn({});
            if (field.endsWith(u"MaterialCode")) she.types("100001").presses("Enter");
            if (field.endsWith(u"SubjectCode")) {
                she.types(account).presses("Enter");
                // Kept through the rounds that follow, so the caller learns of the account even if
                // one more window has to be confirmed.
                passed = Filter::AskedForAccount;
            }
            she.presses("Ctrl+Enter");
        }
        return Filter::NothingListed;
    }

    // Collects the row numbers once, before the first document is opened, so the list must keep
    // its order while its documents are saved. The window is remembered so that leavesTo can come
    // back to this list and not go on to the main window.
    void savesEach(const QString& list, const QString& key) {
        const QWidget* window = nullptr;
        QList<int> rows;
        she.isIn({}).looks([&] {
            window = &topWindow();
            rows = rowsOfDocuments(gridOnTop());
        });
        for (const int row : rows) {
            QString document;
            she.looks([&] {
                GridTable& grid = gridOnTop();
                grid.placeCursor(1, row);
                for (const char16_t* column : {u"SType", u"AType", u"VType", u"MadrakNo"})
                    document += u' ' + grid.GetByName(column, row);
            });
            she.presses(key);
            savesUntouched(list + document);
            leavesTo(she, window);
        }
    }

    // Compares the books from before Ctrl+S with those after all answers were given. Two things
    // fail: a difference in the books, and anything said while saving, even if the books stayed
    // the same.
    void savesUntouched(const QString& where) {
        bool isStored = false;
        QStringList before, after;
        she.isIn({}).looks([&] {
            DocumentWindow* window = documentOnTop();
            EXPECT_TRUE(window) << where.toStdString() << " opens " << wordsIn(topWindow()).toStdString();
            // The expectation above does not end the function, so a missing document window is
            // caught here as well and counts as not stored.
            isStored = window && window->FormInfo.GetValue(u"Master.FactorId").toInt() > 0;
            before = contentOfBooks();
        });
        if (!isStored) return;
        ++tried;
        she.presses("Ctrl+S");
        const QStringList said = answers(she);
        she.looks([&] { after = contentOfBooks(); });
        EXPECT_EQ(differenceOf(before, after).toStdString(), "") << where.toStdString();
        EXPECT_EQ(said.join(u'\n').toStdString(), "") << where.toStdString();
    }

    Bookkeeper& she;
};

TEST(SavedUntouched, ADocumentStaysAsItWasWhereverItIsOpened) {
    const QTemporaryDir folder;
    Bookkeeper::works({.folder = folder.path(), .language = 2}, hasAllKindsOfBusiness);
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [](Bookkeeper& she) {
        Shop shop(she);
        shop.writesADocumentOfEachKind();
        // The inner query counts rows of FactorRow, not documents: one document of three lines is
        // enough for its kind. The names of kinds with fewer come back and appear in the failure.
        EXPECT_EQ(she.books("Select o.Name From VOK.dbo.Objects o Where o.Model=1 And o.Type In (11,19) And "
                            "o.BaseTable='Factor' And 3>(Select Count(*) From Factor f Join FactorRow r On "
                            "r.FactorId=f.FactorId Where f.SType=o.SType And f.AType=o.AType And f.VType=o.VType)"),
                  QStringList())
            << "of these kinds there is no document to try";
        // Dividing by 8.0 keeps the fraction: a code of six characters gives 0.75, where whole
        // numbers would give 0.
        she.books("Update FactorRow Set RentDays=Len(MaterialCode)/8.0");
        // Changed only after the documents were written, so their amounts come from the former
        // formula. A window that reckons them again on saving would show up as a difference.
        she.books(
            "Update VOK.dbo.Reference Set OnExitParam1=Replace(OnExitParam1,'[FCount]*[Fi]','[FCount]*[Fi]*[RentDays]') "
            "Where ReferenceName='1'");
        shop.savesThemInEachWindow();
        // Takes the count and sets it back to 0, so that windows and lists each have to reach
        // their own minimum.
        const int inWindows = std::exchange(shop.tried, 0);
        shop.savesThemFromEachList();
        EXPECT_GT(inWindows, 30);
        EXPECT_GT(shop.tried, 60);
    });
}

// Whoever tries the program begins with the sample's books.
TEST(SavedUntouched, TheSamplesDocumentsStayAsTheyWere) {
    const QTemporaryDir folder;
    ASSERT_EQ(
        QProcess::execute(SUITE_BUILD_DIR "/bin/makedata", {"--data", folder.path() + "/databases", "--book", "200"}),
        0);
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [](Bookkeeper& she) {
        Shop shop(she);
        shop.savesTheLastOnesOfEachKind(12);
        EXPECT_GT(shop.tried, 100);
    });
}

// All that the settings window has, of trade, stock, accounts and kinds of business.
void choosesOtherOptions(Bookkeeper& she) {
    // The order matters. FormerValue is filled before any option changes, so that the test can put
    // all of them back. The new accounts, each named 'N' and the option's name, exist before the
    // options point to them, and so does store 103. Each statement is sent by itself, because SQL
    // Server would refuse an Update that names a column added in the same batch. And binds before
    // Or: MultiAnbar becomes 'no' in any case, the options under 1700 only where they were 'yes'.
    for (
        const char* statement :
        {"Alter Table Dictionary Add FormerValue nvarchar(250)", "Update Dictionary Set FormerValue=DicValue",
         "Insert Into AnbarCol (AnbarColCode,AnbarColName) Values ('103','shed')",
         "Insert Into Subject (SubjectCode,SubjectName,ParentCode) Select 'N'+DicName,DicName,'' From Dictionary Where "
         "DicParent=1400",
         "Update Dictionary Set DicValue='N'+DicName Where DicParent=1400 And DicName Not In "
         "('BanksKol','AsnadD','AsnadP')",
         "Update Dictionary Set DicValue='no' Where DicName='MultiAnbar' Or DicParent=1700 And DicValue='yes'",
         "Update Dictionary Set DicValue='103' Where DicName='DefaultAnbar'",
         "Update Dictionary Set DicValue='shed' Where DicName='DefaultAnbarName'",
         "Update Dictionary Set DicValue='25' Where DicName='VatPercent'",
         "Update Dictionary Set DicValue='4' Where DicName='RoundNumber'",
         "Update Dictionary Set DicValue='2' Where DicName In ('RoundFactor','RoundSanad')",
         "Update Dictionary Set DicValue='3' Where DicName='FiExecute'"})
        she.books(statement);
}

TEST(SavedUntouched, ADocumentStaysAsItWasWhateverTheSettingsSaySince) {
    const QTemporaryDir folder;
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [](Bookkeeper& she) {
        hasAllKindsOfBusiness(she);
        she.books("Update Dictionary Set DicValue='10' Where DicName='VatPercent'");  // of these papers a whole amount
    });
    Bookkeeper::works({.folder = folder.path(), .language = 2}, [](Bookkeeper& she) {
        Shop shop(she);
        shop.writesADocumentOfEachKind();
        choosesOtherOptions(she);
        shop.savesThemInEachWindow();
        // Brings back the options the documents were written with, a VatPercent of 10 among them,
        // since FormerValue was copied after that change. The count goes on from the first walk,
        // so the minimum below is for both together.
        she.books("Update Dictionary Set DicValue=FormerValue");
        shop.savesThemInEachWindow();
        EXPECT_GT(shop.tried, 60);
    });
}

}  // namespace
