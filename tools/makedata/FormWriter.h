// Turns written forms into rows of Objects, ObjectRows, MenuDesign and ObjectDoc. Row numbers come from the form's own
// number, so they stay the same when another form changes: saved layouts, rights and vouchers refer to them.
#pragma once

#include "FormFile.h"
#include "Macros.h"
#include "RowsFile.h"
#include "TableWriter.h"

#include <set>

class FormWriter {
public:
    // sharedColumns: the file with type, width and captions of columns that many forms have.
    FormWriter(sqlserver::Connection& main, sqlserver::Connection& company, const QString& sharedColumns);

    void write(const FormSource& form);
    QStringList missingForms() const;  // named by menus, buttons and settings, but not written so far

private:
    struct Current;  // the form being written

    sqlserver::Connection& m_main;
    sqlserver::Connection& m_company;
    TableWriter m_objects, m_rows, m_menu, m_posting, m_captions;
    std::map<QString, ColumnValues, CaseInsensitiveLess> m_shared;
    std::set<QString, CaseInsensitiveLess> m_options;
    std::set<QString, CaseInsensitiveLess> m_forms, m_wanted;

    void writeObject(Current& current);
    void writeFields(Current& current, const QString& section, const std::vector<SourceLine>& lines);
    ColumnValues fieldOf(Current& current, const QString& section, const SourceLine& line);
    void writeMenu(Current& current, const std::vector<SourceLine>& lines, int menuType, int parent);
    void writePosting(Current& current, const PostingLine& posting, int number);

    void applySettings(const TableWriter& table, const std::vector<SourceLine>& lines, const Macros& macros,
                       ColumnValues& values);
    void applySetting(const TableWriter& table, const QString& column, const SourceLine& value, const Macros& macros,
                      ColumnValues& values);
    void writeCaptions(const QString& table, int key, const QStringList& captions, const Place& place);
    void checkOptions(const QString& text, const Place& place) const;
    std::set<QString, CaseInsensitiveLess> columnsOf(const QString& table, int source, const Place& place);
};
