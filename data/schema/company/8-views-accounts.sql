-- Views of vouchers and coded tables.

-- With how many decimals amounts are booked. Most shops have none. Vouchers have those of the documents, or cents would
-- be lost between them.
CREATE VIEW AmountDecimals AS
  SELECT ISNULL(MAX(CASE DicName WHEN 'RoundFactor' THEN d.Decimals END), 0) AS InDocuments,
    ISNULL(MAX(d.Decimals), 0) AS InVouchers,
    CASE WHEN MAX(CASE DicName WHEN 'RoundFactor' THEN d.Decimals END) > 0 THEN 0 ELSE 1 END AS IsCut  -- documents cut whole amounts
  FROM (SELECT DicName, CASE WHEN DicValue IN ('1', '2', '3', '4') THEN CAST(DicValue AS int) END AS Decimals
    FROM Dictionary WHERE DicName IN ('RoundFactor', 'RoundSanad')) d
go

-- What views write into descriptions and messages, in the language of the books.
CREATE VIEW BookWords AS SELECT
  CASE o.Lang WHEN '2' THEN 2 WHEN '3' THEN 3 ELSE 1 END AS Lang,
  CASE o.Lang WHEN '2' THEN N'Sale invoice ' WHEN '3' THEN N'فاتورة بيع ' ELSE N'فاکتور فروش ' END AS SaleInvoice,
  CASE o.Lang WHEN '2' THEN N'Received cheque ' WHEN '3' THEN N'قبض شيك ' ELSE N'دریافت چک ' END AS ReceivedCheque,
  CASE o.Lang WHEN '2' THEN N' due ' WHEN '3' THEN N' استحقاق ' ELSE N' سررسید ' END AS Due,
  CASE o.Lang WHEN '2' THEN N'Dear ' WHEN '3' THEN N'عزيزنا العميل ' ELSE N'مشتری گرامی ' END AS Dear,
  CASE o.Lang WHEN '2' THEN N', you owe us ' WHEN '3' THEN N'، رصيدكم المدين ' ELSE N'، مانده بدهی شما ' END AS YouOwe,
  CASE o.Lang WHEN '2' THEN CASE o.Money WHEN N'ریال' THEN N' rials. ' WHEN N'تومان' THEN N' tomans. '
      ELSE N' ' + o.Money + N'. ' END
    WHEN '3' THEN N' ' + REPLACE(o.Money, N'ریال', N'ريال') + N'. ' ELSE N' ' + o.Money + N' است. ' END AS OfMoney,
  CASE o.Lang WHEN '2' THEN N', your order ' WHEN '3' THEN N'، طلبكم رقم ' ELSE N'، سفارش شماره ' END AS YourOrder,
  CASE o.Lang WHEN '2' THEN N' is ready. ' WHEN '3' THEN N' جاهز للاستلام. ' ELSE N' شما آماده تحویل است. ' END AS IsReady
FROM (SELECT MAX(CASE DicName WHEN 'BooksLanguage' THEN DicValue END) AS Lang,
    ISNULL(NULLIF(MAX(CASE DicName WHEN 'Rial' THEN DicValue END), ''), N'ریال') AS Money
  FROM Dictionary WHERE DicName IN ('BooksLanguage', 'Rial')) o
go

