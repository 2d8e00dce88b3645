// The two texts inside a package. Reading throws with the reason, and refuses what could blow a small file up: a
// document type with its entities, elements without end or depth without end.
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
