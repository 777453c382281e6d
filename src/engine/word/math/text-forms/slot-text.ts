import { isTextRun } from '../../text/cursor/content-pos'
import { MathKind } from '../math-kinds'
import { registerMathText, registerSlotText } from '../math-seams'
import type { CMathObject } from '../objects/math-object'
import { CMathFenceProps, noSign } from '../objects/object-props'
import type { CMathSlot } from '../slot/math-slot'
import { isObject } from '../slot/slot-layout'
import { textOfMathElement } from '../text/math-elements'
import { isLiteralRun } from '../text/math-run-props'
import { findPartners } from './bracket-partners'
import { piecesOfElements, textOfPieces, type CLinearTextPiece } from './linear-text'
import { partsOfObject } from './object-texts'
import { haveSameChange, isTracked, piecesOfParts, styleOfBlank, type WrittenPart } from './structure-marks'
import { isFunctionName } from './tables/function-names'
import { isBracket, tokenKindOf, type MathTokenKind } from './token-kinds'
import { tokenizeLinearText } from './tokenizer'

/** Writes the arguments of an object. */
export interface SlotWriter {
  /** Writes the content as it is. `inRow` means that "&" is an alignment mark. */
  content(slot: CMathSlot | undefined, inRow?: boolean): WrittenPart
  /** Writes the content as one operand, in round brackets if it needs some. */
  operand(slot: CMathSlot | undefined, width?: OperandWidth): WrittenPart
  /**
   * Writes the content as one operand, in invisible brackets if it needs some. Used where round brackets would be
   * drawn.
   */
  base(slot: CMathSlot | undefined, width?: OperandWidth): WrittenPart
  /** Writes a superscript of primes, which directly follows its base. Returns undefined for other scripts. */
  primes(slot: CMathSlot | undefined): WrittenPart | undefined
  /** Writes the name of a function, which can have scripts or limits, such as "lim". */
  name(slot: CMathSlot | undefined): WrittenPart
}

/**
 * Longest operand without brackets: a single letter or digit (`sign`), a word or a number (`word`), or letters and
 * digits in any order (`words`).
 */
export type OperandWidth = 'sign' | 'word' | 'words'

interface WritingRules {
  readonly escapes: boolean
  readonly inRow?: boolean
  /** Whether the text is in the name of a function, where names need no brackets. */
  readonly inName?: boolean
}

/**
 * Writes a formula in the linear format. Each piece keeps its formatting. With `escapes` the text reads back unchanged,
 * without them it is easier to read.
 */
export function writeLinearText(slot: CMathSlot, escapes = true): readonly CLinearTextPiece[] {
  const pieces = piecesOf(slot, { escapes })
  // A review can remove brackets, and others would then become partners.
  if (!escapes || isTracked([pieces])) return pieces
  const plain = pieces.map(withPlainBrackets)
  const [partners, plainPartners] = [pieces, plain].map(text => findPartners(tokenizeLinearText(text)).join())
  return partners === plainPartners ? plain : pieces
}

/** Removes the backslashes before brackets and vertical bars. */
function withPlainBrackets(piece: CLinearTextPiece): CLinearTextPiece {
  if (piece.style && isLiteralRun(piece.style)) return piece
  const text = piece.text.replaceAll(/\\(.)/gsu, (escaped, sign: string) =>
    isBracket(sign) && sign !== '├' && sign !== '┤' ? sign : escaped,
  )
  return { ...piece, text }
}

function piecesOf({ content }: CMathSlot, rules: WritingRules): readonly CLinearTextPiece[] {
  const items = content.filter(item => !isTextRun(item) || item.elements.length > 0)
  return items.flatMap((item, i): readonly CLinearTextPiece[] => {
    const next = items[i + 1]
    const pieces = isObject(item) ? piecesOfObject(item, rules, next !== undefined) : piecesOfRun(item, rules)
    const isParted = next !== undefined && runTogether(item, next)
    return isParted ? [...pieces, { text: ' ', style: styleOfBlank(item, next, pieces.at(-1)) }] : pieces
  })
}

/** Kinds of characters that are written without a backslash. */
const plainKinds: ReadonlySet<MathTokenKind> = new Set(['letter', 'digit', 'operator', 'space', 'other'])

function charactersOf(item: Item): readonly string[] {
  if (!isTextRun(item)) return []
  return item.elements.map(element => textOfMathElement(element) ?? unknownContent)
}

/** Character for content that can't be written, which is an operand of its own. */
const unknownContent = '\ufffc'

function piecesOfRun(item: Item, { escapes, inRow }: WritingRules): readonly CLinearTextPiece[] {
  if (!isTextRun(item)) return []
  const pieces = piecesOfElements(item)
  if (!escapes || isLiteralRun(item)) return pieces
  return pieces.map(piece => {
    const characters = Array.from(piece.text)
    const written = characters.map((character, i) => {
      // At an edge of a run, a blank without a backslash would only separate the run from the object beside it.
      const isEdge = character === ' ' && (i === 0 || i === characters.length - 1)
      const isPlain = plainKinds.has(tokenKindOf(character)) && character !== '\\' && !isEdge
      return isPlain || (inRow && character === '&') ? character : `\\${character}`
    })
    return { ...piece, text: written.join('') }
  })
}

type Item = CMathSlot['content'][number]

