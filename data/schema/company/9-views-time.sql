-- Attendance of the staff who are paid by the hour. Each has a record a month in OtherFree, with three columns a day; here
-- each day is a row, once also where two accounts were merged. S7 of his account is what an hour costs, S8 how many hours his
-- day has. Came and Went are minutes of the day. A clock that misses a stamp writes the other one twice, and 00:00 twice where it
-- has none: only whose day has 24 hours leaves at the time at which he came.
CREATE VIEW AttendanceDays AS SELECT DISTINCT
  d.ActiveYear, d.ActiveMonth, d.OtherFreeCode AS SubjectCode, s.SubjectName, REPLACE(d.WorkDate, '-', '/') AS WorkDate, d.Arrival, d.Leaving, d.Came, d.Went,
  CASE WHEN d.Arrival LIKE N'مرخص_' THEN 1 ELSE 0 END AS OnLeave,
  CASE WHEN d.Came <> d.Went OR d.Came = d.Went AND d.Came > 0 AND CAST(s.S8 AS float) = 24 THEN (1439 + d.Went - d.Came) % 1440 + 1 ELSE 0 END AS Minutes,
  -- As a sheet remembers it: without blanks at the end, and in Persian letters.
  RTRIM(d.OtherFreeCode + ' ' + REPLACE(d.WorkDate, '-', '/') + ' '
    + REPLACE(ISNULL(d.Arrival, ''), NCHAR(1610), NCHAR(1740)) + ' ' + ISNULL(d.Leaving, '')) AS DayText
FROM (SELECT m.*,
  CASE WHEN m.Arrival LIKE '%_:__' THEN CAST(LEFT(m.Arrival, CHARINDEX(':', m.Arrival) - 1) AS int) * 60 + CAST(RIGHT(m.Arrival, 2) AS int) END AS Came,
  CASE WHEN m.Leaving LIKE '%_:__' THEN CAST(LEFT(m.Leaving, CHARINDEX(':', m.Leaving) - 1) AS int) * 60 + CAST(RIGHT(m.Leaving, 2) AS int) END AS Went
  FROM (
  SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r1t AS WorkDate, r1i AS Arrival, r1o AS Leaving FROM OtherFree WHERE r1t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r2t, r2i, r2o FROM OtherFree WHERE r2t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r3t, r3i, r3o FROM OtherFree WHERE r3t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r4t, r4i, r4o FROM OtherFree WHERE r4t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r5t, r5i, r5o FROM OtherFree WHERE r5t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r6t, r6i, r6o FROM OtherFree WHERE r6t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r7t, r7i, r7o FROM OtherFree WHERE r7t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r8t, r8i, r8o FROM OtherFree WHERE r8t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r9t, r9i, r9o FROM OtherFree WHERE r9t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r10t, r10i, r10o FROM OtherFree WHERE r10t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r11t, r11i, r11o FROM OtherFree WHERE r11t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r12t, r12i, r12o FROM OtherFree WHERE r12t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r13t, r13i, r13o FROM OtherFree WHERE r13t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r14t, r14i, r14o FROM OtherFree WHERE r14t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r15t, r15i, r15o FROM OtherFree WHERE r15t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r16t, r16i, r16o FROM OtherFree WHERE r16t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r17t, r17i, r17o FROM OtherFree WHERE r17t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r18t, r18i, r18o FROM OtherFree WHERE r18t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r19t, r19i, r19o FROM OtherFree WHERE r19t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r20t, r20i, r20o FROM OtherFree WHERE r20t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r21t, r21i, r21o FROM OtherFree WHERE r21t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r22t, r22i, r22o FROM OtherFree WHERE r22t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r23t, r23i, r23o FROM OtherFree WHERE r23t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r24t, r24i, r24o FROM OtherFree WHERE r24t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r25t, r25i, r25o FROM OtherFree WHERE r25t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r26t, r26i, r26o FROM OtherFree WHERE r26t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r27t, r27i, r27o FROM OtherFree WHERE r27t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r28t, r28i, r28o FROM OtherFree WHERE r28t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r29t, r29i, r29o FROM OtherFree WHERE r29t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r30t, r30i, r30o FROM OtherFree WHERE r30t > ''
  UNION ALL SELECT OtherFreeCode, ActiveYear, ActiveMonth, OfAccount, r31t, r31i, r31o FROM OtherFree WHERE r31t > '') m
  WHERE m.OfAccount = 1) d
  LEFT JOIN Subject s ON s.SubjectCode = d.OtherFreeCode;
go

