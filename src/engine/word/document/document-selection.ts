import { moveCursorToEnd, moveCursorToStart } from '../blocks/container-cursor'
import {
  isSelectionEmpty,
  isSelectionUse,
  selectedMarkers,
  selectedRange,
  setSelectedRange,
  visitTargets,
} from '../blocks/container-selection'
import { DocPosType, type CursorMove } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { compiledProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { DropCap } from '../text/props/frame-props'
import type { CListRef } from '../text/props/list-ref'
import { ActionFlag, request } from './actions'
import type { Document } from './document'
import { currentText, setPositionType } from './position-types'
import { selectedTexts } from './selected-texts'

/** Selects whole elements of the body. Indexes outside the body are limited to its ends. */
export function selectBodyRange(document: Document, first: number, last: number): void {
  document.removeSelection()
  setPositionType(document, DocPosType.Content)
  const end = document.content.length - 1
  const start = Math.max(0, Math.min(first, end))
  const reached = Math.max(start, Math.min(last, end))
  for (const element of document.content.slice(start, reached + 1)) element.selectAll(1)
  setSelectedRange(document, start, reached)
  request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface | ActionFlag.UpdateRulers)
}

export function moveCursorToStartOfDocument(document: Document, move?: CursorMove): void {
  setPositionType(document, DocPosType.Content)
  moveCursorToStart(document, move)
}

export function moveCursorToEndOfDocument(document: Document, move?: CursorMove): void {
  setPositionType(document, DocPosType.Content)
  moveCursorToEnd(document, move)
}

/** Whether the selection can be copied. Selected list markers can't. */
export function canCopyCut(document: Document): boolean {
  const text = currentText(document)
  if (selectedTexts(document).length > 1) return true
  if (text.cursor.type === DocPosType.DrawingObjects && !document.drawings?.isEditingText()) return true
  return isSelectionUse(text) && !isSelectionEmpty(text) && !selectedMarkers(text)
}

/**
 * Whether a drop cap can be added to the current paragraph. The paragraph must contain something, and must be in the
 * body, outside frames and not after another drop cap.
 */
export function canAddDropCap(document: Document): boolean {
  const { cursor, selection, content } = document
  if (cursor.type !== DocPosType.Content) return false
  const element = content[selection.isUsed ? selectedRange(document)[0] : cursor.index]
  if (!isParagraph(element) || compiledProps(element).ParaPr.FramePr || element.isEmpty()) return false
  const { previous } = element
  const before = isParagraph(previous) ? compiledProps(previous).ParaPr.FramePr?.DropCap : undefined
  return before === undefined || before === DropCap.None
}

/**
 * Returns the list whose markers are selected. With `ofParagraphs` it is the list of all selected paragraphs, without a
 * level if their levels differ. Returns undefined if there is no common list.
 */
export function getSelectedListRef(document: Document, { ofParagraphs = false } = {}): CListRef | undefined {
  const text = currentText(document)
  if (!ofParagraphs) return selectedMarkers(text)?.current.numPr?.copy()
  const references = getSelectedParagraphs(document).map(({ numPr }) => numPr)
  const [first] = references
  if (!first || references.some(other => other?.NumId !== first.NumId)) return undefined
  const reference = first.copy()
  if (references.some(other => other?.Lvl !== first.Lvl)) reference.Lvl = undefined
  return reference
}

export function getSelectedParagraphs(document: Document): readonly CParagraph[] {
  const found: CParagraph[] = []
  visitTargets(currentText(document), paragraph => found.push(paragraph))
  return found
}
