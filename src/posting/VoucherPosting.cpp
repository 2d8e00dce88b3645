/*
 * Replaces the voucher lines of a document within one transaction and turns refusals into results
 * for the caller. Planning comes first: it finds the old lines and settles the voucher, if need be
 * by asking the user, either ahead of time in planPosting() or at the start of run(). Then run()
 * makes the new lines, waits for its turn in the queue and lets write() take the number, open the
 * voucher, remove old lines, and place, insert and check new ones. These steps share members such
 * as m_number, m_oldLines and the id range, so their order matters. Window and messages follow
 * after the commit.
 */
#include "posting/VoucherPosting.h"

#include "catalog/DmLocal.h"
#include "catalog/DocumentKinds.h"
#include "posting/KeptCells.h"
#include "posting/PostingOptions.h"
#include "posting/PostingRules.h"
#include "posting/RecordItems.h"
#include "posting/Refusal.h"
#include "posting/RuleNotes.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/DocumentIds.h"
#include "posting/vouchers/History.h"
#include "posting/vouchers/SaveQueue.h"
#include "posting/vouchers/VoucherHeader.h"
#include "posting/vouchers/VoucherHeaders.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QTime>

#include <algorithm>
#include <utility>

namespace {

constexpr int temporaryKind = 0, checkedKind = 2;  // values of SanadKind, the state of a voucher

// datesDiffer and nothingStays are filled by separate arg() calls and then joined, so %1 means the
// document's date in the first and the voucher's date in the second. movedOn follows the message
// that the voucher is final.
constexpr Phrase linesDiffer{u"در عملیات ذخیره سازی سند خطایی رخ داده است. لطفاً اطلاعات را مجدد ذخیره نمائید.",
                             u"The voucher could not be stored correctly. Please save again.",
                             u"حدث خطأ أثناء حفظ القيد. يرجى الحفظ مرة أخرى."},
    datesDiffer{u"تاریخ فرم ( %1 ) با تاریخ سند ( %2 ) برابر نیست آیا مایلید در سند جدید صادر گردد",
                u"The document's date ( %1 ) is not that of its voucher ( %2 ). Post it to a new voucher?",
                u"تاريخ المستند ( %1 ) لا يطابق تاريخ القيد ( %2 ). هل تريد ترحيله إلى قيد جديد؟"},
    nothingStays{u"\rچیزی از آن در %1 نمی‌ماند.", u"\rNothing of it stays on %1.",
                 u"\rلا يبقى منه شيء في %1."},
    movedOn{u"(ذخیره در سند جدید: %1)", u" (Saved in new voucher %1)", u" (تم الحفظ في القيد الجديد: %1)"},
    noHistory{u"خطا در ذخیره سازی اطلاعات کمکی [%1]", u"The history could not be stored [%1]",
              u"خطأ في حفظ السجل [%1]"};

// The posting is created outside the try block because the handler still needs it: a refusal is
// answered with the object's own result. Exceptions other than PostingRefusal pass through to the
// caller.
PostingResult post(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile,
                   const PostingStep& beforeCommit) {
    VoucherPosting posting(form, request, profile);
    try {
        PostingScope scope(form, request);
        const QString answer = posting.run(beforeCommit);
        // "Ignore", "Abort" and "Busy" return normally as well, so the answer has to be checked
        // before the scope is told that the posting is complete.
        if (answer == u"Ok") scope.completed();
        return posting.result(answer);
    } catch (const PostingRefusal& refusal) {
        // A refusal without a message ends the posting silently; the caller still gets its result.
        if (!refusal.message.isEmpty()) ShowInfoBox(refusal.message);
        return posting.result(refusal.result);
    }
}

}  // namespace

// The plan is kept in the request, where run() finds it and doesn't ask again. If planning is
// refused, request.plan isn't set here, so run() plans for itself and meets the refusal where it
// can be shown.
void planPosting(TFormInfo& form, PostingRequest& request) {
    const PostingScope scope(form, request);
    try {
        PostingPlan plan = VoucherPosting(form, request, firstPosting).plan();
        // Without old lines the unanswered choice stays in the plan, and run() later returns
        // "Ignore" or "Abort" for it. With old lines in voucher 12, the choice becomes the
        // existing voucher 12.
        const bool isUnanswered =
            plan.choice.outcome == VoucherChoice::Closed || plan.choice.outcome == VoucherChoice::Aborted;
        // The document is stored even if the user closes the question for a voucher. Its lines then go to the voucher
        // that has its old lines.
        if (isUnanswered && plan.oldLines.found()) plan.choice = {.number = plan.oldLines.voucher, .existing = true};
        request.plan = std::make_shared<PostingPlan>(plan);
    } catch (const PostingRefusal&) {
    }
}

