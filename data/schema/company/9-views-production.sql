-- A product's materials as rows of a production document (70). FC5 tells them from rows that were typed.
CREATE VIEW RecipeRows AS SELECT
  a.SanadYear, a.MahsoulCode, g.*, a.FCount, g.M2 AS Fi, a.FCount * g.M2 AS Price, 'r' AS FC5, g.DefaultStore AS AnbarColCode,
  g.DefaultStoreName AS AnbarColName
FROM Analyze a
  JOIN GoodsToFetch g ON g.MaterialCode = a.MaterialCode
WHERE a.FactorNum = 0;
go

-- What the save of a production (70) does behind it, step by step: RemindOfCost, ListMaterials, then the program writes what
-- a unit of each material costs into that list, and TakeCost. F36 of the header holds '-' until then: the cost is missing.
-- They can't be one: the first runs inside the save, which doesn't tell a new document's id, and the costing is the program's.

-- Part of the save itself, so that whoever is cut off behind it reads what to do.
CREATE PROCEDURE RemindOfCost @Year int, @Language int AS
BEGIN
  INSERT INTO Warning (Sharh, Tik, SType, AType, VType, FactorId)
  SELECT CASE @Language
      WHEN 2 THEN 'Save production ' + CAST(f.FactorNum AS nvarchar(20)) + ' again: its cost is missing'
      WHEN 3 THEN N'احفظ الإنتاج ' + CAST(f.FactorNum AS nvarchar(20)) + N' من جديد: تكلفته غير محسوبة'
      ELSE N'تولید ' + CAST(f.FactorNum AS nvarchar(20)) + N' را دوباره ذخیره کنید: بهای آن حساب نشده است' END,
    0, 1, 70, f.VType, f.FactorId
  FROM Factor f
  WHERE f.SanadYear = @Year AND f.SType = 1 AND f.AType = 70 AND f.F36 = '-' AND NOT EXISTS (
    SELECT w.ID FROM Warning w WHERE w.FactorId = f.FactorId AND w.SType = 1 AND w.AType = 70 AND w.Tik = 0)
END
go

-- Its materials as a recipe of its own, which has the production's id below 0: the number 0 is that of the products' recipes.
CREATE PROCEDURE ListMaterials @Production int AS
BEGIN
  BEGIN TRANSACTION
  DELETE FROM Analyze WHERE FactorNum = 0 - @Production
  INSERT INTO Analyze (SanadYear, FactorNum, MaterialCode, FCount)
  SELECT SanadYear, 0 - @Production, MaterialCode, SUM(FCount) FROM FactorRow WHERE FactorId = @Production AND AType = 70
  GROUP BY SanadYear, MaterialCode
  COMMIT
END
go

-- The newest arrival of each item that has brought a cost, made or bought, as "cost id". What a production's product costs
-- stands in C6 of its header: until TakeCost that is the cost from before the save, as the card has it.
CREATE VIEW NewestArrival AS SELECT a.SanadYear, a.MaterialCode, (
  SELECT TOP 1 CAST(CAST(CASE r.AType WHEN 113 THEN h.C6 ELSE r.Fi END AS decimal(28, 4)) AS nvarchar(40)) + ' '
    + CAST(r.FactorId AS nvarchar(20))
  FROM FactorRow r JOIN Factor h ON h.FactorId = r.FactorId
  WHERE r.SanadYear = a.SanadYear AND r.SType = 1 AND r.AType IN (11, 113) AND r.MaterialCode = a.MaterialCode
    AND CASE r.AType WHEN 113 THEN h.C6 ELSE r.Fi END > 0
  ORDER BY r.FactorDate DESC, r.AType, r.FactorNum DESC) AS Arrival
FROM (SELECT DISTINCT SanadYear, MaterialCode FROM FactorRow WHERE SType = 1 AND AType IN (11, 113)) a;
go

