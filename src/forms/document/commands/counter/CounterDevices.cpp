// Commands for the customer's display at the counter, and for a cover over the prices on the screen. Others try a
// serial device, and show an installer what it answers.
#include "comm/serial/CounterDevices.h"

#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "catalog/BookLanguage.h"
#include "formbuilder/layout/FormBuilders.h"
#include "forms/document/DocumentCall.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QWidget>

namespace {

constexpr Phrase badPlace{u"جا یا اندازه پوشش عدد نیست: %1", u"The cover's place or size is not a number: %1",
                          u"موضع الغطاء أو حجمه ليس عددا: %1"};
// The name finds the cover again among the panel's children, and the value tells whether one lies
// there: "1" covered, "0" lifted.
const QString coverName = QStringLiteral("PnlPName"), coverState = QStringLiteral("Variable.ShowPrice");

// Text for the customer's display. Control characters become spaces, since the display would take them for commands.
QByteArray displayText(const Call& call, const QString& name) {
    QByteArray text = latinDigits(call.value(name)).trimmed().toLatin1();
    // A plain char may be signed. Letters above 127 would then be negative and count as control
    // characters without the cast to uchar.
    std::ranges::replace_if(text, [](char letter) { return uchar(letter) < ' '; }, ' ');
    return text;
}

void showAmount(Call& call) {
    // Separators are stripped before the digits are grouped anew, so 1500 and 1,500 both come out
    // as 1,500.
    const QString amount = FormatThousandsComma(StripSeparators(call.value(call.p1).trimmed()));
    QByteArray first = (amount + withMoneyName({u" Rials"}, 2)).toLatin1();
    QByteArray second = displayText(call, call.p2);
    const bool twoLines = !second.isEmpty();
    // An empty third parameter or "0" keeps the amount first; other values, not just 1, put the
    // text first.
    if (const QString order = call.p3.trimmed(); !order.isEmpty() && order != u"0") first.swap(second);
    sendToDisplay("\f\v" + first + (twoLines ? "\n\r" + second : QByteArray()));
}

void tryTenRounds(Call& call) {
    setDisplayPort(call.p1.trimmed());
    DeviceTalk device(call.p1.trimmed());
    for (int round = 0; round < 10; ++round) {
        const QByteArray answer = device.ask(call.p3.toLatin1());
        ShowInfoBox(QString::number(answer.size()));
        ShowInfoBox(QString::fromLatin1(answer.left(80)));
    }
}

void listenOnce(DocumentCall& call) {
    if (call.profile.goods == GoodsPicker::Buttons)
        ShowInfoBox(QString::fromLatin1(DeviceTalk("COM5").ask({}).left(50)));
}

// Shows an installer whether a scale can be reached. The messages name four steps, but opening the port is a single
// one, so all succeed or fail together.
void tryWeightRequest(DocumentCall& call) {
    if (call.profile.goods == GoodsPicker::Grids) return;
    // Stays empty when the port can't be opened. The command then still runs to its end: four
    // times False, readfail and an empty result, without asking the scale.
    std::optional<DeviceTalk> device;
    try {
        device.emplace(call.p1.trimmed());
    } catch (const DeviceError& error) {
        call.window.showProblem(error.reason());
    }
    for (const QString step : {"getcommState", "Buildcomm", "setcomstate", "timeout"})
        ShowInfoBox(step + (device ? "True" : "False"));
    if (!device) ShowInfoBox(QStringLiteral("readfail"));
    call.result = device ? QString::fromLatin1(device->ask(weightRequest).left(160)) : QString();
    ShowInfoBox(call.result);
}

// Reads a place or a size: "10-250" gives x 10 and y 250. toInt returns 0 for text that is no
// number, so the two flags are what tells this from a real 0.
QPoint pairOf(const QString& text) {
    const Items numbers = itemsOf(text, u"-");
    bool first = false, second = false;
    const QPoint pair(numbers[0].toInt(&first), numbers[1].toInt(&second));
    if (!first || !second) throw ScriptError(badPlace.text().arg(text));
    return pair;
}

struct CoverRule {
    bool toggles = false;  // covers or uncovers the prices on screen; false: covers them if PriceCover is set
    int packedSize = 1;    // index of the price cover's size if one text has all parameters
};

// Both rules lay the cover in the same way but differ in what decides it. Toggling goes by the
// document value and moves the marker PriceCover along with it, while restoring obeys the marker
// and leaves it unchanged, so the cover can be laid again in a later run.
void coverPrices(Call& call, const CoverRule& rule) {
    QWidget* panel = call.window.panels().masterBottom;
    if (rule.toggles && call.value(coverState) == u"1") {
        clearMarker(Marker::PriceCover);
        call.setValue(coverState, "0");
        // Deletes every cover with this name, however many there are, as restoring lays one
        // without looking for another.
        return qDeleteAll(panel->findChildren<QWidget*>(coverName));
    }
    if (!rule.toggles && !isSet(Marker::PriceCover)) return;
    // Both texts are read before the widget is made, so a bad number ends the command with no
    // cover, value or marker changed.
    const QPoint place = pairOf(call.p1),
                 size = pairOf(call.packed.size() > 0 ? call.packed[rule.packedSize] : call.p2);
    auto* cover = new QWidget(panel);
    cover->setObjectName(coverName);
    // A plain child widget paints no background of its own, so without this the prices would show
    // through.
    cover->setAutoFillBackground(true);
    cover->setGeometry(place.x(), place.y(), size.x(), size.y());
    cover->show();
    call.setValue(coverState, "1");
    if (rule.toggles) setMarker(Marker::PriceCover, "ShowPrice");
}

constexpr auto coverForm = "left-top; width-height",
               toggleEffect = "Lays a blank cover on the lower fields, or lifts it",
               restoreEffect = "Lays the cover again when it was left on";

}  // namespace

