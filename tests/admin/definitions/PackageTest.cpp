/*
 * Definitions are exported to a package file, read back and imported here, and the catalog's rows
 * are compared before and after. Packages come from exportPackage, from records written by hand
 * and zipped, or from a Package built in memory. readPackage turns a file into a Package, and
 * importPackage writes that to the catalog, with callbacks that may decline a replacement or
 * receive the path of a package of what was replaced. The tests reach the catalog through shared
 * connections and session state, so a snapshot has to be taken before the step that it is compared
 * with.
 */
#include "admin/definitions/Package.h"

#include "admin/definitions/Losses.h"
#include "admin/definitions/MenuLinks.h"
#include "admin/definitions/StarterScripts.h"
#include "catalog/Definition.h"
#include "session/SettingsFile.h"
#include "sheets/ZipArchive.h"
#include "support/DefinitionRows.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"

#include <gmock/gmock.h>

namespace {

// Each test gets its own folder and company, so the fixed numbers used below, such as 5101 for
// SaleInvoice, hold at the start of each.
class Packages : public testing::Test {
protected:
    QTemporaryDir folder;
    const QString file = folder.filePath("forms.dll");
    // It is optional so that a test can call emplace, which destroys the open company before the
    // next one is built. Two are thus not open at once.
    std::optional<OpenCompany> company{std::in_place};

    // The statement must name its result column V; the answer holds one string per row, in the
    // order of the statement.
    static QStringList values(const QString& statement) { return mainQuery().ExecSQL(statement, "V"); }

