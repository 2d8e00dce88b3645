/*
 * Reads the open books by SQL, both to find faults and to tell whether their content has changed.
 * faultsOfBooks joins the program's own check with a table of rules, whose statements return the
 * faulty rows. The rules on groups rest on two shared lists: noteGroups fills them before the
 * work, and later checks shorten them. contentOfBooks turns rows into sorted text that can be
 * taken before and after an action, and differenceOf compares two such lists.
 */
#include "Audit.h"
#include "catalog/OwnQueries.h"

#include "../driver/Screen.h"
#include "actions/engines/stock/InvoiceCheck.h"
#include "actions/library/books/BookFaults.h"
#include "session/Services.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

// A rule holds when its statement returns no row. {lines} brings its own Where, so a rule goes on
// with And. {of} ends in "f.FactorNum=d." and needs a column right after it, as in {of}MadrakNo,
// with Factor named f and the other table d.
struct Rule {
    const char *fault, *rows;
};

// {lines} are the voucher lines in use, {of} finds what belongs to the document f, {groups} and {goodsgroups} have had
// codes below them all the time.
constexpr Rule rules[] = {
    {"a transaction is left open", "Select 1 Where @@TRANCOUNT>0"},
    {"a ticket is left in a save queue", "Select Id From Saf Union All Select Id From SafF"},
    {"a voucher is left locked", "Select SanadNum From Sanads Where UserLock<>0"},
    {"a document is left locked", "Select SType,AType,FactorNum From Factor Where UserLock<>0"},
    {"a posting was cut off", "Select Sharh From Warning Where Tik=0"},
    {"a voucher doesn't balance, and is no note",
     "Select SanadNum,Sum(Bedehkar),Sum(Bestankar) From {lines} And SanadNum Not In "
     "(Select SanadNum From Sanads Where SanadKind=1) Group By SanadNum "
     "Having Abs(Sum(IsNull(Bedehkar,0))-Sum(IsNull(Bestankar,0)))>0.001"},
    {"a line with a negative amount or on both sides",
     "Select SanadNum,DocNote,Bedehkar,Bestankar From {lines} And (Bedehkar<0 Or Bestankar<0 Or Bedehkar>0 And Bestankar>0)"},
    {"a line on no account, or on a group of accounts",
     "Select SanadNum,DocNote,SubjectCode From {lines} And (IsNull(SubjectCode,'') Not In (Select SubjectCode From Subject) "
     "Or SubjectCode In ({groups}))"},
    {"a line without its voucher",
     "Select SanadNum,DocNote From {lines} And Not Exists(Select 1 From Sanads s Where s.SanadNum=d.SanadNum)"},
    {"a line of a receipt, payment or invoice that is gone",
     "Select SType,AType,MadrakNo From {lines} And MadrakNo>0 And VType=0 And "
     "(SType In (2,3,5,6) Or SType=1 And AType In (9,10,11,12)) And Not Exists(Select 1 From Factor f Where {of}MadrakNo)"},
    {"a document is posted in a voucher that it doesn't name",
     "Select f.SType,f.AType,f.FactorNum,f.SanadNum,d.SanadNum From Factor f Inner Join Documents d On {of}MadrakNo "
     "Where IsNull(d.NotUse,'')<>'1' And d.RasidNum=f.RasidNum And d.SanadNum<>f.SanadNum"},
    {"a line without a date",
     "Select SanadNum,SanadDate From {lines} And IsNull(SanadDate,'') Not Like '[0-9][0-9][0-9][0-9]/[01][0-9]/[0-3][0-9]'"},
    {"a document without a date",
     "Select SType,AType,FactorNum,FactorDate From Factor Where IsNull(FactorDate,'') Not Like '[0-9][0-9][0-9][0-9]/[01][0-9]/[0-3][0-9]'"},
    {"two documents of one number",
     "Select SType,AType,FactorNum From Factor Group By SType,AType,VType,FactorNum Having Count(*)>1"},
    {"a row without its document",
     "Select SType,AType,FactorNum From FactorRow d Where Not Exists(Select 1 From Factor f Where f.FactorId=d.FactorId)"},
    {"the halves of a transfer differ",
     "Select FactorNum From FactorRow Where AType In (124,125) Group By FactorNum Having Abs(Sum(FCountSign))>0.001"},
    {"a piece with a serial number names a document that is gone",
     "Select SerialNo,ATypeF,FactorNumF From Serial d Where FlagSale=1 And IsNull(FlagSaleBF,0)=0 And ActiveYearF=(Select Max(SanadYear) From Factor) And Not Exists"
     "(Select 1 From Factor f Where f.SType=1 And f.AType=d.ATypeF And f.FactorNum=d.FactorNumF)"},
    {"a row of unknown goods",
     "Select SType,AType,FactorNum,MaterialCode From FactorRow Where MaterialCode<>'' And MaterialCode Not In "
     "(Select MaterialCode From Material)"},
    {"a row of a group of goods",
     "Select SType,AType,FactorNum,MaterialCode From FactorRow Where MaterialCode In ({goodsgroups})"},
    {"an invoice isn't the sum of its rows",
     "Select AType,FactorNum,SumFactor From Factor f Where AType In (9,10,11,12) And "
     "Abs(SumFactor-(Select Sum(IsNull(Price,0)) From FactorRow d Where {of}FactorNum))>1"},
    {"a receipt or payment is posted with another amount",
     "Select SType,AType,FactorNum,C1 From Factor f Where SType In (2,3,5,6) And "
     "Abs(C1-(Select IsNull(Sum(Bedehkar),0) From {lines} And {of}MadrakNo))>1"},
};

