-- Procedures that the program, its reports and stored scripts call.

-- Stock on hand and its unit value, first in first out: what is left are the latest receipts that set a cost.
-- @P1: store, empty = all.
CREATE PROCEDURE SPMojodiFifo @Year nvarchar(10), @ToDate nvarchar(10), @Kind int = 1, @P1 nvarchar(50) = '' AS
BEGIN
  SELECT v.MaterialCode AS materialcode, m.MaterialName, m.M1, v.Stock AS sell,
    CASE WHEN v.Valued > 0 THEN ROUND(v.Worth / v.Valued, 2) ELSE 0 END AS price
  FROM (
    SELECT s.MaterialCode, s.Stock, SUM(CASE WHEN l.Later + l.Received <= s.Stock THEN l.Received
        WHEN l.Later < s.Stock THEN s.Stock - l.Later ELSE 0 END) AS Valued,
      SUM(l.Fi * CASE WHEN l.Later + l.Received <= s.Stock THEN l.Received
        WHEN l.Later < s.Stock THEN s.Stock - l.Later ELSE 0 END) AS Worth
    FROM (
      SELECT MaterialCode, ROUND(SUM(FCountSign), 6) AS Stock FROM FactorRow
      WHERE SanadYear = @Year AND FactorDate <= @ToDate AND (@P1 = '' OR AnbarColCode = @P1)
      GROUP BY MaterialCode
    ) s LEFT JOIN (
      SELECT r.MaterialCode, r.Fi, r.FCountSign AS Received, ISNULL((
        SELECT SUM(n.FCountSign) FROM FactorRow n
        WHERE n.MaterialCode = r.MaterialCode AND n.SanadYear = @Year AND n.FactorDate <= @ToDate
          AND (@P1 = '' OR n.AnbarColCode = @P1) AND n.AType IN (11, 14, 111, 113, 159) AND n.FCountSign > 0
          AND (n.FactorDate > r.FactorDate OR (n.FactorDate = r.FactorDate AND n.FacCode > r.FacCode))), 0) AS Later
      FROM FactorRow r
      WHERE r.SanadYear = @Year AND r.FactorDate <= @ToDate AND (@P1 = '' OR r.AnbarColCode = @P1)
        AND r.AType IN (11, 14, 111, 113, 159) AND r.FCountSign > 0
    ) l ON l.MaterialCode = s.MaterialCode
    WHERE s.Stock > 0
    GROUP BY s.MaterialCode, s.Stock
  ) v LEFT JOIN Material m ON m.MaterialCode = v.MaterialCode
  ORDER BY v.MaterialCode
END
go

-- Profit of each item sold, less what came back: quantity, average sale price, average cost, cost, sales. Both sides
-- carry their share of the document's costs and discounts. @P1: store, empty = all.
CREATE PROCEDURE SPSoodFactorAvM @Year nvarchar(10), @ToDate nvarchar(10), @Kind int = 1, @P1 nvarchar(50) = '' AS
BEGIN
  DECLARE @Decimals int
  SELECT @Decimals = InDocuments FROM AmountDecimals
  SELECT s.MaterialCode, s.T1, ROUND(s.F1 / s.T1, 2) AS FF1, ROUND(ISNULL(b.Unit, 0), 2) AS KK1,
    ROUND(ISNULL(b.Unit, 0) * s.T1, @Decimals) AS K1, ROUND(s.F1, @Decimals) AS F1
  FROM (
    SELECT MaterialCode, SUM(CASE AType WHEN 9 THEN FCount ELSE -FCount END) AS T1,
      SUM(CASE AType WHEN 9 THEN 1 ELSE -1 END
        * (Price + CASE WHEN SumFactor > 0 THEN Price * (Hazineh - Takhfif) / SumFactor ELSE 0 END)) AS F1
    FROM FactorFull
    WHERE SanadYear = @Year AND FactorDate <= @ToDate AND AType IN (9, 10) AND (@P1 = '' OR AnbarColCode = @P1)
    GROUP BY MaterialCode HAVING SUM(CASE AType WHEN 9 THEN FCount ELSE -FCount END) <> 0
  ) s LEFT JOIN (
    SELECT MaterialCode,
      SUM(Price + CASE WHEN SumFactor > 0 THEN Price * (Hazineh - Takhfif) / SumFactor ELSE 0 END) / SUM(FCount) AS Unit
    FROM FactorFull
    WHERE SanadYear = @Year AND FactorDate <= @ToDate AND AType IN (11, 14) AND (@P1 = '' OR AnbarColCode = @P1)
    GROUP BY MaterialCode HAVING SUM(FCount) > 0
  ) b ON b.MaterialCode = s.MaterialCode
  ORDER BY s.MaterialCode
