-- The count of a store: its sheet, what its counts are compared with, and what they move.

-- What lies in a store beside its books: goods that left (-) or came (+) with notes whose invoice isn't there yet, and
-- others' that we have on consignment (221). The sum up to a day is that of its evening: what a later invoice has taken was
-- still open then. FactorId is what moved them. ISNULL around the item keeps the server from reading all of its movements.
CREATE VIEW UnbilledGoods AS
  SELECT l.SanadYear, l.AType, l.FactorDate, l.AnbarColCode, ISNULL(l.MaterialCode, '') AS MaterialCode,
    CASE l.AType WHEN 28 THEN -l.Rest ELSE l.Rest END AS Moved, l.FactorId
  FROM OpenLines l WHERE l.AType IN (28, 40)
  UNION ALL
  SELECT n.SanadYear, n.AType, CASE d.Part WHEN 1 THEN n.FactorDate ELSE i.FactorDate END, t.AnbarColCode, t.MaterialCode,
    CASE n.AType WHEN 28 THEN -t.Taken ELSE t.Taken END * d.Part, CASE d.Part WHEN 1 THEN n.FactorId ELSE i.FactorId END
  FROM NotesTaken t
    JOIN Factor n ON n.FactorId = t.NoteId
    JOIN Factor i ON i.FactorId = t.FactorId
    CROSS JOIN (SELECT 1 AS Part UNION ALL SELECT -1) d
  UNION ALL
  SELECT SanadYear, AType, FactorDate, AnbarColCode, ISNULL(MaterialCode, ''), Moved, FactorId
  FROM ConsignedMoves WHERE AType = 221;
go

-- The goods that a store has had this year, as the rows of a sheet to count them by. A shop that has switched its several
-- stores off counts them all as one, but for what customers have on consignment (999). Goods whose invoice isn't there yet
-- (40, 221) lie on the shelf, too.
CREATE VIEW GoodsToCount AS SELECT
  m.MaterialCode AS FacCode, y.SanadYear, 0 AS FactorNum, s.Store AS AnbarColCode, s.Store AS AnbarCodeD1,
  s.Store AS AnbarCodeD2, m.MaterialCode, m.MaterialName, m.M1 AS MaterialUnit, s.Several AS FC1, '' AS FC3, NULL AS FC4,
  '' AS FC7, '' AS FC8, '' AS FC14, '' AS NoteParts, 0 AS Ezaf, NULL AS SCount, NULL AS Eini,
  NULL AS FCount, NULL AS FiKharid, NULL AS Price
FROM (SELECT YearNum AS SanadYear FROM [Year] UNION SELECT SanadYear FROM Factor) y
  CROSS JOIN (
    SELECT a.AnbarColCode AS Store, o.Several FROM AnbarCol a CROSS JOIN (
      SELECT MAX(CASE DicName WHEN 'MultiAnbar' THEN DicValue END) AS Several,
        MAX(CASE DicName WHEN 'DefaultAnbar' THEN DicValue END) AS Usual FROM Dictionary) o
    WHERE o.Several <> 'no' OR a.AnbarColCode IN ('999', o.Usual)) s
  CROSS JOIN Material m
WHERE EXISTS (SELECT f.FacCode FROM FactorRow f
  WHERE f.SanadYear = y.SanadYear AND f.MaterialCode = m.MaterialCode AND (f.FCountSign <> 0 OR f.AType IN (40, 221))
    AND (f.AnbarColCode = s.Store OR s.Several = 'no' AND s.Store <> '999' AND ISNULL(f.AnbarColCode, '') <> '999'));
go

-- GoodsToCount with the goods' stock, for older windows.
CREATE VIEW CountSheet AS SELECT
  g.FacCode, g.SanadYear, g.FactorNum, g.AnbarColCode, g.AnbarCodeD1, g.AnbarCodeD2, g.MaterialCode, g.MaterialName,
  g.MaterialUnit, g.FC1, g.FC3, g.FC7, g.FC8, g.Ezaf, g.Eini, g.FCount, g.FiKharid, g.Price,
  ROUND(ISNULL((SELECT SUM(f.FCountSign) FROM FactorRow f
    WHERE f.SanadYear = g.SanadYear AND f.MaterialCode = g.MaterialCode
      AND (f.AnbarColCode = g.AnbarColCode OR g.FC1 = 'no' AND g.AnbarColCode <> '999'
        AND ISNULL(f.AnbarColCode, '') <> '999')), 0), 6) AS FC4