// A code that listOf has taken out doesn't come back until noteGroups runs again, even if it gets
// codes below it once more.
QStringList groupsOfAccounts, groupsOfGoods;
const QString cellBreak = " ¦ ";

QStringList parentsIn(const QString& table) {
    return inBooks("Select Distinct ParentCode From " + table);
}

// As a list for SQL, of those that are still groups.
QString listOf(QStringList& groups, const QString& table) {
    // The table is read once, in the capture, and not for each code. Codes 10 and 103 become
    // '10','103'.
    groups.removeIf([now = parentsIn(table)](const QString& code) { return !now.contains(code); });
    return u'\'' + groups.join(u"','") + u'\'';
}

// Two equal rows of a receipt and notes out of balance are listed too, for the user to look at: they are no fault.
QStringList findingsOfProgram() {
    // Takes numbered lines such as "12- text", unless the text begins with Year or says that
    // something is not balanced.
    static const QRegularExpression fault("^[0-9]+- (?!Year |.*(is not balanced|تراز نمي باشد))");
    QStringList findings;
    // The new viewer refers to the local findings, so the old one has to be back when this
    // function is left, also by an exception.
    const QScopedValueRollback viewer(services().findingsViewer);
    services().findingsViewer = [&](const QString&, const QStringList& lines) { findings = lines.filter(fault); };
    checkInvoices("9-10-11-12", CheckScope::VouchersToo);
    // A note may be out of balance, its user may leave a document in a voucher of another day, and insist that a code
    // in use becomes a group.
    static const QRegularExpression allowed(
        "is out of balance|تراز نیست|is a group|گروه است|^.+ به تاریخ .+ در سند|^.+ of .+ is in voucher");
    QStringList faults = bookFaults();
    faults.removeIf([](const QString& each) { return each.contains(allowed); });
    // The lookahead isn't part of the match, so just the number goes and "12- text" becomes
    // "text". The same fault then reads alike in a later check, whatever its number.
    return findings.replaceInStrings(fault, {}) + faults;
}

}  // namespace

// A code that is in use may get others below it, before that or later, when the user insists. And a group whose last
// code was moved away is one to book on.
void noteGroups() {
    const auto without = [](QStringList groups, const QStringList& used) {
        groups.removeIf([&](const QString& code) { return used.contains(code); });
        return groups;
    };
    // A group that has lines booked on it by now is left out, or those lines would be told as
    // faults from the start.
    groupsOfAccounts = without(parentsIn("Subject"), inBooks("Select Distinct SubjectCode From Documents"));
    groupsOfGoods = without(parentsIn("Material"), inBooks("Select Distinct MaterialCode From FactorRow"));
}

