-- Everything that has a code in a tree: accounts, goods, stores, projects.
-- "Own" stands before what only a shop's own forms store, in a field or by a command of doc/commands.md.
-- A line "-- @copy NEW = TABLE" makes a second table with the same columns, so that twins can't drift apart;
-- "plain key" leaves out the numbering, "A > B" renames the columns that begin with A.

-- Accounts. SubjectF holds a twin of every account and the detail accounts linked to it, SubjectTel the
-- telephone book; codes repeat there, so the unique index of Subject stands in 9-indexes.sql.
CREATE TABLE Subject (
  SubjectId int IDENTITY(1,1) PRIMARY KEY,     -- key of an account
  SubjectCode nvarchar(50) DEFAULT '',         -- full code: parent's code + own piece; leading zeros count
  SubjectName nvarchar(255),                   -- name
  FullName nvarchar(500),                      -- full name, searched
  SubjectType int DEFAULT 0,                   -- level, 0 = top
  ParentCode nvarchar(50) DEFAULT '0',         -- parent's code, "0" at the top
  ParentName nvarchar(255),                    -- parent's name
  Nsub int DEFAULT 0,                          -- number of children, 0 = leaf
  Mokhafaf nvarchar(100),                      -- abbreviation
  -- abbreviation N:
  Mokhafaf1 nvarchar(100), Mokhafaf2 nvarchar(100), Mokhafaf3 nvarchar(100), Mokhafaf4 nvarchar(100),
  Mokhafaf5 nvarchar(100), Mokhafaf6 nvarchar(100),
  -- code piece of level N, "0" below the own level:
  Level0 nvarchar(20) DEFAULT '0', Level1 nvarchar(20) DEFAULT '0', Level2 nvarchar(20) DEFAULT '0',
  Level3 nvarchar(20) DEFAULT '0', Level4 nvarchar(20) DEFAULT '0', Level5 nvarchar(20) DEFAULT '0',
  Level6 nvarchar(20) DEFAULT '0', Level7 nvarchar(20) DEFAULT '0',
  -- code of the ancestor at level N, own code from the own level on:
  CLevel0 nvarchar(50), CLevel1 nvarchar(50), CLevel2 nvarchar(50), CLevel3 nvarchar(50),
  CLevel4 nvarchar(50), CLevel5 nvarchar(50), CLevel6 nvarchar(50), CLevel7 nvarchar(50),
  -- name of CLevelN:
  NLevel0 nvarchar(255), NLevel1 nvarchar(255), NLevel2 nvarchar(255), NLevel3 nvarchar(255),
  NLevel4 nvarchar(255), NLevel5 nvarchar(255), NLevel6 nvarchar(255), NLevel7 nvarchar(255),
  SubjectRelation nvarchar(50),                -- own code; account behind a row of SubjectF
  SubjectFreeCode nvarchar(50),                -- linked detail account
  SubjectFreeName nvarchar(255),               -- its name
  SubjectBed float DEFAULT 0,                  -- stored debit balance
  SubjectBes float DEFAULT 0,                  -- stored credit balance
  BedAvalD float DEFAULT 0,                    -- opening debit
  BesAvalD float DEFAULT 0,                    -- opening credit
  DaemMov int DEFAULT 0,                       -- account class, 0 none, 1 permanent; tested as number and as flag
  AsnadD nvarchar(50),                         -- bank account: its received-documents account
  AsnadP nvarchar(50),                         -- bank account: its payable-documents account
  BankSelect bit DEFAULT 0,                    -- selected for bank work
  FirstNote nvarchar(500),                     -- note shown when chosen
  CallIDTick nvarchar(10) DEFAULT '',          -- "*" = caller, customer of the next sale form
  FMoavagh int DEFAULT 0,                      -- 1 = overdue debt
  PMoavagh float DEFAULT 0,                    -- overdue amount
  DMoavagh nvarchar(10),                       -- date of that analysis
  Tel nvarchar(100),                           -- telephone
  Mobile nvarchar(100),                        -- mobile number
  Fax nvarchar(100),                           -- fax
  Address nvarchar(500),                       -- address
  S1 nvarchar(255),                            -- free
  S2 nvarchar(255), S3 nvarchar(255),          -- own: copied into invoice rows
  -- Customer, supplier: national ID, tax number, postal code. Bank: account number, IBAN, card number, branch. Staff: national
  -- ID, free, insurance number; if paid by the hour also its pay, hours of a day, wage for the payroll sheet.
  S4 nvarchar(255), S5 nvarchar(255), S6 nvarchar(255), S7 nvarchar(255), S8 nvarchar(255),
  S9 nvarchar(255),
  S10 nvarchar(255), S11 nvarchar(255),        -- free
  S12 nvarchar(255),                           -- city
  S13 float DEFAULT 0,                         -- credit limit
  S14 nvarchar(255),                           -- free
  S15 nvarchar(255),                           -- own: first visit date, "0" none
  S16 nvarchar(255),                           -- own: days between visits
  S17 nvarchar(255) DEFAULT '0',               -- own: next visit date, "0" not set
  S18 nvarchar(255),                           -- sales representative
  S19 nvarchar(255),                           -- free
  S20 nvarchar(255),                           -- own: customer's price list, a code of PriceLists; "" as "0"
  SendSMS bit DEFAULT 0,                       -- accepts messages
  Relation bit DEFAULT 0,                      -- linked in the relation editing under way
  Relation1 bit DEFAULT 0,                     -- linked when the editing was loaded
  selected nvarchar(10) DEFAULT '',            -- "1" = marked
  -- profile N: A add below, E edit, D delete, S seen in lists, P seen in pickers:
  O1A bit DEFAULT 1, O1E bit DEFAULT 1, O1D bit DEFAULT 1, O1S bit DEFAULT 1, O1P bit DEFAULT 1,
  O2A bit DEFAULT 1, O2E bit DEFAULT 1, O2D bit DEFAULT 1, O2S bit DEFAULT 1, O2P bit DEFAULT 1,
  O3A bit DEFAULT 1, O3E bit DEFAULT 1, O3D bit DEFAULT 1, O3S bit DEFAULT 1, O3P bit DEFAULT 1,
  O4A bit DEFAULT 1, O4E bit DEFAULT 1, O4D bit DEFAULT 1, O4S bit DEFAULT 1, O4P bit DEFAULT 1,
  O5A bit DEFAULT 1, O5E bit DEFAULT 1, O5D bit DEFAULT 1, O5S bit DEFAULT 1, O5P bit DEFAULT 1,
  O6A bit DEFAULT 1, O6E bit DEFAULT 1, O6D bit DEFAULT 1, O6S bit DEFAULT 1, O6P bit DEFAULT 1,
  O7A bit DEFAULT 1, O7E bit DEFAULT 1, O7D bit DEFAULT 1, O7S bit DEFAULT 1, O7P bit DEFAULT 1,
  O8A bit DEFAULT 1, O8E bit DEFAULT 1, O8D bit DEFAULT 1, O8S bit DEFAULT 1, O8P bit DEFAULT 1,
  O9A bit DEFAULT 1, O9E bit DEFAULT 1, O9D bit DEFAULT 1, O9S bit DEFAULT 1, O9P bit DEFAULT 1,
  O10A bit DEFAULT 1, O10E bit DEFAULT 1, O10D bit DEFAULT 1, O10S bit DEFAULT 1, O10P bit DEFAULT 1
);

