/*
 * Checks how drawings are placed, hit, copied, filled, resized and edited, mostly through small
 * trees built with the helpers of the test model. The helpers recalculate a drawing as they place
 * it; a test that changes a field afterwards has to recalculate before it reads derived values
 * such as `x`, `bounds` or `transform`, while values in `props` can be read at once. Tests of undo
 * install a history first and open a point before the change that they take back. The engine is
 * reset before each test, because registered objects and the current history are shared.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { emuPerMillimetre } from '../../base/constants/units'
import { History, useHistory } from '../../base/history/history'
import { resetEngine } from '../../base/reset-engine'
import { Matrix2D } from '../../graphics/matrix-2d'
import { imageLoader } from '../../images/image-loader'
import { rgbColor } from '../format/colors'
import {
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CGroupFillSpec,
  CPictureFillSpec,
  CRelativeRect,
  CStretch,
  solidFillFromRgb,
} from '../format/fills'
import { CLineSpec } from '../format/lines'
import { CConnectionProps } from '../format/non-visual-properties'
import { DrawingBounds } from '../geometry/drawing-bounds'
import { presetGeometry } from '../geometry/preset-geometries'
import { ConnectionDirection, getConnectionInfo } from './shape/connection-info'
import { CConnectorShape } from './shape/connector-shape'
import { hitInBoundingRect, hitInBounds } from './drawing-hit-tests'
import { canRotate, getLock, setLock } from './drawing-locks'
import { drawingFields, nonVisualFields, OleType, shapeFields, transformFields } from './drawing-props'
import { applyImageSize } from './drawing-size'
import { normalize } from './drawing-transform'
import { cornersOf, placed, placedGroup, placedPicture, TestPage } from './drawings.test-model'
import { CEmbeddedObjectShape } from './embedded-object'
import { fillFromColor } from './fill-from-color'
import { appendPathCommand, changeGeometry } from './shape/geometry-changes'
import { getGroupFill } from './shape/group-fill'
import { cropToFill, cropToFit, prepareFillForCrop } from './picture/picture-crop'
import { replaceImageIds } from './picture/image-ids'
import { CMediaPlayback } from './media-playback'
import { setBlipFill } from './picture/picture-fill-changes'
import { CPictureShape } from './picture/picture-shape'
import { getBase64Img } from './picture/preview-image'
import { Shape } from './shape/shape'
import { addToGroup, CShapeGroup, removeFromGroup } from './shape/shape-group'

beforeEach(resetEngine)

/**
 * Rotations leave small rounding errors, so coordinates are compared to nine decimals.
 */
const close = (...numbers: readonly number[]) => numbers.map(number => expect.closeTo(number, 9))
const quarter = Math.PI / 2

