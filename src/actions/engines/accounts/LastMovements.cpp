/*
 * Picks from a query of cheque movements the last one of each cheque, and lists it if it fits the
 * wanted place and state. The records must arrive with a cheque's movements side by side and the
 * latest at the end, since neighbours are compared and nothing is sorted here. One Movement object
 * serves the whole pass: it refers to the query, so moving the query changes what it tells.
 */
#include "actions/engines/accounts/LastMovements.h"

#include "catalog/FormInfo.h"
#include "session/Session.h"

namespace {

// The last movement of a cheque.
struct Movement {
    // Both are references, so the query and the rules must outlive this object. The placeholders
    // below are looked up once, when it is made.
    const TZyQuery& record;
    const ChequeChoice& rules;
    const QString cashBox = placeholderNamed(u"AsnadDNS"), banks = placeholderNamed(u"AsnadD");
    const QString bouncedAccount = placeholderNamed(u"AsnadB");
    const QString today = rules.duesByWorkingDate ? session().WorkingDate : placeholderNamed(u"Date");

    bool is(QStringView kind) const { return record.text(u"Atype").trimmed() == kind; }
    bool inHand() const { return record.text(u"SubjectCode") == cashBox; }
    bool bounced() const { return record.text(u"SubjectCode") == bouncedAccount; }
    // Compares text, which orders dates rightly if both have the same fixed width and begin with
    // the year. A cheque due today counts as due.
    bool due() const { return record.text(u"F10") <= today; }
    bool atBank() const {
        const QString parent = record.text(u"ParentCode");
        return rules.bankIsParentItself ? parent == banks : parent.startsWith(banks);
    }
};

struct ChequeState {
    QStringView name;
    bool (*holds)(const Movement&);
    bool issuedOnly = false;  // only issued cheques know this name; for received ones it limits nothing
};

using M = const Movement&;
// ExeAsnadMoavaghSN leaves out due cheques only under duesByWorkingDate; without that rule a due
// cheque in hand or at a bank is listed too. The tests capture nothing, so they fit plain function
// pointers.
constexpr ChequeState chequeStates[] = {
    {u"ExeAsnadMoavagh", [](M last) { return last.bounced() || last.inHand() || last.atBank(); }},
    {u"ExeAsnadMoavaghSS", [](M last) { return last.due() && (last.inHand() || last.atBank()); }},
    {u"ExeAsnadMoavaghSN",
     [](M last) { return !(last.rules.duesByWorkingDate && last.due()) && (last.inHand() || last.atBank()); }},
    {u"ExeAsnadMoavagh1", [](M last) { return last.bounced() || last.inHand(); }},
    {u"ExeAsnadDNS", [](M last) { return last.inHand(); }},
    {u"ExeAsnadDNB", [](M last) { return !last.inHand() && last.atBank(); }},
    {u"ExeAsnadVN", [](M last) { return last.is(u"17"); }},
    {u"ExeKharj", [](M last) { return last.is(u"6"); }},
    {u"ExeKharjSN", [](M last) { return last.is(u"6") && last.due(); }},
    {u"ExeBargasht", [](M last) { return last.bounced(); }},
    {u"ExeEsterdad", [](M last) { return last.is(u"7"); }},
    {u"ExeEbtal", [](M last) { return last.is(u"71"); }},
    {u"ExePasShod", [](M last) { return !last.is(u"20") && !last.is(u"19") && !last.is(u"7"); }, true},
    {u"ExePasShod1", [](M last) { return last.is(u"20"); }, true},
};

bool isListed(const ChequeChoice& choice, const Movement& last) {
    if (!choice.place.isEmpty() && last.record.text(choice.placeField).trimmed() != choice.place) return false;
    const auto wanted = std::ranges::find(chequeStates, QStringView(choice.state).trimmed(), &ChequeState::name);
    // A state that isn't in the table limits nothing.
    return wanted == std::end(chequeStates) || (wanted->issuedOnly && !choice.issued) || wanted->holds(last);
}

// Neighbouring records with equal values in these fields are taken as the same cheque.
std::vector<int> keyFields(const TZyQuery& query, bool issued) {
    std::vector<int> fields;
    for (const QString& name :
         issued ? QStringList{"F4", "F8", "Bestankar"} : QStringList{"F8", "F9", "F10", "Bedehkar"})
        fields.push_back(query.fieldIndex(name));
    return fields;
}

}  // namespace

std::vector<int> lastMovements(TZyQuery& query, const ChequeChoice& choice) {
    const int count = query.recordCount();
    const std::vector<int> key = keyFields(query, choice.issued);
    const auto sameAsNext = [&](int record) {
        return record + 1 < count && std::ranges::all_of(key, [&](int field) {
                   return query.rows().text(record, field).trimmed() == query.rows().text(record + 1, field).trimmed();
               });
    };

    std::vector<int> listed;
    const Movement last{query, choice};
    // Runs from the end, so the answer is in descending order. With cheques A, A, B, B, B the
    // records 4 and 1 end a cheque and are tested.
    for (int record = count - 1; record >= 0; --record) {
        // The query counts its records from 1, while this loop and the answer count from 0.
        query.setRecNo(record + 1);
        if (!sameAsNext(record) && isListed(choice, last)) listed.push_back(record);
    }
    return listed;
}
