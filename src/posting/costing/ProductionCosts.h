// What was made costs what its materials do, and the work: also when their price is agreed, corrected or taken back
// weeks later, and also where the product is the material of another one. Each document that brings goods tells which
// of them came on another day, in another quantity or at another price than before; of the productions since, those
// that used them are costed anew.
//
// Part of the save or deletion, in its transaction, so that nobody ever finds one without the other.
#pragma once

#include "toolkit/values/Amount.h"

#include <QStringList>

#include <map>
#include <vector>

class TFormInfo;

class ProductionCosts {
public:
    // Before the document changes. `document`: a condition on its header; empty: a new one.
    ProductionCosts(const TFormInfo& form, const QString& document);
    void follow(qint64 newId = 0);  // behind the change

    // Opening stock that the old year renews, and goods that are joined under one code, change what was made without a
    // document of their own. Such productions are marked, and followed in the year that is open: those of another year
    // wait for whoever opens it next.
    static QString marking(const QString& productions);  // the statement; `productions`: a condition on headers
    static void followMarked();

private:
    using Days = std::map<QString, QString>;  // since when an item is another one than before
    ProductionCosts() : m_isProduction(false), m_follows(true) {}

    struct Arrivals {
        QString firstDay;
        QStringList rows;
    };
    using ArrivalsByItem = std::map<QString, Arrivals>;

    struct Use {  // of an item in a production
        QString item, production, day;
        int row = 0;
        Amount count, cost;
    };

    static ArrivalsByItem arrivalsIn(const QStringList& documents);
    static std::vector<Use> usesOf(const QString& condition);
    void costOwn(const QString& production);
    void lookAt(const Days& changed);
    void goOn();
    QString takeNext();
    QStringList costAnew(const std::vector<Use>& uses);
    void sumUp(const QStringList& productions);
    void noteCards(const Days& products);
    void remindOfMaterials();

    const bool m_isProduction, m_follows;
    QStringList m_documents, m_costed;
    ArrivalsByItem m_before;
    Days m_open;                         // items whose productions are still to be looked at
    std::map<QString, int> m_place;      // materials stand before what is made of them
    std::map<QString, QString> m_cards;  // products, with what their cards have followed until now
};
