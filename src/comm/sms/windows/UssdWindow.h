// A text of the mobile network, and the user's reply to it.
#pragma once

#include <QString>

QString askUssdReply(const QString& text);  // "" ends the exchange
