/*
 * Lays out a caption, the search box and a row count in one line. The constructor fixes the box's
 * width, side and texts, and leaves the count empty until setCount fills it.
 */
#include "forms/frame/SearchStrip.h"

#include "session/Direction.h"
#include "session/Texts.h"
#include "toolkit/look/Theme.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>

namespace {

constexpr int boxWidth = 260, narrowBox = 120, besideHint = 24;
constexpr Phrase searchCaption{u"جستجو [F10]", u"Search [F10]", u"بحث [F10]"};

QLabel* quietLabel(const QString& text, QWidget* parent) {
    auto* label = new QLabel(text, parent);
    QPalette colours = label->palette();
    colours.setColor(QPalette::WindowText, theme().text2);
    label->setPalette(colours);
    return label;
}

}  // namespace

SearchStrip::SearchStrip(const Phrase& hint, QWidget* parent)
    : QWidget(parent), EdtSearch(new QLineEdit(this)), m_count(quietLabel({}, this)) {
    EdtSearch->setObjectName("EdtSearch");
    EdtSearch->setMinimumWidth(narrowBox);
    // A long hint widens the limit: one of 300 pixels allows 324, one of 100 leaves it at 260.
    EdtSearch->setMaximumWidth(std::max(boxWidth, fontMetrics().horizontalAdvance(hint) + besideHint));
    // Without AlignAbsolute, Qt would swap left and right in a right-to-left layout.
    EdtSearch->setAlignment(Qt::AlignAbsolute | (readsFromLeft() ? Qt::AlignLeft : Qt::AlignRight));  // digits too
    EdtSearch->setPlaceholderText(hint);
    EdtSearch->setAccessibleName(searchCaption);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(12, 0, 0, 0);
    row->setSpacing(6);
    row->addWidget(quietLabel(searchCaption, this));
    row->addWidget(EdtSearch, 1);
    row->addStretch(1);
    row->addWidget(m_count);
}

void SearchStrip::setCount(int shown, int whole) {
    static constexpr Phrase one{u"%1 ردیف", u"%1 row", u"%1 صف"}, all{u"%1 ردیف", u"%1 rows", u"%1 صف"},
        some{u"%1 ردیف از %2", u"%1 of %2 rows", u"%1 صف من %2"};
    // A negative whole picks the plain count, 0 doesn't: (1, -1) gives "1 row", (0, 0) gives "0 of
    // 0 rows".
    m_count->setText(whole < 0 ? (shown == 1 ? one : all).text().arg(shown) : some.text().arg(shown).arg(whole));
}
