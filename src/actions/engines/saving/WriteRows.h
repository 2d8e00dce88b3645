// Rows of the grid into a table: new ones are inserted and learn their key, stored ones updated, all or none.
// The user's rights guard the definition's own tables; work tables of scripts are free.
#pragma once

#include "actions/engines/messages/Refusals.h"
#include "session/Texts.h"

inline constexpr Phrase savingRowsCaption{u"ذخیره اطلاعات ...", u"Saving ...", u"حفظ البيانات ..."};

bool mayWrite(const Call& call, const QString& table, Right right);  // false: refused, as by mayChange

void refuseIncompleteRows(const Call& call, const std::vector<int>& rows);  // names each and stops the script
bool CanSaveRows(const Call& call);              // refuses incomplete rows; the last of several rows may be incomplete
bool isSavable(const GridTable& grid, int row);  // the last one only when it is complete and not just waiting
std::vector<int> rowsToSave(const GridTable& grid);

// Which of them take the session's values: beside year and month the day and date, or the code of the period.
enum class PeriodColumns { AsTheyAre, YearAndMonth, WithDay, All };

struct RowWriting {
    QString table;
    QString keyColumn = {};  // by display name; none: every row is inserted
    PeriodColumns period = PeriodColumns::AsTheyAre;
    bool fillsKinds = false;                    // an SType, AType or VType of 0 takes the definition's
    TDualList fixed = {};                       // set in every record, or added to it
    QString replaced = {};                      // a condition: these records are deleted first
    sqlserver::Connection* database = nullptr;  // null: that of the definition's source
    // Finds a row's record when its cell doesn't name it; "" for a new one.
    std::function<QString(int row)> findKey = {};
    // True: the row holds what its record held when the user last saw it. Such a row isn't written, for a colleague may
    // have changed the record since; unless it takes new values from the session.
    std::function<bool(int row)> isAsStored = {};
    // Nor is such a field of a changed row: the name of an account that got another telephone.
    std::function<bool(int row, const QString& field)> staysInRecord = {};
    QStringList fields = {};                  // columns to write; empty: all data columns
    std::function<void()> beforeCommit = {};  // adds to the transaction, unless a row has no record any more
    QStringList* statements = nullptr;        // takes the inserts and updates as text, for a copy elsewhere
};

// The gate for codes, which writeRows() asks itself: only whoever begins a transaction before, or writes by other
// means, asks it first. False: the user was told which code can't be saved, and the script is stopped.
bool mayWriteCodes(const Call& call, const std::vector<int>& rows, const RowWriting& how);

// False: the user was told that he lacks the right, or which code can't be saved (the script is stopped), or which rows
// have no record any more (the others are saved).
bool writeRows(const Call& call, const std::vector<int>& rows, const RowWriting& how);

// A cell as the statements of a command take it: a number without separators, a tick as 1 or 0.
QString valueToStore(const TZyColumn* column, const QString& cell);

void showSavedAlert();
// "a+b+c": the text a, then the values named b and c.
QString textWithValues(const Call& call, const QString& parts);
