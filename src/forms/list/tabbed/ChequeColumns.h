// What the numbered fields of cheques and cash records mean, and the grids that show them.
#pragma once

#include <QString>

#include <array>

class GridTable;

// The fields of one side: code and name of the detail account, code and name of the account.
using Party = std::array<const char*, 4>;
inline constexpr Party firstParty{"F2", "F3", "F4", "F5"}, secondParty{"F22", "F23", "F11", "F12"};
inline constexpr Party originParty{"F24", "F25", "F26", "F27"};  // of the cheque's first operation

inline constexpr int hasChequeParts = 1, hasPettyCashLines = 2;                    // F29
inline constexpr QStringView editedMark = u"اصلاح شده", deletedMark = u"حذف شده";  // VazFlag, as it is stored

enum class HistoryLayout { None, Received, Issued, PettyCash };
void setHistoryColumns(GridTable& grid, HistoryLayout layout);
void setPartColumns(GridTable& grid, const Party& party);
