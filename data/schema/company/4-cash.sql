-- Cheques, cash records, currencies, shares.

CREATE TABLE Cheque (
  CheqDId int IDENTITY(1,1) PRIMARY KEY,       -- cheque book, in order of creation
  SubjectCode nvarchar(50),                    -- bank account
  SubjectFreeCode nvarchar(50),                -- detail account
  AsnadP nvarchar(50),                         -- account its cheques are posted under
  SerialFrom nvarchar(20),                     -- first number; read as number, compared with F8 as text
  SerialTo nvarchar(20),                       -- last number
  Active int DEFAULT 0                         -- 0 = book in use
);

-- Received cheques, issued cheques (MPCheck), cash records (MNaghd).
CREATE TABLE MCheck (
  IDMCheck int IDENTITY(1,1) PRIMARY KEY,      -- received cheque
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- group of the kind
  VType int DEFAULT 0,                         -- document variant
  ASType int DEFAULT 0,                        -- second kind
  VSType int DEFAULT 0,                        -- second group
  AcTiveYear int,                              -- fiscal year
  AcTiveMonth int,                             -- month
  F1 nvarchar(255),                            -- receipt number
  F2 nvarchar(255),                            -- first party: detail code
  F3 nvarchar(255),                            -- first party: detail name
  F4 nvarchar(255),                            -- first party: account; a received cheque comes from it
  F5 nvarchar(255),                            -- first party: account name
  F6 nvarchar(255),                            -- due date
  F7 nvarchar(255),                            -- bank
  F8 nvarchar(255),                            -- account number
  F9 nvarchar(255),                            -- free
  F10 float DEFAULT 0,                         -- amount
  F11 nvarchar(255),                           -- second party: account; a received cheque goes to it
  F12 nvarchar(255),                           -- second party: account name
  F13 nvarchar(255),                           -- description
  F14 nvarchar(255),                           -- operation date
  F15 nvarchar(255), F16 nvarchar(255),        -- further description
  F17 nvarchar(255),                           -- operation of FlagVaziat in words
  F18 nvarchar(255),                           -- bank account
  F19 nvarchar(255),                           -- its name
  F20 nvarchar(255), F21 nvarchar(255),        -- free
  F22 nvarchar(255),                           -- second party: detail code
  F23 nvarchar(255),                           -- second party: detail name
  F24 nvarchar(255),                           -- party of the first operation: detail code
  F25 nvarchar(255),                           -- party of the first operation: detail name
  F26 nvarchar(255),                           -- party of the first operation: account
  F27 nvarchar(255),                           -- party of the first operation: account name
  F28 nvarchar(255),                           -- cheque number
  F29 int DEFAULT 0,                           -- 1 = has parts, 2 = has petty-cash lines
  F30 int DEFAULT 0,                           -- voucher, 0 not posted
  F31 float DEFAULT 0,                         -- amount of a part
  FlagVaziat int DEFAULT 0,                    -- operation, as AType of a cheque document: 5 = collected
  EdtFlag int DEFAULT 0,                       -- 1 = edited, to be posted again
  DelFlag int DEFAULT 0,                       -- 1 = deleted, lines still to go
  SndFlag int DEFAULT 0,                       -- 1 = posted
  VazFlag nvarchar(50),                        -- what is still to be posted, in words: edited or deleted
  UserId int,                                  -- user
  OptSave nvarchar(100),                       -- his name
  DateSave nvarchar(10),                       -- date
  TimeSave nvarchar(20)                        -- time
);

-- @copy MPCheck = MCheck
-- @copy MNaghd = MCheck, IDMCheck > IDMNaghd

