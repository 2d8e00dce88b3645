/*
 * Tests codes that are about to be saved against their tables and answers the first one to refuse.
 * codesInRows() gathers them from a grid or the header, and findRefusedCode() has areAllSound()
 * check them together in one statement. If that fails, it asks for them singly to find the
 * culprit, and whyRefused() repeats the test with looser conditions to choose the message.
 */
#include "actions/engines/codes/CodeGate.h"

#include "actions/engines/codes/CodedTable.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/DocumentKinds.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/CustomersStore.h"
#include "formbuilder/layout/ColumnRole.h"
#include "toolkit/values/Texts.h"

#include <map>

namespace {

constexpr Phrase isGone{u"«%1» دیگر وجود ندارد یا هرگز نبوده است: حذف شده، کد دیگری گرفته یا اشتباه وارد شده است",
                        u"\"%1\" is no longer there, or never was: it was deleted, has another code or is mistyped",
                        u"«%1» لم يعد موجودا أو لم يوجد قط: حذف أو أعطي رمزا آخر أو كتب خطأ"},
    withCustomers{
        u"در انبار «%1» کالاهای امانی نزد مشتریان است: کالا تنها با برگه «امانی به مشتری» به آن می‌رود و با «برگشت امانی از مشتری» برمی‌گردد",
        u"In store \"%1\" are goods on consignment: they go to a customer by \"Given on consignment\" and come back by \"Back "
        u"from consignment\" alone",
        u"في المخزن «%1» بضاعة أمانة لدى العملاء: لا تذهب إليه إلا بمستند «بضاعة مسلمة أمانة» ولا تعود إلا بمستند «بضاعة عائدة من الأمانة»"},
    isGroup{u"«%1» زیرمجموعه گرفته است و خود آن انتخاب نمی‌شود",
            u"\"%1\" has got codes below it and can't be chosen itself", u"للرمز «%1» فروع ولا يمكن اختياره نفسه"};

// Goods and stores that became groups keep what was booked on them, and what is open of that must still be billed and
// moved away.
QString isLeaf(const QString& table) {
    // Builds an SQL condition on a row with the alias t, which the statement around it must use.
    const QString code = table + "Code";
    const bool ofStock = table == u"Material" || table == u"AnbarCol";
    const QString hasNone = sql("Not Exists(Select 1 From %i c Where c.ParentCode=t.%i)", table, code);
    return ofStock ? sql("(%c Or Exists(Select 1 From FactorRow e Where e.%i=t.%i))", hasNone, code, code) : hasNone;
}

bool areAllSound(const CodesToSave& codes) {
    // Codes are gathered by table and by whether groups are allowed, as both shape the condition.
    // The sets drop repeats, which the comparison of counts below relies on.
    std::map<std::pair<QString, bool>, QSet<QString>> byTable;
    QSet<QString> tablesWithIds;
    for (const CodeToSave& each : codes) {
        byTable[{each.table, each.takesGroups}] << each.code;
        if (each.owner != 0) tablesWithIds << each.table;
    }
    QStringList parts;
    qsizetype count = 0;
    for (const auto& [source, typed] : byTable) {
        const auto& [table, takesGroups] = source;
        QStringList texts;
        for (const QString& code : typed) texts << sql("%s", code);
        // A single row with id 12 gives owner 12; two rows with ids 12 and 40 differ in Min and
        // Max and give 0, so no owner is known.
        const QString code = table + "Code", id = table + "Id",  // older books may have two of one code
            owner = tablesWithIds.contains(table)
                        ? sql("Case When Min(t.%i)=Max(t.%i) Then Max(t.%i) Else 0 End", id, id, id)
                        : QStringLiteral("0");
        parts << sql(
            "Select %s As CodedTable,t.%i As Code,%c As Owner From %i t Where t.%i In (%c) And %c Group By t.%i", table,
            code, owner, table, code, texts.join(u','), takesGroups ? "1=1" : isLeaf(table), code);
        count += typed.size();
    }
    if (count == 0) return true;
    TZyQuery found = companyQuery();
    // Grouping by code yields one row for each code found, so three codes and two rows mean that
    // one is missing or is a group where none is allowed.
    if (found.ExecSQL(parts.join(u" Union All ")) != count) return false;
    QHash<std::pair<QString, QString>, int> owners;
    for (; !found.atEnd(); found.next()) owners[{found.text(0), found.text(1)}] = found.integer(u"Owner");
    return std::ranges::all_of(codes, [&](const CodeToSave& each) {
        // An id of 0 on either side can't be compared and passes; 12 against 40 means that the
        // code belongs to another now.
        const int owner = owners.value({each.table, each.code});
        return owner == 0 || each.owner == 0 || owner == each.owner;
    });
}

QString whyRefused(CodeToSave code) {
    // Loosens one condition at a time. If the code passes without its owner, the owner was the
    // obstacle; if it passes once groups are allowed, it is a group; else it isn't there.
    code.owner = 0;
    if (areAllSound({code}))
        return phrases::isAnothers.text().arg(code.code, CodedTable(code.table, code.table).nameOf(code.code));
    code.takesGroups = true;
    return (areAllSound({code}) ? isGroup : isGone).text().arg(code.code);
}

// The store "With customers" takes goods only from consignments, or they would be nobody's. Sales may bill the goods
// that their customer has there.
bool isOfCustomers(const CodeToSave& code) {
    return code.table == u"AnbarCol" && code.code == customersStore && !code.isSold &&
           companyQuery().ExecSQL("Select AnbarColCode From CustomersStore") > 0;
}

}  // namespace

CodesToSave codesInRows(const TFormInfo& form, const GridTable& grid, const std::vector<int>& rows) {
    CodesToSave codes;
    for (int index = 0; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const ColumnRole role = roleOf(column);
        // Columns without a coded table get no rows to visit. A code whose choice wasn't recorded
        // gets owner 0.
        for (const int row : role.table.isEmpty() ? std::vector<int>() : rows)
            if (const QString code = grid.cell(index, row).trimmed(); !code.isEmpty())
                codes.push_back({role.table, code, column.FieldName, row, column.FieldKind == fkData, role.takesGroups,
                                 isSale(form), form.chosenCodes.value({role.table, code})});
    }
    return codes;
}

CodesToSave codesInHeader(const TFormInfo& form) {
    return codesInRows(form, form.MasterColumn, {0});
}

std::optional<Refusal> findRefusedCode(const CodesToSave& codes, const HasAlready& hasAlready) {
    // Comes first, because the code of this store may well exist and would then pass the test
    // below.
    for (const CodeToSave& each : codes)
        if (isOfCustomers(each) && !hasAlready(each))
            return Refusal{withCustomers.text().arg(each.code), each.field, each.row};
    // If all are sound, one statement settles it; the loop below may need one for each code.
    if (areAllSound(codes)) return {};
    QSet<std::pair<QString, QString>> known;
    for (const CodeToSave& each : codes) {
        if (known.contains({each.table, each.code})) continue;
        if (areAllSound({each}))
            known.insert({each.table, each.code});
        else if (!hasAlready(each))
            return Refusal{whyRefused(each), each.field, each.row};
    }
    return {};
}