PostingResult SaveToSanad(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit) {
    return post(form, request, firstPosting, beforeCommit);
}

PostingResult EditToSanad(TFormInfo& form, const PostingRequest& request, const PostingStep& beforeCommit) {
    return post(form, request, repeatedPosting, beforeCommit);
}

// The request, its voucher series and the profile are held by reference, so they must outlive this
// object. The time is taken once here and used when the voucher is closed.
VoucherPosting::VoucherPosting(TFormInfo& form, const PostingRequest& request, const PostingProfile& profile)
    : m_form(form),
      m_request(request),
      m_vouchers(request.vouchers),
      m_profile(profile),
      m_search(form, request, profile),
      m_followed(request.MasterSaveSanadNum),
      m_documentDate(request.PostingDate),
      m_time(QTime::currentTime().toString(QStringLiteral("HH:mm:ss"))) {}

TZyQuery VoucherPosting::query() const {
    return m_vouchers.query();
}

// Depends on m_number, so it is meaningful only once openVoucher() has set that. After moveOn() it
// selects the new voucher.
QString VoucherPosting::ofVoucher() const {
    return sql(u"SanadYear=%n And SanadNum=%n", m_vouchers.year, m_number);
}

// choose() needs m_oldLines and may change m_followed and m_documentDate. So the search comes
// before it, and the plan is put together after it.
PostingPlan VoucherPosting::plan() {
    m_oldLines = m_search.find();
    const VoucherChoice choice = choose();
    return {m_oldLines, choice, m_followed, m_documentDate};
}

// Returns "Ok" also if there was nothing to do. Stops by the user or the queue are returned as
// answers, while refusals are thrown and handled in post().
QString VoucherPosting::run(const PostingStep& beforeCommit) {
    m_form.LoadingType(QString::number(m_form.SType), QString::number(m_form.AType), QString::number(m_form.VType));
    const PostingPlan plan = m_request.plan ? *m_request.plan : this->plan();
    const VoucherChoice& choice = plan.choice;
    // The plan may have been made by another VoucherPosting object, in planPosting(). What
    // choose() changed there has to be copied into this one.
    m_oldLines = plan.oldLines;
    m_followed = plan.followed;
    m_documentDate = plan.documentDate;
    if (choice.outcome == VoucherChoice::Closed) return QStringLiteral("Ignore");
    if (choice.outcome == VoucherChoice::Aborted) return QStringLiteral("Abort");
    if (choice.outcome == VoucherChoice::RefusedOutcome) throw PostingRefusal{.message = choice.refusal};
    // A date that came with the choice of voucher takes precedence over the document's own from
    // here on.
    if (!choice.date.isEmpty()) m_documentDate = choice.date;

    LineWriter writer(m_form, m_request, m_profile, m_oldLines);
    PostedLines lines = writer.lines();
    m_mode = writer.mode();
    m_editedOnly = writer.editedRowsOnly();
    const bool hasLines = std::ranges::any_of(lines, &PostedLine::isWritten);
    // Some documents, such as opening entries, consist of voucher lines alone. If no line is left, posting them means
    // to delete the old lines, for which the user needs the right.
    const bool onlyLines = hasOnlyLines();
    // With neither old nor new lines nothing is written, and the new numbers in the result stay
    // zero. If only edited rows are posted, the right to delete can't be judged yet, since other
    // rows may still have lines; write() checks it after the removal.
    if (onlyLines && !hasLines && !toSecondDatabase()) {
        if (!m_oldLines.found()) return QStringLiteral("Ok");
        if (!m_editedOnly && !DmLocal().GetUserAccess(m_form.ObjectId).CanDelete)
            throw PostingRefusal{.message = messageText(messages::noRight)};
    }

    {
        // The ticket lives only in this block, so the turn in the queue doesn't last through the
        // message boxes below. Without a turn nothing has been written yet.
        const SaveQueueTicket ticket(postingQueue, m_vouchers.inNetwork);
        if (!ticket.hasTurn()) return QStringLiteral("Busy");
        write(lines, choice, beforeCommit);
    }
    // Reached only if write() has committed. A refusal thrown there skips this, and the window
    // keeps its old numbers.
    writeBack(lines);
    showNotices(writer.notices());
    showNotices(m_notices);
    noteRules(m_form, RuleNote::WithoutEffect, writer.leftOverRules());
    noteRules(m_form, RuleNote::OnGroups, writer.rulesOnGroups());
    if (hasLines || !onlyLines) announce(hasLines);
    return QStringLiteral("Ok");
}

