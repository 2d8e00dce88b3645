-- Views behind the settling of sale invoices.

-- What an invoice's state is called. The stored words are Persian.
CREATE VIEW SettlingWords AS SELECT
  l.Lang, s.Code, CASE l.Lang WHEN 2 THEN s.English WHEN 3 THEN s.Arabic ELSE s.Code END AS Word
FROM (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l CROSS JOIN (
  SELECT CAST(N'تسويه' AS nvarchar(50)) AS Code, CAST(N'Settled' AS nvarchar(50)) AS English,
    CAST(N'مسددة' AS nvarchar(50)) AS Arabic
  UNION ALL SELECT N'قسمتي', N'Partly paid', N'مسددة جزئيا'
  UNION ALL SELECT N'باز', N'Open', N'مفتوحة'
  UNION ALL SELECT N'مازاد', N'Overpaid', N'زائدة'
  UNION ALL SELECT N'بدون فاکتور', N'Without invoice', N'بلا فاتورة') s;
go

-- What a carry-over brought customers beside the invoices and cheques that it names, in the first line of their opening.
CREATE VIEW CarriedRests AS SELECT
  r.SanadYear, r.SubjectCode, (SELECT MIN(d.DocCode) FROM Documents d WHERE d.SubjectCode = r.SubjectCode
    AND d.SanadYear = r.SanadYear AND d.AvalDoreh > '' AND d.AvalDoreh = '44' AND ISNULL(d.NotUse, '') <> '1') AS DocCode,
  r.Amount AS Rest, r.ExchangeName, r.AmountEx AS RestEx
FROM CarriedRest r
WHERE ABS(r.Amount) > 0.0005;
go

-- The lines of sales on customers' accounts. What was paid with the invoice itself is a payment of kind 1, 2 that names it. All
-- but the note lies in IX_Documents_3 and IX_Factor_2: open invoices are found without reading the lines themselves.
CREATE VIEW SaleLines AS SELECT
  d.DocCode, d.SanadYear, d.SanadNum, d.SanadDate, d.SubjectCode, s.SubjectName, d.DocNote, d.Bedehkar, d.Bestankar,
  CAST(d.MadrakNo AS nvarchar(50)) AS MadrakNo, d.AType AS Kind, d.RasidNum, CASE WHEN d.Bestankar > 0 THEN 1 ELSE 9 END AS AType,
  CASE WHEN d.Bestankar > 0 THEN 2 ELSE 1 END AS SType, f.Tick3,
  CASE WHEN f.factorbdate > d.SanadDate AND f.factorbdate NOT LIKE '%/00' THEN f.factorbdate ELSE d.SanadDate END AS DueDate,
  d.ExchangeName, d.BedehkarEx, d.BestankarEx
FROM Documents d
  LEFT JOIN Subject s ON s.SubjectCode = d.SubjectCode
  LEFT JOIN Factor f ON f.RasidNum = d.RasidNum AND d.RasidNum <> 0
WHERE d.AType = 9 AND d.SubjectCode >= '103' AND d.SubjectCode < '104' AND ISNULL(d.NotUse, '') <> '1';
go

-- All other lines of customers' accounts: what pays invoices, and what last year brought. What a line settles stands in its own
-- document, since a correction writes new lines: in the row of a paper for cash or cheques (FC5 the invoice, FC6 the group), in the
-- header of a return. A receipt from several payers (VType 1) has no rows: it gives new lines the F35 and F36 of the old ones,
-- which begin with the account that they hold for (103002:17), so that no other text there counts. Kind is the true one, and
-- PaperNum the number of any paper: MadrakNo is an invoice's. ColumnNum counts the rows of all papers of a voucher, and is 0 in
-- lines for a whole paper.
-- A bounced cheque leaves the customer's account alone, so it comes from where it lies now, as a return (7): else the
-- invoice that it paid would look settled, also where the clerk put it into another account than that of bounced cheques. It has no
-- DocCode, since its line is another account's. Lines of the cheque register (IDMCheck) keep a cheque's number, due date and account
-- in other columns.
CREATE VIEW PaymentLines AS SELECT
  d.DocCode, d.SanadYear, d.SanadNum, d.SanadDate, d.SubjectCode, s.SubjectName, d.DocNote, d.Bedehkar, d.Bestankar,
  CAST(NULL AS nvarchar(50)) AS MadrakNo, CAST(d.MadrakNo AS nvarchar(50)) AS PaperNum,
  d.AType AS Kind, d.RasidNum, r.FacCode, CASE WHEN d.AType = 10 AND d.Bestankar > 0 THEN f.FactorId END AS FactorId,
  CASE WHEN d.AType = 8 THEN 7 ELSE d.AType END AS AType, d.SType, ISNULL(r.FC16, CASE WHEN d.IDMCheck > 0 THEN d.F28 ELSE d.F8 END) AS F8,
  ISNULL(r.FC14, CASE WHEN d.IDMCheck > 0 THEN d.F6 ELSE d.F10 END) AS F10,
  CAST(CASE WHEN r.FacCode IS NOT NULL AND (f.AType = 1 OR r.FC5 > '') THEN r.FC5
    WHEN d.AType = 10 THEN ISNULL(NULLIF(f.F37, ''), CAST(NULLIF(f.returnfactornum, 0) AS nvarchar(50)))
    WHEN d.SType = 2 AND d.VType = 1 AND d.F35 LIKE d.SubjectCode + ':%' THEN SUBSTRING(d.F35, LEN(d.SubjectCode) + 2, 50)
    ELSE d.Tick END AS nvarchar(50)) AS Tick,
  CAST(CASE WHEN r.FacCode IS NOT NULL AND (f.AType = 1 OR r.FC6 > '') THEN r.FC6
    WHEN r.FacCode IS NULL AND f.FactorId IS NOT NULL THEN f.Tick3
    WHEN d.SType = 2 AND d.VType = 1 AND d.F36 LIKE d.SubjectCode + ':%' THEN SUBSTRING(d.F36, LEN(d.SubjectCode) + 2, 50)
    ELSE d.Tick3 END AS nvarchar(50)) AS Tick3,
  d.SanadDate AS DueDate, NULL AS CarriedId, NULL AS ChequeId, ISNULL(r.FC12, d.F7) AS F7,
  ISNULL(r.FC13, CASE WHEN d.IDMCheck > 0 THEN d.F8 ELSE d.F9 END) AS F9,
  d.ExchangeName, d.BedehkarEx, d.BestankarEx
FROM Documents d
  LEFT JOIN Subject s ON s.SubjectCode = d.SubjectCode
  LEFT JOIN Factor f ON f.RasidNum = d.RasidNum AND d.RasidNum <> 0
  LEFT JOIN FactorRow r ON r.FactorId = CASE WHEN f.SType IN (2, 3, 5, 6) THEN f.FactorId END
    AND (SELECT COUNT(*) FROM FactorRow p WHERE p.FactorId = r.FactorId AND p.FacCode <= r.FacCode)
      = d.ColumnNum + 1 - (SELECT MIN(m.ColumnNum) FROM Documents m WHERE m.RasidNum = d.RasidNum AND m.ColumnNum > 0
        AND ISNULL(m.NotUse, '') <> '1')
WHERE ISNULL(d.AType, 0) <> 9 AND d.SubjectCode >= '103' AND d.SubjectCode < '104' AND ISNULL(d.NotUse, '') <> '1'
  AND ISNULL(d.AvalDoreh, '') <> '150'
  AND (ISNULL(d.AvalDoreh, '') <> '44' OR d.SubjectCode NOT IN (SELECT c.SubjectCode FROM CarriedRest c))
UNION ALL SELECT
  o.DocCode, o.SanadYear, d.SanadNum, d.SanadDate, o.SubjectCode, s.SubjectName, d.DocNote,
  CASE WHEN o.Rest > 0 THEN o.Rest ELSE 0 END, CASE WHEN o.Rest < 0 THEN -o.Rest ELSE 0 END, NULL, CAST(d.MadrakNo AS nvarchar(50)),
  14, d.RasidNum, NULL, NULL, 14, 0, NULL, NULL, d.Tick, d.Tick3, d.SanadDate, NULL, NULL, NULL, NULL, o.ExchangeName,
  CASE WHEN o.RestEx > 0 THEN o.RestEx ELSE 0 END, CASE WHEN o.RestEx < 0 THEN -o.RestEx ELSE 0 END
FROM CarriedRests o LEFT JOIN Documents d ON d.DocCode = o.DocCode LEFT JOIN Subject s ON s.SubjectCode = o.SubjectCode
UNION ALL SELECT
  NULL, i.SanadYear, 0, i.InvoiceDate, i.SubjectCode, s.SubjectName, (SELECT SaleInvoice FROM BookWords) + i.InvoiceNum + ' - ' + s.SubjectName, i.Amount, 0, i.InvoiceNum, i.InvoiceNum, 9, NULL, NULL,
  NULL, 9, 1, NULL, NULL, i.InvoiceNum, i.Tick3, i.DueDate, i.CarriedId, NULL, NULL, NULL, i.ExchangeName, i.AmountEx, 0
FROM CarriedInvoice i LEFT JOIN Subject s ON s.SubjectCode = i.SubjectCode
UNION ALL SELECT
  NULL, q.SanadYear, 0, q.ReceiptDate, q.SubjectCode, s.SubjectName, (SELECT ReceivedCheque FROM BookWords) + q.F8 + (SELECT Due FROM BookWords) + ISNULL(q.F10, ''), 0, q.Amount, NULL, q.F8, 1, NULL, NULL,
  NULL, 1, 3, q.F8, q.F10, q.Tick, q.Tick3, q.ReceiptDate, NULL, q.ChequeId, q.F7, q.F9, NULL, 0, 0
FROM CarriedCheque q LEFT JOIN Subject s ON s.SubjectCode = q.SubjectCode
UNION ALL SELECT
  NULL, b.SanadYear, d.SanadNum, d.SanadDate, b.SubjectCode, NULL, d.DocNote,
  CASE WHEN b.Bounced > 0 THEN b.Bounced ELSE 0 END, CASE WHEN b.Bounced < 0 THEN -b.Bounced ELSE 0 END, NULL, CAST(d.MadrakNo AS nvarchar(50)), 8,
  d.RasidNum, NULL, NULL, 7, d.SType, CASE WHEN d.IDMCheck > 0 THEN d.F28 ELSE d.F8 END, b.Due, NULL, NULL, d.SanadDate, NULL, NULL,
  d.F7, CASE WHEN d.IDMCheck > 0 THEN d.F8 ELSE d.F9 END, NULL, 0, 0
FROM (SELECT DocCode, SanadYear, SubjectCode, Bounced, Due FROM BouncedCheques WHERE IsLeft = 1
    UNION ALL SELECT DocCode, SanadYear, F4, Bedehkar, F10 FROM ChkDList
    WHERE AType = 8 AND SubjectCode NOT LIKE '103%'
      AND SubjectCode <> (SELECT MAX(o.DicValue) FROM Dictionary o WHERE o.DicName = 'AsnadB')) b
  JOIN Documents d ON d.DocCode = b.DocCode
WHERE b.SubjectCode >= '103' AND b.SubjectCode < '104';
go

-- The lines of customers' accounts: invoices, and what pays them.
CREATE VIEW SettlingLines AS SELECT * FROM PaymentLines
UNION ALL SELECT
  DocCode, SanadYear, SanadNum, SanadDate, SubjectCode, SubjectName, DocNote, Bedehkar, Bestankar, MadrakNo, MadrakNo, Kind,
  RasidNum, NULL, NULL, AType, SType, NULL, NULL, MadrakNo, Tick3, DueDate, NULL, NULL, NULL, NULL, ExchangeName, BedehkarEx, BestankarEx
FROM SaleLines;
go

-- Invoices that other documents know by their number, and one of these: what came back of them, and what pays them. It
-- mustn't become another invoice's. Who doesn't settle invoices sees no marks that he could correct, so payments hold none
-- of his. An invoice that was another customer's may still be named by receipts and returns of his. SettlingLines would
-- read all lines of the year to say so. The walk-in customer has too many lines to look for marks beside his receipts.
-- Where users number their own invoices, a paper of a customer whose invoice has the number, too, means that one.
CREATE VIEW InvoicesNamed AS SELECT
  n.FactorId, n.FactorNum, n.Number + ': ' + n.Paper AS Paper
FROM (SELECT i.FactorId, i.FactorNum, i.Number, COALESCE(
    (SELECT MAX(ISNULL(r.ATypeText, '') + ' ' + CAST(r.FactorNum AS nvarchar(20))) FROM FactorRow r
      WHERE r.SanadYear = i.SanadYear AND r.SType = 1 AND r.AType = i.AType + 1 AND r.FC17 = i.Number
        AND NOT EXISTS (SELECT s.FactorId FROM SameNumber s WHERE s.FactorId = i.FactorId AND s.OtherId = r.TakenFrom)),
    CASE WHEN i.AType = 9 AND 'yes' = (SELECT MAX(o.DicValue) FROM Dictionary o WHERE o.DicName = 'UseSettling') THEN COALESCE(
      (SELECT MAX(ISNULL(p.STypeText, '') + ' ' + CAST(p.FactorNum AS nvarchar(20)) + ' - ' + ISNULL(p.SubjectName, ''))
        FROM FactorRow r JOIN Factor p ON p.FactorId = r.FactorId
        WHERE r.FC5 = i.Number AND r.SanadYear = i.SanadYear AND r.SType IN (2, 3) AND r.AType = 1
          AND ISNULL(p.SubjectCode, '') NOT IN (SELECT s.OtherParty FROM SameNumber s WHERE s.FactorId = i.FactorId AND s.OtherParty > '')),
      (SELECT MAX(ISNULL(p.ATypeText, '') + ' ' + CAST(p.FactorNum AS nvarchar(20)) + ' - ' + ISNULL(p.SubjectName, ''))
        FROM Factor p WHERE p.F37 = i.Number AND p.SanadYear = i.SanadYear AND p.SType + 0 = 1 AND p.AType + 0 = 10
          AND ISNULL(p.SubjectCode, '') NOT IN (SELECT s.OtherParty FROM SameNumber s WHERE s.FactorId = i.FactorId AND s.OtherParty > '')),
      (SELECT MAX(ISNULL(p.ATypeText, '') + ' ' + CAST(p.FactorNum AS nvarchar(20)) + ' - ' + ISNULL(p.SubjectName, ''))
        FROM Factor p WHERE p.SanadYear = i.SanadYear AND p.SType = 1 AND p.AType = 10 AND p.returnfactornum = i.FactorNum
          AND ISNULL(p.F37, '') = ''
          AND ISNULL(p.SubjectCode, '') NOT IN (SELECT s.OtherParty FROM SameNumber s WHERE s.FactorId = i.FactorId AND s.OtherParty > '')),
      (SELECT MAX(d.DocNote) FROM Documents d WHERE d.SanadYear = i.SanadYear AND d.AType = 1 AND d.SType = 2 AND d.VType = 1
        AND d.F35 = d.SubjectCode + ':' + i.Number AND ISNULL(d.NotUse, '') <> '1'
          AND ISNULL(d.SubjectCode, '') NOT IN (SELECT s.OtherParty FROM SameNumber s WHERE s.FactorId = i.FactorId AND s.OtherParty > '')),
      (SELECT MAX(ISNULL(d.DocNote, '')) FROM Documents d WHERE d.SubjectCode = i.SubjectCode AND d.SanadYear = i.SanadYear
        AND d.AType NOT IN (9, 10) AND d.Tick = i.Number AND ISNULL(d.NotUse, '') <> '1'
        AND i.SubjectCode <> (SELECT MAX(o.DicValue) FROM Dictionary o WHERE o.DicName = 'CashCustomer'))) END) AS Paper
  FROM (SELECT f.*, CAST(f.FactorNum AS nvarchar(20)) AS Number FROM Factor f WHERE f.SType = 1 AND f.AType IN (9, 11)) i) n
WHERE n.Paper IS NOT NULL;
go
