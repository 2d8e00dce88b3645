/*
 * Creates, changes and deletes rows of a coded table together with the rows that depend on them.
 * placedRecord() completes what was typed, and insertRow() or updateRow() writes it through one
 * CodeWrites, whose commit at the end makes the whole change stand. For a code below the banks'
 * parent, forChequeAccounts() repeats the step on the matching accounts below the two cheque
 * parents. Trouble with those becomes a note for the user, while a failure on the code itself ends
 * the work before the commit.
 */
#include "actions/engines/codes/CodeChanges.h"

#include "actions/engines/codes/CodeWrites.h"
#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "catalog/SourceQueries.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

const QString accountClass = QStringLiteral("DaemMov");

// The member pointer picks the parent out of BankAccounts, and the column of the bank's row
// receives the account's code. The name stands in where that parent has none.
struct ChequeAccount {
    QString BankAccounts::* parent;
    const char* column;  // of the bank's row
    Phrase name, exists;
};

constexpr ChequeAccount chequeAccounts[] = {
    {&BankAccounts::received,
     "AsnadD",
     {u"اسناد دریافتنی", u"Received Documents", u"أوراق القبض"},
     {u"کد [%1] اسناد دریافتنی وجود دارد", u"Code [%1] exists in received documents",
      u"الرمز [%1] موجود في أوراق القبض"}},
    {&BankAccounts::payable,
     "AsnadP",
     {u"اسناد پرداختنی", u"Payable Documents", u"أوراق الدفع"},
     {u"کد [%1] اسناد پرداختنی وجود دارد", u"Code [%1] exists in payable documents",
      u"الرمز [%1] موجود في أوراق الدفع"}},
};

// Calls visit(account, parent, code) for each account of cheques that belongs to a bank.
template <class Visit>
void forChequeAccounts(const BankAccounts& bank, const QString& parent, const QString& code, Visit visit) {
    if (!bank.serves(parent)) return;
    // The account keeps the bank's last piece: with the banks below 101 and a cheque parent 103,
    // bank 101005 gets 103005. A code that doesn't begin with its parent is appended whole.
    const QString piece = code.startsWith(parent) ? code.mid(parent.size()) : code;
    for (const ChequeAccount& account : chequeAccounts)
        if (const QString& above = bank.*account.parent; !above.isEmpty()) visit(account, above, above + piece);
}

// The format of the nearest ancestor that has one says which levels' names make it up: "1+3".
QString fullName(const CodeChange& change, const QString& name) {
    const CodedTable& table = change.table;
    const QStringList pieces = table.pieces(change.code, change.level);
    const auto codeOfLevel = [&](qsizetype count) { return pieces.first(count).join(QString()); };
    QString format;
    // Starts at the code itself and walks up, so its own format goes before its parent's.
    for (qsizetype count = pieces.size(); count > 0 && format.isEmpty() && table.has(table.own(u"Format")); --count)
        format = table.value(codeOfLevel(count), table.own(u"Format"));
    QStringList parts;
    // With the pieces 1, 02 and 003, the format 1+3 joins the name of code 1 and the name of the
    // code itself. Without a format, the names of levels 1 to 9 are joined as far as the code has
    // them.
    for (const QString& number : SplitText(format.isEmpty() ? QStringLiteral("1+2+3+4+5+6+7+8+9") : format, u"+")) {
        const int count = number.toInt();
        if (count < 1 || count > pieces.size()) continue;
        // The code's own name comes from the change, since the table holds the old one or none
        // until the write.
        const QString part = count == pieces.size() ? name : table.nameOf(codeOfLevel(count));
        if (part.isEmpty()) continue;
        parts << part;
        if (part[0].isLetter() && part[0].unicode() < 128)
            parts << QString(u'\u0650');  // keeps the names right to left
    }
    return parts.join(u' ');
}

QString typedName(const CodeChange& change) {
    const TDualItem* typed = change.record.ItemByName(change.table.nameField());
    return typed ? typed->Value : change.table.nameOf(change.code);
}

