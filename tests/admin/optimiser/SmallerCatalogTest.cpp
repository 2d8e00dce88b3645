/*
 * A catalog is cut down to the definitions that can be reached from given starting points and then
 * exchanged for the full one. makeSmallerCatalog builds the copy beside the catalog in use,
 * putSmallerCatalogInPlace swaps it in and returns the path of the old one, and putCatalogBack
 * reverses that. The copy must exist before the swap, and a change in between makes the swap fail.
 * The tests add definitions starting with z, each reached in a different way except zLost.
 */
#include "admin/optimiser/SmallerCatalog.h"

#include "admin/optimiser/WordNames.h"
#include "support/OpenCompany.h"
#include "support/QtPrinters.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

class Optimiser : public testing::Test {
protected:
    OpenCompany company;
    sqlserver::Connection& main = DmLocal().connection();
    const CopyRequest request{{"TradeMenu", "zStart"}, "VOKSimple"};
    const QString ours = "Select Name V From Objects Where Name Like 'z%' Order By Name";

    Optimiser() {
        // zStart leads to zLoad and zMenu, zMenu to zField, and zField to zWord. zPosted is held
        // by a document and brings zReport, and zOption by its option row. zLost is named by
        // itself and in MenuProgram, which must not count; in 'zWord-see zLost' the blank is
        // skipped, which gives the word seezLost.
        main.run(R"(
            Insert Into Objects (Name) Values ('zField'),('zLoad'),('zLost'),('zMenu'),('zOption'),('zReport'),('zWord')
            Insert Into Objects (Name,LoadEventP1) Values ('zStart','x=zLoad')
            Insert Into Objects (Name,PrintName) Values ('zPosted','zReport')
            Insert Into MenuDesign (ObjectID,MenuEventP2) Select ObjectID,'a,zMenu;zmenu' From Objects Where Name='zStart'
            Insert Into ObjectRows (ObjectID,OnExitP3) Select ObjectID,'Any#[z.Field];#' From Objects Where Name='zMenu'
            Insert Into ObjectRows (ObjectID,OnEnterP1) Select ObjectID,'zWord-see zLost' From Objects Where Name In ('zField','zLost')
            Insert Into SelectObjectsOption (name) Values ('zOption')
            Insert Into VOKSimple.dbo.Documents (ObjectNum) Select ObjectID From Objects Where Name='zPosted'
            Insert Into MenuProgram (AppForm) Values ('zLost'),('close'))");
    }

    static QStringList values(const QString& statement) { return mainQuery().ExecSQL(statement, "V"); }
    // Of the z definitions, zLost is the one that a smaller catalog lacks.
    bool isTheOldCatalog() const { return values(ours).contains("zLost"); }
};

TEST(OptimiserWords, EndAtMarksAndSkipOtherLetters) {
    // Blanks, dots, brackets and letters outside the Latin ones are left out without ending a
    // word, so [e. فf]_1 becomes ef_1. This is how [z.Field] leads to zField.
    EXPECT_EQ(wordsOf("ShowObject=Ledger;a,b#c-d\r\n[e. فf]_1"),
              QStringList({"ShowObject", "Ledger", "a", "b", "c", "d", "ef_1"}));
}

TEST_F(Optimiser, KeepsWhatCanBeReachedAndAllOtherTables) {
    const QStringList rights = values("Select RuleId V From UserRules");
    // The second run starts from the catalog already cut down and must find nothing more to
    // remove.
    for (int run = 0; run < 2; ++run) {
        makeSmallerCatalog(main, request);
        EXPECT_TRUE(QFile::exists(putSmallerCatalogInPlace(main)));
        EXPECT_EQ(values(ours),
                  QStringList({"zField", "zLoad", "zMenu", "zOption", "zPosted", "zReport", "zStart", "zWord"}));
    }
    // Tells which definition and column led to zField, so a reason can be looked up for what was
    // kept.
    EXPECT_EQ(values("Select NameP V From SelectObjects Where Name='zField'"), QStringList{"zMenu-OnExitP3"});
    EXPECT_EQ(values("Select Distinct AppForm V From MenuProgram Order By 1"), QStringList({"close", "TradeMenu"}));
    EXPECT_EQ(values("Select RuleId V From UserRules"), rights);
    // Fields whose definition was left out must go with it.
    EXPECT_EQ(values("Select ObjectID V From ObjectRows Where ObjectID Not In (Select ObjectID From Objects)"),
              QStringList());
    EXPECT_FALSE(main.server().hasCatalog(SmallerCatalog));
}

