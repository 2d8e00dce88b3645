// A form's context from its definition, its keys, its log, its saved place.
#include "support/OpenCompany.h"

#include "catalog/Definition.h"
#include "catalog/SourceQueries.h"
#include "catalog/chores/RegistryValues.h"
#include "catalog/menus/Menus.h"
#include "formbuilder/layout/FormLoading.h"
#include "formbuilder/layout/FormPlacement.h"
#include "formbuilder/layout/HotKeys.h"
#include "formbuilder/layout/PostingKeys.h"
#include "session/SettingsFile.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/values/ConversionError.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

class FormContext : public testing::Test {
protected:
    FormContext() {
        run("Set Identity_Insert Objects On\n"
            "Insert Into Objects(ObjectID,Name,Type,VType,VTypeText,Caption,DataSet,BaseTable,RowHeight,PrintHeight,"
            "LoadEventP1,InsertRowP1) Values(90001,'TestForm',12,3,'Cash','Invoice + VType','Sanads','Sanads','x',"
            "'40','p','q')\n"
            "Set Identity_Insert Objects Off");
        form.ObjectId = 90001;
    }
    void run(const QString& statement) { mainQuery().RunSQL(statement); }
    void key(int object, const char* shortCut, const char* event, const char* hiddenFor = "") {
        run(sql("Insert Into MenuDesign(ObjectID,ShortCut,MenuCaption,MenuEvent,Opt) Values(%n,%s,%s,%s,%s)", object,
                shortCut, event, event, hiddenFor));
        forgetMenus();
    }
    OpenCompany company;
    TFormInfo form;
};

TEST_F(FormContext, ComesFromItsDefinition) {
    form.OnLoadForm.Param1 = "old";
    LoadFormInfo(form);
    EXPECT_EQ(form.Caption, "Invoice (3)");
    EXPECT_EQ(form.TableName, "Sanads1405");
    EXPECT_EQ(form.RowHeight, 34);
    EXPECT_EQ(form.PrintRowHeight, 40);
    EXPECT_EQ(form.OnLoadForm, TEvents());  // no name, no event
    EXPECT_EQ(form.OnDetail.Param1, "q");

    run("Update Objects Set Caption='Invoice+vtypetext',Type=0 Where ObjectID=90001");
    LoadFormInfo(form);
    EXPECT_EQ(form.Caption, "Invoice Cash");
    EXPECT_EQ(form.TableName, "Sanads");

    TFormInfo unknown;
    unknown.ObjectId = 99999;
    LoadFormInfo(unknown);
    EXPECT_EQ(unknown.Caption, "");
}

TEST_F(FormContext, RunsTheEntriesBehindItsKeys) {
    LoadFormInfo(form);
    setMarker(Marker::ActionLog);
    QStringList commands;
    const WindowCommand command = [&](const QString& name, const auto&...) { commands += name; };
    const int mainWindow = definition(QStringLiteral("Main"))->ObjectId;
    key(90001, "Ctrl+J", "Own");
    key(90001, "Ctrl+Y", "Hidden", "#101#");
    key(mainWindow, "Ctrl+J", "Shared");
    key(mainWindow, "Ctrl+Y", "Shared");

    EXPECT_TRUE(RunFormHotKey(Qt::Key_J, Qt::ControlModifier, form, command));
    EXPECT_TRUE(RunFormHotKey(Qt::Key_Y, Qt::ControlModifier, form, command));
    EXPECT_TRUE(RunFormHotKey(Qt::Key_F11, Qt::NoModifier, form, command));
    EXPECT_TRUE(RunFormHotKey(Qt::Key_F11, Qt::ControlModifier, form, command));
    EXPECT_FALSE(RunFormHotKey(Qt::Key_5, Qt::ControlModifier, form, command));
    EXPECT_EQ(commands, QStringList({"Own", "Cal"}));
    EXPECT_EQ(company.windows.actions, QStringList({"Shared|||", "ReportWizard|90001||"}));
    EXPECT_EQ(mainQuery().ExecSQL("Select ActionLog From Log Order By LogId", "ActionLog"),
              QStringList({"Own", "Shared"}));

    company.local.OptionList.Clear();
    EXPECT_FALSE(RunFormHotKey(Qt::Key_Escape, Qt::NoModifier, form, command));
    company.local.SetOption("EscHotKey", "فعال");
    EXPECT_TRUE(RunFormHotKey(Qt::Key_Escape, Qt::NoModifier, form, command));
    EXPECT_EQ(commands.last(), "Close");
}

