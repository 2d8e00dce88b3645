-- Forms, reports, menus and the scripts behind them.

-- A form or report definition. Nearly everything a user sees begins with a row here.
CREATE TABLE Objects (
  ObjectID int IDENTITY(1,1) PRIMARY KEY,      -- key of a form or report definition
  [Name] nvarchar(100),                        -- name every open goes by; compared ignoring case
  Model int DEFAULT 1,                         -- 1 form, 2 report
  [Type] int DEFAULT 0,                        -- window class 0 to 28
  [Source] int DEFAULT 0,                      -- 0, 1, 2, 5 company database, any other VOK
  AType int DEFAULT 0,                         -- document kind
  SType int DEFAULT 0,                         -- group of the kind
  VType int DEFAULT 0,                         -- document variant
  ASType int DEFAULT 0,                        -- second kind, carried into voucher rows
  VSType int DEFAULT 0,                        -- second group, carried into voucher rows
  VVType int DEFAULT 0,                        -- second variant, carried into voucher rows
  ATypeText nvarchar(100),                     -- caption of AType
  STypeText nvarchar(100),                     -- caption of SType
  VTypeText nvarchar(100),                     -- caption of VType
  Caption nvarchar(255),                       -- window title; a tail "+vtypetext" or "+vtype" adds the variant
  DataSet nvarchar(500),                       -- table or view the form reads (Type 12: + year)
  BaseTable nvarchar(255),                     -- table the form writes (Type 12: + year)
  -- accounts forms: prefix of key and name columns; "Detail"; start menu: tail of the date banner:
  DataType nvarchar(255),
  SqlField nvarchar(max),                      -- item statement of quick-sale forms; history statement
  SqlFieldGrp nvarchar(max),                   -- item-group statement of quick-sale forms
  OnlineSaveField nvarchar(255),               -- data entry: width of its picture pane; start menu: "CallerID"
  LoadEvent nvarchar(100),                     -- load event: function name
  LoadEventP1 nvarchar(max), LoadEventP2 nvarchar(max), LoadEventP3 nvarchar(max), -- load event: parameter N
  CloseEvent nvarchar(100),                    -- close event, also the step after posting: function name
  -- close event, also the step after posting: parameter N:
  CloseEventP1 nvarchar(max), CloseEventP2 nvarchar(max), CloseEventP3 nvarchar(max),
  -- Document: layout of its rows, if each is stored as several records; then the kinds of these. Voucher: "Detail", then the
  -- column with the account, the table of accounts and the view with their balances.
  InsertRow nvarchar(100),
  InsertRowP1 nvarchar(max), InsertRowP2 nvarchar(max), InsertRowP3 nvarchar(max),
  EditRow nvarchar(100),                       -- row edit event: function name
  EditRowP1 nvarchar(max), EditRowP2 nvarchar(max), EditRowP3 nvarchar(max), -- row edit event: parameter N
  SkinName nvarchar(255),                      -- colour scheme of the grid
  BackgroundKind int DEFAULT 0,                -- 1 built-in picture, 2 file
  Background nvarchar(255),                    -- picture number 1 to 18 or file
  BackColor int,                               -- colour of a menu form
  Pelan nvarchar(255),                         -- plan picture; not empty = plan layout
  Alignment int DEFAULT 0,                     -- start menu: 1 left to right
  RowHeight nvarchar(10),                      -- grid row height; 0 or no number = 34
  PrintHeight nvarchar(10),                    -- printed row height; 0 or no number = 25
  DetailBand int DEFAULT 0,                    -- detail-band setting of the reports
  PrintName nvarchar(100),                     -- stored report of the form
  PrintM nvarchar(100),                        -- stored report when Tik is set
  PrintBM nvarchar(100),                       -- stored report when Tik is not set
  PortraitName nvarchar(100),                  -- start menu: portrait base layout
  LandscapeName nvarchar(100),                 -- start menu: landscape base layout
  Orientation int DEFAULT 0,                   -- report page: 0 portrait, 1 landscape
  PaperSize nvarchar(30),                      -- report page: paper name
  -- report page, millimetres:
  PageWidth float DEFAULT 0, PageHeight float DEFAULT 0, LeftMargin float DEFAULT 0,
  RightMargin float DEFAULT 0, TopMargin float DEFAULT 0, BottomMargin float DEFAULT 0,
  Notes nvarchar(max),                         -- note and help text, rich or plain
  Help nvarchar(max),                          -- designer help text
  CancelNotes bit DEFAULT 0,                   -- 1 = note no longer offered
  AudioVideoNote nvarchar(255),                -- clip of the note
  AudioVideoHelp nvarchar(255),                -- clip of the help
  SanadName nvarchar(100),                     -- start menu: voucher form
  AsnadDName nvarchar(500),                    -- start menu: received-documents form, tail "-" + device switch
  AsnadPName nvarchar(500),                    -- start menu: payable-documents form, tail "-ReciveSMS"
  LockSanad nvarchar(10),                      -- start menu: days after which vouchers are locked, empty = none
  -- start menu: form behind a hot button:
  FFrosh nvarchar(255), FKharid nvarchar(255), FCP nvarchar(255), FCD nvarchar(255), FNP nvarchar(255),
  FND nvarchar(255),
  FKala nvarchar(255), FHesab nvarchar(255),   -- start menu: form,option1,option2 behind a hot button
  ToolBox bit DEFAULT 0,                       -- start menu: side panels
  ChkWarning bit DEFAULT 0,                    -- start menu: warnings panel
  ChkUser bit DEFAULT 0,                       -- start menu: users panel
  Matn nvarchar(500),                          -- start menu: support text
  Protected bit DEFAULT 0,                     -- designer keeps the definition closed
  DesignVersion float DEFAULT 1,               -- raised by 0.01 on every change
  DesignDate nvarchar(10)                      -- date of the last change
);

