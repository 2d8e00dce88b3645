/*
 * Leads an update from the list of files to a possible restart, for files from the web service or
 * from disk. Which of the two it is depends on whether m_service holds a value. On confirmation,
 * apply asks its questions, fetches all files, settles which stored definitions stay, and only
 * then changes the catalog and last the program files. The states in m_files record what is done,
 * so another try continues with the rest. What happens to the program afterwards is noted in
 * m_afterwards and carried out when the window has closed.
 */
#include "admin/update/UpdateWindow.h"

#include "admin/backup/BackupWindow.h"
#include "admin/definitions/Losses.h"
#include "admin/definitions/NameCheck.h"
#include "admin/definitions/Package.h"
#include "admin/update/BooksUpdate.h"
#include "admin/update/Installing.h"
#include "dialogs/FindingsWindow.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"

#include <QFileInfo>
#include <QPushButton>
#include <QTemporaryFile>

namespace {

const QString packageFilter = QStringLiteral("DLL (*.dll)");

constexpr Phrase onlineHeading{u"به روزرساني آنلاين نرم افزار مالي ولمورا", u"Online update", u"التحديث عبر الإنترنت"},
    manualHeading{u"ليست فايل هاي به روزرساني", u"Update files", u"ملفات التحديث"},
    updateCaption{u"به روزرساني", u"Update", u"تحديث"}, addCaption{u"افزودن فایل", u"Add DLL File", u"إضافة ملف"},
    exitCaption{u"خروج از نرم افزار", u"Exit the program", u"الخروج من البرنامج"},
    closeCaption{u"بستن", u"Close", u"إغلاق"};
constexpr Phrase backupQuestion{u"قبل از به روز رسانی باید نسخه پشتیبان تهیه شود ، به روز رسانی انجام شود ؟",
                                u"A backup should be made before an update. Update now?",
                                u"يجب عمل نسخة احتياطية قبل التحديث. هل تريد التحديث؟"},
    foreignForms{
        u"فرم‌ها برنامه در خود دارند و می‌توانند هر چیزی را تغییر دهند، حتی کاربران و رمزها را. بسته را فقط از کسی بگیرید که به "
        u"او اعتماد دارید: \u2066%1\u2069\n",
        u"Forms hold programs, which can change anything, even users and passwords. Take a package only from somebody "
        u"whom you trust: %1\n",
        u"تحتوي النماذج على برامج يمكنها تغيير أي شيء، حتى المستخدمين وكلمات المرور. لا تأخذ حزمة إلا ممن تثق به: "
        u"\u2066%1\u2069\n"},
    lossQuestion{
        u"فرم‌های تازه این‌ها را ندارند و از دست می‌روند:\n%1\n\nبا این حال جایگزین شوند؟ با «خیر» همین‌ها می‌مانند و آنچه تازه است، مانند "
        u"گزینه‌های منو، در آن‌ها نیست. بقیه نو می‌شوند.",
        u"The new forms lack these, so they would go:\n%1\n\nReplace these forms all the same? With No they stay, and lack "
        u"what is new, such as menu entries. All others are renewed.",
        u"النماذج الجديدة لا تحتوي على هذه وستذهب:\n%1\n\nهل تستبدل هذه النماذج رغم ذلك؟ مع «لا» تبقى وينقصها الجديد، مثل عناصر القائمة. "
        u"وتجدد البقية."},
    programQuestion{u"آيا براي دانلود فايل اجرايي نرم افزار اطمينان داريد ؟",
                    u"Download the program's files? It will start again afterwards.",
                    u"هل تريد تنزيل ملفات البرنامج؟ سيعاد تشغيله بعد ذلك."},
    exitQuestion{u"نرم افزار به روزرسانی نشده است آیا برای خروج اطمینان دارید ؟",
                 u"The program hasn't been updated. Exit all the same?", u"لم يتم تحديث البرنامج. هل تريد الخروج؟"};
constexpr Phrase asking{u"دریافت فهرست از سرور…", u"Asking the server…", u"جار طلب القائمة من الخادم…"},
    fetching{u"دریافت فایل %1 از %2…", u"Fetching file %1 of %2…", u"جار تنزيل الملف %1 من %2…"},
    applying{u"اعمال تغییرات…", u"Applying the changes…", u"جار تطبيق التغييرات…"},
    backupFirst{u"هشدار : قبل از عمليات به روزرساني حتما از اطلاعات يک نسخه پشتيبان تهيه شود.",
                u"Be sure to back up your data before the update.", u"تأكد من عمل نسخة احتياطية قبل التحديث."},
    nothingNew{u"به روزرسانی تازه‌ای وجود ندارد.", u"The program is up to date.",
               u"لا يوجد تحديث جديد."},
    noList{u"امکان اتصال به سرور مقدور نیست", u"The server gave no usable list of updates.",
           u"تعذر الحصول على قائمة التحديثات."},
    unchanged{u"به روزرسانی انجام نشد؛ چیزی تغییر نکرد.", u"The update was not made; nothing has changed.",
              u"لم يتم التحديث ولم يتغير شيء."},
    restDeclined{
        u"فایل‌های دیگر اعمال نشد؛ آنچه پیش‌تر اعمال شده می‌ماند.",
        u"The other files were not applied; what was applied before stays.",
        u"لم تطبق الملفات الأخرى، ويبقى ما طبق من قبل."},
    failed{u" در انجام عملیات اشکالی بوجود آمده لطفا مجددا سعی نمایید", u"Something went wrong. Please try again.",
           u"حدث خطأ أثناء العملية، يرجى المحاولة مجددا."},
    succeeded{u"عملیات با موفقیت انجام گردید ", u"The update is done.", u"تمت العملية بنجاح."},
    succeededOnline{u" برای اعمال تغییرات از نرم افزار خارج شوید، عملیات با موفقیت انجام گردید ",
                    u"The update is done. Exit the program for all changes to take effect.",
                    u"تمت العملية بنجاح. اخرج من البرنامج لتطبيق التغييرات."},
    formsKept{
        u"فرم‌های پیشین در پوشهٔ %1 می‌مانند. منوی تازه با انتخاب دوباره سال مالی (F4) می‌آید.",
        u"The earlier forms are kept in the folder %1. A new menu shows when you choose the fiscal year again (F4).",
        u"تبقى النماذج السابقة في المجلد %1. تظهر القائمة الجديدة عند اختيار السنة المالية مجددا (F4)."},
    programStartsAgain{
        u"عملیات با موفقیت انجام گردید. با بستن این پنجره نرم افزار دوباره اجرا می‌شود.",
        u"The update is done. The program starts again when this window closes.",
        u"تمت العملية بنجاح. سيعاد تشغيل البرنامج عند إغلاق هذه النافذة."};

// Whether a package lies in one of the program's own folders, with the starter or with replaced forms. Others need a
// warning.
bool isOurs(const QString& package) {
    // Canonical paths resolve links and "..", so the real folder counts, not the way it was
    // written. A package in a subfolder isn't one of ours.
    const QString folder = QFileInfo(package).canonicalPath();
    return folder == QFileInfo(starterFolder()).canonicalFilePath() ||
           folder == QFileInfo(replacedForms()).canonicalFilePath();
}

bool isStartersForms(const QString& package) {
    return QFileInfo(package).canonicalFilePath() == QFileInfo(starterFolder() + "/forms.dll").canonicalFilePath();
}

bool agrees(const QString& question, BoxIcon icon) {
    return confirm(question, messageText(messages::attention), icon);
}

}  // namespace

