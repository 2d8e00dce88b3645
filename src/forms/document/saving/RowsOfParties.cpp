/*
 * Compares the party typed in the header with the parties that the rows were entered for, and asks
 * the user before a new document is saved with rows of two parties.
 */
#include "forms/document/saving/RowsOfParties.h"

#include "forms/document/NextParty.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

QString typedParty(const DocumentCall& call) {
    return call.state.typed.has(u"SubjectCode") ? call.header(u"SubjectCode").trimmed() : QString();
}

bool areForOneParty(const DocumentCall& call) {
    static constexpr Phrase question{
        u"بخشی از ردیف‌ها برای «%1» وارد شده است.\rآیا آن‌ها هم از آن «%2» است؟ با «خیر» هنوز چیزی ذخیره نمی‌شود.",
        u"Some of the rows were entered for %1.\rDo they belong to %2, too? \"No\" saves nothing yet.",
        u"أدخلت بعض الأسطر باسم «%1».\rهل هي أيضا لـ «%2»؟ مع «لا» لا يحفظ شيء بعد."};
    const QString party = typedParty(call);
    QString former;
    bool hasOwn = false;
    for (const int row : call.grid().dataRows()) {
        const QString enteredFor = call.state.typed.rows.value(call.grid().rowId(row));
        // If rows name several other parties, the question mentions that of the last such row.
        if (enteredFor == party)
            hasOwn = true;
        else if (!enteredFor.isEmpty())
            former = enteredFor;
    }
    // A question needs rows of both sorts. If all rows were entered for A and the header now says
    // B, the save goes on unasked.
    if (call.state.FactorMode != FmNewMode || !hasOwn || former.isEmpty()) return true;
    const TZyColumn& field = *call.headerField(u"SubjectCode");
    return confirm(question.text().arg(nameOfCode(field, former), nameOfCode(field, party)));
}
