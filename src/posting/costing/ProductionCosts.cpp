#include "posting/costing/ProductionCosts.h"

#include "catalog/BookLanguage.h"
#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "catalog/DocumentKinds.h"
#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "posting/Reminders.h"
#include "posting/costing/MovementReader.h"
#include "posting/costing/StockValue.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <algorithm>
#include <functional>

namespace {

// Statements are few and long, since a server in the network may be slow to answer.
constexpr int productionsPerStatement = 500, statementsTogether = 100;

QString ofYear(const QString& condition) {
    return sql("SanadYear=%n And %c", session().ActiveYear, condition);
}

QString quotedCodes(const std::map<QString, QString>& items) {
    QStringList codes;
    for (const auto& [item, day] : items) codes << sql("%s", item);
    return codes.join(u',');
}

void eachPart(const QStringList& productions, const std::function<void(const QString& ids)>& work) {
    for (qsizetype first = 0; first < productions.size(); first += productionsPerStatement)
        work(productions.mid(first, productionsPerStatement).join(u','));
}

void earliest(std::map<QString, QString>& days, const QString& item, const QString& day) {
    QString& known = days.try_emplace(item, day).first->second;
    known = std::min(known, day);
}

// First day whose productions may cost something else after a changed arrival on `day`. It is an earlier day if goods
// left before they came in, or came in before any purchase, such as surplus from a stock count: they cost as much as
// the arrival that follows.
QString openSince(const QString& item, const QString& day) {
    QString since;
    Amount stock;
    bool hasCome = false;
    for (TZyQuery days =
             companyRecords(sql("Select FactorDate,Sum(FCountSign),Max(Case When AType In (%c) Then 1 Else 0 End) From "
                                "FactorRow Where %c Group By FactorDate Order By FactorDate",
                                arrivalKinds.codes(), ofYear(sql("MaterialCode=%s And FactorDate<%s", item, day))));
         !days.atEnd(); days.next()) {
        stock += amountOrZero(days.text(1)).rounded(6);
        hasCome |= days.text(2) == u"1";
        if (hasCome && stock >= Amount())
            since.clear();
        else if (since.isEmpty())
            since = days.text(0);
    }
    return since.isEmpty() ? day : since;
}

QString newestArrival(const QString& product) {
    return companyRecords(sql("Select Arrival From NewestArrival Where %c", ofYear(sql("MaterialCode=%s", product))))
        .text(0);
}

// Places of items in the order of costing, in which a product comes behind its materials. Goods that are made of each
// other, such as packed and unpacked ones, have no such order: they come as they are found.
std::map<QString, int> orderOfMaking() {
    std::map<QString, QStringList> products;
    TZyQuery made = companyRecords(
        sql("Select Distinct m.MaterialCode,p.MaterialCode From FactorRow p Join FactorRow m On m.FactorId=p.FactorId "
            "Where p.SanadYear=%n And p.SType=1 And p.AType=%n And m.AType=%n",
            session().ActiveYear, productKind, materialKind));
    for (; !made.atEnd(); made.next()) products[made.text(0).trimmed()] << made.text(1).trimmed();
    std::map<QString, int> places;
    int next = 0;
    const std::function<void(const QString&)> place = [&](const QString& item) {
        if (!places.try_emplace(item, 0).second) return;
        if (const auto found = products.find(item); found != products.end())
            for (const QString& product : found->second) place(product);
        places[item] = --next;
    };
    for (const auto& [material, ofIt] : products) place(material);
    return places;
}

}  // namespace

ProductionCosts::ProductionCosts(const TFormInfo& form, const QString& document)
    : m_isProduction(form.SType == 1 && form.AType == materialKind),
      m_follows(sameName(form.TableName, u"FactorRow") && (m_isProduction || optionIs(u"UseProduction", u"yes"))) {
    if (!m_follows || document.isEmpty()) return;
    m_documents = companyQuery().ExecSQL(sql("Select FactorId From Factor Where %c", document), "FactorId");
    m_before = arrivalsIn(m_documents);
    m_issuedBefore = issuesIn(m_documents);
    if (m_isProduction)
        for (const auto& [product, arrivals] : m_before) m_cards[product] = newestArrival(product);
}

