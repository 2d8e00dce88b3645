/*
 * Answers whether a code without children may become a parent, from what its row holds and what is
 * booked on it. mayGetChildren goes from refusal to question: a code that other places book on is
 * refused outright, one with entries or with selling data needs the user's consent. awaitsGoods
 * rests on the same two checks of row and entries but shows the user nothing.
 */
#include "actions/engines/codes/FirstChild.h"

#include "actions/engines/messages/Refusals.h"
#include "catalog/codes/CodePlaces.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

#include <algorithm>
#include <array>

namespace {

bool isBookedOn(const CodedTable& table, const QString& code) {
    const CodedTable lines(table.holdsGoods() ? "FactorRow" : "Documents", {});
    const QString field = table.codeField();
    // has() stands first so that the query never names a column that the lines table lacks; such a
    // table counts as having no entries. One line is proof enough, hence Top 1.
    return lines.has(field) &&
           companyQuery().ExecSQL(sql("Select Top 1 %i From %c Where %i=%s", field, lines.name(), field, code)) > 0;
}

// Whoever gave it a price, a barcode or a unit means to sell it.
bool isSoldItself(const CodedTable& table, const QString& code) {
    return table.holdsGoods() &&
           std::ranges::any_of(std::array{"M1", "M2", "M3", "Mokhafaf1"}, [&](const char* column) {
               // A missing column counts as empty, and so does "0": an item whose M1 is "0" and
               // whose other columns are empty isn't sold.
               const QString value = table.has(column) ? table.value(code, column) : QString();
               return !value.isEmpty() && value != u"0";
           });
}

}  // namespace

bool awaitsGoods(const CodedTable& table, const QString& code) {
    return table.holdsGoods() && !isSoldItself(table, code) && !isBookedOn(table, code);
}

bool mayGetChildren(const CodedTable& table, const QString& code) {
    static constexpr Phrase splits{
        u"«%1» گردش دارد. با ساختن زیرمجموعه، گردش آن به زیرمجموعه نمی‌رود و خود آن دیگر انتخاب نمی‌شود. ادامه می‌دهید؟",
        u"\"%1\" has entries. They stay with it and don't move to the new code below it, and it can no longer be "
        u"chosen itself. Go on?",
        u"للرمز «%1» حركات لن تنتقل إلى الفرع، ولن يمكن اختيار الرمز نفسه. هل تتابع؟"};
    static constexpr Phrase becomesGroup{
        u"«%1» کالایی با قیمت، بارکد یا واحد است. با ساختن کالایی زیر آن، گروه می‌شود و دیگر فروخته نمی‌شود. گروه شود؟",
        u"\"%1\" is an item with a price, barcode or unit. With another one below it, it becomes a group and can no "
        u"longer be sold. Make it a group?",
        u"«%1» صنف له سعر أو باركود أو وحدة. بإنشاء صنف تحته يصبح مجموعة ولا يباع بعد ذلك. هل تجعله مجموعة؟"};
    static constexpr Phrase awaitsEntries{
        u"«%1» زیرمجموعه نمی‌پذیرد: تنظیمات، کاربر، بانک یا فرمی روی آن سند می‌زند",
        u"\"%1\" takes no codes below it: the settings, a user, a bank or a form book on it",
        u"لا يقبل «%1» فروعا: تقيد عليه الإعدادات أو مستخدم أو بنك أو نموذج"};
    if (isTopCode(code) || table.hasChildren(code)) return true;
    if (CodePlaces(table.name()).awaitsEntries(code))
        return ShowInfoBox(awaitsEntries.text().arg(table.nameOf(code))), false;
    // Entries are looked at before selling data, so an item with both gets one question, not two.
    if (isBookedOn(table, code)) return confirm(splits.text().arg(table.nameOf(code)));
    return !isSoldItself(table, code) || confirm(becomesGroup.text().arg(table.nameOf(code)));
}
