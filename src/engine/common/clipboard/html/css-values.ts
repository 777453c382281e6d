/** Parses lengths, font sizes and colours of CSS. */
import { millimetresPerInch, millimetresPerPixel, millimetresPerPoint } from '../../base/constants/units'

const millimetres: ReadonlyMap<string, number> = new Map(
  Object.entries({
    '': millimetresPerPixel,
    px: millimetresPerPixel,
    pt: millimetresPerPoint,
    pc: 12 * millimetresPerPoint,
    in: millimetresPerInch,
    cm: 10,
    mm: 1,
  }),
)

const borderWidths: ReadonlyMap<string, string> = new Map(Object.entries({ thin: '1px', medium: '2px', thick: '3px' }))

/**
 * Converts a CSS length to mm. Returns undefined for percentages and keywords such as "auto". `em` is the font size in
 * mm.
 */
export function readLength(value = '', em = 4.2): number | undefined {
  const [, number, unit = ''] = /^\s*(-?[\d.]+)\s*([a-z]*)/i.exec(borderWidths.get(value) ?? value) ?? []
  if (number === undefined || value.includes('%')) return undefined
  const factor = /^r?em$/i.test(unit) ? em : millimetres.get(unit.toLowerCase())
  const length = factor === undefined ? NaN : Number(number) * factor
  return Number.isFinite(length) ? length : undefined
}

const namedSizes: ReadonlyMap<string, number> = new Map(
  Object.entries({ 'xx-small': 7, 'x-small': 7.5, small: 10, medium: 12, large: 13.5, 'x-large': 18, 'xx-large': 24 }),
)

/**
 * Converts a CSS font size to points, rounded to half points. `outer` is the font size of the parent element in points,
 * for relative sizes.
 */
export function readFontSize(value: string | undefined, outer = 12): number | undefined {
  if (value === undefined) return undefined
  const [, percent] = /^\s*([\d.]+)%/.exec(value) ?? []
  const length = readLength(value, outer * millimetresPerPoint)
  const size =
    namedSizes.get(value.trim()) ?? (percent ? (Number(percent) * outer) / 100 : length && length / millimetresPerPoint)
  return size && size >= 1 && size <= 1638 ? Math.round(size * 2) / 2 : undefined
}

const names: ReadonlyMap<string, number> = new Map(
  Object.entries({
    black: 0,
    silver: 0xc0c0c0,
    gray: 0x808080,
    grey: 0x808080,
    white: 0xffffff,
    maroon: 0x800000,
    red: 0xff0000,
    purple: 0x800080,
    fuchsia: 0xff00ff,
    magenta: 0xff00ff,
    green: 0x008000,
    lime: 0x00ff00,
    olive: 0x808000,
    yellow: 0xffff00,
    navy: 0x000080,
    blue: 0x0000ff,
    teal: 0x008080,
    aqua: 0x00ffff,
    cyan: 0x00ffff,
    orange: 0xffa500,
    pink: 0xffc0cb,
    brown: 0xa52a2a,
    gold: 0xffd700,
    darkred: 0x8b0000,
    darkgreen: 0x006400,
    darkblue: 0x00008b,
    lightgray: 0xd3d3d3,
    lightgrey: 0xd3d3d3,
    darkgray: 0xa9a9a9,
    lightblue: 0xadd8e6,
    lightgreen: 0x90ee90,
    lightyellow: 0xffffe0,
    whitesmoke: 0xf5f5f5,
    crimson: 0xdc143c,
    indigo: 0x4b0082,
  }),
)

/** Returns a CSS colour as 0xRRGGBB, or undefined if it is unknown or fully transparent. */
export function parseCssColour(value: string | number | undefined): number | undefined {
  if (typeof value !== 'string') return value
  const text = value.trim().toLowerCase()
  const [, long, short] = /^#?(?:([\da-f]{6})|([\da-f]{3}))$/.exec(text) ?? []
  if (long) return parseInt(long, 16)
  if (short) return parseInt(short.replace(/./g, '$&$&'), 16)
  const [, red, green, blue, alpha] =
    /^rgba?\(\s*([\d.]+)\s*,\s*([\d.]+)\s*,\s*([\d.]+)\s*(?:,\s*([\d.]+%?)\s*)?\)$/.exec(text) ?? []
  if (red !== undefined) {
    if (alpha !== undefined && parseFloat(alpha) === 0) return undefined
    const [r, g, b] = [red, green, blue].map(part => Math.min(255, Math.trunc(Number(part))))
    return r! * 0x10000 + g! * 0x100 + b!
  }
  return names.get(text)
}
