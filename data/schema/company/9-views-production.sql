-- Recipes and what is made by them. The header of a production document (70) names the product, its rows are the materials.

-- A product's materials as rows of such a document. FC5 tells them from rows that were typed.
CREATE VIEW RecipeRows AS SELECT
  a.SanadYear, a.MahsoulCode, g.*, a.FCount, g.M2 AS Fi, a.FCount * g.M2 AS Price, 'r' AS FC5, g.DefaultStore AS AnbarColCode,
  g.DefaultStoreName AS AnbarColName
FROM Analyze a
  JOIN GoodsToFetch g ON g.MaterialCode = a.MaterialCode
WHERE a.FactorNum = 0;
go

-- The product's record. Until the costing has answered, its materials cost what was paid for them last.
CREATE VIEW ProductRows AS SELECT
  p.*, p.FCount AS FCountSign, p.Price / p.FCount AS Fi
FROM (SELECT
    h.FactorId, h.SanadYear, h.FactorNum, h.FactorDate, h.SType, h.STypeText, 113 AS AType, 0 AS VType, h.F5 AS MaterialCode,
    m.MaterialName, m.M1 AS MaterialUnit, h.C4 AS FCount, ISNULL(h.H0, 0) + ISNULL(h.SumFactor, 0) AS Price,
    (SELECT MIN(r.AnbarColCode) FROM FactorRow r WHERE r.FactorId = h.FactorId AND r.AType = 70) AS AnbarColCode
  FROM Factor h
    JOIN Material m ON m.MaterialCode = h.F5
  WHERE h.SType = 1 AND h.AType = 70 AND h.C4 > 0) p;
go
