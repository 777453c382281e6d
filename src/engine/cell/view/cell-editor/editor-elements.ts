/** HTML elements that show the cell editor over the grid. */
import type { Point } from '../../../common/graphics/matrix-2d'
import type { PixelArea } from '../text/drawing-context'

/** Id of the caret element, by which the text input finds the caret. */
export const caretId = 'cell-editor-caret'

/** HTML elements of the cell editor. Positions and sizes are in layout pixels. */
export class EditorElements {
  /** Covers the part of the sheet that contains the cell, and crops the editor to it. */
  readonly area: HTMLElement
  readonly editor: HTMLElement
  readonly text: HTMLCanvasElement
  readonly marks: HTMLCanvasElement
  readonly caret: HTMLElement

  constructor(container: HTMLElement) {
    const { ownerDocument: page } = container
    const add = <Name extends 'div' | 'canvas'>(parent: HTMLElement, name: Name, className: string) => {
      const element = page.createElement(name)
      element.className = className
      parent.append(element)
      return element
    }
    this.area = add(container, 'div', 'cell-editor-area')
    this.editor = add(this.area, 'div', 'cell-editor')
    this.text = add(this.editor, 'canvas', 'cell-editor-canvas')
    this.marks = add(this.editor, 'canvas', 'cell-editor-canvas')
    this.caret = add(this.area, 'div', 'cell-editor-caret')
    this.caret.id = caretId
    this.hide()
  }

  /** Position of the area in the grid. The position of the caret is relative to it. */
  get origin(): { readonly x: number; readonly y: number } {
    return { x: this.area.offsetLeft, y: this.area.offsetTop }
  }

  hide(): void {
    this.area.hidden = true
  }

  show(clip: Readonly<PixelArea>, box: Readonly<PixelArea>): void {
    this.area.hidden = false
    putBox(this.area, clip.left, clip.top, clip.right - clip.left, clip.bottom - clip.top)
    putBox(this.editor, box.left - clip.left, box.top - clip.top, box.right - box.left, box.bottom - box.top)
  }

  /**
   * Shows the caret at a position relative to the area. Hides it if `caret` is undefined, for example while text is
   * selected. If it is on the left of its text, it is also drawn on the left of the position.
   */
  showCaret(caret: (Point & { readonly height: number; readonly isLeftOfText: boolean }) | undefined): void {
    this.caret.hidden = caret === undefined
    if (!caret) return
    const { style } = this.caret
    style.left = `${caret.x}px`
    style.top = `${caret.y}px`
    style.height = `${caret.height}px`
    style.transform = caret.isLeftOfText ? 'scaleX(-1)' : ''
    // The blinking starts again after each move.
    for (const animation of this.caret.getAnimations()) animation.currentTime = 0
  }

  remove(): void {
    this.area.remove()
  }
}

function putBox({ style }: HTMLElement, left: number, top: number, width: number, height: number): void {
  style.left = `${left}px`
  style.top = `${top}px`
  style.width = `${width}px`
  style.height = `${height}px`
}
