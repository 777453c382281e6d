/*
 * Exercises the touch manager by calling the gesture functions, or dispatching events, with bare
 * objects in place of DOM elements and pointer events. A delegate with empty handlers stands at
 * the receiving end, and tests replace its handlers to record the order in which presses, moves,
 * cancellations and releases arrive. A gesture starts with touchDown(), which stores its state on
 * the manager for the moves and the release that follow. Tests about resting fingers use fake
 * timers, so a long press begins when the clock is advanced between the last move and the release.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { resetEngine } from '../../base/reset-engine'
import { registerInputHooks } from '../input-hooks'
import { type FingerTrack, touchDown, touchMove, TouchMode, touchUp } from './gestures'
import { MobileTouchManagerBase } from './mobile-touch-manager'
import { type SelectionBounds, MobileTouchDelegateBase } from './touch-delegate'
import { TouchScroller } from './touch-scroller'

// Pointer state and input hooks live in modules that all tests here share. This hook is registered
// at the top level, so it runs before the nested ones that install fake timers.
beforeEach(resetEngine)

/**
 * The handlers do nothing, while the calculation of selection ends, screen points and menu
 * positions stays inherited. Tests of handles and menus therefore run the real code on `bounds`.
 */
class Delegate extends MobileTouchDelegateBase {
  /**
   * Undefined means that nothing is selected. The manager reads it again at each
   * updateSelectionTracks(), so a test can change it between two calls.
   */
  bounds: SelectionBounds | undefined

  override pointerDown(): void {}
  override pointerMove(): void {}
  override pointerUp(): void {}
  override pointerCancel(): void {}
  override scrollByOffset(): void {}

  override hasSelection(): boolean {
    return this.bounds !== undefined
  }

  override getSelectionBounds(): SelectionBounds | undefined {
    return this.bounds
  }
}

/**
 * With the element at the window's origin, client coordinates equal the points that the gestures
 * calculate from them.
 */
const element = { getBoundingClientRect: () => ({ left: 0, top: 0 }) } as Element
/**
 * The event has no `isPrimary`, so a further touchDown() doesn't abandon a gesture by itself. Each
 * test has to lift its finger before it begins the next touch.
 */
const touchAt = (clientX: number, clientY = 0) =>
  ({ pointerId: 1, clientX, clientY, button: 0, buttons: 1 }) as PointerEvent

/** A selection whose end is two lines below its start. Each line is 20 high. */
const bounds = { start: { x: 100, y: 100, width: 0, height: 20 }, end: { x: 200, y: 140, width: 0, height: 20 } }

/**
 * The ends are 12 apart, less than the grab distance of 20, so one touch can be near both handles
 * and the nearer one must win.
 */
const shortWord = { start: { x: 100, y: 100, width: 0, height: 8 }, end: { x: 112, y: 100, width: 0, height: 8 } }

// The larger of the horizontal and vertical distances counts, and it must be below 20. The start
// handle is at (100, 100), so (119, 81) is 19 away and hits, while (120, 100) misses. The end
// handle is at the bottom of its line, (200, 160), so (200, 140) misses by height. For the short
// word, (114, 112) is 14 from the start but 4 from the end at (112, 108).
test.each([
  // what                        x    y    handle
  ['the start', 119, 81, 'start', bounds],
  ['too far from the start', 120, 100, undefined, bounds],
  ['the lower end', 219, 179, 'end', bounds],
  ['too far from the lower end', 200, 140, undefined, bounds],
  ['the start of a short word', 98, 98, 'start', shortWord],
  ['the end of a short word', 114, 112, 'end', shortWord],
])('finds the handle that a finger touches, if any: %s', (_where, x, y, handle, selected) => {
  const delegate = new Delegate()
  delegate.bounds = selected
  const manager = new MobileTouchManagerBase({ delegate })
  // The handles must be known before the hit test, and the finger's position too. In a real touch,
  // beginTouch() sets both in the same way.
  manager.updateSelectionTracks()
  manager.lastPoint = { x, y }
  // `draggedHandle` is 'start' by default and keeps its value after a miss, so it means something
  // only if the hit test succeeds.
  expect(manager.hitSelectionTrack() ? manager.draggedHandle : undefined).toBe(handle)
})

