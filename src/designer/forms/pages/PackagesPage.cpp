/*
 * Lets the user write ticked forms to a package file and read such a file back in. Both directions
 * start from the same folder and file filter. An import asks its questions in a fixed order:
 * whether to take the shared scripts, whether to go on despite what is lacking, and then, from
 * within importPackage(), whether to replace an existing form. The first answer affects the second
 * question, because scripts that come along are not lacking.
 */
#include "designer/forms/pages/PackagesPage.h"

#include "actions/engines/messages/Refusals.h"
#include "admin/definitions/Losses.h"
#include "designer/forms/pages/PackageNeeds.h"
#include "dialogs/FileChooser.h"
#include "session/Markers.h"
#include "session/Services.h"

#include <QBoxLayout>
#include <QDir>
#include <QPushButton>

namespace {

constexpr Phrase packageTitle{u"بسته فرم‌ها", u"Package of forms", u"حزمة النماذج"},
    nothingTicked{u"فرمی تیک نخورده است.", u"No form is ticked.", u"لم يحدد أي نموذج."},
    replaceForm{u"فرم «%1» وجود دارد. جایگزین شود؟", u"The form \"%1\" exists. Replace it?",
                u"النموذج «%1» موجود. هل يستبدل؟"},
    goesWithIt{u"این‌ها در فرم تازه نیست و از دست می‌رود:",
               u"The new one lacks these, so they would go:", u"هذه ليست في الجديد وستذهب:"},
    replaceReferences{
        u"این بسته دستورهای مشترک همه فرم‌ها را هم دارد. جایگزین دستورهای فعلی شوند؟",
        u"The package also holds the scripts that all forms share. Replace the present ones?",
        u"في الحزمة أيضا الأوامر المشتركة لكل النماذج. هل تستبدل الحالية؟"},
    exported{u"بسته ذخیره شد: \u2066%1\u2069", u"The package is written: %1", u"تم حفظ الحزمة: \u2066%1\u2069"},
    imported{u"%1 فرم وارد شد", u"Forms imported: %1", u"النماذج المستوردة: %1"};
// Wraps the lines from missingHere(), which take the place of %1.
constexpr Phrase missing{u"پیش از وارد کردن:\n%1\n\nبا این حال وارد شود؟",
                         u"Before you import:\n%1\n\nImport all the same?",
                         u"قبل الاستيراد:\n%1\n\nهل يستورد رغم ذلك؟"},
    oldOnes{u"فرم‌های پیشین: \u2066%1\u2069", u"The earlier forms: %1",
            u"النماذج السابقة: \u2066%1\u2069"};
const QString packageFiles = QStringLiteral("DLL (*.dll)");

// Creates the folder if needed, so the file choosers open in a place that exists; mkpath() also
// succeeds when the folder is already there.
QString packageFolder() {
    const QString folder = mappedPath(QStringLiteral("MyDesign"));
    QDir().mkpath(folder);
    return folder;
}

// Asks about one existing form and lists what the replacement would lose. The name must be that of
// a design in the package, since the one found is used directly. Losses turn the question into a
// warning; other steps are added to the text but leave the icon as it is.
bool agreesToReplace(const Package& package, const QString& name) {
    const auto newcomer = std::ranges::find(package.designs, name, &Design::name);
    const QStringList losses = lossesBy(*newcomer);
    QString question = replaceForm.text().arg(name);
    if (!losses.isEmpty()) question += QStringLiteral("\n\n") + goesWithIt.text() + u'\n' + losses.join(u'\n');
    if (const QString others = otherStepsIn(*newcomer); !others.isEmpty()) question += QStringLiteral("\n\n") + others;
    return confirm(question, packageTitle, losses.isEmpty() ? BoxIcon::Question : BoxIcon::Warning);
}

// Nothing lacking counts as agreement, without a question. The list is taken by value so that it
// can be shortened here: 15 lines become the first 12 and a line with "…", which keeps the box to
// a readable height.
bool agreesToMissing(QStringList lines) {
    constexpr int mostLines = 12;
    if (lines.size() > mostLines) lines = lines.first(mostLines) << QStringLiteral("…");
    return lines.isEmpty() || confirm(missing.text().arg(lines.join(u'\n')), packageTitle, BoxIcon::Warning);
}

}  // namespace

PackagesPage::PackagesPage() : m_list(new DefinitionList(DefinitionList::Use::TickAny)) {
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(0, 0, 0, 0);
    all->addWidget(m_list, 1);
}

void PackagesPage::addButtons(const QList<QPushButton*>& buttons) {
    auto* line = new QHBoxLayout;
    // The cast relies on the constructor having installed a QVBoxLayout, so that layout has to
    // stay a box layout. The buttons land below the list, and the stretch added last keeps them
    // together at the leading edge.
    static_cast<QBoxLayout*>(layout())->addLayout(line);
    for (QPushButton* button : buttons) line->addWidget(button);
    line->addStretch();
}

void PackagesPage::exportTicked() {
    const QStringList names = m_list->ticked();
    if (names.isEmpty()) throw std::runtime_error(nothingTicked.text().toStdString());
    // A form name may contain a slash, which would be taken for a folder: "In/Out" is offered as
    // "In-Out.dll".
    const QString offered = QString(names.first()).replace(u'/', u'-') + ".dll";
    const QString file = chooseNewFile(packageTitle, QDir(packageFolder()).filePath(offered), packageFiles);
    if (file.isEmpty()) return;
    exportPackage(file, names, SharedScripts::WhereMissing);
    ShowAlert(exported.text().arg(QFileInfo(file).fileName()));
}

// Returns the names of the imported forms, or an empty list if the user cancels the chooser or
// declines to go on with things lacking.
QStringList PackagesPage::importFile() {
    const QString file = chooseExistingFile(packageTitle, packageFolder(), packageFiles);
    if (file.isEmpty()) return {};
    const Package package = readPackage(file);
    // The question is asked only if the package has shared scripts, which also guarantees that
    // missingHere() finds references whenever it is told to use them.
    const bool takesReferences = package.references && confirm(replaceReferences, packageTitle);
    if (!agreesToMissing(missingHere(package, takesReferences))) return {};
    // Stays empty unless the import reports where the earlier forms were kept; the closing message
    // then gains a second line.
    QString done;
    // The callbacks refer to the local package and done, so they may be used only while this call
    // is running.
    const QStringList names =
        importPackage(package, {.whom = PackageOf::Shop,
                                .mayReplace = [&](const QString& name) { return agreesToReplace(package, name); },
                                .takesReferences = takesReferences,
                                .kept = [&](const QString& old) { done = u'\n' + oldOnes.text().arg(old); }});
    ShowAlert(imported.text().arg(names.size()) + done);
    return names;
}
