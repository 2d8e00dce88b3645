-- Users, their rights, and the companies they may open.

CREATE TABLE Usergroup (
  GroupId int IDENTITY(1,1) PRIMARY KEY,       -- user group; shares its numbers with Users.U11 in UserRules
  GroupName nvarchar(100),                     -- name
  Sorting int DEFAULT 0                        -- order
);

-- A user. Name and password are never stored in clear.
CREATE TABLE Users (
  U11 int IDENTITY(1,1) PRIMARY KEY,           -- user id
  ParentCode int DEFAULT 6,                    -- user group, Usergroup.GroupId
  Sorting int DEFAULT 0,                       -- order of the user list
  U1 nvarchar(256),                            -- user name, scrambled
  U2 nvarchar(256),                            -- salted hash of the password, empty = none yet
  U5 nvarchar(256),                            -- full name
  U5A nvarchar(256),                           -- full name in Arabic
  U14 ntext,                                   -- picture file
  U15 int DEFAULT 0,                           -- 1 = supervisor
  PID int DEFAULT 1,                           -- profile 1 to 10 (columns O1A to O10P), 0 counts as 1
  S1 bit DEFAULT 0, S2 bit DEFAULT 0, S3 bit DEFAULT 0, -- voucher level 1, 2, 3
  U6 bit NOT NULL DEFAULT 0,                   -- flag
  U9 bit DEFAULT 0,                            -- logged on
  U4 tinyint,                                  -- spare
  U7 int, U8 int,                              -- spare
  U10 nvarchar(256),                           -- spare
  U12 nvarchar(100) DEFAULT '', U13 nvarchar(100) DEFAULT '', -- spare, stays empty
  AsnadSee nvarchar(10) DEFAULT 'False',       -- "False" = no daily document forms
  -- account code behind the placeholder of this name:
  sandogh nvarchar(50), AsnadD nvarchar(50), AsnadDNS nvarchar(50), AsnadB nvarchar(50),
  KharidCode nvarchar(50), TKharidCode nvarchar(50), BKharidCode nvarchar(50), FroushCode nvarchar(50),
  TFroushCode nvarchar(50), BFroushCode nvarchar(50), CodePishA nvarchar(50)
);

-- Rights of a user or group on a definition.
CREATE TABLE UserRules (
  RuleId int IDENTITY(1,1) PRIMARY KEY,        -- row key
  ParentCode int,                              -- user id or group id; 1 = everybody's rule
  ObjectID int,                                -- definition
  CanView bit DEFAULT 0, CanInsert bit DEFAULT 0, CanEdit bit DEFAULT 0, CanDelete bit DEFAULT 0 -- right
);

-- A company and fiscal year offered to one user.
CREATE TABLE MenuProgram (
  MenuNum int IDENTITY(1,1) PRIMARY KEY,       -- key of a company and year entry
  ParentCode int,                              -- Users.U11 of the user who sees it
  AppId nvarchar(50),                          -- program id
  Application nvarchar(255),                   -- program caption, "-" separator
  AppForm nvarchar(100),                       -- start form, or close, or DelCompany
  Company nvarchar(255),                       -- company name shown
  CoName nvarchar(255),                        -- company code
  YearName nvarchar(10),                       -- fiscal year as text, "0" or empty = none
  AppPath nvarchar(128),                       -- name of the company database
  ComActive bit DEFAULT 1,                     -- 1 = offered
  Price nvarchar(50),                          -- shown to the default account in place of the year
  AppImage int DEFAULT 0,                      -- icon number
  ShortCut nvarchar(50),                       -- shortcut as text
  MenuFont nvarchar(50),                       -- font name
  MenuFontSize int,                            -- font size
  MenuFontStyle nvarchar(30),                  -- font style
  MenuFontColor int,                           -- font colour
  Sorting int DEFAULT 0                        -- order
);

-- A company or one of its years.
CREATE TABLE Company (
  ComID int IDENTITY(1,1) PRIMARY KEY,         -- company or fiscal year
  ParentCode int DEFAULT 0,                    -- 0 company, else its ComID
  ComName nvarchar(255),                       -- company name or year text
  ComAddress nvarchar(255),                    -- short name, or folder of the year
  ComActive bit DEFAULT 1,                     -- active
  ComType int DEFAULT 1,                       -- 1 year, 2 warehouse, 3 assets, 4 payroll
  ImageAddress nvarchar(255)                   -- picture folder
);
