-- Invoices, receipts, issue notes, orders and the goods on them.

-- Header of an invoice, receipt, issue note or order.
CREATE TABLE Factor (
  FactorId int IDENTITY(1,1) PRIMARY KEY,      -- key of a document header
  SanadYear int,                               -- fiscal year
  FactorNum int,                               -- number within year and kinds; opening stock 0
  FactorDate nvarchar(10),                     -- document date
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- document sub-kind
  VType int DEFAULT 0,                         -- document variant
  ATypeText nvarchar(100),                     -- caption of AType
  STypeText nvarchar(100),                     -- caption of SType
  VTypeText nvarchar(100),                     -- caption of VType
  AvalDoreh nvarchar(20),                      -- opening or closing document; blank = ordinary
  FactorNoeId int,                             -- category, FactorNoe
  ProjectCode nvarchar(50),                    -- project
  SubjectCode nvarchar(50),                    -- account
  SubjectName nvarchar(255),                   -- its name
  SubjectFreeCode nvarchar(50),                -- detail account
  SubjectFreeName nvarchar(255),               -- its name
  Address nvarchar(500),                       -- party: address
  Tel nvarchar(100), Fax nvarchar(100), Mobile nvarchar(100), -- party: numbers
  S13 float DEFAULT 0,                         -- credit limit copied to the document
  ModirCode nvarchar(50),                      -- manager
  ModirName nvarchar(255),                     -- his name
  VizitorCode nvarchar(50),                    -- visitor
  VizitorName nvarchar(255),                   -- his name
  FactorNote nvarchar(1000),                   -- note
  SanadDoc nvarchar(max),                      -- document note
  KindSale int DEFAULT 0,                      -- sale kind 0 to 5
  ExchangeName nvarchar(100),                  -- currency
  ExchangeCodeS nvarchar(50),                  -- currency code, "1" base
  NoeSabt int DEFAULT 0,                       -- registration kind, copied into the rows
  returnfactornum int,                         -- number of the returned document
  SumFactor float DEFAULT 0,                   -- document total
  Takhfif float DEFAULT 0,                     -- discounts
  Hazineh float DEFAULT 0,                     -- costs
  ArzeshAfzoode float DEFAULT 0,               -- value-added tax percent
  SumArzesh float DEFAULT 0,                   -- value-added tax
  SoodFactorF float DEFAULT 0,                 -- profit of the document
  C1 float DEFAULT 0,                          -- net total
  C1Ex float DEFAULT 0,                        -- its foreign part
  C2 float DEFAULT 0, C3 float DEFAULT 0, C4 float DEFAULT 0, -- payment amount
  C5 float DEFAULT 0,                          -- total copy, balance part
  C6 float DEFAULT 0,                          -- payment amount
  T0D float DEFAULT 0,                         -- discount percent
  T0DR float DEFAULT 0,                        -- discount from the percent
  T0 float DEFAULT 0,                          -- fixed discount
  T0Note nvarchar(255),                        -- discount text
  SumTK float DEFAULT 0,                       -- sum of discounts
  H0D float DEFAULT 0,                         -- charge percent
  H0DR float DEFAULT 0,                        -- charge from the percent
  H0 float DEFAULT 0,                          -- fixed charge
  H0Note nvarchar(255),                        -- charge text
  SumHK float DEFAULT 0,                       -- sum of charges
  DT1 float DEFAULT 0,                         -- deduction 1: percent
  RT1 float DEFAULT 0,                         -- deduction 1: amount from the percent
  MT1 float DEFAULT 0,                         -- deduction 1: fixed amount
  ST1 nvarchar(255),                           -- deduction 1: text
  DT2 float DEFAULT 0,                         -- deduction 2: percent
  RT2 float DEFAULT 0,                         -- deduction 2: amount from the percent
  MT2 float DEFAULT 0,                         -- deduction 2: fixed amount
  ST2 nvarchar(255),                           -- deduction 2: text
  DT3 float DEFAULT 0,                         -- deduction 3: percent
  RT3 float DEFAULT 0,                         -- deduction 3: amount from the percent
  MT3 float DEFAULT 0,                         -- deduction 3: fixed amount
  ST3 nvarchar(255),                           -- deduction 3: text
  DH1 float DEFAULT 0,                         -- addition 1: percent
  RH1 float DEFAULT 0,                         -- addition 1: amount from the percent
  MH1 float DEFAULT 0,                         -- addition 1: fixed amount
  SH1 nvarchar(255),                           -- addition 1: text
  CH1 nvarchar(50),                            -- addition 1: cost account
  DH2 float DEFAULT 0,                         -- addition 2: percent
  RH2 float DEFAULT 0,                         -- addition 2: amount from the percent
  MH2 float DEFAULT 0,                         -- addition 2: fixed amount
  SH2 nvarchar(255),                           -- addition 2: text
  CH2 nvarchar(50),                            -- addition 2: cost account
  DH3 float DEFAULT 0,                         -- addition 3: percent
  RH3 float DEFAULT 0,                         -- addition 3: amount from the percent
  MH3 float DEFAULT 0,                         -- addition 3: fixed amount
  SH3 nvarchar(255),                           -- addition 3: text
  CH3 nvarchar(50),                            -- addition 3: cost account
  SumH1Ex float DEFAULT 0,                     -- net total of ticked rows
  SumH2Ex float DEFAULT 0,                     -- net total of the other rows
  MondehPre float DEFAULT 0,                   -- account balance before the document
  MondehPos float DEFAULT 0,                   -- account balance after it
  vsubjectcode nvarchar(50),                   -- account those balances belong to
  CurrentRemain float DEFAULT 0,               -- stock of the item last touched
  FactorKind int DEFAULT 0,                    -- 1 = final
  KindBefore int,                              -- the FactorKind that its age closed; null when somebody gave the present one
  FactorKind1 int DEFAULT 0,                   -- 1 = final, second stage
  FactorKind2 int DEFAULT 0,                   -- 1 = final, third stage
  FactorState nvarchar(20),                    -- "SAVE" once saved; named table + State
  FlagVaziat int DEFAULT 0,                    -- 0 pending, 1 not complete, 2 complete
  Vaziat nvarchar(50),                         -- its text
  SanadNum int DEFAULT 0,                      -- voucher, 0 none
  RasidNum int DEFAULT 0,                      -- document id, Documents.RasidNum
  SanadNumNew int DEFAULT 0,                   -- work number of renumbering
  UserLock int DEFAULT 0,                      -- id of the user who holds the document, 0 free
  Sazman int DEFAULT 0,                        -- running number within its day
  HavalehNum int DEFAULT 0,                    -- delivery note, 0 none
  HavalehDate nvarchar(10),                    -- its date
  TozieCode nvarchar(50),                      -- its receiver
  TozieName nvarchar(255),                     -- his name
  Driver_Code nvarchar(50),                    -- driver
  Driver_Name nvarchar(255),                   -- his name
  Car_Number nvarchar(255),                    -- vehicle; list of appended documents joined by "-"
  PrintNo int DEFAULT 0,                       -- copies printed
  FlagPrint bit DEFAULT 0,                     -- printed
  Tick1 nvarchar(50),                          -- settlement state word; check mark
  Tick2 nvarchar(50),                          -- open amount
  Tick3 nvarchar(50),                          -- joint-settlement group
  Tick4 nvarchar(50), Tick5 nvarchar(50),      -- further tick
  F1 nvarchar(255),                            -- cheque dates copied from the ticks
  F2 nvarchar(255),                            -- "*" = consignment; cheque amount
  F3 nvarchar(255),                            -- returned cheques
  F4 nvarchar(255),                            -- cheque numbers
  -- free:
  F5 nvarchar(255), F6 nvarchar(255), F7 nvarchar(255), F8 nvarchar(255), F9 nvarchar(255),
  F10 nvarchar(255), F11 nvarchar(255), F12 nvarchar(255), F13 nvarchar(255), F14 nvarchar(255),
  F15 nvarchar(255) DEFAULT '',                -- closing mark; cash amount
  -- free:
  F16 nvarchar(255), F17 nvarchar(255), F18 nvarchar(255), F19 nvarchar(255), F20 nvarchar(255),
  F21 nvarchar(255), F22 nvarchar(255), F23 nvarchar(255), F24 nvarchar(255),
  F25 nvarchar(255),                           -- reservation date; cash date
  F26 nvarchar(255),                           -- copied from orders
  F27 nvarchar(255),                           -- sale-kind caption; average date
  F28 nvarchar(255),                           -- tick list of F29 to F33; other settlement
  F29 nvarchar(255) DEFAULT '',                -- closing mark
  F30 nvarchar(255), F31 nvarchar(255),        -- free
  F32 nvarchar(255),                           -- sale: the walk-in customer of its day
  F33 nvarchar(255),                           -- card or plate number
  F34 nvarchar(255),                           -- delivery note
  F35 nvarchar(255),                           -- date
  F36 nvarchar(255),                           -- the total in words
  F37 nvarchar(255),                           -- return: the invoice that it settles
  F38 nvarchar(255), F39 nvarchar(255),        -- return: a typed discount, the amount of the goods that it was typed for
  F40 nvarchar(255),                           -- delivery note
  -- accounts of an invoice: goods, discount, VAT, cash, card or bank
  F41 nvarchar(255), F42 nvarchar(255), F43 nvarchar(255), F44 nvarchar(255), F45 nvarchar(255),
  F46 nvarchar(255),                           -- rate of the document's currency
  F47 nvarchar(255),                           -- C2 in it
  F48 nvarchar(255),                           -- the currency that F46 is the rate of
  F49 nvarchar(255),                           -- what doesn't fit the rate of F46, 0 in what is saved
  F50 nvarchar(255),                           -- C3 in it
  UserId int,                                  -- creator
  UserName nvarchar(100),                      -- his name
  UserDate nvarchar(10),                       -- created
  UserTime nvarchar(20),                       -- created
  UserIdEdit int,                              -- last editor
  UserEdit nvarchar(100),                      -- his name
  DateEdit nvarchar(10),                       -- changed
  TimeEdit nvarchar(20),                       -- changed
  UserIdEdit1 int,                             -- last editor when FactorKind2 is in use
  UserEdit1 nvarchar(100),                     -- his name
  DateEdit1 nvarchar(10),                      -- changed
  TimeEdit1 nvarchar(20),                      -- changed
  factorbdate nvarchar(10),                    -- due date; deletion date once archived
  -- return of an invoice: fractions of VAT and of the amount in currency that former ones lack
  VatRest float, CurrencyRest float,
  CardPaid nvarchar(500),                      -- sale: what the card terminal took for it, "C3 MOMENT=10000;…"
  MovedAfter nvarchar(10),                     -- day of a later count behind which its goods moved; counts up to it don't know them
  VatCost float                                -- purchase and its return: VAT that nobody gives back, a cost of the goods
);

