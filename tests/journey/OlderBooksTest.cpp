// Books that an older program made are opened by this one.
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "support/WholeProgram.h"

#include <gtest/gtest.h>

namespace {

// They look older: without some views and a table, with a narrower index, and with things of the customer's own.
constexpr char age[] =
    "Drop View ChequesMoved Drop View ChequeSteps Drop Table LoanInstalment "
    "Drop Index MaterialPer.UX_MaterialPer Create Unique Index UX_MaterialPer On MaterialPer (MaterialCode)\ngo\n"
    "Create View OwnList As Select SubjectCode From Subject\ngo\n"
    "Update Dictionary Set DicValue='7' Where DicName='VatPercent' Delete From Dictionary Where DicName='WageCode' "
    "Update Dictionary Set DicParent=1, DicValue='905' Where DicName='ChkDAT' "
    "Update Dictionary Set DicValue='%1' Where DicName='BooksEdition'";

QString countOf(const char* statement) {
    return DmHesab().connection().select(QLatin1String(statement)).text(0, 0);
}

TEST(OlderBooks, GetWhatThisProgramWorksWith) {
    WholeProgram program;
    const auto books = DmLocal().server().connect("VOKSimple");
    books->run(QString::fromLatin1(age).arg("2026-01-01T00:00:00Z"));
    program.openCompany();
    EXPECT_EQ(countOf("Select Count(*) From ChequesMoved"), "0");
    EXPECT_EQ(countOf("Select Count(*) From LoanInstalment"), "0");
    books->run("Insert Into MaterialPer(MaterialCode,SubjectCode) Values('200001','1'),('200001','2')");
    EXPECT_NE(countOf("Select Count(*) From OwnList"), "0");
    EXPECT_EQ(countOf("Select DicValue From Dictionary Where DicName='VatPercent'"), "7");
    EXPECT_EQ(countOf("Select Count(*) From Dictionary Where DicName='WageCode'"), "1");
    EXPECT_EQ(countOf("Select DicValue From Dictionary Where DicName='ChkDAT' And DicParent=1400"), "905");
}

TEST(OlderBooks, OfANewerProgramAreLeftAsTheyAre) {
    WholeProgram program;
    DmLocal().server().connect("VOKSimple")->run(QString::fromLatin1(age).arg("2999-01-01T00:00:00Z"));
    program.openCompany();
    EXPECT_EQ(countOf("Select Count(*) From sysobjects Where name='ChequesMoved'"), "0");
}

}  // namespace
