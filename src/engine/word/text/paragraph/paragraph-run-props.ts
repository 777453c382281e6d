import type { ParagraphItem, SplitRun } from '../item-contract'
import { CRunProps, type RunPropsRequest } from '../props/run-props'
import { CNoteElement } from '../run/note-references'
import { clearedLook, nextFontSizes, setRunProps, type FontSizes } from '../run/run-formatting'
import type { CTextRun } from '../run/text-run'
import { CParagraphNearPos, isTextRun } from '../cursor/content-pos'
import { placeSplitParts } from '../cursor/paragraph-positions'
import {
  getContentPos,
  isCursorAtEnd,
  isCursorAtStart,
  isEndMarkSelected,
  targetItems,
  removeSelection,
  selectedItems,
  setSelectionContentPos,
} from '../cursor/paragraph-selection'
import { contentPosOf, cursorPlace, typingPlace } from '../cursor/text-walk'
import { wordAround } from '../cursor/word-edges'
import { compiledProps, unscaledMarkProps, unscaledRunProps } from './compiled-props'
import { correctContent, moveCursorTo, setContentPos } from './content-correction'
import { propsForTyping } from './neighbour-props'
import type { CParagraph } from './paragraph'
import { endRunOf, insertContentItems, runsOf } from './paragraph-content'
import { applyMarkProps } from './paragraph-mark'

/**
 * Formats the selected part of an item or the text that is typed next at its cursor, or with `toAll` the whole item.
 * Returns the new parts if a run was split.
 */
type ItemChange = (item: ParagraphItem, toAll: boolean) => SplitRun | undefined

/**
 * Formats the selection, or the text that is typed next. At the end of the paragraph, its mark is formatted too, so
 * that text typed there later looks the same. In a list, where the mark formats the number, this happens only if the
 * mark is selected or the whole paragraph is formatted.
 */
export function applyRunProps(paragraph: CParagraph, request: RunPropsRequest): void {
  changeItems(paragraph, (item, toAll) => item.applyRunProps(request, toAll))
  if (isMarkTarget(paragraph)) changeMark(paragraph, request)
}

const clearedBesideStyle: RunPropsRequest = { ...clearedLook, RStyle: undefined }

/** Removes the text formatting of the selection. Links and note numbers keep their character style. */
export function clearRunProps(paragraph: CParagraph): void {
  const hasOwnStyle = (item: ParagraphItem): boolean =>
    item.itemKind === 'hyperlink' || (isTextRun(item) && item.elements.some(element => element instanceof CNoteElement))
  changeItems(paragraph, (item, toAll) =>
    item.applyRunProps(hasOwnStyle(item) ? clearedBesideStyle : clearedLook, toAll),
  )
  if (isMarkTarget(paragraph)) changeMark(paragraph, clearedLook)
}

/**
 * Increases or decreases the font size of the selection by one step. Without a selection, the word around the cursor is
 * changed or, outside of words, the text that is typed next.
 */
export function stepSelectionFontSize(paragraph: CParagraph, increase: boolean): void {
  const isAtText = !paragraph.applyToAll && !paragraph.selection.isUsed
  const place = isAtText ? cursorPlace(paragraph) : undefined
  const word = place && wordAround(place)?.map(contentPosOf)
  const [start, end] = word ?? []
  if (!place || !start || !end) {
    stepSizes(paragraph, increase)
    return
  }
  const cursor = new CParagraphNearPos(place.run, place.position)
  setSelectionContentPos(paragraph, start, end)
  stepSizes(paragraph, increase)
  removeSelection(paragraph)
  const position = cursor.getContentPos()
  cursor.release()
  if (position) setContentPos(paragraph, position)
}

function stepSizes(paragraph: CParagraph, increase: boolean): void {
  const ofMark = nextFontSizes(unscaledMarkProps(paragraph), increase)
  changeItems(paragraph, (item, toAll) => item.stepFontSize(increase, toAll))
  const sizes = followLastText(paragraph) ?? ofMark
  if (isMarkTarget(paragraph)) changeMark(paragraph, sizes)
}

