#include "actions/engines/codes/CodeGate.h"

#include "actions/Script.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "catalog/codes/CustomersStore.h"
#include "session/Markers.h"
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

struct LookUp {
    QString table;  // "": the column holds no codes
    bool takesGroups = false;
};

LookUp lookUpOf(const Step& step) {
    static const QHash<QString, QString> ownTables{{"SearchHesab", "Subject"},
                                                   {"SearchFree", "SubjectFree"},
                                                   {"SearchMaterial", "Material"},
                                                   {"SearchSeller", "Seller"},
                                                   {"Select", ""}};
    const auto own = ownTables.find(step.name);
    if (own == ownTables.end()) return {};
    const QStringList source = SplitText(step.p3, u",");
    const bool namesTable = step.name != u"SearchSeller" && !source.value(0).trimmed().isEmpty();
    const QString table = namesTable ? source[0].trimmed() : *own, flags = source.value(2).trimmed();
    const bool ofGoods = table == u"Material";
    const bool leavesOnly = step.name == u"SearchSeller" || ofGoods || flags == u"True" || flags == u"0" ||
                            flags == u"CodeHesab" || flags.contains(u'@');
    return {table, !leavesOnly || (ofGoods && isSet(Marker::GroupsAsGoods))};
}

// Two look-ups in one script depend on other values, which only the script knows.
LookUp lookUpOf(const TZyColumn& column, TFormInfo& form) {
    if (!sameName(column.OnExit.EventName, u"Functions")) return {};
    LookUp found;
    for (const Step& step : scriptSteps(column.OnExit.Param1, form)) {
        if (!sameName(step.p1.section(u'.', -1).trimmed(), column.FieldName)) continue;
        const LookUp lookUp = lookUpOf(step);
        if (lookUp.table.isEmpty()) continue;
        if (!found.table.isEmpty() && !sameName(found.table, lookUp.table)) return {};
        found = lookUp;
    }
    return found;
}

// Goods and stores that became groups keep what was booked on them, and what is open of that must still be billed and
// moved away.
QString isLeaf(const QString& table) {
    const QString code = table + "Code";
    const bool ofStock = table == u"Material" || table == u"AnbarCol";
    const QString hasNone = sql("Not Exists(Select 1 From %i c Where c.ParentCode=t.%i)", table, code);
    return ofStock ? sql("(%c Or Exists(Select 1 From FactorRow e Where e.%i=t.%i))", hasNone, code, code) : hasNone;
}

QString soundOnes(const QString& table, bool takesGroups, const QStringList& codes) {
    return sql("Select Distinct %s As CodedTable,t.%i As Code From %i t Where t.%i In (%c) And %c", table,
               table + "Code", table, table + "Code", codes.join(u','), takesGroups ? "1=1" : isLeaf(table));
}

bool areAllSound(const CodesToSave& codes) {
    std::map<std::pair<QString, bool>, QSet<QString>> byTable;
    for (const CodeToSave& each : codes) byTable[{each.table, each.takesGroups}] << each.code;
    QStringList parts;
    qsizetype count = 0;
    for (const auto& [source, typed] : byTable) {
        QStringList texts;
        for (const QString& code : typed) texts << sql("%s", code);
        parts << soundOnes(source.first, source.second, texts);
        count += typed.size();
    }
    return count == 0 || companyQuery().ExecSQL(parts.join(u" Union All ")) == count;
}

bool isSound(const CodeToSave& code) {
    return companyQuery().ExecSQL(soundOnes(code.table, code.takesGroups, {sql("%s", code.code)})) > 0;
}

bool exists(const CodeToSave& code) {
    return companyQuery().ExecSQL(soundOnes(code.table, true, {sql("%s", code.code)})) > 0;
}

// What other papers than consignments brought there would be nobody's. Sales bill what their customer has, and no more.
bool isOfCustomers(const CodeToSave& code) {
    return code.table == u"AnbarCol" && code.code == customersStore && !code.isSold &&
           companyQuery().ExecSQL("Select AnbarColCode From CustomersStore") > 0;
}

void add(CodesToSave& codes, const TFormInfo& form, const TZyColumn& column, const LookUp& lookUp, const QString& text,
         int row) {
    constexpr int invoice = 1, sale = 9;
    if (const QString code = text.trimmed(); !code.isEmpty())
        codes.push_back({lookUp.table, code, column.FieldName, row, column.FieldKind == fkData, lookUp.takesGroups,
                         form.SType == invoice && form.AType == sale});
}

}  // namespace

CodesToSave codesInRows(TFormInfo& form, const GridTable& grid, const std::vector<int>& rows) {
    CodesToSave codes;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const LookUp lookUp = lookUpOf(column, form);
        for (const int row : rows)
            if (!lookUp.table.isEmpty()) add(codes, form, column, lookUp, grid.cell(index, row), row);
    }
    return codes;
}

CodesToSave codesInHeader(TFormInfo& form) {
    CodesToSave codes;
    for (int index = 0; index < form.MasterColumn.columnCount(); ++index) {
        const TZyColumn& field = form.MasterColumn.column(index);
        if (const LookUp lookUp = lookUpOf(field, form); !lookUp.table.isEmpty())
            add(codes, form, field, lookUp, field.Value(), 0);
    }
    return codes;
}

std::optional<Refusal> findRefusedCode(const CodesToSave& codes, const HasAlready& hasAlready) {
    for (const CodeToSave& each : codes)
        if (isOfCustomers(each) && !hasAlready(each))
            return Refusal{withCustomers.text().arg(each.code), each.field, each.row};
    if (areAllSound(codes)) return {};
    QSet<std::pair<QString, QString>> known;
    for (const CodeToSave& each : codes) {
        if (known.contains({each.table, each.code})) continue;
        if (isSound(each))
            known.insert({each.table, each.code});
        else if (!hasAlready(each))
            return Refusal{(exists(each) ? isGroup : isGone).text().arg(each.code), each.field, each.row};
    }
    return {};
}
