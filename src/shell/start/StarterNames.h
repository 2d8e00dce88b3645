// The starter data are Persian. Whoever begins in another language gets its accounts, goods, units and store named in
// that one, from the captions "Names" of the main catalog.
#pragma once

namespace sqlserver {
class Connection;
}

void nameStarterData(sqlserver::Connection& company);  // in the language of the session
