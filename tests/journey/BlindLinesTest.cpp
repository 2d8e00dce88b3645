// The same typist as in BlindTypistTest.cpp, in windows whose rows are no goods: payers, cheques, wages, loans,
// balances.
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"

#include <gtest/gtest.h>

namespace {

// "%1" is the row's number; a cell without a field is passed with Enter.
struct TypedSheet {
    const char* form;
    // An Enter follows each text, so "" is an Enter alone.
    QStringList before;  // what leads to the first row
    // Field name and text, in the order in which the cursor meets the cells. An empty pair is a
    // cell that is passed and left out of the comparison.
    QList<std::pair<QString, QString>> cells;
    // An index into cells, counted from 0. The row that gets deleted is typed up to and including
    // this cell, and the missing amount is missing here.
    int amount;  // the cell that must be filled
    // True where a save clears the rows: the window then ends with rows 3 to 5 instead of 1 to 5.
    bool isEmptiedBySave = false;
};
const TypedSheet typedSheets[] = {
    {"CashIn", {"103011", ""}, {{"FC7", "11001%1"}, {"Price", "%1000"}, {"FC3", "n%1"}}, 1},
    {"CashOut", {"804", ""}, {{"FC7", "11001%1"}, {"Price", "%1000"}, {"FC3", "n%1"}}, 1},
    {"ChequeIn",
     {"103011", ""},
     {{"FC16", "70%1"},
      {"FC14", "1405/03/0%1"},
      {"FC12", "b%1"},
      {"FC13", "55%1"},
      {"Price", "%1000"},
      {"FC3", "n%1"},
      {}},
     4},
    {"ChequeRegisterEntry",
     {},
     {{"F28", "70%1"},
      {"F6", "1405/03/0%1"},
      {"F10", "%1000"},
      {"F4", "10301%1"},
      {"F7", "b%1"},
      {"F8", "55%1"},
      {"F14", "1405/01/0%1"},
      {},
      {"F13", "n%1"}},
     2,
     true},
    {"GroupReceipt", {"", ""}, {{"SubjectCode", "10301%1"}, {"Price", "%1000"}, {"FC3", "n%1"}}, 1},
    {"PayrollSheet", {""}, {{"SubjectCode", "10801%1"}, {"Wage", "%1000"}, {"Extra", "%10"}}, 1},
    {"StaffLoans",
     {},
     {{"OtherFreeCode", "10801%1"}, {"TPrice", "%1000"}, {"FGhest", "%10"}, {"TGhest", "%11"}, {"StartMonths", "%1"}},
     1},
    {"Recipes", {}, {{"MahsoulCode", "100016"}, {"MaterialCode", "10001%1"}, {"FCount", "%1"}}, 2},
    {"OpeningBalances", {}, {{"SubjectCode", "10301%1"}, {"Bedehkar", "%1000"}}, 1},
    {"TaxBrackets", {}, {{"MinRls", "%1000"}, {"MaxRls", "%1999"}, {"Per", "%1"}}, 1},
    {"Sanad", {"", "", ""}, {{"SubjectCode", "10301%1"}, {"DocNote", "n%1"}, {"Bedehkar", "%1000"}, {}}, 2},
};

// Two rows stand before the trouble and two follow it, so damage on either side shows in the
// comparison.
constexpr int troubledRow = 3;
enum class Trouble { Nothing, Deletion, Save, MissingAmount };
const std::pair<Trouble, const char*> troubles[] = {{Trouble::Nothing, "undisturbed"},
                                                    {Trouble::Deletion, "with a deleted row"},
                                                    {Trouble::Save, "with a save"},
                                                    {Trouble::MissingAmount, "with a missing amount"}};

// Made anew for each run, because said and isStopped are never reset. The bookkeeper and the sheet
// are held by reference and must outlive it.
class SheetTypist {
public:
    SheetTypist(Bookkeeper& bookkeeper, const TypedSheet& typed) : she(bookkeeper), sheet(typed) {}

    // What the window shows in the end, or "stopped".
    QStringList types(Trouble trouble) {
        // None of the rows 1 to 5 has this number, so anything left of the deleted row differs
        // from what is expected.
        constexpr int wrongRow = 6;
        opensForm(she, sheet.form);
        for (const QString& text : sheet.before) enter(text);
        for (int row = 1; row <= 5; ++row) {
            if (row == troubledRow && trouble == Trouble::Deletion) {
                typeRow(wrongRow, sheet.amount, {});
                press("Ctrl+Del");
            }
            if (row == troubledRow && trouble == Trouble::Save) savesAndGoesOn();
            const bool lacks = row == troubledRow && trouble == Trouble::MissingAmount;
            typeRow(row, int(sheet.cells.size()) - 1, lacks ? std::optional(sheet.amount) : std::nullopt);
        }
        // A window may keep quiet about the gap until it is saved, so this gives it the last
        // chance to speak.
        if (trouble == Trouble::MissingAmount) press("Ctrl+S");
        QStringList fields, rows;
        for (const auto& [field, text] : sheet.cells)
            if (!field.isEmpty()) fields << field;
        // Digits may be grouped on the screen: 3,000 is compared as 3000.
        she.looks([&] { rows = rowsOnTop(fields).replaceInStrings(u",", u""); });
        // Half a voucher isn't saved, but it goes on behind the message.
        return isStopped && trouble == Trouble::MissingAmount ? QStringList("stopped")
                                                              : rows.mid(0, expected(trouble).size());
    }

