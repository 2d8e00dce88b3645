-- Sales representatives: who has sold, and what his customers owe.

-- Sales and returns with a representative; VizitorPrice is his commission.
CREATE VIEW AgentSales AS SELECT
  f.SanadYear, f.FactorDate, f.FactorNum, f.AType, f.VizitorCode, f.VizitorCode AS SellerCode, s.SellerName AS VizitorName, f.C1,
  CAST(ISNULL((SELECT SUM(r.Pursant) FROM FactorRow r WHERE r.FactorId = f.FactorId), 0) AS float) AS VizitorPrice
FROM Factor f
  LEFT JOIN Seller s ON s.SellerCode = f.VizitorCode
WHERE f.SType = 1 AND f.AType IN (9, 10) AND f.VizitorCode > '';
go

-- The goods on them. What came back is below zero.
CREATE VIEW AgentGoods AS SELECT
  f.SanadYear, f.FactorDate, f.VizitorCode, s.SellerName AS VizitorName, r.MaterialCode, m.MaterialName, m.M1 AS MaterialUnit,
  CASE f.AType WHEN 9 THEN r.FCount ELSE -r.FCount END AS FCount,
  CASE f.AType WHEN 9 THEN r.Price ELSE -r.Price END AS Price,
  CASE f.AType WHEN 9 THEN r.Pursant ELSE -r.Pursant END AS VizitorPrice
FROM Factor f
  INNER JOIN FactorRow r ON r.FactorId = f.FactorId
  LEFT JOIN Material m ON m.MaterialCode = r.MaterialCode
  LEFT JOIN Seller s ON s.SellerCode = f.VizitorCode
WHERE f.SType = 1 AND f.AType IN (9, 10) AND f.VizitorCode > '';
go

-- Whose customer somebody is: S18 says it, else his last invoice with a representative, which may be of years before.
CREATE VIEW AgentOfCustomer AS SELECT
  c.SubjectCode, c.SubjectName, c.Mobile,
  CASE WHEN c.S18 > '' THEN c.S18 ELSE COALESCE((SELECT TOP 1 f.VizitorCode FROM Factor f
    WHERE f.SubjectCode = c.SubjectCode AND f.SType = 1 AND f.AType = 9 AND f.VizitorCode > ''
    ORDER BY f.FactorDate DESC, f.FactorId DESC),
    (SELECT MAX(b.SellerCode) FROM CarriedAgent b WHERE b.SubjectCode = c.SubjectCode)) END AS VizitorCode
FROM Subject c
WHERE c.SubjectCode LIKE '103%';
go

-- Debit and credit of their customers, by the day. DISTINCT makes a short table of these customers, whose representative would
-- else be looked for again with each line; and only their lines are summed.
CREATE VIEW AgentDebts AS SELECT
  a.SanadYear, a.SubjectCode, a.SubjectName, a.Mobile, a.VizitorCode, s.SellerName AS VizitorName, a.SanadDate, a.Bedehkar,
  a.Bestankar
FROM (SELECT d.SanadYear, d.SubjectCode, c.SubjectName, c.Mobile, c.VizitorCode, d.SanadDate, SUM(d.Bedehkar) AS Bedehkar,
    SUM(d.Bestankar) AS Bestankar
  FROM (SELECT DISTINCT SubjectCode, SubjectName, Mobile, VizitorCode FROM AgentOfCustomer WHERE VizitorCode > '') c
    INNER JOIN Documents d ON d.SubjectCode = c.SubjectCode
  WHERE ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150'
  GROUP BY d.SanadYear, d.SubjectCode, d.SanadDate, d.AvalDoreh, d.SubjectFreeCode, c.SubjectName, c.Mobile, c.VizitorCode) a
  LEFT JOIN Seller s ON s.SellerCode = a.VizitorCode;
go