-- The product's card (M2) takes the price of the newest arrival when that is another one than before or costs something else
-- now, as with goods that are bought: what comes back next year is worth it. Where none is left, the price comes back that the
-- first one replaced. @Before: what NewestArrival said before the save or deletion.
CREATE PROCEDURE PriceProduct @Year int, @Product nvarchar(50), @Before nvarchar(80) AS
BEGIN
  DECLARE @Newest nvarchar(80)
  SELECT @Newest = ISNULL(MAX(Arrival), '') FROM NewestArrival WHERE SanadYear = @Year AND MaterialCode = @Product
  UPDATE Material SET M2 = CASE WHEN M2 = CAST(LEFT(@Before, CHARINDEX(' ', @Before)) AS float) THEN PriceBefore ELSE M2 END,
    PriceBefore = NULL
  WHERE MaterialCode = @Product AND @Newest = '' AND @Before <> '' AND PriceBefore IS NOT NULL
  UPDATE Material SET PriceBefore = CASE @Before WHEN '' THEN ISNULL(M2, 0) ELSE PriceBefore END,
    M2 = CAST(LEFT(@Newest, CHARINDEX(' ', @Newest)) AS float)
  WHERE MaterialCode = @Product AND @Newest <> '' AND @Newest <> @Before
END
go

-- The materials leave at what the stock's value loses by them, in all @Materials, and the product comes at that and the work.
-- @Stored is the product that it was stored with before, @Before what its card followed. Where it is another one now, the new
-- one's card followed what NewestArrival says without this production.
CREATE PROCEDURE TakeCost @Production int, @Materials float, @Stored nvarchar(50), @Before nvarchar(80) AS
BEGIN
  DECLARE @Year int, @Product nvarchar(50), @Others nvarchar(80)
  SELECT @Year = SanadYear, @Product = MaterialCode FROM FactorRow WHERE FactorId = @Production AND AType = 113
  BEGIN TRANSACTION
  UPDATE Factor SET C6 = 0 WHERE FactorId = @Production
  SELECT @Others = ISNULL(MAX(Arrival), '') FROM NewestArrival WHERE SanadYear = @Year AND MaterialCode = @Product
  UPDATE FactorRow SET Fi = (
    SELECT MAX(a.HazineFi) FROM Analyze a WHERE a.FactorNum = 0 - @Production AND a.MaterialCode = FactorRow.MaterialCode)
  WHERE FactorId = @Production AND AType = 70
  UPDATE FactorRow SET Price = ROUND(Fi * FCount, 4) WHERE FactorId = @Production AND AType = 70
  DELETE FROM Analyze WHERE FactorNum = 0 - @Production
  UPDATE Factor SET SumFactor = @Materials, C6 = (@Materials + ISNULL(H0, 0)) / C4, F36 = '' WHERE FactorId = @Production
  UPDATE FactorRow SET Fi = (SELECT h.C6 FROM Factor h WHERE h.FactorId = @Production),
    Price = (SELECT h.SumFactor + ISNULL(h.H0, 0) FROM Factor h WHERE h.FactorId = @Production),
    MaterialUnit = (SELECT m.M1 FROM Material m WHERE m.MaterialCode = FactorRow.MaterialCode)
  WHERE FactorId = @Production AND AType = 113
  EXEC PriceProduct @Year, @Stored, @Before
  IF @Product <> @Stored EXEC PriceProduct @Year, @Product, @Others
  -- Materials that are still to be bought keep the reminder open: nobody knows yet what they cost.
  UPDATE Warning SET Tik = 1
  WHERE Tik = 0 AND SType = 1 AND AType = 70 AND FactorId = @Production AND NOT EXISTS (
    SELECT r.FacCode FROM FactorRow r WHERE r.FactorId = @Production AND r.AType = 70 AND (
      SELECT SUM(s.FCountSign) FROM FactorRow s WHERE s.MaterialCode = r.MaterialCode AND s.SanadYear = r.SanadYear) < -0.0005)
  COMMIT
END
go