TEST(Keys, AreNamedLikeTheirMenuRows) {
    EXPECT_EQ(keyText(Qt::Key_PageUp, Qt::ControlModifier), "Ctrl+PgUp");
    EXPECT_EQ(keyText(Qt::Key_A, Qt::ControlModifier | Qt::ShiftModifier), "A");
    EXPECT_EQ(keyText(Qt::Key_5, Qt::ControlModifier), "");
    EXPECT_TRUE(IsCommandKey(Qt::Key_A, Qt::ControlModifier) && IsCommandKey(Qt::Key_F5, Qt::NoModifier));
    EXPECT_FALSE(IsCommandKey(Qt::Key_A, Qt::NoModifier));
}

TEST_F(FormContext, RemembersThePlaceOfItsWindow) {
    LoadFormInfo(form);
    const QSize mainWindow(1200, 800);
    QWidget window;
    SyncFormPlacement(window, form, Placement::Restore, mainWindow);  // first show: the whole screen
    EXPECT_GT(window.width(), 600);
    window.setGeometry(20, 30, 500, 400);
    SyncFormPlacement(window, form, Placement::Save, mainWindow);
    window.setGeometry(0, 0, 100, 100);
    SyncFormPlacement(window, form, Placement::Save, mainWindow);  // squeezed: not remembered
    SyncFormPlacement(window, form, Placement::Restore, mainWindow);
    EXPECT_EQ(window.geometry(), QRect(20, 30, 500, 400));
    SyncFormPlacement(window, form, Placement::Restore, {540, 500});
    EXPECT_EQ(window.geometry(), QRect(0, 0, 540, 500));
    SyncFormPlacement(window, form, Placement::Save, {540, 500});  // full, and again on a larger screen
    SyncFormPlacement(window, form, Placement::Restore, mainWindow);
    EXPECT_EQ(window.geometry(), QRect(QPoint(), mainWindow));
}

TEST_F(FormContext, FindsRowsOfItsSource) {
    EXPECT_EQ(GetSourceQuery(3).connection(), &company.local.connection());
    EXPECT_EQ(GetSourceQuery(5).connection(), &company.books.connection());
    companyQuery().RunSQL("Create Table T1(Code int, Name nvarchar(20), ParentCode nvarchar(20))");
    EXPECT_EQ(GetNextFieldValue("T1", "Code", {}, 0), 1);
    companyQuery().RunSQL("Insert Into T1 Values(7,N'O''Hara','1'),(2,'b','0')");
    EXPECT_EQ(GetNextFieldValue("T1", "Code", {}, 0), 8);
    EXPECT_EQ(GetNextFieldValue("T1", "Code", "Code<5", 0), 3);
    EXPECT_TRUE(HasChildRows("T1", "1"));
    EXPECT_FALSE(HasChildRows("T1", "x' or 'a'='a"));

    TDualList values;
    EXPECT_FALSE(RecordExistsByList("T1", values, 0));
    values.AddItem("Code", "7", ftInteger, false);
    values.AddItem("Name", "O'Hara", ftString, false);
    EXPECT_TRUE(RecordExistsByList("T1", values, 0));
    values[0].Value = "2";
    EXPECT_FALSE(RecordExistsByList("T1", values, 0));
}

TEST_F(FormContext, GetsPostingColumnsOnce) {
    GridTable grid(TableKind::RecordGrid);
    grid.addColumn();
    AddPostingKeyColumns(form.MasterColumn, grid);
    AddPostingKeyColumns(form.MasterColumn, grid);
    EXPECT_EQ(form.MasterColumn.columnCount(), 1);
    EXPECT_EQ(grid.columnCount(), 3);
    EXPECT_FALSE(grid.ColumnByName(u"UserId")->Visible());
}

TEST_F(FormContext, WritesValuesForOtherPrograms) {
    const QString root = "HKEY_CURRENT_USER", key = "\\Software\\Web";
    EXPECT_THROW(WriteRegistryValue(root, key, "Start", "x", RegistryType::Unknown), ConversionError);
    WriteRegistryValue(root, key, "Start", "http://a/b:1", RegistryType::String);
    WriteRegistryValue(root, key, "Start", "http://c/d:2", RegistryType::Unknown);
    EXPECT_EQ(setting("registry", "HKEY_CURRENT_USER/Software/Web/Start"), "1:http://c/d:2");
    EXPECT_THROW(WriteRegistryValue(root, key, "Count", "x", RegistryType::Integer), ConversionError);
}

}  // namespace