-- A field, column or column group of a definition.
CREATE TABLE ObjectRows (
  ObjectRowID int IDENTITY(1,1) PRIMARY KEY,   -- key of a field definition
  ObjectID int,                                -- owner, Objects.ObjectID
  ClassName nvarchar(20),                      -- MainRow, Row, Group, RowH or RowGrp
  OrderRow int DEFAULT 0,                      -- position within ClassName
  FieldName nvarchar(100),                     -- column of the form's table
  RowName nvarchar(100),                       -- display name; value names look here
  RowCaption nvarchar(255),                    -- title; a group "title ** tab"
  -- title in language N:
  RowCaption2 nvarchar(255), RowCaption3 nvarchar(255), RowCaption4 nvarchar(255),
  RowCaption5 nvarchar(255),
  RowCaptionFilter nvarchar(255),              -- title in filter panels; "*", "NoClick"
  TitleName nvarchar(255),                     -- with "[" an option that decides visibility
  TabName nvarchar(255),                       -- tab page "t^s^a^v"
  ParentName nvarchar(255),                    -- column group, also edit mask
  RowType nvarchar(30) DEFAULT 'EtText',       -- editor type, EtText ...
  Model nvarchar(30) DEFAULT 'EmNone',         -- editor model, EmNone ...
  Frame nvarchar(30) DEFAULT 'fkData',         -- field kind, fkData ...
  Mahiat nvarchar(30) DEFAULT 'maNone',        -- nature, maNone ... maTChap
  Footer nvarchar(30) DEFAULT 'fkNone',        -- footer kind, fkNone ...
  FooterResult nvarchar(100),                  -- stored footer text
  DefaultRow nvarchar(max),                    -- default value, or lines value=code; tab rows: field list or statement
  DefaultAllowed nvarchar(255),                -- allowed default
  DefaultCombo bit DEFAULT 1,                  -- empty combo takes its first item
  MaxLength int DEFAULT 0,                     -- 0 = 100
  LengthA int DEFAULT 0,                       -- second length
  Alignment nvarchar(20),                      -- tacenter, taleft or taright
  Languages int DEFAULT 0,                     -- keyboard: 0 parent, 1 English, 2 Farsi
  IsNull1 bit DEFAULT 1,                       -- 0 = required field
  ReadOnly bit DEFAULT 0,                      -- read-only
  Style bit DEFAULT 0,                         -- combo value must be in the list
  Shakhes bit DEFAULT 0,                       -- warn about repeated values
  SetFocusItem bit DEFAULT 0,                  -- focus mark of panels
  SetFocusGrid bit DEFAULT 0,                  -- focus mark of grids
  LookupSource int DEFAULT 0,                  -- database of the pick list
  LookupTable nvarchar(255),                   -- table of the pick list; "X+" adds the active period
  LookupField nvarchar(255),                   -- value,code$order;mark-tail
  ExtentionType int DEFAULT 0,                 -- 10 = fill the list while building; other numbers per form
  Extention nvarchar(max),                     -- condition or formula of the field
  RowVisible bit DEFAULT 1,                    -- shown on screen
  RowTops int DEFAULT 0,                       -- 1 upper panel, 2 lower panel, else grid column
  RowWidth int DEFAULT 70,                     -- width
  RowHeight int DEFAULT 0,                     -- grid row height, kept on the first row
  ViewLeft int DEFAULT 0, ViewTop int DEFAULT 0, -- place on the panel
  PelanLeft int DEFAULT 0, PelanTop int DEFAULT 0, -- place on the plan picture
  PelanVisible bit DEFAULT 1,                  -- 1: the plan picture shows the field
  TabOrderF int DEFAULT 0, TabOrderT int DEFAULT 0, -- tab order
  Orderbys nvarchar(20) DEFAULT '0',           -- sort index 1 to 4, 0 none; text since any other word counts as 1
  HotKey nvarchar(50),                         -- hot key
  TitleAngle int DEFAULT 0,                    -- degrees; 45 keeps MaterialName
  TitleColor int,                              -- title colour
  RowColor int,                                -- cell colour
  FontName nvarchar(50),                       -- cell: font name
  FontSize int,                                -- cell: font size
  FontColor int,                               -- cell: font colour ($BBGGRR)
  FontStyle nvarchar(30),                      -- cell: Bold, Italic or Underline
  TitleFontName nvarchar(50),                  -- title: font name
  TitleFontSize int,                           -- title: font size
  TitleFontColor int,                          -- title: font colour ($BBGGRR)
  TitleFontStyle nvarchar(30),                 -- title: Bold, Italic or Underline
  PelanTitleFontName nvarchar(50),             -- plan title: font name
  PelanTitleFontSize int,                      -- plan title: font size
  PelanTitleFontColor int,                     -- plan title: font colour ($BBGGRR)
  PelanTitleFontStyle nvarchar(30),            -- plan title: Bold, Italic or Underline
  PrintVisible bit DEFAULT 1,                  -- printed
  PrintOrder int DEFAULT 0,                    -- print order
  -- printed place and size:
  PrintLeft int DEFAULT 0, PrintTop int DEFAULT 0, PrintWidth int DEFAULT 0, PrintHeight int DEFAULT 0,
  PrintFieldColor int,                         -- printed cell colour
  PrintFieldFontName nvarchar(50),             -- printed cell: font name
  PrintFieldFontSize int,                      -- printed cell: font size
  PrintFieldFontColor int,                     -- printed cell: font colour ($BBGGRR)
  PrintFieldFontStyle nvarchar(30),            -- printed cell: Bold, Italic or Underline
  PrintTitleColor int,                         -- printed title colour
  PrintTitleFontName nvarchar(50),             -- printed title: font name
  PrintTitleFontSize int,                      -- printed title: font size
  PrintTitleFontColor int,                     -- printed title: font colour ($BBGGRR)
  PrintTitleFontStyle nvarchar(30),            -- printed title: Bold, Italic or Underline
  OnButton nvarchar(100),                      -- button event: function name
  OnButtonP1 nvarchar(max), OnButtonP2 nvarchar(max), OnButtonP3 nvarchar(max), -- button event: parameter N
  ButtonHint nvarchar(255),                    -- hint of the button
  OnEnter nvarchar(100),                       -- enter event: function name
  OnEnterP1 nvarchar(max), OnEnterP2 nvarchar(max), OnEnterP3 nvarchar(max), -- enter event: parameter N
  OnExit nvarchar(100),                        -- exit event; "reference" reads Reference: function name
  -- exit event; "reference" reads Reference: parameter N:
  OnExitP1 nvarchar(max), OnExitP2 nvarchar(max), OnExitP3 nvarchar(max),
  OnClick nvarchar(100),                       -- click event: function name
  OnClickP1 nvarchar(max), OnClickP2 nvarchar(max), OnClickP3 nvarchar(max), -- click event: parameter N
  OnClickHint nvarchar(255)                    -- hint of the click
);

