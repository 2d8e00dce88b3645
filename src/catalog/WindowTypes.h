// Kinds of windows by their definitions' Type (Objects.Type).
#pragma once

// A document is a header with rows. Types 25 and 27 are quick sales, which choose goods in grids and by buttons.
constexpr bool isDocument(int type) {
    return type == 11 || type == 19 || type == 25 || type == 27;
}

// In data entry each row is stored by itself.
constexpr bool isDataEntry(int type) {
    return type == 0 || type == 20 || type == 22 || type == 28;
}

constexpr bool isList(int type) {
    return type == 6 || (type >= 15 && type <= 18) || type == 23;
}
