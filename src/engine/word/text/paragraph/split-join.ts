import { leaveFieldAtEdge } from '../fields/field-edges'
import { RunElementKind, type Direction, type ParagraphItem } from '../item-contract'
import { HighlightNone, type CRunProps } from '../props/run-props'
import { runFormatting } from '../run/run-changes'
import { removeItems } from '../run/run-content'
import { joinRuns, splitRun } from '../run/run-split'
import { CParagraphEndMark } from '../run/simple-elements'
import { CTextRun } from '../run/text-run'
import { parentsOf } from '../containers/item-rows'
import { CParagraphContentPos, isTextRun } from '../cursor/content-pos'
import { cursorPlace, elementBefore, elementBehind, typingPlace, type TextPlace } from '../cursor/text-walk'
import { getEndPos, isCursorAtEnd, isCursorAtStart, removeSelection, selectItems } from '../cursor/paragraph-selection'
import { compiledTextProps, surroundingsOf } from './compiled-props'
import { correctContent, isPlaceHeld, moveCursorTo, setContentPos } from './content-correction'
import { propsForTextAt, propsForTyping } from './neighbour-props'
import type { CParagraph } from './paragraph'
import { paragraphProps, paragraphSection } from './paragraph-changes'
import {
  insertContentItem,
  insertContentItems,
  removeContentItem,
  runsOf,
  detachContentItems,
} from './paragraph-content'
import { markFormatting } from './paragraph-mark'

export interface SplitOptions {
  /** Whether to split exactly at the cursor, even between text and its floating drawings, or at the edge of a field. */
  readonly isExact?: boolean
}

/**
 * Moves the content after the cursor into `next`, a new paragraph, together with the end mark and the section that ends
 * there. Floating drawings beside the cursor stay in this paragraph, unless all text leaves it. The caller inserts `next`
 * after this paragraph.
 */
export function splitParagraph(paragraph: CParagraph, next: CParagraph, { isExact = false }: SplitOptions = {}): void {
  removeSelection(paragraph)
  if (!isExact) {
    passFloatingDrawings(paragraph)
    leaveFieldAtEdge(paragraph)
  }
  if (isCursorAtEnd(paragraph)) {
    continueInNewParagraph(paragraph, next)
  } else {
    const { content, cursor } = paragraph
    const isAtStart = isCursorAtStart(paragraph)
    const split = splitItem(content[cursor.index])
    const first = split === 'before' ? cursor.index : cursor.index + 1
    insertContentItem(paragraph, first, createEndRun(paragraph))
    const moved = detachContentItems(paragraph, first + 1)
    insertContentItems(next, 0, typeof split === 'object' ? [split, ...moved] : moved)
    removeContentItem(next, next.content.length - 1)
    paragraphProps.set(next, paragraph.pr)
    markFormatting.set(next, paragraph.markPr)
    correctContent(next)
    correctContent(paragraph)
    const props = isAtStart ? propsForTextAt(next, 0) : undefined
    if (props) setLookOfEmpty(paragraph, props)
  }
  moveSection(paragraph, next)
  setContentPos(next, new CParagraphContentPos(0, 0))
  setContentPos(paragraph, getEndPos(paragraph))
}

/** Moves the cursor behind floating drawings, or before them at the start of a text. */
function passFloatingDrawings(paragraph: CParagraph): void {
  const place = cursorPlace(paragraph)
  if (!place) return
  const [before, behind] = [beyondFloatingDrawings(place, -1), beyondFloatingDrawings(place, 1)]
  if (before === place && behind === place) return
  const next = elementBehind(behind)
  const isBeforeText = !elementBefore(before) && next !== undefined && !next.run.holdsEndMark()
  moveCursorTo(paragraph, isBeforeText ? before : behind)
}

/** Returns the place beyond the floating drawings beside `start`. Those in a link or control are only passed inside. */
function beyondFloatingDrawings(start: TextPlace, direction: Direction): TextPlace {
  const parents = parentsOf(start.run)
  for (let place = start; ;) {
    const next = direction > 0 ? elementBehind(place) : elementBefore(place)
    if (next?.element.kind !== RunElementKind.Drawing || next.element.isInline) return place
    if (!parents.some(parent => parent === next.run.parent)) return place
    place = direction > 0 ? { run: next.run, position: next.position + 1 } : next
  }
}

/** Sets the formatting of an empty paragraph's mark, and of the text that is typed into it. */
function setLookOfEmpty(paragraph: CParagraph, props: Readonly<CRunProps>): void {
  markFormatting.set(paragraph, props)
  // The formatting is not a tracked change, because the text is new.
  for (const run of runsOf(paragraph)) runFormatting.set(run, props)
}

/**
 * Splits an item at the cursor and returns its second part. Returns 'before' or 'behind' if the cut is beside the item.
 */
function splitItem(item: ParagraphItem | undefined): ParagraphItem | 'before' | 'behind' {
  if (!item || item.isCursorAtEnd()) return 'behind'
  if (item.isCursorAtStart()) return 'before'
  return (isTextRun(item) ? splitRun(item, item.cursor) : item.splitAtCursor?.()) ?? 'behind'
}

function createEndRun(paragraph: CParagraph): CTextRun {
  const run = new CTextRun(paragraph)
  run.pr = paragraph.markPr
  run.fill([new CParagraphEndMark()])
  return run
}

function moveSection(from: CParagraph, to: CParagraph): void {
  const { sectPr } = from
  paragraphSection.set(from, undefined)
  paragraphSection.set(to, sectPr)
}

/**
 * Prepares `next` as the empty paragraph after this one, as for Enter at the end of a paragraph. The marks of both
 * paragraphs and text that is typed in `next` get the formatting with which the text of this paragraph ends, without
 * its highlight.
 */
