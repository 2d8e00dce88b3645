/*
 * Runs TZyQuery against a real server object whose data lies in a temporary folder, with a fresh
 * Goods table for each test. Records go in through add(), are read back through the query's cursor
 * or its one-shot runners, and travel to and from a GridTable. The tests rely on the identity
 * column: the first record added has Id 1, the second Id 2, and so on. Editing follows a fixed
 * order: edit or append, set the fields, then post or move on.
 */
#include "toolkit/query/ZyQuery.h"

#include "session/NumberFormat.h"
#include "sqlserver/Server.h"
#include "support/QtPrinters.h"
#include "toolkit/table/GridTable.h"
#include "toolkit/values/Amount.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class Query : public testing::Test {
protected:
    Query() {
        numberFormat() = {u',', u'.', 2, 0, 0};
        // The members below are initialised before this body runs, so the connection is already
        // open here.
        query.RunSQL(
            "Create Table Goods(Id int Identity(1,1) Primary Key, Title nvarchar(50), Price decimal(18,2), "
            "Active bit, Made nvarchar(10), Parent int)");
    }
    ~Query() override { numberFormat() = {}; }

    void add(const char* title, const char* price, const char* made = "1402/01/05", int parent = 0) {
        TDualList record;
        record.AddItem("Title", title);
        record.AddItem("Price", price, ftCurrency);
        record.AddItem("Active", "True", ftBoolean);
        record.AddItem("Made", made);
        record.AddItem("Parent", QString::number(parent), ftInteger);
        // The record holds no Id. Naming it as the key leaves the number to the server, and the
        // call returns the one it gave.
        lastId = query.ProInsert("", "Goods", record, "Id");
    }

    // The order of these members matters: each needs the one before it, and they are destroyed in
    // reverse, so the query goes before its connection and the folder goes last.
    QTemporaryDir folder;
    sqlserver::Server server{folder.path(), {std::chrono::milliseconds(1000), false}};
    std::unique_ptr<sqlserver::Connection> connection = server.connect();
    TZyQuery query{connection.get()};
    int lastId = 0;
};

TEST_F(Query, RunnersAnswerWhatTheyFind) {
    // The answer is the next free number, not the highest one in use: 1 for an empty table and 3
    // once Ids 1 and 2 exist.
    EXPECT_EQ(query.MaxRecord("Goods", "Id"), 1);
    add("Box", "1,000");
    add("Bag", "2.5");
    EXPECT_EQ(lastId, 2);
    EXPECT_EQ(query.ExecSQL("Select * From Goods Order By Id"), 2);
    EXPECT_EQ(query.text(u"title"), "Box");
    query.next();
    EXPECT_FALSE(query.atEnd());
    // The first next() reaches Bag, the second runs off the end. Only then is atEnd() true, and
    // the cursor stays on Bag.
    query.next();
    EXPECT_TRUE(query.atEnd());
    EXPECT_EQ(query.text(u"Title"), "Bag");  // the last record stays readable
    EXPECT_THROW(query.text(u"Nothing"), sqlserver::Error);
    // Given a field name, the runner returns that column's values and closes the query. It also
    // closes when the field is unknown and it throws, as the end of this test shows.
    EXPECT_EQ(query.ExecSQL("Select Title From Goods Order By Id", "Title"), (QStringList{"Box", "Bag"}));
    EXPECT_FALSE(query.isOpen());
    EXPECT_EQ(query.ExecSQLScaler("Select Title From Goods Where Id=9", "Title"), "");
    // The sum 1000 + 2.5 comes back without separators, and a selection without rows sums to "0",
    // not to an empty text.
    EXPECT_EQ(query.ExecSQLScalerSum("Select Price From Goods", "Price"), "1002.5");
    EXPECT_EQ(query.ExecSQLScalerSum("Select Price From Goods Where Id=9", "Price"), "0");
    EXPECT_TRUE(query.ExistRecord("Goods", "Title", "'Box'"));
    // Box has Id 1, so the extra condition rules it out.
    EXPECT_FALSE(query.ExistRecord("Goods", "Title", "'Box'", "Id=2"));
    EXPECT_EQ(query.FindFiled("Goods", "Id", "2", "Title"), "Bag");
    EXPECT_EQ(query.MaxRecord("Goods", "Id"), 3);
    EXPECT_THROW(query.ExecSQLScaler("Select Nothing From Goods", "Nothing"), sqlserver::Error);
    EXPECT_FALSE(query.isOpen());
}

TEST_F(Query, RecordsAreWrittenBack) {
    add("Box", "5");
    query.ExecSQL("Select * From Goods");
    query.edit();
    query.setField(u"Title", "Crate");
    query.setField(u"Price", "1,250");
    EXPECT_EQ(query.text(u"Title"), "Crate");
    query.post();
    query.append();
    EXPECT_EQ(query.text(u"Title"), "");
    query.setField(u"Title", "Bag");
    query.next();  // moving on saves
    EXPECT_EQ(query.recordCount(), 2);
    // Only the title of the appended record was set, so its price is null and the second condition
    // finds it.
    EXPECT_EQ(query.ExecSQL("Select Title From Goods Where Price=1250 Or Price is null", "Title"),
              (QStringList{"Crate", "Bag"}));
    query.ExecSQL("Select * From Goods");
    query.deleteRecord();
    EXPECT_EQ(query.recordCount(), 1);
    // The next number is still 3, so the record with Id 2 is left and the first one, where the
    // cursor stood, was deleted.
    EXPECT_EQ(query.MaxRecord("Goods", "Id"), 3);
    // Fields can be set only between edit() or append() and the save.
    EXPECT_THROW(query.setField(u"Title", "x"), sqlserver::Error);
}