// Window for the web service. It throws if updates aren't set up, because m_service is constructed
// here.
TfrmXml::TfrmXml(const UpdateRequest& request)
    : TransferWindow("cloud-arrow-down", onlineHeading), m_request(request), m_service(std::in_place) {
    m_service->progress = gauge();
    // Brings the kinds into the order of the enum: scripts, packages, program files. The files are
    // listed in this order and applied in the order of the list, so scripts run before packages.
    std::ranges::sort(m_request.kinds);
    addButtons();
}

// Window for files from disk; m_service stays empty, which the other methods take as the sign for
// this case.
TfrmXml::TfrmXml() : TransferWindow("file-earmark-arrow-down", manualHeading) {
    addButtons();
    setStatus(backupFirst);
}

void TfrmXml::addButtons() {
    addOkAndCancel("Enter", updateCaption);
    // Always returns false, so that confirming starts the update but leaves the window open to
    // show the outcome.
    mayConfirm = [this] {
        apply();
        return false;
    };
    if (m_service)
        addButton(exitCaption, "Ctrl+Q", [this] { leaveProgram(); });
    else
        addButton(addCaption, "Ins", [this] {
            pickFiles(UpdateKind::Package, packageFilter, starterFolder());
            // An earlier update may have left the cursor on the Close button: now Enter is to update again.
            if (awaits(UpdateKind::Package)) okButton().setFocus();
        });
}

