-- What is left of the lines of a paper once other documents have taken from it: invoices take from orders (39, 16) and notes
-- (28, 40), returns from invoices (9, 11). Whatever shows, proposes or checks such a rest asks LinesTaken or OpenLines.
--
-- A row that takes names the order's or invoice's number in FC17, or the notes' ids in FC20, its item, and of several lines
-- with that the one that it was taken from: by LineTaken, of a note by batch and store. What that line has no room for, and
-- what names none, is taken from the top; what goes beyond all of them, from the last line.

CREATE VIEW Digits16 AS
  SELECT 0 AS N UNION ALL SELECT 1 UNION ALL SELECT 2 UNION ALL SELECT 3 UNION ALL SELECT 4 UNION ALL SELECT 5
  UNION ALL SELECT 6 UNION ALL SELECT 7 UNION ALL SELECT 8 UNION ALL SELECT 9 UNION ALL SELECT 10 UNION ALL SELECT 11
  UNION ALL SELECT 12 UNION ALL SELECT 13 UNION ALL SELECT 14 UNION ALL SELECT 15;
go

-- What a row takes of each note that it bills. Offered was left when it was made; what goes beyond all offers comes from the
-- last note. ISNULL around the item keeps the server from reading all of its movements, and CROSS JOIN the embedded one from
-- reading all rows once for each digit. Who joins something to it names this view first, and asks for its SType in place of 1,
-- or that server begins by listing all other rows of 1.
CREATE VIEW NotesTaken AS SELECT
  p.FacCode, p.FactorId, p.SanadYear, p.SType, p.AType, p.MaterialCode, p.AnbarColCode, p.Batch, p.NoteId,
  p.UpTo - p.Above AS Offered,
  CASE WHEN p.FCount <= p.Above THEN 0 WHEN p.FCount < p.UpTo OR p.IsLast = 1 THEN p.FCount - p.Above
    ELSE p.UpTo - p.Above END AS Taken
FROM (SELECT r.FacCode, r.FactorId, r.SanadYear, r.SType, r.AType, ISNULL(r.MaterialCode, '') AS MaterialCode,
    r.AnbarColCode, ISNULL(r.FC7, '') + '/' + ISNULL(r.FC8, '') AS Batch, r.FCount,
    CAST(SUBSTRING(r.NoteParts, 26 * (16 * a.N + b.N) + 1, 10) AS int) AS NoteId,
    CASE WHEN a.N + b.N = 0 THEN 0 ELSE CAST(SUBSTRING(r.NoteParts, 26 * (16 * a.N + b.N) - 15, 16) AS float) END AS Above,
    CAST(SUBSTRING(r.NoteParts, 26 * (16 * a.N + b.N) + 11, 16) AS float) AS UpTo,
    CASE WHEN 26 * (16 * a.N + b.N + 1) >= LEN(r.NoteParts) THEN 1 ELSE 0 END AS IsLast
  FROM FactorRow r CROSS JOIN Digits16 a CROSS JOIN Digits16 b
  WHERE r.FC20 > '' AND r.NoteParts > '' AND r.SType + 0 = 1 AND r.AType + 0 IN (9, 11)
    AND 26 * 16 * a.N < LEN(r.NoteParts) AND 26 * (16 * a.N + b.N) < LEN(r.NoteParts)) p;
go

-- Notes that were billed before rows said how much they take: closed, whatever was billed of them. "+ 0" makes the server
-- search by FC20, which few rows have.
CREATE VIEW NotesClosed AS SELECT
  n.FactorId, n.FactorNum, c.FactorId AS InvoiceId
