/** Colours in the scripts of forms: the name of a colour space, followed by its components from 0 to 1. */
import { hasSameItems } from '../../../common/base/same-items'
import { pdfColorToRgb } from '../../annotations/pdf-colors'

export type ScriptColor = readonly (string | number)[]

const sizes: ReadonlyMap<unknown, number> = new Map<unknown, number>([
  ['G', 1],
  ['RGB', 3],
  ['CMYK', 4],
])
const transparent: ScriptColor = ['T']

/** Converts any value from a script to a valid colour. If that isn't possible, the colour is transparent. */
function normalizeColor(value: unknown): ScriptColor {
  const [space, ...parts]: readonly unknown[] = Array.isArray(value) ? value : []
  const size = sizes.get(space)
  if (size === undefined) return transparent
  const clamp = (part: unknown): number => (typeof part === 'number' && part > 0 ? Math.min(part, 1) : 0)
  return [String(space), ...Array.from({ length: size }, (_, index) => clamp(parts[index]))]
}

/** Returns the components of a colour as files store them. */
export const componentsOf = (color: unknown): readonly number[] =>
  normalizeColor(color).filter(part => typeof part === 'number')

export function scriptColorOf(components: readonly number[] | undefined): ScriptColor {
  const space = { 1: 'G', 3: 'RGB', 4: 'CMYK' }[components?.length ?? 0]
  return space ? [space, ...components!] : transparent
}

function convert(color: unknown, space: unknown): ScriptColor {
  const components = componentsOf(color)
  if (components.length === 0 || space === 'T') return transparent
  const { r, g, b } = pdfColorToRgb(components)
  const [red, green, blue] = [r / 255, g / 255, b / 255]
  if (space === 'G') return ['G', components.length === 1 ? components[0]! : 0.3 * red + 0.59 * green + 0.11 * blue]
  if (space === 'CMYK') {
    const black = Math.min(1 - red, 1 - green, 1 - blue)
    return ['CMYK', 1 - red - black, 1 - green - black, 1 - blue - black, black]
  }
  // Grey and RGB components are copied, because rounding to bytes would make them less exact.
  if (components.length === 1) return ['RGB', ...[0, 1, 2].map(() => components[0]!)]
  return components.length === 3 ? ['RGB', ...components] : ['RGB', red, green, blue]
}

/** Members of the object `color` in scripts. */
export const colorNames = {
  transparent,
  black: ['G', 0],
  white: ['G', 1],
  red: ['RGB', 1, 0, 0],
  green: ['RGB', 0, 1, 0],
  blue: ['RGB', 0, 0, 1],
  cyan: ['CMYK', 1, 0, 0, 0],
  magenta: ['CMYK', 0, 1, 0, 0],
  yellow: ['CMYK', 0, 0, 1, 0],
  gray: ['G', 0.5],
  ltGray: ['G', 0.75],
  dkGray: ['G', 0.25],
  convert,
  equal: (one: unknown, other: unknown): boolean => {
    const [first, second] = [normalizeColor(one), convert(other, normalizeColor(one)[0])]
    return hasSameItems(first, second)
  },
}
