-- Documents that others are made from. Delivery notes (28) become sales, receipts (40) purchases; the rows of a return name
-- its invoice's number in FC17.

-- Notes that an invoice names: they can't be deleted.
CREATE VIEW NotesBilled AS SELECT
  n.FactorId, n.FactorNum
FROM Factor n
WHERE n.SType = 1 AND n.AType IN (28, 40)
  AND (n.FactorId IN (SELECT t.NoteId FROM NotesTaken t WHERE t.Taken > 0.0005)
    OR n.FactorId IN (SELECT c.FactorId FROM NotesClosed c));
go

-- Notes of which something is left to bill.
CREATE VIEW OpenNotes AS SELECT
  h.*
FROM FactorHeads0 h
WHERE h.SType = 1 AND h.AType IN (28, 40) AND h.FactorId IN (SELECT l.FactorId FROM OpenNoteLines l);
go

-- Invoices that take of a note what others have taken since they read what was left of it. What goes beyond that is billed on
-- purpose.
CREATE VIEW NotesTwice AS
  SELECT t.FactorId, n.FactorNum
  FROM (SELECT FactorId, NoteId, MaterialCode, SUM(Taken) AS Taken,
          SUM(CASE WHEN Taken < Offered THEN Taken ELSE Offered END) AS Known
        FROM NotesTaken GROUP BY FactorId, NoteId, MaterialCode) t
    JOIN (SELECT NoteId, MaterialCode, SUM(Taken) AS Taken FROM NotesTaken GROUP BY NoteId, MaterialCode) a
      ON a.NoteId = t.NoteId AND a.MaterialCode = t.MaterialCode
    JOIN Factor n ON n.FactorId = t.NoteId
  WHERE t.Known > 0.0005 + t.Taken - a.Taken
    + (SELECT SUM(l.FCount) FROM FactorRow l WHERE l.FactorId = t.NoteId AND l.MaterialCode = t.MaterialCode)
  UNION ALL
  SELECT t.FactorId, n.FactorNum FROM NotesTaken t JOIN Factor n ON n.FactorId = t.NoteId
  WHERE t.NoteId IN (SELECT c.FactorId FROM NotesClosed c)
  UNION ALL
  SELECT c.InvoiceId, c.FactorNum FROM NotesClosed c
  WHERE c.FactorId IN (SELECT o.FactorId FROM NotesClosed o GROUP BY o.FactorId HAVING MIN(o.InvoiceId) < MAX(o.InvoiceId))
    OR c.FactorId IN (SELECT t.NoteId FROM NotesTaken t);
go

-- What an invoice still has of the goods that came back from it. Its windows ask for it under the names FC17, MaterialName or
-- FactorNum.
CREATE VIEW InvoicesCover AS SELECT
  i.FactorId, i.FactorNum, i.MaterialCode, i.Line, m.MaterialName, m.MaterialName AS FC17
FROM ReturnsCovered i JOIN Material m ON m.MaterialCode = i.MaterialCode;
go

-- The same of notes and what was billed of them, and whose they are.
CREATE VIEW NotesCover AS SELECT
  n.FactorId, n.SubjectCode, t.MaterialCode, m.MaterialName
FROM Factor n
  JOIN (SELECT NoteId, MaterialCode, SUM(Taken) AS Taken FROM NotesTaken GROUP BY NoteId, MaterialCode) t
    ON t.NoteId = n.FactorId
  JOIN Material m ON m.MaterialCode = t.MaterialCode
WHERE t.Taken > 0.0005 AND t.Taken <= 0.0005
  + (SELECT SUM(l.FCount) FROM FactorRow l WHERE l.FactorId = n.FactorId AND l.MaterialCode = t.MaterialCode);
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
CREATE VIEW ReturnedTwice AS SELECT FactorId, MaterialName FROM TakenTwice WHERE AType IN (10, 12);
go
