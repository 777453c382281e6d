/** Finds the tracked changes at the cursor or in the selection, and accepts or rejects them. */

import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../../blocks/block-container'
import { getCurrentParagraph } from '../../blocks/container-cursor'
import { editedText, isSelectionUse, setCurrentElement, visitTargets } from '../../blocks/container-selection'
import { textsAround } from '../../blocks/text-entry'
import { isMoveRevision, type MoveRevision, type ShownRevision } from '../../revisions/moved-text-groups'
import { elementsTouched, type SearchStart } from '../../revisions/revision-navigation'
import { getSelectedCells, selectRows } from '../../tables/selected-cells'
import { Table } from '../../tables/table'
import type { BlockElement } from '../../text/block-element'
import { selectionEnds } from '../../text/cursor/cursor-moves'
import { getContentPos, getStartPos } from '../../text/cursor/paragraph-selection'
import { contentPosOf, elementBefore, elementBehind, placeAt, type TextPlace } from '../../text/cursor/text-walk'
import type { Direction } from '../../text/item-contract'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import { c_oZylRevisionsMove } from '../../text/props/review-info'
import { runWithoutTrackedRevisions } from '../../text/props/track-changes-state'
import type { Revision } from '../../text/revisions/revision'
import { filterSelected, reviewAnchorIn, type ReviewAnchor } from '../../text/revisions/revisions-collector'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'
import { moveCursorToPlace, selectBetween } from '../field-edits'
import { loadDocumentState, saveDocumentState } from '../held-selection'
import { currentText } from '../position-types'
import { type ReviewDecision, reviewText } from '../revision-commands'
import { selectedTexts } from '../selected-texts'
import { movedTextOf, selectMovePart } from './move-parts'
import { reviewMove } from './review-moves'

/** Largest number of selected paragraphs that are searched each time the selection changes. */
const mostParagraphs = 200

/**
 * Returns the changes of the first selected paragraph that has any, or of the paragraph with the cursor. Changes of the
 * tables around it follow.
 */
export function revisionsAtCursor(document: Document): readonly Revision[] {
  return findRevisions(document, { enough: 1, most: mostParagraphs })
}

/** Returns all changes that the selection contains or touches, or those at the cursor. */
export function selectedRevisions(document: Document): readonly Revision[] {
  return findRevisions(document, { enough: Infinity, most: Infinity })
}

/** Returns the change at the cursor, or the one that contains the selection. Undefined if more is selected. */
export function onlyRevision(document: Document): Revision | undefined {
  const found = selectedRevisions(document)
  const [only] = found
  if (!only || !isSelectionUse(currentText(document))) return only
  return found.length === 1 && containsSelection(only, document) ? only : undefined
}

/** Whether a change contains all selected rows, or the first and the last selected character. */
function containsSelection(revision: Revision, document: Document): boolean {
  const { element, start, end } = revision
  if (element instanceof Table) return getSelectedCells(element, true).every(({ row }) => isInRows(revision, [row]))
  const text = currentText(document)
  const first = getCurrentParagraph(text, { inSelection: 'first' })
  const last = getCurrentParagraph(text, { inSelection: 'last' })
  if (first !== element || last !== element || typeof start === 'number' || typeof end === 'number') return false
  const [from, to] = selectionEnds(first).map(position => placeAt(first, position))
  const characters = [from && elementBehind(from), to && elementBefore(to)]
  return characters.every(character => {
    const position = character && contentPosOf(character)
    return position && position.compare(start) >= 0 && position.compare(end) < 0
  })
}

/**
 * Searches at most `most` selected paragraphs until `enough` changes are found, and then the tables around these
 * paragraphs.
 */
function findRevisions(
  document: Document,
  { enough, most }: { readonly enough: number; readonly most: number },
): readonly Revision[] {
  const { revisions } = document
  const found: Revision[] = []
  const tables = new Map<Table, readonly number[]>()
  let remaining = most
  for (const text of selectedTexts(document)) {
    visitTargets(text, paragraph => {
      if (found.length >= enough || remaining-- <= 0) return
      for (const [table, rows] of tablesAround(paragraph, tables)) tables.set(table, rows)
      found.push(...filterSelected(paragraph, revisions.getRevisions(paragraph)))
    })
  }
  for (const [table, rows] of tables) {
    found.push(...revisions.getRevisions(table).filter(revision => isInRows(revision, rows)))
  }
  return found
}

