/*
 * Turns a fixed list of patterns into the columns of the open books in which codes of one table
 * may stand. The constructor picks the rows for the coded table, matches them with the tables and
 * columns that exist, and for Subject adds the accounts named in forms and in the rows of users.
 * That list and the codes from forms are read once, so a CodePlaces made before a change of tables
 * or forms doesn't know of it. The questions about single codes, by contrast, query the places
 * anew at each call.
 */
#include "catalog/codes/CodePlaces.h"

#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

using enum CodePlace::Moves;
using enum CodePlace::Deletion;

// A pattern for several places: the constructor combines each table with each column. The cheques
// row of Subject, with eight tables and four columns, can thus give up to 32 places. The order of
// the fields matters, since the rows below fill them by position.
struct Row {
    // "" is every coded table, whose name stands for "*"; columns as "code/name", or "code:" where more text follows it
    const char *coded, *tables, *columns;
    // A row that gives only its first three fields describes a plain entry: it moves with the
    // entries, prevents deletion, holds in all rows of its table and books nothing later.
    CodePlace::Moves moves = WithEntries;
    CodePlace::Deletion deletion = Keeps;
    // Being true for each row, this lets the statements put "And" behind the condition without a
    // special case for places that have none.
    const char* condition = "1=1";
    bool takesEntries = false;
};

constexpr auto cheques = "MCheck HCheck RCheck MPCheck HPCheck RPCheck MNaghd HDTankhah";
constexpr auto bills = "Analyze%";  // each production period may have a table of its own
constexpr auto ofGroupReceipts = "SType=2 And AType=1 And VType=1";

// The default accounts are the options of the group 1400, and those that only forms of one's own read.
constexpr auto groups = "DicParent=1400 And DicName In ('BanksKol','AsnadD','AsnadP')",
               singles =
                   "(DicParent=1400 And DicName Not In ('BanksKol','AsnadD','AsnadP') "
                   "Or DicName In ('CodePishA','ChkDAT','ChkPAT'))";

// A borrower is an account on the payroll sheet, and elsewhere a detail account with months in OtherFree. Who is paid
// by the hour is an account with such months.
constexpr auto ofPeople = "OtherFreeCode In (Select OtherFreeCode From OtherFree Where IsNull(OfAccount,0)=0)",
               ofAccounts =
                   "OtherFreeCode Not In (Select IsNull(OtherFreeCode,'') From OtherFree Where IsNull(OfAccount,0)=0)",
               isAccount = "OfAccount=1", isPerson = "IsNull(OfAccount,0)=0";