-- Deleted and cancelled documents. Rows go over by position.
-- @copy FactorDel = Factor, plain key
-- @copy FactorEbt = Factor, plain key

-- A row of such a document. Its kinds are its own: one header can carry rows of two kinds.
CREATE TABLE FactorRow (
  FacCode int IDENTITY(1,1) PRIMARY KEY,       -- key of a document row, order of entry
  FactorId int,                                -- header, Factor.FactorId
  SanadYear int,                               -- fiscal year; compared quoted and unquoted
  FactorNum int,                               -- document number
  FactorDate nvarchar(10),                     -- document date
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- document sub-kind
  VType int DEFAULT 0,                         -- document variant
  ATypeText nvarchar(100),                     -- caption of AType
  STypeText nvarchar(100),                     -- caption of SType
  VTypeText nvarchar(100),                     -- caption of VType
  AvalDoreh nvarchar(20),                      -- opening or closing row; blank = ordinary
  NoeSabt int DEFAULT 0,                       -- registration kind; 1 = left out of costing unless listed
  SubjectCode nvarchar(50),                    -- account
  SubjectName nvarchar(255),                   -- its name
  SubjectFreeCode nvarchar(50),                -- detail account
  SubjectFreeName nvarchar(255),               -- its name
  AnbarColCode nvarchar(50),                   -- store; compared quoted and unquoted
  AnbarColName nvarchar(255),                  -- its name
  AnbarGroupCode nvarchar(50),                 -- store group
  AnbarGroupName nvarchar(255),                -- its name
  ShelfCode nvarchar(50) DEFAULT '',           -- shelf in the store
  AnbarCodeD1 nvarchar(50), AnbarCodeD2 nvarchar(50), -- first, second store of a two-store row
  -- item; leading zeros count; one blank = filler row of a printout; compared quoted and unquoted:
  MaterialCode nvarchar(50),
  MaterialName nvarchar(255),                  -- its name
  FullName nvarchar(500),                      -- full name
  CodeHesab nvarchar(50),                      -- detail account of the item
  MaterialUnit nvarchar(100),                  -- unit
  MaterialUnit2 nvarchar(100),                 -- second unit
  FCount float DEFAULT 0,                      -- quantity
  FCountK float DEFAULT 0,                     -- whole packs or second unit
  FCountJ float DEFAULT 0,                     -- loose units
  FCountB float DEFAULT 0,                     -- boxes
  SCount float DEFAULT 0,                      -- reserved quantity; in a count what lies beside the books
  RFCount float DEFAULT 0,                     -- released quantity
  Nesbat float DEFAULT 0,                      -- units per pack
  NesbatB float DEFAULT 0,                     -- packs per carton
  Fi float DEFAULT 0,                          -- unit price
  Price float DEFAULT 0,                       -- amount
  PriceNet float,                              -- net amount; null = use Price
  C5 float,                                    -- amount moved into a collecting document; null = Price
  FiEx float DEFAULT 0,                        -- unit price in currency
  PriceEx float DEFAULT 0,                     -- amount in currency
  FiWithSlash nvarchar(50),                    -- Fi with separators
  PriceWithSlash nvarchar(50),                 -- Price with separators
  FiTamam float DEFAULT 0,                     -- unit cost with charges
  FiKharid float DEFAULT 0,                    -- purchase price
  Mavad float DEFAULT 0,                       -- material cost; second delivered quantity
  MS5 float DEFAULT 0,                         -- price typed for goods sold unbought
  SoodKala float DEFAULT 0,                    -- profit of the row
  KhabKalaTim float DEFAULT 0,                 -- days in stock
  RTKK float DEFAULT 0,                        -- discount percent
  TakhfifKK float DEFAULT 0,                   -- fixed discount
  TakhfifKKM float DEFAULT 0,                  -- computed discount
  Pursant float DEFAULT 0,                     -- commission
  ExchangeName nvarchar(100),                  -- currency
  ExchangeCode int,                            -- currency id
  FCountSign float DEFAULT 0,                  -- signed quantity by [InputType], [ExitType]; stock
  FCountSignG float DEFAULT 0,                 -- signed quantity by [InputTypeG], [ExitTypeG]; second stock count
  FCountSignRH float DEFAULT 0,                -- signed quantity by [RHInputType], [RHExitType]; receipts and notes
  FCountKSign float DEFAULT 0,                 -- signed packs
  FCountKSignG float DEFAULT 0,                -- signed packs, second count
  FCountJSign float DEFAULT 0,                 -- signed loose units
  FCountJSignG float DEFAULT 0,                -- signed loose units, second count
  FCountBSign float DEFAULT 0,                 -- signed boxes
  FCountBSignG float DEFAULT 0,                -- signed boxes, second count
  DCountSign float DEFAULT 0,                  -- kind 29 plus, 16 minus
  RHCountSign float DEFAULT 0,                 -- kind 16 plus, 11 and 28 minus
  SHCountSign float DEFAULT 0,                 -- kind 39 plus, 43 minus; reserved stock
  Eini float DEFAULT 0,                        -- counted
  Kasr float DEFAULT 0,                        -- short
  Ezaf float DEFAULT 0,                        -- surplus
  BedF27 nvarchar(50),                         -- date of the voucher side
  S2 nvarchar(255), S3 nvarchar(255),          -- Subject.SN
  M4 nvarchar(100), M17 nvarchar(100),         -- Material.MN
  NoSanadForLine int DEFAULT 0,                -- 1 = row also gives special or transfer rows
  MainCode nvarchar(50),                       -- special row: item
  MainName nvarchar(255),                      -- its name
  MavadCode nvarchar(50),                      -- transfer row: item
  MavadName nvarchar(255),                     -- its name
  Unit nvarchar(100),                          -- special or transfer row: unit
  Tedad float DEFAULT 0,                       -- special or transfer row: quantity
  MFi float DEFAULT 0,                         -- special, transfer or component row: unit price
  MPrice float DEFAULT 0,                      -- special, transfer or component row: amount
  MMaterialCode nvarchar(50),                  -- component row of production: item
  MMaterialName nvarchar(255),                 -- its name
  MFCount float DEFAULT 0,                     -- component row: quantity
  MMavad nvarchar(10),                         -- component row: "1" = cost
  MHazineCode nvarchar(50),                    -- component row: cost account
  MHazineName nvarchar(255),                   -- its name
  MFiHazineh float DEFAULT 0,                  -- component row: cost
  MCodeHesab nvarchar(50),                     -- component row: account posted
  KalaTarkib nvarchar(20),                     -- composite goods: 1 to 8 head, above 10 part
  FacFro int,                                  -- number of the sale the row belongs to
  FRelation int DEFAULT 0,                     -- number of the document a return refers to, 0 none
  Karton nvarchar(10),                         -- "1" = cartoned
  Tick nvarchar(10) DEFAULT '',                -- "/" = taken by another document
  -- choice mark N:
  Selected1 nvarchar(10), Selected2 nvarchar(10), Selected3 nvarchar(10), Selected4 nvarchar(10),
  Selected5 nvarchar(10), Selected6 nvarchar(10),
  selected7 int DEFAULT 0,                     -- 1 = marked for transfer
  ColorRow int DEFAULT 0,                      -- row colour number, 0 plain
  flagch int NOT NULL DEFAULT 1,               -- 1 = changed since the last costing run; set by triggers
  FC1 nvarchar(255),                           -- free field 1; order price
  FC2 nvarchar(255),                           -- "*" = consignment
  FC3 nvarchar(255),                           -- free field 3
  FC4 float DEFAULT 0,                         -- reorder quantity, second unit price; summed; in a count what the books had then
  FC5 nvarchar(255),                           -- second amount; in a receipt the invoice that it pays
  FC6 nvarchar(255),                           -- order: visitor; price paired with Selected1; in a receipt its settlement group
  FC7 nvarchar(255), FC8 nvarchar(255),        -- goods that come in: batch, expiry date
  FC9 nvarchar(255),                           -- serial number of a piece; price paired with Selected2
  FC10 nvarchar(255),                          -- order: account; first abbreviation of the item
  FC11 nvarchar(255),                          -- order: account name
  FC12 nvarchar(255),                          -- what a carton is called; price paired with Selected3
  FC13 nvarchar(255),                          -- order: date; price in the second unit
  FC14 nvarchar(255),                          -- order: quantity
  FC15 nvarchar(255),                          -- order: delivered; price paired with Selected4
  FC16 nvarchar(255),                          -- order: rest
  FC17 nvarchar(255),                          -- order number; expiry date
  FC18 nvarchar(255),                          -- other store; price paired with Selected5
  FC19 nvarchar(255),                          -- name of the other store
  FC20 nvarchar(255),                          -- document ids joined by "-"; price paired with Selected6
  FC21 nvarchar(255),                          -- free-goods mark
  UserId int,                                  -- creator
  UserName nvarchar(100),                      -- his name
  UserIdEdit int,                              -- last editor
  UserEdit nvarchar(100),                      -- his name
  UserIdEdit1 int,                             -- last editor when FactorKind2 is in use
  UserEdit1 nvarchar(100),                     -- his name
  -- what the row takes of each document in FC20: its id in 10 characters, then in 16 up to which part of FCount it reaches;
  -- in a count when it was compared with the books, and "*" if with goods of notes, too
  NoteParts nvarchar(max),
  AmountRest float,                            -- return: amount less price × quantity, where it was cut otherwise
  FiInvoiced float,                            -- return: the invoice's price when it was taken; where Fi is another, that was typed
  LineId int,                                  -- tells the rows of one item apart, for good; null: no other has its item
  LineTaken int                                -- LineId of the row of FC17's document that it was taken from
);

