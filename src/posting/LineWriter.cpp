/*
 * Turns the rows and totals of a form into voucher lines by its posting rules and decides which
 * lines may be booked. The constructor settles the rules, their order (PostingMode) and the
 * stamps. walkRules() then makes the lines and sends them through addLine(), which reads the
 * amounts, completes the record and sets a state. Last, check() spreads the rounding and judges
 * the lines: a loss either stops the posting with PostingRefusal or becomes a notice. Lines that
 * are left out stay in the list with their state. One object serves one walk, since nothing resets
 * m_lines or the counters.
 */
#include "posting/LineWriter.h"

#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "posting/PostingOptions.h"
#include "posting/RecordItems.h"
#include "posting/Refusal.h"
#include "session/NumberFormat.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QTime>

#include <algorithm>

namespace {

const int mostReasons = 12;  // reasons for refused lines that one message lists at most

const Phrase notBalanced{u"سند ثبت نشد، زیرا بدون این ردیف‌ها تراز نمی‌شود:",
                         u"The voucher was not posted: it would not balance without these rows:",
                         u"لم يرحل القيد لأنه لا يتوازن بدون هذه الأسطر:"};
const Phrase nothingLeft{u"سند ثبت نشد، زیرا هیچ ردیفی پذیرفته نشد:",
                         u"The voucher was not posted: none of its rows was accepted:",
                         u"لم يرحل القيد لأنه لم يقبل أي سطر:"};
const Phrase leftOut{u"این ردیف‌ها در سند ثبت نشد:", u"These rows were left out of the voucher:",
                     u"لم ترحل هذه الأسطر إلى القيد:"};
const Phrase postedRow{u"ردیف %1 پیش‌تر سند خورده است", u"Row %1 was posted before",
                       u"السطر %1 مرحل من قبل"};
const Phrase incompleteRow{u"ردیف %1 کامل نیست", u"Row %1 is incomplete", u"السطر %1 غير مكتمل"};
const Phrase refusedLine{u"حساب %1، %2", u"Account %1, %2", u"الحساب %1، %2"};

std::vector<TDualList> rulesOf(const TFormInfo& form) {
    const auto found = designOf(form);
    return found ? found->rules : std::vector<TDualList>();
}

// true: no required column of the row is filled yet, so the row needn't be complete
bool isEntryRow(const GridTable& grid, int row) {
    return !grid.CanSaveRow(row) && grid.IsEmptyRow(row);
}

// Values for the columns SNDOpt, SNDDate and SNDTime of the new lines: those of the old lines if the profile has
// keepsStamps, else the current user and time.
LineStamp stampOf(const OldLines& lines, const PostingProfile& profile) {
    // Starts from the current user and time, so that a part which is blank in the old lines still
    // gets a value: an old user without a time gives the old user with the current time.
    LineStamp stamp = stampOfNow();
    if (!profile.keepsStamps) return stamp;
    for (QString LineStamp::* part : {&LineStamp::user, &LineStamp::date, &LineStamp::time})
        if (!(lines.stamp.*part).trimmed().isEmpty()) stamp.*part = lines.stamp.*part;
    return stamp;
}

bool isAmount(const TDualList& record, QStringView name) {
    return !amountOrZero(record.ByName(name)).isZero();
}

bool sameText(const TDualList& a, const TDualList& b, std::initializer_list<QStringView> names) {
    return std::all_of(names.begin(), names.end(), [&](QStringView name) { return a.ByName(name) == b.ByName(name); });
}

}  // namespace

// The order of the members matters: findMode() reads m_rules, and m_editedOnly reads m_mode. The
// form, request, profile and old lines are held by reference and must outlive the writer. Time and
// date are taken once, so all lines of a posting carry the same ones.
LineWriter::LineWriter(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile,
                       const OldLines& oldLines)
    : m_form(form),
      m_grid(*form.Grid),
      m_request(request),
      m_profile(profile),
      m_oldLines(oldLines),
      m_rules(rulesOf(form)),
      m_mode(findMode()),
      m_editedOnly(profile.heedsEditMarks && m_mode == PostingMode::Rows && request.EditedRowsMark),
      m_time(QTime::currentTime().toString(QStringLiteral("HH:mm:ss"))),
      m_date(DateToCalendarText(QDate::currentDate())),
      m_stamp(stampOf(oldLines, profile)) {}

