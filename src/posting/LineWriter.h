// Makes a document's voucher lines by the posting rules of its form, and says which lines are left out and why.
// VoucherPosting stores the lines, with their voucher number, place in the voucher and document id.
#pragma once

#include "posting/OldLines.h"
#include "posting/PostingRules.h"
#include "posting/RuleFaults.h"
#include "posting/vouchers/VoucherRows.h"

// Order in which voucher lines are made.
enum class PostingMode {
    Rows = 0,          // the lines of each row stand together
    Rules = 1,         // the lines of each posting rule stand together
    RowsThenSums = 2,  // the lines of each row stand together, then come the lines for the whole document
};

class LineWriter {
public:
    LineWriter(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile, const OldLines& oldLines);

    // Throws PostingRefusal if the document can't be posted, for example because the voucher wouldn't balance without
    // the refused lines.
    PostedLines lines();
    std::optional<RuleFault> fault();  // first fault in the posting rules, if any; call it instead of lines()

    const QStringList& notices() const { return m_notices; }
    const RulesToMend& leftOverRules() const { return m_leftOver; }
    const RulesToMend& rulesOnGroups() const { return m_onGroups; }
    PostingMode mode() const { return m_mode; }
    bool editedRowsOnly() const { return m_editedOnly; }

private:
    PostingMode findMode() const;
    void walkRules();
    void postRow(int row);
    void makeLines(int row);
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
    QStringList m_notices;
    RulesToMend m_leftOver, m_onGroups;
};