test('a selection of zero size has no handles', () => {
  const delegate = new Delegate()
  const empty = { x: 0, y: 0, width: 0, height: 0 }
  const manager = new MobileTouchManagerBase({ delegate })
  delegate.bounds = { start: empty, end: empty }
  manager.updateSelectionTracks()
  expect(manager.startHandle).toBeUndefined()
  // One size other than zero among the four is enough, so a selection that is merely 1 high gets
  // handles.
  delegate.bounds = { start: empty, end: { ...empty, height: 1 } }
  manager.updateSelectionTracks()
  expect(manager.startHandle).toBeDefined()
})

describe('isTouchForEditor()', () => {
  const delegate = new Delegate()

  test.each([
    ['touch', true],
    ['mouse', false],
    ['pen', false],
  ])('for the pointer type "%s", returns %s if pointers are checked and not ignored', (pointerType, answer) => {
    const manager = new MobileTouchManagerBase({ delegate, checkPointers: true })
    expect(manager.isTouchForEditor({ pointerType })).toBe(answer)
    manager.arePointersIgnored = true
    expect(manager.isTouchForEditor({ pointerType })).toBe(false)
    // Without `checkPointers`, the manager refuses even a finger.
    expect(new MobileTouchManagerBase({ delegate }).isTouchForEditor({ pointerType })).toBe(false)
  })

  test('returns false while the editor refuses touches', () => {
    registerInputHooks({ refusesTouches: () => true })
    const manager = new MobileTouchManagerBase({ delegate, checkPointers: true })
    expect(manager.isTouchForEditor({ pointerType: 'touch' })).toBe(false)
  })
})

test('opens the menu if something is selected, and does nothing otherwise', () => {
  const delegate = new Delegate()
  const raise = vi.fn()
  const manager = new MobileTouchManagerBase({ delegate, editor: { raise } })
  manager.showMenu()
  expect(raise).not.toHaveBeenCalled()
  delegate.bounds = bounds
  manager.showMenu()
  // The menu is centred between x 100 and 200. Its height of 60 reaches from the top of the first
  // line at 100 to the bottom of the last at 160. The function lets the menu ask for the place
  // again later.
  expect(raise).toHaveBeenCalledWith('zyl_onShowPopMenu', 150, 100, 60, expect.any(Function))
})

describe('getContextMenuPosition()', () => {
  // The odd width makes the rounding visible: the middle between 10 and 31 is 20.5, and 20 is
  // expected.
  const object = { left: 10, top: 20, right: 31, bottom: 40, page: 0 }

  // The last row has both a selection and an object, which shows that the object takes precedence.
  test.each([
    // what is there          changes                                                  x    y    height  kind
    ['nothing', {}, 0, 0, 0, 0],
    ['a cursor', { getCaret: () => ({ x: 5, y: 6, width: 0, height: 7 }) }, 5, 6, 7, 1],
    ['a selection', { bounds }, 150, 100, 60, 2],
    ['an object with text', { bounds, getSelectedObject: () => object }, 20, 20, 20, 3],
  ])('returns the position, height and kind for %s', (_what, changes, x, y, height, kind) => {
    // Assigned properties belong to the instance and hide the inherited methods of the same name.
    expect(Object.assign(new Delegate(), changes).getContextMenuPosition()).toEqual({ x, y, height, kind })
  })
})

// If the edge isn't dragged, the press is cancelled first, and the same move already scrolls. The
// second move and the release scroll once each, because endWaiting() passes the last position to
// the scroller before it ends. That makes three scrolls from two moves.
test.each([
  ['drags it', true, ['down', 'move', 'move', 'up']],
  ['scrolls in another direction', false, ['down', 'cancel', 'scroll', 'scroll', 'scroll', 'end']],
])('a finger on the edge of a selection %s', (_name, isEdgeDragged, expected) => {
  const heard: string[] = []
  const hear = (what: string) => () => void heard.push(what)
  const delegate = Object.assign(new Delegate(), {
    pointerDown: hear('down'),
    pointerMove: hear('move'),
    pointerUp: hear('up'),
    pointerCancel: hear('cancel'),
  })
  const scroller = {
    // Not recorded, although the change from edge to scrolling calls it with the start of the
    // gesture.
    begin() {},
    move: hear('scroll'),
    end: hear('end'),
    isFlicked: () => false,
    // Reports scrolled content, so the release can't count as a tap and add another press.
    isScrolled: () => true,
  }
  const manager = Object.assign(new MobileTouchManagerBase({ delegate }), {
    hitSelectionEdge: () => true,
    isEdgeDragged: () => isEdgeDragged,
    scroller: scroller as unknown as TouchScroller,
  })
  touchDown(manager, element, touchAt(0))
  // The first step of 15 is already long enough for a drag, so the question whether the edge is
  // dragged is settled there. The step to 30 follows the chosen course.
  for (const x of [15, 30]) touchMove(manager, touchAt(x))
  touchUp(manager, touchAt(30))
  expect(heard).toEqual(expected)
})

