-- What each account has or owes in a foreign currency, what that stands for in the books, and what it is worth at today's
-- rate, which a mistyped currency lacks. Above 0: debit. Lines without a currency are in the base currency. Only accounts
-- that hold or owe money: what was spent or earned isn't worth more tomorrow, nor are goods and the owner's capital.
CREATE VIEW CurrencyBalances AS SELECT
  b.SanadYear, b.SubjectCode, s.SubjectName, b.ExchangeName, b.Balance, b.BookValue, e.ExchangeCodeNow,
  ROUND(b.Balance * e.ExchangeCodeNow, a.InVouchers) AS ValueNow,
  ROUND(b.Balance * e.ExchangeCodeNow, a.InVouchers) - b.BookValue AS Difference
FROM (SELECT SanadYear, SubjectCode, ExchangeName,
    CAST(ROUND(SUM(BedehkarEx) - SUM(BestankarEx), 2) AS float) AS Balance,
    CAST(ROUND(SUM(Bedehkar) - SUM(Bestankar), 3) AS float) AS BookValue
  FROM Documents
  WHERE ExchangeName > '' AND (SubjectCode >= '1' AND SubjectCode < '2' OR SubjectCode >= '3' AND SubjectCode < '5')
    AND SubjectCode NOT LIKE '11[45]%' AND ISNULL(NotUse, '') <> '1' AND ISNULL(AvalDoreh, '') <> '150'
  GROUP BY SanadYear, SubjectCode, ExchangeName) b
  CROSS JOIN AmountDecimals a
  LEFT JOIN Subject s ON s.SubjectCode = b.SubjectCode
  LEFT JOIN ExchangeBasic e ON e.ExchangeName = b.ExchangeName
WHERE ISNULL(e.BaseCurrency, 0) = 0 AND (b.Balance <> 0 OR b.BookValue <> 0);
go
