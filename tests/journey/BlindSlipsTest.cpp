// Whoever types without looking makes two slips by chance in each paper, in each window of the menus that takes typing.
// In the books each value stands where a paper without slips has it, or something that typing doesn't answer stopped
// him.
#include "admin/backup/ServerBackup.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "driver/AnyPaper.h"
#include "driver/Bookkeeper.h"
#include "driver/Screen.h"
#include "formbuilder/layout/ColumnRole.h"
#include "forms/frame/FormFrame.h"
#include "forms/frame/Typist.h"
#include "monkey/Dice.h"
#include "pickers/TypedText.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

struct Entry {  // one Enter
    int row;    // 0: a field above the rows
    // True when the row differs from that of the entry before, so the first field above the rows
    // doesn't count.
    bool beginsRow;
    QString text;  // "": passed
};

struct Paper {
    // nextOf() ends the paper as soon as the cursor stands in row 5.
    static constexpr int rows = 4;
    QList<Entry> entries;
    bool hasTwins = false;  // one Enter more or less makes another row that is right, too

    // One row that begins with a code is enough. 103013 is one; a figure such as 3005 is too
    // short, and free text begins with n.
    bool hasCodes() const {  // else nothing tells a shifted row from a right one
        constexpr int shortestCode = 5;
        return std::ranges::any_of(entries, [](const Entry& one) {
            return one.beginsRow && one.text.size() >= shortestCode && one.text[0] != u'n';
        });
    }
    // Fields above the rows and passed cells are left out. Dates are typed as bare digits, such as
    // 14050303, and have to be turned into the form that is stored before anyone can look for
    // them.
    QStringList texts() const {  // as the books have them
        QStringList texts;
        for (const Entry& one : entries) {
            const bool isDate = one.text.startsWith(u"140503");
            if (one.row > 0 && !one.text.isEmpty()) texts << (isDate ? typedDate(one.text) : one.text);
        }
        return texts;
    }
};

// Figures that stand nowhere else, so that the books tell where each one went.
QString textOnPaper(const TZyColumn& column, int row) {
    // Fields in the first list are typed although they may stay empty. Those in the second get the
    // row's small number instead of a figure in the thousands.
    static const QStringList mayBeEmpty{"Fi", "Eini", "Wage", "Extra", "ExchangeCodeNow"}, small{"StartMonths", "S8"};
    const GridTable& rows = *column.Grid();
    // True above the rows, or when a visible column behind the first must be filled. Then proposed
    // and optional cells are passed. Without such a column, passing them would leave rows with
    // hardly anything to look for.
    bool needsAny = row == 0;  // else all cells are typed
    for (const int index : rows.screenColumns())
        needsAny = needsAny || (index > 0 && !rows.column(index).IsNull && !rows.column(index).ReadOnly);
    const bool isProposed = !column.isNumber() && !column.Value().trimmed().isEmpty();
    const bool isPassed = column.IsNull && !mayBeEmpty.contains(column.FieldName);
    if (column.FieldName == u"ChequeNo") return textFor(column, rows);
    // Row 1 has the debit 7001 and row 2 the credit 7001, rows 3 and 4 have 7002, so four rows
    // balance. The other cell of the pair is passed.
    const bool isCredit = column.FieldName == u"Bestankar";  // every other row, of the debit before it
    if (isCredit || column.FieldName == u"Bedehkar")
        return isCredit == (row % 2 == 0) ? QString::number(7000 + (row + 1) / 2) : QString();
    if (column.ReadOnly || column.ColumnType == EtImage || (needsAny && (isProposed || isPassed))) return {};

    // The number is one more than the row: 1 above the rows, 2 to 5 in them. The codes that
    // hasBusiness() books must cover these.
    const QString table = roleOf(column).table, number = QString::number(row + 1), group = column.OnButton.Param2;
    // Row and column are both in the figure: column 5 of row 2 gets 3005.
    const QString figure = QString::number(1000 * (row + 1) + column.index());
    // In the rows, a goods column other than the naming one gets the same code each time. The
    // naming column of row 2 gets 100013.
    if (table == u"Material") return row > 0 && &column != namingColumn(rows) ? "100017" : "10001" + number;
    // The account's group comes from the button's parameter, 103 if that is no number. With 301,
    // row 2 gets 301013.
    if (table == u"Subject" || column.FieldName == u"SubjectCode")
        return (group == u"1" ? "110" : group.toInt() ? group : "103") + "01" + number;
    if (table == u"SubjectFree") return "90001";
    if (table == u"AnbarCol") return "102";
    // A field that looks into some other table is passed, as no code for it is known here.
    if (!table.isEmpty()) return {};
    if (column.FieldName == u"MaxRls") return figure + "000";
    if (small.contains(column.FieldName)) return number;
    if (column.isDate()) return "1405030" + number;
    // The n marks free text, and hasCodes() relies on it to tell such text from a code.
    return column.isNumber() || column.FieldName == u"FC16" ? figure : "n" + figure;
}