    // Writes the one package file of the test, over any earlier one. The password used is one that
    // readPackage accepts even after an installation code has been set, which
    // OneMadeForAnInstallationOpensOnlyThere relies on.
    void pack(const QByteArray& content, const QString& entry = "ZYFormExport.xml") const {
        ZipArchive zip(file, ZipArchive::Write);
        zip.setPassword("wyn@4729");
        zip.addContent(content, entry);
        zip.finish();
    }
    // The records stand flat below the root: a field or menu entry belongs to the form before it,
    // so their order matters.
    void packRecords(const QByteArray& records) const { pack("<ZYFormExportRoot>" + records + "</ZYFormExportRoot>"); }
};

TEST_F(Packages, EveryDefinitionArrivesWithTheSameRowsInACatalogWithoutIt) {
    // These values are easily damaged on the way through XML: markup characters, a trailing blank,
    // a text that is a single blank, and a carriage return, which a parser turns into a line feed
    // unless it was written as a character reference.
    DmLocal().connection().run(
        "Update Objects Set Notes='<a> & '+Char(13)+'b'+Char(10)+' ', Help=' ' Where Name='Ledger'");
    const QStringList names = values("Select Name V From Objects"),
                      scripts = values("Select OnExitParam1 V From Reference");
    // Taken while the first company is still open, since its rows are gone after emplace.
    QHash<QString, QStringList> before;
    for (const QString& name : names) before[name] = definitionRows(name);
    exportPackage(file, names, SharedScripts::Replacing);

    company.emplace();
    // With the tables emptied, whatever is found afterwards came with the package or was made by
    // the import. This includes the rights, as UserRules is emptied too.
    for (const char* table : {"Objects", "ObjectRows", "ObjectDoc", "MenuDesign", "Captions", "Reference", "UserRules"})
        DmLocal().connection().run(sql("Delete From %i", table));
    EXPECT_EQ(importPackage(readPackage(file)), names);
    for (const QString& name : names) EXPECT_EQ(definitionRows(name), before[name]) << qPrintable(name);
    EXPECT_EQ(values("Select OnExitParam1 V From Reference"), scripts);
    // The number is looked up by name, because a definition that was absent need not get its
    // former number back. Both 1 and 6 may view the arrived form, but only 6 may edit it.
    const int invoice = loadDesign("SaleInvoice")->objectId();
    EXPECT_EQ(values(sql("Select ParentCode V From UserRules Where ObjectID=%n And CanView=1 Order By 1", invoice)),
              QStringList({"1", "6"}));
    EXPECT_EQ(values(sql("Select ParentCode V From UserRules Where ObjectID=%n And CanEdit=1", invoice)),
              QStringList{"6"});
}

TEST_F(Packages, AReplacedDefinitionKeepsNumberAndRightsAndLosesItsOldRows) {
    const QStringList before = definitionRows("SaleInvoice");
    exportPackage(file, {"SaleInvoice"});
    // One field and one menu entry are added, which the import must remove, and one right is taken
    // away, which it must not give back.
    DmLocal().connection().run(
        "Insert Into ObjectRows (ObjectID,ClassName,FieldName) Values (5101,'Row','F9') "
        "Insert Into MenuDesign (ObjectID,MenuCaption) Values (5101,'mine') "
        "Delete From UserRules Where ObjectID=5101 And ParentCode=1");
    // A declined definition is missing from the returned names, and the next check shows that the
    // added rows are still there.
    EXPECT_EQ(importPackage(readPackage(file), {.mayReplace = [](const QString&) { return false; }}), QStringList());
    EXPECT_NE(definitionRows("SaleInvoice"), before);

    const QStringList changed = definitionRows("SaleInvoice");
    QString kept;
    // The callback hands over the path of a package holding the definition as it was just before
    // this import. Importing that package below brings back the added rows, so a replacement can
    // be undone.
    importPackage(readPackage(file), {.kept = [&](const QString& old) { kept = old; }});
    EXPECT_EQ(definitionRows("SaleInvoice"), before);
    importPackage(readPackage(kept));
    EXPECT_EQ(definitionRows("SaleInvoice"), changed);
    importPackage(readPackage(file));
    // Three accepted imports lie behind 1.03: the file, the kept package and the file again. The
    // declined one does not count.
    EXPECT_EQ(values("Select DesignVersion V From Objects Where ObjectID=5101"), QStringList{"1.03"})
        << "it rises with each import";
    // Rights belong to the installation, so the row deleted for ParentCode 1 stays away after
    // three replacements.
    EXPECT_EQ(values("Select ParentCode V From UserRules Where ObjectID=5101"), QStringList{"6"});
}

TEST_F(Packages, SharedScriptsReplaceThoseOfTheirNameAndTheOldOnesAreKept) {
    DmLocal().connection().run("Update Reference Set OnExitParam1='mine' Where ReferenceName='1'");
    QString kept;
    TDualList first = newRecord("Reference");
    setValue(first, "ReferenceName", "1");
    setValue(first, "OnExitParam1", "theirs");
    const QStringList others = values("Select ReferenceName V From Reference Where ReferenceName<>'1'");
    // The package has no designs and a list with a single script. Scripts are matched by
    // ReferenceName, so the others must outlast the import although the list lacks them.
    importPackage({.references = std::vector{first}}, {.kept = [&](const QString& old) { kept = old; }});
    EXPECT_EQ(values("Select OnExitParam1 V From Reference Where ReferenceName='1'"), QStringList{"theirs"});
    EXPECT_EQ(values("Select ReferenceName V From Reference Where ReferenceName<>'1'"), others);
    importPackage(readPackage(kept));
    EXPECT_EQ(values("Select OnExitParam1 V From Reference Where ReferenceName='1'"), QStringList{"mine"});
}

TEST_F(Packages, SharedScriptsThatItsFormsNeedComeWhereTheyAreMissing) {
    // A piece of script 2 that isRenewed cuts out, to get a text as it was before this piece was
    // added.
    const QString later = "+[Master.VatRest]*[Master.ArzeshAfzoode]/[Master.ArzeshAfzoode]";
    // Exported before the scripts are altered, so the file holds the starter's texts.
    exportPackage(file, {"SaleInvoice"}, SharedScripts::WhereMissing);
    const QStringList all = values("Select ReferenceName V From Reference Order By V");
    // Four cases at once: 1 and 7 become something else entirely, 6 gets one more step in front of
    // its own text, and 5 is missing.
    DmLocal().connection().run(
        "Update Reference Set OnExitParam1='mine',ReferenceDesc='mine' Where ReferenceName In ('1','7') "
        "Update Reference Set OnExitParam1='Math#Fi;[Fi]+[1];#'+OnExitParam1 Where ReferenceName='6' "
        "Delete From Reference Where ReferenceName='5'");
    // Cuts script 2 down to an earlier text, imports, and tells whether the full text is back. The
    // count must be 0 before the import, or the 1 after it would prove nothing.
    const auto isRenewed = [&](const char* lacking) {
        constexpr auto totals = "Select Count(*) V From Reference Where ReferenceName='2' And OnExitParam1 Like %u";
        DmLocal().connection().run(sql(
            "Update Reference Set OnExitParam1=Replace(Replace(Replace(OnExitParam1,'InCurrency#;;#',''),%u,''),%u,'') "
            "Where ReferenceName='2'",
            later, lacking));
        const QStringList before = values(sql(totals, "%VatRest%FollowTotal%"));
        importPackage(readPackage(file));
        return before == QStringList{"0"} && values(sql(totals, "%VatRest%FollowTotal%")) == QStringList{"1"};
    };
    EXPECT_TRUE(isRenewed("FollowTotal#;;#")) << "an earlier starter's, left as it came";
    // Nothing contains this text, so FollowTotal stays in and just the other two pieces are cut.
    // It works because the call before has restored the script.
    EXPECT_TRUE(isRenewed("nothing else")) << "a later one's";
    // Script 1 is 'mine' as well but is not told here; it is told when the package counts as
    // PackageOf::Shop, as the next test shows.
    const QStringList told = otherScriptsHere(readPackage(file));
    ASSERT_EQ(told.size(), 1) << "its forms would run the shop's own script 7, made for something else; 6 does the "
                                 "same as theirs, in the shop's way";
    EXPECT_THAT(told.first().toStdString(), testing::HasSubstr(" 7 "));
    // The list equals the one from before the deletion: 5 has come back and nothing was added,
    // while 1 and 7 keep their own text.
    EXPECT_EQ(values("Select ReferenceName V From Reference Order By V"), all);
    EXPECT_EQ(values("Select ReferenceName V From Reference Where OnExitParam1='mine' Order By V"),
              QStringList({"1", "7"}));
}

TEST_F(Packages, BringTheSharedScriptsThatTheirFormsCallAndNoOthers) {
    // Exports over the same file each time, so after a call the file holds the form asked for
    // last.
    const auto brought = [&](const char* form) {
        exportPackage(file, {form}, SharedScripts::WhereMissing);
        QStringList names;
        for (const TDualList& script : readPackage(file).needed) names += script.ByName(u"ReferenceName").trimmed();
        return names;
    };
    EXPECT_EQ(brought("Ledger"), QStringList());
    // Script 1, which the invoice uses, now calls 150, so 150 is reached at second hand. Nothing
    // calls 151, which must therefore stay behind.
    DmLocal().connection().run(
        "Insert Into Reference (ReferenceName,OnExitParam1) Values ('150','Math#Price;[Fi]*[2];#'),('151','Close#;;#')"
        "Update Reference Set OnExitParam1='ReferenceGo#Reference;150;Fi#'+OnExitParam1 Where ReferenceName='1'");
    const QStringList ofSales = brought("SaleInvoice");
    EXPECT_TRUE(ofSales.contains("150")) << "called by the one that it calls";
    EXPECT_FALSE(ofSales.contains("151"));
    // Two ways for a form to call a script: a menu entry's EachRow event with the number in its
    // first parameter, and a field's ReferenceGo with the number in its second. Min picks one row
    // of each table.
    DmLocal().connection().run(
        "Update MenuDesign Set MenuEvent='EachRow',MenuEventP1='150',MenuEventP2='' Where MenuCode In (Select "
        "Min(MenuCode) From MenuDesign Where ObjectID In (Select ObjectID From Objects Where Name='Ledger'))"
        "Update ObjectRows Set OnExit='ReferenceGo',OnExitP1='Reference',OnExitP2='151' Where ObjectRowID In (Select "
        "Min(ObjectRowID) From ObjectRows Where ObjectID In (Select ObjectID From Objects Where Name='Ledger'))");
    EXPECT_THAT(brought("Ledger"), testing::IsSupersetOf({QString("150"), QString("151")})) << "called by events";
    // Needed again because the last call of brought left the Ledger's package in the file.
    exportPackage(file, {"SaleInvoice"}, SharedScripts::WhereMissing);

    const Package package = readPackage(file);
    // Changed after the package was read, so the package still holds the former text of script 1.
    // The import must leave 'mine' alone, because the script is not missing.
    DmLocal().connection().run("Update Reference Set OnExitParam1='mine' Where ReferenceName='1'");
    importPackage(package);
    EXPECT_EQ(values("Select OnExitParam1 V From Reference Where ReferenceName='1'"), QStringList{"mine"});
    // The same difference is told or passed over depending on whose package it is: a shop's script
    // 1 counts, while under the default it does not.
    EXPECT_EQ(otherScriptsHere(package, PackageOf::Shop).size(), 1) << "its price rule";
    EXPECT_EQ(otherScriptsHere(package), QStringList());
}

TEST_F(Packages, SayWhatADefinitionLosesWhoseOlderOneComesBack) {
    // The expected lines are in this language: the added field has the captions 'x' and 'Waybill',
    // and the second is the one shown.
    session().CurrentLanguageId = 2;
    // A copy of the design as it stands now. The changes below go to the catalog, which makes this
    // copy the older one.
    const Design older = *loadDesign("SaleInvoice");
    EXPECT_EQ(lossesBy(older), QStringList());
    EXPECT_EQ(otherStepsIn(older), "");
    // Besides what must be told, this adds a separator and changes all the widths, and neither may
    // appear among the losses.
    DmLocal().connection().run(
        "Insert Into ObjectRows (ObjectID,ClassName,FieldName,RowCaption,RowCaption2) Values (5101,'Row','F9','x','Waybill')"
        "Insert Into MenuDesign (ObjectID,MenuCaption,ShortCut,MenuEvent) Values "
        "(5101,'Label','Ctrl+J','Print'),(5101,'Second copy','','Print'),(5101,'-','','')"
        "Update MenuDesign Set MenuCaption='Route',MenuEvent='ShowObject',MenuEventP1='Routes' "
        "Where ObjectID=5101 And ShortCut='Ctrl+T'"
        "Insert Into ObjectDoc (ObjectID,SubjectCode,Bestankar) Values (5101,'609','Master.T0')"
        "Update ObjectRows Set RowWidth=7 Where ObjectID=5101");
    // An entry with a shortcut is listed under Keys and not again under Menu entries. Ctrl+T
    // exists in the older design too, but it is lost in its present meaning, Route.
    const QStringList lost{"Fields: Waybill", "Keys: Ctrl+J Label, Ctrl+T Route", "Menu entries: Second copy",
                           "Voucher templates: 609 Master.T0"};
    EXPECT_EQ(lossesBy(older), lost);
    // Ledger is unchanged and yields no Loss at all, so the list has one element for two designs.
    const std::vector<Loss> losses = lossesBy(std::vector{older, *loadDesign("Ledger")});
    ASSERT_EQ(losses.size(), 1);
    EXPECT_EQ(losses.front().line, "Sale invoice (SaleInvoice): " + lost.join("; "));
    // The entry on Ctrl+S gets a step in front, F46 loses its ParentName and Price gets another
    // one. The change to Price is the one that must not be told.
    DmLocal().connection().run(
        "Update MenuDesign Set MenuEventP1='Check#;;#'+MenuEventP1 Where ObjectID=5101 And ShortCut='Ctrl+S'"
        "Update ObjectRows Set ParentName='' Where ObjectID=5101 And FieldName='F46'"
        "Update ObjectRows Set ParentName='Amounts' Where ObjectID=5101 And FieldName='Price'");
    EXPECT_EQ(otherStepsIn(older), "They do something else: Save, Rate") << "a column's group is no step";
}

TEST_F(Packages, SayThatAListLosesAColumnOrTheFilterFieldOfItsName) {
    session().CurrentLanguageId = 2;
    const Design ledger = *loadDesign("Ledger");
    // The Ledger has two fields named SanadDate, a column and a filter told apart by Mahiat. A
    // comparison by name alone would miss the loss of either.
    const auto isDate = [](const TDualList& field) { return field.ByName(u"FieldName") == u"SanadDate"; };
    const auto filters = [](const TDualList& field) { return field.ByName(u"Mahiat") == u"maSearchUD"; };
    Design onlyColumn = ledger, onlyFilter = ledger;
    // Each variant lacks one of the two, and bringing it back must report the other under the
    // caption they share.
    std::erase_if(onlyColumn.rows, [&](const TDualList& field) { return isDate(field) && filters(field); });
    std::erase_if(onlyFilter.rows, [&](const TDualList& field) { return isDate(field) && !filters(field); });
    EXPECT_EQ(lossesBy(onlyColumn), QStringList{"Fields: Date"});
    EXPECT_EQ(lossesBy(onlyFilter), QStringList{"Fields: Date"});

    // Made from the variant with the column alone, by turning that column into a filter. One field
    // then stands for both, and no loss is reported against the separate pair.
    Design both = onlyColumn;
    setValue(*std::ranges::find_if(both.rows, isDate), "Mahiat", "maSearchUD");
    EXPECT_EQ(lossesBy(both), QStringList()) << "other installations have one field for both";
    // Now the catalog has the single field, and the comparison runs the other way: the pair covers
    // it, but a column alone still loses the filter.
    storeDesign(both);
    EXPECT_EQ(lossesBy(ledger), QStringList());
    EXPECT_EQ(lossesBy(onlyColumn), QStringList{"Fields: Date"});
}

TEST_F(Packages, FindNothingElseInAFormThatComesBackAsItIs) {
    // Goes through the whole catalog to catch false alarms: comparing a design with itself must
    // give nothing, whatever odd values its rows hold.
    for (const QString& name : values("Select Name V From Objects")) {
        const Design same = *loadDesign(name);
        EXPECT_EQ(otherStepsIn(same), "") << qPrintable(name);
        EXPECT_EQ(lossesBy(same), QStringList()) << qPrintable(name);
    }
}

// Where it was changed, a shop's own rule goes on.
TEST_F(Packages, SharedScriptsAsAnEarlierStarterHadThemAreRenewed) {
    exportPackage(file, {"SaleInvoice", "CashIn"}, SharedScripts::WhereMissing);
    // Texts of scripts 6 and 8 that the import must recognise by their exact wording, so the line
    // breaks inside them count as well.
    const std::pair<const char*, const char*> formerScripts[] = {
        {"6",
         "Math#Variable.VarRest;[FiEx]*[Master.F46];#\r\n"
         "Math#Fi;[Fi]+[Variable.VarRest]-[Fi]*[Variable.VarRest]/[Variable.VarRest];#\r\n"
         "ReferenceGo#Reference;7;Fi#"},
        {"8",
         "Math#Variable.VarRest;[PriceEx]*[Master.F46];#\r\n"
         "Math#Price;[Price]+[Variable.VarRest]-[Price]*([Variable.VarRest]/[Variable.VarRest]);#\r\n"
         "IfNext#Master.ExchangeName;;#\r\nSetVariable#Main.PriceEx;Variable.Nothing;#"}};
    for (const auto& [number, former] : formerScripts) {
        const QString script = sql("Select OnExitParam1 V From Reference Where ReferenceName=%s", number);
        // Read before the former text is stored, so this is the present text that a renewal must
        // arrive at.
        const QStringList now = values(script);
        // First the former text exactly, then the same with a harmless step in front. That one
        // step makes it the shop's own, which the import has to leave.
        for (const bool isOwn : {false, true}) {
            const QString stored = (isOwn ? "Math#Extra;[1]+[0];#" : "") + QString(former);
            DmLocal().connection().run(
                sql("Update Reference Set OnExitParam1=%s Where ReferenceName=%s", stored, number));
            importPackage(readPackage(file), {.whom = PackageOf::Shop});
            EXPECT_EQ(values(script), QStringList{stored}) << "another shop's rule is none of the program's";
            QString kept;
            // With the default origin the untouched former text is renewed. The kept package must
            // then bring back the text stored before, whether or not it was replaced.
            importPackage(readPackage(file), {.kept = [&](const QString& old) { kept = old; }});
            EXPECT_EQ(values(script), isOwn ? QStringList{stored} : now);
            importPackage(readPackage(kept));
            EXPECT_EQ(values(script), QStringList{stored}) << "the former forms go with the former scripts";
        }
    }
}

TEST_F(Packages, TheStartersSharedScriptsAreKnownToTheUpdatesAfterThem) {
    TZyQuery scripts = mainQuery();
    // A negative result means that the text is not recognised. Changing a starter script therefore
    // fails here until its new sum is entered.
    for (scripts.ExecSQL("Select ReferenceName,OnExitParam1 From Reference"); !scripts.atEnd(); scripts.next())
        EXPECT_GE(starterEdition(scripts.text(0), scripts.text(1)), 0)
            << "StarterScripts.cpp lacks the sum of script " << qPrintable(scripts.text(0));
}

TEST_F(Packages, AStrangersPackageGetsMenuLinksLineBreaksAndPrintChoices) {
    // The number 5101 is already taken, the elements nested in the values are not part of them,
    // one column is unknown, and the child entry comes before its parent. The popup entry's
    // caption [13] links to that child by its code in the package.
    packRecords(R"(
        <Form><ObjectID>5101<T>14</T></ObjectID><Name>Mine<T>1</T></Name><Notes>a
b</Notes><NoSuchColumn>x</NoSuchColumn></Form>
        <MainDetail><ObjectID>5101</ObjectID><Mahiat>maTChap</Mahiat><RowCaption>It's</RowCaption>
          <RowName>print</RowName><FieldName>FormChap1</FieldName></MainDetail>
        <MainMenu><MenuCode>13</MenuCode><ParentCode>6100</ParentCode><MenuCaption>child</MenuCaption></MainMenu>
        <MainMenu><MenuCode>6100</MenuCode><ParentCode>0</ParentCode><MenuCaption>top</MenuCaption></MainMenu>
        <PopMenu><MenuCode>14</MenuCode><MenuCaption>[13]</MenuCaption></PopMenu>)");
    importPackage(readPackage(file));
    const Design mine = *loadDesign("Mine");
    // Being new by name, the form gets a free number and leaves SaleInvoice, which has 5101,
    // untouched.
    EXPECT_NE(mine.objectId(), 5101);
    EXPECT_EQ(mine.object.ByName(u"Notes"), "a\r\nb");
    ASSERT_EQ(mine.menus.size(), 3u);
    // The popup entry comes first when loaded, although it is last in the package.
    const auto &link = mine.menus[0], &child = mine.menus[1], &top = mine.menus[2];
    // The codes are given anew, so ParentCode and the code in brackets must be translated along
    // with them; otherwise both would point at strangers' entries.
    EXPECT_NE(top.ByName(u"MenuCode"), "6100");
    EXPECT_EQ(child.ByName(u"ParentCode"), top.ByName(u"MenuCode"));
    EXPECT_EQ(link.ByName(u"MenuCaption"), "[" + child.ByName(u"MenuCode") + "]");
    // The field with Mahiat maTChap becomes a row of TChap in the company's own database. The
    // three columns joined give It's, print and FormChap1, so the apostrophe has survived.
    EXPECT_EQ(companyQuery().ExecSQL(
                  sql("Select Sharh+FieldName1+FieldName2 V From TChap Where ObjectId=%n", mine.objectId()), "V"),
              QStringList{"It'sprintFormChap1"});
}

TEST_F(Packages, LinksBetweenMenusHoldAtEveryImport) {
    // The link points forward to an entry of a form that comes later in the package. The extra
    // entry 14 makes a link to the wrong neighbour show up as "other".
    packRecords(R"(
        <Form><Name>Linking</Name></Form>
        <MainMenu><MenuCode>13</MenuCode><MenuCaption>[6100]</MenuCaption></MainMenu>
        <Form><Name>Linked</Name></Form>
        <MainMenu><MenuCode>6100</MenuCode><MenuCaption>wanted</MenuCaption></MainMenu>
        <MainMenu><MenuCode>14</MenuCode><MenuCaption>other</MenuCaption></MainMenu>)");
    // The first round brings both forms. Then either one is declined, so the link must join a form
    // that stayed to one that was replaced, in both directions, and the last round replaces both
    // again.
    for (const QString declined : {"", "Linking", "Linked", ""}) {
        importPackage(readPackage(file), {.mayReplace = [&](const QString& name) { return name != declined; }});
        EXPECT_EQ(values(sql("Select MenuCaption V From MenuDesign Where MenuCode=%n",
                             linkedCode(loadDesign("Linking")->menus.at(0)))),
                  QStringList{"wanted"})
            << qPrintable(declined);
    }
}

TEST_F(Packages, NoLinkToAnEntryIsLeftWhoseDefinitionWasDeclined) {
    // Linked is stored without entries first, so that the code 6100 has no counterpart here once
    // its replacement is declined.
    packRecords("<Form><Name>Linked</Name></Form>");
    importPackage(readPackage(file));
    packRecords(R"(
        <Form><Name>Linking</Name></Form>
        <MainMenu><MenuCode>13</MenuCode><MenuCaption>[6100]</MenuCaption></MainMenu>
        <MainMenu><MenuCode>14</MenuCode><MenuCaption>own</MenuCaption></MainMenu>
        <Form><Name>Linked</Name></Form>
        <MainMenu><MenuCode>6100</MenuCode><MenuCaption>wanted</MenuCaption></MainMenu>)");
    // Linking arrives although the answer is no, since it replaces nothing. Its entry [6100] is
    // dropped instead of pointing nowhere, and its other entry stays.
    importPackage(readPackage(file), {.mayReplace = [](const QString&) { return false; }});
    const Design linking = *loadDesign("Linking");
    ASSERT_EQ(linking.menus.size(), 1u);
    EXPECT_EQ(linking.menus[0].ByName(u"MenuCaption"), "own");
}

TEST_F(Packages, AFailureHalfWayLeavesEverythingAsItWas) {
    const QString choices = "Select Sharh V From VOKSimple.dbo.TChap";
    // This row lies in the company's database and not in the catalog, so undoing the import has to
    // cover both.
    DmHesab().connection().run(
        sql("Insert Into TChap (ObjectId,Sharh) Values (%n,'mine')", loadDesign("SaleInvoice")->objectId()));
    const QStringList before = definitionRows("SaleInvoice"), scripts = values("Select OnExitParam1 V From Reference");
    // The first form would replace SaleInvoice with an empty one. The failure comes with the
    // second, whose RowWidth is no number, so work already done has to be undone.
    packRecords(
        "<Form><Name>SaleInvoice</Name></Form><Form><Name>Second</Name></Form>"
        "<Detail><RowWidth>1); Delete From Users --</RowWidth></Detail>");
    // The list of scripts is then set, though empty, which differs from having no list. The shared
    // scripts are thus part of the import that fails.
    Package package = readPackage(file);
    package.references.emplace();
    EXPECT_THROW(importPackage(package), sqlserver::Error);
    EXPECT_EQ(definitionRows("SaleInvoice"), before);
    EXPECT_EQ(values("Select OnExitParam1 V From Reference"), scripts);
    EXPECT_EQ(values(choices), QStringList{"mine"});
    EXPECT_FALSE(loadDesign("Second"));
}

TEST_F(Packages, WhatIsNoSoundPackageIsRefused) {
    // Well-formed content under another entry name gets an error type of its own, while damaged
    // content below is expected as a runtime_error.
    pack("<ZYFormExportRoot/>", "other.xml");
    EXPECT_THROW(readPackage(file), NotAPackage);
    QByteArray attributes;
    // The 5000 attributes each hold a '>' inside quotes, which must not be taken for the end of
    // the tag.
    for (int number = 0; number < 5000; ++number) attributes += " a" + QByteArray::number(number) + "='>'";
    // In order: a foreign root, a text cut short, a field before any form, a declared entity, 65
    // MiB of blanks (68,157,440 bytes), a million nested elements, a million in one form, a
    // million forms, and the many attributes. The large ones are well-formed or nearly so, so it
    // is their size that has to be refused.
    for (const QByteArray& content :
         {"<Other/>"_qba, "<ZYFormExportRoot><Form><Name>cut"_qba, "<ZYFormExportRoot><Detail/></ZYFormExportRoot>"_qba,
          "<!DOCTYPE a [<!ENTITY e 'x'>]><ZYFormExportRoot><Form><Name>&e;</Name></Form></ZYFormExportRoot>"_qba,
          QByteArray("<ZYFormExportRoot/>" + QByteArray(65 << 20, ' ')),
          QByteArray("<ZYFormExportRoot><Form><Name>" + "<a>"_qba.repeated(1'000'000)),
          QByteArray("<ZYFormExportRoot><Form>" + "<a/>"_qba.repeated(1'000'000) + "</Form></ZYFormExportRoot>"),
          QByteArray("<ZYFormExportRoot>" + "<Form/>"_qba.repeated(1'000'000) + "</ZYFormExportRoot>"),
          QByteArray("<ZYFormExportRoot" + attributes + "/>")}) {
        pack(content);
        EXPECT_THROW(readPackage(file), std::runtime_error) << content.left(40).constData();
    }
}

TEST_F(Packages, NoneLocksTheOwnerOutOrHidesAFormUnderAnOddName) {
    // Known names with a missing or unsuitable type, a name with a line feed, and a form without a
    // name. Names are compared regardless of case, as "users" shows.
    for (const char* form : {"<Name>FormWizard</Name>", "<Name>users</Name><Type>5</Type><Model>2</Model>",
                             "<Name>TradeMenu</Name><Type>6</Type>", "<Name>a&#10;b</Name>", "<Caption>x</Caption>"}) {
        packRecords("<Form>"_qba + form + "</Form>");
        EXPECT_THROW(importPackage(readPackage(file)), std::runtime_error) << form;
    }
    // FormWizard is accepted once its type is 5, so it is not the name alone that is refused.
    packRecords(
        "<Form><Name>formwizard</Name><Type>5</Type></Form><Form><Name> Ledger</Name></Form>"
        "<Form><Name>x'; Delete From Users --</Name></Form>");
    importPackage(readPackage(file));
    // The spelling of the catalog is kept for formwizard, the blank before Ledger is cut off and
    // makes no second form, and the quote in the third name is stored as text.
    EXPECT_EQ(values("Select Name V From Objects Where Name In ('FormWizard','Ledger') Or Name Like 'x''%' Order By 1"),
              QStringList({"FormWizard", "Ledger", "x'; Delete From Users --"}));
}

TEST_F(Packages, AListWithoutScriptsDoesNotEmptyTheSharedOnes) {
    const QByteArray forms = "<ZYFormExportRoot/>";
    // Zipped without a password and with folders before the list's name. That the second list
    // below is refused shows that the entry is found all the same.
    const auto packList = [&](const QByteArray& list) {
        ZipArchive zip(file, ZipArchive::Write);
        zip.addContent(forms, "ZYFormExport.xml");
        zip.addContent(list, "../../reference.txt");
        zip.finish();
    };
    const QStringList before = values("Select ReferenceName V From Reference");
    // A page that is no list counts as no scripts, and the import goes on without touching the
    // shared ones.
    packList("<html>Not found</html>");
    importPackage(readPackage(file));
    EXPECT_EQ(values("Select ReferenceName V From Reference"), before);
    // A row without the script's columns is an error, as replacing from it would lose the real
    // texts.
    packList("<table><row price='1'/></table>");
    EXPECT_THROW(readPackage(file), std::runtime_error);
}

TEST_F(Packages, EntriesStayHiddenFromThisInstallationsUsersOnly) {
    // Sets Opt for the entries that open the form and clears it for all others, so each call
    // undoes the one before.
    const auto hide = [](const char* user, const char* form) {
        DmLocal().connection().run(
            sql("Update MenuDesign Set Opt=Case When MenuEventP1=%s Then %s Else '' End", form, user));
    };
    hide("#101#", "SaleInvoice");
    exportPackage(file, {"TradeMenu"});
    // Made after the export: the package hides SaleInvoice from #101#, while the catalog hides
    // Ledger from #102#. The import must keep the second and ignore the first, although it
    // replaces the menu's rows.
    hide("#102#", "Ledger");
    importPackage(readPackage(file));
    EXPECT_EQ(values("Select MenuEventP1+Opt V From MenuDesign Where ObjectID=5002 And Opt<>''"),
              QStringList{"Ledger#102#"});
}

TEST_F(Packages, WhatTakesThePlaceOfAnotherInAMenuStaysClosedToThoseWhoMayNotSeeThat) {
    exportPackage(file, {"SalesList", "TradeMenu"});
    deleteDesign(definition("SalesList")->ObjectId);
    // With SalesList deleted, its menu entry opens InvoiceList and is hidden from #102#. The
    // import puts SalesList back in that place, and it must take over both the missing right to
    // view and the value of Opt.
    DmLocal().connection().run(
        "Update MenuDesign Set MenuEventP1='InvoiceList', Opt='#102#' Where MenuEventP1='SalesList' "
        "Insert Into UserRules (ParentCode,ObjectID) Values (101,5202)");
    importPackage(readPackage(file));
    EXPECT_FALSE(DmLocal().GetUserAccess(definition("SalesList")->ObjectId).CanView);
    EXPECT_EQ(values("Select Opt V From MenuDesign Where MenuEventP1='SalesList'"), QStringList{"#102#"});
}

TEST_F(Packages, PostedLinesStillNameTheirRules) {
    const QString rules = "Select ObjectDocId V From ObjectDoc Where ObjectID=5181 Order By 1",
                  ofLine =
                      "Select r.SubjectCode V From VOKSimple.dbo.Documents d Join ObjectDoc r On "
                      "Cast(r.ObjectDocId As nvarchar(50))=d.RowName";
    const QStringList before = values(rules);
    DmHesab().connection().run(sql("Insert Into Documents (ObjectNum,RowName) Values (5181,%s)", before[0]));
    Package package{.designs = {*loadDesign("GroupReceipt")}};
    std::vector<TDualList>& sent = package.designs[0].rules;
    // The first rule claims the number that the second has here, and the second claims an unknown
    // one. Trusting either would tie the posted line to the wrong rule, so the numbers of the
    // package must not be used.
    setValue(sent[0], "ObjectDocId", before[1]);  // as another installation may number them
    setValue(sent[1], "ObjectDocId", "77777");
    importPackage(package);
    EXPECT_EQ(values(rules), before);

    // The rules now come in the other order. The posted line must still lead to FC7, so a number
    // follows its rule and not the position; sent refers into the package, so the swap is
    // imported.
    std::swap(sent[0], sent[1]);
    importPackage(package);
    EXPECT_EQ(loadDesign("GroupReceipt")->rules[1].ByName(u"SubjectCode"), "FC7");
    EXPECT_EQ(values(ofLine), QStringList{"FC7"});
}

TEST_F(Packages, ANewDefinitionIsClosedToUsersWithRightsOfTheirOwnExceptItsMaker) {
    // The four cover the cases: the maker, someone with rights of his own, someone with none who
    // depends on his group, and one who has U15 set.
    mainQuery().RunSQL(
        "Insert Into Users (U5,U15) Values ('maker',0),('seller',0),('as his group',0),('supervisor',1)");
    const auto idOf = [](const char* name) {
        return mainQuery().ExecSQLScaler(sql("Select U11 From Users Where U5=%s", name), "U11").toInt();
    };
    for (const char* user : {"maker", "seller", "supervisor"})
        mainQuery().RunSQL(sql("Insert Into UserRules (ParentCode,ObjectID) Values (%n,5101)", idOf(user)));
    session().CurrentUserId = idOf("maker");
    Design design = *loadDesign("SalesList");
    // The number 0 together with an unused name makes storeDesign create a definition instead of
    // replacing SalesList. It is stored while the maker is the current user, which is what gives
    // him access.
    design.object.SetByName(u"ObjectID", "0");
    design.object.SetByName(u"Name", "Margins");
    const int made = storeDesign(design);
    for (const auto& [user, may] :
         {std::pair{"maker", true}, {"seller", false}, {"as his group", true}, {"supervisor", true}}) {
        // GetUserAccess answers for the user of the session, so that is switched before each
        // check.
        session().CurrentUserId = idOf(user);
        EXPECT_EQ(DmLocal().GetUserAccess(made).CanView, may) << user;
    }
}

TEST_F(Packages, ACopyIsClosedToThoseWhoMayNotSeeItsOriginal) {
    // The row sets no right to view, and the copy must not become a way round that.
    DmLocal().connection().run("Insert Into UserRules (ParentCode,ObjectID) Values (101,5102)");
    const int copy = storeDesign(copyOfDesign(*loadDesign("PurchaseInvoice"), "Imports"));
    EXPECT_FALSE(DmLocal().GetUserAccess(copy).CanView);
    EXPECT_EQ(values(sql("Select ParentCode V From UserRules Where ObjectID=%n And CanEdit=1", copy)),
              QStringList{"6"});
}

TEST_F(Packages, OneMadeForAnInstallationOpensOnlyThere) {
    packRecords("");
    // A package with the common password still opens after a code is set. Export then uses a
    // password made from the code, so the file below opens under A1B2 but not under C3D4.
    setSetting("packages", "installationCode", "A1B2");
    EXPECT_NO_THROW(readPackage(file));
    exportPackage(file, {"About"});
    EXPECT_EQ(packagePassword(), "wyn@A1B2");
    EXPECT_EQ(readPackage(file).designs.size(), 1u);
    setSetting("packages", "installationCode", "C3D4");
    EXPECT_THROW(readPackage(file), sqlserver::Error);
}

}  // namespace
