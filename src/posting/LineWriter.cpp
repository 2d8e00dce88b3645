#include "posting/LineWriter.h"

#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "posting/PostingOptions.h"
#include "posting/PostingRules.h"
#include "posting/RecordItems.h"
#include "posting/Refusal.h"
#include "session/NumberFormat.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QTime>

#include <algorithm>

namespace {

const int quietRows = 63102;  // the window doesn't want its current row moved
const int tabbedWindow = 22;

const Phrase notBalanced{u"سند ثبت نشد، زیرا بدون این ردیف‌ها تراز نمی‌شود:",
                         u"The voucher was not posted: it would not balance without these rows:",
                         u"لم يرحل القيد لأنه لا يتوازن بدون هذه الأسطر:"};
const Phrase incompleteRow{u"ردیف %1 کامل نیست", u"Row %1 is incomplete", u"السطر %1 غير مكتمل"};
const Phrase refusedLine{u"حساب %1، %2", u"Account %1, %2", u"الحساب %1، %2"};

std::vector<TDualList> rulesOf(const TFormInfo& form) {
    const auto found = definition(form.ObjectId);
    return found ? found->rules : std::vector<TDualList>();
}

bool isEntryRow(const GridTable& grid, int row) {  // waits for input: not a row that something is missing from
    return !grid.CanSaveRow(row) && grid.IsEmptyRow(row);
}

bool isAmount(const TDualList& record, QStringView name) {
    return !amountOf(record, name).isZero();
}

bool hasAmounts(const TDualList& record) {
    return isAmount(record, u"BedehkarEx") || isAmount(record, u"BestankarEx") || isAmount(record, u"Bedehkar") ||
           isAmount(record, u"Bestankar");
}

QString voucherAmount(Amount amount) {
    return FormatRoundSanad(WithDecimals, amount.toDouble());
}

bool sameText(const TDualList& a, const TDualList& b, std::initializer_list<QStringView> names) {
    return std::all_of(names.begin(), names.end(), [&](QStringView name) { return a.ByName(name) == b.ByName(name); });
}

}  // namespace

LineWriter::LineWriter(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile,
                       const OldLines& oldLines)
    : m_form(form),
      m_grid(*form.Grid),
      m_request(request),
      m_profile(profile),
      m_oldLines(oldLines),
      m_rules(rulesOf(form)),
      m_mode(findMode()),
      m_editedOnly(!profile.repost && m_mode == PostingMode::Rows && postingState().EditedRowsMark == u"*"),
      m_time(QTime::currentTime().toString(QStringLiteral("HH:mm:ss"))),
      m_date(DateToCalendarText(QDate::currentDate())) {}

PostingMode LineWriter::findMode() const {
    const auto other = std::find_if(m_rules.begin(), m_rules.end(), [](const TDualList& rule) {
        return rule.ByName(u"ObjectDocPro") != u"RowToSanad";
    });
    if (other == m_rules.end()) return PostingMode::Rows;
    const bool entryGrid = m_form.ModelVar == 1 && m_form.TypeVar == 0;
    return other != m_rules.begin() && entryGrid ? PostingMode::RowsThenSums : PostingMode::Rules;
}

PostedLines LineWriter::lines() {
    if (m_mode == PostingMode::Rules) {
        for (const TDualList& rule : m_rules) isRowRule(rule) ? postRowRule(rule) : postSumRule(rule);
    } else {
        for (int row = 1; row < m_grid.rowCount(); ++row) postRow(row, m_mode == PostingMode::Rows);
        if (m_mode == PostingMode::RowsThenSums)
            for (const TDualList& rule : m_rules)
                if (!isRowRule(rule)) postSumRule(rule);
    }
    check();
    return std::move(m_lines);
}

// All rules of one row, so that its lines stand together.
void LineWriter::postRow(int row, bool sumsToo) {
    if (isEntryRow(m_grid, row)) return;
    if (m_editedOnly && m_grid.GetByField(u"CellEdit", row).trimmed().isEmpty()) return;
    if (postingState().SanadSaveRowSwitch != quietRows) m_grid.setCurrentRow(row);
    adoptKinds(row);
    const bool ownRules = m_profile.repost && m_form.TypeVar == tabbedWindow;  // each tab has rules of its own
    const int column = ++m_columns;
    for (const TDualList& rule : m_rules) {
        if (!sumsToo && !isRowRule(rule)) continue;
        if (ownRules && rule.ByName(u"TabName") != m_form.STypeText) continue;
        addRowLine(rule, row, column);
    }
}

