// Costs of products follow the prices of their materials, even if a price is corrected weeks later. When a document is
// saved or deleted, productions that used its goods are costed anew, in the same transaction. Goods that it takes
// count, too: by first in, first out a deleted sale or production gives back units that the next production takes.
#pragma once

#include "toolkit/values/Amount.h"

#include <QStringList>

#include <map>
#include <vector>

class TFormInfo;

class ProductionCosts {
public:
    // Notes the document's goods before the document changes. `document`: SQL condition on the stored header; "": the
    // document is new.
    ProductionCosts(const TFormInfo& form, const QString& document);
    // After the change, costs a saved production itself, and all productions that the change affects. `newId`: the
    // saved document; 0: it was deleted.
    void follow(qint64 newId = 0);
    // Names the final productions that follow() has costed anew, with their cost before and now; "": none, or the user
    // may not see productions. Whoever commits the change tells him, since nobody looks at a final paper again.
    QString changedFinals() const;

    // SQL statement that marks productions whose materials may cost something else now, though no document was saved,
    // for example because the opening stock was carried over again, or two items were joined. `productions`: SQL
    // condition on their headers.
    static QString marking(const QString& productions);
    // If productions of the year that the user works in are marked, costs all of that year anew.
    static void followMarked();

private:
    // items, each with the day since which its cost may have changed; "": since the year began
    using Days = std::map<QString, QString>;
    ProductionCosts() : m_isProduction(false), m_follows(true) {}

    struct Arrivals {
        QString firstDay;
        QStringList rows;
    };
    using ArrivalsByItem = std::map<QString, Arrivals>;

    // An item's units that a document moves without a price of their own. `count` is below 0 if they leave the stock,
    // as by a sale, and above 0 if customers return them.
    struct Issue {
        QString day;
        Amount count;
        int kind = 0;
        qint64 number = 0;
        bool isBehind(qint64 production) const;
        bool operator==(const Issue&) const = default;
    };
    using IssuesByItem = std::map<QString, Issue>;

    struct Use {  // use of a material in a production
        QString item, production, day;
        int row = 0;
        Amount count, cost;
    };

    static ArrivalsByItem arrivalsIn(const QStringList& documents);
    static IssuesByItem issuesIn(const QStringList& documents);
    static std::vector<Use> usesOf(const QString& condition);
    void costOwn(const QString& production);
    void lookAt(const Days& changed);
    void lookBehind(const IssuesByItem& now);
    void goOn();
    void noteFinals(const QString& ids);
    QString takeNext();
    QStringList costAnew(const std::vector<Use>& uses);
    void sumUp(const QStringList& productions);
    void noteCards(const Days& products);
    void remindOfMaterials();

    const bool m_isProduction, m_follows;
    QStringList m_documents;
    QStringList m_mayLack;  // ids of productions that get a reminder if a material is still to be bought
    ArrivalsByItem m_before;
    IssuesByItem m_issuedBefore;
    std::map<QString, Amount> m_finals;  // former cost of each final production that has another one now, by FactorId
    Days m_open;                         // materials, each with the first day whose uses are still to be costed
    std::map<QString, int> m_place;  // places of items in the order of costing: materials come before their products
    // Products whose price (M2) may change, each with what the view NewestArrival said before the change.
    std::map<QString, QString> m_cards;
};
