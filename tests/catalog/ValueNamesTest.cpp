// Values by name and the texts that hold such names, over one document of two rows.
#include "catalog/formulas/Scripts.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

// A pair serves two uses: a name or text with the result it must give, or, in the write test, a
// name with the value to store under it.
struct Case {
    const char* input;
    const char* expected;
};

// Gives each test a form over a small grid, with master fields and global variables. FactorNum is
// both a master field (12) and a global variable (88), so a lookup in the wrong store shows in the
// result.
class ValueNames : public testing::Test {
protected:
    ValueNames() {
        // The empty name takes column 0, so Qty is column 1, Price 2, AType 3 and Note 4. The
        // tests and set() rely on these numbers.
        for (const char* name : {"", "Qty", "Price", "AType", "Note"}) {
            TZyColumn& column = grid.addColumn();
            column.FieldName = name;
            // Price is the one column whose display name differs from its field name. That lets
            // the tests tell which of the two names a lookup uses.
            column.DisplayName = name == QLatin1String("Price") ? "Fee" : name;
        }
        // The footer sums 1000 and 250, which Bottom.Fee must give as 1,250.
        grid.column(2).FooterKind = fkSum;
        grid.column(2).ColumnType = EtCurency;
        grid.columnsChanged();
        // Row 0 stays without values; the two records are rows 1 and 2.
        grid.setRowCount(3);
        set(1, {"3", "1000", "9", ""});
        set(2, {"5", "250", "9", "O'Hara"});
        // Names are read from the row under the cursor, so Qty gives 3 here and not the 5 of row
        // 2.
        grid.placeCursor(1, 1);

        form.MasterColumn.AddItem("شماره", "FactorNum", "12", EtNumber).DisplayName = "Code";
        form.MasterColumn.AddItem("نام", "SubjectName", "", EtText).DisplayName = "Empty";
        form.MasterColumn.columnsChanged();
        form.Grid = &grid;
        form.Caption = "فاکتور";
        form.AType = 9;
        form.ObjectId = 5101;
        GlobalVariables().AddItem("Var1", "7");
        GlobalVariables().AddItem("Rate", "1.5");
        GlobalVariables().AddItem("FactorNum", "88");
    }

    // Values start at column 1 because column 0 has no field. setCell takes the column first, then
    // the row.
    void set(int row, const QStringList& values) {
        for (int i = 0; i < values.size(); ++i) grid.setCell(i + 1, row, values[i]);
    }

    // Members are built in this order and destroyed in reverse: the company is there before the
    // grid and form, and the grid outlives the form that points to it.
    OpenCompany company;
    GridTable grid{TableKind::RecordGrid};
    TFormInfo form;
};

// A bare name is tried as a field, then as a display name, and an unknown one comes back trimmed
// as its own value. Behind a prefix an unknown name gives an empty text instead.
TEST_F(ValueNames, AreReadFromWhereTheirPrefixSays) {
    // The prefix is case sensitive and the name after it is not: Master.code gives 12, master.Code
    // nothing. Main looks up display names only, so Main.Fee gives 1000 and Main.Price is empty.
    // Info.AType gives the number 9, Text.AType the word for it.
    const Case cases[] = {
        {"Qty", "3"},
        {"qty", "3"},
        {"Fee", "1000"},  // by display name when no field has it
        {"250", "250"},
        {" Unknown ", "Unknown"},
        {"Master.code", "12"},
        {"master.Code", ""},
        {"Master.Missing", ""},
        {"Main.Fee", "1000"},
        {"Main.Price", ""},
        {"Top.Fee", "1000"},
        {"Bottom.Fee", "1,250"},
        {"Variable.Rate", "1.5"},
        {"Mem.rate", "1.5"},
        {"Variable.None", ""},
        {"Info.AType", "9"},
        {"Info.ObjectId", "5101"},
        {"Info.Caption", "فاکتور"},
        {"Info.ActiveYear", "1405"},
        {"Info.Other", ""},
        {"Text.AType", "فروش"},
        {"Option.Date", "1405/01/31"},
        {"Option.SanAuto", "Yes"},
        {"[ActiveYear]", "1405"},
        {"[Variable.Rate]", ""},  // brackets belong to texts, not to names
        {"Default.Qty", ""},
    };
    for (const Case& row : cases) EXPECT_EQ(form.GetValue(row.input), QString(row.expected)) << row.input;
}