TEST_F(Optimiser, AnotherProgramWorksOnAndTheOldCatalogCanComeBack) {
    // A second server on the same folder stands for another program that is connected throughout.
    // It sees 9 definitions before the swap and 8 after, without connecting again.
    sqlserver::Server other(main.server().dataFolder());
    const auto theirs = other.connect("VOK");
    EXPECT_EQ(theirs->select(ours).rowCount(), 9);
    constexpr QFile::Permissions ownersOnly = QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser;
    // The narrowed permissions must carry over to the kept file, or the old data would be open to
    // more users than before.
    QFile::setPermissions(main.server().dataFolder() + "/VOK_data.mdf", ownersOnly);
    makeSmallerCatalog(main, request);
    const QString kept = putSmallerCatalogInPlace(main);
    EXPECT_EQ(theirs->select(ours).rowCount(), 8);
    EXPECT_EQ(lastReplacedCatalog(main), kept);
    EXPECT_EQ(QFile::permissions(kept), ownersOnly);
    putCatalogBack(main, kept);
    EXPECT_TRUE(isTheOldCatalog());
}

TEST_F(Optimiser, AFailedRunLeavesTheOldCatalogInPlace) {
    EXPECT_THROW(putSmallerCatalogInPlace(main), std::runtime_error);  // there is no copy
    EXPECT_THROW(makeSmallerCatalog(main, {{"TradeMenu", "x') Delete From Users --"}, "VOKSimple"}),
                 std::runtime_error);
    EXPECT_THROW(makeSmallerCatalog(main, {{"TradeMenu"}, "NoSuchBooks"}), std::runtime_error);

    // The copy itself succeeds, but without TradeMenu among the starting points it must be refused
    // at the swap.
    makeSmallerCatalog(main, {{"zStart"}, "VOKSimple"});  // no company would open
    EXPECT_THROW(putSmallerCatalogInPlace(main), std::runtime_error);
    // The first statement changes the catalog after it was copied, the others damage the copy in
    // VOK0. Each round makes a new copy, so the failures do not depend on one another.
    for (const char* meanwhile :
         {"Update Users Set U2='new'", "Delete From VOK0.dbo.ObjectDoc", "Drop Table VOK0.dbo.Words"}) {
        makeSmallerCatalog(main, request);
        main.run(meanwhile);
        EXPECT_THROW(putSmallerCatalogInPlace(main), std::runtime_error) << meanwhile;
    }

    // A proper backup, but of the books and not of a catalog, so putCatalogBack notices the
    // mistake late and has to undo its exchange.
    const QString books = company.data.folder() + "/books.bak";
    main.run(sql("BACKUP DATABASE VOKSimple TO DISK = %u", books));
    makeSmallerCatalog(main, request);
    // A plain file takes the name of the folder where the old catalog would be kept.
    QFile obstacle(main.server().dataFolder() + "/replaced");  // the old catalog can't be kept
    ASSERT_TRUE(obstacle.open(QIODevice::WriteOnly));
    EXPECT_THROW(putSmallerCatalogInPlace(main), sqlserver::Error);
    obstacle.remove();
    EXPECT_THROW(putCatalogBack(main, books), sqlserver::Error);  // fails only after the exchange
    EXPECT_TRUE(isTheOldCatalog());

    // No new copy is made here: the failed swap has left the last one usable, and with the
    // obstacle gone it goes in.
    putSmallerCatalogInPlace(main);
    EXPECT_FALSE(isTheOldCatalog());
}

}  // namespace