// True for opening entries and for forms whose base table is the table of voucher lines itself.
bool VoucherPosting::hasOnlyLines() const {
    return m_request.opening || sameName(m_form.BaseTable.trimmed(), m_vouchers.lines);
}

QString VoucherPosting::dateOf(int voucher) const {
    return readHeader(m_vouchers, voucher, m_profile.ledgerOnly).date;
}

// True: the document stays in its voucher. The document leaves only a voucher that has another date, and mostly only if
// the user agrees.
bool VoucherPosting::staysInVoucher() {
    // Without a date of its own the document can't disagree with its voucher. If the dates differ,
    // it leaves without a question when the voucher has no date or the request follows the day;
    // otherwise a "no" keeps it where it is.
    if (!m_profile.asksAboutDate || m_documentDate.isEmpty()) return true;
    const QString date = dateOf(m_oldLines.voucher);
    if (date == m_documentDate) return true;
    const QString question = datesDiffer.text().arg(m_documentDate, date) + nothingStays.text().arg(date);
    if (!date.isEmpty() && !m_request.followsDay &&
        !confirmUsual(question, messageText(messages::attention), BoxIcon::Warning))
        return true;
    // Otherwise choose() could go on to put the document into the voucher that was followed,
    // whatever the date of that one.
    m_followed = 0;
    return false;
}

// The first match wins: the number given for the second database, the voucher of the old lines,
// the voucher the document was opened from, the one followed, and last chooseVoucher(). `existing`
// marks a voucher that is expected to have a header already; takeNumber() checks that.
VoucherChoice VoucherPosting::choose() {
    if (toSecondDatabase()) return {.number = m_request.NewYearSanadNum};
    // Must come before the date comparisons below, which would otherwise treat the document as
    // undated.
    if (m_profile.takesInvoiceDate && m_documentDate.isEmpty() && services().documents->onShow())
        if (const TZyColumn* date = m_form.MasterColumn.ColumnByField(u"FactorDate")) m_documentDate = date->Value();
    if (m_oldLines.found()) {
        if (!m_request.field.isEmpty() && m_request.NewYearSanadNum != 0) return {.number = m_request.NewYearSanadNum};
        if (staysInVoucher()) return {.number = m_oldLines.voucher, .existing = true};
    } else if (m_profile.asksAboutDate && !m_documentDate.isEmpty()) {
        m_followed = 0;  // a dated document doesn't join the voucher that the script posted into last
    }
    // A document that was opened from a voucher is posted there. With another date it isn't: it may be a new document
    // that was begun in the same window.
    if (const int opener = m_request.DocumentDetailSanadNum;
        opener != 0 && (m_documentDate.isEmpty() || dateOf(opener) == m_documentDate))
        return {.number = opener, .existing = true};
    if (services().documents->onShow() && m_followed != 0) return {.number = m_followed, .existing = true};
    return chooseVoucher(m_vouchers, m_documentDate, m_form.SType, m_form.AType);
}

