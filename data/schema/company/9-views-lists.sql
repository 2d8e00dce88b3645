-- Views behind the lists and printed documents of the trade menu.

-- Which definition opens a stored document of a kind. Lists look for each row from the top: the usual ones stand first.
CREATE VIEW KindForm AS
  SELECT 1 AS SType, 9 AS AType, 5101 AS ObjectNum
  UNION ALL SELECT 1, 11, 5102
  UNION ALL SELECT 2, 1, 5111
  UNION ALL SELECT 3, 1, 5113
  UNION ALL SELECT 3, 5, 5115
  UNION ALL SELECT 6, 2, 5112
  UNION ALL SELECT 5, 18, 5114
  UNION ALL SELECT 5, 20, 5119
  UNION ALL SELECT 1, 10, 5103
  UNION ALL SELECT 1, 12, 5104
  UNION ALL SELECT 1, 122, 5105
  UNION ALL SELECT 1, 123, 5106
  UNION ALL SELECT 1, 124, 5131
  UNION ALL SELECT 1, 39, 5153
  UNION ALL SELECT 1, 126, 5420
  UNION ALL SELECT 1, 16, 5460
  UNION ALL SELECT 1, 70, 5451
  UNION ALL SELECT 1, 28, 5472
  UNION ALL SELECT 1, 40, 5473
  UNION ALL SELECT 1, 42, 5480
  UNION ALL SELECT 1, 41, 5481
  UNION ALL SELECT 1, 221, 5483
  UNION ALL SELECT 1, 21, 5484
  UNION ALL SELECT 40, 130, 5133
  UNION ALL SELECT 42, 132, 5501
  UNION ALL SELECT 42, 133, 5502
  UNION ALL SELECT 23, 14, 5107
  UNION ALL SELECT 3, 6, 5116
  UNION ALL SELECT 3, 8, 5117
  UNION ALL SELECT 3, 7, 5118;
go

-- What lists call a kind of document or the state of a cheque, in each language. The dictionary has the states in
-- Persian only, since those words are stored and compared. A cheque that bounced is red, and one that was paid green.
CREATE VIEW KindWords AS SELECT
  l.Lang, d.DicValue AS Code,
  CASE WHEN d.DicValue = '8' THEN 1975987 WHEN d.DicValue IN ('5', '17', '20') THEN 4551198 ELSE 0 END AS Colour,
  COALESCE(CASE l.Lang WHEN 2 THEN COALESCE(NULLIF(d.DicCaption2, ''), s.English)
    WHEN 3 THEN COALESCE(NULLIF(d.DicCaption3, ''), s.Arabic) END, d.DicCaption) AS Word
