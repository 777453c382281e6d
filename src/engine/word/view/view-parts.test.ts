/*
 * Checks the hit tests and drags of things that lie above the pages: the handles of text frames,
 * the labels and frames of content controls, and the handles of tables. The tests call the
 * geometry and gesture code directly, without a web page. Where screen positions matter, a
 * `WordDrawingDocument` supplies them, built on a bare object whose only working method is
 * `getPageFrame`. Its size and page count have to be set before points are converted, because the
 * page positions come from them. Gestures run through `startDrag`, `move` and `end`, and the
 * callbacks given to the handles record what they changed.
 */
import { describe, expect, test, vi } from 'vitest'
import type { FramedControl } from '../../common/graphics/page-marks/framed-control'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { WordEditor } from '../editor/word-editor'
import { TableHandles, type TableStage } from '../../common/page/table-handles'
import { ContentControlTrack, TrackState } from './content-control-track'
import { ControlTrackList } from './control-track-list'
import { chooseMoveHandleCorner, isOnResizeHandle, OutlineCorner } from '../../common/page/table-outline'
import { TextFrameHandle, hitTestFrameHandles } from './text-frame-handles'
import { WordDrawingDocument } from './word-drawing-document'

// The frame spans 10 to 90 across and 10 to 50 down, so its middle handles are at x = 50 and y =
// 30. The tolerance is 2 and exclusive: at x = 30, a y of 11.9 still hits the upper edge, but 12
// doesn't. A corner or middle handle wins over the edge it lies on.
test.each([
  [50, 10, TextFrameHandle.Top],
  [30, 11.9, TextFrameHandle.TopEdge],
  [30, 12, TextFrameHandle.None],
  [11, 9, TextFrameHandle.TopLeft],
  [91, 49, TextFrameHandle.BottomRight],
  [7, 10, TextFrameHandle.None],
  [10, 30, TextFrameHandle.Left],
  [10, 20, TextFrameHandle.LeftEdge],
  [90, 40, TextFrameHandle.RightEdge],
  [50, 30, TextFrameHandle.None],
])('finds the handle of a text frame at %s, %s', (x, y, handle) => {
  expect(hitTestFrameHandles(x, y, 2, { left: 10, top: 10, right: 90, bottom: 50 })).toBe(handle)
})

function controlOf(label: string, id = 'a'): FramedControl {
  return { id, label, color: { r: 0, g: 0, b: 0 }, kind: 'plain', transform: undefined, getBoxes: () => [] }
}

/**
 * `left` is the only coordinate that tests vary, so two tracks of the same control differ by
 * exactly that shift.
 */
const trackOf = (control: FramedControl, state: TrackState = TrackState.Active, left = 0) =>
  new ContentControlTrack<string>(control, state, { rects: [{ page: 0, left, top: 0, right: 10, bottom: 5 }] })

describe('frames of content controls', () => {
  test('the label is above a control, or beside it if the control has no name; buttons follow the label', () => {
    const track = trackOf(controlOf('Name'))
    track.anchor = { x: 50, y: 40, page: 0 }
    expect(track.getLabelRect(1, 1)).toEqual({ x: 50, y: 20, width: 15, height: 20 })
    track.buttons = ['list', 'date']
    // The second button begins at 85: the anchor at 50, plus 15 for the label and 20 for the first
    // button. Its left border doesn't belong to it, so x = 85 hits nothing. The returned y is the
    // anchor's, which is the lower end of the buttons.
    expect(track.getButtonAt(86, 30, 1, 1)).toEqual({ index: 1, x: 85, y: 40, button: 'date' })
    expect(track.getButtonAt(85, 30, 1, 1)).toBeUndefined()
    const unnamed = trackOf(controlOf(''))
    unnamed.anchor = track.anchor
    expect(unnamed.getLabelRect(1, 1)).toEqual({ x: 35, y: 40, width: 15, height: 20 })
    // A fixed form has no label. With the third argument, it yields an empty rectangle where a
    // label would begin.
    unnamed.isFixedForm = true
    expect([unnamed.getLabelRect(1, 1), unnamed.getLabelRect(1, 1, true)]).toEqual([
      undefined,
      { x: 50, y: 20, width: 0, height: 20 },
    ])
  })

  test('frames are drawn again only after one has moved, and a hovered control has only one frame', () => {
    const draw = vi.fn()
    const list = new ControlTrackList({ draw })
    const collect = (...tracks: ContentControlTrack[]) => {
      for (const track of tracks) list.add(track)
      list.endCollection()
      return list.tracks.length
    }
    const [control, other] = [controlOf('a'), controlOf('b', 'b')]
    // Both tracks belong to the same control, so the hover frame is dropped.
    expect(collect(trackOf(control), trackOf(control, TrackState.Hover))).toBe(1)
    // A shift of a millionth counts as standing still, so `draw` isn't called a second time. The
    // last collection both shifts the frame by 0.0001 and adds another one.
    expect(collect(trackOf(control, TrackState.Active, 0.000001))).toBe(1)
    expect(draw).toHaveBeenCalledTimes(1)
    expect(collect(trackOf(control, TrackState.Active, 0.0001), trackOf(other, TrackState.Hover))).toBe(2)
    expect(draw).toHaveBeenCalledTimes(2)
  })
})

