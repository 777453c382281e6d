/*
 * Gathers the operations that callers outside the paragraph use into one object, mostly by passing
 * on functions from the layout, cursor, typing and revision modules. The small functions below
 * adapt a single paragraph to calls that also make sense for larger parts of a text: the selection
 * state is a list with one entry, and the targets to visit are the paragraph itself. Nothing is
 * stored here; state is read from and written to the paragraph that is passed in.
 */
import type { LockCheck, LockCheckKind } from '../../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../../blocks/block-container'
import type { BlockElement, SearchStep, SelectionState } from '../block-element'
import type { ParagraphContainer } from '../item-contract'
import type { Bounds } from '../layout/layout-records'
import { recalculatePart } from '../layout/paragraph-layout'
import { collectRevisions } from '../revisions/revisions-collector'
import { acceptRevisions, rejectRevisions } from '../revisions/paragraph-revisions'
import type { CopyOptions } from '../run/run-copy'
import { moveCursorLeft, moveCursorRight } from '../cursor/cursor-moves'
import { moveCursorDown, moveCursorUp } from '../cursor/line-moves'
import { isEndMarkSelected } from '../cursor/paragraph-selection'
import { getNearPosAt } from '../cursor/pointer-places'
import {
  restoreParagraphSelection,
  saveParagraphSelection,
  type CParagraphSelectionState,
} from '../cursor/selection-states'
import { removeAtCursor } from '../typing/typing'
import { getMinMaxContentWidth, shiftPart } from './content-bounds'
import { copyParagraph } from './copy'
import { refusesChange } from './locked-items'
import type { CParagraph } from './paragraph'
import { nextSearchResultId } from './paragraph-search'

/** Members of a paragraph that commands, reviews and the layout of containers use. */
export const paragraphCommands = {
  getCurrentContainer,
  visitTargets: visitTargets,
  // Empty rather than undefined, so a caller can loop over the result without a special case for
  // paragraphs.
  getContainers: (): readonly CBlockContainer[] => [],

  recalculatePart,
  getPartBounds,
  shiftPart,
  getMinMaxContentWidth,
  getDropPlace: getNearPosAt,

  moveCursorLeft,
  moveCursorRight,
  moveCursorUp,
  moveCursorDown,
  isSelectedAll,
  // The state is wrapped in an array because `setSelectionState` reads its own entry by index, by
  // default the last one.
  getSelectionState: (paragraph: CParagraph): SelectionState => [saveParagraphSelection(paragraph)],
  setSelectionState,

  removeSelected: removeAtCursor,
  copy,
  checkLock,
  nextSearchResult: (paragraph: CParagraph, step: SearchStep): string | undefined =>
    nextSearchResultId(paragraph, step),
  acceptRevisions,
  rejectRevisions,
  collectRevisions,
  prepareForDeletion,
}

function getCurrentContainer({ parent }: CParagraph): CBlockContainer | undefined {
  return containerOf(parent)
}

function visitTargets(paragraph: CParagraph, visit: (paragraph: CParagraph) => void): void {
  visit(paragraph)
}

/**
 * Registers the paragraph's own lock first, then refuses the check if `refusesChange` objects to
 * this kind of change.
 */
function checkLock(paragraph: CParagraph, check: LockCheck, kind: LockCheckKind): void {
  check.add(paragraph.lock, paragraph.id)
  if (refusesChange(paragraph, kind)) check.refuse()
}

/**
 * Returns the container of a paragraph, or undefined if its parent is missing or isn't a `CBlockContainer`, as in
 * tests.
 */
export function containerOf(parent: ParagraphContainer | undefined): CBlockContainer | undefined {
  return parent && isBlockContainer(parent) ? parent : undefined
}

function isBlockContainer(parent: ParagraphContainer): parent is CBlockContainer {
  return parent.isBlockContainer === true
}

function copy(paragraph: CParagraph, options?: CopyOptions, parent?: ParagraphContainer): BlockElement | undefined {
  return copyParagraph(paragraph, options, parent)
}

/**
 * Without `applyToAll`, the end mark has to be selected as well as each item, so selecting all
 * visible text isn't enough.
 */
function isSelectedAll(paragraph: CParagraph): boolean {
  if (paragraph.applyToAll) return true
  return isEndMarkSelected(paragraph) && paragraph.content.every(item => item.isSelectedAll())
}

/**
 * An index without a part gives bounds of zero size at the origin, so callers don't have to test
 * for undefined.
 */
function getPartBounds({ parts }: CParagraph, partIndex: number): Bounds {
  return parts[partIndex]?.bounds ?? { left: 0, top: 0, right: 0, bottom: 0 }
}

/**
 * An empty state gives index -1 and thus no entry. Such a state, or an entry of another kind,
 * leaves the selection as it is.
 */
function setSelectionState(paragraph: CParagraph, state: SelectionState, index = state.length - 1): void {
  const ownState = state[index]
  if (isOwnState(ownState)) restoreParagraphSelection(paragraph, ownState)
}

function isOwnState(state: unknown): state is CParagraphSelectionState {
  return typeof state === 'object' && state !== null && 'paragraphId' in state
}

/**
 * Loops over a copy, because preparing one item can remove others from `content`, such as the
 * second mark of a comment.
 */
function prepareForDeletion({ content }: CParagraph): void {
  for (const item of content.slice()) item.prepareForDeletion?.()
}
