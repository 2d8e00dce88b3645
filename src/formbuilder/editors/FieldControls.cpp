// Making and placing the controls of a field.
#include "formbuilder/editors/FieldControls.h"

#include "catalog/FormInfo.h"
#include "formbuilder/editors/FieldCheckBox.h"
#include "formbuilder/editors/ZyComboBox.h"
#include "formbuilder/editors/ZyMultiEdit.h"
#include "formbuilder/layout/Captions.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"

#include <QAbstractButton>
#include <QLabel>
#include <QPainter>

namespace {

constexpr int buttonWidth = 22, checkWidth = 18;

// Three grey dots. F2 in the field does the same, so Tab passes it by.
class DotsButton : public QAbstractButton {
public:
    explicit DotsButton(QWidget* parent) : QAbstractButton(parent) {
        setFocusPolicy(Qt::NoFocus);
        // Makes Qt repaint the button when the mouse enters or leaves, which the hover fill in
        // paintEvent depends on.
        setAttribute(Qt::WA_Hover);
        setText(QStringLiteral("..."));
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        if (isDown() || underMouse()) {
            painter.setBrush(isDown() ? theme().press : theme().hover);
            painter.drawRoundedRect(rect(), Measure::radius, Measure::radius);
        }
        painter.setBrush(theme().text3);
        const QPointF middle = QRectF(rect()).center();
        for (const double shift : {-4.5, 0.0, 4.5}) painter.drawEllipse(middle + QPointF(shift, 0), 1.4, 1.4);
    }
};

// Without a Style the combo stays as it was built. Otherwise the trimmed default picks the item;
// if that is empty and the column's DisplayName is "exchangename" in any case of letters, the text
// that "[Rial]" resolves to is used instead.
TZyComboBox* createCombo(TZyColumn& column, QWidget* parent) {
    auto* combo = new TZyComboBox(column, parent);
    if (!column.Style) return combo;
    QString key = column.Default.trimmed();
    if (key.isEmpty() && column.DisplayName.trimmed().compare(QLatin1String("exchangename"), Qt::CaseInsensitive) == 0)
        key = ResolvePlaceholder(QStringLiteral("[Rial]"));
    combo->chooseItemWith(key);
    return combo;
}

TZyMultiEdit* createEdit(TZyColumn& column, QWidget* parent) {
    auto* edit = new TZyMultiEdit(column, parent);
    if (column.ColumnModel == EmFace) edit->setFrame(false);
    // A field with a click handler looks like a link. applyColors runs later, so a text colour
    // from the definition replaces this accent.
    if (column.OnClickColumn) {
        edit->setToolTip(column.ClickHint);
        edit->setCursor(Qt::PointingHandCursor);
        QPalette link = edit->palette();
        link.setColor(QPalette::Text, theme().accent);
        edit->setPalette(link);
    }
    return edit;
}

struct NamedEditor {
    ColumnEditor* editor;
    const char* prefix;
};

// The order decides: a tick column on a plan passes the second test by and gets a text edit, with
// the prefix "Txt".
NamedEditor createEditor(TZyColumn& column, QWidget* parent, FieldUse use) {
    if (column.ColumnModel == EmComboBox) return {createCombo(column, parent), "Cbo"};
    if (column.ColumnModel == EmCheckbox && use == FieldUse::Header) return {new FieldCheckBox(column, parent), "Chk"};
    return {createEdit(column, parent), "Txt"};
}

QLabel* createLabel(const TZyColumn& column, QWidget* parent, FieldUse use) {
    QString text = use == FieldUse::Header ? localiseTitle(column.Title) : column.Title;
    // The star marks a field that may not stay empty; a read-only one goes without, since the user
    // can't fill it.
    if (!column.IsNull && !column.ReadOnly) text += QStringLiteral(" *");
    auto* label = new QLabel(text, parent);
    // Keeps a title with angle brackets from being read as markup.
    label->setTextFormat(Qt::PlainText);
    label->setFont(fontOf(use == FieldUse::Header ? column.TitleFont : column.PelanTitleFont, FontUse::Label));
    return label;
}

// Colours of a definition; most have none.
void applyColors(const FieldControls& field, const TZyColumn& column) {
    QWidget* editor = field.editor->widget();
    setEditorColor(editor, column.TitleColor);
    const QColor fill = fillColor(column.TitleColor);
    const auto paint = [](QWidget* control, QPalette::ColorRole role, TColor stored, const QColor& ground) {
        // A stored 0 counts as no colour, so the palette keeps what it has, such as the accent of
        // a clickable field.
        if (stored == 0) return;
        QPalette colours = control->palette();
        colours.setColor(role, textColor(stored, ground));
        control->setPalette(colours);
    };
    // Each text colour is fitted to the ground it stands on: the editor's own fill or else the
    // surface, and the canvas for the label.
    paint(editor, QPalette::Text, column.Font.color, fill.isValid() ? fill : theme().surface);
    paint(field.label, QPalette::WindowText, column.TitleFont.color, theme().canvas);
}

}  // namespace

