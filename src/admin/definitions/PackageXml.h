// The two XML texts inside a package: definitions and shared scripts. Reading throws with the reason, and refuses what
// would make a small file huge in memory, such as entities.
#pragma once

#include "admin/definitions/Design.h"

#include <QByteArray>

// XML of definitions: an element for each record, which holds its columns as
// <Column><Value>text</Value><Type>1</Type></Column>. Each "Form" element begins a definition.
QByteArray designsToXml(const std::vector<Design>& designs);
std::vector<Design> designsFromXml(const QByteArray& xml);

// XML of shared scripts: an element "row" for each record of Reference, with the columns as attributes.
QByteArray recordsetToXml(const std::vector<TDualList>& rows);
std::vector<TDualList> recordsetFromXml(const QByteArray& xml);
