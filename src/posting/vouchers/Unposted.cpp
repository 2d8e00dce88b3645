/*
 * Builds one SQL statement that finds documents without voucher lines in use, and reads a short
 * list from it. Other statements can embed the conditions and the record query.
 */
#include "posting/vouchers/Unposted.h"

#include "catalog/BookLanguage.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

QString isOfPostedKind(const QString& row) {
    // The outer brackets let callers join this with And, which binds more tightly than Or.
    return QStringLiteral("(%1.SType In (2,3,5,6) Or %1.SType=1 And %1.AType In (9,10,11,12))").arg(row);
}

QString unpostedRecords() {
    // Both halves of the Union All need the same columns, so they share this text. A RasidNum of 0
    // never matches a voucher line, so a document without an id counts as unposted.
    const auto select = [](const char* table, const QString& condition) {
        return sql(
            "Select f.STypeText,f.ATypeText,f.SType,f.AType,f.FactorNum From %i f Where f.SanadYear=%n And %c And Not "
            "Exists(Select d.DocCode From Documents d Where d.SanadYear=f.SanadYear And d.RasidNum=f.RasidNum And "
            "d.RasidNum<>0 And IsNull(d.NotUse,'')<>'1')",
            table, session().ActiveYear, condition);
    };
    // Documents with a RasidNum but without rows count as cancelled, and shares without an STypeText stand in the
    // opening voucher, so neither is listed.
    return select(
               "Factor",
               sql("(%c Or %c) And (Abs(IsNull(SumFactor,0))>0.001 Or Abs(IsNull(C1,0))>0.001) And "
                   "(IsNull(RasidNum,0)=0 Or Exists(Select r.FactorId From FactorRow r Where r.FactorId=f.FactorId))",
                   isOfPostedKind("f"), ofOpeningStock)) +
           " Union All " +
           select("Sahm", sql("AType In (%n,%n) And Abs(IsNull(C1,0))>0.001 And STypeText>''", sharesBoughtKind,
                              sharesGivenBackKind));
}

QStringList unpostedDocuments() {
    return companyQuery().ExecSQL(
        sql("Select Top 20 %c+' '+Cast(f.FactorNum As nvarchar(20)) As Document From (%c) f Order By "
            "f.SType,f.AType,f.FactorNum",
            kindWordOf("f"), unpostedRecords()),
        QStringLiteral("Document"));
}
