// The theme: stored colours stay readable in light and dark, digits are drawn as the language needs, and every state
// of the plain controls is drawn into "controls" and "controls-dark".
#include "session/Session.h"
#include "support/Widgets.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"

#include <QtWidgets>

#include <gtest/gtest.h>

namespace {

// useTheme() changes the theme of the whole program, so the light one is put back after tests that
// end in the dark.
class Look : public testing::Test {
protected:
    void SetUp() override { installLook(); }
    void TearDown() override { useTheme(false); }
};

// Places are counted from the right, as the window is read: column 0 begins at x = 960, column 3
// at 270, and rows are 32 pixels apart. AlignAbsolute keeps the right side right, where Qt would
// otherwise mirror it in a right-to-left window. The parent owns the field.
QLineEdit* field(QWidget* parent, int column, int row, const QString& text) {
    auto* edit = new QLineEdit(text, parent);
    edit->setAlignment(Qt::AlignRight | Qt::AlignAbsolute);
    edit->setGeometry(960 - 230 * column, 20 + 32 * row, 190, 22);
    return edit;
}

// Rows are those of field(), but columns are 140 pixels apart, as buttons are narrower. The result
// belongs to the parent.
QPushButton* button(QWidget* parent, int column, int row, const QString& text, const QString& iconName,
                    const QString& key) {
    auto* result = new QPushButton(icon(iconName), text, parent);
    setKeyName(result, key);
    result->setGeometry(1010 - 140 * column, 20 + 32 * row, 124, 28);
    return result;
}

// Builds the window with fixed places and no layout, so that pictures of two runs can be laid over
// each other. The controls are children of the window and go with it, so pointers to them mustn't
// outlive the result.
std::unique_ptr<QWidget> controls() {
    auto window = std::make_unique<QWidget>();
    window->setLayoutDirection(Qt::RightToLeft);
    window->resize(1180, 330);
    QWidget* parent = window.get();

    field(parent, 0, 0, "تحویل در محل خریدار");
    setRefused(field(parent, 1, 0, "1404/09/25"), true);
    field(parent, 2, 0, "فروشگاه سپهر")->setReadOnly(true);
    field(parent, 3, 0, "1")->setEnabled(false);
    field(parent, 0, 1, "کاغذ تحریر آ4 (A4) 80 گرمی");
    QLineEdit* amount = field(parent, 1, 1, "-1/250/000.5");
    amount->setFont(amountFont());
    amount->setLayoutDirection(Qt::LeftToRight);
    auto* combo = new QComboBox(parent);
    combo->addItems({"انبار مرکزی", "شعبه 2"});
    // The combo box and the spin box take columns 2 and 3 in row 1 of the grid that field() uses:
    // 20 + 32 = 52.
    combo->setGeometry(960 - 230 * 2, 52, 190, 22);
    auto* spin = new QSpinBox(parent);
    spin->setGeometry(960 - 230 * 3, 52, 190, 22);
    spin->setValue(14);

    setFirstAction(button(parent, 0, 2, "ذخیره", "check2-square", "Ctrl+S"));
    button(parent, 1, 2, "چاپ", "printer", "Ctrl+P");
    // Looks pressed without a mouse, so this state gets into the picture too.
    button(parent, 2, 2, "چاپ", "printer", "Ctrl+P")->setDown(true);
    button(parent, 3, 2, "چاپ", "printer", "Ctrl+P")->setEnabled(false);
    // The test finds the button by this name and gives it the focus, so one button is drawn with
    // its focus mark.
    button(parent, 4, 2, "بازگشت", "", "Esc")->setObjectName("focused");
    auto* hotKey = new QPushButton("F7 صدور سند", parent);
    setHotKeyButton(hotKey);
    hotKey->move(340, 86);
    auto* hotKey2 = new QPushButton("Ctrl+PgUp فاکتور قبلی", parent);
    setHotKeyButton(hotKey2);
    hotKey2->move(180, 86);

    auto* tick = new QCheckBox("سند قطعی", parent);
    tick->setChecked(true);
    tick->move(1040, 124);
    (new QCheckBox("با جزئیات", parent))->move(940, 124);
    auto* radio = new QRadioButton("ریالی", parent);
    radio->setChecked(true);
    radio->move(860, 124);
    (new QRadioButton("ارزی", parent))->move(790, 124);
    int x = 740;
    for (const char* name : {"search", "funnel", "printer", "question-circle", "keyboard"}) {
        auto* tool = new QToolButton(parent);
        tool->setIcon(icon(name));
        tool->setAutoRaise(true);
        tool->setCheckable(true);
        // True for the first button alone: the line with setGeometry lowers x afterwards, to 706
        // for the first and 672 for the second. The order of the two lines matters.
        tool->setChecked(x == 740);
        tool->setGeometry(x -= 34, 120, 28, 28);
    }
    auto* progress = new QProgressBar(parent);
    progress->setRange(0, 500);
    progress->setValue(312);
    progress->setGeometry(180, 124, 380, 16);

    auto* tabs = new QTabBar(parent);
    for (const char* name : {"خرید و فروش", "خزانه", "حسابداری", "انبار"}) tabs->addTab(name);
    tabs->setDrawBase(false);
    tabs->setGeometry(780, 164, 380, 40);
    auto* list = new QListWidget(parent);
    list->addItems({"شرکت بازرگانی نمونه", "فروشگاه مرکزی لوازم‌التحریر",
                    "کارگاه تولیدی پویا", "شرکت خدمات فنی آوند"});
    list->setCurrentRow(1);
    list->setGeometry(780, 214, 380, 100);
    auto* menu = new QMenu(parent);
    menu->addAction(icon("receipt"), "1- فاکتور فروش جدید")->setShortcut(QKeySequence("Ctrl+1"));
    QAction* chosen = menu->addAction(icon("search"), "2- فهرست فاکتورهای فروش");
    menu->addSeparator();
    menu->addMenu(icon("bar-chart"), "3- گزارش‌های فروش");
    menu->addAction(icon("printer"), "4- چاپ دسته‌ای فاکتورها")->setEnabled(false);
    // A menu is otherwise a window of its own and would be missing from the picture of this one.
    // Changing the flags hides a widget, so show() has to come after.
    menu->setWindowFlags(Qt::Widget);
    // No popup() is called that would find the size, so the height is asked for here.
    menu->setGeometry(440, 164, 320, menu->sizeHint().height());
    // Draws this entry as the one under the pointer.
    menu->setActiveAction(chosen);
    menu->show();
    return window;
}

}  // namespace