// Until commit() a throw from any step, the caller's included, leaves the books as they were.
// Hence all checks that need stored data can run after the writing.
void VoucherPosting::write(PostedLines& lines, const VoucherChoice& choice, const PostingStep& beforeCommit) {
    MirroredTransaction transaction(*query().connection());
    // The first search ran before the transaction, perhaps before a question to the user, so the
    // old lines are looked up again.
    m_oldLines = m_search.findAgain(m_oldLines);
    const bool sameId = m_editedOnly && m_oldLines.found();  // rows that weren't edited keep their lines and id
    m_firstId = m_lastId = sameId ? m_oldLines.rasidNum : drawDocumentId(query(), m_vouchers.lines);
    openVoucher(takeNumber(choice));

    // Has to happen before removeOldLines(), because it reads the stored lines that are about to
    // go. Edited rows are left out, since the document isn't rewritten as a whole then.
    if (hasOnlyLines() && m_oldLines.found() && !m_editedOnly) {
        TZyQuery stored = query();
        stored.ExecSQL(sql(u"Select * From %i Where %c And %c Order By SanadOrder", m_vouchers.lines,
                           m_oldLines.condition, lineIsInUse));
        keepUnknownCells(lines, *m_form.Grid, stored);
    }
    // The order counts: the removal hands old ids and places to the new lines of edited rows,
    // placeLines() gives a place to those still without one, and writeLines() stores both.
    QList<int> changedVouchers = removeOldLines(lines);
    placeLines(lines);
    writeLines(lines);
    const bool hasLines = std::ranges::any_of(lines, &PostedLine::isWritten);
    // Edited rows may have lost the last lines of the document, which amounts to deleting it. That
    // shows only now, with the old lines gone; without the right to delete, the throw brings them
    // back.
    if (m_editedOnly && !hasLines && hasOnlyLines() && !DmLocal().GetUserAccess(m_form.ObjectId).CanDelete &&
        query().ExecSQL(sql(u"Select Top 1 SanadNum From %i Where %c And %c", m_vouchers.lines, m_oldLines.condition,
                            lineIsInUse)) == 0)
        throw PostingRefusal{.message = messageText(messages::noRight)};
    // A checked voucher is no longer marked as checked if it gets a further document, which its checker hasn't seen.
    if (!toSecondDatabase() && m_oldLines.voucher != m_number && hasLines)
        query().RunSQL(sql(u"Update %i Set SanadKind=%n Where %c And SanadKind=%n", m_vouchers.headers, temporaryKind,
                           ofVoucher(), checkedKind));
    if (m_profile.verifies && !isSet(Marker::NoVerification)) verify(lines);
    // Vouchers that only lost lines are renumbered, too. The voucher with the new lines goes to
    // the front unless it is listed already.
    if (hasLines && !changedVouchers.contains(m_number)) changedVouchers.prepend(m_number);
    for (const int voucher : changedVouchers) {
        // openVoucher() has noted the state of the current voucher, so only the others need their
        // header read, and none in the second database.
        const auto isFinal = [&] { return readHeader(m_vouchers, voucher, m_profile.ledgerOnly).kind == finalKind; };
        if (voucher == m_number ? m_isFinal : !toSecondDatabase() && isFinal()) m_finalVouchers << voucher;
        renumber(voucher);
    }
    closeVoucher();
    // Runs last so that the caller's step sees the finished voucher and can still undo it all by
    // throwing. If several ids were drawn, it gets the last.
    if (beforeCommit) beforeCommit({m_lastId, m_number});
    transaction.commit();
}

// Settles the number inside the transaction, since an automatic one or a new header depends on
// what is stored by then.
int VoucherPosting::takeNumber(const VoucherChoice& choice) {
    const bool isOpening = m_form.AType == openingKind;
    const int wanted = choice.automatic
                           ? automaticVoucher(m_vouchers.year, m_documentDate, NumberingRules::Automatic, isOpening)
                           : choice.number;
    if (!toSecondDatabase() && wanted != 0 && StateLock(m_vouchers, wanted)) refuseLockedVoucher(wanted);
    // If the voucher chosen as existing has no header any more, its number isn't simply reused: it
    // goes to takeVoucher() as a wish, like the number of a new voucher.
    if (choice.existing && readHeader(m_vouchers, wanted, m_profile.ledgerOnly).count > 0) return wanted;
    VoucherSeries series = m_vouchers;
    series.forOpening = m_request.opening || isOpening;
    const VoucherNumber taken = takeVoucher(series, wanted, m_documentDate);
    if (taken.number == 0) throw PostingRefusal{QStringLiteral("Ignore"), taken.refusal};
    // The voucher taken may bring another date, and openVoucher() uses this one to date an empty
    // voucher.
    m_documentDate = taken.date;
    return taken.number;
}

