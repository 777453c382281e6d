import { moveToPlace } from '../text/floating/drawing-moves'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { CParagraphNearPos } from '../text/cursor/content-pos'
import { elementBehind, type TextPlace } from '../text/cursor/text-walk'
import { BreakKind } from '../text/item-contract'
import { isTracked } from '../text/run/run-review'
import { CRunBreak } from '../text/run/simple-elements'
import { cursorPlaceIn } from './container-cursor'
import { addToParagraph, typeTextIn } from './container-typing'
import { removeSelectedText } from './enter-and-delete'
import { moveCursorInto, selectTextBetween, type TextEntry } from './text-entry'

/** Range of a found text. */
export interface FoundText {
  readonly start: TextPlace
  readonly end: TextPlace
}

const breaks: ReadonlyMap<string, BreakKind> = new Map([
  ['\f', BreakKind.Page],
  ['\u000E', BreakKind.Column],
])
const breakSign = new RegExp(`([${[...breaks.keys()].join('')}])`)

/**
 * Replaces a found text with `text`, in the formatting of its first character, and puts the cursor after it. A form feed
 * becomes a page break, and U+000E a column break. Must be called inside an undo step.
 */
export function replaceFoundText(entry: TextEntry, found: FoundText, text: string): void {
  const { start, end } = keepFloating(found)
  const remove = (): void => {
    const current = entry.currentText()
    if (current) removeSelectedText(current)
  }
  const enter = (): void => {
    const current = entry.currentText()
    if (!current) return
    for (const part of text.split(breakSign)) {
      const kind = breaks.get(part)
      if (kind !== undefined) addToParagraph(current, new CRunBreak(kind))
      else if (part !== '') typeTextIn(current, part)
    }
  }
  if (isTracked(start.run.paragraph) || start.run.parent?.textForm) {
    // With tracked changes, the old text stays and the new text follows it. In a form, the old text would take up room.
    const last = new CParagraphNearPos(end.run, end.position, { isEnd: true })
    selectTextBetween(entry, start, end)
    remove()
    // The cursor may have left a link or control that ends with the found text.
    if (last.run && last.getContentPos()) moveCursorInto(entry, { run: last.run, position: last.position })
    last.release()
    enter()
    return
  }
  const first = new CParagraphNearPos(start.run, start.position)
  // Text typed after the first character belongs to the same run.
  const behindFirst = { run: start.run, position: start.position + 1 }
  const isOneLetter = end.run === behindFirst.run && end.position === behindFirst.position
  if (!isOneLetter) {
    selectTextBetween(entry, behindFirst, end)
    remove()
  }
  moveCursorInto(entry, behindFirst)
  enter()
  const current = entry.currentText()
  const cursor = current && cursorPlaceIn(current)
  const last = cursor && new CParagraphNearPos(cursor.run, cursor.position)
  if (first.run) {
    const letter = { run: first.run, position: first.position }
    selectTextBetween(entry, letter, { ...letter, position: letter.position + 1 })
    remove()
  }
  if (last?.run) moveCursorInto(entry, { run: last.run, position: last.position })
  first.release()
  last?.release()
}

/**
 * Moves the anchors of floating drawings from the found text to the place before it, so that the drawings aren't
 * removed with the text. Returns the range of the text that is left.
 */
function keepFloating({ start, end }: FoundText): FoundText {
  const drawings: CParagraphDrawing[] = []
  for (let next = elementBehind(start); next; next = elementBehind({ ...next, position: next.position + 1 })) {
    if (next.run === end.run && next.position >= end.position) break
    if (next.element instanceof CParagraphDrawing && !next.element.isInline) drawings.push(next.element)
  }
  if (drawings.length === 0) return { start, end }
  const [first, last] = [
    new CParagraphNearPos(start.run, start.position),
    new CParagraphNearPos(end.run, end.position, { isEnd: true }),
  ]
  for (const drawing of drawings) if (first.run) moveToPlace(drawing, { run: first.run, position: first.position })
  const [from, to] = [first, last].map(({ run, position }) => run && { run, position })
  first.release()
  last.release()
  return { start: from ?? start, end: to ?? end }
}
