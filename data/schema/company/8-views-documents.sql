-- Views of documents and stock.

-- What the codes of services begin with, as a pattern. They are never in stock. Without the option there are none.
CREATE VIEW Services AS SELECT DicValue + '%' AS Codes FROM Dictionary WHERE DicName = 'ServiceGroup' AND DicValue > '';
go

-- What can lie in a store: no group and no service. A code of the first page is an item when it has a unit, else a group
-- that is still empty.
CREATE VIEW StockedGoods AS SELECT MaterialCode FROM Material
WHERE ISNULL(Nsub, 0) = 0 AND (ParentCode <> '0' OR M1 > '0')
  AND NOT EXISTS (SELECT s.Codes FROM Services s WHERE MaterialCode LIKE s.Codes);
go

-- One record for each document row: date, number and party from the header, kinds and their captions from the row. A row
-- of a transfer or stock count is of another kind than the document, whose own is HeadAType.
-- Takhfif is the whole discount of the document: where its form keeps no such total, the fixed discount T0.
-- RowYear and RowDate are the same year and date as the row itself has them, where an index finds them.
CREATE VIEW FactorFull AS SELECT
  r.FacCode, r.FactorId,
  ISNULL(f.SanadYear, r.SanadYear) AS SanadYear,
  ISNULL(f.FactorNum, r.FactorNum) AS FactorNum,
  ISNULL(f.FactorDate, r.FactorDate) AS FactorDate,
  ISNULL(NULLIF(r.AType, 0), f.AType) AS AType,
  ISNULL(f.AType, r.AType) AS HeadAType,
  ISNULL(NULLIF(r.SType, 0), f.SType) AS SType,
  ISNULL(NULLIF(r.VType, 0), f.VType) AS VType,
  ISNULL(NULLIF(r.ATypeText, ''), f.ATypeText) AS ATypeText,
  ISNULL(NULLIF(r.STypeText, ''), f.STypeText) AS STypeText,
  ISNULL(NULLIF(r.VTypeText, ''), f.VTypeText) AS VTypeText,
  ISNULL(NULLIF(r.AvalDoreh, ''), f.AvalDoreh) AS AvalDoreh,
  ISNULL(NULLIF(f.NoeSabt, 0), r.NoeSabt) AS NoeSabt,
  ISNULL(NULLIF(f.SubjectCode, ''), r.SubjectCode) AS SubjectCode,
  ISNULL(NULLIF(f.SubjectName, ''), r.SubjectName) AS SubjectName,
  ISNULL(NULLIF(f.SubjectFreeCode, ''), r.SubjectFreeCode) AS SubjectFreeCode,
  ISNULL(NULLIF(f.SubjectFreeName, ''), r.SubjectFreeName) AS SubjectFreeName,
  r.AnbarColCode, r.AnbarColName,
  ISNULL(NULLIF(r.AnbarGroupCode, ''), a.ParentCode) AS AnbarGroupCode,
  ISNULL(NULLIF(r.AnbarGroupName, ''), a.ParentName) AS AnbarGroupName,
  r.ShelfCode, r.AnbarCodeD1, r.AnbarCodeD2, r.MaterialCode, r.MaterialName, r.FullName, r.CodeHesab, r.MaterialUnit,
  r.MaterialUnit2, r.FCount, r.FCountK, r.FCountJ, r.FCountB, r.SCount, r.RFCount, r.Nesbat, r.NesbatB, r.Fi, r.Price,
  r.PriceNet,
  ISNULL(NULLIF(r.C5, 0), r.Price) AS C5,
  r.FiEx, r.PriceEx, r.FiWithSlash, r.PriceWithSlash, r.FiTamam, r.FiKharid, r.Mavad, r.MS5, r.SoodKala,
  r.KhabKalaTim, r.RTKK, r.TakhfifKK, r.TakhfifKKM, r.Pursant, r.ExchangeName, r.ExchangeCode, r.FCountSign,
  r.FCountSignG, r.FCountSignRH, r.FCountKSign, r.FCountKSignG, r.FCountJSign, r.FCountJSignG, r.FCountBSign,
  r.FCountBSignG, r.DCountSign, r.RHCountSign, r.SHCountSign, r.Eini, r.Kasr, r.Ezaf, r.BedF27, s.S2, s.S3, m.M4,
  m.M17, r.NoSanadForLine, r.MainCode, r.MainName, r.MavadCode, r.MavadName, r.Unit, r.Tedad, r.MFi, r.MPrice,
  r.MMaterialCode,
  ISNULL(m.MaterialName, r.MMaterialName) AS MMaterialName,
  r.MFCount, r.MMavad, r.MHazineCode, r.MHazineName, r.MFiHazineh, r.MCodeHesab, r.KalaTarkib, r.FacFro, r.FRelation,
  r.Karton, r.Tick, r.Selected1, r.Selected2, r.Selected3, r.Selected4, r.Selected5, r.Selected6, r.selected7,
  r.ColorRow, r.flagch, r.FC1, r.FC2, r.FC3, r.FC4, r.FC5, r.FC6, r.FC7, r.FC8, r.FC9, r.FC10, r.FC11, r.FC12, r.FC13,
  r.FC14, r.FC15, r.FC16, r.FC17, r.FC18, r.FC19, r.FC20, r.FC21, r.UserId, r.UserName, r.UserIdEdit, r.UserEdit,
  r.UserIdEdit1, r.UserEdit1, m.M1, m.M2, m.M7, m.M18, f.FactorNoeId, f.ProjectCode, f.Address, f.Tel, f.Fax,
  f.Mobile, f.S13, f.ModirCode, f.ModirName, f.VizitorCode, f.VizitorName, f.FactorNote, f.SanadDoc, f.KindSale,
  f.ExchangeCodeS, f.returnfactornum, f.SumFactor,
  ISNULL(NULLIF(f.Takhfif, 0), f.T0) AS Takhfif,
  f.Hazineh + ISNULL(f.VatCost, 0) AS Hazineh, f.ArzeshAfzoode, f.SumArzesh, f.SoodFactorF,
  f.C1, f.C1Ex, f.C2, f.C3, f.C4, f.C6, f.T0D, f.T0DR, f.T0, f.T0Note, f.SumTK, f.H0D, f.H0DR, f.H0, f.H0Note,
  f.SumHK, f.DT1, f.RT1, f.MT1, f.ST1, f.DT2, f.RT2, f.MT2, f.ST2, f.DT3, f.RT3, f.MT3, f.ST3, f.DH1, f.RH1, f.MH1,
  f.SH1, f.CH1, f.DH2, f.RH2, f.MH2, f.SH2, f.CH2, f.DH3, f.RH3, f.MH3, f.SH3, f.CH3, f.SumH1Ex, f.SumH2Ex,
  f.MondehPre, f.MondehPos, f.vsubjectcode, f.CurrentRemain, f.FactorKind, f.FactorKind1, f.FactorKind2,
  f.FactorState, f.FlagVaziat, f.Vaziat, f.SanadNum, f.RasidNum, f.SanadNumNew, f.UserLock, f.Sazman, f.HavalehNum,
  f.HavalehDate, f.TozieCode, f.TozieName, f.Driver_Code, f.Driver_Name, f.Car_Number, f.PrintNo, f.FlagPrint,
  f.Tick1, f.Tick2, f.Tick3, f.Tick4, f.Tick5, f.F1, f.F2, f.F3, f.F4, f.F5, f.F6, f.F7, f.F8, f.F9, f.F10, f.F11,
  f.F12, f.F13, f.F14, f.F15, f.F16, f.F17, f.F18, f.F19, f.F20, f.F21, f.F22, f.F23, f.F24, f.F25, f.F26, f.F27,
  f.F28, f.F29, f.F30, f.F31, f.F32, f.F33, f.F34, f.F35, f.F36, f.F37, f.F38, f.F39, f.F40, f.F41, f.F42, f.F43,
  f.F44, f.F45, f.F46, f.F47, f.F48, f.F49, f.F50, f.UserDate, f.UserTime, f.DateEdit, f.TimeEdit, f.DateEdit1,
  f.TimeEdit1, f.factorbdate, r.SanadYear AS RowYear, r.FactorDate AS RowDate