-- A posting rule: one voucher line that a form produces. Columns named like those of Documents are templates.
CREATE TABLE ObjectDoc (
  ObjectDocId int IDENTITY(1,1) PRIMARY KEY,   -- posting rules of a form apply in this order
  ObjectID int,                                -- form, Objects.ObjectID
  ObjectDocPro nvarchar(30),                   -- RowToSanad, RowToSanadS or SumToSanad
  ObjectDocDetail nvarchar(30),                -- designer label: BedRow, BesRow, Bed, Bes
  ObjectDocSum nvarchar(100),                  -- grid field that selects rows
  NoSanadForLine nvarchar(100),                -- grid field; cell "1" = no line; never copied into the line
  TabName nvarchar(255),                       -- tab of the rule, equal to STypeText; never copied into the line
  RowName nvarchar(100),                       -- rule name, not copied
  Relation nvarchar(20),                       -- not empty: line gets "1", later lines "2"
  SubjectCode nvarchar(255), SubjectFreeCode nvarchar(255), SubjectFree2Code nvarchar(255), -- template of the code
  -- template of the name; empty = looked up:
  SubjectName nvarchar(255), SubjectFreeName nvarchar(255), SubjectFree2Name nvarchar(255),
  -- template of the amount: field, Sum(F,n), Master.x, [option], a+b:
  Bedehkar nvarchar(255), Bestankar nvarchar(255), BedehkarEx nvarchar(255), BestankarEx nvarchar(255),
  -- template of the Documents column of this name:
  ExchangeName nvarchar(255), ExchangeCode nvarchar(255), ExchangeCodeS nvarchar(255),
  AnbarColCode nvarchar(255), ProjectCode nvarchar(255), MadrakNo nvarchar(255), AvalDoreh nvarchar(255),
  NotSum nvarchar(255), NoeSabt nvarchar(255), ScoreP nvarchar(255), ScoreM nvarchar(255),
  DocNote nvarchar(max), DocNoteR nvarchar(max), -- description template; there is no column Note or NoteR beside it
  -- template of Documents.FN:
  F1 nvarchar(255), F2 nvarchar(255), F3 nvarchar(255), F4 nvarchar(255), F5 nvarchar(255),
  F6 nvarchar(255), F7 nvarchar(255), F8 nvarchar(255), F9 nvarchar(255), F10 nvarchar(255),
  F11 nvarchar(255), F12 nvarchar(255), F13 nvarchar(255), F14 nvarchar(255), F15 nvarchar(255),
  F16 nvarchar(255), F17 nvarchar(255), F18 nvarchar(255), F19 nvarchar(255), F20 nvarchar(255),
  F21 nvarchar(255), F22 nvarchar(255), F23 nvarchar(255), F24 nvarchar(255), F25 nvarchar(255),
  F26 nvarchar(255), F27 nvarchar(255), F28 nvarchar(255), F29 nvarchar(255), F30 nvarchar(255),
  F31 nvarchar(255), F32 nvarchar(255), F33 nvarchar(255), F34 nvarchar(255), F35 nvarchar(255),
  F36 nvarchar(255), F37 nvarchar(255), F38 nvarchar(255), F39 nvarchar(255), F40 nvarchar(255),
  F41 nvarchar(255), F42 nvarchar(255), F43 nvarchar(255), F44 nvarchar(255), F45 nvarchar(255),
  F46 nvarchar(255), F47 nvarchar(255), F48 nvarchar(255), F49 nvarchar(255), F50 nvarchar(255)
);