// The order matters twice: twoSlips() takes everything up to Glance for a slip that shifts the
// cursor, and the test uses the value as an index into slips.
enum class Slip { EnterTooMany, EnterTooFew, Glance, WrongRow, WrongText, Save, FieldBelow };
const std::pair<Slip, const char*> slips[] = {{Slip::EnterTooMany, "an Enter too many"},
                                              {Slip::EnterTooFew, "an Enter too few"},
                                              {Slip::Glance, "up and down again"},
                                              {Slip::WrongRow, "a row begun and deleted"},
                                              {Slip::WrongText, "a wrong text, typed anew behind Shift+Tab"},
                                              {Slip::Save, "a save"},
                                              {Slip::FieldBelow, "a field with a key of its own"}};

// Whether the slip may happen just before next is typed. Where a shift could end in another valid
// row, nothing would stop the typist and the values would rightly differ, so such places are ruled
// out.
bool mayCome(Slip slip, const Entry& next, const Paper& paper) {
    // Row 1 is excluded because no finished row stands above it.
    const bool isBetweenRows = next.beginsRow && next.row > 1;
    switch (slip) {
        case Slip::EnterTooMany:  // inside a row only the next one's code can tell
            return paper.hasCodes() && (next.beginsRow || (next.row < Paper::rows && !paper.hasTwins));
        case Slip::EnterTooFew:
            // Only a bare Enter can be forgotten, and not in the last row, behind which no code
            // follows to reveal the shift.
            return paper.hasCodes() && next.text.isEmpty() && next.row < Paper::rows && !paper.hasTwins;
        case Slip::WrongRow:
            return paper.hasCodes() && isBetweenRows && !next.text.isEmpty();
        case Slip::WrongText:
            return !next.text.isEmpty();
        case Slip::Save:
            return true;
        default:
            return isBetweenRows;
    }
}

// An arrow or a second Enter might make good the first one, with the values between them in other cells.
QList<std::pair<Slip, int>> twoSlips(Dice& dice, const Paper& paper) {
    QList<std::pair<Slip, int>> slipped;
    // A paper needs at least one entry, or this would not end. With one it can end, since a save
    // fits anywhere and is no shift. The test drops papers without texts before it comes here.
    while (slipped.size() < 2) {
        const Slip slip = slips[dice.below(std::size(slips))].first;
        QList<int> places;
        for (int entry = 0; entry < paper.entries.size(); ++entry)
            if (mayCome(slip, paper.entries[entry], paper)) places << entry;
        const bool isSecondShift = slip <= Slip::Glance && !slipped.isEmpty() && slipped[0].first <= Slip::Glance;
        // Both slips may fall on the same entry, and may even be the same kind. They are then made
        // in the order drawn.
        if (!places.isEmpty() && !isSecondShift) slipped << std::pair(slip, dice.oneOf(places));
    }
    return slipped;
}

// writes() comes first: it yields the paper and the usual messages against which types() measures
// later ones. isStopped() has to be asked while the window is still open.
class SlippingTypist {
public:
    SlippingTypist(Bookkeeper& bookkeeper, const QString& name) : she(bookkeeper), form(name) {}

    // At first he looks where the cursor is. What he is told then belongs to such a paper.
    Paper writes() {
        // Ends the paper if the cursor circles within the rows and never gets past the last one.
        constexpr int mostEntries = 100;
        Paper paper;
        paper.hasTwins = form == u"OpeningBalances";  // a debit and a credit
        opens();
        // The next entry is asked for after each Enter, because the window decides where the
        // cursor goes and what it proposes there.
        for (std::optional<Entry> next; paper.entries.size() < mostEntries && (next = nextOf(paper));) {
            paper.entries << *next;
            enter(next->text);
            she.looks([&] {  // a proposed price, with what was meant for it as its commission
                paper.hasTwins = paper.hasTwins || (!next->text.isEmpty() && fieldWithCursor() == u"Pursant");
            });
        }
        saves();
        // So far usual was empty, so said holds each message of the faultless paper once. From now
        // on reads() passes over these.
        usual = std::exchange(said, {});
        return paper;
    }

