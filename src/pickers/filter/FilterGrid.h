// The filter over the rows that a grid already holds: it hides those that don't pass. A window keeps one for its grid,
// so the dialog opens with the rules in force.
#pragma once

#include "pickers/filter/FilterRules.h"

class TFrmFilterGrid {
public:
    bool ShowForm(GridTable& grid);  // modal; true when confirmed and applied
    // Again after sorting or loading: the mark "hidden" stays at its place when rows move. Nothing without rules.
    void apply(GridTable& grid) const;
    void forget() { m_rules.clear(); }
    QString words(const GridTable& grid) const;  // "" without rules

private:
    void hideRows(GridTable& grid) const;

    QList<FilterRule> m_rules;
};
