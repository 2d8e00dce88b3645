-- People, their months and loans.

CREATE TABLE OtherFree (
  OtherFreeId int IDENTITY(1,1) PRIMARY KEY,   -- attendance and payroll sheet of one person and month
  OtherFreeCode nvarchar(50),                  -- person
  ActiveYear int,                              -- fiscal year
  ActiveMonth int,                             -- month
  OtherFreeName nvarchar(255),                 -- his name
  Tasvieh int DEFAULT 0,                       -- 1 = settled
  OfAccount int DEFAULT 0,                     -- 1 = the person is an account, 0 a detail account
  F2 float DEFAULT 0,                          -- days that are paid
  F3 float DEFAULT 0,                          -- days of absence
  F6 float DEFAULT 0,                          -- days worked
  F20 float DEFAULT 0,                         -- days that are required
  F28 float DEFAULT 0,                         -- leave days
  FF7 float DEFAULT 0,                         -- closed days
  S31 nvarchar(10),                            -- start of employment
  S32 nvarchar(10),                            -- end of employment
  S45 nvarchar(10),                            -- shift start
  S46 nvarchar(10),                            -- shift end
  S48 nvarchar(10),                            -- later date limit
  S63 nvarchar(50),                            -- worker kind
  S64 float DEFAULT 0,                         -- hours forgiven
  S65 nvarchar(20),                            -- "بلی" (yes) = leave isn't paid
  S66 float DEFAULT 0,                         -- hours of hourly leave allowed
  S68 float DEFAULT 0,                         -- minutes of a working day
  r1t nvarchar(10),                            -- day 1: date
  r1i nvarchar(20),                            -- day 1: arrival hh:mm or a day word
  r1o nvarchar(20),                            -- day 1: leaving hh:mm
  r1n nvarchar(20),                            -- day 1: shift word
  r2t nvarchar(10),                            -- day 2: date
  r2i nvarchar(20),                            -- day 2: arrival hh:mm or a day word
  r2o nvarchar(20),                            -- day 2: leaving hh:mm
  r2n nvarchar(20),                            -- day 2: shift word
  r3t nvarchar(10),                            -- day 3: date
  r3i nvarchar(20),                            -- day 3: arrival hh:mm or a day word
  r3o nvarchar(20),                            -- day 3: leaving hh:mm
  r3n nvarchar(20),                            -- day 3: shift word
  r4t nvarchar(10),                            -- day 4: date
  r4i nvarchar(20),                            -- day 4: arrival hh:mm or a day word
  r4o nvarchar(20),                            -- day 4: leaving hh:mm
  r4n nvarchar(20),                            -- day 4: shift word
  r5t nvarchar(10),                            -- day 5: date
  r5i nvarchar(20),                            -- day 5: arrival hh:mm or a day word
  r5o nvarchar(20),                            -- day 5: leaving hh:mm
  r5n nvarchar(20),                            -- day 5: shift word
  r6t nvarchar(10),                            -- day 6: date
  r6i nvarchar(20),                            -- day 6: arrival hh:mm or a day word
  r6o nvarchar(20),                            -- day 6: leaving hh:mm
  r6n nvarchar(20),                            -- day 6: shift word
  r7t nvarchar(10),                            -- day 7: date
  r7i nvarchar(20),                            -- day 7: arrival hh:mm or a day word
  r7o nvarchar(20),                            -- day 7: leaving hh:mm
  r7n nvarchar(20),                            -- day 7: shift word
  r8t nvarchar(10),                            -- day 8: date
  r8i nvarchar(20),                            -- day 8: arrival hh:mm or a day word
  r8o nvarchar(20),                            -- day 8: leaving hh:mm
  r8n nvarchar(20),                            -- day 8: shift word
  r9t nvarchar(10),                            -- day 9: date
  r9i nvarchar(20),                            -- day 9: arrival hh:mm or a day word
  r9o nvarchar(20),                            -- day 9: leaving hh:mm
  r9n nvarchar(20),                            -- day 9: shift word
  r10t nvarchar(10),                           -- day 10: date
  r10i nvarchar(20),                           -- day 10: arrival hh:mm or a day word
  r10o nvarchar(20),                           -- day 10: leaving hh:mm
  r10n nvarchar(20),                           -- day 10: shift word
  r11t nvarchar(10),                           -- day 11: date
  r11i nvarchar(20),                           -- day 11: arrival hh:mm or a day word
  r11o nvarchar(20),                           -- day 11: leaving hh:mm
  r11n nvarchar(20),                           -- day 11: shift word
  r12t nvarchar(10),                           -- day 12: date
  r12i nvarchar(20),                           -- day 12: arrival hh:mm or a day word
  r12o nvarchar(20),                           -- day 12: leaving hh:mm
  r12n nvarchar(20),                           -- day 12: shift word
  r13t nvarchar(10),                           -- day 13: date
  r13i nvarchar(20),                           -- day 13: arrival hh:mm or a day word
  r13o nvarchar(20),                           -- day 13: leaving hh:mm
  r13n nvarchar(20),                           -- day 13: shift word
  r14t nvarchar(10),                           -- day 14: date
  r14i nvarchar(20),                           -- day 14: arrival hh:mm or a day word
  r14o nvarchar(20),                           -- day 14: leaving hh:mm
  r14n nvarchar(20),                           -- day 14: shift word
  r15t nvarchar(10),                           -- day 15: date
  r15i nvarchar(20),                           -- day 15: arrival hh:mm or a day word
  r15o nvarchar(20),                           -- day 15: leaving hh:mm
  r15n nvarchar(20),                           -- day 15: shift word
  r16t nvarchar(10),                           -- day 16: date
  r16i nvarchar(20),                           -- day 16: arrival hh:mm or a day word
  r16o nvarchar(20),                           -- day 16: leaving hh:mm
  r16n nvarchar(20),                           -- day 16: shift word
  r17t nvarchar(10),                           -- day 17: date
  r17i nvarchar(20),                           -- day 17: arrival hh:mm or a day word
  r17o nvarchar(20),                           -- day 17: leaving hh:mm
  r17n nvarchar(20),                           -- day 17: shift word
  r18t nvarchar(10),                           -- day 18: date
  r18i nvarchar(20),                           -- day 18: arrival hh:mm or a day word
  r18o nvarchar(20),                           -- day 18: leaving hh:mm
  r18n nvarchar(20),                           -- day 18: shift word
  r19t nvarchar(10),                           -- day 19: date
  r19i nvarchar(20),                           -- day 19: arrival hh:mm or a day word
  r19o nvarchar(20),                           -- day 19: leaving hh:mm
  r19n nvarchar(20),                           -- day 19: shift word
  r20t nvarchar(10),                           -- day 20: date
  r20i nvarchar(20),                           -- day 20: arrival hh:mm or a day word
  r20o nvarchar(20),                           -- day 20: leaving hh:mm
  r20n nvarchar(20),                           -- day 20: shift word
  r21t nvarchar(10),                           -- day 21: date
  r21i nvarchar(20),                           -- day 21: arrival hh:mm or a day word
  r21o nvarchar(20),                           -- day 21: leaving hh:mm
  r21n nvarchar(20),                           -- day 21: shift word
  r22t nvarchar(10),                           -- day 22: date
  r22i nvarchar(20),                           -- day 22: arrival hh:mm or a day word
  r22o nvarchar(20),                           -- day 22: leaving hh:mm
  r22n nvarchar(20),                           -- day 22: shift word
  r23t nvarchar(10),                           -- day 23: date
  r23i nvarchar(20),                           -- day 23: arrival hh:mm or a day word
  r23o nvarchar(20),                           -- day 23: leaving hh:mm
  r23n nvarchar(20),                           -- day 23: shift word
  r24t nvarchar(10),                           -- day 24: date
  r24i nvarchar(20),                           -- day 24: arrival hh:mm or a day word
  r24o nvarchar(20),                           -- day 24: leaving hh:mm
  r24n nvarchar(20),                           -- day 24: shift word
  r25t nvarchar(10),                           -- day 25: date
  r25i nvarchar(20),                           -- day 25: arrival hh:mm or a day word
  r25o nvarchar(20),                           -- day 25: leaving hh:mm
  r25n nvarchar(20),                           -- day 25: shift word
  r26t nvarchar(10),                           -- day 26: date
  r26i nvarchar(20),                           -- day 26: arrival hh:mm or a day word
  r26o nvarchar(20),                           -- day 26: leaving hh:mm
  r26n nvarchar(20),                           -- day 26: shift word
  r27t nvarchar(10),                           -- day 27: date
  r27i nvarchar(20),                           -- day 27: arrival hh:mm or a day word
  r27o nvarchar(20),                           -- day 27: leaving hh:mm
  r27n nvarchar(20),                           -- day 27: shift word
  r28t nvarchar(10),                           -- day 28: date
  r28i nvarchar(20),                           -- day 28: arrival hh:mm or a day word
  r28o nvarchar(20),                           -- day 28: leaving hh:mm
  r28n nvarchar(20),                           -- day 28: shift word
  r29t nvarchar(10),                           -- day 29: date
  r29i nvarchar(20),                           -- day 29: arrival hh:mm or a day word
  r29o nvarchar(20),                           -- day 29: leaving hh:mm
  r29n nvarchar(20),                           -- day 29: shift word
  r30t nvarchar(10),                           -- day 30: date
  r30i nvarchar(20),                           -- day 30: arrival hh:mm or a day word
  r30o nvarchar(20),                           -- day 30: leaving hh:mm
  r30n nvarchar(20),                           -- day 30: shift word
  r31t nvarchar(10),                           -- day 31: date
  r31i nvarchar(20),                           -- day 31: arrival hh:mm or a day word
  r31o nvarchar(20),                           -- day 31: leaving hh:mm
  r31n nvarchar(20)                            -- day 31: shift word
);

