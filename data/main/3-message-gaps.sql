-- Text N is the N-th row of the table, so numbers without a text need a row as well.
DECLARE @n int
SET @n = 1
WHILE @n <= 119
BEGIN
  IF NOT EXISTS (SELECT Id FROM Translate WHERE Id = @n) INSERT INTO Translate (Id, Farsi, English, Arabic) VALUES (@n, '', '', '')
  SET @n = @n + 1
END
