/** What the screens know of the selected drawings. They ask only which commands there are, never which application runs. */
import { useEffect, useReducer } from 'react'
import type { DescribedDrawings } from '../../../../../../engine/common/drawing/control/describe-selection'
import { zyl_CImgProperty } from '../../../../../../engine/common/drawing/control/interface-records'
import type { EditorBase } from '../../../../../../engine/common/editor/editor-base'
import { hasCommands } from '../../services/has-commands'
import { useServices } from '../../services/services-context'

interface SelectedDrawingCommands {
  zyl_getSelectedDrawings(): DescribedDrawings | undefined
  zyl_setGraphicObjectProps(props: zyl_CImgProperty): void
  zyl_removeSelectedDrawings(): void
  /** By one from the address, or else from the device: that is to be called inside the user's tap. */
  zyl_replaceImage(address?: string): Promise<void> | undefined
}

export interface SelectedDrawings {
  readonly described: DescribedDrawings
  readonly editor: EditorBase & SelectedDrawingCommands
  /** Fields that are not given stay as they are. */
  change(fields: Partial<zyl_CImgProperty>): void
}

export function useDrawingTexts(): (name: string) => string {
  const { translation } = useServices()
  return name => translation.t(`Drawings.${name}`)
}

const captions = { image: 'Drawings.textPicture', shape: 'Drawings.textShape', chart: 'Charts.textChart' } as const

/** What the tab for the selected drawings is called. */
export function useDrawingCaption(): string {
  const { translation } = useServices()
  return translation.t(captions[useSelectedDrawings()?.described.kind ?? 'shape'])
}

const selectionEvents = ['zyl_onSelectionEnd', 'zyl_onCursorMove', 'zyl_onUserActionEnd', 'zyl_onUndoRedo'] as const

/** The command object; whoever shows it is drawn again when something else is selected. */
export function useEditorOfSelection(): EditorBase | undefined {
  const { editorApi } = useServices()
  const [, refresh] = useReducer((count: number) => count + 1, 0)
  const editor = editorApi.get()
  useEffect(() => {
    if (!editor) return undefined
    for (const event of selectionEvents) editor.zyl_registerCallback(event, refresh)
    return () => {
      for (const event of selectionEvents) editor.zyl_unregisterCallback(event, refresh)
    }
  }, [editor])
  return editor
}

/** Follows the selection. Undefined while no drawing is selected. */
export function useSelectedDrawings(): SelectedDrawings | undefined {
  const editor = useEditorOfSelection()
  if (!hasCommands<SelectedDrawingCommands>(editor, 'zyl_getSelectedDrawings', 'zyl_setGraphicObjectProps')) {
    return undefined
  }
  const described = editor.zyl_getSelectedDrawings()
  return (
    described && {
      described,
      editor,
      change: fields => editor.zyl_setGraphicObjectProps(Object.assign(new zyl_CImgProperty(), fields)),
    }
  )
}
