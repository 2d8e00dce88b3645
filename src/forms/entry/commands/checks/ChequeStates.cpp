// Guards of the operations on cheques: the grid holds the cheques that an operation will change, and one whose state
// rules it out refuses the whole. Those of a column's exit script forbid some states; "ControlChk", before saving,
// allows only some.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "forms/entry/commands/checks/CellGuard.h"
#include "forms/entry/engines/Splits.h"
#include "toolkit/values/SameWords.h"

namespace {

using States = std::vector<QStringView>;
// These are the words as they stand in the state cells, so they are data and must not be reworded
// or translated. The lists made of them hold views, which stay valid because they point to
// literals.
constexpr QStringView cashed = u"پاس شد", handedBack = u"استرداد", sent = u"ارسالي", collected = u"وصول",
                      collectedInCash = u"وصول نقدي", passedOn = u"خرج چک", received = u"دريافت", bounced = u"برگشت",
                      broughtForward = u"مانده اول دوره";

bool isOneOf(const QString& state, const States& states) {
    return std::ranges::any_of(states, [&](QStringView word) { return sameWords(state, word.toString()); });
}

constexpr Phrase noCashing{u"چک ثبت شده امکان پاس شدن ندارد", u"The cheque can't be marked as paid",
                           u"لا يمكن صرف الشيك"},
    noTakingBack{u"چک ثبت شده امکان استرداد ندارد", u"The cheque can't be taken back", u"لا يمكن استرداد الشيك"},
    noSending{u"چک ثبت شده امکان ارسال ندارد", u"The cheque can't be sent to the bank", u"لا يمكن إرسال الشيك"},
    noCollecting{u"جهت چک ثبت شده امکان وصول نمیباشد", u"The cheque can't be collected", u"لا يمكن تحصيل الشيك"},
    noHandingBack{u"جهت چک ثبت شده امکان استرداد نمیباشد", u"The cheque can't be given back", u"لا يمكن رد الشيك"},
    noPassingOn{u"امکان خرج چک ثبت شده وجود ندارد", u"The cheque can't be passed on", u"لا يمكن تظهير الشيك"},
    noBouncing{u"امکان برگشت چک ثبت شده وجود ندارد", u"The cheque can't bounce", u"لا يمكن إرجاع الشيك"},
    noEntering{u"امکان ثبت چک وجود ندارد", u"The cheque can't be entered", u"لا يمكن تسجيل الشيك"},
    stateIsLater{u" تاریخ سند آخرین وضعیت چک ، مربوط به بعد از تاریخ جاری میباشد ",
                 u"The voucher of the cheque's last state is later than this date",
                 u"تاريخ قيد آخر حالة للشيك بعد هذا التاريخ"};

// What a guard of the first group needs besides its parameters. The members have defaults so that
// the table of commands can leave out accountField, which turns the test of the account off.
struct StateRule {
    Phrase message = {};
    States forbidden = {};
    QStringView accountField = {};  // a received cheque must name the user's account of receivable cheques there
};

// P2 names the field of the states here. The result and the leave to move on are set by guardCell
// before the first row is tested.
void refuseStates(EntryCall& call, const StateRule& rule) {
    const Column states = Column::byField(call.grid(), call.p2);
    const QString ownAccount = ResolvePlaceholder("[AsnadD]").trimmed();
    guardCell(call, rule.message, [&](int row) {
        // Forbidden states fail at once. The account matters only for cheques in the state
        // "received"; those in other states pass without it.
        if (isOneOf(states.text(row), rule.forbidden)) return true;
        if (rule.accountField.isEmpty() || !isOneOf(states.text(row), {received})) return false;
        // The cell needs only to contain the account, not to equal it. When the placeholder AsnadD
        // yields nothing, every received cheque is refused.
        return ownAccount.isEmpty() || !call.grid().GetByField(rule.accountField, row).contains(ownAccount);
    });
}

// Dates are compared as texts, which holds only while both have the same form with the year first
// and leading zeros: 1402/09/30 comes before 1402/10/01. An equal date passes, and so does a
// cheque without one.
void refuseLaterStates(EntryCall& call, const QString& dateName) {
    const Column dates = Column::byField(call.grid(), u"BesSanadDate");
    const QString date = call.value(dateName);
    guardCell(call, stateIsLater, [&](int row) { return dates.text(row) > date; });
}

// In these texts %1 is the row and %2 the state; %3 in the first is the name of the operation.
// Each translation needs the same places.
constexpr Phrase wrongState{u"چک ثبت شده در ردیف %1  در وضعیت %2 می باشد و امکان %3 نمی باشد",
                            u"The cheque in row %1 is in the state \"%2\" and can't be %3",
                            u"الشيك في السطر %1 في حالة %2 ولا يمكن %3"},
    bouncedBefore{u"چک ثبت شده در ردیف %1 در وضعیت %2 می باشد و امکان برگشت مجدد آن نمی باشد",
                  u"The cheque in row %1 is in the state \"%2\" and can't bounce again",
                  u"الشيك في السطر %1 في حالة %2 ولا يمكن إرجاعه مرة أخرى"},
    ofAnotherBank{u"چک ثبت شده در ردیف %1 مربوط به بانک دیگری می باشد و امکان پاس کردن آن نمی باشد ",
                  u"The cheque in row %1 is drawn on another bank and can't be marked as paid here",
                  u"الشيك في السطر %1 يخص بنكا آخر ولا يمكن صرفه"},
    sentBefore{u"چک ثبت شده در ردیف %1 قبلاً به بانک مورد نظـر ارسـال شده است و امکان ارسـال مجدد چـک نمی باشد ",
               u"The cheque in row %1 was sent to this bank already", u"الشيك في السطر %1 أرسل إلى هذا البنك من قبل"};

// An operation of "ControlChk" that is judged by the state. The word is what P3 holds, in lower
// case; the name completes the message. Unlike the rules above this lists what is allowed, so an
// unknown state is refused.
struct Operation {
    QStringView word;
    Phrase name;
    States allowed;  // a cheque without a state is allowed, too
};

// Must stay above the operations, which copy it while they are initialised: objects of one source
// file are set up in the order of their definition.
const States inHand = {broughtForward, bounced, received};
// Kept apart from the table below because sending is judged by the bank as well. "Sent" is allowed
// here so that a cheque can go on to a different bank.
const Operation sending{
    u"ersal", {u"ارسال به بانک", u"sent to the bank", u"إرساله إلى البنك"}, {broughtForward, bounced, sent, received}};
const Operation operations[] = {
    {u"vosolnaghdi", {u"وصول نقدی چک", u"collected in cash", u"تحصيله نقدا"}, inHand},
    {u"kharj", {u"خرج چک", u"passed on", u"تظهيره"}, inHand},
    {u"vosol", {u"وصول چک", u"collected", u"تحصيله"}, {received, broughtForward, sent}},
    {u"adamvosol", {u"غیر قابل وصول کردن چک", u"written off", u"اعتباره غير قابل للتحصيل"}, inHand},
    {u"esterdad", {u"استرداد چک", u"given back", u"رده"}, inHand},
};

using Objection = std::function<QString(int row)>;  // "": none

// The returned test outlives this call. It keeps its own copy of the column but only a reference
// to the operation, so pass none but objects that live as long as the program, as the constants
// above do.
Objection stateObjection(const Column& states, const Operation& operation) {
    return [states, &operation](int row) {
        const QString state = states.text(row);
        if (state.isEmpty() || isOneOf(state, operation.allowed)) return QString();
        // The three texts are put in by one call, so a percent sign within the state isn't taken
        // for a further place.
        return wrongState.text().arg(QString::number(row), state, operation.name.text());
    };
}

// For "pas" P1 names the value of the bank and P2 the column of banks; the state isn't looked at.
// A row without a bank passes.
Objection cashingObjection(const EntryCall& call) {
    return [banks = Column::byName(call.grid(), call.p2), bank = call.value(call.p1.trimmed()).trimmed()](int row) {
        return banks.text(row).isEmpty() || sameWords(banks.text(row), bank) ? QString()
                                                                             : ofAnotherBank.text().arg(row);
    };
}

// For "ersal" P2 must hold two names, the column of banks and the column of states, as in
// "bank-state". P1 names the value of the bank that the cheques go to.
Objection sendingObjection(const EntryCall& call) {
    const Items names = itemsOf(call.p2, u"-");
    const Column banks = Column::byName(call.grid(), names[0]);
    const Objection byState = stateObjection(Column::byName(call.grid(), names[1]), sending);
    return [banks, byState, bank = call.value(call.p1.trimmed()).trimmed()](int row) {
        // The state is judged first, then the bank. A cheque that was sent to bank A passes when
        // the target is B and is refused when it is A again. Without a target bank only the state
        // counts.
        if (const QString text = byState(row); !text.isEmpty()) return text;
        return !bank.isEmpty() && sameWords(banks.text(row), bank) ? sentBefore.text().arg(row) : QString();
    };
}

// Chooses the test by the word of the operation. P1 is a column of states except for "pas" and
// "ersal", where it names a value and the column made here goes unused.
Objection objectionTo(const EntryCall& call, const QString& word) {
    const Column states = Column::byName(call.grid(), call.p1);
    for (const Operation& operation : operations)
        if (word == operation.word) return stateObjection(states, operation);
    if (word == u"pas") return cashingObjection(call);
    if (word == sending.word) return sendingObjection(call);
    // The word "bargasht" is accepted in P2 as well as in P3. For any other word the function
    // returned is empty, which means that nothing is checked.
    if (word != u"bargasht" && !sameName(call.p2.trimmed(), u"bargasht")) return {};
    // Bouncing is ruled out by one state alone, so here everything but "bounced" passes, unknown
    // states included.
    return [states](int row) {
        const QString state = states.text(row);
        return isOneOf(state, {bounced}) ? bouncedBefore.text().arg(QString::number(row), state) : QString();
    };
}

// P3 is put into lower case because the words of the operations are written so and are compared
// exactly.
void checkOperation(EntryCall& call) {
    const Objection objection = objectionTo(call, call.p3.trimmed().toLower());
    // The empty function must be tested before it is called, since calling it would throw. The
    // first objection ends the search, so the user sees one message at a time.
    for (int row = 1, last = lastRowInUse(call.grid()); objection && row <= last; ++row)
        if (const QString text = objection(row); !text.isEmpty()) return rejectRow(call, Refuse::saveCheck, text, row);
}

// P1 is named "any value" because the guards that share this text never read it: they take the
// states or the field from P2 and the result from P3.
constexpr auto stateItems = "any value,state column,value that is the result";

}  // namespace

