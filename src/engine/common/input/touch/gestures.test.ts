/*
 * Feeds hand-made pointer events to the touch handling and checks when a dragged selection handle
 * scrolls the view, where the handle goes if the touched element moves, and when a resting finger
 * starts a selection. The manager gets a stub delegate, with a selected line where a handle is
 * needed. The tests put their own functions in place of the platform's frame request and clock, so
 * they decide when a frame runs and what time it is.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { platform } from '../../base/platform'
import { resetEngine } from '../../base/reset-engine'
import type { Point } from '../../graphics/matrix-2d'
import { touchDown, touchMove, TouchMode, touchUp } from './gestures'
import { MobileTouchManagerBase } from './mobile-touch-manager'
import { MobileTouchDelegateBase, type SelectionBounds } from './touch-delegate'
import { TouchScroller } from './touch-scroller'

beforeEach(resetEngine)

class Unselected extends MobileTouchDelegateBase {
  override pointerDown(): void {}
  override pointerMove(): void {}
  override pointerUp(): void {}
  override pointerCancel(): void {}
  override scrollByOffset(): void {}
}

/** A selected line from x = 0 to x = 90. */
class SelectedLine extends Unselected {
  private readonly y: number

  constructor(y: number) {
    super()
    this.y = y
  }

  /**
   * Both ends have no width, so x = 90 at this line's y is exactly where the first two tests put
   * the finger down.
   */
  override getSelectionBounds(): SelectionBounds {
    const end = { y: this.y, width: 0, height: 1 }
    return { start: { x: 0, ...end }, end: { x: 90, ...end } }
  }
}

// The view and the screen are 100 high. From 75 to 95 the finger gets from 25 to 5 pixels away
// from the lower edge, which must scroll; from 93 to 96 it is even closer but moves only 3 pixels,
// which must not.
test.each([
  // finger                                          start  end  direction in which the content moves
  ['moves along the lower edge', 75, 75, 0],
  ['wavers beside the lower edge', 75, 84, 0],
  ['comes to the lower edge', 75, 95, -1],
  ['wavers very close to the lower edge', 93, 96, 0],
  ['comes from there to the edge of the screen', 93, 99, -1],
  ['comes there from far away', 40, 90, -1],
  ['leaves the lower edge', 95, 80, 0],
  ['comes to the upper edge', 60, 5, 1],
])(
  'a dragged handle scrolls the view only when it approaches an edge: the finger %s',
  (_what, start, end, direction) => {
    const frames: ((time: number) => void)[] = []
    platform.requestFrame = callback => frames.push(callback)
    const manager = new MobileTouchManagerBase({ delegate: new SelectedLine(start) })
    const scroller = new TouchScroller({} as HTMLElement, { id: '' }, () => {})
    scroller.setSizes({ width: 100, height: 100 }, { width: 100, height: 900 })
    // The content is 800 pixels higher than the view, so halfway there is room to scroll in both
    // directions.
    scroller.scrollTo(0, -400)
    manager.scroller = scroller
    const view = { getBoundingClientRect: () => ({ left: 0, top: 0, width: 100, height: 100 }) } as Element
    const screen = { innerWidth: 100, innerHeight: 100 } as Window
    const at = (clientX: number, clientY: number) =>
      ({ pointerId: 1, clientX, clientY, buttons: 1, view: screen }) as PointerEvent
    touchDown(manager, view, at(90, start))
    touchMove(manager, at(50, end))
    // Emptying the list first runs one round only: a frame requested by a callback is not run in
    // this loop.
    for (const frame of frames.splice(0)) frame(1000)
    expect(Math.sign(scroller.offset.y + 400)).toBe(direction)
  },
)

test('a dragged handle stays under the finger when the touched element moves', () => {
  const delegate = new SelectedLine(50)
  const moveHandle = vi.spyOn(delegate, 'moveHandle')
  const manager = new MobileTouchManagerBase({ delegate })
  const view = { getBoundingClientRect: () => ({ left: 0, top: 44, width: 100, height: 100 }) } as Element
  const at = (clientY: number) => ({ pointerId: 1, clientX: 90, clientY, buttons: 1 }) as PointerEvent
  touchDown(manager, view, at(94))
  touchMove(manager, at(120))
  manager.gesture!.elementShift = -44
  touchMove(manager, at(121))
  const [[before], [after]] = moveHandle.mock.calls as [[Point], [Point]]
  // The finger moves by 1 and the element by -44, so within the element the handle moves by 1 + 44
  // = 45.
  expect(after.y - before.y).toBe(45)
})

test.each([
  // finger                     event     time  x   what the finger does in the end
  ['moved before its time', touchMove, 300, 60, TouchMode.Waiting],
  ['was lifted before its time', touchUp, 300, 0, TouchMode.None],
  ['moved afterwards', touchMove, 900, 60, TouchMode.LongPressDrag],
  ['still rests', undefined, 0, 0, TouchMode.LongPressDrag],
])(
  'a busy page selects late, and only if the finger has rested long enough: the finger %s',
  (_what, act, timeStamp, clientX, mode) => {
    vi.useFakeTimers()
    let time = 0
    platform.elapsed = () => time
    const manager = new MobileTouchManagerBase({ delegate: new Unselected() })
    const view = { getBoundingClientRect: () => ({ left: 0, top: 0, width: 100, height: 100 }) } as Element
    const at = (x: number, timeStamp: number) =>
      ({ pointerId: 1, clientX: x, clientY: 0, buttons: 1, timeStamp }) as PointerEvent
    touchDown(manager, view, at(0, 0))
    time = 1000
    // Runs only the first timer, with the clock already at 1000. The event then arrives late, but
    // its own time stamp, 300 or 900, has to decide whether the finger rested long enough.
    vi.advanceTimersToNextTimer()
    act?.(manager, at(clientX, timeStamp))
    vi.runAllTimers()
    expect(manager.mode).toBe(mode)
    vi.useRealTimers()
  },
)
