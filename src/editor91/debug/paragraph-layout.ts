/** For developers: paragraphs of all kinds. A tap sets the caret, arrow keys move it, and what is typed appears. */

import { installPlatform, sizeCanvas } from '../../engine/common/base/platform'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { CanvasGraphics } from '../../engine/common/graphics/canvas-graphics'
import type { TextAroundCaret, TextInputTarget } from '../../engine/common/input/text-input/input-target'
import { TextInputArea } from '../../engine/common/input/text-input/text-input-area'
import { loadFontsForText } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import type { BlockElement, PageRect } from '../../engine/word/text/block-element'
import { moveCursorLeft, moveCursorRight } from '../../engine/word/text/paragraph/cursor-moves'
import { moveCursorDown, moveCursorUp } from '../../engine/word/text/paragraph/line-moves'
import type { CParagraph } from '../../engine/word/text/paragraph/paragraph'
import { getContentPos } from '../../engine/word/text/paragraph/paragraph-selection'
import { elementBefore, elementBehind, placeAt, type TextPlace } from '../../engine/word/text/paragraph/text-walk'
import { addTextAtCursor, removeAtCursor } from '../../engine/word/text/paragraph/typing'
import { SampleText } from './sample-text'

function element(id: string): HTMLElement {
  const found = document.getElementById(id)
  if (!found) throw new Error(`The page lacks "${id}"`)
  return found
}

installPlatform(pagePlatform)
const pageWidth = 98
const text = new SampleText(pageWidth)
let current = text.paragraphs[1]!
let zoom = 1
const view = element('view')
const canvas = element('page') as HTMLCanvasElement
const textInput = new TextInputArea(document, { caretId: 'caret', keyElement: view })

/** In CSS pixels. */
const pixelsPerMm = (): number => (view.clientWidth / pageWidth) * zoom

function show(): void {
  const start = performance.now()
  text.layOut()
  const laidOut = performance.now()
  const scale = pixelsPerMm()
  sizeCanvas(canvas, pageWidth * scale, text.height * scale)
  const context = canvas.getContext('2d')
  if (!context) return
  const { width, height } = canvas
  text.draw(new CanvasGraphics(context, { width, height, widthMm: pageWidth, heightMm: text.height }))
  element('state').textContent = `${zoom * 100} %, layout ${(laidOut - start).toFixed(1)} ms`
  showCursor()
}

function showCursor(): void {
  const place = current.refreshCursorPosition()
  if (place) placeBox(element('caret'), { x: place.x, y: place.y, width: 0, height: place.height })
  const rects: HTMLElement[] = []
  current.drawSelectionOnPage(0, {
    addSelectionRect(rect) {
      const box = document.createElement('div')
      placeBox(box, rect)
      rects.push(box)
    },
  })
  element('selection').replaceChildren(...rects)
  textInput.move()
  textInput.refresh()
}

function placeBox(box: HTMLElement, { x, y, width, height }: Omit<PageRect, 'page'>): void {
  const scale = pixelsPerMm()
  const pixels = { left: x * scale, top: y * scale, height: height * scale, ...(width > 0 && { width: width * scale }) }
  for (const [name, value] of Object.entries(pixels)) box.style.setProperty(name, `${value}px`)
}

function textFrom(walk: typeof elementBefore, max: number): string {
  let found = ''
  let place: TextPlace | undefined = placeAt(current, getContentPos(current))
  while (place && found.length < max) {
    const next = walk(place)
    const codePoint = next?.element.codePoint
    if (!next || codePoint === undefined) break
    const character = String.fromCodePoint(codePoint)
    found = walk === elementBefore ? character + found : found + character
    place = { run: next.run, position: walk === elementBefore ? next.position : next.position + 1 }
  }
  return found
}

const target: TextInputTarget = {
  textAroundCaret: (max): TextAroundCaret => ({
    before: textFrom(elementBefore, max),
    after: textFrom(elementBehind, max),
    hasSelection: current.isSelectionUse(),
  }),
  replaceAroundCaret(before, after, typed) {
    for (const _ of textFrom(elementBefore, before)) removeAtCursor(current, 'backwards')
    for (const _ of textFrom(elementBehind, after)) removeAtCursor(current, 'forwards')
    if (typed !== '') addTextAtCursor(current, typed)
    textInput.drawAfterInput(show)
  },
  endComposition() {},
  inputKind: () => 'text',
  keyDown({ key, shiftKey: extend, ctrlKey: byWord }) {
    const moves: Readonly<Record<string, () => boolean | void>> = {
      ArrowLeft: () => moveCursorLeft(current, { extend, byWord }) || extend || leave(current.previous, 'end'),
      ArrowRight: () => moveCursorRight(current, { extend, byWord }) || extend || leave(current.next, 'start'),
      ArrowUp: () => moveCursorUp(current, { extend }) || extend || leave(current.previous, 'lastLine'),
      ArrowDown: () => moveCursorDown(current, { extend }) || extend || leave(current.next, 'firstLine'),
      Home: () => current.moveCursorToStartOfLine({ extend }),
      End: () => current.moveCursorToEndOfLine({ extend }),
      Backspace: () => void removeAtCursor(current, 'backwards'),
      Delete: () => void removeAtCursor(current, 'forwards'),
    }
    const move = moves[key]
    if (!move) return false
    move()
    if (key === 'Backspace' || key === 'Delete') show()
    else showCursor()
    return true
  },
}

/** The cursor goes on in the paragraph beside. */
function leave(next: BlockElement | undefined, to: 'start' | 'end' | 'firstLine' | 'lastLine'): boolean {
  const paragraph = text.paragraphs.find(item => item === next)
  if (!paragraph) return false
  const { realX } = current.cursor
  current.removeSelection()
  current = paragraph
  if (to === 'start') current.moveCursorToStart()
  else if (to === 'end') current.moveCursorToEnd()
  else if (to === 'firstLine') current.moveCursorIntoFirstLine(realX)
  else current.moveCursorIntoLastLine(realX)
  return true
}

view.addEventListener('click', event => {
  const { left, top } = canvas.getBoundingClientRect()
  const [x, y] = [(event.clientX - left) / pixelsPerMm(), (event.clientY - top) / pixelsPerMm()]
  const tapped: CParagraph = text.paragraphAt(y)
  if (tapped !== current) current.removeSelection()
  current = tapped
  current.moveCursorToPoint(x, y, 0, { extend: event.shiftKey })
  textInput.focusAsNeeded()
  showCursor()
})
element('zoom').addEventListener('click', () => {
  zoom = zoom === 1 ? 2.5 : 1
  show()
})

const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView: show })
textInput.setTarget(target)
textInput.moveInto('view')
loadFontsForText('', show)
