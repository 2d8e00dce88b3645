"""Makes the program's fonts from DejaVu Sans Condensed: derive-fonts.py SOURCE-FOLDER TARGET-FOLDER.

"Suite Typed" shows the digits 0-9 as Persian ones and leaves the commas of a list of codes alone; "Suite Text", for what
the program says, also shows a comma between thousands as their sign; "Suite Amount" all thousands and decimal signs. They
draw the Arabic kaf and yeh, which stored texts mix with the Persian ones, as Persian letters. "Suite Arabic Text" and so
on have the Arabic digits and letters, "Suite Latin" stays as drawn.
Only the drawing changes, through a substitution that Latin runs don't take part in: the character map keeps its meaning,
so text copied from a PDF is complete.
"""

import sys
from pathlib import Path

from fontTools import subset
from fontTools.pens.transformPen import TransformPen
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib import TTFont
from fontTools.ttLib.tables import otTables

PERSIAN = {0x30 + digit: 0x6F0 + digit for digit in range(10)} | {ord("ك"): ord("ک"), ord("ي"): ord("ی")}
ARABIC = {0x30 + digit: 0x660 + digit for digit in range(10)}
SIGNS = {ord("/"): 0x66C, ord(","): 0x66C, ord("."): 0x66B}
FAMILIES = {"Typed": PERSIAN, "Text": PERSIAN, "Amount": PERSIAN | SIGNS, "Arabic Typed": ARABIC, "Arabic Text": ARABIC,
            "Arabic Amount": ARABIC | SIGNS, "Latin": {}}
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


def grow_zero(font, zero, factor):
    """This zero is a dot that gets lost at 10 points."""
    name = font.getBestCmap()[zero]
    glyphs = font.getGlyphSet()
    glyph = font["glyf"][name]
    middle_x = font["hmtx"][name][0] / 2
    middle_y = (glyph.yMin + glyph.yMax) / 2
    pen = TTGlyphPen(glyphs)
    glyphs[name].draw(TransformPen(pen, (factor, 0, 0, factor, middle_x * (1 - factor), middle_y * (1 - factor))))
    grown = pen.glyph()
    grown.recalcBounds(font["glyf"])
    font["glyf"][name] = grown
    font["hmtx"][name] = (font["hmtx"][name][0], grown.xMin)


def add_isolates(font):
    """Signs that keep a number together inside a sentence; without them another font would set the line height."""
    for table in font["cmap"].tables:
        if table.isUnicode() and 0x200E in table.cmap:
            table.cmap.update({code: table.cmap[0x200E] for code in range(0x2066, 0x206A)})


def add_lookup(font, kind, subtables):
    """Its number."""
    lookups = font["GSUB"].table.LookupList
    lookup = otTables.Lookup()
    lookup.LookupType, lookup.LookupFlag, lookup.SubTable, lookup.SubTableCount = kind, 0, subtables, len(subtables)
    lookups.Lookup.append(lookup)
    lookups.LookupCount = len(lookups.Lookup)
    return lookups.LookupCount - 1


def add_replacement(font, changes):
    characters = font.getBestCmap()
    single = otTables.SingleSubst()
    single.mapping = {characters[source]: characters[target] for source, target in changes.items()}
    return add_lookup(font, 1, [single])


def between_thousands(font, digits, replacement):
    """Replaces a comma with three digits behind it. With a fourth one, or four before it, it stands in a list of codes."""
    characters, order = font.getBestCmap(), {name: place for place, name in enumerate(font.getGlyphOrder())}

    def covering(codes):
        coverage = otTables.Coverage()
        coverage.glyphs = sorted({characters[code] for code in codes}, key=order.get)
        return coverage

    def rule(before, behind, lookup=None):
        chain = otTables.ChainContextSubst()
        chain.Format = 3
        chain.BacktrackCoverage, chain.LookAheadCoverage = [covering(digits)] * before, [covering(digits)] * behind
        chain.InputCoverage = [covering([ord(",")])]
        chain.SubstLookupRecord = []
        if lookup is not None:
            record = otTables.SubstLookupRecord()
            record.SequenceIndex, record.LookupListIndex = 0, lookup
            chain.SubstLookupRecord = [record]
        for part in ("Backtrack", "Input", "LookAhead"):
            setattr(chain, f"{part}GlyphCount", len(getattr(chain, f"{part}Coverage")))
        chain.SubstCount = len(chain.SubstLookupRecord)
        return chain

    return add_lookup(font, 6, [rule(4, 0), rule(0, 4), rule(1, 3, replacement)])


def substitute(font, changes, joins_thousands):
    table = font["GSUB"].table
    lookups = [add_replacement(font, changes)]
    if joins_thousands:
        sign = add_replacement(font, {ord(","): SIGNS[ord(",")]})
        lookups.append(between_thousands(font, [changes[0x30 + digit] for digit in range(10)], sign))

    feature = otTables.FeatureRecord()
    feature.FeatureTag = "locl"
    feature.Feature = otTables.Feature()
    feature.Feature.FeatureParams = None
    feature.Feature.LookupListIndex = lookups
    feature.Feature.LookupCount = len(lookups)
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
    options = subset.Options(layout_features=["*"], name_IDs=["*"], notdef_outline=True, drop_tables=["FFTM"])
    subsetter = subset.Subsetter(options)
    subsetter.populate(unicodes=[code for first, last in KEPT for code in range(first, last + 1)])
    subsetter.subset(font)
    rename(font, family, style)
    if changes:
        grow_zero(font, changes[0x30], 1.5)
        substitute(font, changes, family.endswith("Text"))
    font.save(target)


def main():
    source, target = Path(sys.argv[1]), Path(sys.argv[2])
    target.mkdir(parents=True, exist_ok=True)
    for family, changes in FAMILIES.items():
        for suffix, style in STYLES.items():
            derive(source / f"DejaVuSansCondensed{suffix}.ttf", target / f"{family.replace(' ', '')}{suffix}.ttf", f"Suite {family}",
                   style, changes)


main()
