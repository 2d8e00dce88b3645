// Steps "RunSQL" right behind a command that saves belong to what it saves: it runs them in its own transaction, so
// that a program that is ended in between leaves all of it or nothing. The script passes over them afterwards. Ticks of
// one window that go into several tables belong together, too.
#pragma once

#include "actions/Script.h"

// Commands that run inside each other, in all windows: a step that opened a window is still running while that one
// saves.
inline int runningCommands = 0;

int runningScriptNumber();  // tells the steps of one run from those of another; 0: none runs
void startScriptAgain();    // behind this step, since it changed what the steps before it have worked out

class StatementsBehind {
public:
    // Behind the step that is running, if that is the save itself. One that names what the save will give back (such as
    // "RasidNum") or that no transaction allows waits for its turn, with all behind it.
    explicit StatementsBehind(const QStringList& givenBack, const QStringList& commands = {"RunSQL"});

    // What becomes of the save when the books refuse the data of a statement. The voucher of a stored document is
    // written all the same, and the statement runs behind it: an addition that fails must not keep a sale out of the
    // ledger.
    enum class Refused { UndoesSave, ComesAfterwards };

    void run(Refused refused = Refused::UndoesSave);  // inside the transaction; again when that is repeated
    void committed() const;                           // what ran stands in the books

private:
    class ScriptRun* m_script;
    int m_count = 0, m_ran = 0;
};

inline const QStringList givenByPosting{"RasidNum", "SanadNum", "DocCode", "ColumnNum", "Edited"};
