// The script that brings a company database of an older version up to the tables, views, triggers and procedures of this
// one. It adds what is missing and keeps every row; running it again changes nothing.
#pragma once

#include <QString>

QString updateScript(const QString& schemaFolder);
