// A search box takes rows out of a list. A command sees only the rows on show, so it would lose those or their changes.
#pragma once

#include "actions/Call.h"

class Column;

inline constexpr QStringView listStaysOpen = u"0957";  // as the result of its close event

enum class NeededRows { All, Changed };  // a tick is a change

class NarrowingWindow {
public:
    virtual ~NarrowingWindow() = default;
    virtual bool keepsAside(NeededRows rows) const = 0;
    virtual QStringList wholeColumn(int index) const = 0;
};

// False: the user was told, the script is stopped, and a list that was closing stays open.
bool showsRows(const Call& call, NeededRows rows);

// The texts of a column of the grid, with those that are put aside in their places.
QStringList wholeColumn(const Call& call, const Column& column);
