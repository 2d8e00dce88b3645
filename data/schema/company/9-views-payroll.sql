-- The loans of the monthly payroll sheet. A loan counts as repaid exactly what stored sheets have taken for it, in
-- whatever order they are saved, corrected and deleted. Its AcTiveYear and StartMonths say when it begins.

-- A person's line on a stored sheet.
CREATE VIEW PayrollLine AS
  SELECT SanadYear, F31 AS PayMonth, SubjectCode FROM Documents
  WHERE SType = 41 AND AType = 131 AND VType = 1 AND F27 <> ''
go

-- What takes loans back: a month's sheet, and as month 0 the settlement with a leaver, whose account has them all.
CREATE VIEW RepayingLine AS
  SELECT SanadYear, PayMonth, SubjectCode FROM PayrollLine
  UNION ALL SELECT SanadYear, 0, SubjectCode FROM Factor WHERE SType = 41 AND AType = 135
go

-- The brackets of each month: those that its sheet was stored with, else the year's of now, which month 0 always has.
CREATE VIEW PayTax AS
  SELECT Id, ActiveYear, PayMonth, MinRls, MaxRls, Per FROM SheetTax
  UNION ALL
  SELECT t.Id, t.ActiveYear, m.PayMonth, t.MinRls, t.MaxRls, t.Per FROM Tax t
  CROSS JOIN (SELECT 0 AS PayMonth UNION ALL SELECT 1 UNION ALL SELECT 2 UNION ALL SELECT 3 UNION ALL SELECT 4
    UNION ALL SELECT 5 UNION ALL SELECT 6 UNION ALL SELECT 7 UNION ALL SELECT 8 UNION ALL SELECT 9 UNION ALL SELECT 10
    UNION ALL SELECT 11 UNION ALL SELECT 12) m
  WHERE NOT EXISTS (SELECT s.Id FROM SheetTax s WHERE s.ActiveYear = t.ActiveYear AND s.PayMonth = m.PayMonth)
go

-- Stored sheets keep the brackets of now. Runs before anybody can change those, and after each save and deletion.
CREATE PROCEDURE KeepBrackets @Year int AS
BEGIN
  BEGIN TRANSACTION
  DELETE FROM SheetTax WHERE ActiveYear = @Year AND PayMonth NOT IN (
    SELECT l.PayMonth FROM PayrollLine l WHERE l.SanadYear = @Year)
  INSERT INTO SheetTax (ActiveYear, PayMonth, MinRls, MaxRls, Per)
  SELECT p.ActiveYear, p.PayMonth, p.MinRls, p.MaxRls, p.Per FROM PayTax p
  WHERE p.ActiveYear = @Year AND p.PayMonth IN (SELECT l.PayMonth FROM PayrollLine l WHERE l.SanadYear = @Year)
    AND p.PayMonth NOT IN (SELECT s.PayMonth FROM SheetTax s WHERE s.ActiveYear = @Year)
  COMMIT
END
go

-- What ProposeInstalments found for each person.
CREATE VIEW ProposedInstalments AS
  SELECT OtherFreeCode, SUM(MonVam) AS Loan FROM Vam GROUP BY OtherFreeCode
go

-- The instalments of sheets and settlements that are gone, and of persons who left a sheet, go back to their loans.
CREATE PROCEDURE ReleaseInstalments @Year int AS
BEGIN
  BEGIN TRANSACTION
  UPDATE Vam SET TMondeh = TMondeh - ISNULL((
    SELECT SUM(i.Amount) FROM LoanInstalment i
    WHERE i.VamId = Vam.VamId AND i.SanadYear = @Year AND i.SubjectCode NOT IN (
      SELECT l.SubjectCode FROM RepayingLine l WHERE l.SanadYear = @Year AND l.PayMonth = i.PayMonth)), 0)
  DELETE FROM LoanInstalment WHERE SanadYear = @Year AND SubjectCode NOT IN (
    SELECT l.SubjectCode FROM RepayingLine l WHERE l.SanadYear = @Year AND l.PayMonth = LoanInstalment.PayMonth)
  COMMIT
  EXEC KeepBrackets @Year  -- here, since older sheets run this alone
END
go

-- The twelve months of each fiscal year with their places in it: one from Mehr goes on in Farvardin.
CREATE VIEW FiscalMonths AS SELECT
  y.YearNum, m.PayMonth, (m.PayMonth + 12 - CASE WHEN y.AzTarikh LIKE '____/__/__' THEN CAST(SUBSTRING(y.AzTarikh, 6, 2) AS int)
    ELSE 1 END) % 12 AS Place
