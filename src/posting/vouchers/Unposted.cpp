#include "posting/vouchers/Unposted.h"

#include "catalog/BookLanguage.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

QString isOfPostedKind(const QString& row) {
    return QStringLiteral("(%1.SType In (2,3,5,6) Or %1.SType=1 And %1.AType In (9,10,11,12))").arg(row);
}

const QString isUnposted =
    isOfPostedKind("f") +
    QStringLiteral(
        " And (Abs(IsNull(f.SumFactor,0))>0.001 Or Abs(IsNull(f.C1,0))>0.001) And Not Exists(Select "
        "d.DocCode From Documents d Where d.SanadYear=f.SanadYear And d.RasidNum=f.RasidNum And "
        "d.RasidNum<>0 And IsNull(d.NotUse,'')<>'1')");

QStringList unpostedDocuments() {
    return companyQuery().ExecSQL(
        sql("Select Top 20 %c+' '+Cast(f.FactorNum As nvarchar(20)) As Document From Factor f Where f.SanadYear=%n "
            "And %c Order By f.SType,f.AType,f.FactorNum",
            kindWordOf("f"), session().ActiveYear, isUnposted),
        QStringLiteral("Document"));
}
