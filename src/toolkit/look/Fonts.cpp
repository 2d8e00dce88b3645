// Loads the embedded families and turns stored font data into them.
#include "toolkit/look/Fonts.h"

#include "session/Session.h"
#include "toolkit/look/Resources.h"

#include <QFontDatabase>
#include <QTextLayout>
#include <QtGlobal>

namespace {

// The static lambda runs at the first call, so later calls cost one check. A family that can't be
// loaded ends the program there; otherwise Qt would silently put another font in its place.
void loadOnce() {
    static const bool loaded = [] {
        for (const char* file : {"Text", "Text-Bold", "Amount", "Amount-Bold", "ArabicText", "ArabicText-Bold",
                                 "ArabicAmount", "ArabicAmount-Bold", "Latin", "Latin-Bold"})
            if (QFontDatabase::addApplicationFontFromData(
                    lookResource(QStringLiteral("fonts/%1.ttf").arg(QLatin1String(file)))) < 0)
                qFatal("font %s can't be loaded", file);
        return true;
    }();
    Q_UNUSED(loaded);
}

// largerText compares with this name to leave out the factor for low letters, so the Latin family
// must be asked for by this constant.
const QString latinFamily = QStringLiteral("Suite Latin");

// Factor for larger text, as the desktop's font asks for it. Persian and Arabic letters are lower than Latin ones of
// the same size. The factor is limited, since rows and strips have fixed heights.
double largerText(const QString& family) {
    // With a desktop font of 13 points Latin text grows by 13 / 11 = 1.18. Persian text would grow
    // by 1.18 * 1.1 = 1.3 and is held at 1.2. A desktop font below 11 points counts as 1.0 and
    // shrinks nothing.
    constexpr double usual = 11, most = 1.2, lowLetters = 1.1;
    // Read once, so a desktop font changed while the program runs has no effect until the next
    // start.
    static const double desktop = QFontDatabase::systemFont(QFontDatabase::GeneralFont).pointSizeF();
    return std::min(std::max(desktop / usual, 1.0) * (family == latinFamily ? 1 : lowLetters), most);
}

QFont make(const QString& family, double points, bool bold) {
    loadOnce();
    QFont font(family);
    font.setPointSizeF(points * largerText(family));
    font.setBold(bold);
    return font;
}

// "points" holds where no size was chosen, "least" and "most" limit a chosen one. Equal limits, as
// for WindowTitle, make a stored size ineffective.
struct UsualSize {
    double points, least, most;
    bool bold;
};

UsualSize usualSize(FontUse use) {
    switch (use) {
        case FontUse::Cell:
            return {10, 8, 12, false};
        case FontUse::Label:
            return {9, 8, 12, false};
        case FontUse::ColumnTitle:
            return {9, 8, 12, true};
        case FontUse::WindowTitle:
            return {12.5, 12.5, 12.5, true};
    }
    return {10, 8, 12, false};
}

}  // namespace

// English windows keep the digits and signs as they are stored; 4, 5 and 6 are other figures in Arabic than in Persian.
static QString family(const QString& use) {
    // The language is read at each call, so a font made before the language changes keeps its old
    // family.
    const int language = session().CurrentLanguageId;
    if (language == 2 || language == 5) return latinFamily;
    return (language == 3 ? QStringLiteral("Suite Arabic ") : QStringLiteral("Suite ")) + use;
}

QFont textFont(double points, bool bold) {
    return make(family(QStringLiteral("Text")), points, bold);
}

QFont amountFont(double points, bool bold) {
    return make(family(QStringLiteral("Amount")), points, bold);
}

QFont latinFont(double points, bool bold) {
    return make(latinFamily, points, bold);
}

QFont fontOf(const FontSpec& stored, FontUse use) {
    const UsualSize usual = usualSize(use);
    // A size equal to the default of FontSpec can't be told from one that nobody chose, so both
    // get the usual size.
    const bool chosen = stored.size > 0 && stored.size != FontSpec{}.size;
    // A label stored with 14 points gets 12, one with 6 gets 8, one with 0 the usual 9.
    const double points = chosen ? qBound(usual.least, double(stored.size), usual.most) : usual.points;
    QFont font = textFont(points, stored.bold || usual.bold);
    // Takes back the factor for larger text that textFont has put in.
    if (use == FontUse::ColumnTitle) font.setPointSizeF(points);  // the columns have their widths
    font.setItalic(stored.italic);
    font.setUnderline(stored.underline);
    font.setStrikeOut(stored.strikeOut);
    return font;
}

bool isAmount(const TZyColumn& column) {
    return column.ColumnType == EtNumber || column.ColumnType == EtDecimal || column.ColumnType == EtCurency;
}

QFont columnFont(const TZyColumn& column) {
    QFont font = fontOf(column.Font);
    // The language comes before the type: a number column marked as English gets the Latin family.
    // Just the family is exchanged, so size and style stay as fontOf made them.
    if (column.Language == laEnglish)
        font.setFamily(latinFont().family());
    else if (isAmount(column) && column.ColumnModel != EmComboBox)
        font.setFamily(amountFont().family());
    return font;
}

QString wrapped(const QString& text, const QFont& font, int width) {
    QStringList lines;
    // Line breaks already in the text stay, since each paragraph is laid out for itself.
    for (const QString& paragraph : text.split(u'\n')) {
        QTextLayout layout(paragraph, font);
        QTextOption option;
        option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        layout.setTextOption(option);
        layout.beginLayout();
        for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
            // A line has no text length until its width is set, so this must come before
            // textLength is asked for.
            line.setLineWidth(width);
            lines << paragraph.mid(line.textStart(), line.textLength()).trimmed();
        }
        layout.endLayout();
    }
    return lines.join(u'\n');
}
