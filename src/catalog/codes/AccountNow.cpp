#include "catalog/codes/AccountNow.h"

#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

// Builds an SQL expression that looks the account up among the codes carried into the active year,
// and falls back to the column itself where no row matches or the company lacks the table
// CarriedCode.
QString accountNow(const QString& column) {
    if (companyQuery().ExecSQL("Select name From sysobjects Where xtype='U' And name='CarriedCode'") == 0)
        return column;
    return sql(
        "IsNull((Select Max(c.NewCode) From CarriedCode c Where c.SanadYear=%n And c.CodeTable='Subject' And "
        "c.OldCode=%c),%c)",
        session().ActiveYear, column, column);
}