// Looks for the first rule that isn't RowToSanad. Without one, or without any rules, the mode is
// Rows. If that rule comes first, the mode is Rules. If rules for rows precede it, the form
// decides: with ModelVar 1 and TypeVar 0 the mode is RowsThenSums, otherwise Rules.
PostingMode LineWriter::findMode() const {
    const auto other = std::find_if(m_rules.begin(), m_rules.end(), [](const TDualList& rule) {
        return rule.ByName(u"ObjectDocPro") != u"RowToSanad";
    });
    if (other == m_rules.end()) return PostingMode::Rows;
    const bool entryGrid = m_form.ModelVar == 1 && m_form.TypeVar == 0;
    return other != m_rules.begin() && entryGrid ? PostingMode::RowsThenSums : PostingMode::Rules;
}

// Appends to m_lines, so a second walk would double the lines; that is why lines() and fault()
// exclude each other. In the mode Rules the outer loop runs over the rules and servesPage() isn't
// asked; in the others it runs over the rows. restoreExactSums() comes last, as it takes the whole
// list.
void LineWriter::walkRules() {
    readAccountNames(m_form, m_rules, m_names);
    if (m_mode == PostingMode::Rules) {
        for (const TDualList& rule : m_rules) isRowRule(rule) ? postRowRule(rule) : postSumRule(rule);
    } else {
        for (const int row : m_grid.dataRows()) postRow(row);
        if (m_mode == PostingMode::RowsThenSums)
            for (const TDualList& rule : m_rules)
                if (!isRowRule(rule) && servesPage(rule)) postSumRule(rule);
    }
    restoreExactSums(m_lines);
}

// The rules are examined before check() changes amounts and states, so a fault in them is reported
// ahead of any refused line. Postings to the second database skip this examination but not
// check(). The list is moved out at the end, so the method can be called once.
PostedLines LineWriter::lines() {
    walkRules();
    if (!m_request.vouchers.secondDatabase) {
        if (const auto fault = findRuleFault(m_form, m_rules, m_lines)) throw PostingRefusal{.message = fault->text};
        // Rules that read missing fields. A supervisor is told of them, or the user himself if nothing is left to book.
        const RulesToMend idle = rulesWithoutEffect(m_form, m_rules, m_lines);
        if (std::ranges::any_of(m_lines, &PostedLine::hasAmounts))
            m_leftOver = idle;
        else if (!idle.isEmpty())
            m_notices << inLines(idle);
        m_onGroups = ::rulesOnGroups(m_rules, m_lines);
    }
    check();
    return std::move(m_lines);
}

std::optional<RuleFault> LineWriter::fault() {
    walkRules();
    return findRuleFault(m_form, m_rules, m_lines);
}

void LineWriter::postRow(int row) {
    if (m_editedOnly && m_grid.GetByField(u"CellEdit", row).trimmed().isEmpty()) return;
    const size_t linesBefore = m_lines.size();
    if (!isEntryRow(m_grid, row)) makeLines(row);
    // Lines of any state count here, since addLine() keeps refused and empty ones too. A
    // placeholder is thus added just for an edited row for which no rule made a line, or which was
    // passed over as an entry row.
    if (!m_editedOnly || m_lines.size() != linesBefore) return;
    // Stands for an edited row that gives no line any more, so that the row loses its old ones.
    PostedLine& none = m_lines.emplace_back();
    none.state = LineState::Empty;
    none.gridRow = row;
}

void LineWriter::makeLines(int row) {
    if (m_request.SanadSaveRowSwitch != cursorStays) m_grid.setCurrentRow(row);
    // Must precede the rules: servesPage() compares with the form's STypeText, and complete()
    // writes the form's kinds into the line.
    adoptKinds(row);
    // The row uses up a number even if no rule gives it a line: if the second of three rows yields
    // nothing, the lines of the others have 1 and 3.
    const int column = ++m_columns;
    const QString refusal = incompleteness(row);
    for (const TDualList& rule : m_rules)
        if (isRowRule(rule) && servesPage(rule)) addRowLine(rule, row, column, refusal);
}

