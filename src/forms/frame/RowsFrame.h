// What lists and data-entry windows have above and below their rows: the filter's words, the titles of the one account
// that all rows belong to, a search box, the place of the cursor.
#pragma once

#include "forms/frame/ColumnLook.h"
#include "forms/frame/FormFrame.h"
#include "forms/frame/RowsState.h"

class FilterTags;
class SearchStrip;

class RowsFrame : public FormFrame {
protected:
    explicit RowsFrame(const FormProfile& profile);

    // Opened with "TableName", the second option completes the name of the definition's table. True: by the active
    // period.
    static bool takeTableEnding(RowsState& state, QString& option1, QString& option2);

    void showTitles(const RowsState& state, const QString& note, const QList<FilterWords>& words);
    void showPlace(const RowsState& state, int rowCount);         // 0: none; a text of the commands comes first
    static void orderBy(RowsState& state, const QString& field);  // a click on its title; a second one turns it round
    bool takeSearchKey(const QKeyEvent& event);
    QString runExitEvent();

    FilterTags *const m_filterValues, *const m_accountTitles;
    SearchStrip* const m_searchStrip;
    ColumnLook m_look{*this};
};
