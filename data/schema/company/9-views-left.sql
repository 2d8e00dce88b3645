-- What is left of the lines of a paper once other documents have taken from it: invoices take from orders (39, 16) and notes
-- (28, 40), returns from invoices (9, 11). Whatever shows, proposes or checks such a rest asks LinesTaken or OpenLines.
--
-- A row that takes names the order's or invoice's number in FC17, or the notes' ids in FC20, its item, and of several lines
-- with that the one that it was taken from (LineTaken). Older rows don't: they take from the line with their name, then price
-- (a note has none: its batch), then store; what these have no room for, from others of that name and price, then from the
-- top. The last line takes what goes beyond all of them. Where goods return to says nothing about the line that they left
-- with.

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
  p.FacCode, p.FactorId, p.SanadYear, p.SType, p.AType, p.MaterialCode, p.MaterialName, p.AnbarColCode, p.Batch, p.NoteId,
  p.UpTo - p.Above AS Offered,
  CASE WHEN p.FCount <= p.Above THEN 0 WHEN p.FCount < p.UpTo OR p.IsLast = 1 THEN p.FCount - p.Above
    ELSE p.UpTo - p.Above END AS Taken
FROM (SELECT r.FacCode, r.FactorId, r.SanadYear, r.SType, r.AType, ISNULL(r.MaterialCode, '') AS MaterialCode,
    ISNULL(r.MaterialName, '') AS MaterialName, r.AnbarColCode, ISNULL(r.FC7, '') + '/' + ISNULL(r.FC8, '') AS Batch, r.FCount,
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

-- Each row that takes, beside all lines of its paper with its item; Nearness tells the one that it means.
CREATE VIEW LinesNamed AS
  SELECT o.FactorId, o.FacCode, o.SanadYear, o.AType, o.MaterialCode, ISNULL(o.MaterialName, '') AS MaterialName, o.FCount,
    CASE WHEN o.FiEx <> 0 THEN o.FiEx ELSE o.Fi END AS LinePrice, '' AS Batch,
    CASE WHEN d.AType IN (10, 12) THEN '' ELSE ISNULL(o.AnbarColCode, '') END
      + ISNULL('/' + CAST(o.LineId AS nvarchar(10)), '') AS Place,
    d.FacCode AS TakingCode, d.SanadYear AS TakenIn, d.AType AS TakenBy, d.FCount AS Sent, d.FCountK AS SentK,
    d.Mavad AS Back,
    CASE WHEN d.LineTaken = o.LineId THEN 8 ELSE 0 END
      + CASE WHEN ISNULL(d.MaterialName, '') = ISNULL(o.MaterialName, '') THEN 4 ELSE 0 END
      + CASE WHEN CASE WHEN o.FiEx <> 0 AND d.FiEx <> 0 THEN d.FiEx - o.FiEx ELSE d.Fi - o.Fi END = 0 THEN 2 ELSE 0 END
      + CASE WHEN d.AnbarColCode = o.AnbarColCode AND d.AType NOT IN (10, 12) THEN 1 ELSE 0 END AS Nearness
  FROM FactorRow o
    -- The number both ways round: a search may begin at either side. "+ ''" keeps it from reading all rows of an item.
    JOIN FactorRow d ON d.MaterialCode + '' = o.MaterialCode + '' AND d.FC17 = CAST(o.FactorNum AS nvarchar(20))
      AND o.FactorNum = CASE WHEN d.FC17 NOT LIKE '%[^0-9]%' AND LEN(d.FC17) < 10 THEN CAST(d.FC17 AS int) END
  -- A note may have the number of an order.
  WHERE o.SType = 1 AND o.AType NOT IN (28, 40) AND d.SType = 1 AND d.FC17 > ''
  UNION ALL
  SELECT o.FactorId, o.FacCode, o.SanadYear, CASE t.AType WHEN 9 THEN 28 ELSE 40 END, o.MaterialCode,
    ISNULL(o.MaterialName, ''), o.FCount, 0, ISNULL(o.FC7, '') + '/' + ISNULL(o.FC8, ''), ISNULL(o.AnbarColCode, ''), t.FacCode, t.SanadYear, t.AType, t.Taken, 0, 0,
    CASE WHEN t.MaterialName = ISNULL(o.MaterialName, '') THEN 4 ELSE 0 END
      + CASE WHEN t.Batch = ISNULL(o.FC7, '') + '/' + ISNULL(o.FC8, '') THEN 2 ELSE 0 END
      + CASE WHEN t.AnbarColCode = o.AnbarColCode THEN 1 ELSE 0 END
  FROM NotesTaken t JOIN FactorRow o ON o.FactorId = t.NoteId AND o.MaterialCode + '' = t.MaterialCode
  WHERE o.SType = t.SType AND o.AType = CASE t.AType WHEN 9 THEN 28 ELSE 40 END;
go

-- The same with what was taken of the item in all, counted with each line, and whether it has several.
CREATE VIEW ItemsNamed AS SELECT *,
  SUM(Sent) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS AllSent,
  SUM(SentK) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS AllSentK,
  SUM(Back) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS AllBack,
  MIN(TakingCode) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS FirstOfAll,
  CASE WHEN MIN(FacCode) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode)
    < MAX(FacCode) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) THEN 1 ELSE 0 END AS Several
