import { LineBreak } from './line-break-classes'
import { lineBreakKinds, lineBreakTable } from './line-break-table'

const { AL, HL, NU, SP, OP, CL, CP, QU, GL, NS, EX, SY, IS, PR, PO, ID, IN, HY, HH, BA, BB, B2, ZW, WJ, CM, ZWJ } =
  LineBreak
const { H2, H3, JL, JV, JT, RI, EB, EM, CB, AK, AP, AS, VF, VI, BK, CR, LF } = LineBreak
const { classes, isInitialQuote, isFinalQuote, isEastAsian, isFuturePictograph, isDottedCircle, isJoined } = LineBreak

/** Creates a set of classes, as an array indexed by class. Searching a list for every two letters would be slower. */
function setOf(...members: readonly number[]): Uint8Array {
  const set = new Uint8Array(classes + 1)
  for (const member of members) set[member] = 1
  return set
}

/** Classes whose characters aren't combined with the marks after them. */
const withoutMarks = setOf(BK, CR, LF, SP, ZW)
const beforeQuotes = setOf(BK, CR, LF, OP, QU, GL, SP, ZW)
const behindQuotes = setOf(SP, GL, WJ, CL, QU, CP, EX, IS, SY, BK, CR, LF, ZW)
const beforeHyphens = setOf(BK, CR, LF, SP, ZW, CB, GL)
const letters = setOf(AL, HL)
const lettersAndNumbers = setOf(AL, HL, NU)
const closings = setOf(CL, CP, EX, SY)
const signsOfNumbers = setOf(PR, PO)
const ideographs = setOf(ID, EB, EM)
const hangul = setOf(H2, H3, JL, JV, JT)
const neverFirst = setOf(CL, CP, EX, NS, IN, PO)

/**
 * Whether a line can end between two neighbouring East Asian characters. It can't begin with a closing sign or a small
 * letter, nor end with an opening sign.
 */
export function mayPartEastAsian(left: number, right: number): boolean {
  const typeOf = (codePoint: number): number => lineBreakKinds[lineBreakTable.get(codePoint)]! & classes
  const before = typeOf(left)
  return before !== OP && before !== PR && neverFirst[typeOf(right)] === 0
}

/**
 * Combines characters with their marks. Returns the kind of each result, as a sum of `LineBreak` values, and its end in
 * the text.
 */
function readClusters(text: string): { readonly kinds: readonly number[]; readonly ends: readonly number[] } {
  const kinds: number[] = []
  const ends: number[] = []
  for (let end = 0; end < text.length;) {
    const codePoint = text.codePointAt(end)!
    end += codePoint > 0xffff ? 2 : 1
    let kind = lineBreakKinds[lineBreakTable.get(codePoint)]!
    const type = kind & classes
    if (type === CM || type === ZWJ) {
      const before = kinds.at(-1)
      if (before === undefined || withoutMarks[before & classes] === 1) kind = AL
      else {
        kind = before & ~isJoined
        kinds.pop()
        ends.pop()
      }
      if (type === ZWJ) kind |= isJoined
    }
    kinds.push(kind)
    ends.push(end)
  }
  return { kinds, ends }
}

/**
 * Returns the positions after which a line can or must end, according to the rules of Unicode's Annex 14. The end of
 * the text is always one of them. Thai and similar scripts have no blanks between words, and no breaks are found there
 * either.
 */