describe('placing', () => {
  test('a drawing is flipped first, then rotated clockwise about its centre', () => {
    // The centre is (10, 15). The upper left corner lies at (-5, -10) from it, and a clockwise
    // quarter turn with y pointing down moves that to (10, -5), which is (20, 10) on the page.
    // Flipped first, the corner starts at (5, -10) and ends at (20, 20). Rotating before flipping
    // would give (0, 10) instead.
    const frame = { x: 5, y: 5, width: 10, height: 20, rot: quarter }
    expect(cornersOf(placedPicture(frame)).slice(0, 2)).toEqual(close(20, 10))
    expect(cornersOf(placedPicture({ ...frame, flipH: true })).slice(0, 2)).toEqual(close(20, 20))
  })

  test('members use the coordinates of their group and rotate with it', () => {
    const outer = placedGroup({ width: 20, height: 40 }, [0.5, 2])
    const inner = placedGroup({ width: 20, height: 10 })
    // The inner group is 20 wide but its members now count only 10 units across, so it enlarges
    // them by 2 by itself. Together with the outer scale of 0.5 by 2, the coefficients become 0.5
    // * 2 = 1 and 2 * 1 = 2.
    transformFields.chExtX.set(inner, 10)
    expect(addToGroup(outer, inner)).toBe(true)
    expect(inner.getScaleCoefficients()).toEqual({ cx: 1, cy: 2 })

    const member = placedPicture({ x: 10, width: 4, height: 4 })
    // The member origin is subtracted before scaling: the member at 10 starts at 1 * (10 - 10) =
    // 0. Its height of 4 becomes 8 through the vertical scale of 2.
    transformFields.chOffX.set(inner, 10)
    addToGroup(inner, member)
    outer.recalculate()
    expect([member.x, member.extX, member.extY]).toEqual([0, 4, 8])
    // Half a turn about the centre of the outer group, (10, 20), takes the member's corner from
    // (0, 0) to (20, 40).
    transformFields.rot.set(outer, Math.PI)
    outer.recalculate()
    expect(cornersOf(member).slice(0, 2)).toEqual(close(20, 40))
    // Moving shifts the transforms of nested members at once, without another recalculation. The
    // left edge of the group is at 100 because half a turn leaves the area covered by the frame
    // unchanged.
    outer.moveTo(100, 200, 3)
    expect(cornersOf(member).slice(0, 2)).toEqual(close(120, 240))
    expect(outer.bounds.left).toBeCloseTo(100)
  })

  test('a member of a moved group is at its new position even if it is recalculated before the group', () => {
    const group = placedGroup({ width: 10, height: 10 })
    const member = placedPicture({ x: 1, width: 2, height: 2 })
    addToGroup(group, member)
    group.recalculate()
    // Leaves the group stale on purpose. Recalculating the member first brings the group's
    // transform up to date, so the member lands at 100 + 1 = 101.
    transformFields.offX.set(group, 100)
    member.recalculate()
    expect([member.bounds.left, member.transform.mapX(0, 0)]).toEqual([101, 101])
    // The member only refreshed the group's transform; the group's bounds are still due.
    // Recalculating the group must not move the member a second time.
    group.recalculate()
    expect([group.bounds.left, member.bounds.left]).toEqual([100, 101])
  })

  test('normalizing a member stores the frame that it has in the scaled group', () => {
    const group = placedGroup({ width: 20, height: 10 }, [2, 1])
    transformFields.chOffX.set(group, 10)
    const member = placedPicture({ x: 15 })
    addToGroup(group, member)
    // The stored offset becomes 2 * (15 - 10) = 10. Normalizing again inside the group would
    // convert the converted value, to 2 * (10 - 10) = 0, so it must happen once, right before the
    // member leaves the group.
    normalize(member)
    expect(member.props.spPr.xfrm.offX).toBe(10)
    removeFromGroup(group, member)
    // Outside a group there is nothing to convert, so the offset stays 10.
    normalize(member)
    expect(member.props.spPr.xfrm.offX).toBe(10)
  })

  test("a group can't be added to itself or nested too deeply", () => {
    let outer = placedGroup()
    const first = outer
    // Together with `first`, the loop makes a chain of 64 nested groups, the deepest that is
    // accepted. One more group is refused, while a picture still fits into the innermost one.
    for (let depth = 1; depth < 64; depth++) {
      const inner = placedGroup()
      expect(addToGroup(outer, inner)).toBe(true)
      outer = inner
    }
    expect(addToGroup(outer, placedGroup())).toBe(false)
    expect(addToGroup(outer, first)).toBe(false)
    expect(addToGroup(outer, placedPicture())).toBe(true)
    // Writing the field directly goes around `addToGroup`, yet a cycle has to be refused here too,
    // because walking up the groups would otherwise never end.
    drawingFields.group.set(first, outer)
    expect(first.group).toBeUndefined()
  })

  test('the page is notified once about changes, also of nested members', () => {
    const page = new TestPage()
    const group = placedGroup()
    const member = placedPicture()
    addToGroup(group, member)
    drawingFields.parent.set(group, page)
    // A drawing that is already stale doesn't report further changes, so pending ones are cleared
    // before counting starts.
    group.recalculate()
    page.changes = 0
    group.previewImage = { url: 'data:', pixelWidth: 1, pixelHeight: 1 }
    // The first change of the member reaches the page through the group and drops the group's
    // preview picture. The second comes before the next recalculation and adds no report, so the
    // count is 1.
    transformFields.offX.set(member, 3)
    transformFields.offX.set(member, 4)
    expect([page.changes, group.previewImage]).toEqual([1, undefined])
    group.recalculate()
    expect(member.x).toBe(4)
    // The recalculation in between has cleared the stale parts, so this change is reported again
    // and the count becomes 2.
    transformFields.offX.set(member, 5)
    expect(page.changes).toBe(2)
  })
})

test('the page is notified when the deletion of a drawing is undone', () => {
  const history = useHistory(new History())
  const page = new TestPage()
  const picture = placedPicture({}, page)
  history.createPoint()
  drawingFields.deleted.set(picture, true)
  // Clears what the deletion marked as stale; otherwise the undo could count as part of a change
  // that was already reported.
  picture.recalculate()
  page.changes = 0
  history.undo()
  expect(page.changes).toBe(1)
})

