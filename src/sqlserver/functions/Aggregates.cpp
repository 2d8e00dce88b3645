// SUM and AVG. Whole numbers alone give a whole number; no rows give null. Also "only", the value of a sub-select.
#include "sqlserver/functions/Call.h"
#include "sqlserver/functions/ExactSum.h"

#include <sqlite3.h>

namespace sqlserver {
namespace {

// Lives in memory that SQLite fills with zeros on first use. No constructor runs, so all zeros
// must stay a valid start for each member.
struct Running {
    ExactSum sum;
    qint64 count;
    qint64 fractions;  // how many values weren't whole by type
};
static_assert(alignof(Running) <= 8, "sqlite3_aggregate_context gives no more");

// A size of 0 asks for the state without creating it, so the closing functions get null when no
// value but null was ever stepped.
Running* running(sqlite3_context* context, int size) {
    return static_cast<Running*>(sqlite3_aggregate_context(context, size));
}

// With sign 1 a row joins the group, with -1 it leaves a sliding window frame. Nulls are skipped
// both ways, which keeps the count in balance.
template <int sign>
void step(sqlite3_context* context, int, sqlite3_value** values) {
    const int type = sqlite3_value_type(values[0]);
    if (type == SQLITE_NULL) return;
    Running* state = running(context, sizeof(Running));
    if (!state) return sqlite3_result_error_nomem(context);
    state->count += sign;
    if (type == SQLITE_INTEGER) return state->sum.add(sign * sqlite3_value_int64(values[0]));
    // Goes by type, not by value: 1 and 2.0 give the float 3.0. Once the last such row has left
    // the frame, the result is whole again.
    state->fractions += sign;
    if (type == SQLITE_FLOAT) {
        const double number = sqlite3_value_double(values[0]);
        return sign > 0 ? state->sum.add(number) : state->sum.remove(number);
    }
    // Texts are read by the rules of Call. Its Error must not pass through SQLite's C code, so it
    // ends here as the error of the statement.
    try {
        const double number = Call(context, 1, values).number(0);
        sign > 0 ? state->sum.add(number) : state->sum.remove(number);
    } catch (const Error& error) {
        sqlite3_result_error(context, error.message().toUtf8().constData(), -1);
    }
}

// Serves as both the final and the current value of a window, so it must leave the state
// unchanged.
void sum(sqlite3_context* context) {
    const Running* state = running(context, 0);
    if (!state || state->count == 0) return sqlite3_result_null(context);
    state->fractions == 0 ? sqlite3_result_int64(context, state->sum.whole())
                          : sqlite3_result_double(context, state->sum.value());
}

void average(sqlite3_context* context) {
    const Running* state = running(context, 0);
    if (!state || state->count == 0) return sqlite3_result_null(context);
    // Whole division cuts toward zero: 1 and 2 average to 1, not 1.5.
    state->fractions == 0 ? sqlite3_result_int64(context, state->sum.whole() / state->count)
                          : sqlite3_result_double(context, state->sum.value() / double(state->count));
}

// The kept pointer starts as null, which means no row yet. A row holding an SQL null still gives a
// copy, so it counts as a row too. The copy is needed because an argument lives only as long as
// the call.
void keepOnly(sqlite3_context* context, int, sqlite3_value** values) {
    auto** kept = static_cast<sqlite3_value**>(sqlite3_aggregate_context(context, sizeof(sqlite3_value*)));
    if (kept && *kept)
        return sqlite3_result_error(context, "A sub-select that stands for a value gave more than one row.", -1);
    if (!kept || !(*kept = sqlite3_value_dup(values[0]))) sqlite3_result_error_nomem(context);
}

// Without a row no result is set, which SQLite takes as null. The result is a copy of its own, so
// the kept value can be freed right after it.
void only(sqlite3_context* context) {
    auto** kept = static_cast<sqlite3_value**>(sqlite3_aggregate_context(context, 0));
    if (!kept || !*kept) return;
    sqlite3_result_value(context, *kept);
    sqlite3_value_free(*kept);
}

}  // namespace

// These take the place of SQLite's own sum and avg on this connection.
void registerAggregates(sqlite3* database) {
    const int flags = SQLITE_UTF8 | SQLITE_DETERMINISTIC;
    sqlite3_create_function(database, "only", 1, flags, nullptr, nullptr, keepOnly, only);
    sqlite3_create_window_function(database, "sum", 1, flags, nullptr, step<1>, sum, sum, step<-1>, nullptr);
    sqlite3_create_window_function(database, "avg", 1, flags, nullptr, step<1>, average, average, step<-1>, nullptr);
}

}  // namespace sqlserver