void LineWriter::postRowRule(const TDualList& rule) {
    // A row that already stands in the voucher isn't posted twice; where its old line goes, it is posted again.
    const bool replaced = m_oldLines.found();
    for (int row = 1; row < m_grid.rowCount(); ++row) {
        if (isEntryRow(m_grid, row)) continue;
        if (!replaced && !m_grid.GetByField(u"DocCode", row).isEmpty()) continue;
        if (postingState().SanadSaveRowSwitch != quietRows) m_grid.setCurrentRow(row);
        addRowLine(rule, row, ++m_columns);
    }
}

void LineWriter::postSumRule(const TDualList& rule) {
    PostedLine line;
    line.record = SumToSanad(m_form, m_grid, 0, m_form.ObjectId, 0, 0, rule);
    addLine(std::move(line));
}

void LineWriter::addRowLine(const TDualList& rule, int row, int column) {
    if (givesNoLine(rule, m_grid, row)) return;
    PostedLine line;
    line.record = RowToSanad(m_form, m_grid, 0, m_form.ObjectId, 0, 0, 0, row, rule,
                             m_first ? QStringLiteral("1") : QStringLiteral("2"));
    m_first = false;
    line.gridRow = row;
    line.column = column;
    if (!m_grid.CanSaveRow(row)) {
        line.state = LineState::Refused;
        line.reason = incompleteRow.text().arg(row);
    }
    addLine(std::move(line));
}

// Rows may be documents of different kinds.
void LineWriter::adoptKinds(int row) {
    struct Kind {
        QStringView column;
        const char* model;
        int TFormInfo::*code;
        QString TFormInfo::*text;
    };
    static const Kind kinds[] = {{u"STypeTarkibi", "Stype", &TFormInfo::SType, &TFormInfo::STypeText},
                                 {u"ATypeTarkibi", "Atype", &TFormInfo::AType, &TFormInfo::ATypeText},
                                 {u"VTypeTarkibi", nullptr, &TFormInfo::VType, &TFormInfo::VTypeText}};
    for (const Kind& kind : kinds) {
        if (!m_grid.ColumnByName(kind.column)) continue;
        const QString code = m_grid.GetByName(kind.column, row).trimmed();
        m_form.*kind.code = int(CleanTextToInt64(code));
        m_form.*kind.text =
            kind.model
                ? DmHesab().kindCaption(QString::fromLatin1(kind.model), code, session().CurrentLanguageId).trimmed()
                : QString();
    }
}

void LineWriter::addLine(PostedLine line) {
    line.debit = amountOf(line.record, u"Bedehkar");
    line.credit = amountOf(line.record, u"Bestankar");
    complete(line);
    m_points = m_points || (line.record.ItemByName(u"ScoreP") && line.record.ItemByName(u"ScoreM") &&
                            (isAmount(line.record, u"ScoreP") || isAmount(line.record, u"ScoreM")));
    if (!hasAmounts(line.record) && !m_request.evenWithoutAmounts && !m_points) line.state = LineState::Empty;
    const bool savedOnline =
        m_mode == PostingMode::RowsThenSums && line.gridRow > 0 && !m_form.OnlineSaveField.isEmpty();
    if (savedOnline) return;  // such rows were written when they were typed
    if (line.state == LineState::Written && m_profile.mergesLines && m_mode == PostingMode::Rules && line.gridRow > 0)
        mergeWithPrevious(line);
    m_lines.push_back(std::move(line));
}

