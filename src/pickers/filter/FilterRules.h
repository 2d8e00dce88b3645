// Free conditions as rows of column, comparison and value, joined by And or Or; And binds first. The same rows give a
// statement's condition, its words, and a test of the rows of a grid.
#pragma once

#include "pickers/filter/FilterField.h"
#include "session/Texts.h"

enum class Comparison { Contains, Equal, NotEqual, Greater, AtLeast, Less, AtMost, StartsWith, Lacks, Empty, NotEmpty };
inline constexpr int comparisonCount = 11;
QString comparisonName(Comparison comparison);
bool needsValue(Comparison comparison);

struct FilterRule {
    QString column;
    Comparison comparison = Comparison::Equal;
    QString value = {};
    bool orBefore = false;  // joined to the row above by Or
    bool operator==(const FilterRule&) const = default;
};

struct RuleColumn {
    QString name, title;
    FilterValue value = FilterValue::Text;
    QStringList choiceNames = {}, choiceValues = {};  // for columns that store codes and show names
};

// A row that is left out hands its Or on, so that the rows around it stay apart.
QList<FilterRule> keptRules(const QList<FilterRule>& rules, const std::function<bool(const FilterRule&)>& keeps);

class FilterRules {
public:
    enum Scope { StoredColumns, ShownColumns };  // a statement knows nothing of calculated columns
    FilterRules(const GridTable& grid, Scope scope);

    const QList<RuleColumn>& columns() const { return m_columns; }
    const RuleColumn* column(const QString& name) const;
    QList<FilterRule> rules;  // a rule without a value or with an unknown column has no effect

    QString problem(const FilterRule& rule) const;  // "" when there is none
    QString condition() const;                      // "" without a rule
    QString words() const;
    std::vector<bool> passing(const GridTable& grid) const;  // by row

private:
    QList<FilterRule> complete() const;

    QList<RuleColumn> m_columns;
};

// Rules under a name, in the table Filters. A user sees his own and those of everybody (UserId 0).
struct SavedFilter {
    int id = 0;
    QString name;
    QList<FilterRule> rules;
    bool own = true;
};
QList<SavedFilter> savedFilters(int objectId);
void saveFilter(int objectId, const QString& name, const QList<FilterRule>& rules);  // replaces his filter of this name
void deleteFilter(int filterId);                                                     // only a filter of the user's own
