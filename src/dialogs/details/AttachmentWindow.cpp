/*
 * Lets the user look at the files in a row of slots and, unless the rule is read-only, replace or
 * remove them. The sources on the side, the clipboard and a drop all end in put(), which tests the
 * file and hands it to setSlot(); showSlot() then brings view, thumbnail and buttons in line with
 * the current slot. The strip's current row is the one record of which slot that is. Files taken
 * in stay where they are until accept() copies them, and edit() gives back the paths in slot
 * order.
 */
#include "dialogs/details/AttachmentWindow.h"

#include "dialogs/pictures/Attachments.h"
#include "dialogs/pictures/ImageSources.h"
#include "dialogs/pictures/PictureView.h"
#include "session/Prompts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/Theme.h"

#include <QBoxLayout>
#include <QClipboard>
#include <QDropEvent>
#include <QGuiApplication>
#include <QImageReader>
#include <QListWidget>
#include <QMimeData>
#include <QPainter>
#include <QPushButton>

namespace {

constexpr QSize thumbnail(60, 48);

constexpr Phrase fromFile{u"از فایل", u"From a file", u"من ملف"}, paste{u"چسباندن", u"Paste", u"لصق"},
    fromScanner{u"از اسکنر", u"Scan", u"من الماسح"}, fromCamera{u"از دوربین", u"Camera", u"من الكاميرا"},
    removeFile{u"حذف", u"Remove", u"حذف"}, openFile{u"باز کردن", u"Open", u"فتح"},
    larger{u"بزرگ‌تر", u"Larger", u"تكبير"}, smaller{u"کوچک‌تر", u"Smaller", u"تصغير"},
    turnView{u"چرخاندن", u"Rotate", u"تدوير"};
constexpr Phrase noScanner{u"اسکنری پیدا نشد (scanimage لازم است)", u"No scanner was found (it needs scanimage)",
                           u"لا يوجد ماسح (يلزم scanimage)"},
    noCamera{u"دوربینی پیدا نشد (fswebcam یا ffmpeg لازم است)", u"No camera was found (it needs fswebcam or ffmpeg)",
             u"لا توجد كاميرا (يلزم fswebcam أو ffmpeg)"},
    emptySlot{u"فایل را با F2 انتخاب کنید یا اینجا رها کنید", u"Choose a file with F2, or drop it here",
              u"اختر الملف بـ F2 أو أفلته هنا"},
    nothingToPaste{u"تصویر یا فایلی برای چسباندن نیست", u"There is no picture or file to paste", u"لا توجد صورة للصق"},
    wrongKind{u"این نوع فایل اینجا پذیرفته نمی‌شود: \u2066%1\u2069",
              u"This kind of file can't go here: %1", u"هذا النوع من الملفات غير مقبول: \u2066%1\u2069"};

// Gives a list such as "*.png *.pdf", as far as Qt can read the formats here, and an empty text
// where anything goes. It helps in choosing; put() tests the file itself again.
QString patternsOf(Attachable takes) {
    if (takes == Attachable::Anything) return {};
    QStringList patterns;
    for (const QByteArray& ending : QImageReader::supportedImageFormats())
        patterns << QLatin1String("*.") + QLatin1String(ending);
    if (takes == Attachable::PicturesAndPdf) patterns << QStringLiteral("*.pdf");
    return patterns.join(u' ');
}

}  // namespace

// `paths` needs at least one entry, since the slot buttons index m_slots without asking. The order
// matters: addStrip() comes after the slots and the side buttons, because choosing its first row
// already runs showSlot(), which reads m_slots and switches the buttons in m_needFile.
AttachmentWindow::AttachmentWindow(const Rule& rule, const QStringList& paths)
    : DialogFrame(QStringLiteral("paperclip")),
      m_rule(rule),
      m_view(new PictureView(this)),
      m_strip(new QListWidget(this)) {
    for (const QString& path : paths) m_slots << Slot{path};
    setHeading(rule.title);
    setAcceptDrops(!rule.readOnly);
    auto* side = new QVBoxLayout;
    if (!rule.readOnly) addSources(*side);
    addViewButtons(*side);
    side->addStretch();
    auto* upper = new QHBoxLayout;
    upper->addWidget(m_view, 1);
    upper->addLayout(side);
    body().addLayout(upper, 1);
    addStrip();
    rule.readOnly ? addClose() : addOkAndCancel();
    resize(780, 580);
}

