/*
 * Scrolls the view while a mouse drags the pages. `begin` keeps the pointer and the scroll
 * position, `move` works from both, and `end` clears them. The kept start is also the dragging
 * flag, so `move` has no effect outside a drag.
 */
import type { Point } from '../../common/graphics/matrix-2d'
import type { PagePoint } from '../../common/page/view-port'
import type { WordEditorPage } from './word-editor-page'
import { scrollTo } from './page-scroll'

/** Moves the pages under a mouse, as fingers do. */
export class HandTool {
  private readonly page: WordEditorPage
  private start: { readonly pointer: Point; readonly scroll: Point } | undefined

  constructor(page: WordEditorPage) {
    this.page = page
  }

  get isDragging(): boolean {
    return this.start !== undefined
  }

  /** What can be pressed itself, such as a drawing, stays free. */
  canStartAt({ x, y, page }: PagePoint): boolean {
    const { drawings } = this.page.editor.document
    return drawings?.layerAt?.(x, y, page) === undefined
  }

  begin(pointer: Point): void {
    this.start = { pointer, scroll: this.page.view.scroll }
    this.page.setCursor('grabbing')
  }

  move({ x, y }: Point): void {
    if (!this.start) return
    const { pointer, scroll } = this.start
    // Measured from the start of the drag, so rounding can't add up over many moves. With a start
    // at y 300 and scroll 1000, a pointer at y 250 scrolls to 1000 + 300 - 250 = 1050.
    scrollTo(this.page, { x: scroll.x + pointer.x - x, y: scroll.y + pointer.y - y })
  }

  end(): void {
    this.start = undefined
    this.page.setCursor('default')
  }
}
