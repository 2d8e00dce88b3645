#include "forms/document/saving/CodeChecks.h"

#include "actions/engines/codes/CodeGate.h"
#include "forms/document/DocumentCall.h"
#include "toolkit/values/Texts.h"

namespace {

std::optional<Refusal> refusedAmong(const DocumentCall& call, const CodesToSave& codes) {
    return findRefusedCode(codes, [&](const CodeToSave& code) {
        const QString table = code.row == 0 ? call.form.BaseTable : call.form.TableName,
                      keyField = code.row == 0 ? "FactorId" : "FacCode";
        const qint64 key =
            CleanTextToInt64(code.row == 0 ? call.header(keyField) : call.grid().GetByField(keyField, code.row));
        return key != 0 && code.isStored &&
               call.query().ExecSQL(sql("Select %i From %c Where %i=%n And %i=%s", keyField, table, keyField, key,
                                        code.field, code.code)) > 0;
    });
}

}  // namespace

std::optional<Refusal> refusedCode(const DocumentCall& call) {
    std::vector<int> rows;
    for (const int row : call.grid().dataRows()) rows.push_back(row);
    CodesToSave codes = codesInRows(call.form, call.grid(), rows);
    for (const CodeToSave& code : codesInHeader(call.form)) codes.push_back(code);
    return refusedAmong(call, codes);
}

std::optional<Refusal> refusedCodeOfHeader(const DocumentCall& call) {
    return refusedAmong(call, codesInHeader(call.form));
}