FROM (SELECT r.FactorId, r.SType, r.AType, CAST(CASE WHEN r.FC20 LIKE '%[^0-9-]%' THEN '0'
        ELSE SUBSTRING(r.FC20, 16 * a.N + b.N + 1, CHARINDEX('-', r.FC20 + '-', 16 * a.N + b.N + 1) - 16 * a.N - b.N - 1)
        END AS int) AS NoteId
      FROM FactorRow r CROSS JOIN Digits16 a CROSS JOIN Digits16 b
      WHERE r.FC20 > '' AND ISNULL(r.NoteParts, '') = '' AND r.SType + 0 = 1 AND r.AType + 0 IN (9, 11)
        AND 16 * a.N < LEN(r.FC20) AND 16 * a.N + b.N < LEN(r.FC20)
        AND SUBSTRING('-' + r.FC20, 16 * a.N + b.N + 1, 1) = '-') c
  JOIN Factor n ON n.FactorId = c.NoteId AND n.SType = c.SType AND n.AType = CASE c.AType WHEN 9 THEN 28 ELSE 40 END;
go

-- Documents with one number, where users number their own. A row that was taken from one of them isn't taken from the other.
-- OtherParty is the other's account, if this one has another.
CREATE VIEW SameNumber AS SELECT
  f.FactorId, o.FactorId AS OtherId, NULLIF(o.SubjectCode, f.SubjectCode) AS OtherParty
FROM Factor f JOIN Factor o ON o.SanadYear = f.SanadYear AND o.SType = f.SType AND o.AType = f.AType
  AND o.FactorNum = f.FactorNum AND o.FactorId <> f.FactorId;
go

-- Each line beside the rows that take of its item, with its name and the one that they give.
CREATE VIEW LinesNamed AS
  SELECT o.FactorId, o.FacCode, o.SanadYear, o.AType, o.MaterialCode, o.FCount, CAST(o.LineId AS nvarchar(50)) AS LineName,
    CAST(d.LineTaken AS nvarchar(50)) AS NameGiven, d.SanadYear AS TakenIn, d.AType AS TakenBy, d.FCount AS Sent,
    d.FCountK AS SentK, d.Mavad AS Back
  FROM FactorRow o
    -- The number both ways round: a search may begin at either side. "+ ''" keeps it from reading all rows of an item.
    JOIN FactorRow d ON d.MaterialCode + '' = o.MaterialCode + '' AND d.FC17 = CAST(o.FactorNum AS nvarchar(20))
      AND o.FactorNum = CASE WHEN d.FC17 NOT LIKE '%[^0-9]%' AND LEN(d.FC17) < 10 THEN CAST(d.FC17 AS int) END
  -- A note may have the number of an order.
  WHERE o.SType = 1 AND o.AType NOT IN (28, 40) AND d.SType = 1 AND d.FC17 > ''
    AND NOT EXISTS (SELECT s.FactorId FROM SameNumber s WHERE s.FactorId = o.FactorId AND s.OtherId = d.TakenFrom)
  UNION ALL
  SELECT o.FactorId, o.FacCode, o.SanadYear, o.AType, o.MaterialCode, o.FCount,
    ISNULL(o.FC7, '') + '/' + ISNULL(o.FC8, '') + '/' + ISNULL(o.AnbarColCode, ''),
    t.Batch + '/' + ISNULL(t.AnbarColCode, ''), t.SanadYear, t.AType, t.Taken, 0, 0
  FROM NotesTaken t JOIN FactorRow o ON o.FactorId = t.NoteId AND o.MaterialCode + '' = t.MaterialCode
  WHERE o.SType = t.SType AND o.AType = CASE t.AType WHEN 9 THEN 28 ELSE 40 END;
go

-- What documents of the kind TakenBy and the year TakenIn have taken of a line. Whoever asks for one paper gives its id as
-- a value, not by a join: every window is split by it and its kind, so the server needn't read the others.
CREATE VIEW LinesTaken AS SELECT
  FactorId, FacCode, SanadYear, AType, TakenIn, TakenBy, MaterialCode, FCount, ItemSent, ItemSentK, ItemBack,
  Own + CASE WHEN Others <= Above THEN 0 WHEN Others - Above < FCount - Own OR FacCode = LastLine THEN Others - Above
    ELSE FCount - Own END AS Taken