// True: the rule serves the page of the row that is being posted. Rules are restricted only in windows with pages, and
// only if the profile has narrowsRulesToPage: a rule for rows must then name the page (TabName).
bool LineWriter::servesPage(const TDualList& rule) const {
    if (!m_profile.narrowsRulesToPage || m_form.HelpKeyword.isEmpty()) return true;
    const QString page = rule.ByName(u"TabName").trimmed();
    // A rule for sums without a TabName serves every page; with one, it must match like a rule for
    // rows.
    return sameName(page, m_form.STypeText.trimmed()) || (page.isEmpty() && !isRowRule(rule));
}

QString LineWriter::incompleteness(int row) const {
    return m_grid.CanSaveRow(row) ? QString() : incompleteRow.text().arg(row);
}

// Posts all rows by one rule. The numbering starts anew with each rule and counts a row even if
// the rule gives it no line, so that a row has the same number under every rule. If the second of
// three rows is an entry row, the first gets 1 and the third gets 2 each time.
void LineWriter::postRowRule(const TDualList& rule) {
    services().waiting->startRows(m_grid.rowCount() - 1);
    int column = 0;  // number that all lines of a row share; writeLines() makes it the ColumnNum
    for (const int row : m_grid.dataRows()) {
        services().waiting->stepRows(row);
        if (isEntryRow(m_grid, row)) continue;
        if (m_request.SanadSaveRowSwitch != cursorStays) m_grid.setCurrentRow(row);
        // A row that already stands in a voucher isn't posted twice, unless this posting replaces the old lines.
        const bool postedBefore = !m_oldLines.found() && !m_grid.GetByField(u"DocCode", row).isEmpty();
        addRowLine(rule, row, ++column, postedBefore ? postedRow.text().arg(row) : incompleteness(row));
    }
}

// Sets no gridRow: the other methods take a line for one of a row if its gridRow is above 0.
// roundedOff is kept for spreadRounding() in check().
void LineWriter::postSumRule(const TDualList& rule) {
    const DocumentLine made = SumToSanad(m_form, rule, m_names);
    PostedLine line;
    line.record = made.record;
    line.roundedOff = made.roundedOff;
    addLine(std::move(line));
}

// An empty `refusal` means that the row is accepted. A refused line is made in full all the same,
// because check() needs its amounts to see whether the voucher balances without it.
void LineWriter::addRowLine(const TDualList& rule, int row, int column, const QString& refusal) {
    if (givesNoLine(rule, m_grid, row)) return;
    PostedLine line;
    // Just the first line that is made from a row in this walk gets "1". Rows that givesNoLine()
    // skips don't use it up.
    line.record = RowToSanad(m_form, row, rule, m_first ? QStringLiteral("1") : QStringLiteral("2"), m_names);
    m_first = false;
    line.gridRow = row;
    line.column = column;
    line.reason = refusal;
    if (!refusal.isEmpty()) line.state = LineState::Refused;
    addLine(std::move(line));
}

// Gives the form the kinds of this row, since the rows of one window may be documents of different kinds.
void LineWriter::adoptKinds(int row) {
    // Ties a grid column to the two form members that it fills. Without a model there is no
    // caption to look up, so the text of VType is cleared.
    struct Kind {
        QStringView column;
        const char* model;
        int TFormInfo::* code;
        QString TFormInfo::* text;
    };
    static const Kind kinds[] = {{u"STypeTarkibi", "Stype", &TFormInfo::SType, &TFormInfo::STypeText},
                                 {u"ATypeTarkibi", "Atype", &TFormInfo::AType, &TFormInfo::ATypeText},
                                 {u"VTypeTarkibi", nullptr, &TFormInfo::VType, &TFormInfo::VTypeText}};
    for (const Kind& kind : kinds) {
        // Without the column the form keeps its kind. A kind that is adopted stays in the form
        // after the row, so lines made later, those for sums included, carry the kinds of the last
        // row.
        if (!m_grid.ColumnByName(kind.column)) continue;
        const QString code = m_grid.GetByName(kind.column, row).trimmed();
        m_form.*kind.code = int(CleanTextToInt64(code));
        m_form.*kind.text =
            kind.model
                ? DmHesab().kindCaption(QString::fromLatin1(kind.model), code, session().CurrentLanguageId).trimmed()
                : QString();
    }
}