-- @copy SubjectF = Subject
-- @copy SubjectTel = Subject

CREATE TABLE SubjectFree (
  SubjectFreeId int IDENTITY(1,1) PRIMARY KEY, -- key of a detail account (person, member, cost centre)
  -- full code: parent's code + own piece; leading zeros count; not unique:
  SubjectFreeCode nvarchar(50),
  SubjectFreeName nvarchar(255),               -- name
  FullName nvarchar(500),                      -- full name, searched
  SubjectFreeType int DEFAULT 0,               -- level, 0 = top
  ParentCode nvarchar(50) DEFAULT '0',         -- parent's code, "0" at the top
  ParentName nvarchar(255),                    -- parent's name
  Nsub int DEFAULT 0,                          -- number of children, 0 = leaf
  Mokhafaf nvarchar(100),                      -- abbreviation
  -- abbreviation N:
  Mokhafaf1 nvarchar(100), Mokhafaf2 nvarchar(100), Mokhafaf3 nvarchar(100), Mokhafaf4 nvarchar(100),
  Mokhafaf5 nvarchar(100), Mokhafaf6 nvarchar(100),
  -- code piece of level N, "0" below the own level:
  Level0 nvarchar(20) DEFAULT '0', Level1 nvarchar(20) DEFAULT '0', Level2 nvarchar(20) DEFAULT '0',
  Level3 nvarchar(20) DEFAULT '0', Level4 nvarchar(20) DEFAULT '0', Level5 nvarchar(20) DEFAULT '0',
  Level6 nvarchar(20) DEFAULT '0', Level7 nvarchar(20) DEFAULT '0',
  -- code of the ancestor at level N, own code from the own level on:
  CLevel0 nvarchar(50), CLevel1 nvarchar(50), CLevel2 nvarchar(50), CLevel3 nvarchar(50),
  CLevel4 nvarchar(50), CLevel5 nvarchar(50), CLevel6 nvarchar(50), CLevel7 nvarchar(50),
  -- name of CLevelN:
  NLevel0 nvarchar(255), NLevel1 nvarchar(255), NLevel2 nvarchar(255), NLevel3 nvarchar(255),
  NLevel4 nvarchar(255), NLevel5 nvarchar(255), NLevel6 nvarchar(255), NLevel7 nvarchar(255),
  SahamCount float DEFAULT 0,                  -- shares held
  SahamNo int,                                 -- number of the share paper
  SahamDate nvarchar(10),                      -- its date
  PrintSaham bit DEFAULT 0,                    -- printed
  PrintDate nvarchar(10),                      -- print date
  TSaham bit DEFAULT 0,                        -- handed over
  TDate nvarchar(10),                          -- date of that
  Tel nvarchar(100),                           -- telephone
  Mobile nvarchar(100),                        -- mobile number
  Fax nvarchar(100),                           -- fax
  Address nvarchar(500),                       -- address
  -- free:
  S1 nvarchar(255), S2 nvarchar(255), S3 nvarchar(255), S4 nvarchar(255), S5 nvarchar(255),
  S6 nvarchar(255), S7 nvarchar(255), S8 nvarchar(255), S9 nvarchar(255), S10 nvarchar(255),
  S11 nvarchar(255), S12 nvarchar(255), S13 nvarchar(255), S14 nvarchar(255), S15 nvarchar(255),
  S16 nvarchar(255), S17 nvarchar(255), S18 nvarchar(255), S19 nvarchar(255), S20 nvarchar(255),
  SendSMS bit DEFAULT 0,                       -- accepts messages
  Relation bit DEFAULT 0,                      -- linked in the relation editing under way
  Relation1 bit DEFAULT 0,                     -- linked when the editing was loaded
  selected nvarchar(10) DEFAULT '',            -- "1" = marked
  -- profile N: A add below, E edit, D delete, S seen in lists, P seen in pickers:
  O1A bit DEFAULT 1, O1E bit DEFAULT 1, O1D bit DEFAULT 1, O1S bit DEFAULT 1, O1P bit DEFAULT 1,
  O2A bit DEFAULT 1, O2E bit DEFAULT 1, O2D bit DEFAULT 1, O2S bit DEFAULT 1, O2P bit DEFAULT 1,
  O3A bit DEFAULT 1, O3E bit DEFAULT 1, O3D bit DEFAULT 1, O3S bit DEFAULT 1, O3P bit DEFAULT 1,
  O4A bit DEFAULT 1, O4E bit DEFAULT 1, O4D bit DEFAULT 1, O4S bit DEFAULT 1, O4P bit DEFAULT 1,
  O5A bit DEFAULT 1, O5E bit DEFAULT 1, O5D bit DEFAULT 1, O5S bit DEFAULT 1, O5P bit DEFAULT 1,
  O6A bit DEFAULT 1, O6E bit DEFAULT 1, O6D bit DEFAULT 1, O6S bit DEFAULT 1, O6P bit DEFAULT 1,
  O7A bit DEFAULT 1, O7E bit DEFAULT 1, O7D bit DEFAULT 1, O7S bit DEFAULT 1, O7P bit DEFAULT 1,
  O8A bit DEFAULT 1, O8E bit DEFAULT 1, O8D bit DEFAULT 1, O8S bit DEFAULT 1, O8P bit DEFAULT 1,
  O9A bit DEFAULT 1, O9E bit DEFAULT 1, O9D bit DEFAULT 1, O9S bit DEFAULT 1, O9P bit DEFAULT 1,
  O10A bit DEFAULT 1, O10E bit DEFAULT 1, O10D bit DEFAULT 1, O10S bit DEFAULT 1, O10P bit DEFAULT 1
);

