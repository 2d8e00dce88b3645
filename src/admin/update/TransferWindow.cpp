/*
 * Shows update files in a list and runs the jobs that fetch, apply or send them. Each entry of
 * m_files belongs to the row with the same index, so both must grow and be emptied together.
 * Derived windows do their work inside runJob, which disables the controls, turns exceptions into
 * a message and restores the controls. Esc meanwhile only sets a flag, which the progress function
 * from gauge() passes on to the transfer.
 */
#include "admin/update/TransferWindow.h"

#include "dialogs/DialogLook.h"
#include "dialogs/FileChooser.h"
#include "session/Prompts.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QHeaderView>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QTreeWidget>

namespace {

enum Column { NameColumn, KindColumn, StateColumn };
// The gauge counts in thousandths, because sizes in bytes may exceed the int that QProgressBar
// takes.
constexpr int gaugeSteps = 1000, reasonsOnShow = 6;

constexpr Phrase fileTitle{u"فایل", u"File", u"الملف"}, kindTitle{u"نوع", u"Kind", u"النوع"},
    stateTitle{u"وضعیت", u"State", u"الحالة"}, cancelled{u"لغو شد.", u"Cancelled.", u"تم الإلغاء."};
// Indexed by UpdateKind, so the order must follow that enum.
constexpr Phrase kindCaptions[] = {{u"دستورهای پایگاه داده", u"Database script", u"أوامر قاعدة البيانات"},
                                   {u"بستهٔ فرم", u"Package of forms", u"حزمة نماذج"},
                                   {u"فایل برنامه", u"Program file", u"ملف البرنامج"}};

// The colour is a pointer to a member of Theme: the table stays constant, while the colour itself
// is read from the current theme when a state is set.
struct StateLook {
    Phrase caption;
    const char* iconName;
    QColor Theme::* colour;
};
// Indexed by UpdateFile::State: a new state needs its look at the same position.
constexpr StateLook stateLooks[] = {
    {{u"در انتظار", u"Waiting", u"بالانتظار"}, "three-dots", &Theme::text3},
    {{u"امضا درست است", u"Signature checked", u"التوقيع صحيح"}, "shield-check", &Theme::text2},
    {{u"انجام شد", u"Done", u"تم"}, "check-circle", &Theme::ok},
    {{u"انجام نشد", u"Failed", u"فشل"}, "exclamation-circle", &Theme::danger},
};

}  // namespace

TransferWindow::TransferWindow(const QString& iconName, const QString& heading)
    : DialogFrame(iconName),
      m_list(new QTreeWidget(this)),
      m_gauge(new QProgressBar(this)),
      m_status(new QLabel(this)) {
    setHeading(heading);
    m_list->setHeaderLabels({fileTitle, kindTitle, stateTitle});
    m_list->setRootIsDecorated(false);
    m_list->setSelectionMode(QAbstractItemView::NoSelection);
    m_list->header()->setDefaultAlignment(Qt::Alignment(leadingEdge(sessionDirection())));
    m_list->header()->setStretchLastSection(false);
    m_list->header()->setDefaultSectionSize(165);
    m_list->header()->setSectionResizeMode(NameColumn, QHeaderView::Stretch);
    m_gauge->setTextVisible(false);
    m_gauge->setFixedHeight(6);
    // The hidden gauge keeps its place, so the list and the status line don't jump when a job
    // starts or ends.
    QSizePolicy keepsRoom = m_gauge->sizePolicy();
    keepsRoom.setRetainSizeWhenHidden(true);
    m_gauge->setSizePolicy(keepsRoom);
    m_gauge->hide();
    m_status->setTextFormat(Qt::PlainText);
    m_status->setWordWrap(true);
    m_status->setAlignment(Qt::Alignment(leadingEdge(sessionDirection())));
    body().addWidget(m_list, 1);
    body().addWidget(m_gauge);
    body().addWidget(m_status);
    resize(640, 420);
}

QString TransferWindow::kindCaption(UpdateKind kind) {
    return kindCaptions[int(kind)];
}

// Adds the row first and then the entry, since setState looks up the row by the entry's index. The
// vector may move when it grows, so references to earlier entries don't outlive this call.
void TransferWindow::addFile(const UpdateFile& file) {
    // An invisible mark in front keeps the file's name from left to right.
    auto* row = new QTreeWidgetItem(m_list, {QChar(0x200e) + file.name, kindCaption(file.kind)});
    row->setFont(NameColumn, latinFont(10));
    row->setSizeHint(NameColumn, {0, Measure::columnTitles});
    setState(m_files.emplace_back(file), file.state);
}

