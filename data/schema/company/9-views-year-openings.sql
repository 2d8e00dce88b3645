-- What has moved since the first day of a year, for openings that are typed weeks later and say what there is by then. What a
-- count has found is no movement, and pieces with numbers know by themselves where they are.
CREATE VIEW GoodsMoved AS
  SELECT SanadYear, MaterialCode AS Code, AnbarColCode AS Store, FCountSign AS Moved
  FROM FactorRow
  WHERE FCountSign <> 0 AND SType <> 23 AND NOT (SType = 1 AND VType = 1 AND AType IN (122, 123))
    AND MaterialCode NOT IN (SELECT s.MaterialCode FROM Serial s WHERE s.MaterialCode > '')
  UNION ALL
  SELECT SanadYear, MaterialCode, AnbarColCode, Moved
  FROM UnbilledGoods
  WHERE MaterialCode NOT IN (SELECT s.MaterialCode FROM Serial s WHERE s.MaterialCode > '');
go

CREATE VIEW BalancesMoved AS SELECT
  SanadYear, SubjectCode AS Code, '' AS Store, Bedehkar - Bestankar AS Moved
FROM Documents
WHERE ISNULL(AvalDoreh, '') = '' AND ISNULL(NotUse, '') <> '1';
go
