import { currentLocale } from '../../format/numbers/locales'
import { type ErrorValue, errorValue } from '../error-value'

/** The letter of the imaginary unit. */
type ImaginaryUnit = 'i' | 'j'

const decimal = String.raw`(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?`
const realPattern = new RegExp(`^[+-]?${decimal}$`, 'i')
/** Matches a complex number. The number in front of the unit may be missing: "i" means 1i, and "-i" means -1i. */
const complexPattern = new RegExp(`^([+-]?${decimal}(?=[+-]))?([+-]?(?:${decimal})?)([ij])$`, 'i')

/** An immutable complex number. */
export class ComplexNumber {
  readonly real: number
  readonly imaginary: number
  /**
   * Letter of the imaginary unit, or undefined if none was given. A number without one can be combined with both
   * letters.
   */
  readonly unit: ImaginaryUnit | undefined

  constructor(real: number, imaginary: number, unit?: ImaginaryUnit) {
    // Adding 0 turns -0 into 0.
    this.real = real + 0
    this.imaginary = imaginary + 0
    this.unit = unit
  }

  /** Reads a complex number. Returns the #NUM! error if the text is not one. */
  static parse(text: string): ComplexNumber | ErrorValue {
    if (text === '') return new ComplexNumber(0, 0)
    const written = text.replace(currentLocale().decimalSeparator, '.').replace(currentLocale().decimalSeparator, '.')
    if (realPattern.test(written)) return new ComplexNumber(Number(written), 0)
    const [all, real = '0', imaginary = '', unit] = complexPattern.exec(written) ?? []
    if (all === undefined || (unit !== 'i' && unit !== 'j')) return errorValue('num')
    const size = /\d/.test(imaginary) ? Number(imaginary) : imaginary === '-' ? -1 : 1
    return new ComplexNumber(Number(real), size, unit)
  }

  toString(): string {
    const { real, imaginary, unit = 'i' } = this
    const write = (value: number) => String(value).replace('.', currentLocale().decimalSeparator)
    const realText = imaginary === 0 || real !== 0 ? write(real) : ''
    if (imaginary === 0) return realText
    const sign = imaginary > 0 && realText !== '' ? '+' : ''
    const size = Math.abs(imaginary) === 1 ? (imaginary < 0 ? '-' : '') : write(imaginary)
    return realText + sign + size + unit
  }

  get size(): number {
    return Math.hypot(this.real, this.imaginary)
  }

  get angle(): number {
    return Math.atan2(this.imaginary, this.real)
  }

  /** Returns another number with the same imaginary unit. */
  with(real: number, imaginary: number): ComplexNumber {
    return new ComplexNumber(real, imaginary, this.unit)
  }

  add({ real, imaginary }: ComplexNumber): ComplexNumber {
    return this.with(this.real + real, this.imaginary + imaginary)
  }

  subtract({ real, imaginary }: ComplexNumber): ComplexNumber {
    return this.with(this.real - real, this.imaginary - imaginary)
  }

  multiply({ real, imaginary }: ComplexNumber): ComplexNumber {
    return this.with(this.real * real - this.imaginary * imaginary, this.real * imaginary + this.imaginary * real)
  }

  /** Returns the quotient, which is not finite if the divisor is 0. */
  divide({ real, imaginary }: ComplexNumber): ComplexNumber {
    const scale = Math.max(Math.abs(real), Math.abs(imaginary))
    // The squares of very large and very small numbers would be out of range.
    const [x, y, rest] =
      scale > 1e150 || scale < 1e-150 ? [real / scale, imaginary / scale, scale] : [real, imaginary, 1]
    const square = x * x + y * y
    return this.with(
      (this.real * x + this.imaginary * y) / square / rest,
      (this.imaginary * x - this.real * y) / square / rest,
    )
  }

  exp(): ComplexNumber {
    const size = Math.exp(this.real)
    return this.with(size * Math.cos(this.imaginary), this.imaginary === 0 ? 0 : size * Math.sin(this.imaginary))
  }

  ln(): ComplexNumber {
    return this.with(Math.log(this.size), this.angle)
  }

  sqrt(): ComplexNumber {
    const { real, imaginary, size } = this
    if (size === 0) return this
    const larger = Math.sqrt((Math.abs(real) + size) / 2)
    const smaller = Math.abs(imaginary) / (2 * larger)
    const sign = imaginary < 0 ? -1 : 1
    return real >= 0 ? this.with(larger, sign * smaller) : this.with(smaller, sign * larger)
  }

  /**
   * Raises the number to a power. Integer exponents from -1024 to 1024 are calculated by multiplication, which keeps
   * integers exact.
   */
  power(exponent: number): ComplexNumber {
    if (Number.isInteger(exponent) && Math.abs(exponent) <= 1024) {
      let result = this.with(1, 0)
      let factor = this.with(this.real, this.imaginary)
      for (let rest = Math.abs(exponent); rest > 0; rest = Math.floor(rest / 2)) {
        if (rest % 2 === 1) result = result.multiply(factor)
        factor = factor.multiply(factor)
      }
      return exponent < 0 ? this.with(1, 0).divide(result) : result
    }
    const size = this.size ** exponent
    return this.with(size * Math.cos(exponent * this.angle), size * Math.sin(exponent * this.angle))
  }

  sin(): ComplexNumber {
    const { real, imaginary } = this
    return this.with(Math.sin(real) * Math.cosh(imaginary), Math.cos(real) * Math.sinh(imaginary))
  }

  cos(): ComplexNumber {
    const { real, imaginary } = this
    return this.with(Math.cos(real) * Math.cosh(imaginary), -Math.sin(real) * Math.sinh(imaginary))
  }

  sinh(): ComplexNumber {
    const { real, imaginary } = this
    return this.with(Math.sinh(real) * Math.cos(imaginary), Math.cosh(real) * Math.sin(imaginary))
  }

  cosh(): ComplexNumber {
    const { real, imaginary } = this
    return this.with(Math.cosh(real) * Math.cos(imaginary), Math.sinh(real) * Math.sin(imaginary))
  }
}
