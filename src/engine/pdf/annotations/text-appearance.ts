/** Default appearance of a free text, as files write it: "1 0 0 RG 0 g /Helv 12 Tf". */
import { standardFamily } from '../module/standard-fonts'
import { pdfColorToRgb, rgbToPdfColor } from './pdf-colors'

interface TextAppearance {
  readonly textColor?: readonly number[] | undefined
  readonly borderColor?: readonly number[] | undefined
  /** Font size in points. */
  readonly size?: number | undefined
  readonly font?: string | undefined
}

export function readTextAppearance(operators = ''): TextAppearance {
  const textColor = lastColor(operators, /((?:-?[\d.]+\s+)+)(?:g|rg|k)\b/g)
  const [, font = '', size] = /(?:\/(\S+)\s+)?([\d.]+)\s+Tf/.exec(operators) ?? []
  return {
    textColor,
    // Most programs write one colour for both the text and the border.
    borderColor: lastColor(operators, borderOperator) ?? textColor,
    size: Number(size) || undefined,
    font: standardFamily(font),
  }
}

const borderOperator = /((?:-?[\d.]+\s+)+)(?:G|RG|K)\b\s*/g

function lastColor(operators: string, pattern: RegExp): readonly number[] | undefined {
  const found = [...operators.matchAll(pattern)].at(-1)
  const color = found?.[1]?.trim().split(/\s+/).map(Number)
  if (!color?.every(Number.isFinite)) return undefined
  const { r, g, b } = pdfColorToRgb(color)
  return rgbToPdfColor({ r, g, b })
}

export function withBorderColor(operators: string, color: readonly number[]): string {
  const { r, g, b } = pdfColorToRgb(color)
  const numbers = rgbToPdfColor({ r, g, b }).map(part => Number(part.toFixed(3)))
  return `${numbers.join(' ')} RG ${operators.replaceAll(borderOperator, '')}`
}
