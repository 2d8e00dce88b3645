// How wide words are in the font of their column. A list that breaks its texts into lines measures all of them before
// it is seen, and the same words stand in most of its rows: finding one again takes a fraction of shaping it.
#pragma once

#include "toolkit/table/ZyColumn.h"

#include <QFontMetrics>
#include <QHash>

class WordWidths {
public:
    int of(const TZyColumn& column, QStringView word);

private:
    struct Known {  // widths of words in a column, valid as long as its font stays
        FontSpec font;
        TLanguage columnLanguage = LaParent;
        int language = -1;
        bool isFigure = false;
        QFontMetrics metrics{QFont()};
        QHash<QString, int> widths;
    };
    Known& knownOf(const TZyColumn& column);

    std::vector<Known> m_columns;  // by column index
};
