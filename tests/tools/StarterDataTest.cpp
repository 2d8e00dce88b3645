// The starter databases hold every name that the program asks for by itself, and the trees of codes hang together.
#include "catalog/users/PasswordHash.h"
#include "session/SettingsFile.h"
#include "support/StarterData.h"
#include "toolkit/values/Scrambler.h"

#include <gtest/gtest.h>

namespace {

// Tables and views that code or stored scripts use without asking whether they exist.
struct {
    // A catalog may have several rows, as VOKSimple has. The names are parted by white space, and
    // words() takes them apart.
    const char* catalog;
    const char* names;
} constexpr tables[] = {
    {"VOK",
     R"(Barcode Captions Company Dictionary Filters FormInf Language Log MenuDesign MenuDesignInfo MenuDesignOrder
               MenuProgram MenuProgramOrder ObjectDoc ObjectRows ObjectRowsOrder ObjectRowsOrderFast Objects Port Reference
               SMS SelectObjects SelectObjectsOption SelectShowObject Tozihat Translate UserRules Usergroup Users Webcam
               Words)"},
    {"VOKSimple",
     R"(AllDocuments Analyze AnbarCol AnbarColDetail BimehInf CallerID Cheque DefaultAllowed Dictionary Documents
               DontLink Doreh ExchangeBasic ExchangeBasicFirst ExchangeRate Factor FactorDel FactorEbt FactorEbtRow FactorNoe
               FactorRow FactorRowDel GridColumns Groups HCheck HDTankhah HPCheck HistorySMS Karkerd KarkerdSubjectFree Link
               Log MCheck MNaghd MPCheck Material MaterialDetail MaterialDouble MaterialPer OtherFree PayRollTime Project
               RCheck RPCheck Rara101 RasIdNum Reserve Rss SMS SMS_pasokh SMS_soalat Saf SafA SafF SafS SahamFree Sahm SahmRow
               Sanads SanadsDate Seller SellerDetail Serial Subject SubjectDetail SubjectF SubjectFree SubjectFree2
               SubjectFree2Detail SubjectFreeDetail SubjectTel Subjectlink TChap Taghvim Tasvieh Tax TmpExchange TmpNoBuy
               TmpRara TmpRep TmpResid TmpSaham Vam Verify Warning Year tmpsefaresh)"},
    {"VOKSimple", R"(AnbarColQry AnbarMojodi AnbarShMojodi ChkDList DocumentsInfo DocumentsLine FactorFull FactorFullGha
               FactorInfo FactorInfoGha FactorRowAnMa FactorRowAnZiMa MaterialMojodi MaterialMojodiGha MaterialMojodiNew
               MaterialMojodiNewGha MaterialQry PazireshInfo ProjectQry SanadLine SanadsList SanadsList1 SanadsList2 SellerQry
               SubjectFree2Qry SubjectFreeQry SubjectMondeh SubjectMondehAfg SubjectQry)"},
};

// A missing option yields its own name, which the code behind these can't bear.
constexpr char options[] =
    R"(HotKeyFont HotKeySize HotKeyStyle PicMenuSize WidthButton HeightButton LeftMargin RightMargin WidthPanel selectlistopt
       MDateFrom MDateTo Beroozresan CorporationName OfficeName Rial FRial PVahed GHDAY GHDAYFAC PendingCode FroushCodeAtype
       KharidCodeAtype BFroushCodeAtype CommPort ScaleLabel KindChart ColorChart FormBackup FormVideo PdfShow NewsRss ArzRss
       FactorSmSMessage MobileModir StartCallerId InputType ExitType SubjectLevel0 SubjectLevelCount MaterialLevel0
       AnbarColLevel0 SubjectFreeLevel0 Sandogh AsnadDNS AsnadD AsnadB AsnadP KharidCode TKharidCode BKharidCode FroushCode
       TFroushCode BFroushCode CodePishA BanksKol TarazE ChkDAT ChkPAT)";

// simplified() turns the line breaks and indents of the raw strings into single spaces, so the
// split yields no empty names.
QStringList words(const char* text) {
    return QString::fromLatin1(text).simplified().split(QLatin1Char(' '));
}

