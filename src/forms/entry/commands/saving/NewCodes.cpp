// Turns rows into new goods or accounts below their groups. A row that can't be saved stays in the window as it is, and
// is named.
#include "actions/engines/codes/CodeChanges.h"
#include "actions/engines/codes/CodeWrites.h"
#include "actions/engines/codes/FirstChild.h"
#include "actions/engines/codes/UsualUnit.h"
#include "actions/engines/loading/SelectClauses.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/saving/WriteRows.h"
#include "catalog/ItemBarcodes.h"
#include "forms/entry/engines/EntrySave.h"
#include "forms/entry/engines/Guards.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TotalWord.h"

#include <map>
#include <memory>

namespace {

// Each row is checked and written by itself, so a refused row doesn't hold back the others.
// saveNewCodes resolves the groups of all rows first, because that may ask the user, and then
// creates the codes in one block of writes. NewCodes keeps each group's free codes and names up to
// date while it goes, so rows of the same sheet can't take each other's code. At the end the saved
// rows leave the grid, and the others stay with their reasons.
constexpr int mostNamed = 10;
constexpr Phrase stored{u"%1 ردیف ذخیره شد", u"Rows saved: %1", u"السطور المحفوظة: %1"},
    stay{u"%1 ردیف ذخیره نشد و در پنجره مانده است:", u"Rows that weren't saved and stay in the window: %1",
         u"سطور لم تحفظ وبقيت في النافذة: %1"},
    ofRow{u"ردیف %1، «%2»: %3", u"Row %1, \"%2\": %3", u"السطر %1، «%2»: %3"},
    lacksName{u"نام ندارد", u"it has no name", u"بلا اسم"},
    isTotal{
        u"به سطر جمع فایل می‌ماند. با Ctrl+Del حذفش کنید؛ اگر کالا یا شخص است، کدش را هم بنویسید",
        u"it looks like the sheet's line of totals. Ctrl+Del drops it; if it is none, type its code, too",
        u"يبدو سطر المجاميع في الجدول. احذفه بـ Ctrl+Del، وإن لم يكن كذلك فاكتب رمزه أيضا"},
    lacksGroup{u"گروه ندارد", u"it has no group", u"بلا مجموعة"},
    noSuchGroup{u"گروه «%1» وجود ندارد", u"there is no group \"%1\"", u"لا توجد مجموعة «%1»"},
    closedGroup{u"در گروه «%1» چیزی اضافه نمی‌شود",
                u"nothing can be added to the group \"%1\"", u"لا يضاف شيء إلى المجموعة «%1»"},
    unfitCode{
        u"کد «%1» در این گروه جا نمی‌شود: پس از %2 حداکثر %3 رقم یا حرف لاتین. آن را خالی بگذارید تا پیشنهاد شود",
        u"the code \"%1\" doesn't fit this group: up to %3 digits or Latin letters behind %2. Leave it empty to "
        u"get one",
        u"الرمز «%1» لا يناسب هذه المجموعة: حتى %3 أرقام أو حروف لاتينية بعد %2. اتركه فارغا ليقترح رمز"},
    codeIsTaken{u"کد %1 از پیش هست: «%2»", u"the code %1 exists already: \"%2\"", u"الرمز %1 موجود: «%2»"},
    nameIsTaken{u"با کد %1 از پیش هست. اگر چیز دیگری است، کدش را هم بنویسید",
                u"it exists already, as %1. If this is another one, type its code, too",
                u"موجود بالرمز %1. إن كان غيره فاكتب رمزه أيضا"};

// Read once for each group and shared by its rows. A fault applies to each row of the group, and
// the other fields then have no use.
struct Group {
    QString code = {}, fault = {};
    int level = 0;  // level of the group's children
    FreeCodes free = {};
    QHash<QString, QString> names = {};  // codes of the group's children, by name
};

// findGroups must have seen a row before create gets it, since create looks its group up without a
// fallback.
class NewCodes {
public:
    // The column of the group, the group of rows that name none, and the codes in or below which it must be.
    NewCodes(const EntryCall& call, const QString& groupColumn, const QString& usualGroup, const QStringList& within)
        : m_grid(call.grid()),
          m_table(bareTable(call.form.TableName), bareTable(call.form.TableName)),
          m_within(within),
          m_usualGroup(usualGroup),
          m_code(Column::byField(m_grid, m_table.codeField())),
          m_name(Column::byField(m_grid, m_table.nameField())),
          m_group(Column::byField(m_grid, groupColumn)) {}

