/** Shows a document with marks at its tracked changes, or as if all were accepted or rejected. */

import { ActionFlag, request } from '../actions'
import type { Document } from '../document'
import { hasRevisions, reviewAllTexts } from '../revision-commands'
import { c_oZylDisplayModeInReview, type DisplayModeInReview } from './display-modes'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    zyl_onChangeDisplayModeInReview: [mode: DisplayModeInReview]
  }
}

const { Final, Original } = c_oZylDisplayModeInReview

/**
 * Changes how tracked changes are shown. `Final` and `Original` are previews, in which nothing can be edited. If the
 * text has no changes when a preview is chosen, the preview only starts when it is chosen again later.
 */
export function setDisplayModeInReview(
  document: Document,
  mode: DisplayModeInReview = Final,
  { tellsScreens = true } = {},
): void {
  const { editor } = document
  if (mode === document.reviewMode && !isPreviewMissing(document)) return
  editor?.finishInput()
  endPreview(document)
  document.reviewMode = mode
  beginPreview(document)
  if (tellsScreens) editor?.raise('zyl_onChangeDisplayModeInReview', mode)
  request(document, ActionFlag.All & ~ActionFlag.ScrollToCursor)
}

/**
 * Runs a step on the real document while a preview is shown, for example to save it or to change its comments. The
 * preview and its selection are restored before anything is drawn. During the step, the document has the selection from
 * before the preview.
 */
export function outsidePreview<Result>(document: Document, step: () => Result): Result {
  if (!document.isReviewPreview) return step()
  const selection = document.getSelectionState()
  endPreview(document)
  try {
    return step()
  } finally {
    beginPreview(document)
    document.setSelectionState(selection)
    request(document, ActionFlag.UpdateSelection | ActionFlag.ReportState)
  }
}

/** Starts a preview if the mode is one. Without tracked changes there is no preview, and the text can be edited. */
function beginPreview(document: Document): void {
  const { reviewMode, editor } = document
  if (!editor || !isPreviewMissing(document)) return
  document.isReviewPreview = true
  editor.history.beginPreview()
  document.removeSelection()
  reviewAllTexts(document, reviewMode === Final ? 'accept' : 'reject')
}

/** Whether the text has marks at its changes although the mode is a preview. */
function isPreviewMissing(document: Document): boolean {
  const { reviewMode, isReviewPreview } = document
  return (reviewMode === Final || reviewMode === Original) && !isReviewPreview && hasRevisions(document)
}

function endPreview(document: Document): void {
  if (!document.isReviewPreview) return
  document.isReviewPreview = false
  document.editor?.history.endPreview()
}