/**
 * Returns the position next to the first selected line, or next to the line with the cursor. Undefined before the first
 * layout.
 */
export function reviewAnchor(document: Document): ReviewAnchor | undefined {
  const paragraph = getCurrentParagraph(currentText(document), { inSelection: 'first' })
  return paragraph && reviewAnchorIn(paragraph)
}

const isInRows = ({ start, end }: Revision, rows: readonly number[]): boolean =>
  typeof start === 'number' && typeof end === 'number' && rows.some(row => start <= row && row <= end)

function tablesAtCursor(document: Document): Iterable<readonly [Table, readonly number[]]> {
  const paragraph = getCurrentParagraph(currentText(document))
  return paragraph ? tablesAround(paragraph) : []
}

/**
 * Yields the tables around a paragraph, the innermost first, with their rows that are selected or contain the cursor.
 * Known tables are left out.
 */
function* tablesAround(
  paragraph: CParagraph,
  known?: ReadonlyMap<Table, unknown>,
): Generator<readonly [Table, readonly number[]]> {
  for (const [text, index] of textsAround(paragraph)) {
    const table = text.content[index]
    if (!(table instanceof Table) || known?.has(table)) continue
    yield [table, getSelectedCells(table, true).map(({ row }) => row)]
  }
}

/** Returns a string that stays the same until the selection or the cursor changes. */
export function describeSelection(document: Document): string {
  const positions = selectedTexts(document).map(text => {
    const edges = isSelectionUse(text) ? (['first', 'last'] as const) : [undefined]
    return edges.map(edge => {
      const paragraph = getCurrentParagraph(text, edge && { inSelection: edge })
      return paragraph && [paragraph.id, edge ? selectionEnds(paragraph) : getContentPos(paragraph)]
    })
  })
  return JSON.stringify([positions, Array.from(tablesAtCursor(document), ([, rows]) => rows)])
}

/** Returns where the search for the next change begins: at the cursor, or at the edge of the selection. */
export function searchStart(document: Document, direction: Direction): SearchStart | undefined {
  const text = currentText(document)
  const edge = isSelectionUse(text) ? (direction > 0 ? 'last' : 'first') : undefined
  const paragraph = getCurrentParagraph(text, edge && { inSelection: edge })
  if (!paragraph) return undefined
  const [[table, rows] = []] = tablesAtCursor(document)
  if (table?.selection.isOfCells && rows) {
    const first = Math.min(...rows)
    return {
      element: table as Table & BlockElement,
      isAhead: ({ end }) => typeof end === 'number' && (direction > 0 ? end >= first : end <= first),
    }
  }
  const cursor = getContentPos(paragraph)
  const { continues } = document.revisions
  return {
    element: paragraph as CParagraph & BlockElement,
    isAhead: ({ start, end }) =>
      typeof start !== 'number' &&
      typeof end !== 'number' &&
      (direction > 0
        ? continues
          ? end.compare(cursor) > 0
          : start.compare(cursor) >= 0
        : continues
          ? start.compare(cursor) < 0
          : end.compare(cursor) <= 0),
  }
}

/** Selects the text or table rows that a change affects. */
export function selectRevision(document: Document, revision: ShownRevision): void {
  if (isMoveRevision(revision)) {
    const move = movedTextOf(document, revision)
    const isFrom = revision.moveType === c_oZylRevisionsMove.MoveFrom
    if (move) selectMovePart(document, isFrom ? move.from : move.to)
    return
  }
  const { element, start, end } = revision
  if (element instanceof Table && typeof start === 'number' && typeof end === 'number') {
    selectTableRows(document, element, start, end)
  } else if (typeof start !== 'number' && typeof end !== 'number') {
    const [from, to] = [placeAt(element as CParagraph, start), placeAt(element as CParagraph, end)]
    if (from && to) selectBetween(document, from, to)
  }
}