-- A menu entry or button of a form.
CREATE TABLE MenuDesign (
  MenuCode int IDENTITY(1,1) PRIMARY KEY,      -- key of a menu entry, tag of its button
  ObjectID int,                                -- form the menu belongs to
  MenuType int DEFAULT 0,                      -- 0 pop-up, 1 main or grid menu, 2 right-hand menu
  ParentCode int DEFAULT 0,                    -- parent MenuCode, 0 top; 932263313 goods buttons
  MenuOrder int DEFAULT 0,                     -- order
  MenuName nvarchar(100),                      -- "[Option]": shown only while that is "yes"
  MenuCaption nvarchar(100),                   -- caption; "-" separator; "[code]" link to another entry
  MenuHint nvarchar(100),                      -- hint
  ShortCut nvarchar(50),                       -- shortcut as text
  MenuEvent nvarchar(100),                     -- function name
  MenuEventP1 nvarchar(max), MenuEventP2 nvarchar(max), MenuEventP3 nvarchar(max), -- parameter N
  Opt nvarchar(200) DEFAULT '',                -- #id# of every user who does not see the entry
  UserGroup1 int DEFAULT 0,                    -- user group that sees the entry when [UserControl] is on
  MenuImage int DEFAULT 0,                     -- icon number, 0 none
  MenuFont nvarchar(50),                       -- font name
  MenuFontSize int,                            -- font size
  MenuFontStyle nvarchar(30),                  -- Bold, Italic or Underline
  MenuColor int,                               -- colour
  MenuShakhes int DEFAULT 0,                   -- hot-key mark; 2, 3 goods button; code of a check button
  MenuTop int DEFAULT 0,                       -- 1 = on the hot-key panel
  BtnImgPos int DEFAULT 0,                     -- ribbon button: picture place and group width
  BtnStyle int DEFAULT 0,                      -- ribbon button: size style and width
  Thumbnail bit DEFAULT 0,                     -- shown as a tile
  ThumbnailImage nvarchar(255),                -- tile picture 1 to 38 or file
  -- tile place and size, 0 = automatic:
  ThumbnailLeft int DEFAULT 0, ThumbnailTop int DEFAULT 0, ThumbnailWidth int DEFAULT 0,
  ThumbnailHeight int DEFAULT 0
);

-- A script that many fields share.
CREATE TABLE Reference (
  ReferenceId int IDENTITY(1,1) PRIMARY KEY,   -- row key
  ReferenceName nvarchar(50),                  -- number of a shared script as text
  ReferenceDesc nvarchar(255),                 -- description
  OnExit nvarchar(100),                        -- function name
  OnExitParam1 nvarchar(max),                  -- script
  OnExitParam2 nvarchar(max), OnExitParam3 nvarchar(max), -- parameter N
  OnEnter nvarchar(100),                       -- function name
  OnEnterParam1 nvarchar(max), OnEnterParam2 nvarchar(max), OnEnterParam3 nvarchar(max), -- parameter N
  Sorting int DEFAULT 0                        -- order; also written quoted
);