TEST_F(Look, DrawsEveryControlInLightAndDark) {
    for (const bool isDark : {false, true}) {
        useTheme(isDark);
        // Built anew after the theme was chosen, and destroyed at the end of each turn.
        const auto window = controls();
        activate(window->findChild<QPushButton*>("focused"));
        const QImage picture = savePicture(window.get(), isDark ? "controls-dark" : "controls");
        // No control reaches this corner, so the window's own background must show there.
        EXPECT_EQ(picture.pixelColor(2, 2), theme().canvas);
    }
}

// What dialogs and designers are made of, beside the everyday controls.
TEST_F(Look, DrawsListsTreesAndPages) {
    QWidget window;
    window.setLayoutDirection(Qt::RightToLeft);
    window.resize(900, 300);
    auto* tree = new QTreeWidget(&window);
    tree->setHeaderLabels({"حساب", "مانده"});
    for (const char* name : {"دارایی‌ها", "بدهی‌ها"}) {
        auto* top = new QTreeWidgetItem(tree, {name, "1250"});
        new QTreeWidgetItem(top, {"حساب‌های دریافتنی", "300"});
    }
    tree->expandAll();
    // An entry inside a branch, so the mark of the current row is seen together with the indent.
    tree->setCurrentItem(tree->topLevelItem(0)->child(0));
    tree->setGeometry(620, 12, 268, 170);
    auto* pages = new QTabWidget(&window);
    pages->setGeometry(320, 12, 288, 170);
    pages->addTab(new QTextEdit("یادداشت روز"), "یادداشت");
    pages->addTab(new QWidget, "پیوست");
    auto* group = new QGroupBox("سند پیشنهادی", &window);
    group->setGeometry(12, 12, 296, 170);
    auto* rows = new QVBoxLayout(group);
    rows->addWidget(new QLineEdit("1405"));
    auto* slider = new QSlider(Qt::Horizontal);
    slider->setValue(40);
    rows->addWidget(slider);
    rows->addWidget(new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel));
    // Lives on the stack although it has a parent. It is declared after the window and so
    // destroyed before it, which takes it off the window's list of children. The other way round
    // it would be deleted twice.
    QComboBox combo(&window);
    combo.addItems({"انبار مرکزی", "شعبه 2", "شعبه 3"});
    combo.setGeometry(620, 200, 180, 24);
    activate(tree);
    savePicture(&window, "lists");
    combo.showPopup();
    // The open list is a window of its own, so it needs a picture of its own.
    savePicture(QApplication::activePopupWidget(), "combo-list");
    combo.hidePopup();
    EXPECT_EQ(combo.count(), 3);
}