CREATE TABLE Seller (
  SellerId int IDENTITY(1,1) PRIMARY KEY,      -- key of a seller or visitor
  SellerCode nvarchar(50),                     -- full code: parent's code + own piece; leading zeros count
  SellerName nvarchar(255),                    -- name
  FullName nvarchar(500),                      -- full name, searched
  SellerType int DEFAULT 0,                    -- level, 0 = top
  ParentCode nvarchar(50) DEFAULT '0',         -- parent's code, "0" at the top
  ParentName nvarchar(255),                    -- parent's name
  Nsub int DEFAULT 0,                          -- number of children, 0 = leaf
  Mokhafaf nvarchar(100),                      -- abbreviation
  -- abbreviation N:
  Mokhafaf1 nvarchar(100), Mokhafaf2 nvarchar(100), Mokhafaf3 nvarchar(100), Mokhafaf4 nvarchar(100),
  Mokhafaf5 nvarchar(100), Mokhafaf6 nvarchar(100),
  -- code piece of level N, "0" below the own level:
  Level0 nvarchar(20) DEFAULT '0', Level1 nvarchar(20) DEFAULT '0', Level2 nvarchar(20) DEFAULT '0',
  Level3 nvarchar(20) DEFAULT '0', Level4 nvarchar(20) DEFAULT '0', Level5 nvarchar(20) DEFAULT '0',
  Level6 nvarchar(20) DEFAULT '0', Level7 nvarchar(20) DEFAULT '0',
  -- code of the ancestor at level N, own code from the own level on:
  CLevel0 nvarchar(50), CLevel1 nvarchar(50), CLevel2 nvarchar(50), CLevel3 nvarchar(50),
  CLevel4 nvarchar(50), CLevel5 nvarchar(50), CLevel6 nvarchar(50), CLevel7 nvarchar(50),
  -- name of CLevelN:
  NLevel0 nvarchar(255), NLevel1 nvarchar(255), NLevel2 nvarchar(255), NLevel3 nvarchar(255),
  NLevel4 nvarchar(255), NLevel5 nvarchar(255), NLevel6 nvarchar(255), NLevel7 nvarchar(255),
  Tel nvarchar(100),                           -- telephone
  Mobile nvarchar(100),                        -- mobile number
  Fax nvarchar(100),                           -- fax
  Address nvarchar(500),                       -- address
  -- free:
  S1 nvarchar(255), S2 nvarchar(255), S3 nvarchar(255), S4 nvarchar(255), S5 nvarchar(255),
  S6 nvarchar(255), S7 nvarchar(255), S8 nvarchar(255), S9 nvarchar(255), S10 nvarchar(255),
  S11 nvarchar(255), S12 nvarchar(255), S13 nvarchar(255), S14 nvarchar(255), S15 nvarchar(255),
  S16 nvarchar(255), S17 nvarchar(255), S18 nvarchar(255), S19 nvarchar(255), S20 nvarchar(255),
  SendSMS bit DEFAULT 0,                       -- accepts messages
  Relation bit DEFAULT 0,                      -- linked in the relation editing under way
  Relation1 bit DEFAULT 0,                     -- linked when the editing was loaded
  selected nvarchar(10) DEFAULT '',            -- "1" = marked
  -- profile N: A add below, E edit, D delete, S seen in lists, P seen in pickers:
  O1A bit DEFAULT 1, O1E bit DEFAULT 1, O1D bit DEFAULT 1, O1S bit DEFAULT 1, O1P bit DEFAULT 1,
  O2A bit DEFAULT 1, O2E bit DEFAULT 1, O2D bit DEFAULT 1, O2S bit DEFAULT 1, O2P bit DEFAULT 1,
  O3A bit DEFAULT 1, O3E bit DEFAULT 1, O3D bit DEFAULT 1, O3S bit DEFAULT 1, O3P bit DEFAULT 1,
  O4A bit DEFAULT 1, O4E bit DEFAULT 1, O4D bit DEFAULT 1, O4S bit DEFAULT 1, O4P bit DEFAULT 1,
  O5A bit DEFAULT 1, O5E bit DEFAULT 1, O5D bit DEFAULT 1, O5S bit DEFAULT 1, O5P bit DEFAULT 1,
  O6A bit DEFAULT 1, O6E bit DEFAULT 1, O6D bit DEFAULT 1, O6S bit DEFAULT 1, O6P bit DEFAULT 1,
  O7A bit DEFAULT 1, O7E bit DEFAULT 1, O7D bit DEFAULT 1, O7S bit DEFAULT 1, O7P bit DEFAULT 1,
  O8A bit DEFAULT 1, O8E bit DEFAULT 1, O8D bit DEFAULT 1, O8S bit DEFAULT 1, O8P bit DEFAULT 1,
  O9A bit DEFAULT 1, O9E bit DEFAULT 1, O9D bit DEFAULT 1, O9S bit DEFAULT 1, O9P bit DEFAULT 1,
  O10A bit DEFAULT 1, O10E bit DEFAULT 1, O10D bit DEFAULT 1, O10S bit DEFAULT 1, O10P bit DEFAULT 1
);

