/**
 * Functions through which the screens access the selected drawings. They only check which commands the editor has, and
 * never which application is running.
 */
import { useEffect, useReducer } from 'react'
import type { DescribedDrawings } from '../../../../../../engine/common/drawing/control/commands/describe-selection'
import { zyl_CImgProperty } from '../../../../../../engine/common/drawing/control/commands/interface-records'
import type { EditorBase } from '../../../../../../engine/common/editor/editor-base'
import { hasCommands } from '../../services/has-commands'
import { useServices } from '../../services/services-context'

interface SelectedDrawingCommands {
  zyl_getSelectedDrawings(): DescribedDrawings | undefined
  zyl_setGraphicObjectProps(props: zyl_CImgProperty): void
  zyl_removeSelectedDrawings(): void
  /**
   * Replaces the selected picture with the one at the address. Without an address, the user chooses a picture on the
   * device, which is only possible during a tap.
   */
  zyl_replaceImage(address?: string): Promise<void> | undefined
}

export interface SelectedDrawings {
  readonly described: DescribedDrawings
  readonly editor: EditorBase & SelectedDrawingCommands
  /** Changes the given fields of the selected drawings. The other fields stay as they are. */
  change(fields: Partial<zyl_CImgProperty>): void
}

export function useDrawingTexts(): (name: string) => string {
  const { translation } = useServices()
  return name => translation.t(`Drawings.${name}`)
}

const captions = { image: 'Drawings.textPicture', shape: 'Drawings.textShape', chart: 'Charts.textChart' } as const

/** Returns the caption of the tab for the selected drawings. */
export function useDrawingCaption(): string {
  const { translation } = useServices()
  return translation.t(captions[useSelectedDrawings()?.described.kind ?? 'shape'])
}

const selectionEvents = ['zyl_onSelectionEnd', 'zyl_onCursorMove', 'zyl_onUserActionEnd', 'zyl_onUndoRedo'] as const

/**
 * Returns the command object, or undefined if it doesn't exist yet. The component that calls this is rendered again
 * when the selection changes.
 */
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

/** Returns the selected drawings and follows the selection. Returns undefined if no drawing is selected. */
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