test('the handles of a table are at a visible corner and can be grabbed', () => {
  const document = { getPageFrame: () => ({ x: 0, y: 0, xLimit: 210, yLimit: 297 }) }
  const view = new WordDrawingDocument({ document } as unknown as WordEditor)
  view.size = { width: 390, height: 700 }
  view.setPagesCount(1)
  const outline = { x: 20, y: 30, width: 100, height: 40, page: 0, transform: undefined }
  // Scrolling by 200 pushes the left or upper corners out of the view, and the handle goes to a
  // corner that is still visible. The matrix used below maps (x, y) to (140 - y, x), which puts
  // the upper corners at x = 110 and the lower ones at x = 70.
  const cornerAt = (x: number, y: number, transform?: Matrix2D) => {
    view.scroll = { x, y }
    return chooseMoveHandleCorner(view, { ...outline, transform })
  }
  const { TopLeft, TopRight, BottomRight, BottomLeft } = OutlineCorner
  expect([cornerAt(0, 0), cornerAt(200, 0), cornerAt(200, 200), cornerAt(0, 200)]).toEqual([
    TopLeft,
    TopRight,
    BottomRight,
    BottomLeft,
  ])
  // After a quarter turn, the upper corners are beyond the right edge of the view.
  expect(cornerAt(0, 0, new Matrix2D(0, 1, -1, 0, 140, 0))).toBe(BottomLeft)
  // Half a CSS pixel in mm, about 0.132. The results show a reach of 6 such pixels, about 0.794
  // mm, beyond the corner at (120, 70): 120.79 is inside and 120.8 is outside. The corner's own x
  // is excluded too.
  const pixel = 25.4 / 96 / 2
  const isOn = (x: number, y: number, page = 0) => isOnResizeHandle(outline, { x, y, page }, pixel)
  expect([isOn(120.1, 70.1), isOn(120.79, 70.1), isOn(120.8, 70.1), isOn(120, 70.1), isOn(120.1, 70.1, 1)]).toEqual([
    true,
    true,
    false,
    false,
    false,
  ])
})

/** Returns the handles of a table of 60 × 20 mm at (20, 50), with the view that shows it. */
function handlesWith(stage: Partial<TableStage> = {}) {
  const view = new WordDrawingDocument({
    document: { getPageFrame: () => ({ x: 0, y: 0, xLimit: 210, yLimit: 297 }) },
  } as unknown as WordEditor)
  view.size = { width: 390, height: 700 }
  view.setPagesCount(1)
  const rows = [{ top: 50, height: 20 }]
  // `columns` contains widths, so the borders are at x = 20, 50 and 80. The lower edge is at y =
  // 70.
  const table = { table: {}, page: 0, firstRow: 0, row: 0, cell: 0, x: 20, columns: [30, 30], margins: [], rows }
  return { view, handles: new TableHandles({ view, table, hasFingers: true, redraw() {}, ...stage } as TableStage) }
}

test.each([
  ['moves', true],
  ["doesn't move", false],
])('a drag at the corner of a table %s it, and a tap selects it', (_name, canMove) => {
  const calls: unknown[] = []
  const { view, handles } = handlesWith({
    selectTable: () => void calls.push('select'),
    ...(canMove && { moveTable: (x, y) => void calls.push([x, y].map(Math.round)) }),
  })
  const corner = view.toScreen({ x: 20, y: 50, page: 0 })
  // The first pass is a tap, the second a drag of 10 mm to the right, converted to screen pixels.
  // The press is 18 pixels left of and above the corner, where the handle for moving is.
  for (const distance of [0, 10 / view.pixelSize]) {
    const to = { x: corner.x - 18 + distance, y: corner.y - 18 }
    handles.startDrag({ x: corner.x - 18, y: corner.y - 18 }, 'finger')
    // Even the tap without movement counts as a drag if `moveTable` exists. `end` then decides
    // between selecting and moving.
    expect(handles.isDraggedTo(to)).toBe(canMove)
    handles.move(to)
    handles.end(to)
  }
  expect(calls).toEqual(['select', canMove ? [10, 0] : 'select'])
})

test('a tap on a border handle goes to the text below it, even if the finger moves a little, and changes nothing', () => {
  const changes: unknown[] = []
  const { view, handles } = handlesWith({ changeTable: ({ columns }) => void changes.push(columns.map(Math.round)) })
  const { x, y } = view.toScreen({ x: 50, y: 48, page: 0 })
  const isPassed = (distance: number, back = 0) => {
    handles.startDrag({ x, y }, 'finger')
    handles.move({ x: x + distance, y })
    const end = { x: x + distance - back, y }
    // Asked before `end`, while the drag is still in progress.
    const isTap = handles.letTapThrough(end)
    handles.end(end)
    return isTap
  }
  const pixels = Math.ceil(3 / view.pixelSize)
  // `pixels` is 3 mm on the screen. The last gesture goes out 6 mm and returns to 3 mm, so it is a
  // real drag, and its end point counts: the columns change from 30 and 30 to 33 and 27.
  expect([isPassed(0), isPassed(6), isPassed(2 * pixels, pixels)]).toEqual([true, true, false])
  expect(changes).toEqual([[33, 27]])
})

test('a finger moves a border of a table only at a right angle to that border, and otherwise scrolls', () => {
  const { view, handles } = handlesWith()
  const isDragged = (x: number, y: number, [dx, dy]: readonly [number, number]) => {
    const point = view.toScreen({ x, y, page: 0 })
    handles.startDrag(point, 'finger')
    return handles.isDraggedTo({ x: point.x + dx, y: point.y + dy })
  }
  const [across, down] = [
    [12, 4],
    [4, -12],
  ] as const
  // The dots are beside the middle border, the lower edge, and the lower right corner.
  const dots = [
    [50, 48],
    [18, 70],
    [80, 70],
  ] as const
  // Each movement also has 4 pixels in the other direction, so the larger part decides. The corner
  // belongs to a vertical and a horizontal border and accepts both.
  expect(dots.map(([x, y]) => [isDragged(x, y, across), isDragged(x, y, down)])).toEqual([
    [true, false],
    [false, true],
    [true, true],
  ])
})
