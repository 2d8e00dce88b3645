-- Codes are unique, but for SubjectFree (the clean-up of unused detail accounts gives them one and the same mark),
-- SubjectTel and SubjectF. Documents 7 to 10 serve questions that every posting asks. A long list reads its rows from an index
-- alone, or in the order of one: the list of vouchers from Documents 1, sales on customers' accounts from Documents 3 and Factor 2,
-- the whole ledger in the order of Documents 9, the sums of a year from Documents 11 and FactorRow 8, lists of documents in the
-- order of Factor 4. Factor 3 tells when an account was last used, Factor 11 the discounts that belong to the price of goods,
-- FactorRow 7 each item's stock by store, which every save asks for.

CREATE UNIQUE INDEX UX_Subject ON Subject (SubjectCode);
CREATE UNIQUE INDEX UX_Seller ON Seller (SellerCode);
CREATE UNIQUE INDEX UX_SubjectFree2 ON SubjectFree2 (SubjectFree2Code);
CREATE UNIQUE INDEX UX_Material ON Material (MaterialCode);
CREATE UNIQUE INDEX UX_AnbarCol ON AnbarCol (AnbarColCode);
CREATE UNIQUE INDEX UX_Project ON Project (ProjectCode);
CREATE UNIQUE INDEX UX_MaterialPer ON MaterialPer (MaterialCode, SubjectCode);
CREATE UNIQUE INDEX UX_Serial ON Serial (SerialNo, TakesOver);
CREATE UNIQUE INDEX UX_Reserve ON Reserve ([Year], [month]);
CREATE UNIQUE INDEX UX_Doreh ON Doreh (TolidDoreh, SanadYear);
CREATE UNIQUE INDEX UX_ExchangeBasic ON ExchangeBasic (ExchangeName);
CREATE UNIQUE INDEX UX_ExchangeBasicFirst ON ExchangeBasicFirst (ExchangeName);
CREATE UNIQUE INDEX UX_ExchangeRate ON ExchangeRate (Tarikh, ExchangeId);
CREATE UNIQUE INDEX UX_BimehInf ON BimehInf (SubjectFreeCode);
CREATE UNIQUE INDEX UX_Taghvim ON Taghvim ([Year], [Month]);

CREATE INDEX IX_Documents_1 ON Documents (SanadYear, SanadNum, SanadOrder, NotUse, Bedehkar, Bestankar);
CREATE INDEX IX_Documents_2 ON Documents (RasidNum, ColumnNum, NotUse);
CREATE INDEX IX_Documents_3 ON Documents
  (SubjectCode, SanadYear, SanadDate, NotUse, Bedehkar, Bestankar, AType, SanadNum, MadrakNo, RasidNum, ExchangeName, BedehkarEx,
   BestankarEx);
CREATE INDEX IX_Documents_4 ON Documents (SubjectFreeCode);
CREATE INDEX IX_Documents_5 ON Documents (SanadYear, AType, SType, MadrakNo, VType, IDCheck);
CREATE INDEX IX_Documents_6 ON Documents (F8);
CREATE INDEX IX_Documents_7 ON Documents (ColumnNum);
CREATE INDEX IX_Documents_8 ON Documents (SanadNum, SanadOrder);
-- The year stands first: newer versions of SQLite would rather sort all its lines than read them in the order of an index
-- without it.
CREATE INDEX IX_Documents_9 ON Documents (SanadYear, SanadDate, SanadNum, SanadOrder, AnbarColCode);
CREATE INDEX IX_Documents_10 ON Documents (UserName, iddos);
CREATE INDEX IX_Documents_11 ON Documents
  (SanadYear, SubjectCode, SanadDate, AvalDoreh, SubjectFreeCode, NotUse, Bedehkar, Bestankar, AType);
