#include "posting/vouchers/ClosingLines.h"

#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

QString countsInBalances(const QString& table) {
    const QString name = table.trimmed(), all = QStringLiteral("1=1");
    if (!sameName(name, u"Documents") && !sameName(name, u"DocumentsInfo")) return all;
    // The index for this question only has lines with AvalDoreh>'', so the condition has to say it, too.
    const QString closing = sql("SanadYear=%n And AvalDoreh>'' And AvalDoreh=%s", session().ActiveYear, closingPeriod);
    const bool isClosed = companyQuery().ExecSQL("Select Top 1 DocCode From Documents Where " + closing) > 0;
    return isClosed ? sql("(IsNull(SanadYear,0)<>%n Or %c)", session().ActiveYear, lineIsNoClosing) : all;
}
