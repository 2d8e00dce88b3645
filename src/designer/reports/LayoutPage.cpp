/*
 * Joins canvas, field list and property sheet around one draft and keeps the history for undo. A
 * change is first made in the draft's rows, then recorded by noteChange, and then shown by
 * choosing an element or redrawing. The sheet works on a pointer into those rows, so it is given
 * nullptr before rows are added, removed or replaced. showDraft starts over when the draft holds
 * another design or has been reloaded.
 */
#include "designer/reports/LayoutPage.h"

#include "designer/reports/FieldList.h"
#include "designer/reports/LayoutCanvas.h"
#include "designer/reports/ReportProperties.h"
#include "dialogs/DialogFrame.h"

#include <QApplication>
#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

namespace {

constexpr int sheetWidth = 290;
constexpr Phrase keys{
    u"پیکان‌ها: انتخاب، با Ctrl: جابجایی، با Shift: اندازه، با Alt: نقطه به نقطه، با Ctrl+PgDn: به بخش بعد",
    u"Arrows choose; with Ctrl they move, with Shift they size, with Alt dot by dot. Ctrl+PgDn: to the next band",
    u"الأسهم: اختيار، مع Ctrl: تحريك، مع Shift: حجم، مع Alt: نقطة نقطة، مع Ctrl+PgDn: إلى القسم التالي"};

// Saving gives the rows other numbers and another order.
QString keyOf(const TDualList& row) {
    return row.ByName(u"OrderRow") + u' ' + row.ByName(u"RowName");
}

}  // namespace

LayoutPage::LayoutPage(Draft& draft, FieldList& fields, const ButtonMaker& makeButton)
    : m_draft(draft),
      m_fields(fields),
      m_canvas(new LayoutCanvas(draft.design)),
      m_desk(new QScrollArea),
      m_sheet(new PropertySheet(draft, elementProperties())) {
    m_desk->setWidget(m_canvas);
    m_desk->setAlignment(Qt::AlignHCenter | Qt::AlignTop);
    m_desk->setFocusPolicy(Qt::NoFocus);
    m_sheet->setFixedWidth(sheetWidth);

    auto* panes = new QHBoxLayout;
    auto* buttons = new QHBoxLayout;
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(0, 0, 0, 0);
    all->addLayout(panes, 1);
    all->addLayout(buttons);
    panes->addWidget(m_desk, 1);
    panes->addWidget(m_sheet);
    buttons->addWidget(makeButton(Phrase{u"افزودن", u"Add", u"إضافة"}, "Ins", [this] { m_fields.focusSearch(); }));
    buttons->addWidget(makeButton(Phrase{u"حذف", u"Remove", u"حذف"}, "Ctrl+D", [this] { remove(); }));
    buttons->addWidget(makeButton(Phrase{u"برگرداندن", u"Undo", u"تراجع"}, "Ctrl+Z", [this] { undo(); }));
    QLabel* hint = fieldLabel(keys);
    hint->setWordWrap(true);
    buttons->addWidget(hint, 1);

    m_canvas->chose = [this] { showChosen(); };
    m_canvas->moved = [this] { noteChange(), showChosen(); };
    m_canvas->opened = [this] { m_sheet->focusFirst(); };
    m_canvas->dropped = [this](int band, const QPointF& corner) { add(band, corner); };
    m_fields.taken = [this] { add(m_canvas->band(), {}); };
    // The change is noted first, because showDesign may let the chosen element go and the history
    // stores its index.
    m_sheet->edited = [this] { noteChange(), m_canvas->showDesign(); };
}

void LayoutPage::showDraft() {
    // m_lastRows is what the first noteChange will store, so it has to match the draft from the
    // start.
    const Rows& rows = m_lastRows = m_draft.design.rows;
    m_history.clear();
    m_canvas->setVisible(m_draft.design.isReport());
    // A key contains a space, so the empty key of an unchosen element matches no row, and the
    // first band is chosen.
    const auto same = std::ranges::find(rows, m_chosenKey, keyOf);
    same == rows.end() ? m_canvas->chooseBand(0) : m_canvas->choose(int(same - rows.begin()));
}

