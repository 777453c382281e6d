/** Checks of format sections. They determine once what a section shows, so that formatting a value is fast. */
import { appendLiteral, type DateToken, type FormatToken, type FractionToken, TokenKind } from './format-tokens'

/** Arrangement of a number's digits in the placeholders. */
export interface NumberLayout {
  /** Whether there are placeholders. False if only "General" or fixed text is shown. */
  readonly hasPlaces: boolean
  /** Number of placeholders before the decimal separator. */
  readonly integerPlaces: number
  readonly decimalPlaces: number
  /** Number of decimal places that are shown even if only zeros are left. */
  readonly forcedDecimals: number
  readonly hasExponent: boolean
  readonly exponentPlaces: number
  readonly isGrouped: boolean
  /** Power of ten by which the value is multiplied: 2 for each "%", and -3 for each dividing comma. */
  readonly power: number
  readonly fraction?: FractionToken
}

export interface DateLayout {
  /** Whether a year, month, day, weekday or era is shown. */
  readonly showsDay: boolean
  /** Whether hours, minutes or seconds are shown. */
  readonly showsTime: boolean
  /** Whether the day is shown as a number. Many languages use a different form of the month beside it. */
  readonly hasDayNumber: boolean
  readonly hasTwelveHours: boolean
  readonly isHijri: boolean
  /** Unit to which the value is rounded, in milliseconds. */
  readonly precision: number
}

interface SectionLayout {
  /** Tokens of the section. Those that have no meaning in this kind of section have become literals. */
  readonly tokens: readonly FormatToken[]
  readonly number?: NumberLayout
  readonly date?: DateLayout
  readonly isText: boolean
}

const dayKinds: ReadonlySet<TokenKind> = new Set([
  TokenKind.Year,
  TokenKind.Month,
  TokenKind.Day,
  TokenKind.Weekday,
  TokenKind.Era,
  TokenKind.YearOfEra,
  TokenKind.BuddhistYear,
])
const timeKinds: ReadonlySet<TokenKind> = new Set([TokenKind.Hour, TokenKind.Minute, TokenKind.Second])
const clockKinds: ReadonlySet<TokenKind | undefined> = new Set([...timeKinds, TokenKind.MonthOrMinute])
const dateKinds: ReadonlySet<TokenKind> = new Set([
  ...dayKinds,
  ...timeKinds,
  TokenKind.MonthOrMinute,
  TokenKind.Designator,
])
const numberKinds = new Set<TokenKind>([TokenKind.Placeholder, TokenKind.Fraction, TokenKind.Exponent])

function isOfDate(token: FormatToken): boolean {
  return dateKinds.has(token.kind)
}

/** Returns the layout of a section, or undefined if the tokens can't be in the same section. */
export function checkSection(sectionTokens: readonly FormatToken[]): SectionLayout | undefined {
  const isDate = sectionTokens.some(isOfDate)
  const tokens = isDate ? checkSecondFractions(sectionTokens) : sectionTokens
  const isNumber = tokens.some(({ kind }) => numberKinds.has(kind))
  const isText = tokens.some(({ kind }) => kind === TokenKind.CellText)
  const isGeneral = tokens.some(({ kind }) => kind === TokenKind.General)
  if (Number(isDate) + Number(isNumber) + Number(isText) + Number(isGeneral) > 1) return undefined
  if (isDate) return { ...checkDate(tokens), isText }
  // A section that has only a colour or a condition shows the value as "General".
  const isBare = tokens.length > 0 && tokens.every(({ kind }) => kind === TokenKind.Bracket)
  if (isBare) return checkSection([...tokens, { kind: TokenKind.General }])
  return isOneNumber(tokens) ? { ...checkNumber(tokens), isText } : undefined
}

/**
 * Whether the section shows a single number, with at most one exponent, or with one fraction at its end. Neither a
 * decimal point nor an exponent can come before a fraction.
 */
function isOneNumber(tokens: readonly FormatToken[]): boolean {
  const kinds = tokens.map(({ kind }) => kind)
  const exponent = kinds.indexOf(TokenKind.Exponent)
  const fraction = kinds.indexOf(TokenKind.Fraction)
  if (fraction < 0) return kinds.lastIndexOf(TokenKind.Exponent) === exponent
  const isLast = kinds.findLastIndex(kind => numberKinds.has(kind)) === fraction
  return isLast && exponent < 0 && kinds.lastIndexOf(TokenKind.DecimalPoint, fraction) < 0
}

/** Converts a point and zeros after a part of the time to a fraction of a second. */
function checkSecondFractions(tokens: readonly FormatToken[]): FormatToken[] {
  const checked: FormatToken[] = []
  for (let i = 0; i < tokens.length; i++) {
    const token = tokens[i]!
    let end = i + 1
    while (isZero(tokens[end])) end++
    if (token.kind === TokenKind.DecimalPoint && end > i + 1 && clockKinds.has(checked.at(-1)?.kind)) {
      checked.push({ kind: TokenKind.SecondFraction, value: end - i - 1 })
      i = end - 1
    } else checked.push(token)
  }
  return checked
}