// Writing does not mirror reading. Top takes the field name Price here, though it is read as
// Top.Fee, while Master and Bottom go by display name. Names that cannot be written, such as
// Info.ObjectId or Nowhere.Qty, are passed over without an error.
TEST_F(ValueNames, WriteByFieldNameAndByDisplayNameWhereDefinitionsExpectIt) {
    QString title;
    // A written caption goes to this hook. The form's own Caption keeps its text, so reading
    // Info.Caption afterwards still gives the old one.
    form.setWindowCaption = [&](const QString& text) { title = text; };
    // The pairs are written in this order. Bare Fee comes last, after Top.Price has stored 900, so
    // a write that wrongly found the column would replace the 900 with 1.
    const Case writes[] = {{"Qty", "4"},
                           {"Top.Price", "900"},
                           {"Master.Code", "13"},
                           {"Mem.New", "x"},
                           {"Info.AType", "1,200"},
                           {"Info.Caption", "T"},
                           {"Info.ObjectId", "1"},
                           {"Nowhere.Qty", "1"},
                           {"Default.Note", "n"},
                           {"Bottom.Fee", "0"},
                           {"Fee", "1"}};
    // The comma must be the thousands mark before the writes start, as Info.AType is given as
    // 1,200 and has to arrive as 1200.
    numberFormat().thousands = u',';
    for (const Case& row : writes) form.SetValue(row.input, row.expected);

    EXPECT_EQ(grid.cell(1, 1), "4");
    EXPECT_EQ(grid.cell(2, 1), "900");  // "Fee" is no field, so the bare name wrote nothing
    EXPECT_EQ(grid.cell(4, 1), "n");
    // Default.Note sets the column's default and also fills the cell of the current row, so both
    // are checked.
    EXPECT_EQ(grid.column(4).Default, "n");
    EXPECT_EQ(form.GetValue("Master.Code"), "13");
    EXPECT_EQ(GlobalVariables().ByName(u"New"), "x");
    EXPECT_EQ(form.AType, 1200);
    EXPECT_EQ(form.ObjectId, 5101);
    EXPECT_EQ(title, "T");
    EXPECT_EQ(form.GetValue("Info.Caption"), "فاکتور");
    EXPECT_EQ(grid.column(2).FooterResult, "0");
}

// With no grid a bare name can only stand for itself, and the grid prefixes give nothing. The last
// write has no result to check; it must merely return without failing.
TEST_F(ValueNames, WithoutAGridStandForThemselves) {
    form.Grid = nullptr;
    EXPECT_EQ(form.GetValue(" Qty "), "Qty");
    // The two results are joined because the sum is empty only if both are.
    EXPECT_EQ(form.GetValue("Main.Qty") + form.GetValue("Bottom.Qty"), "");
    form.SetValue("Main.Qty", "1");
}

// An empty value becomes 0 where it stands bare and stays empty between quotes, so the statement
// remains complete in both places. ActiveMarkaz turns into 1=2, a condition that holds for no row.
TEST_F(ValueNames, FillStatements) {
    // The apostrophe shows that the program name put in for Select? is doubled inside its quotes.
    session().ProgramName = "Trade'X";
    // Line breaks survive in a text without fields, but are dropped in the last case, where a
    // field is filled even though its bracket is never closed.
    const Case cases[] = {
        {"Code=[Master.Code] and Y=[ActiveYear]", "Code=12 and Y=1405"},
        {"Code=[Master.Empty]", "Code=0"},
        {"Code='[Master.Empty]'", "Code=''"},
        {"Name=[Variable.Rate]", "Name=''"},
        {"A=[Variable.Var1],B=[Variable.FactorNum]", "A=7,B=88"},
        {"Name='Select?'", "Name='Trade''X'"},
        {"[ActiveMarkaz]", "1=2"},
        {"a\r\nb", "a\r\nb"},
        {"a\r\nb[Master.Code", "ab12"},
    };
    for (const Case& row : cases) EXPECT_EQ(form.ExpandSqlText(row.input, false), QString(row.expected)) << row.input;
    // With true as second argument the line breaks stay although a field was replaced.
    EXPECT_EQ(form.ExpandSqlText("a\r\n[Qty]", true), "a\r\nQty");  // a key without a point is no column
}

TEST_F(ValueNames, CannotEndAQuotedTextOfAStatement) {
    // Row 2 is the one whose Note holds an apostrophe.
    grid.placeCursor(1, 2);
    // Between quotes the value only has its apostrophe doubled; standing bare it also gets quotes
    // of its own.
    EXPECT_EQ(form.ExpandSqlText("N='[Main.Note]' and [Main.Note]", true), "N='O''Hara' and 'O''Hara'");
    EXPECT_EQ(form.ExpandSqlText("N='[Variable.Rate]'", true), "N=''");
}

