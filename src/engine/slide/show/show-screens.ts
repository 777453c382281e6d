import { translate } from '../../common/base/translate'
import type { Point } from '../../common/graphics/matrix-2d'

/** Time after a touch until the close button is hidden, in ms. */
const buttonTime = 2000

const screenStyle =
  'position:absolute;inset:0;z-index:4;background:#000;color:#fff;text-align:center;font:12pt monospace;padding-top:25vh'

/** Covers an element with a "Loading" screen until the speaker's window is ready. The caller removes the screen. */
export function showReporterWait(container: HTMLElement): HTMLElement {
  const wait = container.ownerDocument.createElement('div')
  wait.id = 'dem_id_wait_reporter'
  wait.style.cssText = `${screenStyle};z-index:20`
  wait.textContent = translate('Loading')
  container.append(wait)
  return wait
}

/**
 * Elements of a show besides its slides: the black screen after the last slide, the speaker's pointer, and a close
 * button for phones without a back key.
 */
export class ShowScreens {
  private readonly root: HTMLElement
  private readonly button: HTMLButtonElement
  private pointer: HTMLElement | undefined = undefined
  private end: HTMLElement | undefined = undefined
  private timer: ReturnType<typeof setTimeout> | undefined = undefined

  constructor(root: HTMLElement, close: () => void) {
    this.root = root
    this.button = root.ownerDocument.createElement('button')
    this.button.type = 'button'
    this.button.textContent = '×'
    this.button.setAttribute('aria-label', translate('End show'))
    this.button.style.cssText =
      'position:absolute;top:max(12px,env(safe-area-inset-top));right:max(12px,env(safe-area-inset-right));z-index:21;' +
      'width:44px;height:44px;border:0;border-radius:50%;padding:0;background:#555;color:#fff;font:28px/44px sans-serif;' +
      'opacity:0.6'
    this.button.addEventListener('click', close)
    root.append(this.button)
    this.showButton()
  }

  /** Shows the speaker's pointer at `point`, in layout pixels from the top left corner, or hides it if undefined. */
  showPointer(point: Point | undefined): void {
    if (!point) {
      this.pointer?.remove()
      return
    }
    this.pointer ??= this.root.ownerDocument.createElement('div')
    this.pointer.style.cssText =
      `position:absolute;left:${point.x - 7}px;top:${point.y - 7}px;width:14px;height:14px;z-index:4;border-radius:50%;` +
      'background:#f00;box-shadow:0 0 8px #f00;pointer-events:none'
    if (!this.pointer.isConnected) this.root.append(this.pointer)
  }

  /** Whether an event target is the close button. A press on it doesn't move the show on. */
  isButton(target: EventTarget | null): boolean {
    return target === this.button
  }

  showButton(): void {
    this.button.hidden = false
    clearTimeout(this.timer)
    this.timer = setTimeout(() => (this.button.hidden = true), buttonTime)
  }

  /** Shows the black screen after the last slide. `text` replaces the usual message. */
  showEnd(text = ''): void {
    this.end ??= this.root.ownerDocument.createElement('div')
    this.end.style.cssText = screenStyle
    this.end.textContent = translate(text || 'The end of slide preview. Click to exit.')
    this.root.append(this.end)
  }

  hideEnd(): void {
    this.end?.remove()
  }

  stop(): void {
    clearTimeout(this.timer)
  }
}
