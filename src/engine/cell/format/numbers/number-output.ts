import { countInNumerals, type Numerals, replaceDigits } from '../../../common/base/east-asian-numerals'
import { type DecimalDigits, fractionDigits, integerDigits, roundToPlaces, splitNumber } from './decimal-digits'
import { type RunList, type RunMark, RunWriter } from './format-runs'
import { type FractionToken, TokenKind } from './format-tokens'
import { computeFractions, type Fraction } from './fractions'
import { GeneralFormatter } from './general-format'
import { isGroupEnd } from './locales'
import type { FormatContext, NumberFormatSection } from './number-format-section'
import type { NumberLayout } from './section-checks'

/** Returns the runs that show a finite number in a section with digits, fixed text or "General". */
export function writeNumber(
  section: NumberFormatSection,
  layout: NumberLayout,
  value: number,
  context: FormatContext,
): RunList {
  const output = new NumberOutput(section, layout, context)
  const magnitude = Math.abs(value)
  const number = arrange(magnitude, layout)
  const isShown = section.tokens.some(token => token.kind !== TokenKind.Literal || token.value !== '')
  const hasSign = value < 0 && !section.isOnlyForNegatives && isShown
  if (hasSign && !(layout.hasPlaces && isZero(number))) output.writer.add('-')
  output.write(magnitude, number)
  return output.writer.finish()
}

/** Digits of a number, arranged for the layout of a section. */
interface ArrangedNumber {
  /** Digits before the decimal separator. Empty for 0, because the placeholder determines whether that is shown. */
  readonly integer: string
  /** Digits after the decimal separator, without zeros at the end. */
  readonly decimals: string
  readonly exponent: number
  readonly fraction?: Fraction
}

const nothing: ArrangedNumber = { integer: '', decimals: '', exponent: 0 }

/** Whether only zeros of the number are shown. */
function isZero({ integer, decimals, fraction }: ArrangedNumber): boolean {
  return !/[1-9]/.test(integer + decimals) && !fraction?.numerator
}

function arrange(value: number, layout: NumberLayout): ArrangedNumber {
  if (!layout.hasPlaces) return nothing
  if (layout.fraction) return arrangeFraction(value * 10 ** layout.power, layout.fraction, layout.integerPlaces > 0)
  const exact = splitNumber(value)
  const isShifted = layout.power !== 0 && value !== 0
  const number = isShifted ? { ...exact, point: exact.point + layout.power } : exact
  if (layout.hasExponent) return arrangeExponent(number, layout)
  const rounded = roundToPlaces(number, layout.decimalPlaces)
  return { integer: integerDigits(rounded), decimals: fractionDigits(rounded), exponent: 0 }
}

/** Arranges a number with an exponent, which is a multiple of the number of places before the decimal separator. */
function arrangeExponent(number: DecimalDigits, { integerPlaces, decimalPlaces }: NumberLayout): ArrangedNumber {
  const { digits, point } = number
  const exponentAt = (digitCount: number): number =>
    integerPlaces === 0 ? digitCount : Math.floor((digitCount - 1) / integerPlaces) * integerPlaces
  const exact = digits === '' ? 0 : exponentAt(point)
  const rounded = roundToPlaces({ digits, point: point - exact }, decimalPlaces)
  // Rounding can add a digit: 9.99 becomes 10.0.
  const exponent = digits === '' ? 0 : exponentAt(rounded.point + exact)
  const mantissa = { digits: rounded.digits, point: rounded.point + exact - exponent }
  return { integer: integerDigits(mantissa), decimals: fractionDigits(mantissa), exponent }
}

function arrangeFraction(value: number, token: FractionToken, showsInteger: boolean): ArrangedNumber {
  const whole = Math.floor(value)
  const fraction = computeFractions(token, value - whole, whole, showsInteger)
  const integer = whole < 1e15 ? String(fraction.integer) : integerDigits(splitNumber(value))
  // An integer part of 0 is shown only if there is no fraction.
  return { integer: integer === '0' && fraction.denominator > 0 ? '' : integer, decimals: '', exponent: 0, fraction }
}

class NumberOutput {
  readonly writer: RunWriter
  private readonly numerals: Numerals | undefined
  /** Whether a digit of the current number has been written. All following places show a digit then. */
  private hasDigit = false
  private readonly section: NumberFormatSection
  private readonly layout: NumberLayout
  private readonly context: FormatContext

