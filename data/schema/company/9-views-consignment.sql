-- Goods on consignment. Ours that a customer has are in a store of their own: they go there (42) and come back (41) as
-- transfers do; a sale from that store bills them. Others' that we have lie in a store, but not in its books; they come (221)
-- and go back (21). A purchase that bills those has "*" in its F2. It may have goods besides that nobody had given us when it
-- was entered. They turn into consigned ones if their supplier's papers for that day or an earlier one are entered later and
-- bring as many.
CREATE VIEW ConsignedMoves AS
  SELECT h.SanadYear, h.FactorId, h.FactorDate, 42 AS AType, h.SubjectCode, '999' AS AnbarColCode, r.MaterialCode,
    CASE WHEN h.AType = 42 THEN r.FCount ELSE -r.FCount END AS Moved
  FROM Factor h JOIN FactorRow r ON r.FactorId = h.FactorId
  WHERE h.SType = 1 AND h.AType IN (41, 42) AND r.AType = 124
  UNION ALL
  -- Asked for their codes alone, the few rows of that store are found where all others are in one. "+ 0" makes the server
  -- search by these codes, and below by F2, and not read the year's sales or purchases.
  SELECT h.SanadYear, h.FactorId, h.FactorDate, 42, h.SubjectCode, r.AnbarColCode, r.MaterialCode, -r.FCount
  FROM FactorRow r JOIN Factor h ON h.FactorId = r.FactorId
  WHERE r.FacCode IN (SELECT c.FacCode FROM FactorRow c WHERE c.AnbarColCode = '999') AND r.SType + 0 = 1 AND r.AType + 0 = 9
  UNION ALL
  SELECT h.SanadYear, h.FactorId, h.FactorDate, 221, h.SubjectCode, r.AnbarColCode, r.MaterialCode,
    CASE WHEN h.AType = 221 THEN r.FCount ELSE -r.FCount END
  FROM Factor h JOIN FactorRow r ON r.FactorId = h.FactorId
  WHERE h.SType = 1 AND h.AType IN (21, 221)
  UNION ALL
  SELECT h.SanadYear, h.FactorId, h.FactorDate, 221, h.SubjectCode, r.AnbarColCode, r.MaterialCode, -r.FCount
  FROM Factor h JOIN FactorRow r ON r.FactorId = h.FactorId
  WHERE h.F2 = '*' AND h.SType + 0 = 1 AND h.AType + 0 = 11
    AND (EXISTS (SELECT c.FacCode FROM FactorRow c WHERE c.SanadYear = r.SanadYear AND c.MaterialCode = r.MaterialCode
          AND c.AType = 221 AND (c.FactorId < r.FactorId OR c.FactorDate <= r.FactorDate AND -0.0005 < (
            SELECT SUM(CASE p.AType WHEN 221 THEN g.FCount ELSE -g.FCount END)
            FROM Factor p JOIN FactorRow g ON g.FactorId = p.FactorId
            WHERE p.SubjectCode = h.SubjectCode AND p.AType IN (11, 221) AND p.SanadYear = h.SanadYear AND p.SType = 1
              AND g.MaterialCode = r.MaterialCode AND (p.AType = 221 AND p.FactorDate <= h.FactorDate
                OR p.F2 = '*' AND p.FactorId <= h.FactorId))))
      OR EXISTS (SELECT c.Id FROM CarriedConsignment c WHERE c.MaterialCode = r.MaterialCode AND c.AType = 221))
  UNION ALL
  -- What the year began with.
  SELECT SanadYear, 0, '', AType, SubjectCode, CASE WHEN AnbarColCode > '' THEN AnbarColCode
    ELSE (SELECT MAX(d.DicValue) FROM Dictionary d WHERE d.DicName = 'DefaultAnbar') END, MaterialCode, Amount
  FROM CarriedConsignment;
go

CREATE VIEW ConsignedGoods AS SELECT
  c.SanadYear, c.AType, c.SubjectCode, s.SubjectName, c.MaterialCode, m.MaterialName, m.M1 AS MaterialUnit,
  ROUND(c.Rest, 6) AS Rest
FROM (SELECT SanadYear, AType, SubjectCode, MaterialCode, SUM(Moved) AS Rest FROM ConsignedMoves
      GROUP BY SanadYear, AType, SubjectCode, MaterialCode) c
  LEFT JOIN Subject s ON s.SubjectCode = c.SubjectCode
  LEFT JOIN Material m ON m.MaterialCode = c.MaterialCode
WHERE ABS(c.Rest) > 0.0005;
go

-- ConsignedGoods as rows for documents that end the consignment, by the account that has the goods or owns them.
CREATE VIEW ConsignedWithCustomers AS SELECT
  c.SanadYear, c.SubjectCode, g.*, c.Rest AS FCount, p.Price AS Fi, c.Rest * p.Price AS Price, '999' AS AnbarColCode,
  '' AS AnbarColName, '999' AS AnbarCodeD1, '' AS AnbarCodeD2
