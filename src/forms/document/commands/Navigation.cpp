// Commands that bring another document into the window, and ask before unsaved work is lost. Forms give most of them a
// third parameter "True", which does nothing.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "forms/document/DocumentLoading.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

namespace {

// Numbers for messageText(), used when showEdge() asks. The other commands ask with the phrases
// below.
constexpr int discardText = 78, discardTextOfSales = 89;
constexpr Phrase beforeNew{u"کاربر گرامی برگه جاری ذخیره نشده است در صورت ادامه ، تغییرات برگه حذف خواهد شد.",
                           u"The document is not saved. Discard the changes?",
                           u"لم يتم حفظ المستند. هل تريد تجاهل التغييرات؟"},
    beforeNext{u"اطلاعات ذخیره نشده است آیا مایل به نمایش برگه بعد می باشید؟",
               u"Unsaved changes will be lost. Show the next document?",
               u"ستضيع التغييرات غير المحفوظة. هل تريد عرض المستند التالي؟"},
    beforePrior{u"اطلاعات ذخیره نشده است آیا مایل به نمایش برگه قبل می باشید؟",
                u"Unsaved changes will be lost. Show the previous document?",
                u"ستضيع التغييرات غير المحفوظة. هل تريد عرض المستند السابق؟"},
    beforeLoad{u"اطلاعات ذخیره نشده است آیا مایل به بازیابی برگه می باشید؟",
               u"Unsaved changes will be lost. Load the document?",
               u"ستضيع التغييرات غير المحفوظة. هل تريد استرجاع المستند؟"},
    beforeCopy{u"اطلاعات ذخیره نشده است آیا مایل به بازیابی حواله می باشید؟",
               u"Unsaved changes will be lost. Load the stock issue?",
               u"ستضيع التغييرات غير المحفوظة. هل تريد استرجاع إذن الصرف؟"},
    beyondNumbers{u"امکان ثبت برگه نمیباشد ، شماره برگه دارای محدودیت میباشد %1",
                  u"This number can't be used: the numbers of this form are limited to %1",
                  u"لا يمكن استعمال هذا الرقم، فالأرقام محدودة بـ %1"},
    badLimit{u"حد شماره برگه عدد نیست: %1", u"The limit of the numbers is not a number: %1",
             u"حد الأرقام ليس عددا: %1"};

// A number field with its limit: "FactorNum^<500" allows no number above 500, and "FactorNum^>100" none below 100.
struct NumberField {
    // Splits at the first ^, so "FactorNum^<500" gives the name FactorNum and the limit "<500".
    // Without a ^ the limit is empty and refuses nothing.
    explicit NumberField(const QString& parameter)
        : name(parameter.section(u'^', 0, 0).trimmed()), limit(parameter.section(u'^', 1).trimmed()) {}

    QString bound() const { return limit.mid(1).trimmed(); }
    // Besides testing the number, it tells the user of a refusal, so callers need no message of
    // their own. They do have to undo or replace the number themselves.
    bool refuses(qint64 number) const {
        if (!limit.startsWith(u'<') && !limit.startsWith(u'>')) return false;
        bool isNumber = false;
        const qint64 edge = bound().toLongLong(&isNumber);
        // Comes before the comparison, so a mistyped limit such as "<5oo" shows up with any number
        // and not just with a large one.
        if (!isNumber) throw ScriptError(badLimit.text().arg(limit));
        // The limit itself is still allowed: with "<500" the number 500 passes and 501 is refused.
        if (limit.startsWith(u'<') ? number <= edge : number >= edge) return false;
        ShowInfoBox(beyondNumbers.text().arg(bound()));
        return true;
    }

