import { commentEditorOf } from '../comments/comment-records'
import type { ApplicationServices } from '../services/application-services'
import type { ContextMenuCommands, MenuFit, MenuItem } from './context-menu'

const clipboardEvents: ReadonlySet<string> = new Set(['cut', 'copy', 'paste'])

/** Common part of the context menus of all applications. */
export abstract class SelectionMenu implements ContextMenuCommands {
  protected readonly services: ApplicationServices

  constructor(services: ApplicationServices) {
    this.services = services
  }

  /** Returns the commands for the selection, the most likely ones first. */
  protected abstract findItems(): readonly MenuItem[]
  abstract onMenuItemClick(event: string): void

  protected text(name: string): string {
    return this.services.translation.t(`ContextMenu.${name}`)
  }

  /** Returns the first items, as many as fit side by side. */
  initMenuItems(fits: MenuFit): readonly MenuItem[] {
    return this.shareItems(fits).shown
  }

  /** Returns the remaining items, which are shown in a separate list. */
  initExtraItems(fits: MenuFit): readonly MenuItem[] {
    return this.shareItems(fits).further
  }

  private shareItems(fits: MenuFit): { readonly shown: readonly MenuItem[]; readonly further: readonly MenuItem[] } {
    const items = this.withComments(this.findItems())
    if (fits(items)) return { shown: items, further: [] }
    const more = { caption: this.text('menuMore'), event: 'showActionSheet' }
    let count = items.length - 1
    while (count > 1 && !fits([...items.slice(0, count), more])) count--
    return { shown: [...items.slice(0, count), more], further: items.slice(count) }
  }

  /**
   * Adds the commands for comments. Viewing comments comes first, because that is what readers need. Adding a comment
   * comes after the clipboard commands.
   */
  private withComments(items: readonly MenuItem[]): readonly MenuItem[] {
    const editor = commentEditorOf(this.services)
    if (!editor) return items
    const view = { caption: this.text('menuViewComment'), event: 'viewcomment' }
    const add = { caption: this.text('menuAddComment'), event: 'addcomment' }
    const index = items.findLastIndex(({ event }) => clipboardEvents.has(event)) + 1
    return [
      ...(editor.zyl_getCommentsHere().length > 0 ? [view] : []),
      ...items.slice(0, index),
      ...(editor.permits('comment') && editor.zyl_canAddComment() ? [add] : []),
      ...items.slice(index),
    ]
  }

  isUserVisible(userId: string): boolean {
    return this.services.stores.users.searchUserByCurrentId(userId) !== null
  }

  getUserName(userId: string): string {
    return this.services.stores.users.searchUserByCurrentId(userId)?.zyl_getUserName() ?? ''
  }
}
