import { platform, sizeCanvas } from '../../../common/base/platform'
import { editorSkin } from '../../../common/graphics/editor-skin'
import type { Point } from '../../../common/graphics/matrix-2d'
import { shownSize } from '../../document/page-transforms'
import { paintThumbnail } from '../page-layers'
import type { CPdfViewer } from '../pdf-viewer'
import { PageDrag, type PageStrip } from './page-drag'
import { layOutThumbnails, type ThumbnailPlace } from './thumbnails-layout'

/** Width of the panel, in layout pixels. It equals 45 mm. */
export const thumbnailsWidth = 170
const gap = 10
const labelSize = 11
const labelMargin = 6
const column = { width: thumbnailsWidth - 4 * gap, gap, labelHeight: labelSize + 2 * labelMargin }

interface Thumbnail {
  readonly element: HTMLElement
  readonly canvas: HTMLCanvasElement
  isPainted: boolean
  /** The painting that has begun, if any. */
  steps: Generator<undefined, void> | undefined
}

function stopPainting(thumbnail: Thumbnail): void {
  thumbnail.steps?.return()
  thumbnail.steps = undefined
}

/** Panel with thumbnails beside the pages. Only the visible ones have elements and pictures. */
export class CPdfThumbnails implements PageStrip {
  readonly element: HTMLElement
  /** Indexes of the selected pages, in ascending order. */
  selectedPages: readonly number[] = []
  private readonly viewer: CPdfViewer
  /** Element that is as high as all thumbnails together. */
  readonly content: HTMLElement
  private readonly shown = new Map<number, Thumbnail>()
  private places: readonly ThumbnailPlace[] = []
  /**
   * Whether the user has selected pages in this panel. A single page stays selected as long as it is the current one,
   * and several stay selected in any case.
   */
  private isChosen = false
  /** Page at which a selection of several pages begins. */
  private anchor = 0
  private isWaiting = false

  constructor(parent: HTMLElement, viewer: CPdfViewer) {
    this.viewer = viewer
    const element = parent.ownerDocument.createElement('div')
    const content = parent.ownerDocument.createElement('div')
    element.id = 'id_panel_thumbnails'
    element.style.cssText = `position:absolute;inset:0 auto 0 0;width:${thumbnailsWidth}px;overflow:hidden auto;touch-action:pan-y;user-select:none;-webkit-user-select:none`
    content.style.cssText = `position:relative;margin-inline:${2 * gap}px`
    element.append(content)
    parent.append(element)
    element.addEventListener('scroll', () => this.showVisible())
    viewer.editor.zyl_registerCallback('zyl_onCurrentPageChanged', index => this.currentPageChanged(index))
    this.element = element
    this.content = content
    new PageDrag(this)
    this.pagesResized()
  }

  /** Pages that the user has selected in the panel. Empty if the panel only shows the current page. */
  get chosenPages(): readonly number[] {
    return this.isChosen && !this.element.hidden ? this.selectedPages : []
  }

  fileReplaced(): void {
    this.isChosen = false
    this.anchor = 0
    this.selectedPages = [0]
  }

  /** Called when pages have been moved, added or removed. */
  pagesMoved(): void {
    this.isChosen = false
    this.anchor = this.viewer.currentPage
    this.selectedPages = [this.anchor]
  }

  /** Called when pages have been added, removed, moved or resized, or when the theme has changed. */
  pagesResized(): void {
    for (const index of [...this.shown.keys()]) this.drop(index)
    const { places, height } = layOutThumbnails(this.viewer.editor.document.pages.map(shownSize), column)
    this.places = places
    this.content.style.height = `${height}px`
    this.element.style.background = editorSkin.colors['canvas-background']
    this.showVisible()
  }

  pageChanged(index: number): void {
    const thumbnail = this.shown.get(index)
    if (!thumbnail) return
    stopPainting(thumbnail)
    thumbnail.isPainted = false
    this.paintLater()
  }

  /** Called when the height of the panel may have changed. */
  resize(): void {
    this.reveal(this.viewer.currentPage)
    this.showVisible()
  }

  /** Creates the thumbnails that are visible now and removes all others. */
  private showVisible(): void {
    const { places, shown, element } = this
    const { scrollTop, clientHeight } = element
    const isSeen = (index: number): boolean => {
      const { y, height } = places[index]!
      return y + height + column.labelHeight > scrollTop && y < scrollTop + clientHeight
    }
    for (const index of [...shown.keys()]) if (!isSeen(index)) this.drop(index)
    for (const index of places.keys()) if (!shown.has(index) && isSeen(index)) shown.set(index, this.create(index))
    this.paintLater()
  }

  private drop(index: number): void {
    const thumbnail = this.shown.get(index)!
    const { element, canvas } = thumbnail
    stopPainting(thumbnail)
    this.shown.delete(index)
    element.remove()
    // Some web views otherwise keep the memory of a canvas for a long time.
    canvas.width = canvas.height = 0
  }