CREATE TABLE PayRollTime (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- hourly absence
  OtherFreeCode nvarchar(50),                  -- person
  ActiveYear int,                              -- fiscal year
  ActiveMonth int,                             -- month
  AcTiveMonthName nvarchar(20),                -- month name
  TDate nvarchar(10),                          -- day
  STime nvarchar(10),                          -- from hh:mm
  ETime nvarchar(10)                           -- to hh:mm
);

CREATE TABLE Karkerd (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SubjectFreeCode nvarchar(50),                -- person
  ActiveYear int,                              -- fiscal year
  ActiveMonth int,                             -- month
  -- work record field N:
  F1 nvarchar(255), F2 nvarchar(255), F3 nvarchar(255), F4 nvarchar(255), F5 nvarchar(255),
  F6 nvarchar(255), F7 nvarchar(255), F8 nvarchar(255), F9 nvarchar(255), F10 nvarchar(255),
  F11 nvarchar(255), F12 nvarchar(255), F13 nvarchar(255), F14 nvarchar(255), F15 nvarchar(255),
  F16 nvarchar(255), F17 nvarchar(255), F18 nvarchar(255), F19 nvarchar(255), F20 nvarchar(255),
  F21 nvarchar(255), F22 nvarchar(255), F23 nvarchar(255), F24 nvarchar(255), F25 nvarchar(255),
  F26 nvarchar(255), F27 nvarchar(255), F28 nvarchar(255), F29 nvarchar(255), F30 nvarchar(255)
);

