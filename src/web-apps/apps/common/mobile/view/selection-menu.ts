import { commentEditorOf } from '../comments/comment-records'
import type { ApplicationServices } from '../services/application-services'
import type { ContextMenuCommands, MenuItem } from './context-menu'

const clipboardEvents: ReadonlySet<string> = new Set(['cut', 'copy', 'paste'])

/** What the context menus of all applications have in common. */
export abstract class SelectionMenu implements ContextMenuCommands {
  protected readonly services: ApplicationServices

  constructor(services: ApplicationServices) {
    this.services = services
  }

  /** What can be done with the selection, the most likely first. */
  protected abstract findItems(): readonly MenuItem[]
  abstract onMenuItemClick(event: string): void

  protected text(name: string): string {
    return this.services.translation.t(`ContextMenu.${name}`)
  }

  /** The first that fit side by side. */
  initMenuItems(): readonly MenuItem[] {
    return this.shareItems().shown
  }

  /** The others, which come in a list of their own. */
  initExtraItems(): readonly MenuItem[] {
    return this.shareItems().further
  }

  private shareItems(): { readonly shown: readonly MenuItem[]; readonly further: readonly MenuItem[] } {
    const items = this.withComments(this.findItems())
    const room = window.innerWidth - menuMargin
    if (menuWidth(items) <= room) return { shown: items, further: [] }
    const more = { caption: this.text('menuMore'), event: 'showActionSheet' }
    let count = items.length - 1
    while (count > 1 && menuWidth([...items.slice(0, count), more]) > room) count--
    return { shown: [...items.slice(0, count), more], further: items.slice(count) }
  }

  /** Who reads wants to see what is written about a place; who may comment finds that behind copying and pasting. */
  private withComments(items: readonly MenuItem[]): readonly MenuItem[] {
    const editor = commentEditorOf(this.services)
    if (!editor) return items
    const view = { caption: this.text('menuViewComment'), event: 'viewcomment' }
    const add = { caption: this.text('menuAddComment'), event: 'addcomment' }
    const place = items.findLastIndex(({ event }) => clipboardEvents.has(event)) + 1
    return [
      ...(editor.zyl_getCommentsHere().length > 0 ? [view] : []),
      ...items.slice(0, place),
      ...(editor.permits('comment') && editor.zyl_canAddComment() ? [add] : []),
      ...items.slice(place),
    ]
  }

  isUserVisible(userId: string): boolean {
    return this.services.stores.users.searchUserByCurrentId(userId) !== null
  }

  getUserName(userId: string): string {
    return this.services.stores.users.searchUserByCurrentId(userId)?.zyl_getUserName() ?? ''
  }
}

/** In layout pixels: what the menu leaves free, and what an item takes besides its letters. */
const menuMargin = 24
const itemPadding = 33

/** Roughly, so that no item is cut off. */
function menuWidth(items: readonly MenuItem[]): number {
  let width = 0
  for (const { caption } of items) {
    width += itemPadding
    for (const letter of caption) width += letter > '\u2e7f' ? 17 : 9.5
  }
  return width
}
