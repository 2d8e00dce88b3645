-- Orders of customers (39), which sales deliver, and orders to suppliers (16), which purchases deliver. A delivery's rows
-- name the order's number in FC17.

-- Orders of which something was delivered. Without the order it would belong to the next one of its number.
CREATE VIEW OrdersBegun AS SELECT
  h.FactorId, h.FactorNum
FROM Factor h
WHERE h.SType = 1 AND h.AType IN (16, 39)
  AND EXISTS (SELECT d.FacCode FROM FactorRow d WHERE d.FC17 = CAST(h.FactorNum AS nvarchar(20)) AND d.SType = 1
    AND d.SanadYear = h.SanadYear AND d.AType = CASE h.AType WHEN 39 THEN 9 ELSE 11 END
    AND d.MaterialCode IN (SELECT o.MaterialCode FROM FactorRow o WHERE o.FactorId = h.FactorId));
go

-- Numbers that no new order may take: those of orders, and those that deliveries of deleted ones still name. "+ 0" makes the
-- server search by FC17, which few rows have, and not read the year's sales.
CREATE VIEW OrderNumbers AS
  SELECT SanadYear, AType, FactorNum FROM Factor WHERE SType = 1 AND AType IN (16, 39)
  UNION ALL
  SELECT SanadYear + 0, CASE AType WHEN 9 THEN 39 ELSE 16 END,
    CAST(CASE WHEN FC17 NOT LIKE '%[^0-9]%' AND LEN(FC17) < 10 THEN FC17 END AS int)
  FROM FactorRow WHERE SType + 0 = 1 AND AType + 0 IN (9, 11) AND FC17 > '';
go

-- Deliveries that take what others have taken since they read what was left.
CREATE VIEW OrdersTwice AS SELECT FactorId, FC17, MaterialCode FROM TakenTwice WHERE AType IN (9, 11);
go

-- OrdersTwice, and invoices for goods on consignment that the customer doesn't have, or the supplier hasn't given: the goods
-- may have been another's when the invoice was written. For goods that nobody ever had on consignment, a store 999 is the
-- shop's own, if there is one.
CREATE VIEW BilledTwice AS
  SELECT FactorId, FC17, 1 AS OfRest FROM OrdersTwice
  UNION ALL
  SELECT h.FactorId, r.MaterialName, 0
  FROM Factor h JOIN FactorRow r ON r.FactorId = h.FactorId
  WHERE h.SType = 1 AND (h.AType = 9 AND r.AnbarColCode = '999' OR h.AType = 11 AND h.F2 = '*')
    AND -0.0005 > (SELECT SUM(m.Moved) FROM ConsignedMoves m WHERE m.SanadYear = h.SanadYear
      AND m.AType = CASE h.AType WHEN 9 THEN 42 ELSE 221 END AND m.SubjectCode = h.SubjectCode
      AND m.MaterialCode = r.MaterialCode)
    AND (EXISTS (SELECT m.FactorId FROM ConsignedMoves m WHERE m.SanadYear = h.SanadYear
        AND m.AType = CASE h.AType WHEN 9 THEN 42 ELSE 221 END AND m.MaterialCode = r.MaterialCode AND m.Moved > 0)
      OR h.AType = 9 AND NOT EXISTS (SELECT a.AnbarColCode FROM AnbarCol a WHERE a.AnbarColCode = '999'));
go

-- BilledTwice with notes, for the windows that bill notes: any other invoice may be looked up and corrected there, too.
CREATE VIEW InvoicedTwice AS
  SELECT FactorId, CAST(FactorNum AS nvarchar(50)) AS FC17, OfRest FROM NotesTwice
  UNION ALL
  SELECT FactorId, FC17, OfRest FROM BilledTwice;
go

-- The lines of orders that are still to be delivered.
CREATE VIEW OpenOrders AS SELECT
  h.SanadYear, h.FactorNum, h.FactorDate, h.SubjectCode, h.SubjectName, h.SType, h.AType, h.VType, h.STypeText, h.ATypeText,
  h.VTypeText, h.AvalDoreh, h.RasidNum, h.MadrakNo, h.ASType, h.VSType, h.VVType, h.ObjectNum, l.FacCode, l.MaterialCode,
  l.MaterialName, l.MaterialUnit, l.FCount AS Ordered, l.Taken AS Sent, l.Rest
FROM OpenOrderLines l JOIN FactorHeads0 h ON h.FactorId = l.FactorId;
go