export function continueInNewParagraph(paragraph: CParagraph, next: CParagraph): void {
  const props = propsAtCursor(paragraph)
  paragraphProps.set(next, paragraph.pr)
  if (!paragraph.lock.isHeldByOther()) markFormatting.set(paragraph, props)
  insertContentItem(next, 0, new CTextRun(next))
  correctContent(next)
  setContentPos(next, new CParagraphContentPos(0, 0))
  setLookOfEmpty(next, props)
}

/**
 * Returns the formatting with which the text continues at the cursor. Highlights and the style of note numbers are left
 * out.
 */
export function propsAtCursor(paragraph: CParagraph): Readonly<CRunProps> {
  const props = ((!paragraph.isEmpty() && ownPropsAtCursor(paragraph)) || paragraph.markPr).copy()
  const { FootnoteReference, EndnoteReference } = surroundingsOf(paragraph).styles.props
  if (props.RStyle === FootnoteReference || props.RStyle === EndnoteReference) props.RStyle = undefined
  const { Highlight = HighlightNone } = compiledTextProps(paragraph, props)
  if (Highlight !== HighlightNone) props.Highlight = HighlightNone
  props.HighlightColor = undefined
  props.PrChange = undefined
  return props
}

function ownPropsAtCursor(paragraph: CParagraph): Readonly<CRunProps> | undefined {
  const { content, cursor } = paragraph
  const item = content[cursor.index]
  if (isCursorAtEnd(paragraph)) {
    return item && isTextRun(item)
      ? propsForTyping({ run: item, position: item.lastPosition })
      : item?.getDirectRunProps()
  }
  if (isCursorAtStart(paragraph)) return propsForTextAt(paragraph, 0)
  const place = item && isTextRun(item) ? typingPlace(paragraph) : undefined
  // The look of a link, an equation or a placeholder ends with it.
  return place ? propsForTyping(place) : propsForTextAt(paragraph, cursor.index + 1)
}

/**
 * Moves the content of `other` to the end of this paragraph, together with its end mark and the section that ends
 * there. With `takesProps`, this paragraph also gets the formatting of `other`. The caller removes `other`, which is
 * left without content.
 */
export function appendParagraph(paragraph: CParagraph, other: CParagraph, { takesProps = false } = {}): void {
  const ownEnd = paragraph.content.length - 1
  insertContentItems(paragraph, ownEnd + 1, detachContentItems(other, 0))
  dropEndMark(paragraph, ownEnd)
  markFormatting.set(paragraph, other.markPr)
  moveSection(other, paragraph)
  if (takesProps) paragraphProps.set(paragraph, other.pr)
  tidySeam(paragraph, ownEnd)
}

/** Removes an end mark but not its run, in which places before the mark can be held. */
function dropEndMark({ content }: CParagraph, index: number): void {
  const run = content[index]
  if (run && isTextRun(run) && run.holdsEndMark()) removeItems(run, run.lastPosition, 1)
}

/**
 * Removes the run that contained the end mark if it is no longer needed, and joins the halves of an item that had been
 * split.
 */
function tidySeam(paragraph: CParagraph, endRun: number): void {
  const { content, cursor } = paragraph
  const left = content[endRun - 1]
  const old = content[endRun]
  if (!left || !old || isPlaceHeld(old)) return
  if (cursor.index === endRun) {
    left.moveCursorToEnd()
    cursor.index = endRun - 1
  }
  removeContentItem(paragraph, endRun)
  const right = content[endRun]
  if (!right || !isTextRun(left) || !isTextRun(right) || right.holdsEndMark()) return
  if (right.isEmpty() && !isPlaceHeld(right)) {
    removeContentItem(paragraph, endRun)
    joinAround(paragraph, endRun - 1)
  } else if (left.isEmpty() && !isPlaceHeld(left)) {
    right.moveCursorToStart()
    removeContentItem(paragraph, endRun - 1)
  } else if (joinRuns(left, right)) {
    removeContentItem(paragraph, endRun)
  }
}

/** Joins the halves of a container if there is nothing between them. */
function joinAround(paragraph: CParagraph, index: number): void {
  const { content, cursor } = paragraph
  const [left, between, right] = [content[index - 1], content[index], content[index + 1]]
  if (!left || !between?.isEmpty() || !right || isPlaceHeld(between)) return
  if (cursor.index === index) left.moveCursorToEnd()
  if (!left.joinNext?.(right)) return
  if (cursor.index === index) cursor.index--
  removeContentItem(paragraph, index, 2)
}

/** What is selected after text was inserted before a paragraph's own. With 'none', the cursor is between both texts. */
type JoinSelection = 'none' | 'inserted' | 'own'

/**
 * Inserts the content of `source` before the paragraph's own. The caller removes `source`, which is left without
 * content. Without `selected`, the cursor and the selection don't change.
 */
export function prependParagraphContent(paragraph: CParagraph, source: CParagraph, selected?: JoinSelection): void {
  dropEndMark(source, source.content.length - 1)
  const moved = detachContentItems(source, 0)
  insertContentItems(paragraph, 0, moved)
  paragraphSection.set(source, undefined)
  if (!selected) return
  removeSelection(paragraph)
  const { content, cursor, selection } = paragraph
  if (selected === 'none') {
    setContentPos(paragraph, new CParagraphContentPos(moved.length, 0))
  } else {
    if (selected === 'inserted') selectItems(paragraph, 0, moved.length - 1)
    else selectItems(paragraph, moved.length, content.length - 1)
    cursor.index = selection.end
  }
}