describe('hit tests', () => {
  test('the quick test includes the line width and callout tips, and always accepts drawings in rotated frames', () => {
    const picture = placedPicture({ width: 10, height: 10 })
    // The line width is stored in EMU, so this is a line of 2 mm. With it, the accepted area ends
    // about 5 mm beyond the right edge at 10.
    shapeFields.ln.set(picture, new CLineSpec({ w: 2 * emuPerMillimetre }))
    picture.recalculate()
    expect([hitInBounds(picture, 14.9, 5), hitInBounds(picture, 15.1, 5)]).toEqual([true, false])
    // Puts the tip of the callout two widths to the right of the centre, at 5 + 2 * 10 = 25, so a
    // point at 24 is hit although the frame ends at 10.
    changeGeometry(picture, builder => builder.setPreset('wedgeRectCallout').setAdjValue('adj1', '200000'))
    picture.recalculate()
    expect(hitInBounds(picture, 24, 5)).toBe(true)
    const page = new TestPage()
    // Even a transform that changes nothing counts as a rotated frame. The bounds can't rule out a
    // point there, so the quick test accepts it and leaves the decision to more exact tests.
    page.drawingTransform = new Matrix2D()
    drawingFields.parent.set(picture, page)
    expect(hitInBounds(picture, 500, 500)).toBe(true)
  })

  test('the frame is hit along its sides and, if the drawing may be rotated, on the line to the rotation handle', () => {
    const picture = placedPicture({ width: 40, height: 40 })
    // The points are on the right side, above the middle of the top edge where the line to the
    // rotation handle runs, and in the centre. The function is called again after a lock changes,
    // as the second result depends on it.
    const hits = () => [
      hitInBoundingRect(picture, 40, 10),
      hitInBoundingRect(picture, 20, -5),
      hitInBoundingRect(picture, 20, 20),
    ]
    expect(hits()).toEqual([true, true, false])
    setLock(picture, 'noRot', true)
    expect([canRotate(picture), hits()]).toEqual([false, [true, false, false]])
    // A lock set to `false` is kept apart from one that was never set, which reads as `undefined`.
    // Neither prevents rotation.
    setLock(picture, 'noRot', false)
    expect([getLock(picture, 'noRot'), getLock(picture, 'noMove'), canRotate(picture)]).toEqual([
      false,
      undefined,
      true,
    ])
  })

  test('a connector leaves in the direction of the rotated and flipped connection site', () => {
    // With angle 0, the site points to the right before rotation and flips.
    const site = { ang: 0, x: 1, y: 2, idx: 3 }
    const directionOf = (rotation: number, flipH: boolean, flipV: boolean) =>
      getConnectionInfo(rotation, flipH, flipV, new Matrix2D(), new DrawingBounds(), site).dir
    const { Right, Left, Down, Up } = ConnectionDirection
    // A vertical flip doesn't affect a direction to the right, but it turns the downward direction
    // after a quarter turn into an upward one, so flips act on the rotated direction. The angle
    // -0.1 shows that negative rotations go to the nearest of the four directions.
    expect([
      directionOf(0, false, true),
      directionOf(0, true, false),
      directionOf(quarter, false, false),
      directionOf(quarter, false, true),
      directionOf(-0.1, false, false),
    ]).toEqual([Right, Left, Down, Up, Right])
  })
})

