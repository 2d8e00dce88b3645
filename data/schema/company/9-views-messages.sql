-- What customers are told by short message. Names of the columns are those that the sending commands read.

-- What accounts of customers hold of changed rates, which is no debt: a payment in a currency counts at the rate of what they
-- owe in it, first owed first. Whatever was sold at one rate is a lot, which returns at that rate lower. Vouchers (0) and
-- openings (14) without an amount in it book nothing else; a receipt without one is rials. What came from the year before
-- stands in CarriedInvoice and its kin as it is owed. Of suppliers the same, the other way round: debit is what we paid.
CREATE VIEW RateRests AS SELECT
  SubjectCode, SUM(Rest) AS Rest
FROM (SELECT SubjectCode, Side * CASE WHEN AmountEx = 0 THEN Amount
      WHEN AmountEx < 0 THEN CASE WHEN OwedEx < PaidEx THEN Amount * OwedEx / PaidEx ELSE Amount END
      WHEN PaidEx <= Above THEN 0 WHEN PaidEx - Above < AmountEx THEN Amount * (PaidEx - Above) / AmountEx
      ELSE Amount END AS Rest
  FROM (SELECT *, SUM(CASE WHEN AmountEx < 0 THEN -AmountEx ELSE 0 END) OVER (PARTITION BY SubjectCode, ExchangeName) AS PaidEx,
      SUM(CASE WHEN AmountEx > 0 THEN AmountEx ELSE 0 END) OVER (PARTITION BY SubjectCode, ExchangeName) AS OwedEx,
      SUM(CASE WHEN AmountEx > 0 THEN AmountEx ELSE 0 END) OVER (PARTITION BY SubjectCode, ExchangeName
        ORDER BY Since, FirstNum, Lot) - AmountEx AS Above
    FROM (SELECT SubjectCode, ExchangeName, Lot, Side, MIN(Since) AS Since, MIN(SanadNum) AS FirstNum,
        Side * SUM(Amount) AS Amount, Side * ROUND(SUM(AmountEx), 6) AS AmountEx
      FROM (SELECT *, CASE WHEN AmountEx = 0 THEN -1 WHEN Side * AmountEx > 0 OR AType BETWEEN 9 AND 12 THEN ROUND(Amount / AmountEx, 2)
          ELSE 0 END AS Lot
        FROM (SELECT SubjectCode, ExchangeName, AType, SanadDate AS Since, SanadNum, Bedehkar - Bestankar AS Amount,
            ISNULL(BedehkarEx, 0) - ISNULL(BestankarEx, 0) AS AmountEx, CASE WHEN SubjectCode LIKE '301%' THEN -1 ELSE 1 END AS Side
          FROM Documents
          WHERE ExchangeName > '' AND (SubjectCode LIKE '103%' OR SubjectCode LIKE '301%') AND ISNULL(NotUse, '') <> '1'
            AND ISNULL(AvalDoreh, '') <> '150' AND (BedehkarEx <> 0 OR BestankarEx <> 0 OR ISNULL(AType, 0) IN (0, 14))
            AND (ISNULL(AvalDoreh, '') <> '44' OR SubjectCode NOT IN (SELECT r.SubjectCode FROM CarriedRest r))
          UNION ALL SELECT SubjectCode, ExchangeName, 9, DueDate, 0, Amount, AmountEx, CASE WHEN SubjectCode LIKE '301%' THEN -1 ELSE 1 END
          FROM CarriedInvoice
          WHERE ExchangeName > '' AND SubjectCode IN (SELECT r.SubjectCode FROM CarriedRest r)) l) r
      GROUP BY SubjectCode, ExchangeName, Lot, Side) g) c
  UNION ALL
  SELECT r.SubjectCode, ISNULL((SELECT SUM(d.Bedehkar) - SUM(d.Bestankar) FROM Documents d WHERE d.SubjectCode = r.SubjectCode
        AND d.SanadYear = r.SanadYear AND d.AvalDoreh > '' AND d.AvalDoreh = '44' AND ISNULL(d.NotUse, '') <> '1'), 0) - r.Amount
      - ISNULL((SELECT SUM(i.Amount) FROM CarriedInvoice i WHERE i.SubjectCode = r.SubjectCode), 0)
      + ISNULL((SELECT SUM(q.Amount) FROM CarriedCheque q WHERE q.SubjectCode = r.SubjectCode), 0)
  FROM CarriedRest r) a
GROUP BY SubjectCode;
go