// For tests that only need one answer. Where a statement changes something first, as in
// MenuRightsAreWrittenThroughTheirView, the test keeps a connection of its own for both steps.
sqlserver::ResultSet rowsOf(StarterData& data, const char* catalog, const QString& statement) {
    return data.connect(QLatin1String(catalog))->select(statement);
}

}  // namespace

// Counting the rows fails for a name that doesn't exist and for a view that can't be run, while an
// empty table passes. Each failure is noted and the loop goes on, so one run lists all that is
// missing.
TEST(StarterData, HasEveryTableThatCodeReads) {
    StarterData data;
    for (const auto& [catalog, names] : tables) {
        for (const QString& name : words(names))
            EXPECT_NO_THROW(rowsOf(data, catalog, QStringLiteral("SELECT COUNT(*) FROM %1").arg(name)))
                << name.toStdString();
    }
}

TEST(StarterData, HasEveryOptionThatCodeNeeds) {
    StarterData data({QStringLiteral("VOKSimple")});
    const auto rows = rowsOf(data, "VOKSimple", QStringLiteral("SELECT DicName FROM Dictionary"));
    QStringList found;
    for (int row = 0; row < rows.rowCount(); ++row) found << rows.text(row, 0);
    // Exactly one: with none the option is missing, and with two it would be open which value
    // counts. The comparison minds upper and lower case, so a name has to be written as in the
    // list above.
    for (const QString& name : words(options)) EXPECT_EQ(found.count(name), 1) << name.toStdString();
}

TEST(StarterData, MessagesStandInTheirPlaces) {
    StarterData data({QStringLiteral("VOK")});
    const auto texts = rowsOf(data, "VOK", QStringLiteral("SELECT Id, Farsi, English FROM Translate ORDER BY Id"));
    ASSERT_EQ(texts.rowCount(), 119);
    // The numbers run from 1 to 119 without a gap, so the message with number n is in row n - 1. A
    // message taken out or put in between would move all those behind it.
    for (int row = 0; row < texts.rowCount(); ++row) EXPECT_EQ(texts.number(row, 0), row + 1);
    // Written as number minus one: message 3 is in row 2. Column 1 is Farsi and column 2 English.
    EXPECT_EQ(texts.text(3 - 1, 1), QStringLiteral("توجه"));
    EXPECT_EQ(texts.text(106 - 1, 2), QStringLiteral("The price is lower than "));  // a price follows
    // Message 1 has its row but no Farsi text. The row must stay, or the count from 1 would break.
    EXPECT_EQ(texts.text(1 - 1, 1), QString());
}

// Whoever looks for a window by the name above it finds the entry. A form that several entries open has a name of its
// own.
TEST(StarterData, AnEntryAndItsWindowHaveOneName) {
    StarterData data({QStringLiteral("VOK")});
    // The query returns only entries whose caption differs from that of their form in at least one
    // language, so no rows at all is the good result. e is the caption of the entry, o that of the
    // form it opens. The last condition leaves out forms that another entry of the same menu
    // opens, too.
    const auto others =
        rowsOf(data, "VOK",
               QStringLiteral("Select e.Farsi,o.Farsi,e.English,o.English,e.Arabic,o.Arabic From MenuDesign m "
                              "Join Objects f On f.Name=m.MenuEventP1 "
                              "Join Captions e On e.TableName='MenuDesign' And e.RowKey=m.MenuCode "
                              "Join Captions o On o.TableName='Objects' And o.RowKey=f.ObjectID "
                              "Where m.ObjectID=5002 And m.MenuEvent='ShowObject' "
                              "And (e.Farsi<>o.Farsi Or e.English<>o.English Or e.Arabic<>o.Arabic) "
                              "And Not Exists (Select * From MenuDesign x Where x.ObjectID=m.ObjectID "
                              "And x.MenuEventP1=m.MenuEventP1 And x.MenuCode<>m.MenuCode)"));
    // The columns come in pairs, entry before form: language 1 compares columns 2 and 3, the
    // English ones. A row is here because of one language, and the comparison shows which.
    for (int row = 0; row < others.rowCount(); ++row)
        for (int language = 0; language < 3; ++language)
            EXPECT_EQ(others.text(row, 2 * language), others.text(row, 2 * language + 1));
}