    QString name, limit;
};

// The condition still contains tokens of the form, which must be replaced before the text becomes
// part of a statement.
QString conditionOf(const DocumentCall& call) {
    return ResolveFormTokensInSql(call.form, call.p2);
}

// A document's number and id. Several documents may have the number, since users may number their own. `id` 0: not
// known.
struct Place {
    // An empty number means that there is no such document; neighbourOf() reports the end of the
    // documents this way.
    QString number;
    qint64 id = 0;
};

QString show(DocumentCall& call, const QString& field, const Place& place, const QString& condition) {
    // The wanted id applies just while LoadMaster() runs, and the former one returns even after an
    // exception. Otherwise a later load by number would still ask for this document. With id 0 the
    // state keeps what it had.
    const QScopedValueRollback meant(call.state.wantedId, place.id == 0 ? call.state.wantedId : place.id);
    return QString::number(LoadMaster(call, field, place.number, condition));
}

// Puts the number of the document on show back in place of a typed one.
void takeNumberBack(DocumentCall& call, const QString& field) {
    // MasterNum still holds the number of the document on show while the header already has the
    // typed one.
    call.setHeader(field, QString::number(call.state.MasterNum));
    call.result = call.header(field);
}

void beginNew(DocumentCall& call) {
    const NumberField field(call.p1);
    const QString condition = conditionOf(call);
    if (!mayDiscard(call, beforeNew, field.name)) return;
    // The number is known only after NewDocument() has drawn it, so the limit is tested
    // afterwards. With "^<500" and 501 as the next number, the new document is there already; its
    // number is then emptied and the script abandoned.
    if (!field.refuses(NewDocument(call, field.name, condition))) return;
    call.setHeader(field.name, {});
    call.abandon();
}

// Of the documents with a number, the first behind the one with the id `from`, or with 0 the first of all. `next`:
// false goes backwards.
qint64 idOf(DocumentCall& call, const QString& number, qint64 from, bool next, const QString& documents) {
    // 0 tells the callers that the id isn't known, and they go on with the number alone.
    if (!rowsNameHeader(call)) return 0;
    // Say two documents with number 7 have the ids 30 and 45. Forwards from 30 this finds 45, and
    // from 45 nothing. Without a start, forwards gives 30 and backwards 45.
    const QString beyond = from == 0 ? QString() : sql(" And FactorId%c%n", next ? ">" : "<", from);
    return CleanTextToInt64(
        call.query().ExecSQLScaler(sql("Select Top 1 FactorId From %c Where FactorNum=%n%c And %c Order By FactorId %c",
                                       call.form.BaseTable, number, beyond, documents, next ? "Asc" : "Desc"),
                                   "FactorId"));
}

// Walks by number and, within a number, by id. With 7 (id 30), 7 (id 45) and 8 (id 50), next leads
// from the first 7 to the second and then to 8. Going back visits them in reverse, since idOf()
// then begins with the highest id.
Place neighbourOf(DocumentCall& call, const Place& place, bool next, const QString& condition) {
    const QString documents = documentCondition(call, condition);
    // Documents with the same number come first. The search by number below looks strictly beyond
    // it and would pass them over.
    if (place.id != 0)
        if (const qint64 twin = idOf(call, place.number, place.id, next, documents)) return {place.number, twin};
    const QString number = call.query().ExecSQLScaler(
        sql("Select Top 1 FactorNum From %c Where (FactorNum%c%n) And %c Order By FactorNum %c", call.form.BaseTable,
            next ? ">" : "<", place.number, documents, next ? "Asc" : "Desc"),
        "FactorNum");
    return {number, number.isEmpty() ? 0 : idOf(call, number, 0, next, documents)};
}

// Shows a document, or the nearest one behind it that no colleague has on his screen, and returns the number on show.
// The user is told of each document that is passed over. `next`: false goes backwards.
QString showOrNext(DocumentCall& call, Place place, bool next, const QString& condition) {
    // The lock variable is read after each load, so a document has to be loaded before it is known
    // whether a colleague has it.
    QString shown = show(call, call.p1, place, condition);
    // `place` moves on within the condition, so each step starts from the document just passed
    // over and the loop can't return to it. If none is left, the loop ends with the last one
    // tried, and its number is returned.
    while (call.value("Variable.FactorLockTmp") == u"1" &&
           !(place = neighbourOf(call, place, next, condition)).number.isEmpty())
        shown = show(call, call.p1, place, condition);
    return shown;
}

struct EdgeRule {
    bool last = false;
    int question = discardText;
};

void showEdge(DocumentCall& call, const EdgeRule& rule) {
    const QString condition = conditionOf(call);
    // The question comes before any search, so a user who declines keeps his document and the
    // result stays as it was.
    if (!mayDiscard(call, messageText(rule.question), call.p1)) return;
    const QString documents = documentCondition(call, condition);
    const QString number =
        call.query().ExecSQLScaler(sql("Select Top 1 %c From %c Where %c Order By %c %c", call.p1, call.form.BaseTable,
                                       documents, call.p1, rule.last ? "Desc" : "Asc"),
                                   call.p1);
    // Without a document that meets the condition, the window and the result stay unchanged.
    if (number.isEmpty()) return;
    // idOf() searches by FactorNum, so for another field the id stays unknown. For the last
    // document it searches backwards and finds the highest id among equal numbers.
    const qint64 id = sameName(call.p1, u"FactorNum") ? idOf(call, number, 0, !rule.last, documents) : 0;
    // The direction leads away from the edge: if the first document is locked the next is tried,
    // and if the last is locked the one before it.
    call.result = showOrNext(call, {number, id}, !rule.last, condition);
}

struct NeighbourRule {
    bool next = false;
    // without a next (or previous) document the script stops; false: the present document's number is loaded again
    bool stopsAtEnd = false;
};

void showNeighbour(DocumentCall& call, const NeighbourRule& rule) {
    const QString condition = conditionOf(call);
    if (!mayDiscard(call, rule.next ? beforeNext : beforePrior, call.p1)) return;
    // A new document has no stored id to start from. With 0, neighbourOf() goes by the number
    // alone: beside a new 12, previous looks for the highest number below 12.
    const bool isStored = call.state.FactorMode == FmEditMode;
    const Place onShow{QString::number(call.state.MasterNum),
                       isStored ? CleanTextToInt64(call.header(u"FactorId")) : 0},
        neighbour = neighbourOf(call, onShow, rule.next, condition);
    // The script is stopped without a load, so the present document stays on show as it is.
    if (neighbour.number.isEmpty() && rule.stopsAtEnd) return call.stop();
    if (neighbour.number.isEmpty())
        show(call, call.p1, onShow, condition);
    else
        showOrNext(call, neighbour, rule.next, condition);
}

struct TypedRule {
    // an empty number begins a new document; false: the field's former number is loaded again
    bool emptyBeginsNew = true;
};

void showTyped(DocumentCall& call, const TypedRule& rule) {
    const NumberField field(call.p1);
    const QString condition = conditionOf(call);
    // The field already holds the typed number while the old document is still on show. If the
    // user keeps that document, its number has to return, or header and document would disagree.
    if (!mayDiscard(call, beforeLoad, field.name)) return takeNumberBack(call, field.name);
    // A form whose header lacks the field has nothing to load, and the command ends without a
    // message.
    if (!call.hasHeader(field.name)) return;
    QString number = call.header(field.name);
    // The limit isn't tested on this way, unlike in beginNew(). The result isn't set either.
    if (number.isEmpty() && rule.emptyBeginsNew) {
        NewDocument(call, field.name, condition);
        return;
    }
    // Falls back to the number on show, so emptying the field loads the same document again.
    if (number.isEmpty()) number = QString::number(call.state.MasterNum);
    // A refused number is replaced by the limit: with "FactorNum^<500" a typed 620 loads document
    // 500.
    const bool refused = field.refuses(CleanTextToInt64(number));
    // Only the number is typed, so the id stays 0 and LoadMaster() gets no particular document
    // among those with equal numbers from here.
    call.result = show(call, field.name, {refused ? field.bound() : number}, condition);
    // The script is abandoned after the load, so that the window no longer shows the refused
    // number by then.
    if (refused) call.abandon();
}

void copyDocument(DocumentCall& call) {
    // A dot tells the two forms of the parameter apart: "FactorNum" is a header field,
    // "Variable.FactorNum" the name of a value. In the second form, the part behind the dot is the
    // field by which the source is searched.
    const bool namesValue = call.p1.contains(u'.');
    if (!mayDiscard(call, beforeCopy, call.p1.section(u'.', -1))) return takeNumberBack(call, call.p1);
    const QString number = namesValue ? call.value(call.p1).trimmed() : call.header(call.p1);
    // An empty value stops the script, as there is no source to copy. An empty header field is
    // passed on to LoadHavaleh() as it is.
    if (namesValue && number.isEmpty()) return call.stop();
    const QString field = namesValue ? call.p1.section(u'.', 1) : call.p1;
    // The condition is p3 here and not p2, so conditionOf() doesn't fit.
    call.result =
        QString::number(LoadHavaleh(call, field, number, ResolveFormTokensInSql(call.form, call.p3.trimmed())));
}

// Several commands are listed twice under one name, once for In::Document and once for these
// windows. The entries differ in their rules, such as the question asked or what happens at the
// last document, so a change to one leaves the other as it was.
constexpr In others = In::Document2 | In::QuickSale;
constexpr const char* byField = "number field; condition";

}  // namespace

