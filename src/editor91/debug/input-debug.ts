/** Developer page with a short text in DOM elements, to try how typing and touches feel on a phone. */

import { installPlatform } from '../../engine/common/base/platform'
import { EventRegistry } from '../../engine/common/editor/event-registry'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import type { Point } from '../../engine/common/graphics/matrix-2d'
import { pointerState, stopEvent } from '../../engine/common/input/pointer-state'
import { CanvasScrollBar } from '../../engine/common/input/scroll-bar/canvas-scroll-bar'
import { TextInputArea } from '../../engine/common/input/text-input/text-input-area'
import { TouchMode } from '../../engine/common/input/touch/gestures'
import { MobileTouchManagerBase } from '../../engine/common/input/touch/mobile-touch-manager'
import {
  type DocumentRect,
  MobileTouchDelegateBase,
  type SelectionBounds,
} from '../../engine/common/input/touch/touch-delegate'
import type { ScrollerState } from '../../engine/common/input/touch/touch-scroller'
import { normalizeWheelDelta } from '../../engine/common/input/wheel-delta'
import { SmallText } from './support/small-text'
import { SmallTextView } from './support/small-text-view'

const SAMPLE = [
  'Type here. Try corrections, suggestions, dictation, other keyboards and the space bar as a slider.',
  '',
  'A finger scrolls, two fingers zoom, a long press selects a word, and handles change what is selected.',
]

function element(id: string): HTMLElement {
  const found = document.getElementById(id)
  if (!found) throw new Error(`The page lacks "${id}"`)
  return found
}

installPlatform(pagePlatform)
/**
 * The 200 extra lines make the page much taller than the view, so there is something to scroll.
 */
const text = new SmallText([...SAMPLE, ...Array.from({ length: 200 }, (_, i) => `${i + 1}. A line to scroll past.`)])
const view = new SmallTextView(text, {
  page: element('page'),
  caret: element('caret'),
  selection: element('selection'),
})
const textInput = new TextInputArea(document, { caretId: 'caret', keyElement: element('view') })
const editor = new EventRegistry()

/**
 * Turns touches into selections, scrolling and zoom of the small text. The methods use touches and
 * scrollBar, which are declared further down, so they must not be called before the script has run
 * that far.
 */
class SmallTextDelegate extends MobileTouchDelegateBase {
  override pointerDown(_event: PointerEvent, { x, y }: Point): void {
    text.select(view.placeAt(x, y))
    // The caret has just been put under the finger, and the word is selected from there. The order
    // of the two calls matters.
    if (touches.mode === TouchMode.LongPressDrag || pointerState.clickCount === 2) text.selectWord()
  }

  override pointerMove(_event: PointerEvent, { x, y }: Point): void {
    // The anchor stays where the press began, and only the other end follows the finger.
    text.select(text.anchor, view.placeAt(x, y))
  }

  override pointerUp(): void {}
  override pointerCancel(): void {}

  override scrollByOffset({ x, y }: ScrollerState): void {
    view.offset = { x, y }
    view.show()
    // Offsets grow negative on the way down, while the bar counts upwards from 0: an offset of
    // -120 is the position 120. The move is silent, because the listener of the bar would
    // otherwise send it back to the scroller.
    scrollBar.scrollTo(-y, { isSilent: true })
  }

  /**
   * Makes the opposite end the anchor, so that moveHandle() can move the grabbed one. With
   * characters 3 to 9 selected, grabbing the start gives 9 as anchor, and a move to 5 leaves 5 to
   * 9.
   */
  override grabHandle(handle: 'start' | 'end'): void {
    const { start, end } = text.selection
    if (handle === 'start') text.select(end, start)
    else text.select(start, end)
  }

  override moveHandle({ x, y }: Point): void {
    text.select(text.anchor, view.placeAt(x, y))
  }

  override getZoom(): number {
    return view.zoom
  }

  /**
   * Zooms so that the spot which was under from ends up under to. From 100 to 150 with an offset
   * of -40, from.x = 60 and to.x = 70, the spot is 100 from the page edge, then 150, so the new
   * offset is 70 - 150 = -80.
   */
  override setZoom(zoom: number, from: Point, to: Point): void {
    const growth = zoom / view.zoom
    const { x, y } = view.offset
    view.zoom = zoom
    // The scroller must know the new page size before it scrolls, or it would keep to the limits
    // of the old zoom.
    showText()
    touches.scroller?.scrollTo(to.x - (from.x - x) * growth, to.y - (from.y - y) * growth)
  }

  override hasSelection(): boolean {
    return text.hasSelection
  }

  override getCaret(): DocumentRect {
    return view.placeBox(text.caret)
  }

  override getSelectionBounds(): SelectionBounds | undefined {
    if (!text.hasSelection) return undefined
    return { start: view.placeBox(text.selection.start), end: view.placeBox(text.selection.end) }
  }
}

const touches = new MobileTouchManagerBase({
  delegate: new SmallTextDelegate(),
  editor,
  textInput,
  checkPointers: true,
})
touches.attach(element('view'), { scrollBars: true, horizontal: true, shrinkMode: 'scale' })

const scrollBar = new CanvasScrollBar(element('bar'), {})
// The bar does not move the text itself. It asks the scroller, which calls scrollByOffset(), and
// the horizontal offset is kept.
scrollBar.on('scrollvertical', position => touches.scroller?.scrollTo(view.offset.x, -position))
// The wheel takes the path through the bar as well, so all ways of scrolling end in the same
// place.
element('view').addEventListener('wheel', event => {
  scrollBar.scrollByY(normalizeWheelDelta(event, {}).y)
  stopEvent(event)
})

/**
 * Brings all that depends on the text or zoom up to date. The view goes first, because the page is
 * measured afterwards and its size feeds both the scroller and the bar. The input area follows the
 * caret, so it comes last.
 */
function showText(): void {
  view.show()
  element('zoom').textContent = `${view.zoom} %`
  const { clientWidth: width, clientHeight: height } = element('view')
  const page = element('page').getBoundingClientRect()
  touches.scroller?.setSizes({ width, height }, page)
  scrollBar.update({ contentHeight: page.height })
  textInput.move()
  textInput.refresh()
}

editor.zyl_registerCallback('zyl_onShowPopMenu', (x, y) => {
  Object.assign(element('menu').style, { left: `${x}px`, top: `${y}px` })
  element('menu').hidden = false
})
editor.zyl_registerCallback('zyl_onHidePopMenu', () => (element('menu').hidden = true))

for (const name of ['undo', 'redo'] as const) {
  element(name).addEventListener('click', () => text[name]())
  // The text keeps the focus, and with it the keyboard.
  element(name).addEventListener('mousedown', event => event.preventDefault())
}

// The frames of the editors have this global, too.
Object.assign(window, { ZylCommon: { g_inputContext: textInput } })
// Every change of the text leads to a new display, but the input area decides when, so that its
// handling of the input is done first.
text.onChange = () => textInput.drawAfterInput(showText)
textInput.setTarget(text)

function layOut(): void {
  textInput.moveInto('view')
  showText()
}
// An observer reports the first size only with the first frame, when the page is already visible.
layOut()
new ResizeObserver(layOut).observe(element('view'))
