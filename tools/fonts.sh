#!/bin/sh
# Makes src/styles/fonts from the published font: sh tools/fonts.sh. Needs Python's brotli and fonttools, newer than 4.38: what
# that one makes has no bold letters in Firefox. Only who changes the font needs to run it.
# The first screen loads what Russian and English are written with; other Latin letters and the rouble come when needed.
set -e
cd "$(dirname "$0")/.."
out=$PWD/src/styles/fonts
tmp=$(mktemp -d)
trap 'rm -rf "$tmp"' EXIT
cd "$tmp"
tar xzf "$(npm pack --silent @fontsource-variable/golos-text@5)"

BASIC=U+0020-007E,U+00A0,U+00A7,U+00A9,U+00AB,U+00AE,U+00B0-00B3,U+00B5,U+00B7,U+00BB,U+00D7,U+2002-203A,U+20AC,U+2122,U+2191,U+2193,U+2212,U+2215

# Figures of one width become the ordinary ones: live values must stand still, and `font:` resets font-variant-numeric.
cat >tabular.py <<'END'
from fontTools.ttLib import TTFont
font = TTFont('source.ttf')
for table in font['cmap'].tables:
    for code, glyph in table.cmap.items():
        if f'{glyph}.tf' in font.getGlyphOrder():
            table.cmap[code] = f'{glyph}.tf'
font.save('source.ttf')
END

subset() { # source, result, characters
  fonttools varLib.instancer "package/files/golos-text-$1-wght-normal.woff2" wght=400:600 -q -o source.ttf
  python3 tabular.py
  pyftsubset source.ttf --unicodes="$3" --drop-tables+=VVAR,vhea,vmtx \
    --flavor=woff2 --output-file="$out/golos-text-$2.woff2"
}
subset latin latin "$BASIC"
subset latin latin-accents U+00A1-00A6,U+00A8,U+00AA,U+00AC,U+00AF,U+00B4,U+00B6,U+00B8-00BA,U+00BC-00D6,U+00D8-0329
subset cyrillic cyrillic '*'
subset latin-ext rouble U+20BD
