/** A colour as it is painted: red, green, blue and alpha from 0 to 255, alpha 255 being opaque. */
export class RGBA {
  R: number
  G: number
  B: number
  A: number
  /** The value belongs to another theme: the next `check` of a scheme colour takes the theme's, whatever stands here. */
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

  /** Takes red, green and blue from a number 0xRRGGBB. */
  setNumber(value: number, alpha = 255): void {
    this.set((value >> 16) & 255, (value >> 8) & 255, value & 255, alpha)
  }

  /** 0xRRGGBB. */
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

/** What a colour is painted as that nothing is known of. */
export const opaqueBlack: Readonly<RGBA> = Object.freeze(new RGBA())