void LayoutPage::showChosen() {
    // Valid until the rows are next added to, erased or replaced.
    TDualList* element = m_canvas->chosen() < 0 ? nullptr : &m_draft.design.rows[size_t(m_canvas->chosen())];
    m_chosenKey = element ? keyOf(*element) : QString();
    m_sheet->showRecord(element);
    if (QGuiApplication::mouseButtons()) return;  // the page stays still under the mouse
    const QRect place = m_canvas->chosenOnScreen().toRect();
    // Half the size goes into the margins, so the whole element comes into view and not just its
    // centre: 200 wide gives 108 to each side.
    m_desk->ensureVisible(place.center().x(), place.center().y(), place.width() / 2 + 8, place.height() / 2 + 28);
}

void LayoutPage::focusCanvas() {
    m_canvas->showDesign();  // other pages may have changed paper and direction
    m_canvas->setFocus();
}

// Tells whether the key was used. On a canvas with no element chosen it counts as used, though
// nothing happens.
bool LayoutPage::enter() {
    if (m_fields.hasKeyboard()) return add(m_canvas->band(), {}), true;
    if (m_canvas->hasFocus() && m_canvas->chosen() >= 0) return m_sheet->focusFirst(), true;
    return m_canvas->hasFocus();
}

bool LayoutPage::escape() {
    // False leaves the key to the caller, as the focus is neither in the list nor in the sheet.
    if (!m_fields.hasKeyboard() && !m_sheet->isAncestorOf(QApplication::focusWidget())) return false;
    focusCanvas();
    return true;
}

// Call it after the rows have changed and before the choice does. If rows A have become B, A goes
// into the history with the chosen index, and B is kept for the next change.
void LayoutPage::noteChange() {
    m_history.emplace_back(std::exchange(m_lastRows, m_draft.design.rows), m_canvas->chosen());
    m_draft.isChanged = true;
}

void LayoutPage::add(int band, std::optional<QPointF> corner) {
    const std::optional<FieldOffer> offer = m_fields.current();
    if (!offer) return;
    Design& design = m_draft.design;
    TDualList element = elementFor(*offer, band, design);
    QRectF place = freePlace(design, band, placeOf(element).size());
    if (corner)
        place.moveTo(std::clamp(corner->x(), 0.0, layoutWidth(design) - place.width()), std::max(0.0, corner->y()));
    setPlace(element, band, place);
    // push_back may move the rows in memory, which would leave the sheet with a dangling pointer.
    m_sheet->showRecord(nullptr);
    design.rows.push_back(element);
    // The canvas still has the earlier choice here, so undo goes back to that.
    noteChange();
    m_canvas->choose(int(design.rows.size()) - 1);
    focusCanvas();
}

// The one that takes its turn in the band is chosen.
void LayoutPage::remove() {
    const int gone = m_canvas->chosen(), band = m_canvas->band();
    if (gone < 0) return;
    // The position among the band's elements, taken while the row still exists.
    const qsizetype turn = elementsIn(m_draft.design, band).indexOf(gone);
    m_canvas->setFocus();
    m_sheet->showRecord(nullptr);
    m_draft.design.rows.erase(m_draft.design.rows.begin() + gone);
    // Stored with the index of the removed row, so undo chooses it again once it is back.
    noteChange();
    const QList<int> left = elementsIn(m_draft.design, band);
    // Removing the last of three gives min(2, 1) = 1, the one before it. In an emptied band the
    // index is -1, which value answers with -1.
    m_canvas->choose(left.value(std::min(turn, left.size() - 1), -1));
}

void LayoutPage::undo() {
    if (m_history.empty()) return;
    // A copy, so it outlives pop_back.
    const auto [rows, chosen] = m_history.back();
    m_history.pop_back();
    m_canvas->setFocus();
    m_sheet->showRecord(nullptr);
    // m_lastRows goes back too, else the next change would store the rows that were just undone.
    m_draft.design.rows = m_lastRows = rows;
    m_canvas->choose(chosen);
}
