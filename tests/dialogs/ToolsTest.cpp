/*
 * Checks the calculator with its arithmetic, the choice of a column's look, font and colours, and
 * the about window. The arithmetic goes straight from typed text to result text and needs no
 * fixture. The window tests either activate a window and type into it, or queue a ModalAnswers
 * callback before the call that blocks.
 */
#include "dialogs/tools/About.h"
#include "dialogs/tools/Arithmetic.h"
#include "dialogs/tools/Calculator.h"
#include "dialogs/tools/LookChoice.h"
#include "session/Session.h"
#include "support/ModalAnswers.h"
#include "support/QtPrinters.h"
#include "support/Widgets.h"
#include "toolkit/look/Theme.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>

#include <gtest/gtest.h>

namespace {

// Resets the state after a test too, because the session's language and company set by one would
// otherwise last into the next.
struct Tools : testing::Test {
    Tools() {
        resetProgramState();
        installLook();
    }
    ~Tools() override { resetProgramState(); }
};

TEST(Arithmetic, WorksLikeADeskCalculator) {
    // A percentage after plus is taken of the left side: 9% of 200 is 18, giving 218, while 200×9%
    // is 18 itself. Slashes, commas and dots can group thousands: 250.000 counts as 250000 beside
    // 1.250.000, but 12.375 alone stays a decimal.
    const std::pair<const char*, const char*> cases[] = {{"2+3×4", "14"},
                                                         {"(2+3)*-4", "-20"},
                                                         {"0.1+0.2", "0.3"},
                                                         {"200+9%", "218"},
                                                         {"200×9%", "18"},
                                                         {"۱۰÷۴", "2.5"},
                                                         {"1/250/000-1", "1249999"},
                                                         {"250.000+1.250.000", "1500000"},
                                                         {"12.375×2", "24.75"},
                                                         {"10-2-3", "5"},
                                                         {"999,999,999,999,999+2", "1000000000000001"}};
    for (const auto& [typed, result] : cases) EXPECT_EQ(calculate(typed).text(), result) << typed;
    // A slash or comma that does not part groups of three digits is an error, not a division or a
    // decimal point. The last product is too large and must throw as well.
    for (const char* wrong : {"", "1+", "(1", "1÷0", "1.2.3", "a", "10/4", "1,5", "999999999999999×999999999999999"})
        EXPECT_THROW(calculate(wrong), std::runtime_error) << wrong;
}

TEST_F(Tools, ASignGoesOnFromTheResultAndADigitBeginsAnew) {
    Calculator calculator;
    activate(&calculator);
    // In the window a typed slash divides, although calculate rejects "10/4". The multiplication
    // then goes on from 20 and gives 2500000, shown in groups.
    typeText("5000/250=");
    EXPECT_EQ(calculator.line(), "20");
    typeText("*125000");
    typeKey(Qt::Key_Enter);
    EXPECT_EQ(calculator.line(), "2/500/000");
    savePicture(&calculator, "dialog-calculator");
    // The digit 7 drops the earlier result. Ctrl+C copies the value of the sum without Enter
    // having been pressed, and without separators.
    typeText("700+800");
    typeKey(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "1500");
}

TEST_F(Tools, AColumnTakesWhatWasChosenAndKeepsTheRest) {
    TZyColumn column;
    column.Title = "مبلغ";
    column.Font = {.name = "Mitra", .size = 20, .color = 0x123456};
    const FontSpec before = column.Font;
    QString skin = "old.skn";
    ModalAnswers answers;
    answers.then("look", [](QWidget& window) {
        // Seven Tabs reach the field that sets Color, so a field added before it shifts this
        // count. Title colour, font and skin are left untouched and must keep their values.
        for (int field = 0; field < 7; ++field) typeKey(Qt::Key_Tab);
        typeKey(Qt::Key_Down);
        typeKey(Qt::Key_Down);
        savePicture(&window, "dialog-look");
        typeKey(Qt::Key_Return);
    });
    EXPECT_TRUE(TFrmChangeFC().ShowForm(column, skin));
    EXPECT_EQ(column.Color, 0xC0C0FF);
    EXPECT_TRUE(column.Font == before);
    EXPECT_EQ(column.TitleColor, 0);
    EXPECT_EQ(skin, "old.skn");

    answers.then("colour", [](QWidget&) {
        typeKey(Qt::Key_Down);
        typeKey(Qt::Key_Return);
    });
    EXPECT_EQ(chooseColor("a", 0, ColorUse::Text), 0x707070);
    answers.then("font", [](QWidget&) { typeKey(Qt::Key_Escape); });
    EXPECT_FALSE(chooseFont("a", before));
}

TEST_F(Tools, AboutNamesTheCompanyInEnglishToo) {
    // Language and direction are set before the window is constructed. The ampersand in the
    // company's name must come through unchanged, since contains compares whole texts.
    session().CurrentLanguageId = 2;
    session().BiDiModeText = "LeftToRight";
    session().ActiveCompanyTitle = "Sepehr & Sons";
    TFrmAbout about;
    activate(&about);
    savePicture(&about, "dialog-about");
    QStringList texts;
    for (const QLabel* label : about.findChildren<QLabel*>()) texts << label->text();
    EXPECT_TRUE(texts.contains("Company") && texts.contains("Sepehr & Sons"));
}

}  // namespace
