/*
 * Loads a stored or new voucher into the window's header fields and grid, keeps typed lines apart
 * from posted ones, and gathers the result into a draft for saving. open() and startNew() both end
 * in finishOpening(), which dresses the lines and takes the snapshot that isChanged() compares
 * with. recover() and readDocumentsAgain() each swap one kind of line through replaceLines() and
 * leave the other kind standing. The cells live in the window's grid; the sheet itself keeps the
 * number, version and seen state that draft() hands on. addMissingColumns() has to come first,
 * since the rest reads hidden columns by name.
 */
#include "forms/voucher/VoucherSheet.h"

#include "posting/vouchers/ClosingLines.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr QStringView typedFields[] = {u"SubjectCode",      u"SubjectName",      u"SubjectFreeCode", u"SubjectFreeName",
                                       u"SubjectFree2Code", u"SubjectFree2Name", u"DocNote",         u"Bedehkar",
                                       u"Bestankar",        u"BedehkarEx",       u"BestankarEx",     u"ExchangeName"};
// Fields that tell which line it is, and of which document. A copied line gets none of them.
constexpr QStringView originFields[] = {u"DocCode",     u"SanadOrder", u"RasIdNum",  u"ObjectNum", u"AType",
                                        u"SType",       u"VType",      u"ATypeText", u"STypeText", u"VTypeText",
                                        u"ASType",      u"VSType",     u"VVType",    u"AvalDoreh", u"MadrakNo",
                                        u"DocRelation", u"Edited",     u"NotUse",    u"IDCheck"};
// draft() writes these as the text of the parsed amount, not as the cell shows them.
constexpr QStringView amountFields[] = {u"Bedehkar", u"Bestankar", u"BedehkarEx", u"BestankarEx"};

constexpr TColor postedColour = 0xF0F0F0, otherDocumentColour = 0xCDFFE1, retiredColour = 0x8AFFFF;
constexpr Phrase onlyLooks{u"فقط نمایش", u"View only", u"للعرض فقط"},
    noRight{u"مجوز اصلاح ندارید", u"You have no right to edit", u"ليس لديك صلاحية التعديل"};

// The posted lines of one document share a colour, which changes with the document.
void tellDocumentsApart(GridTable& lines) {
    // Works on neighbouring lines: RasIdNum 5, 5, 8, 5 gives posted, posted, other, posted colour,
    // as each change of number flips isOther. Lines in a different colour, typed or retired, are
    // skipped and don't count as a change.
    std::optional<QString> document;
    bool isOther = false;
    for (const int row : lines.dataRows()) {
        RowState state = lines.rowState(row);
        if (state.Color != postedColour) continue;
        const QString own = lines.GetByField(u"RasIdNum", row);
        isOther ^= document.value_or(own) != own;
        document = own;
        if (isOther) state.Color = otherDocumentColour;
        lines.setRowState(row, state);
    }
}

bool isOrigin(const QString& field) {
    return std::ranges::any_of(originFields, [&](QStringView name) { return sameName(name, field); });
}

}  // namespace

void VoucherSheet::addMissingColumns() {
    const auto add = [this](QStringView field) {
        if (lines().fieldIndex(field) >= 0 || field == u"DocRelation") return;  // DocRelation isn't stored
        TZyColumn& column = lines().addColumn();
        column.FieldName = column.DisplayName = field.toString();
        column.setVisible(false);
    };
    std::ranges::for_each(typedFields, add);
    std::ranges::for_each(originFields, add);
    // A definition may bring DocRelation along; marking it calculated keeps it apart from the
    // stored fields.
    if (TZyColumn* relation = lines().ColumnByField(u"DocRelation")) relation->FieldKind = fkCalculated;
    lines().columnsChanged();
    for (const char* field : {"SanadNum", "SanadDate", "SanadKind"})
        if (!header().LocateField(QString(field))) header().AddItem({}, field, {}, EtText);
}

void VoucherSheet::startNew() {
    m_number = 0;
    m_storedState = Temporary;
    m_storedDate.clear();
    m_version.clear();
    m_seen.clear();
    // Has to be set before finishOpening(), which makes the grid read-only by it.
    m_whyReadOnly = m_window.CanViewOnly ? onlyLooks.text() : QString();
    const QString today = m_begunOn = session().WorkingDate;
    // Outside the fiscal year today would be no valid date for the voucher, so the last voucher's
    // date is offered.
    const QString date =
        isInFiscalYear(today) ? today : readVoucherHeader(neighbourOf(0, Neighbour::Last)).text(u"SanadDate");
    header().Clear();
    // Only shown: m_number stays 0, and by that draft() asks for a new voucher.
    header().setItemByField(u"SanadNum", QString::number(nextVoucherNumber()));
    header().setItemByField(u"SanadDate", date);
    header().setItemByField(u"SanadKind", QString::number(Temporary));
    if (header().LocateField(u"SanadNote")) header().setItemByField(u"SanadNote", lastDescription(today));
    TZyQuery none(nullptr);
    lines().FillGrid(none, false);
    finishOpening();
}

