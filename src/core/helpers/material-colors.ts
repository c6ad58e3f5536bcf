/**
 * Builds a frozen table of CSS colours from short lists of hex digits, one list for each hue.
 * Names and colours are matched by position alone: in `red`, the first colour becomes `base` and
 * the second, `ffebee`, becomes `lighten5` with the value `#ffebee`. Moving a name here therefore
 * shifts the colours of all hues. Full lists hold 14 colours; brown and the two greys hold 10 and
 * end at `darken4`, which works only because the accents come last. The cast to `MaterialColor`
 * means that the compiler does not count the colours in a list.
 */
const SHADES = [
  'base',
  'lighten5',
  'lighten4',
  'lighten3',
  'lighten2',
  'lighten1',
  'darken1',
  'darken2',
  'darken3',
  'darken4',
  'accent1',
  'accent2',
  'accent3',
  'accent4',
] as const;

/**
 * Taken from the list itself, so that a name added there becomes a legal key at once; without `as
 * const` this would be plain `string`. `MaterialColor` splits the names by their beginning: those
 * with `accent` are optional, the others required.
 */
type Shade = (typeof SHADES)[number];

/** Brown and the greys have no accents. */
export type MaterialColor = Readonly<
  Record<Exclude<Shade, `accent${string}`>, string> & Partial<Record<Shade, string>>
>;

/** The colours in the order of the names above. */
const shades = (colors: string) =>
  Object.freeze(
    Object.fromEntries(colors.split(' ').map((color, at) => [SHADES[at], `#${color}`])),
  ) as MaterialColor;

/** The Material Design palette of 2014. */
export const MATERIAL_COLORS = Object.freeze({
  red: shades(
    'f44336 ffebee ffcdd2 ef9a9a e57373 ef5350 e53935 d32f2f c62828 b71c1c ff8a80 ff5252 ff1744 d50000',
  ),
  pink: shades(
    'e91e63 fce4ec f8bbd0 f48fb1 f06292 ec407a d81b60 c2185b ad1457 880e4f ff80ab ff4081 f50057 c51162',
  ),
  purple: shades(
    '9c27b0 f3e5f5 e1bee7 ce93d8 ba68c8 ab47bc 8e24aa 7b1fa2 6a1b9a 4a148c ea80fc e040fb d500f9 aa00ff',
  ),
  deepPurple: shades(
    '673ab7 ede7f6 d1c4e9 b39ddb 9575cd 7e57c2 5e35b1 512da8 4527a0 311b92 b388ff 7c4dff 651fff 6200ea',
  ),
  indigo: shades(
    '3f51b5 e8eaf6 c5cae9 9fa8da 7986cb 5c6bc0 3949ab 303f9f 283593 1a237e 8c9eff 536dfe 3d5afe 304ffe',
  ),
  blue: shades(
    '2196f3 e3f2fd bbdefb 90caf9 64b5f6 42a5f5 1e88e5 1976d2 1565c0 0d47a1 82b1ff 448aff 2979ff 2962ff',
  ),
  lightBlue: shades(
    '03a9f4 e1f5fe b3e5fc 81d4fa 4fc3f7 29b6f6 039be5 0288d1 0277bd 01579b 80d8ff 40c4ff 00b0ff 0091ea',
  ),
  cyan: shades(
    '00bcd4 e0f7fa b2ebf2 80deea 4dd0e1 26c6da 00acc1 0097a7 00838f 006064 84ffff 18ffff 00e5ff 00b8d4',
  ),
  teal: shades(
    '009688 e0f2f1 b2dfdb 80cbc4 4db6ac 26a69a 00897b 00796b 00695c 004d40 a7ffeb 64ffda 1de9b6 00bfa5',
  ),
  green: shades(
    '4caf50 e8f5e9 c8e6c9 a5d6a7 81c784 66bb6a 43a047 388e3c 2e7d32 1b5e20 b9f6ca 69f0ae 00e676 00c853',
  ),
  lightGreen: shades(
    '8bc34a f1f8e9 dcedc8 c5e1a5 aed581 9ccc65 7cb342 689f38 558b2f 33691e ccff90 b2ff59 76ff03 64dd17',
  ),
  lime: shades(
    'cddc39 f9fbe7 f0f4c3 e6ee9c dce775 d4e157 c0ca33 afb42b 9e9d24 827717 f4ff81 eeff41 c6ff00 aeea00',
  ),
  yellow: shades(
    'ffeb3b fffde7 fff9c4 fff59d fff176 ffee58 fdd835 fbc02d f9a825 f57f17 ffff8d ffff00 ffea00 ffd600',
  ),
  amber: shades(
    'ffc107 fff8e1 ffecb3 ffe082 ffd54f ffca28 ffb300 ffa000 ff8f00 ff6f00 ffe57f ffd740 ffc400 ffab00',
  ),
  orange: shades(
    'ff9800 fff3e0 ffe0b2 ffcc80 ffb74d ffa726 fb8c00 f57c00 ef6c00 e65100 ffd180 ffab40 ff9100 ff6d00',
  ),
  deepOrange: shades(
    'ff5722 fbe9e7 ffccbc ffab91 ff8a65 ff7043 f4511e e64a19 d84315 bf360c ff9e80 ff6e40 ff3d00 dd2c00',
  ),
  brown: shades('795548 efebe9 d7ccc8 bcaaa4 a1887f 8d6e63 6d4c41 5d4037 4e342e 3e2723'),
  blueGrey: shades('607d8b eceff1 cfd8dc b0bec5 90a4ae 78909c 546e7a 455a64 37474f 263238'),
  grey: shades('9e9e9e fafafa f5f5f5 eeeeee e0e0e0 bdbdbd 757575 616161 424242 212121'),
  shades: Object.freeze({ black: '#000000', white: '#ffffff', transparent: 'transparent' }),
});