-- Empty but for lines that the next start repairs, so that it needn't read all lines to find none.
CREATE INDEX IX_Documents_12 ON Documents (NotSum) WHERE NotSum IS NULL;
CREATE INDEX IX_Documents_13 ON Documents (F50) WHERE F50 IS NULL;
-- Openings and closings. Most lines are neither, and who asks for these says > ''.
CREATE INDEX IX_Documents_14 ON Documents (SanadYear, AvalDoreh, SubjectCode) WHERE AvalDoreh > '';
-- What was booked in a currency.
CREATE INDEX IX_Documents_15 ON Documents (SubjectCode, ExchangeName) WHERE ExchangeName > '';
CREATE INDEX IX_AllDocuments_1 ON AllDocuments (SanadYear, SanadNum);
CREATE INDEX IX_Sanads_1 ON Sanads (SanadYear, SanadNum);
CREATE INDEX IX_Sanads_2 ON Sanads (KindBefore) WHERE KindBefore IS NOT NULL;
-- Each new paper asks for the last voucher of its day, and each save for vouchers without a running number.
CREATE INDEX IX_Sanads_3 ON Sanads (SanadYear, SanadDate, SanadNum);
CREATE INDEX IX_Sanads_4 ON Sanads (SanadNumNew);
-- F43 is there for the VAT report, which asks all invoices of the year for their VAT accounts.
CREATE INDEX IX_Factor_1 ON Factor (SanadYear, SType, AType, FactorNum, VType, returnfactornum, F43);
CREATE INDEX IX_Factor_2 ON Factor (RasidNum, SType, AType, F37, returnfactornum, Tick3, factorbdate);
CREATE INDEX IX_Factor_3 ON Factor (SubjectCode, AType, FactorDate);
CREATE INDEX IX_Factor_4 ON Factor (FactorDate, FactorNum);
CREATE INDEX IX_Factor_5 ON Factor (SanadNum);
CREATE INDEX IX_Factor_6 ON Factor (KindBefore) WHERE KindBefore IS NOT NULL;
-- Sales and most purchases have neither: stores of transfers and purchases of others' goods; the invoice that a return settles.
CREATE INDEX IX_Factor_7 ON Factor (F2) WHERE F2 IS NOT NULL;
CREATE INDEX IX_Factor_8 ON Factor (F37) WHERE F37 IS NOT NULL;
-- Somebody's last invoice with a representative: the walk-in customer has many without.
CREATE INDEX IX_Factor_9 ON Factor (SubjectCode, AType, FactorDate) WHERE VizitorCode > '';
-- The trade of the year, which the main window sums whenever somebody comes back to it.
CREATE INDEX IX_Factor_10 ON Factor (SanadYear, FactorDate, AType, SumFactor);
CREATE INDEX IX_Factor_11 ON Factor (FactorId, SumFactor, Takhfif, Hazineh, T0, VatCost);
CREATE INDEX IX_FactorRow_1 ON FactorRow (FactorId);
-- The order of the ledger of all goods. None may begin with the item and then have the year: with a date, sums by item would
-- take it in place of 8, and read all rows.
CREATE INDEX IX_FactorRow_2 ON FactorRow (SanadYear, FactorDate);
CREATE INDEX IX_FactorRow_3 ON FactorRow (SanadYear, SType, AType, FactorNum);
CREATE INDEX IX_FactorRow_4 ON FactorRow (AnbarColCode, MaterialCode, FCountSign, FCountSignRH, FCountKSign);
CREATE INDEX IX_FactorRow_5 ON FactorRow (flagch);
CREATE INDEX IX_FactorRow_6 ON FactorRow (MaterialCode, flagch);
CREATE INDEX IX_FactorRow_7 ON FactorRow (MaterialCode, FCountSign, FCountKSign, FCountSignG, FCountSignRH, AnbarColCode);
-- The costing and each item's profit read it alone: whoever adds a column there adds it here. The kind stands before the date:
-- of an item's many rows the costing wants the few purchases.
CREATE INDEX IX_FactorRow_8 ON FactorRow
  (SanadYear, MaterialCode, AType, FactorDate, AnbarColCode, FCountSign, SType, FactorNum, FCount, Fi, FiKharid, Price,
   FactorId);