// Writes through the view MenuDesignInfo and reads the table MenuDesign below it, so the right
// must have arrived in the table itself.
TEST(StarterData, MenuRightsAreWrittenThroughTheirView) {
    StarterData data({QStringLiteral("VOK")});
    const auto catalog = data.connect(QStringLiteral("VOK"));
    catalog->run(QStringLiteral("Update MenuDesignInfo Set Opt='#102#' where MenuCode=6101"));
    EXPECT_EQ(catalog->select(QStringLiteral("SELECT Opt FROM MenuDesign WHERE MenuCode=6101")).text(0, 0),
              QStringLiteral("#102#"));
}

TEST(StarterData, CodesKnowTheirPlaceInTheTree) {
    StarterData data;
    const auto account =
        rowsOf(data, "VOKSimple",
               QStringLiteral("SELECT SubjectType, ParentCode, ParentName, Level0, Level1, Level2, Level3, "
                              "CLevel1, NLevel1, CLevel3 FROM Subject WHERE SubjectCode = '102002'"));
    // The code 102002 is put together from its levels: 1 and 02 give 102, which is CLevel1 and the
    // parent, and 002 makes it 102002. The code ends there, so Level3 is 0 and CLevel3 is still
    // the whole code. Parent and first level show the same name.
    const QStringList texts{QStringLiteral("2"),     QStringLiteral("102"), QStringLiteral("بانک‌ها"),
                            QStringLiteral("1"),     QStringLiteral("02"),  QStringLiteral("002"),
                            QStringLiteral("0"),     QStringLiteral("102"), QStringLiteral("بانک‌ها"),
                            QStringLiteral("102002")};
    for (int i = 0; i < texts.size(); ++i)
        EXPECT_EQ(account.text(0, i), texts[i]) << account.column(i).name.toStdString();

    // Every account needs one twin in SubjectF, with its code, its name and O1A = 1. A missing or
    // differently named twin makes the first count smaller than the number of accounts, and a
    // doubled one makes it larger.
    const auto twins =
        rowsOf(data, "VOKSimple",
               QStringLiteral("SELECT COUNT(*) FROM Subject s INNER JOIN SubjectF f ON f.SubjectRelation = "
                              "s.SubjectCode AND f.SubjectName = s.SubjectName AND f.O1A = 1"));
    const auto all = rowsOf(data, "VOKSimple", QStringLiteral("SELECT COUNT(*) FROM Subject"));
    EXPECT_EQ(twins.number(0, 0), all.number(0, 0));
}

// The last row is the one with the highest DicCode. An option added behind it would take its place
// here, and its DicValue2 would have to be 0, too.
TEST(StarterData, SettingsWindowFindsItsLastRow) {
    StarterData data({QStringLiteral("VOKSimple")});
    const auto last =
        rowsOf(data, "VOKSimple", QStringLiteral("SELECT TOP 1 DicValue2 FROM Dictionary ORDER BY DicCode DESC"));
    EXPECT_EQ(last.text(0, 0), QStringLiteral("0"));  // anything else switches account groups on
}

// The row with U15 = 1 is the owner's. The same query runs before and after setLogin, so the test
// also sees that the password was empty until then.
TEST(StarterData, OwnerLogsInWithWhatWasSet) {
    StarterData data({QStringLiteral("VOK")});
    const QString users = QStringLiteral("SELECT U1, U2 FROM Users WHERE U15 = 1");
    EXPECT_EQ(rowsOf(data, "VOK", users).text(0, 1), QString());  // nobody knows a password before the first start
    // The name is not Latin and the password has an apostrophe, so both must come through the
    // writing of the SQL statement unharmed.
    data.setLogin(QStringLiteral("مدیر"), QStringLiteral("it's"));
    const auto owner = rowsOf(data, "VOK", users);
    // The name can be turned back into text with the cipher key of the settings. The password
    // can't be read back like that and is only checked against what is stored.
    EXPECT_EQ(UnscrambleText(owner.text(0, 0), setting(Setting::CipherKey)), QStringLiteral("مدیر"));
    EXPECT_TRUE(passwordMatches(QStringLiteral("it's"), owner.text(0, 1)));
}