// The order of the rows is kept in all(). For SubjectFree, Vam has to precede OtherFree because
// its condition looks the code up in OtherFree: once the code was changed there, the loans under
// the old code would no longer be found. A column may stand in several rows with different
// conditions, as Factor.F41 does for ofInvoices and ofStaffDues, and gives a place for each.
constexpr Row rows[] = {
    {"", "Documents Factor FactorRow Sahm SahmRow SahamFree", "*Code/*Name"},
    {"", "*Detail", "ParentCode", WithRow, Stays},  // fields of a group's children, in case the group is made again

    {"Subject", "Factor", "F32 F41 F42 F43 F44 F45", WithEntries, Keeps, ofInvoices},
    {"Subject", "Factor", "F41 F42", WithEntries, Keeps, ofStaffDues},
    {"Subject", "Leaver", "SubjectCode", WithEntries, Goes},
    {"Subject", "Factor", "CH1 CH2 CH3 vsubjectcode TozieCode/TozieName"},
    {"Subject", "FactorRow", "MHazineCode/MHazineName MCodeHesab"},
    // The cash box or cheque account of a receipt, payment or cheque, and its drawer.
    {"Subject", "FactorRow", "FC7/FC8 FC10/FC11", WithEntries, Keeps, ofCashAndCheques},
    {"Subject", "Documents", "F4", WithEntries, Keeps, ofCashAndCheques},
    // Customers whose invoices a receipt pays.
    {"Subject", "Documents", "F35: F36:", WithEntries, Stays, ofGroupReceipts},
    {"Subject", cheques, "F4/F5 F11/F12 F18/F19 F26/F27"},
    {"Subject", "Serial", "SubjectCode_O/SubjectName_O"},
    {"Subject", "LoanInstalment", "SubjectCode"},
    {"Subject", "CarriedDebt CarriedConsignment CarriedInvoice CarriedCheque CarriedRest CarriedLeave", "SubjectCode"},
    {"Subject", "VerifyOpen", "SubjectCode", WithEntries, Goes},  // what the bank's statements left open
    {"Subject", "CarriedAgent", "SubjectCode", WithBoth, Goes},
    {"Subject", "Vam", "OtherFreeCode", WithEntries, Keeps, ofAccounts},
    {"Subject", "OtherFree", "OtherFreeCode/OtherFreeName", WithEntries, Keeps, isAccount},
    {"Subject", bills, "HazineCode", WithBoth},
    {"Subject", "Cheque", "SubjectCode AsnadP", WithBoth},
    {"Subject", "Subject", "AsnadD AsnadP", WithBoth, Keeps, "1=1", true},
    {"Subject", "SubjectF", "AsnadD AsnadP", WithBoth, Stays},
    {"Subject", "Dictionary", "DicValue", WithBoth, Keeps, groups},
    {"Subject", "Dictionary", "DicValue", WithBoth, Keeps, singles, true},
    {"Subject", "MaterialPer", "SubjectCode", WithRow, Goes},
    {"Subject", "DontLink", "Parent", WithRow, Goes},
    {"Subject", "Subjectlink", "SubjectCode ParentCode", WithRow, Goes},
    {"Subject", "CallerID", "ContactSubjectID/ContactName", WithRow, Empties},
    {"Subject", "SubjectTel", "SubjectCode/SubjectName", WithRow, Stays},  // the telephone book outlives the account

    {"SubjectFree", cheques, "F2/F3 F22/F23 F24/F25"},
    {"SubjectFree", "Vam", "OtherFreeCode", WithEntries, Keeps, ofPeople},  // before the months themselves
    {"SubjectFree", "OtherFree", "OtherFreeCode", WithEntries, Keeps, isPerson},
    {"SubjectFree", "PayRollTime", "OtherFreeCode"},
    {"SubjectFree", "Cheque BimehInf Karkerd KarkerdSubjectFree Vam Subject", "SubjectFreeCode", WithRow},
    {"SubjectFree", "Material FactorRow", "CodeHesab", WithRow},
    {"SubjectFree", "TmpSaham", "Code", WithRow, Empties},  // numbers of a holder's void certificates stay taken
    {"SubjectFree", "SubjectF", "SubjectFreeCode/SubjectFreeName", WithRow, Goes, "IsNull(SubjectCode,'')=''"},

    {"Material", "FactorRow", "MMaterialCode/MMaterialName MainCode MavadCode"},
    {"Material", "Factor", "F5/F6", WithEntries, Keeps, ofProductions},  // what a production brings
    {"Material", "Serial CarriedConsignment", "MaterialCode"},
    {"Material", bills, "MaterialCode MahsoulCode", WithBoth},
    {"Material", "MaterialPer", "MaterialCode", WithRow, Goes},

    {"Seller", "Factor", "VizitorCode/VizitorName"},
    {"Seller", "Subject", "S18", WithBoth},  // representative of the customer
    {"Seller", "CarriedAgent", "SellerCode", WithBoth, Goes},

    {"AnbarCol", "FactorRow", "AnbarCodeD1 AnbarCodeD2"},
    {"AnbarCol", "Factor", "F1/F2 F3/F4", WithEntries, Keeps, betweenStores},
    {"AnbarCol", "Factor", "F10/F11", WithEntries, Empties, belowStore},
    {"AnbarCol", "Sanads SanadsDate CarriedConsignment", "AnbarColCode"},
    {"AnbarCol", "Dictionary", "DicValue", WithBoth, Keeps, "DicName='DefaultAnbar'", true},
};

