/*
 * Draws a text as one element per paragraph and lays a caret, a selection and two handles over it.
 * `show` first updates the elements and the page's transform and then measures, because the boxes
 * come from the browser's own layout through ranges. `placeBox` turns a place into a box, and
 * `placeAt` searches the other way by calling it for each offset. Both count on the elements
 * matching the text, so `show` has to run after a change of text, offset or zoom.
 */
import type { Place, SmallText } from './small-text'

const HANDLE_SIZE = 14

interface Parts {
  readonly page: HTMLElement
  readonly caret: HTMLElement
  readonly selection: HTMLElement
}

/** Shows a text with its caret and selection, scrolled and zoomed. Boxes are in pixels of the view. */
export class SmallTextView {
  /** Position of the page's upper left corner in the view, in pixels. */
  offset = { x: 0, y: 0 }
  /** Zoom in per cent. */
  zoom = 100
  private readonly text: SmallText
  private readonly parts: Parts
  private shown: readonly string[] = []
  private readonly composed = new Highlight()
  private readonly selected = new Highlight()

  constructor(text: SmallText, parts: Parts) {
    this.text = text
    this.parts = parts
    CSS.highlights.set('composed', this.composed)
    CSS.highlights.set('selected', this.selected)
  }

  show(): void {
    const { paragraphs, caret, composing, hasSelection } = this.text
    const { page, caret: caretElement } = this.parts
    this.updateParagraphs(paragraphs)
    page.style.transform = `translate(${this.offset.x}px, ${this.offset.y}px) scale(${this.zoom / 100})`
    this.composed.clear()
    // With the caret at offset 5 and two composed characters, this marks 3 to 5.
    if (composing) this.composed.add(this.range({ ...caret, offset: caret.offset - composing }, caret))
    const { x, y, height } = this.placeBox(caret)
    Object.assign(caretElement.style, { left: `${x}px`, top: `${y}px`, height: `${height}px` })
    caretElement.hidden = hasSelection
    this.showSelection()
  }

  /** Returns the box of a place in the text. It has the height of the line, but no width. */
  placeBox(place: Place): DOMRect {
    const paragraph = this.paragraphElement(place)
    const box = this.range(place).getClientRects()[0] ?? paragraph.getBoundingClientRect()
    const view = this.parts.caret.parentElement!.getBoundingClientRect()
    // An empty paragraph has no text node to measure, so a fixed height is scaled instead: 27
    // pixels at 100 %, 54 at 200 %.
    return new DOMRect(box.x - view.x, box.y - view.y, 0, paragraph.firstChild ? box.height : 27 * (this.zoom / 100))
  }

  /** Returns the place in the text that is nearest to a point of the view. */
  placeAt(x: number, y: number): Place {
    const { children } = this.parts.page
    const view = this.parts.caret.parentElement!.getBoundingClientRect()
    // Takes the first paragraph that ends below the point. A point above the text thus gives the
    // first paragraph, and one below it the last.
    const found = Array.from(children).findIndex(child => child.getBoundingClientRect().bottom - view.y > y)
    const paragraph = found < 0 ? children.length - 1 : found
    let nearest: Place = { paragraph, offset: 0 }
    let least = Infinity
    for (let offset = 0; offset <= (this.text.paragraphs[paragraph] ?? '').length; offset++) {
      const box = this.placeBox({ paragraph, offset })
      // The factor lets the line decide before the column: one pixel above or below a line costs
      // as much as 1000 pixels sideways. At equal distance the lower offset stays.
      const distance = Math.abs(box.x - x) + 1000 * Math.max(0, box.top - y, y - box.bottom)
      if (distance < least) nearest = { paragraph, offset }
      least = Math.min(least, distance)
    }
    return nearest
  }

  private updateParagraphs(paragraphs: readonly string[]): void {
    const { page } = this.parts
    // Rebuilds only what lies between the common start and the common end. From a, b, c to a, x,
    // y, c both are 1, so b is removed, and x and y go before c.
    let start = 0
    while (start < paragraphs.length && paragraphs[start] === this.shown[start]) start++
    let end = 0
    // Keeps the common end from overlapping the common start when paragraphs repeat: from a, a to
    // a, a, a `start` is 2 and nothing is left to compare.
    const rest = Math.min(paragraphs.length, this.shown.length) - start
    while (end < rest && paragraphs.at(-1 - end) === this.shown.at(-1 - end)) end++
    // `children` is live, so the next element to remove moves up to the same index.
    for (let count = this.shown.length - end - start; count > 0; count--) page.children[start]?.remove()
    const created = paragraphs.slice(start, paragraphs.length - end).map(paragraph => {
      const element = document.createElement('p')
      element.textContent = paragraph
      return element
    })
    const next = page.children[start]
    if (next) next.before(...created)
    else page.append(...created)
    this.shown = paragraphs
  }

  private showSelection(): void {
    const { start, end } = this.text.selection
    this.selected.clear()
    this.parts.selection.replaceChildren()
    if (!this.text.hasSelection) return
    this.selected.add(this.range(start, end))
    this.addHandle(this.placeBox(start), -HANDLE_SIZE)
    const last = this.placeBox(end)
    this.addHandle(last, last.height)
  }

  private addHandle({ x, y }: DOMRect, offset: number): void {
    const handle = document.createElement('div')
    handle.className = 'handle'
    Object.assign(handle.style, { left: `${x - HANDLE_SIZE / 2}px`, top: `${y + offset}px` })
    this.parts.selection.append(handle)
  }

  private range(start: Place, end = start): Range {
    const range = document.createRange()
    // The places must be in order, because `setEnd` moves the start of a range that would end
    // before it.
    range.setStart(this.nodeAt(start), start.offset)
    range.setEnd(this.nodeAt(end), end.offset)
    return range
  }

  private nodeAt(place: Place): Node {
    const paragraph = this.paragraphElement(place)
    return paragraph.firstChild ?? paragraph
  }

  private paragraphElement({ paragraph }: Place): Element {
    return this.parts.page.children[paragraph] ?? this.parts.page
  }
}