extern const Commands documentNavigationCommands = {
    {"NewMaster", In::Documents, "number field[^<limit or ^>limit]; condition",
     "Begins a new document with the next free number", beginNew},
    {"NewMasterCard", In::Document, "number field[^<limit or ^>limit]; condition",
     "Begins a new document with the next free number, unless the header's F29 holds a card",
     [](DocumentCall& call) {
         // With a card in F29 nothing happens at all: no question, no new number, and the present
         // document stays.
         if (call.header(u"F29").isEmpty()) beginNew(call);
     }},
    {"FirstMaster", In::Document, byField, "Shows the year's first document; the result is its number",
     with(showEdge, {})},
    {"FirstMaster", others, byField, "Shows the year's first document; the result is its number",
     with(showEdge, {.question = discardTextOfSales})},
    {"LastMaster", In::Document, byField, "Shows the year's last document; the result is its number",
     with(showEdge, {.last = true})},
    {"LastMaster", others, byField, "Shows the year's last document; the result is its number",
     with(showEdge, {.last = true, .question = discardTextOfSales})},
    {"NextMaster", In::Document, byField, "Shows the next document of the year", with(showNeighbour, {.next = true})},
    {"NextMaster", others, byField, "Shows the next document of the year; without one the script stops",
     with(showNeighbour, {.next = true, .stopsAtEnd = true})},
    {"PriorMaster", In::Document, byField, "Shows the previous document of the year", with(showNeighbour, {})},
    {"PriorMaster", others, byField, "Shows the previous document of the year; without one the script stops",
     with(showNeighbour, {.stopsAtEnd = true})},
    {"LoadMaster", In::FullDocuments, "number field[^<limit or ^>limit]; condition",
     "Shows the document whose number the field holds; an empty field begins a new one", with(showTyped, {})},
    {"LoadMaster", In::QuickSale, byField, "Shows the document whose number the field holds, else the same one again",
     with(showTyped, {.emptyBeginsNew = false})},
    {"LoadMaster1", In::Document2, byField, "Shows the document whose number the field holds, else the same one again",
     with(showTyped, {.emptyBeginsNew = false})},
    {"LoadHavaleh", In::Documents, "number field, or a value name; (unused); condition of the source",
     "Copies header and rows of another document into this one, which keeps its number", copyDocument},
};
