// Choosing colours and fonts. The values are stored ones; samples show them as the theme will paint them. A font's
// name passes through unchanged, since every name gives the program's own family.
#pragma once

#include "dialogs/DialogFrame.h"
#include "toolkit/table/ZyColumn.h"

#include <optional>

enum class ColorUse { Fill, Text };

// Nothing when cancelled.
std::optional<TColor> chooseColor(const QString& title, TColor colour, ColorUse use = ColorUse::Fill);
std::optional<FontSpec> chooseFont(const QString& title, const FontSpec& font);

class QComboBox;
class StyleEditor;

struct FontColorExchange {
    FontSpec font, titleFont;
    TColor color = 0xFFFFFF, titleColor = 0;
    QString skinName;
};

// Fonts and colours of a column's cells and of its title, and the skin of its form where skins are installed.
class TFrmChangeFC : public DialogFrame {
public:
    explicit TFrmChangeFC(QWidget* parent = nullptr);

    bool ShowForm(const QString& caption, FontColorExchange& look);  // true: confirmed
    bool ShowForm(TZyColumn& column, QString& skinName);

private:
    StyleEditor* m_title;
    StyleEditor* m_cells;
    QComboBox* m_skins;
};