// Reads the amounts before complete(), which stores them back into the record. The order of the
// steps below counts: a line must have its final items and state before it may be merged.
void LineWriter::addLine(PostedLine line) {
    line.debit = amountOrZero(line.record.ByName(u"Bedehkar"));
    line.credit = amountOrZero(line.record.ByName(u"Bestankar"));
    complete(line);
    // Stays true once a line that has both items holds a value in one of them. From that line on,
    // lines without amounts are kept; those before it have been judged already.
    m_points = m_points || (line.record.ItemByName(u"ScoreP") && line.record.ItemByName(u"ScoreM") &&
                            (isAmount(line.record, u"ScoreP") || isAmount(line.record, u"ScoreM")));
    if (line.isWritten() && !line.hasAmounts() && !m_request.evenWithoutAmounts && !m_points)
        line.state = LineState::Empty;
    // Refused and empty lines aren't merged, so a refused amount can't slip into an accepted line.
    if (line.isWritten() && m_profile.mergesLines && m_mode == PostingMode::Rules && line.gridRow > 0)
        mergeWithPrevious(line);
    m_lines.push_back(std::move(line));
}

// Adds the items that don't come from the posting rule. setItem() is used where the posting
// decides the value, addMissingItem() where a value from the rule has precedence.
void LineWriter::complete(PostedLine& line) const {
    TDualList& record = line.record;
    const bool ofRow = line.gridRow > 0;
    const QString whole = QStringLiteral("0");
    if (m_profile.storesRowKinds && ofRow && m_mode != PostingMode::Rules) {
        setItem(record, QStringLiteral("STypeTarkibi"), QString::number(m_form.SType));
        setItem(record, QStringLiteral("ATypeTarkibi"), QString::number(m_form.AType));
        setItem(record, QStringLiteral("VTypeTarkibi"), QString::number(m_form.VType));
    }
    // Counts the repostings on from the old lines: with "2" there, the new lines get 3. Old lines
    // without a count leave the item out.
    if (m_profile.countsEdits && ofRow && m_mode == PostingMode::Rows && !m_oldLines.repostings.isEmpty())
        setItem(record, QStringLiteral("Edited"), QString::number(CleanTextToInt64(m_oldLines.repostings) + 1),
                ftInteger);
    setItem(record, QStringLiteral("UserId"), QString::number(session().CurrentUserId), ftInteger);
    setItem(record, QStringLiteral("SaveTime"), m_time);
    setItem(record, QStringLiteral("SaveDate"), m_date);
    if (!m_request.field.isEmpty()) setItem(record, m_request.field, m_request.value);
    // A grid with SahamNoTemp gives each row a number of its own; otherwise all lines share the
    // number of the request.
    const bool ownNumber = ofRow && m_mode == PostingMode::Rows && m_grid.ColumnByName(u"SahamNoTemp");
    setItem(record, QStringLiteral("MadrakNo"),
            ownNumber ? m_grid.GetByName(u"SahamNoTemp", line.gridRow) : m_request.value, ftInteger);
    if (m_profile.marksKind114 && ofRow && m_mode == PostingMode::RowsThenSums && record.ByName(u"AType") == u"114")
        addMissingItem(record, QStringLiteral("NoeSabt"), QStringLiteral("1"));

    line.storeAmounts();
    // If one side has a foreign amount, the other gets an explicit 0: a line with BedehkarEx 50
    // and no BestankarEx is stored with 50 and 0. Lines without foreign amounts get neither.
    if (isAmount(record, u"BedehkarEx") || isAmount(record, u"BestankarEx")) {
        addMissingItem(record, QStringLiteral("BedehkarEx"), whole, ftInteger);
        addMissingItem(record, QStringLiteral("BestankarEx"), whole, ftInteger);
    }
    setItem(record, QStringLiteral("ATypeText"), m_form.ATypeText);
    setItem(record, QStringLiteral("STypeText"), m_form.STypeText);
    setItem(record, QStringLiteral("VTypeText"), m_form.VTypeText);
    setItem(record, QStringLiteral("Lock"), QStringLiteral("1"), ftBoolean);
}

