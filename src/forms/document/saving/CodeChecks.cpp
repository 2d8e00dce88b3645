/*
 * Gathers the codes of the given rows and of the header, and hands them to findRefusedCode with a
 * test for whether the stored record already holds the code in that field.
 */
#include "forms/document/saving/CodeChecks.h"

#include "actions/engines/codes/CodeGate.h"
#include "forms/document/DocumentCall.h"
#include "toolkit/values/Texts.h"

std::optional<Refusal> refusedCode(const DocumentCall& call, const std::vector<int>& rows) {
    CodesToSave codes = codesInRows(call.form, call.grid(), rows);
    for (const CodeToSave& code : codesInHeader(call.form)) codes.push_back(code);
    return findRefusedCode(codes, [&](const CodeToSave& code) {
        // Row 0 stands for the header; other numbers are grid rows.
        const QString table = code.row == 0 ? call.form.BaseTable : call.form.TableName,
                      keyField = code.row == 0 ? "FactorId" : "FacCode";
        const qint64 key =
            CleanTextToInt64(code.row == 0 ? call.header(keyField) : call.grid().GetByField(keyField, code.row));
        // Compares with the same record and field only: if a row was stored with 12 and now shows
        // 15, nothing is found, even if another row holds 15.
        return key != 0 && code.isStored &&
               call.query().ExecSQL(sql("Select %i From %c Where %i=%n And %i=%s", keyField, table, keyField, key,
                                        code.field, code.code)) > 0;
    });
}
