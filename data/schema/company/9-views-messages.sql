-- What customers are told by short message. Names of the columns are those that the sending commands read.

CREATE VIEW DebtMessages AS SELECT
  s.SubjectCode, s.SubjectName AS SubjectFreeName, s.Mobile, b.Balance,
  N'مشتری گرامی ' + s.SubjectName + N'، مانده بدهی شما '
    + REPLACE(CONVERT(nvarchar(30), CAST(b.Balance AS money), 1), '.00', '') + N' ریال است. '
    + ISNULL((SELECT MAX(d.DicValue) FROM Dictionary d WHERE d.DicName = 'CorporationName'), '') AS Msg
FROM (SELECT SubjectCode, ROUND(SUM(Bedehkar) - SUM(Bestankar), 0) AS Balance FROM AccDay
      WHERE SubjectCode LIKE '103%' AND ISNULL(AvalDoreh, '') <> '150' GROUP BY SubjectCode) b
  INNER JOIN Subject s ON s.SubjectCode = b.SubjectCode
WHERE b.Balance > 0 AND s.Mobile > '';
go

-- What is still to come of each order's items, and how much of it lies in the stores.
CREATE VIEW OrderRests AS SELECT
  o.FactorId, o.MaterialCode,
  SUM(o.FCount) - ISNULL((SELECT SUM(d.FCount) FROM FactorRow d WHERE d.MaterialCode = o.MaterialCode
    AND d.SanadYear = o.SanadYear AND d.SType = 1 AND d.AType = 9 AND d.FC17 = CAST(o.FactorNum AS nvarchar(20))), 0) AS Rest,
  CASE WHEN o.MaterialCode LIKE '99%' THEN 1e15
    ELSE ISNULL((SELECT SUM(s.FCountSign) FROM FactorRow s WHERE s.MaterialCode = o.MaterialCode), 0) END AS Stock
FROM FactorRow o
WHERE o.SType = 1 AND o.AType = 39
GROUP BY o.FactorId, o.SanadYear, o.FactorNum, o.MaterialCode;
go

-- Orders that can be fetched: all that is left of them is there.
CREATE VIEW OrderMessages AS SELECT
  f.SanadYear, f.FactorNum, f.FactorDate, f.SubjectCode, s.SubjectName AS SubjectFreeName, s.Mobile,
  N'مشتری گرامی ' + s.SubjectName + N'، سفارش شماره ' + CAST(f.FactorNum AS nvarchar(20)) + N' شما آماده تحویل است. '
    + ISNULL((SELECT MAX(d.DicValue) FROM Dictionary d WHERE d.DicName = 'CorporationName'), '') AS Msg
FROM Factor f
  INNER JOIN Subject s ON s.SubjectCode = f.SubjectCode
WHERE f.SType = 1 AND f.AType = 39 AND s.Mobile > ''
  AND EXISTS (SELECT r.FactorId FROM OrderRests r WHERE r.FactorId = f.FactorId AND r.Rest > 0.0005)
  AND NOT EXISTS (SELECT r.FactorId FROM OrderRests r WHERE r.FactorId = f.FactorId AND r.Rest > r.Stock + 0.0005);
go
