// What stands where in the window of a definition, without a widget: the columns of header and grid, the fields of each
// panel in their order, the column groups. One builder with a row of differences for each family of windows.
#pragma once

#include "formbuilder/layout/RawColumn.h"
#include "toolkit/table/GridTable.h"

#include <QRect>

class TFormInfo;

// The panels around the grid of a generated window, from top to bottom.
enum class PanelPlace { MasterTop, GridTop, GridBottom, MasterBottom };
inline constexpr int panelCount = 4;

struct PlacedField {
    TZyColumn* column = nullptr;
    int index = 0;    // its running number on the panel: even ones on the right, odd ones on the left
    QString problem;  // mistake in the field's definition, shown in the field's place
};

struct LayoutFamily {
    const char* masterClass = "MainRow";  // null: no header fields
    const char* gridClass = "Row";
    int rowNumberWidth = 35;
    bool placed = true;  // fields of the grid may stand on the panels around it
    bool groups = true;
};

namespace Family {
inline constexpr LayoutFamily form{};
inline constexpr LayoutFamily dataEntry{};
inline constexpr LayoutFamily tabbedList{.rowNumberWidth = 20};
inline constexpr LayoutFamily list{.masterClass = nullptr, .placed = false};
inline constexpr LayoutFamily items{
    .masterClass = nullptr, .gridClass = "RowH", .rowNumberWidth = 0, .placed = false, .groups = false};
inline constexpr LayoutFamily itemGroups{
    .masterClass = nullptr, .gridClass = "RowGrp", .rowNumberWidth = 0, .placed = false, .groups = false};
inline constexpr LayoutFamily verifyLeft{
    .masterClass = nullptr, .gridClass = "MainRow", .placed = false, .groups = false};
inline constexpr LayoutFamily verifyRight{.masterClass = nullptr, .placed = false, .groups = false};
}  // namespace Family

struct FormLayout {
    std::array<std::vector<PlacedField>, panelCount> panels;
    std::vector<PlacedField> gridColumns;  // every column made from a row, in its order
    bool gridShown = false;
    bool descending = false;  // the order of a tabbed list's records
    QString pictureField;     // the last picture column, shown beside the grid
    QRect pictureBounds;
    QStringList problems;  // mistakes of all fields, as "field: mistake"

    const std::vector<PlacedField>& fields(PanelPlace place) const { return panels[size_t(place)]; }
};

// The texts behind a window; none where nothing is stored.
RawDefinition readDefinition(const LayoutFamily& family, const std::shared_ptr<const Definition>& stored);

// Replaces the columns and groups of the grid, and the header fields of the form when the family has some.
FormLayout buildColumns(const LayoutFamily& family, const RawDefinition& definition, TFormInfo* form, GridTable& grid,
                        const TEventEdit& handler);
