-- Price lists for kinds of customers. A customer names his in Subject.S20; the second one has its prices in Material.M12, the
-- third one in M13.

-- What the lists are called, in each language.
CREATE VIEW PriceLists AS SELECT
  l.Lang, p.Code, CASE l.Lang WHEN 2 THEN p.English WHEN 3 THEN p.Arabic ELSE p.Persian END AS Word
FROM (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l CROSS JOIN (
  SELECT CAST('0' AS nvarchar(10)) AS Code, CAST(N'معمولی' AS nvarchar(50)) AS Persian,
    CAST(N'Usual' AS nvarchar(50)) AS English, CAST(N'عادي' AS nvarchar(50)) AS Arabic
  UNION ALL SELECT '2', N'عمده', N'Wholesale', N'جملة'
  UNION ALL SELECT '3', N'ویژه', N'Special', N'خاص') p;
go

-- What each customer pays for each item: the price of his list, or the usual one where that has none.
CREATE VIEW CustomerPrices AS SELECT
  s.SubjectCode, m.MaterialCode,
  CASE WHEN o.AreUsed = 'yes' AND s.S20 = '2' AND m.M12 > 0 THEN m.M12
    WHEN o.AreUsed = 'yes' AND s.S20 = '3' AND m.M13 > 0 THEN m.M13 ELSE m.M3 END AS Price
FROM Subject s CROSS JOIN Material m
  CROSS JOIN (SELECT MAX(DicValue) AS AreUsed FROM Dictionary WHERE DicName = 'UsePriceLists') o;
go
