/** Describes the formatting of copied content as CSS. */
import { millimetresPerPoint } from '../base/constants/units'
import type { ColorContext } from '../drawing/format/colors'
import type { RGBA } from '../drawing/format/rgba'
import { borderColor } from '../../word/text/drawing/text-colors'
import type { CBorder } from '../../word/text/props/shading-border-measure'

type Declarations = Readonly<Record<string, string | undefined>>

/** Returns the text of a style attribute. Declarations without a value are left out. */
export function cssText(declarations: Declarations): string {
  const written = Object.entries(declarations).flatMap(([name, value]) => (value ? `${name}:${value}` : []))
  return written.join(';')
}

interface Letters {
  readonly font: string | undefined
  /** Font size, in points. */
  readonly size: number | undefined
  readonly isBold: boolean | undefined
  readonly isItalic: boolean | undefined
  readonly isUnderlined: boolean | undefined
  readonly isStruck: boolean | undefined
}

export function letterCss({ font, size, isBold, isItalic, isUnderlined, isStruck }: Letters): Declarations {
  return {
    'font-family': font && `'${font.replace(/['\\]/g, '')}'`,
    'font-size': size ? `${size}pt` : undefined,
    'font-weight': isBold ? 'bold' : undefined,
    'font-style': isItalic ? 'italic' : undefined,
    'text-decoration': [isUnderlined && 'underline', isStruck && 'line-through'].filter(Boolean).join(' '),
  }
}

const borderNames = [
  ['Left', 'border-left'],
  ['Top', 'border-top'],
  ['Right', 'border-right'],
  ['Bottom', 'border-bottom'],
  // Only office programs support lines between cells and between paragraphs.
  ['InsideV', 'mso-border-insidev'],
  ['InsideH', 'mso-border-insideh'],
  ['Between', 'mso-border-between'],
] as const

type Borders = Readonly<Partial<Record<(typeof borderNames)[number][0], Readonly<CBorder>>>>

export function borderDeclarations(borders: Borders, context: ColorContext): Declarations {
  return Object.fromEntries(
    borderNames.map(([side, name]) => {
      const border = borders[side]
      return [name, border && borderToCss(border, context)]
    }),
  )
}

function borderToCss(border: Readonly<CBorder>, context: ColorContext): string {
  return border.hasLine ? `${points(border.Size ?? 0)} solid ${colorToCss(borderColor(border, context))}` : 'none'
}

export function colorToCss(color: Readonly<RGBA>): string {
  return rgbToCss(color.number)
}

/** Returns a colour 0xRRGGBB as CSS, such as "#ff0000". */
export function rgbToCss(color: number): string {
  return `#${color.toString(16).padStart(6, '0')}`
}

/** Returns a length in mm as CSS, such as "12pt". */
export function points(millimetres: number): string {
  return `${Math.round((millimetres / millimetresPerPoint) * 100) / 100}pt`
}