-- @copy SubjectFree2 = Seller, Seller > SubjectFree2

CREATE TABLE Material (
  MaterialId int IDENTITY(1,1) PRIMARY KEY,    -- key of an item
  MaterialCode nvarchar(50),                   -- full code: parent's code + own piece; leading zeros count
  MaterialName nvarchar(255),                  -- name
  FullName nvarchar(500),                      -- full name, searched
  MaterialType int DEFAULT 0,                  -- level, 0 = top
  ParentCode nvarchar(50) DEFAULT '0',         -- parent's code, "0" at the top
  ParentName nvarchar(255),                    -- parent's name
  Nsub int DEFAULT 0,                          -- number of children, 0 = leaf
  Mokhafaf nvarchar(100),                      -- abbreviation
  -- abbreviation N:
  Mokhafaf1 nvarchar(100), Mokhafaf2 nvarchar(100), Mokhafaf3 nvarchar(100), Mokhafaf4 nvarchar(100),
  Mokhafaf5 nvarchar(100), Mokhafaf6 nvarchar(100),
  -- code piece of level N, "0" below the own level:
  Level0 nvarchar(20) DEFAULT '0', Level1 nvarchar(20) DEFAULT '0', Level2 nvarchar(20) DEFAULT '0',
  Level3 nvarchar(20) DEFAULT '0', Level4 nvarchar(20) DEFAULT '0', Level5 nvarchar(20) DEFAULT '0',
  Level6 nvarchar(20) DEFAULT '0', Level7 nvarchar(20) DEFAULT '0',
  -- code of the ancestor at level N, own code from the own level on:
  CLevel0 nvarchar(50), CLevel1 nvarchar(50), CLevel2 nvarchar(50), CLevel3 nvarchar(50),
  CLevel4 nvarchar(50), CLevel5 nvarchar(50), CLevel6 nvarchar(50), CLevel7 nvarchar(50),
  -- name of CLevelN:
  NLevel0 nvarchar(255), NLevel1 nvarchar(255), NLevel2 nvarchar(255), NLevel3 nvarchar(255),
  NLevel4 nvarchar(255), NLevel5 nvarchar(255), NLevel6 nvarchar(255), NLevel7 nvarchar(255),
  MaterialFormat nvarchar(50),                 -- levels that make up the full name, e.g. 1+3
  M1 nvarchar(100) DEFAULT '',                 -- unit
  M2 float DEFAULT 0,                          -- price of the last purchase or production
  M3 float DEFAULT 0,                          -- selling price; own: that of sale kind 1
  M4 nvarchar(100) DEFAULT '',                 -- own: copied into invoice rows
  M5 nvarchar(100) DEFAULT '',                 -- free
  M6 float DEFAULT 0,                          -- packs a carton; own: selected quantity
  M7 nvarchar(100) DEFAULT '',                 -- what a carton is called
  M8 float DEFAULT 0,                          -- own: average days in stock
  M9 float DEFAULT 0,                          -- own: profit of the item
  M10 nvarchar(100) DEFAULT '',                -- what a pack is called; own: date of the profit computation
  M11 float DEFAULT 0,                         -- pieces a pack
  M12 float DEFAULT 0, M13 float DEFAULT 0, M14 float DEFAULT 0, M15 float DEFAULT 0, -- own: selling price of sale kinds 2 to 5
  M16 float DEFAULT 0,                         -- reorder level
  M17 nvarchar(100) DEFAULT '',                -- own: copied into invoice rows
  M18 nvarchar(100) DEFAULT '',                -- free
  M19 nvarchar(100) DEFAULT '',                -- own: expiry date
  M20 nvarchar(100) DEFAULT '',                -- own: last-movement mark True, False; or currency; or profile width
  FiEx float DEFAULT 0,                        -- price in currency
  FiAvalD float DEFAULT 0,                     -- opening unit price
  PriceBefore float,                           -- M2 before the first was bought or made
  -- price of customer class N:
  Price1 float DEFAULT 0, Price2 float DEFAULT 0, Price3 float DEFAULT 0, Price4 float DEFAULT 0,
  Price5 float DEFAULT 0,
  frosh1kam float DEFAULT 0,                   -- lowest price of sale kind 1
  frosh1ziad float DEFAULT 0,                  -- highest price of sale kind 1
  frosh2kam float DEFAULT 0,                   -- lowest price of sale kind 2
  frosh2ziad float DEFAULT 0,                  -- highest price of sale kind 2
  frosh3kam float DEFAULT 0,                   -- lowest price of sale kind 3
  frosh3ziad float DEFAULT 0,                  -- highest price of sale kind 3
  frosh4kam float DEFAULT 0,                   -- lowest price of sale kind 4
  frosh4ziad float DEFAULT 0,                  -- highest price of sale kind 4
  frosh5kam float DEFAULT 0,                   -- lowest price of sale kind 5
  frosh5ziad float DEFAULT 0,                  -- highest price of sale kind 5
  MaterialCount float DEFAULT 0,               -- stored quantity on hand
  -- selling price at N months' credit:
  Forsh1Mah float DEFAULT 0, Forsh2Mah float DEFAULT 0, Forsh3Mah float DEFAULT 0,
  Forsh4Mah float DEFAULT 0, Forsh5Mah float DEFAULT 0,
  CodeHesab nvarchar(50),                      -- detail account of the item
  Image nvarchar(255),                         -- picture file
  Entekhab nvarchar(50) DEFAULT '',            -- selection mark: user-number
  Expanded int DEFAULT 0,                      -- tree work column
  Tel nvarchar(100),                           -- telephone
  Mobile nvarchar(100),                        -- mobile number
  Fax nvarchar(100),                           -- fax
  Address nvarchar(500),                       -- address
  -- free:
  S1 nvarchar(255), S2 nvarchar(255), S3 nvarchar(255), S4 nvarchar(255), S5 nvarchar(255),
  S6 nvarchar(255), S7 nvarchar(255), S8 nvarchar(255), S9 nvarchar(255), S10 nvarchar(255),
  S11 nvarchar(255), S12 nvarchar(255), S13 nvarchar(255), S14 nvarchar(255), S15 nvarchar(255),
  S16 nvarchar(255), S17 nvarchar(255), S18 nvarchar(255), S19 nvarchar(255), S20 nvarchar(255),
  Relation bit DEFAULT 0,                      -- linked in the relation editing under way
  Relation1 bit DEFAULT 0,                     -- linked when the editing was loaded
  selected nvarchar(10) DEFAULT '',            -- "1" = marked
  -- profile N: A add below, E edit, D delete, S seen in lists, P seen in pickers:
  O1A bit DEFAULT 1, O1E bit DEFAULT 1, O1D bit DEFAULT 1, O1S bit DEFAULT 1, O1P bit DEFAULT 1,
  O2A bit DEFAULT 1, O2E bit DEFAULT 1, O2D bit DEFAULT 1, O2S bit DEFAULT 1, O2P bit DEFAULT 1,
  O3A bit DEFAULT 1, O3E bit DEFAULT 1, O3D bit DEFAULT 1, O3S bit DEFAULT 1, O3P bit DEFAULT 1,
  O4A bit DEFAULT 1, O4E bit DEFAULT 1, O4D bit DEFAULT 1, O4S bit DEFAULT 1, O4P bit DEFAULT 1,
  O5A bit DEFAULT 1, O5E bit DEFAULT 1, O5D bit DEFAULT 1, O5S bit DEFAULT 1, O5P bit DEFAULT 1,
  O6A bit DEFAULT 1, O6E bit DEFAULT 1, O6D bit DEFAULT 1, O6S bit DEFAULT 1, O6P bit DEFAULT 1,
  O7A bit DEFAULT 1, O7E bit DEFAULT 1, O7D bit DEFAULT 1, O7S bit DEFAULT 1, O7P bit DEFAULT 1,
  O8A bit DEFAULT 1, O8E bit DEFAULT 1, O8D bit DEFAULT 1, O8S bit DEFAULT 1, O8P bit DEFAULT 1,
  O9A bit DEFAULT 1, O9E bit DEFAULT 1, O9D bit DEFAULT 1, O9S bit DEFAULT 1, O9P bit DEFAULT 1,
  O10A bit DEFAULT 1, O10E bit DEFAULT 1, O10D bit DEFAULT 1, O10S bit DEFAULT 1, O10P bit DEFAULT 1
);

