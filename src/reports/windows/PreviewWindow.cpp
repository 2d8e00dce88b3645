/*
 * Shows a laid out print job and lets the user page, zoom, search, print, save it or change its
 * paper. The add functions build the tool bar, and its tools and shortcuts run their actions
 * through guarded(). Page changes, from buttons, the view or a search, meet in showPage(), which
 * keeps the view, the page number and the buttons in step. The zoom list drives the view, so
 * zooming by steps just chooses another item. Besides this, the window can collect typed keys and
 * hand them on when it closes.
 */
#include "reports/windows/PreviewWindow.h"

#include "dialogs/AlertCard.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "dialogs/FileChooser.h"
#include "dialogs/keyboard/TypedAhead.h"
#include "reports/windows/PageSetupWindow.h"
#include "reports/windows/PageView.h"
#include "session/Direction.h"
#include "session/Services.h"
#include "session/SettingsFile.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDir>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPrinterInfo>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>
#include <QShortcut>
#include <QStandardPaths>
#include <QToolButton>

namespace {

// Must rise, as zoomBy() searches it by halves. In the list the items 0 and 1 are the fitting
// zooms, 2 is 50%, 3 is 75% and 4 is 100%, so another zoom below 1 also moves wholeSize.
constexpr double zooms[] = {0.5, 0.75, 1, 1.25, 1.5, 2, 3};
constexpr int fittingZooms = 2, wholeSize = fittingZooms + 2;  // the fitting ones stand first in the list
constexpr Phrase saveWords{u"ذخیره PDF", u"Save as PDF", u"حفظ PDF"};
const QString settingsGroup = QStringLiteral("Preview"), folderKey = QStringLiteral("PdfFolder"),
              zoomKey = QStringLiteral("ChosenZoom"), keptZoomKey = QStringLiteral("Zoom");

// What is typed finds a text however its letters, digits and amounts are written.
QString searchForm(const QString& text) {
    // Drops spaces, separators, slashes and the zero-width non-joiner, so 1250 finds 1,250. The
    // typed words and the page's texts both have to go through here, or they wouldn't meet.
    static const QRegularExpression unheeded(QStringLiteral(R"([\s,/٬\x{200C}])"));
    return latinDigits(persianLetters(text)).replace(u'ی', u'ي').remove(unheeded).toLower();
}

}  // namespace

PreviewWindow::PreviewWindow(PrintJob job, QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint),
      m_job(std::move(job)),
      m_pages(m_job.layOut(m_job.page)),
      m_view(new PageView(this)),
      m_position(new QLabel(this)),
      m_zoom(new QComboBox(this)),
      m_find(new QLineEdit(this)) {
    setLayoutDirection(sessionDirection());
    const QString preview = Phrase{u"پیش‌نمایش", u"Preview", u"معاينة"};
    setWindowTitle(m_job.title.isEmpty() ? preview : preview + QStringLiteral(" - ") + m_job.title);
    setBackgroundRole(QPalette::Base);
    setProperty(AlertCard::toolsAbove, true);

    auto* whole = new QVBoxLayout(this);
    whole->setContentsMargins({});
    whole->setSpacing(0);
    auto* bar = new QHBoxLayout;
    whole->addLayout(bar);
    whole->addWidget(m_view, 1);
    bar->setContentsMargins(12, 8, 12, 8);
    bar->setSpacing(4);
    addActions(*bar);
    addPaging(*bar);
    addZoom(*bar);
    addFinding(*bar);

    m_view->turnPage = [this](int step) { return showPage(m_shown + step); };
    showPage(0);
    resize(QSize(1180, 1200).boundedTo(screen()->availableSize() * 0.94));
    // Comes after showPage() and resize(), since it compares the width of the paper with that of
    // the window.
    chooseFirstZoom();
    // Arrow and page keys then scroll at once, not only after a click on the page.
    m_view->setFocus();
}

void PreviewWindow::addActions(QBoxLayout& bar) {
    auto* printing = new QPushButton(Phrase{u"چاپ", u"Print", u"طباعة"}, this);
    setFirstAction(printing);
    setKeyName(printing, QStringLiteral("Ctrl+P"));
    printing->setAutoDefault(false);
    printing->setDefault(false);  // Enter finds a text and must not print
    connect(printing, &QPushButton::clicked, this, [this] { guarded([this] { print(); }); });
    bind(Qt::CTRL | Qt::Key_P, [this] { print(); });
    bar.addWidget(printing);
    bar.addSpacing(4);
    // These two show their words; the other tools are icons with a tooltip. A braced list is
    // evaluated from left to right, so the buttons reach the bar in this order.
    for (QToolButton* button :
         {addTool(bar, QStringLiteral("file-earmark-pdf"), saveWords, Qt::CTRL | Qt::Key_S, [this] { saveAsPdf(); }),
          addTool(bar, QStringLiteral("sliders"), Phrase{u"تنظیم صفحه", u"Page set-up", u"إعداد الصفحة"},
                  Qt::CTRL | Qt::Key_U, [this] { setUpPage(); })})
        button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    bar.addSpacing(12);
}

