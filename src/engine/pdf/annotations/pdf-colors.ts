/**
 * Colours in PDF files are lists of numbers from 0 to 1: none for no colour, one for grey, three for RGB and four for
 * CMYK.
 */

export interface RgbColor {
  readonly r: number
  readonly g: number
  readonly b: number
}

const white: RgbColor = { r: 255, g: 255, b: 255 }

/**
 * Converts a PDF colour to numbers from 0 to 255. Returns white for no colour, and for an invalid list of two numbers.
 */
export function pdfColorToRgb(components: readonly number[] | undefined): RgbColor {
  const [first = 0, second = 0, third = 0, black = 0] = components ?? []
  const part = (value: number): number => Math.round(Math.max(0, Math.min(value, 1)) * 255)
  switch (components?.length ?? 0) {
    case 0:
    case 2:
      return white
    case 1:
      return { r: part(first), g: part(first), b: part(first) }
    case 4: {
      const [r, g, b] = [first, second, third].map(ink => part((1 - ink) * (1 - black))) as [number, number, number]
      return { r, g, b }
    }
    default:
      return { r: part(first), g: part(second), b: part(third) }
  }
}

export function rgbToPdfColor({ r, g, b }: RgbColor): readonly number[] {
  return [r / 255, g / 255, b / 255]
}