  private create(index: number): Thumbnail {
    const { x, y, width, height } = this.places[index]!
    const element = this.content.ownerDocument.createElement('div')
    const canvas = platform.createCanvas(0, 0)
    sizeCanvas(canvas, width, height)
    canvas.style.cssText += ';display:block;background:white'
    element.style.cssText = `position:absolute;left:${x}px;top:${y}px;width:${width}px;text-align:center;font:${labelSize}px/${column.labelHeight}px sans-serif;cursor:pointer`
    element.style.color = editorSkin.colors['canvas-cell-title-text']
    element.append(canvas, `${index + 1}`)
    // The focus stays in the text input, which copies the selection.
    element.addEventListener('mousedown', event => event.preventDefault())
    element.addEventListener('click', ({ ctrlKey, metaKey, shiftKey }) => {
      this.choose(index, { joins: ctrlKey || metaKey, upTo: shiftKey })
      this.viewer.editor.page?.textInput.focusAsNeeded()
    })
    this.content.append(element)
    const thumbnail = { element, canvas, isPainted: false, steps: undefined }
    this.frame(index, thumbnail)
    return thumbnail
  }

  private frame(index: number, { canvas }: Thumbnail): void {
    const { guide, 'canvas-page-border': border } = editorSkin.colors
    canvas.style.outline = this.selectedPages.includes(index) ? `2px solid ${guide}` : `1px solid ${border}`
  }

  /** Paints the waiting thumbnails, at most one in each frame. */
  private paintLater(): void {
    if (this.isWaiting) return
    this.isWaiting = true
    platform.requestFrame(() => {
      this.isWaiting = false
      const { viewer, shown } = this
      const next = [...shown].find(([, { isPainted }]) => !isPainted)
      if (!next || !viewer.file) return
      const [index, thumbnail] = next
      if (!viewer.isMoving) {
        thumbnail.steps ??= paintThumbnail(thumbnail.canvas, viewer.file, viewer.pageAt(index)!)
        thumbnail.isPainted = thumbnail.steps.next().done === true
      }
      this.paintLater()
    })
  }

  // Selection

  /**
   * Shows and selects a page. With `joins`, the page is added to the selection, or removed if it was already selected.
   * With `upTo`, all pages from the start of the selection to this one are selected.
   */
  choose(index: number, { joins = false, upTo = false } = {}): void {
    const { selectedPages, anchor } = this
    this.isChosen = true
    if (upTo) {
      const [from, to] = [Math.min(anchor, index), Math.max(anchor, index)]
      this.select(Array.from({ length: to - from + 1 }, (_, i) => from + i))
    } else {
      this.anchor = index
      const others = joins ? selectedPages.filter(page => page !== index) : []
      const isDeselected = others.length > 0 && others.length < selectedPages.length
      this.select(isDeselected ? others : [...others, index].sort((a, b) => a - b))
      if (isDeselected) return
    }
    this.viewer.goTo({ page: index })
  }

  private select(pages: readonly number[]): void {
    this.selectedPages = pages
    for (const [page, thumbnail] of this.shown) this.frame(page, thumbnail)
  }

  private currentPageChanged(index: number): void {
    const { isChosen, selectedPages } = this
    if (isChosen && (selectedPages.length > 1 || selectedPages[0] === index)) return
    this.isChosen = false
    this.anchor = index
    this.select([index])
    this.reveal(index)
  }

  private reveal(index: number): void {
    const place = this.places[index]
    const { element } = this
    if (!place) return
    const [top, bottom] = [place.y - gap, place.y + place.height + column.labelHeight]
    if (top < element.scrollTop) element.scrollTop = top
    else if (bottom > element.scrollTop + element.clientHeight) element.scrollTop = bottom - element.clientHeight
  }

  // Dragging

  canMovePages(): boolean {
    const { editor } = this.viewer
    return editor.permits('edit') && editor.document.pages.length > 1
  }

  pageAt({ x, y }: Point): number {
    const { left, right, top } = this.content.getBoundingClientRect()
    if (x < left - 2 * gap || x > right + 2 * gap) return -1
    const isAt = (place: ThumbnailPlace): boolean =>
      y - top >= place.y - gap && y - top < place.y + place.height + column.labelHeight
    return this.places.findIndex(isAt)
  }

  pictureOf(page: number): HTMLCanvasElement | undefined {
    return this.shown.get(page)?.canvas
  }

  edgeOf(page: number, isBelow: boolean): number {
    const { y, height } = this.places[page]!
    return isBelow ? y + height + column.labelHeight + gap / 2 : y - gap / 2
  }

  /** Moves the selected pages. They stay selected, and the first one is shown. */
  moveSelectedTo(target: number): void {
    const { editor } = this.viewer
    const moved = this.selectedPages.flatMap(index => editor.document.pages[index] ?? [])
    editor.zyl_movePages(this.selectedPages, target)
    const [first, ...others] = moved.map(({ index }) => index).sort((a, b) => a - b)
    if (first === undefined) return
    this.choose(first)
    this.select([first, ...others])
  }
}