CREATE TABLE KarkerdSubjectFree (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SubjectFreeCode nvarchar(50),                -- person
  ActiveYear int,                              -- fiscal year
  ActiveMonth int,                             -- month
  RoozKar float DEFAULT 0,                     -- days worked
  RoozMah float DEFAULT 0,                     -- days of the month
  Dastmozd float DEFAULT 0                     -- wage
);

CREATE TABLE Vam (
  VamId int IDENTITY(1,1) PRIMARY KEY,         -- loan
  OtherFreeCode nvarchar(50),                  -- person
  SubjectFreeCode nvarchar(50),                -- detail account
  Tvam nvarchar(10),                           -- loan date
  TPrice float DEFAULT 0,                      -- loan
  FGhest float DEFAULT 0,                      -- first instalment
  TGhest float DEFAULT 0,                      -- later instalment
  TMondeh float DEFAULT 0,                     -- repaid so far
  MonVam float DEFAULT 0,                      -- last instalment
  StartMonths int DEFAULT 0,                   -- month the loan runs from
  FromYear int,                                -- fiscal year of that month
  StartMonth int DEFAULT 0,                    -- month of the first instalment, 0 before it
  AcTiveYear int,                              -- year of the last instalment
  AcTiveMonth int,                             -- its month
  -- repaid in month N:
  V1 float DEFAULT 0, V2 float DEFAULT 0, V3 float DEFAULT 0, V4 float DEFAULT 0, V5 float DEFAULT 0,
  V6 float DEFAULT 0, V7 float DEFAULT 0, V8 float DEFAULT 0, V9 float DEFAULT 0, V10 float DEFAULT 0,
  V11 float DEFAULT 0, V12 float DEFAULT 0,
  Vaziat nvarchar(50)                          -- state
);