    QStringList expected(Trouble trouble) const {
        if (trouble == Trouble::MissingAmount) return {"stopped"};
        QStringList rows;
        // Rows 1 and 2 were saved before row 3 was typed, so a window that empties itself no
        // longer shows them.
        for (int row = trouble == Trouble::Save && sheet.isEmptiedBySave ? troubledRow : 1; row <= 5; ++row) {
            QStringList texts;
            for (const auto& [field, text] : sheet.cells)
                if (!field.isEmpty()) texts << textOf(text, row);
            // The separator has to be that of rowsOnTop, since both sides are compared as plain
            // text. Row 3 of CashIn becomes "110013 | 3000 | n3".
            rows << texts.join(" | ");
        }
        return rows;
    }

    QStringList said;

private:
    // This must stay replace and not become arg, which reads up to two digits as the marker's
    // number. For row 3, "%1000" becomes 3000 here, but arg would take "%10" as the marker and
    // give 300.
    static QString textOf(const QString& text, int row) { return QString(text).replace("%1", QString::number(row)); }

    // Both ends count: cells 0 to lastCell are typed. The cell leftOut gets an Enter alone, and
    // with nullopt the comparison is false for each cell, so nothing is left out.
    void typeRow(int row, int lastCell, std::optional<int> leftOut) {
        for (int cell = 0; cell <= lastCell; ++cell)
            enter(cell == leftOut ? QString() : textOf(sheet.cells[cell].second, row));
    }
    void enter(const QString& text) {
        she.isIn({}).types(text);
        press("Enter");
    }
    // Where the next paper begins above the rows, Down leads back to them.
    void savesAndGoesOn() {
        press("Ctrl+S");
        bool isAboveRows = false;
        she.looks([&] { isAboveRows = fieldWithCursor().startsWith(u"Master."); });
        if (isAboveRows) press("Down");
    }
    // What the paper on show is asked about belongs to it, and the wrong row is to go.
    void press(const QString& keys) {
        she.isIn({}).presses(keys);
        // The limit keeps a message that returns after each answer from holding the test forever.
        for (int messages = 0; messages < 10; ++messages) {
            std::optional<ReadMessage> message;
            she.looks([&] { message = messageOnTop(); });
            if (!message) return;
            said << message->words;
            // A question doesn't count as a stop, a plain message does. It is noted for each
            // trouble, but types() asks for it only when an amount is missing.
            isStopped = isStopped || !message->isQuestion;
            she.isIn({}).presses(!message->isQuestion ? "Enter" : keys == u"Ctrl+Del" ? "Y" : "N");
        }
    }

    Bookkeeper& she;
    const TypedSheet& sheet;
    bool isStopped = false;
};

TEST(BlindTypist, SoDoLinesThatAreNoGoods) {
    for (const TypedSheet& sheet : typedSheets)
        Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
            she.isInMainWindow();
            // Codes 1 to 5 serve the typed rows and 6 the row that is deleted. 100016 is also the
            // product in Recipes.
            for (int code = 1; code <= 6; ++code) {
                const QString number = QString::number(code);
                for (const QString group : {"103", "108", "110"})
                    she.books("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('" + group + "01" +
                              number + "','account','" + group + "')");
                she.books("Insert Into Material (MaterialCode,MaterialName,M1,ParentCode) Values ('10001" + number +
                          "','goods','pcs','10')");
            }
            for (const auto& [trouble, name] : troubles) {
                // The four troubles of a sheet share one set of books, so rows of the run before
                // would turn up in the next one. The tax brackets are emptied only for the window
                // that types them.
                for (const char* table :
                     {"Documents", "Sanads", "Factor", "FactorRow", "MCheck", "HCheck", "Vam", "Analyze", "Tax"})
                    if (table != QLatin1String("Tax") || sheet.form == QLatin1String("TaxBrackets"))
                        she.books(QString("Delete From ") + table);
                SheetTypist he(she, sheet);
                const QStringList shown = he.types(trouble);
                EXPECT_EQ(shown.join(u'\n').toStdString(), he.expected(trouble).join(u'\n').toStdString())
                    << sheet.form << ' ' << name << ": " << he.said.join(" / ").toStdString();
                // Not before types() has read the rows, which it does from the open window.
                leavesAll(she);
            }
        });
}

}  // namespace
