/*
 * Writes the objects of a formula in one line. `partsOfObject` picks a function by the class of an
 * object's properties. That function takes the slots by position, lets the `SlotWriter` write them
 * and puts signs between them. The result stays a list of parts because a written slot can consist
 * of pieces with formatting. Parts are joined to plain text only to decide which marks are needed.
 * Usual forms are written briefly, and unusual ones get additional marks.
 */
import { isTextRun } from '../../text/cursor/content-pos'
import { LimitLocation } from '../math-kinds'
import type { CMathObject } from '../objects/math-object'
import { matrixColumnCount } from '../objects/matrix-columns'
import {
  CMathAccentProps,
  CMathBarProps,
  CMathBorderBoxProps,
  CMathBoxProps,
  CMathEquationArrayProps,
  CMathFenceProps,
  CMathFractionProps,
  CMathFunctionProps,
  CMathGroupCharProps,
  CMathLimitProps,
  CMathMatrixProps,
  CMathNaryProps,
  CMathPhantomProps,
  CMathRootProps,
  CMathScriptsProps,
  CMathSubSupProps,
  FractionKind,
  LimitKind,
  MathSide,
  RadicalKind,
  ScriptKind,
  SubSupKind,
} from '../objects/object-props'
import { applySign } from '../text/math-elements'
import { boxFlagsOf, phantomFlags } from './box-forms'
import { characterOf, textOfPieces } from './linear-text'
import type { SlotWriter } from './slot-text'
import { isTracked, type WrittenPart } from './structure-marks'
import { isBracket, limitsBeside, sideOfGroupSign, tokenKindOf } from './token-kinds'

type Parts = readonly WrittenPart[]
/**
 * Abstract, so that any class of properties fits. It is only used with `instanceof`, never to
 * create an object.
 */
type Kind<Props> = abstract new (...args: never[]) => Props
type ObjectText<Props> = (object: CMathObject, props: Readonly<Props>, write: SlotWriter, isFollowed: boolean) => Parts

const textOfPart = (part: WrittenPart): string => (typeof part === 'string' ? part : textOfPieces(part))
/**
 * After such a character, a bar closes. After an operator or at the start, it would open.
 */
const endsOperand = (text: string): boolean => ['letter', 'digit', 'close'].includes(tokenKindOf(text.slice(-1)))

/**
 * Each kind has a sign of its own, so that the text still tells them apart.
 */
const fractionSigns = {
  [FractionKind.Bar]: '/',
  [FractionKind.Skewed]: '⁄',
  [FractionKind.Linear]: '∕',
  [FractionKind.NoBar]: '¦',
} as const

const integrals = '∫∬∭⨌∮∯∰∱∲∳'