TEST_F(Look, StoredColorsStayReadableInBothThemes) {
    const TColor stored[] = {0x0000FF, 0x00FF00, 0xFF0000, 0x00FFFF, 0xFFFF00, 0x808080, 0x80C0FF, 0x4080FF, 0xFEB4B4};
    for (const bool isDark : {false, true}) {
        useTheme(isDark);
        for (const TColor colour : stored) {
            const QColor fill = fillColor(colour);
            EXPECT_GE(contrast(theme().text, fill), 7.4) << std::hex << colour;
            // Each text colour meets each fill, also the one made from the same stored colour.
            // textColor() therefore has to move a text away from its background, as with 0x808080
            // on 0x808080.
            for (const TColor text : stored)
                EXPECT_GE(contrast(textColor(text, fill), fill), 4.4) << std::hex << text << " on " << colour;
        }
        // Styles 0 to 6 differ; number 7 is compared with 0 in a test of its own.
        for (int style = 0; style <= 6; ++style) {
            const FormStyleLook look = formStyleLook(GetFormStyleColors(style));
            EXPECT_GE(contrast(look.titleText, look.stripBottom), 8.4) << style;
            EXPECT_GE(contrast(theme().text, look.selectedRow), 7.2) << style;
            EXPECT_GE(contrast(zeroColor(look.selectedRow), look.selectedRow), 4.5) << style;
        }
    }
    // White means no fill of its own: the invalid colour says so. The loop ended in the dark
    // theme, so these two lines are checked there, where a stored white or black taken literally
    // would be worst.
    EXPECT_FALSE(fillColor(0xFFFFFF).isValid());
    EXPECT_EQ(textColor(0, theme().surface), theme().text);
}

// The day's note stays open while the user changes from light to dark.
TEST_F(Look, APaneOfTextThatWasTypedIntoFollowsTheTheme) {
    QWidget window;
    auto* note = new QPlainTextEdit(&window);
    auto* other = new QLineEdit(&window);
    activate(&window);
    note->setFocus();
    // With the focus the pane has the colour for typing, without it that of a plain surface. The
    // theme is changed once in each state, so that neither keeps a colour of the old theme.
    EXPECT_EQ(note->palette().color(QPalette::Base), theme().entry);
    other->setFocus();
    useTheme(true);
    // The palette is asked after waiting events were handled, as a change of theme may reach the
    // pane through them.
    QApplication::processEvents();
    EXPECT_EQ(note->palette().color(QPalette::Base), theme().surface);
    note->setFocus();
    useTheme(false);
    QApplication::processEvents();
    EXPECT_EQ(note->palette().color(QPalette::Base), theme().entry);
}

TEST_F(Look, FormStyleSevenIsTheUsualOne) {
    EXPECT_EQ(GetFormStyleColors(7), GetFormStyleColors(0));
    EXPECT_EQ(GetFormStyleColors(4)[4], 0xB3FD26);
    EXPECT_EQ(formStyleLook(GetFormStyleColors(3)).selectedRow, QColor("#FFD1CF"));
}