void PreviewWindow::addPaging(QBoxLayout& bar) {
    // Backwards points to where reading begins, left or right by language. The two lists gathered
    // here let showPage() disable the buttons at the first and last page.
    const QString back = readsFromLeft() ? QStringLiteral("left") : QStringLiteral("right");
    const QString on = readsFromLeft() ? QStringLiteral("right") : QStringLiteral("left");
    const QString one = QStringLiteral("chevron-"), all = QStringLiteral("chevron-double-");
    m_backwards << addTool(bar, all + back, Phrase{u"صفحه اول", u"First page", u"الصفحة الأولى"}, Qt::Key_Home,
                           [this] { showPage(0); });
    m_backwards << addTool(bar, one + back, Phrase{u"صفحه قبل", u"Previous page", u"الصفحة السابقة"},
                           Qt::CTRL | Qt::Key_PageUp, [this] { showPage(m_shown - 1); });
    m_position->setAlignment(Qt::AlignCenter);
    m_position->setMinimumWidth(100);
    bar.addWidget(m_position);
    m_forwards << addTool(bar, one + on, Phrase{u"صفحه بعد", u"Next page", u"الصفحة التالية"},
                          Qt::CTRL | Qt::Key_PageDown, [this] { showPage(m_shown + 1); });
    m_forwards << addTool(bar, all + on, Phrase{u"صفحه آخر", u"Last page", u"الصفحة الأخيرة"}, Qt::Key_End,
                          [this] { showPage(m_pages->count() - 1); });
    bar.addSpacing(12);
}

void PreviewWindow::addZoom(QBoxLayout& bar) {
    m_zoom->addItem(Phrase{u"تمام صفحه", u"Whole page", u"الصفحة كاملة"}, PageView::wholePage);
    m_zoom->addItem(Phrase{u"عرض صفحه", u"Page width", u"عرض الصفحة"}, PageView::pageWidth);
    for (const double zoom : zooms) m_zoom->addItem(QStringLiteral("%1%").arg(zoom * 100), zoom);
    // The first item became current before this connection, so the view isn't told; it starts with
    // the whole page itself.
    connect(m_zoom, &QComboBox::currentIndexChanged, this,
            [this] { m_view->setZoom(m_zoom->currentData().toDouble()); });
    // Sent when the user picks an item, not when code sets the index. The first zoom, worked out
    // from the paper, is therefore not kept as a choice.
    connect(m_zoom, &QComboBox::activated, this, [this] { keepZoom(); });
    addTool(bar, QStringLiteral("zoom-out"), Phrase{u"کوچک‌تر", u"Zoom out", u"تصغير"}, Qt::Key_Minus,
            [this] { zoomBy(-1); });
    bar.addWidget(m_zoom);
    addTool(bar, QStringLiteral("zoom-in"), Phrase{u"بزرگ‌تر", u"Zoom in", u"تكبير"}, Qt::Key_Plus,
            [this] { zoomBy(1); });
    bar.addStretch();
}

void PreviewWindow::keepZoom() {
    guarded([this] { setSetting(settingsGroup, zoomKey, m_zoom->currentData().toString()); });
}

// As somebody has chosen it once, else in the size of the paper, or as wide as the window where that is narrower.
// "Whole page" used to be kept by closing the window, too.
void PreviewWindow::chooseFirstZoom() {
    // The older key is a fallback for the newer one. Its 0, the whole page, is ignored, as is a
    // missing value, which also reads as 0. Under the newer key 0 is a real choice.
    const QString kept = setting(settingsGroup, keptZoomKey);
    const QString chosen = setting(settingsGroup, zoomKey, kept.toDouble() == PageView::wholePage ? QString() : kept);
    const int known = chosen.isEmpty() ? -1 : m_zoom->findData(chosen.toDouble());
    // A4 is 794 wide and fits a window of 1180 at 100%; A3 across takes 1588 and gets the page
    // width. This also decides when the kept zoom isn't in the list.
    const int legible = m_view->widthOfPaper() > width() ? m_zoom->findData(PageView::pageWidth) : wholeSize;
    m_zoom->setCurrentIndex(known >= 0 ? known : legible);
}

