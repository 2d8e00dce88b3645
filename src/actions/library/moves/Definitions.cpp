// Functions that change the main catalog: pruning the definitions that nobody can reach, and reading a printed layout.
#include "actions/Command.h"
#include "actions/engines/loading/ChooseSheet.h"
#include "actions/library/Supervisor.h"
#include "admin/definitions/Design.h"
#include "admin/definitions/MarkedNames.h"
#include "admin/definitions/Reachable.h"
#include "dialogs/FileChooser.h"
#include "reports/layout/ReportText.h"
#include "session/Markers.h"
#include "toolkit/values/Texts.h"

namespace {

// Prunes the main catalog down to the definitions that are needed, or copies these into another
// catalog, and stores a printed layout read from a file. Both jobs check everything they can
// before the first write: prune wants a supervisor and at least one existing start form,
// loadLayout a readable file whose report has nothing against it. A refusal therefore leaves the
// catalog as it was.
constexpr Phrase optimised{u"عملیات بهینه سازی انجام گردید", u"The definitions were optimised", u"تم تحسين التعريفات"},
    noStartForm{u"هیچ یک از این فرم‌های شروع تعریف نشده است: %1",
                u"None of these start forms exists: %1", u"لا يوجد أي من نماذج البدء هذه: %1"},
    chooseLayout{u"انتخاب فرم چاپی", u"Choose a printed layout", u"اختيار نموذج الطباعة"},
    noFile{u"فایل متنی پیدا نشد", u"The file was not found", u"لم يعثر على الملف"},
    noLayout{u"این فایل فرم چاپی نیست. چیزی تغییر نکرد.", u"This file is not a printed layout. Nothing was changed.",
             u"هذا الملف ليس نموذج طباعة. لم يتغير شيء."},
    layoutLoaded{u"عملیات بازیابی فرم چاپی انجام گردید", u"The printed layout was restored",
                 u"تمت استعادة نموذج الطباعة"};

// With no name given, the main catalog itself is pruned, so the default is the variant that
// deletes.
struct PruneRule {
    const char* copyCatalog = nullptr;  // takes the reachable ones, and nothing is deleted
};

void prune(Call& call, const PruneRule& rule) {
    if (!askedBySupervisor(call)) return;
    // "'A','B'" becomes the names A and B.
    const QStringList start = itemsOf(QString(call.p1).remove(u'\''), u",").all();
    // One existing start form is enough; unknown ones beside it are let through. With none at all
    // hardly anything would count as reachable, and keepDefinitions would delete nearly the whole
    // catalog.
    if (std::ranges::none_of(start, [](const QString& name) { return !name.isEmpty() && definitionId(name) != 0; }))
        return refuse(call, {noStartForm.text().arg(call.p1)});
    {
        // The guard ends with this block, before the closing message appears.
        const WaitBoxGuard waiting(1);
        sqlserver::Connection& main = DmLocal().connection();
        const DefinitionIds needed = neededDefinitions(main, start, markedNames);
        rule.copyCatalog ? copyDefinitions(main, rule.copyCatalog, needed) : keepDefinitions(main, needed);
        // Shrinks the catalog that was written to: the copy if there is one, else the main one.
        // The 10 is the percentage of free space to leave in the files.
        main.run(sql("DBCC SHRINKDATABASE (%i, 10)", rule.copyCatalog ? QString(rule.copyCatalog) : main.catalog()));
    }
    ShowInfoBox(optimised);
}

void loadLayout(Call& call) {
    // The script's name is just a proposal in the chooser; the user may take another file, and
    // cancelling ends without a message.
    const QString file = chooseExistingFile(chooseLayout, mappedPath(call.p1.trimmed() + ".rpt"), "*.rpt");
    if (file.isEmpty()) return;
    const auto lines = linesOfFile(file);
    // Two failures are kept apart: no lines means that the file couldn't be read, lines without a
    // report that it holds no layout.
    const auto report = lines ? readReportText(*lines) : std::nullopt;
    if (!report) return refuse(call, {lines ? noLayout : noFile});
    // A layout that can be read may still be refused for what it holds, and this has to happen
    // before it is stored.
    if (const QString reason = reasonAgainst(*report); !reason.isEmpty()) return refuse(call, {reason});
    UpdateDetail(storeReportText(DmLocal().connection(), *report));
    ShowInfoBox(layoutLoaded);
}

}  // namespace

extern const Commands definitionFunctions = {
    {"OptimizeOBJ", In::Library, "'start form',…",
     "Deletes the definitions that can't be reached from these and never posted a voucher line", with(prune, {})},
    {"OptimizeOBJ1", In::Library, "'start form',…",
     "Copies the definitions that can be reached from these, or posted a voucher line, into the catalog VOK0",
     with(prune, {.copyCatalog = "VOK0"})},
    {"LoadReport", In::Library, "proposed file name",
     "Asks for a file .rpt and stores the printed layout that it holds, if it only reads", loadLayout},
};
