// How the letters of a short message become octets: the GSM alphabet of seven bits, or UCS-2 for everything else.
#pragma once

#include <QByteArray>
#include <QStringList>

#include <optional>

QByteArray ucs2Octets(const QString& text);
QString ucs2Text(const QByteArray& octets);
QString TextToUcs2Hex(const QString& text);  // "ک" is "06A9"

// A septet in each byte; nothing when a letter is outside the alphabet.
std::optional<QByteArray> gsmSeptets(const QString& text);
QString gsmText(const QByteArray& septets);
// `skipped` septets at the start are left empty, or passed over: a header lies there.
QByteArray Pack7Bit(const QByteArray& septets, int skipped = 0);
QByteArray Unpack7Bit(const QByteArray& octets, int count, int skipped = 0);

// Pieces of at most so many UTF-16 units, or septets. A letter that takes two is never cut apart.
QStringList cutUcs2(const QString& text, int units);
QList<QByteArray> cutSeptets(const QByteArray& septets, int count);

// Messages that the text takes, room left in the last one, coding: "0,160,GSM" for no text.
QString CountSMSText(const QString& text, bool concatenated = true);