const isLiteral = (item: Item): boolean => isTextRun(item) && isLiteralRun(item)

const isDelimiter = (item: Item): boolean => isObject(item) && item.kind === MathKind.Delimiter

/** Whether two neighbours need a blank between them, because they would be read as one. */
function runTogether(item: Item, next: Item): boolean {
  if (!isObject(item) && !isObject(next)) return false
  // A review can remove one of them, and what follows would run together with the other.
  if (!haveSameChange(item, next)) return true
  if (isObject(item) && isObject(next)) return !isDelimiter(item) || !isDelimiter(next)
  const text = charactersOf(item).at(-1) ?? charactersOf(next)[0] ?? ''
  const isSign = !isLiteral(item) && !isLiteral(next) && tokenKindOf(text) === 'operator' && !'.,'.includes(text)
  return !isSign && !isDelimiter(next)
}

function piecesOfObject(object: CMathObject, rules: WritingRules, isFollowed: boolean): readonly CLinearTextPiece[] {
  return piecesOfParts(object, partsOfObject(object, slotWriter(rules, object), isFollowed))
}

function slotWriter({ escapes, inName = false }: WritingRules, object: CMathObject): SlotWriter {
  const grouped = (slot: CMathSlot, [open, close]: readonly [string, string]): readonly CLinearTextPiece[] => [
    { text: open },
    ...piecesOf(slot, { escapes }),
    { text: close },
  ]
  /** Whether a review can't empty the slot without removing the object. */
  const staysFilled = ({ content }: CMathSlot): boolean =>
    content.every(item => item.isEmpty() || haveSameChange(item, object))
  const writer: SlotWriter = {
    content: (slot, inRow = false) => (slot ? piecesOf(slot, { escapes, inRow }) : ''),
    operand(slot, width = 'words') {
      if (!slot) return ''
      const isAlone = staysFilled(slot) && isOneOperand(slot, width) && [undefined, 'others'].includes(bracketsOf(slot))
      return isAlone ? writer.content(slot) : grouped(slot, ['(', ')'])
    },
    base(slot, width = 'words') {
      if (!slot) return ''
      const isAlone = staysFilled(slot) && isOneOperand(slot, width, inName) && bracketsOf(slot) !== 'invisible'
      return isAlone ? writer.content(slot) : grouped(slot, ['〖', '〗'])
    },
    primes(slot) {
      const items = slot?.content.filter(item => !item.isEmpty()) ?? []
      const isPrimes = items.every(isTextRun) && /^[′″‴⁗]+$/.test(items.flatMap(charactersOf).join(''))
      const follows = isPrimes && !inName && !items.some(isLiteral)
      return slot && follows && staysFilled(slot) ? piecesOf(slot, { escapes: false }) : undefined
    },
    name(slot) {
      const items = slot?.content.filter(item => !item.isEmpty()) ?? []
      const isScripted = items.length === 1 && items.some(item => isObject(item) && scriptKinds.has(item.kind))
      const isName = !items.some(isLiteral) && isFunctionName(items.flatMap(charactersOf).join(''))
      return slot && staysFilled(slot) && (isScripted || isName)
        ? piecesOf(slot, { escapes, inName: true })
        : writer.base(slot, 'word')
    },
  }
  return writer
}

const scriptKinds: ReadonlySet<number> = new Set([MathKind.Script, MathKind.SubSup, MathKind.Limit])

const widths: Readonly<Record<OperandWidth, RegExp>> = {
  sign: /^[\p{L}\d]$/u,
  word: /^(\p{L}+|\d+([.,]\d+)*|∞)$/u,
  words: /^(\p{L}|\d([.,]\d)?|[∞∂ℏ!])+$/u,
}

/** Whether the content needs no brackets, or has its own. */
function isOneOperand(slot: CMathSlot, width: OperandWidth, inName = false): boolean {
  const items = slot.content.filter(item => !item.isEmpty())
  const [only] = items
  if (items.length === 1 && only && isObject(only)) return bracketedKinds.has(only.kind)
  const text = items.flatMap(charactersOf).join('')
  // Each character of a literal text is read as an operand of its own.
  if (text.length > 1 && items.some(isLiteral)) return false
  return items.every(isTextRun) && widths[width].test(text) && (inName || !isFunctionName(text))
}

const bracketedKinds: ReadonlySet<number> = new Set([MathKind.Delimiter, MathKind.Matrix, MathKind.EquationArray])

/**
 * Returns the kind of brackets if a slot contains only a delimiter. Round and invisible ones are removed when an
 * operand is read.
 */
function bracketsOf(slot: CMathSlot): 'round' | 'invisible' | 'others' | undefined {
  const [only, ...others] = slot.content.filter(item => !item.isEmpty())
  if (!only || others.length > 0 || !isObject(only) || !(only.props instanceof CMathFenceProps)) return undefined
  const { begin = 0x28, end = 0x29 } = only.props
  if (begin === 0x28 && end === 0x29) return 'round'
  return begin === noSign && end === noSign ? 'invisible' : 'others'
}

registerSlotText(slot => textOfPieces(writeLinearText(slot, false)))
for (const kind of Object.values(MathKind)) {
  registerMathText(kind, object => textOfPieces(piecesOfObject(object, { escapes: false }, false)))
}
