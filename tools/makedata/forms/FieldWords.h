// The words behind a field's name, in forms and in cases, and the columns of ObjectRows that they set.
#pragma once

// One word may set two columns.
struct FieldWord {
    // The word as it is written behind a field's name; it stands in as many rows as it sets
    // columns.
    const char* word;
    const char* column;
    const char* value;
};
// Rows of one word need not stand together, since all rows are searched: "number" sets RowType
// and, further down, Alignment. Several words share a column, and then the last one on the field's
// line wins: "rate signed" leaves "-" in ParentName, not "/". No word sets the same column twice,
// so the order of the rows has no effect.
inline constexpr FieldWord fieldWords[] = {
    {"text", "RowType", "EtText"},         {"text", "Alignment", "taright"},        {"number", "RowType", "EtNumber"},
    {"amount", "RowType", "EtCurency"},    {"date", "RowType", "EtDate"},           {"time", "RowType", "EtTime"},
    {"tick", "RowType", "EtBoolean"},      {"tick", "Model", "EmCheckbox"},         {"required", "IsNull1", "0"},
    {"readonly", "ReadOnly", "1"},         {"calculated", "Frame", "fkCalculated"}, {"sum", "Footer", "fkSum"},
    {"hidden", "RowVisible", "0"},         {"hidden", "PrintVisible", "0"},         {"noprint", "PrintVisible", "0"},
    {"sorted", "Orderbys", "1"},           {"equal", "Mahiat", "maSearch"},         {"range", "Mahiat", "maSearchUD"},
    {"number", "Alignment", "tacenter"},   {"amount", "Alignment", "taright"},      {"quantity", "RowType", "EtNumber"},
    {"quantity", "Alignment", "taright"},  {"date", "Alignment", "tacenter"},       {"signed", "ParentName", "-"},
    {"fiscal", "RowType", "EtMasterDate"}, {"code", "RowType", "EtText"},           {"code", "Alignment", "tacenter"},
    {"given", "ParentName", "?"},          {"rate", "RowType", "EtNumber"},         {"rate", "Alignment", "taright"},
    {"rate", "ParentName", "/"},           {"percent", "ParentName", "%"},
};
