// The two texts inside a package. Reading throws with the reason, and refuses what could blow a small file up: a
// document type with its entities, elements without end or depth without end.
#pragma once

#include "admin/definitions/Design.h"

#include <QByteArray>

// Below ZYFormExportRoot a record a row, and in it <Column><Value>text</Value><Type>1</Type></Column>. Each "Form"
// record begins a definition.
QByteArray designsToXml(const std::vector<Design>& designs);
std::vector<Design> designsFromXml(const QByteArray& xml);

// The saved recordset of Reference: one element "row" a record, its columns as attributes.
QByteArray recordsetToXml(const std::vector<TDualList>& rows);
std::vector<TDualList> recordsetFromXml(const QByteArray& xml);