CREATE TABLE AnbarCol (
  AnbarColId int IDENTITY(1,1) PRIMARY KEY,    -- key of a store or store group
  AnbarColCode nvarchar(50),                   -- full code: parent's code + own piece; leading zeros count
  AnbarColName nvarchar(255),                  -- name
  FullName nvarchar(500),                      -- full name, searched
  AnbarColType int DEFAULT 0,                  -- level, 0 = top
  ParentCode nvarchar(50) DEFAULT '0',         -- parent's code, "0" at the top
  ParentName nvarchar(255),                    -- parent's name
  Nsub int DEFAULT 0,                          -- number of children, 0 = leaf
  Mokhafaf nvarchar(100),                      -- abbreviation
  -- abbreviation N:
  Mokhafaf1 nvarchar(100), Mokhafaf2 nvarchar(100), Mokhafaf3 nvarchar(100), Mokhafaf4 nvarchar(100),
  Mokhafaf5 nvarchar(100), Mokhafaf6 nvarchar(100),
  -- code piece of level N, "0" below the own level:
  Level0 nvarchar(20) DEFAULT '0', Level1 nvarchar(20) DEFAULT '0', Level2 nvarchar(20) DEFAULT '0',
  Level3 nvarchar(20) DEFAULT '0', Level4 nvarchar(20) DEFAULT '0', Level5 nvarchar(20) DEFAULT '0',
  Level6 nvarchar(20) DEFAULT '0', Level7 nvarchar(20) DEFAULT '0',
  -- code of the ancestor at level N, own code from the own level on:
  CLevel0 nvarchar(50), CLevel1 nvarchar(50), CLevel2 nvarchar(50), CLevel3 nvarchar(50),
  CLevel4 nvarchar(50), CLevel5 nvarchar(50), CLevel6 nvarchar(50), CLevel7 nvarchar(50),
  -- name of CLevelN:
  NLevel0 nvarchar(255), NLevel1 nvarchar(255), NLevel2 nvarchar(255), NLevel3 nvarchar(255),
  NLevel4 nvarchar(255), NLevel5 nvarchar(255), NLevel6 nvarchar(255), NLevel7 nvarchar(255),
  Relation bit DEFAULT 0,                      -- linked in the relation editing under way
  Relation1 bit DEFAULT 0,                     -- linked when the editing was loaded
  selected nvarchar(10) DEFAULT '',            -- "1" = marked
  -- profile N: A add below, E edit, D delete, S seen in lists, P seen in pickers:
  O1A bit DEFAULT 1, O1E bit DEFAULT 1, O1D bit DEFAULT 1, O1S bit DEFAULT 1, O1P bit DEFAULT 1,
  O2A bit DEFAULT 1, O2E bit DEFAULT 1, O2D bit DEFAULT 1, O2S bit DEFAULT 1, O2P bit DEFAULT 1,
  O3A bit DEFAULT 1, O3E bit DEFAULT 1, O3D bit DEFAULT 1, O3S bit DEFAULT 1, O3P bit DEFAULT 1,
  O4A bit DEFAULT 1, O4E bit DEFAULT 1, O4D bit DEFAULT 1, O4S bit DEFAULT 1, O4P bit DEFAULT 1,
  O5A bit DEFAULT 1, O5E bit DEFAULT 1, O5D bit DEFAULT 1, O5S bit DEFAULT 1, O5P bit DEFAULT 1,
  O6A bit DEFAULT 1, O6E bit DEFAULT 1, O6D bit DEFAULT 1, O6S bit DEFAULT 1, O6P bit DEFAULT 1,
  O7A bit DEFAULT 1, O7E bit DEFAULT 1, O7D bit DEFAULT 1, O7S bit DEFAULT 1, O7P bit DEFAULT 1,
  O8A bit DEFAULT 1, O8E bit DEFAULT 1, O8D bit DEFAULT 1, O8S bit DEFAULT 1, O8P bit DEFAULT 1,
  O9A bit DEFAULT 1, O9E bit DEFAULT 1, O9D bit DEFAULT 1, O9S bit DEFAULT 1, O9P bit DEFAULT 1,
  O10A bit DEFAULT 1, O10E bit DEFAULT 1, O10D bit DEFAULT 1, O10S bit DEFAULT 1, O10P bit DEFAULT 1
);

