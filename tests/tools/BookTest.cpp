// The business year that makedata writes is one that an accountant would accept.
#include "support/StarterData.h"

#include <gtest/gtest.h>

// Has one large book written for the whole suite and puts queries to it. Many of them count the
// rows that break a rule of bookkeeping and expect none, others compare two sums that must agree.
// The tests share the book through a static pointer and just read it, so their order does not
// matter.
class Book : public testing::Test {
protected:
    static void SetUpTestSuite() {
        data = new StarterData;
        data->addBook(lines);
    }
    static void TearDownTestSuite() { delete data; }

    // Takes the first cell of the first row, so a statement should give one number.
    static double number(const char* statement) {
        return data->connect(QStringLiteral("VOKSimple"))->select(QString::fromUtf8(statement)).number(0, 0);
    }

    static constexpr int lines = 100000;
    static inline StarterData* data = nullptr;
};

TEST_F(Book, HasAsManyLinesAsAskedFor) {
    EXPECT_EQ(number("SELECT COUNT(*) FROM Documents"), lines);
}

TEST_F(Book, EveryVoucherBalancesAndIsNumberedWithoutGaps) {
    // A voucher without amounts would balance as well, so a debit total of zero counts as wrong,
    // too.
    EXPECT_EQ(number("SELECT COUNT(*) FROM SanadHeads WHERE Ekhtelaf <> 0 OR BedKol = 0"), 0);
    EXPECT_EQ(number("SELECT COUNT(*) FROM (SELECT SanadNum FROM Documents GROUP BY SanadNum "
                     "HAVING MIN(SanadOrder) <> 1 OR MAX(SanadOrder) <> COUNT(*)) v"),
              0);
    // The same for the vouchers themselves: the highest number must equal their count.
    EXPECT_EQ(number("SELECT MAX(SanadNum) - COUNT(*) FROM Sanads"), 0);
}

TEST_F(Book, EveryDocumentAgreesWithItsRowsAndItsVoucher) {
    EXPECT_EQ(number("SELECT COUNT(*) FROM Factor f INNER JOIN (SELECT FactorId, SUM(Price) AS Total FROM FactorRow "
                     "GROUP BY FactorId) r ON r.FactorId = f.FactorId WHERE r.Total <> f.SumFactor"),
              0);
    EXPECT_EQ(
        number("SELECT COUNT(*) FROM Factor f INNER JOIN (SELECT RasidNum, SUM(Bestankar) AS Sale FROM Documents "
               "WHERE SubjectCode = '601' GROUP BY RasidNum) d ON d.RasidNum = f.RasidNum WHERE d.Sale <> f.SumFactor"),
        0);
    // More than 5000 invoices of this kind, so the comparisons above do not pass for want of
    // documents.
    EXPECT_GT(number("SELECT COUNT(*) FROM Factor WHERE AType = 9"), lines / 20);
    EXPECT_EQ(number("SELECT COUNT(*) FROM Factor WHERE SType <> 1 AND C5 <> 0"),
              0);  // money papers leave nothing open
}

// As the program's own forms keep them: else the next save of an invoice changes it, with nothing typed.
TEST_F(Book, EveryInvoiceKeepsTheAccountsOfItsVoucher) {
    // ISNULL is needed: with one NULL in the list, NOT IN is never true, and a wrong account would
    // not be counted.
    EXPECT_EQ(
        number(
            "SELECT COUNT(*) FROM Documents d INNER JOIN Factor f ON f.RasidNum = d.RasidNum "
            "WHERE f.SType = 1 AND d.SubjectCode <> f.SubjectCode "
            "AND d.SubjectCode NOT IN (ISNULL(f.F41, ''), ISNULL(f.F42, ''), ISNULL(f.F43, ''), ISNULL(f.F44, ''), ISNULL(f.F45, ''))"),
        0);
    EXPECT_EQ(number("SELECT COUNT(*) FROM Factor WHERE SType = 1 AND AType IN (9, 10) AND ISNULL(F32, '') = ''"), 0);
}

TEST_F(Book, EveryTrialBalanceHasAllLinesOfItsDays) {
    // Characters 6 and 7 of a date such as 1405/01/15 are the month, so this takes the first six
    // months.
    const std::string half = " WHERE SUBSTRING(SanadDate, 6, 2) <= '06'";
    for (const std::string view : {"Taraz0", "Taraz1", "Taraz2", "Taraz3"}) {
        // Debit and credit are equal in a balanced book, so together they are twice the debit. A
        // view that loses lines of either side falls short.
        EXPECT_EQ(number(("SELECT SUM(Bedehkar) + SUM(Bestankar) FROM " + view + half + " AND AccName <> ''").c_str()),
                  number(("SELECT 2 * SUM(Bedehkar) FROM Documents" + half).c_str()))
            << view;
    }
}

TEST_F(Book, NothingIsSoldThatIsNotThere) {
    EXPECT_EQ(number("SELECT COUNT(*) FROM AnbarMojodi WHERE Mojodi < 0"), 0);
    // Without goods in stock the check above would say nothing.
    EXPECT_GT(number("SELECT COUNT(*) FROM AnbarMojodi WHERE Mojodi > 0"), 10);
}

TEST_F(Book, NoCashBoxOrBankIsOverdrawn) {
    // Money on hand is a balance below zero in this view, so zero or more is counted as a mistake.
    EXPECT_EQ(number("SELECT COUNT(*) FROM SubjectMondeh WHERE SubjectCode IN ('110001', '102002') AND Mondeh >= 0"),
              0);
}

TEST_F(Book, ChequesAreHeldWhereTheLedgerSays) {
    // Cheques received are debit less credit, over every account that begins with 104. Cheques
    // given, below, are credit less debit.
    EXPECT_EQ(number("SELECT SUM(Price) FROM ChequeRows"),
              number("SELECT SUM(Bedehkar) - SUM(Bestankar) FROM Documents WHERE SubjectCode LIKE '104%'"));
    EXPECT_EQ(number("SELECT SUM(Price) FROM ChequeRowsP"),
              number("SELECT SUM(Bestankar) - SUM(Bedehkar) FROM Documents WHERE SubjectCode = '302002'"));
}
