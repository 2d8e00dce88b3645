-- Users (group 6) may do everything, everybody else (group 1) may look. A user with rights of his own has only those.
INSERT INTO UserRules (ParentCode, ObjectID, CanView, CanInsert, CanEdit, CanDelete)
SELECT 6, ObjectID, 1, 1, 1, 1 FROM Objects

INSERT INTO UserRules (ParentCode, ObjectID, CanView, CanInsert, CanEdit, CanDelete)
SELECT 1, ObjectID, 1, 0, 0, 0 FROM Objects
