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

-- Returns of more than their invoice had, with all that came back before.
CREATE VIEW ReturnedTwice AS SELECT FactorId, MaterialName FROM TakenTwice WHERE AType IN (10, 12);
go
