/*
 * Offers the review settings of a document on two pages. The first switches the recording of
 * changes, accepts or rejects all of them, and opens the page for single changes or the one for
 * display modes. Neither page talks to the settings directly: recording and display modes go
 * through the functions of the review controller, which inform the editor and store what must
 * outlast the page. The rights in `storeAppOptions` decide which rows exist, and a running preview
 * disables those that would alter the document.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { useServices } from '../services/services-context'
import { Page, usePages } from '../ui/pages'
import { OptionList, Row, Rows, SwitchRow } from '../ui/rows'
import { ReviewChangePage } from './change-navigator'
import { recordChanges, reviewEditorOf, showChangesAs, visibleMode } from './review-controller'

/**
 * Page on which the user chooses whether changes are recorded and how they are shown, and accepts or rejects all of
 * them.
 */
export const ReviewPage = observer(function ReviewPage() {
  const services = useServices()
  const pages = usePages()
  const { stores, translation } = services
  const { canReview, isReviewOnly, isProtected, isRestrictedEdit, canUseReviewPermissions } = stores.storeAppOptions
  const isFixed = isReviewOnly || stores.storeReview.isPreview
  // The editor is asked once, when the page is first rendered. Afterwards only the switch below
  // changes this value, so it must be set together with the editor's. Without a review editor it
  // starts as false.
  const [isRecording, setIsRecording] = useState(() => reviewEditorOf(services)?.zyl_IsTrackRevisions() ?? false)
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  return (
    <Page title={text('textReview')}>
      {canReview && (
        <fieldset disabled={isProtected || isFixed}>
          <Rows>
            <SwitchRow
              title={text('textTrackChanges')}
              isOn={isRecording}
              onChange={isOn => {
                recordChanges(services, isOn)
                // Needed to move the switch, because `recordChanges` changes the editor and the
                // storage but causes no rendering here.
                setIsRecording(isOn)
              }}
            />
          </Rows>
        </fieldset>
      )}
      <Rows>
        {!isRestrictedEdit && (
          <Row title={text('textDisplayMode')} opensPage onClick={() => pages.open(<DisplayModePage />)} />
        )}
        <Row
          title={text('textReviewChange')}
          icon="review-changes"
          opensPage
          onClick={() => pages.open(<ReviewChangePage />)}
        />
        {canReview && !canUseReviewPermissions && !isProtected && (
          <>
            <Row
              title={text('textAcceptAllChanges')}
              icon="accept-changes"
              isDisabled={isFixed}
              onClick={() => reviewEditorOf(services)?.zyl_AcceptAllChanges()}
            />
            <Row
              title={text('textRejectAllChanges')}
              icon="reject-changes"
              isDisabled={isFixed}
              onClick={() => reviewEditorOf(services)?.zyl_RejectAllChanges()}
            />
          </>
        )}
      </Rows>
    </Page>
  )
})

/**
 * The values must be keys of the controller's `displayModes`, because an unknown mode is shown as
 * "markup". The titles and notes are translation keys.
 */
const modes = [
  { value: 'markup', title: 'textMarkup', note: 'textAllChangesEditing' },
  { value: 'final', title: 'textFinal', note: 'textAllChangesAcceptedPreview' },
  { value: 'original', title: 'textOriginal', note: 'textAllChangesRejectedPreview' },
] as const

/**
 * The marked option comes from `visibleMode` and can differ from the stored mode: if "final" is
 * stored without a preview and the text has changes, "markup" is marked. Choosing an option counts
 * as the user's choice, so for someone who can only read it is kept for later documents.
 */
export const DisplayModePage = observer(function DisplayModePage() {
  const services = useServices()
  const { translation } = services
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  return (
    <Page title={text('textDisplayMode')}>
      <OptionList<string>
        options={modes.map(({ value, title, note }) => ({ value, displayValue: text(title), note: text(note) }))}
        value={visibleMode(services)}
        onChange={mode => showChangesAs(services, mode)}
      />
    </Page>
  )
})