  constructor(section: NumberFormatSection, layout: NumberLayout, context: FormatContext) {
    this.section = section
    this.layout = layout
    this.context = context
    this.writer = new RunWriter(section.color)
    this.numerals = section.numerals(context)
  }

  write(value: number, number: ArrangedNumber): void {
    const { writer, layout, context } = this
    let part: 'integer' | 'decimals' | 'exponent' = 'integer'
    /** Number of placeholders that have been written in the current part. */
    let placeholderCount = 0
    for (const token of this.section.tokens) {
      switch (token.kind) {
        case TokenKind.Placeholder:
          if (part === 'integer')
            this.writePlace(token.value, placeholderCount, layout.integerPlaces, number.integer, layout.isGrouped)
          else if (part === 'decimals') this.writeDecimal(token.value, placeholderCount, number.decimals)
          else this.writePlace(token.value, placeholderCount, layout.exponentPlaces, String(Math.abs(number.exponent)))
          placeholderCount++
          break
        case TokenKind.DecimalPoint:
          // Digits before the point are shown even if there are no placeholders for them.
          if (placeholderCount === 0) this.writeDigits(number.integer)
          writer.add(context.locale.decimalSeparator)
          part = 'decimals'
          placeholderCount = 0
          break
        case TokenKind.Exponent:
          writer.add(number.exponent < 0 ? 'E-' : token.value === 'E+' ? 'E+' : 'E')
          part = 'exponent'
          placeholderCount = 0
          this.hasDigit = false
          break
        case TokenKind.Fraction:
          this.writeFraction(token, number.fraction!)
          break
        case TokenKind.General:
          this.writeGeneral(layout.power === 0 ? value : value * 10 ** layout.power)
          break
        default:
          writer.addFixed(token, context.isWithoutWidth)
      }
    }
  }

  private writeDigits(digits: string, mark?: RunMark): void {
    this.writer.add(this.numerals && !mark ? replaceDigits(digits, this.numerals) : digits, mark)
    if (!mark && digits !== '') this.hasDigit = true
  }

  /**
   * Writes one of `count` placeholders for a whole number, which is aligned to the right. If there are more digits than
   * placeholders, the first placeholder shows all additional ones.
   */
  private writePlace(placeholder: string, index: number, count: number, digits: string, isGrouped = false): void {
    const following = count - index - 1
    const first = index === 0 ? Math.max(digits.length - 1, following) : following
    for (let position = first; position >= following; position--) {
      const digit = digits[digits.length - 1 - position]
      const isShown = digit !== undefined || placeholder === '0' || this.hasDigit
      if (!isShown && placeholder === '#') continue
      const mark = isShown ? undefined : 'skip'
      this.writeDigits(digit ?? '0', mark)
      if (isGrouped && isGroupEnd(position, this.context.locale)) {
        this.writer.add(this.context.locale.groupSeparator, mark)
      }
    }
  }

  private writeDecimal(placeholder: string, index: number, digits: string): void {
    if (index < digits.length || index < this.layout.forcedDecimals) this.writeDigits(digits[index] ?? '0')
    else if (placeholder === '?') this.writeDigits('0', 'skip')
  }

  /** Writes a fraction. The numerator is aligned to the right of its placeholders, the denominator to the left. */
  private writeFraction(token: FractionToken, fraction: Fraction): void {
    const { numerator, slash, denominator, fixedDenominator } = token
    this.hasDigit = false
    if (fraction.denominator === 0) {
      this.writeDigits((numerator + slash + denominator).replaceAll('#', '').replaceAll('?', '0'), 'skip')
      return
    }
    const digits = String(fraction.numerator)
    for (const [index, placeholder] of Array.from(numerator).entries()) {
      this.writePlace(placeholder, index, numerator.length, digits)
    }
    this.writer.add(slash)
    const forcedDigits = denominator.replace(/[^0]/g, '').length
    const shown =
      fixedDenominator === undefined ? String(fraction.denominator).padStart(forcedDigits, '0') : denominator
    this.writeDigits(shown)
    if (denominator.endsWith('?')) this.writeDigits('0'.repeat(Math.max(0, denominator.length - shown.length)), 'skip')
  }

  private writeGeneral(value: number): void {
    const text = GeneralFormatter.format(value, this.context.locale, this.context.digits)
    const { numerals } = this
    const isCounted = numerals !== undefined && !text.includes('E')
    this.writeDigits(isCounted ? text.replace(/^\d+/, integer => countInNumerals(integer, numerals)) : text)
  }
}