-- AttendanceDays with the sheet's words in each language. Stored, and counted by the payroll, are the Persian words.
CREATE VIEW AttendanceRows AS SELECT
  l.Lang, d.ActiveYear, d.ActiveMonth, d.SubjectCode, d.SubjectName, d.WorkDate, d.Leaving, d.DayText,
  CASE WHEN l.Lang = 1 THEN d.Arrival
    WHEN d.Arrival LIKE N'مرخص_' THEN CASE l.Lang WHEN 2 THEN N'leave' ELSE N'إجازة' END
    WHEN d.Arrival LIKE N'غ_بت' THEN CASE l.Lang WHEN 2 THEN N'absent' ELSE N'غياب' END
    WHEN d.Arrival LIKE N'تعط_ل' THEN CASE l.Lang WHEN 2 THEN N'closed' ELSE N'عطلة' END
    ELSE d.Arrival END AS Arrival
FROM AttendanceDays d CROSS JOIN (SELECT 1 AS Lang UNION ALL SELECT 2 UNION ALL SELECT 3) l;
go

CREATE VIEW AttendanceMonths AS SELECT
  m.YearNum, m.PayMonth, m.Place,
  (SELECT COUNT(*) FROM AttendanceDays d WHERE d.ActiveYear = m.YearNum AND d.ActiveMonth = m.PayMonth) AS Days
FROM FiscalMonths m;
go

-- What a month's hours and days of leave cost.
CREATE VIEW HourlyPay AS SELECT
  d.ActiveYear, d.ActiveMonth, d.SubjectCode, SUM(d.Minutes) AS Minutes, SUM(d.OnLeave) AS LeaveDays,
  ROUND(SUM(d.Minutes + d.OnLeave * 60 * CAST(s.S8 AS float)) / 60 * MAX(CAST(s.S7 AS float)),
    (SELECT a.InVouchers FROM AmountDecimals a)) AS Wage
FROM AttendanceDays d
  INNER JOIN Subject s ON s.SubjectCode = d.SubjectCode
WHERE s.S7 > '' AND s.S8 > '' AND s.SubjectCode LIKE '108_%'
GROUP BY d.ActiveYear, d.ActiveMonth, d.SubjectCode;
go

CREATE VIEW LeaveMonths AS SELECT
  ActiveYear, ActiveMonth, SubjectCode, MAX(SubjectName) AS SubjectName, SUM(OnLeave) AS LeaveDays
FROM AttendanceDays
GROUP BY ActiveYear, ActiveMonth, SubjectCode;
go

-- LeaveMonths, and as month 0 the leave that was left of the year before.
CREATE VIEW LeaveOfYear AS
  SELECT ActiveYear, ActiveMonth, SubjectCode, SubjectName, LeaveDays, 0 AS Carried, 0 AS IsCarried FROM LeaveMonths
  UNION ALL
  SELECT c.SanadYear, 0, c.SubjectCode, MAX(s.SubjectName), 0, SUM(c.Days), 1
  FROM CarriedLeave c LEFT JOIN Subject s ON s.SubjectCode = c.SubjectCode
  GROUP BY c.SanadYear, c.SubjectCode;
go

-- A saved sheet replaces its month: the days that it doesn't hold any more go. Until it is saved they only look different, so
-- none is lost when that fails.
CREATE PROCEDURE MarkDays @Year int, @Month int AS
BEGIN
  UPDATE OtherFree SET
    r1t = REPLACE(r1t, '/', '-'), r2t = REPLACE(r2t, '/', '-'), r3t = REPLACE(r3t, '/', '-'),
    r4t = REPLACE(r4t, '/', '-'), r5t = REPLACE(r5t, '/', '-'), r6t = REPLACE(r6t, '/', '-'),
    r7t = REPLACE(r7t, '/', '-'), r8t = REPLACE(r8t, '/', '-'), r9t = REPLACE(r9t, '/', '-'),
    r10t = REPLACE(r10t, '/', '-'), r11t = REPLACE(r11t, '/', '-'), r12t = REPLACE(r12t, '/', '-'),
    r13t = REPLACE(r13t, '/', '-'), r14t = REPLACE(r14t, '/', '-'), r15t = REPLACE(r15t, '/', '-'),
    r16t = REPLACE(r16t, '/', '-'), r17t = REPLACE(r17t, '/', '-'), r18t = REPLACE(r18t, '/', '-'),
    r19t = REPLACE(r19t, '/', '-'), r20t = REPLACE(r20t, '/', '-'), r21t = REPLACE(r21t, '/', '-'),
    r22t = REPLACE(r22t, '/', '-'), r23t = REPLACE(r23t, '/', '-'), r24t = REPLACE(r24t, '/', '-'),
    r25t = REPLACE(r25t, '/', '-'), r26t = REPLACE(r26t, '/', '-'), r27t = REPLACE(r27t, '/', '-'),
    r28t = REPLACE(r28t, '/', '-'), r29t = REPLACE(r29t, '/', '-'), r30t = REPLACE(r30t, '/', '-'),
    r31t = REPLACE(r31t, '/', '-')
  WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month