bool VoucherSheet::open(int number) {
    // The version first: a save between the readings then refuses ours instead of being overwritten.
    const QByteArray version = voucherVersion(number);
    TZyQuery head = readVoucherHeader(number), rows = readVoucherLines(number);
    // Up to here only locals were filled, so answering false leaves the sheet untouched.
    if (head.recordCount() == 0) return false;
    m_number = number;
    m_version = version;
    // Taken from the same rows that fill the grid, so it describes the lines the user is really
    // shown.
    m_seen = stateOfLines(rows);
    m_storedState = head.integer(u"SanadKind");
    m_storedDate = head.text(u"SanadDate");
    // Needs m_number and m_storedState of this voucher, so it can't move above them.
    m_whyReadOnly = reasonToOnlyLook();
    header().FillData(head, false);
    header().setItemByField(u"SanadKind", QString::number(m_storedState));
    lines().FillGrid(rows, false);
    finishOpening();
    return true;
}

QString VoucherSheet::reasonToOnlyLook() {
    // The first reason that applies wins, and the later tests aren't run. The StateLock temporary
    // lives until the end of the whole expression, so heldByAnother() is called while it still
    // exists.
    return m_window.CanViewOnly                    ? onlyLooks.text()
           : !m_window.UserAccess.CanEdit          ? noRight.text()
           : !mayChange(m_storedState)             ? closedToUser(m_number)
           : StateLock(activeVouchers(), m_number) ? heldByAnother(m_number)
                                                   : QString();
}

bool VoucherSheet::isOfEarlierDay() const {
    // As soon as something has been typed the answer is false, so a draft that was carried past
    // midnight isn't thrown away by the caller.
    return m_number == 0 && m_begunOn != session().WorkingDate && !isChanged();
}

void VoucherSheet::dressLine(int row) {
    const bool retired = text(u"NotUse", row) == u"1";
    // Zeros are shown as empty cells. A retired line loses its amounts whatever they are, so a
    // debit of 500 no longer counts in the totals or in difference(), but it keeps a MadrakNo
    // other than 0.
    for (const QStringView field : {u"Bedehkar", u"Bestankar", u"MadrakNo"})
        if (amount(field, row).isZero() || (retired && field != u"MadrakNo")) lines().SetByField(field, row, {});
    const TColor colour = retired ? retiredColour : postedColour;
    lines().setRowState(row, isPosted(row) ? RowState{.CanEdit = false, .Color = colour} : RowState{});
}

void VoucherSheet::finishOpening() {
    m_storedLines.clear();
    form().chosenCodes.clear();
    for (const int row : lines().dataRows()) {
        // Dressing comes before tellDocumentsApart(), which recognises posted lines by the colour
        // given here.
        dressLine(row);
        m_storedLines << text(u"DocCode", row).toInt();
    }
    tellDocumentsApart(lines());
    lines().Readonly = !m_whyReadOnly.isEmpty();
    lines().placeCursor(1, 1);
    lines().updateTotals();
    // Taken after dressing, which empties cells; taken earlier, an untouched voucher would already
    // count as changed. onOpened comes last, so its listener finds the sheet complete.
    m_unchanged = contents();
    onOpened();
}

void VoucherSheet::replaceLines(bool posted, TZyQuery stored) {
    insertLine(lines().rowCount());  // keeps the grid from running empty
    // Goes upwards, so that deleting a row doesn't shift those still to be looked at. It starts
    // above the spare row just added, and row 0 isn't a line.
    for (int row = lines().rowCount() - 2; row >= 1; --row)
        if (isPosted(row) == posted) lines().DelRow(row);
    for (int row = 0; !stored.atEnd(); stored.next()) {
        // Puts each line at its SanadOrder, but below the one inserted before it and no lower than
        // the spare row. With two kept lines and the spare in row 3, orders 2 and 9 go to row 2
        // and then to row 4, where the spare has moved by then.
        row = std::clamp(int(stored.number(u"SanadOrder")), row + 1, lines().rowCount() - 1);
        insertLine(row);
        lines().DataBaseToRow(stored, row);
        // A recovered line keeps its DocCode if the voucher was opened with that line. Otherwise
        // the code is emptied, draft() turns that into 0, and the line is saved as a new one.
        if (!posted && !m_storedLines.remove(stored.integer(u"DocCode"))) lines().SetByField(u"DocCode", row, {});
        dressLine(row);
    }
    lines().placeCursor(1, 1);
    lines().updateTotals();
}