void TransferWindow::clearFiles() {
    m_list->clear();
    m_files.clear();
}

void TransferWindow::addFromDisk(UpdateKind kind, const QStringList& paths) {
    for (const QString& path : paths) {
        // Only a file that still waits blocks a second entry. A package that is Done can be chosen
        // again and gets a new row, for example to install it once more after a change.
        const bool waits = std::ranges::any_of(m_files, [&](const UpdateFile& file) {
            return file.path == path && file.kind == kind && file.state != UpdateFile::Done;
        });
        if (!waits) addFile({.kind = kind, .name = QFileInfo(path).fileName(), .path = path});
    }
}

void TransferWindow::pickFiles(UpdateKind kind, const QString& filter, const QString& folder) {
    addFromDisk(kind, chooseExistingFiles(kindCaption(kind), folder, filter));
}

// `file` must be an element of m_files, not a copy: its distance from the start of the vector
// gives the row.
void TransferWindow::setState(UpdateFile& file, UpdateFile::State state) {
    file.state = state;
    const StateLook& look = stateLooks[state];
    QTreeWidgetItem* row = m_list->topLevelItem(int(&file - m_files.data()));
    row->setText(StateColumn, look.caption);
    row->setIcon(StateColumn, icon(look.iconName));
    row->setForeground(StateColumn, theme().*look.colour);
    if (m_busy) m_list->scrollToItem(row);
}

void TransferWindow::addFailure(UpdateFile& file, const std::exception& error) {
    setState(file, UpdateFile::Failed);
    const QString reason = reasonOf(error);
    // The leading tag makes Qt treat the tooltip as rich text, which wraps long lines; hence the
    // reason has to be escaped.
    m_list->topLevelItem(int(&file - m_files.data()))->setToolTip(StateColumn, "<p>" + reason.toHtmlEscaped());
    // The message collects the reasons of several files, up to a limit that counts lines: a reason
    // of three lines uses up three of the six. Later reasons show only in the tooltip of their
    // row.
    QStringList lines = refusal().split(u'\n', Qt::SkipEmptyParts);
    if (lines.size() >= reasonsOnShow) return;
    refuse((lines << (reason.contains(file.name) ? reason : file.name + ": " + reason)).join(u'\n'));
}

void TransferWindow::setStatus(const QString& text) {
    m_status->setText(text);
    repaint();  // painted at once, since an import keeps the program busy
}

// Progress function for the service. With 3 of 12 MB done the value is 3 * 1000 / 12 = 250. An
// unknown total sets the maximum to 0, which Qt shows as a moving bar. The result turns false
// after Esc. The function holds `this`, so it mustn't be called once the window is gone.
TransferProgress TransferWindow::gauge() {
    return [this](qint64 done, qint64 total) {
        m_gauge->setMaximum(total > 0 ? gaugeSteps : 0);
        if (total > 0) m_gauge->setValue(int(done * gaugeSteps / total));
        return !m_cancelled;
    };
}

bool TransferWindow::runJob(const std::function<void()>& job) {
    if (m_busy) return false;
    QList<QWidget*> resting;
    // Collects what the job has to disable. Controls that are disabled already are left out, or
    // the end of the job would enable them. The list stays usable for scrolling, and the Esc
    // button for cancelling.
    for (QWidget* control : findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
        const bool takesInput = control->focusPolicy() != Qt::NoFocus && control != m_list;
        if (takesInput && control->isEnabled() && keyNameOf(control) != u"Esc") resting += control;
    }
    const auto setBusy = [&](bool busy) {
        m_busy = busy;
        // Cleared at the start and at the end, so that an Esc during one job can't cancel the
        // next.
        m_cancelled = false;
        m_gauge->setVisible(busy);
        for (QWidget* control : std::as_const(resting)) control->setEnabled(!busy);
        if (!busy) okButton().setFocus();
    };
    refuse({});
    setBusy(true);
    // Runs on every way out, after the catch blocks too. Callers that want the OK button disabled
    // must therefore do so after runJob has returned.
    const auto rest = qScopeGuard([&] { setBusy(false); });
    try {
        job();
        return true;
    } catch (const TransferCancelled&) {
        refuse(cancelled);
    } catch (const std::exception& error) {
        // A job may have called addFailure before it threw; that message names the file and is
        // kept.
        if (refusal().isEmpty()) refuse(reasonOf(error));
    }
    return false;
}

// During a job the window stays open, and the job ends when its transfer next asks for the
// progress function's result.
void TransferWindow::reject() {
    if (m_busy)
        m_cancelled = true;
    else
        DialogFrame::reject();
}
