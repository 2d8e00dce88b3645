-- Members of a co-operative and their shares. Documents that sell them have the kind 132, those that take them back 133;
-- what a new year has taken over stands in its opening voucher alone.

CREATE VIEW MemberShares AS SELECT
  m.SubjectFreeCode, SUM(m.Shares) AS Shares
FROM (SELECT h.SubjectFreeCode, CASE h.AType WHEN 132 THEN r.FCount ELSE -r.FCount END AS Shares
      FROM Sahm h INNER JOIN SahmRow r ON r.FactorId = h.FactorId
      WHERE h.SType = 42
      UNION ALL
      SELECT SubjectFreeCode, CAST(F28 AS float) - CAST(F29 AS float)
      FROM Documents
      WHERE AvalDoreh = '44' AND SubjectCode = '501' AND SubjectFreeCode > '' AND F28 > '') m
GROUP BY m.SubjectFreeCode;
go

-- The members, with what stands on their certificates. One that is void has the number 0.
CREATE VIEW ShareRegister AS SELECT
  f.SubjectFreeId, f.SubjectFreeCode, f.SubjectFreeName, f.Mobile, ISNULL(s.Shares, 0) AS Shares,
  CASE WHEN f.SahamNo > 0 THEN f.SahamCount END AS SahamCount, NULLIF(f.SahamNo, 0) AS SahamNo, f.SahamDate,
  f.PrintSaham, f.PrintDate, f.TSaham, f.TDate
FROM SubjectFree f
  LEFT JOIN MemberShares s ON s.SubjectFreeCode = f.SubjectFreeCode
WHERE f.ParentCode LIKE '90%' OR s.Shares <> 0;
go

-- Documents of members who would have given back more than they had.
CREATE VIEW SharesMissing AS SELECT
  h.FactorId, h.SubjectFreeName
FROM Sahm h INNER JOIN MemberShares s ON s.SubjectFreeCode = h.SubjectFreeCode
WHERE s.Shares < 0;
go

-- Documents without which that would be so.
CREATE VIEW SharesGivenBack AS SELECT
  h.FactorId, h.SubjectFreeName
FROM Sahm h INNER JOIN MemberShares s ON s.SubjectFreeCode = h.SubjectFreeCode
WHERE h.AType = 132 AND s.Shares < (SELECT SUM(r.FCount) FROM SahmRow r WHERE r.FactorId = h.FactorId);
go

CREATE VIEW SharePrint AS SELECT
  h.FactorId, h.FactorNum, h.FactorDate, h.SubjectFreeName, h.SubjectName, h.F27, h.C1, r.SahmRowId, r.SahamName, r.FCount, r.Fi,
  r.Price
FROM Sahm h INNER JOIN SahmRow r ON r.FactorId = h.FactorId;
go