CREATE TABLE Project (
  ProjectId int IDENTITY(1,1) PRIMARY KEY,     -- key of a project
  ProjectCode nvarchar(50),                    -- full code: parent's code + own piece; leading zeros count
  ProjectName nvarchar(255),                   -- name
  FullName nvarchar(500),                      -- full name, searched
  ProjectType int DEFAULT 0,                   -- level, 0 = top
  ParentCode nvarchar(50) DEFAULT '0',         -- parent's code, "0" at the top
  ParentName nvarchar(255),                    -- parent's name
  Nsub int DEFAULT 0,                          -- number of children, 0 = leaf
  Mokhafaf nvarchar(100),                      -- abbreviation
  -- abbreviation N:
  Mokhafaf1 nvarchar(100), Mokhafaf2 nvarchar(100), Mokhafaf3 nvarchar(100), Mokhafaf4 nvarchar(100),
  Mokhafaf5 nvarchar(100), Mokhafaf6 nvarchar(100),
  -- code piece of level N, "0" below the own level:
  Level0 nvarchar(20) DEFAULT '0', Level1 nvarchar(20) DEFAULT '0', Level2 nvarchar(20) DEFAULT '0',
  Level3 nvarchar(20) DEFAULT '0', Level4 nvarchar(20) DEFAULT '0', Level5 nvarchar(20) DEFAULT '0',
  Level6 nvarchar(20) DEFAULT '0', Level7 nvarchar(20) DEFAULT '0',
  -- code of the ancestor at level N, own code from the own level on:
  CLevel0 nvarchar(50), CLevel1 nvarchar(50), CLevel2 nvarchar(50), CLevel3 nvarchar(50),
  CLevel4 nvarchar(50), CLevel5 nvarchar(50), CLevel6 nvarchar(50), CLevel7 nvarchar(50),
  -- name of CLevelN:
  NLevel0 nvarchar(255), NLevel1 nvarchar(255), NLevel2 nvarchar(255), NLevel3 nvarchar(255),
  NLevel4 nvarchar(255), NLevel5 nvarchar(255), NLevel6 nvarchar(255), NLevel7 nvarchar(255),
  Relation bit DEFAULT 0,                      -- linked in the relation editing under way
  Relation1 bit DEFAULT 0,                     -- linked when the editing was loaded
  selected nvarchar(10) DEFAULT '',            -- "1" = marked
  -- profile N: A add below, E edit, D delete, S seen in lists, P seen in pickers:
  O1A bit DEFAULT 1, O1E bit DEFAULT 1, O1D bit DEFAULT 1, O1S bit DEFAULT 1, O1P bit DEFAULT 1,
  O2A bit DEFAULT 1, O2E bit DEFAULT 1, O2D bit DEFAULT 1, O2S bit DEFAULT 1, O2P bit DEFAULT 1,
  O3A bit DEFAULT 1, O3E bit DEFAULT 1, O3D bit DEFAULT 1, O3S bit DEFAULT 1, O3P bit DEFAULT 1,
  O4A bit DEFAULT 1, O4E bit DEFAULT 1, O4D bit DEFAULT 1, O4S bit DEFAULT 1, O4P bit DEFAULT 1,
  O5A bit DEFAULT 1, O5E bit DEFAULT 1, O5D bit DEFAULT 1, O5S bit DEFAULT 1, O5P bit DEFAULT 1,
  O6A bit DEFAULT 1, O6E bit DEFAULT 1, O6D bit DEFAULT 1, O6S bit DEFAULT 1, O6P bit DEFAULT 1,
  O7A bit DEFAULT 1, O7E bit DEFAULT 1, O7D bit DEFAULT 1, O7S bit DEFAULT 1, O7P bit DEFAULT 1,
  O8A bit DEFAULT 1, O8E bit DEFAULT 1, O8D bit DEFAULT 1, O8S bit DEFAULT 1, O8P bit DEFAULT 1,
  O9A bit DEFAULT 1, O9E bit DEFAULT 1, O9D bit DEFAULT 1, O9S bit DEFAULT 1, O9P bit DEFAULT 1,
  O10A bit DEFAULT 1, O10E bit DEFAULT 1, O10D bit DEFAULT 1, O10S bit DEFAULT 1, O10P bit DEFAULT 1
);

