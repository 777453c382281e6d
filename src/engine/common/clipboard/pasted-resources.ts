/** Copies what pasted text uses into the target document: styles, lists, comments and notes. */
import { runWithoutHistory } from '../base/history/run-without-history'
import { objectRegistry } from '../base/object-registry'
import { CSelectedFragment } from '../../word/blocks/selected-fragment'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { copyElements } from '../../word/blocks/element-controls'
import type { Document } from '../../word/document/document'
import { findListAround } from '../../word/document/list-around'
import { currentText } from '../../word/document/position-types'
import type { CNoteContent } from '../../word/sections/notes/note-content'
import { CParagraphCommentMark } from '../../word/text/marks/comment-mark'
import { DocComment } from '../../word/text/marks/doc-comment'
import { marksOf } from '../../word/text/marks/mark-index'
import type { CopyOptions } from '../../word/text/run/run-copy'
import type { PastedText } from '../binary/word/paste-reader'
import { tieCopies } from '../drawing/objects/shape/connector-ties'
import { keepLooks } from './kept-looks'
import { copyPrompts } from './copied-prompts'
import { addUsedStyles, CopiedLists, createNotesFor, nameLists, withOtherTexts } from './copied-resources'

/**
 * Copies pasted elements so that they refer only to styles, lists, notes and comments of `target`. The copies aren't
 * part of the document yet. Must be called inside an action, because styles, lists and comments are added to `target`
 * immediately.
 */
export function copyForDocument(
  { content, isLastMarkCopied, document, hasOwnLook = false, hasChanges = false }: PastedText,
  target: Document,
): CSelectedFragment {
  const all = withOtherTexts(content)
  // A pasted list continues a matching list around the cursor, so that clauses can be moved.
  const lists = new CopiedLists(document, target, (_, definition) => {
    const cursor = getCurrentParagraph(currentText(target))
    return cursor && findListAround(target, cursor, definition)?.id
  })
  const styleIds = addUsedStyles(document, target, all, lists)
  if (!hasOwnLook) keepLooks(all, target, styleIds)

  const drawings: NonNullable<CopyOptions['drawings']> = new Map()
  const options: CopyOptions = {
    styleIds,
    withReviewInfo: hasChanges,
    // Notes and texts in drawings may still contain removed words.
    withoutRemoved: !hasChanges,
    withComments: true,
    withBookmarks: true,
    drawings,
  }
  const fragment = new CSelectedFragment()
  let notes: readonly CNoteContent[] = []
  // Copies outside of the document are no change to it, so they aren't recorded in the history.
  runWithoutHistory(() => {
    const copies = objectRegistry.whileCreatingMany(() => copyElements(content, options))
    copies.forEach((copy, i) => fragment.add(copy, isLastMarkCopied || i < copies.length - 1))
    notes = createNotesFor(fragment.getParagraphs(), target, options)
    tieCopies(drawings)
    copyPrompts(document, target, copies)
  })
  // A long table without lists needs no second search for its notes and drawings.
  if (paragraphsOf({ content: all }).some(({ pr }) => pr.NumPr)) {
    nameLists(paragraphsOf({ content: withOtherTexts(fragment.elements.map(({ element }) => element)) }), lists)
  }
  fragment.linkElements()
  const marks = marksOf({ paragraphs: notes.flatMap(paragraphsOf), otherParagraphs: [] })
  const inNotes = marks.filter(mark => mark instanceof CParagraphCommentMark)
  copyComments([...fragment.comments, ...inNotes], document, target)
  return fragment
}

/**
 * Copies the comments about the pasted text to the target document, and updates the ids in their marks. A comment is
 * left out if only a part of its text is pasted.
 */
function copyComments(marks: readonly CParagraphCommentMark[], source: Document, target: Document): void {
  const [starts, ends] = [true, false].map(
    isStart => new Set(marks.flatMap(mark => (mark.isStart === isStart ? mark.commentId : []))),
  )
  const ids = new Map<string, string>()
  for (const mark of marks) {
    const { commentId } = mark
    const comment = source.comments.getComment(commentId)
    if (!ids.has(commentId) && comment && starts?.has(commentId) && ends?.has(commentId)) {
      const copy = new DocComment(comment.data)
      target.comments.add(copy)
      ids.set(commentId, copy.id)
    }
    mark.commentId = ids.get(commentId) ?? ''
  }
}
