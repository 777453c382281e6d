import type { ApplicationServices } from '../services/application-services'

/** Asks the host to close the editor; with unsaved changes, the user is asked first. Saving waits for his answer. */
export async function leaveEditor(services: ApplicationServices, toolbarSection: string): Promise<void> {
  const { editorApi, gateway, dialogs, translation } = services
  const editor = editorApi.get()
  if (!editor?.isDocumentModified()) {
    gateway.requestClose()
    return
  }
  const text = (name: string) => translation.t(`${toolbarSection}.${name}`)
  editor.zyl_stopSaving()
  const answer = await dialogs.ask({
    title: text('dlgLeaveTitleText'),
    text: text('dlgLeaveMsgText'),
    answers: [{ text: text('leaveButtonText') }, { text: text('stayButtonText'), isBold: true }],
    isVertical: true,
  })
  const leaves = answer === 0
  if (leaves) editor.zyl_undoAllChanges()
  editor.zyl_continueSaving()
  if (leaves) gateway.requestClose()
}