// A drag on a drawing or an edge counts from a shorter distance than the `moveThreshold` of 20
// that applies elsewhere.
test.each([
  ['a drawing', { hitDrawingTrack: (): FingerTrack => 'drag' }],
  ['an edge', { hitSelectionEdge: () => true, isEdgeDragged: () => true }],
])('a finger that drags %s a short way does not tap it', (_what, hits) => {
  const manager = Object.assign(new MobileTouchManagerBase({ delegate: new Delegate() }), hits)
  const isTapAfter = (x: number, y: number): boolean => {
    touchDown(manager, element, touchAt(0))
    touchMove(manager, touchAt(x, y))
    touchUp(manager, touchAt(x, y))
    // The gesture stays on the manager after the release, so its state can still be read. The next
    // touchDown() replaces it.
    return !manager.gesture?.isMoved
  }
  // The straight distance counts, not the single axes: (6, 6) is about 8.5 away and still a tap,
  // (8, 8) is about 11.3 and a drag.
  expect([isTapAfter(6, 6), isTapAfter(8, 8), isTapAfter(10, 0)]).toEqual([true, false, false])
})

describe('a finger that moves slowly', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  const tap = ['down', 'up']
  const longPress = ['long down', 'up']

  // The view is 300 wide, so content of 900 can scroll and content of 300 can't. A move of -14
  // scrolls the first, but -9 is too short to start it. A move of +14 has no effect at the initial
  // offset. At -21 the finger passes the threshold of 20, which rules out a tap or long press even
  // though nothing scrolls.
  test.each([
    // what                                                 path       content  short  long
    ['scrolls as soon as the content follows', [-14], 900, [], []],
    ['scrolls, even if it returns', [-14, 0], 900, [], []],
    ['taps or selects if the content does not follow yet', [-9], 900, tap, longPress],
    ['taps or selects if nothing can be scrolled', [-14], 300, tap, longPress],
    ['taps or selects if the content is already at its end', [14], 900, tap, longPress],
    ['does nothing far from its start', [-21], 300, [], []],
  ])('%s', (_name, path, width, short, long) => {
    // A rest of 300 ms ends before the long press is due, and one of 1000 ms ends after it. Each
    // rest gets a new manager and scroller, so no offset is carried over.
    for (const [rest, expected] of [
      [300, short],
      [1000, long],
    ] as const) {
      const heard: string[] = []
      const delegate = new Delegate()
      const manager = new MobileTouchManagerBase({ delegate })
      Object.assign(delegate, {
        // startLongPress() sets the mode before it presses the delegate, whereas a tap presses
        // after the mode was reset. The mode thus tells the two presses apart.
        pointerDown: () => heard.push(manager.mode === TouchMode.LongPressDrag ? 'long down' : 'down'),
        pointerUp: () => heard.push('up'),
      })
      const scroller = new TouchScroller({} as HTMLElement, { id: '', horizontal: true }, () => {})
      scroller.setSizes({ width: 300, height: 100 }, { width, height: 100 })
      manager.scroller = scroller
      touchDown(manager, element, touchAt(100))
      for (const distance of path) touchMove(manager, touchAt(100 + distance))
      vi.advanceTimersByTime(rest)
      // The finger leaves where it last was. Another position would be one more move, because the
      // release also passes its point to the scroller.
      touchUp(manager, touchAt(100 + path.at(-1)!))
      expect(heard).toEqual(expected)
    }
  })
})

