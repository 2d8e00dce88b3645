// Steps "RunSQL" right behind a saving command, which runs them in its own transaction: a program that ends in between
// leaves everything or nothing. The script skips these steps afterwards. Ticks of a window that go into several tables
// are written together in the same way.
#pragma once

#include "actions/Script.h"

// Number of commands that run inside each other, over all windows: the step that opened a window is still running while
// that window saves.
inline int runningCommands = 0;

int runningScriptNumber();  // tells the runs of scripts apart; 0: no script runs
void startScriptAgain();    // behind this step, which has changed the values that the steps before it worked out

class StatementsBehind {
public:
    // Collects the steps behind the running one, if that is the save itself. A statement that needs a value of the save
    // (`givenBack`, such as "RasidNum"), or that no transaction allows, waits for its turn, with all steps behind it.
    explicit StatementsBehind(const QStringList& givenBack, const QStringList& commands = {"RunSQL"});

    // What becomes of the save when the books refuse the data of a statement. The voucher of a stored document is
    // written all the same, and the statement runs behind it: an addition that fails must not keep a sale out of the
    // ledger.
    enum class Refused { UndoesSave, ComesAfterwards };

    void run(Refused refused = Refused::UndoesSave);  // inside the transaction; again when that is repeated
    void committed() const;                           // the statements that ran stand in the books

private:
    class ScriptRun* m_script;
    int m_count = 0, m_ran = 0;
};

inline const QStringList givenByPosting{"RasidNum", "SanadNum", "DocCode", "ColumnNum", "Edited"};
