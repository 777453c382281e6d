import { hostObject } from './desktop-host'

/** Over whatever the page has. */
const level = 20_000

/**
 * Black, over the whole page, and with the focus: soft keyboards go, and the keys of a remote control arrive. It is made within the
 * tap that starts a show, since later nothing gets the whole screen.
 */
export class ShowPlace {
  readonly root: HTMLElement
  /** Where the slides are. */
  readonly stage: HTMLElement
  private readonly hadFocus: Element | null
  private onClose: (() => void) | undefined
  private hasScreen = false

  constructor(page: Document, onClose: () => void) {
    this.onClose = onClose
    this.hadFocus = page.activeElement
    this.root = page.createElement('div')
    this.root.id = 'slide_show'
    this.root.tabIndex = -1
    this.root.style.cssText =
      `position:fixed;inset:0;z-index:${level};background:#000;color:#fff;outline:none;overflow:hidden;` +
      'user-select:none;-webkit-user-select:none;-webkit-tap-highlight-color:transparent'
    this.stage = page.createElement('div')
    this.stage.style.cssText = 'position:absolute;inset:0;touch-action:none'
    this.root.append(this.stage)
    page.body.append(this.root)
    this.root.focus()
    page.addEventListener('fullscreenchange', this.followScreen)
    hostObject()?.SetFullscreen?.(true)
    // Phones that refuse it show as much as the page has.
    const mayAsk = navigator.userActivation?.isActive !== false
    if (mayAsk) this.root.requestFullscreen?.({ navigationUI: 'hide' }).catch(() => undefined)
  }

  get isOpen(): boolean {
    return this.onClose !== undefined
  }

  /** Takes the keys back that went with something else, such as a film that has been paused and is gone. */
  takeFocus(): void {
    const { root } = this
    if (!root.contains(root.ownerDocument.activeElement)) root.focus()
  }

  /** Who leaves the full screen by the phone's own ways has left the show. */
  private readonly followScreen = (): void => {
    const { root } = this
    const { fullscreenElement } = root.ownerDocument
    if (fullscreenElement === root) this.hasScreen = true
    // A film in the show can have the screen for a while.
    else if (this.hasScreen && !root.contains(fullscreenElement)) this.close()
  }

  close(): void {
    const { root, onClose, hadFocus } = this
    if (!onClose) return
    this.onClose = undefined
    const { ownerDocument: page } = root
    page.removeEventListener('fullscreenchange', this.followScreen)
    if (root.contains(page.fullscreenElement)) void page.exitFullscreen().catch(() => undefined)
    hostObject()?.SetFullscreen?.(false)
    root.remove()
    // A text area would bring the soft keyboard back.
    if (hadFocus instanceof HTMLElement && !hadFocus.matches('textarea, input')) hadFocus.focus()
    onClose()
  }
}