ProductionCosts::ArrivalsByItem ProductionCosts::arrivalsIn(const QStringList& documents) {
    ArrivalsByItem arrivals;
    if (documents.isEmpty()) return arrivals;
    for (TZyQuery rows = companyRecords(
             sql("Select MaterialCode,FactorDate,AType,FCount,Fi,FiTamam,FC17,added.Extra,added.InvoiceSum From "
                 "FactorRow%c Where FactorId In (%c) And AType In (%c) Order By FacCode",
                 withInvoiceOfPurchase, documents.join(u','), batchKinds.join(u',')));
         !rows.atEnd(); rows.next()) {
        QStringList texts;
        for (int field = 1; field < 7; ++field) texts << rows.text(field);
        texts << (amountOrZero(rows.text(7)) / amountOrZero(rows.text(8))).text();
        Arrivals& ofItem = arrivals[rows.text(0).trimmed()];
        ofItem.firstDay = rows.text(1);  // the document's date, which all its rows have
        ofItem.rows << texts.join(u'\t');
    }
    return arrivals;
}

// True: the units leave after those of the production with this number on the same day. Papers of a day come in the
// order in which itemCost() reads them: by their kinds, the highest first, then by their numbers.
bool ProductionCosts::Issue::isBehind(qint64 production) const {
    return count < Amount() && (kind < materialKind || (kind == materialKind && number >= production));
}

ProductionCosts::IssuesByItem ProductionCosts::issuesIn(const QStringList& documents) {
    IssuesByItem issues;
    if (documents.isEmpty()) return issues;
    for (TZyQuery rows = companyRecords(
             sql("Select MaterialCode,Min(FactorDate),Sum(FCountSign),Max(AType),Max(FactorNum) From FactorRow Where "
                 "FactorId In (%c) And AType Not In (%c) Group By MaterialCode Having Sum(FCountSign)<>0",
                 documents.join(u','), batchKinds.join(u',')));
         !rows.atEnd(); rows.next())
        issues[rows.text(0).trimmed()] = {rows.text(1), amountOrZero(rows.text(2)).rounded(6), rows.text(3).toInt(),
                                          rows.text(4).toLongLong()};
    return issues;
}

std::vector<ProductionCosts::Use> ProductionCosts::usesOf(const QString& condition) {
    std::vector<Use> uses;
    for (TZyQuery rows = companyRecords(sql(
             "Select MaterialCode,FactorId,FactorDate,Min(FacCode),Sum(FCount),Sum(Fi*FCount) From FactorRow Where %c "
             "And AType=%n And SType=1 Group By MaterialCode,FactorId,FactorDate Order By FactorDate,FactorId",
             condition, materialKind));
         !rows.atEnd(); rows.next())
        uses.push_back({rows.text(0).trimmed(), rows.text(1), rows.text(2), rows.text(3).toInt(),
                        amountOrZero(rows.text(4)), amountOrZero(rows.text(5))});
    return uses;
}

// Notes each changed item whose change may alter the cost of productions that use it.
void ProductionCosts::lookAt(const Days& changed) {
    if (changed.empty()) return;
    for (TZyQuery used = companyRecords(
             sql("Select MaterialCode,Min(FactorDate),Max(FactorDate) From FactorRow Where %c Group By MaterialCode",
                 ofYear(sql("MaterialCode In (%c) And AType=%n", quotedCodes(changed), materialKind))));
         !used.atEnd(); used.next()) {
        const auto item = changed.find(used.text(0).trimmed());
        if (item == changed.end()) continue;
        const QString day = used.text(1) < item->second ? openSince(item->first, item->second) : item->second;
        if (used.text(2) >= day) earliest(m_open, item->first, day);
    }
}

// Notes items whose `Issue` has changed: later productions may take units of other purchases then. If no later
// production uses an item, the last production that used it may take over a changed or deleted production's reminder
// that materials are still to be bought.
void ProductionCosts::lookBehind(const IssuesByItem& now) {
    const IssuesByItem& before = m_issuedBefore;
    Days changed;
    for (const auto& [issues, others] : {std::pair(&now, &before), std::pair(&before, &now)})
        for (const auto& [item, issue] : *issues)
            if (const auto other = others->find(item); other == others->end() || other->second != issue)
                earliest(changed, item, issue.day);
    if (changed.empty()) return;
    for (TZyQuery used = companyRecords(
             sql("Select MaterialCode,Max(FactorDate),Max(FactorId),Max(FactorNum) From FactorRow Where %c Group By "
                 "MaterialCode",
                 ofYear(sql("MaterialCode In (%c) And AType=%n", quotedCodes(changed), materialKind))));
         !used.atEnd(); used.next()) {
        const auto item = changed.find(used.text(0).trimmed());
        if (item == changed.end()) continue;
        const auto leavesLast = [&](const IssuesByItem& issues) {
            const auto issue = issues.find(item->first);
            return issue == issues.end() || issue->second.isBehind(used.text(3).toLongLong());
        };
        // Units that leave after all productions of their day change none of these.
        if (leavesLast(now) && leavesLast(before) ? used.text(1) > item->second : used.text(1) >= item->second)
            earliest(m_open, item->first, item->second);
        else
            m_mayLack << used.text(2);
    }
}