int VoucherSheet::recover(const EarlierState& state) {
    const TZyQuery earlier = readEarlierLines(m_number, state);
    // With nothing to recover the typed lines stay as they are and the answer is 0. Otherwise
    // m_unchanged is left alone, so that the recovered lines count as not yet saved.
    if (earlier.recordCount() > 0) replaceLines(false, earlier);
    return earlier.recordCount();
}

void VoucherSheet::readDocumentsAgain() {
    // Read before the lines: a document posted in between then leaves m_seen older than the grid,
    // which errs towards lines not seen. m_version stays, since typed lines aren't read again.
    m_seen = stateOfLines(readVoucherLines(m_number));
    replaceLines(true, readPostedLines(m_number));
    tellDocumentsApart(lines());
}

QStringList VoucherSheet::contents() const {
    QStringList all;
    for (const TDualItem& field : header().ToDualList(false)) all << field.Value.trimmed();
    for (const int row : lines().dataRows()) {
        if (isBlank(row)) continue;
        // Column 0 is left out. Number cells are compared by value, so an empty cell and one with
        // 0 are the same, and blank rows don't count as a change.
        for (int index = 1; index < lines().columnCount(); ++index) {
            const QString cell = lines().cell(index, row);
            all << (lines().column(index).isNumber() ? amountOrZero(cell).text() : cell.trimmed());
        }
    }
    return all;
}

// True: the voucher closes the year. Lines that are added to it later, as for a corrected sale, close the year, too.
bool VoucherSheet::closesYear() const {
    bool closes = false;
    for (const int row : lines().dataRows()) {
        // Only typed lines that are already stored decide. One of them outside the closing period
        // makes the answer false, and so does having none, as in a new voucher.
        if (isPosted(row) || text(u"DocCode", row).isEmpty()) continue;
        closes = text(u"AvalDoreh", row) == closingPeriod;
        if (!closes) break;
    }
    return closes;
}

VoucherDraft VoucherSheet::draft() const {
    VoucherDraft draft{m_number, m_version, m_seen, header().ToDualList(false)};
    const bool closes = closesYear();
    for (const int row : lines().dataRows()) {
        if (isBlank(row)) continue;
        // A posted line goes in with its DocCode and an empty record: it holds its place in the
        // order, while its contents stay with the document.
        VoucherDraft::Line& line = draft.lines.emplace_back(text(u"DocCode", row).toInt());
        if (isPosted(row)) continue;
        line.record = lines().ToDualList(row, false);
        for (const QStringView field : amountFields) line.record.SetByName(field, amount(field, row).text());
        if (closes) line.record.SetByName(u"AvalDoreh", closingPeriod);
    }
    return draft;
}

Amount VoucherSheet::amount(QStringView field, int row) const {
    return amountOrZero(text(field, row));
}

Amount VoucherSheet::difference() const {
    return lines().sumOf(u"Bedehkar") - lines().sumOf(u"Bestankar");
}

bool VoucherSheet::isBlank(int row) const {
    // Text in other columns doesn't count: a row with nothing but a SubjectFreeCode is blank, and
    // draft() leaves it out.
    return !isPosted(row) && text(u"SubjectCode", row).isEmpty() && text(u"DocNote", row).isEmpty() &&
           amount(u"Bedehkar", row).isZero() && amount(u"Bestankar", row).isZero();
}

bool VoucherSheet::isPosted(int row) const {
    // One of the four marks is enough, so a retired line counts as posted even without a document
    // number.
    return !text(u"STypeText", row).isEmpty() || text(u"ObjectNum", row).toInt() != 0 ||
           text(u"IDCheck", row).toInt() != 0 || text(u"NotUse", row) == u"1";
}

void VoucherSheet::insertLine(int row, const TDualList& values) {
    lines().AppRow(row);
    lines().setRowState(row, {});
    // Leaving out the origin fields makes a copy of a posted line a typed one, with no DocCode and
    // open to editing.
    for (const TDualItem& value : values)
        if (!isOrigin(value.Name)) lines().SetByField(value.Name, row, value.Value);
}

void VoucherSheet::selectLine(const QString& codeOrNote) {
    // A space marks the text as a note, as in "Cash sale"; "1204" is looked up as a DocCode. The
    // first match gets the cursor, and without one it stays where it is.
    const QStringView field = codeOrNote.contains(u' ') ? u"DocNote" : u"DocCode";
    for (const int row : lines().dataRows())
        if (text(field, row) == codeOrNote.trimmed()) return lines().placeCursor(1, row);
}
