/*
 * Encodes a text as Code 128 with zint and paints its bars in black. code128() measures them in
 * whole modules, moduleWidth() picks the size of a module for the place, and paintBarcode()
 * multiplies the two. A text that can't be encoded has no bars, so nothing is painted.
 */
#include "reports/pages/Barcode.h"

#include "toolkit/values/Texts.h"

#include <zint.h>

Bars code128(const QString& text) {
    const std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)> symbol(ZBarcode_Create(), ZBarcode_Delete);
    symbol->symbology = BARCODE_CODE128;
    symbol->input_mode = UNICODE_MODE;
    symbol->show_hrt = 0;
    symbol->scale = 0.5;  // one unit a module
    const QByteArray bytes = latinDigits(text).toUtf8();
    const auto* letters = reinterpret_cast<const unsigned char*>(bytes.constData());
    // Mere warnings lie below ZINT_ERROR and still give a barcode.
    if (ZBarcode_Encode_and_Buffer_Vector(symbol.get(), letters, int(bytes.size()), 0) >= ZINT_ERROR) return {};
    Bars code{symbol->width, {}};
    for (const zint_vector_rect* bar = symbol->vector->rectangles; bar; bar = bar->next)
        code.bars.emplace_back(qRound(bar->x), qRound(bar->width));
    return code;
}

namespace {

// The printers of labels and receipts have eight dots a millimetre: bars of uneven widths couldn't be read.
constexpr double thermalDot = 96 / 25.4 / 8;

// For 101 modules in a place of 120, two whole dots fit, so a module is 0.945 wide. In a place of
// 80 just one would fit; then the dots are ignored and the wider quiet zone counts: 80 / 121 =
// 0.66.
double moduleWidth(int modules, double place) {
    constexpr double widest = 4 * thermalDot;
    constexpr int quietZone = 10, leastQuietZone = 7;
    const double whole = std::floor(place / (modules + 2 * leastQuietZone) / thermalDot) * thermalDot;
    return std::min(widest, whole >= 2 * thermalDot ? whole : place / (modules + 2 * quietZone));
}

}  // namespace

void paintBarcode(QPainter& painter, const QRectF& place, const QString& text) {
    const Bars code = code128(text);
    const double module = moduleWidth(code.modules, place.width());
    const double left = place.center().x() - code.modules * module / 2;
    // Half of it comes off each side, so a bar keeps its centre and a single module at least three
    // quarters of its width.
    const double spread = std::min(thermalDot / 2, module / 4);  // printers blacken each dot that a bar touches
    for (const auto& [start, width] : code.bars)
        painter.fillRect(
            QRectF(left + start * module + spread / 2, place.top(), width * module - spread, place.height()),
            Qt::black);
}
