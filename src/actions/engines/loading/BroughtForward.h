// The rows above the loaded ones: what lies before the filter's period, summed up. Scripts only say what the next load
// shall sum up.
#pragma once

#include "toolkit/query/DualList.h"
#include "toolkit/table/GridTable.h"

class TFormInfo;

struct BroughtForward {                          // a part of the window's state
    int Flag2Here = 0;                           // 0 none, 1 debit and credit, 2 goods in less goods out
    int Flag2HereAfg = 0, Flag2HereAfg2 = 0;     // 1: in the filter's currency; the balance of each currency
    QString BedField2H, BesField2H, BedField3H;  // are summed
    QString TedField2H, FiField2H, TedField3H;   // take the three differences of goods
    QString SharhField, SharhValue, DateField;   // the row's note, and where the period's first day goes
    QString SelectThen1, SelectThen2;            // conditions of incoming and outgoing rows
};

inline constexpr const char* forwardItems =
    "debit field, credit field, note column:note[|English|Arabic][, date column]";
void readForwardItems(const QString& items, BroughtForward& forward);
void readForwardNote(const QString& item, BroughtForward& forward);  // "column:note[|English|Arabic]"

// How far a load goes into currencies; of the sums that were asked for, the one that goes furthest is shown.
enum class Currencies { Together, OfFilter, Each };

struct ForwardRule {
    Currencies currencies = Currencies::Together;
    QStringList narrowedBy = {};  // the script's conditions: what they leave out mustn't come in by the sums
    bool tagged = true;           // with broughtForwardTag in the column "Tag"
};
inline constexpr QStringView broughtForwardTag = u"9999";

using ForwardRows = std::vector<TDualList>;  // cells by display name
ForwardRows forwardRows(BroughtForward& forward, const TFormInfo& form, const ForwardRule& rule);
int writeForwardRows(GridTable& table, const ForwardRows& rows);  // from row 1 on; answers how many there are