-- Deleted and cancelled rows.
-- @copy FactorRowDel = FactorRow, plain key
-- @copy FactorEbtRow = FactorRow, plain key

CREATE TABLE FactorNoe (
  FactorNoeId int IDENTITY(1,1) PRIMARY KEY,   -- document category
  FactorNoeName nvarchar(255)                  -- name
);

CREATE TABLE Serial (
  SerialId int IDENTITY(1,1) PRIMARY KEY,      -- one unit
  SerialNo nvarchar(100),                      -- serial number
  MaterialCode nvarchar(50),                   -- item; "**" = to delete
  ActiveYear int,                              -- year of the purchase
  FactorNumK int DEFAULT 0,                    -- purchase: number
  ATypeK int DEFAULT 0,                        -- purchase: kind
  STypeK int DEFAULT 0,                        -- purchase: sub-kind
  FlagSale bit DEFAULT 0,                      -- left by a sale or purchase return
  ActiveYearF int DEFAULT 0,                   -- document that took the unit out: year
  FactorNumF int DEFAULT 0,                    -- document that took the unit out: number, 0 none
  ATypeF int DEFAULT 0,                        -- document that took the unit out: kind
  STypeF int DEFAULT 0,                        -- document that took the unit out: sub-kind
  VTypeF int DEFAULT 0,                        -- document that took the unit out: variant
  ATypeTextF nvarchar(100),                    -- document that took the unit out: caption; "**" = to release
  STypeTextF nvarchar(100), VTypeTextF nvarchar(100), -- document that took the unit out: caption
  SubjectCode_O nvarchar(50),                  -- its customer
  SubjectName_O nvarchar(255),                 -- his name
  FactorDate_O nvarchar(10),                   -- its date
  FlagSaleBF bit DEFAULT 0,                    -- came back
  ActiveYearBF int DEFAULT 0,                  -- sales return: year
  FactorNumBF int DEFAULT 0,                   -- sales return: number, 0 none
  ATypeBF int DEFAULT 0,                       -- sales return: kind
  STypeBF int DEFAULT 0,                       -- sales return: sub-kind
  VTypeBF int DEFAULT 0,                       -- sales return: variant
  ATypeTextBF nvarchar(100), STypeTextBF nvarchar(100), VTypeTextBF nvarchar(100), -- sales return: caption
  BR bit DEFAULT 0,                            -- returned to the supplier
  ActiveYearBR int DEFAULT 0,                  -- purchase return: year
  FactorNumBR int DEFAULT 0,                   -- purchase return: number, 0 none
  ATypeBR int DEFAULT 0,                       -- purchase return: kind
  STypeBR int DEFAULT 0,                       -- purchase return: sub-kind
  VTypeBR int DEFAULT 0,                       -- purchase return: variant
  ATypeTextBR nvarchar(100), STypeTextBR nvarchar(100), VTypeTextBR nvarchar(100), -- purchase return: caption
  BH bit DEFAULT 0,                            -- listed on a return note
  FactorNumBH int DEFAULT 0,                   -- return note: number
  ActiveYearBH int DEFAULT 0,                  -- return note: year
  FlagSale1 bit DEFAULT 0,                     -- copy of FlagSale while on a return note
  ActiveYearF1 int DEFAULT 0,                  -- copy of the sale while on a return note: year
  FactorNumF1 int DEFAULT 0,                   -- copy of the sale while on a return note: number, 0 none
  ATypeF1 int DEFAULT 0,                       -- copy of the sale while on a return note: kind
  STypeF1 int DEFAULT 0,                       -- copy of the sale while on a return note: sub-kind
  VTypeF1 int DEFAULT 0,                       -- copy of the sale while on a return note: variant
  -- copy of the sale while on a return note: caption:
  ATypeTextF1 nvarchar(100), STypeTextF1 nvarchar(100), VTypeTextF1 nvarchar(100),
  goout1 bit DEFAULT 0, goout2 bit DEFAULT 0, goin2 bit DEFAULT 0, -- scan mark
  UserLock int DEFAULT 0                       -- user who scanned it into a document that he hasn't saved yet
);

