-- The books: voucher lines, voucher headers, numbers. "Own" stands before what only a shop's own forms store, in a field or by
-- a command of doc/commands.md.

-- A voucher line. Vouchers are the truth of the books: saving a document that changes accounts writes its lines here. Orders,
-- stock papers, counts and instalment plans have none.
CREATE TABLE Documents (
  DocCode int IDENTITY(1,1) PRIMARY KEY,       -- key of a voucher line
  SanadYear int,                               -- fiscal year; compared quoted and unquoted
  SanadNum int,                                -- voucher number
  SanadOrder float,                            -- order in the voucher
  SanadDate nvarchar(10),                      -- voucher date
  SanadYearC nvarchar(10),                     -- SanadYear as text
  SanadNumC nvarchar(20),                      -- SanadNum as text
  SanadNumNew int DEFAULT 0,                   -- work number of renumbering
  AnbarColCode nvarchar(50),                   -- store of store vouchers; empty or null on ledger lines
  SubjectCode nvarchar(50),                    -- account
  SubjectName nvarchar(255),                   -- its name
  SubjectFreeCode nvarchar(50),                -- detail account
  SubjectFreeName nvarchar(255),               -- its name
  SubjectFree2Code nvarchar(50),               -- second detail account
  SubjectFree2Name nvarchar(255),              -- its name
  ProjectCode nvarchar(50),                    -- project
  DocNote nvarchar(1000),                      -- description
  DocNoteR nvarchar(1000),                     -- second description
  Bedehkar float DEFAULT 0,                    -- debit
  Bestankar float DEFAULT 0,                   -- credit
  BedehkarEx float DEFAULT 0,                  -- debit in the line's currency
  BestankarEx float DEFAULT 0,                 -- credit in the line's currency
  Mablagh float DEFAULT 0,                     -- signed amount, credit positive; not for kind 114
  MablaghG float DEFAULT 0,                    -- the same for the second book; not for kind 14
  ExchangeName nvarchar(100),                  -- currency of the line
  ExchangeCode nvarchar(50),                   -- rate text
  ExchangeCodeS nvarchar(50),                  -- currency code, "1" base
  -- signed book amount filed under currency N:
  ArzMab1 float DEFAULT 0, ArzMab2 float DEFAULT 0, ArzMab3 float DEFAULT 0, ArzMab4 float DEFAULT 0,
  ArzMab5 float DEFAULT 0, ArzMab6 float DEFAULT 0, ArzMab7 float DEFAULT 0, ArzMab8 float DEFAULT 0,
  -- signed foreign amount filed under currency N:
  ArzMabEx1 float DEFAULT 0, ArzMabEx2 float DEFAULT 0, ArzMabEx3 float DEFAULT 0,
  ArzMabEx4 float DEFAULT 0, ArzMabEx5 float DEFAULT 0, ArzMabEx6 float DEFAULT 0,
  ArzMabEx7 float DEFAULT 0, ArzMabEx8 float DEFAULT 0,
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- group of the kind
  VType int DEFAULT 0,                         -- document variant
  ATypeText nvarchar(100),                     -- caption of AType
  STypeText nvarchar(100),                     -- caption of SType
  VTypeText nvarchar(100),                     -- caption of VType
  ASType int DEFAULT 0,                        -- second kind
  VSType int DEFAULT 0,                        -- second group
  VVType int DEFAULT 0,                        -- second variant
  -- own: kind, group and variant of the row, where one window posts rows of several kinds
  ATypeTarkibi nvarchar(20) DEFAULT '', STypeTarkibi nvarchar(20) DEFAULT '',
  VTypeTarkibi nvarchar(20) DEFAULT '',
  RasidNum int DEFAULT 0,                      -- document id shared by the lines of one source document
  ColumnNum int DEFAULT 0,                     -- number that the lines of a document row share, 0 = of the whole document
  RowName nvarchar(50),                        -- ObjectDoc.ObjectDocId of the rule
  MadrakNo int,                                -- number of the source document, 0 or null = none
  ObjectNum int DEFAULT 0,                     -- Objects.ObjectID that posted the line, 0 = typed by hand
  -- 10 opening stock, 15 typed opening balance, 44 brought from last year, 150 closing entry; empty or null = ordinary line
  AvalDoreh nvarchar(20),
  Relation nvarchar(20),                       -- own: "1" first line, "2" later lines
  NotUse nvarchar(10),                         -- "1" = replaced by a later posting
  Edited int DEFAULT 0,                        -- number of re-postings
  NotSum int DEFAULT 0,                        -- 1 = left out of sums
  NoeSabt nvarchar(10),                        -- "1" on lines of kind 114
  BedFlag int DEFAULT 0,                       -- 1 = credit line
  [Lock] bit DEFAULT 0,                        -- 1 on posted lines
  iddos nvarchar(10) DEFAULT '0',              -- "*" = posted or checked by a supervisor
  DelMark int DEFAULT 0,                       -- deletion mark
  GoCode int,                                  -- key of the line in the remote copy
  IDCheck int,                                 -- cash record or cheque-history row behind the line
  IDMCheck int,                                -- cheque behind the line
  ScoreP float DEFAULT 0,                      -- plus points
  ScoreM float DEFAULT 0,                      -- minus points
  Tick nvarchar(50),                           -- customer: number of the invoice that the line settles; of an invoice its own
  Tick1 nvarchar(50),                          -- invoice: how far it was settled (SettlingWords)
  Tick2 nvarchar(50),                          -- invoice: what was open then
  Tick3 nvarchar(50),                          -- customer: group that is settled together
  Tick4 nvarchar(50), Tick5 nvarchar(50),      -- own: further ticks
  ChDate nvarchar(50),                         -- own, how an invoice was settled by cheques: last date
  ChPrice nvarchar(50),                        -- own: their amount
  ChRPrice nvarchar(50),                       -- own: what bounced
  ChNum nvarchar(255),                         -- own: their numbers
  NPrice nvarchar(50),                         -- own: cash that settled it
  NDate nvarchar(50),                          -- own: its date
  RASDate nvarchar(50),                        -- own: average date of both
  ChOther nvarchar(50),                        -- own: what settled it otherwise
  -- F1 to F49 hold what the form's voucher template puts there (the [posting] sections in data/forms). Lines of the cheque
  -- register (IDCheck) hold its columns of the same names instead: HCheck says what these are.
  F1 nvarchar(255),                            -- own: receipt number; quantity of a debit line; number of a currency deal
  F2 nvarchar(255),                            -- own: "*" = consignment; currency that a deal gives
  F3 nvarchar(255),                            -- free
  F4 nvarchar(255),                            -- cheque: account of who gave it, or got ours
  F5 nvarchar(255), F6 nvarchar(255),          -- free
  F7 nvarchar(255),                            -- cheque: bank and branch
  F8 nvarchar(255),                            -- cheque: number, leading zeros kept
  F9 nvarchar(255),                            -- cheque: bank account
  F10 nvarchar(255),                           -- cheque: due date
  F11 nvarchar(255),                           -- free
  F12 nvarchar(255),                           -- own: what else tells a cheque apart; amount that a deal gives
  F13 nvarchar(255),                           -- group receipt: note of the row
  F14 nvarchar(255),                           -- free
  F15 nvarchar(255),                           -- own: with F4 what an order (F44) is for
  F16 nvarchar(255), F17 nvarchar(255),        -- free
  F18 nvarchar(255),                           -- own: currency that a deal brings
  F19 nvarchar(255),                           -- free
  F20 nvarchar(255),                           -- own: amount that a deal brings
  -- free:
  F21 nvarchar(255), F22 nvarchar(255), F23 nvarchar(255), F24 nvarchar(255), F25 nvarchar(255),
  F26 nvarchar(255),
  F27 nvarchar(255),                           -- group receipt, payroll sheet, bonus, settlement: its date
  F28 nvarchar(255),                           -- shares that come in; own: rate of a deal, or the currency
  F29 nvarchar(255),                           -- shares that are paid back; own: the currency
  F30 nvarchar(255),                           -- own: quantity of a credit line
  F31 int,                                     -- group receipt, bonus, settlement: its number; payroll sheet: its month
  F32 nvarchar(255),                           -- payroll sheet: wage
  F33 nvarchar(255),                           -- payroll sheet: allowances
  F34 nvarchar(255),                           -- payroll sheet: instalment of a loan
  F35 nvarchar(255),                           -- payroll sheet, bonus, settlement: net pay; group receipt: invoice that is paid, as "103002:17"
  F36 nvarchar(255),                           -- payroll sheet: tax; group receipt: Tick3, as "103002:1"
  -- free:
  F37 nvarchar(255), F38 nvarchar(255), F39 nvarchar(255), F40 nvarchar(255), F41 nvarchar(255),
  F42 nvarchar(255), F43 nvarchar(255),
  F44 nvarchar(255),                           -- own: order
  F45 nvarchar(255),                           -- brought from last year: the account there
  F46 nvarchar(255),                           -- own: how much of the currency in F18 is held
  F47 nvarchar(255),                           -- own: average rate of the currency that the deal gives
  F48 nvarchar(255),                           -- free
  F49 nvarchar(255),                           -- own: average rate of the currency that the deal brings
  F50 nvarchar(255) DEFAULT '0',               -- "-" message queued, "999" left out of cheque checks, "0" neither
  UserId int,                                  -- user who posted
  UserName nvarchar(100),                      -- his name
  SaveDate nvarchar(10),                       -- date of the save
  SaveTime nvarchar(20),                       -- time of the save
  SNDOpt nvarchar(100),                        -- posting stamp: user
  SNDDate nvarchar(10),                        -- posting stamp: date
  SNDTime nvarchar(20)                         -- posting stamp: time
);

