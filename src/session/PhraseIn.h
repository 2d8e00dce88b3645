// A text in another language than the session's: that of the books.
#pragma once

#include "session/Texts.h"

QString phraseIn(int language, const Phrase& phrase);