describe('copying', () => {
  test("the copy of a picture keeps its locks, the copy of an embedded object doesn't", () => {
    const picture = placedPicture()
    setLock(picture, 'noMove', true)
    picture.previewImage = { url: 'data:', pixelWidth: 1, pixelHeight: 1 }
    expect(getLock(picture.copy(), 'noMove')).toBe(true)
    // The preview picture is shared with the copy, not duplicated, and can be left out with an
    // option.
    expect(picture.copy().previewImage).toBe(picture.previewImage)
    expect(picture.copy({ withPreviewImage: false }).previewImage).toBeUndefined()

    const object = placed(new CEmbeddedObjectShape())
    setLock(object, 'noMove', true)
    drawingFields.binaryData.set(object, Uint8Array.of(1, 2))
    const copy = object.copy()
    expect([getLock(copy, 'noMove'), copy.props.binaryData, copy.deleted]).toEqual([
      undefined,
      Uint8Array.of(1, 2),
      false,
    ])
    // The bytes are equal but in an array of their own, so changing them in one object leaves the
    // other alone.
    expect(copy.props.binaryData).not.toBe(object.props.binaryData)
  })

  test('a connector that is copied alone is no longer tied to drawings', () => {
    const connector = placed(new CConnectorShape())
    const ties = new CConnectionProps({ stCxnId: placedPicture().id, stCxnIdx: 0 })
    nonVisualFields.cNvCxnSpPr.set(connector, ties)
    // Without an id map, nobody can tell which copies the ties should lead to, so they are
    // dropped. With a map, even an empty one, the copy keeps the original ids.
    expect(connector.copy().props.nonVisual.cNvCxnSpPr.toObject()).toEqual({})
    expect(connector.copy({ idMap: new Map() }).props.nonVisual.cNvCxnSpPr.toObject()).toEqual(ties.toObject())
  })

  test('connectors in a copied group are tied to the copies, not to the originals', () => {
    const group = placedGroup()
    // The connector is an ordinary picture here, because the ties are found by their field and not
    // by the class of the drawing.
    const [shape, connector, outside] = [placedPicture(), placedPicture(), placedPicture()]
    addToGroup(group, shape)
    addToGroup(group, connector)
    const tie = (stCxnId: string, stCxnIdx: number, endCxnId: string) =>
      nonVisualFields.cNvCxnSpPr.set(connector, new CConnectionProps({ stCxnId, stCxnIdx, endCxnId, endCxnIdx: 0 }))
    // The start is tied to a member and follows it to its copy. The end is tied to a drawing
    // outside the group, which isn't copied, so that tie disappears.
    tie(shape.id, 3, outside.id)
    const [first, second] = group.copy().spTree
    expect(second?.props.nonVisual.cNvCxnSpPr.toObject()).toEqual({ stCxnId: first?.id, stCxnIdx: 3 })
    // Both ends lead to the same member, but only the end survives: site 3 was accepted above,
    // site 4 is not. A tie needs an existing site as well as a copied drawing.
    tie(shape.id, 4, shape.id)
    const [shapeCopy, connectorCopy] = group.copy().spTree
    expect(connectorCopy?.props.nonVisual.cNvCxnSpPr.toObject()).toEqual({ endCxnId: shapeCopy?.id, endCxnIdx: 0 })
  })
})