FROM LinesNamed;
go

-- What documents of the kind TakenBy and the year TakenIn have taken of a line. Whoever asks for one paper gives its id as
-- a value, not by a join: every window is split by it and its kind, so the server needn't read the others. Most items have
-- one line, which takes all; only several share it in the long way.
CREATE VIEW LinesTaken AS SELECT
  FactorId, FacCode, SanadYear, AType, TakenIn, TakenBy, MaterialCode, FCount, AllSent AS ItemSent, AllSentK AS ItemSentK,
  AllBack AS ItemBack, CASE WHEN AllSent > 0 THEN AllSent ELSE 0 END AS Taken
FROM ItemsNamed WHERE Several = 0 AND TakingCode = FirstOfAll
UNION ALL
SELECT
  FactorId, FacCode, SanadYear, AType, TakenIn, TakenBy, MaterialCode, FCount, ItemSent, ItemSentK, ItemBack,
  Placed + CASE WHEN Surplus <= Above THEN 0 WHEN Surplus - Above < FCount - Placed THEN Surplus - Above
      ELSE FCount - Placed END
    + CASE WHEN FacCode = LastLine AND Surplus > Room THEN Surplus - Room ELSE 0 END AS Taken
FROM (SELECT *, SUM(FCount - Placed) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode
      ORDER BY FacCode) - (FCount - Placed) AS Above
  FROM (SELECT *,
      SUM(FCount - Placed) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS Room,
      SUM(Meant - Placed) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS Surplus,
      SUM(Meant) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS ItemSent,
      SUM(MeantK) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS ItemSentK,
      SUM(MeantBack) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS ItemBack,
      MAX(FacCode) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode) AS LastLine
    FROM (SELECT *, Own + CASE WHEN LikeSurplus <= LikeAbove THEN 0 WHEN LikeSurplus - LikeAbove < FCount - Own
          THEN LikeSurplus - LikeAbove ELSE FCount - Own END AS Placed
      FROM (SELECT *, SUM(FCount - Own) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode,
            MaterialName, LinePrice, Batch ORDER BY FacCode) - (FCount - Own) AS LikeAbove
        FROM (SELECT *, SUM(Meant - Own) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode,
              MaterialName, LinePrice, Batch) AS LikeSurplus
          FROM (SELECT *, CASE WHEN PlaceMeant <= PlaceAbove THEN 0 WHEN PlaceMeant - PlaceAbove < FCount
              THEN PlaceMeant - PlaceAbove ELSE FCount END AS Own
            FROM (SELECT *,
                SUM(Meant) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode,
                  MaterialName, LinePrice, Batch, Place) AS PlaceMeant,
                SUM(FCount) OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode,
                  MaterialName, LinePrice, Batch, Place ORDER BY FacCode) - FCount AS PlaceAbove
            FROM (SELECT *,
                SUM(CASE WHEN Choice = 1 THEN Sent ELSE 0 END) OVER
                  (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode, FacCode) AS Meant,
                SUM(CASE WHEN Choice = 1 THEN SentK ELSE 0 END) OVER
                  (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode, FacCode) AS MeantK,
                SUM(CASE WHEN Choice = 1 THEN Back ELSE 0 END) OVER
                  (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode, FacCode) AS MeantBack,
                MIN(TakingCode) OVER
                  (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode, FacCode) AS FirstTaking
              FROM (SELECT *, ROW_NUMBER() OVER (PARTITION BY FactorId, SanadYear, AType, TakenIn, TakenBy, MaterialCode,
                    TakingCode ORDER BY Nearness DESC, FacCode) AS Choice
                FROM ItemsNamed WHERE Several = 1) c) m
            WHERE TakingCode = FirstTaking) g) o) l) a) p) s) t;
