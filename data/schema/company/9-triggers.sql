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