function isZero(token: FormatToken | undefined): boolean {
  return token?.kind === TokenKind.Placeholder && token.value === '0'
}

function checkDate(sectionTokens: readonly FormatToken[]): Pick<SectionLayout, 'tokens' | 'date'> {
  const letters = sectionTokens.filter(isOfDate)
  const isMinute = (token: DateToken): boolean => {
    const index = letters.indexOf(token)
    const isBesideTime = letters[index - 1]?.kind === TokenKind.Hour || letters[index + 1]?.kind === TokenKind.Second
    return token.value <= 2 && isBesideTime
  }

  const tokens: FormatToken[] = []
  for (const token of sectionTokens) {
    if (token.kind === TokenKind.MonthOrMinute) {
      tokens.push({ kind: isMinute(token) ? TokenKind.Minute : TokenKind.Month, value: token.value })
    } else if (token.kind === TokenKind.DecimalPoint || token.kind === TokenKind.Comma) {
      appendLiteral(tokens, token.value)
    } else if (token.kind === TokenKind.Percent) appendLiteral(tokens, '%')
    else if (token.kind === TokenKind.Literal) appendLiteral(tokens, token.value)
    else tokens.push(token)
  }

  let precision = tokens.some(token => timeKinds.has(token.kind)) ? 1000 : 1
  for (const token of tokens) {
    if (token.kind === TokenKind.SecondFraction) precision = 10 ** Math.max(0, 3 - token.value)
  }
  return {
    tokens,
    date: {
      showsDay: tokens.some(token => dayKinds.has(token.kind)),
      showsTime: tokens.some(token => timeKinds.has(token.kind)),
      hasDayNumber: tokens.some(token => token.kind === TokenKind.Day && token.value <= 2),
      hasTwelveHours: tokens.some(token => token.kind === TokenKind.Designator),
      isHijri: tokens.some(token => token.kind === TokenKind.Calendar && token.value === 2),
      precision,
    },
  }
}

/** Returns the layout of a number. Points and commas that have no meaning become literals. */
function checkNumber(sectionTokens: readonly FormatToken[]): Pick<SectionLayout, 'tokens' | 'number'> {
  const isPlace = (index: number): boolean => sectionTokens[index]?.kind === TokenKind.Placeholder
  const exponent = sectionTokens.findIndex(token => token.kind === TokenKind.Exponent)
  const numberEnd = exponent < 0 ? sectionTokens.length : exponent
  const point = sectionTokens.findIndex(
    ({ kind }, index) =>
      kind === TokenKind.DecimalPoint &&
      index < numberEnd &&
      (isPlace(index + 1) || isBehindPlace(sectionTokens, index)),
  )
  const integerEnd = point < 0 ? numberEnd : point
  const firstPlace = sectionTokens.findIndex((_, index) => isPlace(index))
  const lastIntegerPlace = sectionTokens.findLastIndex((_, index) => index < integerEnd && isPlace(index))
  const isGrouping = (index: number): boolean => index > firstPlace && index < lastIntegerPlace

  const tokens: FormatToken[] = []
  let isGrouped = false
  let power = 0
  for (const [index, token] of sectionTokens.entries()) {
    let literal: string | undefined
    if (token.kind === TokenKind.Literal) literal = token.value
    else if (token.kind === TokenKind.DateSeparator) literal = '/'
    else if (token.kind === TokenKind.DecimalPoint && index !== point) literal = token.value
    else if (token.kind === TokenKind.Percent) power += 2
    else if (token.kind === TokenKind.Comma) {
      // A space groups digits in many countries, but after the digits it is only a space.
      const isDividing = token.value.trim() !== '' && index < numberEnd && isBehindPlace(sectionTokens, index)
      if (isGrouping(index)) isGrouped = true
      else if (isDividing) power -= 3
      else literal = token.value
    }
    if (literal === undefined) tokens.push(token)
    else appendLiteral(tokens, literal)
  }

  const placesBetween = (start: number, end: number) =>
    sectionTokens.slice(start, end).filter(token => token.kind === TokenKind.Placeholder)
  const decimals = placesBetween(integerEnd, numberEnd)
  const fraction = sectionTokens.find(token => token.kind === TokenKind.Fraction)
  return {
    tokens,
    number: {
      hasPlaces: firstPlace >= 0 || fraction !== undefined,
      integerPlaces: placesBetween(0, integerEnd).length,
      decimalPlaces: decimals.length,
      forcedDecimals: decimals.findLastIndex(isZero) + 1,
      hasExponent: exponent >= 0,
      exponentPlaces: placesBetween(numberEnd, sectionTokens.length).length,
      isGrouped,
      power,
      ...(fraction && { fraction }),
    },
  }
}

/** Whether there are only commas between this token and the last placeholder before it. */
function isBehindPlace(tokens: readonly FormatToken[], index: number): boolean {
  const before = tokens.findLast((token, i) => i < index && token.kind !== TokenKind.Comma)
  return before?.kind === TokenKind.Placeholder
}