// Prepares the voucher for new lines. Some books have two headers of one number: the later is deleted.
void VoucherPosting::openVoucher(int number) {
    // Set first, because ofVoucher() and moveOn() work with it.
    m_number = number;
    if (toSecondDatabase()) {
        m_date = session().WorkingDate;
        // Lines that the voucher already has for this AvalDoreh value would otherwise stand beside
        // the ones written next.
        if (m_request.field.compare(u"AvalDoreh", Qt::CaseInsensitive) == 0)
            query().RunSQL(
                sql(u"Delete From %i Where %c And AvalDoreh=%s", m_vouchers.lines, ofVoucher(), m_request.value));
        return;
    }
    VoucherHeader header = readHeader(m_vouchers, number, m_profile.ledgerOnly);
    if (header.count > 1) query().RunSQL(sql(u"Delete From %i Where SanadId=%n", m_vouchers.headers, header.lastId));
    // A voucher that may not be changed either ends the posting or, if the profile allows, is
    // swapped for a new one. After moveOn() both m_number and `header` belong to the new voucher.
    if (!mayChange(header.kind)) {
        if (!m_profile.movesOn) throw PostingRefusal{.message = messageText(messages::voucherIsFinal)};
        header = moveOn();
    }
    m_date = header.date;
    m_isFinal = header.kind == finalKind;

    // This runs before the old lines are removed. A voucher that holds nothing but this document's
    // old lines therefore doesn't count as empty and keeps its date, unless that is blank.
    const bool isNew = m_profile.datesEmptyVoucher && query().ExecSQL(sql(u"Select Top 1 SanadNum From %i Where %c",
                                                                          m_vouchers.lines, ofVoucher())) == 0;
    if (!isNew && !m_date.trimmed().isEmpty()) return;
    m_date = bookingDate(m_documentDate);
    query().RunSQL(sql(u"Update %i Set SanadDate=%s Where SanadId=%n", m_vouchers.headers, m_date, header.id));
}

// The lock has to be released while m_number still names the final voucher. The user learns of the
// change from a notice, which run() shows after the commit.
VoucherHeader VoucherPosting::moveOn() {
    releaseOwnLock(m_vouchers, m_number);
    const VoucherNumber next = takeVoucher(m_vouchers, 0, m_documentDate);
    if (next.number == 0) throw PostingRefusal{.message = next.refusal};
    m_documentDate = next.date;
    m_number = next.number;
    m_notices << messageText(messages::voucherIsFinal) + movedOn.text().arg(m_number);
    return readHeader(m_vouchers, m_number, m_profile.ledgerOnly);
}

// Deletes the old lines that the new ones replace, or takes their amounts away. Returns the vouchers of these lines.
QList<int> VoucherPosting::removeOldLines(PostedLines& lines) {
    // Each run of lines with the same gridRow is handled as one row: rows 3, 3, 5 give two calls.
    // The lines of a row must therefore be adjacent, or a second call would find its old lines and
    // their places gone.
    QList<int> vouchers;
    if (m_editedOnly) {
        for (auto first = lines.begin(); first != lines.end();) {
            const auto next = std::find_if(first, lines.end(),
                                           [&](const PostedLine& line) { return line.gridRow != first->gridRow; });
            for (const int voucher : replaceEditedRow({first, next}))
                if (!vouchers.contains(voucher)) vouchers << voucher;
            first = next;
        }
        return vouchers;
    }
    if (!m_oldLines.found()) return {};
    // Determined before retireLines(), as the condition may no longer find the lines afterwards.
    vouchers = m_search.changeableVouchers(m_oldLines.condition);
    retireLines(m_oldLines, m_request, m_profile);
    return vouchers;
}