void PreviewWindow::addFinding(QBoxLayout& bar) {
    m_find->setPlaceholderText(Phrase{u"یافتن متن  Ctrl+F", u"Find  Ctrl+F", u"بحث  Ctrl+F"});
    m_find->setAlignment(Qt::Alignment(leadingEdge(layoutDirection())) | Qt::AlignVCenter);
    m_find->setFixedWidth(150);
    connect(m_find, &QLineEdit::returnPressed, this, [this] { findNext(); });
    // New words are searched from the top of the shown page, and a field marked as refused gets
    // another chance.
    connect(m_find, &QLineEdit::textChanged, this, [this] {
        m_found = -1;
        setRefused(m_find, false);
    });
    bind(Qt::CTRL | Qt::Key_F, [this] {
        m_find->setFocus();
        m_find->selectAll();
    });
    bind(Qt::Key_F3, [this] { findNext(); });
    bar.addWidget(m_find);

    auto* leave = new QPushButton(DialogFrame::closeCaption, this);
    setKeyName(leave, QStringLiteral("Esc"));
    // Enter in the search field would otherwise press this button and close the window. Esc needs
    // no shortcut here, as QDialog closes on it.
    leave->setAutoDefault(false);
    connect(leave, &QPushButton::clicked, this, &QDialog::reject);
    bar.addWidget(leave);
}

// The click and the key run the same action, each with its own copy, so callers may pass a
// temporary one. Buttons stand in the order of the calls.
QToolButton* PreviewWindow::addTool(QBoxLayout& bar, const QString& iconName, const QString& words,
                                    const QKeySequence& key, const Action& action) {
    auto* button = new QToolButton(this);
    button->setIcon(icon(iconName));
    button->setText(words);
    button->setToolTip(words + QStringLiteral("  ") + key.toString());
    button->setAutoRaise(true);
    connect(button, &QToolButton::clicked, this, [this, action] { guarded(action); });
    bind(key, action);
    bar.addWidget(button);
    return button;
}

// The shortcut belongs to the window and goes with it.
void PreviewWindow::bind(const QKeySequence& key, const Action& action) {
    connect(new QShortcut(key, this), &QShortcut::activated, this, [this, action] { guarded(action); });
}

// A full disk or a printer that is off leaves the preview open for another try.
void PreviewWindow::guarded(const Action& action) {
    // Qt doesn't support exceptions that leave a slot, so they have to end here.
    try {
        action();
    } catch (const std::exception& error) {
        ShowDialogBox({}, reasonOf(error), BoxIcon::Error, BoxButtons::One);
    }
}

// A barcode may hold signs that are keys of this window.
bool PreviewWindow::event(QEvent* event) {
    // Accepting this event makes Qt send the key as typing and not run its shortcut. It takes a
    // first kept letter: in 12-7 the minus is kept, while a minus pressed first zooms out.
    if (event->type() != QEvent::ShortcutOverride || m_typed.empty() || !typesLetter(*static_cast<QKeyEvent*>(event)))
        return QDialog::event(event);
    event->accept();
    return true;
}

void PreviewWindow::keyPressEvent(QKeyEvent* event) {
    // Cloned, because Qt's event ends with this call. Enter closes the window only after kept
    // letters; otherwise QDialog gets it.
    if (m_standsForPaper && typesLetter(*event)) return void(m_typed.emplace_back(event->clone()));
    if (isEnterKey(event->key()) && !m_typed.empty()) return handOn(*event);
    QDialog::keyPressEvent(event);
}

// Tab doesn't reach keyPressEvent(), as Qt uses it to move the focus, so it is caught here as the
// end of the typed keys.
bool PreviewWindow::focusNextPrevChild(bool next) {
    if (m_typed.empty()) return QDialog::focusNextPrevChild(next);
    handOn(QKeyEvent(QEvent::KeyPress, Qt::Key_Tab, Qt::NoModifier, QStringLiteral("\t")));
    return true;
}

void PreviewWindow::handOn(const QKeyEvent& last) {
    // Takes the keys out of m_typed before handing them on, in the order typed and with the
    // closing Enter or Tab last.
    for (const auto& key : std::exchange(m_typed, {})) TypedAhead::keys().keep(*key);
    TypedAhead::keys().keep(last);
    accept();
}

bool PreviewWindow::showPage(int index) {
    // False tells the view that no page was turned, and it scrolls as usual.
    if (index < 0 || index >= m_pages->count() || index == m_shown) return false;
    m_shown = index;
    // The find is an index into the marks of the page that is left.
    m_found = -1;
    m_view->setPage(m_pages->page(index));
    m_position->setText(
        Phrase{u"صفحه %1 از %2", u"Page %1 of %2", u"صفحة %1 من %2"}.text().arg(index + 1).arg(m_pages->count()));
    for (QToolButton* button : std::as_const(m_backwards)) button->setEnabled(index > 0);
    for (QToolButton* button : std::as_const(m_forwards)) button->setEnabled(index + 1 < m_pages->count());
    return true;
}