FROM FactorRow r
  LEFT JOIN Factor f ON f.FactorId = r.FactorId
  LEFT JOIN Material m ON m.MaterialCode = r.MaterialCode
  LEFT JOIN Subject s ON s.SubjectCode = f.SubjectCode
  LEFT JOIN AnbarCol a ON a.AnbarColCode = r.AnbarColCode;
go

CREATE VIEW FactorInfo AS SELECT * FROM FactorFull;
go

-- What sales, purchases and their returns come to (Total), and what of it was paid with them: in cash, or by card and transfer.
-- The rest stands on the party's account.
CREATE VIEW InvoiceMoney AS SELECT
  FactorId, SanadYear, AType, STypeText, ATypeText, FactorNum, FactorDate, SubjectCode, SumFactor AS Goods,
  ISNULL(T0, 0) AS Discount, ISNULL(SumArzesh, 0) AS Vat, ISNULL(C1, 0) AS Total, ISNULL(C2, 0) AS InCash, ISNULL(C3, 0) AS ByBank,
  ISNULL(C5, 0) AS OnAccount
FROM Factor
WHERE SType = 1 AND AType IN (9, 10, 11, 12);
go

-- Rows of the second stock count.
CREATE VIEW FactorFullGha AS SELECT * FROM FactorFull WHERE FCountSignG <> 0;
go

CREATE VIEW FactorInfoGha AS SELECT * FROM FactorFull WHERE FCountSignG <> 0;
go

-- Stock movements.
CREATE VIEW FactorRowAnMa AS SELECT
  FacCode, SanadYear, FactorDate, SType, AType, AnbarColCode, MaterialCode, FCount, FCountSign, FCountSignG
FROM FactorRow;
go

