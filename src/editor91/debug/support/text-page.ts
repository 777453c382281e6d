/*
 * Connects a sheet of paragraphs to a canvas, to HTML elements for the caret and the selection,
 * and to the text input. `current` is the paragraph with the cursor, and keys, typing and taps all
 * act on it. Changes of the text end in `show`, which lays out and draws the sheet and then calls
 * `showCursor`. Plain cursor moves call `showCursor` alone, because the canvas holds neither caret
 * nor selection.
 */
import { installPlatform, sizeCanvas } from '../../../engine/common/base/platform'
import { pagePlatform } from '../../../engine/common/editor/page-platform'
import { CanvasGraphics } from '../../../engine/common/graphics/canvas-graphics'
import type { TextAroundCaret, TextInputTarget } from '../../../engine/common/input/text-input/input-target'
import { TextInputArea } from '../../../engine/common/input/text-input/text-input-area'
import { loadFontsForText } from '../../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../../engine/common/libfont/font-settings'
import type { PageRect } from '../../../engine/word/text/block-element'
import { moveCursorLeft, moveCursorRight } from '../../../engine/word/text/cursor/cursor-moves'
import { moveCursorDown, moveCursorUp } from '../../../engine/word/text/cursor/line-moves'
import type { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import { getContentPos } from '../../../engine/word/text/cursor/paragraph-selection'
import { elementBefore, elementBehind, placeAt, type TextPlace } from '../../../engine/word/text/cursor/text-walk'
import { typeTextAtCursor, removeAtCursor } from '../../../engine/word/text/typing/typing'
import { element } from './page-element'
import type { TextSheet } from './text-sheet'

export { element }

/** Extensions of a page that shows a text. */
interface TextPageHooks {
  /** Runs a change of the text. If it is missing, the page runs the change itself. */
  edit?(change: () => void): void
  /** Called after the user has typed. */
  onTyped?(character: string): void
  /** Called when the user presses Enter. Returns whether the key was handled. */
  onEnter?(): boolean
}

/** Developer page with a sheet of text. A tap sets the caret, arrow keys move it, and typed text appears. */
export class TextPage {
  /**
   * Before another paragraph takes over, the selection of this one is removed, so that no
   * selection stays behind in a paragraph that is no longer drawn with one.
   */
  current: CParagraph
  private zoom = 1
  private readonly sheet: TextSheet
  private readonly hooks: TextPageHooks
  private readonly view = element('view')
  private readonly canvas = element('page') as HTMLCanvasElement
  private readonly textInput: TextInputArea

  constructor(sheet: TextSheet, hooks: TextPageHooks = {}) {
    installPlatform(pagePlatform)
    this.sheet = sheet
    this.hooks = hooks
    // The cursor starts in the second paragraph, so the sheet must already hold at least two.
    this.current = sheet.paragraphs[1]!
    this.textInput = new TextInputArea(document, { caretId: 'caret', keyElement: this.view })
    this.view.addEventListener('click', event => this.tap(event))
    element('zoom').addEventListener('click', () => {
      this.zoom = this.zoom === 1 ? 2.5 : 1
      this.show()
    })
    const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
    // The constructor does not draw by itself. The text appears when this callback runs or when a
    // caller uses `show`.
    const refreshView = (): void => this.show()
    setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView })
    this.textInput.setTarget(this.target)
    this.textInput.moveInto('view')
    loadFontsForText('', refreshView)
  }

  /** Number of CSS pixels in a mm of the sheet. */
  private get pixelsPerMm(): number {
    // Calculated anew at each use, so a resized view counts from the next call. A view of 840
    // pixels and a sheet of 210 mm give 4, or 10 at a zoom of 2.5.
    return (this.view.clientWidth / this.sheet.width) * this.zoom
  }

  /** Returns the point of a mouse event on the sheet, in mm. */
  pointOf(event: MouseEvent): readonly [x: number, y: number] {
    // The rectangle of the canvas already reflects scrolling. At 4 pixels per mm, a click 40
    // pixels from the left edge is at 10 mm.
    const { left, top } = this.canvas.getBoundingClientRect()
    return [(event.clientX - left) / this.pixelsPerMm, (event.clientY - top) / this.pixelsPerMm]
  }

  show(): void {
    const { sheet, canvas, zoom, pixelsPerMm: scale } = this
    const start = performance.now()
    // Must come before the canvas is sized, because the layout sets the height of the sheet.
    sheet.layOut()
    const laidOut = performance.now()
    sizeCanvas(canvas, sheet.width * scale, sheet.height * scale)
    const context = canvas.getContext('2d')
    if (!context) return
    // Read back after sizing, so the graphics get the real pixel size of the canvas, whatever
    // `sizeCanvas` made of the CSS size.
    const { width, height } = canvas
    sheet.draw(new CanvasGraphics(context, { width, height, widthMm: sheet.width, heightMm: sheet.height }))
    element('state').textContent = `${zoom * 100} %, layout ${(laidOut - start).toFixed(1)} ms`
    this.showCursor()
  }

  private showCursor(): void {
    const cursor = this.current.refreshCursorPosition()
    // Without a position the caret element stays where it was.
    if (cursor) this.placeBox(element('caret'), { x: cursor.x, y: cursor.y, width: 0, height: cursor.height })
    const rects: HTMLElement[] = []
    this.current.drawSelectionOnPage(0, {
      addSelectionRect: rect => {
        const box = document.createElement('div')
        this.placeBox(box, rect)
        rects.push(box)
      },
    })
    element('selection').replaceChildren(...rects)
    // Follows the placing of the caret element, whose id the input area was given.
    this.textInput.move()
    this.textInput.refresh()
  }

  private placeBox(box: HTMLElement, { x, y, width, height }: Omit<PageRect, 'page'>): void {
    const scale = this.pixelsPerMm
    // Converts mm to pixels. A width of 0 is left out, so the caret keeps the width it has from
    // elsewhere.
    const pixels = {
      left: x * scale,
      top: y * scale,
      height: height * scale,
      ...(width > 0 && { width: width * scale }),
    }
    for (const [name, value] of Object.entries(pixels)) box.style.setProperty(name, `${value}px`)
  }

  /**
   * Collects up to `max` UTF-16 units of text on one side of the cursor, one element at a time. It
   * stops early at the end of the walk or at an element without a code point. Before the cursor in
   * "abc" with a `max` of 2, it finds "c" and then "bc".
   */
  private textFrom(walk: typeof elementBefore, max: number): string {
    let found = ''
    let place: TextPlace | undefined = placeAt(this.current, getContentPos(this.current))
    while (place && found.length < max) {
      const next = walk(place)
      const codePoint = next?.element.codePoint
      if (!next || codePoint === undefined) break
      const character = String.fromCodePoint(codePoint)
      found = walk === elementBefore ? character + found : found + character
      // Going back, the next place is in front of the element just read. Going forward it is
      // behind it, hence the added 1; without it the walk would read the same element again.
      place = { run: next.run, position: walk === elementBefore ? next.position : next.position + 1 }
    }
    return found
  }

  private edit(change: () => void): void {
    if (this.hooks.edit) this.hooks.edit(change)
    else change()
  }

  /**
   * Field initializers run before the body of the constructor, so this is ready when the
   * constructor hands it to the input area.
   */
  private readonly target: TextInputTarget = {
    textAroundCaret: (max): TextAroundCaret => ({
      before: this.textFrom(elementBefore, max),
      after: this.textFrom(elementBehind, max),
      hasSelection: this.current.isSelectionUse(),
    }),
    replaceAroundCaret: (before, after, typed) => {
      this.edit(() => {
        // The text is read once, before the first removal. The loop runs once per code point, so a
        // surrogate pair leads to one removal and not two.
        for (const _ of this.textFrom(elementBefore, before)) removeAtCursor(this.current, 'backwards')
        // Read after the removals in front of the cursor, from where the cursor is then.
        for (const _ of this.textFrom(elementBehind, after)) removeAtCursor(this.current, 'forwards')
        if (typed !== '') typeTextAtCursor(this.current, typed)
      })
      // Runs after the edit is complete and outside the `edit` hook, but before the page is asked
      // to draw.
      if (typed !== '') this.hooks.onTyped?.(typed)
      this.textInput.drawAfterInput(() => this.show())
    },
    endComposition() {},
    inputKind: () => 'text',
    keyDown: ({ key, shiftKey: extend, ctrlKey: byWord }) => {
      const { current } = this
      const remove = (direction: 'backwards' | 'forwards') => this.edit(() => void removeAtCursor(current, direction))
      const moves: Readonly<Record<string, () => boolean | void>> = {
        // A move that returns false has reached the edge of the paragraph. With shift the chain
        // ends there, so a selection stays within one paragraph; otherwise the cursor goes on to
        // the neighbour.
        ArrowLeft: () => moveCursorLeft(current, { extend, byWord }) || extend || this.leave(current.previous, 'end'),
        ArrowRight: () => moveCursorRight(current, { extend, byWord }) || extend || this.leave(current.next, 'start'),
        ArrowUp: () => moveCursorUp(current, { extend }) || extend || this.leave(current.previous, 'lastLine'),
        ArrowDown: () => moveCursorDown(current, { extend }) || extend || this.leave(current.next, 'firstLine'),
        Home: () => current.moveCursorToStartOfLine({ extend }),
        End: () => current.moveCursorToEndOfLine({ extend }),
        Backspace: () => remove('backwards'),
        Delete: () => remove('forwards'),
      }
      const move = moves[key]
      // `onEnter` runs right here, and only for Enter. Without the hook, or if it returns false,
      // Enter counts as not handled.
      const isEdit = key === 'Backspace' || key === 'Delete' || (key === 'Enter' && this.hooks.onEnter?.() === true)
      move?.()
      // An edit can change the layout and needs a full `show`; a move needs only the caret and the
      // selection.
      if (isEdit) this.show()
      else if (move) this.showCursor()
      return isEdit || move !== undefined
    },
  }

  /** Moves the cursor to a neighbouring paragraph. Returns false if there is none. */
  private leave(next: object | undefined, to: 'start' | 'end' | 'firstLine' | 'lastLine'): boolean {
    // The neighbour has to be a paragraph of this sheet. For `undefined` nothing is found, and the
    // cursor stays.
    const paragraph = this.sheet.paragraphs.find(item => item === next)
    if (!paragraph) return false
    // Read before `current` changes, so that moving up or down carries the horizontal position
    // into the next paragraph.
    const { keptX } = this.current.cursor
    this.current.removeSelection()
    this.current = paragraph
    if (to === 'start') paragraph.moveCursorToStart()
    else if (to === 'end') paragraph.moveCursorToEnd()
    else if (to === 'firstLine') paragraph.moveCursorIntoFirstLine(keptX)
    else paragraph.moveCursorIntoLastLine(keptX)
    return true
  }

  private tap(event: MouseEvent): void {
    const [x, y] = this.pointOf(event)
    // Compares with the bounds of the last layout, which are in mm like the point.
    const tapped = this.sheet.paragraphAt(y)
    if (tapped !== this.current) this.current.removeSelection()
    this.current = tapped
    tapped.moveCursorToPoint(x, y, 0, { extend: event.shiftKey })
    this.textInput.focusAsNeeded()
    this.showCursor()
  }
}

export function openTextPage(sheet: TextSheet, hooks?: TextPageHooks): TextPage {
  return new TextPage(sheet, hooks)
}
