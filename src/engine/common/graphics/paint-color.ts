/** Colour for painting. Components and alpha are from 0 to 255. */
export interface PaintColor {
  readonly red: number
  readonly green: number
  readonly blue: number
  readonly alpha: number
  /** The same colour as a CSS value for a canvas. */
  readonly style: string
}

export function paintColor(red: number, green: number, blue: number, alpha = 255): PaintColor {
  return { red, green, blue, alpha, style: `rgba(${red},${green},${blue},${alpha / 255})` }
}

/** Returns a colour with the same hue and inverted brightness. */
export function invertBrightness({ red, green, blue, alpha }: PaintColor): PaintColor {
  const shift = 255 - Math.max(red, green, blue) - Math.min(red, green, blue)
  return paintColor(red + shift, green + shift, blue + shift, alpha)
}
