-- Options and settings of the company, messages.

-- Options of the company, captions of document kinds, months, code levels. Table copies leave out the first column.
CREATE TABLE Dictionary (
  DicId int IDENTITY(1,1) PRIMARY KEY,         -- row key; must be the first column, copies leave it out
  -- order of the company's options; null on rows that code inserts without it:
  DicCode int,
  DicParent int DEFAULT 0,                     -- parent DicCode, 2 = top group; 183013 order list
  DicType int DEFAULT 0,                       -- row kind; 5763102 = previous year's database in DicValue
  DicState int DEFAULT 0,                      -- state
  -- empty option; Atype, Stype, Vtype captions; Month; 1001, 2001 code levels:
  DicModel nvarchar(50),
  DicName nvarchar(100),                       -- option name, read as [name]
  DicValue nvarchar(2000),                     -- option value; kind code; level width; compared quoted and unquoted
  DicValue2 nvarchar(max),                     -- second value; lines text=code of the choices
  DicCaption nvarchar(255),                    -- caption
  -- caption in language N:
  DicCaption2 nvarchar(255), DicCaption3 nvarchar(255), DicCaption4 nvarchar(255),
  DicCaption5 nvarchar(255)
);

-- What a newer program put in the place of a view, trigger or procedure: its text may have been changed here.
CREATE TABLE ReplacedObjects (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- order of the replacements
  ObjectName nvarchar(128),                    -- name
  Definition nvarchar(max)                     -- the old text
);

CREATE TABLE [Year] (
  YearNum int NOT NULL PRIMARY KEY,            -- fiscal year
  AzTarikh nvarchar(10),                       -- first date
  TaTarikh nvarchar(10)                        -- last date
);

CREATE TABLE DefaultAllowed (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  ObjectID int,                                -- definition
  ObjectRowID int,                             -- its field
  FieldName nvarchar(100),                     -- column
  RowCaption nvarchar(255),                    -- title
  DefaultAllowed nvarchar(255)                 -- the company's own allowed default
);

CREATE TABLE GridColumns (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  ObjectId int,                                -- definition
  FieldName nvarchar(100),                     -- column
  RowWidth int,                                -- width
  RowVisible bit DEFAULT 1,                    -- shown
  OrderRow int DEFAULT 0                       -- order
);

CREATE TABLE TChap (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- print choices, read in this order
  ObjectId int,                                -- definition
  Sharh nvarchar(255),                         -- caption
  FieldName1 nvarchar(100),                    -- "print" = preview switch, else report when not ticked
  FieldName2 nvarchar(100),                    -- report when ticked
  Tik bit DEFAULT 0                            -- ticked
);

CREATE TABLE CallerID (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  ContactNum nvarchar(100),                    -- call text
  ContactDate nvarchar(10),                    -- date
  ContactTime nvarchar(20),                    -- time
  ContactName nvarchar(255),                   -- account shown
  ContactMondeh nvarchar(100),                 -- balance shown
  ContactSubjectID nvarchar(50)                -- account code or empty
);

CREATE TABLE SMS (
  id int IDENTITY(1,1) PRIMARY KEY,            -- outgoing message
  SubjectFreeCode nvarchar(50),                -- account or detail account
  SubjectFreeName nvarchar(255),               -- its name
  ParentCode nvarchar(50) DEFAULT '',          -- written empty
  S20 nvarchar(100),                           -- mobile number
  MsgText nvarchar(max),                       -- text
  Kind nvarchar(50),                           -- message kind
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- group of the kind
  VType int DEFAULT 0,                         -- document variant
  Price float DEFAULT 0,                       -- amount
  Tarikh nvarchar(10),                         -- date
  UserName nvarchar(100),                      -- who queued it
  TS3 bit DEFAULT 0                            -- handed to the web service
);

CREATE TABLE HistorySMS (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  Mobile nvarchar(100),                        -- number
  [Name] nvarchar(255),                        -- recipient
  Message nvarchar(max),                       -- text
  Ersal bit DEFAULT 0,                         -- 1 sent, 0 failed, null unknown
  Tarikh nvarchar(10),                         -- date
  Zaman nvarchar(20)                           -- time
);

CREATE TABLE SMS_soalat (
  id int IDENTITY(1,1) PRIMARY KEY,            -- survey question, the last one counts
  question nvarchar(1000)                      -- text
);

CREATE TABLE SMS_pasokh (
  PasokhId int IDENTITY(1,1) PRIMARY KEY,      -- row key
  id int,                                      -- SMS_soalat.id
  number nvarchar(50),                         -- sender
  soal nvarchar(1000),                         -- question
  pasokh nvarchar(2000),                       -- answer
  Tarikh nvarchar(10),                         -- date
  Zaman nvarchar(50)                           -- time stamp of the device
);

CREATE TABLE Rss (
  ID int IDENTITY(1,1) PRIMARY KEY,            -- row key
  IDp int,                                     -- 0 feed source, else its ID
  Rss_url nvarchar(800) DEFAULT '',            -- feed address
  title nvarchar(2000), link nvarchar(2000), description nvarchar(2000), -- item
  pubDate nvarchar(2000),                      -- date of storing
  author nvarchar(2000), str nvarchar(2000),   -- not used
  act int, readCnt int                         -- not used
);
