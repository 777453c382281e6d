import type { ApplicationServices } from '../services/application-services'

/** Where the editor is being left already. */
const leaving = new WeakSet<ApplicationServices>()

/**
 * Asks the host to close the editor, or leaves in another way; with unsaved changes, the user is asked first. Saving waits
 * for his answer, and a save that is under way comes first.
 */
export async function leaveEditor(
  services: ApplicationServices,
  leave = () => services.gateway.requestClose(),
): Promise<void> {
  if (leaving.has(services)) return
  leaving.add(services)
  try {
    await services.extension.whenIdle()
    if (await mayLeave(services)) leave()
  } finally {
    leaving.delete(services)
  }
}

/** Asks about unsaved changes. Those that the user gives up are taken back. */
export async function mayLeave({ editorApi, dialogs, translation }: ApplicationServices): Promise<boolean> {
  const editor = editorApi.get()
  // What is still being typed is a change, too.
  const isFinished = editor?.finishInput()
  if (!editor || (isFinished && !editor.isDocumentModified())) return true

  const text = (name: string) => translation.t(`Toolbar.${name}`)
  editor.zyl_stopSaving()
  try {
    const answer = await dialogs.ask({
      title: text('dlgLeaveTitleText'),
      text: text('dlgLeaveMsgText'),
      answers: [{ text: text('leaveButtonText') }, { text: text('stayButtonText'), isBold: true }],
      isVertical: true,
    })
    const leaves = answer === 0
    if (leaves) editor.zyl_undoAllChanges()
    return leaves
  } finally {
    editor.zyl_continueSaving()
  }
}