FROM ConsignedGoods c JOIN GoodsToFetch g ON g.MaterialCode = c.MaterialCode
  JOIN CustomerPrices p ON p.SubjectCode = c.SubjectCode AND p.MaterialCode = c.MaterialCode
WHERE c.AType = 42 AND c.Rest > 0;
go

-- From the stores where they lie, but no more than is left in all: some were billed or given back from another one.
CREATE VIEW ConsignedByOthers AS SELECT
  c.SanadYear, c.SubjectCode, g.*, c.Rest AS FCount, g.M2 AS Fi, c.Rest * g.M2 AS Price, c.Store AS AnbarColCode,
  a.AnbarColName
FROM (SELECT SanadYear, SubjectCode, MaterialCode, Store,
    CAST(ROUND(CASE WHEN Here < Rest - Above THEN Here ELSE Rest - Above END, 6) AS float) AS Rest
  FROM (SELECT *, SUM(Here) OVER (PARTITION BY SanadYear, SubjectCode, MaterialCode) AS Rest,
      SUM(CASE WHEN Here > 0 THEN Here ELSE 0 END) OVER (PARTITION BY SanadYear, SubjectCode, MaterialCode ORDER BY Store)
        - Here AS Above
    FROM (SELECT m.SanadYear, m.SubjectCode, m.MaterialCode,
        CASE WHEN o.Several = 'no' OR ISNULL(m.AnbarColCode, '') = '' THEN o.Usual ELSE m.AnbarColCode END AS Store,
        SUM(m.Moved) AS Here
      FROM ConsignedMoves m CROSS JOIN (
        SELECT MAX(CASE DicName WHEN 'MultiAnbar' THEN DicValue END) AS Several,
          MAX(CASE DicName WHEN 'DefaultAnbar' THEN DicValue END) AS Usual FROM Dictionary) o
      WHERE m.AType = 221
      GROUP BY m.SanadYear, m.SubjectCode, m.MaterialCode,
        CASE WHEN o.Several = 'no' OR ISNULL(m.AnbarColCode, '') = '' THEN o.Usual ELSE m.AnbarColCode END) s) t
  WHERE Here > 0) c
  JOIN GoodsToFetch g ON g.MaterialCode = c.MaterialCode
  LEFT JOIN AnbarCol a ON a.AnbarColCode = c.Store
WHERE c.Rest > 0.0005;
go

-- Documents of goods of which more has ended than there was: no save may leave any. Whoever brings goods isn't to blame for
-- what had ended before.
CREATE VIEW ConsignedTwice AS SELECT
  m.FactorId, g.MaterialName
FROM ConsignedMoves m
  JOIN ConsignedGoods g ON g.SanadYear = m.SanadYear AND g.AType = m.AType AND g.SubjectCode = m.SubjectCode
    AND g.MaterialCode = m.MaterialCode
WHERE g.Rest < 0 AND m.FactorId <= (SELECT MAX(o.FactorId) FROM ConsignedMoves o
  WHERE o.SanadYear = m.SanadYear AND o.AType = m.AType AND o.SubjectCode = m.SubjectCode AND o.MaterialCode = m.MaterialCode
    AND o.Moved < 0);
go

-- Documents that brought what has ended since: they stay.
CREATE VIEW ConsignedEnded AS SELECT
  m.FactorId, s.MaterialName
FROM (SELECT SanadYear, FactorId, AType, SubjectCode, MaterialCode, SUM(Moved) AS Moved FROM ConsignedMoves
      GROUP BY SanadYear, FactorId, AType, SubjectCode, MaterialCode) m
  JOIN Material s ON s.MaterialCode = m.MaterialCode
WHERE m.Moved > 0 AND EXISTS (SELECT o.MaterialCode FROM ConsignedMoves o
  WHERE o.SanadYear = m.SanadYear AND o.AType = m.AType AND o.SubjectCode = m.SubjectCode AND o.MaterialCode = m.MaterialCode
  GROUP BY o.MaterialCode
  HAVING SUM(o.Moved) < m.Moved - 0.0005 AND MAX(CASE WHEN o.Moved < 0 THEN o.FactorId END) > m.FactorId);
go

-- The store 999, once customers have goods there. One with goods that nobody ever had on consignment is the shop's own.
CREATE VIEW CustomersStore AS SELECT
  a.AnbarColCode
FROM AnbarCol a
WHERE a.AnbarColCode = '999' AND EXISTS (SELECT m.FactorId FROM ConsignedMoves m WHERE m.AType = 42 AND m.Moved > 0)
  AND NOT EXISTS (SELECT r.FacCode FROM FactorRow r WHERE r.AnbarColCode = '999' AND r.MaterialCode NOT IN
    (SELECT m.MaterialCode FROM ConsignedMoves m WHERE m.AType = 42 AND m.Moved > 0));
go
