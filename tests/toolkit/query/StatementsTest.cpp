/*
 * Checks the SQL text that TZyQuery builds from a TDualList, without any server: the static
 * builders take a character set, a table, a record and a key, and return a statement or an empty
 * string. Field types decide how a value is written, and the character set decides whether quoted
 * text gets the N prefix. Number formatting is global state, so the fixture sets the thousands
 * separator and puts the defaults back. The last test covers the record list itself and the stack
 * that takes its items.
 */
#include "session/NumberFormat.h"
#include "support/QtPrinters.h"
#include "toolkit/query/ZyQuery.h"

#include <gtest/gtest.h>

namespace {

constexpr const char* Persian = "Farsi_CHARSET";
constexpr const char* Latin = "English_CHARSET";

TDualList goods() {
    TDualList record;
    record.AddItem("Id", "7", ftInteger);
    record.AddItem("Title", "Box", ftString);
    // The price carries a separator on purpose: the statements must contain 12500, because a comma
    // would split it into two values.
    record.AddItem("Price", "12,500", ftInteger);
    return record;
}

class Statements : public testing::Test {
protected:
    // The format is shared by the whole program, so the destructor resets it; otherwise later
    // tests would run with this separator.
    Statements() { numberFormat().thousands = u','; }
    ~Statements() override { numberFormat() = {}; }
};

TEST_F(Statements, InsertLeavesTheKeyOut) {
    // The key is matched without regard to case, and a leading ^ also leaves the column out of an
    // insert. An empty key writes every column.
    EXPECT_EQ(TZyQuery::ProInsertWS(Persian, "Goods", goods(), "ID"),
              "Insert into Goods(Title,Price) Values ('Box',12500)");
    EXPECT_EQ(TZyQuery::ProInsertWS(Latin, "Goods", goods(), "^Id"),
              "Insert into Goods(Title,Price) Values (N'Box',12500)");
    // The character set, unlike the key, is compared with its case: in lower case it gets no N
    // prefix.
    EXPECT_EQ(TZyQuery::ProInsertWS("english_charset", "Goods", goods(), ""),
              "Insert into Goods(Id,Title,Price) Values (7,'Box',12500)");
}

TEST_F(Statements, UpdateNamesOneRow) {
    EXPECT_EQ(TZyQuery::proUpdateWS(Persian, "Goods", goods(), "id"),
              "UPDATE Goods SET Title='Box',Price=12500  where Id=7");
    EXPECT_EQ(TZyQuery::proUpdateWS(Latin, "Goods", goods(), "Id", "Year=1402"),
              "UPDATE Goods SET Title=N'Box',Price=12500  where (Id=7) and (Year=1402)");
    EXPECT_EQ(TZyQuery::proUpdateWS(Persian, "Goods", goods(), "^Id"), "");  // no key: never the whole table
}

TEST_F(Statements, DeleteNeedsAKeyValue) {
    TDualList record = goods();
    EXPECT_EQ(TZyQuery::ProDeleteWS("Goods", record, "Id"), "DELETE FROM Goods  where (Id=7)");
    record.SetByName(u"Id", "");
    // A key without a value yields no statement, so an unsaved record can't delete anything.
    EXPECT_EQ(TZyQuery::ProDeleteWS("Goods", record, "Id"), "");
    record.SetByName(u"Title", "O'Brien");
    EXPECT_EQ(TZyQuery::ProDeleteWS("Goods", record, "Title"), "DELETE FROM Goods  where (Title='O''Brien')");
}

TEST_F(Statements, ValuesAreWrittenByTheirType) {
    // The column "written" is expected for the Persian character set, "unicode" for the Latin one.
    // Number fields lose their separators, so 1402/01/05 becomes 14020105, and an empty one
    // becomes 0. Text that is no number is quoted even in an integer field, which keeps "1;Drop
    // Table a" a single value. A float is written as quoted text. SanadOrder is treated by its
    // name: empty, it gives 0 although it is a string field.
    const struct {
        TFieldType type;
        const char *name, *value, *written, *unicode;
    } cases[] = {{ftInteger, "a", "1402/01/05", "14020105", "14020105"},
                 {ftCurrency, "a", "1,250,000", "1250000", "1250000"},
                 {ftInteger, "a", "", "0", "0"},
                 {ftInteger, "a", "1;Drop Table a", "'1;Drop Table a'", "'1;Drop Table a'"},
                 {ftBoolean, "a", "False", "1", "1"},
                 {ftBoolean, "a", "", "0", "0"},
                 {ftString, "a", "O'Brien", "'O''Brien'", "N'O''Brien'"},
                 {ftFloat, "a", "1.5", "'1.5'", "N'1.5'"},
                 {ftString, "SanadOrder", "", "0", "0"}};
    for (const auto& given : cases) {
        TDualList record;
        record.AddItem(given.name, given.value, given.type);
        const QString start = QString("Insert into T(%1) Values (").arg(given.name);
        EXPECT_EQ(TZyQuery::ProInsertWS(Persian, "T", record, ""), start + given.written + ")");
        EXPECT_EQ(TZyQuery::ProInsertWS(Latin, "T", record, ""), start + given.unicode + ")");
    }
}

TEST(TDualList, FirstItemOfANameCounts) {
    TDualList record;
    record.AddItem("Code", "1");
    record.AddItem("code", "2", ftString, false);
    EXPECT_EQ(record.ByName(u"CODE"), "1");
    record.SetByName(u"code", "3");
    // Setting an unknown name adds nothing, which is why the count stays 2.
    record.SetByName(u"Other", "4");
    EXPECT_EQ(record[0].Value, "3");
    EXPECT_EQ(record.Count(), 2);
    EXPECT_EQ(record.ItemByName(u"Other"), nullptr);
    EXPECT_THROW(record.Delete(2), std::out_of_range);

    TStack stack;
    stack.Push(record[1]);
    // Pop only looks at the top item: PopString still finds the same one afterwards, and DelItem
    // is what removes it. On an empty stack Pop gives null, but DelItem throws.
    EXPECT_TRUE(stack.Pop()->CanNull);
    EXPECT_EQ(stack.PopString(), "2");
    stack.DelItem();
    EXPECT_EQ(stack.Pop(), nullptr);
    EXPECT_THROW(stack.DelItem(), std::out_of_range);
}

}  // namespace
