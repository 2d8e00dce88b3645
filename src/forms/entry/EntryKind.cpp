/*
 * Makes the data-entry windows known to the rest of the program: it registers a factory for each
 * class name, sets the hooks by which other code opens a voucher's document or finds the newest
 * window, and chooses a profile by type.
 */
#include "forms/entry/EntryKind.h"

#include "actions/engines/handover/EntryFromLine.h"
#include "actions/engines/handover/NewestEntry.h"
#include "catalog/WindowTypes.h"
#include "forms/FormRegistry.h"
#include "forms/entry/EntryWindow.h"

void registerEntryWindows(FormRegistry& registry) {
    const std::pair<const char*, const EntryProfile*> classes[] = {{"FrmGetData", &entryProfile},
                                                                   {"FrmGetDataPic", &pictureEntryProfile},
                                                                   {"FrmGetData1", &secondEntryProfile},
                                                                   {"FrmGetDataTab", &tabbedEntryProfile}};
    // The factories keep a pointer to a profile, which holds because the profiles are global
    // constants.
    for (const auto& [name, profile] : classes)
        registry.add(name, [rules = profile] { return new EntryWindow(*rules); });
    showEntryFromVoucher = ShowFromSanad;
    newestEntryWindow = []() -> CommandWindow* { return EntryWindow::newest(); };
}

const EntryProfile* entryProfileOf(int type) {
    if (!isDataEntry(type)) return nullptr;
    return type == 22 ? &tabbedEntryProfile : type == 28 ? &pictureEntryProfile : &entryProfile;
}
