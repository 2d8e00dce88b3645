// Fields and columns of a form: rows of ObjectRows. A field's words are translated here.
#pragma once

#include "FormContext.h"

class FieldWriter {
public:
    // sharedColumns: the file with type, width and captions of columns that many forms have.
    FieldWriter(sqlserver::Connection& main, const QString& sharedColumns);

    void write(FormContext& form, const std::map<QString, std::vector<SourceLine>>& sections);

private:
    TableWriter m_rows;
    std::map<QString, ColumnValues, CaseInsensitiveLess> m_shared;

    ColumnValues fieldOf(FormContext& form, const QString& section, const SourceLine& line);
};
