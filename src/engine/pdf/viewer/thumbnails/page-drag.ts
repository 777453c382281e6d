import type { Point } from '../../../common/graphics/matrix-2d'
import { editorSkin } from '../../../common/graphics/editor-skin'
import { PointerButton } from '../../../common/input/pointer-state'
import { AutoScroll } from '../../../common/page/auto-scroll'

/** The strip of thumbnails, as needed for dragging pages. Points are in layout pixels of the window. */
export interface PageStrip {
  readonly element: HTMLElement
  /** Element that contains the thumbnails and is scrolled with them. */
  readonly content: HTMLElement
  readonly selectedPages: readonly number[]
  canMovePages(): boolean
  /** Returns the index of the page whose thumbnail or number is at a point, or -1 if there is none. */
  pageAt(point: Point): number
  /** Returns the thumbnail of a page, or undefined if the page isn't visible in the strip. */
  pictureOf(page: number): HTMLCanvasElement | undefined
  /** Shows a page and selects only this one. */
  choose(page: number): void
  /** Returns the position of the gap above or below a thumbnail, as a distance from the top of the content. */
  edgeOf(page: number, isBelow: boolean): number
  moveSelectedTo(target: number): void
}

/**
 * Largest movement of a press that isn't a drag, in layout pixels. If a finger moves further before it has rested, it
 * scrolls.
 */
const clickReach = 8
/** Time after which a resting finger starts to drag, in ms. */
const restingTime = 500
/** Distance from the ends of the strip, in layout pixels, at which it scrolls during a drag. */
const endBand = 30
const markHeight = 3
/**
 * Distance from the pointer to the dragged picture, in layout pixels, so that the place under the pointer stays
 * visible.
 */
const pictureWay = 12

/**
 * Lets the user drag the selected thumbnails to another place. A mouse drags immediately, a finger after it has rested.
 */
export class PageDrag {
  private readonly strip: PageStrip
  private press: { readonly id: number; readonly start: Point; readonly page: number } | undefined = undefined
  private rest: ReturnType<typeof setTimeout> | undefined = undefined
  private picture: HTMLElement | undefined = undefined
  private readonly mark: HTMLElement
  private last: Point = { x: 0, y: 0 }
  /** Index of the page where the dragged pages would be dropped, or -1 if they can't be dropped there. */
  private target = -1
  /** Whether the last press was a drag. The browser reports a click after it, which must be ignored. */
  private hasDragged = false
  private readonly ends = new AutoScroll(({ y }) => {
    const { element } = this.strip
    const before = element.scrollTop
    element.scrollTop += y
    this.follow()
    return element.scrollTop !== before
  })

  constructor(strip: PageStrip) {
    this.strip = strip
    const { element, content } = strip
    this.mark = element.ownerDocument.createElement('div')
    this.mark.style.cssText = `position:absolute;inset-inline:0;height:${markHeight}px;pointer-events:none`
    this.mark.hidden = true
    content.append(this.mark)
    const pointOf = ({ clientX: x, clientY: y }: MouseEvent): Point => ({ x, y })
    element.addEventListener('pointerdown', event => {
      this.end()
      this.hasDragged = false
      const page = strip.pageAt(pointOf(event))
      if (!event.isPrimary || event.button !== PointerButton.Left || page < 0 || !strip.canMovePages()) return
      this.press = { id: event.pointerId, start: pointOf(event), page }
      this.last = pointOf(event)
      if (event.pointerType === 'touch') this.rest = setTimeout(() => this.begin(), restingTime)
    })
    element.addEventListener('pointermove', event => {
      const { press } = this
      if (event.pointerId !== press?.id) return
      this.last = pointOf(event)
      if (this.picture) return this.follow()
      if (Math.hypot(this.last.x - press.start.x, this.last.y - press.start.y) <= clickReach) return
      if (event.pointerType === 'touch') this.end()
      else this.begin()
    })
    element.addEventListener('pointerup', event => {
      if (event.pointerId !== this.press?.id) return
      const { target } = this
      this.end()
      if (target >= 0) strip.moveSelectedTo(target)
    })
    for (const name of ['pointercancel', 'lostpointercapture'] as const)
      element.addEventListener(name, () => this.end())
    // During a drag the strip doesn't scroll with the finger, and a resting finger doesn't open the browser's menu.
    element.addEventListener('touchmove', event => this.picture && event.preventDefault(), { passive: false })
    element.addEventListener('contextmenu', event => this.press && event.preventDefault())
    element.addEventListener('click', event => this.hasDragged && event.stopPropagation(), { capture: true })
  }

  private begin(): void {
    const { press, strip } = this
    if (!press) return
    if (!strip.selectedPages.includes(press.page)) strip.choose(press.page)
    strip.element.setPointerCapture(press.id)
    this.hasDragged = true
    this.picture = this.createPicture(strip.pictureOf(press.page))
    strip.element.append(this.picture)
    this.follow()
  }

  /** Creates the dragged picture: the pressed page and the number of dragged pages. */
  private createPicture(source: HTMLCanvasElement | undefined): HTMLElement {
    const { element, selectedPages } = this.strip
    const picture = element.ownerDocument.createElement('div')
    picture.style.cssText = `position:fixed;left:0;top:0;pointer-events:none;opacity:0.8;box-shadow:0 2px 8px #0006`
    if (source) {
      const copy = element.ownerDocument.createElement('canvas')
      const { width, height } = source.getBoundingClientRect()
      Object.assign(copy, { width: source.width, height: source.height })
      copy.style.cssText = `display:block;width:${width / 2}px;height:${height / 2}px`
      copy.getContext('2d')?.drawImage(source, 0, 0)
      picture.append(copy)
    }
    if (selectedPages.length > 1) {
      const count = element.ownerDocument.createElement('div')
      count.textContent = `${selectedPages.length}`
      count.style.cssText = `position:absolute;right:-8px;top:-8px;min-width:20px;border-radius:10px;font:12px/20px sans-serif;text-align:center;color:white;background:${editorSkin.colors.guide}`
      picture.append(count)
    }
    return picture
  }

  private follow(): void {
    const { strip, picture, last, mark } = this
    if (!picture) return
    picture.style.transform = `translate(${last.x + pictureWay}px, ${last.y + pictureWay}px)`
    const { selectedPages } = strip
    const page = strip.pageAt(last)
    this.target = selectedPages.includes(page) ? -1 : page
    mark.hidden = this.target < 0
    if (!mark.hidden) {
      mark.style.background = editorSkin.colors.guide
      mark.style.top = `${strip.edgeOf(page, selectedPages[0]! < page) - markHeight / 2}px`
    }
    const { left, right, top, bottom } = strip.element.getBoundingClientRect()
    const isBeside = last.x < left || last.x > right
    if (isBeside) this.ends.stop()
    else this.ends.follow(last, { left, right, top: top + endBand, bottom: bottom - endBand })
  }

  private end(): void {
    clearTimeout(this.rest)
    this.ends.stop()
    this.picture?.remove()
    this.picture = this.press = undefined
    this.target = -1
    this.mark.hidden = true
  }
}