FROM GoodsToCount g;
go

-- Rows of a stored count sheet, as printed: one record for the two that store a row. Who counts mustn't see the stock in the
-- books, so this stands only beside a counted quantity.
CREATE VIEW CountPrint AS SELECT
  f.*, CASE WHEN f.Eini IS NULL THEN NULL ELSE f.FC4 + ISNULL(f.SCount, 0) END AS InBooks, NULLIF(f.FCount, 0) AS Surplus,
  NULLIF(r.FCount, 0) AS Missing, NULLIF(f.Price + r.Price, 0) AS Cost, f.Price AS SurplusCost, r.Price AS MissingCost
FROM FactorPrint f
  INNER JOIN FactorRow r ON r.FacCode = (SELECT MIN(n.FacCode) FROM FactorRow n
    WHERE n.FactorId = f.FactorId AND n.AType = 123 AND n.FacCode > f.FacCode)
WHERE f.AType = 122 AND f.VType = 1;
go

-- Counts of goods, one record for the two rows that each is stored in. A row of a sheet that nobody has counted is none.
-- Surplus is what the count moves, below 0 where goods are missing. NoteParts is when it was compared with the books, and ends
-- with "*" if goods of notes without an invoice were taken into account.
CREATE VIEW StoredCounts AS SELECT
  FacCode, FactorId, SanadYear, FactorDate, MaterialCode, MaterialName, AnbarColCode, Ezaf AS Surplus,
  REPLACE(NoteParts, '*', '') AS ComparedAt, CASE WHEN NoteParts LIKE '%*' THEN 1 ELSE 0 END AS KnowsNotes,
  CASE FC1 WHEN 'no' THEN 1 ELSE 0 END AS CountsAllStores
FROM FactorRow
WHERE SType = 1 AND AType = 122 AND VType = 1 AND FC7 <> '';
go

-- Goods that a sheet counts in two rows: each would be compared with the whole stock.
CREATE VIEW CountedTwice AS SELECT FactorId, MaterialCode, MaterialName
FROM StoredCounts
GROUP BY FactorId, MaterialCode, MaterialName
HAVING COUNT(*) > 1;
go