// Adds the fields that follow from the place in the tree. Fields that the table lacks may stay in,
// as CodeWrites drops them.
TDualList placedRecord(const CodeChange& change) {
    const CodedTable& table = change.table;
    TDualList record = change.record;
    put(record, table.codeField(), change.code);
    put(record, "ParentCode", change.parent);
    put(record, "ParentName", table.nameOf(change.parent));
    if (change.buildsFullName) put(record, "FullName", fullName(change, typedName(change)));
    if (table.is(u"Subject")) put(record, "SubjectRelation", change.code);
    if (!change.longCodes) return table.putLevels(record, change.code, change.level, typedName(change)), record;
    // Long codes aren't cut into pieces by width, so both level columns get the parent.
    put(record, "Level0", change.parent);
    put(record, "Level1", change.parent);
    return record;
}

// Copies a code's row to another place of the tree.
CodeChange relative(const CodeChange& change, const QString& parent, const QString& code, const QString& name) {
    // The typed fields go along with the copy; placedRecord() later overwrites its code, parent
    // and levels. If the new parent has no row, the level stays that of the original.
    CodeChange other = change;
    other.parent = parent;
    other.code = code;
    other.level = change.table.contains(parent) ? change.table.levelOf(parent) + 1 : change.level;
    put(other.record, change.table.nameField(), name);
    return other;
}

CodeChange chequeAccountOf(const CodeChange& bank, const ChequeAccount& account, const QString& parent,
                           const QString& code) {
    const QString group = bank.table.nameOf(parent);
    return relative(bank, parent, code, (group.isEmpty() ? account.name.text() : group) + u' ' + typedName(bank));
}

// Gives the new code the rights in its parent's row, over anything typed; without such a row it
// gets all of them. This must precede the insert, and the sizes and cheque accounts copied from
// this change then have the same rights.
void inheritRights(CodeChange& change) {
    const CodedTable& table = change.table;
    TZyQuery parent = companyQuery();
    const bool exists =
        parent.ExecSQL(sql("Select * From %c Where %i=%s", table.name(), table.codeField(), change.parent)) > 0;
    for (const QString& right : allRightColumns())
        if (table.has(right)) put(change.record, right, !exists || parent.boolean(right) ? "1" : "", ftBoolean);
}

TDualList insertRow(CodeWrites& writes, const CodeChange& change) {
    TDualList record = placedRecord(change);
    put(record, change.table.own(u"Type"), QString::number(change.level), ftInteger);
    // Below a permanent account every account is one: else the year's end would close a new customer like an expense.
    if (change.table.has(accountClass) && !record.ItemByName(accountClass) && change.table.contains(change.parent))
        put(record, accountClass, change.table.value(change.parent, accountClass), ftInteger);
    writes.insert(change.table, record);
    if (change.table.is(u"Subject")) writes.insert(accountTwins(), record, noCopies);
    // Counts the stored rows, so it has to follow the insert.
    writes.countChildren(change.table, change.parent);
    return record;
}

void logCreation(CodeWrites& writes, const CodeChange& change) {
    writes.run(
        sql("Insert Into Log (InsAction,LogDate,LogTime,NameOfUser) Values (%u,%s,%s,%u)",
            QStringLiteral(" کد %1 %2 ایجاد شد ").arg(change.code, typedName(change)),
            DateToCalendarText(QDate::currentDate()), QTime::currentTime().toString(), session().CurrentUserFullName),
        noCopies);
}

void inheritColumnLinks(CodeWrites& writes, const CodeChange& change, const QString& topAncestor) {
    // A top code has no ancestor to take links from, and copying its own would double them.
    if (topAncestor == change.code) return;
    writes.run(sql("Insert Into Link (Code,Parent,ParentName,Type) Select Code,%s,%u,'Col' From Link Where Type='Col' "
                   "And Parent=%s",
                   change.code, typedName(change), topAncestor),
               noCopies);
}