/** Functions that write the objects, each with the class of the properties that its objects have. */
const texts: readonly (readonly [Kind<unknown>, ObjectText<never>])[] = [
  text(CMathFractionProps, ({ arguments: [numerator, denominator] }, { kind = FractionKind.Bar }, write) => [
    write.operand(numerator),
    fractionSigns[kind],
    write.operand(denominator),
  ]),
  text(CMathScriptsProps, ({ arguments: [base, script] }, { kind }, write) => {
    // Primes are written directly behind the base, without "^". A subscript never has this short
    // form.
    const primes = kind === ScriptKind.Super ? write.primes(script) : undefined
    const written = primes ? [primes] : [kind === ScriptKind.Super ? '^' : '_', write.operand(script)]
    return [write.base(base, 'word'), ...written]
  }),
  text(CMathSubSupProps, ({ arguments: [base, lower, upper] }, { kind }, write) => {
    const written = write.base(base, 'word')
    const subscript = ['_', write.operand(lower)]
    // Scripts before the base are in parentheses, as in "(_a^b)x", so that they aren't attached to
    // whatever precedes the object.
    if (kind === SubSupKind.Pre) return ['(', ...subscript, '^', write.operand(upper), ')', written]
    const primes = write.primes(upper)
    // Primes come before the subscript, directly behind the base.
    return primes ? [written, primes, ...subscript] : [written, ...subscript, '^', write.operand(upper)]
  }),
  text(CMathMatrixProps, matrixText),
  text(CMathEquationArrayProps, ({ arguments: rows }, _props, write) => [
    '█(',
    ...rows.flatMap((row, i) => [i > 0 ? '@' : '', write.content(row, true)]),
    ')',
  ]),
  text(CMathLimitProps, ({ arguments: [base, limit] }, { kind }, write) => {
    const written = write.base(base, 'word')
    return [written, kind === LimitKind.Upper ? '┴' : '┬', write.operand(limit, 'word')]
  }),
  text(CMathFunctionProps, ({ arguments: [name, argument] }, _props, write) => [
    write.name(name),
    applySign,
    write.base(argument),
  ]),
  text(CMathNaryProps, naryText),
  text(CMathRootProps, ({ arguments: [degree, base] }, { kind }, write) => {
    // The degree isn't written, even if its slot has content.
    if (kind !== RadicalKind.WithDegree) return ['√', write.operand(base, 'sign')]
    // Writing every degree twice would double the time with each root that is the degree of another one.
    const usual = degree?.content.every(item => isTextRun(item) && !item.reviewInfo)
      ? { 3: '∛', 4: '∜' }[degree.toLinearText()]
      : undefined
    // A degree of 3 gives "∛" and the base. A degree of 5, or one with tracked changes, which a
    // single sign couldn't show, is written out as in "√(5&x)".
    return usual ? [usual, write.operand(base, 'sign')] : ['√(', write.content(degree), '&', write.content(base), ')']
  }),
  text(CMathFenceProps, delimiterText),
  text(CMathGroupCharProps, ({ arguments: [base] }, { sign: code, side = MathSide.Bottom }, write) => {
    // Without a sign in the properties, it is the brace below.
    const sign = characterOf(code, 0x23df)
    // The two braces have a natural side. There they need no mark, but on the opposite side, or
    // with another sign, "┬" or "┴" tells the place.
    const isUsual = '⏞⏟'.includes(sign) && (sideOfGroupSign(sign) === 'top') === (side === MathSide.Top)
    return [sign, isUsual ? '' : side === MathSide.Top ? '┬' : '┴', write.operand(base, 'word')]
  }),
  text(CMathAccentProps, ({ arguments: [base] }, { sign }, write) => [
    write.operand(base, 'sign'),
    characterOf(sign, 0x302),
  ]),
  text(CMathBarProps, ({ arguments: [base] }, { side }, write) => [
    side === MathSide.Top ? '¯' : '▁',
    write.operand(base, 'word'),
  ]),
  text(CMathBorderBoxProps, (object, _props, write) => boxText('▭', object, write)),
  text(CMathBoxProps, (object, _props, write) => boxText('□', object, write)),
  text(CMathPhantomProps, (object, _props, write) => {
    const flags = boxFlagsOf(object)
    // A sign is used only if its flags are exactly those of the object. Other combinations are
    // written as a number after "⟡".
    const sign = Object.keys(phantomFlags).find(candidate => phantomFlags[candidate] === flags)
    return sign ? [sign, write.operand(object.arguments[0], 'sign')] : boxText('⟡', object, write)
  }),
]

/**
 * Ties the class to a function for the same properties while the types are still known. The list
 * then holds them as `never`, since its entries take different properties.
 */
function text<Props>(kind: Kind<Props>, write: ObjectText<Props>): readonly [Kind<unknown>, ObjectText<never>] {
  return [kind, write]
}

/**
 * Writes an object. `isFollowed` means that something follows the object, so that the text has to show where it ends.
 */
export function partsOfObject(object: CMathObject, write: SlotWriter, isFollowed: boolean): Parts {
  // The first class that matches is used, and `text` has ensured that its function fits the
  // properties, which justifies the cast below. For any other object, the contents of the slots
  // are written one after another. Only `naryText` uses `isFollowed`.
  const found = texts.find(([kind]) => object.props instanceof kind)?.[1]
  return found
    ? found(object, object.props as never, write, isFollowed)
    : object.arguments.map(slot => write.content(slot))
}