-- Every voucher line in use. Lines retired by a re-posting (NotUse "1") are left out, here and in all balances. F1 and F30
-- may hold what ISNUMERIC takes for a number though nothing can convert it: '1,000', '-'.
CREATE VIEW DocumentsInfo AS SELECT
  d.DocCode, d.SanadYear, d.SanadNum, d.SanadOrder, d.SanadDate, d.SanadYearC, d.SanadNumC, d.SanadNumNew,
  CASE WHEN ISNULL(d.AnbarColCode, '') <> '' THEN d.AnbarColCode ELSE (SELECT MIN(r.AnbarColCode) FROM Factor f
    INNER JOIN FactorRow r ON r.FactorId = f.FactorId WHERE f.RasidNum = d.RasidNum
    AND d.RasidNum <> 0) END AS AnbarColCode,
  d.SubjectCode,
  ISNULL(NULLIF(d.SubjectName, ''), s.SubjectName) AS SubjectName,
  d.SubjectFreeCode, d.SubjectFreeName, d.SubjectFree2Code, d.SubjectFree2Name, d.ProjectCode, d.DocNote, d.DocNoteR,
  d.Bedehkar, d.Bestankar, d.BedehkarEx, d.BestankarEx, d.Mablagh, d.MablaghG, d.ExchangeName, d.ExchangeCode,
  d.ExchangeCodeS, d.ArzMab1, d.ArzMab2, d.ArzMab3, d.ArzMab4, d.ArzMab5, d.ArzMab6, d.ArzMab7, d.ArzMab8,
  d.ArzMabEx1, d.ArzMabEx2, d.ArzMabEx3, d.ArzMabEx4, d.ArzMabEx5, d.ArzMabEx6, d.ArzMabEx7, d.ArzMabEx8, d.AType,
  d.SType, d.VType, d.ATypeText, d.STypeText, d.VTypeText, d.ASType, d.VSType, d.VVType, d.ATypeTarkibi,
  d.STypeTarkibi, d.VTypeTarkibi, d.RasidNum, d.ColumnNum, d.RowName, d.MadrakNo, d.ObjectNum, d.AvalDoreh,
  d.Relation, d.NotUse, d.Edited, d.NotSum, d.NoeSabt, d.BedFlag, d.Lock, d.iddos, d.DelMark, d.GoCode, d.IDCheck,
  d.IDMCheck, d.ScoreP, d.ScoreM, d.Tick, d.Tick1, d.Tick2, d.Tick3, d.Tick4, d.Tick5, d.ChDate, d.ChPrice,
  d.ChRPrice, d.ChNum, d.NPrice, d.NDate, d.RASDate, d.ChOther,
  CAST(CASE WHEN ISNUMERIC(d.F1) = 1 AND d.F1 LIKE '%[0-9]%' AND d.F1 NOT LIKE '%[^0-9.eE+ -]%'
    THEN d.F1 ELSE '0' END AS float) AS F1,
  d.F2, d.F3, d.F4, d.F5, d.F6, d.F7, d.F8, d.F9, d.F10, d.F11, d.F12, d.F13, d.F14, d.F15, d.F16, d.F17, d.F18,
  d.F19, d.F20, d.F21, d.F22, d.F23, d.F24, d.F25, d.F26, d.F27, d.F28, d.F29,
  CAST(CASE WHEN ISNUMERIC(d.F30) = 1 AND d.F30 LIKE '%[0-9]%' AND d.F30 NOT LIKE '%[^0-9.eE+ -]%'
    THEN d.F30 ELSE '0' END AS float) AS F30,
  d.F31, d.F32, d.F33, d.F34, d.F35, d.F36, d.F37, d.F38, d.F39, d.F40, d.F41, d.F42, d.F43, d.F44, d.F45, d.F46,
  d.F47, d.F48, d.F49, d.F50, d.UserId, d.UserName, d.SaveDate, d.SaveTime, d.SNDOpt, d.SNDDate, d.SNDTime,
  s.ParentCode, s.FullName, s.DaemMov
FROM Documents d
  LEFT JOIN Subject s ON s.SubjectCode = d.SubjectCode
WHERE ISNULL(d.NotUse, '') <> '1';
go

-- Debit and credit of each voucher.
CREATE VIEW DocumentsLine AS SELECT
  SanadYear, SanadNum,
  ROUND(SUM(Bedehkar), 6) AS BedKol,
  ROUND(SUM(Bestankar), 6) AS BesKol
FROM Documents
WHERE ISNULL(NotUse, '') <> '1'
GROUP BY SanadYear, SanadNum;
go

-- Voucher headers with their number of lines.
CREATE VIEW SanadLine AS SELECT
  h.SanadYear, h.SanadNum, h.SanadDate, h.SanadNote, h.AnbarColCode,
  (SELECT COUNT(*) FROM Documents d WHERE d.SanadYear = h.SanadYear AND d.SanadNum = h.SanadNum
    AND ISNULL(d.AnbarColCode, '') = ISNULL(h.AnbarColCode, '')) AS Line
FROM Sanads h;
go

-- Voucher numbers fixed in advance: all documents, purchases, sales. Normally empty.
CREATE VIEW SanadsList AS SELECT AcTiveYear, SanadNum, SanadDate, AnbarColCode FROM SanadsDate WHERE ListKind = 0;
go

