/*
 * Shows the details and picture of the grid's current row in a pane that folds. The button's
 * toggled signal leads to fold, which forgets the code on show and calls followRow. followRow
 * fills the pane when it is open and the code differs from the one on show. An error unchecks the
 * button and so folds the pane again.
 */
#include "forms/list/panes/DetailPane.h"

#include "catalog/FormInfo.h"
#include "dialogs/pictures/PictureView.h"
#include "formbuilder/lookup/AccountDetail.h"
#include "session/Prompts.h"
#include "session/Texts.h"
#include "toolkit/grids/ZyRStringGrid.h"

#include <QToolButton>
#include <QVBoxLayout>

DetailPane::DetailPane(const TFormInfo& form, QWidget* parent)
    : QWidget(parent),
      m_form(form),
      m_button(new QToolButton(this)),
      m_fields(new TZyRStringGrid(this)),
      m_picture(new PictureView(this)) {
    setObjectName("PnlDetail");
    m_button->setText(Phrase{u"جزئيات", u"Details", u"التفاصيل"});
    m_button->setCheckable(true);
    m_fields->table().Readonly = true;
    m_fields->setFixedWidth(300);
    m_picture->setFixedHeight(160);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(4, 2, 4, 0);
    column->addWidget(m_button);
    column->addWidget(m_fields, 1);
    column->addWidget(m_picture);
    column->addStretch();
    fold(true);
    connect(m_button, &QToolButton::toggled, this, [this](bool open) { fold(!open); });
}

// The fields must be shown or hidden before followRow, which tests just that. Resetting the code
// makes an unfolded pane load again even if the row is still the same.
void DetailPane::fold(bool folded) {
    m_fields->setVisible(!folded);
    m_picture->hide();
    m_code.reset();
    followRow();
}

void DetailPane::followRow() {
    // isHidden tells whether the fields themselves were hidden, whether or not the window around
    // them is on screen yet.
    if (m_fields->isHidden()) return;
    const QString code = m_form.Grid->GetByField(m_form.OnDetail.Param1.trimmed(), m_form.Grid->currentRow());
    // An unset m_code equals no code, so even an empty one is looked up once after unfolding.
    if (std::exchange(m_code, code) == code) return;
    try {
        const QString file = FillDetailGrid(m_form, code, m_fields->table());
        m_picture->setFile(file);
        // A code without a readable picture leaves no blank frame.
        m_picture->setVisible(!m_picture->picture().isNull());
    } catch (const std::exception& error) {
        m_button->setChecked(false);  // the folded pane doesn't report the error again at each row
        showError(error);
    }
}
