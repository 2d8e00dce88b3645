-- The New Year's bonus, and what somebody gets who leaves. Both follow from the monthly payroll sheets and the year's
-- figures (PayFigures). A month's wage is that of 30 days, and a year of work has 365 days, also a leap year.
-- Amounts are cut as the windows cut them, so that Enter in a row that was brought changes nothing.

-- Each person's wage in each month that has a sheet. Place counts the months of the fiscal year.
CREATE VIEW MonthlyWages AS SELECT
  d.SanadYear, d.F31 AS PayMonth, m.Place, d.SubjectCode, MAX(d.SubjectName) AS SubjectName, SUM(CAST(d.F32 AS float)) AS Wage
FROM Documents d
  JOIN FiscalMonths m ON m.YearNum = d.SanadYear AND m.PayMonth = d.F31
WHERE d.SType = 41 AND d.AType = 131 AND d.VType = 1 AND d.F27 > '' AND ISNULL(d.NotUse, '') <> '1'
GROUP BY d.SanadYear, d.F31, m.Place, d.SubjectCode;
go

-- Each of these wages, or that of the month before if it was higher: many leave, or are away, before a month ends. Who isn't on
-- the year's newest sheet has left.
CREATE VIEW HigherWages AS SELECT
  w.SanadYear, w.SubjectCode, w.SubjectName, CASE WHEN b.Wage > w.Wage THEN b.Wage ELSE w.Wage END AS Wage, w.Place,
  CASE WHEN w.Place = (SELECT MAX(n.Place) FROM MonthlyWages n WHERE n.SanadYear = w.SanadYear) THEN 1 ELSE 0 END AS IsHere
FROM MonthlyWages w
  LEFT JOIN MonthlyWages b ON b.SanadYear = w.SanadYear AND b.SubjectCode = w.SubjectCode AND b.Place = w.Place - 1;
go

CREATE VIEW LastWages AS SELECT * FROM HigherWages w
WHERE w.Place = (SELECT MAX(o.Place) FROM MonthlyWages o WHERE o.SanadYear = w.SanadYear AND o.SubjectCode = w.SubjectCode);
go

-- The months with their days and those before them in the year, solar (FirstYear 1) and Gregorian. No year has a leap day here, so
-- that each has 365.
CREATE VIEW MonthDays AS SELECT
  c.FirstYear, c.LastYear, m.PayMonth, m.Digits, CASE c.FirstYear WHEN 1 THEN m.Earlier ELSE m.GregorianEarlier END AS Earlier,
  CASE c.FirstYear WHEN 1 THEN m.Days ELSE m.GregorianDays END AS Days
FROM (SELECT 1 AS FirstYear, 1900 AS LastYear UNION ALL SELECT 1901, 9999) c CROSS JOIN (
    SELECT 1 AS PayMonth, '01' AS Digits, 0 AS Earlier, 31 AS Days, 0 AS GregorianEarlier, 31 AS GregorianDays
    UNION ALL SELECT 2, '02', 31, 31, 31, 28 UNION ALL SELECT 3, '03', 62, 31, 59, 31 UNION ALL SELECT 4, '04', 93, 31, 90, 30
    UNION ALL SELECT 5, '05', 124, 31, 120, 31 UNION ALL SELECT 6, '06', 155, 31, 151, 30
    UNION ALL SELECT 7, '07', 186, 30, 181, 31 UNION ALL SELECT 8, '08', 216, 30, 212, 31
    UNION ALL SELECT 9, '09', 246, 30, 243, 30 UNION ALL SELECT 10, '10', 276, 30, 273, 31
    UNION ALL SELECT 11, '11', 306, 30, 304, 30 UNION ALL SELECT 12, '12', 336, 29, 334, 31) m
go

-- The calendar year whose bonus a fiscal year pays. Its months lie before New Year if their place in the fiscal year is below their
-- number. Those before the fiscal year have places below 0 and no sheet here: whoever is on its first one (Sheet) was there before.
CREATE VIEW BonusMonths AS SELECT
  m.YearNum, d.Days, CASE WHEN m.Place < m.PayMonth THEN m.Place ELSE m.Place - 12 END AS Place,
  CASE WHEN m.Place < m.PayMonth THEN m.Place ELSE 0 END AS Sheet
