// The new year may have counted its goods before a mistake of the old one is corrected. What the opening stock then
// changes by lay on the shelf already: the first count that had found it too much or too little knows it now, and finds
// it no more. What none had found came or left behind the counts, and moves the stock.
#pragma once

#include "sqlserver/Connection.h"
#include "toolkit/values/Amount.h"

#include <map>

class CountedOpening {
public:
    CountedOpening(sqlserver::Connection& newBooks, const QString& year);  // before the opening stock is renewed

    void tellCounts();  // once it is

private:
    using Quantities = std::map<QString, std::map<QString, Amount>>;  // by item and store
    Quantities carried() const;

    sqlserver::Connection& m_books;
    const QString m_year;
    const Quantities m_before;
};