// Shows the window until the user closes it. For files from disk the chooser comes first, and
// without a choice no window appears.
void TfrmXml::ShowForm() {
    if (m_service) {
        // The timer fires only when run has started its event loop, so the request begins with the
        // window already on screen.
        QTimer::singleShot(0, this, [this] { list(); });
    } else {
        if (m_files.empty()) pickFiles(UpdateKind::Package, packageFilter, starterFolder());
        if (m_files.empty()) return;
    }
    run(&okButton());
    // Acts on m_afterwards only here, since the main window can't sensibly close while this modal
    // one is still running.
    if (m_afterwards == Afterwards::StartAgain) closeAndStartAgain();
    if (m_afterwards == Afterwards::Exit) services().definitions->run("Close", {}, {}, {});
}

// Fills the list from the service. If one kind fails, the names found so far are dropped too: a
// partial list could bring packages without the scripts that belong to them.
void TfrmXml::list() {
    setStatus(asking);
    const bool whole = runJob([this] {
        for (const UpdateKind kind : std::as_const(m_request.kinds)) {
            for (const QString& name : m_service->offered(kind, m_request.alsoOldOnes))
                addFile({.kind = kind, .name = name});
        }
    });
    if (!whole) clearFiles();
    setStatus(whole ? backupFirst : noList);
    // Must follow runJob, which enables the button again when it ends.
    okButton().setEnabled(whole && !m_request.onlyLists);
    if (!whole || !m_files.empty()) return;
    // The job is over by now, so reject closes the window instead of cancelling a transfer.
    reject();
    ShowAlert(nothingNew);
}

bool TfrmXml::awaits(UpdateKind kind) const {
    return std::ranges::any_of(
        m_files, [kind](const UpdateFile& file) { return file.kind == kind && file.state != UpdateFile::Done; });
}

// Asks what the user must agree to before anything is fetched or changed. With nothing left to
// apply it returns false without a question.
bool TfrmXml::confirmed() const {
    if (!m_service) {
        QStringList foreign;
        for (const UpdateFile& file : m_files)
            if (file.state != UpdateFile::Done && !isOurs(file.path)) foreign += QFileInfo(file.path).fileName();
        const QString warning = foreign.isEmpty() ? QString() : foreignForms.text().arg(foreign.join(", "));
        return awaits(UpdateKind::Package) && agrees(warning + backupQuestion.text(), BoxIcon::Error);
    }
    // From the service, scripts need a yes to the question about the backup and program files a
    // yes to the restart. A list of packages alone raises no question here.
    return !m_files.empty() && (!awaits(UpdateKind::Script) || agrees(backupQuestion, BoxIcon::Error)) &&
           (!awaits(UpdateKind::Program) || agrees(programQuestion, BoxIcon::Question));
}