function boxText(sign: string, object: CMathObject, write: SlotWriter): Parts {
  const [base] = object.arguments
  const flags = boxFlagsOf(object)
  // Without flags the base follows the sign directly. Otherwise the flags come first as a decimal
  // number: 5 gives "▭(5&x)".
  return flags === 0 ? [sign, write.operand(base, 'sign')] : [sign, `(${flags}&`, write.content(base), ')']
}

function matrixText({ arguments: cells }: CMathObject, props: Readonly<CMathMatrixProps>, write: SlotWriter): Parts {
  const count = matrixColumnCount(props, cells.length)
  // Cells are stored row by row. With four cells and two columns, the result is "■(a&b@c&d)".
  const between = (i: number): string => (i === 0 ? '' : i % count === 0 ? '@' : '&')
  return ['■(', ...cells.flatMap((cell, i) => [between(i), write.content(cell)]), ')']
}

function naryText(
  { arguments: [lower, upper, body] }: CMathObject,
  { sign: code, limits, hidesLower, hidesUpper }: Readonly<CMathNaryProps>,
  write: SlotWriter,
  isFollowed: boolean,
): Parts {
  const sign = characterOf(code, 0x222b)
  // Only an unusual place of the limits needs a mark: those of integrals are beside the sign, those of others above and
  // below it.
  const isIntegral = integrals.includes(sign)
  // Decides between "┬" and "_" below, and between "┴" and "^" above.
  const isApart = limits === LimitLocation.UnderOver && isIntegral
  // If both limits are hidden, their place can't be seen, and the mark is left out.
  const isBeside = limits === LimitLocation.Beside && !isIntegral && !(hidesLower && hidesUpper)
  // Written once and used both for the result and for the tests on its text.
  const written = write.content(body)
  const text = textOfPart(written)
  const parts: WrittenPart[] = [isBeside ? `${sign}${limitsBeside}` : sign]
  // A hidden limit is left out together with its sign, whatever its slot contains.
  if (!hidesLower) parts.push(isApart ? '┬' : '_', write.operand(lower))
  if (!hidesUpper) parts.push(isApart ? '┴' : '^', write.operand(upper))
  // A body that begins with invisible brackets would otherwise be read as ending with them.
  if (isFollowed || text.startsWith('〖')) return [...parts, '▒〖', written, '〗']
  // Without a body and with nothing behind it, the sign and its limits are enough. A body "x"
  // gives "∑▒x", and "∑▒〖x〗" if something follows.
  return text === '' ? parts : [...parts, '▒', written]
}

function delimiterText(
  { arguments: slots }: CMathObject,
  { begin, end, separator }: Readonly<CMathFenceProps>,
  write: SlotWriter,
): Parts {
  const [open, close, between] = [characterOf(begin, 0x28), characterOf(end, 0x29), characterOf(separator, 0x7c)]
  // A bar between the slots is written as "│", so that it isn't mistaken for a bracket. Any other
  // separator follows "ⓜ", as in "(aⓜ,b)".
  const inside = slots.flatMap((slot, i) => [i === 0 ? '' : between === '|' ? '│' : `ⓜ${between}`, write.content(slot)])
  if (open === '' && close === '') return ['〖', ...inside, '〗']
  const text = inside.map(textOfPart).join('')
  // The same bar can open or close. Which one it is follows from the character before it.
  const isClear = open === close && !text.includes(open) && endsOperand(text) && !isTracked(inside)
  // A bracket stays plain only on its natural side: "]" on the left is written with "├".
  const isOpen = tokenKindOf(open) === 'open' || (tokenKindOf(open) === 'bar' && isClear)
  const isClose = tokenKindOf(close) === 'close' || (tokenKindOf(close) === 'bar' && isClear)
  return [isOpen ? open : sideText('├', open), ...inside, isClose ? close : sideText('┤', close)]
}

/** Writes one side of a delimiter with the mark that turns any character, or none, into a bracket. */
function sideText(mark: string, sign: string): string {
  // The blank takes the place of the character, so that the first one of the content isn't read as
  // the bracket.
  if (sign === '') return `${mark} `
  // A character that is no bracket needs the backslash: "a" on the left gives "├\a".
  return isBracket(sign) ? `${mark}${sign}` : `${mark}\\${sign}`
}