FROM [Year] y CROSS JOIN (SELECT 1 AS PayMonth UNION ALL SELECT 2 UNION ALL SELECT 3 UNION ALL SELECT 4 UNION ALL SELECT 5
  UNION ALL SELECT 6 UNION ALL SELECT 7 UNION ALL SELECT 8 UNION ALL SELECT 9 UNION ALL SELECT 10 UNION ALL SELECT 11
  UNION ALL SELECT 12) m
go

-- MonVam gets the month's instalment: the one that was taken already, else the one that is due. Nothing is repaid yet.
CREATE PROCEDURE ProposeInstalments @Year int, @Month int AS
BEGIN
  DECLARE @Decimals int
  SELECT @Decimals = InVouchers FROM AmountDecimals
  UPDATE Vam SET MonVam = CASE WHEN AcTiveYear > @Year OR (AcTiveYear = @Year AND EXISTS (
      SELECT s.Place FROM FiscalMonths s JOIN FiscalMonths n ON n.YearNum = s.YearNum
      WHERE s.YearNum = @Year AND s.PayMonth = Vam.StartMonths AND n.PayMonth = @Month AND s.Place > n.Place)) THEN 0
    WHEN TMondeh > 0 THEN ROUND(TGhest, @Decimals) ELSE ROUND(FGhest, @Decimals) END
  UPDATE Vam SET MonVam = ROUND(TPrice - TMondeh, @Decimals) WHERE MonVam > TPrice - TMondeh
  UPDATE Vam SET MonVam = ISNULL((
    SELECT SUM(i.Amount) FROM LoanInstalment i WHERE i.VamId = Vam.VamId AND i.SanadYear = @Year AND i.PayMonth = @Month),
    CASE WHEN MonVam > 0 THEN MonVam ELSE 0 END)
END
go

-- Once the sheet is stored, what was proposed for those on it is repaid. An instalment that was taken before
-- stands on the line of whoever has the loan now.
CREATE PROCEDURE TakeInstalments @Year int, @Month int AS
BEGIN
  BEGIN TRANSACTION
  UPDATE LoanInstalment SET SubjectCode = (SELECT v.OtherFreeCode FROM Vam v WHERE v.VamId = LoanInstalment.VamId)
  WHERE SanadYear = @Year AND PayMonth = @Month
  UPDATE Vam SET MonVam = 0
  WHERE VamId IN (SELECT VamId FROM LoanInstalment WHERE SanadYear = @Year AND PayMonth = @Month) OR NOT EXISTS (
    SELECT l.SubjectCode FROM PayrollLine l
    WHERE l.SanadYear = @Year AND l.PayMonth = @Month AND l.SubjectCode = Vam.OtherFreeCode)
  INSERT INTO LoanInstalment (VamId, SanadYear, PayMonth, SubjectCode, Amount)
  SELECT VamId, @Year, @Month, OtherFreeCode, MonVam FROM Vam WHERE MonVam > 0
  UPDATE Vam SET TMondeh = ISNULL(TMondeh, 0) + MonVam, MonVam = 0 WHERE MonVam > 0
  COMMIT
END
go

-- A leaver's loans are repaid with the settlement, which counts them in the balance of his account.
CREATE PROCEDURE SettleLoans @Year int, @Person nvarchar(50) AS
BEGIN
  BEGIN TRANSACTION
  EXEC ReleaseInstalments @Year
  INSERT INTO LoanInstalment (VamId, SanadYear, PayMonth, SubjectCode, Amount)
  SELECT v.VamId, @Year, 0, v.OtherFreeCode, 0 FROM Vam v
  WHERE v.OtherFreeCode = @Person AND v.TPrice > ISNULL(v.TMondeh, 0)
    AND NOT EXISTS (SELECT i.VamId FROM LoanInstalment i WHERE i.VamId = v.VamId AND i.SanadYear = @Year AND i.PayMonth = 0)
  UPDATE LoanInstalment SET Amount = Amount + (SELECT v.TPrice - ISNULL(v.TMondeh, 0) FROM Vam v WHERE v.VamId = LoanInstalment.VamId)
  WHERE SanadYear = @Year AND PayMonth = 0 AND VamId IN (
    SELECT v.VamId FROM Vam v WHERE v.OtherFreeCode = @Person AND v.TPrice > ISNULL(v.TMondeh, 0))
  UPDATE Vam SET TMondeh = TPrice WHERE OtherFreeCode = @Person AND TPrice > ISNULL(TMondeh, 0)
  COMMIT
END
go
