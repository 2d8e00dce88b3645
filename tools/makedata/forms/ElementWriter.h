// The printed elements of a report (reports/*.form): rows of ObjectRows, a section a band.
#pragma once

#include "FormContext.h"

class ElementWriter {
public:
    explicit ElementWriter(sqlserver::Connection& main);

    void write(FormContext& report, const std::map<QString, std::vector<SourceLine>>& sections);

private:
    TableWriter m_rows;
};