// Widths tell which digit is drawn: Persian ones are narrower, Latin runs keep theirs.
TEST_F(Look, DigitsFollowTheirRun) {
    // Brought to the same size as textFont(20), or the widths couldn't be compared.
    QFont latinLetters = latinFont();
    latinLetters.setPointSizeF(textFont(20).pointSizeF());
    const QFontMetrics text(textFont(20)), latin(latinLetters), amount(amountFont(20));
    const QString number = "1234567890";
    EXPECT_LT(text.horizontalAdvance(number), latin.horizontalAdvance(number));
    // These digits follow a Latin letter, so they stay Latin and as wide as in the Latin font.
    EXPECT_EQ(text.horizontalAdvance("A4-8010"), latin.horizontalAdvance("A4-8010"));
    // In amounts the slash takes the width of the Persian thousands mark. In the date below, in
    // the text font, it is simply the same slash in both strings.
    EXPECT_EQ(amount.horizontalAdvance("1/250"), amount.horizontalAdvance("۱٬۲۵۰"));
    EXPECT_EQ(text.horizontalAdvance("1404/10/05"), text.horizontalAdvance("۱۴۰۴/۱۰/۰۵"));
}

// The same size, place and pen for each text, so two pictures are equal just when the same shapes
// are drawn at the same places. A new QImage has undefined pixels, hence the fill.
QImage drawn(const QString& text, const QFont& font) {
    QImage image(300, 60, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setFont(font);
    painter.drawText(image.rect(), Qt::AlignCenter, text);
    return image;
}

// Alone, and at a word's beginning, middle and end. Stored Persian texts mix both pairs of letters.
TEST_F(Look, PersianFontsDrawArabicLettersAsPersianOnes) {
    const QString arabic = "ك ي كيكي يك", persian = "ک ی کیکی یک";
    EXPECT_EQ(drawn(arabic, textFont(20)), drawn(persian, textFont(20)));
    EXPECT_EQ(drawn(arabic, amountFont(20, true)), drawn(persian, amountFont(20, true)));
    // With language 3 the two pairs of letters must stay different, as Arabic has its own forms.
    // The fonts are asked for again, since they depend on the language at that moment.
    const QScopedValueRollback language(session().CurrentLanguageId, 3);
    EXPECT_NE(drawn(arabic, textFont(20)), drawn(persian, textFont(20)));
}

// A dot beside other dots is no figure. In Arabic a ring is a five.
TEST_F(Look, OnlyThePersianZeroIsARing) {
    // Finds the box around the dark pixels of a zero and looks at its middle. A ring is white
    // there, above 200; a dot is filled and dark.
    const auto isHollow = [](const QFont& font) {
        const QImage zero = drawn("0", font);
        QRect ink;
        // An empty rectangle to begin with; each dark pixel widens it just as far as needed.
        for (int y = 0; y < zero.height(); ++y)
            for (int x = 0; x < zero.width(); ++x)
                if (qGray(zero.pixel(x, y)) < 128) ink |= QRect(x, y, 1, 1);
        return qGray(zero.pixel(ink.center())) > 200;
    };
    // Keeps the session's language for the end of the test; the loop switches between 1 and 3
    // meanwhile.
    const QScopedValueRollback language(session().CurrentLanguageId, 1);
    for (const bool bold : {false, true}) {
        // Set before the fonts are made, because amountFont() and textFont() choose the zero by
        // the language.
        session().CurrentLanguageId = 1;
        EXPECT_TRUE(isHollow(amountFont(30, bold)) && isHollow(textFont(30, bold)));
        session().CurrentLanguageId = 3;
        EXPECT_FALSE(isHollow(amountFont(30, bold)) || isHollow(textFont(30, bold)));
    }
}

TEST_F(Look, ThousandsStandApartByCommas) {
    for (const QFont& font : {amountFont(20), amountFont(20, true)}) {
        // Both the Persian mark and the slash come out as a comma. The point must not, or 1.250
        // would be read as a thousand and more.
        EXPECT_EQ(drawn("1٬250", font), drawn("1,250", font));
        EXPECT_EQ(drawn("1/250", font), drawn("1,250", font));
        EXPECT_NE(drawn("1.250", font), drawn("1,250", font));
    }
}

TEST_F(Look, EveryListedIconIsDrawn) {
    for (int number = 1; number <= 80; ++number) {
        // Without a picture the image has no pixels and the count stays 0, so a missing icon fails
        // as an empty one does.
        const QImage image = storedIcon(number).pixmap(32, 32).toImage();
        int drawn = 0;
        // Counts pixels that are more than half opaque. More than 20 are wanted, which a stray dot
        // or a faint haze doesn't reach.
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x) drawn += qAlpha(image.pixel(x, y)) > 128;
        EXPECT_GT(drawn, 20) << number << " " << iconName(number).toStdString();
    }
    // A number outside the list gives an empty icon, not some other picture.
    EXPECT_TRUE(storedIcon(5000).isNull());
}

