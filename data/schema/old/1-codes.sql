-- Codes of an earlier bookkeeping that the code browser can import.

CREATE TABLE Material (
  MaterialCode nvarchar(50) NOT NULL PRIMARY KEY, -- old code of the item
  MaterialName nvarchar(255),                  -- its name
  MaterialUnit nvarchar(100)                   -- unit
);

CREATE TABLE Subject (
  SubjectCode nvarchar(50) NOT NULL PRIMARY KEY, -- old code of the account
  SubjectName nvarchar(255),                   -- its name
  Mokhafaf nvarchar(100),                      -- abbreviation
  Tel nvarchar(100),                           -- telephone
  Mobile nvarchar(100),                        -- mobile number
  Fax nvarchar(100),                           -- fax
  Address nvarchar(500),                       -- address
  -- free:
  S2 nvarchar(255), S3 nvarchar(255), S4 nvarchar(255), S5 nvarchar(255), S6 nvarchar(255),
  S7 nvarchar(255), S8 nvarchar(255), S9 nvarchar(255), S10 nvarchar(255), S11 nvarchar(255),
  S12 nvarchar(255),
  BedAvalD float DEFAULT 0,                    -- opening debit
  BesAvalD float DEFAULT 0                     -- opening credit
);

CREATE TABLE SubjectFree (
  SubjectFreeCode nvarchar(50) NOT NULL PRIMARY KEY, -- old code of the detail account
  SubjectFreeName nvarchar(255),               -- its name
  Mokhafaf nvarchar(100),                      -- abbreviation
  Tel nvarchar(100),                           -- telephone
  Mobile nvarchar(100),                        -- mobile number
  Fax nvarchar(100),                           -- fax
  Address nvarchar(500),                       -- address
  -- free:
  S2 nvarchar(255), S3 nvarchar(255), S4 nvarchar(255), S5 nvarchar(255), S6 nvarchar(255),
  S7 nvarchar(255), S8 nvarchar(255), S9 nvarchar(255), S10 nvarchar(255), S11 nvarchar(255),
  S12 nvarchar(255),
  BedAvalD float DEFAULT 0,                    -- opening debit
  BesAvalD float DEFAULT 0                     -- opening credit
);