function selectTableRows(document: Document, table: Table, first: number, last: number): void {
  const paragraph = table.rows[first]?.cells[0]?.content.content.find(isParagraph)
  const place = paragraph && placeAt(paragraph, getStartPos(paragraph))
  const text = containerOf(table.parent)
  if (!place || !text) return
  moveCursorToPlace(document, place)
  selectRows(table, first, last)
  setCurrentElement(text, table.index)
}

/** Accepts or rejects one change in one undo step. The cursor stays in its place. Returns false if this was refused. */
export function reviewRevision(document: Document, revision: ShownRevision, decision: ReviewDecision): boolean {
  const members = isMoveRevision(revision) ? revision.members : [revision]
  const elements = [...elementsTouched(members, decision === 'accept')]
  const move = movedTextOf(document, revision)
  const step = (): void => {
    const leave = holdPlace(document, members[0]!)
    runWithoutTrackedRevisions(() => {
      if (move) reviewMove(document, move, members[0]!.userId, decision)
      else {
        selectRevision(document, revision)
        const text = containerOf(members[0]!.element.parent)
        if (text) reviewText(text, decision, { kind: revision.kind })
      }
    })
    leave()
  }
  return runAction(document, DocumentAction.Revisions, step, { elements, kind: LockCheckKind.CheckParaProps })
}

/**
 * Accepts or rejects the selected changes in one undo step. Only the selected part of a change is reviewed, but all of a
 * move, because text would be lost if its two places were reviewed differently. Returns false if this was refused.
 */
export function reviewSelection(document: Document, decision: ReviewDecision): boolean {
  const elements = new Set<BlockElement>()
  for (const text of selectedTexts(document))
    visitTargets(text, paragraph => void elements.add(paragraph as CParagraph & BlockElement))
  const moves = new Map<string, MoveRevision>()
  for (const revision of selectedRevisions(document)) {
    const shown = document.revisions.asShown(revision)
    const move = movedTextOf(document, shown)
    if (!move || !isMoveRevision(shown)) continue
    moves.set(move.name, shown)
    for (const paragraph of [...move.from.paragraphs, ...move.to.paragraphs])
      elements.add(paragraph as CParagraph & BlockElement)
  }
  const step = (): void =>
    runWithoutTrackedRevisions(() => {
      if (moves.size > 0) reviewMoves(document, moves.values(), decision)
      for (const text of selectedTexts(document).map(editedText)) if (text) reviewText(text, decision, {})
    })
  return runAction(document, DocumentAction.Revisions, step, {
    elements: [...elements],
    kind: LockCheckKind.CheckParaProps,
  })
}

/** Accepts or rejects moves at both of their places. The selection stays, as far as its text does. */
function reviewMoves(document: Document, moves: Iterable<MoveRevision>, decision: ReviewDecision): void {
  const selected = saveDocumentState(document)
  for (const revision of moves) {
    const move = movedTextOf(document, revision)
    if (move) reviewMove(document, move, revision.userId, decision)
  }
  document.removeSelection()
  loadDocumentState(document, selected)
  selected.release()
}

/** Returns a function that moves the cursor to where a change was, even if its text or paragraph has been removed. */
function holdPlace(document: Document, { element, start }: Revision): () => void {
  const text = containerOf(element.parent)
  const { index } = element
  const paragraph = isParagraph(element as BlockElement) ? (element as CParagraph) : undefined
  const place = paragraph && typeof start !== 'number' ? placeAt(paragraph, start) : undefined
  const before = place && elementBefore(place)
  return () => {
    const isThere = before?.run.paragraph === paragraph && before?.run.elements[before.position] === before?.element
    const found = before && isThere ? { run: before.run, position: before.position + 1 } : text && startOf(text, index)
    document.removeSelection()
    if (found) moveCursorToPlace(document, found)
  }
}

/** Returns the start of the element at an index, or of the last element if there are fewer. */
function startOf({ content }: CBlockContainer, index: number): TextPlace | undefined {
  const element = content[Math.min(index, content.length - 1)]
  if (!isParagraph(element)) {
    const inner = element?.getContainers()[0]
    return inner && startOf(inner, 0)
  }
  return placeAt(element, getStartPos(element))
}