QPushButton* AttachmentWindow::addSideButton(QBoxLayout& side, const Phrase& caption, const char* key,
                                             std::function<void()> action) {
    // Every button's action runs through tryTo(), so a failing one can throw and needs no handling
    // of its own.
    QPushButton* button = makeButton(caption, QLatin1String(key), [this, run = std::move(action)] { tryTo(run); });
    button->setFocusPolicy(Qt::TabFocus);  // after a click Enter still confirms
    side.addWidget(button);
    return button;
}

void AttachmentWindow::addSources(QBoxLayout& side) {
    addSideButton(side, fromFile, "F2", [this] { put(takeFromFile(patternsOf(m_rule.takes))); });
    addSideButton(side, paste, "Ctrl+V", [this] { putData(QGuiApplication::clipboard()->mimeData()); });
    QPushButton* scan = addSideButton(side, fromScanner, "F3", [this] { put(takeFromScanner(m_work.path())); });
    // The scanner's button stays off until the search reports one, and its tooltip says why; the
    // camera is asked for at once below.
    scan->setEnabled(false);
    scan->setToolTip(noScanner);
    whenScannerFound(scan, [scan] {
        scan->setEnabled(true);
        scan->setToolTip({});
    });
    QPushButton* camera = addSideButton(side, fromCamera, "F4", [this] { put(takeFromCamera(m_work.path())); });
    camera->setEnabled(hasCamera());
    if (!camera->isEnabled()) camera->setToolTip(noCamera);
    // An empty slot isn't new, so accept() has nothing to copy for it.
    m_needFile << addSideButton(side, removeFile, "Del", [this] { setSlot({}); });
    side.addSpacing(12);
}

void AttachmentWindow::addViewButtons(QBoxLayout& side) {
    // These are there in a read-only window too, since they change nothing in the slots.
    m_needFile << addSideButton(side, larger, "+", [this] { m_view->zoom(1); })
               << addSideButton(side, smaller, "-", [this] { m_view->zoom(-1); })
               << addSideButton(side, turnView, "Ctrl+R", [this] { m_view->turn(); })
               << addSideButton(side, openFile, "Ctrl+O",
                                [this] { openAttachment(attachmentFile(m_slots[current()].path)); });
}

// The strip never has the keyboard: the arrows and a slot's digit choose it from anywhere in the window.
void AttachmentWindow::addStrip() {
    m_strip->setViewMode(QListView::IconMode);
    m_strip->setMovement(QListView::Static);
    m_strip->setWrapping(false);
    m_strip->setFrameShape(QFrame::NoFrame);
    m_strip->setFocusPolicy(Qt::NoFocus);
    m_strip->setIconSize(thumbnail);
    // A cell is 74 by 76 pixels: ten slots take 740 of the window's width of 780, and the strip
    // becomes 80 high.
    m_strip->setGridSize(thumbnail + QSize(14, 28));
    m_strip->setFixedHeight(m_strip->gridSize().height() + 4);
    m_strip->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_strip->setVisible(m_slots.size() > 1);
    for (int index = 0; index < m_slots.size(); ++index) {
        m_strip->addItem(QString::number(index + 1));
        // The first thumbnail is left to showSlot(), which takes the picture from the view, so
        // that file isn't loaded twice here.
        if (index > 0) showThumbnail(index, loadPicture(attachmentFile(m_slots[index].path)));
    }
    body().addWidget(m_strip);
    // Must be connected before the row is set, or the window would open with an empty view.
    connect(m_strip, &QListWidget::currentRowChanged, this, [this] { showSlot(); });
    m_strip->setCurrentRow(0);
}

// Draws the picture into a small frame, a paperclip for a file without a picture, and a bare frame
// for an empty slot. The pixmap has the screen's real pixels while the drawing counts in logical
// ones, so it stays sharp on a scaled display. A picture of 1200 x 800 has 54 x 42 to fit in and
// becomes 54 x 36.
void AttachmentWindow::showThumbnail(int index, const QImage& picture) {
    QPixmap small(thumbnail * devicePixelRatio());
    small.setDevicePixelRatio(devicePixelRatio());
    small.fill(Qt::transparent);
    QPainter painter(&small);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRect box({}, thumbnail);
    drawBox(&painter, box, theme().canvas, theme().edge);
    QRect place({},
                picture.isNull() ? QSize(20, 20) : picture.size().scaled(thumbnail - QSize(6, 6), Qt::KeepAspectRatio));
    place.moveCenter(box.center());
    if (!picture.isNull())
        painter.drawImage(place, picture.scaled(small.size(), Qt::KeepAspectRatio, Qt::SmoothTransformation));
    else if (!m_slots[index].path.isEmpty())
        drawIcon(&painter, QStringLiteral("paperclip"), place, theme().text2);
    // The painter has to let go of the pixmap before the icon takes it.
    painter.end();
    m_strip->item(index)->setIcon(small);
}

