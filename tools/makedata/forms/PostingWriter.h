// Posting rules of a form: rows of ObjectDoc, one for each voucher line that a saved document gives.
#pragma once

#include "FormContext.h"
#include "FormFile.h"

class PostingWriter {
public:
    explicit PostingWriter(sqlserver::Connection& main) : m_rules(main, QStringLiteral("ObjectDoc"), {}) {}

    void write(FormContext& form, const std::vector<PostingLine>& lines);

private:
    TableWriter m_rules;
};