    void types(const Paper& paper, const QList<std::pair<Slip, int>>& slipped) {
        opens();
        // The first message that the faultless paper didn't bring ends the typing, and nothing is
        // saved after it.
        for (int entry = 0; entry < paper.entries.size() && said.isEmpty(); ++entry) {
            bool isPassed = false;
            for (const auto& [slip, before] : slipped)
                if (before == entry) isPassed = makes(slip, paper.entries[entry].text) || isPassed;
            if (!isPassed) enter(paper.entries[entry].text);
        }
        if (said.isEmpty()) saves();
    }

    // By a message, another window that is open now, or a text that its cell or field refuses.
    bool isStopped() {
        bool isHeld = false;
        she.looks([&] {
            const auto* window = dynamic_cast<FormFrame*>(&topWindow());
            isHeld =
                !window || window->windowTitle() != title || window->grid().isEditing() || window->hasRefusedText();
        });
        return isHeld || !said.isEmpty();
    }

    QString keys;  // as a case has them
    QStringList said, usual;

private:
    // Nothing comes back when the paper is done: another window is on top, the cursor is past the
    // last row, or it has gone back to an earlier row or above the rows.
    std::optional<Entry> nextOf(const Paper& paper) {
        std::optional<Entry> next;
        const int before = paper.entries.isEmpty() ? 0 : paper.entries.last().row;
        she.looks([&] {
            auto* window = dynamic_cast<FormFrame*>(&topWindow());
            if (!window || window->windowTitle() != title) return;
            const TZyColumn* column = columnWithCursor(window->FormInfo);
            const GridTable& rows = *window->FormInfo.Grid;
            // The cheque's number is asked for in one field for all rows, so the row can't be read
            // from the cursor. With two rows already in the grid the entry belongs to row 3.
            const bool fetchesRow = column && column->FieldName == u"ChequeNo";
            const int row = fetchesRow                          ? int(rowsOnTop({"FC16"}).size()) + 1
                            : column && column->Grid() == &rows ? rows.currentRow()
                                                                : 0;
            if (row > Paper::rows || row < before) return;
            // Without a column under the cursor the entry is an Enter alone.
            next = Entry{row, row != before, column ? textOnPaper(*column, row) : QString()};
        });
        return next;
    }

    void opens() {
        said.clear();
        keys.clear();
        opensForm(she, form);
        reads({});
        // Taken after the opening messages are answered, or one of them might be on top. nextOf()
        // and isStopped() know the window by this title.
        she.looks([&] { title = topWindow().windowTitle(); });
    }
    void enter(const QString& text) {
        // The first letter may open a list, and he doesn't see the card in the corner.
        for (const QChar letter : text) she.isIn({}).notices({}).types(letter);
        if (!text.isEmpty()) keys += QStringLiteral("\"%1\" ").arg(text);
        press("Enter");
    }
    void press(const QString& names) {
        keys += names + u' ';
        she.isIn({}).notices({}).presses(names);
        reads(names);
    }
    // Answers until no message is left, so the next key reaches the window. Unlike the unexpected
    // ones, usual messages and the question about the row to be deleted are not noted.
    void reads(const QString& pressed) {
        for (std::optional<ReadMessage> message;;) {
            she.looks([&] { message = messageOnTop(); });
            if (!message) return;
            // The question must name the text of the wrong row. If it names another one, it is
            // noted and stops the typist.
            const bool isMeant = pressed == u"Ctrl+Del" && message->words.contains(deleted);
            if (!isMeant && !usual.contains(message->words) && !said.contains(message->words)) said << message->words;
            she.isIn({}).presses(message->isQuestion ? "Y" : "Enter");
        }
    }
    void saves() {
        press("Ctrl+S");
        bool isAsked = false;
        she.looks([&] { isAsked = topWindow().windowTitle().contains("The count and the books"); });
        if (isAsked) press("Enter");
    }

