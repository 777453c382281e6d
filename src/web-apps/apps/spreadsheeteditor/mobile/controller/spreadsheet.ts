/** Access to the spreadsheet editor for screens, which fetch it for each action instead of keeping it. */
import type { SpreadsheetEditor } from '../../../../../engine/cell/editor/spreadsheet-editor'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { EngineEvent, EngineEventHandler } from '../../../../../engine/common/editor/event-registry'
import type { ApplicationServices } from '../../../common/mobile/services/application-services'

function isSpreadsheet(editor: EditorBase | undefined): editor is SpreadsheetEditor {
  return editor !== undefined && 'zyl_getSheetTabs' in editor
}

/** Returns the spreadsheet editor, or undefined if it doesn't exist yet. */
export function spreadsheetOf({ editorApi }: Pick<ApplicationServices, 'editorApi'>): SpreadsheetEditor | undefined {
  const editor = editorApi.get()
  return isSpreadsheet(editor) ? editor : undefined
}

type EventHandlers = { readonly [Name in EngineEvent]?: EngineEventHandler<Name> }

/**
 * Calls the handlers for events of the spreadsheet editor, which may be created later. Returns a function that removes
 * them again.
 */
export function listenToSpreadsheet(services: ApplicationServices, handlers: EventHandlers): () => void {
  const { notifications } = services
  const change = <Name extends EngineEvent>(name: Name, isAdded: boolean) => {
    const handler = handlers[name]
    if (!handler) return
    if (isAdded) spreadsheetOf(services)?.zyl_registerCallback(name, handler)
    else spreadsheetOf(services)?.zyl_unregisterCallback(name, handler)
  }
  const names = Object.keys(handlers) as EngineEvent[]
  const listen = () => names.forEach(name => change(name, true))
  if (spreadsheetOf(services)) listen()
  else notifications.on('engineCreated', listen)
  return () => {
    notifications.off('engineCreated', listen)
    names.forEach(name => change(name, false))
  }
}
