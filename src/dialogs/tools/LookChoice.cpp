/*
 * Lets the user pick colours and fonts and hands back stored values. A ColorBox holds one colour;
 * a StyleEditor joins two of them with size and bold and redraws its sample when one changes.
 * chooseColor and chooseFont put one such editor into a OneChoiceWindow, while TFrmChangeFC shows
 * two style editors and a skin list. Editors are filled before their window runs and read only
 * after confirmation, so cancelling leaves the caller's values alone.
 */
#include "dialogs/tools/LookChoice.h"

#include "dialogs/DialogLook.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"
#include "toolkit/table/GridTable.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QComboBox>
#include <QDir>
#include <QFormLayout>
#include <QLabel>
#include <QPainter>
#include <QSpinBox>

namespace {

struct NamedColor {
    Phrase name;
    TColor fill, text;
};
// Blue is in the high byte and red in the low one: 0xC0C0FF is red 255, green 192, blue 192, a
// pale red. Usual must stay first, because ColorBox::setColor selects index 0 for a fill without a
// colour of its own.
constexpr NamedColor namedColors[] = {{{u"معمولی", u"Usual", u"عادي"}, 0xFFFFFF, 0x000000},
                                      {{u"خاکستری", u"Grey", u"رمادي"}, 0xD0D0D0, 0x707070},
                                      {{u"قرمز", u"Red", u"أحمر"}, 0xC0C0FF, 0x0000C0},
                                      {{u"نارنجی", u"Orange", u"برتقالي"}, 0xA0D0FF, 0x0060D0},
                                      {{u"زرد", u"Yellow", u"أصفر"}, 0xA0FFFF, 0x008090},
                                      {{u"سبز", u"Green", u"أخضر"}, 0xC0FFC0, 0x008000},
                                      {{u"فیروزه‌ای", u"Teal", u"فيروزي"}, 0xFFFFB0, 0x808000},
                                      {{u"آبی", u"Blue", u"أزرق"}, 0xFFD0B0, 0xC04000},
                                      {{u"بنفش", u"Violet", u"بنفسجي"}, 0xFFC0E0, 0xA00080}};

constexpr Phrase ownColor{u"رنگ دلخواه", u"Own colour", u"لون خاص"},
    otherColor{u"رنگ دیگر ...", u"Other ...", u"لون آخر ..."}, sizeLabel{u"اندازه", u"Size", u"الحجم"},
    boldLabel{u"پررنگ", u"Bold", u"غامق"}, textLabel{u"رنگ نوشته", u"Text colour", u"لون النص"},
    fillLabel{u"رنگ زمینه", u"Background", u"لون الخلفية"},
    titleSample{u"عنوان ستون", u"Column title", u"عنوان العمود"},
    cellSample{u"خانه‌های ستون", u"Cells", u"خلايا العمود"},
    fontSample{u"نمونه نوشته", u"Sample", u"نموذج"}, noSkin{u"بدون پوسته", u"No skin", u"بدون مظهر"},
    fieldChosen{u" فیلد انتخاب شده: ", u"Column: ", u"الحقل المختار: "};

// When fillColor gives no valid colour, the theme's surface is what shows.
QColor paintedFill(TColor stored) {
    const QColor fill = fillColor(stored);
    return fill.isValid() ? fill : theme().surface;
}

// A few named colours, and any other through the desktop's colour window.
class ColorBox : public QComboBox {
public:
    // The last entry carries no data, and take knows it by that. activated comes only from the
    // user's choice, so setCurrentIndex in setColor doesn't lead back into take. m_color is still
    // 0 afterwards: call setColor before reading color.
    ColorBox(ColorUse use, QWidget* parent) : QComboBox(parent), m_use(use) {
        setMinimumSize(150, 28);
        for (const NamedColor& named : namedColors) add(named.name, use == ColorUse::Fill ? named.fill : named.text);
        addItem(otherColor);
        connect(this, &QComboBox::activated, this, [this] { take(); });
    }

    TColor color() const { return m_color; }
    // m_color keeps the exact value even when the box shows it as Usual. Any other value that
    // isn't listed first gets an entry, or findData would give -1 and nothing would be selected.
    // changed is called for an unchanged colour, too.
    void setColor(TColor colour) {
        m_color = colour;
        const bool usual = m_use == ColorUse::Fill && !fillColor(colour).isValid();
        if (!usual && findData(colour) < 0) add(ownColor, colour);
        setCurrentIndex(usual ? 0 : findData(colour));
        if (changed) changed();
    }

