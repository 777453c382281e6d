/** Tabs of the panels for inserting: what they bring stands on the page that is shown. */
import type { EditorBase } from '../../../../../../engine/common/editor/editor-base'
import { hasCommands } from '../../services/has-commands'
import { useServices } from '../../services/services-context'
import { PictureSources } from '../picture-sources'
import { ShapeGallery } from '../shape-gallery'

interface InsertCommands {
  /** The user picks pictures on the device. To be called inside his tap. */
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

/** `onInserted` hears which shape it was, by its name in the gallery. */
export function ShapeTab({ onInserted }: { readonly onInserted?: (preset: string) => void }) {
  const { editor, close } = useInserting()
  const insert = (preset: string) => {
    close()
    editor()?.AddShapeOnCurrentPage(preset)
    onInserted?.(preset)
  }
  return <ShapeGallery onChoose={insert} />
}
