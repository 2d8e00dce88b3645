#include "forms/entry/EntryProfile.h"

#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/EntryQueue.h"
#include "session/Session.h"

namespace {

EntryProfile plainEntry(In profile) {
    return {{.profile = profile,
             .commands = entryCommands,
             .scripts = &entryScripts,
             .icon = "pencil-square",
             .logText = u"ورود به فرم"}};
}

EntryProfile firstEntry() {
    EntryProfile row = plainEntry(In::Entry);
    row.hasQuickSearch = true;
    return row;
}

EntryProfile pictureEntry() {
    EntryProfile row = plainEntry(In::Picture);
    row.hasPicturePane = row.floatsUnlessAsked = row.sortsDownFirst = row.loadsPendingKey = true;
    return row;
}

EntryProfile secondEntry() {
    EntryProfile row = plainEntry(In::Entry2);
    row.loadsPendingKey = true;
    return row;
}

EntryProfile tabbedEntry() {
    EntryProfile row = plainEntry(In::TabbedEntry);
    row.hasTabs = row.floatsPicture = true;
    row.hasTools = row.repeatsRows = false;
    return row;
}

// A script that is stopped never reaches the step that would give its place back.
void leaveQueueAfterStop(CommandWindow& window) {
    if (!scriptState().ScriptContinue) leaveSaveQueue(window.FormInfo);
}

// A guard may shut the window's gate to pass over the rest of a script; the script's end opens it again.
void endScript(CommandWindow& window) {
    window.FormInfo.ActionActive = true;
    leaveQueueAfterStop(window);
}

}  // namespace

const ScriptPolicy entryScripts{.stopsByContinue = true, .atEnd = endScript};
const ScriptPolicy entryLines{.stopsByContinue = true, .atEnd = leaveQueueAfterStop};

const EntryProfile entryProfile = firstEntry(), pictureEntryProfile = pictureEntry(),
                   secondEntryProfile = secondEntry(), tabbedEntryProfile = tabbedEntry();