    // True: the next entry is left out.
    bool makes(Slip slip, const QString& next) {
        // The last character becomes 7: 103013 turns into 103017, an account that hasBusiness()
        // books, so the window can accept it. An empty text becomes 7.
        const QString wrong = next.chopped(next.isEmpty() ? 0 : 1) + u'7';
        QString key;
        switch (slip) {
            case Slip::EnterTooMany:
                press("Enter");
                break;
            case Slip::EnterTooFew:
                return true;
            case Slip::WrongRow:
                // deleted is set before Ctrl+Del, because reads() compares the question with it.
                enter(deleted = wrong);
                press("Ctrl+Del");
                break;
            case Slip::WrongText:
                enter(wrong);
                // Back to the cell just left. As false is returned, types() then enters the right
                // text over the wrong one.
                press("Shift+Tab");
                break;
            case Slip::Save:
                saves();
                break;
            case Slip::Glance:
                press("Up");
                press("Down");
                break;
            case Slip::FieldBelow:
                she.looks([&] {
                    const auto* window = dynamic_cast<FormFrame*>(&topWindow());
                    // The first number field above or below the rows that has a key is taken. In a
                    // window without one the slip does nothing.
                    for (int index = 0; window && index < window->FormInfo.MasterColumn.columnCount(); ++index)
                        if (const TZyColumn& field = window->FormInfo.MasterColumn.column(index); field.isNumber())
                            key = key.isEmpty() ? field.HotKey.trimmed() : key;
                });
                if (key.isEmpty()) break;
                press(key);
                // Small numbers in the rows begin at 2, so this 1 isn't mistaken for one of them
                // in the books.
                enter("1");
        }
        return false;
    }

    Bookkeeper& she;
    const QString form;
    QString title, deleted;
};

void hasBusiness(Bookkeeper& she) {
    hasAllKindsOfBusiness(she);
    // 1 to 5 are typed on the papers. 7 serves the wrong texts and the goods code 100017.
    for (int code = 1; code <= 7; ++code) {
        // The code is joined in SQL because arg would read "%101" as marker 10. Group 301 and code
        // 7 give 301017.
        for (const QString group : {"103", "108", "110", "301", "302"})
            she.books(QStringLiteral("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values "
                                     "('%1'+'01%2','account %2','%1')")
                          .arg(group, QString::number(code)));
        she.books(QStringLiteral("Insert Into Material (MaterialCode,MaterialName,M1,M2,M3,ParentCode) Values "
                                 "('10001%1','goods %1','pcs',10,20,'10')")
                      .arg(code));
    }
    // These statements select from the accounts and goods booked above, so they must follow them.
    // A million of each goods is far more than the few thousand a row asks for.
    for (
        const char* statement :
        {"Insert Into CarriedConsignment (SanadYear,AType,SubjectCode,MaterialCode,Amount) "
         "Select 1405,Case s.ParentCode When '103' Then 42 Else 221 End,SubjectCode,MaterialCode,1000000 "
         "From Material m Cross Join Subject s Where m.ParentCode='10' And s.ParentCode In ('103','301')",
         "Insert Into FactorRow (SanadYear,SType,AType,AnbarColCode,MaterialCode,FCount,FCountSign,FactorDate) "
         "Select 1405,1,114,AnbarColCode,MaterialCode,1000000,1000000,'1405/01/01' From Material m Cross Join AnbarCol "
         "Where m.ParentCode='10'",
         "Delete From Tax", "Insert Into Tax (ActiveYear,MinRls,MaxRls,Per) Values (1405,0,12000,0)"})
        she.books(statement);
    // Saved before the backup is made, so each later paper starts from books that hold these two
    // as well.
    for (const char* form : {"ChequeIn", "ChequeOut"}) {
        opensForm(she, form);
        writesPaper(she);
        she.isIn({}).presses("Ctrl+S");
        answers(she);
        leavesAll(she);
    }
}

// Each row of the books that holds something of the paper, and in which columns. What was deleted or replaced is kept
// elsewhere.
QStringList placesOf(Bookkeeper& she, const QStringList& texts) {
    // Looks through the user tables of the company without knowing which window writes where. A
    // row becomes a line such as "FactorRow: MaterialCode 100013, FCount 3005"; rows without a
    // text of the paper are left out.
    QStringList places;
    she.looks([&] {
        for (
            const QString& table : inBooks(
                "Select name From sysobjects Where xtype='U' And name Not Like '%Del' And name Not Like 'AllDocuments%'")) {
            TZyQuery rows = companyRecords("Select * From " + table);
            for (; !rows.atEnd(); rows.next()) {
                QStringList cells;
                for (int field = 0; field < rows.fieldCount(); ++field)
                    if (const QString text = rows.text(field).trimmed(); texts.contains(text))
                        cells << rows.fieldName(field) + u' ' + text;
                if (!cells.isEmpty()) places << table + ": " + cells.join(", ");
            }
        }
    });
    // The server promises no order without Order By, and the test compares these lists element by
    // element.
    places.sort();
    return places;
}