FROM FiscalMonths m
  JOIN MonthDays d ON d.PayMonth = m.PayMonth AND m.YearNum BETWEEN d.FirstYear AND d.LastYear;
go

-- Tax brackets with the tax of those below them: whoever earns more than MinRls pays TaxBelow, and Per % of the rest.
CREATE VIEW TaxSteps AS SELECT
  t.ActiveYear, t.MinRls, t.Per,
  ISNULL((SELECT SUM((b.MaxRls - b.MinRls) * b.Per / 100) FROM Tax b
    WHERE b.ActiveYear = t.ActiveYear AND b.MinRls < t.MinRls), 0) AS TaxBelow
FROM Tax t;
go

-- Whom the papers of bonuses (134) and settlements (135) name.
CREATE VIEW StaffDues AS SELECT DISTINCT
  f.FactorId, f.SanadYear, f.AType, f.FactorNum, f.FactorDate, ISNULL(NULLIF(f.SubjectCode, ''), r.SubjectCode) AS SubjectCode,
  ISNULL(NULLIF(f.SubjectName, ''), r.SubjectName) AS SubjectName
FROM Factor f
  JOIN FactorRow r ON r.FactorId = f.FactorId
WHERE f.SType = 41 AND f.AType IN (134, 135);
go

-- The last month of each settlement with a leaver.
CREATE VIEW SettledMonths AS SELECT
  h.FactorId, h.SanadYear, h.SubjectCode, m.Place, m.PayMonth
FROM Factor h
  JOIN FiscalMonths m ON m.YearNum = h.SanadYear AND m.PayMonth = CAST(SUBSTRING(h.FactorDate, 6, 2) AS int)
WHERE h.SType = 41 AND h.AType = 135;
go

-- Who gets the bonus at New Year, and has none yet. Fi is that for a whole year: some days of his last wage before it, and no more than
-- some days of the legal minimum wage. FCount is his days: the months with his wage, and for who is still here also the
-- months to come. A settlement had the bonus of the months until then: who came back later gets that of the others.
CREATE VIEW BonusToPay AS SELECT
  b.SubjectCode, b.SanadYear, b.SubjectName, b.FCount, b.Fi, b.Price,
  b.Tax AS FC4, b.Price - b.Tax AS PriceNet, '1' AS FC5
FROM (SELECT p.*,
    ROUND(ROUND(ISNULL((SELECT TOP 1 s.TaxBelow + (p.Price - s.MinRls) * s.Per / 100 FROM TaxSteps s
      WHERE s.ActiveYear = p.SanadYear AND s.MinRls < p.Price ORDER BY s.MinRls DESC), 0), 4), p.Decimals, p.IsCut) AS Tax
  FROM (SELECT y.*, ROUND(ROUND(y.Fi * y.FCount / 365, 4), y.Decimals, y.IsCut) AS Price
    FROM (SELECT w.SanadYear, w.SubjectCode, w.SubjectName, a.InDocuments AS Decimals, a.IsCut,
        ROUND(CASE WHEN f.BonusMost > 0 AND w.Wage / 30 * f.BonusDays > f.MinWage * f.BonusMost THEN f.MinWage * f.BonusMost
          ELSE w.Wage / 30 * f.BonusDays END, a.InDocuments) AS Fi,
        (SELECT SUM(m.Days) FROM BonusMonths m
         WHERE m.YearNum = w.SanadYear AND NOT EXISTS (SELECT h.FactorId FROM SettledMonths h
             WHERE h.SanadYear = w.SanadYear AND h.SubjectCode = w.SubjectCode AND h.Place >= m.Place AND h.Place < h.PayMonth)
           AND (m.Place > w.Place AND w.IsHere = 1 OR EXISTS (SELECT o.Place FROM MonthlyWages o
           WHERE o.SanadYear = w.SanadYear AND o.SubjectCode = w.SubjectCode AND o.Place = m.Sheet))) AS FCount
      FROM HigherWages w
        JOIN PayFigures f ON f.ActiveYear = w.SanadYear
        CROSS JOIN AmountDecimals a
      WHERE w.Place = (SELECT MAX(o.Place) FROM MonthlyWages o
        WHERE o.SanadYear = w.SanadYear AND o.SubjectCode = w.SubjectCode AND o.Place < o.PayMonth)
        AND NOT EXISTS (SELECT d.FactorId FROM StaffDues d
        WHERE d.SanadYear = w.SanadYear AND d.SubjectCode = w.SubjectCode AND d.AType = 134 AND d.FactorId <> f.BonusId)
        AND NOT EXISTS (SELECT h.FactorId FROM SettledMonths h
        WHERE h.SanadYear = w.SanadYear AND h.SubjectCode = w.SubjectCode AND h.Place >= w.Place AND h.Place < h.PayMonth)
    ) y) p) b;
