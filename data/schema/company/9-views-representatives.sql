-- Sales representatives: who has sold, and what his customers owe.

-- Sales and returns with a representative; VizitorPrice is his commission.
CREATE VIEW AgentSales AS SELECT
  f.SanadYear, f.FactorDate, f.FactorNum, f.AType, f.VizitorCode, f.VizitorCode AS SellerCode, s.SellerName AS VizitorName, f.C1,
  ISNULL((SELECT SUM(r.Pursant) FROM FactorRow r WHERE r.FactorId = f.FactorId), 0) AS VizitorPrice
FROM Factor f
  LEFT JOIN Seller s ON s.SellerCode = f.VizitorCode
WHERE f.SType = 1 AND f.AType IN (9, 10) AND f.VizitorCode > '';
go

-- The goods on them at the prices of their rows, for older windows. What came back is below zero. The names stand in selects of
-- their own, which sums never run; a join would look up the item of each row.
CREATE VIEW AgentGoods AS SELECT
  f.SanadYear, f.FactorDate, f.VizitorCode, r.MaterialCode,
  (SELECT TOP 1 s.SellerName FROM Seller s WHERE s.SellerCode = f.VizitorCode) AS VizitorName,
  (SELECT TOP 1 m.MaterialName FROM Material m WHERE m.MaterialCode = r.MaterialCode) AS MaterialName,
  (SELECT TOP 1 m.M1 FROM Material m WHERE m.MaterialCode = r.MaterialCode) AS MaterialUnit,
  CASE f.AType WHEN 9 THEN 0 ELSE r.Price END AS Bedehkar, CASE f.AType WHEN 9 THEN r.Price ELSE 0 END AS Bestankar,
  CASE f.AType WHEN 9 THEN r.FCount ELSE -r.FCount END AS FCount,
  CASE f.AType WHEN 9 THEN r.Price ELSE -r.Price END AS Price,
  CASE f.AType WHEN 9 THEN r.Pursant ELSE -r.Pursant END AS VizitorPrice
FROM Factor f
  INNER JOIN FactorRow r ON r.FactorId = f.FactorId
WHERE f.SType = 1 AND f.AType IN (9, 10) AND f.VizitorCode > '';
go

-- Lists of sums by representative look his name up here.
CREATE VIEW AgentNames AS SELECT SellerCode AS VizitorCode, SellerName AS VizitorName FROM Seller;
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

-- What their customers owe in a year, also for bounced cheques, and the day of the last entry. Only their lines are summed, in
-- the order of IX_Documents_11.
CREATE VIEW AgentDebtors AS SELECT
  a.SanadYear, a.SubjectCode, c.SubjectName, c.Mobile, c.VizitorCode, s.SellerName AS VizitorName, a.SanadDate, a.Bedehkar,
  a.Bestankar
FROM (SELECT SanadYear, SubjectCode, MAX(SanadDate) AS SanadDate, SUM(Bedehkar) AS Bedehkar, SUM(Bestankar) AS Bestankar
    FROM (SELECT SanadYear, SubjectCode, MAX(SanadDate) AS SanadDate, SUM(Bedehkar) AS Bedehkar, SUM(Bestankar) AS Bestankar
        FROM Documents
        WHERE ISNULL(NotUse, '') <> '1' AND ISNULL(AvalDoreh, '') <> '150'
          AND SubjectCode IN (SELECT SubjectCode FROM AgentOfCustomer WHERE VizitorCode > '')
        GROUP BY SanadYear, SubjectCode
        UNION ALL SELECT SanadYear, SubjectCode, SanadDate, Bounced, 0 FROM BouncedCheques) l
    GROUP BY SanadYear, SubjectCode) a
  INNER JOIN AgentOfCustomer c ON c.SubjectCode = a.SubjectCode
  LEFT JOIN Seller s ON s.SellerCode = c.VizitorCode
WHERE c.VizitorCode > '';
go

-- AgentDebtors by the day, for older windows. DISTINCT makes a short table of these customers, whose representative
-- would else be looked for again with each line; and only their lines are summed.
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
