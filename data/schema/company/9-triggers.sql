-- The costing runs recompute only items with marked rows, so every change of a row marks all rows of its item.
-- They switch the triggers off while they clear the marks. No statement in here fires a trigger again.
-- Services are never in stock, whatever document names them: their quantities get no sign.

CREATE TRIGGER flagchange ON FactorRow AFTER INSERT, UPDATE AS BEGIN
  UPDATE FactorRow SET flagch = 1
  WHERE flagch = 0 AND MaterialCode IN (SELECT MaterialCode FROM inserted UNION SELECT MaterialCode FROM deleted);
  UPDATE TmpRep SET flagchRep = 1 WHERE flagchRep = 0;
  UPDATE FactorRow SET FCountSign = 0, FCountSignG = 0, FCountKSign = 0, FCountKSignG = 0, FCountJSign = 0,
    FCountJSignG = 0, FCountBSign = 0, FCountBSignG = 0
  WHERE FacCode IN (SELECT i.FacCode FROM inserted i JOIN Services s ON i.MaterialCode LIKE s.Codes);
END
go

CREATE TRIGGER flagchangeDEl ON FactorRow AFTER DELETE AS BEGIN
  UPDATE FactorRow SET flagch = 1 WHERE flagch = 0 AND MaterialCode IN (SELECT MaterialCode FROM deleted);
  UPDATE TmpRep SET flagchRep = 1 WHERE flagchRep = 0;
  DELETE FROM TmpRep WHERE MaterialCode IN (SELECT MaterialCode FROM deleted)
    AND MaterialCode NOT IN (SELECT MaterialCode FROM FactorRow WHERE MaterialCode IS NOT NULL);
END
go

-- A piece that we buy back is its new purchase's. Its row until then goes on under another number ("SN-1 (1)"), so that the old
-- sale and the old purchase still find it. A piece that hasn't left keeps its number, which the unique index then refuses.
CREATE TRIGGER PieceBoughtBack ON Serial AFTER INSERT, UPDATE AS BEGIN
  UPDATE Serial SET FormerNo = SerialNo,
    SerialNo = SerialNo + ' (' + CAST((SELECT COUNT(*) + 1 FROM Serial b WHERE b.FormerNo = Serial.SerialNo) AS nvarchar(10)) + ')'
  WHERE TakesOver = 0 AND FlagSale = 1 AND ISNULL(FlagSaleBF, 0) = 0 AND ISNULL(UserLock, 0) = 0
    AND SerialNo IN (SELECT i.SerialNo FROM inserted i WHERE i.TakesOver = 1);
  UPDATE Serial SET TakesOver = 0 WHERE SerialId IN (SELECT i.SerialId FROM inserted i WHERE i.TakesOver = 1);
END
go

-- Without that purchase the piece is again whose it was last. A new year has these rows in any order; their numbers tell it.
CREATE TRIGGER PieceGivenBack ON Serial AFTER DELETE AS
  UPDATE Serial SET SerialNo = FormerNo, FormerNo = NULL
  WHERE SerialId IN (SELECT (SELECT TOP 1 b.SerialId FROM Serial b WHERE b.FormerNo = d.SerialNo
    ORDER BY LEN(b.SerialNo) DESC, b.SerialNo DESC) FROM deleted d);
go
