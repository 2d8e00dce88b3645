-- A product's materials as rows of a production document (70). FC5 tells them from rows that were typed.
CREATE VIEW RecipeRows AS SELECT
  a.SanadYear, a.MahsoulCode, g.*, a.FCount, g.M2 AS Fi, a.FCount * g.M2 AS Price, 'r' AS FC5, g.DefaultStore AS AnbarColCode,
  g.DefaultStoreName AS AnbarColName
FROM Analyze a
  JOIN GoodsToFetch g ON g.MaterialCode = a.MaterialCode
WHERE a.FactorNum = 0;
go