void LineWriter::complete(PostedLine& line) const {
    TDualList& record = line.record;
    const bool ofRow = line.gridRow > 0;
    const QString whole = QStringLiteral("0");
    if (m_profile.repost && ofRow && m_mode != PostingMode::Rules) {
        setItem(record, QStringLiteral("STypeTarkibi"), QString::number(m_form.SType));
        setItem(record, QStringLiteral("ATypeTarkibi"), QString::number(m_form.AType));
        setItem(record, QStringLiteral("VTypeTarkibi"), QString::number(m_form.VType));
        if (m_mode == PostingMode::Rows && !m_oldLines.edited.isEmpty())
            setItem(record, QStringLiteral("Edited"), QString::number(CleanTextToInt64(m_oldLines.edited) + 1),
                    ftInteger);
    }
    setItem(record, QStringLiteral("UserId"), QString::number(session().CurrentUserId), ftInteger);
    setItem(record, QStringLiteral("SaveTime"), m_time);
    setItem(record, QStringLiteral("SaveDate"), m_date);
    if (!m_request.field.isEmpty()) setItem(record, m_request.field, m_request.value);
    const bool ownNumber = ofRow && m_mode == PostingMode::Rows && m_grid.ColumnByName(u"SahamNoTemp");
    setItem(record, QStringLiteral("MadrakNo"),
            ownNumber ? m_grid.GetByName(u"SahamNoTemp", line.gridRow) : m_request.value, ftInteger);
    if (!m_profile.repost && ofRow && m_mode == PostingMode::RowsThenSums && record.ByName(u"AType") == u"114")
        addMissingItem(record, QStringLiteral("NoeSabt"), QStringLiteral("1"));

    setItem(record, QStringLiteral("Bedehkar"), voucherAmount(line.debit), ftInteger);
    setItem(record, QStringLiteral("Bestankar"), voucherAmount(line.credit), ftInteger);
    if (isAmount(record, u"BedehkarEx") || isAmount(record, u"BestankarEx")) {
        addMissingItem(record, QStringLiteral("BedehkarEx"), whole, ftInteger);
        addMissingItem(record, QStringLiteral("BestankarEx"), whole, ftInteger);
    }
    setItem(record, QStringLiteral("ATypeText"), m_form.ATypeText);
    setItem(record, QStringLiteral("STypeText"), m_form.STypeText);
    setItem(record, QStringLiteral("VTypeText"), m_form.VTypeText);
    setItem(record, QStringLiteral("Lock"), QStringLiteral("1"), ftBoolean);
}

// Two lines in a row that differ only in their amount become one.
void LineWriter::mergeWithPrevious(PostedLine& line) {
    if (!isOn(PostingOption::MergeLines)) return;
    const auto previous = std::find_if(m_lines.rbegin(), m_lines.rend(),
                                       [](const PostedLine& earlier) { return earlier.state == LineState::Written; });
    if (previous == m_lines.rend() || previous->debit.isZero() != line.debit.isZero() ||
        !sameText(previous->record, line.record,
                  {u"SubjectCode", u"DocNote", u"SubjectFreeCode", u"SubjectFree2Code", u"ExchangeName"}))
        return;
    line.debit += std::exchange(previous->debit, {});
    line.credit += std::exchange(previous->credit, {});
    setItem(line.record, QStringLiteral("Bedehkar"), voucherAmount(line.debit), ftInteger);
    setItem(line.record, QStringLiteral("Bestankar"), voucherAmount(line.credit), ftInteger);
    for (const QString& name : {QStringLiteral("BedehkarEx"), QStringLiteral("BestankarEx")})
        if (line.record.ItemByName(name))
            setItem(line.record, name, (amountOf(line.record, name) + amountOf(previous->record, name)).text(),
                    ftInteger);
    previous->state = LineState::Merged;
}

void LineWriter::check() {
    spreadRounding(m_lines, numberFormat().roundSanad);
    const RowTarget target = m_request.intoSecondDatabase ? RowTarget::SecondDatabase : RowTarget::Company;
    for (PostedLine& line : m_lines) {
        if (line.state != LineState::Written) continue;
        setItem(line.record, QStringLiteral("BedFlag"),
                isAmount(line.record, u"Bestankar") ? QStringLiteral("1") : QStringLiteral("0"), ftInteger);
        const RowVerdict verdict =
            completeVoucherRow(line.record, target, m_request.evenWithoutAmounts && line.gridRow == 0);
        m_notices.insert(m_notices.end(), verdict.notices.begin(), verdict.notices.end());
        if (verdict.accepted) continue;
        line.state = LineState::Refused;
        line.reason = refusedLine.text().arg(line.record.ByName(u"SubjectCode"), verdict.notices.empty()
                                                                                     ? line.record.ByName(u"DocNote")
                                                                                     : verdict.notices.back().text);
    }
    if (ruleTotals(m_lines).balanced() && !writtenTotals(m_lines).balanced()) refuseUnbalanced();
}

void LineWriter::refuseUnbalanced() const {
    QStringList reasons{notBalanced.text()};
    for (const PostedLine& line : m_lines)
        if (line.state == LineState::Refused && !reasons.contains(line.reason)) reasons << line.reason;
    throw Refusal{.message = reasons.join(u'\r')};
}
