-- Documents that others are made from. Delivery notes (28) become sales, receipts (40) purchases, whose rows list the notes'
-- ids in FC20. The rows of a return name its invoice's number in FC17.

CREATE VIEW NotesTaken AS SELECT
  r.FactorId, n.FactorId AS NoteId, n.FactorNum
FROM FactorRow r
  JOIN Factor n ON n.SType = 1 AND n.AType = CASE r.AType WHEN 9 THEN 28 ELSE 40 END
    AND '-' + r.FC20 + '-' LIKE '%-' + CAST(n.FactorId AS nvarchar(20)) + '-%'
WHERE r.SType = 1 AND r.AType IN (9, 11) AND r.FC20 > '';
go

CREATE VIEW NotesBilled AS SELECT NoteId AS FactorId, FactorNum FROM NotesTaken;
go

CREATE VIEW OpenNotes AS SELECT
  h.*
FROM FactorHeads0 h
WHERE h.SType = 1 AND h.AType IN (28, 40) AND h.FactorId NOT IN (SELECT NoteId FROM NotesTaken);
go

-- Invoices that take a note which another one has taken.
CREATE VIEW NotesTwice AS SELECT
  t.FactorId, t.FactorNum
FROM NotesTaken t
WHERE EXISTS (SELECT o.NoteId FROM NotesTaken o WHERE o.NoteId = t.NoteId AND o.FactorId <> t.FactorId);
go

-- What invoices still have of the goods that came back: a correction can't take it away. Their windows ask for it under the
-- names FC17, MaterialName or FactorNum.
CREATE VIEW InvoicesCover AS SELECT
  i.FactorId, i.FactorNum, i.MaterialCode, m.MaterialName, m.MaterialName AS FC17
FROM FactorRow i
  JOIN Material m ON m.MaterialCode = i.MaterialCode
WHERE i.SType = 1 AND i.AType IN (9, 11)
  AND (SELECT SUM(r.FCount) FROM FactorRow r WHERE r.SanadYear = i.SanadYear AND r.SType = 1 AND r.AType = i.AType + 1
      AND r.FC17 = CAST(i.FactorNum AS nvarchar(20)) AND r.MaterialCode = i.MaterialCode)
    <= 0.0005 + (SELECT SUM(o.FCount) FROM FactorRow o WHERE o.FactorId = i.FactorId AND o.SType = 1 AND o.AType = i.AType
      AND o.MaterialCode = i.MaterialCode);
go

-- What is left of an invoice's discount behind its returns.
CREATE VIEW DiscountsLeft AS SELECT
  i.SanadYear, i.AType, i.FactorNum, CASE WHEN i.Given < i.T0 THEN i.T0 - i.Given ELSE 0 END AS Rest
FROM (SELECT f.SanadYear, f.AType, f.FactorNum, ISNULL(f.T0, 0) AS T0, ISNULL((SELECT SUM(b.T0) FROM Factor b
        WHERE b.FactorId IN (SELECT r.FactorId FROM FactorRow r WHERE r.SanadYear = f.SanadYear AND r.SType = 1
          AND r.AType = f.AType + 1 AND r.FC17 = CAST(f.FactorNum AS nvarchar(20)))), 0) AS Given
      FROM Factor f WHERE f.SType = 1 AND f.AType IN (9, 11)) i;
go

-- What the VAT and the amount in currency of each return of an invoice were cut by. The next return makes up for the sum, so
-- that all together bring back what the invoice had.
CREATE VIEW CutFractions AS SELECT
  f.SanadYear, f.AType, f.FactorNum, (b.SumFactor - ISNULL(b.T0, 0)) * b.ArzeshAfzoode / 100 - b.SumArzesh AS Fraction,
  CASE WHEN b.ExchangeName > '' AND b.F46 LIKE '%[1-9]%' AND b.F46 NOT LIKE '%[^0-9.]%' AND ISNUMERIC(b.F46) = 1
    THEN b.C1 / CAST(b.F46 AS float) - b.C1Ex ELSE 0 END AS FractionEx
FROM Factor f
  JOIN Factor b ON b.FactorId IN (SELECT r.FactorId FROM FactorRow r
    WHERE r.SanadYear = f.SanadYear AND r.SType = 1 AND r.AType = f.AType + 1 AND r.FC17 = CAST(f.FactorNum AS nvarchar(20)))
WHERE f.SType = 1 AND f.AType IN (9, 11);
go

-- Returns of more than their invoice had, with all that came back before.
CREATE VIEW ReturnedTwice AS SELECT
  r.FactorId, r.MaterialName
FROM FactorRow r
WHERE r.SType = 1 AND r.AType IN (10, 12) AND r.FC17 > ''
  AND (SELECT SUM(b.FCount) FROM FactorRow b WHERE b.SanadYear = r.SanadYear AND b.SType = 1 AND b.AType = r.AType
      AND b.FC17 = r.FC17 AND b.MaterialCode = r.MaterialCode)
    > 0.0005 + (SELECT SUM(i.FCount) FROM FactorRow i WHERE i.SanadYear = r.SanadYear AND i.SType = 1
      AND i.AType = r.AType - 1 AND CAST(i.FactorNum AS nvarchar(20)) = r.FC17 AND i.MaterialCode = r.MaterialCode);
go
