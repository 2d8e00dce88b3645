-- Options, texts, windows, devices.

-- A program-wide option. Options of one company stand in the table of the same name there.
CREATE TABLE Dictionary (
  DicId int IDENTITY(1,1) PRIMARY KEY,         -- row key; must be the first column, copies leave it out
  DicCode int,                                 -- order of the program options; null on rows that code inserts without it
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

-- An interface language.
CREATE TABLE [Language] (
  -- 1 Persian, 2 English, 3 Arabic; 4 second Persian, 5 left to right without date dialog:
  LanguageId int NOT NULL PRIMARY KEY,
  ELanguage nvarchar(50),                      -- name, key of the stored choice
  Dialog nvarchar(50),                         -- column of Translate with its texts
  Alignment nvarchar(20),                      -- RightToLeft or LeftToRight
  Charset nvarchar(50),                        -- RUSSIAN_CHARSET, Arabic_CHARSET ...
  Sel int DEFAULT 0                            -- 1 = chosen
);

-- A message text: text N is the N-th row, so the numbers have no gap.
CREATE TABLE Translate (
  Id int NOT NULL PRIMARY KEY,                 -- message number, 1 to 119 without a gap
  -- text in the language whose Language.Dialog names this column:
  Farsi nvarchar(1000), English nvarchar(1000), Arabic nvarchar(1000)
);

-- Captions that have one column in the table that shows them; each program translates them as it reads.
CREATE TABLE Captions (
  CaptionId int IDENTITY(1,1) PRIMARY KEY,     -- row key
  TableName nvarchar(50),                      -- Objects, MenuDesign, MenuProgram, Usergroup or Dictionary
  RowKey int,                                  -- ObjectID, MenuCode; 0 in the other three
  Farsi nvarchar(255), English nvarchar(255), Arabic nvarchar(255) -- named like the columns of Translate
);

-- Last place and size of a window.
CREATE TABLE FormInf (
  FormInfId int IDENTITY(1,1) PRIMARY KEY,     -- row key
  FrmName nvarchar(255),                       -- Objects.Name + user suffix
  FrmLeft int, FrmTop int, FrmWidth int, FrmHeight int -- window place and size in pixels
);

-- A saved filter.
CREATE TABLE Filters (
  FilterId int IDENTITY(1,1) PRIMARY KEY,      -- row key
  ObjectID int,                                -- definition
  UserId int DEFAULT 0,                        -- owner, 0 = all
  FilterName nvarchar(100),                    -- name
  FilterText nvarchar(max)                     -- saved filter
);

-- The note of a day.
CREATE TABLE Tozihat (
  ShamsiDate nvarchar(10) NOT NULL PRIMARY KEY, -- day
  ShamsiDay nvarchar(20),                      -- day name
  MiladiDate nvarchar(10),                     -- Gregorian date
  MiladiDay nvarchar(20),                      -- its day name
  Tozihat ntext,                               -- note of the day
  UserName nvarchar(100)                       -- writer
);

-- An action of a user, while the action log is on.
CREATE TABLE [Log] (
  LogId int IDENTITY(1,1) PRIMARY KEY,         -- row key
  ObjectId int,                                -- definition
  [Name] nvarchar(100),                        -- definition name
  Caption nvarchar(255),                       -- caption
  UserName nvarchar(100),                      -- user
  DateLog nvarchar(10),                        -- date
  TimeLog nvarchar(20),                        -- time
  ActionLog nvarchar(max)                      -- what was done
);

CREATE TABLE Words (
  WordId int IDENTITY(1,1) PRIMARY KEY,        -- row key
  English nvarchar(255),                       -- word
  Persian nvarchar(255)                        -- translation
);

CREATE TABLE Port (
  PortId int IDENTITY(1,1) PRIMARY KEY,        -- row key
  PortName nvarchar(50) DEFAULT 'COM1'         -- serial port of the caller-ID modem
);

CREATE TABLE Webcam (
  WebcamId int IDENTITY(1,1) PRIMARY KEY,      -- row key
  [Source] nvarchar(255),                      -- video input
  Pixel nvarchar(20)                           -- picture format pfDevice ...
);

CREATE TABLE SMS (
  id int IDENTITY(1,1) PRIMARY KEY,            -- newest row counts
  SMSPort nvarchar(50),                        -- modem port
  SMSBaudRate nvarchar(20),                    -- speed; read as text and as number
  SMSCNumber nvarchar(50),                     -- message-centre number
  SMSMode nvarchar(50),                        -- connection mode
  SMSProtocol nvarchar(50),                    -- protocol
  SMSParameter nvarchar(100),                  -- port and speed, "COM4, 230400"
  SMSPINCode nvarchar(50),                     -- SIM PIN
  SMSRequestDeliveryReport bit DEFAULT 0       -- ask for delivery reports
);

CREATE TABLE Barcode (
  BarcodeId int IDENTITY(1,1) PRIMARY KEY      -- one row per label to print
);

-- Work table of the catalog optimiser: definitions found.
CREATE TABLE SelectObjects (
  ID int IDENTITY(1,1) PRIMARY KEY,            -- row key
  ObjectID int,                                -- definition found
  [Name] nvarchar(100) NOT NULL,               -- its name
  NameP nvarchar(800)                          -- where it was found
);

-- Work table of the catalog optimiser: texts to scan.
CREATE TABLE SelectShowObject (
  ID int IDENTITY(1,1) PRIMARY KEY,            -- row key
  InText ntext NOT NULL                        -- text to scan
);

-- Definitions that the catalog optimiser always keeps.
CREATE TABLE SelectObjectsOption (
  [name] nvarchar(100) NOT NULL PRIMARY KEY,   -- definition the optimiser always keeps
  objectid int                                 -- its number
);
