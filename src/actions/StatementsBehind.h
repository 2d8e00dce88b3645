// Steps "RunSQL" right behind a command that saves belong to what it saves: it runs them in its own transaction, so
// that a program that is ended in between leaves all of it or nothing. The script passes over them afterwards.
#pragma once

#include "actions/Script.h"

class StatementsBehind {
public:
    // Behind the step that is running. One that names what the save will give back (such as "RasidNum") waits for its
    // turn, with all behind it.
    explicit StatementsBehind(const QStringList& givenBack);

    void run();              // inside the transaction; again when that is repeated
    void committed() const;  // what ran stands in the books

private:
    class ScriptRun* m_script;
    int m_count = 0;
    bool m_ran = false;
};

inline const QStringList givenByPosting{"RasidNum", "SanadNum", "DocCode", "ColumnNum", "Edited"};
