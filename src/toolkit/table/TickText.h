// In a cell any text is a tick. A field's box holds "1" or "0", though, and a stored bit reads "True" or "False".
#pragma once

#include "toolkit/values/Texts.h"

inline QString tickText(const QString& text) {
    return text == u"0" || sameName(text, u"False") ? QString() : text;
}