void PreviewWindow::zoomBy(int step) {
    // Starts from the real scale, so it works from a fitting zoom, too. At 1.1 the next are 1.25
    // and 1; at exactly 1 they are 1.25 and 0.75, as one search skips an equal zoom and the other
    // stops at it.
    const double* larger = std::ranges::upper_bound(zooms, m_view->scale());
    const double* next = step > 0 ? larger : std::ranges::lower_bound(zooms, m_view->scale());
    const int index = int(next - zooms) - (step > 0 ? 0 : 1);
    // Beyond either end nothing changes: at 3 the search for a larger zoom ends behind the list.
    if (index < 0 || index >= int(std::size(zooms))) return;
    m_zoom->setCurrentIndex(fittingZooms + index);
    // Setting the index by code doesn't send the signal that keeps a user's choice, so it is kept
    // here.
    keepZoom();
}

// From the last find on, and round to it again.
void PreviewWindow::findNext() {
    const QString wanted = searchForm(m_find->text());
    // Also true for signs that searchForm() drops, such as a lone slash; an empty text would be
    // found everywhere.
    if (wanted.isEmpty()) return;
    // One step more than there are pages: from the third of 5 it visits 3, 4, 5, 1, 2 and 3 again,
    // this time from the top. That reaches the marks before the last find and that find itself.
    for (int step = 0; step <= m_pages->count(); ++step) {
        const int index = (m_shown + step) % m_pages->count();
        const Page page = m_pages->page(index);
        for (int mark = step == 0 ? m_found + 1 : 0; mark < int(page.marks.size()); ++mark) {
            const Mark& each = page.marks[size_t(mark)];
            // Each mark is searched alone, so words spread over two marks aren't found.
            if (each.kind != Mark::Text || !searchForm(plainText(each)).contains(wanted)) continue;
            // Has to come first, since a change of page resets both m_found and the highlight. On
            // the page already shown it does nothing.
            showPage(index);
            return m_view->highlight(m_found = mark);
        }
    }
    m_view->highlight(-1);
    setRefused(m_find, true);
}

void PreviewWindow::print() {
    // With no printer installed, the print command saves a PDF.
    if (QPrinterInfo::availablePrinterNames().isEmpty()) return saveAsPdf();
    // The preview closes only if the job was printed; otherwise it stays.
    if (printAfterAsking(m_job, *m_pages, this)) accept();
}

void PreviewWindow::saveAsPdf() {
    static constexpr Phrase notSaved{u"متوقف شد؛ فایل ذخیره نشد", u"Stopped; the file wasn't saved",
                                     u"أوقف الحفظ، ولم يحفظ الملف"};
    // A run of signs that file names can't hold becomes a single dash: 1403/05 turns into 1403-05.
    static const QRegularExpression noFileSigns(QStringLiteral(R"([\\/:*?"<>|\p{Cc}]+)"));
    const QString folder =
        setting(settingsGroup, folderKey, QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation));
    // Persian letters take 2 bytes in UTF-8, so 100 of them with .pdf make 204.
    constexpr int longest = 100;  // in Persian; disks take 255 bytes
    const QString name = QString(m_job.title.isEmpty() ? m_job.reportName : m_job.title)
                             .replace(noFileSigns, QStringLiteral("-"))
                             .left(longest);
    const QString file =
        chooseNewFile(saveWords, QDir(folder).filePath(name + QStringLiteral(".pdf")), QStringLiteral("PDF (*.pdf)"));
    if (file.isEmpty()) return;
    if (!savePdf(*m_pages, m_job.title, file)) return ShowInfoBox(notSaved);
    ShowAlert(Phrase{u"ذخیره شد: %1", u"Saved: %1", u"تم الحفظ: %1"}.text().arg(isolated(QFileInfo(file).fileName())));
    // Comes last, so a folder is remembered only after a file was saved there.
    setSetting(settingsGroup, folderKey, QFileInfo(file).path());
}

void PreviewWindow::setUpPage() {
    if (!PageSetupWindow::ask(m_job.page, m_job.reportId, m_job.reportName, this)) return;
    m_pages = m_job.layOut(m_job.page);
    // showPage() refuses the page already shown, so without this the new layout wouldn't appear if
    // the first page was open.
    m_shown = -1;
    showPage(0);
}
