/*
 * Adds sales representatives and then changes the stored year with a fixed list of SQL statements.
 * addOtherBusiness inserts the sellers, completes their code tree and runs overTheYear from top to
 * bottom. Later statements read what earlier ones wrote: the commission looks for VizitorCode, the
 * rows of orders and delivery notes for their headers, and NoteParts for FC20. The list therefore
 * can't be reordered freely.
 */
#include "OtherBusiness.h"

#include "../CodeTree.h"

namespace {

// The five codes are those that the first update of overTheYear computes as 101 + SubjectCode % 5:
// customer 103007 gives 103. A different number of representatives needs the same change in that
// remainder.
const char16_t* const representatives =
    uR"(INSERT INTO Seller (SellerCode, SellerName) VALUES ('101', N'کاوه نوری'), ('102', N'سارا امینی'),
  ('103', N'بهرام صادقی'), ('104', N'لیلا مرادی'), ('105', N'امیر طاهری'))";

// SubjectCode > '103001' leaves out walk-in sales. Among the others, sale 40 gets a delivery note
// and, being divisible by 40, a link to it in FC20, while the note of sale 20 stays open; sale 61
// gets an order that FC17 marks, while that of 31 stays open. No sale gets both, as a number with
// remainder 1 by 30 is odd. NoteParts is 26 characters: FC20 padded to 10 and the count to 16.
const char16_t* const overTheYear[] = {
    // Every third sale has a representative, who has two percent of it.
    uR"(UPDATE Factor SET VizitorCode = 101 + SubjectCode % 5
WHERE SType = 1 AND AType IN (9, 10) AND SubjectCode > '103001' AND FactorNum % 3 = 0)",
    uR"(UPDATE FactorRow SET Pursant = Price / 50
WHERE AType IN (9, 10) AND FactorId IN (SELECT FactorId FROM Factor WHERE VizitorCode > ''))",

    // Every tenth purchase has freight, which no carrier has billed yet.
    uR"(UPDATE Factor SET Hazineh = ROUND(SumFactor / 50, -3) WHERE SType = 1 AND AType = 11 AND FactorNum % 10 = 0)",

    // One customer in twenty owes dollars.
    uR"(UPDATE ExchangeBasic SET Active = 1, ExchangeCode = 600000, ExchangeCodeNow = 650000 WHERE ExchangeName = N'دالر')",
    uR"(UPDATE Documents SET ExchangeName = N'دالر', BedehkarEx = ROUND(Bedehkar / 600000, 2),
  BestankarEx = ROUND(Bestankar / 600000, 2)
WHERE SubjectCode LIKE '103[0-9][0-4]7')",

    // Some food comes in batches that expire in a year.
    uR"(UPDATE FactorRow SET FC7 = 'B' + CAST(FactorNum AS nvarchar(10)),
  FC8 = CAST(SanadYear + 1 AS nvarchar(4)) + SUBSTRING(FactorDate, 5, 6)
WHERE SType IN (1, 23) AND AType IN (11, 14) AND MaterialCode LIKE '2300__')",

    // Some lamps have serial numbers: one is left of each purchase, one is gone with each sale.
    uR"(INSERT INTO Serial (SerialNo, MaterialCode, ActiveYear, FactorNumK, ATypeK, STypeK)
SELECT 'P' + CAST(FacCode AS nvarchar(10)), MaterialCode, SanadYear, FactorNum, 11, 1
FROM FactorRow WHERE SType = 1 AND AType = 11 AND MaterialCode LIKE '2700[01]_')",
    uR"(INSERT INTO Serial (SerialNo, MaterialCode, ActiveYear, FlagSale, ActiveYearF, FactorNumF, ATypeF, STypeF,
  SubjectCode_O, SubjectName_O, FactorDate_O)
SELECT 'S' + CAST(FacCode AS nvarchar(10)), MaterialCode, SanadYear, 1, SanadYear, FactorNum, 9, 1, SubjectCode,
  SubjectName, FactorDate
FROM FactorRow WHERE SType = 1 AND AType = 9 AND MaterialCode LIKE '2700[01]_')",

    // Orders (39) and delivery notes (28) of what was sold, with the number of the sale. Every second is still open.
    uR"(INSERT INTO Factor (SanadYear, SType, AType, FactorNum, FactorDate, SubjectCode, SubjectName, SumFactor)
SELECT SanadYear, 1, CASE FactorNum % 20 WHEN 0 THEN 28 ELSE 39 END, FactorNum, FactorDate, SubjectCode, SubjectName, SumFactor
FROM Factor WHERE SType = 1 AND AType = 9 AND SubjectCode > '103001' AND (FactorNum % 20 = 0 OR FactorNum % 30 = 1))",
    uR"(INSERT INTO FactorRow (FactorId, SanadYear, SType, AType, FactorNum, FactorDate, SubjectCode, SubjectName,
  AnbarColCode, AnbarColName, MaterialCode, MaterialName, MaterialUnit, FCount, Fi, Price, LineId)
SELECT p.FactorId, r.SanadYear, 1, p.AType, r.FactorNum, r.FactorDate, r.SubjectCode, r.SubjectName, r.AnbarColCode,
  r.AnbarColName, r.MaterialCode, r.MaterialName, r.MaterialUnit, r.FCount, r.Fi, r.Price,
  r.LineId
FROM Factor p
  JOIN Factor s ON s.SanadYear = p.SanadYear AND s.SType = 1 AND s.AType = 9 AND s.FactorNum = p.FactorNum
  JOIN FactorRow r ON r.FactorId = s.FactorId
WHERE p.SType = 1 AND p.AType IN (28, 39))",
    uR"(UPDATE FactorRow SET FC17 = CAST(FactorNum AS nvarchar(10)), FC14 = CAST(FCount AS nvarchar(10)), FC15 = ''
WHERE SType = 1 AND AType = 9 AND SubjectCode > '103001' AND FactorNum % 60 = 1)",
    uR"(UPDATE FactorRow SET FC20 = (SELECT CAST(n.FactorId AS nvarchar(10)) FROM Factor n
    WHERE n.SanadYear = FactorRow.SanadYear AND n.SType = 1 AND n.AType = 28 AND n.FactorNum = FactorRow.FactorNum)
WHERE SType = 1 AND AType = 9 AND SubjectCode > '103001' AND FactorNum % 40 = 0)",
    uR"(UPDATE FactorRow SET NoteParts = RIGHT('000000000' + FC20, 10)
  + RIGHT('000000000000000' + CAST(CAST(FCount AS int) AS nvarchar(10)), 16)
WHERE SType = 1 AND AType = 9 AND FC20 > '')",
};

}  // namespace

// Works on rows already in the tables, so the ledger has to be flushed before the call. A second
// call would try to insert the sellers, serial numbers, orders and notes again.
void addOtherBusiness(sqlserver::Connection& company) {
    company.run(QString::fromUtf16(representatives));
    CodeTree(company, QStringLiteral("Seller")).complete({});
    for (const char16_t* statement : overTheYear) company.run(QString::fromUtf16(statement));
}