/**
 * Gives the font size of the last text to the empty runs after it, in which the next text is typed. Another size can
 * have been chosen there. Returns its sizes, or undefined if this text isn't selected.
 */
function followLastText(paragraph: CParagraph): FontSizes | undefined {
  const runs = [...runsOf(paragraph)].filter(run => run !== endRunOf(paragraph))
  const index = runs.findLastIndex(run => !run.isEmpty())
  const text = runs[index]
  if (!text || (!paragraph.applyToAll && text.isSelectionEmpty())) return undefined
  const { FontSize, FontSizeCS } = unscaledRunProps(text)
  for (const run of runs.slice(index + 1)) run.applyRunProps({ FontSize, FontSizeCS }, true)
  return { FontSize, FontSizeCS }
}

function isMarkTarget(paragraph: CParagraph): boolean {
  if (paragraph.applyToAll) return true
  if (paragraph.selection.isUsed) return isEndMarkSelected(paragraph)
  const { NumPr: list } = compiledProps(paragraph).ParaPr
  return isCursorAtEnd(paragraph) && (!list || list.isNone)
}

function changeMark(paragraph: CParagraph, request: RunPropsRequest): void {
  applyMarkProps(paragraph, request)
  const endRun = endRunOf(paragraph)
  if (!endRun) return
  const props = paragraph.markPr.copy()
  props.PrChange = endRun.pr.PrChange
  setRunProps(endRun, props)
}

function changeItems(paragraph: CParagraph, change: ItemChange): void {
  const { content, selection } = paragraph
  if (paragraph.applyToAll) {
    for (const item of content.slice()) change(item, true)
    return
  }
  // An empty run can be left where text was about to be typed earlier. The one at the end is formatted with the text
  // before it.
  correctContent(paragraph)
  const place = selection.isUsed ? undefined : typingPlace(paragraph)
  if (place) moveCursorTo(paragraph, place)
  const [first, last] = targetItems(paragraph)
  for (const run of selection.isUsed ? emptyRunsBeside(paragraph, first, last) : []) change(run, true)
  // The last item is changed first, because parts that are split off don't move the items before them.
  for (let index = last; index >= first; index--) {
    const item = content[index]
    if (!item || (selection.isUsed && item.isSelectionEmpty() && !isEmptyRun(item))) continue
    const split = change(item, index > first && index < last)
    if (!split) continue
    placeSplitParts(paragraph, index, split, items => insertContentItems(paragraph, index + 1, items))
    paragraph.cursor.line = -1
  }
}

/** Whether the item is a run without text. Text can be typed into it later, for example before a link. */
function isEmptyRun(item: ParagraphItem | undefined): item is CTextRun {
  return item !== undefined && isTextRun(item) && item.isEmpty()
}

/**
 * Returns the empty runs at the start and the end of the paragraph that are outside the selected items, from `first` to
 * `last`, although all text up to them is selected.
 */
function emptyRunsBeside(paragraph: CParagraph, first: number, last: number): readonly CTextRun[] {
  const { content } = paragraph
  const ends = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')]
  const start = first > 0 && ends.some(end => isCursorAtStart(paragraph, end)) ? content[0] : undefined
  const end = last < content.length - 2 && ends.some(end => isCursorAtEnd(paragraph, end)) ? content.at(-2) : undefined
  return [start, end].filter(isEmptyRun)
}

/**
 * Returns the formatting that the screens show: that of text typed at the cursor, or that of the first text in the
 * selection.
 */
export function getDirectRunProps(paragraph: CParagraph): CRunProps {
  const { applyToAll, selection } = paragraph
  const place = applyToAll || selection.isUsed ? undefined : typingPlace(paragraph)
  const props = place ? propsForTyping(place) : findFormatted(paragraph)?.getDirectRunProps()
  return props?.copy() ?? new CRunProps()
}

function findFormatted(paragraph: CParagraph): ParagraphItem | undefined {
  const { content, cursor, selection } = paragraph
  if (paragraph.applyToAll) return content.find(item => !item.isEmpty())
  if (!selection.isUsed) return content[cursor.index]
  const [first, last] = selectedItems(paragraph)
  return content.slice(first, last).find(item => !item.isSelectionEmpty()) ?? content[last]
}
