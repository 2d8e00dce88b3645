// What the user changes of a grid's columns while its window is open: widths, fonts and colours, the order. It goes
// back into the definition when the window closes.
#pragma once

#include "session/Texts.h"

#include <vector>

class FormFrame;
class TZyColumn;

class ColumnLook {
public:
    explicit ColumnLook(FormFrame& window) : m_window(window) {}

    void addButton(const Phrase& hint,
                   const Phrase& instruction);  // while it is down, titles are clicked for their look
    bool takesClick(TZyColumn& column);         // false: the click on the title sorts
    void begin();                               // the columns are as they are stored
    void store(bool sorted);

private:
    std::vector<int> widths() const;

    FormFrame& m_window;
    std::vector<int> m_widths;
    bool m_choosing = false, m_changed = false;
};
