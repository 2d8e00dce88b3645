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

class TfrmFilterView {
public:
    // Answers a condition for each page, and puts the other answers into form.filter. "1=2": the user cancelled, and
    // form.filter stays. Param is a fixed condition for all pages. Param3 "None" takes the defaults without asking.
    // IsFirst starts from the defaults, else from this user's last entries. The grid gives the fields where the form
    // has no definition.
    QStringList ShowSimpleFilter(TFormInfo& form, GridTable& MaStringGrid, bool IsFirst, const QString& Param,
                                 const QString& Param3, const QString& Title, bool ShowMondeh,
                                 const FilterGroups& groups = {});
    // A condition over the grid's visible stored columns; "" for none, "-1" when cancelled.
    QString ShowAdvancedFilter(GridTable& MaStringGrid, int OpejctID);

    void startAt(const QString& fieldName) { m_startField = fieldName; }  // the next showing: one of FieldNames
    // The next simple filter of this definition takes these entries, by column, and doesn't ask: the way from a figure
    // to the rows behind it.
    void answerNext(int objectId, const QHash<QString, FilterEntry>& entries) { m_answer = {objectId, entries}; }
    // The entries of a definition's filter, by column, that led to this answer.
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