describe('fills', () => {
  const red = solidFillFromRgb(255, 0, 0)
  const groupFill = new CFillSpec({ fill: new CGroupFillSpec() })

  test('a group uses its own fill, that of the group around it, or that of its first member', () => {
    const outer = placedGroup()
    const group = placedGroup()
    const member = placedPicture()
    addToGroup(group, member)
    shapeFields.fill.set(member, red)
    // The group has no fill yet, so the fill of its first member is returned, as the same object
    // and not as a copy.
    expect(getGroupFill(group)).toBe(member.props.spPr.fill)
    // This fill refers to the group around. As long as there is none, the result is `undefined`;
    // the member's fill no longer serves as a substitute.
    shapeFields.fill.set(group, groupFill)
    expect(getGroupFill(group)).toBeUndefined()
    addToGroup(outer, group)
    shapeFields.fill.set(outer, solidFillFromRgb(0, 0, 255))
    expect(getGroupFill(group)).toBe(outer.props.spPr.fill)
  })

  test('filling with a colour keeps the transparency and the stops of a gradient', () => {
    const faint = rgbColor(0, 0, 0)
    // Alpha counts in thousandths of a percent, so 50,000 is half transparent.
    faint.addMod('alpha', 50_000)
    const stops = [
      new CGradientStop({ pos: 0, color: rgbColor(0, 0, 0) }),
      new CGradientStop({ pos: 100_000, color: faint }),
    ]
    const old = new CFillSpec({ fill: new CGradientFillSpec({ gsLst: stops }) })
    // The new colour is opaque, yet the second stop keeps its alpha of 50,000 and the first stays
    // without one.
    const { fill } = fillFromColor(rgbColor(255, 0, 0), old)
    const alphas = fill instanceof CGradientFillSpec && fill.gsLst?.map(stop => stop.color.getMod('alpha')?.val)
    expect(alphas).toEqual([undefined, 50_000])
    // The alpha of the colour is multiplied with the transparency of the old fill: 102 * 50% = 51.
    expect(fillFromColor(faint, new CFillSpec({ transparent: 102 })).transparent).toBe(51)
  })

  test('a picture can be fitted into its frame or made to cover it', () => {
    // No image is loaded in the test, so its size is given: twice as wide as high, in a square
    // frame.
    vi.spyOn(imageLoader, 'getNaturalSize').mockReturnValue({ width: 100, height: 50 })
    const picture = placedPicture({ width: 100, height: 100 })
    setBlipFill(picture, new CPictureFillSpec({ rasterImageId: 'a.png', stretch: new CStretch() }))
    prepareFillForCrop(picture)
    expect(picture.props.blipFill?.toObject()).toMatchObject({ srcRect: { l: 0, t: 0, r: 100, b: 100 } })
    // To fit, the picture takes the full width and half the height of the frame. The source
    // rectangle therefore has to be twice as high as the picture, from -50 to 150 percent, with
    // empty space above and below.
    cropToFit(picture)
    expect(picture.props.blipFill?.srcRect?.toObject()).toEqual({ l: 0, t: -50, r: 100, b: 150 })
    // To cover the frame, the full height is used and half of the width is cut off, 25 percent on
    // either side.
    cropToFill(picture)
    expect(picture.props.blipFill?.srcRect?.toObject()).toEqual({ l: 25, t: 0, r: 75, b: 100 })
    // Preparing again must keep an existing crop; only a missing source rectangle is set to the
    // whole picture.
    prepareFillForCrop(picture)
    expect(picture.props.blipFill?.srcRect?.l).toBe(25)
    vi.restoreAllMocks()
  })

  test("cropping the group's picture in a member gives the member its own copy of the picture", () => {
    const group = placedGroup()
    const shape = placed(new Shape())
    addToGroup(group, shape)
    shapeFields.fill.set(group, new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId: 'a.png' }) }))
    group.recalculate()
    // The shape has been given no fill itself and shows that of its group. Preparing stores a
    // separate fill in the shape, so cropping it doesn't change the group's fill, whose source
    // rectangle stays unset.
    prepareFillForCrop(shape)
    expect(shape.props.spPr.fill?.fill).toMatchObject({ rasterImageId: 'a.png', srcRect: { l: 0, r: 100 } })
    expect(group.props.spPr.fill?.fill).toMatchObject({ srcRect: undefined })
  })

  test('replacing picture ids also changes pictures in groups and in fills', () => {
    const group = placedGroup()
    const [picture, filled] = [placedPicture(), placedPicture()]
    for (const member of [picture, filled]) addToGroup(group, member)
    // The same fill object goes into both pictures, once as the picture itself and once as the
    // fill of the shape. Replacing the id has to reach both places and keep the crop.
    const fill = new CPictureFillSpec({ rasterImageId: 'old', srcRect: new CRelativeRect({ l: 1 }) })
    setBlipFill(picture, fill)
    shapeFields.fill.set(filled, new CFillSpec({ fill }))
    replaceImageIds(group, new Map([['old', 'new']]))
    expect(picture.props.blipFill?.toObject()).toMatchObject({ rasterImageId: 'new', srcRect: { l: 1 } })
    expect(filled.props.spPr.fill?.fill).toMatchObject({ rasterImageId: 'new' })
  })
})

test('resizing a group resizes its members', () => {
  const group = placedGroup({ width: 10, height: 10 })
  const [upright, lying] = [
    placedPicture({ x: 2, width: 4, height: 2 }),
    placedPicture({ width: 4, height: 2, rot: quarter }),
  ]
  for (const member of [upright, lying]) addToGroup(group, member)
  // Doubles the width and keeps the height. The stored width of the group itself remains 10; the
  // new size goes into the members.
  applyImageSize(group, { width: 20, height: 10 })
  expect(group.props.spPr.xfrm.extX).toBe(10)
  // The upright member is stretched along its own width: offset 2 becomes 4 and width 4 becomes 8.
  // In the member lying on its side, the height runs across the page, so its height grows from 2
  // to 4 and its width stays 4.
  expect(upright.props.spPr.xfrm.toObject()).toMatchObject({ offX: 4, offY: 0, extX: 8, extY: 2 })
  expect(lying.props.spPr.xfrm.toObject()).toMatchObject({ extX: 4, extY: 4 })
  // A missing height leaves the height as it is, here 2.
  applyImageSize(upright, { width: 5 })
  expect(upright.props.spPr.xfrm.toObject()).toMatchObject({ extX: 5, extY: 2 })
})