// clang-format off
extern const Commands entryChequeStateCommands = {
    {"ControlChkS", In::PlainEntries, stateItems, "Refuses to cash cheques that were cashed or taken back",
     with(refuseStates, {.message = noCashing, .forbidden = {cashed, handedBack}}), threeTrimmed},
    {"ControlEstChk", In::PlainEntries, stateItems, "Refuses to take back cheques that were cashed or taken back",
     with(refuseStates, {.message = noTakingBack, .forbidden = {cashed, handedBack}}), threeTrimmed},
    {"ControlErsal", In::PlainEntries, stateItems, "Refuses to send cheques that were sent or collected",
     with(refuseStates, {.message = noSending, .forbidden = {sent, collected, collectedInCash}}), threeTrimmed},
    {"ControlVosol", In::PlainEntries, stateItems,
     "Refuses to collect cheques that are gone, or whose BesF22 isn't the user's account of receivable cheques",
     with(refuseStates, {.message = noCollecting, .forbidden = {collected, collectedInCash, passedOn, handedBack},
                         .accountField = u"BesF22"}), threeTrimmed},
    {"ControlVosolBesF21", In::Entry, stateItems,
     "Refuses to collect cheques that are gone, or whose BesF21 isn't the user's account of receivable cheques",
     with(refuseStates, {.message = noCollecting, .forbidden = {collected, collectedInCash, passedOn, handedBack},
                         .accountField = u"BesF21"}), threeTrimmed},
    {"ControlVosolN", In::PlainEntries, stateItems, "Refuses to collect in cash what was collected, handed back or sent",
     with(refuseStates, {.message = noCollecting, .forbidden = {collected, collectedInCash, handedBack, sent}}),
     threeTrimmed},
    {"ControlEsterdad", In::PlainEntries, stateItems, "Refuses to hand back cheques that were collected or handed back",
     with(refuseStates, {.message = noHandingBack, .forbidden = {collected, collectedInCash, handedBack}}),
     threeTrimmed},
    {"ControlKharj", In::PlainEntries, stateItems, "Refuses to pass on cheques that aren't in hand",
     with(refuseStates, {.message = noPassingOn,
                         .forbidden = {collected, passedOn, collectedInCash, handedBack, sent}}), threeTrimmed},
    {"ControlBargasht", In::PlainEntries, stateItems, "Refuses to bounce what was collected, handed back or has bounced",
     with(refuseStates, {.message = noBouncing, .forbidden = {collected, collectedInCash, handedBack, bounced}}),
     threeTrimmed},
    {"ControlLaVosol", In::PlainEntries, stateItems, "Refuses to write off cheques that were collected or handed back",
     with(refuseStates, {.message = noEntering, .forbidden = {collected, collectedInCash, handedBack}}), threeTrimmed},
    {"ControlSanad", In::PlainEntries, stateItems, "Refuses cheques whose last state is later than Main.BedF27",
     with(refuseLaterStates, "Main.BedF27"), threeTrimmed},
    {"ControlSanadBes", In::PlainEntries, stateItems, "Refuses cheques whose last state is later than Main.BesF27",
     with(refuseLaterStates, "Main.BesF27"), threeTrimmed},
    {"ControlChk", In::PlainEntries,
     "state column, or the value of the bank; bank column[-state column]; "
     "vosolnaghdi, kharj, vosol, adamvosol, esterdad, bargasht, pas or ersal",
     "Stops the script at the first cheque whose state or bank doesn't allow the operation", checkOperation,
     threePacked},
};
// clang-format on