    std::function<void()> changed;

private:
    void add(const QString& name, TColor colour) {
        QPixmap swatch(16, 16);
        swatch.fill(Qt::transparent);
        QPainter painter(&swatch);
        drawBox(&painter, swatch.rect(),
                m_use == ColorUse::Fill ? paintedFill(colour) : textColor(colour, theme().surface), theme().edge);
        painter.end();
        // While the constructor adds the named colours, count() is at most 8 and each goes to the
        // end. Later it is 10 or more, so a new entry goes in at count() - 1, first at 9, and the
        // one without data stays last.
        const bool hasOther = count() > int(std::size(namedColors));
        insertItem(count() - hasOther, swatch, name, colour);
    }

    void take() {
        if (currentData().isValid()) return setColor(currentData().toInt());
        // A cancelled window gives an invalid colour; setting m_color again then moves the box
        // back to its former entry. A chosen red 192 without green and blue becomes 0x0000C0.
        const QColor chosen = QColorDialog::getColor(storedColor(m_color), this, ownColor);
        setColor(chosen.isValid() ? chosen.blue() << 16 | chosen.green() << 8 | chosen.red() : m_color);
    }

    ColorUse m_use;
    TColor m_color = 0;
};

class OneChoiceWindow : public DialogFrame {
public:
    OneChoiceWindow() : DialogFrame(QStringLiteral("sliders")) {}

    // Returns when the window is closed; the editor lives on until the window goes out of scope,
    // so callers can still read it.
    bool ask(const QString& title, QWidget* editor) {
        setHeading(title);
        body().addWidget(editor);
        addOkAndCancel();
        setMinimumWidth(320);
        return exec() == Accepted;
    }
};

// An empty setting ends here, since QDir takes an empty path for the working directory. The names
// keep their .skn ending.
QStringList skinNames() {
    if (session().SkinFolder.isEmpty()) return {};
    return QDir(mappedPath(session().SkinFolder)).entryList({QStringLiteral("*.skn")}, QDir::Files, QDir::Name);
}

}  // namespace

// A font and its fill, below a sample. What the user doesn't touch keeps its stored value, also a size out of range.
class StyleEditor : public QWidget {
public:
    StyleEditor(const QString& sample, FontUse use, QWidget* parent)
        : QWidget(parent),
          m_use(use),
          m_sample(new QLabel(sample, this)),
          m_size(new QSpinBox(this)),
          m_bold(new QCheckBox(boldLabel, this)),
          m_text(new ColorBox(ColorUse::Text, this)),
          m_fill(new ColorBox(ColorUse::Fill, this)),
          m_form(new QFormLayout(this)) {
        m_sample->setAlignment(Qt::AlignCenter);
        m_sample->setFrameShape(QFrame::StyledPanel);
        m_sample->setAutoFillBackground(true);
        m_sample->setFixedHeight(40);
        m_size->setRange(8, 12);
        m_size->setMinimumHeight(28);
        m_size->setAlignment(Qt::Alignment(leadingEdge(sessionDirection())));
        m_form->setContentsMargins(0, 0, 0, 0);
        m_form->setSpacing(8);
        m_form->addRow(m_sample);
        m_form->addRow(sizeLabel.text(), m_size);
        m_form->addRow(QString(), m_bold);
        m_form->addRow(textLabel.text(), m_text);
        m_form->addRow(fillLabel.text(), m_fill);
        m_text->changed = m_fill->changed = [this] { showSample(); };
        connect(m_bold, &QCheckBox::toggled, this, [this] { showSample(); });
        connect(m_size, &QSpinBox::valueChanged, this, [this](int size) {
            m_font.size = size;
            showSample();
        });
    }

    // The size box must be set before m_font, because its signal writes the box's size, limited to
    // 8 to 12, into m_font. With a font of 14 points the box shows 12 and m_font.size is 12 for a
    // moment, until the assignment brings the stored size back. The last setColor draws the
    // finished sample.
    void set(const FontSpec& font, TColor fill) {
        m_size->setValue(fontOf(font, m_use).pointSize());
        m_font = font;
        m_bold->setChecked(font.bold);
        m_text->setColor(font.color);
        m_fill->setColor(fill);
    }
    void hideFill() { m_form->setRowVisible(m_fill, false); }