END
go

-- Where two accounts were merged, each of the two records has all days by now.
CREATE PROCEDURE DropMarkedDays @Year int, @Month int AS
BEGIN
  DELETE FROM OtherFree WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month
    AND OtherFreeId > (SELECT MIN(o.OtherFreeId) FROM OtherFree o
      WHERE o.OtherFreeCode = OtherFree.OtherFreeCode AND o.OfAccount = 1 AND o.ActiveYear = @Year AND o.ActiveMonth = @Month)
  UPDATE OtherFree SET r1t = '', r1i = '', r1o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r1t LIKE '%-%'
  UPDATE OtherFree SET r2t = '', r2i = '', r2o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r2t LIKE '%-%'
  UPDATE OtherFree SET r3t = '', r3i = '', r3o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r3t LIKE '%-%'
  UPDATE OtherFree SET r4t = '', r4i = '', r4o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r4t LIKE '%-%'
  UPDATE OtherFree SET r5t = '', r5i = '', r5o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r5t LIKE '%-%'
  UPDATE OtherFree SET r6t = '', r6i = '', r6o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r6t LIKE '%-%'
  UPDATE OtherFree SET r7t = '', r7i = '', r7o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r7t LIKE '%-%'
  UPDATE OtherFree SET r8t = '', r8i = '', r8o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r8t LIKE '%-%'
  UPDATE OtherFree SET r9t = '', r9i = '', r9o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r9t LIKE '%-%'
  UPDATE OtherFree SET r10t = '', r10i = '', r10o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r10t LIKE '%-%'
  UPDATE OtherFree SET r11t = '', r11i = '', r11o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r11t LIKE '%-%'
  UPDATE OtherFree SET r12t = '', r12i = '', r12o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r12t LIKE '%-%'
  UPDATE OtherFree SET r13t = '', r13i = '', r13o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r13t LIKE '%-%'
  UPDATE OtherFree SET r14t = '', r14i = '', r14o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r14t LIKE '%-%'
  UPDATE OtherFree SET r15t = '', r15i = '', r15o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r15t LIKE '%-%'
  UPDATE OtherFree SET r16t = '', r16i = '', r16o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r16t LIKE '%-%'
  UPDATE OtherFree SET r17t = '', r17i = '', r17o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r17t LIKE '%-%'
  UPDATE OtherFree SET r18t = '', r18i = '', r18o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r18t LIKE '%-%'
  UPDATE OtherFree SET r19t = '', r19i = '', r19o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r19t LIKE '%-%'
  UPDATE OtherFree SET r20t = '', r20i = '', r20o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r20t LIKE '%-%'
  UPDATE OtherFree SET r21t = '', r21i = '', r21o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r21t LIKE '%-%'
  UPDATE OtherFree SET r22t = '', r22i = '', r22o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r22t LIKE '%-%'
  UPDATE OtherFree SET r23t = '', r23i = '', r23o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r23t LIKE '%-%'
  UPDATE OtherFree SET r24t = '', r24i = '', r24o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r24t LIKE '%-%'
  UPDATE OtherFree SET r25t = '', r25i = '', r25o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r25t LIKE '%-%'
  UPDATE OtherFree SET r26t = '', r26i = '', r26o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r26t LIKE '%-%'
  UPDATE OtherFree SET r27t = '', r27i = '', r27o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r27t LIKE '%-%'
  UPDATE OtherFree SET r28t = '', r28i = '', r28o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r28t LIKE '%-%'
  UPDATE OtherFree SET r29t = '', r29i = '', r29o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r29t LIKE '%-%'
  UPDATE OtherFree SET r30t = '', r30i = '', r30o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r30t LIKE '%-%'
  UPDATE OtherFree SET r31t = '', r31i = '', r31o = '' WHERE OfAccount = 1 AND ActiveYear = @Year AND ActiveMonth = @Month AND r31t LIKE '%-%'
END
go

-- The payroll sheet takes over what this finds for its month, from S9.
CREATE PROCEDURE ProposeHours @Year int, @Month int AS
BEGIN
  UPDATE Subject SET S9 = (SELECT REPLACE(REPLACE(REPLACE(
      CAST(CAST(h.Wage AS decimal(18, 3)) AS nvarchar(30)) + '|', '.000|', ''), '0|', ''), '|', '') FROM HourlyPay h
    WHERE h.ActiveYear = @Year AND h.ActiveMonth = @Month AND h.SubjectCode = Subject.SubjectCode AND h.Wage > 0)
  WHERE S7 > '' AND S8 > '' AND SubjectCode LIKE '108_%'
END
go
