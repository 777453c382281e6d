import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { onResetEngine } from '../../common/base/reset-engine'
import { BlockElementType } from '../text/block-element'
import { removeItem } from '../text/containers/item-rows'
import { CSimpleField } from '../text/containers/simple-field'
import { currentDocument } from '../text/fields/field-document'
import { leaveFieldForInput } from '../text/fields/field-edges'
import { FieldKind } from '../text/fields/instruction-rows'
import { BreakKind, RunElementKind, type ItemParent, type ParagraphItem } from '../text/item-contract'
import type { CParagraphBookmark } from '../text/marks/bookmark-mark'
import { commentMarkId, type CParagraphCommentMark } from '../text/marks/comment-mark'
import { DocComment } from '../text/marks/doc-comment'
import { CParagraphNearPos, isParagraphItem } from '../text/cursor/content-pos'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import { getText } from '../text/paragraph/paragraph-text'
import { cursorPlace, type TextPlace } from '../text/cursor/text-walk'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CReviewInfo } from '../text/props/review-info'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { reviewInfoOfNewText } from '../text/run/run-review'
import { CRunBreak } from '../text/run/simple-elements'
import type { CTextRun } from '../text/run/text-run'
import { turnForText } from '../text/typing/typed-direction'
import { typingRulesOf } from '../text/typing/typing-rules'
import type { CBlockContainer } from './block-container'
import { getCurrentParagraph } from './container-cursor'
import type { ContainerDocument } from './container-owner'
import { insertBlocks } from './insert-blocks'
import { insertAsOneParagraph, insertInLine, insertIntoForm, insertIntoItem } from './insert-in-line'
import { TablePaste, type CommentPair, type CSelectedFragment } from './selected-fragment'

type InsertionListener = (fragment: CSelectedFragment, container: CBlockContainer) => void
const listeners = new Set<InsertionListener>()
onResetEngine(() => listeners.clear())

/**
 * Registers a listener that is called after text is inserted, for objects that belong to the text, such as notes.
 * Returns a function that removes the listener.
 */