QString ProductionCosts::takeNext() {
    if (m_open.size() > 1 && m_place.empty()) m_place = orderOfMaking();
    const auto placeOf = [&](const auto& item) {
        const auto found = m_place.find(item.first);
        return found == m_place.end() ? 0 : found->second;
    };
    return std::ranges::min_element(m_open, {}, placeOf)->first;
}

// Costs uses of materials anew, and returns the productions whose cost has changed. An unchanged use doesn't end the
// search, since later uses may have taken units of another purchase.
QStringList ProductionCosts::costAnew(const std::vector<Use>& uses) {
    QStringList productions, statements;
    if (uses.empty()) return productions;
    const CostingScope readsOnce(uses.back().day);
    for (const Use& use : uses) {
        const Amount unit(costOfIssue(use.item, use.day, use.count, materialKind, use.row));
        if (magnitude(unit * use.count - use.cost) < Amount(0.00005)) continue;
        statements << sql(
            "Update FactorRow Set Fi=%n,Price=Round(%n*FCount,4) Where FactorId=%n And AType=%n And MaterialCode=%s",
            unit.text(), unit.text(), use.production, materialKind, use.item);
        productions << use.production;
    }
    for (qsizetype first = 0; first < statements.size(); first += statementsTogether)
        companyQuery().RunSQL(statements.mid(first, statementsTogether).join(u'\n'));
    return productions;
}

void ProductionCosts::sumUp(const QStringList& productions) {
    eachPart(productions, [](const QString& ids) {
        companyQuery().RunSQL(
            sql("Update Factor Set SumFactor=Round((Select Sum(r.Fi*r.FCount) From FactorRow r Where "
                "r.FactorId=Factor.FactorId And r.AType=%n),%n),F36='' Where FactorId In (%c)\n"
                "Update Factor Set C6=(SumFactor+IsNull(H0,0))/NullIf(C4,0) Where FactorId In (%c)\n"
                "Update FactorRow Set Fi=(Select h.C6 From Factor h Where h.FactorId=FactorRow.FactorId),"
                "Price=(Select h.SumFactor+IsNull(h.H0,0) From Factor h Where h.FactorId=FactorRow.FactorId) "
                "Where AType=%n And FactorId In (%c)",
                materialKind, numberFormat().roundNumber, ids, ids, productKind, ids));
    });
}

// Costs the production that is being saved. Its unit cost (C6) is set to 0 first: then the production doesn't count as
// the product's newest arrival before the change, which noteCards() reads.
void ProductionCosts::costOwn(const QString& production) {
    const QString own = sql("FactorId=%n", production);
    companyQuery().RunSQL(sql("Update Factor Set C6=0 Where %c", own));
    Days products;
    for (const QString& product : companyQuery().ExecSQL(
             sql("Select MaterialCode From FactorRow Where %c And AType=%n", own, productKind), "MaterialCode"))
        products[product.trimmed()];
    noteCards(products);
    costAnew(usesOf(own));
    sumUp({production});
    // The window rounds the materials' prices in its own way, also for materials whose cost stays the same.
    companyQuery().RunSQL(sql(
        "Update FactorRow Set MaterialUnit=(Select m.M1 From Material m Where m.MaterialCode=FactorRow.MaterialCode) "
        "Where %c And AType=%n\nUpdate FactorRow Set Price=Round(Fi*FCount,4) Where %c And AType=%n",
        own, productKind, own, materialKind));
}

void ProductionCosts::noteCards(const Days& products) {
    for (const auto& [product, day] : products)
        if (!m_cards.contains(product)) m_cards[product] = newestArrival(product);
}

void ProductionCosts::follow(qint64 newId) {
    if (!m_follows) return;
    const QString id = QString::number(newId);
    if (newId != 0 && !m_documents.contains(id)) m_documents << id;
    if (m_isProduction && newId != 0) {
        costOwn(id);
        m_mayLack << id;
    }

    Days changed;
    const ArrivalsByItem &before = m_before, now = arrivalsIn(m_documents);
    for (const auto& [arrivals, others] : {std::pair(&now, &before), std::pair(&before, &now)})
        for (const auto& [item, ofItem] : *arrivals)
            if (const auto other = others->find(item); other == others->end() || other->second.rows != ofItem.rows)
                earliest(changed, item, ofItem.firstDay);
    lookAt(changed);
    lookBehind(issuesIn(m_documents));
    const bool hasCosted = m_isProduction || !m_open.empty();
    goOn();
    if (hasCosted) remindOfMaterials();
}

