// Turns a document into voucher lines: walks the form's posting rules over its rows, completes every line and says
// which ones are left out and why. Writes nothing: numbers that only the voucher gives are filled in by VoucherPosting.
#pragma once

#include "posting/OldLines.h"
#include "posting/PostingRules.h"
#include "posting/RuleFaults.h"
#include "posting/vouchers/VoucherRows.h"

enum class PostingMode {
    Rows = 0,          // row by row, with all rules for each
    Rules = 1,         // rule by rule, with all rows for each
    RowsThenSums = 2,  // rules for rows first, then those for the whole document
};

class LineWriter {
public:
    LineWriter(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile, const OldLines& oldLines);

    // Throws PostingRefusal when a rule is at fault, when the rules balance and the lines that remain don't, or when
    // none remains of their amounts.
    PostedLines lines();
    std::optional<RuleFault> fault();  // instead of the lines

    const std::vector<RowNotice>& notices() const { return m_notices; }
    const QString& leftOverRules() const { return m_leftOver; }
    const QString& rulesOnGroups() const { return m_onGroups; }
    PostingMode mode() const { return m_mode; }
    bool editedRowsOnly() const { return m_editedOnly; }

private:
    PostingMode findMode() const;
    void walkRules();
    void postRow(int row, bool sumsToo);
    void postRowRule(const TDualList& rule);
    void postSumRule(const TDualList& rule);
    void addRowLine(const TDualList& rule, int row, int column, const QString& refusal);
    QString incompleteness(int row) const;
    bool servesPage(const TDualList& rule) const;
    void adoptKinds(int row);
    void addLine(PostedLine line);
    void complete(PostedLine& line) const;
    void mergeWithPrevious(PostedLine& line);
    void check();
    void checkLine(PostedLine& line);
    QStringList reasonsOfLosses() const;

    TFormInfo& m_form;
    GridTable& m_grid;
    const PostingRequest& m_request;
    const PostingProfile& m_profile;
    const OldLines& m_oldLines;
    std::vector<TDualList> m_rules;
    PostingMode m_mode;
    bool m_editedOnly, m_points = false, m_first = true;
    QString m_time, m_date;
    LineStamp m_stamp;
    int m_columns = 0;
    CodeNames m_names;
    PostedLines m_lines;
    std::vector<RowNotice> m_notices;
    QString m_leftOver, m_onGroups;
};