// Applies the listed files. After a failure, a second try takes only the files that aren't done.
void TfrmXml::apply() {
    if (!confirmed()) return;
    // Taken before the work, because awaits no longer reports the packages once they are done.
    const bool hasPackages = awaits(UpdateKind::Package);
    // All files are fetched and their signatures checked before the first one is applied, so a
    // failed download changes nothing. If an earlier try has applied something, the status mustn't
    // claim that nothing has changed.
    if (m_service && !runJob([this] { fetchAll(); })) return setStatus(m_applied ? failed : unchanged);
    if (!settleWhatStays()) return setStatus(m_applied ? restDeclined : unchanged);
    // Only scripts bring up the backup window. It comes after the downloads and the question about
    // losses, when the update is really going ahead.
    if (awaits(UpdateKind::Script)) {
        BackupWindow backup(this);
        backup.quiet = true;
        backup.exec();
    }
    setStatus(applying);
    bool whole = false;
    runJob([&] {
        // An early return here still lets runJob return true, hence the separate flag `whole`.
        if (!applyToCatalog()) return;  // a new program may need all scripts and packages
        swapProgram();
        // Set before the further list is requested: if that request fails, its reason is shown,
        // but the update still counts as done.
        whole = true;
        if (m_service && hasPackages) listFurtherPackages();
    });
    if (m_applied) cancelButton().setText(closeCaption);
    // The first case that holds wins: a failure hides all others, and a coming restart hides the
    // advice to exit.
    const QString outcome = !whole                                   ? failed
                            : m_afterwards == Afterwards::StartAgain ? programStartsAgain
                            : m_service && hasPackages               ? succeededOnline
                                                                     : succeeded;
    const bool anyKept = whole && hasPackages && QFileInfo::exists(replacedForms());
    // The two marks isolate the path, so that its parts keep their order within a right-to-left
    // sentence.
    setStatus(anyKept ? outcome + u'\n' + formsKept.text().arg(QChar(0x2068) + replacedForms() + QChar(0x2069))
                      : outcome);
    // Some packages may have been imported although another one failed.
    if (!m_findings.isEmpty()) showFindings(findingsOfImport, std::exchange(m_findings, {}));
    if (!whole) return;
    // From the service, packages listed afterwards are shown but can't be applied in this window.
    // The window for files from disk stays ready for more.
    okButton().setEnabled(!m_service);
    cancelButton().setFocus();
}

// An update leaves the shop's own papers alone. Windows and menus that would lose something are named in one question,
// and stay after a No. Packages that can't be read are passed over here: applying them tells the reason. Without room
// for a fetched package nobody knows its losses, so none is applied.
bool TfrmXml::settleWhatStays() {
    // What one package would do. `file` points into m_files, which mustn't grow while the offers
    // are in use; `losers` are names that join the staying ones after a No.
    struct Offer {
        UpdateFile* file;
        qsizetype definitions;
        QStringList losers;
    };
    constexpr int mostLines = 12;
    std::vector<Offer> offers;
    QStringList lines;
    // Whether anything is left to apply, which is the result. Scripts and program files count
    // without further tests.
    bool hasMore = awaits(UpdateKind::Script) || awaits(UpdateKind::Program);
    for (UpdateFile& file : m_files) {
        if (file.kind != UpdateKind::Package || file.state == UpdateFile::Done) continue;
        try {
            QTemporaryFile fetched;
            // readPackage takes a path, so fetched content goes to a temporary file, which is
            // removed at the end of the loop step. The flush is part of the test, since a full
            // disk may show only then.
            if (m_service && (!fetched.open() || fetched.write(file.content) < 0 || !fetched.flush())) {
                addFailure(file, std::runtime_error(fetched.errorString().toStdString()));
                return false;
            }
            const Package package = readPackage(m_service ? fetched.fileName() : file.path);
            const bool isUpdate = m_service || isStartersForms(file.path);
            // For an update the user's own papers stay without a question, and only windows are
            // asked about. For a package from elsewhere no paper is kept aside, and every loss
            // goes into the question.
            const OwnWork own = isUpdate ? ownWorkUnder(package.designs, m_service.has_value())
                                         : OwnWork{{}, lossesBy(package.designs)};
            // Assigned, not appended, so a second try starts without the names from the first.
            file.staying = own.papers;
            Offer& offer = offers.emplace_back(&file, std::ssize(package.designs));
            for (const Loss& loss : own.windows) {
                offer.losers << loss.name;
                lines << loss.line;
            }
        } catch (const std::exception&) {
            // Counts as something to apply, so that the update goes on to installPackage, which
            // then reports the reason.
            hasMore = true;
        }
    }
    // Shortens only the question: of 20 losses it shows 12 and an ellipsis, while `losers` keeps
    // all 20 names.
    if (lines.size() > mostLines) lines = lines.first(mostLines) << QStringLiteral("…");
    const bool replacesAll = lines.isEmpty() || agrees(lossQuestion.text().arg(lines.join(u'\n')), BoxIcon::Warning);
    for (const Offer& offer : offers) {
        if (!replacesAll) offer.file->staying += offer.losers;
        // A package counts only if something of it would be stored. With 5 definitions, 2 staying
        // papers and 3 losers, a No makes 5 staying, and 5 < 5 is false; after a Yes, 2 < 5 is
        // true.
        hasMore |= offer.file->staying.size() < offer.definitions;
    }
    return hasMore;
}

