-- Work tables: one command empties and refills each of them, so their content may be lost.

-- Costing ledger, one for each spname; kept between runs, see 9-triggers.sql.
CREATE TABLE TmpRep (
  id int IDENTITY(1,1) PRIMARY KEY,            -- costing line; the largest of an item counts
  spname nvarchar(100),                        -- run name
  SanadYear int,                               -- fiscal year
  faccode int,                                 -- FactorRow.FacCode
  FactorDate nvarchar(10),                     -- date
  Atype int,                                   -- kind
  MaterialCode nvarchar(50),                   -- item
  MaterialName nvarchar(255),                  -- its name
  M1 nvarchar(100),                            -- unit
  fcount float DEFAULT 0,                      -- quantity
  fi float DEFAULT 0,                          -- unit price
  mojodi float DEFAULT 0,                      -- stock after the row
  T1 float DEFAULT 0,                          -- sold quantity
  Sell float DEFAULT 0,                        -- sales amount
  SellCnt float DEFAULT 0,                     -- sold quantity
  Buy float DEFAULT 0,                         -- average purchase price
  BuyCnt float DEFAULT 0,                      -- bought quantity
  Buyfifo float DEFAULT 0,                     -- FIFO unit cost
  K1fifo float DEFAULT 0,                      -- FIFO unit cost, as Buyfifo
  K1fifot float DEFAULT 0,                     -- always 0
  fifo2 float DEFAULT 0,                       -- unit value of the rest
  flagchRep int DEFAULT 0                      -- 1 = stale for its run
);

CREATE TABLE TmpNoBuy (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  MaterialCode nvarchar(50),                   -- item sold without a purchase price
  MaterialName nvarchar(255),                  -- its name
  M1 nvarchar(100),                            -- unit
  factordate nvarchar(10),                     -- date
  T1 float DEFAULT 0,                          -- quantity sold
  F1 float DEFAULT 0,                          -- total sale
  FF1 float DEFAULT 0,                         -- average sale price
  K1 float DEFAULT 0,                          -- total purchase
  KK1 float DEFAULT 0                          -- price typed by the user
);

-- Load readings; Rara101 is the empty template of the tables S + code.
CREATE TABLE TmpRara (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- load reading
  RDate nvarchar(10),                          -- date
  Time1 nvarchar(10),                          -- time
  Minutes int DEFAULT 0,                       -- minutes of the day
  F1 float DEFAULT 0,                          -- active power
  Qt float DEFAULT 0,                          -- reactive power
  S float DEFAULT 0,                           -- load in percent
  LF float DEFAULT 0                           -- load factor
);

-- @copy Rara101 = TmpRara

CREATE TABLE TmpExchange (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  ExchangeName nvarchar(100),                  -- currency
  BedehkarEx float DEFAULT 0, BestankarEx float DEFAULT 0 -- balance
);

CREATE TABLE tmpsefaresh (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  materialCode nvarchar(50),                   -- item
  SubjectCode nvarchar(50),                    -- account
  UserID int,                                  -- user the list was made for
  FCount float DEFAULT 0,                      -- open quantity
  Price float DEFAULT 0                        -- amount of an open order
);

CREATE TABLE TmpResid (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- line of a combined receipt
  Radif nvarchar(10),                          -- line number
  Sharh nvarchar(1000),                        -- description
  SubjectCode nvarchar(50),                    -- account
  SubjectName nvarchar(255),                   -- its name
  Price float DEFAULT 0,                       -- amount
  SumPrice float DEFAULT 0,                    -- total of the receipt
  F25 nvarchar(255), F34 nvarchar(255), Tozihat nvarchar(255), Resid nvarchar(255) -- header value
);

CREATE TABLE Verify (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- line of the bank reconciliation, in order
  Sharh nvarchar(1000),                        -- text
  SumPrice nvarchar(50),                       -- total as text, may be in parentheses
  Price nvarchar(50),                          -- item amount as text
  Kind nvarchar(10),                           -- "1" or "-1"
  F8 nvarchar(255)                             -- F8 of the grid row
);

