/*
 * Holds the built-in themes as a compact table and turns one of them into a master. The rows
 * become named records, which setTheme picks by their position. createThemedMaster starts from the
 * default theme, replaces its name, colours and fonts, and then sets the background of the new
 * master. For dark backgrounds, it also changes the colour map, so that text becomes light.
 */
import { ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { defaultColorMap } from '../../common/drawing/format/color-mapping'
import { rgbColorOfNumber, schemeColor } from '../../common/drawing/format/colors'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { CStyleRef } from '../../common/drawing/format/shape-styles'
import { CDrawingTheme, CThemeColorScheme } from '../../common/drawing/format/theme'
import { CThemeFontCollection, CThemeFontScheme } from '../../common/drawing/format/theme-fonts'
import { createDefaultMaster } from './default-master'
import type { MasterSlide } from './master-slide'
import { CSlideBackground, pageFields } from './page-props'
import type { PageSize } from './slide-page'

/** Colours in this order: dark 1, light 1, dark 2, light 2, six accents, link, followed link. */
type Colors = readonly number[]
/**
 * createThemedMaster takes these names apart: the prefix "dk" calls for a changed colour map, and
 * the final digit chooses between the first and second background colour.
 */
type BackgroundSlot = 'lt1' | 'lt2' | 'dk1' | 'dk2'

interface BuiltInTheme {
  readonly name: string
  readonly colors: Colors
  readonly headingFont: string
  readonly textFont: string
  readonly background: BackgroundSlot
}

type Row = readonly [name: string, colors: Colors, headingFont: string, textFont: string, background: BackgroundSlot]

/**
 * The order matters, because setTheme uses its index to look up a row. Harbour, Night and Slate
 * have dark backgrounds and therefore light link colours: the changed colour map covers only
 * backgrounds and texts, not links.
 */
const rows: readonly Row[] = [
  [
    'Paper',
    [
      0x000000, 0xffffff, 0x2b3a4a, 0xeef1f5, 0x2f6db5, 0xb5472f, 0x4d7f3a, 0x76549a, 0x22808c, 0x9c5c0c, 0x1f5fae,
      0x7a3f98,
    ],
    'Calibri',
    'Calibri',
    'lt1',
  ],
  [
    'Meadow',
    [
      0x1c2b1f, 0xffffff, 0x2f5233, 0xeff5ea, 0x3a7d44, 0x9a6b12, 0x2a7f86, 0xa14a3b, 0x5d6f2b, 0x6a5494, 0x1f6a7a,
      0x6a4a86,
    ],
    'Georgia',
    'Calibri',
    'lt2',
  ],
  [
    'Harbour',
    [
      0x0b1823, 0xffffff, 0x10283b, 0xe6eef4, 0x1f6f9f, 0xc0502d, 0x2e7d6b, 0x8a5a94, 0x8f6a14, 0x4a6aa8, 0x8fd0f5,
      0xd3b9ec,
    ],
    'Trebuchet MS',
    'Trebuchet MS',
    'dk2',
  ],
  [
    'Brick',
    [
      0x2a1a16, 0xffffff, 0x5a2a20, 0xf7efea, 0xa8432f, 0x8a6414, 0x4f7350, 0x3c6c8e, 0x7d4f79, 0x6c5a4c, 0x8a3420,
      0x6d4a78,
    ],
    'Cambria',
    'Calibri',
    'lt1',
  ],
  [
    'Night',
    [
      0x15171c, 0xffffff, 0x2a2f3a, 0xe9ebf0, 0x5668c9, 0xb84a6b, 0x2f8073, 0x9a6a1a, 0x7a58b8, 0x4a7aa3, 0x9db8ff,
      0xd9b3f0,
    ],
    'Segoe UI',
    'Segoe UI',
    'dk1',
  ],
  [
    'Sand',
    [
      0x2e261a, 0xffffff, 0x5c4a2a, 0xfaf4e6, 0x8a6516, 0x9c4a2c, 0x55703a, 0x2f727c, 0x74547e, 0x6e6250, 0x7a4f0c,
      0x6f4668,
    ],
    'Palatino Linotype',
    'Georgia',
    'lt2',
  ],
  [
    'Plum',
    [
      0x241a2b, 0xffffff, 0x432a56, 0xf4eff8, 0x7b4a9e, 0xb04468, 0x2f7a80, 0x8a6a1c, 0x4c66b0, 0x5f7a35, 0x6a2fa0,
      0x8a3a6a,
    ],
    'Century Gothic',
    'Calibri',
    'lt1',
  ],
  [
    'Slate',
    [
      0x12181b, 0xffffff, 0x1f2a31, 0xeceff1, 0x4a6f80, 0xa85a24, 0x5b7a36, 0x8c4f5f, 0x3f6fa5, 0x6f6390, 0x9fd6e8,
      0xe0c3ea,
    ],
    'Arial',
    'Arial',
    'dk2',
  ],
]

/** The themes that every presentation offers. */
export const builtInThemes: readonly BuiltInTheme[] = rows.map(([name, colors, headingFont, textFont, background]) => ({
  name,
  colors,
  headingFont,
  textFont,
  background,
}))

const { accent1, accent2, accent3, accent4, accent5, accent6, bg1, bg2, dk1, dk2, folHlink, hlink, lt1, lt2 } =
  ThemeColorSlot
/**
 * Must keep the order of Colors, because a colour finds its slot by index alone. In Paper, for
 * example, index 4 holds 0x2f6db5, which becomes accent1.
 */
const slots = [dk1, lt1, dk2, lt2, accent1, accent2, accent3, accent4, accent5, accent6, hlink, folHlink]

export function colorSchemeOf({ name, colors }: BuiltInTheme): CThemeColorScheme {
  const scheme = new CThemeColorScheme({ name })
  // A row with fewer than twelve colours would get 0 for the slots that are left.
  slots.forEach((slot, index) => scheme.setColor(slot, rgbColorOfNumber(colors[index] ?? 0)))
  return scheme
}

/** Creates a master with the default layouts, in the colours and fonts of a theme. */
export function createThemedMaster(built: BuiltInTheme, size: PageSize): MasterSlide {
  const { name, headingFont, textFont, background } = built
  // Whatever isn't replaced below stays as in the default theme. The three fields are replaced as
  // a whole on a copy, so the props of the default theme keep their values.
  const props = createDefaultTheme().props.copy()
  props.name = name
  props.clrScheme = colorSchemeOf(built)
  props.fontScheme = new CThemeFontScheme({
    name,
    major: new CThemeFontCollection({ latin: headingFont }),
    minor: new CThemeFontCollection({ latin: textFont }),
  })
  const master = createDefaultMaster(size, new CDrawingTheme(props))
  // Setting up the new master leaves no entries in the history. setTheme inserts it into the list
  // of masters afterwards, outside this call.
  return runWithoutHistory(() => {
    if (background.startsWith('dk')) {
      // The default map is copied before it is changed, because other code uses the same object.
      const map = defaultColorMap.copy()
      Object.assign(map, { bg1: dk1, tx1: lt1, bg2: dk2, tx2: lt2 })
      pageFields.clrMap.set(master, map)
    }
    // The colour is a slot of the colour map, not a fixed value. For Harbour with "dk2", the digit
    // 2 selects bg2, the map above leads it to dk2, and the background gets 0x10283b.
    const color = schemeColor(background.endsWith('1') ? bg1 : bg2)
    pageFields.background.set(master, new CSlideBackground({ bgRef: new CStyleRef({ idx: 1001, color }) }))
    return master
  })
}
