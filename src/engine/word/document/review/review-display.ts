/** How a document shows its tracked changes: with their marks, or as if all were accepted or rejected. */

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

/** `Final` and `Original` are previews: nothing can be written in them. */
export function setDisplayModeInReview(
  document: Document,
  mode: DisplayModeInReview = Final,
  { tellsScreens = true } = {},
): void {
  const { editor } = document
  if (mode === document.reviewMode) return
  editor?.finishInput()
  endPreview(document)
  document.reviewMode = mode
  beginPreview(document)
  if (tellsScreens) editor?.raise('zyl_onChangeDisplayModeInReview', mode)
  request(document, ActionFlag.All & ~ActionFlag.ScrollToCursor)
}

/**
 * Does something to the document as it really is, while a preview shows: writes it, or changes its comments. The preview is back
 * before anything is drawn, with what was selected in it. Inside the step, the selection is that of before the preview.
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

/** Without tracked changes there is nothing to preview, and the text can be edited. */
function beginPreview(document: Document): void {
  const { reviewMode, editor } = document
  if (!editor || (reviewMode !== Final && reviewMode !== Original) || !hasRevisions(document)) return
  document.isReviewPreview = true
  editor.history.beginPreview()
  document.removeSelection()
  reviewAllTexts(document, reviewMode === Final ? 'accept' : 'reject')
}

function endPreview(document: Document): void {
  if (!document.isReviewPreview) return
  document.isReviewPreview = false
  document.editor?.history.endPreview()
}