// Deletes the old lines of an edited row, whose places the new lines take. A row whose new lines are refused keeps its
// old lines. Returns the vouchers that have lost lines.
QList<int> VoucherPosting::replaceEditedRow(std::span<PostedLine> lines) {
    const int row = lines.front().gridRow;
    const int oldId = int(CleanTextToInt64(m_form.Grid->GetByField(u"RasIdNum", row)));
    // A row counts as refused only if none of its lines is written and at least one was refused.
    // If its lines are merely left out, the old ones are deleted and the row is noted in
    // m_emptiedRows.
    const bool refused = std::ranges::none_of(lines, &PostedLine::isWritten) &&
                         std::ranges::count(lines, LineState::Refused, &PostedLine::state) > 0;
    if (oldId == 0 || refused) return {};

    // The id alone isn't enough, since rows of one document can share it; ColumnNum tells them
    // apart.
    const QString oldLines = sql(u"SanadYear=%n And RasIdNum=%n And ColumnNum=%n", m_vouchers.year, oldId,
                                 m_form.Grid->GetByField(u"ColumnNum", row).trimmed());
    const QList<int> vouchers = m_search.changeableVouchers(oldLines);
    // The places must be read before the deletion. If the old lines stood at 4 and 5 and there are
    // three new ones, the first two get 4 and 5, and the third keeps 0 for placeLines() to fill.
    QStringList places =
        query().ExecSQL(sql(u"Select SanadOrder From %i Where %c Order By SanadOrder", m_vouchers.lines, oldLines),
                        QStringLiteral("SanadOrder"));
    DeleteDocument(m_vouchers.lines, oldLines);
    if (std::ranges::none_of(lines, &PostedLine::isWritten)) m_emptiedRows << row;
    for (PostedLine& line : lines) {
        if (!line.isWritten()) continue;
        line.rasidNum = oldId;
        if (!places.isEmpty()) line.order = CleanTextToReal(places.takeFirst());
    }
    return vouchers;
}

// Decides where new lines stand in the voucher: where the document's old lines stood, behind old lines that stay, or at
// the end.
void VoucherPosting::placeLines(PostedLines& lines) const {
    // Steps are small enough to fit before the next whole number. Three lines of a document that
    // stood at 7 get 7, 7.01 and 7.02, ahead of a line at 8. With 179 lines the step is 0.9 / 180
    // = 0.005, so the last stands at 7.89. renumber() makes whole numbers of them afterwards.
    const bool samePlace = m_oldLines.order != 0 && m_number == m_oldLines.voucher;
    const double step = samePlace ? std::min(0.01, 0.9 / double(lines.size() + 1)) : 1;
    double order = samePlace ? m_oldLines.order : NextSanadOrder(query(), m_vouchers.lines, m_number);
    if (samePlace && m_editedOnly) order = lastPlace(lines) + step;
    for (PostedLine& line : lines) {
        // An order of 0 means that a line has no place yet; places taken over from an edited row
        // stay.
        if (!line.isWritten() || line.order != 0) continue;
        line.order = order;
        order += step;
    }
}

// Looks at stored lines and at `lines`, because the new lines of edited rows have their places but
// aren't inserted yet.
double VoucherPosting::lastPlace(const PostedLines& lines) const {
    TZyQuery stored = query();
    stored.ExecSQL(sql(u"Select Max(SanadOrder) As Highest From %i Where %c And %c", m_vouchers.lines, ofVoucher(),
                       m_oldLines.condition));
    double last = std::max(m_oldLines.order, stored.number(u"Highest"));
    for (const PostedLine& line : lines) last = std::max(last, line.order);
    return last;
}

