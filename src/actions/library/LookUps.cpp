// Functions that turn what was typed into a code. The result is the code; when nothing is chosen, it and the fields
// that it would fill are empty, so that no name stays beside a code that isn't its own.
#include "actions/Command.h"
#include "formbuilder/lookup/AccountDetail.h"
#include "formbuilder/lookup/CodeSearch.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

namespace {

struct LookUpSource {
    QString table, picker, flags;
};

// "Subject,subject-n,True"; without a table, the function's own.
LookUpSource sourceOf(const QString& text, const char* ownTable) {
    const Items items = itemsOf(text, u",");
    return {items[0].isEmpty() ? QString::fromLatin1(ownTable) : items[0], items.value(1), items.value(2)};
}

// Nobody has asked for the list of a code that he left empty by mouse.
FoundCode findTyped(const Call& call, const LookUpSource& source) {
    const QString typed = call.value(call.p1).trimmed();
    if (typed.isEmpty() && wasClickedPast()) return {};
    return SearchTableCode(source.picker, source.table, typed, source.flags);
}

void takeCode(Call& call, const QString& code) {
    call.setValue(call.p1, code);
    call.result = code;
    // After Esc in the picker, Enter doesn't leave the cell.
    GridTable* grid = call.form.Grid;
    TZyColumn* column = grid ? grid->ColumnByCol(grid->currentCol()) : nullptr;
    if (column && sameName(column->FieldName, call.p1))
        column->IsMove = !code.isEmpty() || scriptState().LastKey != escapeKey;
}

struct LookUpRule {
    const char* table = "";
};

void findCode(Call& call, const LookUpRule& rule) {
    const LookUpSource source = sourceOf(call.p3, rule.table);
    const FoundCode found = findTyped(call, source);
    call.form.chosenCodes[{source.table, found.code}] = found.id;
    if (!call.p2.isEmpty()) call.setValue(call.p2, found.info);
    takeCode(call, found.code);
}

void findSeller(Call& call) {
    const QString code = findTyped(call, {"Seller", call.p2, "True"}).code;
    takeCode(call, code);
    if (call.p3 == u"True" && !code.isEmpty()) EditSubjectProperties(call.form, call.grid(), code);
}

void findItem(Call& call) {
    const LookUpSource source = sourceOf(call.p3, "Material");
    takeCode(call, SearchMaterialCode(source.picker, source.table, call.value(call.p1).trimmed(), source.flags,
                                      call.grid(), call.p2, call.form));
}

constexpr const char* codeParameters = "code; name; table,picker,flags";

}  // namespace

extern const Commands lookUpFunctions = {
    {"SearchHesab", In::Library, codeParameters, "Finds an account by code, short code or name, else opens the picker",
     with(findCode, {.table = "Subject"})},
    {"SearchFree", In::Library, codeParameters,
     "Finds a detail account by code, short code or name, else opens the picker",
     with(findCode, {.table = "SubjectFree"})},
    {"Select", In::Library, codeParameters,
     "Finds a code of any table by code, short code or name, else opens the picker", with(findCode, {})},
    {"SearchSeller", In::Library, "code; picker; \"True\"",
     "Finds a seller; \"True\" then asks for his account's details", findSeller},
    {"SearchMaterial", In::Library, "code; target=source,…; table,picker[-picker],flags",
     "Finds an item by code, short code or barcode, else opens the picker; fills the row from it", findItem},
};
