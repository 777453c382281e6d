/*
 * Turns borders into a string of CSS declarations, taking each one through its colour in the given
 * context and its width from millimetres to points.
 */
import { millimetresPerPoint } from '../base/constants/units'
import type { ColorContext } from '../drawing/format/colors'
import type { RGBA } from '../drawing/format/rgba'
import { borderColor } from '../../word/text/drawing/text-colors'
import type { CBorder } from '../../word/text/props/shading-border-measure'

type Side = 'Left' | 'Top' | 'Right' | 'Bottom'
type BorderSet = Readonly<Partial<Record<Side | 'InsideH' | 'InsideV' | 'Between', Readonly<CBorder>>>>

const sides: readonly Side[] = ['Left', 'Top', 'Right', 'Bottom']

interface BorderNames {
  readonly isTable?: boolean
  readonly isParagraph?: boolean
  readonly prefix?: string
  readonly suffix?: string
}

/** Lines between cells, or between paragraphs, stand in properties that office programs know. */
export function bordersToCss(
  borders: BorderSet,
  context: ColorContext,
  { isTable = false, isParagraph = false, prefix = '', suffix = '' }: BorderNames = {},
): string {
  // A missing border writes nothing, whereas one without a line writes `none`. Each declaration
  // ends with its own semicolon, so the parts can be joined without a separator.
  const write = (name: string, border: Readonly<CBorder> | undefined): string =>
    border ? `${name}:${borderToCss(border, context)};` : ''
  const written = sides.map(side => write(`${prefix}border-${side.toLowerCase()}${suffix}`, borders[side]))
  if (isTable) {
    written.push(write('mso-border-insidev', borders.InsideV), write('mso-border-insideh', borders.InsideH))
  }
  if (isParagraph) written.push(write('mso-border-between', borders.Between))
  return written.join('')
}

function borderToCss(border: Readonly<CBorder>, context: ColorContext): string {
  // A line without a size gets the width `0pt`.
  return border.hasLine ? `${points(border.Size ?? 0)} solid ${colorToCss(borderColor(border, context))}` : 'none'
}

export function colorToCss({ R, G, B }: Readonly<RGBA>): string {
  // Padding keeps two digits per channel, so 10 becomes `0a`. Channels must be whole numbers from
  // 0 to 255, and opacity is dropped.
  return `#${[R, G, B].map(part => part.toString(16).padStart(2, '0')).join('')}`
}

/** A length in mm as CSS has it. */
export function points(millimetres: number): string {
  // Rounds to hundredths of a point: 0.5 mm is about 1.417 points and gives `1.42pt`.
  return `${Math.round((millimetres / millimetresPerPoint) * 100) / 100}pt`
}
