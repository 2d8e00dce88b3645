-- The program reads menus, fields and companies through these views.

CREATE VIEW MenuDesignOrder AS
SELECT TOP 100 PERCENT * FROM MenuDesign ORDER BY ObjectID, MenuType, MenuOrder, MenuCode;
go

-- Restoring menu rights writes through this view: UPDATE MenuDesignInfo SET Opt=... WHERE MenuCode=...
CREATE VIEW MenuDesignInfo AS SELECT MenuCode, ObjectID, Opt FROM MenuDesign;
go

CREATE VIEW MenuProgramOrder AS
SELECT TOP 100 PERCENT *, Sorting AS MenuOrder FROM MenuProgram ORDER BY ParentCode, Sorting, MenuNum;
go

-- The views' own order counts where a caller gives none.
CREATE VIEW ObjectRowsOrder AS
SELECT TOP 100 PERCENT * FROM ObjectRows ORDER BY ClassName, OrderRow, ObjectRowID;
go

CREATE VIEW ObjectRowsOrderFast AS
SELECT TOP 100 PERCENT * FROM ObjectRows ORDER BY ClassName, OrderRow, ObjectRowID;
go
