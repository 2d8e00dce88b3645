// Asks for the filter of lists and reports. The program has one such object, which remembers the last entries; the
// answer belongs to the window that asks.
#pragma once

#include "pickers/filter/FilterModel.h"

#include <QHash>

class GridTable;
class TFormInfo;

// A field whose values are offered in place of the output choice. Each chosen value gives a condition; without a choice
// all values count.
struct FilterGroups {
    QString table, field;
};

struct FilterRequest {
    TFormInfo& form;  // its filter gets the answers beside the conditions, unless the user cancels
    GridTable& grid;  // gives the fields where the form has no definition
    QString title = {};
    QString fixed = {};         // condition of the definition, for all pages
    bool fromDefaults = false;  // the dialog starts from the defaults, not from this user's last entries
    bool asks = true;           // false: takes the defaults without a dialog
    bool balances = false;      // offers to leave out balances of 0, and those brought forward
    FilterGroups groups = {};
};

class TfrmFilterView {
public:
    // Conditions, one a page; nothing when the user cancelled.
    std::optional<QStringList> ShowSimpleFilter(const FilterRequest& request);
    // Condition over the grid's visible stored columns; "" where none limits the rows, nothing when the user cancelled.
    std::optional<QString> ShowAdvancedFilter(GridTable& grid, int objectId);

    void startAt(const QString& fieldName) { m_startField = fieldName; }  // the next showing: one of FieldNames
    // The entries of a definition's filter, by column, that led to this answer.
    QHash<QString, FilterEntry> entriesBehind(int objectId, const FilterAnswer& answer) const;

private:
    friend class AnsweredFilter;

    struct GivenAnswer {
        int objectId;
        QHash<QString, FilterEntry> entries;
        bool noBroughtForward;
    };

    void rememberEntries(int objectId, const FilterModel& model, const FilterAnswer& answer);

    QString m_startField;
    std::optional<GivenAnswer> m_answer;
    QHash<QString, QList<FilterEntry>> m_lastEntries;  // by company, user, definition and working date
    // By definition and the words of the answer: two windows may show one definition.
    QHash<QString, QHash<QString, FilterEntry>> m_entriesBehind;
};

TfrmFilterView& frmFilterView();

// The way from a figure to the rows behind it. While this lives, the next simple filter of the definition takes these
// entries, by column, and doesn't ask. A balance of a period alone has nothing that was brought forward. Afterwards
// each filter proposes again what the user himself has entered.
class AnsweredFilter {
public:
    AnsweredFilter(int objectId, const QHash<QString, FilterEntry>& entries, bool noBroughtForward = false);
    ~AnsweredFilter();
    AnsweredFilter(const AnsweredFilter&) = delete;
    AnsweredFilter& operator=(const AnsweredFilter&) = delete;

private:
    QHash<QString, QList<FilterEntry>> m_proposals;
};
