-- Chooses the interface language and gives windows and menus their captions. Captions that somebody changed stay.
CREATE PROCEDURE SetLanguage @LanguageId int AS
BEGIN
  DECLARE @Dialog nvarchar(50)
  SELECT @Dialog = Dialog FROM [Language] WHERE LanguageId = @LanguageId
  UPDATE [Language] SET Sel = CASE WHEN LanguageId = @LanguageId THEN 1 ELSE 0 END

  UPDATE Objects SET Caption = CASE @Dialog WHEN 'English' THEN c.English WHEN 'Arabic' THEN c.Arabic ELSE c.Farsi END
  FROM Objects INNER JOIN Captions c ON c.TableName = 'Objects' AND c.RowKey = Objects.ObjectID
  WHERE Objects.Caption IN (c.Farsi, c.English, c.Arabic)

  UPDATE MenuDesign SET MenuCaption = CASE @Dialog WHEN 'English' THEN c.English WHEN 'Arabic' THEN c.Arabic ELSE c.Farsi END
  FROM MenuDesign INNER JOIN Captions c ON c.TableName = 'MenuDesign' AND c.RowKey = MenuDesign.MenuCode
  WHERE MenuDesign.MenuCaption IN (c.Farsi, c.English, c.Arabic)
END
go
