import type { ApplicationServices } from '../services/application-services'

/** Services of the editors that are being closed at the moment. */
const leaving = new WeakSet<ApplicationServices>()

/**
 * Asks the host to close the editor, or calls `leave` instead. A running save is completed first. If there are unsaved
 * changes, the user is asked, and nothing is saved until the dialog closes.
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

/**
 * Returns whether the editor can be closed. If there are unsaved changes, the user is asked, and changes that the user
 * gives up are undone.
 */
export async function mayLeave({ editorApi, dialogs, translation }: ApplicationServices): Promise<boolean> {
  const editor = editorApi.get()
  // Text that is still being typed is a change, too.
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