void VoucherPosting::writeLines(PostedLines& lines) {
    const bool ofRows = std::ranges::any_of(lines, [](const PostedLine& line) { return line.column != 0; });
    // One offset shifts all columns of this posting, so lines that share a column still do. If
    // MaxRecord() gives 41, column 1 becomes 41 and column 2 becomes 42. Column 0, for lines
    // without a column, stays 0.
    const int column = ofRows ? query().MaxRecord(m_vouchers.lines, QStringLiteral("ColumnNum")) - 1 : 0;
    const bool idForEachRow =
        toSecondDatabase() &&
        (m_mode == PostingMode::Rows || (m_profile.idForRowsBeforeSums && m_mode == PostingMode::RowsThenSums));
    int row = 0;
    for (PostedLine& line : lines) {
        if (!line.isWritten()) continue;
        // The first row keeps the id drawn in write(); each change of row after it draws another.
        // Lines of one row share their id, and m_firstId to m_lastId spans the ids, which verify()
        // relies on.
        if (idForEachRow && row != 0 && line.gridRow != row) m_lastId = drawDocumentId(query(), m_vouchers.lines);
        row = line.gridRow;
        // Lines of edited rows already carry the id of the lines they replace.
        if (line.rasidNum == 0) line.rasidNum = m_lastId;
        if (line.column != 0) line.column += column;
        const auto number = [&line](const QString& name, const QString& value) {
            setItem(line.record, name, value, ftInteger);
        };
        number(QStringLiteral("SanadYear"), m_vouchers.year);
        number(QStringLiteral("SanadNum"), QString::number(m_number));
        number(QStringLiteral("SanadOrder"), numberText(line.order));
        number(QStringLiteral("RasidNum"), QString::number(line.rasidNum));
        number(QStringLiteral("ColumnNum"), QString::number(line.column));
        setItem(line.record, QStringLiteral("SanadDate"), m_date);
        setItem(line.record, QStringLiteral("SanadYearC"), m_vouchers.year);
        setItem(line.record, QStringLiteral("SanadNumC"), QString::number(m_number));
        // The key is kept in the line for writeBackRow(), which can put it into the grid.
        line.key = InsertDocument(m_vouchers.lines, line.record, FmNewMode, target());
    }
}

// Throws PostingRefusal if the stored lines have another total than `lines`, so that the posting is undone.
void VoucherPosting::verify(const PostedLines& lines) const {
    // Selects by the range of ids, since writeLines() may have drawn several. Both sides pass
    // through numberText(), so they are compared in the same written form rather than as raw
    // floating-point values.
    TZyQuery stored = query();
    stored.ExecSQL(
        sql(u"Select Sum(Bedehkar) As Bed,Sum(Bestankar) As Bes From %i Where %c And RasidNum Between %n And %n",
            m_vouchers.lines, ofVoucher(), m_firstId, m_lastId));
    const VoucherTotals totals = writtenTotals(lines);
    if (numberText(totals.debit.toDouble()) != numberText(stored.number(u"Bed")) ||
        numberText(totals.credit.toDouble()) != numberText(stored.number(u"Bes")))
        throw PostingRefusal{.message = linesDiffer};
}

// Numbers the lines of a voucher 1, 2, 3 in their order (SanadOrder).
void VoucherPosting::renumber(int voucher) const {
    // DocCode settles the order of lines with equal places. Only lines whose number changes are
    // updated: 1, 2, 2.01, 3 becomes 1, 2, 3, 4 with two updates.
    TZyQuery stored = query();
    stored.ExecSQL(
        sql(u"Select DocCode,SanadOrder From %i Where SanadYear=%n And SanadNum=%n Order By SanadOrder,DocCode",
            m_vouchers.lines, m_vouchers.year, voucher));
    const sqlserver::ResultSet lines = stored.rows();
    for (int i = 0; i < lines.rowCount(); ++i)
        if (lines.text(i, 1) != QString::number(i + 1))
            query().RunSQL(
                sql(u"Update %i Set SanadOrder=%n Where DocCode=%n", m_vouchers.lines, i + 1, lines.text(i, 0)));
}

void VoucherPosting::closeVoucher() {
    if (toSecondDatabase()) {
        // A failed copy to the history doesn't undo the posting; it only adds a notice for the
        // user.
        if (m_profile.copiesOpeningToHistory && isSet(Marker::NoVerification) &&
            !copyToHistory(m_vouchers.lines, ofVoucher(), target()))
            m_notices << noHistory.text().arg(m_vouchers.lines);
    } else {
        SaveSanad(m_vouchers, m_number, FmEditMode, m_time);
    }
    // If the posting moved on, moveOn() has already released the lock of the final voucher, and
    // m_number names the new one here.
    releaseOwnLock(m_vouchers, m_number);
    // What a supervisor posts counts as checked (iddos). An index alone answers the inner select; without that the
    // server would read all lines of the user.
    if (!toSecondDatabase() && session().CurrentUserSupervisor == 1 && m_vouchers.lines == u"Documents")
        query().RunSQL(
            sql(u"Update Documents Set iddos='*' Where DocCode In (Select DocCode From Documents Where UserName=%s And "
                u"iddos='0')",
                session().CurrentUserFullName));
}
