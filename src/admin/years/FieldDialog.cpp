/*
 * Builds a dialog of labelled fields in a grid, with notes below it. Each field also enters
 * enterWalk, the order in which Enter moves on, whose last entry is the confirming button. Derived
 * windows add their fields first and then check them, using refuseAt() to report a wrong one.
 */
#include "admin/years/FieldDialog.h"

#include "session/Direction.h"
#include "toolkit/values/Texts.h"

#include <QComboBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpressionValidator>

namespace {

constexpr int bodyWidth = 400;
constexpr Phrase monthNames{u"فروردين,ارديبهشت,خرداد,تير,مرداد,شهريور,مهر,آبان,آذر,دي,بهمن,اسفند",
                            u"Farvardin,Ordibehesht,Khordad,Tir,Mordad,Shahrivar,Mehr,Aban,Azar,Dey,Bahman,Esfand",
                            u"فروردين,ارديبهشت,خرداد,تير,مرداد,شهريور,مهر,آبان,آذر,دي,بهمن,اسفند"};

}  // namespace

// Number fields accept the digits of any script, but toInt() reads only Latin ones.
QString typedText(const QLineEdit* edit) {
    return latinDigits(edit->text()).trimmed();
}

FieldDialog::FieldDialog(const QString& iconName, const QString& heading, const QString& confirmCaption)
    : DialogFrame(iconName, heading, confirmCaption), m_grid(new QGridLayout) {
    body().addLayout(m_grid);
    body().addStrut(bodyWidth);
    m_grid->setColumnStretch(1, 1);
    // Lets the window grow with each added field, and keeps users from resizing it.
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    enterWalk = {&okButton()};  // addField() inserts the fields before the button
}

void FieldDialog::addField(const QString& caption, QWidget* field) {
    // The button is counted in enterWalk, so the first field gets row 0 and the second row 1.
    const int row = int(enterWalk.size()) - 1;
    enterWalk.insert(row, field);
    m_grid->addWidget(fieldLabel(caption), row, 0);
    m_grid->addWidget(field, row, 1);
}

QLineEdit* FieldDialog::addText(const QString& caption, const QString& text) {
    auto* edit = new QLineEdit(text, this);
    addField(caption, edit);
    return edit;
}

QLineEdit* FieldDialog::addNumber(const QString& caption, const QString& text, int digits) {
    QLineEdit* edit = addText(caption, text);
    // Without AlignAbsolute, Qt would swap left and right in a right-to-left layout.
    edit->setAlignment(Qt::AlignAbsolute | (readsFromLeft() ? Qt::AlignLeft : Qt::AlignRight));
    // An empty field passes too, so callers must test for it.
    edit->setValidator(
        new QRegularExpressionValidator(QRegularExpression(QStringLiteral("\\p{Nd}{0,%1}").arg(digits)), edit));
    edit->selectAll();
    return edit;
}

QComboBox* FieldDialog::addMonthChoice(const QString& caption, int month) {
    auto* box = new QComboBox(this);
    box->addItems(monthNames.text().split(u','));
    // Month 0 gives index -1, which selects nothing.
    box->setCurrentIndex(month - 1);
    addField(caption, box);
    return box;
}

void FieldDialog::addNote(const QString& text) {
    QLabel* note = fieldLabel(text);
    note->setWordWrap(true);
    note->setFixedWidth(bodyWidth);
    body().addWidget(note);
}

bool FieldDialog::refuseAt(QWidget* field, const QString& reason) {
    refuse(reason);
    field->setFocus(Qt::TabFocusReason);
    if (auto* edit = qobject_cast<QLineEdit*>(field)) edit->selectAll();
    return false;
}
