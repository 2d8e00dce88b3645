// Rows of a grid into their table, and from grid to grid.
#include "formbuilder/rows/RowClipboard.h"
#include "formbuilder/rows/RowSaves.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"

#include <gtest/gtest.h>

namespace {

class GridRows : public testing::Test {
protected:
    GridRows() {
        run("Create Table Notes(Id int IDENTITY(1,1) PRIMARY KEY, Note nvarchar(50), SType int, AcTiveYear "
            "nvarchar(4))");
        run("Create Table NotesH(N int IDENTITY(1,1), Id int, Note nvarchar(50), SType int, AcTiveYear nvarchar(4), "
            "HDate nvarchar(10), HTime nvarchar(10), HSet nvarchar(10), HCount int)");
        run("Insert Into Notes(Note,SType,AcTiveYear) Values('a',1,'1400'),('b',2,'1400')");
        for (const char* field : {"", "Id", "Note", "SType", "AcTiveYear"}) {
            TZyColumn& column = grid.addColumn();
            column.FieldName = column.DisplayName = field;
        }
        grid.column(1).ColumnType = grid.column(3).ColumnType = EtNumber;
        grid.column(2).IsNull = false;
        form.TableName = "Notes";
        form.SType = 7;
        load();
    }
    void run(const QString& sql) { companyQuery().RunSQL(sql); }
    void load() {
        TZyQuery notes = companyRecords("Select * From Notes Order By Id");
        grid.FillGrid(notes, false);
    }
    QString rows() {
        load();
        QStringList lines;
        for (int row = 1; row < grid.rowCount(); ++row) {
            QStringList cells;
            for (int column = 1; column < grid.columnCount(); ++column) cells += grid.cell(column, row);
            lines += cells.join(' ');
        }
        return lines.join(", ");
    }

    OpenCompany program;
    GridTable grid{TableKind::RecordGrid};
    TFormInfo form;
};

TEST_F(GridRows, AreSavedWithTheirHistory) {
    grid.setCell(2, 1, "changed");
    grid.setCell(2, 2, "");  // the last row lacks what it must have
    grid.Modify = true;
    EXPECT_TRUE(SaveGridRowsWithHistory(form, grid, "Id", "NotesH"));
    EXPECT_FALSE(grid.Modify);
    EXPECT_EQ(rows(), "1 changed 1 1405, 2 b 2 1400");
    EXPECT_EQ(companyQuery().ExecSQLScaler("Select Note+Cast(HCount as nvarchar(9)) as N From NotesH", "N"),
              "changed2");
}

TEST_F(GridRows, AreInsertedUpdatedOrReportedMissing) {
    grid.AppendRow();
    grid.setCell(2, 3, "new");
    EXPECT_TRUE(SaveCurrentGridRow(form, grid, "Id", "Notes", "0"));
    EXPECT_EQ(grid.cell(1, 3), "3");
    EXPECT_EQ(program.windows.alerts.size(), 0);
    grid.placeCursor(1, 1);
    grid.setCell(2, 1, "it's");
    EXPECT_TRUE(SaveCurrentGridRow(form, grid, "Id", "Notes-1400", "1"));  // keeps its own year
    EXPECT_EQ(rows(), "1 it's 1 1400, 2 b 2 1400, 3 new 7 1405");
    EXPECT_EQ(program.windows.alerts.size(), 1);

    run("Delete From Notes Where Id=2");
    grid.placeCursor(1, 2);
    grid.Modify = true;
    EXPECT_FALSE(SaveCurrentGridRow(form, grid, "Id", "Notes", "0"));
    EXPECT_TRUE(grid.Modify);
    EXPECT_EQ(program.windows.messages.size(), 1);
}

TEST_F(GridRows, AreCopiedWhenTicked) {
    GridTable source(TableKind::RecordGrid), target(TableKind::RecordGrid);
    for (GridTable* table : {&source, &target}) {
        for (const char* field : {"", "Selected", "Note"}) table->addColumn().FieldName = field;
        table->setRowCount(4);
        for (int row = 1; row < 4; ++row) table->setCell(2, row, QString(table == &source ? "s%1" : "t%1").arg(row));
    }
    source.setCell(1, 1, "-");
    source.setCell(1, 3, "-");
    CopySelectedRows(source);
    target.placeCursor(1, 2);
    PasteCopiedRows(target);
    QStringList notes;
    for (int row = 1; row < target.rowCount(); ++row) notes += target.cell(2, row);
    EXPECT_EQ(notes, QStringList({"t1", "s1", "s3", "t2", "t3"}));

    CopySelectedRows(target);  // the pasted rows are ticked as well
    CopySelectedRows(GridTable(TableKind::RecordGrid));
    PasteCopiedRows(target);
    EXPECT_EQ(target.rowCount(), 6);
}

}  // namespace
