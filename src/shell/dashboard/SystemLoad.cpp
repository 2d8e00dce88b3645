/*
 * Shows the load of processor, memory and disk as bars that are read anew once a second while the
 * page is visible. RefreshInfo gathers the figures, mostly from the text files below /proc, and
 * showShare puts them into a bar and the label tied to it. The processor's share is the difference
 * between two readings, so m_busy and m_all carry the last one over to the next call. Where /proc
 * is absent its figures come out as zero.
 */
#include "shell/dashboard/SystemLoad.h"

#include "dialogs/DialogFrame.h"
#include "session/DesktopPrograms.h"
#include "session/Services.h"

#include <QCoreApplication>
#include <QDir>
#include <QFormLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QProgressBar>
#include <QPushButton>
#include <QStorageInfo>
#include <QThread>

namespace {

constexpr double gigabyte = 1 << 30;

// The numbers behind a word at the start of a line; none where the system has no such file.
QList<qint64> systemFigures(const char* file, const QByteArray& word) {
    QFile source(file);
    QList<qint64> figures;
    // A word that isn't a number becomes 0 but keeps its place: "MemTotal: 16000 kB" gives 16000
    // and 0, so callers take the figure by its position.
    for (const QByteArray& line : source.open(QIODevice::ReadOnly) ? source.readAll().split('\n') : QByteArrayList())
        if (line.startsWith(word))
            for (const QByteArray& figure : line.mid(word.size()).simplified().split(' '))
                figures << figure.toLongLong();
    return figures;
}

void showShare(QProgressBar* bar, double used, double all, const QString& words) {
    // A total of zero gives an empty bar instead of a division by zero.
    bar->setValue(all > 0 ? qRound(100 * used / all) : 0);
    qobject_cast<QLabel*>(bar->property("words").value<QObject*>())->setText(words);
}

void showBytes(QProgressBar* bar, qint64 free, qint64 all) {
    // With 4 of 16 GB free the bar stands at 75 and the label says 12.0 / 16.0 GB. The mark in
    // front keeps that order from left to right in a right-to-left window.
    showShare(bar, double(all - free), double(all),
              QStringLiteral("\u200e%1 / %2 GB")
                  .arg(double(all - free) / gigabyte, 0, 'f', 1)
                  .arg(double(all) / gigabyte, 0, 'f', 1));
}

QProgressBar* addBar(QFormLayout& lines, const Phrase& caption) {
    auto* bar = new QProgressBar;
    auto* words = new QLabel;
    auto* line = new QHBoxLayout;
    bar->setTextVisible(false);
    bar->setFixedWidth(320);
    // showShare finds the label through this property, so it can only be given bars made here.
    bar->setProperty("words", QVariant::fromValue<QObject*>(words));
    line->addWidget(bar);
    line->addWidget(words);
    line->addStretch();
    lines.addRow(fieldLabel(caption), line);
    return bar;
}

}  // namespace

SystemLoad::SystemLoad(QWidget* parent) : QWidget(parent), m_processes(new QLabel) {
    auto* lines = new QFormLayout(this);
    lines->addRow(fieldLabel(Phrase{u"سیستم عامل", u"System", u"نظام التشغيل"}),
                  new QLabel(u'\u200f' + QSysInfo::prettyProductName() + u'\u200e'));
    lines->addRow(fieldLabel(Phrase{u"در حال اجرا", u"Running", u"قيد التشغيل"}), m_processes);
    m_processor = addBar(*lines, {u"پردازنده", u"Processor", u"المعالج"});
    m_memory = addBar(*lines, {u"حافظه", u"Memory", u"الذاكرة"});
    m_disk = addBar(*lines, {u"دیسک", u"Disk", u"القرص"});
    m_memory->setCursor(Qt::PointingHandCursor);
    auto* tasks = new QPushButton(Phrase{u"مدیر وظایف", u"Task manager", u"مدير المهام"});
    tasks->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    connect(tasks, &QPushButton::clicked, this, &SystemLoad::openTaskManager);
    lines->addRow(QString(), tasks);
    connect(&m_tick, &QTimer::timeout, this, &SystemLoad::RefreshInfo);
}

void SystemLoad::showEvent(QShowEvent*) {
    m_tick.start(1000);
    // The timer's first tick comes a second later; this call fills the page at once.
    RefreshInfo();
}

void SystemLoad::hideEvent(QHideEvent*) {
    m_tick.stop();
}

void SystemLoad::mousePressEvent(QMouseEvent* event) {
    // A progress bar doesn't take mouse presses itself, so they arrive here at its parent, and the
    // position tells which bar was meant.
    if (childAt(event->pos()) == m_memory) openTaskManager();
}

void SystemLoad::openTaskManager() {
    RefreshInfo();
    // The names belong to different systems and desktops; the box appears only if none of them
    // could be started.
    if (!startFirstOf({"taskmgr", "gnome-system-monitor", "plasma-systemmonitor", "ksysguard", "xfce4-taskmanager",
                       "mate-system-monitor", "lxtask", "qps"}))
        ShowInfoBox(Phrase{u"مدیر وظایفی روی این رایانه نصب نیست", u"No task manager is installed on this computer",
                           u"لا يوجد مدير مهام على هذا الحاسوب"});
}

void SystemLoad::RefreshInfo() {
    constexpr int idle = 3, waiting = 4, ownTimes = 8;  // places in the line; those behind them are counted twice
    static constexpr Phrase running{u"%1 فرایند روی %2 پردازنده", u"Processes: %1, processors: %2",
                                    u"العمليات: %1، المعالجات: %2"};
    m_processes->setText(
        running.text().arg(QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs).size()).arg(QThread::idealThreadCount()));
    // The space after cpu keeps out the lines of the single processors, cpu0 and so on. The times
    // behind the eighth are those of guests, which the first two already contain.
    const QList<qint64> times = systemFigures("/proc/stat", "cpu ").mid(0, ownTimes);
    const qint64 all = std::accumulate(times.begin(), times.end(), qint64(0)),
                 busy = all - times.value(idle) - times.value(waiting);
    // The times only add up, so the load is what was added since the last call: if busy goes from
    // 300 to 350 while all goes from 1000 to 1200, that is 50 of 200, or 25.00 %. Two calls in
    // quick succession may find no time passed, and then 0 is shown.
    const double used = double(busy - std::exchange(m_busy, busy)), passed = double(all - std::exchange(m_all, all));
    showShare(m_processor, used, passed, QStringLiteral("%1 %").arg(passed > 0 ? 100 * used / passed : 0, 0, 'f', 2));
    // These figures are in units of 1024 bytes, while showBytes expects bytes.
    showBytes(m_memory, 1024 * systemFigures("/proc/meminfo", "MemAvailable:").value(0),
              1024 * systemFigures("/proc/meminfo", "MemTotal:").value(0));
    // The disk shown is the one that holds the program. Space the user may not write to counts as
    // used, since bytesAvailable leaves it out.
    const QStorageInfo disk(QCoreApplication::applicationDirPath());
    showBytes(m_disk, disk.bytesAvailable(), disk.bytesTotal());
}