-- What the counts of a year move: what was counted (Eini), less what the books had then (FC4) and what lay beside them
-- (SCount, UnbilledGoods). Ezaf is that; a row whose three numbers say something else now moves that from here on. Whoever
-- counts writes FC4, and only a paper that the count should have known adds to it (FollowingCounts.h): no stock of later is
-- compared with a count. FC7 tells whether there is a count, since an empty number is stored as 0. AnbarCodeD2 and FC8 are the
-- store and day that it is of, NoteParts when it was compared. FC1 'no' says that all stores were counted as one: a later
-- correction does the same, whatever the shop has switched on or off since, unless it names another store.
-- FiKharid is what a unit costs: the window says it, else what the purchases did on the average.
CREATE PROCEDURE BookCounts @Year int AS
BEGIN
  DECLARE @Decimals int
  SELECT @Decimals = InDocuments FROM AmountDecimals
  UPDATE FactorRow SET FC7 = '1'
  WHERE SanadYear = @Year AND SType = 1 AND AType IN (122, 123) AND VType = 1 AND FC7 <> '' AND FC7 <> '1'
  UPDATE FactorRow SET Eini = NULL, FCount = 0, FCountSign = 0, Price = 0, FC8 = ''
  WHERE SanadYear = @Year AND SType = 1 AND AType IN (122, 123) AND VType = 1 AND FC7 = ''
  UPDATE FactorRow SET NoteParts = (
      SELECT CASE WHEN h.DateEdit > '' THEN h.DateEdit + h.TimeEdit ELSE h.UserDate + h.UserTime END
      FROM Factor h WHERE h.FactorId = FactorRow.FactorId) + CASE WHEN SCount <> 0 OR NoteParts = '*' THEN '*' ELSE '' END
  WHERE SanadYear = @Year AND SType = 1 AND AType IN (122, 123) AND VType = 1 AND FC7 <> '' AND FC8 = ''
  UPDATE FactorRow SET FC8 = '', FC1 = CASE WHEN AnbarCodeD2 = AnbarColCode THEN FC1 ELSE '' END
  WHERE SanadYear = @Year AND SType = 1 AND AType IN (122, 123) AND VType = 1 AND FC7 <> ''
    AND (FC8 <> FactorDate OR AnbarCodeD2 <> AnbarColCode OR ABS(Eini - FC4 - ISNULL(SCount, 0) - Ezaf) > 0.0005)
  UPDATE FactorRow SET FC1 = (SELECT MAX(d.DicValue) FROM Dictionary d WHERE d.DicName = 'MultiAnbar')
  WHERE SanadYear = @Year AND SType = 1 AND AType IN (122, 123) AND VType = 1 AND FC7 <> '' AND FC8 = '' AND ISNULL(FC1, '') = ''
  UPDATE FactorRow SET AnbarCodeD2 = AnbarColCode, Ezaf = ROUND(Eini - FC4 - ISNULL(SCount, 0), 6),
    FiKharid = CASE WHEN FiKharid > 0 THEN FiKharid ELSE ISNULL((
      SELECT ROUND(SUM(p.Price + ISNULL(p.Price * h.Extra / NULLIF(h.InvoiceSum, 0), 0)) / SUM(p.FCount), 2)
      FROM FactorRow p LEFT JOIN InvoiceExtras h ON h.Invoice = p.FactorId
      WHERE p.MaterialCode = FactorRow.MaterialCode AND p.AType IN (11, 14, 113) AND p.FCount > 0
        AND p.FactorDate <= FactorRow.FactorDate), 0) END
  WHERE SanadYear = @Year AND SType = 1 AND AType IN (122, 123) AND VType = 1 AND FC7 <> '' AND FC8 = ''
  UPDATE FactorRow SET FCount = CASE WHEN (AType = 122 AND Ezaf > 0) OR (AType = 123 AND Ezaf < 0) THEN ABS(Ezaf) ELSE 0 END
  WHERE SanadYear = @Year AND SType = 1 AND AType IN (122, 123) AND VType = 1 AND FC7 <> '' AND FC8 = ''
  UPDATE FactorRow SET FCountSign = CASE AType WHEN 122 THEN FCount ELSE -FCount END, Price = ROUND(FCount * FiKharid, @Decimals),
    FC8 = FactorDate
  WHERE SanadYear = @Year AND SType = 1 AND AType IN (122, 123) AND VType = 1 AND FC7 <> '' AND FC8 = ''
END
go

-- Two entries of one item become one. What a sheet counted of both is one count.
CREATE PROCEDURE JoinCounts @From nvarchar(50), @To nvarchar(50) AS
BEGIN
  DELETE FROM FactorRow
  WHERE SType = 1 AND AType IN (122, 123) AND VType = 1 AND FC7 = '' AND MaterialCode = @To
    AND FactorId IN (SELECT o.FactorId FROM FactorRow o WHERE o.AType = 122 AND o.VType = 1 AND o.MaterialCode = @From)
  UPDATE t SET Eini = t.Eini + f.Eini, FC4 = t.FC4 + f.FC4, Ezaf = t.Ezaf + f.Ezaf, FCount = t.FCount + f.FCount,
    SCount = ISNULL(t.SCount, 0) + ISNULL(f.SCount, 0),
    FCountSign = t.FCountSign + f.FCountSign, Price = t.Price + f.Price,
    NoteParts = CASE WHEN f.NoteParts LIKE '%*' THEN f.NoteParts ELSE t.NoteParts END
  FROM FactorRow t INNER JOIN FactorRow f ON f.FactorId = t.FactorId AND f.AType = t.AType
  WHERE t.SType = 1 AND t.AType IN (122, 123) AND t.VType = 1 AND t.MaterialCode = @To AND f.MaterialCode = @From
    AND f.FC7 <> ''
  DELETE FROM FactorRow
  WHERE SType = 1 AND AType IN (122, 123) AND VType = 1 AND MaterialCode = @From
    AND FactorId IN (SELECT o.FactorId FROM FactorRow o WHERE o.AType = 122 AND o.VType = 1 AND o.MaterialCode = @To)
END
go