go

-- Days of leave that somebody has left by the books.
CREATE VIEW LeaveLeft AS SELECT
  ActiveYear, SubjectCode, SUM(Carried + (1 - IsCarried) * 2.5 - LeaveDays) AS Days
FROM LeaveOfYear
GROUP BY ActiveYear, SubjectCode;
go

-- Days that a leaver has worked: in all (Served), and since New Year, which may lie within the fiscal year (IsNextBonus).
CREATE VIEW LeaverDays AS SELECT
  d.SubjectCode, d.SanadYear, d.Since, d.LastDay, d.Wage, d.LeaveDays, d.LastNumber + 1 - d.FirstNumber AS Served,
  d.LastNumber + 1 - CASE WHEN d.FirstNumber > d.NewYear THEN d.FirstNumber ELSE d.NewYear END AS ThisYear, d.IsNextBonus,
  d.LastMonthDays
FROM (SELECT l.*, CAST(LEFT(l.Since, 4) AS int) * 365 + s.Earlier + CAST(RIGHT(l.Since, 2) AS int) AS FirstNumber,
    CAST(LEFT(l.LastDay, 4) AS int) * 365 + e.Earlier
      + CASE WHEN CAST(RIGHT(l.LastDay, 2) AS int) > e.Days THEN e.Days ELSE CAST(RIGHT(l.LastDay, 2) AS int) END AS LastNumber,
    CAST(LEFT(l.LastDay, 4) AS int) * 365 + 1 AS NewYear,
    CASE WHEN LEFT(l.LastDay, 4) > LEFT(y.AzTarikh, 4) THEN 1 ELSE 0 END AS IsNextBonus, e.Days AS LastMonthDays
  FROM Leaver l
    JOIN [Year] y ON y.YearNum = l.SanadYear
    JOIN MonthDays s ON s.Digits = SUBSTRING(l.Since, 6, 2) AND l.SanadYear BETWEEN s.FirstYear AND s.LastYear
    JOIN MonthDays e ON e.Digits = SUBSTRING(l.LastDay, 6, 2) AND l.SanadYear BETWEEN e.FirstYear AND e.LastYear) d;
go

-- What is due to a leaver, a row for each reason: FCount days of the monthly wage Fi. FC6 is the reason. Wages of his last days
-- are due unless their month has its sheet with him; advances and loans stand on his account.
CREATE VIEW LeaverDues AS SELECT
  p.Place, p.SanadYear, p.SubjectCode, p.FC3, p.FCount, p.Fi, p.Price, p.Tax AS FC4, p.Price - p.Tax AS PriceNet, '1' AS FC5, p.FC6
