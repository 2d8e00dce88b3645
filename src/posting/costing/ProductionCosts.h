// Costs of products follow the prices of their materials, even if a price is corrected weeks later, or a product is
// itself a material. A document tells which goods have another day, quantity or price than before, and later productions
// with these goods are costed anew. That holds for goods that leave, too: by first in, first out a deleted production or
// sale gives back its units, and the next production takes them.
//
// Productions are costed in the transaction that saves or deletes the document, so that goods and costs always fit.
#pragma once

#include "toolkit/values/Amount.h"

#include <QStringList>

#include <map>
#include <vector>

class TFormInfo;

class ProductionCosts {
public:
    // Notes the document's goods before the document changes. `document`: SQL condition on its header; empty: a new
    // document.
    ProductionCosts(const TFormInfo& form, const QString& document);
    void follow(qint64 newId = 0);  // costs productions anew, after the change

    // Marks productions whose materials changed without a document: opening stock that the old year renews, and goods
    // that are joined under one code. Marked productions of the open year are costed anew; those of another year wait
    // until somebody opens that year.
    static QString marking(const QString& productions);  // SQL statement; `productions`: condition on headers
    static void followMarked();

private:
    using Days = std::map<QString, QString>;  // changed items, with the first day of the change
    ProductionCosts() : m_isProduction(false), m_follows(true) {}

    struct Arrivals {
        QString firstDay;
        QStringList rows;
    };
    using ArrivalsByItem = std::map<QString, Arrivals>;

    struct Issue {  // units without a price of their own: they leave, or come back from a customer
        QString day;
        Amount count;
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
    QString takeNext();
    QStringList costAnew(const std::vector<Use>& uses);
    void sumUp(const QStringList& productions);
    void noteCards(const Days& products);
    void remindOfMaterials();  // adds reminders of what was costed, and settles others

    const bool m_isProduction, m_follows;
    QStringList m_documents;
    QStringList m_mayLack;  // productions that get a reminder if their materials are still to be bought
    ArrivalsByItem m_before;
    IssuesByItem m_issuedBefore;
    Days m_open;                         // items whose productions are still to be looked at
    std::map<QString, int> m_place;      // order of costing: materials before their products
    std::map<QString, QString> m_cards;  // products, with the newest arrival that their price followed
};
