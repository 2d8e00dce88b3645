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
    if (ZBarcode_Encode_and_Buffer_Vector(symbol.get(), letters, int(bytes.size()), 0) >= ZINT_ERROR) return {};
    Bars code{symbol->width, {}};
    for (const zint_vector_rect* bar = symbol->vector->rectangles; bar; bar = bar->next)
        code.bars.emplace_back(qRound(bar->x), qRound(bar->width));
    return code;
}

void paintBarcode(QPainter& painter, const QRectF& place, const QString& text) {
    constexpr int quietZone = 10;
    constexpr double widestModule = 0.5 * 96 / 25.4;
    const Bars code = code128(text);
    const double module = std::min(widestModule, place.width() / (code.modules + 2 * quietZone));
    const double left = place.center().x() - code.modules * module / 2;
    for (const auto& [start, width] : code.bars)
        painter.fillRect(QRectF(left + start * module, place.top(), width * module, place.height()), Qt::black);
}