export function onFragmentInserted(listener: InsertionListener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** Place where a fragment is inserted. */
export interface InsertionPlace extends TextPlace {
  readonly paragraph: CParagraph
  readonly container: CBlockContainer
  /** Whether the inserted content is selected afterwards. Otherwise the cursor is placed after it. */
  readonly selects: boolean
  /** Review info for paragraph marks that the insertion creates. Undefined if changes aren't tracked. */
  readonly markInfo: Readonly<CReviewInfo> | undefined
}

export function canInsertFragment(fragment: CSelectedFragment, anchor: CParagraphNearPos): boolean {
  const { run, paragraph } = anchor
  const container = containerOf(paragraph?.parent)
  if (fragment.isEmpty || !run || !paragraph || !container || !anchor.getContentPos()) return false
  if (!paragraph.isInDocument && holdsDocumentContent(fragment)) return false
  return run.math === undefined || equationPaste?.canInsert(fragment) === true
}

/** Inserts fragments into equations, which can contain only their own kind of text. */
interface EquationPaste {
  canInsert(fragment: CSelectedFragment): boolean
  insert: InsertContent
}

let equationPaste: EquationPaste | undefined

/** Registers how fragments are inserted into equations. */
export function registerEquationPaste(paste: EquationPaste): void {
  equationPaste = paste
}

/**
 * Whether the fragment contains something that exists only in documents: tables, drawings, page breaks, notes, content
 * controls and most fields. Slides and sheets have tables and drawings too, but not inside texts.
 */
function holdsDocumentContent(fragment: CSelectedFragment): boolean {
  const holdsItem = (items: readonly ParagraphItem[]): boolean =>
    items.some(
      item =>
        // Fields of the kind `Other` are the numbers and dates of slides.
        (item instanceof CSimpleField && item.kind !== FieldKind.Other) ||
        item.itemKind === 'contentControl' ||
        (isItemParent(item) && holdsItem(item.content)),
    )
  const paragraphs = fragment.getParagraphs()
  const holdsPageBreak = paragraphs.some(paragraph =>
    [...runsOf(paragraph)].some(({ elements }) =>
      elements.some(element => element instanceof CRunBreak && element.breakKind !== BreakKind.Line),
    ),
  )
  return (
    fragment.drawings.length > 0 ||
    fragment.elements.some(({ element }) => element.elementType !== BlockElementType.Paragraph) ||
    holdsPageBreak ||
    fragment.holdsNoteReferences() ||
    fragment.holdsElement(kind => kind === RunElementKind.FieldChar || kind === RunElementKind.InstructionText) ||
    paragraphs.some(({ content }) => holdsItem(content))
  )
}

/**
 * Inserts a fragment at the anchor, in a way that suits the place. The elements themselves are inserted, so the
 * fragment can be used only once. Returns false if it can't be inserted there; nothing has changed then.
 */
export function insertFragment(fragment: CSelectedFragment, anchor: CParagraphNearPos, selects = true): boolean {
  const { paragraph } = anchor
  const { run, position } = placeWithoutPlaceholder(fragment, anchor)
  const container = containerOf(paragraph?.parent)
  if (!run || !paragraph || !container || (run === anchor.run && !canInsertFragment(fragment, anchor))) return false
  const { document } = container
  runWithoutHistory(() => prepare(fragment, paragraph))
  if (document) pairComments(fragment, document)
  const markInfo = reviewInfoOfNewText(paragraph)
  const place: InsertionPlace = { run, position, paragraph, container, selects, markInfo }
  fragment.lastElement = paragraph
  if (!replaceCells(fragment, container)) {
    const insert = chooseWay(fragment, place)
    if (insert === insertIntoForm) insert(fragment, place)
    else runWithoutTrackedRevisions(() => insert(fragment, place))
  }
  for (const listener of listeners) listener(fragment, container)
  return true
}

/** Inserts a fragment at the cursor of the text. A paragraph without letters can take the direction of the new text. */
export function insertAtCursor(fragment: CSelectedFragment, text: CBlockContainer, selects = false): boolean {
  const paragraph = getCurrentParagraph(text)
  const last = fragment.elements.at(-1)
  const joinedText = last?.isSelectedWhole === false && isParagraph(last.element) ? getText(last.element) : undefined
  if (paragraph) leaveFieldForInput(paragraph, fragment.elements.length === 1 ? joinedText : undefined)
  const place = paragraph && cursorPlace(paragraph)
  if (!place) return false
  const anchor = new CParagraphNearPos(place.run, place.position)
  if (joinedText !== undefined && canInsertFragment(fragment, anchor)) turnForText(paragraph, joinedText)
  try {
    return insertFragment(fragment, anchor, selects)
  } finally {
    anchor.release()
  }
}

/** Removes a placeholder at the anchor, and returns the place for the fragment. */
function placeWithoutPlaceholder(
  fragment: CSelectedFragment,
  anchor: CParagraphNearPos,
): { readonly run: CTextRun | undefined; readonly position: number } {
  const { run, paragraph } = anchor
  const rules = run && typingRulesOf(run)
  if (!paragraph || !rules?.isPlaceholder() || !canInsertFragment(fragment, anchor)) return anchor
  rules.beforeInput(paragraph)
  return cursorPlace(paragraph) ?? anchor
}

type InsertContent = (fragment: CSelectedFragment, place: InsertionPlace) => void

/** Pastes a table over existing cells if this was chosen and is possible. */
function replaceCells({ elements, pasteOptions }: CSelectedFragment, container: CBlockContainer): boolean {
  const [first, ...others] = elements
  if (!first || others.length > 0 || pasteOptions.Table !== TablePaste.OverCells) return false
  return tableAround(container)?.replaceCells?.(first.element) === true
}

function chooseWay(fragment: CSelectedFragment, { run, container }: InsertionPlace): InsertContent {
  const [first, ...others] = fragment.elements
  const paragraphs = fragment.getParagraphs()
  const isOne = first !== undefined && others.length === 0 && first.element === paragraphs[0]
  const holders = itemsAround(run.parent)
  if (run.parent?.textForm || typingRulesOf(run)?.acceptsItems === false) return insertIntoForm
  if (run.math && equationPaste) return equationPaste.insert
  if (holders.length > 0 && isOne) return insertIntoItem
  if (isOne && !first.isSelectedWhole) return insertInLine
  if (holders.length > 0 || container.isFixedForm) return insertAsOneParagraph
  return insertBlocks
}

function tableAround(container: CBlockContainer) {
  if (container.owner?.containerKind !== 'cell') return undefined
  return container.outerContainer?.content.find(element => element.getContainers().includes(container))
}

function itemsAround(parent: ItemParent | undefined): readonly ParagraphItem[] {
  return parent && isParagraphItem(parent) ? [parent, ...itemsAround(parent.parent)] : []
}

/**
 * Adapts the fragment to its new place: removes styles that don't exist there and unusable bookmarks, and marks the text
 * as added while changes are tracked.
 */
function prepare(fragment: CSelectedFragment, { isInDocument, parent }: CParagraph): void {
  const styles = parent?.surroundings?.styles
  const inserted = new Set<CDocElementBase>(fragment.elements.map(({ element }) => element))
  for (const paragraph of fragment.getParagraphs()) {
    paragraph.isInDocument = isInDocument
    if (paragraph.pr.PStyle !== undefined && styles && !styles.get(paragraph.pr.PStyle)) {
      const props = paragraph.pr.copy()
      props.PStyle = undefined
      paragraph.pr = props.share()
    }
    const reviewInfo = reviewInfoOfNewText(paragraph)
    // The last paragraph of a table cell stays as long as the cell.
    const keepsMark = !paragraph.next && !inserted.has(paragraph)
    if (reviewInfo) {
      for (const run of runsOf(paragraph)) run.reviewInfo = keepsMark && run.holdsEndMark() ? undefined : reviewInfo
    }
  }
  for (const mark of unusableBookmarks(fragment)) removeItem(mark)
  fragment.linkElements()
}

/**
 * Returns the marks of bookmarks that can't be inserted. If only a part of the text of a bookmark was copied, one of its
 * marks is missing. If its name is already used in the document, the existing text keeps it.
 */
function unusableBookmarks({ bookmarks }: CSelectedFragment): readonly CParagraphBookmark[] {
  const [starts, ends] = [true, false].map(
    isStart => new Set(bookmarks.flatMap(mark => (mark.isStart === isStart ? mark.bookmarkId : []))),
  )
  return bookmarks.filter(({ bookmarkId, name }) => {
    const isWhole = starts?.has(bookmarkId) && ends?.has(bookmarkId)
    return !isWhole || currentDocument?.bookmarks.find(name) !== undefined
  })
}

/**
 * Finds the comments whose two marks are in the fragment. A single mark is removed. If the original text of a comment
 * is still in the document, the inserted text gets a copy of the comment.
 */
function pairComments(fragment: CSelectedFragment, { comments }: Pick<ContainerDocument, 'comments'>): void {
  const marks = new Map<string, { start?: CParagraphCommentMark; end?: CParagraphCommentMark }>()
  for (const mark of fragment.comments) {
    const found = marks.get(mark.commentId) ?? {}
    marks.set(mark.commentId, { ...found, [mark.isStart ? 'start' : 'end']: mark })
  }
  const pairs = new Map<string, CommentPair>()
  for (const [id, { start, end }] of marks) {
    let comment = comments?.getComment(id) ?? undefined
    if (!start || !end || !comment) {
      // Only the marks are removed. The comment stays with the text that it was copied from.
      for (const mark of [start, end]) if (mark) dropMark(mark)
      continue
    }
    if (comments?.getMarks(id)) {
      comment = new DocComment(comment.data)
      comments.add(comment)
      const { id: copyId } = comment
      runWithoutHistory(() => {
        for (const mark of [start, end]) commentMarkId.set(mark, copyId)
      })
    }
    pairs.set(comment.id, { start, end, comment })
  }
  fragment.commentPairs = pairs
  fragment.comments = fragment.comments.filter(mark => mark.parent !== undefined)
}

function dropMark(mark: CParagraphCommentMark): void {
  runWithoutHistory(() => {
    mark.commentId = ''
    removeItem(mark)
  })
}