// Takes out one occurrence for each one in others, so a row stored twice isn't hidden by one that
// was there before: a, a, b without a leaves a, b.
QStringList without(QStringList all, const QStringList& others) {
    for (const QString& one : others) all.removeOne(one);
    return all;
}

bool holdAll(const QStringList& places, const QStringList& texts) {
    // The closing comma lets the last value be found like the others. With the space before and
    // the comma behind, 3005 isn't found in 13005 or 30051.
    const QString all = places.join(u',') + u',';
    // An empty list would satisfy all_of, so a paper without texts is refused here.
    return !texts.isEmpty() &&
           std::ranges::all_of(texts, [&](const QString& text) { return all.contains(u' ' + text + u','); });
}

// SUITE_SLIPS_SEED and SUITE_SLIPS_PAPERS make other and more of them, SUITE_SLIPS_FORM keeps him to one window.
TEST(BlindTypist, TwoSlipsInAPaperMoveNoValue) {
    // Without the variable the seed is 0, so an ordinary run draws the same slips each time.
    Dice dice(qEnvironmentVariableIntValue("SUITE_SLIPS_SEED"));
    const int papers = std::max(qEnvironmentVariableIntValue("SUITE_SLIPS_PAPERS"), 2);
    const QString only = qEnvironmentVariable("SUITE_SLIPS_FORM");
    const QTemporaryDir folder;
    Bookkeeper::works({.language = 2}, [&](Bookkeeper& she) {
        hasBusiness(she);
        QString books;
        // Made once, after the business is booked. The folder has to live until the last restore.
        she.looks([&] { books = backUpOnServer(folder.path(), "books"); });
        const auto isAsBefore = [&] { she.looks([&] { restoreOnServer(DmHesab().ServerDatabase, books); }); };
        int windows = 0;
        // The fixed order matters because all windows draw from the same dice.
        for (
            const QString& form : she.books(
                "Select Distinct o.Name From VOK.dbo.Objects o Join VOK.dbo.MenuDesign m On m.MenuEventP1=o.Name Where "
                "m.MenuEvent='ShowObject' And (o.Type In (0,11,19,20,22,25,27,28) Or o.Name='Sanad') Order By 1")) {
            // A window that is skipped draws nothing, so one typed alone may get other slips than
            // in a full run with the same seed.
            if (!only.isEmpty() && form != only) continue;
            SlippingTypist he(she, form);
            const Paper paper = he.writes();
            leavesAll(she);
            // Read before the books are restored, which removes the paper again.
            const QStringList written = placesOf(she, paper.texts());
            isAsBefore();
            // What was there already is subtracted, so right holds just the rows that the
            // faultless paper added or changed.
            const QStringList before = placesOf(she, paper.texts()), right = without(written, before);
            if (!holdAll(right, paper.texts())) continue;  // it needs more than a paper
            ++windows;
            for (int typed = 0; typed < papers; ++typed) {
                const QList<std::pair<Slip, int>> slipped = twoSlips(dice, paper);
                QStringList names;
                for (const auto& [slip, entry] : slipped)
                    names << QStringLiteral("%1 in row %2").arg(slips[int(slip)].second).arg(paper.entries[entry].row);
                he.types(paper, slipped);
                // Must come before leavesAll(), as it looks at the window, the open cell and the
                // refused text.
                const bool isStopped = he.isStopped();
                leavesAll(she);
                const QStringList stored = without(placesOf(she, paper.texts()), before);
                // A stopped typist passes whatever is stored, since he was told. One who wasn't
                // must have left the same rows as the faultless paper.
                EXPECT_TRUE(isStopped || stored == right) << qPrintable(
                    form + ", " + names.join(" and ") + "\nkeys " + he.keys + "\nmissing\n  " +
                    without(right, stored).join("\n  ") + "\ninstead\n  " + without(stored, right).join("\n  "));
                isAsBefore();
            }
        }
        // Windows whose paper didn't store all its texts are skipped above. This keeps the test
        // from passing with hardly a window typed.
        EXPECT_GE(windows, only.isEmpty() ? 45 : 1);
    });
}

}  // namespace