FROM (SELECT *,
    ItemSent - SUM(Own) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS Others,
    SUM(FCount - Own) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode ORDER BY FacCode)
      - (FCount - Own) AS Above,
    MAX(FacCode) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS LastLine
  FROM (SELECT *, CASE WHEN Meant <= LikeAbove THEN 0 WHEN Meant - LikeAbove < FCount THEN Meant - LikeAbove
      ELSE FCount END AS Own
    FROM (SELECT *, SUM(FCount) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode, LineName
          ORDER BY FacCode) - FCount AS LikeAbove
      FROM (SELECT FactorId, FacCode, SanadYear, AType, TakenIn, TakenBy, MaterialCode, FCount, LineName, SUM(Sent) AS ItemSent,
          SUM(SentK) AS ItemSentK, SUM(Back) AS ItemBack,
          SUM(CASE WHEN NameGiven = LineName THEN Sent ELSE 0 END) AS Meant
        FROM LinesNamed
        GROUP BY FactorId, FacCode, SanadYear, AType, TakenIn, TakenBy, MaterialCode, FCount, LineName) t) l) n) s;
go

-- What a save asks before it stays. Items are added up over all lines (Line 0), since anything may be taken from any of them;
-- and each line that rows name by itself: two clerks mustn't both take the dear one.
CREATE VIEW EachAndAll AS SELECT 0 AS OfLine UNION ALL SELECT 1;
go

-- Rows that take what others have taken of an order or invoice since they read what was ordered (FC14) and delivered (FC15).
-- What goes beyond that rest is billed on purpose, as are goods of an order that was deleted; no return goes beyond its invoice.
CREATE VIEW TakenTwice AS SELECT
  r.FactorId, r.AType, r.FC17, r.MaterialCode, r.MaterialName
FROM (SELECT c.FactorId, c.SanadYear, c.AType, c.FC17, c.MaterialCode, c.Line, MIN(c.MaterialName) AS MaterialName,
        SUM(c.FCount) AS Taken, SUM(c.KnownRest) AS KnownRest
      FROM (SELECT d.FactorId, d.SanadYear, d.AType, d.FC17, d.MaterialCode, d.MaterialName, d.FCount,
              CASE e.OfLine WHEN 1 THEN d.LineTaken ELSE 0 END AS Line, CASE WHEN d.AType IN (10, 12) THEN d.FCount
                ELSE CASE WHEN ISNUMERIC(d.FC14) = 1 AND d.FC14 LIKE '%[0-9]%' AND d.FC14 NOT LIKE '%[^0-9.eE+ -]%'
                    THEN CAST(d.FC14 AS float) ELSE 0 END
                  - CASE WHEN ISNUMERIC(d.FC15) = 1 AND d.FC15 LIKE '%[0-9]%' AND d.FC15 NOT LIKE '%[^0-9.eE+ -]%'
                    THEN CAST(d.FC15 AS float) ELSE 0 END END AS KnownRest
            FROM FactorRow d JOIN EachAndAll e ON e.OfLine = 0 OR d.LineTaken > 0
            WHERE d.SType = 1 AND d.AType IN (9, 10, 11, 12) AND d.FC17 > '') c
      GROUP BY c.FactorId, c.SanadYear, c.AType, c.FC17, c.MaterialCode, c.Line) r
WHERE CASE WHEN r.Taken < r.KnownRest THEN r.Taken ELSE r.KnownRest END
  > 0.0005 + ISNULL((SELECT SUM(o.FCount) FROM FactorRow o WHERE o.SanadYear = r.SanadYear AND o.SType = 1
                AND o.AType = CASE r.AType WHEN 9 THEN 39 WHEN 11 THEN 16 ELSE r.AType - 1 END
                AND o.MaterialCode = r.MaterialCode AND CAST(o.FactorNum AS nvarchar(20)) = r.FC17
                AND (r.Line = 0 OR o.LineId = r.Line)), CASE WHEN r.AType IN (10, 12) THEN 0 END)
    - ISNULL((SELECT SUM(d.FCount) FROM FactorRow d WHERE d.SanadYear = r.SanadYear AND d.SType = 1 AND d.AType = r.AType
                AND d.MaterialCode = r.MaterialCode AND d.FC17 = r.FC17 AND d.FactorId <> r.FactorId
                AND (r.Line = 0 OR d.LineTaken = r.Line)), 0);