-- Cheques only, so that invoices needn't keep it. Year and kind make it the first choice also before there are statistics.
CREATE INDEX IX_FactorRow_9 ON FactorRow (FC16, SanadYear, SType) WHERE FC16 IS NOT NULL;
-- What a row was made from: an order or invoice, or notes. Most rows have neither, and who asks for the others says > ''.
CREATE INDEX IX_FactorRow_10 ON FactorRow (FC17, SanadYear, AType) WHERE FC17 IS NOT NULL;
CREATE INDEX IX_FactorRow_11 ON FactorRow (FC20) WHERE FC20 IS NOT NULL;
-- The goods that have batches.
CREATE INDEX IX_FactorRow_13 ON FactorRow (MaterialCode) WHERE FC8 > '';
-- The invoices that rows of receipts pay.
CREATE INDEX IX_FactorRow_12 ON FactorRow (FC5, SanadYear, AType) WHERE FC5 IS NOT NULL;
CREATE INDEX IX_Subject_1 ON Subject (ParentCode);
CREATE INDEX IX_SubjectFree_1 ON SubjectFree (ParentCode);
CREATE INDEX IX_SubjectFree_2 ON SubjectFree (SubjectFreeCode);
CREATE INDEX IX_SubjectFree2_1 ON SubjectFree2 (ParentCode);
CREATE INDEX IX_Seller_1 ON Seller (ParentCode);
CREATE INDEX IX_Material_1 ON Material (ParentCode);
CREATE INDEX IX_AnbarCol_1 ON AnbarCol (ParentCode);
CREATE INDEX IX_Project_1 ON Project (ParentCode);
CREATE INDEX IX_SubjectF_1 ON SubjectF (SubjectRelation);
CREATE INDEX IX_SubjectF_2 ON SubjectF (SubjectFreeCode);
CREATE INDEX IX_Link_1 ON Link (Type, Code);
CREATE INDEX IX_Link_2 ON Link (Type, Parent);
CREATE INDEX IX_TmpRep_1 ON TmpRep (spname, MaterialCode, id);
CREATE INDEX IX_TmpRep_2 ON TmpRep (faccode);
CREATE INDEX IX_TmpRep_3 ON TmpRep (flagchRep);
CREATE INDEX IX_Serial_1 ON Serial (FactorNumF);
CREATE INDEX IX_Serial_2 ON Serial (FormerNo);
CREATE INDEX IX_CountedPiece_1 ON CountedPiece (FactorId);
CREATE INDEX IX_HCheck_1 ON HCheck (IDMCheck);
CREATE INDEX IX_HPCheck_1 ON HPCheck (IDMCheck);
CREATE INDEX IX_RCheck_1 ON RCheck (IDMCheck);
CREATE INDEX IX_RPCheck_1 ON RPCheck (IDMCheck);
CREATE INDEX IX_HDTankhah_1 ON HDTankhah (IDMNaghd);
CREATE INDEX IX_OtherFree_1 ON OtherFree (OtherFreeCode, ActiveYear, ActiveMonth);
CREATE INDEX IX_PayRollTime_1 ON PayRollTime (OtherFreeCode, ActiveYear, ActiveMonth);
CREATE INDEX IX_TmpSaham_1 ON TmpSaham (Code, Id);
CREATE INDEX IX_Analyze_1 ON Analyze (SanadYear, MahsoulCode);
CREATE INDEX IX_Dictionary_1 ON Dictionary (DicName);
CREATE INDEX IX_Dictionary_2 ON Dictionary (DicModel);
CREATE INDEX IX_Dictionary_3 ON Dictionary (DicParent);
CREATE INDEX IX_CarriedAgent_1 ON CarriedAgent (SubjectCode);
