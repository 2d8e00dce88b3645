// How many lines share a value of an index: without that SQLite takes the lines of a year for as few as those of a
// voucher, and reads a million of them.
#pragma once

#include "sqlserver/engine/Engine.h"

namespace sqlserver {

void gatherStatistics(Engine& engine, const QString& schema, const QString& table);

// SQLite prefers an index without figures to those that have some, and an index with the figures of a smaller table. So
// a new index gets figures if its table's other indexes have them, and theirs are renewed.
void gatherForNewIndex(Engine& engine, const QString& schema, const QString& table);

// For tables that have grown fourfold since the last time, so seldom. Does nothing while another program writes.
void refreshStatistics(Engine& engine, const QString& schema, const Settings& settings);

}  // namespace sqlserver
