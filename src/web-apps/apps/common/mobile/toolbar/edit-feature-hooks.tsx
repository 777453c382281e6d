import type { ReactNode } from 'react'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { TextSettingsStore } from '../stores/text-settings-store'
import { CaptionedButton } from '../ui/buttons'

/**
 * Parts that the editing features of an application add to the main page. A member is missing if the application lacks
 * the feature.
 */
export interface EditFeatureHooks {
  /** Returns the toolbar's buttons for formatting and inserting. */
  getToolbarOptions?(options: ToolbarOptions): ReactNode
  /** Starts copying the engine's fonts and the format of the selected text to the store. */
  initFonts?(editor: DocumentEditor, store: TextSettingsStore): void
  /** Starts listening to the styles that the engine offers for pages, such as themes and layouts. */
  initEditorStyles?(editor: DocumentEditor): void
  /** Returns the controllers that change comments. They have no fixed place on the page. */
  getEditCommentControllers?(): ReactNode
}

export interface ToolbarOptions {
  readonly t: (key: string) => string
  readonly disabledEdit: boolean
  readonly disabledAdd: boolean
  /** Opens the panel for formatting. If it is missing, there is no button. */
  readonly onEditClick?: () => void
  /** Opens the panel for inserting. If it is missing, there is no button. */
  readonly onAddClick?: () => void
}

interface EditButtonsProps extends ToolbarOptions {
  /** Text key for the caption of the format button. */
  readonly editText: string
  /** Text key for the caption of the insert button. */
  readonly addText: string
}

/** Buttons that open the panels for formatting and inserting. On a tablet, the panels point at them. */
export function EditButtons(props: EditButtonsProps) {
  const { t, editText, addText, disabledEdit, disabledAdd, onEditClick, onAddClick } = props
  return (
    <>
      {onEditClick && (
        <CaptionedButton
          id="btn-edit"
          icon="format"
          label={t(editText)}
          isDisabled={disabledEdit}
          onClick={onEditClick}
        />
      )}
      {onAddClick && (
        <CaptionedButton id="btn-add" icon="insert" label={t(addText)} isDisabled={disabledAdd} onClick={onAddClick} />
      )}
    </>
  )
}
