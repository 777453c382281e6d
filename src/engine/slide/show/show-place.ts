import { hostObject } from './desktop-host'

/** z-index of the show, above everything else on the page. */
const level = 20_000

/**
 * Black area for a show that covers the whole page.
 * It takes the focus, so that the soft keyboard closes and the keys of a remote control arrive. `onClose` has to give
 * the focus to something else.
 * It must be created inside the tap that starts the show, because the full screen is refused later.
 */
export class ShowPlace {
  readonly root: HTMLElement
  /** Element that contains the slides. */
  readonly stage: HTMLElement
  private onClose: (() => void) | undefined
  private hasScreen = false

  constructor(page: Document, onClose: () => void) {
    this.onClose = onClose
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
    // If a phone refuses the full screen, the show fills the page.
    const mayAsk = navigator.userActivation?.isActive !== false
    if (mayAsk) this.root.requestFullscreen?.({ navigationUI: 'hide' }).catch(() => undefined)
  }

  get isOpen(): boolean {
    return this.onClose !== undefined
  }

  /** Takes the focus back if it was lost, for example because a paused video has been removed. */
  takeFocus(): void {
    const { root } = this
    if (!root.contains(root.ownerDocument.activeElement)) root.focus()
  }

  /** Ends the show when the user leaves the full screen with the phone's own controls. */
  private readonly followScreen = (): void => {
    const { root } = this
    const { fullscreenElement } = root.ownerDocument
    if (fullscreenElement === root) this.hasScreen = true
    // A video in the show can fill the screen for a while.
    else if (this.hasScreen && !root.contains(fullscreenElement)) this.close()
  }

  close(): void {
    const { root, onClose } = this
    if (!onClose) return
    this.onClose = undefined
    const { ownerDocument: page } = root
    page.removeEventListener('fullscreenchange', this.followScreen)
    if (root.contains(page.fullscreenElement)) void page.exitFullscreen().catch(() => undefined)
    hostObject()?.SetFullscreen?.(false)
    root.remove()
    onClose()
  }
}
