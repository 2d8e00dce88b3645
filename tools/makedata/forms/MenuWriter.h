// Menus, keys and buttons of a form: rows of MenuDesign.
#pragma once

#include "Captions.h"
#include "FormContext.h"

class MenuWriter {
public:
    explicit MenuWriter(sqlserver::Connection& main)
        : m_menu(main, QStringLiteral("MenuDesign"), {}), m_captions(main) {}

    void write(FormContext& form, const std::vector<SourceLine>& menu, const std::vector<SourceLine>& keys);

private:
    TableWriter m_menu;
    Captions m_captions;
    int m_count = 0;  // entries of the form so far

    void writeEntries(FormContext& form, const std::vector<SourceLine>& lines, int menuType, int parent);
    ColumnValues entryOf(FormContext& form, const SourceLine& line, int& code);
};
