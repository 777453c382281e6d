import { BreakKind } from '../item-contract'
import { Character, isControl, validCodePoint } from './character-classes'
import { runElements } from './run-changes'
import type { CRunElement } from './run-element'
import { CRunBreak, CRunTab, shareSpace } from './simple-elements'
import { shareLetter } from './text-char'
import type { CTextRun } from './text-run'

/**
 * Adds elements where `position` says, at the end when it is -1 or lies behind it. Nothing comes behind the end mark of a
 * paragraph.
 */
export function addElements(run: CTextRun, position: number, elements: readonly CRunElement[]): void {
  runElements.insert(run, insertPosition(run, position), elements)
}

function insertPosition({ lastPosition }: CTextRun, wanted: number): number {
  return wanted < 0 ? lastPosition : Math.min(wanted, lastPosition)
}

export function addItem(run: CTextRun, position: number, element: CRunElement): void {
  addElements(run, position, [element])
}

/** Removes what is there of `count` elements. */
export function removeItems(run: CTextRun, position: number, count: number): void {
  if (count > 0) runElements.remove(run, Math.max(position, 0), count)
}

export function clearRun(run: CTextRun): void {
  removeItems(run, 0, run.elements.length)
}

/** Adds text, at the end without a position. Answers the position behind it. */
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

/** Those of ordinary text. Control characters are left out. */
export function textElements(text: string): readonly CRunElement[] {
  const elements: CRunElement[] = []
  for (const character of text) {
    const element = createTextElement(character.codePointAt(0) ?? 0)
    if (element) elements.push(element)
  }
  return elements
}

/** The element that stands for a character in ordinary text; undefined for control characters, which have none. */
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