CREATE TABLE Reserve (
  id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  [Year] nvarchar(4),                          -- year
  [month] nvarchar(2),                         -- "01" to "12"; also compared with a bare number
  -- day N: "" free, "/" reserved:
  rooz01 nvarchar(10) DEFAULT '', rooz02 nvarchar(10) DEFAULT '', rooz03 nvarchar(10) DEFAULT '',
  rooz04 nvarchar(10) DEFAULT '', rooz05 nvarchar(10) DEFAULT '', rooz06 nvarchar(10) DEFAULT '',
  rooz07 nvarchar(10) DEFAULT '', rooz08 nvarchar(10) DEFAULT '', rooz09 nvarchar(10) DEFAULT '',
  rooz10 nvarchar(10) DEFAULT '', rooz11 nvarchar(10) DEFAULT '', rooz12 nvarchar(10) DEFAULT '',
  rooz13 nvarchar(10) DEFAULT '', rooz14 nvarchar(10) DEFAULT '', rooz15 nvarchar(10) DEFAULT '',
  rooz16 nvarchar(10) DEFAULT '', rooz17 nvarchar(10) DEFAULT '', rooz18 nvarchar(10) DEFAULT '',
  rooz19 nvarchar(10) DEFAULT '', rooz20 nvarchar(10) DEFAULT '', rooz21 nvarchar(10) DEFAULT '',
  rooz22 nvarchar(10) DEFAULT '', rooz23 nvarchar(10) DEFAULT '', rooz24 nvarchar(10) DEFAULT '',
  rooz25 nvarchar(10) DEFAULT '', rooz26 nvarchar(10) DEFAULT '', rooz27 nvarchar(10) DEFAULT '',
  rooz28 nvarchar(10) DEFAULT '', rooz29 nvarchar(10) DEFAULT '', rooz30 nvarchar(10) DEFAULT '',
  rooz31 nvarchar(10) DEFAULT ''
);