CREATE VIEW FactorRowAnZiMa AS SELECT
  ISNULL(AnbarColCode, '') + '-' + ISNULL(ShelfCode, '') + '-' + ISNULL(MaterialCode, '') AS AnMa,
  AnbarColCode, ShelfCode, MaterialCode, SanadYear, FactorDate, SType, AType, FCount, FCountSign
FROM FactorRow;
go

-- Stock of each item in each store.
CREATE VIEW AnbarMojodi AS SELECT
  ISNULL(AnbarColCode, '') + '-' + ISNULL(MaterialCode, '') AS AnMa,
  AnbarColCode, MaterialCode,
  ROUND(SUM(FCountSign), 6) AS Mojodi,
  ROUND(SUM(FCountSignRH), 6) AS MojodiRH,
  ROUND(SUM(FCountKSign), 6) AS SFCountKSign
FROM FactorRow
GROUP BY AnbarColCode, MaterialCode;
go

-- AnbarMojodi by shelf.
CREATE VIEW AnbarShMojodi AS SELECT
  ISNULL(AnbarColCode, '') + '-' + ISNULL(ShelfCode, '') + '-' + ISNULL(MaterialCode, '') AS AnMa,
  AnbarColCode, ShelfCode, MaterialCode,
  ROUND(SUM(FCountSign), 6) AS Mojodi,
  ROUND(SUM(FCountSignRH), 6) AS MojodiRH,
  ROUND(SUM(FCountKSign), 6) AS SFCountKSign
FROM FactorRow
GROUP BY AnbarColCode, ShelfCode, MaterialCode;
go

-- Items with their stock in all stores; opened like a coded table, so changes reach Material.
CREATE VIEW MaterialMojodi AS SELECT
  m.*, m.MaterialId AS MaterialMojodiId, m.MaterialCode AS MaterialMojodiCode, m.MaterialName AS MaterialMojodiName,
  m.MaterialType AS MaterialMojodiType,
  ROUND(ISNULL((SELECT SUM(r.FCountSign) FROM FactorRow r
    WHERE r.MaterialCode = m.MaterialCode), 0), 6) AS Mojodi,
  ROUND(ISNULL((SELECT SUM(r.FCountKSign) FROM FactorRow r
    WHERE r.MaterialCode = m.MaterialCode), 0), 6) AS MojodiK,
  ROUND(ISNULL((SELECT SUM(r.FCountSignG) FROM FactorRow r
    WHERE r.MaterialCode = m.MaterialCode), 0), 6) AS Mojodig,
  ROUND(ISNULL((SELECT SUM(r.FCountSignRH) FROM FactorRow r
    WHERE r.MaterialCode = m.MaterialCode), 0), 6) AS MojodiRH
FROM Material m;
go

CREATE VIEW MaterialMojodiNew AS SELECT * FROM MaterialMojodi;
go

-- MaterialMojodi with the second stock.
CREATE VIEW MaterialMojodiGha AS SELECT
  m.*, m.MaterialId AS MaterialMojodiId, m.MaterialCode AS MaterialMojodiCode, m.MaterialName AS MaterialMojodiName,
  m.MaterialType AS MaterialMojodiType,
  ROUND(ISNULL((SELECT SUM(r.FCountSignG) FROM FactorRow r
    WHERE r.MaterialCode = m.MaterialCode), 0), 6) AS Mojodi,
  ROUND(ISNULL((SELECT SUM(r.FCountKSign) FROM FactorRow r
    WHERE r.MaterialCode = m.MaterialCode), 0), 6) AS MojodiK,
  ROUND(ISNULL((SELECT SUM(r.FCountSignG) FROM FactorRow r
    WHERE r.MaterialCode = m.MaterialCode), 0), 6) AS Mojodig,
  ROUND(ISNULL((SELECT SUM(r.FCountSignRH) FROM FactorRow r
    WHERE r.MaterialCode = m.MaterialCode), 0), 6) AS MojodiRH
FROM Material m;
go

CREATE VIEW MaterialMojodiNewGha AS SELECT * FROM MaterialMojodiGha;
go

-- Goods received.
CREATE VIEW PazireshInfo AS SELECT
  FacCode, FactorNum, MaterialCode AS PazireshkalaCode, MaterialName AS PazireshkalaName, SType, AType, FCount,
  FactorDate, SanadYear, AnbarColCode
FROM FactorRow;
go

-- An item as a row that a document fetches.
CREATE VIEW GoodsToFetch AS SELECT
  m.MaterialCode, m.MaterialName, m.M1 AS MaterialUnit, m.M2, m.M3, m.M10 AS MaterialUnit2, m.M11 AS Nesbat, m.M6 AS NesbatB,
  m.M7 AS FC12, (SELECT MAX(d.DicValue) FROM Dictionary d WHERE d.DicName = 'DefaultAnbar') AS DefaultStore,
  (SELECT MAX(d.DicValue) FROM Dictionary d WHERE d.DicName = 'DefaultAnbarName') AS DefaultStoreName
FROM Material m;
go