void addSizes(CodeWrites& writes, const CodeChange& item) {
    const QString sizes = item.record.ByName(u"Mokhafaf1");
    if (!optionIs(u"MaterialSize", u"Yes") || !item.table.holdsGoods() || item.level != 1 || !sizes.contains(u'-'))
        return;
    // Sizes 38-40-42 on item 1001 make the codes 100101, 100102 and 100103. The item's row is
    // there by now, so relative() puts them one level below it.
    int number = 0;
    for (const QString& size : SplitText(sizes, u"-")) {
        const QString piece = QString::number(++number).rightJustified(2, u'0');
        insertRow(writes,
                  relative(item, item.code, item.code + piece, typedName(item) + QStringLiteral(" سایز ") + size));
    }
}

// Children and further descendants repeat the name, and reports read it there.
void handNameDown(CodeWrites& writes, const CodeChange& change, const CodedTable& table, Copies copies) {
    const QString name = typedName(change);
    writes.run(sql("Update %c Set ParentName=%u Where ParentCode=%s", table.name(), name, change.code), copies);
    if (!table.has(QStringLiteral("NLevel%1").arg(change.level))) return;
    // Descendants at any depth carry the code in the CLevel column of its level, so one statement
    // reaches them: for a code of level 1, the rows with that code in CLevel1 get the name in
    // NLevel1.
    writes.run(
        sql("Update %c Set NLevel%n=%u Where CLevel%n=%s", table.name(), change.level, name, change.level, change.code),
        copies);
}

bool updateRow(CodeWrites& writes, const CodeChange& change) {
    const CodedTable& table = change.table;
    // Must be read before the write replaces it: it decides whether descendants are renamed, and
    // finds the option that repeats the name.
    const QString before = table.nameOf(change.code);
    const bool handsDown = typedName(change) != before && table.hasChildren(change.code);
    const TDualList record = placedRecord(change);
    if (!writes.update(table, record)) return false;
    if (handsDown) handNameDown(writes, change, table, {});
    if (table.is(u"AnbarCol"))  // the name of the usual store stands in the options, too
        writes.run(
            sql("Update Dictionary Set DicValue=%u Where DicName='DefaultAnbarName' And DicValue=%u And "
                "%s=(Select Max(DicValue) From Dictionary Where DicName='DefaultAnbar')",
                typedName(change), before, change.code));
    if (table.is(u"Subject")) {
        writes.update(accountTwins(), record, noCopies);
        if (handsDown) handNameDown(writes, change, accountTwins(), noCopies);
    } else if (table.is(u"SubjectFree")) {
        writes.run(
            sql("Update SubjectF Set SubjectFreeName=%u Where SubjectFreeCode=%s", typedName(change), change.code),
            noCopies);
    }
    return true;
}

}  // namespace

BankAccounts BankAccounts::named(const QString& options) {
    const QStringList names = SplitText(options, u",");
    // The options are read at once, so the result holds codes. With fewer than three names the
    // parents stay empty, and serves() answers false.
    if (names.size() < 3) return {};
    return {optionText(names[0]), optionText(names[1]), optionText(names[2])};
}

std::optional<QStringList> createCode(const CodeChange& typed) {
    CodeChange change = typed;
    const CodedTable& table = change.table;
    QStringList notes;
    CodeWrites writes;
    const bool isGroup = isTopCode(change.parent);  // a group may have the number of a piece
    // For a group the table alone counts; below that, ownerOf() also finds an item that has this
    // code as a serial number. The answer is then no value, unlike the empty list of a creation
    // with nothing to report.
    if (isGroup ? table.contains(change.code) : !table.ownerOf(change.code).isEmpty()) return {};
    inheritRights(change);
    const TDualList record = insertRow(writes, change);
    if (change.alsoInPhoneBook && table.is(u"Subject")) writes.insert({"SubjectTel", "Subject"}, record, noCopies);
    logCreation(writes, change);
    // Level0 was filled in by placedRecord(); for long codes it is the parent.
    inheritColumnLinks(writes, change, record.ByName(u"Level0"));
    addSizes(writes, change);
    forChequeAccounts(change.bank, change.parent, change.code,
                      [&](const auto& account, const QString& parent, const QString& code) {
                          if (table.contains(code))
                              notes << account.exists.text().arg(code);
                          else
                              insertRow(writes, chequeAccountOf(change, account, parent, code));
                          // Runs in both cases: the bank is linked to an account that was there
                          // before just as to a new one.
                          writes.run(sql("Update %c Set %i=%s Where %i=%s", table.name(), account.column, code,
                                         table.codeField(), change.code));
                      });
    writes.commit();
    return notes;
}