FROM (SELECT a.*, CASE WHEN a.FC6 IN ('bonus', 'wages') THEN
    ROUND(ROUND(ISNULL((SELECT TOP 1 s.TaxBelow + (a.Price - s.MinRls) * s.Per / 100 FROM TaxSteps s
      WHERE s.ActiveYear = a.SanadYear AND s.MinRls < a.Price ORDER BY s.MinRls DESC), 0), 4), a.Decimals, a.IsCut) ELSE 0 END AS Tax
  FROM (SELECT r.*, ROUND(ROUND(r.Fi * r.FCount / 30, 4), n.InDocuments, n.IsCut) AS Price, n.InDocuments AS Decimals, n.IsCut
    FROM (
      SELECT 1 AS Place, d.SanadYear, d.SubjectCode, d.Wage AS Fi, ROUND(f.SeveranceDays * d.Served / 365, 8) AS FCount,
        'severance' AS FC6,
        CASE w.Lang WHEN 2 THEN N'End of service since ' WHEN 3 THEN N'نهاية الخدمة منذ ' ELSE N'سنوات از ' END + d.Since AS FC3
      FROM LeaverDays d JOIN PayFigures f ON f.ActiveYear = d.SanadYear CROSS JOIN BookWords w
      UNION ALL
      SELECT 2, d.SanadYear, d.SubjectCode, CASE WHEN f.BonusMost > 0 AND d.Wage / 30 * f.BonusDays > f.MinWage * f.BonusMost
          THEN f.MinWage * f.BonusMost * 30 / f.BonusDays ELSE d.Wage END, ROUND(f.BonusDays * d.ThisYear / 365, 8),
        'bonus',
        CASE w.Lang WHEN 2 THEN N'Staff bonus for days of work: ' WHEN 3 THEN N'مكافأة الموظفين عن أيام العمل: '
          ELSE N'عیدی روزهای کار امسال: ' END + CAST(d.ThisYear AS nvarchar(9))
      FROM LeaverDays d JOIN PayFigures f ON f.ActiveYear = d.SanadYear CROSS JOIN BookWords w
      WHERE d.IsNextBonus = 1 OR NOT EXISTS (SELECT o.FactorId FROM StaffDues o
        WHERE o.SanadYear = d.SanadYear AND o.SubjectCode = d.SubjectCode AND o.AType = 134)
      UNION ALL
      SELECT 3, d.SanadYear, d.SubjectCode, d.Wage, d.LeaveDays,
        'leave', CASE w.Lang WHEN 2 THEN N'Leave not taken' WHEN 3 THEN N'إجازة غير مستخدمة' ELSE N'مرخصی استفاده‌نشده' END
      FROM LeaverDays d CROSS JOIN BookWords w
      WHERE d.LeaveDays > 0
      UNION ALL
      SELECT 4, d.SanadYear, d.SubjectCode, d.Wage,
        CASE WHEN CAST(RIGHT(d.LastDay, 2) AS int) >= d.LastMonthDays THEN 30 ELSE CAST(RIGHT(d.LastDay, 2) AS int) END + 1
          - CASE WHEN LEFT(d.Since, 7) = LEFT(d.LastDay, 7) THEN CAST(REPLACE(RIGHT(d.Since, 2), '31', '30') AS int) ELSE 1 END, 'wages',
        CASE w.Lang WHEN 2 THEN N'Wages of month ' WHEN 3 THEN N'راتب شهر ' ELSE N'حقوق ماه ' END + SUBSTRING(d.LastDay, 6, 2)
      FROM LeaverDays d CROSS JOIN BookWords w
      WHERE NOT EXISTS (SELECT m.PayMonth FROM MonthlyWages m WHERE m.SanadYear = d.SanadYear AND m.SubjectCode = d.SubjectCode
        AND m.PayMonth = CAST(SUBSTRING(d.LastDay, 6, 2) AS int))
    ) r CROSS JOIN AmountDecimals n) a) p;
go

-- Whom a payroll sheet pays in the month after his settlement, or for a month whose wages that had. Who came back later is
-- paid by right.
CREATE VIEW PaidAfterLeaving AS SELECT
  w.SanadYear, w.PayMonth, w.SubjectCode, w.SubjectName, h.FactorId
FROM MonthlyWages w
  JOIN SettledMonths h ON h.SanadYear = w.SanadYear AND h.SubjectCode = w.SubjectCode
WHERE w.Place = h.Place + 1
  OR w.Place = h.Place AND EXISTS (SELECT r.FacCode FROM FactorRow r WHERE r.FactorId = h.FactorId AND r.FC6 = 'wages');
go
