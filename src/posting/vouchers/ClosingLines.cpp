#include "posting/vouchers/ClosingLines.h"

#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

QString countsInBalances(const QString& table) {
    const QString name = table.trimmed(), all = QStringLiteral("1=1");
    if (!sameName(name, u"Documents") && !sameName(name, u"DocumentsInfo")) return all;
    // The condition AvalDoreh>'' looks superfluous, but without it the server can't use its index of lines with a
    // period code.
    const QString closing = sql("SanadYear=%n And AvalDoreh>'' And AvalDoreh=%s", session().ActiveYear, closingPeriod);
    const bool isClosed = companyQuery().ExecSQL("Select Top 1 DocCode From Documents Where " + closing) > 0;
    return isClosed ? sql("(IsNull(SanadYear,0)<>%n Or %c)", session().ActiveYear, lineIsNoClosing) : all;
}
