/*
 * Carries a change of a document through refusals and questions until it is made or given up.
 * changeDocument runs the attempt and hands an answer other than Done to mayRepeat. That either
 * tells the user why the change ends, or asks him and notes his consent in GivenAnswers or in the
 * call's state, where the next attempt can find it. The wording comes from textOf, which puts the
 * answer's `about` into the message.
 */
#include "forms/document/saving/StoredChange.h"

#include "actions/engines/messages/Refusals.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

QString textOf(Outcome outcome) {
    // Without a default, compilers can warn of an outcome that has no case here. It would get an
    // empty text, as Done and GivenUp do.
    switch (outcome) {
        case Outcome::Done:
        case Outcome::GivenUp:
            break;
        // The message consists of `about` alone, so an answer with this outcome must bring its
        // full text.
        case Outcome::ClosedVoucher:
            return QStringLiteral("%1");
        case Outcome::FinalToSave:
            return Phrase{u"برگه قطعی شده است و امکان ذخیره آن نمی باشید", u"The document is final and can't be saved",
                          u"المستند نهائي ولا يمكن حفظه"};
        case Outcome::FinalToDelete:
            return Phrase{u"برگه قطعی شده است و امکان حذف آن نمی باشید", u"The document is final and can't be deleted",
                          u"المستند نهائي ولا يمكن حذفه"};
        case Outcome::FinalToCancel:
            return Phrase{u"برگه قطعی شده است و امکان ابطال آن نمی باشید",
                          u"The document is final and can't be cancelled", u"المستند نهائي ولا يمكن إبطاله"};
        case Outcome::StandsElsewhere:
            return Phrase{
                u"امکان ذخیره وجود ندارد.\r«%1» پیش از این در برگه دیگری ثبت شده یا در همین برگه دو بار آمده است.",
                u"The document can't be saved.\rAnother one has taken \"%1\" already, or it stands here twice.",
                u"لا يمكن الحفظ.\r«%1» مسجل في مستند آخر من قبل، أو مكرر في هذا المستند."};
        case Outcome::OtherInBooks:
            return Phrase{
                u"امکان ذخیره وجود ندارد. این چک در حساب‌ها چنین است:\r%1\rچک یکجا جابه‌جا می‌شود: اگر بانک بخشی از آن "
                u"را پرداخته است، «پس دادن چک» و برای آن بخش «دریافت نقد» به حساب بانک را ثبت کنید.",
                u"The document can't be saved. The books have this cheque so:\r%1\rIt moves as a whole: if a bank paid "
                u"a part of it, enter \"Cheque given back\", and for the part \"Cash received\" at the bank.",
                u"لا يمكن الحفظ. هذا الشيك في الحسابات كما يلي:\r%1\rينتقل الشيك كاملا: إن دفع البنك جزءا منه فسجل "
                u"«إعادة شيك»، وللجزء «قبض نقدي» في حساب البنك."};
        case Outcome::NotInBooks:
            return Phrase{
                u"این چک‌ها در حساب‌ها نیستند:\r%1\rشاید در مانده اول دوره باشند، یا رسید آن‌ها حذف شده است.\rبا این "
                u"حال ثبت شوند؟",
                u"The books don't know these cheques:\r%1\rAn opening balance may hold them, or their receipts were "
                u"deleted.\rBook them all the same?",
                u"هذه الشيكات غير موجودة في الحسابات:\r%1\rقد تكون ضمن رصيد افتتاحي أو حذفت إيصالاتها.\rهل تسجل مع "
                u"ذلك؟"};
        case Outcome::Continued:
            return Phrase{u"«%1» در برگه دیگری ادامه یافته است؛ ابتدا آن برگه را اصلاح یا حذف کنید.",
                          u"Another document continues \"%1\". Correct or delete that one first.",
                          u"«%1» مستكمل في مستند آخر؛ صحح ذلك المستند أو احذفه أولا."};
        case Outcome::ReplacesChanges:
            return Phrase{
                u"این برگه پس از باز شدن در این پنجره، در جای دیگری تغییر کرده است.\rآن تغییرات با آنچه اینجا نوشته "
                u"شده جایگزین شود؟",
                u"This document was changed elsewhere since this window read it.\rReplace those changes with what "
                u"stands here?",
                u"تم تغيير هذا المستند في مكان آخر بعد فتحه هنا.\rهل تريد استبدال تلك التغييرات بما هو مكتوب هنا؟"};
        case Outcome::DropsChanges:
            return Phrase{
                u"این برگه پس از باز شدن در این پنجره، در جای دیگری تغییر کرده است.\rآن تغییرات هم از بین برود؟",
                u"This document was changed elsewhere since this window read it.\rShall those changes go, too?",
                u"تغير هذا المستند في مكان آخر منذ قراءته في هذه النافذة.\rهل تزول تلك التغييرات أيضا؟"};
        case Outcome::DeletedElsewhere:
            return Phrase{u"این برگه پس از باز شدن در این پنجره حذف شده است.\rدوباره ثبت شود؟",
                          u"This document was deleted since this window read it.\rSave it again?",
                          u"تم حذف هذا المستند بعد فتحه هنا.\rهل تريد حفظه من جديد؟"};
        case Outcome::Cancelled:
            return Phrase{u"این برگه ابطال شده است.\rدوباره با آنچه اینجا نوشته شده ثبت شود؟",
                          u"This document was cancelled.\rSave it again with what stands here?",
                          u"ألغي هذا المستند.\rهل تريد حفظه من جديد بما هو مكتوب هنا؟"};
        case Outcome::NumberTaken:
            return Phrase{u"برگه دیگری از این نوع شماره %1 را دارد.\rآیا با آنچه اینجا نوشته شده جایگزین شود؟",
                          u"Another document of this kind has the number %1.\rReplace it with what stands here?",
                          u"مستند آخر من هذا النوع له الرقم %1.\rهل تريد استبداله بما هو مكتوب هنا؟"};
        case Outcome::BeyondRest:
            return Phrase{
                u"مانده سفارش، حواله یا رسید %1 در برگه دیگری آمده است.\rآیا این مقدار افزون بر آن است؟",
                u"Another document has taken the rest of order, note or receipt %1.\rDoes this come on top of it?",
                u"أخذ مستند آخر بقية الطلب أو الإذن أو الاستلام %1.\rهل تزيد هذه الكمية عليها؟"};
        case Outcome::Counted:
            return Phrase{
                u"انبار در %1، پیش از این تغییر، شمرده شده است.\rآیا کالاها در آن روز همان‌گونه که برگه می‌گفت تحویل "
                u"شده بود؟\rاگر آری، آن انبارگردانی همان می‌ماند.",
                u"The stock was counted on %1, before this change.\rHad the goods been delivered by then as the "
                u"document said?\rIf so, that count stays as it is.",
                u"جرد المخزون في %1 قبل هذا التغيير.\rهل كانت البضاعة قد سلمت في ذلك اليوم كما جاء في المستند؟\rإن كان "
                u"كذلك، يبقى ذلك الجرد كما هو."};
        case Outcome::CountedLater:
            return Phrase{
                u"این کالاها در %1 شمرده شده‌اند.\rآیا کالاهایی که اینجا تغییر می‌کنند، تازه پس از آن شمارش جابه‌جا "
                u"شده‌اند؟\rاگر نه، آنچه آن روز شمرده شد همان می‌ماند.",
                u"The goods were counted on %1.\rDid the goods that change here move only after that count?\rIf not, what "
                u"was counted then stands.",
                u"جردت هذه البضاعة في %1.\rهل تحركت البضاعة التي تتغير هنا بعد ذلك الجرد فقط؟\rإن لم يكن كذلك، يبقى ما "
                u"جرد حينها كما هو."};
        case Outcome::BeyondStock:
        // Both outcomes share a text that asks nothing. For ShortOfStock, mayRepeat adds the
        // question whether to go on.
        case Outcome::ShortOfStock:
            return Phrase{
                u"موجودی از صفر کمتر می‌شود، چون این کالا فروخته یا جابه‌جا شده است:\r%1",
                u"The stock falls below zero, since these goods were sold or moved already:\r%1",
                u"يصبح الرصيد أقل من صفر، لأن البضاعة بيعت أو نقلت من قبل:\r%1"};
    }
    return {};
}

