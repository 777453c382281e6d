/** Tabs of the panels for inserting. Pictures and shapes are added to the visible page. */
import type { EditorBase } from '../../../../../../engine/common/editor/editor-base'
import { type FindTextInput, showKeyboardAfterPanel } from '../../main/soft-keyboard'
import { hasCommands } from '../../services/has-commands'
import { useServices } from '../../services/services-context'
import { PictureSources } from '../picture-sources'
import { ShapeGallery } from '../shape-gallery'

/** Commands for inserting on the visible page. Workbooks have others. */
export interface InsertCommands {
  /** Lets the user choose pictures on the device. Must be called during the user's tap. */
  zyl_addImage(): Promise<void> | undefined
  AddImageUrl(addresses: readonly string[]): Promise<void> | undefined
  AddShapeOnCurrentPage(preset: string): void
}

function useInserting() {
  const { editorApi, mainPanels } = useServices()
  const editor = (): (EditorBase & InsertCommands) | undefined => {
    const current = editorApi.get()
    return hasCommands<InsertCommands>(current, 'zyl_addImage', 'AddShapeOnCurrentPage') ? current : undefined
  }
  return { editor, close: () => mainPanels.closeOptions('add') }
}

/** Opens the keyboard if the shape that was just inserted is a text box. `preset` is its name in the gallery. */
export function showKeyboardForShape(preset: string, textInput: FindTextInput): void {
  if (preset === 'textRect') void showKeyboardAfterPanel(textInput)
}

export function PictureTab() {
  const { editor, close } = useInserting()
  const choose = () => {
    void editor()?.zyl_addImage()
    close()
  }
  const insert = (address: string) => {
    close()
    void editor()?.AddImageUrl([address])
  }
  return <PictureSources onLibrary={choose} onAddress={insert} />
}

/** Tab for inserting shapes on the visible page. */
export function ShapeTab({ textInput }: { readonly textInput: FindTextInput }) {
  const { editor, close } = useInserting()
  const insert = (preset: string) => {
    close()
    editor()?.AddShapeOnCurrentPage(preset)
    showKeyboardForShape(preset, textInput)
  }
  return <ShapeGallery onChoose={insert} />
}