-- Events of received cheques, of issued ones (HPCheck), petty-cash lines (HDTankhah).
CREATE TABLE HCheck (
  IDHCheck int IDENTITY(1,1) PRIMARY KEY,      -- event of a received cheque
  IDMCheck int,                                -- MCheck.IDMCheck
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- group of the kind
  VType int DEFAULT 0,                         -- document variant
  ASType int DEFAULT 0,                        -- second kind
  VSType int DEFAULT 0,                        -- second group
  AcTiveYear int,                              -- fiscal year
  AcTiveMonth int,                             -- month
  F1 nvarchar(255),                            -- receipt number
  F2 nvarchar(255),                            -- first party: detail code
  F3 nvarchar(255),                            -- first party: detail name
  F4 nvarchar(255),                            -- first party: account; a received cheque comes from it
  F5 nvarchar(255),                            -- first party: account name
  F6 nvarchar(255),                            -- due date
  F7 nvarchar(255),                            -- bank
  F8 nvarchar(255),                            -- account number
  F9 nvarchar(255),                            -- free
  F10 float DEFAULT 0,                         -- amount
  F11 nvarchar(255),                           -- second party: account; a received cheque goes to it
  F12 nvarchar(255),                           -- second party: account name
  F13 nvarchar(255),                           -- description
  F14 nvarchar(255),                           -- operation date
  F15 nvarchar(255), F16 nvarchar(255),        -- further description
  F17 nvarchar(255),                           -- operation of FlagVaziat in words
  F18 nvarchar(255),                           -- bank account
  F19 nvarchar(255),                           -- its name
  F20 nvarchar(255), F21 nvarchar(255),        -- free
  F22 nvarchar(255),                           -- second party: detail code
  F23 nvarchar(255),                           -- second party: detail name
  F24 nvarchar(255),                           -- party of the first operation: detail code
  F25 nvarchar(255),                           -- party of the first operation: detail name
  F26 nvarchar(255),                           -- party of the first operation: account
  F27 nvarchar(255),                           -- party of the first operation: account name
  F28 nvarchar(255),                           -- cheque number
  F29 int DEFAULT 0,                           -- 1 = has parts, 2 = has petty-cash lines
  F30 int DEFAULT 0,                           -- voucher, 0 not posted
  F31 float DEFAULT 0,                         -- amount of a part
  FlagVaziat int DEFAULT 0,                    -- operation, as AType of a cheque document: 5 = collected
  EdtFlag int DEFAULT 0,                       -- 1 = edited, to be posted again
  DelFlag int DEFAULT 0,                       -- 1 = deleted, lines still to go
  SndFlag int DEFAULT 0,                       -- 1 = posted
  VazFlag nvarchar(50),                        -- what is still to be posted, in words: edited or deleted
  UserId int,                                  -- user
  OptSave nvarchar(100),                       -- his name
  DateSave nvarchar(10),                       -- date
  TimeSave nvarchar(20)                        -- time
);

-- @copy HPCheck = HCheck
-- @copy HDTankhah = HCheck, IDHCheck > IDHNaghd, IDMCheck > IDMNaghd