QStringList changeCode(const CodeChange& change) {
    CodeWrites writes;
    if (!updateRow(writes, change)) return {messageText(messages::notDone)};
    QStringList notes;
    // A cheque account without a row gives a note and doesn't hold back the rest.
    forChequeAccounts(
        change.bank, change.parent, change.code, [&](const auto& account, const QString& parent, const QString& code) {
            if (!updateRow(writes, chequeAccountOf(change, account, parent, code)))
                notes << account.name.text() + u' ' + code + QStringLiteral(": ") + messageText(messages::notDone);
        });
    writes.commit();
    if (change.table.is(u"AnbarCol")) DmHesab().SetOptions();
    return notes;
}

bool CodeDeletion::isBooked(const QString& wanted) const {
    // With no table named, the vouchers in Documents are searched, otherwise the named table
    // through the query of its source.
    TZyQuery rows = operations.isEmpty() ? companyQuery() : GetSourceQuery(source);
    return rows.ExecSQL(sql("Select Top 1 %i From %c Where %i=%s", table.codeField(),
                            operations.isEmpty() ? QStringLiteral("Documents") : operations, table.codeField(),
                            wanted)) > 0;
}

CodeUse CodeDeletion::useOf(const QString& wanted) const {
    // Without a named table the other places aren't searched, so None then means just that no
    // voucher has the code.
    if (isBooked(wanted)) return CodeUse::Entries;
    return operations.isEmpty() ? CodeUse::None : places.useOf(wanted);
}

QStringList deleteCode(const CodeDeletion& deletion) {
    const CodedTable& table = deletion.table;
    const bool checked = !deletion.operations.isEmpty();
    QStringList notes;
    CodeWrites writes;
    // Deletes one row with what depends on it. If no row went, the places and the parent's count
    // stay as they are.
    const auto remove = [&](const QString& code, const QString& parent, Copies copies) {
        if (!writes.remove(table, code, copies)) return false;
        if (checked && table.is(u"Subject")) writes.remove(accountTwins(), code, noCopies);
        // A place either loses its rows or has its column emptied; places of another kind keep the
        // code.
        for (const CodePlace& place : deletion.places.all())
            if (place.deletion == CodePlace::Goes)
                writes.run(sql("Delete From %c Where %c", place.table, place.where(code)), noCopies);
            else if (place.deletion == CodePlace::Empties)
                writes.run(sql("Update %c Set %i='' Where %c", place.table, place.column, place.where(code)), noCopies);
        writes.countChildren(table, parent);
        return true;
    };
    // For the cheque accounts useOf() is asked below; for this code that is up to the caller.
    if (!remove(deletion.code, deletion.parent, {.remote = checked && deletion.reachesRemoteCopy})) return {};
    forChequeAccounts(deletion.bank, deletion.parent, deletion.code,
                      [&](const auto& account, const QString& parent, const QString& code) {
                          // A cheque account with entries, other uses or children outlives its
                          // bank and is reported.
                          if (deletion.useOf(code) != CodeUse::None || table.hasChildren(code))
                              notes << account.name.text() + u' ' + messageText(messages::inUse);
                          else
                              remove(code, parent, {.remote = false});
                      });
    writes.commit();
    return notes;
}
