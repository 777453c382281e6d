import { expect, test } from 'vitest'
import { TouchMode } from '../../../common/input/touch/gestures'
import { pixelsOfWidth } from '../../model/sheet-format'
import { setViewSetting } from '../../model/sheet-settings'
import { TestUser } from '../book/book-view.test-model'
import { GridTouchDelegate } from './grid-touch-delegate'
import type { GridTouchManager } from './grid-touch-manager'

test.each([
  ['the right', false, 10],
  ['the left', true, -10],
])(
  'a finger drags %s edge of a selected column, whose width changes by the same distance',
  (_side, isMirrored, way) => {
    const user = new TestUser()
    const { view, sheet } = user
    setViewSetting(sheet, 'rightToLeft', isMirrored)
    user.select('B:B')
    const manager = { mode: TouchMode.EdgeTrack, gesture: { isMoved: true } }
    const delegate = new GridTouchDelegate(view, () => manager as unknown as GridTouchManager)
    const endHandle = delegate.getSelectionBounds()!.end!
    Object.assign(manager, { endHandle })
    const before = view.activeSheetView.columnWidth(1)
    const edge = delegate.lastEdges(endHandle)!
    const event = {} as PointerEvent
    delegate.pointerDown(event, edge)
    delegate.pointerMove(event, { x: edge.x + way, y: edge.y })
    delegate.pointerUp()
    expect(pixelsOfWidth(sheet.columns[1]!.width!, user.workbook.maxDigitWidth)).toBe(before + Math.abs(way))
  },
)
