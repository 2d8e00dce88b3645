/*
 * Builds the two constant profiles of the lists: both start from the same frame, then each
 * switches on its own flags, and those not named stay false.
 */
#include "forms/list/ListProfile.h"

namespace {

// Takes just the address of listScripts, so its definition may stand further down.
constexpr FormProfile frameOf(In profile) {
    return {.profile = profile,
            .commands = listCommands,
            .scripts = &listScripts,
            .icon = "table",
            .logText = u"نمایش اطلاعات"};
}

ListProfile firstList() {
    ListProfile row{frameOf(In::List)};
    row.hasColumnTabs = row.hasReportRobot = true;
    return row;
}

ListProfile secondList() {
    ListProfile row{frameOf(In::List2)};
    row.designNeedsOptions = row.obeysLastRowFlag = row.takesOverHiddenZeros = true;
    row.chequesAlwaysDescend = row.bankIsParentItself = row.duesByWorkingDate = true;
    return row;
}

}  // namespace

const ScriptPolicy listScripts{.stopsByContinue = true, .stopsByListGate = true, .reopensAtEnd = true};
const ListProfile listProfile = firstList(), secondListProfile = secondList();
