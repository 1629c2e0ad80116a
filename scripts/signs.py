"""Makes the fonts in which our own signs stand where a phone would put its emoji, and the rules that fetch them:
`pip install fonttools brotli picosvg` and `python3 scripts/signs.py`.

A drawing in app/art/signs is named by its characters in hex, joined by "-", without fe0f. It has flat colours and no
gradient: phones from 2018 on draw such fonts, and others show their own emoji."""
from copy import deepcopy
from pathlib import Path
from xml.etree import ElementTree

from fontTools.feaLib.builder import addOpenTypeFeaturesFromString
from fontTools.fontBuilder import FontBuilder
from fontTools.pens.cu2quPen import Cu2QuPen
from fontTools.pens.transformPen import TransformPen
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.svgLib.path import parse_path
from picosvg.svg import SVG

APP = Path(__file__).parent.parent / "app"
EM = 1024
SIDE = 1.15  # of a letter's size, like the phones' own
BELOW = 0.22  # how much of it hangs below the line
GRID = 24  # the drawings' own
JOINER = 0x200D
ElementTree.register_namespace("", "http://www.w3.org/2000/svg")

# What the first screens and most messages show comes by itself; whoever meets another sign fetches the rest.
OFTEN = set("🌟💡🤖🧠🗓☁🍄🎉✨⭐☀😆❤💬👾⌨🆑📝😱⚙🎯👹😯💪⛽🎃🌈🍭🍔🚀")


def shapes(file: Path):
    """Each area of a drawing with its colour, from the lowest to the highest; lines have become areas."""
    svg = ElementTree.parse(file).getroot()
    for parent in list(svg.iter()):
        for shape in list(parent):
            if shape.attrib.pop("paint-order", None) == "stroke":
                line = deepcopy(shape)
                line.set("fill", "none")
                shape.set("stroke", "none")
                parent.insert(list(parent).index(shape), line)
    for shape in SVG.fromstring(ElementTree.tostring(svg)).topicosvg().shapes():
        yield shape.as_path().d, shape.fill


def glyph(outline: str):
    pen = TTGlyphPen(None)
    scale = EM * SIDE / GRID
    parse_path(outline, TransformPen(Cu2QuPen(pen, 1, reverse_direction=True), (scale, 0, 0, -scale, 0, EM * (SIDE - BELOW))))
    return pen.glyph()


def write(name: str, drawings: dict[tuple[int, ...], Path]):
    empty = TTGlyphPen(None).glyph()
    glyphs = {".notdef": empty, "joiner": empty}
    characters = {JOINER: "joiner"} if any(len(sequence) > 1 for sequence in drawings) else {}
    layers, colours, sequences = {}, [], []
    for sequence, file in sorted(drawings.items()):
        sign = "_".join(f"u{character:x}" for character in sequence)
        glyphs[sign] = empty
        layers[sign] = []
        for number, (outline, colour) in enumerate(shapes(file)):
            if colour not in colours:
                colours.append(colour)
            glyphs[f"{sign}.{number}"] = glyph(outline)
            layers[sign].append((f"{sign}.{number}", colours.index(colour)))
        if len(sequence) == 1:
            characters[sequence[0]] = sign
        else:
            sequences.append((sign, sequence))

    font = FontBuilder(EM, isTTF=True)
    font.setupGlyphOrder(list(glyphs))
    font.setupCharacterMap(characters, uvs=[(one, variant, None) for one in characters if one != JOINER for variant in (0xFE0E, 0xFE0F)])
    font.setupGlyf(glyphs)
    wide = round(EM * SIDE)
    font.setupHorizontalMetrics({sign: (0 if sign in ("joiner", ".notdef") else wide, getattr(drawn, "xMin", 0)) for sign, drawn in glyphs.items()})
    font.setupHorizontalHeader(ascent=round(EM * (SIDE - BELOW)), descent=-round(EM * BELOW))
    font.setupOS2(sTypoAscender=round(EM * (SIDE - BELOW)), sTypoDescender=-round(EM * BELOW), sTypoLineGap=0)
    font.setupNameTable({"familyName": "Signs", "styleName": "Regular"})
    font.setupPost(keepGlyphNames=False)
    font.setupCOLR(layers)
    font.setupCPAL([[tuple(int(rgb(colour)[at : at + 2], 16) / 255 for at in (1, 3, 5)) + (1.0,) for colour in colours]])
    if sequences:
        joined = "".join(f"sub {' '.join(characters[one] for one in sequence)} by {sign};" for sign, sequence in sequences)
        # Whoever joins what we haven't drawn together gets it from the phone.
        rules = f"lookup joined {{ {joined} }} joined; lookup others {{ sub joiner by .notdef; }} others;"
        addOpenTypeFeaturesFromString(font.font, f"feature ccmp {{ {rules} }} ccmp;")
    font.font.flavor = "woff2"
    font.font.save(APP / f"art/signs/{name}.woff2")
    return f"""@font-face {{
  font-family: "Signs";
  font-weight: 1 1000;
  src: url("../../art/signs/{name}.woff2") format("woff2");
  unicode-range: {", ".join(f"U+{character:x}" for character in sorted(characters))};
}}
"""


def rgb(colour: str):
    return colour if len(colour) == 7 else "#" + "".join(2 * letter for letter in colour[1:])


files = {tuple(int(part, 16) for part in file.stem.split("-")): file for file in (APP / "art/signs").glob("*.svg")}
often = {sequence: file for sequence, file in files.items() if len(sequence) == 1 and chr(sequence[0]) in OFTEN}
rules = [write("signs", often), write("rareSigns", {sequence: file for sequence, file in files.items() if sequence not in often})]
(APP / "src/ui/signs.css").write_text("/* Our own signs in place of the phone's; scripts/signs.py writes this. */\n" + "".join(rules))
