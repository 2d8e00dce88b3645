#include "forms/document/saving/StoredChange.h"

#include "actions/engines/messages/Refusals.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

struct OutcomeText {
    Outcome outcome;
    std::optional<Deed> deed;  // none: whatever he wanted
    Phrase text;
};

constexpr OutcomeText texts[]{
    {Outcome::FinalDocument,
     Deed::Save,
     {u"برگه قطعی شده است و امکان ذخیره آن نمی باشید", u"The document is final and can't be saved",
      u"المستند نهائي ولا يمكن حفظه"}},
    {Outcome::FinalDocument,
     Deed::Delete,
     {u"برگه قطعی شده است و امکان حذف آن نمی باشید", u"The document is final and can't be deleted",
      u"المستند نهائي ولا يمكن حذفه"}},
    {Outcome::FinalDocument,
     Deed::Cancel,
     {u"برگه قطعی شده است و امکان ابطال آن نمی باشید", u"The document is final and can't be cancelled",
      u"المستند نهائي ولا يمكن إبطاله"}},
    {Outcome::StandsElsewhere,
     {},
     {u"امکان ذخیره وجود ندارد.\r«%1» پیش از این در برگه دیگری ثبت شده است.",
      u"The document can't be saved.\rAnother one has taken \"%1\" already.",
      u"لا يمكن الحفظ.\r«%1» مسجل في مستند آخر من قبل."}},
    {Outcome::OtherInBooks,
     {},
     {u"امکان ذخیره وجود ندارد. این چک در حساب‌ها چنین است:\r%1\rچک یکجا جابه‌جا می‌شود: اگر بانک بخشی از آن را پرداخته است، "
      u"«پس دادن چک» و برای آن بخش «دریافت نقد» به حساب بانک را ثبت کنید.",
      u"The document can't be saved. The books have this cheque so:\r%1\rIt moves as a whole: if a bank paid a part of it, "
      u"enter \"Cheque given back\", and for the part \"Cash received\" at the bank.",
      u"لا يمكن الحفظ. هذا الشيك في الحسابات كما يلي:\r%1\rينتقل الشيك كاملا: إن دفع البنك جزءا منه فسجل «إعادة شيك»، وللجزء "
      u"«قبض نقدي» في حساب البنك."}},
    {Outcome::NotInBooks,
     {},
     {u"این چک‌ها در حساب‌ها نیستند:\r%1\rشاید در مانده اول دوره باشند، یا رسید آن‌ها حذف شده است.\rبا این حال ثبت شوند؟",
      u"The books don't know these cheques:\r%1\rAn opening balance may hold them, or their receipts were deleted.\rBook "
      u"them all the same?",
      u"هذه الشيكات غير موجودة في الحسابات:\r%1\rقد تكون ضمن رصيد افتتاحي أو حذفت إيصالاتها.\rهل تسجل مع ذلك؟"}},
    {Outcome::Continued,
     {},
     {u"«%1» در برگه دیگری ادامه یافته است؛ ابتدا آن برگه را اصلاح یا حذف کنید.",
      u"Another document continues \"%1\". Correct or delete that one first.",
      u"«%1» مستكمل في مستند آخر؛ صحح ذلك المستند أو احذفه أولا."}},
    {Outcome::ChangedElsewhere,
     Deed::Save,
     {u"این برگه پس از باز شدن در این پنجره، در جای دیگری تغییر کرده است.\rآن تغییرات با آنچه اینجا نوشته شده جایگزین شود؟",
      u"This document was changed elsewhere since this window read it.\rReplace those changes with what stands here?",
      u"تم تغيير هذا المستند في مكان آخر بعد فتحه هنا.\rهل تريد استبدال تلك التغييرات بما هو مكتوب هنا؟"}},
    {Outcome::ChangedElsewhere,
     {},
     {u"این برگه پس از باز شدن در این پنجره، در جای دیگری تغییر کرده است.\rآن تغییرات هم از بین برود؟",
      u"This document was changed elsewhere since this window read it.\rShall those changes go, too?",
      u"تغير هذا المستند في مكان آخر منذ قراءته في هذه النافذة.\rهل تزول تلك التغييرات أيضا؟"}},
    {Outcome::DeletedElsewhere,
     {},
     {u"این برگه پس از باز شدن در این پنجره حذف شده است.\rدوباره ثبت شود؟",
      u"This document was deleted since this window read it.\rSave it again?",
      u"تم حذف هذا المستند بعد فتحه هنا.\rهل تريد حفظه من جديد؟"}},
    {Outcome::NumberTaken,
     {},
     {u"برگه دیگری از این نوع شماره %1 را دارد.\rآیا با آنچه اینجا نوشته شده جایگزین شود؟",
      u"Another document of this kind has the number %1.\rReplace it with what stands here?",
      u"مستند آخر من هذا النوع له الرقم %1.\rهل تريد استبداله بما هو مكتوب هنا؟"}},
    {Outcome::Counted,
     {},
     {u"انبار در %1، پیش از این تغییر، شمرده شده است.\rآیا کالاها در آن روز همان‌گونه که برگه می‌گفت تحویل شده بود؟\rاگر آری، "
      u"آن انبارگردانی همان می‌ماند.",
      u"The stock was counted on %1, before this change.\rHad the goods been delivered by then as the document said?\rIf "
      u"so, that count stays as it is.",
      u"جرد المخزون في %1 قبل هذا التغيير.\rهل كانت البضاعة قد سلمت في ذلك اليوم كما جاء في المستند؟\rإن كان كذلك، يبقى ذلك "
      u"الجرد كما هو."}},
    {Outcome::ShortOfStock,
     {},
     {u"موجودی از صفر کمتر می‌شود، چون این کالا فروخته یا جابه‌جا شده است:\r%1",
      u"The stock falls below zero, since these goods were sold or moved already:\r%1",
      u"يصبح الرصيد أقل من صفر، لأن البضاعة بيعت أو نقلت من قبل:\r%1"}},
};

