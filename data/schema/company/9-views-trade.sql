-- Views behind the lists that ask who has traded what, what it came to, and which numbers are missing.

-- The goods on sales, purchases and their returns. What came back is below zero. FactorNum is an invoice's alone, since returns
-- count their own: a range of invoices' numbers leaves them out.
CREATE VIEW TradedGoods AS SELECT
  r.FacCode, r.MaterialCode, r.MaterialName, r.MaterialUnit, r.Fi, r.FiEx, f.ExchangeName, r.FC3,
  CASE WHEN f.AType IN (10, 12) THEN -r.FCount ELSE r.FCount END AS FCount,
  CASE WHEN f.AType IN (10, 12) THEN -r.Price ELSE r.Price END AS Price,
  CASE WHEN f.AType IN (10, 12) THEN r.Price ELSE 0 END AS Bedehkar, CASE WHEN f.AType IN (9, 11) THEN r.Price ELSE 0 END AS Bestankar,
  f.SanadYear, CASE WHEN f.AType IN (9, 11) THEN f.FactorNum END AS FactorNum, f.FactorDate, f.SubjectCode, f.SubjectName,
  f.SType, f.AType, f.VType, f.STypeText, f.ATypeText,
  f.VTypeText, f.AvalDoreh, f.RasidNum, f.FactorNum AS MadrakNo, 0 AS ASType, 0 AS VSType, 0 AS VVType,
  (SELECT TOP 1 k.ObjectNum FROM KindForm k WHERE k.SType = 1 AND k.AType = f.AType) AS ObjectNum
FROM Factor f
  INNER JOIN FactorRow r ON r.FactorId = f.FactorId
WHERE f.SType = 1 AND f.AType IN (9, 10, 11, 12) AND r.MaterialCode > '';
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
-- numbers his own; vouchers, which the program numbers, from 1.
CREATE VIEW MissingNumbers AS SELECT
  g.SanadYear, g.Paper, g.UserName, g.Former + 1 AS FirstMissing, g.Later - 1 AS LastMissing, g.Later - g.Former - 1 AS Missing
FROM (SELECT f.SanadYear, f.SType * 1000 + f.AType AS Paper, CASE o.IsOn WHEN 1 THEN f.UserName END AS UserName, f.FactorNum AS Former,
      (SELECT MIN(n.FactorNum) FROM Factor n WHERE n.SanadYear = f.SanadYear AND n.SType = f.SType AND n.AType = f.AType
        AND n.FactorNum > f.FactorNum AND (o.IsOn = 0 OR n.UserId = f.UserId)) AS Later
    FROM Factor f CROSS JOIN OwnNumbers o
    -- The next number is there, or the same one once more.
    WHERE NOT EXISTS (SELECT n.FactorId FROM Factor n WHERE n.SanadYear = f.SanadYear AND n.SType = f.SType AND n.AType = f.AType
      AND (n.FactorNum = f.FactorNum + 1 OR n.FactorNum = f.FactorNum AND n.FactorId > f.FactorId)
      AND (o.IsOn = 0 OR n.UserId = f.UserId))
    UNION ALL
    SELECT v.SanadYear, 0, NULL, v.SanadNum, (SELECT MIN(n.SanadNum) FROM Documents n WHERE n.SanadYear = v.SanadYear
      AND n.SanadNum > v.SanadNum AND ISNULL(n.NotUse, '') <> '1')
    FROM (SELECT SanadYear, SanadNum FROM Documents WHERE ISNULL(NotUse, '') <> '1' AND SanadNum > 0
      UNION SELECT SanadYear, 0 FROM Documents) v
    WHERE NOT EXISTS (SELECT n.DocCode FROM Documents n WHERE n.SanadYear = v.SanadYear AND n.SanadNum = v.SanadNum + 1
      AND ISNULL(n.NotUse, '') <> '1')) g
WHERE g.Later > 0;
go