    // Before the transaction: a group may be an item until now, and then the user is asked.
    void findGroups(const std::vector<int>& rows) {
        for (const int row : rows) {
            const QString text = groupText(row);
            if (m_groups.contains(text)) continue;
            const QString code = text.isEmpty() ? QString() : codeOfGroup(text);
            // Two texts for one group must share one object. With separate lists of free codes, a
            // row that says "12" and one that says its name would be offered the same code. An
            // unknown text has no code and so never matches.
            const auto same = std::ranges::find_if(  // one row may name the group by code, another by name
                m_groups, [&](const auto& known) { return !code.isEmpty() && known.second->code == code; });
            m_groups.emplace(text, same != m_groups.end() ? same->second : std::make_shared<Group>(found(text, code)));
        }
    }

    // Stops at the first fault, so a row has just one reason. Nothing is written before all tests
    // have passed.
    QString create(int row) {  // "", or why not
        const QString name = m_name.text(row), typed = latinDigits(m_code.text(row)).trimmed();
        if (name.isEmpty()) return lacksName.text();
        // A typed code settles that the row is no line of totals. It also skips the search for the
        // same name below.
        if (typed.isEmpty() && beginsWithTotal(name)) return isTotal.text();
        Group& group = *m_groups.at(groupText(row));
        if (!group.fault.isEmpty()) return group.fault;
        const QString twin = typed.isEmpty() ? twinOf(row, group) : QString();
        if (!twin.isEmpty()) return nameIsTaken.text().arg(twin);

        // In group 12 with a width of 3, the free piece 005 makes the code 12005.
        const QString piece = typed.isEmpty() ? group.free.next().piece : pieceOf(typed, group);
        if (piece.isEmpty() && typed.isEmpty()) return messageText(messages::noFreeCode);
        if (piece.isEmpty())
            return unfitCode.text().arg(typed, group.code, QString::number(m_table.width(group.level)));
        const QString code = group.code + piece;
        // Asks the table again, because the group's free codes were read earlier.
        if (const QString owner = m_table.ownerOf(code); !owner.isEmpty()) {
            group.free.take(piece);  // perhaps somebody else's since the group was read
            // The piece was marked as taken just before, so the next round is offered another one,
            // until none is free. A typed code isn't replaced but refused.
            return typed.isEmpty() ? create(row) : codeIsTaken.text().arg(code, m_table.nameOf(owner));
        }
        createCode(
            {.table = m_table, .code = code, .parent = group.code, .level = group.level, .record = recordOf(row)});
        // These notes make later rows see the new code: its piece isn't offered again, and a
        // second row of the same name without a code is refused.
        group.free.take(piece);
        group.names.insert(comparableText(name), code);
        if (m_goods) m_goods->insert(comparableText(name), code);
        return {};
    }

    QString nameOf(int row) const { return m_name.text(row); }
    // Empty for tables that don't hold goods.
    QString barcodeOf(int row) const {
        return m_table.holdsGoods() ? Column::byField(m_grid, u"Mokhafaf1").text(row) : QString();
    }
    bool hasCode(int row) const { return !m_code.text(row).isEmpty(); }

private:
    // The key of m_groups. findGroups and create must both get it here, or a row's group isn't
    // found.
    QString groupText(int row) const {
        const QString text = m_group.text(row);
        return text.isEmpty() ? m_usualGroup : text;
    }

    // Finds a group by its code or its name.
    QString codeOfGroup(const QString& text) const {
        // Keeps the In list valid when there are no codes to add to it.
        QStringList named{QStringLiteral("''")};
        for (const QString& code : m_within) named << sql("%s", code);
        // An item counts as a group if it is on the first level, has children already or is one of
        // the codes given to the command.
        const QString isGroup = sql("(ParentCode='0' Or Nsub>0 Or %i In (%c))", m_table.codeField(), named.join(u','));
        // The code is tried before the name, so a text that is both means the code.
        for (const QString& column : {m_table.codeField(), m_table.nameField()}) {
            TZyQuery query = companyQuery();
            const QString wanted = column == m_table.codeField() ? latinDigits(text) : text;
            // Top 2 tells a single match from several. A name that two groups bear is answered
            // like an unknown one, not by chance with the first.
            if (query.ExecSQL(sql("Select Top 2 %i From %c Where %i=%u And %c", m_table.codeField(), m_table.name(),
                                  column, wanted, isGroup)) == 1)
                return query.text(0).trimmed();
        }
        return {};
    }