// Accounts that stand in a user's row, such as his cash box. They belong to the companies that he may open.
constexpr auto groupsOfUsers = "AsnadD";
constexpr auto singlesOfUsers =
    "sandogh AsnadDNS AsnadB KharidCode TKharidCode BKharidCode FroushCode TFroushCode BFroushCode CodePishA";

// Not every company has all tables, nor an older one all columns.
class Tables {
public:
    Tables() : m_names(companyQuery().ExecSQL("Select name From sysobjects Where xtype='U'", "name")) {}

    // The pattern must fit the whole name, so "Factor" doesn't bring in FactorRow. A % stands for
    // any further text: "Analyze%" finds each table whose name begins with Analyze. Upper and
    // lower case are the same. A name that these books lack gives an empty list, and so no place.
    QStringList named(const QString& name) const {
        return m_names.filter(QRegularExpression(QRegularExpression::anchoredPattern(QString(name).replace(u'%', ".*")),
                                                 QRegularExpression::CaseInsensitiveOption));
    }
    // Reads the columns of a table at the first question about it, with a statement that returns
    // fields but no rows, and answers later ones from memory. Names are compared in lower case. An
    // empty column name isn't found, which is how places without a name column come out.
    bool has(const QString& table, const QString& column) {
        auto known = m_columns.find(table);
        if (known == m_columns.end()) {
            const TZyQuery fields = companyRecords(sql("Select Top 0 * From %i", table));
            known = m_columns.insert(table, {});
            for (int field = 0; field < fields.fieldCount(); ++field) *known << fields.fieldName(field).toLower();
        }
        return known->contains(column.toLower());
    }

private:
    const QStringList m_names;
    QHash<QString, QSet<QString>> m_columns;
};

QStringList words(const QString& text) {
    return text.split(u' ');
}

// Posting rules and the steps of a new year name accounts, too.
QSet<QString> accountsInForms() {
    const QStringList rules =
        mainQuery().ExecSQL("Select Distinct SubjectCode From ObjectDoc Where SubjectCode Is Not Null", "SubjectCode");
    QSet<QString> accounts(rules.begin(), rules.end());
    // Takes what follows the equals sign up to the end of the line: "CarryOpening = 101;102, 103"
    // gives 101, 102 and 103.
    static const QRegularExpression carried(QStringLiteral("CarryOpening\\s*=([^\\r\\n]*)")),
        separators(QStringLiteral("[;,\\s]+"));
    for (const QString& steps :
         mainQuery().ExecSQL("Select MenuEventP1 From MenuDesign Where MenuEvent='NewSal'", "MenuEventP1"))
        for (const QString& code : carried.match(steps).captured(1).split(separators)) accounts << code;
    // A text without a match, or a blank before the first code, splits into an empty string. Left
    // in the set, it would make the empty code count as one that forms use.
    accounts.remove(QString());
    return accounts;
}

// One row is enough for the answer. The table goes in as it stands, since the constructor has
// already written it as an SQL name, with the catalog in front where needed.
bool holds(const CodePlace& place, const QString& code) {
    return companyQuery().ExecSQL(
               sql("Select Top 1 %i From %c Where %c", place.column, place.table, place.where(code))) > 0;
}

}  // namespace

QString CodePlace::where(const QString& code) const {
    // The colon is compared too, so that a longer code with the same beginning doesn't match: for
    // 103002 the first seven characters must be "103002:", which "103002:17" has and "1030021:5"
    // hasn't.
    if (beginsText) return sql("(%c) And Left(%i,%n)=%s", condition, column, code.size() + 1, code + u':');
    return sql("(%c) And %i=%s", condition, column, code);
}

QString CodePlace::changeTo(const QString& code) const {
    // Keeps the old text from its colon on: "103002:17" with the new code 104001 becomes
    // "104001:17". It belongs with where(), which selects only cells with a colon behind the code;
    // without one the old text would follow the new code.
    if (beginsText) return sql("%i=%s+SubString(%i,CharIndex(':',%i),255)", column, code, column, column);
    return sql("%i=%s", column, code);
}

