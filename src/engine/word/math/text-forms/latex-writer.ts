/*
 * Writes the content of a formula as pieces of LaTeX by walking its objects recursively. Each slot
 * goes through writeLatex, which turns runs into escaped text and hands objects to partsOf; that
 * picks a command by the type of the properties and comes back to writeLatex for the arguments.
 * The helpers for groups, operands and bases decide where braces are needed, also in view of
 * tracked changes that may later remove a piece. The output relies on how the parser reads empty
 * braces, row breaks and scripts, so the two have to change together.
 */
import { isTextRun } from '../../text/cursor/content-pos'
import type { CTextRun } from '../../text/run/text-run'
import { LimitLocation, MathKind } from '../math-kinds'
import type { CMathObject } from '../objects/math-object'
import { matrixColumnCount } from '../objects/matrix-columns'
import {
  CMathAccentProps,
  CMathBarProps,
  CMathFenceProps,
  CMathFractionProps,
  CMathGroupCharProps,
  CMathLimitProps,
  CMathMatrixProps,
  CMathNaryProps,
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
import type { CMathSlot } from '../slot/math-slot'
import { isObject } from '../slot/slot-layout'
import { MathStyle } from '../text/math-letter-styles'
import { mathPropsOf } from '../text/math-run-props'
import { boxFlagsOf, phantomFlags } from './box-forms'
import { commandInText, commandOfSign, doubleBar } from './latex-commands'
import { characterOf, piecesOfElements, textOfPieces, type CLinearTextPiece } from './linear-text'
import { isTracked, piecesOfParts, type WrittenPart } from './structure-marks'
import { noBase } from './syntax-nodes'
import { isFunctionName, takesLimits } from './tables/function-names'
import { isStackSign, sideOfGroupSign, tokenKindOf } from './token-kinds'

type Pieces = readonly CLinearTextPiece[]

/** Writes a formula as LaTeX that reads back unchanged. Each piece keeps its formatting. */
export function writeLatex(slot: CMathSlot, inRow = false): Pieces {
  const pieces = slot.content.flatMap((item): Pieces => {
    if (isObject(item)) return piecesOfParts(item, partsOf(item))
    if (!isTextRun(item)) return []
    return piecesOfElements(item).map(piece =>
      piece.object ? piece : { ...piece, text: writeText(piece.text, item, inRow) },
    )
  })
  // A blank separates a command from a letter after it.
  return pieces.map((piece, i) => {
    // Without the blank, a piece "\alpha" and a following piece "x" would be read as the one
    // command "\alphax".
    const runsOn = /\\[A-Za-z]+$/.test(piece.text) && canFollow(pieces, i + 1, /^[A-Za-z]/)
    return runsOn ? { ...piece, text: `${piece.text} ` } : piece
  })
}

/**
 * Whether text that begins with `start` is at an index, or can be there after a review has removed what is before it.
 */
function canFollow(pieces: Pieces, index: number, start: RegExp): boolean {
  // Goes past tracked pieces and stops at the first one that has no review information. For
  // "\alpha", a tracked "1" and "x", the result is true, because removing the "1" would join the
  // command to the letter.
  for (let i = index; i < pieces.length; i++) {
    const { text, style } = pieces[i]!
    if (start.test(text)) return true
    if (!style?.reviewInfo) return false
  }
  return false
}

/** Writes text of a run. */
function writeText(content: string, run: CTextRun, inRow: boolean): string {
  const { nor, sty } = mathPropsOf(run)
  const characters = Array.from(content)
  if (nor) return `\\text{${characters.map(ordinaryText).join('')}}`
  const written = characters.map(character => {
    // In a row of an equation array "&" is an alignment mark and stays bare. Elsewhere it is a
    // character and is escaped below.
    if (inRow && character === '&') return character
    return commandInText(character) ?? (isMark(character) ? `\\${character}` : character)
  })
  // Only a letter can extend a command, so a blank is put between "\alpha" and "x" but not between
  // "\alpha" and "2". The end of the run is left to writeLatex, which sees the next piece.
  const text = written
    .map((part, i) => (endsInCommand(part) && /^[A-Za-z]/.test(written[i + 1] ?? '') ? `${part} ` : part))
    .join('')
  // The test is on the written text, so the letters of a command count too, while a run of digits
  // or operators needs no font command.
  const isUpright = sty === MathStyle.Plain && /[A-Za-z]/.test(text) && !text.includes('&')
  return isUpright ? `\\mathrm{${text}}` : text
}

/**
 * The parser removes the same backslashes when it reads the text command.
 */
function ordinaryText(character: string): string {
  return /^[{}_^&#%$~\\]$/.test(character) ? `\\${character}` : character
}

const endsInCommand = (text: string): boolean => /^\\[A-Za-z]+$/.test(text)

/**
 * Characters that the parser would act on if they were bare. A blank would be skipped and an
 * accent would attach to the element before it. The vertical tab is exempt from the blanks.
 */
const isMark = (character: string): boolean =>
  /^([{}_^&#%$~'ⓜ]|[^\S\v])$/.test(character) || tokenKindOf(character) === 'accent'

const group = (slot: CMathSlot | undefined): Pieces => inBraces(slot ? writeLatex(slot) : [])

const inBraces = (pieces: Pieces): Pieces => [{ text: '{' }, ...pieces, { text: '}' }]

/**
 * Returns the single item that isn't empty, or undefined if there are none or several.
 */
const only = (slot: CMathSlot | undefined) => {
  const items = slot?.content.filter(item => !item.isEmpty()) ?? []
  return items.length === 1 ? items[0] : undefined
}

/** Writes an operand. A single letter or digit has no braces. */
function operand(slot: CMathSlot | undefined): Pieces {
  const pieces = slot ? writeLatex(slot) : []
  // A tracked character gets braces even if it is alone. Once it was removed, the command would
  // otherwise take the next character as its operand.
  return /^[A-Za-z\d]$/.test(textOfPieces(pieces)) && !isTracked([pieces]) ? pieces : group(slot)
}

/**
 * Writes the base of scripts or limits. Only a letter has no braces, because a digit would be part of the number before
 * it.
 */
function base(slot: CMathSlot | undefined): Pieces {
  const pieces = slot ? writeLatex(slot) : []
  return /^[A-Za-z]$/.test(textOfPieces(pieces)) && !isTracked([pieces]) ? pieces : group(slot)
}

/** Writes the base of scripts. Empty braces mean that they have none, so a base to be filled in has two pairs. */
function scriptBase(slot: CMathSlot | undefined): WrittenPart {
  // The marker for a missing base arrives in braces and becomes "{}", while an empty slot arrives
  // as "{}" and becomes "{{}}". A tracked base gets a second pair in advance, so that removing its
  // content leaves "{{}}", an empty base, and not a missing one.
  const pieces = base(slot)
  if (isTracked([pieces])) return inBraces(pieces)
  const text = textOfPieces(pieces)
  return text === `{${noBase}}` ? '{}' : text === '{}' ? '{{}}' : pieces
}

function partsOf(object: CMathObject): readonly WrittenPart[] {
  const { props, arguments: slots } = object
  const [first, second, third] = slots
  if (props instanceof CMathFractionProps) {
    const { kind = FractionKind.Bar } = props
    // "\atop" takes everything in its group as its two parts, so the braces keep the neighbours
    // out of the fraction.
    if (kind === FractionKind.NoBar) return ['{', ...content(first), '\\atop ', ...content(second), '}']
    return [kind === FractionKind.Bar ? '\\frac' : '\\sfrac', group(first), group(second)]
  }
  if (props instanceof CMathScriptsProps) {
    return [scriptBase(first), props.kind === ScriptKind.Super ? '^' : '_', operand(second)]
  }
  if (props instanceof CMathSubSupProps) {
    // A group with scripts alone applies them to the element after it, so the base is written
    // last: "{_6^{14}}C".
    if (props.kind === SubSupKind.Pre) return ['{_', operand(second), '^', operand(third), '}', operand(first)]
    const written = scriptBase(first)
    const scripts = [written, '_', operand(second), '^', operand(third)]
    // Outside of braces, two scripts without a base would belong to the next letter.
    return written === '{}' ? ['{', ...scripts, '}'] : scripts
  }
  if (props instanceof CMathLimitProps) {
    return [base(first), props.kind === LimitKind.Upper ? '\\above' : '\\below', group(second)]
  }
  if (object.kind === MathKind.Function) return [...nameParts(first), group(second)]
  if (props instanceof CMathNaryProps) return naryParts(slots, props)
  if (props instanceof CMathRootProps) {
    // The radicand is the second slot whether or not there is a degree.
    const degree = props.kind === RadicalKind.WithDegree ? ['[', ...content(first), ']'] : []
    return ['\\sqrt', ...degree, group(second)]
  }
  if (props instanceof CMathFenceProps) return delimiterParts(slots, props)
  if (props instanceof CMathMatrixProps) return matrixParts(slots, props)
  if (object.kind === MathKind.EquationArray) {
    // The second argument of writeLatex keeps "&" unescaped in these rows.
    const rows = slots.flatMap((row, i) => [i > 0 ? '\\\\' : '', writeLatex(row, true)])
    // Without the final row break, an empty last row would be lost.
    return ['\\array{', ...rows, slots.at(-1)?.isEmpty() || isTracked(content(slots.at(-1))) ? '\\\\}' : '}']
  }
  if (props instanceof CMathGroupCharProps) {
    const { sign, side = MathSide.Bottom } = props
    const character = characterOf(sign, 0x23df)
    const isUsual = sideOfGroupSign(character) === (side === MathSide.Top ? 'top' : 'bottom')
    if (isUsual) return [groupCommand(character), group(first)]
    // On its unusual side the sign is written as a base, with the content as its limit. If the
    // sign is at the top, the content is below it, hence "\below"; readLimit reverses this.
    const parts = [groupCommand(character), side === MathSide.Top ? '\\below' : '\\above', group(first)]
    return isStackSign(character) ? ['{', ...parts, '}'] : parts
  }
  if (props instanceof CMathAccentProps) {
    const sign = characterOf(props.sign, 0x302)
    // The parser turns the two nested bars back into one accent.
    if (sign === doubleBar) return ['\\bar{\\bar', group(first), '}']
    const command = commandOfSign(sign)
    // An accent without a command is written as its character after the group, where the parser
    // attaches it to the element before.
    return command ? [command, group(first)] : [group(first), sign]
  }
  if (props instanceof CMathBarProps) return [props.side === MathSide.Top ? '\\overline' : '\\underline', group(first)]
  return boxParts(object)
}

const content = (slot: CMathSlot | undefined): readonly WrittenPart[] => (slot ? [writeLatex(slot)] : [])

/**
 * Returns the command for a brace or similar character. The two lines have special commands, because the usual ones
 * have a different meaning.
 */
function groupCommand(sign: string): string {
  if (sign === '¯') return '\\overbar'
  return sign === '▁' ? '\\underbar' : (commandOfSign(sign) ?? sign)
}

/** Writes the name of a function. Well-known names are commands. */
function nameParts(slot: CMathSlot | undefined): readonly WrittenPart[] {
  const item = only(slot)
  const scripted = item && isObject(item) ? item : undefined
  // If the slot holds a single object, the name is looked for in its first argument, because
  // "\lim_x" is stored as a limit whose base is the name. Unknown or tracked names, and objects
  // other than those handled below, go on to "\operatorname".
  const name = (scripted?.arguments[0] ?? slot)?.toLinearText() ?? ''
  if (isFunctionName(name) && !isTracked(content(slot))) {
    const [, first, second] = scripted?.arguments ?? []
    const style = scripted ? undefined : item && isTextRun(item) ? item : undefined
    const command: WrittenPart = [{ text: `\\${name}`, style }]
    if (!scripted) return [command]
    const { props } = scripted
    // A keyword is written only where the placement differs from what the parser assumes for the
    // name. With both scripts none is needed, since the parser makes ordinary scripts of the pair
    // in either case.
    const limits = takesLimits(name)
    if (props instanceof CMathLimitProps) {
      return [command, limits ? '' : '\\limits', props.kind === LimitKind.Upper ? '^' : '_', operand(first)]
    }
    if (props instanceof CMathScriptsProps) {
      return [command, limits ? '\\nolimits' : '', props.kind === ScriptKind.Super ? '^' : '_', operand(first)]
    }
    if (props instanceof CMathSubSupProps && props.kind !== SubSupKind.Pre) {
      return [command, '_', operand(first), '^', operand(second)]
    }
  }
  // "\operatorname" makes the name upright, so "\mathrm" is left out.
  return [
    '\\operatorname',
    group(slot).map(piece => ({ ...piece, text: piece.text.replace(/^\\mathrm\{(.*)\}$/, '$1') })),
  ]
}

function naryParts(
  [lower, upper, body]: readonly CMathSlot[],
  props: Readonly<CMathNaryProps>,
): readonly WrittenPart[] {
  const sign = characterOf(props.sign, 0x222b)
  const isIntegral = '∫∬∭⨌∮∯∰∱∲∳'.includes(sign)
  const { limits } = props
  // Integrals usually have their limits beside the sign, other operators above and below. A sum
  // with limits beside it compares true with false, is not usual and gets "\nolimits"; an integral
  // with limits above and below gets "\limits".
  const isUsual = limits === undefined || (limits === LimitLocation.Beside) === isIntegral
  return [
    commandOfSign(sign) ?? '\\int',
    isUsual ? '' : isIntegral ? '\\limits' : '\\nolimits',
    ...(props.hidesLower ? [] : ['_', operand(lower)]),
    ...(props.hidesUpper ? [] : ['^', operand(upper)]),
    group(body),
  ]
}

function bracket(code: number | undefined, usual: number): string {
  const sign = characterOf(code, usual)
  // This has to come first, because includes is true for an empty string. The parser reads "."
  // back as no bracket.
  if (sign === '') return '.'
  if ('()[]|/'.includes(sign)) return sign
  // Bare braces would form a group, so they are escaped. The blank after other signs keeps a
  // command apart from a letter that follows.
  return '{}'.includes(sign) ? `\\${sign}` : `${commandOfSign(sign) ?? sign} `
}

function delimiterParts(slots: readonly CMathSlot[], props: Readonly<CMathFenceProps>): readonly WrittenPart[] {
  const [begin, end] = [bracket(props.begin, 0x28), bracket(props.end, 0x29)]
  // A fraction without a bar that stands alone in round brackets is written as a binomial.
  const binomial = slots.length === 1 && begin === '(' && end === ')' ? only(slots[0]) : undefined
  if (binomial && isObject(binomial) && binomial.props instanceof CMathFractionProps) {
    const [upper, lower] = binomial.arguments
    if (binomial.props.kind === FractionKind.NoBar) return ['\\binom', group(upper), group(lower)]
  }
  const between =
    props.separator === undefined || props.separator === 0x7c ? '\\mid ' : `\\middle${bracket(props.separator, 0x7c)}`
  return ['\\left', begin, ...slots.flatMap((slot, i) => [i > 0 ? between : '', writeLatex(slot)]), '\\right', end]
}

function matrixParts(cells: readonly CMathSlot[], props: Readonly<CMathMatrixProps>): readonly WrittenPart[] {
  const count = matrixColumnCount(props, cells.length)
  // With two columns, the cells 0 to 3 are preceded by nothing, "&", a row break and "&".
  const between = (i: number): string => (i === 0 ? '' : i % count === 0 ? '\\\\' : '&')
  // The row break before "\end" is dropped by the parser, but without it an empty last row would
  // be dropped in its place.
  return ['\\begin{matrix}', ...cells.flatMap((cell, i) => [between(i), writeLatex(cell)]), '\\\\\\end{matrix}']
}

function boxParts(object: CMathObject): readonly WrittenPart[] {
  const [base] = object.arguments
  const flags = boxFlagsOf(object)
  const option = flags === 0 ? '' : `[${flags}]`
  if (object.kind === MathKind.BorderBox) return [`\\rect${option}`, group(base)]
  if (object.kind === MathKind.Box) return [`\\box${option}`, group(base)]
  // Flags equal to the preset of a phantom command select that command; other combinations are
  // written as a number in brackets.
  const sign = Object.keys(phantomFlags).find(candidate => phantomFlags[candidate] === flags)
  return sign ? [commandOfSign(sign) ?? sign, group(base)] : [`\\phantom[${flags}]`, group(base)]
}
