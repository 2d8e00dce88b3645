// Definitions name accounts and goods by their codes: in posting rules, defaults and parameters.
#pragma once

#include <QString>

// In a table of the main catalog, cells that are exactly `from` become `to`, all or none. Only text columns of codes
// count: those named so, or holding nothing but whole numbers; never a key or a kind.
void CodeExchange(const QString& table, const QString& from, const QString& to);