go

-- What an invoice still has of the goods that came back from it: a correction can't take it away.
CREATE VIEW ReturnsCovered AS SELECT
  i.FactorId, i.FactorNum, i.MaterialCode, i.Line
FROM (SELECT o.FactorId, o.SanadYear, o.AType, o.FactorNum, o.MaterialCode, CASE e.OfLine WHEN 1 THEN o.LineId ELSE 0 END AS Line,
        SUM(o.FCount) AS FCount
      FROM FactorRow o JOIN EachAndAll e ON e.OfLine = 0 OR o.LineId > 0
      WHERE o.SType = 1 AND o.AType IN (9, 11)
      GROUP BY o.FactorId, o.SanadYear, o.AType, o.FactorNum, o.MaterialCode, CASE e.OfLine WHEN 1 THEN o.LineId ELSE 0 END) i
WHERE (SELECT SUM(r.FCount) FROM FactorRow r WHERE r.SanadYear = i.SanadYear AND r.SType = 1 AND r.AType = i.AType + 1
    AND r.FC17 = CAST(i.FactorNum AS nvarchar(20)) AND r.MaterialCode = i.MaterialCode
    AND (i.Line = 0 OR r.LineTaken = i.Line)
    AND NOT EXISTS (SELECT s.FactorId FROM SameNumber s WHERE s.FactorId = i.FactorId AND s.OtherId = r.TakenFrom)) <= 0.0005 + i.FCount;
go

-- The lines of orders and of notes of which something is left. Grouped, or the embedded server would look through all that was
-- taken for each line.
CREATE VIEW OpenOrderLines AS SELECT
  o.FactorId, o.FacCode, o.SanadYear, o.SType, o.AType, o.FactorNum, o.FactorDate, o.MaterialCode, o.MaterialName,
  o.MaterialUnit, o.AnbarColCode, o.FCount, ISNULL(t.Taken, 0) AS Taken,
  ROUND(o.FCount - ISNULL(t.Taken, 0), 6) AS Rest
FROM FactorRow o
  LEFT JOIN (SELECT FacCode, SUM(Taken) AS Taken FROM LinesTaken WHERE AType IN (16, 39) AND TakenIn = SanadYear
      AND TakenBy = CASE AType WHEN 39 THEN 9 ELSE 11 END GROUP BY FacCode) t ON t.FacCode = o.FacCode
WHERE o.SType = 1 AND o.AType IN (16, 39) AND o.FCount - ISNULL(t.Taken, 0) > 0.0005;
go

CREATE VIEW OpenNoteLines AS SELECT
  o.FactorId, o.FacCode, o.SanadYear, o.SType, o.AType, o.FactorNum, o.FactorDate, o.MaterialCode, o.MaterialName,
  o.MaterialUnit, o.AnbarColCode, o.FCount, ISNULL(t.Taken, 0) AS Taken,
  ROUND(o.FCount - ISNULL(t.Taken, 0), 6) AS Rest
FROM FactorRow o
  LEFT JOIN (SELECT FacCode, SUM(Taken) AS Taken FROM LinesTaken WHERE AType IN (28, 40) GROUP BY FacCode) t
    ON t.FacCode = o.FacCode
WHERE o.SType = 1 AND o.AType IN (28, 40) AND o.FCount - ISNULL(t.Taken, 0) > 0.0005
  AND o.FactorId NOT IN (SELECT FactorId FROM NotesClosed);
go

CREATE VIEW OpenLines AS SELECT * FROM OpenOrderLines UNION ALL SELECT * FROM OpenNoteLines;
go