constexpr Phrase goOn{u"\rادامه می‌دهید؟", u"\rGo on?", u"\rهل تتابع؟"};

QString textOf(Deed deed, const ChangeAnswer& answer) {
    const auto* found = std::ranges::find_if(texts, [&](const OutcomeText& text) {
        return text.outcome == answer.outcome && text.deed.value_or(deed) == deed;
    });
    return found->text.text().replace("%1", answer.about.join(u'\r'));
}

// The last day on which the document said what had really been delivered.
QString lastTrueCount(Deed deed, QStringList days) {
    days.removeDuplicates();
    days.sort();
    while (!days.isEmpty())
        if (const QString day = days.takeLast(); confirm(textOf(deed, {Outcome::Counted, {day}}))) return day;
    return {};
}

bool wants(const DocumentCall& call, const QString& question) {
    const bool isWanted = confirm(question);
    if (!isWanted) call.stop();
    return isWanted;
}

// True: it can be repeated.
bool isSettled(DocumentCall& call, Deed deed, const ChangeAnswer& answer) {
    switch (answer.outcome) {
        case Outcome::ChangedElsewhere:
        case Outcome::DeletedElsewhere:
        case Outcome::NumberTaken:
            if (!wants(call, textOf(deed, answer))) return false;
            call.state.lastEdit = answer.lastEdit;
            return true;
        case Outcome::NotInBooks:
            return wants(call, textOf(deed, answer));
        case Outcome::ShortOfStock:
            if (optionIs(u"LimitFroosh", u"no")) return refuse(call, {textOf(deed, answer)}), false;
            if (!wants(call, textOf(deed, answer) + goOn.text())) return false;
            call.state.stockCare = StockCare::Accepted;
            return true;
        default:
            return refuseChange(call, deed, answer), false;
    }
}

}  // namespace

Outcome changeDocument(DocumentCall& call, Deed deed, const ChangeAttempt& attempt) {
    GivenAnswers given;
    while (true) {
        const ChangeAnswer answer = attempt(given);
        if (answer.outcome == Outcome::Counted)
            given.unchangedCounts = lastTrueCount(deed, answer.about);
        else if (answer.isDone() || !isSettled(call, deed, answer))
            return answer.outcome;
        else if (answer.outcome == Outcome::NotInBooks)
            given.unknownCheques = answer.about;
    }
}

ChangeAnswer continuedIn(const DocumentCall& call, const QString& view, const QString& column) {
    const QString row = companyQuery().ExecSQLScaler(
        sql("Select Top 1 %i From %i Where FactorId=%n", column, view, call.header(u"FactorId")), column);
    return row.isEmpty() ? ChangeAnswer() : ChangeAnswer{Outcome::Continued, {row}};
}

void refuseChange(const Call& call, Deed deed, const ChangeAnswer& answer) {
    if (answer.outcome == Outcome::FinalVoucher)
        ShowDialogBox(messageText(messages::error), messageText(messages::voucherClosed), BoxIcon::Error,
                      BoxButtons::One);
    else if (answer.outcome != Outcome::GivenUp)
        ShowInfoBox(textOf(deed, answer));
    call.stop();
}