export function findLineBreaks(text: string): ReadonlySet<number> {
  const { kinds, ends } = readClusters(text)
  const breaks = new Set(ends.slice(-1))
  const typeAt = (index: number): number => (index < 0 || index >= kinds.length ? -1 : kinds[index]! & classes)
  // State that depends on the character on the left, or on the last one that isn't a blank.
  let last = typeAt(0)
  let isQuoteOpen = (kinds[0]! & isInitialQuote) !== 0
  let isInNumber = last === NU
  let closesNumber = false
  let flagLetters = last === RI ? 1 : 0

  for (let i = 1; i < kinds.length; i++) {
    const left = kinds[i - 1]! & classes
    const right = kinds[i]! & classes
    const isNewLine = last === BK || last === LF || (last === CR && right !== LF)
    if (isNewLine || (right !== SP && right !== BK && right !== CR && right !== LF && mayBreak(i, left, right))) {
      breaks.add(ends[i - 1]!)
    }
    if (right !== SP || isNewLine) last = right
    if (right !== SP) isQuoteOpen = (kinds[i]! & isInitialQuote) !== 0 && beforeQuotes[left] === 1
    closesNumber = isInNumber && (right === CL || right === CP)
    isInNumber = right === NU || (isInNumber && (right === SY || right === IS))
    flagLetters = right === RI ? flagLetters + 1 : 0
  }
  return breaks

  /** Whether a line can end between two characters, according to the rules from number 7 on, in their order. */
  function mayBreak(i: number, left: number, right: number): boolean {
    // This check comes first because most pairs are two letters.
    if (kinds[i - 1] === AL && kinds[i] === AL) return false
    if (right === ZW) return false
    if (last === ZW) return true
    if (kinds[i - 1]! & isJoined || left === WJ || right === WJ || left === GL) return false
    if (right === GL && left !== SP && left !== HY && left !== HH) return false
    if (closings[right] === 1 || last === OP || isQuoteOpen) return false
    if (kinds[i]! & isFinalQuote && (i + 1 === kinds.length || behindQuotes[typeAt(i + 1)] === 1)) return false
    if (right === IS) return left === SP && typeAt(i + 1) === NU
    if ((right === NS && (last === CL || last === CP)) || (right === B2 && last === B2)) return false
    return left === SP || mayPart(i, left, right)
  }

  /**
   * Whether a line can end between two characters without a blank between them, according to the rules from number 19
   * on.
   */
  function mayPart(i: number, left: number, right: number): boolean {
    const leftKind = kinds[i - 1]!
    const rightKind = kinds[i]!
    const before = typeAt(i - 2)
    const isWide = (index: number): boolean => ((kinds[index] ?? 0) & isEastAsian) !== 0
    // Lines can only break beside quotes in East Asian text.
    if (right === QU && !(rightKind & isInitialQuote && isWide(i - 1) && isWide(i + 1))) return false
    if (left === QU && !(leftKind & isFinalQuote && isWide(i) && isWide(i - 2))) return false
    if (left === CB || right === CB) return true
    if (left === HY || left === HH) {
      if (letters[right] === 1 && (before < 0 || beforeHyphens[before] === 1)) return false
      if (before === HL && right !== HL) return false
    }
    if (right === BA || right === HY || right === HH || right === NS || right === IN || left === BB) return false
    if (left === SY && right === HL) return false
    // Words and numbers.
    if ((letters[left] === 1 && right === NU) || (left === NU && letters[right] === 1)) return false
    if ((left === PR && ideographs[right] === 1) || (ideographs[left] === 1 && right === PO)) return false
    if (signsOfNumbers[left] === 1 && letters[right] === 1) return false
    if (letters[left] === 1 && signsOfNumbers[right] === 1) return false
    if (signsOfNumbers[right] === 1 && (left === NU || isInNumber || closesNumber)) return false
    if (right === NU && (signsOfNumbers[left] === 1 || left === HY || left === IS || left === NU || isInNumber))
      return false
    if (signsOfNumbers[left] === 1 && right === OP) {
      const next = typeAt(i + 1)
      if (next === NU || (next === IS && typeAt(i + 2) === NU)) return false
    }
    // Korean syllables.
    if (left === JL && (right === JL || right === JV || right === H2 || right === H3)) return false
    if ((left === JV || left === H2) && (right === JV || right === JT)) return false
    if ((left === JT || left === H3) && right === JT) return false
    if ((hangul[left] === 1 && right === PO) || (left === PR && hangul[right] === 1)) return false
    if (letters[right] === 1 && (letters[left] === 1 || left === IS)) return false
    // Syllables of Brahmic scripts.
    const isSyllable = (index: number): boolean =>
      typeAt(index) === AK || typeAt(index) === AS || ((kinds[index] ?? 0) & isDottedCircle) !== 0
    if (left === AP && isSyllable(i)) return false
    if (isSyllable(i - 1) && (right === VF || right === VI)) return false
    if (left === VI && isSyllable(i - 2) && right !== AS && isSyllable(i)) return false
    if (isSyllable(i - 1) && isSyllable(i) && typeAt(i + 1) === VF) return false
    // Brackets, flags and pictographs.
    if (right === OP && lettersAndNumbers[left] === 1 && !isWide(i)) return false
    if (left === CP && lettersAndNumbers[right] === 1 && !isWide(i - 1)) return false
    if (left === RI && right === RI && flagLetters % 2 === 1) return false
    return right !== EM || (left !== EB && (leftKind & isFuturePictograph) === 0)
  }
}
