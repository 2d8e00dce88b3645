// Functions that open the calculator and ask for a colour or a font. A cancelled choice answers "".
#include "actions/Command.h"
#include "dialogs/tools/Calculator.h"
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

const Command commands[] = {
    {"Cal", In::Library, "", "Opens the calculator", [](Call&) { showCalculator(); }},
    {"SelectColor", In::Library, "", "Asks for a colour; the result is its number", askColor},
    {"SelectFont", In::Library, "", "Asks for a font; the result is its name, a dash and its size", askFont},
};

}  // namespace

CommandFamily smallDialogFunctions() {
    return {"Calculator, colour and font", commands};
}