// Builds the editor first, since its kind gives the name's prefix, then the label and, for a
// column with OnButtonClick, the button. Each passes through the local name function, which also
// hides it if the field isn't shown; a control added here needs that call too. Nothing has its
// place yet: placeFieldControls does that.
FieldControls createFieldControls(TZyColumn& column, QWidget* parent, int index, FieldUse use, const QString& problem) {
    const bool shown = index == -1 || column.Visible();
    const auto [editor, prefix] = createEditor(column, parent, use);
    FieldControls field{editor, createLabel(column, parent, use), nullptr, index};

    const auto name = [&](QWidget* control, const char* start) {
        control->setObjectName(QLatin1String(start) + column.nameShown());
        if (!shown) control->hide();
    };
    name(editor->widget(), prefix);
    name(field.label, "Lbl");
    // A title of "." stands for no label. The label is still created, so that field.label is never
    // null for placeFieldControls.
    if (column.Title.trimmed() == QLatin1String("."))
        field.label->hide();
    else
        editor->widget()->setAccessibleName(localiseTitle(column.Title));
    if (column.OnButtonClick) {
        field.button = new DotsButton(parent);
        field.button->setToolTip(column.ButtonHint);
        field.button->setAccessibleName(column.ButtonHint.isEmpty() ? localiseTitle(column.Title) : column.ButtonHint);
        name(field.button, "Btn");
        if (auto* edit = dynamic_cast<TZyMultiEdit*>(editor))
            QObject::connect(field.button, &QAbstractButton::clicked, edit, &TZyMultiEdit::RunButtonColumn);
    }
    applyColors(field, column);
    if (!problem.isEmpty()) {
        setRefused(editor->widget(), true);
        // Replaces the click hint that createEdit may have set.
        editor->widget()->setToolTip(problem);
        field.label->setToolTip(problem);
    }
    return field;
}

// Take an editor at left 200, 100 wide, and a label of 50. Left to right, the label starts at 200
// - 50 - 5 = 145 and the button at 303; otherwise the label starts at 305 and the button at 200 -
// 22 - 3 = 175. The sums use left() + width(), because QRect::right() is one less.
void placeFieldControls(const FieldControls& field, const QRect& editor, bool leftToRight) {
    constexpr int labelGap = 5, buttonGap = 3;
    const int labelWidth = field.label->fontMetrics().horizontalAdvance(field.label->text()) + 2;
    const int labelLeft =
        leftToRight ? editor.left() - labelWidth - labelGap : editor.left() + editor.width() + labelGap;
    field.label->setGeometry(labelLeft, editor.top(), labelWidth, editor.height());
    // The text is pushed to the side where the editor is; AlignAbsolute stops Qt from mirroring
    // this in right-to-left windows.
    field.label->setAlignment((leftToRight ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignAbsolute | Qt::AlignVCenter);

    // A tick stands where the reader comes to its label.
    const bool isTick = dynamic_cast<FieldCheckBox*>(field.editor) != nullptr;
    // A tick ignores the editor's left edge and width and stands 4 to the right of its label in
    // both directions. In the example above that is 199 left to right and 359 otherwise.
    field.editor->widget()->setGeometry(
        isTick ? QRect(labelLeft + labelWidth + 4, editor.top(), checkWidth, editor.height()) : editor);
    if (field.button)
        field.button->setGeometry(
            leftToRight ? editor.left() + editor.width() + buttonGap : editor.left() - buttonWidth - buttonGap,
            editor.top(), buttonWidth, editor.height());
}
