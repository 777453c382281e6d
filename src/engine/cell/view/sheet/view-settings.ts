import { editorSkin, type SkinColor } from '../../../common/graphics/editor-skin'

/** Colours of a header, 0xRRGGBB. */
interface HeaderStyle {
  readonly background: number
  readonly border: number
  readonly text: number
}

/** Colours that a sheet's view uses for everything but the cells' own formats, 0xRRGGBB. */
export interface ViewSettings {
  readonly cellBackground: number
  /** Colour of text in cells without a text colour of their own. */
  readonly cellText: number
  readonly gridLine: number
  /** Colours of normal headers, then those of headers of selected rows and columns. */
  readonly headers: readonly [HeaderStyle, HeaderStyle]
  readonly cornerMarkColor: number
  /** Colour of the mark in the headers' corner while a named view of the sheet is active. */
  readonly cornerMarkNamedViewColor: number
  readonly selectionColor: number
  /** Colour of marks on buttons that look like headers. */
  readonly buttonMarkColor: number
  readonly frozenLineColor: number
  readonly resizeGuideColor: number
}

/** Colours for outlines of the ranges that an edited formula refers to, used in turn. */
export const formulaRangeColors: readonly number[] = [
  0x3b76c4, 0xc0392b, 0x7d4fa8, 0x2e8b57, 0xb8549b, 0xd07a1f, 0x1f8a9e, 0x8a6d3b,
]
export const lockedByOthersColor = 0xee3525
export const lockedByMeColor = 0x23bf16

/** Colour of selections. It is the same in dark themes, because cells are white there too. */
const accent = 0x35734e
const accentOnDark = 0x7cc79a

let known: { readonly colors: typeof editorSkin.colors; readonly settings: ViewSettings } | undefined

/** Returns the colours of the current skin. The object is a new one if the skin has changed. */
export function viewSettings(): ViewSettings {
  const { colors, isDark } = editorSkin
  if (known?.colors !== colors) known = { colors, settings: readSkin(isDark) }
  return known.settings
}

function readSkin(isDark: boolean): ViewSettings {
  const text = skinColor('canvas-cell-title-text')
  return {
    cellBackground: skinColor('canvas-content-background'),
    cellText: 0,
    gridLine: skinColor('canvas-cell-border'),
    headers: [
      { background: skinColor('canvas-cell-title-background'), border: skinColor('canvas-cell-title-border'), text },
      {
        background: skinColor('canvas-cell-title-background-selected'),
        border: skinColor('canvas-cell-title-border-selected'),
        text,
      },
    ],
    cornerMarkColor: skinColor('canvas-cell-title-border-selected'),
    cornerMarkNamedViewColor: isDark ? accentOnDark : accent,
    selectionColor: accent,
    buttonMarkColor: isDark ? accentOnDark : accent,
    frozenLineColor: skinColor('canvas-cell-title-border-selected'),
    resizeGuideColor: skinColor('canvas-cell-title-text'),
  }
}

function skinColor(name: SkinColor): number {
  return parseColor(editorSkin.colors[name])
}

/**
 * Parses a colour such as "#rgb", "#rrggbb" or "rgb(r, g, b)". An alpha value is ignored, and anything else is black.
 */
function parseColor(style: string): number {
  const hex = /^#([\da-f]{3,8})$/i.exec(style.trim())?.[1]
  if (hex !== undefined) {
    const digits = hex.length < 6 ? Array.from(hex.slice(0, 3), digit => digit + digit).join('') : hex.slice(0, 6)
    return Number.parseInt(digits, 16)
  }
  const [red = 0, green = 0, blue = 0] = /^rgb/i.test(style) ? (style.match(/[\d.]+/g) ?? []).map(Number) : []
  return (red << 16) | (green << 8) | blue
}
