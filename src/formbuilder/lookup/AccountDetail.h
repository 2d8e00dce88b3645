// What is known about the code of the current row: its fields and picture beside the grid, the names of its levels, its
// balance; and the dialog that edits its extra fields. A definition's OnDetail names the coded table (parameter 2) and
// which fields to show or where balances are (parameter 3).
#pragma once

#include "toolkit/table/GridTable.h"

class TFormInfo;
class TZyQuery;

// The title of a detail field in the session's language, Persian where that one is empty.
QString detailTitle(const TZyQuery& fields);

// The group that defines the fields of the codes below `group`: itself, or the nearest group above that has fields.
QString groupWithFields(const QString& definitions, const QString& table, const QString& codeField,
                        const QString& group);

// Of a price or limit that nobody gave the card has a 0, which would read as "free" or "nothing": it shows none.
void hideUngiven(TZyColumn& line, const TZyQuery& card, const QString& field);

// Fills the record grid; answers the file of the picture that belongs to the code, "" without one.
QString FillDetailGrid(const TFormInfo& form, const QString& code, GridTable& grid);

// Levels 0 and 1 into one grid, 2 and 3 into the other (columns SubjectCode, SubjectName). Answers the balance with
// its side, "" when there was nothing to show.
QString ShowSubjectLevels(const TFormInfo& form, const QString& code, GridTable& high, GridTable& low);

void EditSubjectProperties(const TFormInfo& form, GridTable& grid, const QString& subjectCode);
void ShowDetailPropertiesEditor(const TFormInfo& form, GridTable& grid, const QString& groupCode);
