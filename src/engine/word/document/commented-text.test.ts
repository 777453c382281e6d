/*
 * Checks that a comment goes when its text goes: a plain deletion removes it at once, a tracked
 * one only when the revision is accepted. Each case tries both on one document, and the undo
 * between them brings back text and comment for the second.
 */
import { expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { addCommentMarks } from '../blocks/comment-commands'
import { bytesOf } from '../blocks/container.test-model'
import { removeSelected } from '../blocks/enter-and-delete'
import { acceptRevisions } from '../revisions/content-revisions'
import { registerFieldDocument } from '../text/fields/field-document'
import { DocComment } from '../text/marks/doc-comment'
import { trackChanges } from '../text/props/track-changes-state'
import { documentHistory as history, textDocument } from './document.test-model'

test.each(['a [bc]| d', 'a {x [yz]| w} d', 'a [b{c]|d} e', 'a [bc¶de]| f', 'a [b¶{c}¶d]| e'])(
  'deletes the comment on %j with its text, or when the tracked deletion is accepted',
  notation => {
    resetEngine()
    const document = textDocument(notation)
    registerFieldDocument(document)
    const comment = new DocComment()
    document.comments.add(comment)
    addCommentMarks(document, comment.id)
    const before = bytesOf(document)
    const isThere = (): boolean => document.comments.getComment(comment.id) !== null

    history.createPoint()
    removeSelected(document, 'backwards')
    expect(isThere()).toBe(false)
    history.undo()
    // The bytes were taken after the marks were added, so the undo has to restore more than the
    // comment's entry in the list.
    expect([isThere(), bytesOf(document)]).toEqual([true, before])

    history.createPoint()
    trackChanges.isOn = true
    removeSelected(document, 'backwards')
    // The switch is shared state outside the document, so it is on for this deletion only.
    trackChanges.isOn = false
    expect(isThere()).toBe(true)
    acceptRevisions(document, { isWhole: true })
    expect(isThere()).toBe(false)
  },
)