// A value that the wheel changes unasked: the rights of a user, the year of a date.
TEST_F(Look, TheWheelLeavesBoxesAloneThatItOnlyPasses) {
    QWidget window;
    auto* row = new QVBoxLayout(&window);
    auto *combo = new QComboBox, *editable = new QComboBox;
    auto *spin = new QSpinBox, *other = new QSpinBox;
    for (QComboBox* box : {combo, editable}) box->addItems({"a", "b", "c"});
    editable->setEditable(true);
    // A spin box starts at 0 with 0 as its minimum. One notch down would then change nothing, and
    // the test couldn't tell a wheel that is ignored from one that is obeyed.
    spin->setMinimum(-9);
    for (QWidget* box : std::initializer_list<QWidget*>{other, combo, editable, spin}) row->addWidget(box);
    activate(&window);
    // Takes the focus away from the three boxes under test.
    other->setFocus();
    const auto turn = [&](QWidget* box) {
        const QPointF at = QRectF(box->rect()).center();
        // One notch down: -120 is a single step of a usual wheel. It would move a combo box from
        // "a" to "b" and the number from 0 to -1.
        QWheelEvent notch(at, box->mapToGlobal(at), {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase,
                          false);
        QApplication::sendEvent(box, &notch);
    };
    for (QWidget* box : std::initializer_list<QWidget*>{combo, editable, spin}) turn(box);
    // The three texts in a row: both combo boxes still at "a", the number at 0.
    EXPECT_EQ(combo->currentText() + editable->currentText() + spin->text(), "aa0");
    for (QWidget* box : std::initializer_list<QWidget*>{combo, editable, spin}) {
        box->setFocus();
        turn(box);
    }
    // Now each box had the focus when it was turned. The combo boxes stay at "a" even so, and the
    // number goes to -1.
    EXPECT_EQ(combo->currentText() + editable->currentText() + spin->text(), "aa-1")
        << "only a number turns, once chosen";
}

// The program sets the Persian layout itself in Persian fields, and a menu may open from there.
TEST_F(Look, MenusTakeTheirNumbersAndLettersFromAnyLayout) {
    // The digit two in Latin, Persian and Arabic form, then the Persian letter alef and "h", which
    // is the same key on a Latin layout.
    for (const QString typed : {"2", "۲", "٢", "ا", "h"}) {
        QMenu menu;
        QString chosen;
        // The entry is copied into the handler, as the loop variable changes with each turn, while
        // "chosen" is shared. It stays empty if no entry answers.
        for (const char* entry : {"&1- a", "&2- b", "&ا- c"}) menu.addAction(entry, [&, entry] { chosen = entry; });
        // popup() returns at once; exec() would wait here for a choice.
        menu.popup({});
        // Qt's key codes for letters are those of the capitals, so "h" must be sent as H. Digits
        // and alef have no capital and stay as they are.
        QKeyEvent press(QEvent::KeyPress, typed[0].toUpper().unicode(), Qt::NoModifier, typed);
        QApplication::sendEvent(&menu, &press);
        EXPECT_EQ(chosen, typed[0].isDigit() ? "&2- b" : "&ا- c") << typed.toStdString();
    }
}