// For the option SanadNotTekrari: adds the amounts of the line before to this one, if both have the same side, account,
// text, centres and currency.
void LineWriter::mergeWithPrevious(PostedLine& line) {
    if (!isOn(PostingOption::MergeLines)) return;
    // Compares with the last written line, passing over refused, empty and merged ones. Debits and
    // credits stay apart, because the debit must be zero in both lines or in neither.
    const auto previous =
        std::find_if(m_lines.rbegin(), m_lines.rend(), [](const PostedLine& earlier) { return earlier.isWritten(); });
    if (previous == m_lines.rend() || previous->debit.isZero() != line.debit.isZero() ||
        !sameText(
            previous->record, line.record,
            {u"SubjectCode", u"DocNote", u"SubjectFreeCode", u"SubjectFree2Code", u"ProjectCode", u"ExchangeName"}))
        return;
    // The sum moves on to the newer line and the older one is emptied, so no amount counts twice.
    // Debits of 100, 50 and 25 become 150 in the second line and 175 in the third; the first two
    // end as Merged.
    line.debit += std::exchange(previous->debit, {});
    line.credit += std::exchange(previous->credit, {});
    // addRowLine() sets no roundedOff, so nothing is overwritten here. The earlier line can come
    // from a rule for sums and bring one along.
    line.roundedOff = std::exchange(previous->roundedOff, {});
    line.storeAmounts();
    for (const QString& name : {QStringLiteral("BedehkarEx"), QStringLiteral("BestankarEx")})
        if (line.record.ItemByName(name))
            setItem(line.record, name,
                    (amountOrZero(line.record.ByName(name)) + amountOrZero(previous->record.ByName(name))).text(),
                    ftInteger);
    previous->state = LineState::Merged;
}

// Rounding is spread first, since it can change the amounts by which the lines are judged.
void LineWriter::check() {
    spreadRounding(m_lines, numberFormat().roundSanad);
    for (PostedLine& line : m_lines)
        if (line.isWritten()) checkLine(line);

    const QStringList reasons = reasonsOfLosses();
    const auto told = [&reasons](const Phrase& heading) { return (QStringList{heading.text()} + reasons).join(u'\r'); };
    // Stops the posting if the lines balance by the rules but no longer without the refused ones:
    // with a debit of 100 against credits of 60 and 40, losing the 40 leaves 100 against 60. If
    // the rules themselves don't balance, the loss isn't to blame and this test passes.
    if (ruleTotals(m_lines).balanced() && !writtenTotals(m_lines).balanced())
        throw PostingRefusal{.message = told(notBalanced)};
    if (reasons.isEmpty()) return;
    // The test of the totals can't catch this case: if every line is refused, the totals of 0 and
    // 0 balance.
    if (std::ranges::none_of(m_lines, &PostedLine::isWritten)) throw PostingRefusal{.message = told(nothingLeft)};
    m_notices << told(leftOut);
}

// Completes one line and turns the verdict into a state. The amounts of a refused line remain, as
// reasonsOfLosses() asks for them.
void LineWriter::checkLine(PostedLine& line) {
    const RowTarget target = m_request.vouchers.secondDatabase ? RowTarget::SecondDatabase : RowTarget::Company;
    setItem(line.record, QStringLiteral("BedFlag"),
            amountOrZero(line.record.ByName(u"Bestankar")) > Amount() ? QStringLiteral("1") : QStringLiteral("0"),
            ftInteger);
    // Lines for the whole document alone may be exempt from having amounts; a line made from a row
    // isn't, even if the request has evenWithoutAmounts.
    const RowVerdict verdict =
        completeVoucherRow(line.record, target, m_request.evenWithoutAmounts && line.gridRow == 0, m_stamp);
    // A line that is turned down but has no amounts becomes Empty instead of Refused, so it
    // neither shows up as a loss nor stops the posting.
    if (verdict.accepted || !line.hasAmounts()) {
        m_notices << verdict.notices;
        if (!verdict.accepted) line.state = LineState::Empty;
        return;
    }
    line.state = LineState::Refused;
    line.reason = refusedLine.text().arg(line.record.ByName(u"SubjectCode"), verdict.reason);
}

// Reasons why lines were refused, for the user. A line without amounts is no loss, except when only edited rows are
// posted: then the change of the row would be lost.
QStringList LineWriter::reasonsOfLosses() const {
    // Several lines of an incomplete row have the same reason, so duplicates go before the list is
    // cut. Of 15 different reasons, 12 remain, followed by "…". check() takes an empty list as no
    // loss.
    QStringList reasons;
    for (const PostedLine& line : m_lines)
        if (line.state == LineState::Refused && (m_editedOnly || line.hasAmounts())) reasons << line.reason;
    reasons.removeDuplicates();
    if (reasons.size() > mostReasons) reasons = reasons.first(mostReasons) << QStringLiteral("…");
    return reasons;
}