QString textOf(const ChangeAnswer& answer) {
    // Several items of `about` stand on lines of their own. Unlike arg, replace also accepts
    // messages without %1, and leaves a percent sign within an item alone.
    return textOf(answer.outcome).replace("%1", answer.about.join(u'\r'));
}

// Asks the user which counts stay as they are, and returns the day of the last one; "": none does.
QString lastUnchangedCount(const ChangeAnswer& answer) {
    QStringList days = answer.about;
    days.removeDuplicates();
    // The searches below need the days in order of time. They are sorted as texts, so they must be
    // written year first and with a fixed width.
    days.sort();
    const auto isUnchanged = [&](const QString& day) {
        // The question names a single day, though the answer may bring several.
        const QString question = textOf({answer.outcome, {day}});
        return answer.usuallyYes.contains(day) ? confirmUsual(question) : confirm(question);
    };
    // Asks from the earliest day on and stops at the first "No". With days A, B and C, "Yes" to A
    // and "No" to B return A, and C isn't asked about. "No" to A returns an empty text, as does an
    // empty list; three times "Yes" returns C.
    if (answer.outcome == Outcome::CountedLater) {
        const auto changed = std::ranges::find_if_not(days, isUnchanged);
        return changed == days.begin() ? QString() : *std::prev(changed);
    }
    // Here the latest day comes first, and the first "Yes" ends the questions. With days A, B and
    // C, "No" to C and "Yes" to B return B, and A isn't asked about.
    while (!days.isEmpty())
        if (const QString day = days.takeLast(); isUnchanged(day)) return day;
    return {};
}

