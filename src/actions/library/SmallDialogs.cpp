// Functions that open the small tools of the desk and ask for a colour or a font. A cancelled choice answers "".
#include "actions/Command.h"
#include "dialogs/tools/Calculator.h"
#include "dialogs/tools/DeskTools.h"
#include "dialogs/tools/DueDate.h"
#include "dialogs/tools/LookChoice.h"

namespace {

void askColor(Call& call) {
    const auto colour = chooseColor(Phrase{u"انتخاب رنگ", u"Choose a colour", u"اختيار اللون"}, 0xFFFFFF);
    call.result = colour ? QString::number(*colour) : QString();
}

void askFont(Call& call) {
    const auto font = chooseFont(Phrase{u"انتخاب قلم", u"Choose a font", u"اختيار الخط"}, {});
    call.result = font ? font->name + u'-' + QString::number(font->size) : QString();
}

}  // namespace

extern const Commands smallDialogFunctions = {
    {"Cal", In::Library, "", "Opens the calculator", [](Call&) { showCalculator(); }},
    {"ConvertDate", In::Library, "", "Opens the converter between solar and Gregorian dates",
     [](Call&) { showDateConverter(); }},
    {"Dictionary", In::Library, "", "Opens the dictionary of English words", [](Call&) { showDictionary(); }},
    {"SettingWebcam", In::Library, "", "Asks which camera takes attachments", [](Call&) { showCameraSettings(); }},
    {"Rasgiri", In::Library, "date field, or date-tick-debit-credit", "Opens the average due date of the marked rows",
     [](Call& call) { showDueDates(call.grid(), call.p1.trimmed().isEmpty() ? "Tarikh" : call.p1.trimmed()); }},
    {"SelectColor", In::Library, "", "Asks for a colour; the result is its number", askColor},
    {"SelectFont", In::Library, "", "Asks for a font; the result is its name, a dash and its size", askFont},
};