-- What a stored payroll sheet has taken for a loan.
CREATE TABLE LoanInstalment (
  VamId int NOT NULL,                          -- loan
  SanadYear int NOT NULL,                      -- fiscal year
  PayMonth int NOT NULL,                       -- month
  SubjectCode nvarchar(50),                    -- whose pay it was taken from
  Amount float DEFAULT 0,                      -- instalment
  PRIMARY KEY (VamId, SanadYear, PayMonth)
);

CREATE TABLE BimehInf (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SubjectFreeCode nvarchar(50),                -- person
  SubjectFreeName nvarchar(255),               -- name
  BimehNo nvarchar(50),                        -- insurance number
  MelliCode nvarchar(20),                      -- national id
  FatherName nvarchar(100),                    -- father's name
  BirthDate nvarchar(10),                      -- date of birth
  JobCode nvarchar(50),                        -- job code
  JobName nvarchar(100),                       -- job
  StartDate nvarchar(10),                      -- from
  EndDate nvarchar(10)                         -- to
);

-- Tax brackets: renew each year.
CREATE TABLE Tax (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  ActiveYear int,                              -- fiscal year
  MinRls float DEFAULT 0,                      -- bracket from
  MaxRls float DEFAULT 0,                      -- bracket to
  Per float DEFAULT 0,                         -- percent
  IsSample bit DEFAULT 0                       -- 1 = came with the program, and nobody has entered the year's yet
);

-- The brackets by which a stored payroll sheet was taxed: later ones leave it alone.
CREATE TABLE SheetTax (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  ActiveYear int NOT NULL,                     -- fiscal year
  PayMonth int NOT NULL,                       -- month of the sheet
  MinRls float DEFAULT 0,                      -- bracket from
  MaxRls float DEFAULT 0,                      -- bracket to
  Per float DEFAULT 0                          -- percent
);

-- What the law says about staff in a year: renew each year. Days are days of wage.
CREATE TABLE PayFigures (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  ActiveYear int,                              -- fiscal year
  MinWage float DEFAULT 0,                     -- legal minimum wage for a day
  BonusDays float DEFAULT 60,                  -- New Year's bonus for a whole year: days of one's own wage
  BonusMost float DEFAULT 90,                  -- its limit: days of the minimum wage, 0 = none
  SeveranceDays float DEFAULT 30,              -- for each year of work, when somebody leaves
  BonusId int DEFAULT 0                        -- the paper of bonuses that asks BonusToPay, Factor.FactorId
);

-- Whom LeaverDues reckons for: the settlement writes him here before it reads that.
CREATE TABLE Leaver (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SubjectCode nvarchar(50),                    -- account
  SanadYear int,                               -- fiscal year
  Since nvarchar(10),                          -- first day of work that isn't settled yet
  LastDay nvarchar(10),                        -- last day of work
  Wage float DEFAULT 0,                        -- last wage of a month
  LeaveDays float DEFAULT 0                    -- leave that he hasn't taken
);

-- A month of the work calendar: renew each year.
CREATE TABLE Taghvim (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  [Year] int,                                  -- year
  [Month] int,                                 -- month
  Friday nvarchar(50),                         -- day numbers of the Fridays joined by "-"
  -- day N is a holiday:
  Rooz1 bit DEFAULT 0, Rooz2 bit DEFAULT 0, Rooz3 bit DEFAULT 0, Rooz4 bit DEFAULT 0, Rooz5 bit DEFAULT 0,
  Rooz6 bit DEFAULT 0, Rooz7 bit DEFAULT 0, Rooz8 bit DEFAULT 0, Rooz9 bit DEFAULT 0,
  Rooz10 bit DEFAULT 0, Rooz11 bit DEFAULT 0, Rooz12 bit DEFAULT 0, Rooz13 bit DEFAULT 0,
  Rooz14 bit DEFAULT 0, Rooz15 bit DEFAULT 0, Rooz16 bit DEFAULT 0, Rooz17 bit DEFAULT 0,
  Rooz18 bit DEFAULT 0, Rooz19 bit DEFAULT 0, Rooz20 bit DEFAULT 0, Rooz21 bit DEFAULT 0,
  Rooz22 bit DEFAULT 0, Rooz23 bit DEFAULT 0, Rooz24 bit DEFAULT 0, Rooz25 bit DEFAULT 0,
  Rooz26 bit DEFAULT 0, Rooz27 bit DEFAULT 0, Rooz28 bit DEFAULT 0, Rooz29 bit DEFAULT 0,
  Rooz30 bit DEFAULT 0, Rooz31 bit DEFAULT 0
);
