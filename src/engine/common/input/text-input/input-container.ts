import { inputHooks } from '../input-hooks'
import { pointerState } from '../pointer-state'

const CONTAINER_ID = 'area_id_main'

// In layout pixels.
const MIN_HEIGHT = 50
const MAX_CARET_HEIGHT = 100
/** Between the caret and the edges of the area over it. */
const GAP = 5
/** From the caret's lower end to the area below it. */
const BELOW_CARET = 50

/** After a greater change of the web view's zoom the container is fitted again. A tenth has to pass, rounded or not. */
const MAX_ZOOM_CHANGE = 0.1 + 1e-9

export interface InputPlacement {
  /** The element that shows the caret; its inline style has left, top and height. */
  readonly caretId: string
  /** The area stands below the caret, not over it. */
  readonly isBelowCaret: boolean
  /** Where the caret's coordinates begin, when that is not the container's corner. */
  caretOrigin?(): { x: number; y: number }
}

/**
 * Lies invisibly over the editor and keeps the text area near the caret, where the web view scrolls to when it types and
 * where input methods open their windows.
 */
export class InputContainer {
  private readonly area: HTMLTextAreaElement
  private readonly holder: HTMLElement
  private readonly placement: InputPlacement
  private container: HTMLElement | undefined
  /** The element whose box the container copies. */
  private source: HTMLElement | undefined
  private size = { width: 0, height: 0 }
  private pageZoom = 1
  private height = MIN_HEIGHT
  private fontCaretHeight = 0
  /** Where the caret stood last. */
  private caretPlace = ''

  constructor(area: HTMLTextAreaElement, placement: InputPlacement) {
    this.area = area
    this.placement = placement
    this.holder = area.ownerDocument.createElement('div')
    this.holder.style.cssText = `position:absolute;left:0;top:0;width:${MIN_HEIGHT}px;height:${MIN_HEIGHT}px`
    this.holder.append(area)
  }

  /** Puts the container beside the parent, or beside the one that holds the caret. */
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

  /** The element, or one that it lies beside, gives the container its place and size. */
  fit(elementId: string): void {
    const element = this.find(elementId)
    if (element) this.copyBox(element)
  }

  moveInto(elementId: string): void {
    const element = this.find(elementId)
    // In another parent the copied place would mean something else.
    if (this.container && element?.parentElement === this.container.parentElement) this.fit(elementId)
    else this.create(elementId)
  }

  /** Follows the caret; without coordinates, to where its element stands. */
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
    // For an area outside the container the web view would scroll, at each letter.
    const inside = (place: number, length: number) => Math.max(0, Math.min(place, length))
    const areaTop = isBelowCaret ? top + caretHeight + BELOW_CARET : top - GAP
    this.holder.style.left = `${inside(left, this.size.width - MIN_HEIGHT)}px`
    this.holder.style.top = `${inside(areaTop, this.size.height - this.height)}px`
    // Each picture of the page comes by here, and most leave the caret where it is.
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
