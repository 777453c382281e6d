import { BreakKind } from '../item-contract'
import { Character, isControl, validCodePoint } from './character-classes'
import { runElements } from './run-changes'
import type { CRunElement } from './run-element'
import { CRunBreak, CRunTab, shareSpace } from './simple-elements'
import { shareLetter } from './text-char'
import type { CTextRun } from './text-run'

/**
 * Inserts elements at `position`, or at the end if it is -1 or too large. Nothing is inserted after the end mark of a
 * paragraph.
 */
export function addElements(run: CTextRun, position: number, elements: readonly CRunElement[]): void {
  runElements.insert(run, insertPosition(run, position), elements)
}

function insertPosition({ lastPosition }: CTextRun, position: number): number {
  return position < 0 ? lastPosition : Math.min(position, lastPosition)
}

export function addItem(run: CTextRun, position: number, element: CRunElement): void {
  addElements(run, position, [element])
}

/** Removes `count` elements, or fewer if the run ends before. */
export function removeItems(run: CTextRun, position: number, count: number): void {
  if (count <= 0) return
  if (position <= 0 && count < run.elements.length) run.math?.releaseStart(run)
  runElements.remove(run, Math.max(position, 0), count)
}

export function clearRun(run: CTextRun): void {
  removeItems(run, 0, run.elements.length)
}

/** Adds text and returns the position after it. Without a position, the text is added at the end. */
export function addText(run: CTextRun, text: string, position = -1): number {
  const start = insertPosition(run, position)
  const { math } = run
  const form = run.parent?.textForm
  const isLimited = form !== undefined && form.maxCharacters > 0
  const elements: CRunElement[] = []
  for (const character of text) {
    const codePoint = validCodePoint(character.codePointAt(0) ?? 0)
    const element = math ? math.createText(codePoint) : createTextElement(codePoint)
    if (element && !(isLimited && isControl(codePoint))) elements.push(element)
  }
  addElements(run, start, elements)
  if (isLimited) form.trimToLimit()
  return Math.min(start + elements.length, run.elements.length)
}

/** Returns the elements for ordinary text. Control characters are left out, except for tabs and line breaks. */
export function textElements(text: string): readonly CRunElement[] {
  const elements: CRunElement[] = []
  for (const character of text) {
    const element = createTextElement(character.codePointAt(0) ?? 0)
    if (element) elements.push(element)
  }
  return elements
}

/** Returns the element for a character in ordinary text, or undefined for a control character that has none. */
export function createTextElement(codePoint: number): CRunElement | undefined {
  switch (codePoint) {
    case Character.Space:
      return shareSpace()
    case Character.Tab:
      return new CRunTab()
    case Character.LineFeed:
    case Character.VerticalTab:
    case Character.FormFeed:
      return new CRunBreak(BreakKind.Line)
    default:
      return isControl(codePoint) ? undefined : shareLetter(codePoint)
  }
}