-- Fields shown and edited for the children of a code.
CREATE TABLE SubjectDetail (
  SubjectDetailId int IDENTITY(1,1) PRIMARY KEY, -- row key
  ParentCode nvarchar(50),                     -- code whose children carry the field; compared quoted and unquoted
  FormatType int DEFAULT 0,                    -- 0 shown, 1 edited
  FieldName nvarchar(100),                     -- column of Subject
  FTitle nvarchar(255),                        -- title
  FTitle2 nvarchar(255), FTitle3 nvarchar(255), FTitle4 nvarchar(255), FTitle5 nvarchar(255), -- title in language N
  Sorting int DEFAULT 0,                       -- order
  OrderBy int DEFAULT 0,                       -- order in the title panel
  ShowInTitle bit DEFAULT 0,                   -- shown in the title panel
  ShowX int DEFAULT 0,                         -- left, or -1 to -4
  ShowY int DEFAULT 0,                         -- top
  Visible bit DEFAULT 0,                       -- 1 HIDES the field
  ReadOnly bit DEFAULT 0,                      -- read-only
  IsNull1 bit DEFAULT 1,                       -- may be empty
  ColumnType nvarchar(50),                     -- editor type caption
  ColumnModel nvarchar(50),                    -- editor model caption
  Languages nvarchar(50),                      -- language caption
  MaxLength int DEFAULT 100,                   -- length
  Alignment nvarchar(20),                      -- tacenter, taleft, taright
  DefaultRow nvarchar(max),                    -- default; lines = pick list
  LookupSource int DEFAULT 0,                  -- database of the pick list
  LookupTable nvarchar(255),                   -- table of the pick list
  LookupField nvarchar(255),                   -- display field,index field
  Mahiat nvarchar(255),                        -- condition of the pick list
  FontName nvarchar(50),                       -- data font
  FontSize int,                                -- data font size
  FontStyle nvarchar(30),                      -- data font style
  TitleFontName nvarchar(50),                  -- title font
  TitleFontSize int,                           -- title font size
  TitleFontStyle nvarchar(30),                 -- title font style
  OnButton nvarchar(100),                      -- button event: function name
  OnButtonP1 nvarchar(max), OnButtonP2 nvarchar(max), OnButtonP3 nvarchar(max), -- button event: parameter N
  OnExit nvarchar(100),                        -- exit event: function name
  OnExitP1 nvarchar(max), OnExitP2 nvarchar(max), OnExitP3 nvarchar(max) -- exit event: parameter N
);

