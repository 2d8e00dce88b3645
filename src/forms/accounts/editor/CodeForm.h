// The lines of the window that edits a code. Beside code and name it has those that the table of field definitions
// lists for the code's group.
#pragma once

#include "actions/engines/codes/CodedTable.h"
#include "toolkit/table/ZyColumnList.h"

struct FieldChoice {
    QString definitions, group;  // the table of field definitions, and its ParentCode
    QStringList shown = {};      // empty: all
    int level = 0;
    bool longCodes = false;  // a code is one number, without pieces
};

class CodeForm {
public:
    CodeForm(const CodedTable& table, const FieldChoice& choice);

    void propose(const QString& piece) { m_code->setValue(piece); }
    void load(const QString& code);  // the code itself stays fixed, since other tables refer to it
    bool ask(const QString& heading, TFormMode mode);

    QString piece() const;     // with its leading zeros
    TDualList record() const;  // of a loaded row what was changed: others may have written the rest meanwhile

private:
    TZyColumn& addCode();
    void addName();
    void addDefined(const TZyQuery& field);

    const CodedTable& m_table;
    const FieldChoice m_choice;
    TZyColumnList m_lines;
    TDualList m_loaded;
    TZyColumn* m_code = nullptr;
};