-- History copy of voucher lines, written by the new-year posting.
-- @copy AllDocuments = Documents, plain key

-- A voucher header; one per store or voucher class where those are used. (SanadYear, SanadNum) is not unique:
-- doubles occur in network use and the program removes them itself.
CREATE TABLE Sanads (
  SanadId int IDENTITY(1,1) PRIMARY KEY,       -- key of a voucher header
  SanadYear int,                               -- fiscal year
  SanadNum int,                                -- voucher number
  SanadDate nvarchar(10),                      -- voucher date
  AnbarColCode nvarchar(50),                   -- store code, or user class as three digits; empty or null = ledger
  SanadYearC nvarchar(10),                     -- SanadYear as text
  SanadNumC nvarchar(20),                      -- SanadNum as text; "**" work mark
  SanadNumNew int DEFAULT 0,                   -- running number over all headers, 0 = not given yet
  SanadChap int,                               -- printed number
  SanadNote nvarchar(500),                     -- description
  SanadKind int DEFAULT 0,                     -- 0 open, 1 note, 2 checked, 3 final
  KindBefore int,                              -- SanadKind before the voucher was closed for its age; null = set by hand
  SanadType int DEFAULT 1,                     -- always 1
  SanadState nvarchar(20),                     -- "SAVE" once written
  UserLock int DEFAULT 0,                      -- id of the user who holds the voucher, 0 free
  GoId int,                                    -- key of the header in the remote copy
  UserId int DEFAULT 0,                        -- creator
  UserName nvarchar(100),                      -- his name
  UserDate nvarchar(10),                       -- created
  UserTime nvarchar(20),                       -- created
  UserIdEdit int,                              -- last editor
  UserEdit nvarchar(100),                      -- his name
  DateEdit nvarchar(10),                       -- changed
  TimeEdit nvarchar(20)                        -- changed
);