// Opens reminders of productions whose materials are still to be bought, and settles reminders that are done. Besides a
// saved production, only the newest production with each item gets a reminder: it is the first to lack the units.
void ProductionCosts::remindOfMaterials() {
    companyQuery().RunSQL(sql("Exec RemindOfMaterials %s,%n", u',' + m_mayLack.join(u',') + u',', booksLanguage()));
    ++changedReminders;
}

void ProductionCosts::goOn() {
    // How often an item may come up again for the same day or an earlier one. Goods that are made of each other on one
    // day would be costed anew for ever.
    constexpr int mostReturns = 20;
    std::map<QString, std::pair<QString, int>> seen;
    while (!m_open.empty()) {
        const QString item = takeNext(), day = m_open[item];
        m_open.erase(item);
        const auto [known, isNew] = seen.try_emplace(item, day, 0);
        if (!isNew && day <= known->second.first && ++known->second.second > mostReturns) continue;
        known->second.first = day;
        const std::vector<Use> uses = usesOf(ofYear(sql("MaterialCode=%s And FactorDate>=%s", item, day)));
        if (!uses.empty()) m_mayLack << uses.back().production;
        const QStringList productions = costAnew(uses);
        if (productions.isEmpty()) continue;
        Days products;
        eachPart(productions, [&](const QString& ids) {
            noteFinals(ids);
            for (TZyQuery made =
                     companyRecords(sql("Select MaterialCode,Min(FactorDate) From FactorRow Where FactorId In "
                                        "(%c) And AType=%n Group By MaterialCode",
                                        ids, productKind));
                 !made.atEnd(); made.next())
                earliest(products, made.text(0).trimmed(), made.text(1));
        });
        noteCards(products);
        sumUp(productions);
        lookAt(products);
    }
    for (const auto& [product, arrival] : m_cards)
        companyQuery().RunSQL(sql("Exec PriceProduct %n,%s,%s", session().ActiveYear, product, arrival));
}

void ProductionCosts::noteFinals(const QString& ids) {
    for (TZyQuery finals =
             companyRecords(sql("Select FactorId,SumFactor From Factor Where FactorKind=1 And FactorId In (%c)", ids));
         !finals.atEnd(); finals.next())
        m_finals.try_emplace(finals.text(0), amountOrZero(finals.text(1)));
}

QString ProductionCosts::changedFinals() const {
    static constexpr Phrase changed{u"تولید %1 قطعی است و بهای آن از %2 به %3 رسید",
                                    u"Production %1 is final, and costs %3 now, not %2",
                                    u"الإنتاج %1 نهائي، وصارت تكلفته %3 بدلا من %2"};
    constexpr qsizetype mostNamed = 3;
    if (m_finals.empty() || !DmLocal().GetUserAccess(definitionId(QStringLiteral("Production"))).CanView) return {};
    QStringList ids, lines;
    for (const auto& [id, before] : m_finals) ids << id;
    for (TZyQuery now = companyRecords(
             sql("Select FactorId,FactorNum,SumFactor From Factor Where FactorId In (%c) Order By FactorDate,FactorId",
                 ids.join(u',')));
         !now.atEnd(); now.next()) {
        const Amount before = m_finals.at(now.text(0)), cost = amountOrZero(now.text(2));
        if (cost != before)
            lines << changed.text().arg(now.text(1), FormatThousands(before.text()), FormatThousands(cost.text()));
    }
    const qsizetype unnamed = lines.size() - mostNamed;
    return lines.mid(0, mostNamed).join(u'\n') + (unnamed > 0 ? QStringLiteral("\n+ %1").arg(unnamed) : QString());
}

QString ProductionCosts::marking(const QString& productions) {
    return sql("Update Factor Set F36='-' Where SType=1 And AType=%n And %c", materialKind, productions);
}

void ProductionCosts::followMarked() {
    const QString marked = ofYear(sql("SType=1 And AType=%n And F36='-'", materialKind));
    if (!optionIs(u"UseProduction", u"yes") ||
        companyQuery().ExecSQL("Select Top 1 FactorId From Factor Where " + marked) == 0)
        return;
    sqlserver::Transaction transaction(*companyQuery().connection());
    ProductionCosts costs;
    Days all;
    for (const QString& item : companyQuery().ExecSQL(sql("Select Distinct MaterialCode From FactorRow Where %c",
                                                          ofYear(sql("SType=1 And AType=%n", materialKind))),
                                                      "MaterialCode"))
        all[item.trimmed()];
    costs.lookAt(all);
    costs.goOn();
    costs.remindOfMaterials();
    companyQuery().RunSQL("Update Factor Set F36='' Where " + marked);
    transaction.commit();
}