// Without marks of the program, names of kinds in its language, and what the sample's documents have or lack: its
// lines stand in no currency's column.
QStringList contentOfBooks() {
    // Matched against table and column together: a pattern that begins with a dot holds for any of
    // the tables, as with Factor.UserLock, one that begins with ^ for the table it names.
    static const QRegularExpression ownColumn(
        "\\.(FactorId|FacCode|DocCode|RasidNum|ColumnNum|ObjectNum|RowName|Edited|flagch|iddos|SanadNumNew|User.*|(Save|SND).*|.*WithSlash|"
        "(Date|Time)Edit.*|WorkingDate|.*Remain|Mondeh.*|ArzMab[1-5]|[AS]TypeText)$|"
        "^Factor\\.(F36|CH1)$|^Material\\.FiAvalD$|^FactorRow\\.(Subject(Code|Name)|FullName|RHCountSign)$",
        QRegularExpression::CaseInsensitiveOption);
    // Date and time stand there without a space, as in 1405/01/0212:30:00; what follows them is
    // kept.
    static const QRegularExpression moment(R"(^\d{4}/\d\d/\d\d\d\d:\d\d:\d\d)");  // when a count was compared
    QStringList content;
    for (const QString table : {"Subject", "Material", "Factor", "FactorRow", "Documents"}) {
        TZyQuery query = companyQuery();
        const QString inUse = table == u"Documents" ? " Where IsNull(NotUse,'')<>'1'" : "";
        for (query.ExecSQL("Select * From " + table + inUse); !query.atEnd(); query.next()) {
            QStringList cells{table};
            for (int field = 0; field < query.fieldCount(); ++field) {
                const QString name = query.fieldName(field), text = query.text(field).trimmed().remove(moment);
                // An empty cell and one with 0 are both left out, so a change from one to the
                // other is no difference.
                if (!text.isEmpty() && text != u"0" && !ownColumn.match(table + u'.' + name).hasMatch())
                    cells << name + u'=' + text;
            }
            content << cells.join(cellBreak);
        }
    }
    content.sort();
    return content;
}

QString differenceOf(const QStringList& before, const QStringList& after) {
    QStringList gone, added;
    // Both lists must be sorted. Equal rows are counted: one that stands twice before and once
    // after is gone once. A changed row appears in both results, as gone with its old text and as
    // added with its new one.
    std::ranges::set_difference(before, after, std::back_inserter(gone));
    std::ranges::set_difference(after, before, std::back_inserter(added));
    if (gone.isEmpty() && added.isEmpty()) return {};
    // The first of each list are set side by side by sort order, not by document number. With "x=1
    // ¦ y=2" gone and "x=1 ¦ y=3" added, the message tells that y=2 is now y=3.
    const QStringList old = gone.value(0).split(cellBreak), now = added.value(0).split(cellBreak);
    const auto without = [](QStringList cells, const QStringList& others) {
        cells.removeIf([&](const QString& cell) { return others.contains(cell); });
        return cells.join(cellBreak);
    };
    // The three texts share one arg call, which fills its places in a single pass, so a percent
    // sign and digit in the books isn't taken for a place.
    return QString("%1 rows gone, %2 new; %3 (%4) is now %5")
        .arg(gone.size())
        .arg(added.size())
        .arg(without(old, now), old.mid(0, 8).join(cellBreak), without(now, old));
}

QStringList faultsOfBooks() {
    QStringList faults = findingsOfProgram();
    // Read once for the whole table of rules; this also drops codes that have stopped being
    // groups.
    const QString accounts = listOf(groupsOfAccounts, "Subject"), goods = listOf(groupsOfGoods, "Material");
    for (const Rule& rule : rules) {
        QString statement = rule.rows;
        statement.replace("{groups}", accounts)
            .replace("{goodsgroups}", goods)
            .replace("{lines}", "Documents d Where IsNull(NotUse,'')<>'1'")
            .replace("{of}", "f.SType=d.SType And f.AType=d.AType And f.VType=d.VType And f.FactorNum=d.");
        for (const QString& row : inBooks(statement)) faults << rule.fault + (": " + row);
    }
    return faults;
}
