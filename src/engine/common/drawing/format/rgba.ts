/** A painted colour. All four channels are from 0 to 255, and an alpha of 255 is opaque. */
export class RGBA {
  R: number
  G: number
  B: number
  A: number
  /** Whether the value comes from another theme. The next `check` of a scheme colour then always updates it. */
  isStale = false

  constructor(red = 0, green = 0, blue = 0, alpha = 255) {
    this.R = red
    this.G = green
    this.B = blue
    this.A = alpha
  }

  set(red = 0, green = 0, blue = 0, alpha = 255): void {
    this.R = red
    this.G = green
    this.B = blue
    this.A = alpha
  }

  setFrom(other: Readonly<RGBA>): void {
    this.set(other.R, other.G, other.B, other.A)
  }

  /** Sets the colour from a number in the form 0xRRGGBB and a separate alpha. */
  setNumber(value: number, alpha = 255): void {
    this.set((value >> 16) & 255, (value >> 8) & 255, value & 255, alpha)
  }

  /** The colour as 0xRRGGBB, without alpha. */
  get number(): number {
    return (this.R << 16) | (this.G << 8) | this.B
  }

  copy(): RGBA {
    return new RGBA(this.R, this.G, this.B, this.A)
  }

  isEqual(other: Readonly<RGBA>): boolean {
    return this.R === other.R && this.G === other.G && this.B === other.B && this.A === other.A
  }
}

/** The colour that is painted if the actual one is unknown. */
export const opaqueBlack: Readonly<RGBA> = Object.freeze(new RGBA())
