-- Views behind the lists that ask who has traded what, what it came to, and which numbers are missing.

-- The goods on sales, purchases and their returns, at the prices of their rows. What came back is below zero. Year, kind, number
-- and date are the row's own: sums by item needn't ask the header then. FactorNum is an invoice's alone, since returns count their
-- own: a range of invoices' numbers leaves them out. Paid is the part of each price that the paper's discount leaves.
CREATE VIEW TradedGoods AS SELECT
  r.FacCode, r.MaterialCode, r.MaterialName, r.MaterialUnit, r.Fi, r.FiEx, f.ExchangeName, r.FC3,
  CASE WHEN r.AType IN (10, 12) THEN -r.FCount ELSE r.FCount END AS FCount,
  CASE WHEN r.AType IN (10, 12) THEN -r.Price ELSE r.Price END AS Price,
  CASE WHEN r.AType IN (10, 12) THEN r.Price ELSE 0 END AS Bedehkar, CASE WHEN r.AType IN (9, 11) THEN r.Price ELSE 0 END AS Bestankar,
  r.SanadYear, CASE WHEN r.AType IN (9, 11) THEN r.FactorNum END AS FactorNum, r.FactorDate, f.SubjectCode, f.SubjectName,
  r.SType, r.AType, f.VType, f.STypeText, f.ATypeText, f.VTypeText, f.AvalDoreh, f.RasidNum, r.FactorNum AS MadrakNo,
  0 AS ASType, 0 AS VSType, 0 AS VVType,
  (SELECT TOP 1 k.ObjectNum FROM KindForm k WHERE k.SType = 1 AND k.AType = r.AType) AS ObjectNum,
  f.VizitorCode, CASE WHEN r.AType IN (10, 12) THEN -r.Pursant ELSE r.Pursant END AS VizitorPrice,
  1 - ISNULL(ISNULL(NULLIF(f.Takhfif, 0), f.T0) / NULLIF(f.SumFactor, 0), 0) AS Paid
FROM FactorRow r
  INNER JOIN Factor f ON f.FactorId = r.FactorId
WHERE r.SType = 1 AND r.AType IN (9, 10, 11, 12) AND r.MaterialCode > '';
go

-- TradedGoods at what was paid for them, after the paper's discount: what came back for as much leaves nothing. Where shops book
-- whole amounts, a price is whole, too, unless the row's amount would differ.
CREATE VIEW PaidGoods AS SELECT
  FacCode, MaterialCode, MaterialName, MaterialUnit,
  CASE WHEN Paid = 1 THEN Fi
    WHEN ABS(Fi * Paid - ROUND(Fi * Paid, 0)) * ABS(FCount) < (SELECT d.IsCut FROM AmountDecimals d) THEN ROUND(Fi * Paid, 0)
    ELSE ROUND(Fi * Paid, 6) END AS Fi,
  ROUND(FiEx * Paid, 6) AS FiEx, ExchangeName, FC3, FCount, Price * Paid AS Price, Bedehkar * Paid AS Bedehkar,
  Bestankar * Paid AS Bestankar, SanadYear, FactorNum, FactorDate, SubjectCode, SubjectName, SType, AType, VType, STypeText,
  ATypeText, VTypeText, AvalDoreh, RasidNum, MadrakNo, ASType, VSType, VVType, ObjectNum, VizitorCode, VizitorPrice
FROM TradedGoods;
go

-- The goods of each sale with their price without VAT, and the discount in a row of its own behind them.
CREATE VIEW SoldForPrice AS SELECT
  r.FactorId, r.FacCode, 0 AS IsDiscount, f.FactorNum, f.FactorDate, f.SubjectName, r.MaterialCode, r.MaterialName, r.FCount, r.Price
FROM FactorRow r
  INNER JOIN Factor f ON f.FactorId = r.FactorId
WHERE f.SType = 1 AND f.AType = 9 AND r.MaterialCode > ''
UNION ALL SELECT FactorId, 0, 1, FactorNum, FactorDate, SubjectName, '', '', NULL, -ISNULL(NULLIF(Takhfif, 0), T0)
FROM Factor
WHERE SType = 1 AND AType = 9 AND ISNULL(NULLIF(Takhfif, 0), T0) <> 0;
go

-- Sales (9) and purchases (11) as totals by party or day sum them up.
CREATE VIEW InvoiceSums AS SELECT
  SanadYear, AType, FactorNum, FactorDate, SubjectCode, 1 AS Invoices, SumFactor, T0, SumArzesh, C1, C2, C3,
  0 AS Bedehkar, C1 AS Bestankar
FROM Factor
WHERE SType = 1 AND AType IN (9, 11);
go

-- What has numbers of its own, in each language. Code is family and kind of a document (1009 a sale), and 0 a voucher.
CREATE VIEW PaperWords AS SELECT
  f.Lang, f.Family * 1000 + k.Code AS Code,
  CASE WHEN f.Family IN (1, 41, 42) THEN k.Word WHEN f.Family IN (3, 5) THEN f.Word + ': ' + k.Word ELSE f.Word END AS Word
FROM (SELECT l.Lang, CAST(d.DicValue AS int) AS Family,
    CASE l.Lang WHEN 2 THEN d.DicCaption2 WHEN 3 THEN d.DicCaption3 ELSE d.DicCaption END AS Word
  FROM (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l CROSS JOIN Dictionary d WHERE d.DicModel = 'Stype') f
  JOIN (SELECT Lang, CAST(Code AS int) AS Code, Word FROM KindWords) k ON k.Lang = f.Lang;
go

-- Whether users number their own documents.
CREATE VIEW OwnNumbers AS
  SELECT CASE WHEN EXISTS (SELECT o.DicId FROM Dictionary o WHERE o.DicName = 'Serial2User' AND o.DicValue = 'on') THEN 1 ELSE 0 END AS IsOn;
go

-- Numbers that no document or voucher has, a range in a row. Documents count from their first number on, for each user who
-- numbers his own; vouchers, which the program numbers, from 1. Only where users do is a document asked for its user: all others
-- are numbered from an index alone.
CREATE VIEW MissingNumbers AS SELECT
  SanadYear, Paper, (SELECT f.UserName FROM Factor f WHERE f.FactorId = g.FactorId AND f.UserId = g.UserId) AS UserName,
  Former + 1 AS FirstMissing, Later - 1 AS LastMissing, Later - Former - 1 AS Missing
FROM (SELECT SanadYear, SType * 1000 + AType AS Paper, FactorId, UserId, FactorNum AS Former,
      LEAD(FactorNum) OVER (PARTITION BY SanadYear, SType, AType, UserId ORDER BY FactorNum) AS Later
    FROM (SELECT f.SanadYear, f.SType, f.AType, f.FactorNum, f.FactorId,
        CASE o.IsOn WHEN 1 THEN (SELECT u.UserId FROM Factor u WHERE u.FactorId = f.FactorId) END AS UserId
      FROM Factor f CROSS JOIN OwnNumbers o) d
    UNION ALL
    SELECT SanadYear, 0, NULL, NULL, SanadNum, LEAD(SanadNum) OVER (PARTITION BY SanadYear ORDER BY SanadNum)
    FROM (SELECT SanadYear, SanadNum FROM Documents WHERE ISNULL(NotUse, '') <> '1' AND SanadNum > 0
      UNION SELECT SanadYear, 0 FROM Documents) v) g
WHERE Later - Former > 1;
go
