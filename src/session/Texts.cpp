#include "session/Texts.h"

#include "session/MessageNumbers.h"
#include "session/Session.h"

QString Phrase::text() const {
    const int language = session().CurrentLanguageId;
    const char16_t* chosen = persian;
    if ((language == 2 || language == 5) && english) chosen = english;
    if (language == 3 && arabic) chosen = arabic;
    return QString::fromUtf16(chosen);
}

QString messageText(int number) {
    const auto& texts = session().MessageTexts;
    return number > 0 && number < int(texts.size()) ? texts[size_t(number)] : QString();
}

QString messageTextOr(int number, const Phrase& designed) {
    const QString text = messageText(number).trimmed();
    return text.isEmpty() ? designed.text() : text;
}
