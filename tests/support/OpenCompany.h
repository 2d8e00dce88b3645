// The program with the starter company open: connections, options, a user of every right, no window.
#pragma once

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "support/FakeServices.h"
#include "support/StarterData.h"

class OpenCompany {
public:
    // Members are built in declared order, so prepare() runs when the data folder exists but
    // before `local` does. The comma expression then passes on the server alone.
    OpenCompany() : local((prepare(data.folder()), data.server())), books(data.server()) {
        installDmLocal(&local);
        installDmHesab(&books);
        session().CurrentUserId = 101;
        session().CurrentUserFullName = QStringLiteral("مدیر");
        session().ActiveYear = QStringLiteral("1405");
        session().WorkingDate = QStringLiteral("1405/01/31");
        local.SetSysOptions();
        books.OpenDataBase(QStringLiteral("VOKSimple"));
    }

    // Stays first: `local` and `books` are built on its server, and being destroyed last it
    // outlives them.
    StarterData data;
    FakeServices windows;
    TDmLocal local;
    TDmHesab books;

private:
    // Static because it runs while `local` and `books` are still unbuilt.
    static void prepare(const QString& folder) {
        resetProgramState();
        GlobalVariables().Clear();
        setDataRoot(folder);
    }
};