-- Voucher numbers reserved for a date. Any row makes the program take its numbers from here: leave it empty.
CREATE TABLE SanadsDate (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  AcTiveYear int,                              -- fiscal year
  SanadNum int,                                -- voucher number an administrator gives to the date
  SanadDate nvarchar(10),                      -- date
  AnbarColCode nvarchar(50) DEFAULT '',        -- store
  ListKind int DEFAULT 0                       -- 0 all documents, 1 purchases, 2 sales
);

-- A document id drawn; the identity is the id.
CREATE TABLE RasIdNum (
  RasIdNum int IDENTITY(1,1) PRIMARY KEY,      -- next document id
  [User] nvarchar(50)                          -- written empty; a reserved word, quote it
);

-- Queues of saves that wait for their turn in network use.
CREATE TABLE Saf (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- serving order of the save queue of voucher posting
  UserId int,                                  -- random ticket of one save, not a user
  Tarikh nvarchar(10),                         -- date
  UserCode int                                 -- Users.U11 of the user who waits
);

-- @copy SafA = Saf
-- @copy SafF = Saf
-- @copy SafS = Saf

-- Reminders of work that a save has left open, such as a document without its voucher.
CREATE TABLE Warning (
  ID int IDENTITY(1,1) PRIMARY KEY,            -- row key
  Sharh nvarchar(500),                         -- text
  Tik int DEFAULT 0,                           -- 0 open, 1 settled
  SType int,                                   -- document that it is about: group of the kind
  AType int,                                   -- its kind
  VType int,                                   -- its variant
  FactorId int                                 -- its key: Factor.FactorId, or that of its own header table
);

CREATE TABLE [Log] (
  LogId int IDENTITY(1,1) PRIMARY KEY,         -- row key
  InsAction nvarchar(max),                     -- values of the row, or the code created
  logAction nvarchar(255),                     -- caption of the definition
  LogRadif nvarchar(20),                       -- grid row
  NameOfUser nvarchar(100),                    -- user
  LogDate nvarchar(10),                        -- date
  LogTime nvarchar(20)                         -- time
);