-- @copy SubjectFreeDetail = SubjectDetail, SubjectDetail > SubjectFreeDetail
-- @copy SubjectFree2Detail = SubjectDetail, SubjectDetail > SubjectFree2Detail
-- @copy SellerDetail = SubjectDetail, SubjectDetail > SellerDetail
-- @copy MaterialDetail = SubjectDetail, SubjectDetail > MaterialDetail
-- @copy AnbarColDetail = SubjectDetail, SubjectDetail > AnbarColDetail
-- @copy ProjectDetail = SubjectDetail, SubjectDetail > ProjectDetail

CREATE TABLE Subjectlink (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  ParentCode nvarchar(50),                     -- extra node of the account tree: parent
  SubjectCode nvarchar(50),                    -- its code
  SubjectName nvarchar(255)                    -- its name
);

CREATE TABLE Link (
  LinkId int IDENTITY(1,1) PRIMARY KEY,        -- row key
  [Type] nvarchar(50),                         -- relation, e.g. Tafsil, Tafsil2, Col; "**" = to delete
  Parent nvarchar(50),                         -- code of the parent table
  ParentName nvarchar(255),                    -- its name
  Code nvarchar(50),                           -- linked code
  CodeName nvarchar(255),                      -- its name
  Kind int DEFAULT 0,                          -- 1 = parent is a top code of Subject or Material
  SType nvarchar(10) DEFAULT '0',              -- "1" = the account has sub-accounts
  ParentCodeCol nvarchar(50) DEFAULT '0'       -- group code through which it was linked, "0" none
);

CREATE TABLE DontLink (
  Parent nvarchar(50) NOT NULL PRIMARY KEY     -- account left out of linked balances
);

CREATE TABLE Groups (
  GroupId int IDENTITY(1,1) PRIMARY KEY,       -- row key
  ParentCode int,                              -- template number
  GroupCode nvarchar(50),                      -- code suffix of a sub-account
  GroupName nvarchar(255)                      -- its name
);

CREATE TABLE MaterialDouble (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  -- first item of the pair:
  MaterialName nvarchar(255), M3 nvarchar(255), M9 nvarchar(255), Mokhafaf nvarchar(255),
  Forsh1Mah nvarchar(255),
  -- second item of the pair:
  MaterialName1 nvarchar(255), M31 nvarchar(255), M91 nvarchar(255), Mokhafaf1 nvarchar(255),
  Forsh1Mah1 nvarchar(255),
  selected nvarchar(10)                        -- "1"
);

CREATE TABLE MaterialPer (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  MaterialCode nvarchar(50),                   -- item
  SubjectCode nvarchar(50),                    -- account
  Per float DEFAULT 0,                         -- percent
  Per2 float DEFAULT 0, Per3 float DEFAULT 0, Per4 float DEFAULT 0, Per5 float DEFAULT 0 -- percent N
);
