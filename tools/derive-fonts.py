"""Makes the program's fonts from DejaVu Sans Condensed: derive-fonts.py SOURCE-FOLDER TARGET-FOLDER.

"Suite Text" shows the digits 0-9 as Persian ones, "Suite Amount" also the thousands and decimal signs. Both draw the Arabic
kaf and yeh, which stored texts mix with the Persian ones, as Persian letters. "Suite Arabic Text" and "Suite Arabic Amount"
have the Arabic digits and letters, "Suite Latin" stays as drawn.
Only the drawing changes, through a substitution that Latin runs don't take part in: the character map keeps its meaning,
so text copied from a PDF is complete.
"""

import sys
from math import cos, pi, sin
from pathlib import Path

from fontTools import subset
from fontTools.pens.transformPen import TransformPen
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib import TTFont
from fontTools.ttLib.tables import otTables

THOUSANDS = {ord("٬"): ord(",")}  # beside the zeros it looks like one more
PERSIAN = {0x30 + digit: 0x6F0 + digit for digit in range(10)} | {ord("ك"): ord("ک"), ord("ي"): ord("ی")} | THOUSANDS
ARABIC = {0x30 + digit: 0x660 + digit for digit in range(10)} | THOUSANDS
SIGNS = {ord("/"): ord(","), ord("."): ord("٫")}
FAMILIES = {"Text": PERSIAN, "Amount": PERSIAN | SIGNS, "Arabic Text": ARABIC, "Arabic Amount": ARABIC | SIGNS, "Latin": {}}
STYLES = {"": "Regular", "-Bold": "Bold"}
KEPT = [(0x20, 0x24F), (0x2B0, 0x36F), (0x370, 0x4FF), (0x600, 0x6FF), (0x750, 0x77F), (0x2000, 0x22FF),
        (0x2500, 0x27BF), (0xFB50, 0xFDFF), (0xFE70, 0xFEFF), (0xFFFC, 0xFFFD)]


def rename(font, family, style):
    name = font["name"]
    for record in list(name.names):
        if record.nameID in (3, 16, 17, 18, 21, 22):
            name.names.remove(record)
    plain = family.replace(" ", "")
    for number, text in ((1, family), (2, style), (3, f"{plain}-{style}"), (4, f"{family} {style}"),
                         (6, f"{plain}-{style}")):
        name.setName(text, number, 3, 1, 0x409)
        name.setName(text, number, 1, 0, 0)


def draw_zero(font, zero, bold):
    """Its dot gets lost at 10 points. The Persian one becomes a ring, the Arabic one only larger: there a ring is a five."""
    name = font.getBestCmap()[zero]
    glyphs, em = font.getGlyphSet(), font["head"].unitsPerEm
    old, width = font["glyf"][name], font["hmtx"][name][0]
    x, y = width / 2, (old.yMin + old.yMax) / 2
    pen = TTGlyphPen(glyphs)
    if zero == PERSIAN[0x30]:
        outer, line = (0.165, 0.1) if bold else (0.15, 0.07)
        for radius, turn in ((outer, -pi / 4), (outer - line, pi / 4)):  # what turns the other way is a hole
            reach = radius * em / cos(pi / 8)
            pen.qCurveTo(*[(x + reach * cos(at * turn), y + reach * sin(at * turn)) for at in range(8)], None)
            pen.closePath()
    else:
        glyphs[name].draw(TransformPen(pen, (1.5, 0, 0, 1.5, -x / 2, -y / 2)))
    drawn = pen.glyph()
    drawn.recalcBounds(font["glyf"])
    font["glyf"][name] = drawn
    font["hmtx"][name] = (width, drawn.xMin)


def add_isolates(font):
    """Signs that keep a number together inside a sentence; without them another font would set the line height."""
    for table in font["cmap"].tables:
        if table.isUnicode() and 0x200E in table.cmap:
            table.cmap.update({code: table.cmap[0x200E] for code in range(0x2066, 0x206A)})


def drop_ligatures(font):
    """Of "fi" and its like, which no character map has: "office" would be copied as "oce"."""
    for lookup in font["GSUB"].table.LookupList.Lookup:
        for table in lookup.SubTable:
            getattr(getattr(table, "ExtSubTable", table), "ligatures", {}).pop("f", None)


def add_replacement(font, changes):
    """Its number."""
    characters, lookups = font.getBestCmap(), font["GSUB"].table.LookupList
    single = otTables.SingleSubst()
    single.mapping = {characters[source]: characters[target] for source, target in changes.items()}
    lookup = otTables.Lookup()
    lookup.LookupType, lookup.LookupFlag, lookup.SubTable, lookup.SubTableCount = 1, 0, [single], 1
    lookups.Lookup.append(lookup)
    lookups.LookupCount = len(lookups.Lookup)
    return lookups.LookupCount - 1


def substitute(font, changes):
    table = font["GSUB"].table
    feature = otTables.FeatureRecord()
    feature.FeatureTag = "locl"
    feature.Feature = otTables.Feature()
    feature.Feature.FeatureParams = None
    feature.Feature.LookupListIndex = [add_replacement(font, changes)]
    feature.Feature.LookupCount = 1
    table.FeatureList.FeatureRecord.append(feature)
    table.FeatureList.FeatureCount = len(table.FeatureList.FeatureRecord)

    for record in table.ScriptList.ScriptRecord:
        if record.ScriptTag not in ("DFLT", "arab"):
            continue
        systems = [record.Script.DefaultLangSys] + [each.LangSys for each in record.Script.LangSysRecord]
        for system in filter(None, systems):
            system.FeatureIndex.append(table.FeatureList.FeatureCount - 1)
            system.FeatureCount = len(system.FeatureIndex)


def derive(source, target, family, style, changes):
    font = TTFont(source)
    add_isolates(font)
    drop_ligatures(font)
    options = subset.Options(layout_features=["*"], name_IDs=["*"], notdef_outline=True, drop_tables=["FFTM"])
    subsetter = subset.Subsetter(options)
    subsetter.populate(unicodes=[code for first, last in KEPT for code in range(first, last + 1)])
    subsetter.subset(font)
    rename(font, family, style)
    if changes:
        draw_zero(font, changes[0x30], style == "Bold")
        substitute(font, changes)
    font.save(target)


def main():
    source, target = Path(sys.argv[1]), Path(sys.argv[2])
    target.mkdir(parents=True, exist_ok=True)
    for family, changes in FAMILIES.items():
        for suffix, style in STYLES.items():
            derive(source / f"DejaVuSansCondensed{suffix}.ttf", target / f"{family.replace(' ', '')}{suffix}.ttf", f"Suite {family}",
                   style, changes)


main()
