// The filter of lists and reports. Its answer belongs to the window that asks. One object for the program, which
// remembers the last entries; a window exists only while it asks.
#pragma once

#include "pickers/filter/FilterModel.h"

#include <QHash>

class GridTable;
class TFormInfo;

// The values of a field, offered in place of the output choice. Each chosen one gives a condition; none takes all.
struct FilterGroups {
    QString table, field;
};

class TfrmFilterView {
public:
    // The conditions, one a page, and all else in form.filter; "1=2" when cancelled, which leaves that as it was. Param
    // is a fixed condition that is joined to each. Param3 "None" takes the defaults without asking. IsFirst starts from
    // the defaults, else from this user's last entries. The grid gives the fields where the form has no definition.
    QStringList ShowSimpleFilter(TFormInfo& form, GridTable& MaStringGrid, bool IsFirst, const QString& Param,
                                 const QString& Param3, const QString& Title, bool ShowMondeh,
                                 const FilterGroups& groups = {});
    // A condition over the grid's visible stored columns; "" for none, "-1" when cancelled.
    QString ShowAdvancedFilter(GridTable& MaStringGrid, int OpejctID);

    void startAt(const QString& fieldName) { m_startField = fieldName; }  // the next showing: one of FieldNames
    // The next simple filter of this definition takes these entries, by column, and doesn't ask: the way from a figure
    // to the rows behind it.
    void answerNext(int objectId, const QHash<QString, FilterEntry>& entries) { m_answer = {objectId, entries}; }
    // What the fields of a definition's filter held, by column, when it gave this answer.
    QHash<QString, FilterEntry> entriesBehind(int objectId, const FilterAnswer& answer) const;

private:
    void rememberEntries(int objectId, const FilterModel& model, const FilterAnswer& answer);

    QString m_startField;
    std::optional<std::pair<int, QHash<QString, FilterEntry>>> m_answer;
    QHash<QString, QList<FilterEntry>> m_lastEntries;  // by company, user, definition and working date
    // By definition and the words of the answer: two windows may show one definition.
    QHash<QString, QHash<QString, FilterEntry>> m_entriesBehind;
};

TfrmFilterView& frmFilterView();