    FontSpec chosenFont() const {
        FontSpec chosen = m_font;
        chosen.bold = m_bold->isChecked();
        chosen.color = m_text->color();
        return chosen;
    }
    TColor fill() const { return m_fill->color(); }

private:
    // The text colour is worked out against the ground below it, so a new fill can change it as
    // well.
    void showSample() {
        QPalette colours = m_sample->palette();
        colours.setColor(QPalette::Window, paintedFill(fill()));
        colours.setColor(QPalette::WindowText, textColor(m_text->color(), paintedFill(fill())));
        m_sample->setPalette(colours);
        m_sample->setFont(fontOf(chosenFont(), m_use));
    }

    FontUse m_use;
    FontSpec m_font;
    QLabel* m_sample;
    QSpinBox* m_size;
    QCheckBox* m_bold;
    ColorBox* m_text;
    ColorBox* m_fill;
    QFormLayout* m_form;
};

std::optional<TColor> chooseColor(const QString& title, TColor colour, ColorUse use) {
    OneChoiceWindow window;
    auto* box = new ColorBox(use, &window);
    box->setColor(colour);
    return window.ask(title, box) ? std::optional(box->color()) : std::nullopt;
}

std::optional<FontSpec> chooseFont(const QString& title, const FontSpec& font) {
    OneChoiceWindow window;
    auto* editor = new StyleEditor(fontSample, FontUse::Cell, &window);
    // White only serves as the sample's ground: its row is hidden and the fill isn't returned.
    editor->set(font, 0xFFFFFF);
    editor->hideFill();
    return window.ask(title, editor) ? std::optional(editor->chosenFont()) : std::nullopt;
}

TFrmChangeFC::TFrmChangeFC(QWidget* parent)
    : DialogFrame(QStringLiteral("sliders"), parent),
      m_title(new StyleEditor(titleSample, FontUse::ColumnTitle, this)),
      m_cells(new StyleEditor(cellSample, FontUse::Cell, this)),
      m_skins(new QComboBox(this)) {
    auto* both = new QHBoxLayout;
    both->setSpacing(24);
    both->addWidget(m_title);
    both->addWidget(m_cells);
    body().addLayout(both);
    m_skins->addItem(noSkin, QString());
    for (const QString& name : skinNames()) m_skins->addItem(name, name);
    // The entry for no skin is there in any case, so a count of 1 means that no skin file was
    // found.
    m_skins->setVisible(m_skins->count() > 1);
    body().addWidget(m_skins);
    addOkAndCancel();
}

bool TFrmChangeFC::ShowForm(const QString& caption, FontColorExchange& look) {
    setHeading(caption);
    m_title->set(look.titleFont, look.titleColor);
    m_cells->set(look.font, look.color);
    // A skin that isn't among the found files gets an entry, so that confirming gives its name
    // back instead of clearing it.
    if (!look.skinName.isEmpty() && m_skins->findData(look.skinName) < 0)
        m_skins->addItem(look.skinName, look.skinName);
    m_skins->setCurrentIndex(std::max(0, m_skins->findData(look.skinName)));
    if (exec() != Accepted) return false;
    look = {.font = m_cells->chosenFont(),
            .titleFont = m_title->chosenFont(),
            .color = m_cells->fill(),
            .titleColor = m_title->fill(),
            .skinName = m_skins->currentData().toString()};
    return true;
}

bool TFrmChangeFC::ShowForm(TZyColumn& column, QString& skinName) {
    FontColorExchange look{column.Font, column.TitleFont, column.Color, column.TitleColor, skinName};
    if (!ShowForm(fieldChosen.text() + column.Title, look)) return false;
    // Must come before column.Font is overwritten. ParentFont stays true only if the font was left
    // as it was, and a false one stays false.
    column.ParentFont = column.ParentFont && look.font == column.Font;
    column.Font = look.font;
    column.TitleFont = look.titleFont;
    column.Color = look.color;
    column.TitleColor = look.titleColor;
    skinName = look.skinName;
    if (column.Grid()) column.Grid()->columnsChanged();
    return true;
}