CREATE VIEW SanadsList1 AS SELECT AcTiveYear, SanadNum, SanadDate, AnbarColCode FROM SanadsDate WHERE ListKind = 1;
go

CREATE VIEW SanadsList2 AS SELECT AcTiveYear, SanadNum, SanadDate, AnbarColCode FROM SanadsDate WHERE ListKind = 2;
go

-- Accounts with their balance: above 0 = credit. A group has the sum of all codes that begin with its own. What closed the last
-- year by hand is taken off again, so that all other lines are summed from an index alone; earlier years are behind openings.
CREATE VIEW SubjectMondeh AS SELECT
  s.*,
  ROUND(ISNULL((SELECT SUM(d.Bestankar) - SUM(d.Bedehkar) FROM Documents d
    WHERE d.SubjectCode BETWEEN s.SubjectCode AND s.SubjectCode + 'zz'
    AND ISNULL(d.NotUse, '') <> '1'), 0)
    - ISNULL((SELECT SUM(c.Bestankar) - SUM(c.Bedehkar) FROM Documents c
    WHERE c.SanadYear = (SELECT MAX(y.SanadYear) FROM Documents y) AND c.AvalDoreh > '' AND c.AvalDoreh = '150'
    AND c.SubjectCode BETWEEN s.SubjectCode AND s.SubjectCode + 'zz' AND ISNULL(c.NotUse, '') <> '1'), 0), 6) AS Mondeh
FROM Subject s;
go

