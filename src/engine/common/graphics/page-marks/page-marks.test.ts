/*
 * Checks the results behind the marks on a page without drawing anything: label texts, rows of
 * buttons, flags of frames, corners of an outline and the reaction to pointer events. Where a
 * callback matters, a hand-made host or overlay pushes a word to a log, so a test compares both
 * which calls happened and their order. The frame and button tests build plain objects with small
 * helpers and vary one property per case. The test of buttons with a menu is a single sequence in
 * which each step relies on the state left by the one before.
 */
import { describe, expect, test } from 'vitest'
import { PlaceholderButtonGroup, type ButtonHost, type Placeholder } from './button-group'
import { ControlFrameOverlay } from './control-frame'
import { releasePointer, type ControlButtons, type ControlOverlay } from './control-release'
import { outlineAround } from './frame-polygon'
import type { FramedControl } from './framed-control'
import { PlaceholderButtons } from './placeholder-buttons'
import { separatorLabel, type SeparatorInfo } from './header-separators'

test.each<[Partial<SeparatorInfo>, string]>([
  [{}, 'Footer'],
  [{ side: 'header', section: 0 }, 'Header -Section 1-'],
  [{ page: 'first', section: 2 }, 'First Page Footer -Section 3-'],
  [{ page: 'even' }, 'Even Page Footer'],
  [{ page: 'odd' }, 'Odd Page Footer'],
])('the label of a header or footer with %j is "%s"', (info, text) => {
  // Defaults for the cases, which name only what differs. `info` is spread last so that it wins.
  const plain = { side: 'footer', lock: 'none', section: undefined, page: undefined, isSameAsPrevious: false } as const
  expect(separatorLabel({ ...plain, ...info })).toBe(text)
})

describe('buttons in empty frames', () => {
  // 1000 pixels for 100 mm give 10 pixels per mm, so the middle of a frame at x = 0 is at pixel
  // (500, 500).
  const page = { rect: { x: 0, y: 0, width: 1000, height: 1000 }, width: 100, height: 100 }
  const frame = (x = 0): Placeholder => {
    return {
      id: 'a',
      anchor: { page: 0, rect: { x, y: 0, width: 100, height: 100 } },
      buttons: ['table', 'image', 'chart'],
    }
  }

  function host() {
    const log: string[] = []
    const answers: ButtonHost = {
      onButton: (kind, _group, x, y) => log.push(`${kind} ${x},${y}`),
      closeMenu: () => log.push('close'),
      redraw: () => log.push('redraw'),
    }
    // Returns the entries and empties the log, so each expectation sees only the calls since the
    // previous one.
    return { answers, takeLog: () => log.splice(0) }
  }

  test.each([
    [1, [1]],
    [2, [2]],
    [3, [2, 1]],
    [7, [4, 3]],
  ])('%d buttons are in centred rows of %j', (count, rows) => {
    const buttons = Array.from({ length: count }, () => 'image' as const)
    const corners = new PlaceholderButtonGroup({ ...frame(), buttons }, host().answers).layoutButtons(
      { x: 500, y: 500 },
      true,
    )
    // A set keeps the order of insertion, so the rows are counted in the order in which the layout
    // returns them.
    const tops = [...new Set(corners.map(({ y }) => y))]
    expect(tops.map(top => corners.filter(({ y }) => y === top).length)).toEqual(rows)
    for (const top of tops) {
      const row = corners.filter(({ y }) => y === top)
      // Corners are on the left, so 44 is added to reach the right edge of the last button. The
      // precision of -0.5 accepts a difference below 10^0.5 / 2, about 1.6 pixels.
      expect((row[0]!.x + row.at(-1)!.x + 44) / 2).toBeCloseTo(500, -0.5)
    }
  })

  test('a button with a menu stays pressed until it is pressed again or its frame moves', () => {
    const { answers, takeLog } = host()
    const buttons = new PlaceholderButtons(answers)
    buttons.update([frame()])
    // Drops the redraw that the first update causes by going from no frames to one.
    takeLog()
    const press = (x: number, y: number): boolean => buttons.press({ x, y }, 0, page)
    expect([press(470, 460), press(10, 10)]).toEqual([true, false])
    expect(takeLog()).toEqual(['redraw', 'table 452,452'])
    // 0.0005 mm is within the tolerance of 0.001, so the group and its pressed button survive. A
    // rebuilt group would log another redraw and open the menu instead of closing it.
    buttons.update([frame(0.0005)])
    expect(press(470, 460)).toBe(true)
    expect(takeLog()).toEqual(['redraw', 'close'])
    press(470, 460)
    takeLog()
    // 0.002 mm exceeds the tolerance, so a new group without a pressed button replaces the old
    // one. The first redraw comes from this update, the second from the press.
    buttons.update([frame(0.002)])
    press(470, 460)
    expect(takeLog()).toEqual(['redraw', 'redraw', 'table 452,452'])
  })
})