// A name may stand here twice for different forms: ReadSerial runs ten rounds in a document but
// listens once in a quick sale. The cover commands have their own entries for Document2, where the
// size is at index 2 of the packed parameters instead of 1.
extern const Commands documentCounterDeviceCommands = {
    {"ShowPricePos", In::FullDocuments, "amount; text; 1: the text first",
     "Shows an amount and a text on the customer's display", showAmount},
    {"ShowTextPosRotate", In::FullDocuments, "text", "Lets a text run across the customer's display",
     [](Call& call) { sendToDisplay("\f\x1bQD" + displayText(call, call.p1) + '\r'); }},
    {"CursorOnPos", In::FullDocuments, "", "Shows the cursor of the customer's display",
     [](Call&) { sendToDisplay("\x1b_1"); }},
    {"CursorOffPos", In::FullDocuments, "", "Hides the cursor of the customer's display",
     [](Call&) { sendToDisplay("\x1b_0"); }},
    {"ReadSerial", In::Document, "port; ; text",
     "Sends the text ten times and shows each answer; the display moves there", tryTenRounds},
    {"ReadSerial", In::QuickSale, "", "Shows what the device on COM5 sends", listenOnce},
    {"ReadSerial1", In::Document | In::QuickSale, "port", "Asks a scale for its weight, with a message at each step",
     tryWeightRequest},
    {"ReadSerialMahak", In::QuickSale, "", "Is accepted and does nothing", [](Call&) {}},
    {"ShowPrice", In::Document | In::QuickSale, coverForm, toggleEffect, with(coverPrices, {.toggles = true}),
     twoOrThreePacked},
    {"ShowPrice", In::Document2, coverForm, toggleEffect, with(coverPrices, {.toggles = true, .packedSize = 2}),
     threePacked},
    {"ShowPriceInput", In::Document | In::QuickSale, coverForm, restoreEffect, with(coverPrices, {}), twoOrThreePacked},
    {"ShowPriceInput", In::Document2, coverForm, restoreEffect, with(coverPrices, {.packedSize = 2}), threePacked},
};
