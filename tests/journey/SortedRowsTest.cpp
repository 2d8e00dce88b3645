// Sheets that are filled and corrected by clicks and keys, by chance. Their titles are clicked to sort them now and
// then, often behind a figure that is still open: each must be stored in the row that it was typed into.
#include "driver/ByChance.h"
#include "driver/Screen.h"

#include <QApplication>

#include <gtest/gtest.h>

#include <map>

namespace {

struct Sheet {
    const char* entry;
    const char* key;
    QStringList figures;  // columns
    bool hasOneEach;      // a row has only one of them
    QStringList codes;
    const char* stored;  // code and figures of each row that has any
};

const QStringList people{"103002", "103003", "103004", "103005"}, staff{"108001", "108002", "108003", "108004"},
    goods{"10001", "10002", "10003", "10004"};

const QList<Sheet> sheets{
    {"Opening balances",
     "SubjectCode",
     {"Bedehkar", "Bestankar"},
     true,
     people,
     "Select SubjectCode,Bedehkar,Bestankar From Documents Where AvalDoreh='15' And SubjectCode Like '103_%'"},
    {"Receipt from several payers",
     "SubjectCode",
     {"Price"},
     true,
     people,
     "Select SubjectCode,Bestankar From Documents Where AType=1 And SubjectCode Like '103_%'"},
    {"Monthly payroll sheet",
     "SubjectCode",
     {"Wage", "Extra"},
     false,
     staff,
     "Select SubjectCode,F32,F33 From Documents Where AType=131 And F27>''"},
    {"Pictures and prices of goods",
     "MaterialCode",
     {"M3"},
     true,
     goods,
     "Select MaterialCode,M3 From Material Where M3>0 And ParentCode='10'"},
};

class Sorting {
public:
    Sorting(Bookkeeper& bookkeeper, Dice& chance, const Sheet& sheetToFill)
        : she(bookkeeper), dice(chance), sheet(sheetToFill) {}

    void fills(int entries) {
        she.opens(sheet.entry);
        for (; entries > 0; --entries) enters(dice.oneOf(sheet.codes));
        she.presses("Ctrl+S Esc").isInMainWindow();
        QStringList meant;
        for (const auto& [code, figures] : rows) meant << code + " | " + figures.join(" | ");
        QStringList stored = she.books(sheet.stored);
        stored.sort();
        EXPECT_EQ(stored.join('\n').remove(',').toStdString(), meant.join('\n').toStdString()) << sheet.entry << '\n'
                                                                                               << done.toStdString();
    }

private:
    void enters(const QString& code) {
        const bool isNew = !rows.contains(code);
        if (isNew) rows[code] = QStringList(sheet.figures.size(), "0");
        if (isNew && !isShown(code)) {
            she.clicks(sheet.key, rowOf(code)).types(code);
            if (dice.percent(50)) she.presses("Enter");
        }
        for (int figure = 0; figure < sheet.figures.size(); ++figure)
            if (sheet.hasOneEach ? figure == sheet.codes.indexOf(code) % sheet.figures.size()
                                 : isNew || dice.percent(50))
                types(code, figure);
    }

    void types(const QString& code, int figure) {
        const QString typed = QString::number(dice.between(1, 24));
        const int row = rowOf(code);
        she.clicks(sheet.key, row);  // a click into a figure that is still open sets the caret
        she.clicks(sheet.figures[figure], row).types(typed);
        rows[code][figure] = typed;
        done += code + ' ' + sheet.figures[figure] + ' ' + typed;
        if (dice.percent(20)) she.presses("Enter");
        if (dice.percent(40)) {
            const QString title = dice.oneOf(sheet.figures + QStringList(sheet.key));
            she.clicks(title);
            done += ", sorted by " + title;
        }
        done += '\n';
    }

    QStringList codesOnShow() {
        QStringList codes;
        she.looks([&] { codes = rowsOnTop({sheet.key}); });
        return codes;
    }
    bool isShown(const QString& code) { return codesOnShow().contains(code); }
    int rowOf(const QString& code) {  // or the next one that can be begun
        const QStringList codes = codesOnShow();
        return int(codes.contains(code) ? codes.indexOf(code) : codes.size()) + 1;
    }

    Bookkeeper& she;
    Dice& dice;
    const Sheet& sheet;
    std::map<QString, QStringList> rows;
    QString done;
};

class SortedRows : public testing::TestWithParam<int> {};

TEST_P(SortedRows, KeepWhatWasTypedIntoThem) {
    QApplication::setDoubleClickInterval(0);  // she has looked at the rows before she clicks there
    Bookkeeper::works({.language = 2}, [](Bookkeeper& she) {
        for (const QString& code : people + staff)
            she.books(QString("Insert Into Subject (SubjectCode,SubjectName,ParentCode) Values ('%1','%2','%3')")
                          .arg(code, QString("hnzk")[code.back().digitValue() % 4] + code, code.left(3)));
        for (const QString& code : goods)
            she.books(
                QString("Insert Into Material (MaterialCode,MaterialName,M1,ParentCode) Values ('%1','%2','pcs','10')")
                    .arg(code, QString("hnzk")[code.back().digitValue() % 4] + code));
        Dice dice{unsigned(GetParam())};
        for (const Sheet& sheet : sheets) Sorting(she, dice, sheet).fills(wanted("SUITE_SORTED_ENTRIES", 8));
    });
}

// SUITE_SORTED_ENTRIES and SUITE_SORTED_SEED let it go on for longer, and otherwise.
const int firstSeed = wanted("SUITE_SORTED_SEED", 1);
INSTANTIATE_TEST_SUITE_P(Seeds, SortedRows, testing::Range(firstSeed, firstSeed + 3));

}  // namespace
