import { history } from '../../common/base/history/history'
import { UserInfoParser } from '../../common/base/user-info-parser'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import {
  type CommentDisplayCommands,
  registerCommentDisplayCommands,
} from '../../common/editor/comments/comment-commands'
import type { zyl_CCommentDataWord } from '../../common/editor/comments/comment-data'
import { addCommentMarks } from '../blocks/comment-commands'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { selectedDrawings } from '../blocks/container-selection'
import { getSelectedText } from '../blocks/text-queries'
import { ActionFlag, finishAction, request, startAction } from '../document/actions'
import type { Document } from '../document/document'
import { DocumentAction } from '../document/document-dfh'
import { moveCursorToPlace, selectBetween } from '../document/field-edits'
import { loadDocumentState, saveDocumentState } from '../document/held-selection'
import { currentText } from '../document/position-types'
import { outsidePreview } from '../document/review/review-display'
import { hasSelection } from '../document/selected-texts'
import { DocPosType } from '../text/block-element'
import { neighbourRun, placeAt } from '../text/cursor/text-walk'
import { getWordRangeAtCursor } from '../text/cursor/word-sentence-ranges'
import { commentData, DocComment, DocCommentData } from '../text/marks/doc-comment'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { WordEditor } from './word-editor'

/** Largest length of the commented text that a comment quotes, in UTF-16 units. */
const longestQuote = 1000

/** Whether a comment can be added at the cursor. Files can't store comments in headers and footers. */
function canAddComment({ document }: WordEditor): boolean {
  const text = currentText(document)
  // Text in a review preview has no corresponding place in the document.
  if (document.cursor.type === DocPosType.HdrFtr || document.isReviewPreview) return false
  return text.selection.markers === undefined && getCurrentParagraph(text) !== undefined
}

/**
 * Changes comments in one undo step, even if the user may only comment. The change isn't tracked. If `step` returns
 * false, the change is discarded. Returns whether it was kept.
 */
function changeComments(document: Document, step: () => boolean | void): boolean {
  document.editor?.input.acceptComposed()
  startAction(document, DocumentAction.Comments, undefined, ActionFlag.All & ~ActionFlag.ScrollToCursor)
  try {
    const isDone = runWithoutTrackedRevisions(step) !== false
    if (!isDone) history.removeLastPoint()
    return isDone
  } catch (error) {
    history.removeLastPoint()
    throw error
  } finally {
    finishAction(document)
  }
}

/**
 * Changes a comment in the document itself, because a review preview may lack the comment. Returns false if the
 * document doesn't have it either.
 */
function changeComment({ document }: WordEditor, id: string, change: (comment: DocComment) => void): boolean {
  return outsidePreview(document, () => {
    const comment = document.comments.getComment(id)
    if (comment) changeComments(document, () => change(comment))
    return comment !== null
  })
}

/**
 * Marks the selected text as commented. Without a selection, this is the word at the cursor or, without a word, the
 * cursor position. Returns the text, or undefined if it can't have a comment.
 */
function markCommentedText(document: Document, commentId: string): string | undefined {
  const text = currentText(document)
  const state = saveDocumentState(document)
  const affectsDrawing = selectedDrawings(text)?.isEditingText() === false
  const paragraph = affectsDrawing || hasSelection(document) ? undefined : getCurrentParagraph(text)
  const { start, end } = (paragraph && getWordRangeAtCursor(paragraph)) ?? {}
  const [from, to] = [start, end].map(position => paragraph && position && placeAt(paragraph, position))
  if (from && to) selectBetween(document, from, to)
  const quote = (getSelectedText(text) ?? '').replaceAll(/\r\n?/g, '\n')
  const isMarked = addCommentMarks(text, commentId)
  loadDocumentState(document, state, false)
  state.release()
  return isMarked ? quote.slice(0, longestQuote) : undefined
}

function addComment(document: Document, data: DocCommentData): boolean {
  const { comments } = document
  const comment = new DocComment(data.share())
  comments.add(comment)
  const QuoteText = markCommentedText(document, comment.id)
  if (QuoteText === undefined) return false
  if (QuoteText !== '') commentData.set(comment, Object.assign(data.copy(), { QuoteText }).share())
  comments.setCurrentId(comment.id)
  return true
}

/** Returns a comment by its id. Undefined if it doesn't exist or the user may not see it. */
function findSeenComment({ comments }: Document, id: string): DocComment | undefined {
  const comment = comments.getComment(id)
  return comment && UserInfoParser.canViewComment(comment.data.UserName ?? '') ? comment : undefined
}

function selectCommentedText(document: Document, id: string): void {
  const { start, end } = document.comments.getMarks(id) ?? {}
  const [first, last] = [start && neighbourRun(start, 1), end && neighbourRun(end, -1)]
  if (!first || !last) return
  const [from, to] = [
    { run: first, position: 0 },
    { run: last, position: last.elements.length },
  ]
  selectBetween(document, from, to)
  if (!hasSelection(document)) moveCursorToPlace(document, from)
  request(document, ActionFlag.All & ~ActionFlag.Recalculate)
}

const unrestricted = {
  zyl_canAddComment: canAddComment,

  zyl_selectComment(editor: WordEditor, id: string): void {
    const { document } = editor
    if (findSeenComment(document, id)) selectCommentedText(document, id)
  },

  zyl_showComment(editor: WordEditor, id: string, _flag?: boolean): void {
    const { document, comments } = editor
    if (!findSeenComment(document, id)) return
    if (!comments.getCommentsHere().includes(id)) selectCommentedText(document, id)
    comments.tellWhatIsHere(id)
  },
}

const commands = {
  zyl_addComment(editor: WordEditor, data: zyl_CCommentDataWord): boolean {
    const { document, comments } = editor
    const write = (): boolean => changeComments(document, () => addComment(document, data.toRecord(DocCommentData)))
    const isAdded = canAddComment(editor) && comments.write(write)
    if (!isAdded) editor.refuse()
    return isAdded
  },

  zyl_changeComment: (editor: WordEditor, id: string, data: zyl_CCommentDataWord): boolean =>
    changeComment(editor, id, comment => commentData.set(comment, data.toRecord(DocCommentData, comment.data).share())),

  zyl_removeComment: (editor: WordEditor, id: string): boolean =>
    changeComment(editor, id, () => editor.document.comments.removeComment(id)),
}

registerCommands(WordEditor, 'none', unrestricted)
registerCommands(WordEditor, 'comment', commands)
registerCommentDisplayCommands(WordEditor)
declare module './word-editor' {
  interface WordEditor
    extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands>, CommentDisplayCommands {}
}
