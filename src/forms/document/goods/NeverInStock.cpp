/*
 * Asks the database, item by item, whether goods have ever come in, and stops at the first that
 * has not. Only then is the services' code looked up, to be put into the sentence.
 */
#include "forms/document/goods/NeverInStock.h"

#include "actions/engines/codes/FreeServiceCode.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

QString wayToServices(const QStringList& items) {
    static constexpr Phrase way{
        u"اگر خدمت، غذا یا چیز دیگری است که موجودی ندارد: «تعریف کالا»، F9، «انتقال به کد دیگر»، %1.",
        u"If it is work, a dish or whatever else has no stock: Edit goods, F9, \"Move to another code\", %1.",
        u"إن كان خدمة أو طبقا أو غيرهما مما لا مخزون له: «تعريف الأصناف»، F9، «نقل إلى رمز آخر»، %1."};
    // Received and consigned goods have come in, though the books don't count them before an invoice.
    const auto hasComeIn = [](const QString& item) {
        return companyQuery().ExecSQL(sql("Select Top 1 FacCode From FactorRow Where MaterialCode=%s And "
                                          "(FCountSign>0 Or AType In (%n,%n))",
                                          item, goodsReceivedKind, consignmentInKind)) > 0;
    };
    // One such item is enough: of two items with one received, the sentence is still given. An
    // empty list passes as all received and gives none.
    if (std::ranges::all_of(items, hasComeIn)) return {};
    const QString code = freeServiceCode();
    return code.isEmpty() ? QString() : way.text().arg(code);
}