-- SubjectMondeh for each of eight currencies.
CREATE VIEW SubjectMondehAfg AS SELECT
  s.SubjectCode, s.SubjectName, s.S13,
  ROUND(ISNULL((SELECT SUM(d.ArzMabEx1) FROM Documents d WHERE d.SubjectCode BETWEEN s.SubjectCode
    AND s.SubjectCode + 'zz' AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150'), 0), 6) AS MondehArzMabEx1,
  ROUND(ISNULL((SELECT SUM(d.ArzMabEx2) FROM Documents d WHERE d.SubjectCode BETWEEN s.SubjectCode
    AND s.SubjectCode + 'zz' AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150'), 0), 6) AS MondehArzMabEx2,
  ROUND(ISNULL((SELECT SUM(d.ArzMabEx3) FROM Documents d WHERE d.SubjectCode BETWEEN s.SubjectCode
    AND s.SubjectCode + 'zz' AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150'), 0), 6) AS MondehArzMabEx3,
  ROUND(ISNULL((SELECT SUM(d.ArzMabEx4) FROM Documents d WHERE d.SubjectCode BETWEEN s.SubjectCode
    AND s.SubjectCode + 'zz' AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150'), 0), 6) AS MondehArzMabEx4,
  ROUND(ISNULL((SELECT SUM(d.ArzMabEx5) FROM Documents d WHERE d.SubjectCode BETWEEN s.SubjectCode
    AND s.SubjectCode + 'zz' AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150'), 0), 6) AS MondehArzMabEx5,
  ROUND(ISNULL((SELECT SUM(d.ArzMabEx6) FROM Documents d WHERE d.SubjectCode BETWEEN s.SubjectCode
    AND s.SubjectCode + 'zz' AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150'), 0), 6) AS MondehArzMabEx6,
  ROUND(ISNULL((SELECT SUM(d.ArzMabEx7) FROM Documents d WHERE d.SubjectCode BETWEEN s.SubjectCode
    AND s.SubjectCode + 'zz' AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150'), 0), 6) AS MondehArzMabEx7,
  ROUND(ISNULL((SELECT SUM(d.ArzMabEx8) FROM Documents d WHERE d.SubjectCode BETWEEN s.SubjectCode
    AND s.SubjectCode + 'zz' AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.AvalDoreh, '') <> '150'), 0), 6) AS MondehArzMabEx8
FROM Subject s;
go

-- The rows of cheque papers, as their windows store them. Account is the row's, Party the header's: a receipt or an issue
-- (IsEntry) takes the cheque from its party into the account, each later paper from there to its party. That party isn't the
-- cheque's any more, so later papers also name who gave the cheque, or got ours (Drawer). Looks is what cheques of one number
-- differ in.
CREATE VIEW StoredCheques AS SELECT
  r.FacCode, r.FactorId, h.RasidNum, r.SanadYear, r.SType, r.AType, CASE WHEN r.AType IN (1, 14, 18) THEN 1 ELSE 0 END AS IsEntry,
  r.FC16 AS Number, r.FC12 AS Bank, r.FC13 AS BankAccount, r.FC14 AS Due, r.FC10 AS Drawer, r.Price AS Amount,
  r.FC7 AS Account, h.SubjectCode AS Party,
  ISNULL(r.FC12, '') + '|' + ISNULL(r.FC13, '') + '|' + ISNULL(r.FC14, '') AS Looks
FROM FactorRow r
  LEFT JOIN Factor h ON h.FactorId = r.FactorId
WHERE r.SType IN (3, 5) AND r.FC16 <> '';
go

-- The lines by which cheques came into the books: receipts, issues, the year's opening. Looks and Origin, who gave or got it
-- and the amount, tell cheques of one number apart.
CREATE VIEW ChequeOrigins AS SELECT
  SanadYear, SType, SubjectCode, F8, AvalDoreh, ISNULL(F4, '') AS F4, ISNULL(Bedehkar, 0) + ISNULL(Bestankar, 0) AS Amount,
  ISNULL(F7, '') + '|' + ISNULL(F9, '') + '|' + ISNULL(F10, '') AS Looks,
  ISNULL(F4, '') + '|' + CAST(CAST(ISNULL(Bedehkar, 0) + ISNULL(Bestankar, 0) AS bigint) AS nvarchar(20)) AS Origin
FROM Documents
WHERE (AType = 1 OR AType = 18 OR AvalDoreh = '44') AND ISNULL(NotUse, '') <> '1' AND ISNULL(IDMCheck, 0) = 0;
go

-- The lines that brought a received cheque into their account, with the account that it left for that: '' for a receipt and
-- an opening, NULL where no paper says it. A later line is that of the cheque which it fits best: the drawer may be
-- missing or corrected since, and seldom the amount differs. (The cheque register follows its own cheques, and means other things by F8 to F12.)
CREATE VIEW ChequeLines AS SELECT
  d.DocCode, d.SanadYear, ISNULL(d.SanadDate, '') AS SanadDate, d.SubjectCode, d.F8,
  ISNULL(d.F7, '') + '|' + ISNULL(d.F9, '') + '|' + ISNULL(d.F10, '') + '|' + ISNULL(d.F12, '') + '|' + COALESCE(
    CASE WHEN d.AType = 1 OR d.AvalDoreh = '44'
      THEN ISNULL(d.F4, '') + '|' + CAST(CAST(d.Bedehkar AS bigint) AS nvarchar(20)) END,
    (SELECT MIN(o.Origin) FROM ChequeOrigins o WHERE o.F8 = d.F8 AND o.SanadYear = d.SanadYear AND o.SType = 3
      AND o.Looks = ISNULL(d.F7, '') + '|' + ISNULL(d.F9, '') + '|' + ISNULL(d.F10, '') AND o.F4 = d.F4
      AND o.Amount = d.Bedehkar),
    (SELECT MIN(o.Origin) FROM ChequeOrigins o WHERE o.F8 = d.F8 AND o.SanadYear = d.SanadYear AND o.SType = 3
      AND o.Looks = ISNULL(d.F7, '') + '|' + ISNULL(d.F9, '') + '|' + ISNULL(d.F10, '') AND o.Amount = d.Bedehkar),
    (SELECT MIN(o.Origin) FROM ChequeOrigins o WHERE o.F8 = d.F8 AND o.SanadYear = d.SanadYear AND o.SType = 3
      AND o.Looks = ISNULL(d.F7, '') + '|' + ISNULL(d.F9, '') + '|' + ISNULL(d.F10, '') AND o.F4 = d.F4),
    (SELECT MIN(o.Origin) FROM ChequeOrigins o WHERE o.F8 = d.F8 AND o.SanadYear = d.SanadYear AND o.SType = 3
      AND o.Looks = ISNULL(d.F7, '') + '|' + ISNULL(d.F9, '') + '|' + ISNULL(d.F10, '')),
    ISNULL(d.F4, '') + '|' + CAST(CAST(d.Bedehkar AS bigint) AS nvarchar(20))) AS Cheque,
  CASE WHEN d.AType = 1 OR d.AvalDoreh = '44' THEN '' ELSE (SELECT MAX(r.Account) FROM StoredCheques r
    WHERE r.Number = d.F8 AND r.SanadYear = d.SanadYear AND r.SType = 3 AND r.RasidNum = d.RasidNum AND r.RasidNum <> 0
    AND ISNULL(r.Bank, '') = ISNULL(d.F7, '') AND ISNULL(r.BankAccount, '') = ISNULL(d.F9, '')
    AND ISNULL(r.Due, '') = ISNULL(d.F10, '') AND ISNULL(r.Drawer, '') = ISNULL(d.F4, '')) END AS LeftAccount
FROM Documents d
WHERE d.SType = 3 AND d.Bedehkar > 0 AND ISNULL(d.NotUse, '') <> '1' AND ISNULL(d.IDMCheck, 0) = 0;
go

-- Received cheques where they are now: in an account that they came into more often than they left it, whatever the order
-- and the dates of the papers. A line that no paper explains moves the cheque away from wherever it was. One without a number
-- can't be followed.
CREATE VIEW ChkDList AS SELECT
  d.*
FROM Documents d
  JOIN ChequeLines l ON l.DocCode = d.DocCode
WHERE l.F8 IS NULL
  OR (NOT EXISTS (SELECT n.DocCode FROM ChequeLines n WHERE n.F8 = l.F8 AND n.Cheque = l.Cheque
      AND (n.SanadYear > l.SanadYear OR (n.SanadYear = l.SanadYear AND n.LeftAccount IS NULL AND n.DocCode <> l.DocCode
        AND (d.AvalDoreh = '44' OR n.SanadDate > l.SanadDate OR (n.SanadDate = l.SanadDate AND n.DocCode > l.DocCode)))))
    AND (SELECT COUNT(*) FROM ChequeLines n WHERE n.F8 = l.F8 AND n.Cheque = l.Cheque AND n.SanadYear = l.SanadYear
        AND n.LeftAccount = l.SubjectCode)
      < (SELECT COUNT(*) FROM ChequeLines n WHERE n.F8 = l.F8 AND n.Cheque = l.Cheque AND n.SanadYear = l.SanadYear
        AND n.SubjectCode = l.SubjectCode
        AND (n.SanadDate < l.SanadDate OR (n.SanadDate = l.SanadDate AND n.DocCode <= l.DocCode))));
go

-- Codes with the name of their parent, one view for each coded table.
CREATE VIEW SubjectQry AS SELECT
  x.SubjectCode, x.SubjectName, x.ParentCode, p.SubjectName AS ParentName
FROM Subject x
  LEFT JOIN Subject p ON p.SubjectCode = x.ParentCode;
go

CREATE VIEW SubjectFreeQry AS SELECT
  x.SubjectFreeCode, x.SubjectFreeName, x.ParentCode, p.SubjectFreeName AS ParentName
FROM SubjectFree x
  LEFT JOIN SubjectFree p ON p.SubjectFreeCode = x.ParentCode;
go

CREATE VIEW SubjectFree2Qry AS SELECT
  x.SubjectFree2Code, x.SubjectFree2Name, x.ParentCode, p.SubjectFree2Name AS ParentName
FROM SubjectFree2 x
  LEFT JOIN SubjectFree2 p ON p.SubjectFree2Code = x.ParentCode;
go

CREATE VIEW SellerQry AS SELECT
  x.SellerCode, x.SellerName, x.ParentCode, p.SellerName AS ParentName
FROM Seller x
  LEFT JOIN Seller p ON p.SellerCode = x.ParentCode;
go

CREATE VIEW MaterialQry AS SELECT
  x.MaterialCode, x.MaterialName, x.ParentCode, p.MaterialName AS ParentName
FROM Material x
  LEFT JOIN Material p ON p.MaterialCode = x.ParentCode;
go

CREATE VIEW AnbarColQry AS SELECT
  x.AnbarColCode, x.AnbarColName, x.ParentCode, p.AnbarColName AS ParentName
FROM AnbarCol x
  LEFT JOIN AnbarCol p ON p.AnbarColCode = x.ParentCode;
go

CREATE VIEW ProjectQry AS SELECT
  x.ProjectCode, x.ProjectName, x.ParentCode, p.ProjectName AS ParentName
FROM Project x
  LEFT JOIN Project p ON p.ProjectCode = x.ParentCode;
go