END
go

-- Refills tmpsefaresh with the open orders. The option SefareshAtype holds the kind of the order documents, empty: none.
-- What delivers a kind of the shop's own isn't known: all but returns, whose rows name invoices.
CREATE PROCEDURE sp_sefaresh @materialCode nvarchar(50) = '', @SubjectCode nvarchar(50) = '', @UserID int = 0 AS
BEGIN
  DELETE FROM tmpsefaresh
  INSERT INTO tmpsefaresh (materialCode, SubjectCode, UserID, FCount, Price)
  SELECT r.MaterialCode, r.SubjectCode, @UserID, r.FCount - ISNULL(t.Taken, 0), ROUND((r.FCount - ISNULL(t.Taken, 0)) * r.Fi, a.InDocuments)
  FROM FactorFull r CROSS JOIN AmountDecimals a
    LEFT JOIN (SELECT FacCode, SUM(Taken) AS Taken FROM LinesTaken
      WHERE TakenIn = SanadYear AND TakenBy NOT IN (10, 12)
        AND TakenBy = CASE AType WHEN 39 THEN 9 WHEN 16 THEN 11 ELSE TakenBy END
      GROUP BY FacCode) t ON t.FacCode = r.FacCode
  WHERE r.AType = (SELECT MAX(DicValue) FROM Dictionary WHERE DicName = 'SefareshAtype' AND DicValue <> '')
    AND (@materialCode = '' OR r.MaterialCode = @materialCode) AND (@SubjectCode = '' OR r.SubjectCode = @SubjectCode)
    AND r.FCount - ISNULL(t.Taken, 0) > 0.0005
END
go

-- Maintenance calls of other editions that have nothing to do here. They exist so that a script that calls them runs on.
CREATE PROCEDURE CreateFactor AS RETURN
go
CREATE PROCEDURE Enteghal_VOK @Step int = 0 AS RETURN
go
CREATE PROCEDURE insertTable AS RETURN
go
CREATE PROCEDURE DelField @Form nvarchar(100) = '' AS RETURN
go
CREATE PROCEDURE DropTable @Form nvarchar(100) = '' AS RETURN
go
CREATE PROCEDURE DropTable2 @Form nvarchar(100) = '' AS RETURN
go
CREATE PROCEDURE DropTable3 @Form nvarchar(100) = '' AS RETURN
go
CREATE PROCEDURE DropTable4 @Form nvarchar(100) = '' AS RETURN
go
CREATE PROCEDURE DropTable5 @Form nvarchar(100) = '' AS RETURN
go
CREATE PROCEDURE DropTable6 @Form nvarchar(100) = '' AS RETURN
go
CREATE PROCEDURE DropTable7 @Form nvarchar(100) = '' AS RETURN
go
CREATE PROCEDURE DropTable8 @Form nvarchar(100) = '' AS RETURN
go
CREATE PROCEDURE View3 AS RETURN
go
CREATE PROCEDURE View4 AS RETURN
go
CREATE PROCEDURE View6 AS RETURN
go
CREATE PROCEDURE View7 AS RETURN
go
CREATE PROCEDURE View8 AS RETURN
go
CREATE PROCEDURE View9 AS RETURN
go
CREATE PROCEDURE View11 AS RETURN
go
CREATE PROCEDURE View12 AS RETURN
go
CREATE PROCEDURE View13 AS RETURN
go
CREATE PROCEDURE View14 AS RETURN
go
CREATE PROCEDURE View15 AS RETURN
go
CREATE PROCEDURE View16 AS RETURN
go
CREATE PROCEDURE View17 AS RETURN
go
CREATE PROCEDURE AnbarColDetailOrder AS RETURN
go
