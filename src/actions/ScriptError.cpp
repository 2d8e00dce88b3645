/*
 * Joins the reason and, unless it is empty, the place on its own line.
 */
#include "actions/ScriptError.h"

ScriptError::ScriptError(const QString& reason, const QString& place)
    : std::runtime_error((place.isEmpty() ? reason : reason + u'\n' + place).toStdString()),
      m_hasPlace(!place.isEmpty()) {}
