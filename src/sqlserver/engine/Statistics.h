// How many lines share a value of an index: without that SQLite takes the lines of a year for as few as those of a
// voucher, and reads a million of them.
#pragma once

#include "sqlserver/engine/Engine.h"

namespace sqlserver {

void gatherStatistics(Engine& engine, const QString& schema, const QString& table);

// For a new index, if its table's other ones have figures: without, SQLite takes it for better than those. They are
// renewed, too: with those of a smaller table it would take them for better.
void gatherForNewIndex(Engine& engine, const QString& schema, const QString& table);

// For tables that have grown fourfold since the last time, so seldom. Does nothing while another program writes.
void refreshStatistics(Engine& engine, const QString& schema, const Settings& settings);

}  // namespace sqlserver