int AttachmentWindow::current() const {
    // Without a chosen row the list says -1; the first slot stands in for it.
    return std::max(0, m_strip->currentRow());
}

void AttachmentWindow::showSlot() {
    const QString path = m_slots[current()].path;
    m_view->setFile(path);
    if (path.isEmpty() && !m_rule.readOnly) m_view->setNote(QStringLiteral("image"), emptySlot);
    // After setFile(), since the thumbnail is made from the picture the view now holds.
    showThumbnail(current(), m_view->picture());
    // The view has the keyboard, and keys it doesn't use go up to keyPressEvent() of the window.
    m_view->setFocus();
    for (QPushButton* button : std::as_const(m_needFile)) button->setEnabled(!path.isEmpty());
}

void AttachmentWindow::setSlot(const Slot& slot) {
    m_slots[current()] = slot;
    showSlot();
}

// Folders and files that have gone are refused, even where anything is taken.
bool AttachmentWindow::takes(const QString& file) const {
    if (!QFileInfo(file).isFile()) return false;
    return m_rule.takes == Attachable::Anything || isPicture(file) ||
           (m_rule.takes == Attachable::PicturesAndPdf && isPdf(file));
}

void AttachmentWindow::put(const QString& file) {
    // No file means that the source gave none; the slot keeps what it has.
    if (file.isEmpty()) return;
    takes(file) ? setSlot({file, true}) : refuse(wrongKind.text().arg(QFileInfo(file).fileName()));
}

void AttachmentWindow::putData(const QMimeData* offered) {
    // What is offered may be a bare picture, so the helper gets the window's temporary folder to
    // work in. That folder goes with the window, which is why accept() must copy new files before
    // their paths leave it.
    const QString file = takeFromData(offered, m_work.path());
    file.isEmpty() ? refuse(nothingToPaste) : put(file);
}

// A device or a disk that fails is no reason to lose the other slots: the window says why and stays.
void AttachmentWindow::tryTo(const std::function<void()>& action) {
    refuse({});
    // Other exceptions than runtime_error go on to the caller.
    try {
        action();
    } catch (const std::runtime_error& error) {
        refuse(reasonOf(error));
    }
}

void AttachmentWindow::accept() {
    // Ends as a cancel, so edit() answers nothing and the caller has nothing to store.
    if (m_rule.readOnly) return reject();
    tryTo([this] {
        // Each slot takes the path of its copy at once and is no longer new. If the third of three
        // copies fails, the window stays open, and the next try copies that one alone. The dialog
        // is accepted after the last copy has succeeded.
        for (Slot& slot : m_slots)
            if (slot.isNew) slot = {keepAttachment(slot.path, m_rule.fileName)};
        DialogFrame::accept();
    });
}

std::optional<QStringList> AttachmentWindow::edit() {
    if (exec() != Accepted) return {};
    QStringList paths;
    for (const Slot& slot : std::as_const(m_slots)) paths << slot.path;
    return paths;
}

void AttachmentWindow::dragEnterEvent(QDragEnterEvent* event) {
    // Anything else isn't accepted, so it can't be dropped here.
    if (!event->mimeData()->hasUrls() && !event->mimeData()->hasImage()) return;
    event->setDropAction(Qt::CopyAction);  // the original stays where it is
    event->accept();
}

void AttachmentWindow::dropEvent(QDropEvent* event) {
    event->setDropAction(Qt::CopyAction);
    event->accept();
    tryTo([&] { putData(event->mimeData()); });
}

void AttachmentWindow::keyPressEvent(QKeyEvent* event) {
    const int forward = layoutDirection() == Qt::RightToLeft ? Qt::Key_Left : Qt::Key_Right;
    // -1 for keys without a digit, such as the arrows. digitValue() also knows Persian and Arabic
    // digits.
    const int digit = event->text().size() == 1 ? event->text()[0].digitValue() : -1;
    // "1" gives slot 0, "3" slot 2 and "0" slot 9. Without a digit the result is meaningless, but
    // then an arrow replaces it or the key goes to the base class.
    int wanted = (digit + 9) % 10;  // 0 is the tenth
    if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right)
        wanted = current() + (event->key() == forward ? 1 : -1);
    else if (digit < 0)
        return DialogFrame::keyPressEvent(event);
    // There is no way round from the last slot to the first, and "5" does nothing with three
    // slots.
    if (wanted >= 0 && wanted < m_slots.size()) m_strip->setCurrentRow(wanted);
}