// Whether the change is tried again, after a question to the user if the answer allows one. False: he knows why the
// change isn't made.
bool mayRepeat(DocumentCall& call, const ChangeAnswer& answer, GivenAnswers& given) {
    static constexpr Phrase goOn{u"\rادامه می‌دهید؟", u"\rGo on?", u"\rهل تتابع؟"};
    const bool isShort = answer.outcome == Outcome::ShortOfStock;
    // These questions don't end the change, whatever the user says: "No" is an answer for the next
    // attempt, too. Even an empty day gives the optional a value, which sets "asked, and no count
    // stays" apart from "not asked yet".
    if (answer.outcome == Outcome::Counted || answer.outcome == Outcome::CountedLater)
        return given.unchangedCounts = lastUnchangedCount(answer), true;
    // Must come before the general refusal below, which would take this outcome as well, since it
    // isn't a question.
    if (answer.outcome == Outcome::BeyondStock) return refuse(call, {textOf(answer)}), false;
    // isQuestion goes by the order of the enumerators: a new refusal belongs above ReplacesChanges
    // in Outcome, or the user could override it with "Yes".
    if (!answer.isQuestion()) return refuseChange(call, answer), false;
    if (!confirm(textOf(answer) + (isShort ? goOn.text() : QString()))) return call.stop(), false;
    // This consent goes into the call's state, not into `given`. A StockGuard made in the next
    // attempt reads stockCare there and, as it is neither Refuses nor Asks, no longer looks at the
    // stock.
    if (isShort)
        call.state.stockCare = StockCare::Accepted;
    else if (answer.outcome == Outcome::BeyondRest)
        given.goesBeyondRest = true;
    else if (answer.outcome == Outcome::NotInBooks)
        given.unknownCheques = answer.about;
    else
        call.state.lastEdit = answer.lastEdit;
    return true;
}

}  // namespace

Outcome changeDocument(DocumentCall& call, const ChangeAttempt& attempt) {
    GivenAnswers given;
    // Consents add up in `given` over the attempts: after "Yes" to NumberTaken, a second attempt
    // may end with BeyondRest, and a third with Done. The number of attempts has no limit, so an
    // attempt must heed the answers, or the same question returns. After a refusal or a "No", the
    // result is the last outcome, such as NumberTaken, and not GivenUp; callers must compare with
    // Done to know that the change was made.
    while (true)
        if (const ChangeAnswer answer = attempt(given); answer.isDone() || !mayRepeat(call, answer, given))
            return answer.outcome;
}

ChangeAnswer continuedIn(const DocumentCall& call, const QString& view, const QString& column) {
    // One row is enough to forbid the change; without an order in the query, it may be any of
    // them. An empty text counts as no row, so `column` must be one that is filled in the view.
    const QString row = companyQuery().ExecSQLScaler(
        sql("Select Top 1 %i From %i Where FactorId=%n", column, view, call.header(u"FactorId")), column);
    return row.isEmpty() ? ChangeAnswer() : ChangeAnswer{Outcome::Continued, {row}};
}

void refuseChange(const Call& call, const ChangeAnswer& answer) {
    if (answer.isDone()) return;
    // A closed voucher is shown as an error, other refusals as information. GivenUp gets no box,
    // but still reaches the stop below.
    if (answer.outcome == Outcome::ClosedVoucher)
        ShowDialogBox(messageText(messages::error), textOf(answer), BoxIcon::Error, BoxButtons::One);
    else if (answer.outcome != Outcome::GivenUp)
        ShowInfoBox(textOf(answer));
    call.stop();
}