-- Parts of a split cheque.
CREATE TABLE RCheck (
  IDRCheck int IDENTITY(1,1) PRIMARY KEY,      -- part of a split received cheque
  IDMCheck int,                                -- MCheck.IDMCheck
  IDHCheck int,                                -- HCheck.IDHCheck
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- group of the kind
  VType int DEFAULT 0,                         -- document variant
  ASType int DEFAULT 0,                        -- second kind
  VSType int DEFAULT 0,                        -- second group
  AcTiveYear int,                              -- fiscal year
  AcTiveMonth int,                             -- month
  F1 nvarchar(255),                            -- receipt number
  F2 nvarchar(255),                            -- first party: detail code
  F3 nvarchar(255),                            -- first party: detail name
  F4 nvarchar(255),                            -- first party: account; a received cheque comes from it
  F5 nvarchar(255),                            -- first party: account name
  F6 nvarchar(255),                            -- due date
  F7 nvarchar(255),                            -- bank
  F8 nvarchar(255),                            -- account number
  F9 nvarchar(255),                            -- free
  F10 float DEFAULT 0,                         -- amount
  F11 nvarchar(255),                           -- second party: account; a received cheque goes to it
  F12 nvarchar(255),                           -- second party: account name
  F13 nvarchar(255),                           -- description
  F14 nvarchar(255),                           -- operation date
  F15 nvarchar(255), F16 nvarchar(255),        -- further description
  F17 nvarchar(255),                           -- operation of FlagVaziat in words
  F18 nvarchar(255),                           -- bank account
  F19 nvarchar(255),                           -- its name
  F20 nvarchar(255), F21 nvarchar(255),        -- free
  F22 nvarchar(255),                           -- second party: detail code
  F23 nvarchar(255),                           -- second party: detail name
  F24 nvarchar(255),                           -- party of the first operation: detail code
  F25 nvarchar(255),                           -- party of the first operation: detail name
  F26 nvarchar(255),                           -- party of the first operation: account
  F27 nvarchar(255),                           -- party of the first operation: account name
  F28 nvarchar(255),                           -- cheque number
  F29 int DEFAULT 0,                           -- 1 = has parts, 2 = has petty-cash lines
  F30 int DEFAULT 0,                           -- voucher, 0 not posted
  F31 float DEFAULT 0,                         -- amount of a part
  FlagVaziat int DEFAULT 0,                    -- operation, as AType of a cheque document: 5 = collected
  EdtFlag int DEFAULT 0,                       -- 1 = edited, to be posted again
  DelFlag int DEFAULT 0,                       -- 1 = deleted, lines still to go
  SndFlag int DEFAULT 0,                       -- 1 = posted
  VazFlag nvarchar(50),                        -- what is still to be posted, in words: edited or deleted
  UserId int,                                  -- user
  OptSave nvarchar(100),                       -- his name
  DateSave nvarchar(10),                       -- date
  TimeSave nvarchar(20)                        -- time
);

-- @copy RPCheck = RCheck

-- Currencies; ExchangeBasicFirst keeps the rates of the year's opening.
CREATE TABLE ExchangeBasic (
  ExchangeID int IDENTITY(1,1) PRIMARY KEY,    -- currency
  ExchangeName nvarchar(100),                  -- name
  Sorting int DEFAULT 0,                       -- position 1 to 8 of the ArzMab columns
  BaseCurrency bit DEFAULT 0,                  -- base currency
  Active bit DEFAULT 1,                        -- in use
  Kind nvarchar(10) DEFAULT '*',               -- "*" multiply by the rate, "/" divide
  ExchangeCode float DEFAULT 0,                -- rate
  ExchangeCodeNow float DEFAULT 0,             -- current rate
  ExchangeCodeNow2 float DEFAULT 0,            -- current rate of the second column set
  ExchangeCodeRb float DEFAULT 0,              -- rate, one side
  ExchangeCodeRt float DEFAULT 0,              -- rate, other side
  -- cross rate to the currency at position N:
  ArzMabEx1 float DEFAULT 0, ArzMabEx2 float DEFAULT 0, ArzMabEx3 float DEFAULT 0,
  ArzMabEx4 float DEFAULT 0, ArzMabEx5 float DEFAULT 0, ArzMabEx6 float DEFAULT 0,
  ArzMabEx7 float DEFAULT 0, ArzMabEx8 float DEFAULT 0,
  -- cross rate N: "1" multiply, empty divide:
  NArzMabEx1 nvarchar(10) DEFAULT '', NArzMabEx2 nvarchar(10) DEFAULT '',
  NArzMabEx3 nvarchar(10) DEFAULT '', NArzMabEx4 nvarchar(10) DEFAULT '',
  NArzMabEx5 nvarchar(10) DEFAULT '', NArzMabEx6 nvarchar(10) DEFAULT '',
  NArzMabEx7 nvarchar(10) DEFAULT '', NArzMabEx8 nvarchar(10) DEFAULT '',
  Tarikh nvarchar(10)                          -- date of the last rates
);

-- @copy ExchangeBasicFirst = ExchangeBasic

CREATE TABLE ExchangeRate (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  Tarikh nvarchar(10),                         -- date
  ExchangeId int,                              -- currency
  ExchangeName nvarchar(100),                  -- its name
  ExchangeCodeNow float DEFAULT 0              -- rate
);