    Group found(const QString& text, const QString& code) const {
        if (text.isEmpty()) return {.fault = lacksGroup.text()};
        if (code.isEmpty()) return {.fault = noSuchGroup.text().arg(text)};
        Group group{.code = code};
        // One below the group itself, because the widths and free codes are those of its children.
        group.level = m_table.levelOf(group.code) + 1;
        // With "12" among the codes, 12 itself and 1203 are within, and 13 isn't. An empty list
        // allows each group.
        const bool isWithin = m_within.isEmpty() ||
                              std::ranges::any_of(m_within, [&](const QString& top) { return code.startsWith(top); });
        // mayGetChildren stands last, so it isn't reached for a group that the other tests have
        // closed.
        if (!isWithin || group.level >= m_table.levelCount() || !m_table.allows(group.code, CodeRight::Add) ||
            !mayGetChildren(m_table, group.code))
            return {.code = code, .fault = closedGroup.text().arg(m_table.nameOf(code))};
        group.free = m_table.freeCodes(group.code, group.level);
        TZyQuery known = companyRecords(sql("Select %i,%i From %c Where ParentCode=%s", m_table.codeField(),
                                            m_table.nameField(), m_table.name(), group.code));
        // Names are compared in their comparable form, here and wherever they are looked up.
        for (; !known.atEnd(); known.next()) group.names.insert(comparableText(known.text(1)), known.text(0).trimmed());
        return group;
    }

    // Goods of a row without a group may stand in another one than the usual, or on the first page, where they have a
    // unit.
    QString twinOf(int row, const Group& group) {
        const QString name = comparableText(m_name.text(row)), sibling = group.names.value(name);
        // A name in the group itself decides at once. The wider search is only for goods whose row
        // names no group, which is why the cell is tested and not groupText.
        if (!sibling.isEmpty() || !m_table.holdsGoods() || !m_group.text(row).isEmpty()) return sibling;
        // The first row that needs the list loads it, and create adds new goods to it from then
        // on.
        if (!m_goods) {
            m_goods.emplace();
            TZyQuery known =
                companyRecords(sql("Select %i,%i From %c Where IsNull(Nsub,0)=0 And (ParentCode<>'0' Or M1>'0')",
                                   m_table.codeField(), m_table.nameField(), m_table.name()));
            for (; !known.atEnd(); known.next())
                m_goods->insert(comparableText(known.text(1)), known.text(0).trimmed());
        }
        return m_goods->value(name);
    }

    // A sheet may have the whole code or its own part, which loses its leading zeros there.
    QString pieceOf(const QString& typed, const Group& group) const {
        // With group 12 and a width of 3, "12005" and "5" both give 005. "1234" is neither the
        // whole code nor short enough, so the answer is empty.
        const int width = m_table.width(group.level);
        const bool isWhole = typed.size() == group.code.size() + width && typed.startsWith(group.code);
        const QString piece = isWhole ? typed.mid(group.code.size()) : typed.rightJustified(width, u'0');
        // Padding doesn't shorten a long text, so the size must be tested as well.
        return piece.size() == width && isWellFormedCode(piece) ? piece : QString();
    }

    TDualList recordOf(int row) {
        TDualList record;
        // Empty cells are left out of the record instead of being written as empty values.
        for (const TDualItem& item : m_grid.ToDualList(row, false))
            if (!item.Value.trimmed().isEmpty()) record.Add() = item;
        // Goods without a unit get the usual one. A unit in the row stays.
        if (m_table.holdsGoods() && record.ByName(u"M1").trimmed().isEmpty()) put(record, "M1", m_unit);
        return record;
    }