TEST_F(Query, UpdateAndDeleteTouchOneRow) {
    add("Box", "5");
    add("Bag", "6");
    TDualList record;
    record.AddItem("Id", "1", ftInteger);
    record.AddItem("Price", "7", ftCurrency);
    EXPECT_EQ(query.proUpdate("", "Goods", record, "Id"), 1);
    // Both conditions must hold: Id 1 is Box, so no row matches. The sum below, 7 + 6 = 13,
    // confirms that only the first update changed anything.
    EXPECT_EQ(query.proUpdate("", "Goods", record, "Id", "Title='Bag'"), 0);
    // A key that the record doesn't contain touches no row at all, rather than all of them.
    EXPECT_EQ(query.proUpdate("", "Goods", record, "Missing"), 0);
    EXPECT_EQ(query.ExecSQLScalerSum("Select Price From Goods", "Price"), "13");
    EXPECT_EQ(query.ProDelete("Goods", record, "Id"), 1);
    EXPECT_EQ(query.ProDelete("Goods", record, "Missing"), 0);
}

TEST_F(Query, TreesFollowTheirParents) {
    add("Root", "0");
    add("Child", "0", "", 1);
    add("Grandchild", "0", "", 2);
    // This record gets Id 4 and names itself as its parent. It can't be reached from 0, so the
    // tree from there has one branch; started at 4, the tree lists it once and must not descend
    // without end.
    add("Own parent", "0", "", 4);
    query.ExecSQL("Select * From Goods Order By Id");
    const TNote tree = query.FillTree("Title", "Id", "Parent", 0);
    EXPECT_EQ(tree.Caption, "موارد");
    ASSERT_EQ(tree.children.size(), 1u);
    EXPECT_EQ(tree.children[0].children[0].children[0].Caption, "Grandchild");
    EXPECT_EQ(query.FillTree("Title", "Id", "Parent", 4).children.size(), 1u);
}

TEST_F(Query, FillsAGridAndIsWrittenFromIt) {
    GridTable grid(TableKind::RecordGrid);
    // The first column holds the row state, so the fields start at column 1.
    grid.addColumn();
    const std::pair<const char*, TVelmoraEditorType> fields[] = {
        {"Title", EtText}, {"Price", EtCurency}, {"Active", EtBoolean}, {"Made", EtDate}};
    for (const auto& [name, type] : fields) {
        TZyColumn& column = grid.addColumn();
        column.FieldName = name;
        column.ColumnType = type;
        column.Default = type == EtDate ? "1400/01/01" : "";
    }
    grid.ColumnByField(u"Price")->FooterKind = fkSum;

    query.ExecSQL("Select * From Goods");
    grid.Modify = true;
    grid.FillGrid(query, false);
    // An empty result still leaves one row under the heading, filled with the defaults. Filling
    // isn't an edit by the user, so Modify is reset.
    EXPECT_EQ(grid.rowCount(), 2);
    EXPECT_EQ(grid.GetByField(u"Made", 1), "1400/01/01");
    EXPECT_FALSE(grid.Modify);

    // The dates try each path: six digits get slashes, an empty date takes the column's default,
    // and a text that is no date ends up empty.
    add(" Box ", "1000", "021205");
    add("Bag", "5", "");
    add("Can", "6", "too long");
    query.ExecSQL("Select * From Goods Order By Id");
    grid.FillGrid(query, true);
    EXPECT_EQ(grid.rowCount(), 4);
    EXPECT_EQ(grid.GetByField(u"Title", 1), "Box");
    // A true value is shown as "-" in a boolean column, and an empty cell is written back as 0.
    EXPECT_EQ(grid.GetByField(u"Active", 1), "-");
    EXPECT_EQ(grid.GetByField(u"Made", 1), "02/12/05");
    EXPECT_EQ(grid.GetByField(u"Made", 2), "1400/01/01");
    EXPECT_EQ(grid.GetByField(u"Made", 3), "");
    EXPECT_FALSE(grid.rowState(1).CanEdit);
    EXPECT_EQ(grid.ColumnByField(u"Price")->FooterResult, "1,011");

    grid.SetByField(u"Price", 2, "1,500");
    grid.SetByField(u"Active", 2, "");
    // Row 0 is the heading, so grid row 2 and record 2 are the same item. RowToDataBase only sets
    // fields; edit() must come before it and post() after it.
    query.setRecNo(2);
    query.edit();
    grid.RowToDataBase(query, 2);
    query.post();
    EXPECT_EQ(query.ExecSQLScaler("Select Title From Goods Where Price=1500 And Active=0", "Title"), "Bag");

    const TDualList record = grid.ToDualList(1, false);
    // The four named fields are counted, without the row state column. The amount column becomes
    // an integer field, so its separators are dropped in a statement.
    EXPECT_EQ(record.Count(), 4);
    EXPECT_EQ(record.ItemByName(u"Price")->FieldType, ftInteger);
}

}  // namespace
