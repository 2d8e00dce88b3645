// The filter of lists and reports, and what the last confirmed one leaves for titles and scripts. Its other values
// stand in filterState(). One object for the program; a window exists only while it asks.
#pragma once

#include "pickers/filter/FilterModel.h"

#include <QHash>

class GridTable;

class TfrmFilterView {
public:
    // The conditions, one a page; "1=2" when cancelled. Param is a fixed condition that is joined to each. Param3
    // "None" takes the defaults without asking. IsFirst starts from the defaults, else from this user's last entries.
    // The grid gives the fields where no stored definition has the id.
    QStringList ShowSimpleFilter(int OpejctID, GridTable& MaStringGrid, bool IsFirst, const QString& Param,
                                 const QString& Param3, const QString& Title, bool ShowMondeh);
    // A condition over the grid's visible stored columns; "" for none, "-1" when cancelled.
    QString ShowAdvancedFilter(GridTable& MaStringGrid, int OpejctID);

    void startAt(const QString& fieldName) { m_startField = fieldName; }  // the next showing: one of FieldNames
    // The next simple filter of this definition takes these entries, by column, and doesn't ask: the way from a figure
    // to the rows behind it.
    void answerNext(int objectId, const QHash<QString, FilterEntry>& entries) { m_answer = {objectId, entries}; }
    QList<FilterWords> words() const;  // the three lists below, without what is captioned "NoShow"

    QStringList PersianCaption, FieldNames, PersianSQLCommand;  // parallel
    QString MasterSqlFiled, MasterSqlNFiled;                    // the page key and its name
    QStringList MasterSqlCode, MasterSqlName;                   // one a page
    QString SubjectCommand, SubjectLimit;
    int RdbOptions = 0;  // 0 on the screen, 1 print preview, 2 straight to the printer

    // While on, the values of filterState().GroupFilterField are offered in place of the output choice, and each chosen
    // one gives a condition; choosing none takes all.
    bool GrpRara = false;
    QStringList LstBoxAbfat, LstBoxAbfatShow;  // offered, chosen

private:
    bool ask(FilterModel& model, const QString& title, bool balanceBoxes);
    void readGroupValues();
    void addGroups(FilterResult& result) const;
    void leave(const FilterModel& model, const FilterResult& result);

    QString m_startField;
    std::optional<std::pair<int, QHash<QString, FilterEntry>>> m_answer;
    QHash<QString, QList<FilterEntry>> m_lastEntries;  // by company, user and definition
};

TfrmFilterView& frmFilterView();