-- What the bank reconciliations left open, and a row of each statement itself, of which a new one replaces that of the
-- same account and first day. Verify holds only the last one, as it is printed.
CREATE TABLE VerifyOpen (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SubjectCode nvarchar(50),                    -- bank account
  DateFrom nvarchar(10),                       -- first day of the statement
  DateTo nvarchar(10),                         -- last day
  Side int DEFAULT 0,                          -- 0 line of our books, 1 of the bank, 2 the statement; 3, 4: as 0, 1, but matched by hand; 5 a day; 6 says that no sheet was read
  Balance float DEFAULT 0,                     -- our balance on the statement's last day; of a day: what it moved
  SanadDate nvarchar(10),                      -- the line's date, number, text and amounts, as its side shows them
  F8 nvarchar(255),
  DocNote nvarchar(1000),
  Bedehkar nvarchar(50),
  Bestankar nvarchar(50),
  Withdrawal nvarchar(50),
  Deposit nvarchar(50)
);

-- The days on which the customers' open debts of the year before were charged. Their amounts are in the opening voucher.
CREATE TABLE CarriedDebt (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SanadYear int,                               -- the year that was opened with them
  SubjectCode nvarchar(50),                    -- customer
  DebtDate nvarchar(10),                       -- day of the debt, in an earlier year
  Amount float DEFAULT 0                       -- what he still owed of it
);

-- What else a carry-over brought from the year before; SanadYear is the year that was opened with it. Goods on consignment:
CREATE TABLE CarriedConsignment (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SanadYear int,                               -- year
  AType int,                                   -- 42 ours with a customer, 221 others' with us
  SubjectCode nvarchar(50),                    -- who has or owns them
  MaterialCode nvarchar(50),                   -- item
  Amount float DEFAULT 0,                      -- quantity
  AnbarColCode nvarchar(50)                    -- store in which it lies; empty: the usual one
);

-- Sale invoices that weren't paid in full, or by cheques that may still bounce.
CREATE TABLE CarriedInvoice (
  CarriedId int IDENTITY(1,1) PRIMARY KEY,     -- row key
  SanadYear int,                               -- year
  SubjectCode nvarchar(50),                    -- customer
  InvoiceNum nvarchar(50),                     -- year and number, such as 1405/17
  InvoiceDate nvarchar(10),                    -- its date
  DueDate nvarchar(10),                        -- when it is due
  Amount float DEFAULT 0,                      -- what was open, before those cheques
  Tick3 nvarchar(50),                          -- joint-settlement group
  ExchangeName nvarchar(50),                   -- its currency
  AmountEx float DEFAULT 0                     -- the amount in it
);

-- These cheques, with what they pay.
CREATE TABLE CarriedCheque (
  ChequeId int IDENTITY(1,1) PRIMARY KEY,      -- row key
  SanadYear int,                               -- year
  SubjectCode nvarchar(50),                    -- customer
  F7 nvarchar(255), F9 nvarchar(255),          -- bank, account
  F8 nvarchar(255), F10 nvarchar(255),         -- number, due date
  ReceiptDate nvarchar(10),                    -- when it was received
  Amount float DEFAULT 0,                      -- amount
  Tick nvarchar(50), Tick3 nvarchar(50)        -- the invoice that it pays, joint-settlement group
);

-- What each customer owed (above 0) or had to his credit beside these, without bounced cheques and what rates have changed: all
-- whose invoices were looked at, those with neither as 0.
CREATE TABLE CarriedRest (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SanadYear int,                               -- year
  SubjectCode nvarchar(50),                    -- customer
  Amount float DEFAULT 0,                      -- amount
  ExchangeName nvarchar(50),                   -- its currency, if it is in one
  AmountEx float DEFAULT 0                     -- the amount in it
);

-- Whose customers they were by their last invoice.
CREATE TABLE CarriedAgent (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SanadYear int,                               -- year
  SubjectCode nvarchar(50),                    -- customer
  SellerCode nvarchar(50)                      -- representative
);

-- Leave that wasn't taken.
CREATE TABLE CarriedLeave (
  Id int IDENTITY(1,1) PRIMARY KEY,            -- row key
  SanadYear int,                               -- year
  SubjectCode nvarchar(50),                    -- employee
  Days float DEFAULT 0                         -- days left, below 0 taken too many
);
