import type { ReactNode } from 'react'
import type { DocumentEditor } from '../../../../../engine/common/editor/document-io/document-editor'
import type { TextSettingsStore } from '../stores/text-settings-store'
import { CaptionedButton } from '../ui/buttons'

/** What the editing features of an application add to the shell; each member exists only where they do. */
export interface EditFeatureHooks {
  /** The bar's buttons for formatting and inserting. */
  getToolbarOptions?(options: ToolbarOptions): ReactNode
  /** Keeps the store with the engine's fonts and the look of the selected text. */
  initFonts?(editor: DocumentEditor, store: TextSettingsStore): void
  /** Hears which looks the engine offers for pages, such as themes and layouts. */
  initEditorStyles?(editor: DocumentEditor): void
  /** Controllers that change comments; they have no place of their own on the page. */
  getEditCommentControllers?(): ReactNode
}

export interface ToolbarOptions {
  readonly t: (key: string) => string
  readonly disabledEdit: boolean
  readonly disabledAdd: boolean
  /** Missing, as the next, where the application has no such panel; then there is no button. */
  readonly onEditClick?: () => void
  readonly onAddClick?: () => void
}

interface EditButtonsProps extends ToolbarOptions {
  /** Keys of the captions. */
  readonly editText: string
  readonly addText: string
}

/** The panels that the two open point at them on a tablet. */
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
