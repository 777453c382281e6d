/** Functions for the screens on which changes are reviewed. */

import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import { c_oZylDisplayModeInReview } from '../../../../../engine/word/document/review/display-modes'
import type { WordEditor } from '../../../../../engine/word/editor/word-editor'
import type { ApplicationServices } from '../services/application-services'
import type { AppOptionsStore } from '../stores/app-options-store'

const { Edit, Final, Original } = c_oZylDisplayModeInReview

/** Display modes by the names that hosts use. No screen offers "simple". */
const displayModes: Readonly<Record<string, typeof Edit | typeof Final | typeof Original>> = {
  markup: Edit,
  simple: Edit,
  final: Final,
  original: Original,
}

type ReviewServices = Pick<ApplicationServices, 'editorApi' | 'stores' | 'storage'>

function isReviewEditor(editor: EditorBase | undefined): editor is WordEditor {
  return editor !== undefined && 'zyl_SetTrackRevisions' in editor
}

/** Returns the editor, or undefined in applications whose documents record no changes. */
export function reviewEditorOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): WordEditor | undefined {
  const editor = editorApi.get()
  return isReviewEditor(editor) ? editor : undefined
}

export const recordingKey = ({ fileKey }: AppOptionsStore): string => `de-mobile-track-changes-${fileKey}`

const VIEWED_MODE = 'de-view-review-mode'

/** Whether the user can only read. In this case the last chosen display mode is also used for the next document. */
const isViewing = ({ isEdit, isRestrictedEdit }: AppOptionsStore): boolean => !isEdit && !isRestrictedEdit

export const viewedMode = ({ stores, storage }: ReviewServices): string =>
  (isViewing(stores.storeAppOptions) && storage.getItem(VIEWED_MODE)) || ''

export function recordChanges(services: ReviewServices, isOn: boolean): void {
  reviewEditorOf(services)?.zyl_SetTrackRevisions(isOn)
  services.storage.setBool(recordingKey(services.stores.storeAppOptions), isOn)
}

/**
 * Returns the display mode in which the text is shown. If "final" or "original" was chosen before the text had changes,
 * these are marked until the user chooses the mode again.
 */
export function visibleMode(services: ReviewServices): string {
  const { displayMode, isPreview } = services.stores.storeReview
  if (isPreview || displayMode === 'simple') return displayMode
  return reviewEditorOf(services)?.zyl_HaveRevisionsChanges() ? 'markup' : displayMode
}

/**
 * Sets the display mode. If the user has chosen it (`isChosen`) and can only read, it is also used for the next
 * document.
 */
export function showChangesAs(services: ReviewServices, mode: string, { isChosen = true } = {}): void {
  const { storeAppOptions, storeReview } = services.stores
  const editor = reviewEditorOf(services)
  editor?.zyl_SetDisplayModeInReview(displayModes[mode] ?? Edit)
  storeReview.changeDisplayMode(mode, editor?.document.isReviewPreview)
  if (isChosen && isViewing(storeAppOptions)) services.storage.setItem(VIEWED_MODE, mode)
}
