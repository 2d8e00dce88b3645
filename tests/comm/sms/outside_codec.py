"""Gammu's opinion on short messages. Reads a JSON list and writes one:
decode turns PDUs into their fields, encode turns texts into the PDUs that a modem would receive."""
import datetime
import json
import sys

import gammu


def decode(pdu):
    message = gammu.DecodePDU(bytes.fromhex(pdu))
    text, header = message["Text"], message["UDH"]
    return {
        "number": message["Number"],
        "centre": message["SMSC"]["Number"],
        # Gammu takes the count of septets for the text's length: after escaped letters it reads past its own end mark.
        "text": text.hex() if isinstance(text, bytes) else text.split("\0")[0],
        "part": header["PartNumber"],
        "parts": header["AllParts"],
        "reference": max(header["ID8bit"], header["ID16bit"]),
        "class": message["Class"],
    }


def encode(request):
    entry = {"ID": "ConcatenatedTextLong", "Buffer": request["text"]}
    message = gammu.EncodeSMS({"Class": -1, "Unicode": request["wide"], "Entries": [entry]})[-1]
    message.update(Number=request["number"], Type="Deliver", SMSC={"Location": 0, "Number": "+9891100500"},
                   DateTime=datetime.datetime(2026, 4, 20, 9, 30, 5))
    return gammu.EncodePDU(message, "Deliver").hex()


work = {"decode": decode, "encode": encode}[sys.argv[1]]
json.dump([work(item) for item in json.load(sys.stdin)], sys.stdout)