go

-- What a save asks before it stays. Items are added up over all lines (Line 0), since anything may be taken from any of them;
-- and each line that rows name by itself: two clerks mustn't both take the dear one.
CREATE VIEW EachAndAll AS SELECT 0 AS OfLine UNION ALL SELECT 1;
go

-- Rows that take what others have taken of an order or invoice since they read what was ordered (FC14) and delivered (FC15).
-- What goes beyond that rest is billed on purpose; no return goes beyond its invoice.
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
  > 0.0005 + (SELECT SUM(o.FCount) FROM FactorRow o WHERE o.SanadYear = r.SanadYear AND o.SType = 1
                AND o.AType = CASE r.AType WHEN 9 THEN 39 WHEN 11 THEN 16 ELSE r.AType - 1 END
                AND o.MaterialCode = r.MaterialCode AND CAST(o.FactorNum AS nvarchar(20)) = r.FC17
                AND (r.Line = 0 OR o.LineId = r.Line))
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
    AND (i.Line = 0 OR r.LineTaken = i.Line)) <= 0.0005 + i.FCount;
go

-- The lines of orders and of notes of which something is left. Grouped, or the embedded server would look through all that was
-- taken for each line.
CREATE VIEW OpenOrderLines AS SELECT
  o.FactorId, o.FacCode, o.SanadYear, o.SType, o.AType, o.FactorNum, o.FactorDate, o.MaterialCode, o.MaterialName,
  o.MaterialUnit, o.AnbarColCode, o.FCount, ISNULL(t.Taken, 0) AS Taken,
  CAST(ROUND(o.FCount - ISNULL(t.Taken, 0), 6) AS float) AS Rest
FROM FactorRow o
  LEFT JOIN (SELECT FacCode, SUM(Taken) AS Taken FROM LinesTaken WHERE AType IN (16, 39) AND TakenIn = SanadYear
      AND TakenBy = CASE AType WHEN 39 THEN 9 ELSE 11 END GROUP BY FacCode) t ON t.FacCode = o.FacCode
WHERE o.SType = 1 AND o.AType IN (16, 39) AND o.FCount - ISNULL(t.Taken, 0) > 0.0005;
go

CREATE VIEW OpenNoteLines AS SELECT
  o.FactorId, o.FacCode, o.SanadYear, o.SType, o.AType, o.FactorNum, o.FactorDate, o.MaterialCode, o.MaterialName,
  o.MaterialUnit, o.AnbarColCode, o.FCount, ISNULL(t.Taken, 0) AS Taken,
  CAST(ROUND(o.FCount - ISNULL(t.Taken, 0), 6) AS float) AS Rest
FROM FactorRow o
  LEFT JOIN (SELECT FacCode, SUM(Taken) AS Taken FROM LinesTaken WHERE AType IN (28, 40) GROUP BY FacCode) t
    ON t.FacCode = o.FacCode
WHERE o.SType = 1 AND o.AType IN (28, 40) AND o.FCount - ISNULL(t.Taken, 0) > 0.0005
  AND o.FactorId NOT IN (SELECT FactorId FROM NotesClosed);
go

CREATE VIEW OpenLines AS SELECT * FROM OpenOrderLines UNION ALL SELECT * FROM OpenNoteLines;
go
