/** Functions behind the buttons of the toolbar. */

import type { ApplicationServices } from '../services/application-services'
import { member, textMember } from '../utils/read-member'
import { warn } from '../view/warn'

/** Whether the host wants a button that leads back to the document's folder. */
export function hasBackButton(config: unknown): boolean {
  if (member(config, 'canBackToFolder') === false) return false
  const goback = member(config, 'customization', 'goback')
  const hasAddress = Boolean(member(goback, 'url'))
  const asksHost = Boolean(member(goback, 'requestClose'))
  if (member(config, 'customization', 'close')) return hasAddress && !asksHost
  return hasAddress || (asksHost && Boolean(member(config, 'canRequestClose')))
}

/** Returns the address that the back button opens, or undefined if the host closes the editor instead. */
export function addressOfFolder(config: unknown): string | undefined {
  const goback = member(config, 'customization', 'goback')
  return member(goback, 'requestClose') && member(config, 'canRequestClose') ? undefined : textMember(goback, 'url')
}

const forbidden = /[\t*+:"<>?|\\/]/
const shownForbidden = '*+:"<>?|/'

/** Editor that sends a new document name to the server on which the document is stored. */
interface RenamingEditor {
  zyl_wopi_renameFile(name: string): void
}

const renamesFile = (editor: object): editor is RenamingEditor => 'zyl_wopi_renameFile' in editor

/**
 * Renames the document in the place where it is stored. If the name contains a forbidden character, tells the user
 * instead. `name` has no file extension.
 */
export async function renameDocument(services: ApplicationServices, name: string): Promise<void> {
  const { stores, translation, gateway, editorApi } = services
  const { storeDocumentInfo, storeAppOptions } = stores
  const newName = name.trim()
  const { title = '', fileType = '' } = storeDocumentInfo.dataDoc ?? {}
  const newTitle = fileType ? `${newName}.${fileType}` : newName
  if (newName === '' || newTitle === title) return
  if (forbidden.test(newName)) {
    return warn(services, translation.t('Edit.textInvalidName') + shownForbidden)
  }
  const editor = editorApi.get()
  if (storeAppOptions.wopi && editor && renamesFile(editor)) editor.zyl_wopi_renameFile(newName)
  else gateway.requestRename(newName)
  storeDocumentInfo.changeTitle(newTitle)
  storeDocumentInfo.docInfo?.put_Title(newTitle)
  storeDocumentInfo.setDocInfo(storeDocumentInfo.docInfo)
}
