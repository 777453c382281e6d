/** What the bar does, apart from how it looks. */

import type { ApplicationServices } from '../services/application-services'
import { member, textMember } from '../utils/read-member'
import { warn } from '../view/warn'

/** Says whether the bar hides or comes back while the document scrolls. It never hides where scrolling can't bring it back. */
export class BarScroll {
  private previous = 0
  private isHidden = false
  /** How far the document can be scrolled in the room that it has now. */
  private range = Infinity

  /**
   * `offset` counts from the top of the document; while a finger pulls it down further, and it goes back, it is below 0.
   * `barHeight` is the room that the document gets when the bar hides.
   */
  scrolled(offset: number, barHeight: number): 'hide' | 'show' | undefined {
    const { previous } = this
    this.previous = offset
    if (offset === 0) return undefined
    const hides = offset > 0 && offset > previous
    if (hides && !this.isHidden && this.range <= barHeight) return undefined
    this.isHidden = hides
    return hides ? 'hide' : 'show'
  }

  /** The document or its room has another size. */
  resized(range: number): 'show' | undefined {
    this.range = range
    if (range > 0 || !this.isHidden) return undefined
    this.isHidden = false
    return 'show'
  }
}

/** Whether the host wants a button that leads back to the document's folder. */
export function hasBackButton(config: unknown): boolean {
  if (member(config, 'canBackToFolder') === false) return false
  const goback = member(config, 'customization', 'goback')
  const hasAddress = Boolean(member(goback, 'url'))
  const asksHost = Boolean(member(goback, 'requestClose'))
  if (member(config, 'customization', 'close')) return hasAddress && !asksHost
  return hasAddress || (asksHost && Boolean(member(config, 'canRequestClose')))
}

/** Where the back button leads by itself; undefined when the host closes the editor. */
export function addressOfFolder(config: unknown): string | undefined {
  const goback = member(config, 'customization', 'goback')
  return member(goback, 'requestClose') && member(config, 'canRequestClose') ? undefined : textMember(goback, 'url')
}

const forbidden = /[\t*+:"<>?|\\/]/
const shownForbidden = '*+:"<>?|/'

/** Such an editor tells the new name to the server that keeps the document. */
interface RenamingEditor {
  zyl_wopi_renameFile(name: string): void
}

const renamesFile = (editor: object): editor is RenamingEditor => 'zyl_wopi_renameFile' in editor

/** Gives the document another name, at the store that it lies in. The name comes without extension. */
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
