import { layOutToElement } from '../../layout/layout-slices'
import { layOutChanges } from '../../layout/relayout'
import { findItem, type CParagraphContentPos } from '../../text/cursor/content-pos'
import { getEndPos, getStartPos, setSelectionContentPos } from '../../text/cursor/paragraph-selection'
import { placeAt } from '../../text/cursor/text-walk'
import { updateField } from '../../text/fields/field-editing'
import { buildRefInstruction, RefKind } from '../../text/fields/ref-instruction'
import type { ParagraphItem } from '../../text/item-contract'
import { findSeqField, findSeqFieldEnd } from '../../text/paragraph/caption-fields'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { runsOf } from '../../text/paragraph/paragraph-content'
import { getMarkerText } from '../../text/paragraph/paragraph-text'
import { isFormatWithNumber } from '../../text/numbering/numbering-format'
import { compiledProps, surroundingsOf } from '../../text/paragraph/compiled-props'
import type { CTextRun } from '../../text/run/text-run'
import type { Document } from '../document'
import { elementOfBody } from '../field-edits'
import { insertFieldAtCursor, moveCursorBehind } from './insert-field'

export interface ParagraphReference {
  readonly kind: RefKind
  readonly isHyperlink?: boolean
  /** Whether the reference also says if the place is above or below. */
  readonly withAboveBelow?: boolean
  /** Separator between the numbers of list levels. */
  readonly separator?: string
}

/** A part of a paragraph, counted in elements of its runs. */
type Stretch = readonly [start: number, end: number]

/** Whether the paragraph shows a list number. Bullets don't count. */
export function hasListNumber(paragraph: CParagraph): boolean {
  const reference = compiledProps(paragraph).ParaPr.NumPr
  const level = surroundingsOf(paragraph)
    .numbering?.findList(reference)
    ?.getLevel(reference?.Lvl ?? 0)
  return level?.Format !== undefined && isFormatWithNumber(level.Format) && getMarkerText(paragraph) !== ''
}

/**
 * Inserts a reference to a paragraph at the cursor. With the label of a caption, the reference is to the part of the
 * caption that `reference.kind` names. A hidden bookmark marks the target. Must be called inside an action.
 */
export function insertParagraphReference(
  document: Document,
  target: CParagraph,
  reference: ParagraphReference,
  captionLabel?: string,
): void {
  const name = bookmarkOf(document, target, stretchOf(target, reference.kind, captionLabel))
  insertBookmarkReference(document, name, reference, target)
}

/** Inserts a reference to an existing bookmark at the cursor. Must be called inside an action. */
export function insertBookmarkReference(
  document: Document,
  name: string,
  { kind, isHyperlink, withAboveBelow, separator }: ParagraphReference,
  target: CParagraph | undefined = document.bookmarks.getParagraphs(name)[0],
): void {
  const instruction = buildRefInstruction(name, kind, isHyperlink, withAboveBelow, separator)
  const field = instruction && insertFieldAtCursor(document, instruction)
  if (!field || !target) return
  if (kind === RefKind.PageNumber) {
    // Page numbers are only known after the layout.
    layOutChanges(document)
    layOutToElement(document, elementOfBody(document, target))
    updateField(field)
  }
  moveCursorBehind(document, field)
}

function stretchOf(target: CParagraph, kind: RefKind, captionLabel: string | undefined): Stretch {
  const length = elementsBefore(target)
  const number = captionLabel === undefined ? undefined : findSeqFieldEnd(target, captionLabel)
  const end = number && offsetOf(target, number)
  if (end === undefined) return [0, length]
  if (kind === RefKind.CaptionLabel) return [0, end]
  return kind === RefKind.CaptionText ? [end, length] : [0, length]
}

export function hasCaption(paragraph: CParagraph, label: string): boolean {
  return findSeqField(paragraph, label) !== undefined
}

/** Returns the number of elements before a run, or in the whole paragraph if `item` is undefined or isn't a run. */
function elementsBefore(paragraph: CParagraph, item?: ParagraphItem): number {
  const [first] = item && 'content' in item ? [] : [item]
  let count = 0
  for (const run of runsOf(paragraph)) {
    if (run === first) break
    count += run.lastPosition
  }
  return count
}

function offsetOf(paragraph: CParagraph, position: CParagraphContentPos): number | undefined {
  const place = placeAt(paragraph, position)
  return place && elementsBefore(paragraph, place.run) + place.position
}

function positionAt(paragraph: CParagraph, offset: number): CParagraphContentPos | undefined {
  let remaining = offset
  for (const run of runsOf(paragraph)) {
    if (remaining < run.lastPosition) return positionIn(run, remaining)
    remaining -= run.lastPosition
  }
  return undefined
}

function positionIn(run: CTextRun, position: number): CParagraphContentPos | undefined {
  const path = findItem(run)
  path?.append(position)
  return path
}

/** Returns the number of elements before a mark. */
function offsetOfMark(paragraph: CParagraph, mark: ParagraphItem): number {
  const path = findItem(mark)
  let count = 0
  for (const run of runsOf(paragraph)) {
    const runPath = findItem(run)
    if (path && runPath && runPath.compare(path) > 0) break
    count += run.lastPosition
  }
  return count
}

/** Returns the name of the hidden bookmark around exactly this part of the text. Creates it if there is none. */
function bookmarkOf({ bookmarks }: Document, target: CParagraph, [start, end]: Stretch): string {
  const known = bookmarks.bookmarks.find(
    mark =>
      mark.start.name.startsWith('_Ref') &&
      mark.start.paragraph === target &&
      mark.end.paragraph === target &&
      offsetOfMark(target, mark.start) === start &&
      offsetOfMark(target, mark.end) === end,
  )
  if (known) return known.start.name
  const name = bookmarks.newRefBookmarkName()
  const from = start === 0 ? getStartPos(target) : (positionAt(target, start) ?? getEndPos(target))
  const to = positionAt(target, end) ?? getEndPos(target)
  setSelectionContentPos(target, from, to)
  bookmarks.add(name, target)
  target.removeSelection()
  return name
}
