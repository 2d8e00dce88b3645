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
  SELECT t.FactorId, n.FactorNum, 1 AS OfRest
  FROM (SELECT FactorId, NoteId, MaterialCode, SUM(Taken) AS Taken,
          SUM(CASE WHEN Taken < Offered THEN Taken ELSE Offered END) AS Known
        FROM NotesTaken GROUP BY FactorId, NoteId, MaterialCode) t
    JOIN (SELECT NoteId, MaterialCode, SUM(Taken) AS Taken FROM NotesTaken GROUP BY NoteId, MaterialCode) a
      ON a.NoteId = t.NoteId AND a.MaterialCode = t.MaterialCode
    JOIN Factor n ON n.FactorId = t.NoteId
  WHERE t.Known > 0.0005 + t.Taken - a.Taken
    + (SELECT SUM(l.FCount) FROM FactorRow l WHERE l.FactorId = t.NoteId AND l.MaterialCode = t.MaterialCode)
  UNION ALL
  SELECT t.FactorId, n.FactorNum, 0 FROM NotesTaken t JOIN Factor n ON n.FactorId = t.NoteId
  WHERE t.NoteId IN (SELECT c.FactorId FROM NotesClosed c)
  UNION ALL
  SELECT c.InvoiceId, c.FactorNum, 0 FROM NotesClosed c
  WHERE c.FactorId IN (SELECT o.FactorId FROM NotesClosed o GROUP BY o.FactorId HAVING MIN(o.InvoiceId) < MAX(o.InvoiceId))
    OR c.FactorId IN (SELECT t.NoteId FROM NotesTaken t);
go

-- What a paper must keep: what came back of an invoice, and pieces that have gone on since. Its window asks for it under the
-- names FC17, MaterialName or FactorNum.
CREATE VIEW InvoicesCover AS SELECT
  i.FactorId, CAST(i.FactorNum AS nvarchar(100)) AS FactorNum, i.MaterialCode, i.Line, m.MaterialName, m.MaterialName AS FC17
FROM ReturnsCovered i JOIN Material m ON m.MaterialCode = i.MaterialCode
UNION ALL SELECT FactorId, SerialNo, '', 0, SerialNo, SerialNo FROM PiecesMoved;
go

-- What each return takes off an invoice: the rows that name it, and the discount, since goods of no invoice beside them have
-- none; VAT and the amount in currency in proportion. VAT is cut as invoices are, and VatRest is what these rows lacked.
-- Grouped, the server would read all returns for each invoice; "+ 0" makes it search by the invoice's number.
CREATE VIEW ReturnedParts AS SELECT
  p.FactorId, p.SanadYear, p.SType, p.AType, p.FC17, p.TakenFrom, p.Pieces, p.Goods, p.Discount, p.ExchangeName,
  p.C1Ex * p.Part AS InCurrency,
  CASE d.InDocuments WHEN 0 THEN FLOOR((p.SumArzesh - p.VatRest) * p.Part + p.VatRest + 0.0005)
    ELSE ROUND((p.SumArzesh - p.VatRest) * p.Part + p.VatRest, d.InDocuments) END AS Vat
FROM (SELECT g.*, (g.Goods - g.Discount) / NULLIF(g.SumFactor - g.Discount, 0) AS Part
  FROM (SELECT r.FactorId, r.SanadYear, r.SType, r.AType, r.FC17, r.TakenFrom, f.SumFactor, ISNULL(f.T0, 0) AS Discount, f.SumArzesh,
      ISNULL(f.VatRest, 0) AS VatRest, f.C1Ex, f.ExchangeName,
      (SELECT SUM(o.FCount) FROM FactorRow o WHERE o.FactorId = r.FactorId AND o.FC17 = r.FC17) AS Pieces,
      (SELECT SUM(o.Price) FROM FactorRow o WHERE o.FactorId = r.FactorId AND o.FC17 = r.FC17) AS Goods
    FROM FactorRow r JOIN Factor f ON f.FactorId = r.FactorId
    WHERE r.FC17 > '' AND r.SType + 0 = 1 AND r.AType + 0 IN (10, 12) AND NOT EXISTS (SELECT o.FacCode FROM FactorRow o
      WHERE o.FactorId = r.FactorId AND o.FC17 = r.FC17 AND o.FacCode < r.FacCode)) g) p CROSS JOIN AmountDecimals d;
go

-- What a note must keep: the goods that were billed of it. A note on the account of an invoice stays there.
CREATE VIEW NotesCover AS SELECT
  t.NoteId AS FactorId, e.OfLine AS IsItsAccount, t.MaterialCode, m.MaterialName
FROM (SELECT b.NoteId, b.MaterialCode, SUM(b.Taken) AS Taken,
      MAX(CASE i.SubjectCode WHEN n.SubjectCode THEN 1 ELSE 0 END) AS IsItsAccount
    FROM NotesTaken b JOIN Factor i ON i.FactorId = b.FactorId JOIN Factor n ON n.FactorId = b.NoteId
    GROUP BY b.NoteId, b.MaterialCode) t
  JOIN EachAndAll e ON e.OfLine <= t.IsItsAccount
  JOIN Material m ON m.MaterialCode = t.MaterialCode
WHERE t.Taken > 0.0005 AND t.Taken <= 0.0005
  + (SELECT SUM(l.FCount) FROM FactorRow l WHERE l.FactorId = t.NoteId AND l.MaterialCode = t.MaterialCode);
go

-- Returns of more than their invoice had, with all that came back before.
CREATE VIEW ReturnedTwice AS SELECT FactorId, MaterialName FROM TakenTwice WHERE AType IN (10, 12);
go