CREATE TABLE Sahm (
  FactorId int IDENTITY(1,1) PRIMARY KEY,      -- share document
  SanadYear int,                               -- fiscal year
  FactorNum int DEFAULT 0,                     -- number
  FactorDate nvarchar(10),                     -- date
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- group of the kind
  VType int DEFAULT 0,                         -- document variant
  ATypeText nvarchar(100),                     -- caption of AType
  STypeText nvarchar(100),                     -- caption of SType
  VTypeText nvarchar(100),                     -- caption of VType
  SubjectCode nvarchar(50),                    -- account
  SubjectName nvarchar(255),                   -- its name
  SubjectFreeCode nvarchar(50),                -- detail account
  SubjectFreeName nvarchar(255),               -- its name
  SanadNum int DEFAULT 0,                      -- voucher
  RasidNum int DEFAULT 0,                      -- document id
  SanadNumNew int DEFAULT 0,                   -- work number of renumbering
  C1 float DEFAULT 0, C5 float DEFAULT 0,      -- amount
  F27 nvarchar(255),                           -- free field
  PrintSaham nvarchar(20),                     -- grid value, tick "-"
  PrintDate nvarchar(10),                      -- print date
  SahamNo nvarchar(50),                        -- number of the share paper
  SahamDate nvarchar(10),                      -- its date
  TSaham nvarchar(20),                         -- grid value, tick "-"
  TDate nvarchar(10),                          -- date of that
  UserLock int DEFAULT 0,                      -- id of the user who holds the document, 0 free
  SahmState nvarchar(20),                      -- "SAVE" once saved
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
  TimeEdit1 nvarchar(20)                       -- changed
);

CREATE TABLE SahmRow (
  SahmRowId int IDENTITY(1,1) PRIMARY KEY,     -- row key
  FactorId int,                                -- header, Sahm.FactorId
  SanadYear int,                               -- fiscal year
  FactorNum int DEFAULT 0,                     -- number
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- group of the kind
  VType int DEFAULT 0,                         -- document variant
  ATypeText nvarchar(100),                     -- caption of AType
  STypeText nvarchar(100),                     -- caption of SType
  VTypeText nvarchar(100),                     -- caption of VType
  FactorDate nvarchar(10),                     -- date
  SubjectCode nvarchar(50),                    -- account
  SubjectName nvarchar(255),                   -- its name
  SubjectFreeCode nvarchar(50),                -- detail account
  SubjectFreeName nvarchar(255),               -- its name
  UserId int,                                  -- creator
  UserName nvarchar(100),                      -- his name
  SahamCode nvarchar(50),                      -- share
  SahamName nvarchar(255),                     -- its name
  SahamUnit nvarchar(100),                     -- unit
  FCount float DEFAULT 0,                      -- number
  Fi float DEFAULT 0,                          -- unit price
  Price float DEFAULT 0,                       -- amount
  FCountSign float DEFAULT 0,                  -- signed number
  FiWithSlash nvarchar(50), PriceWithSlash nvarchar(50) -- with separators
);

CREATE TABLE SahamFree (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- entry of the share register
  SahamKind nvarchar(50),                      -- share kind
  SubjectCode nvarchar(50),                    -- account
  SubjectName nvarchar(255),                   -- its name
  SubjectFreeCode nvarchar(50),                -- detail account
  SubjectFreeName nvarchar(255),               -- its name
  S30 nvarchar(255),                           -- share code
  S31 nvarchar(255),                           -- share name
  S32 nvarchar(50),                            -- number
  S33 nvarchar(50),                            -- unit price
  S34 nvarchar(50)                             -- amount
);

CREATE TABLE TmpSaham (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- change of a share count, in order
  Code nvarchar(50),                           -- shareholder, SubjectFree
  Saham float DEFAULT 0,                       -- count after the change
  SahamNo int,                                 -- number of the share paper
  SahamDate nvarchar(10),                      -- its date
  PrintSaham bit DEFAULT 0,                    -- printed
  PrintDate nvarchar(10),                      -- print date
  TSaham bit DEFAULT 0,                        -- handed over
  TDate nvarchar(10),                          -- date of that
  RDate nvarchar(10),                          -- date of the record
  RTime nvarchar(20)                           -- time of the record
);