// Each statement is really run, and its column v must return the typed text letter for letter. The
// templates put the field inside and outside literals, after comments and quoted identifiers, and
// in nested Exec texts, where the quotes must be doubled once more for each level.
TEST_F(ValueNames, ThatWereTypedCannotChangeAStatement) {
    // The text closes a literal, adds a statement and comments out what follows. Should it ever be
    // run as SQL, the row in Sentinel would be gone.
    const QString attack = "x'; Delete From Sentinel --";
    TZyQuery query(&company.books.connection()), record(&company.books.connection());
    query.RunSQL("Create Table Sentinel(a int) Insert Into Sentinel Values(1)");
    // The record carries the same text in its Note column, so the query variant can be held to the
    // same expected value as the form variants.
    record.ExecSQL(sql("Select %s as Note", attack));
    form.SetValue("Note", attack);
    for (const QString text :
         {"Select '[@]' v", "Select [@] v", "Select /* customer's */ '[@]' v", "-- don't [@]\r\nSelect '[@]' v",
          "Select /* a /* b */ ' [ */ [@] v", "Select 1 \"it's\", '[@]' v", "Select '--' a, '/*' b, '[@]' v",
          "Select N'[@]' v", "Select N[@] v", "Select 'it''s' a, '[@]' v", "Exec('Select ''[@]'' v')",
          "Exec('Select [@] v')", "Exec(N'Select ''' + '[@]' + ''' v')", "Exec('Select ' + [@] + ' v')",
          "Exec('Select /* [@] */ ''[@]'' v')", "Exec('Exec(''Select ''''[@]'''' v'')')",
          "Exec sp_executesql N'Select N''[@]'' v'",
          "Declare $s nvarchar(200) Set $s='Select ' Set $s=$s+'''[@]'' v' Exec($s)"}) {
        // In the templates @ marks the field name and $ the @ of an SQL variable. The order
        // matters: were $ replaced first, the variable signs would be turned into field names too.
        const auto with = [&](const char* name) { return QString(text).replace("@", name).replace("$", "@"); };
        for (const QString& statement :
             {form.ExpandSqlText(with("Main.Note"), true), form.ExpandSqlText(with("Main.Note"), false),
              ResolveFormTokensInSql(form, with("Note")), ResolveQueryTokensInSql(record, with("Note"))})
            EXPECT_EQ(query.ExecSQLScaler(statement, "v"), attack) << qPrintable(statement);
    }
    // The one row is still there, so none of the filled statements deleted it.
    EXPECT_EQ(query.ExecSQL("Select * From Sentinel"), 1);
    // Cutting a script fills Forminfo fields at once but leaves Main.Note in its brackets, so the
    // typed text is not yet part of the parameters.
    EXPECT_EQ(ParseActionScript("Run#[Forminfo.AType] '[Main.Note]'#", &form)[0].params, "9 '[Main.Note]'");
}

