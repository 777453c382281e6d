import type { ApplicationServices } from '../services/application-services'

/** Where the question is open already. */
const asking = new WeakSet<ApplicationServices>()

/**
 * Asks the host to close the editor, or leaves in another way; with unsaved changes, the user is asked first. Saving waits
 * for his answer.
 */
export async function leaveEditor(
  services: ApplicationServices,
  leave = () => services.gateway.requestClose(),
): Promise<void> {
  const { editorApi, dialogs, translation } = services
  const editor = editorApi.get()
  if (asking.has(services)) return
  // What is still being typed is a change, too.
  editor?.commitPendingInput()
  if (!editor?.isDocumentModified()) return leave()

  const text = (name: string) => translation.t(`Toolbar.${name}`)
  asking.add(services)
  editor.zyl_stopSaving()
  let leaves = false
  try {
    const answer = await dialogs.ask({
      title: text('dlgLeaveTitleText'),
      text: text('dlgLeaveMsgText'),
      answers: [{ text: text('leaveButtonText') }, { text: text('stayButtonText'), isBold: true }],
      isVertical: true,
    })
    leaves = answer === 0
    if (leaves) editor.zyl_undoAllChanges()
  } finally {
    editor.zyl_continueSaving()
    asking.delete(services)
  }
  if (leaves) leave()
}