FROM (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l CROSS JOIN Dictionary d
  LEFT JOIN (
    SELECT CAST('1' AS nvarchar(10)) AS Code, CAST(N'Received' AS nvarchar(50)) AS English,
      CAST(N'قبض' AS nvarchar(50)) AS Arabic
    UNION ALL SELECT '3', N'At the bank', N'برسم التحصيل'
    UNION ALL SELECT '5', N'Collected', N'تحصيل'
    UNION ALL SELECT '6', N'Passed on', N'تظهير'
    UNION ALL SELECT '7', N'Given back', N'إعادة'
    UNION ALL SELECT '8', N'Bounced', N'ارتجاع'
    UNION ALL SELECT '14', N'Opening', N'رصيد أول المدة'
    UNION ALL SELECT '17', N'Cashed', N'تحصيل نقدي'
    UNION ALL SELECT '18', N'Issued', N'إصدار'
    UNION ALL SELECT '20', N'Cleared', N'صرف') s ON s.Code = d.DicValue
WHERE d.DicModel = 'Atype';
go

-- KindWords for lists in which a voucher's typed lines are a kind, too.
CREATE VIEW LineKindWords AS SELECT
  Lang, Code,
  CASE WHEN Code = '0' THEN CASE Lang WHEN 2 THEN N'Voucher' WHEN 3 THEN N'قيد' ELSE N'سند' END ELSE Word END AS Word
FROM KindWords;
go

-- Words for the states of a voucher, in each language.
CREATE VIEW VoucherStateWords AS SELECT
  l.Lang, s.Code, CASE l.Lang WHEN 2 THEN s.English WHEN 3 THEN s.Arabic ELSE s.Persian END AS Word
FROM (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l CROSS JOIN (
  SELECT 0 AS Code, CAST(N'Temporary' AS nvarchar(50)) AS English, CAST(N'موقت' AS nvarchar(50)) AS Persian,
    CAST(N'مؤقت' AS nvarchar(50)) AS Arabic
  UNION ALL SELECT 1, N'Draft', N'یادداشت', N'مسودة'
  UNION ALL SELECT 2, N'Checked', N'بررسی شده', N'مدقق'
  UNION ALL SELECT 3, N'Final', N'قطعی', N'نهائي') s;
go

-- Words for the levels of a trial balance, in each language.
CREATE VIEW TarazWords AS SELECT
  l.Lang, s.Code, CASE l.Lang WHEN 2 THEN s.English WHEN 3 THEN s.Arabic ELSE s.Persian END AS Word
FROM (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l CROSS JOIN (
  SELECT 0 AS Code, CAST(N'Groups' AS nvarchar(50)) AS English, CAST(N'گروه' AS nvarchar(50)) AS Persian,
    CAST(N'مجموعات' AS nvarchar(50)) AS Arabic
  UNION ALL SELECT 1, N'General', N'کل', N'عام'
  UNION ALL SELECT 2, N'Subsidiary', N'معین', N'مساعد'
  UNION ALL SELECT 3, N'Detail', N'تفصیلی', N'تحليلي'
  UNION ALL SELECT 4, N'Cost centres', N'مراکز هزینه', N'مراكز التكلفة') s;
go

-- Document headers for lists: all, sales, purchases.
CREATE VIEW FactorHeads0 AS SELECT
  f.*, f.FactorNum AS MadrakNo, 0 AS ASType, 0 AS VSType, 0 AS VVType,
  (SELECT TOP 1 k.ObjectNum FROM KindForm k WHERE k.SType = f.SType AND k.AType = f.AType) AS ObjectNum
FROM Factor f;
go

CREATE VIEW FactorHeads9 AS SELECT * FROM FactorHeads0 WHERE SType = 1 AND AType = 9;
go

CREATE VIEW FactorHeads11 AS SELECT * FROM FactorHeads0 WHERE SType = 1 AND AType = 11;
go

-- Movements of goods that have batches: MMMM is the quantity of one, FC17 the day on which it expires. The rows of a count
-- (126) keep other things in those columns. What is in the store goes by Turn: first what came back and nobody knows the batch
-- of, then batches with a day, last arrivals without one, which are a batch of their own.
CREATE VIEW BatchLine AS SELECT
  f.FacCode, f.FactorNum, f.FactorDate, f.SanadYear, f.SType, f.AType, f.VType, f.ATypeText, f.STypeText, f.VTypeText,
  f.AvalDoreh, f.RasidNum, f.FactorNum AS MadrakNo, 0 AS ASType, 0 AS VSType, 0 AS VVType,
  (SELECT TOP 1 k.ObjectNum FROM KindForm k WHERE k.SType = f.SType AND k.AType = f.AType) AS ObjectNum, f.SubjectCode,
  f.SubjectName, f.MaterialCode, m.MaterialName, m.M1 AS MaterialUnit, f.AnbarColCode, f.AnbarColName, f.FCountSign,
  CASE WHEN f.FCountSign > 0 THEN f.FCountSign END AS MMMM,
  CASE WHEN f.FCountSign > 0 AND f.HeadAType <> 126 THEN f.FC7 END AS BatchNo,
  CASE WHEN f.FCountSign > 0 AND f.HeadAType <> 126 AND LEN(f.FC8) = 10 THEN f.FC8 END AS FC17,
  CASE WHEN f.FCountSign > 0 AND f.HeadAType <> 126 AND LEN(f.FC8) = 10 THEN f.FC8 ELSE '' END AS ExpiresBy,
  CASE WHEN f.FCountSign > 0 AND f.HeadAType <> 126 AND LEN(f.FC8) = 10 THEN 1 ELSE 0 END AS HasDate,
  CASE WHEN f.HeadAType <> 126 AND LEN(f.FC8) = 10 THEN 1 WHEN f.AType IN (10, 125) THEN 0 ELSE 2 END AS Turn
FROM FactorFull f
  LEFT JOIN Material m ON m.MaterialCode = f.MaterialCode
WHERE f.FCountSign <> 0 AND f.MaterialCode IN (SELECT MaterialCode FROM FactorRow WHERE FC8 > '');
go

-- A piece with a serial number: whether it is in stock, and the document that took it out or brought it in last. Those
-- of earlier years may be gone from the books; then the piece itself knows its customer. Where users number their own
-- documents, several may have the number that the piece names: its own has it in a row.
CREATE VIEW SerialPlaces AS SELECT
  p.SerialId, p.SerialNo, p.MaterialCode, m.MaterialName, p.Mojodi, p.LastYear AS SanadYear, 1 AS SType,
  NULLIF(p.LastKind, 0) AS AType, NULLIF(p.LastNumber, 0) AS FactorNum, p.LastNumber AS MadrakNo,
  ISNULL(f.FactorDate, p.SoldOn) AS FactorDate, ISNULL(f.SubjectCode, p.SoldTo) AS SubjectCode,
  ISNULL(f.SubjectName, p.SoldToName) AS SubjectName, f.VType, f.ATypeText, f.STypeText, f.VTypeText, f.AvalDoreh,
  f.RasidNum, 0 AS ASType, 0 AS VSType, 0 AS VVType, k.ObjectNum
FROM (SELECT SerialId, SerialNo, MaterialCode,
    CASE WHEN FlagSale = 1 AND ISNULL(FlagSaleBF, 0) = 0 THEN SubjectCode_O END AS SoldTo,
    CASE WHEN FlagSale = 1 AND ISNULL(FlagSaleBF, 0) = 0 THEN SubjectName_O END AS SoldToName,
    CASE WHEN FlagSale = 1 AND ISNULL(FlagSaleBF, 0) = 0 THEN FactorDate_O END AS SoldOn,
    CASE WHEN FlagSale = 1 AND ISNULL(FlagSaleBF, 0) = 0 THEN 0 ELSE 1 END AS Mojodi,
    CASE WHEN FlagSaleBF = 1 THEN ActiveYearBF WHEN FlagSale = 1 THEN ActiveYearF ELSE ActiveYear END AS LastYear,
    CASE WHEN FlagSaleBF = 1 THEN ATypeBF WHEN FlagSale = 1 THEN ATypeF
      WHEN FactorNumK = 0 THEN 14 ELSE ATypeK END AS LastKind,
    CASE WHEN FlagSaleBF = 1 THEN FactorNumBF WHEN FlagSale = 1 THEN FactorNumF ELSE FactorNumK END AS LastNumber,
    CASE WHEN FlagSaleBF = 1 OR FlagSale = 1 THEN NULL ELSE NULLIF(PurchaseId, 0) END AS PurchaseId
  FROM Serial
  WHERE FormerNo IS NULL) p
  LEFT JOIN Material m ON m.MaterialCode = p.MaterialCode
  LEFT JOIN Factor f ON f.SanadYear = p.LastYear AND f.SType = 1 AND f.AType = p.LastKind AND f.FactorNum = p.LastNumber
    AND (NOT EXISTS (SELECT s.OtherId FROM SameNumber s WHERE s.FactorId = f.FactorId)
      OR f.FactorId = COALESCE(p.PurchaseId, (SELECT MAX(r.FactorId) FROM FactorRow r WHERE r.SanadYear = f.SanadYear
        AND r.SType = 1 AND r.AType = f.AType AND r.FactorNum = f.FactorNum AND r.FC9 = p.SerialNo), f.FactorId))
  LEFT JOIN KindForm k ON k.SType = 1 AND k.AType = p.LastKind;
go

-- Rows whose pieces have gone on since: what one took out came back or left again, or what one brought back left again. A piece
-- names its last exit and its last return alone. One that was bought back names neither until it is sold again,
-- and then perhaps a colleague's sale of the same number.
CREATE VIEW PiecesMoved AS SELECT
  r.FactorId, s.SerialNo
FROM FactorRow r
  JOIN Serial s ON s.SerialNo = r.FC9
WHERE r.FC9 > '' AND r.SType = 1 AND (r.AType IN (9, 12, 70, 123) AND (s.FlagSaleBF = 1 OR s.FactorNumF <> 0
      AND NOT (s.FactorNumF = r.FactorNum AND s.ATypeF = r.AType AND s.ActiveYearF IN (0, r.SanadYear)))
  OR r.AType IN (10, 122) AND s.FactorNumBF <> 0 AND (ISNULL(s.FlagSaleBF, 0) = 0
      OR NOT (s.FactorNumBF = r.FactorNum AND s.ATypeBF = r.AType AND s.ActiveYearBF IN (0, r.SanadYear)))
  OR (0 = CASE WHEN r.AType IN (10, 122) THEN s.FactorNumBF WHEN r.AType IN (9, 12, 70, 123) THEN s.FactorNumF END
      OR r.AType IN (9, 10, 12, 70, 122, 123) AND r.SanadYear = s.ActiveYear AND r.FactorId < s.PurchaseId)
    AND EXISTS (SELECT b.SerialId FROM Serial b WHERE b.FormerNo = s.SerialNo));
go

-- What no other piece may be called: the numbers of pieces, and what scans and typing take for an item.
CREATE VIEW TakenNumbers AS
SELECT SerialNo AS Number FROM Serial
UNION ALL SELECT MaterialCode FROM Material
UNION ALL SELECT Mokhafaf FROM Material WHERE Mokhafaf > '' UNION ALL SELECT Mokhafaf1 FROM Material WHERE Mokhafaf1 > ''
UNION ALL SELECT Mokhafaf2 FROM Material WHERE Mokhafaf2 > '' UNION ALL SELECT Mokhafaf3 FROM Material WHERE Mokhafaf3 > ''
UNION ALL SELECT Mokhafaf4 FROM Material WHERE Mokhafaf4 > '' UNION ALL SELECT Mokhafaf5 FROM Material WHERE Mokhafaf5 > ''
UNION ALL SELECT Mokhafaf6 FROM Material WHERE Mokhafaf6 > '';
go

-- Purchases whose pieces have left.
CREATE VIEW PiecesSold AS SELECT
  f.FactorId, ISNULL(s.FormerNo, s.SerialNo) AS SerialNo
FROM Factor f
  JOIN Serial s ON s.ActiveYear = f.SanadYear AND s.STypeK = f.SType AND s.ATypeK = f.AType AND s.FactorNumK = f.FactorNum
WHERE s.FactorNumF <> 0
  AND NOT EXISTS (SELECT n.FactorId FROM SameNumber n WHERE n.FactorId = f.FactorId AND n.OtherId = s.PurchaseId);
go

-- What a printed document shows of its party. Sales and receipts (1, 9, 10) tell nothing of banks and staff: sellers write
-- them, and could read their numbers and addresses so.
CREATE VIEW FactorPrint AS SELECT
  f.*, s.Address AS PAddress, s.Tel AS PTel, s.Mobile AS PMobile, s.S4 AS PMelli, s.S5 AS PEghtesadi, s.S6 AS PPosti,
  CASE WHEN f.AType = 9 THEN f.C3 END AS ByCard, CASE WHEN f.AType <> 9 THEN f.C3 END AS ByBank
FROM FactorFull f
  LEFT JOIN Subject s ON s.SubjectCode = f.SubjectCode AND (f.HeadAType NOT IN (1, 9, 10)
    OR s.SubjectCode NOT LIKE '108_%'
      AND NOT EXISTS (SELECT * FROM Dictionary o WHERE o.DicName = 'BanksKol' AND o.DicValue = s.ParentCode));
go

-- Voucher headers with state and difference.
CREATE VIEW SanadHeads AS SELECT
  h.SanadId, h.SanadYear, h.SanadNum, h.SanadDate, h.SanadNote, h.SanadKind, h.UserName,
  CASE h.SanadKind
    WHEN 3 THEN N'قطعی'
    WHEN 2 THEN N'بررسی شده'
    WHEN 1 THEN N'یادداشت'
    ELSE N'موقت'
  END AS KindText,
  ISNULL(h.SanadKind, 0) AS VoucherState,
  ISNULL(l.BedKol, 0) AS BedKol,
  ISNULL(l.BesKol, 0) AS BesKol,
  ROUND(ISNULL(l.BedKol, 0) - ISNULL(l.BesKol, 0), 6) AS Ekhtelaf
FROM Sanads h
  LEFT JOIN DocumentsLine l ON l.SanadYear = h.SanadYear AND l.SanadNum = h.SanadNum;
go

-- Voucher lines with the codes of their groups, the ground of ledgers and balances.
CREATE VIEW AccLine AS SELECT
  d.*, s.Mobile, s.CLevel0, s.CLevel1, s.CLevel2
FROM DocumentsInfo d
  LEFT JOIN Subject s ON s.SubjectCode = d.SubjectCode;
go

-- An account's movements as its bank would list them. The year's opening is none.
CREATE VIEW BankMoves AS SELECT
  DocCode, SanadYear, SanadNum, SanadDate, SubjectCode, DocNote, F8, Bedehkar, Bestankar,
  Bedehkar AS Deposit, Bestankar AS Withdrawal
FROM Documents
WHERE ISNULL(NotUse, '') <> '1' AND ISNULL(AvalDoreh, '') NOT IN ('10', '15', '44', '150');
go

-- BankMoves for older windows, which ask for the balance behind each movement, with the opening, and how many earlier movements
-- of that day have the same amounts (Repeated). Both take all lines of the account, however few are on show.
CREATE VIEW BankLine AS SELECT
  DocCode, SanadYear, SanadNum, SanadDate, SubjectCode, DocNote, F8, Bedehkar, Bestankar,
  Bedehkar AS Deposit, Bestankar AS Withdrawal,
  ROW_NUMBER() OVER (PARTITION BY SanadYear, SubjectCode, SanadDate, ISNULL(Bedehkar, 0), ISNULL(Bestankar, 0)
    ORDER BY DocCode) - 1 AS Repeated,
  ABS(ROUND(Balance, 6)) AS Mande,
  CASE WHEN ROUND(Balance, 6) < 0 THEN N'بس' ELSE N'بد' END AS Flag
FROM (SELECT DocCode, SanadYear, SanadNum, SanadDate, SubjectCode, DocNote, F8, Bedehkar, Bestankar, AvalDoreh,
    SUM(ISNULL(Bedehkar, 0) - ISNULL(Bestankar, 0)) OVER (PARTITION BY SanadYear, SubjectCode
      ORDER BY CASE WHEN AvalDoreh IN ('10', '15', '44') THEN 0 ELSE 1 END, SanadDate, DocCode) AS Balance
  FROM Documents
  WHERE ISNULL(NotUse, '') <> '1' AND ISNULL(AvalDoreh, '') <> '150') l
WHERE ISNULL(AvalDoreh, '') NOT IN ('10', '15', '44');
go

-- Debit and credit of each account, day and cost centre, read from IX_Documents_11 alone: balances join these, not the lines.
CREATE VIEW AccDay AS SELECT
  SanadYear, SubjectCode, SanadDate, AvalDoreh, SubjectFreeCode, SUM(Bedehkar) AS Bedehkar, SUM(Bestankar) AS Bestankar
FROM Documents
WHERE ISNULL(NotUse, '') <> '1'
GROUP BY SanadYear, SubjectCode, SanadDate, AvalDoreh, SubjectFreeCode;
go

-- The trial balance of the cost centres.
CREATE VIEW TarazCentres AS SELECT
  4 AS AccLevel, a.SubjectFreeCode AS AccCode, f.SubjectFreeName AS AccName, a.SubjectCode, a.SanadYear, a.SanadDate,
  a.AvalDoreh, a.Bedehkar, a.Bestankar
FROM AccDay a
  INNER JOIN SubjectFree f ON f.SubjectFreeCode = a.SubjectFreeCode;
go

-- AccDay with the name and number that the account has today, for lists of who owes what: lines that close the year empty
-- all accounts, and count for nothing there.
CREATE VIEW AccDayInfo AS SELECT
  a.*, s.SubjectName, s.Mobile
FROM AccDay a
  LEFT JOIN Subject s ON s.SubjectCode = a.SubjectCode
WHERE ISNULL(a.AvalDoreh, '') <> '150';
go

-- Cheques of the register with who paid with them: older ones don't name him, he gave them to us. IsHeld marks those that the
-- vouchers have in hand or at the bank, whatever was done since and waits to be posted.
CREATE VIEW RegisterCheques AS SELECT
  m.IDMCheck, m.F28 AS Number, m.F6 AS Due, m.F7 AS Bank, m.F8 AS BankAccount, m.F10 AS Amount,
  ISNULL(NULLIF(m.F26, ''), (SELECT TOP 1 h.F4 FROM HCheck h WHERE h.IDMCheck = m.IDMCheck ORDER BY h.IDHCheck)) AS SubjectCode,
  CASE WHEN (SELECT TOP 1 h.FlagVaziat FROM HCheck h WHERE h.IDMCheck = m.IDMCheck AND h.F30 > 0 ORDER BY h.IDHCheck DESC)
    IN (1, 3, 14) THEN 1 ELSE 0 END AS IsHeld
FROM MCheck m;
go

-- Cheques that came back unpaid stand on an account of their own. Each line there with who gave the cheque, and its due date: one
-- that takes it away again has them in the other line of its row, and those of the cheque register know their payer. Money that
-- came from that account itself names him where it pays a part (F4), and otherwise nobody. StillOwed is below zero for those of
-- a person's equal cheques that he has paid, and above zero for the lines that took these away.
CREATE VIEW BouncedLines AS SELECT
  l.DocCode, l.SanadYear, l.SanadDate, ISNULL(NULLIF(l.ChequeDue, ''), l.SanadDate) AS Due, l.Bounced, l.SubjectCode,
  SUM(SIGN(l.Bounced)) OVER (PARTITION BY l.SanadYear, ABS(l.Bounced), l.SubjectCode, l.ChequeDue)
    - SUM(SIGN(l.Bounced)) OVER (PARTITION BY l.SanadYear, l.Bounced, l.SubjectCode, l.ChequeDue ORDER BY l.SanadDate, l.DocCode)
    AS StillOwed
FROM (SELECT d.DocCode, d.SanadYear, d.SanadDate, ISNULL(d.Bedehkar, 0) - ISNULL(d.Bestankar, 0) AS Bounced,
    ISNULL(CASE WHEN d.IDMCheck > 0 THEN d.F6
      WHEN d.Bedehkar > 0 OR d.AvalDoreh = '44' THEN d.F10
      ELSE (SELECT MAX(p.F10) FROM Documents p WHERE p.RasidNum = d.RasidNum AND p.ColumnNum = d.ColumnNum AND p.SType = 3
        AND p.Bedehkar > 0 AND p.F4 <> d.SubjectCode) END, '') AS ChequeDue,
    NULLIF(CASE WHEN d.IDMCheck > 0 THEN (SELECT r.SubjectCode FROM RegisterCheques r WHERE r.IDMCheck = d.IDMCheck)
      WHEN d.Bedehkar > 0 OR d.AvalDoreh = '44' THEN d.F4
      ELSE ISNULL((SELECT MAX(p.F4) FROM Documents p WHERE p.RasidNum = d.RasidNum AND p.ColumnNum = d.ColumnNum
        AND p.SType = 3 AND p.Bedehkar > 0 AND p.F4 <> d.SubjectCode), d.F4) END, '') AS SubjectCode
  FROM Documents d
  WHERE d.SubjectCode = (SELECT MAX(o.DicValue) FROM Dictionary o WHERE o.DicName = 'AsnadB')
    AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150') l;
go

-- What people owe for them. Money that has nobody is for a cheque of that amount: each for another one, and first for those
-- that are still owed. IsLeft marks the lines that no equal one of that person takes back: cheques that lie there still, and money
-- that came for them. Nothing is joined, so that a sale needn't wait where thousands have bounced.
CREATE VIEW BouncedCheques AS SELECT
  DocCode, SanadYear, SanadDate, Bounced,
  CASE WHEN SubjectCode IS NULL THEN ISNULL(PaidDue, Due) ELSE Due END AS Due, ISNULL(SubjectCode, PaidFor) AS SubjectCode,
  CASE WHEN SubjectCode IS NULL OR Bounced * StillOwed >= 0 THEN 1 ELSE 0 END AS IsLeft
FROM (SELECT *,
    MAX(CASE WHEN Bounced > 0 THEN SubjectCode END) OVER (PARTITION BY SanadYear, ABS(Bounced), Place) AS PaidFor,
    MAX(CASE WHEN Bounced > 0 THEN Due END) OVER (PARTITION BY SanadYear, ABS(Bounced), Place) AS PaidDue
  FROM (SELECT *, ROW_NUMBER() OVER (PARTITION BY SanadYear, Bounced, CASE WHEN SubjectCode IS NULL THEN 1 ELSE 0 END
      ORDER BY CASE WHEN StillOwed < 0 THEN 1 ELSE 0 END, SanadDate, DocCode) AS Place
    FROM BouncedLines) l) p;
go

-- What each account moved by in a year, and what its owner owes for bounced cheques.
CREATE VIEW AccountSums AS SELECT
  a.SanadYear, a.SubjectCode, s.SubjectName, s.Mobile, a.SanadDate, a.Bedehkar, a.Bestankar
FROM (SELECT SanadYear, SubjectCode, MAX(SanadDate) AS SanadDate, SUM(Bedehkar) AS Bedehkar, SUM(Bestankar) AS Bestankar
    FROM Documents
    WHERE ISNULL(NotUse, '') <> '1' AND ISNULL(AvalDoreh, '') <> '150'
    GROUP BY SanadYear, SubjectCode
    UNION ALL SELECT SanadYear, SubjectCode, SanadDate, Bounced, 0 FROM BouncedCheques) a
  LEFT JOIN Subject s ON s.SubjectCode = a.SubjectCode;
go

-- What each account moved by on a day, with these cheques beside it. Lines are grouped before anything is joined, in the
-- order of IX_Documents_11.
CREATE VIEW OwedByDay AS SELECT
  a.SanadYear, a.SubjectCode, a.SanadDate, a.Bedehkar, a.Bestankar, a.Bounced, s.SubjectName, s.Mobile
FROM (SELECT SanadYear, SubjectCode, SanadDate, SUM(Bedehkar) AS Bedehkar, SUM(Bestankar) AS Bestankar, 0 AS Bounced
    FROM Documents
    WHERE ISNULL(NotUse, '') <> '1' AND ISNULL(AvalDoreh, '') <> '150'
    GROUP BY SanadYear, SubjectCode, SanadDate
    UNION ALL SELECT SanadYear, SubjectCode, SanadDate, 0, 0, Bounced FROM BouncedCheques) a
  LEFT JOIN Subject s ON s.SubjectCode = a.SubjectCode;
go

-- How much of the codes below stands for the stock: of books in cents all but the last letter.
CREATE VIEW StockLetters AS SELECT
  CASE WHEN EXISTS (SELECT DicId FROM Dictionary WHERE DicName IN ('RoundFactor', 'RoundSanad') AND DicValue > '0')
    THEN 3 ELSE 5 END AS Letters;
go

-- The template of the profit statement. Code is the beginning of account codes, or stands for the stock, in whole
-- numbers where its last letter is doubled; Mohasebeh adds up other lines by their number. All is computed with debit above zero, and lines of AType 1 change their sign.
-- Each line stands once for each language.
CREATE VIEW ProfitLines AS SELECT
  p.Line, CASE l.Lang WHEN 2 THEN p.English WHEN 3 THEN p.Arabic ELSE p.Persian END AS Sharh,
  CASE WHEN p.Code LIKE N'م _ _' THEN LEFT(p.Code, c.Letters) ELSE p.Code END AS Code, p.Mohasebeh, p.AType, l.Lang
FROM (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l CROSS JOIN StockLetters c CROSS JOIN (
  SELECT 1 AS Line, CAST('60[^23]' AS nvarchar(20)) AS Code, CAST('' AS nvarchar(50)) AS Mohasebeh, 1 AS AType,
    CAST(N'Sales' AS nvarchar(100)) AS English, CAST(N'فروش' AS nvarchar(100)) AS Persian,
    CAST(N'المبيعات' AS nvarchar(100)) AS Arabic
  UNION ALL SELECT 2, '602', '', 1, N'Sales returns', N'برگشت از فروش', N'مردودات المبيعات'
  UNION ALL SELECT 3, '603', '', 1, N'Sales discounts', N'تخفیفات فروش', N'خصم المبيعات'
  UNION ALL SELECT 4, '', '1+2+3', 1, N'Net sales', N'فروش خالص', N'صافي المبيعات'
  UNION ALL SELECT 5, N'م ا ا', '', 0, N'Opening stock', N'موجودی اول دوره', N'مخزون أول المدة'
  UNION ALL SELECT 6, '701', '', 0, N'Purchases', N'خرید', N'المشتريات'
  UNION ALL SELECT 7, '702', '', 0, N'Purchase returns', N'برگشت از خرید', N'مردودات المشتريات'
  UNION ALL SELECT 8, '703', '', 0, N'Purchase discounts', N'تخفیفات خرید', N'خصم المشتريات'
  UNION ALL SELECT 9, '70[^123]', '', 0, N'Freight and purchase costs', N'کرایه حمل و هزینه‌های خرید', N'النقل ومصاريف الشراء'
  UNION ALL SELECT 10, '7[^0]', '', 0, N'Other costs of goods', N'سایر اقلام بهای کالا', N'تكاليف أخرى للبضاعة'
  UNION ALL SELECT 11, N'م پ پ', '', 1, N'Closing stock', N'موجودی پایان دوره', N'مخزون آخر المدة'
  UNION ALL SELECT 12, '', '5+6+7+8+9+10-11', 0, N'Cost of goods sold', N'بهای کالای فروش‌رفته', N'تكلفة البضاعة المباعة'
  UNION ALL SELECT 13, '', '4+12', 1, N'Gross profit (loss)', N'سود (زیان) ناخالص', N'مجمل الربح (الخسارة)'
  UNION ALL SELECT 14, '6[^0]', '', 1, N'Other income', N'سایر درآمدها', N'إيرادات أخرى'
  UNION ALL SELECT 15, '8', '', 1, N'Expenses', N'هزینه‌ها', N'المصروفات'
  UNION ALL SELECT 16, '', '13+14+15', 1, N'Net profit (loss)', N'سود (زیان) خالص', N'صافي الربح (الخسارة)') p;
go

-- ProfitLines with a line for each kind of expense, of AType 5, and then their sum. The sum is a formula, which names the line
-- of all expenses in its old place: nobody sees that one, of AType 2.
CREATE VIEW ProfitByExpense AS SELECT
  Line, Sharh, Code, Mohasebeh, CASE Line WHEN 15 THEN 2 ELSE AType END AS AType, Lang
FROM ProfitLines WHERE Line < 16
UNION ALL SELECT 16, s.SubjectName, s.SubjectCode, '', 5, l.Lang
FROM Subject s CROSS JOIN (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l
WHERE s.SubjectCode LIKE '8%' AND s.SubjectCode = s.CLevel1 AND s.SubjectCode <> s.CLevel0
UNION ALL SELECT 17, CASE Lang WHEN 2 THEN N'Total expenses' WHEN 3 THEN N'مجموع المصروفات' ELSE N'جمع هزینه‌ها' END, '', '15', 1, Lang
FROM ProfitLines WHERE Line = 15
UNION ALL SELECT 18, Sharh, Code, Mohasebeh, AType, Lang FROM ProfitLines WHERE Line = 16;
go

-- The template of the balance sheet, in the terms of ProfitLines. Formulas take their figures from the first six lines, of
-- AType 2, which nobody sees. AType 1 are accounts of the other side and change their sign; these and those of AType 0 go
-- while they are 0. AType 3 is worked out, AType 4 a total. The stock is that of the profit statement at the day, in place of
-- account 114, which keeps the opening one; what that account and the papers of the opening stock disagree by has a line.
-- Accounts that only tell of something (90) cancel out, and count as one. Part is the heading of a line.
CREATE VIEW BalanceLines AS SELECT
  p.Line, CASE l.Lang WHEN 2 THEN p.English WHEN 3 THEN p.Arabic ELSE p.Persian END AS Sharh,
  CASE WHEN p.Line < 10 THEN CASE l.Lang WHEN 2 THEN N'Assets' WHEN 3 THEN N'الأصول' ELSE N'دارایی‌ها' END
    WHEN p.Line = 14 THEN N''
    WHEN p.Line = 10 AND p.Code < '5' THEN
      CASE l.Lang WHEN 2 THEN N'Liabilities' WHEN 3 THEN N'الالتزامات' ELSE N'بدهی‌ها' END
    ELSE CASE l.Lang WHEN 2 THEN N'Equity' WHEN 3 THEN N'حقوق الملكية' ELSE N'حقوق مالکانه' END END AS Part,
  CASE WHEN p.Code LIKE N'م _ _' THEN LEFT(p.Code, c.Letters) ELSE p.Code END AS Code, p.Mohasebeh, p.AType, l.Lang
FROM (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l CROSS JOIN StockLetters c CROSS JOIN (
  SELECT 1 AS Line, CAST('[12]' AS nvarchar(50)) AS Code, CAST('' AS nvarchar(50)) AS Mohasebeh, 2 AS AType,
    CAST('' AS nvarchar(255)) AS English, CAST('' AS nvarchar(255)) AS Persian, CAST('' AS nvarchar(255)) AS Arabic
  UNION ALL SELECT 2, '114', '', 2, '', '', ''
  UNION ALL SELECT 3, N'م پ پ', '', 2, '', '', ''
  UNION ALL SELECT 4, '[678]', '', 2, '', '', ''
  UNION ALL SELECT 5, N'م ا ا', '', 2, '', '', ''
  UNION ALL SELECT 6, '[^12678]', '', 2, '', '', ''
  UNION ALL SELECT CASE WHEN SubjectCode LIKE '[12]%' THEN 7 ELSE 10 END, SubjectCode, '',
    CASE WHEN SubjectCode LIKE '[12]%' THEN 0 ELSE 1 END, SubjectName, SubjectName, SubjectName
  FROM Subject
  WHERE SubjectCode = CLevel1 AND SubjectCode <> CLevel0 AND SubjectCode <> '114' AND SubjectCode NOT LIKE '[678]%'
    AND SubjectCode NOT LIKE '90%'
  UNION ALL SELECT 8, '', '3', 3, N'Stock', N'موجودی کالا', N'المخزون'
  UNION ALL SELECT 9, '', '1-2+3', 4, N'Total assets', N'جمع دارایی‌ها', N'مجموع الأصول'
  UNION ALL SELECT 11, '90', '', 1, N'Memorandum accounts', N'حساب‌های انتظامی', N'الحسابات النظامية'
  UNION ALL SELECT 12, '', '5-2', 0, N'Opening stock without a paper', N'موجودی اول دورهٔ بدون برگه',
    N'مخزون أول المدة بلا مستند'
  UNION ALL SELECT 13, '', '3-4-5', 3, N'Net profit (loss)', N'سود (زیان) خالص', N'صافي الربح (الخسارة)'
  UNION ALL SELECT 14, '', '3-2-4-6', 4, N'Total liabilities and equity', N'جمع بدهی‌ها و حقوق مالکانه',
    N'مجموع الالتزامات وحقوق الملكية') p;
go

-- What each customer still owes of each day's debits. Payments settle the oldest first, so his balance consists of
-- the newest. A debit below zero takes back an older one, as a payment does. Rest is the balance less newer debits. What a
-- carry-over opened has the days that it had in the old year. Lines are grouped before anything is joined, as IX_Documents_11 has them: nothing sorts them.
CREATE VIEW OpenDebts AS SELECT
  x.SanadYear, x.SubjectCode, s.SubjectName, s.Mobile, x.SanadDate AS FactorBDate, x.Balance, x.Balance - x.Later AS Rest,
  CASE WHEN x.Balance - x.Later < x.Debit THEN x.Balance - x.Later ELSE x.Debit END AS C5
FROM (SELECT d.SanadYear, d.SubjectCode, d.SanadDate, d.Debit, b.Balance,
    SUM(d.Debit) OVER (PARTITION BY d.SanadYear, d.SubjectCode ORDER BY d.SanadDate DESC, d.CarriedId) - d.Debit AS Later
  FROM (SELECT SanadYear, SubjectCode,
      SUM(CASE WHEN AvalDoreh = '150' THEN 0 ELSE ISNULL(Bedehkar, 0) - ISNULL(Bestankar, 0) END) AS Balance
    FROM Documents WHERE SubjectCode >= '103' AND SubjectCode < '104' AND ISNULL(NotUse, '') <> '1'
    GROUP BY SanadYear, SubjectCode) b
    INNER JOIN (SELECT l.SanadYear, l.SubjectCode, l.SanadDate, 0 AS CarriedId, SUM(l.Bedehkar) AS Debit
      FROM Documents l
      WHERE l.SubjectCode >= '103' AND l.SubjectCode < '104' AND l.Bedehkar > 0 AND ISNULL(l.NotUse, '') <> '1'
        AND (ISNULL(l.AvalDoreh, '') <> '44'
          OR NOT EXISTS (SELECT c.Id FROM CarriedDebt c WHERE c.SubjectCode = l.SubjectCode AND c.SanadYear = l.SanadYear))
      GROUP BY l.SanadYear, l.SubjectCode, l.SanadDate
      UNION ALL SELECT SanadYear, SubjectCode, DebtDate, Id, Amount FROM CarriedDebt) d
      ON d.SanadYear = b.SanadYear AND d.SubjectCode = b.SubjectCode
  WHERE b.Balance > 0) x
  LEFT JOIN Subject s ON s.SubjectCode = x.SubjectCode
WHERE x.Balance > x.Later;
go

-- OpenDebts, and what customers owe for bounced cheques since their due dates. Money on an account pays for its cheques, the
-- oldest first, though they haven't been given back yet. Where a cheque was given back that money on the account of bounced
-- ones had paid, that money pays what his account owes for it.
CREATE VIEW AgedDebts AS SELECT
  o.SanadYear, o.SubjectCode, o.SubjectName, o.FactorBDate,
  CASE WHEN o.Rest + ISNULL(p.Paid, 0) < o.C5 THEN o.Rest + ISNULL(p.Paid, 0) ELSE o.C5 END AS C5
FROM OpenDebts o
  LEFT JOIN (SELECT SanadYear, SubjectCode, SUM(Bounced) AS Paid FROM BouncedCheques
    GROUP BY SanadYear, SubjectCode HAVING SUM(Bounced) < 0) p ON p.SanadYear = o.SanadYear AND p.SubjectCode = o.SubjectCode
WHERE o.Rest + ISNULL(p.Paid, 0) > 0
UNION ALL SELECT c.SanadYear, c.SubjectCode, s.SubjectName, c.Due, CASE WHEN c.Rest < c.Debit THEN c.Rest ELSE c.Debit END
FROM (SELECT SanadYear, SubjectCode, Due, Debit, SUM(Change) OVER (PARTITION BY SanadYear, SubjectCode)
      - SUM(Debit) OVER (PARTITION BY SanadYear, SubjectCode ORDER BY Due DESC) + Debit AS Rest
    FROM (SELECT SanadYear, SubjectCode, Due, CASE WHEN SUM(Bounced) > 0 THEN SUM(Bounced) ELSE 0 END AS Debit,
        SUM(Bounced) AS Change
      FROM BouncedCheques WHERE SubjectCode >= '103' AND SubjectCode < '104'
      GROUP BY SanadYear, SubjectCode, Due
      UNION ALL SELECT SanadYear, SubjectCode, '', 0, SUM(Bedehkar) - SUM(Bestankar) FROM Documents
      WHERE SubjectCode IN (SELECT SubjectCode FROM BouncedCheques) AND ISNULL(NotUse, '') <> '1'
        AND ISNULL(AvalDoreh, '') <> '150'
      GROUP BY SanadYear, SubjectCode HAVING SUM(Bedehkar) < SUM(Bestankar)) d) c
  LEFT JOIN Subject s ON s.SubjectCode = c.SubjectCode
WHERE c.Rest > 0 AND c.Debit > 0;
go

-- Trial balance by group, general, subsidiary and detail account. The level's name is looked up once an account, not once a day.
CREATE VIEW Taraz0 AS SELECT
  0 AS AccLevel, s.AccCode, s.AccName, a.SanadYear, a.SanadDate, a.AvalDoreh, a.SubjectFreeCode, a.Bedehkar,
  a.Bestankar
FROM AccDay a
  LEFT JOIN (SELECT l.SubjectCode, l.CLevel0 AS AccCode, g.SubjectName AS AccName
             FROM Subject l LEFT JOIN Subject g ON g.SubjectCode = l.CLevel0) s ON s.SubjectCode = a.SubjectCode;
go

CREATE VIEW Taraz1 AS SELECT
  1 AS AccLevel, s.AccCode, s.AccName, a.SanadYear, a.SanadDate, a.AvalDoreh, a.SubjectFreeCode, a.Bedehkar,
  a.Bestankar
FROM AccDay a
  LEFT JOIN (SELECT l.SubjectCode, l.CLevel1 AS AccCode, g.SubjectName AS AccName
             FROM Subject l LEFT JOIN Subject g ON g.SubjectCode = l.CLevel1) s ON s.SubjectCode = a.SubjectCode;
go

CREATE VIEW Taraz2 AS SELECT
  2 AS AccLevel, s.AccCode, s.AccName, a.SanadYear, a.SanadDate, a.AvalDoreh, a.SubjectFreeCode, a.Bedehkar,
  a.Bestankar
FROM AccDay a
  LEFT JOIN (SELECT l.SubjectCode, l.CLevel2 AS AccCode, g.SubjectName AS AccName
             FROM Subject l LEFT JOIN Subject g ON g.SubjectCode = l.CLevel2) s ON s.SubjectCode = a.SubjectCode;
go

-- The accounts that have lines, each with its level: 1 for a group, 4 for a detail account. What an account had before it was
-- split stands below its total, as the accounts that it was split into do. EXISTS asks an index for the accounts below; a join with
-- all parents would be searched through for every day of every account.
CREATE VIEW TarazLevels AS SELECT
  a.SubjectCode, s.SubjectName, a.SanadYear, a.SanadDate, a.AvalDoreh, a.Bedehkar, a.Bestankar,
  CASE s.SubjectCode WHEN s.CLevel0 THEN 1 WHEN s.CLevel1 THEN 2 WHEN s.CLevel2 THEN 3 ELSE 4 END
    + CASE WHEN EXISTS (SELECT b.SubjectCode FROM Subject b WHERE b.ParentCode = s.SubjectCode) THEN 1 ELSE 0 END AS AccLevel
FROM AccDay a
  LEFT JOIN Subject s ON s.SubjectCode = a.SubjectCode;
go

CREATE VIEW Taraz3 AS SELECT
  3 AS AccLevel, a.SubjectCode AS AccCode, s.SubjectName AS AccName, a.SanadYear, a.SanadDate, a.AvalDoreh,
  a.SubjectFreeCode, a.Bedehkar, a.Bestankar
FROM AccDay a
  LEFT JOIN Subject s ON s.SubjectCode = a.SubjectCode;
go

-- Stock in and out in the debit and credit columns, so that running balances work on goods as well. DocForm and DocKind
-- find the document, also by a row of another kind. Services move no stock, but their purchases and sales are told. Year, date
-- and key are the row's own: IX_FactorRow_2 has them in the order of the list, and to sort all goods takes longer than the rest.
-- An invoice's price of 0 is a gift; a transfer has none.
CREATE VIEW KalaLine AS SELECT
  f.FacCode, f.FactorNum, f.RowDate AS FactorDate, f.RowYear AS SanadYear, f.SType, f.AType, f.VType, f.ATypeText, f.STypeText, f.VTypeText,
  f.AvalDoreh, f.RasidNum, f.FactorNum AS MadrakNo, 0 AS ASType, 0 AS VSType, 0 AS VVType,
  (SELECT TOP 1 k.ObjectNum FROM KindForm k WHERE k.SType = f.SType AND k.AType = f.AType) AS ObjectNum, f.SubjectCode,
  f.SubjectName, f.MaterialCode, m.MaterialName, m.M1 AS MaterialUnit, f.AnbarColCode AS AnbarColCodeF, f.AnbarColName,
  CASE WHEN f.Fi <> 0 OR f.AType IN (9, 10, 11, 12) THEN f.Fi END AS Fi, f.HeadAType AS DocKind,
  (SELECT TOP 1 k.ObjectNum FROM KindForm k WHERE k.SType = f.SType AND k.AType = f.HeadAType) AS DocForm,
  CASE WHEN f.FCountSign > 0 THEN f.FCountSign ELSE 0 END AS Bedehkar,
  CASE WHEN f.FCountSign < 0 THEN -f.FCountSign ELSE 0 END AS Bestankar
FROM FactorFull f
  LEFT JOIN Material m ON m.MaterialCode = f.MaterialCode
WHERE f.FCountSign <> 0 OR (f.SType = 1 AND f.AType IN (9, 10, 11, 12)
  AND EXISTS (SELECT s.Codes FROM Services s WHERE f.MaterialCode LIKE s.Codes));
go

-- Lists of sums by item look its name up here, once: to group by that, too, would take as long as the sums.
CREATE VIEW ItemNames AS SELECT
  MaterialCode, MaterialName, M1 AS MaterialUnit,
  CASE WHEN EXISTS (SELECT s.Codes FROM Services s WHERE Material.MaterialCode LIKE s.Codes) THEN 1 ELSE 0 END AS IsService
FROM Material;
go

-- KalaLine for balances: only columns that IX_FactorRow_8 alone can give. The names stand in selects of their own,
-- which sums never run; a join would look up the item of each row.
CREATE VIEW KalaMoves AS SELECT
  r.SanadYear, r.FactorDate, r.MaterialCode,
  (SELECT TOP 1 m.MaterialName FROM Material m WHERE m.MaterialCode = r.MaterialCode) AS MaterialName,
  (SELECT TOP 1 m.M1 FROM Material m WHERE m.MaterialCode = r.MaterialCode) AS MaterialUnit, r.AnbarColCode AS AnbarColCodeF,
  CASE WHEN r.FCountSign > 0 THEN r.FCountSign ELSE 0 END AS Bedehkar,
  CASE WHEN r.FCountSign < 0 THEN -r.FCountSign ELSE 0 END AS Bestankar
FROM FactorRow r
WHERE r.FCountSign <> 0;
go

-- What the charges and discount of an invoice add to its sum, and the VAT that nobody gives back. Extra / InvoiceSum is the
-- share of its goods by their prices, and ExtraOfServices / InvoiceSum that of its services: freight and customs (Charges) were
-- paid for goods, where it has any. Its rows are read only where it has charges, and summed only if one is a service.
CREATE VIEW InvoiceExtras AS SELECT
  Invoice, InvoiceSum, Others, Charges,
  Others + CASE WHEN Charges = 0 THEN 0
    WHEN EXISTS (SELECT r.FacCode FROM FactorRow r
      WHERE r.FactorId = Invoice AND r.MaterialCode LIKE (SELECT TOP 1 s.Codes FROM Services s))
    THEN Charges * ISNULL(InvoiceSum / (SELECT NULLIF(SUM(r.Price), 0) FROM FactorRow r
      WHERE r.FactorId = Invoice AND ISNULL(r.MaterialCode, '') NOT LIKE (SELECT TOP 1 s.Codes FROM Services s)), 1)
    ELSE Charges END AS Extra,
  Others + CASE WHEN Charges = 0 OR EXISTS (SELECT r.FacCode FROM FactorRow r
    WHERE r.FactorId = Invoice AND r.Price <> 0 AND ISNULL(r.MaterialCode, '') NOT LIKE (SELECT TOP 1 s.Codes FROM Services s)) THEN 0
    ELSE Charges END AS ExtraOfServices
FROM (SELECT FactorId AS Invoice, SumFactor AS InvoiceSum, ISNULL(Hazineh, 0) AS Charges,
    ISNULL(VatCost, 0) - ISNULL(NULLIF(Takhfif, 0), ISNULL(T0, 0)) AS Others
  FROM Factor) f;
go

-- What each movement paid for its goods and what it took for them, after discounts, and the units bought, sold (T1) and moved: the
-- stock's value at both ends tells what those cost that left. What is made of others takes over their cost. Services are
-- never there: they cost what was paid. Most rows are sales, so each CASE asks for these first. ISNULL changes no date, but keeps
-- the server from looking for the days of a period by another index, and reading all of their rows. Some
-- shops sign a row of any quantity as one piece.
CREATE VIEW ItemTrade AS SELECT
  r.SanadYear, r.FactorDate, r.MaterialCode,
  (SELECT TOP 1 m.MaterialName FROM Material m WHERE m.MaterialCode = r.MaterialCode) AS MaterialName,
  (SELECT TOP 1 m.M1 FROM Material m WHERE m.MaterialCode = r.MaterialCode) AS MaterialUnit,
  CASE r.AType WHEN 9 THEN 0 WHEN 14 THEN r.Price WHEN 113 THEN r.Price
    WHEN 11 THEN r.Net WHEN 111 THEN r.Net WHEN 159 THEN r.Net
    WHEN 12 THEN -r.Net WHEN 70 THEN -r.Price ELSE 0 END AS Bedehkar,
  CASE r.AType WHEN 9 THEN r.Net WHEN 45 THEN r.Net WHEN 59 THEN r.Net WHEN 69 THEN r.Net WHEN 191 THEN r.Net
    WHEN 459 THEN r.Net WHEN 669 THEN r.Net WHEN 10 THEN -r.Net ELSE 0 END AS Bestankar,
  CASE r.AType WHEN 9 THEN r.FCount WHEN 45 THEN r.FCount WHEN 59 THEN r.FCount WHEN 69 THEN r.FCount
    WHEN 191 THEN r.FCount WHEN 459 THEN r.FCount WHEN 669 THEN r.FCount WHEN 10 THEN -r.FCount END AS T1,
  CASE r.AType WHEN 9 THEN 0 WHEN 11 THEN r.FCount WHEN 111 THEN r.FCount WHEN 159 THEN r.FCount WHEN 12 THEN -r.FCount
    ELSE 0 END AS Bought,
  CASE r.AType WHEN 9 THEN -r.FCount ELSE SIGN(r.FCountSign) * ABS(r.FCount) END AS Moved
FROM (SELECT i.SanadYear, ISNULL(i.FactorDate, NULL) AS FactorDate, i.MaterialCode, i.AType, i.Price, i.FCount, i.FCountSign,
        CASE WHEN h.Share IS NULL THEN i.Price
          WHEN h.Share <> h.OfServices AND i.MaterialCode LIKE (SELECT TOP 1 s.Codes FROM Services s) THEN i.Price + i.Price * h.OfServices
          ELSE i.Price + i.Price * h.Share END AS Net
      FROM FactorRow i LEFT JOIN (
        -- Few invoices have any. DISTINCT makes a short table of them: each row would look its invoice up in the long one.
        SELECT DISTINCT Invoice, Extra / InvoiceSum AS Share, ExtraOfServices / InvoiceSum AS OfServices FROM InvoiceExtras
        WHERE (Others <> 0 OR Charges <> 0) AND InvoiceSum <> 0) h ON h.Invoice = i.FactorId) r
WHERE r.FCountSign <> 0 OR r.MaterialCode LIKE (SELECT TOP 1 s.Codes FROM Services s);
go

-- Freight, customs and other costs of goods as the profit statement has them, less what purchases have named of them: that stands
-- in ItemTrade already. Below 0, a carrier's bill is an item of its own there, or isn't booked yet.
CREATE VIEW FreightBesideItems AS SELECT
  SanadYear, SanadDate AS FactorDate, '' AS MaterialCode, '' AS MaterialName, '' AS MaterialUnit,
  ISNULL(Bedehkar, 0) - ISNULL(Bestankar, 0) AS Cost
FROM Documents
WHERE SubjectCode >= '7' AND SubjectCode < '8' AND SubjectCode NOT LIKE '70[123]%' AND ISNULL(NotUse, '') <> '1'
  AND ISNULL(AvalDoreh, '') <> '150'
UNION ALL SELECT SanadYear, FactorDate, '', '', '', CASE AType WHEN 12 THEN Hazineh ELSE -Hazineh END
FROM Factor
WHERE SType = 1 AND AType IN (11, 12, 111, 159) AND Hazineh <> 0 AND SumFactor <> 0;
go

-- Where the last movement left each received cheque. One that a paper of collected cheques only took to the bank's cheques
-- is at the bank, and so is one that last year left there. One that bounced last year has bounced.
CREATE VIEW ChequePlaces AS SELECT
  c.SanadYear, c.F8, c.F8 AS FC16, c.F7 AS FC12, c.F9 AS FC13, c.F10 AS FC14, c.F4 AS FC10, p.SubjectName AS FC11,
  c.Bedehkar AS Price, c.SubjectCode AS FC7, h.SubjectName AS FC8, '' AS FC3, '' AS FC5, '' AS FC6, '' AS FacCode,
  CASE WHEN c.AType IN (5, 14) AND h.ParentCode = (SELECT MAX(o.DicValue) FROM Dictionary o WHERE o.DicName = 'AsnadD') THEN 3
    WHEN c.AType = 14 AND c.SubjectCode = (SELECT MAX(o.DicValue) FROM Dictionary o WHERE o.DicName = 'AsnadB') THEN 8
    ELSE c.AType END AS ChequeState, c.F4 AS SubjectCode
FROM ChkDList c
  LEFT JOIN Subject p ON p.SubjectCode = c.F4
  LEFT JOIN Subject h ON h.SubjectCode = c.SubjectCode;
go

-- Cheques still with us or at our bank (one range of codes, which an index finds), and what can still be paid of them; ChequeRowsP: issued ones not yet
-- paid, by the account that the paying paper names: two banks may have given out the same
-- number. Of one bank's, payee and amount tell which was paid. ChequeRowsBack: those that may come back unpaid, also from the bank that credited them or from somebody we passed
-- them on to.
CREATE VIEW ChequeRows AS SELECT *, CASE ChequeState WHEN 8 THEN 0 ELSE Price END AS StillDue FROM ChequePlaces
WHERE FC7 >= '104' AND FC7 < '106';
go

CREATE VIEW ChequeRowsBack AS SELECT * FROM ChequePlaces WHERE ChequeState <> 7 AND ChequeState <> 8;
go

-- What people's cheques are worth that may stay unpaid, or have bounced: a credit limit may count it beside the balance. Cheques
-- of the register belong to no year.
CREATE VIEW UnpaidCheques AS SELECT SanadYear, FC10, Price FROM ChequeRows
  WHERE FC7 <> (SELECT MAX(o.DicValue) FROM Dictionary o WHERE o.DicName = 'AsnadB')
UNION ALL SELECT NULL, SubjectCode, Amount FROM RegisterCheques WHERE IsHeld = 1
UNION ALL SELECT SanadYear, SubjectCode, Bounced FROM BouncedCheques;
go

-- The lines that brought a cheque, also one of ours, into their account.
CREATE VIEW ChequeArrivals AS SELECT
  DocCode, SanadYear, SType, RasidNum, SubjectCode, F8, F7 AS Bank, F9 AS BankAccount, ISNULL(F10, '') AS Due,
  ISNULL(F4, '') AS Party, Bedehkar + Bestankar AS Amount
FROM Documents
WHERE ((SType = 3 AND Bedehkar > 0) OR (SType = 5 AND (AType = 18 OR AType = 14) AND Bestankar > 0))
  AND ISNULL(NotUse, '') <> '1' AND ISNULL(IDMCheck, 0) = 0;
go

-- One that came back may have gone out again: of those that look the same, as many are open as weren't paid.
CREATE VIEW ChequeRowsP AS SELECT
  c.SanadYear, c.F8, c.F8 AS FC16, c.F7 AS FC12, c.F9 AS FC13, c.F10 AS FC14, c.F4 AS FC10, p.SubjectName AS FC11,
  c.Bestankar AS Price, c.SubjectCode AS FC7, h.SubjectName AS FC8, '' AS FC3, '' AS FC5, '' AS FC6, '' AS FacCode,
  c.AType AS ChequeState, c.F4 AS SubjectCode, c.Bestankar AS StillDue
FROM Documents c
  LEFT JOIN Subject p ON p.SubjectCode = c.F4
  LEFT JOIN Subject h ON h.SubjectCode = c.SubjectCode
WHERE c.SType = 5 AND (c.AType = 18 OR c.AType = 14) AND c.Bestankar > 0 AND ISNULL(c.NotUse, '') <> '1'
  AND ISNULL(c.IDMCheck, 0) = 0
  AND (SELECT COUNT(*) FROM Documents n WHERE n.SType = 5 AND (n.AType = 20 OR n.AType = 7) AND n.F8 = c.F8
  AND ISNULL(n.F10, '') = ISNULL(c.F10, '') AND ISNULL(n.NotUse, '') <> '1'
  AND ISNULL((SELECT MAX(r.Account) FROM StoredCheques r WHERE r.Number = n.F8 AND r.SanadYear = n.SanadYear AND r.SType = 5
    AND r.RasidNum = n.RasidNum AND r.RasidNum <> 0), c.SubjectCode) = c.SubjectCode
  AND ((ISNULL(n.F4, '') = ISNULL(c.F4, '') AND n.Bedehkar + n.Bestankar = c.Bestankar)
    OR NOT EXISTS (SELECT o.DocCode FROM ChequeArrivals o WHERE o.F8 = n.F8 AND o.SType = 5 AND o.Due = ISNULL(n.F10, '')
      AND o.SubjectCode = c.SubjectCode AND o.Party = ISNULL(n.F4, '') AND o.Amount = n.Bedehkar + n.Bestankar)))
  <= (SELECT COUNT(*) FROM ChequeArrivals o WHERE o.F8 = c.F8 AND o.SType = 5 AND o.Due = ISNULL(c.F10, '')
    AND o.SubjectCode = c.SubjectCode AND o.Party = ISNULL(c.F4, '') AND o.Amount = c.Bestankar AND o.DocCode < c.DocCode);
go

-- Receipts and issues. Origin, the party and the amount, tells cheques apart that look the same.
CREATE VIEW ChequeEntries AS SELECT
  SanadYear, SType, Number AS FC16, ISNULL(Party, '') AS Drawer, ISNULL(Amount, 0) AS Amount, Looks,
  ISNULL(Party, '') + '|' + CAST(CAST(ISNULL(Amount, 0) AS bigint) AS nvarchar(20)) AS Origin
FROM StoredCheques
WHERE IsEntry = 1;
go

-- The rows of cheque papers, each with the origin of its cheque. A later paper's is that of the cheque which it fits best, as in
-- ChequeLines.
CREATE VIEW ChequePapers AS SELECT
  r.FacCode, r.FactorId, r.SanadYear, r.SType, r.AType, r.Number AS FC16, ISNULL(r.Due, '') AS FC14, r.Amount AS Price, r.Looks,
  1 - r.IsEntry AS Turn,
  CASE r.IsEntry WHEN 1 THEN r.Party ELSE r.Account END AS LeftAccount,
  CASE r.IsEntry WHEN 1 THEN r.Account ELSE r.Party END AS NewAccount,
  CASE r.IsEntry WHEN 1
    THEN ISNULL(r.Party, '') + '|' + CAST(CAST(ISNULL(r.Amount, 0) AS bigint) AS nvarchar(20))
    ELSE COALESCE(
      (SELECT MIN(o.Origin) FROM ChequeEntries o WHERE o.FC16 = r.Number AND o.SanadYear = r.SanadYear AND o.SType = r.SType
        AND o.Looks = r.Looks AND o.Drawer = r.Drawer AND o.Amount = r.Amount),
      (SELECT MIN(d.Origin) FROM ChequeOrigins d WHERE d.F8 = r.Number AND d.SanadYear = r.SanadYear AND d.SType = r.SType
        AND d.AvalDoreh = '44' AND d.Looks = r.Looks AND d.F4 = r.Drawer),
      (SELECT MIN(o.Origin) FROM ChequeEntries o WHERE o.FC16 = r.Number AND o.SanadYear = r.SanadYear AND o.SType = r.SType
        AND o.Looks = r.Looks AND o.Amount = r.Amount),
      (SELECT MIN(o.Origin) FROM ChequeEntries o WHERE o.FC16 = r.Number AND o.SanadYear = r.SanadYear AND o.SType = r.SType
        AND o.Looks = r.Looks AND o.Drawer = r.Drawer),
      (SELECT MIN(o.Origin) FROM ChequeEntries o WHERE o.FC16 = r.Number AND o.SanadYear = r.SanadYear AND o.SType = r.SType
        AND o.Looks = r.Looks),
      (SELECT MIN(d.Origin) FROM ChequeOrigins d WHERE d.F8 = r.Number AND d.SanadYear = r.SanadYear AND d.SType = r.SType
        AND d.AvalDoreh = '44' AND d.Looks = r.Looks),
      '') END AS Origin
FROM StoredCheques r;
go

-- The way of a cheque. A receipt or an issue brings it from the header's account into that of its row (FC7); each later step
-- takes it from there into the header's. Turn and FactorId order the steps, first what brings a cheque: the paper that takes
-- it may be older. Dates don't, or a paper with a wrong one could be neither corrected nor deleted. FirstAccount is where the
-- way begins, which is the opening's for a cheque of last year.
CREATE VIEW ChequeSteps AS SELECT
  r.FactorId, r.SanadYear, r.SType, r.AType, r.FC16, r.FC14, r.Price,
  r.FC16 + '|' + r.Looks + '|' + r.Origin AS Cheque, r.Turn, r.LeftAccount, r.NewAccount,
  ISNULL((SELECT MIN(d.SubjectCode) FROM ChequeOrigins d WHERE d.F8 = r.FC16 AND d.SanadYear = r.SanadYear
      AND d.SType = r.SType AND d.AvalDoreh = '44' AND d.Looks = r.Looks AND d.Origin = r.Origin),
    (SELECT TOP 1 o.LeftAccount FROM ChequePapers o WHERE o.FC16 = r.FC16 AND o.SanadYear = r.SanadYear
      AND o.SType = r.SType AND o.Looks = r.Looks AND o.Origin = r.Origin ORDER BY o.Turn, o.FactorId)) AS FirstAccount
FROM ChequePapers r;
go

-- Steps by which a cheque leaves an account more often than it came there. (Two receipts may be of two that look the same.)
-- Arrived is 0 where no line has brought one of that amount and due date there: the save tells what the books have.
CREATE VIEW ChequesTwice AS SELECT
  r.FactorId, r.FC16, 1 AS Arrived, 0 AS SType, 0 AS AType, '' AS FC12, '' AS FC13, '' AS FC14, '' AS FC7, '' AS FC10, 0 AS Price
FROM ChequeSteps r
WHERE r.AType NOT IN (1, 14, 18)
  AND (SELECT COUNT(*) FROM ChequeSteps o WHERE o.FC16 = r.FC16 AND o.SanadYear = r.SanadYear AND o.SType = r.SType
         AND o.Cheque = r.Cheque AND o.LeftAccount = r.LeftAccount) > 1
  AND (SELECT COUNT(*) FROM ChequeSteps o WHERE o.FC16 = r.FC16 AND o.SanadYear = r.SanadYear AND o.SType = r.SType
         AND o.Cheque = r.Cheque AND o.LeftAccount = r.LeftAccount)
    > (SELECT COUNT(*) FROM ChequeSteps o WHERE o.FC16 = r.FC16 AND o.SanadYear = r.SanadYear AND o.SType = r.SType
         AND o.Cheque = r.Cheque AND o.NewAccount = r.LeftAccount)
      + CASE WHEN r.LeftAccount = r.FirstAccount THEN 1 ELSE 0 END
UNION ALL SELECT
  r.FactorId, r.Number, 0, r.SType, r.AType, r.Bank, r.BankAccount, r.Due, r.Account, r.Drawer, r.Amount
FROM StoredCheques r
WHERE r.IsEntry = 0
  AND NOT EXISTS (SELECT b.DocCode FROM ChequeArrivals b WHERE b.F8 = r.Number AND b.SanadYear = r.SanadYear
    AND b.SType = r.SType AND b.SubjectCode = r.Account AND b.Due = ISNULL(r.Due, '') AND ABS(b.Amount - r.Amount) < 0.01);
go

-- Steps whose cheque has gone on since: it left their account as often as it had come there by then. FC16 is what the user
-- reads, with the paper that took it from there last.
CREATE VIEW ChequesMoved AS SELECT
  r.FactorId, r.FC16 + ISNULL(': ' + (SELECT TOP 1
      ISNULL((SELECT MAX(k.Word) FROM KindWords k JOIN BookWords b ON b.Lang = k.Lang
        WHERE k.Code = CAST(p.AType AS nvarchar(10))), '') + ' ' + CAST(p.FactorNum AS nvarchar(20)) + ' - ' + ISNULL(p.SubjectName, '')
    FROM ChequeSteps o JOIN Factor p ON p.FactorId = o.FactorId WHERE o.FC16 = r.FC16 AND o.SanadYear = r.SanadYear
      AND o.SType = r.SType AND o.Cheque = r.Cheque AND o.LeftAccount = r.NewAccount AND o.FactorId <> r.FactorId
    ORDER BY o.FactorId DESC), '') AS FC16, r.FC14, r.Price, r.NewAccount
FROM ChequeSteps r
WHERE (SELECT COUNT(*) FROM ChequeSteps o WHERE o.FC16 = r.FC16 AND o.SanadYear = r.SanadYear AND o.SType = r.SType
         AND o.Cheque = r.Cheque AND o.LeftAccount = r.NewAccount)
    >= (SELECT COUNT(*) FROM ChequeSteps o WHERE o.FC16 = r.FC16 AND o.SanadYear = r.SanadYear AND o.SType = r.SType
         AND o.Cheque = r.Cheque AND o.NewAccount = r.NewAccount
         AND (o.Turn < r.Turn OR (o.Turn = r.Turn AND o.FactorId <= r.FactorId)))
      + CASE WHEN r.NewAccount = r.FirstAccount THEN 1 ELSE 0 END;
go

-- Sales and their returns by month, without VAT. Sales and Returned are after discounts, as older forms show them.
CREATE VIEW SalesByMonth AS SELECT
  SanadYear, LEFT(FactorDate, 7) AS SaleMonth, LEFT(FactorDate, 7) + '/01' AS MonthStart,
  SUM(CASE WHEN AType = 9 THEN 1 ELSE 0 END) AS Invoices,
  SUM(CASE WHEN AType = 9 THEN SumFactor - ISNULL(T0, 0) ELSE 0 END) AS Sales,
  SUM(CASE WHEN AType = 10 THEN SumFactor - ISNULL(T0, 0) ELSE 0 END) AS Returned,
  SUM(CASE WHEN AType = 9 THEN SumFactor ELSE 0 END) AS GrossSales,
  SUM(CASE WHEN AType = 10 THEN SumFactor ELSE 0 END) AS GrossReturned,
  SUM(CASE WHEN AType = 9 THEN ISNULL(T0, 0) ELSE -ISNULL(T0, 0) END) AS Discounts,
  SUM(CASE WHEN AType = 9 THEN SumFactor - ISNULL(T0, 0) ELSE ISNULL(T0, 0) - SumFactor END) AS NetSales
FROM Factor
WHERE SType = 1 AND (AType = 9 OR AType = 10)
GROUP BY SanadYear, LEFT(FactorDate, 7);
go
