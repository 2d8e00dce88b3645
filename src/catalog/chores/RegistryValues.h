// Values that scripts keep for other programs: root, key and name, in the settings file of this installation.
#pragma once

#include <QString>
#include <QVariant>

enum class RegistryType { Unknown, String, ExpandString, Integer, Binary };

// Unknown keeps the type that the value already has. Throws ConversionError when there is none to keep.
void WriteRegistryValue(const QString& root, const QString& key, const QString& name, const QVariant& value,
                        RegistryType type);
