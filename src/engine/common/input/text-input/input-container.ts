import { inputHooks } from '../input-hooks'
import { pointerState } from '../pointer-state'

const CONTAINER_ID = 'area_id_main'

// The lengths below are in layout pixels.
const MIN_HEIGHT = 50
const MAX_CARET_HEIGHT = 100
/** Distance between the caret and the edges of a text area that covers it. */
const GAP = 5
/** Distance between the caret's lower end and a text area below it. */
const BELOW_CARET = 50

/**
 * Change of the web view's zoom after which the container is fitted again. The addition absorbs rounding errors, so
 * that a change of exactly 0.1 doesn't count.
 */
const MAX_ZOOM_CHANGE = 0.1 + 1e-9

export interface InputPlacement {
  /** Id of the element that shows the caret. Its inline style has left, top and height. */
  readonly caretId: string
  /** Whether the text area is below the caret instead of over it. */
  readonly isBelowCaret: boolean
  /** Returns the origin of the caret's coordinates. Missing if that is the container's corner. */
  caretOrigin?(): { x: number; y: number }
}

/**
 * Invisible container over the editor that keeps the text area near the caret. The web view scrolls to the text area
 * while the user types, and input methods open their windows there.
 */
export class InputContainer {
  private readonly area: HTMLTextAreaElement
  private readonly holder: HTMLElement
  private readonly placement: InputPlacement
  private container: HTMLElement | undefined
  /** Element whose position and size the container copies. */
  private source: HTMLElement | undefined
  private size = { width: 0, height: 0 }
  private pageZoom = 1
  private height = MIN_HEIGHT
  private fontCaretHeight = 0
  /** Last position of the caret, as "left top". */
  private caretPlace = ''

  constructor(area: HTMLTextAreaElement, placement: InputPlacement) {
    this.area = area
    this.placement = placement
    this.holder = area.ownerDocument.createElement('div')
    this.holder.style.cssText = `position:absolute;left:0;top:0;width:${MIN_HEIGHT}px;height:${MIN_HEIGHT}px`
    this.holder.append(area)
  }

  /** Creates the container next to the given element, or next to the parent of the caret's element. */
  create(parentId?: string): void {
    const parent = parentId === undefined ? this.find(this.placement.caretId)?.parentElement : this.find(parentId)
    if (!parent?.parentElement) return
    this.container?.remove()
    this.container = parent.ownerDocument.createElement('div')
    this.container.id = CONTAINER_ID
    this.container.style.cssText =
      'background:transparent;border:none;position:absolute;padding:0px;margin:0px;pointer-events:none;z-index:-1;overflow:hidden'
    this.container.append(this.holder)
    parent.parentElement.append(this.container)
    this.copyBox(parent)
  }

  /** Copies position and size from the given element, which must have the same parent as the container. */
  fit(elementId: string): void {
    const element = this.find(elementId)
    if (element) this.copyBox(element)
  }

  moveInto(elementId: string): void {
    const element = this.find(elementId)
    // Copying the position makes sense only if both have the same parent.
    if (this.container && element?.parentElement === this.container.parentElement) this.fit(elementId)
    else this.create(elementId)
  }

  /** Moves the text area to the caret. Missing coordinates are read from the caret's element. */
  move(x?: number, y?: number): void {
    const isLaidOut = this.size.width >= 1 && this.size.height >= 1
    const zoomChange = Math.abs(pointerState.pageZoom - this.pageZoom)
    if (this.source && (!isLaidOut || zoomChange > MAX_ZOOM_CHANGE)) this.copyBox(this.source)
    const caret = this.find(this.placement.caretId)
    if (!caret) return
    const { isBelowCaret, caretOrigin } = this.placement
    const caretHeight = wholePixels(caret.style.height)
    const origin = caretOrigin?.() ?? { x: 0, y: 0 }
    const left = origin.x + (x ?? wholePixels(caret.style.left))
    const top = origin.y + (y ?? wholePixels(caret.style.top))
    if (!isBelowCaret) this.growWith(Math.min(caretHeight, MAX_CARET_HEIGHT))
    // If the text area were outside the container, the web view would scroll at each typed character.
    const inside = (position: number, length: number) => Math.max(0, Math.min(position, length))
    const areaTop = isBelowCaret ? top + caretHeight + BELOW_CARET : top - GAP
    this.holder.style.left = `${inside(left, this.size.width - MIN_HEIGHT)}px`
    this.holder.style.top = `${inside(areaTop, this.size.height - this.height)}px`
    // This function runs on every repaint of the page, and usually the caret hasn't moved.
    const caretPlace = `${left} ${top}`
    if (caretPlace !== this.caretPlace) inputHooks.caretMoved()
    this.caretPlace = caretPlace
  }

  private growWith(caretHeight: number): void {
    const height = Math.max(caretHeight + 2 * GAP, MIN_HEIGHT)
    if (height !== this.height) this.holder.style.height = `${height}px`
    this.height = height
    if (Math.abs(caretHeight - this.fontCaretHeight) <= 2) return
    this.fontCaretHeight = caretHeight
    this.area.style.fontSize = `${2 * GAP + caretHeight}px`
  }

  private copyBox(element: HTMLElement): void {
    if (!this.container) return
    this.source = element
    this.pageZoom = pointerState.pageZoom
    this.size = element.getBoundingClientRect()
    const box = element.style.width ? element.style : element.ownerDocument.defaultView?.getComputedStyle(element)
    for (const side of ['left', 'top', 'width', 'height'] as const) this.container.style[side] = box?.[side] ?? ''
  }

  private find(id: string): HTMLElement | null {
    return this.area.ownerDocument.getElementById(id)
  }
}

const wholePixels = (length: string) => Number.parseInt(length, 10) || 0
