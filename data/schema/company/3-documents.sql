-- Documents: invoices and other papers of goods, cash, cheques, instalment plans. Their forms (data/forms) decide which columns
-- a kind uses, and for what. "Own" stands before what only a shop's own forms store, in a field or by a command of
-- doc/commands.md.

-- Header of a document.
CREATE TABLE Factor (
  FactorId int IDENTITY(1,1) PRIMARY KEY,      -- key of a document header
  SanadYear int,                               -- fiscal year
  FactorNum int,                               -- number within year, SType and AType
  FactorDate nvarchar(10),                     -- document date
  AType int DEFAULT 0,                         -- document kind, such as 9 for a sale
  -- group of the kind: 1 goods, 2 cash in, 6 cash out, 3 cheques received, 5 cheques issued, 23 opening stock, 40 instalments
  SType int DEFAULT 0,
  VType int DEFAULT 0,                         -- variant of the kind; shops' own have 300 to 399
  ATypeText nvarchar(100),                     -- caption of AType
  STypeText nvarchar(100),                     -- caption of SType
  VTypeText nvarchar(100),                     -- caption of VType
  AvalDoreh nvarchar(20),                      -- own: period of an opening or closing stock
  FactorNoeId int,                             -- own: category, FactorNoe
  ProjectCode nvarchar(50),                    -- own: project
  SubjectCode nvarchar(50),                    -- account
  SubjectName nvarchar(255),                   -- its name
  SubjectFreeCode nvarchar(50),                -- own: detail account
  SubjectFreeName nvarchar(255),               -- own: its name
  Address nvarchar(500),                       -- own: address of the account
  Tel nvarchar(100), Fax nvarchar(100), Mobile nvarchar(100), -- own: its numbers
  S13 float DEFAULT 0,                         -- own: credit limit of the account
  ModirCode nvarchar(50),                      -- own: manager
  ModirName nvarchar(255),                     -- own: his name
  VizitorCode nvarchar(50),                    -- sales representative
  VizitorName nvarchar(255),                   -- his name
  FactorNote nvarchar(1000),                   -- note
  SanadDoc nvarchar(max),                      -- own: document note
  KindSale int DEFAULT 0,                      -- own: which of the item's prices holds, 1 to 5
  ExchangeName nvarchar(100),                  -- currency
  ExchangeCodeS nvarchar(50),                  -- own: currency code, "1" base
  NoeSabt int DEFAULT 0,                       -- own: registration kind, copied into the rows
  returnfactornum int,                         -- own: number of the returned document
  SumFactor float DEFAULT 0,                   -- sum of the rows, before discount and VAT; production: cost of the materials
  Takhfif float DEFAULT 0,                     -- own: all discounts
  Hazineh float DEFAULT 0,                     -- purchase: freight and customs, which its goods cost besides; own: all charges
  ArzeshAfzoode float DEFAULT 0,               -- value-added tax percent
  SumArzesh float DEFAULT 0,                   -- value-added tax
  SoodFactorF float DEFAULT 0,                 -- own: profit of the document
  C1 float DEFAULT 0,                          -- amount due; of cash, cheques and instalment plans: their sum
  C1Ex float DEFAULT 0,                        -- C1 in the document's currency
  -- how much of C1 was paid in cash, and by card or bank; instalment plan: C2 is one instalment; production: C4 products
  C2 float DEFAULT 0, C3 float DEFAULT 0, C4 float DEFAULT 0,
  C5 float DEFAULT 0,                          -- invoice: what stays on the party's account, C1 - C2 - C3
  C6 float DEFAULT 0,                          -- production: cost of one product
  T0D float DEFAULT 0,                         -- own: discount percent
  T0DR float DEFAULT 0,                        -- own: discount from the percent
  T0 float DEFAULT 0,                          -- discount
  T0Note nvarchar(255),                        -- own: discount text
  SumTK float DEFAULT 0,                       -- own: sum of discounts
  H0D float DEFAULT 0,                         -- own: charge percent
  H0DR float DEFAULT 0,                        -- own: charge from the percent
  H0 float DEFAULT 0,                          -- production: cost of work and others; own: charge
  H0Note nvarchar(255),                        -- own: charge text
  SumHK float DEFAULT 0,                       -- own: sum of charges
  -- own: three deductions and three additions, which come along with the rows of another document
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
  CH1 nvarchar(50),                            -- opening stock: its counter-account; own: cost account of addition 1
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
  SumH1Ex float DEFAULT 0,                     -- own: net total of ticked rows
  SumH2Ex float DEFAULT 0,                     -- own: net total of the other rows
  MondehPre float DEFAULT 0,                   -- own: account balance before the document, which other forms only show
  MondehPos float DEFAULT 0,                   -- own: account balance after it
  vsubjectcode nvarchar(50),                   -- own: account those balances belong to
  CurrentRemain float DEFAULT 0,               -- own: stock of the item last touched
  FactorKind int DEFAULT 0,                    -- 1 = final
  KindBefore int,                              -- FactorKind before the document was closed for its age; null = set by hand
  FactorKind1 int DEFAULT 0,                   -- own: 1 = final, second stage
  FactorKind2 int DEFAULT 0,                   -- own: 1 = final, third stage
  FactorState nvarchar(20),                    -- "SAVE" once saved
  FlagVaziat int DEFAULT 0,                    -- own: 0 pending, 1 not complete, 2 complete
  Vaziat nvarchar(50),                         -- own: its text
  SanadNum int DEFAULT 0,                      -- voucher, 0 none
  RasidNum int DEFAULT 0,                      -- document id, Documents.RasidNum
  SanadNumNew int DEFAULT 0,                   -- work number of renumbering
  UserLock int DEFAULT 0,                      -- id of the user who holds the document, 0 free
  Sazman int DEFAULT 0,                        -- own: running number within its day
  HavalehNum int DEFAULT 0,                    -- own: delivery note, 0 none
  HavalehDate nvarchar(10),                    -- own: its date
  TozieCode nvarchar(50),                      -- own: its receiver
  TozieName nvarchar(255),                     -- own: his name
  Driver_Code nvarchar(50),                    -- own: its driver
  Driver_Name nvarchar(255),                   -- own: his name
  Car_Number nvarchar(255),                    -- own: its vehicle; numbers of appended documents joined by "-"
  PrintNo int DEFAULT 0,                       -- copies printed
  FlagPrint bit DEFAULT 0,                     -- own: printed
  Tick1 nvarchar(50),                          -- sale: how far it was settled (SettlingWords)
  Tick2 nvarchar(50),                          -- sale: what was open then
  Tick3 nvarchar(50),                          -- sale and its return: group that is settled together
  Tick4 nvarchar(50), Tick5 nvarchar(50),      -- own: further ticks
  -- Transfer, consignment: store that goods leave, its name, store that they enter, its name. Count: its store, its name.
  -- Instalment plan: number of instalments, first date, last date. Purchase: "*" in F2 = of goods on consignment.
  -- Own, cheques that settled an invoice: last date, amount, what bounced, numbers.
  F1 nvarchar(255), F2 nvarchar(255), F3 nvarchar(255), F4 nvarchar(255),
  F5 nvarchar(255), F6 nvarchar(255),          -- production: product, its name
  -- free:
  F7 nvarchar(255), F8 nvarchar(255), F9 nvarchar(255),
  F10 nvarchar(255), F11 nvarchar(255),        -- goods: the store above the rows, its name
  F12 nvarchar(255), F13 nvarchar(255), F14 nvarchar(255),  -- free
  F15 nvarchar(255) DEFAULT '',                -- own: cash that settled an invoice; "" or "0" = vehicle of F33 is still here
  -- free:
  F16 nvarchar(255), F17 nvarchar(255), F18 nvarchar(255), F19 nvarchar(255), F20 nvarchar(255),
  F21 nvarchar(255),
  F22 nvarchar(255), F23 nvarchar(255),        -- own, delivery note: vehicle, driver
  F24 nvarchar(255),                           -- free
  F25 nvarchar(255),                           -- own: date of that cash; day that is reserved; total of the document before
  F26 nvarchar(255),                           -- own: comes along with the party of another document
  F27 nvarchar(255),                           -- own: average date of settling; caption of KindSale
  F28 nvarchar(255),                           -- own: what settled it otherwise; which of F33 to F29 are filled, as 1 to 5
  F29 nvarchar(255) DEFAULT '',                -- own: "" = card of F33 is still open
  F30 nvarchar(255), F31 nvarchar(255),        -- free, but F28 tells whether they are filled
  F32 nvarchar(255),                           -- sale and its return: the walk-in customer of that day
  F33 nvarchar(255),                           -- own: number of a card or vehicle
  F34 nvarchar(255),                           -- own: as in the delivery note
  F35 nvarchar(255),                           -- own: day on which the vehicle was looked up
  F36 nvarchar(255),                           -- the total in words; production: "-" = cost to be worked out anew
  F37 nvarchar(255),                           -- sale return: the invoice that it settles
  F38 nvarchar(255), F39 nvarchar(255),        -- return: a typed discount, the amount of the goods that it was typed for
  F40 nvarchar(255),                           -- own: as in the delivery note
  -- accounts of an invoice: goods, discount, VAT, cash, card or bank
  F41 nvarchar(255), F42 nvarchar(255), F43 nvarchar(255), F44 nvarchar(255), F45 nvarchar(255),
  F46 nvarchar(255),                           -- rate of the document's currency
  F47 nvarchar(255),                           -- C2 in it
  F48 nvarchar(255),                           -- the currency that F46 is the rate of
  F49 nvarchar(255),                           -- taken: forms check in it whether the amounts fit the rate, and store nothing
  F50 nvarchar(255),                           -- C3 in the currency; opening stock: "CarriedOver" = of last year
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
  -- return of an invoice: what VAT and the amount in currency differ by from what they compute to
  VatRest float, CurrencyRest float,
  CardPaid nvarchar(500),                      -- sale: what the card terminal took for it, "C3 MOMENT=10000;…"
  MovedAfter nvarchar(10),                     -- its goods moved after the counts up to this day, as somebody said
  VatCost float,                               -- purchase and its return: VAT that nobody gives back, a cost of the goods
  WorkingDate nvarchar(10),                    -- working date of the last save, which may be ahead of the computer's clock
  Scan nvarchar(2000)                          -- files of the paper behind it, such as a supplier's bill, joined by "^"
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
  SType int DEFAULT 0,                         -- group of the kind, as in Factor
  VType int DEFAULT 0,                         -- variant of the kind
  ATypeText nvarchar(100),                     -- caption of AType
  STypeText nvarchar(100),                     -- caption of SType
  VTypeText nvarchar(100),                     -- caption of VType
  AvalDoreh nvarchar(20),                      -- own: period of an opening or closing stock
  NoeSabt int DEFAULT 0,                       -- own: registration kind; 1 = left out of costing unless listed
  SubjectCode nvarchar(50),                    -- account
  SubjectName nvarchar(255),                   -- its name
  SubjectFreeCode nvarchar(50),                -- own: detail account
  SubjectFreeName nvarchar(255),               -- own: its name
  AnbarColCode nvarchar(50),                   -- store; compared quoted and unquoted
  AnbarColName nvarchar(255),                  -- its name
  AnbarGroupCode nvarchar(50),                 -- own: store group
  AnbarGroupName nvarchar(255),                -- own: its name
  ShelfCode nvarchar(50) DEFAULT '',           -- own: shelf in the store
  -- transfer, consignment: store that goods leave, store that they enter; count: its store, store that it was compared with
  AnbarCodeD1 nvarchar(50), AnbarCodeD2 nvarchar(50),
  -- item; leading zeros count; one blank = filler row of a printout; compared quoted and unquoted:
  MaterialCode nvarchar(50),
  MaterialName nvarchar(255),                  -- its name
  FullName nvarchar(500),                      -- own: full name
  CodeHesab nvarchar(50),                      -- own: detail account of the item
  MaterialUnit nvarchar(100),                  -- unit
  MaterialUnit2 nvarchar(100),                 -- what a pack is called
  FCount float DEFAULT 0,                      -- quantity in MaterialUnit; of packed goods the sum of the next three
  FCountK float DEFAULT 0,                     -- cartons; own: packs, or the quantity in a second unit
  FCountJ float DEFAULT 0,                     -- loose pieces
  FCountB float DEFAULT 0,                     -- packs
  SCount float DEFAULT 0,                      -- count: what lay beside the books; own: reserved quantity
  RFCount float DEFAULT 0,                     -- own: released quantity
  Nesbat float DEFAULT 0,                      -- pieces a pack
  NesbatB float DEFAULT 0,                     -- packs a carton
  Fi float DEFAULT 0,                          -- unit price
  Price float DEFAULT 0,                       -- amount; of cash, cheques and instalments their money
  PriceNet float,                              -- own: net amount; null = use Price
  C5 float,                                    -- own: amount moved into a collecting document; null = Price
  FiEx float DEFAULT 0,                        -- unit price in currency
  PriceEx float DEFAULT 0,                     -- amount in currency
  FiWithSlash nvarchar(50),                    -- Fi with separators
  PriceWithSlash nvarchar(50),                 -- Price with separators
  FiTamam float DEFAULT 0,                     -- own: unit cost with charges
  FiKharid float DEFAULT 0,                    -- unit cost of what customers bring back and counts find or miss
  Mavad float DEFAULT 0,                       -- own: unit cost for the second stock; how much of a delivery came back
  MS5 float DEFAULT 0,                         -- own: price typed for goods sold unbought
  SoodKala float DEFAULT 0,                    -- own: profit of the row
  KhabKalaTim float DEFAULT 0,                 -- own: days in stock
  RTKK float DEFAULT 0,                        -- own: discount, as the next two make it
  TakhfifKK float DEFAULT 0,                   -- own: discount percent
  TakhfifKKM float DEFAULT 0,                  -- own: fixed discount
  Pursant float DEFAULT 0,                     -- commission of the sales representative
  ExchangeName nvarchar(100),                  -- own: currency
  ExchangeCode int,                            -- own: currency id
  FCountSign float DEFAULT 0,                  -- stock: FCount, above 0 for kinds in [InputType], below 0 in [ExitType]
  FCountSignG float DEFAULT 0,                 -- second stock: FCount, signed by [InputTypeG] and [ExitTypeG]
  FCountSignRH float DEFAULT 0,                -- goods received and delivered: FCount, signed by [RHInputType] and [RHExitType]
  FCountKSign float DEFAULT 0,                 -- FCountK with the sign of FCountSign
  FCountKSignG float DEFAULT 0,                -- FCountK, signed for the second stock
  FCountJSign float DEFAULT 0,                 -- FCountJ with the sign of FCountSign
  FCountJSignG float DEFAULT 0,                -- FCountJ, signed for the second stock
  FCountBSign float DEFAULT 0,                 -- FCountB with the sign of FCountSign
  FCountBSignG float DEFAULT 0,                -- FCountB, signed for the second stock
  DCountSign float DEFAULT 0,                  -- for shops' own lists: FCount of kind 29 plus, 16 minus
  RHCountSign float DEFAULT 0,                 -- for shops' own lists: FCount of kind 16 plus, 11 and 28 minus
  SHCountSign float DEFAULT 0,                 -- own: reserved stock, SCount of kind 39 plus, RFCount of kind 43 minus
  Eini float DEFAULT 0,                        -- count: what was counted; null = the sheet lacks it yet
  Kasr float DEFAULT 0,                        -- own: short
  Ezaf float DEFAULT 0,                        -- count: surplus, below 0 missing
  BedF27 nvarchar(50),                         -- own: date of the voucher side
  S2 nvarchar(255), S3 nvarchar(255),          -- own: Subject.SN
  M4 nvarchar(100), M17 nvarchar(100),         -- own: Material.MN
  -- own: a second item that moves with the row. A shipped production stores its product as a row instead.
  NoSanadForLine int DEFAULT 0,                -- 1 = row also gives special or transfer rows
  MainCode nvarchar(50),                       -- special row: item
  MainName nvarchar(255),                      -- its name
  MavadCode nvarchar(50),                      -- transfer row: item
  MavadName nvarchar(255),                     -- its name
  Unit nvarchar(100),                          -- special or transfer row: unit
  Tedad float DEFAULT 0,                       -- special or transfer row: quantity
  MFi float DEFAULT 0,                         -- special, transfer or component row: unit price
  MPrice float DEFAULT 0,                      -- special, transfer or component row: amount
  -- own: a component or cost of what is produced, as its bill (Analyze) has it
  MMaterialCode nvarchar(50),                  -- component: item
  MMaterialName nvarchar(255),                 -- its name
  MFCount float DEFAULT 0,                     -- component: quantity
  MMavad nvarchar(10),                         -- "1" on such rows
  MHazineCode nvarchar(50),                    -- cost account
  MHazineName nvarchar(255),                   -- its name
  MFiHazineh float DEFAULT 0,                  -- cost
  MCodeHesab nvarchar(50),                     -- account posted
  KalaTarkib nvarchar(20),                     -- own, composite goods: 1 to 8 head, above 10 part
  FacFro int,                                  -- own: number of the sale the row belongs to
  FRelation int DEFAULT 0,                     -- own: number of the document a return refers to, 0 none
  Karton nvarchar(10),                         -- own: "1" = cartoned
  Tick nvarchar(10) DEFAULT '',                -- instalment plan: "1" = paid; own: "/" = taken by another document
  -- own: mark of the offer that was chosen. The prices of the six stand in FC6, FC9, FC12, FC15, FC18 and FC20.
  Selected1 nvarchar(10), Selected2 nvarchar(10), Selected3 nvarchar(10), Selected4 nvarchar(10),
  Selected5 nvarchar(10), Selected6 nvarchar(10),
  selected7 int DEFAULT 0,                     -- own: 1 = marked for transfer
  ColorRow int DEFAULT 0,                      -- own: row colour number, 0 plain
  flagch int NOT NULL DEFAULT 1,               -- 1 = changed since the last costing run; set by triggers
  -- What FC1 to FC21 hold depends on the kind. "Fetched" are rows that came from an order, or in a return from its invoice.
  FC1 nvarchar(255),                           -- count: "no" = all stores were counted as one; own: price of an order
  FC2 nvarchar(255),                           -- own: "*" = consignment that was made of a list
  FC3 nvarchar(255),                           -- note
  FC4 float DEFAULT 0,                         -- count: what the books had; own: reorder level, price in a second unit
  FC5 nvarchar(255),                           -- cash, cheque: invoice that it pays; production: products it was fetched for
  FC6 nvarchar(255),                           -- cash, cheque: group that is settled together; own: representative of an order
  FC7 nvarchar(255),                           -- cash, cheque: account that it lies in; goods that come in: batch; count: "1"
  FC8 nvarchar(255),                           -- name of that account; expiry date; count: day that it was compared with
  FC9 nvarchar(255),                           -- serial number of a piece
  FC10 nvarchar(255),                          -- cheque that goes on: account of who gave it, or got ours; own: of an order
  FC11 nvarchar(255),                          -- name of that account
  FC12 nvarchar(255),                          -- cheque: bank and branch; goods: what a carton is called
  FC13 nvarchar(255),                          -- cheque: bank account; own: date of an order, price in a second unit
  FC14 nvarchar(255),                          -- cheque, instalment: due date; fetched: quantity there; count: day of its sheet
  FC15 nvarchar(255),                          -- fetched: what had been delivered of it before
  FC16 nvarchar(255),                          -- cheque: its number; fetched: what was still open of it
  FC17 nvarchar(255),                          -- fetched: number of the order or invoice
  FC18 nvarchar(255), FC19 nvarchar(255),      -- own, transfer: the other store, its name
  FC20 nvarchar(255),                          -- invoice: ids of the notes that it bills, joined by "-"; own: of invoices
  FC21 nvarchar(255),                          -- own: mark of free goods
  UserId int,                                  -- creator
  UserName nvarchar(100),                      -- his name
  UserIdEdit int,                              -- last editor
  UserEdit nvarchar(100),                      -- his name
  UserIdEdit1 int,                             -- last editor when FactorKind2 is in use
  UserEdit1 nvarchar(100),                     -- his name
  -- What the row takes of each document in FC20: its id in 10 characters, then in 16 up to which part of FCount it reaches.
  -- Count: date and time when it was compared with the books, "*" behind them if also with notes that have no invoice yet.
  NoteParts nvarchar(max),
  AmountRest float,                            -- return: Price less FCount × Fi, where the invoice was cut otherwise
  FiInvoiced float,                            -- return: unit price of the invoice when it was fetched; another Fi was typed
  LineId int,                                  -- number within the document, kept for good; null = no other row has the item
  LineTaken int,                               -- LineId of the row that it was fetched from, in the document of FC17
  TakenFrom int                                -- FactorId of that document, which tells it from others of its number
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
  -- What became of a piece until we bought it back keeps a row of its own, under another SerialNo: the number that both had
  FormerNo nvarchar(100),
  TakesOver bit DEFAULT 0,                     -- 1 = takes the number from whoever has the piece; only while it is written
  MaterialCode nvarchar(50),                   -- item; "**" = an older version was about to delete the unit
  ActiveYear int,                              -- year of the purchase
  FactorNumK int DEFAULT 0,                    -- purchase: number
  ATypeK int DEFAULT 0,                        -- purchase: kind
  STypeK int DEFAULT 0,                        -- purchase: group of the kind
  PurchaseId int,                              -- purchase: key of its header, which tells it from others of its number
  FlagSale bit DEFAULT 0,                      -- 1 = has left: sold, used up, or sent back
  ActiveYearF int DEFAULT 0,                   -- document that took the unit out: year
  FactorNumF int DEFAULT 0,                    -- document that took the unit out: number, 0 none
  ATypeF int DEFAULT 0,                        -- document that took the unit out: kind
  STypeF int DEFAULT 0,                        -- document that took the unit out: group of the kind
  VTypeF int DEFAULT 0,                        -- document that took the unit out: variant
  ATypeTextF nvarchar(100),                    -- document that took the unit out: caption; "**" = an older version let it go
  STypeTextF nvarchar(100), VTypeTextF nvarchar(100), -- document that took the unit out: caption
  SubjectCode_O nvarchar(50),                  -- its customer
  SubjectName_O nvarchar(255),                 -- his name
  FactorDate_O nvarchar(10),                   -- its date
  FlagSaleBF bit DEFAULT 0,                    -- 1 = came back since
  ActiveYearBF int DEFAULT 0,                  -- document that brought it back: year
  FactorNumBF int DEFAULT 0,                   -- document that brought it back: number, 0 none
  ATypeBF int DEFAULT 0,                       -- document that brought it back: kind
  STypeBF int DEFAULT 0,                       -- document that brought it back: group of the kind
  VTypeBF int DEFAULT 0,                       -- document that brought it back: variant
  ATypeTextBF nvarchar(100), STypeTextBF nvarchar(100), VTypeTextBF nvarchar(100), -- document that brought it back: caption
  BR bit DEFAULT 0,                            -- own: returned to the supplier, apart from the document that took it out
  ActiveYearBR int DEFAULT 0,                  -- own, that return: year
  FactorNumBR int DEFAULT 0,                   -- own, that return: number, 0 none
  ATypeBR int DEFAULT 0,                       -- own, that return: kind
  STypeBR int DEFAULT 0,                       -- own, that return: group of the kind
  VTypeBR int DEFAULT 0,                       -- own, that return: variant
  ATypeTextBR nvarchar(100), STypeTextBR nvarchar(100), VTypeTextBR nvarchar(100), -- own, that return: caption
  BH bit DEFAULT 0,                            -- own: listed on a return note
  FactorNumBH int DEFAULT 0,                   -- own, return note: number
  ActiveYearBH int DEFAULT 0,                  -- own, return note: year
  FlagSale1 bit DEFAULT 0,                     -- own: copy of FlagSale while on a return note
  ActiveYearF1 int DEFAULT 0,                  -- own, copy of the sale while on a return note: year
  FactorNumF1 int DEFAULT 0,                   -- own, copy of the sale while on a return note: number, 0 none
  ATypeF1 int DEFAULT 0,                       -- own, copy of the sale while on a return note: kind
  STypeF1 int DEFAULT 0,                       -- own, copy of the sale while on a return note: group of the kind
  VTypeF1 int DEFAULT 0,                       -- own, copy of the sale while on a return note: variant
  -- own, copy of the sale while on a return note: caption:
  ATypeTextF1 nvarchar(100), STypeTextF1 nvarchar(100), VTypeTextF1 nvarchar(100),
  goout1 bit DEFAULT 0, goout2 bit DEFAULT 0, goin2 bit DEFAULT 0, -- scanned by: sale, purchase return, return
  UserLock int DEFAULT 0                       -- user who scanned it into a document that he hasn't saved yet
);

-- Pieces that were scanned into a paper whose rows keep no numbers, such as a count.
CREATE TABLE CountedPiece (
  id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  FactorId int,                                -- the paper
  SerialNo nvarchar(100)                       -- serial number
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
