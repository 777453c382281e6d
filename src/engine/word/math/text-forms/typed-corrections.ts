import type { TextPlace } from '../../text/cursor/text-walk'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import { addText, removeItems } from '../../text/run/run-content'
import type { CMathSlot } from '../slot/math-slot'
import { itemsBefore, replaceRange } from './slot-ranges'
import { createSlotOf } from './syntax-to-objects'
import { findControlWord, findTypedSign, longestTypedSign } from './tables/autocorrect-list'
import { sampleFormulas } from './tables/latex-symbols'
import { parseUnicodeMath } from './unicode-parser'

type RunStep = (step: () => void) => void

/** Replaces a typed sequence such as "->" with its character. Returns whether there was one. */
export function replaceTypedSign({ run: text, position }: TextPlace, run: RunStep): boolean {
  for (let length = longestTypedSign; length > 1; length--) {
    const start = position + 1 - length
    if (start < 0) continue
    const key = text.elements.slice(start, position + 1).map(({ codePoint = 0 }) => String.fromCodePoint(codePoint))
    const sign = findTypedSign(key.join(''))
    if (sign === undefined) continue
    run(() => {
      // Inserting the character first keeps the cursor after it.
      addText(text, sign, start)
      removeItems(text, start + 1, length)
    })
    return true
  }
  return false
}

const longestWord = 24

/**
 * Replaces a name that begins with a backslash, such as "\alpha", when something other than a letter is typed after it.
 * A typed space is removed. Returns the place of the character that now counts as typed, or undefined if there is no
 * name. `isBuilt` means that the name was replaced by a complete formula.
 */
export function replaceControlWord(
  slot: CMathSlot,
  { run: text, position }: TextPlace,
  run: RunStep,
): { readonly place: TextPlace; readonly isBuilt: boolean } | undefined {
  const letters: string[] = []
  let start: number | undefined
  for (const { text: sign, place } of itemsBefore(slot, { run: text, position })) {
    if (place.run !== text || letters.length > longestWord) return undefined
    letters.unshift(sign)
    if (!/^[A-Za-z]$/.test(sign)) {
      start = sign === '\\' ? place.position : undefined
      break
    }
  }
  if (start === undefined) return undefined
  const isStruckOut = text.elements[start - 1]?.codePoint === slash && findControlWord(`/${letters.join('')}`)
  const meaning = isStruckOut || findControlWord(letters.join(''))
  if (!meaning) return undefined
  const from = isStruckOut ? start - 1 : start
  const isSpace = text.elements[position]?.codePoint === space
  const end = isSpace ? position + 1 : position
  if (sampleFormulas.has(letters.join(''))) {
    const range = { start: { run: text, position: from }, end: { run: text, position: end } }
    let place = range.start
    run(() => {
      place = replaceRange(slot, range, createSlotOf(parseUnicodeMath([{ text: meaning }]), text))
      slot.correctContent()
      if (slot.paragraph) moveCursorTo(slot.paragraph, place)
    })
    return { place, isBuilt: true }
  }
  let last = from
  run(() => {
    last = addText(text, meaning, from)
    removeItems(text, last, end - from)
  })
  return { place: { run: text, position: isSpace ? last - 1 : last }, isBuilt: false }
}

const slash = 0x2f
const space = 0x20