-- For the list of the starter, which works out what those owe who trade in currencies by the invoices that they paid, and
-- writes all amounts into the texts. Some of them owe more than this view knows.
CREATE VIEW DebtTexts AS SELECT
  s.SubjectCode, s.SubjectName AS SubjectFreeName, s.Mobile, b.Balance,
  w.Dear + s.SubjectName + w.YouOwe + N'[Balance]' + w.OfMoney
    + ISNULL((SELECT MAX(d.DicValue) FROM Dictionary d WHERE d.DicName = 'CorporationName'), '') AS Msg
FROM (SELECT a.SubjectCode, ROUND(a.Balance - ISNULL(r.Rest, 0), (SELECT InVouchers FROM AmountDecimals)) AS Balance,
        r.SubjectCode AS HasRates
      FROM (SELECT SubjectCode, SUM(Bedehkar) - SUM(Bestankar) AS Balance FROM AccountSums
          WHERE SubjectCode LIKE '103%' GROUP BY SubjectCode) a
        LEFT JOIN RateRests r ON r.SubjectCode = a.SubjectCode) b
  INNER JOIN Subject s ON s.SubjectCode = b.SubjectCode
  CROSS JOIN BookWords w
WHERE (b.Balance > 0 OR b.HasRates IS NOT NULL) AND s.Mobile > '';
go

-- Complete texts of DebtTexts, for forms that know no other view.
CREATE VIEW DebtMessages AS SELECT
  SubjectCode, SubjectFreeName, Mobile, Balance,
  REPLACE(Msg, '[Balance]', REPLACE(CONVERT(nvarchar(30), CAST(Balance AS money), 1), '.00', '')) AS Msg
FROM DebtTexts
WHERE Balance > 0;
go

-- What customers are still to get of each order's items. "+ 0" keeps the server from reading all movements in the order of their
-- papers.
CREATE VIEW OrderedGoods AS SELECT
  FactorId + 0 AS FactorId, SanadYear, FactorNum, FactorDate, MaterialCode, SUM(Rest) AS Rest
FROM OpenOrderLines
WHERE AType = 39
GROUP BY FactorId + 0, SanadYear, FactorNum, FactorDate, MaterialCode;
go

-- How much of each ordered item is in the stores: not what lies with a customer (store 999) or left with a delivery note. CAST
-- keeps the server from reading all movements in the order of their items.
CREATE VIEW GoodsForOrders AS SELECT
  o.MaterialCode,
  CASE WHEN EXISTS (SELECT s.Codes FROM Services s WHERE o.MaterialCode LIKE s.Codes) THEN 1e15
    ELSE ISNULL((SELECT SUM(s.FCountSign) FROM FactorRow s WHERE s.MaterialCode = o.MaterialCode), 0)
      - ISNULL((SELECT SUM(c.FCountSign) FROM FactorRow c WHERE c.AnbarColCode = '999' AND c.MaterialCode = o.MaterialCode), 0)
      - ISNULL(n.Rest, 0) END AS Stock
FROM (SELECT DISTINCT CAST(MaterialCode AS nvarchar(50)) AS MaterialCode FROM FactorRow WHERE SType = 1 AND AType = 39) o
  LEFT JOIN (SELECT CAST(MaterialCode AS nvarchar(50)) AS MaterialCode, SUM(Rest) AS Rest FROM OpenNoteLines
      WHERE AType = 28 GROUP BY CAST(MaterialCode AS nvarchar(50))) n
    ON n.MaterialCode = o.MaterialCode;
go

-- All orders of customers who can be told. The list keeps those that can be fetched (OrdersInTurn), which gives goods to the
-- first of several that want them. ISNULL keeps the server from reading all documents by their date.
CREATE VIEW OrderTexts AS SELECT
  f.FactorId, f.SanadYear, f.FactorNum, ISNULL(f.FactorDate, '') AS FactorDate, f.SubjectCode, s.SubjectName AS SubjectFreeName, s.Mobile,
  w.Dear + s.SubjectName + w.YourOrder + CAST(f.FactorNum AS nvarchar(20)) + w.IsReady
    + ISNULL((SELECT MAX(d.DicValue) FROM Dictionary d WHERE d.DicName = 'CorporationName'), '') AS Msg
FROM Factor f
  INNER JOIN Subject s ON s.SubjectCode = f.SubjectCode
  CROSS JOIN BookWords w
WHERE f.SType = 1 AND f.AType = 39 AND s.Mobile > '';
go

-- Those of which all that is left is there, whoever else wants it.
CREATE VIEW OrderMessages AS SELECT * FROM OrderTexts f
WHERE f.FactorId IN (SELECT r.FactorId FROM OrderedGoods r LEFT JOIN GoodsForOrders g ON g.MaterialCode = r.MaterialCode
    GROUP BY r.FactorId HAVING MIN(CASE WHEN r.Rest > ISNULL(g.Stock, 0) + 0.0005 THEN 0 ELSE 1 END) = 1);
go