// How a value is written depends on where it stands: a number stays bare, a list stays bare only
// directly within In, and other texts are quoted. Text marked as SQL goes in as it is.
TEST_F(ValueNames, StandBareAsNumbersOrAsMarkedSql) {
    // Each row holds a template, the value of Mem.X and the result. 1/250/000.5 has groups of
    // three and becomes 1250000.5, while 1405/01/02 does not and is quoted. 1,200 is two items in
    // an In list but the number 1200 after an equals sign. After a minus a space is put in, since
    // a-- would start a comment. Brackets of a Like pattern are left alone.
    const std::array<const char*, 3> cases[] = {
        {"a=[Mem.X]", "1/250/000.5", "a=1250000.5"},
        {"a=[Mem.X]", "1405/01/02", "a='1405/01/02'"},
        {"a=[Mem.X]", "1 or 1=1", "a='1 or 1=1'"},
        {"a-[Mem.X]", "-5", "a- -5"},
        {"a-[Mem.X]-1", "", "a- -1"},
        {"a In ([Mem.X])", "1,200", "a In (1,200)"},
        {"a In (5, [Mem.X])", "101,102", "a In (5, 101,102)"},
        {"a In ([Mem.X])", "۱۰۱،۱۰۲", "a In (101,102)"},
        {"a In ([Mem.X])", "'a','b''c'", "a In ('a','b''c')"},
        {"a In ([Mem.X])", "1,2) or (1=1", "a In ('1,2) or (1=1')"},
        {"a In ([Mem.X])", "'a') or ('b'", "a In ('''a'') or (''b''')"},
        {"a In (Select b Where c=[Mem.X])", "1,200", "a In (Select b Where c=1200)"},
        {"Exec('a') Select b+'[Mem.X]', c+[Mem.X]", "-1", "Exec('a') Select b+'-1', c+-1"},
        {"Exec('a='+Str(@n)+' Or b=[Mem.X]')", "x", "Exec('a='+Str(@n)+' Or b=''x''')"},
        {"a Like '[0-9][a-z][%][[][Mem.X]'", "b", "a Like '[0-9][a-z][%][[]b'"},
        {"a='[x.' And b=1 And c=']'", "", "a='[x.' And b=1 And c=']'"},
        {"Values([Mem.X])", "1,2", "Values('1,2')"},
        {"[dbo].[Sanads]", "", "dbo.Sanads"},
    };
    for (const auto& [text, value, expected] : cases) {
        form.SetValue("Mem.X", value);
        EXPECT_EQ(form.ExpandSqlText(text, true), QString(expected));
    }
    // SetSqlValue marks a value as SQL, so it is filled in unquoted, whereas the value written
    // with SetValue comes out as 'd=1'. An option is also found without its prefix, as with Made.
    form.SetSqlValue("Variable.VarWhere", "a='b'");
    form.SetSqlValue("Option.Made", "c=1");
    form.SetValue("Option.Typed", "d=1");
    EXPECT_EQ(form.ExpandSqlText("[Variable.VarWhere] [Made] [Option.Typed]", true), "a='b' c=1 'd=1'");
    // An ordinary write to the same name takes the mark away again, and the same kind of text is
    // now quoted.
    form.SetValue("Variable.VarWhere", "1=1");
    EXPECT_EQ(form.ExpandSqlText("[Variable.VarWhere]", true), "'1=1'");
    mainQuery().RunSQL("Insert Into Dictionary(DicName,DicValue) Values('Stored','e>1')");
    // The Dictionary row becomes an option only when the options are read again, which is why this
    // call follows each change of the table.
    company.books.SetOptions();
    EXPECT_EQ(form.ExpandSqlText("[Stored] [Option.Stored]", true), "e>1 e>1");
    // A stored condition goes in bare only while it is a single condition. With a second
    // statement, a comment or an open quote in it, the whole text is quoted.
    for (const QString harmful : {"1=1 Update Users Set U15=1", "1=1;Exec('x')", "1=1 --", "1=1 /*", "1 'x"}) {
        mainQuery().RunSQL(sql("Update Dictionary Set DicValue=%u Where DicName='Stored'", harmful));
        company.books.SetOptions();
        // mid(1) drops the first character of what %u writes, so that the rest can be compared
        // with a plain quoted text.
        EXPECT_EQ(form.ExpandSqlText("[Stored]", true), sql("%u", harmful).mid(1)) << harmful.toStdString();
    }
}

// Plain texts follow other rules than statements: nothing is quoted, the empty Note becomes 0, an
// unknown key leaves its own name and the extra bracket disappears.
TEST_F(ValueNames, FillTextsOfFormsAndQueries) {
    EXPECT_EQ(ResolveFormTokens(form, "A[Qty]B[Note]C[Forminfo.AType][[Missing]"), "A3B0C9Missing");
    EXPECT_EQ(ResolveFormTokens(form, "[DateEmrooz]"), "1405/01/31");
    TZyQuery query(&company.books.connection());
    // Fields come from the row the query stands on. Here an unknown column is an error, where a
    // form would put in the name.
    query.ExecSQL("Select 5 as a, '' as b");
    EXPECT_EQ(ResolveQueryTokens(query, "[a]-[b]"), "5-0");
    EXPECT_THROW(ResolveQueryTokens(query, "[c]"), sqlserver::Error);
}

// A text without marks serves for every letter, even x, which has no part of its own. With marks,
// two parts belong to t and V, three to t, s and V, and from four on a gets the third; a letter
// without a part gets an empty text.
TEST(TabVariants, AreCutAtTheirMarks) {
    // Joins the answers for the five letters, each closed by a bar, so that A|||B|| shows at once
    // which letters got nothing.
    const auto parts = [](const char* text) {
        QString result;
        for (const char part : {'t', 's', 'a', 'V', 'x'})
            result += TFormInfo::GetTabSAV(text, QLatin1Char(part)) + u'|';
        return result;
    };
    EXPECT_EQ(parts("A"), "A|A|A|A|A|");
    EXPECT_EQ(parts("A^B"), "A|||B||");
    EXPECT_EQ(parts("A^B^C"), "A|B||C||");
    EXPECT_EQ(parts("A^B^C^D^E"), "A|B|C|D||");
}

}  // namespace
