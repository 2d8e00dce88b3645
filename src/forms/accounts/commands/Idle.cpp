// Commands of the browser that the list of goods with their stock accepts and passes over, so that one menu serves
// both.
#include "actions/Command.h"

namespace {

Command idle(const char* name) {
    return {name, In::Picker, "", "Does nothing in this window", [](Call&) {}};
}

}  // namespace

extern const Commands idlePickerCommands = {
    idle("BeroozP"),         idle("SaveGrid"),      idle("Cancel"),       idle("SelectRow"),
    idle("SelectSubject"),   idle("SearchMahsoul"), idle("RelationFree"), idle("RelationFree2"),
    idle("SaveRelation"),    idle("CheckAll"),      idle("Selected"),     idle("FirstSearchAll"),
    idle("NextSearchAll"),   idle("PrevSearchAll"), idle("OptionSort"),   idle("OptionSortS"),
    idle("GoToArtiklR"),     idle("MaterialF2"),    idle("SelKala"),      idle("SelectParent"),
    idle("SendSmsPersonal"), idle("SoodExecute"),   idle("Print"),
};