CREATE TABLE Tasvieh (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  FC10 nvarchar(255)                           -- word removed from names
);

CREATE TABLE Doreh (
  DorehId int IDENTITY(1,1) PRIMARY KEY,       -- row key
  SanadYear int,                               -- fiscal year
  TolidDoreh nvarchar(20),                     -- production period, suffix of the table Analyze; compared unquoted
  TolidStart nvarchar(10),                     -- first date
  TolidEnd nvarchar(10),                       -- last date
  ActiveDoreh nvarchar(10) DEFAULT ''          -- not empty = active period
);

CREATE TABLE Analyze (
  AnalyzeId int IDENTITY(1,1) PRIMARY KEY,     -- component of a product
  SanadYear int,                               -- fiscal year
  FactorNum int DEFAULT 0,                     -- document, for its own bill
  MahsoulCode nvarchar(50),                    -- product; compared quoted and unquoted
  MahsoulName nvarchar(255),                   -- its name
  MaterialCode nvarchar(50) DEFAULT '',        -- component, empty on cost rows
  MaterialName nvarchar(255),                  -- its name
  MaterialUnit nvarchar(100),                  -- unit
  FCount float DEFAULT 0,                      -- quantity per unit of product
  Fi float DEFAULT 0,                          -- unit price
  Price float DEFAULT 0,                       -- amount
  HazineCode nvarchar(50) DEFAULT '',          -- cost account, empty on material rows
  HazineName nvarchar(255),                    -- its name
  KindHazineh int DEFAULT 0,                   -- 0 material, 1 and 2 cost groups
  HazineFi float DEFAULT 0,                    -- cost per unit of product
  FiHazineh float DEFAULT 0,                   -- cost of TolidAmount units
  TolidAmount float DEFAULT 0                  -- batch size
);
