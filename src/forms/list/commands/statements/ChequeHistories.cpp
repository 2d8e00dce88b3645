// Histories of cheques: finds events in an impossible order, and the day on which a cheque was cashed.
#include "catalog/OwnQueries.h"
#include "forms/list/engines/RowWalk.h"
#include "session/Session.h"

namespace {

using Events = QStringList;  // with Persian letters, and without the stroke that lengthens a word

// Listed words, stored events and key fields all pass through here, so that "وصـول" and "وصول"
// compare as equal. Comparing a raw text with a converted one would miss such pairs.
QString plainWord(const QString& text) {
    return sqlserver::withPersianLetters(text.trimmed().toLower()).remove(u'ـ');
}

// Expects an event that went through plainWord() already. The list is split at commas without
// trimming its parts, so it must have no spaces around them.
bool isOneOf(const QString& event, const char* events) {
    return plainWord(events).split(u',').contains(event);
}

struct ReceivedRule {
    bool knowsPassingOn = false;  // a history may begin with it, and the cheque may come in again; F50 999 is left out
};

// Compares each event with the words allowed at its position. Only the first four events are
// looked at, and an empty history passes.
bool receivedInOrder(const Events& events, const ReceivedRule& rule) {
    const char* const always[] = {"مانده اول دوره,دریافت", "وصول نقدی,استرداد,ارسالی,خرج چک,وصول,برگشت",
                                  "وصول,برگشت,استرداد,وصول نقدی", "وصول نقدی,استرداد,وصول"};
    // Further words for the same four positions; nullptr means that the position gets none, and is
    // tested before use.
    const char* const withPassingOn[] = {"خرج چک", nullptr, "دریافت", nullptr};
    bool bounced = false;
    for (qsizetype step = 0; step < std::min(events.size(), qsizetype(std::size(always))); ++step) {
        const QString& event = events[step];
        // After a return the cheque may be sent or spent again at a later step. In "دریافت,
        // ارسالی, برگشت, ارسالی" the fourth event isn't in always[3], and passes only because the
        // third one set bounced.
        const bool fits = isOneOf(event, always[step]) || (bounced && isOneOf(event, "ارسالی,خرج چک")) ||
                          (rule.knowsPassingOn && withPassingOn[step] && isOneOf(event, withPassingOn[step]));
        if (!fits) return false;
        // Set after the test, so a return affects only the steps behind it, and it stays set.
        bounced = bounced || isOneOf(event, "برگشت");
    }
    return true;
}

bool issuedInOrder(const Events& events) {
    // Also guards the next line, which reads events[0].
    if (events.isEmpty() || (events.size() == 1 && isOneOf(events[0], "پاس شد"))) return true;
    if (!isOneOf(events[0], "مانده اول دوره,صدور") || events.size() > 3) return false;
    // "صدور, استرداد, پاس شد" passes, while "صدور, پاس شد, استرداد" fails at its second event.
    if (events.size() == 3) return isOneOf(events[1], "استرداد") && isOneOf(events[2], "صدور,پاس شد");
    return events.size() == 1 || isOneOf(events[1], "پاس شد,استرداد");
}

// Tags cheques whose events are out of order. A single statement reads the events of all cheques.
void tagBrokenHistories(TRamTable& rows, const QStringList& identity, const QString& lines,
                        const std::function<bool(const Events&)>& inOrder) {
    // Builds the key both for the records and for the list's rows, so the two always match in
    // form. The tab after each field keeps "1", "23" apart from "12", "3".
    const auto keyBy = [&](const auto& textOf) {
        QString key;
        for (const QString& field : identity) key += plainWord(textOf(field)) + u'\t';
        return key;
    };
    // The order of this statement becomes the order of events in each history, so the rules depend
    // on it. ATypeText must stay first, as it is read by position 0.
    TZyQuery line = companyRecords(
        sql("Select ATypeText,%c From Documents Where SanadYear=%n And %c Order By SanadDate,SanadNum,SanadOrder",
            identity.join(u','), session().ActiveYear, lines));
    QHash<QString, Events> histories;
    for (; !line.atEnd(); line.next())
        histories[keyBy([&](const QString& field) { return line.text(field); })] << plainWord(line.text(0));

    const Column tag = Column::byField(rows, u"Tag");
    forRows(rows, [&](int row) {
        const QString cheque = keyBy([&](const QString& field) { return rows.GetByField(field, row); });
        // A cheque without records gets an empty history. Both rules accept that, so its Tag is
        // "0".
        tag.set(row, inOrder(histories.value(cheque)) ? "0" : "1");
    });
}

void checkReceived(ListCall& call, const ReceivedRule& rule) {
    QString lines = "Bedehkar>0 And SType=3";
    // IsNull keeps the lines without F50: in SQL a null compared with '999' is not true, and they
    // would drop out.
    if (rule.knowsPassingOn) lines += " And IsNull(F50,'')<>'999'";
    // The brackets keep an Or inside the given condition from widening the tests before it.
    if (!call.p2.trimmed().isEmpty()) lines += sql(" And (%c)", call.p2);
    tagBrokenHistories(call.memory(), {"F7", "F8", "F9", "F10", "F12"}, lines,
                       [&](const Events& events) { return receivedInOrder(events, rule); });
}

void checkIssued(ListCall& call) {
    tagBrokenHistories(call.memory(), {"F8", "F10", "F12"}, "Bestankar>0 And SType=5", issuedInOrder);
}

// Nothing unless that is the last thing that happened to it.
std::optional<QString> dateOfCashing(const TRamTable& rows, int row) {
    QString cheque = sql("F8=%u", rows.GetByField(u"F8", row));
    // A null in the table equals nothing, so it is turned into '' to match an empty cell of the
    // row.
    for (const QString field : {"F1", "F7", "F9", "F10", "F12"})
        cheque += sql(" And IsNull(%i,'')=%u", field, rows.GetByField(field, row));
    // Sorted backwards, so the one record read is the cheque's latest. The statement names no
    // year.
    TZyQuery last =
        companyRecords(sql("Select Top 1 AType,SType,SanadDate From Documents Where %c "
                           "Order By SanadDate Desc,SanadNum Desc,SanadOrder Desc",
                           cheque));
    // No record at all, or a last event in another SType, means no day of cashing.
    if (last.atEnd() || last.integer(u"SType") != 3) return {};
    const int kind = last.integer(u"AType");
    return kind == 17 || kind == 5 ? std::optional(last.text(u"SanadDate")) : std::nullopt;
}

void chooseDates(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const QString ofCheques = items[2].trimmed(), undated = items[4].trimmed();
    // Only items 0, 1 and 3 name columns. Items 2 and 4 are values to compare with SType and
    // AType.
    const auto [target, usual, other, kind, subKind] =
        fieldsOf<5>(rows, Items({items[0], items[1], items[3], "AType", "SType"}));
    forRows(rows, [&](int row) {
        const Column& source = subKind.text(row) == ofCheques ? other : usual;
        target.set(row, kind.text(row) == undated ? QString() : source.text(row));
        // Only these rows cost a statement of their own in dateOfCashing().
        if (kind.text(row) != u"1" || subKind.text(row) != u"3") return;
        // Overrides the date chosen above, even where the kind was to stay without one.
        if (const std::optional<QString> cashed = dateOfCashing(rows, row)) target.set(row, *cashed);
    });
}

}  // namespace

// CtrlChkD stands here twice: the kind of list decides whether histories may begin with the cheque
// being passed on.
extern const Commands listChequeHistoryCommands = {
    {"CtrlChkD", In::List, "nothing; condition", "Gives Tag 1 to received cheques whose events are out of order",
     with(checkReceived, {.knowsPassingOn = true}), twoPacked},
    {"CtrlChkD", In::List2, "nothing; condition",
     "Gives Tag 1 to received cheques whose events are out of order, where every history begins with the receipt",
     with(checkReceived, {})},
    {"CtrlChkP", In::PlainLists, "", "Gives Tag 1 to issued cheques whose events are out of order", checkIssued},
    {"ControlDate", In::PlainLists, "target, usual column, group of cheques, their column, kind without a date",
     "Chooses the date of each row; a cheque that was cashed shows that day", chooseDates},
};