describe('frames around controls', () => {
  // The boxes can be empty because only the flags set by the constructor are read.
  const control = (kind: FramedControl['kind']): FramedControl => {
    return { id: 'c', label: 'City', color: { r: 0, g: 0, b: 0 }, kind, transform: undefined, getBoxes: () => [] }
  }
  const flags = (kind: FramedControl['kind'], isActive: boolean, part: number, isViewMode = false): string => {
    const frame = new ControlFrameOverlay(control(kind), { isActive, isViewMode }, 4, part, 3)
    return `${frame.hasStartLabel ? 'label ' : ''}${frame.hasEndButton ? 'button ' : ''}${frame.hasPictureButton ? 'picture' : ''}`
  }

  test('an edited control has its label on the first part and its button on the last one', () => {
    expect([0, 1, 2].map(part => flags('list', true, part))).toEqual(['label ', '', 'button '])
    expect([0, 1, 2].map(part => flags('list', false, part))).toEqual(['', '', ''])
    expect([flags('picture', true, 2), flags('plain', true, 2), flags('date', true, 2, true)]).toEqual([
      'picture',
      '',
      '',
    ])
  })

  test('the outline around lines has no duplicate points and knows where label and button are', () => {
    // The three boxes have twelve corners. (100, 10) and (0, 20) each occur twice in a row, which
    // leaves ten points.
    const outline = outlineAround([
      { left: 50, right: 100, top: 0, bottom: 10 },
      { left: 0, right: 100, top: 10, bottom: 20 },
      { left: 0, right: 30, top: 20, bottom: 30 },
    ])
    expect(outline.points.map(({ x, y }) => `${x},${y}`)).toEqual([
      '100,0',
      '100,10',
      '100,20',
      '30,20',
      '30,30',
      '0,30',
      '0,20',
      '0,10',
      '50,10',
      '50,0',
    ])
    // Both (100, 0) and (50, 0) are highest, and the leftmost wins. Of the lowest, (30, 30) and
    // (0, 30), the rightmost wins.
    expect([outline.top, outline.bottom]).toEqual([
      { x: 50, y: 0 },
      { x: 30, y: 30 },
    ])
  })
})

describe('releasing the pointer on a control', () => {
  function overlay(handlers: Partial<ControlOverlay>, log: string[]): ControlOverlay {
    const nothing = { isPointerHandled: false, track: undefined, drag: undefined, buttonSets: [] }
    return { ...nothing, redraw: () => log.push('redraw'), ...handlers }
  }
  const pointer = { x: 5, y: 5, page: 1 }

  test.each([
    [true, false, ['drop', 'clear', 'redraw']],
    [false, false, ['clear', 'redraw']],
    [true, true, ['clear', 'redraw']],
  ])(
    'moves the dragged content if there is a target (%s), unless the event was already handled (%s)',
    (hasTarget, isPointerHandled, steps) => {
      const log: string[] = []
      const drag = { hasTarget, drop: () => log.push('drop'), clear: () => log.push('clear') }
      const controls = overlay({ isPointerHandled, track: { hoveredButton: 1 }, drag }, log)
      expect(releasePointer(controls, pointer)).toBe(true)
      expect(log).toEqual(steps)
      expect(controls.track).toBeUndefined()
    },
  )

  test('runs only the button that was pressed', () => {
    const log: string[] = []
    const buttons = (pressedButton: number, isVisible = true): ControlButtons => {
      return {
        pressedButton,
        isVisible,
        toOwn: point => point,
        buttonAt: () => 1,
        run: button => log.push(`run ${button}`),
      }
    }
    // Every set reports button 1 under the pointer. The second set pressed button 0, so it is
    // reset without running; the hidden one is skipped and keeps its 1.
    const sets = [buttons(1), buttons(0), buttons(1, false), buttons(-2)]
    // The result is false although a button runs, since it only tells whether a label was held.
    expect(releasePointer(overlay({ buttonSets: sets }, log), pointer)).toBe(false)
    expect(log).toEqual(['run 1', 'redraw'])
    expect(sets.map(({ pressedButton }) => pressedButton)).toEqual([-2, -2, 1, -2])
  })
})