test('an outline can be extended command by command, and the last command can be undone', () => {
  const history = useHistory(new History())
  const picture = placedPicture()
  shapeFields.geometry.set(picture, presetGeometry())
  history.createPoint()
  changeGeometry(picture, builder => builder.startPath().addPathCommand(1, 0, 0))
  // A point of its own lets undo remove the appended command without the start of the path.
  history.createPoint()
  appendPathCommand(picture, { id: 1, values: [36_000, 'h'] })
  picture.recalculate()
  // Calculating converts EMU to mm and names to sizes: 36,000 becomes 1, and `h` becomes the
  // height of the frame, 10.
  expect(picture.calculatedGeometry?.paths[0]?.numbers).toEqual([0, 0, 0, 1, 1, 10])
  history.undo()
  expect(picture.props.spPr.geometry?.paths?.[0]?.commands).toHaveLength(1)
})

test('an embedded object takes over the changes of its editor and ignores unchanged values', () => {
  const history = useHistory(new History())
  const object = placed(new CEmbeddedObjectShape(), { width: 30, height: 20 })
  const update = { data: 'x', imageUrl: 'a.png', width: 40, height: 20, pixelWidth: 400, pixelHeight: 200 }
  history.createPoint()
  object.update(update)
  expect(object.getHostData()).toMatchObject({ Data: 'x', Width: 40, Height: 20, WidthPix: 400, ParaDrawingId: '' })
  history.createPoint()
  // Repeating the same update must record nothing, or the user would get an undo step without
  // effect.
  object.update(update)
  expect(history.isLastPointEmpty()).toBe(true)
  drawingFields.oleType.set(object, OleType.formula)
  // For an object of the formula type, the update has no effect on the data, the picture or the
  // width, although all three differ.
  object.update({ ...update, data: Uint8Array.of(1), imageUrl: 'b.png', width: 1 })
  expect([object.props.data, object.props.blipFill?.rasterImageId, object.props.spPr.xfrm.extX]).toEqual([
    'x',
    'a.png',
    40,
  ])
})

test('an embedded object in a group reports its own size, not that of the group in the text', () => {
  // `Object.assign` changes the page itself, so it remains the object that was registered under
  // its id.
  const parent = Object.assign(new TestPage(), {
    drawingParentKind: 'text' as const,
    extent: { Width: 100, Height: 80 },
  })
  const object = placed(new CEmbeddedObjectShape(), { width: 30, height: 20 }, parent)
  // Directly in the text, the extent kept by the parent counts, 100 by 80, and not the object's
  // frame of 30 by 20.
  expect(object.getHostData()).toMatchObject({ Width: 100, Height: 80, ParaDrawingId: parent.id })
  const group = placedGroup({}, [1, 1])
  drawingFields.parent.set(group, parent)
  // Without a parent of its own, the object can find the drawing in the text only through its
  // group. It still reports that id, but its own size, since the extent belongs to the whole
  // group.
  drawingFields.parent.set(object, undefined)
  addToGroup(group, object)
  expect(object.getHostData()).toMatchObject({ Width: 30, Height: 20, ParaDrawingId: parent.id })
})

test("a video can be played from its file, and a picture can't be played", () => {
  const rect = { toExport: () => ({ x: 1, y: 2, w: 3, h: 4 }) }
  const picture = placedPicture()
  // Without media in its properties, a picture gives no request at all.
  expect(new CMediaPlayback(picture).getPlayRequest(rect, rect, 'light')).toBeUndefined()
  // The properties are copied before they are changed, so the field is set to a new value and the
  // current one stays untouched.
  const props = picture.props.nonVisual.nvPr.copy().setFromObject({ media: { type: 8, fileName: 'a.mp4' } })
  nonVisualFields.nvPr.set(picture, props)
  // No start or end was set for the video, so it plays from 0 and the end is `null`.
  const request = new CMediaPlayback(picture).getPlayRequest(rect, rect, 'light')
  expect(request).toMatchObject({ IsVideo: true, MediaFile: 'a.mp4', EndTime: null, From: 0, FrameRect: { x: 1 } })
})

test('a drawing without a size has no preview picture, and new drawings have a default size and count as deleted', () => {
  expect(getBase64Img(placedPicture({ width: 0, height: 0 }))).toBe('')
  // Nothing has set a frame here, so the default of 5 mm applies.
  expect(new CShapeGroup().getFrame().extX).toBe(5)
  // A new drawing counts as deleted until it is put somewhere, which is why `placed` clears the
  // flag.
  expect(new CPictureShape().deleted).toBe(true)
})