test('a tap counts although the view scrolls meanwhile, for example because the keyboard opens', () => {
  const delegate = new Delegate()
  const pointerUp = vi.spyOn(delegate, 'pointerUp')
  const manager = new MobileTouchManagerBase({ delegate })
  const scroller = new TouchScroller({} as HTMLElement, { id: '' }, () => {})
  scroller.setSizes({ width: 100, height: 100 }, { width: 100, height: 900 })
  manager.scroller = scroller
  touchDown(manager, element, touchAt(50))
  // This scrolling doesn't come from the finger, so it must not mark the gesture as moved. The
  // finger itself moves by 1 pixel.
  scroller.scrollTo(0, -40)
  touchMove(manager, touchAt(51))
  touchUp(manager, touchAt(51))
  expect(pointerUp).toHaveBeenCalledOnce()
})

test('released content has followed all moves of the finger, even if no frame was painted meanwhile', () => {
  const offsets: number[] = []
  const scroller = new TouchScroller({} as HTMLElement, { id: '' }, ({ y }) => void offsets.push(y))
  scroller.setSizes({ width: 100, height: 100 }, { width: 100, height: 900 })
  scroller.begin({ x: 0, y: 90 }, 0)
  // The times are 20, 40 and 60 ms. All calls run in one go, so no frame can come between them.
  for (const y of [70, 50, 30]) scroller.move({ x: 0, y }, 90 - y)
  scroller.end(1000)
  // The finger travels 60 up, and the content follows by 50, because the first 10 are needed to
  // start scrolling. The single entry shows that the release applies the pending moves in one
  // step.
  expect(offsets).toEqual([-50])
})

describe('a finger on a drawing that can be used, such as a slider', () => {
  class Manager extends MobileTouchManagerBase {
    override hitDrawingTrack(): FingerTrack {
      return 'use'
    }
  }

  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  // A slide of 15 cancels the long press, so the later wait changes nothing. A move of 5 is
  // reported too but leaves the timer running. When it fires, the press on the drawing is
  // cancelled before the long press begins.
  test.each([
    ['uses it if the finger slides, however long that takes', 15, ['down', 'move', 'up, not as a tap']],
    ['selects it if the finger rests', 5, ['down', 'move', 'cancel', 'long down', 'up']],
  ])('%s', (_name, distance, expected) => {
    const heard: string[] = []
    const delegate = new Delegate()
    const manager = new Manager({ delegate })
    Object.assign(delegate, {
      pointerDown: () => heard.push(manager.mode === TouchMode.LongPressDrag ? 'long down' : 'down'),
      pointerMove: () => heard.push('move'),
      pointerUp: () => heard.push(manager.gesture?.isMoved ? 'up, not as a tap' : 'up'),
      pointerCancel: () => heard.push('cancel'),
    })
    touchDown(manager, element, touchAt(0))
    touchMove(manager, touchAt(distance))
    vi.advanceTimersByTime(1000)
    touchUp(manager, touchAt(distance))
    expect(heard).toEqual(expected)
  })
})

test('a hand that rests on the screen has no effect until the pen is lifted', () => {
  // Events sent to this target don't pass through the touched element, just as if the pen were
  // elsewhere on the page. attach() finds it through `ownerDocument` and listens there for pens.
  const page = new EventTarget()
  const style = { setProperty() {} }
  const touched = Object.assign(new EventTarget(), { ownerDocument: page, style, getBoundingClientRect: () => ({}) })
  const manager = new MobileTouchManagerBase({ delegate: new Delegate(), checkPointers: true })
  manager.attach(touched as unknown as HTMLElement, {})
  const fingersAfter = (target: EventTarget, type: string, pointerType: string) => {
    // Pen and finger need different ids, because the manager recognises the lifted pen by its id.
    const pointerId = pointerType === 'pen' ? 1 : 2
    target.dispatchEvent(Object.assign(new Event(type), { pointerType, pointerId, isPrimary: true }))
    return manager.activePointers.size
  }
  expect(fingersAfter(touched, 'pointerdown', 'touch')).toBe(1)
  // The pen can be on another element, for example on the slide above its notes.
  expect(fingersAfter(page, 'pointerdown', 'pen')).toBe(0)
  // The finger isn't even stored while the pen is down.
  expect(fingersAfter(touched, 'pointerdown', 'touch')).toBe(0)
  // A lifted finger has another id than the pen, so touches remain ignored.
  fingersAfter(page, 'pointerup', 'touch')
  expect(fingersAfter(touched, 'pointerdown', 'touch')).toBe(0)
  fingersAfter(page, 'pointerup', 'pen')
  expect(fingersAfter(touched, 'pointerdown', 'touch')).toBe(1)
})