CodePlaces::CodePlaces(const QString& codedTable) {
    Tables tables;
    const auto add = [&](const Row& row, const QString& table, const QString& column, const QString& name) {
        m_places.push_back({table, column, name, row.condition, row.moves, row.deletion, row.takesEntries});
    };
    for (const Row& row : rows) {
        if (*row.coded != 0 && codedTable.compare(QLatin1String(row.coded), Qt::CaseInsensitive) != 0) continue;
        const auto named = [&](const char* text) { return QString::fromLatin1(text).replace(u'*', codedTable); };
        for (const QString& name : words(named(row.tables)))
            for (const QString& table : tables.named(name))
                for (const QString& column : words(named(row.columns))) {
                    const bool beginsText = column.endsWith(u':');
                    // "F4/F5" gives the code column F4 and the name column F5. "F35:" gives F35
                    // without a name column, and its colon survives only in beginsText.
                    const QString code = column.section(u'/', 0, 0).remove(u':'), caption = column.section(u'/', 1);
                    if (!tables.has(table, code)) continue;
                    // A pattern is replaced by the table it found; a plain name keeps the spelling
                    // of the row, whatever case the database uses.
                    add(row, sql("%i", name.endsWith(u'%') ? table : name), code,
                        tables.has(table, caption) ? caption : QString());
                    // Rows have no field for this, so it is set on the place that add has just
                    // appended and must follow that call directly.
                    m_places.back().beginsText = beginsText;
                }
    }
    // For other coded tables m_inForms stays empty, so their answers rest on the places alone.
    if (codedTable.compare(u"Subject", Qt::CaseInsensitive) != 0) return;
    m_inForms = accountsInForms();
    // Users stands in the main catalog, outside these books. The condition keeps to users whose
    // U11 is linked in MenuProgram with the open company's catalog.
    const QString catalog = DmLocal().connection().catalog(),
                  mayOpen = sql("U11 In (Select ParentCode From %i.dbo.MenuProgram Where AppPath=%u)", catalog,
                                DmHesab().connection().catalog());
    // Row holds a bare pointer, so this buffer must live until the loop below is done. The places
    // keep a QString of their own.
    const QByteArray condition = mayOpen.toUtf8();
    // Further down the pointers are compared, not the texts, so the loop has to run over the two
    // constants themselves. Only the second list marks its columns as taking entries.
    for (const char* columns : {groupsOfUsers, singlesOfUsers})
        for (const QString& column : words(columns))
            add({"", "", "", WithBoth, Keeps, condition.constData(), columns == singlesOfUsers},
                sql("%i.dbo.Users", catalog), column, {});
}

CodeUse CodePlaces::useOf(const QString& code) const {
    // Comes first because Program outranks Entries: a code that has entries and is also booked on
    // by a setting is reported as Program.
    if (awaitsEntries(code)) return CodeUse::Program;
    const bool isWritten = std::ranges::any_of(
        m_places, [&](const CodePlace& place) { return place.deletion == Keeps && holds(place, code); });
    return isWritten ? CodeUse::Entries : CodeUse::None;
}

// Collects for all codes at once what useOf asks for one. Both agree because each row that takes
// entries also has Keeps; a new row that takes entries but may be deleted would part them.
QSet<QString> CodePlaces::used() const {
    QSet<QString> codes = m_inForms;
    for (const CodePlace& place : m_places) {
        // This also passes over the columns where text follows the code, which are marked Stays.
        // With Keeps, the whole cell "103002:17" would land in the set instead of the code.
        if (place.deletion != Keeps) continue;
        for (const QString& code : companyQuery().ExecSQL(
                 sql("Select Distinct %i From %c Where %c", place.column, place.table, place.condition), place.column))
            codes << code.trimmed();
    }
    return codes;
}

bool CodePlaces::awaitsEntries(const QString& code) const {
    // The forms are asked first, from memory; the places cost a query each, and the search ends at
    // the first that holds the code.
    return m_inForms.contains(code) || std::ranges::any_of(m_places, [&](const CodePlace& place) {
               return place.takesEntries && holds(place, code);
           });
}