void TfrmXml::fetchAll() {
    // The number counts files that are done too, so "2 of 5" matches the second row of the list.
    for (int number = 0; UpdateFile & file : m_files) {
        setStatus(fetching.text().arg(++number).arg(m_files.size()));
        if (file.state == UpdateFile::Done) continue;
        try {
            file.content = m_service->fetch(file.kind, file.name);
        } catch (const DeviceError& error) {
            addFailure(file, error);
            // Ends the whole fetching, so that nothing is applied from an incomplete set. runJob
            // keeps the message that addFailure has just written.
            throw;
        }
        setState(file, UpdateFile::Checked);
    }
}

// Applies scripts and packages; true: none is left. After a failure the next file still gets its turn, unless the
// failed one is a zip file without this program's definitions.
bool TfrmXml::applyToCatalog() {
    for (UpdateFile& file : m_files) {
        if (file.kind == UpdateKind::Program || file.state == UpdateFile::Done) continue;
        try {
            // Downloads are stored before they are applied; installPackage then reads the stored
            // file by its path.
            if (m_service) file.path = keepDownload(file.name, file.content);
            if (file.kind == UpdateKind::Script)
                runUpdateScript(file.content);
            else
                m_findings += installPackage(
                    file.path, m_service || isOurs(file.path) ? PackageOf::Starter : PackageOf::Shop, file.staying);
            // Marked right after each file, so a later failure doesn't make the next try apply
            // this one again.
            setState(file, UpdateFile::Done);
            m_applied = true;
        } catch (const std::exception& error) {
            addFailure(file, error);
            if (dynamic_cast<const NotAPackage*>(&error)) break;
        }
    }
    // Judged by the states, so files that were not reached after the break count as left over too.
    return !awaits(UpdateKind::Script) && !awaits(UpdateKind::Package);
}

// Called only when no script or package is left. If the swap throws, the program files aren't
// marked as done, and another try takes them again.
void TfrmXml::swapProgram() {
    QMap<QString, QByteArray> contents;
    // All contents go into one call, so the files are replaced together and not one by one.
    for (const UpdateFile& file : m_files) {
        if (file.kind == UpdateKind::Program) contents[file.name] = file.content;
    }
    // Files that were the same already need no restart.
    if (swapProgramFiles(contents)) m_afterwards = Afterwards::StartAgain;
    m_applied = true;
    for (UpdateFile& file : m_files) setState(file, UpdateFile::Done);
}

// Lists packages that the service offers only now. Names already in the list are skipped; the new
// entries get the default kind, Package, and show as waiting.
void TfrmXml::listFurtherPackages() {
    for (const QString& name : m_service->offeredAfterPackages()) {
        if (std::ranges::find(m_files, name, &UpdateFile::name) == m_files.end()) addFile({.name = name});
    }
}

void TfrmXml::leaveProgram() {
    // Asks only if files are listed and none has been applied; with an empty list there is nothing
    // to miss.
    if (!m_applied && !m_files.empty() && !agrees(exitQuestion, BoxIcon::Question)) return;
    // Replaces a restart that swapProgram may have noted: the program then closes without starting
    // again. It must be set before reject, since ShowForm reads it once the window is closed.
    m_afterwards = Afterwards::Exit;
    reject();
}
