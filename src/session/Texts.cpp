#include "session/Texts.h"

#include "session/MessageNumbers.h"
#include "session/Session.h"

QString Phrase::text() const {
    return phraseIn(session().CurrentLanguageId, *this);
}

QString phraseIn(int language, const Phrase& phrase) {
    const char16_t* chosen = phrase.persian;
    if ((language == 2 || language == 5) && phrase.english) chosen = phrase.english;
    if (language == 3 && phrase.arabic) chosen = phrase.arabic;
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
