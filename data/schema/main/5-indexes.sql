-- Names are unique; the other indexes serve menus, fields and options.

CREATE UNIQUE INDEX UX_Objects ON Objects ([Name]);
CREATE UNIQUE INDEX UX_Reference ON Reference (ReferenceName);
CREATE UNIQUE INDEX UX_UserRules ON UserRules (ParentCode, ObjectID);
CREATE UNIQUE INDEX UX_Language ON [Language] (ELanguage);
CREATE UNIQUE INDEX UX_FormInf ON FormInf (FrmName);

CREATE INDEX IX_Dictionary_1 ON Dictionary (DicName);
CREATE INDEX IX_Dictionary_2 ON Dictionary (DicModel);
CREATE INDEX IX_Dictionary_3 ON Dictionary (DicParent);
CREATE INDEX IX_ObjectRows_1 ON ObjectRows (ObjectID, ClassName, OrderRow);
CREATE INDEX IX_ObjectRows_2 ON ObjectRows (ObjectID, FieldName);
CREATE INDEX IX_ObjectDoc_1 ON ObjectDoc (ObjectID);
CREATE INDEX IX_MenuDesign_1 ON MenuDesign (ObjectID, MenuType, MenuOrder);
CREATE INDEX IX_MenuDesign_2 ON MenuDesign (ParentCode);
CREATE INDEX IX_MenuProgram_1 ON MenuProgram (ParentCode, ComActive);
CREATE INDEX IX_Captions_1 ON Captions (TableName, RowKey);
