-- A product's materials as rows of a production document (70). FC5 tells them from rows that were typed.
CREATE VIEW RecipeRows AS SELECT
  a.SanadYear, a.MahsoulCode, g.*, a.FCount, g.M2 AS Fi, a.FCount * g.M2 AS Price, 'r' AS FC5, g.DefaultStore AS AnbarColCode,
  g.DefaultStoreName AS AnbarColName
FROM Analyze a
  JOIN GoodsToFetch g ON g.MaterialCode = a.MaterialCode
WHERE a.FactorNum = 0;
go

-- Productions (70) whose materials are still to be bought: nobody knows yet what they cost. What is missing is summed once for
-- all of them, since a workshop whose supplier bills late has hundreds.
CREATE VIEW MaterialsToBuy AS SELECT DISTINCT
  r.FactorId
FROM FactorRow r
  JOIN (SELECT SanadYear, MaterialCode FROM FactorRow GROUP BY SanadYear, MaterialCode HAVING SUM(FCountSign) < -0.0005) missing
    ON missing.MaterialCode = r.MaterialCode AND missing.SanadYear = r.SanadYear
WHERE r.SType = 1 AND r.AType = 70;
go

-- Such a production gets a reminder until they have come. @Productions: those that may lack materials, as ",17,18,".
CREATE PROCEDURE RemindOfMaterials @Productions nvarchar(max), @Language int AS
BEGIN
  INSERT INTO Warning (Sharh, Tik, SType, AType, VType, FactorId)
  SELECT CASE @Language
      WHEN 2 THEN 'Enter the purchase of what production ' + CAST(f.FactorNum AS nvarchar(20)) + ' has used: its cost is missing'
      WHEN 3 THEN N'سجل شراء مواد الإنتاج ' + CAST(f.FactorNum AS nvarchar(20)) + N': تكلفته غير محسوبة'
      ELSE N'خرید مواد تولید ' + CAST(f.FactorNum AS nvarchar(20)) + N' را ثبت کنید: بهای آن حساب نشده است' END,
    0, 1, 70, f.VType, f.FactorId
  FROM MaterialsToBuy b JOIN Factor f ON f.FactorId = b.FactorId
  WHERE CHARINDEX(',' + CAST(f.FactorId AS nvarchar(20)) + ',', @Productions) > 0
    AND NOT EXISTS (
      SELECT w.ID FROM Warning w WHERE w.FactorId = f.FactorId AND w.SType = 1 AND w.AType = 70 AND w.Tik = 0)
  UPDATE Warning SET Tik = 1
  WHERE Tik = 0 AND SType = 1 AND AType = 70 AND FactorId NOT IN (SELECT FactorId FROM MaterialsToBuy)
END
go

-- The newest arrival of each item that has brought a cost, made or bought, as "cost id". What a production's product costs
-- stands in C6 of its header.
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

-- The production form of former versions runs these behind its save, which does all of it by now.
CREATE PROCEDURE RemindOfCost @Year int, @Language int AS RETURN
go
CREATE PROCEDURE ListMaterials @Production int AS RETURN
go
CREATE PROCEDURE TakeCost @Production int, @Materials float, @Stored nvarchar(50), @Before nvarchar(80) AS RETURN
go
