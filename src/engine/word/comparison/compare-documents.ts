import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { c_oZylAsyncAction, c_oZylAsyncActionType } from '../../common/base/constants/async-actions'
import { c_oZylError } from '../../common/base/constants/error-ids'
import { runWithCode } from '../../common/base/needs-code'
import { platform } from '../../common/base/platform'
import type { Document } from '../document/document'
import { DocumentAction } from '../document/document-dfh'
import { outsidePreview } from '../document/review/review-display'
import { hasRevisions, reviewAllTexts } from '../document/revision-commands'
import type { WordEditor } from '../editor/word-editor'
import { completeOptions, type ComparisonOptions, type MergeOptions } from './comparison-options'
import { CDocumentComparator } from './document-comparator'
import { CDocumentMerger } from './document-merger'
import { outsideDocument, readSecondDocument } from './second-document'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called if one of two documents to compare has tracked changes. `answer(true)` accepts them and continues. */
    zyl_onAcceptChangesBeforeCompare: [answer: (continues: boolean) => void]
  }
}

const { SharedDocumentError, SecondDocumentError } = c_oZylError.ID
const longAction = [c_oZylAsyncActionType.BlockInteraction, c_oZylAsyncAction.Compare] as const

/** Last comparison of each editor that waits for an answer. */
const waiting = new WeakMap<WordEditor, object>()

/**
 * Adds the differences from another document to the open one, as tracked changes of the user. Existing tracked changes
 * of both are accepted first, if the user agrees. With `skipsQuestion`, the user isn't asked. The promise is resolved
 * when the comparison is complete or the user has been asked.
 */
export async function compareDocuments(
  editor: WordEditor,
  data: string | Uint8Array,
  options?: Partial<ComparisonOptions>,
  skipsQuestion = false,
): Promise<void> {
  const { document } = editor
  const second = await readBlocking(editor, data)
  if (!second) return
  const compare = (): Promise<void> =>
    runBlocking(editor, () =>
      changeDocument(document, () => {
        reviewAllTexts(document, 'accept')
        new CDocumentComparator(document, second, completeOptions(options)).compare()
      }),
    )
  const isChanged = outsidePreview(document, () => hasRevisions(document)) || hasRevisions(second)
  outsideDocument(() => reviewAllTexts(second, 'accept'))
  if (!isChanged || skipsQuestion) return compare()
  const question = {}
  waiting.set(editor, question)
  editor.raise('zyl_onAcceptChangesBeforeCompare', continues => {
    if (waiting.get(editor) !== question) return
    waiting.delete(editor)
    // Another document may have been opened in the meantime.
    if (continues && document === editor.document) void compare()
  })
}

/**
 * Adds the differences from another copy of the open document to it. Tracked changes in both copies keep their authors.
 */
export async function mergeDocuments(
  editor: WordEditor,
  data: string | Uint8Array,
  options?: Partial<MergeOptions>,
): Promise<void> {
  const { document } = editor
  const second = await readBlocking(editor, data)
  if (!second) return
  await runBlocking(editor, () =>
    changeDocument(document, () => new CDocumentMerger(document, second, completeOptions(options)).merge()),
  )
}

async function readBlocking(editor: WordEditor, data: string | Uint8Array): Promise<Document | undefined> {
  // A new comparison cancels the one that still waits for an answer.
  waiting.delete(editor)
  if (!coEditing.isSingleUser()) {
    editor.reportError(SharedDocumentError)
    return undefined
  }
  const { document } = editor
  editor.finishInput()
  const second = await runBlocking(editor, () => runWithCode(() => readSecondDocument(data)))
  if (document !== editor.document) return undefined
  if (!second) editor.reportError(SecondDocumentError)
  return second
}

/**
 * Runs a long step while the user interface is blocked. One frame is painted first, because the step leaves no time for
 * it.
 */
async function runBlocking<Result>(editor: WordEditor, step: () => Result | Promise<Result>): Promise<Result> {
  editor.raise('zyl_onStartAction', ...longAction)
  try {
    await new Promise<void>(done => platform.requestFrame(() => setTimeout(done)))
    return await step()
  } finally {
    editor.raise('zyl_onEndAction', ...longAction)
  }
}

function changeDocument(document: Document, step: () => void): void {
  outsidePreview(document, () => document.runAction(DocumentAction.Compare, step))
}