    GridTable& m_grid;
    // Must stay above m_unit and the columns, which are initialized from it.
    const CodedTable m_table;
    const QStringList m_within;
    const QString m_usualGroup, m_unit = m_table.holdsGoods() ? usualUnitOfGoods() : QString();
    const Column m_code, m_name, m_group;
    std::map<QString, std::shared_ptr<Group>> m_groups;
    std::optional<QHash<QString, QString>> m_goods;  // codes of all items by name, once they are asked for
};

// Of 12 lines the first 10 are shown, and an ellipsis stands for the rest.
QString firstOf(const QStringList& lines) {
    const QString first = lines.mid(0, mostNamed).join(u'\n');
    return lines.size() > mostNamed ? first + QStringLiteral("\n…") : first;
}

void saveNewCodes(EntryCall& call) {
    // Takes over the cell that is still being edited. Without this its text would be missing from
    // the checks and the record.
    call.entry.gridWidget().protocol().storeEditor();
    GridTable& grid = call.grid();
    std::vector<int> rows, done;  // done: they leave the window, as empty rows of a sheet do
    for (const int row : grid.dataRows())
        if (!isUntouched(grid, row))
            rows.push_back(row);
        else if (row < grid.rowCount() - 1)
            done.push_back(row);
    if (rows.empty()) return rejectIncompleteRow(call, 1);
    if (!mayWrite(call, call.form.TableName, Right::Insert)) return call.stop();

    NewCodes codes(call, call.p1, call.value(call.p2).trimmed(), itemsOf(call.p3, u",").all());
    // Before CodeWrites begins below, so that no question waits inside the writes.
    codes.findGroups(rows);
    // Rows without a code come last, and get codes that the others leave free.
    std::ranges::stable_partition(rows, [&](int row) { return codes.hasCode(row); });
    // Ordered by row, although the rows are worked through in another order. The numbering below
    // depends on it.
    std::map<int, QString> faults;  // by row
    QStringList barcodes;
    {
        const WaitBoxGuard waiting(int(rows.size()));
        // Lives until the end of this block, and the messages come after it. Refused rows don't
        // stop its commit.
        CodeWrites writes;
        for (const int row : rows) {
            SetWaitDProgressText(row, savingRowsCaption);
            const QString fault = codes.create(row);
            if (!fault.isEmpty()) {
                faults.emplace(row, fault);
                continue;
            }
            // A saved row joins the list of those to remove, but the removal waits. Deleting here
            // would shift the rows still to come.
            done.push_back(row);
            barcodes << codes.barcodeOf(row);
        }
        writes.commit();
    }
    QStringList refused;
    // If rows 2 and 5 of 5 are refused, they are named as 1 and 2, their places once the others
    // are gone. Name and fault are filled in by one call, so a "%3" inside a name isn't taken for
    // a placeholder.
    for (const auto& [row, fault] : faults)  // a fault names the row by the place that the row will have
        refused << ofRow.text().arg(refused.size() + 1).arg(codes.nameOf(row), fault);
    const QString savedRows = stored.text().arg(int(rows.size()) - refused.size());
    const QStringList shared = notesOnSharedBarcodes(barcodes);
    const bool hasSaved = refused.size() < qsizetype(rows.size());
    // From the bottom up, because each deletion moves the rows below it: of 1 and 3, row 3 must go
    // first.
    std::ranges::sort(done, std::greater());
    for (const int row : done) grid.DelRow(row);
    endSave(call);
    if (refused.isEmpty() && shared.isEmpty()) return ShowAlert(savedRows);
    if (refused.isEmpty()) return ShowInfoBox(savedRows + u'\n' + firstOf(shared));

    // Set after endSave, because the refused rows are still unsaved work.
    grid.Modify = true;
    grid.placeCursor(1, 1);
    call.entry.focusGrid();
    QStringList lines{stay.text().arg(refused.size()), firstOf(refused)};
    // Each prepend goes to the top, so the message reads: saved rows, shared barcodes, then the
    // refused rows.
    if (!shared.isEmpty()) lines.prepend(firstOf(shared) + u'\n');
    if (hasSaved) lines.prepend(savedRows + u'\n');
    ShowInfoBox(lines.join(u'\n'));
    // With rows left over the save counts as unfinished, and the call is stopped even if others
    // were stored.
    call.stop();
}

}  // namespace

extern const Commands entryNewCodeCommands = {
    {"SaveNewCodes", In::PlainEntries, "group column; value of the usual group; [code of a group,…]",
     "Each row becomes a code of the definition's table, below its group; refused rows are named and stay",
     saveNewCodes},
};
