/*
 * Checks the place, size and order of drawings after a picture has taken their place, through the
 * command and through the `ImageUrl` property. Picture sizes are simulated: 'tall' is 1:4 and
 * every other id is 4:1, so switching between them swaps the proportions. Each test starts with a
 * new page, whose size of 200 by 200 mm limits the results unless the test changes it. Boxes are
 * compared as x, y, width and height.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { resetEngine } from '../../../base/reset-engine'
import { imageLoader } from '../../../images/image-loader'
import { CPictureFillSpec, CRelativeRect } from '../../format/fills'
import { placedPicture } from '../../objects/drawings.test-model'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { getPictureFill } from '../../objects/picture/image-ids'
import { setBlipFill } from '../../objects/picture/picture-fill-changes'
import { CShapeGroup } from '../../objects/shape/shape-group'
import { bytesOf, shapeWith } from '../../objects/shape/shapes.test-model'
import { applyDrawingProps } from './apply-properties'
import { groupSelection } from './group-commands'
import { zyl_CImgProperty } from './interface-records'
import { PlainPage } from '../plain-page.test-model'
import { replaceSelectionWithImage } from './replace-with-image'
import { clearSelection, selectDrawing, selectMember } from '../selection/selection'

let page: PlainPage

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  vi.spyOn(imageLoader, 'getNaturalSize').mockImplementation(id =>
    id === 'tall' ? { width: 100, height: 400 } : { width: 400, height: 100 },
  )
})

const pictureOf = (drawing: GraphicObjectBase | undefined) => drawing && getPictureFill(drawing)?.rasterImageId
const boxOf = ({ x, y, extX, extY }: GraphicObjectBase) => [x, y, extX, extY]

type Box = readonly [x: number, y: number, width: number, height: number]

/** Adds a cropped picture to the page and selects it. */
function selectedPicture([x, y, width, height]: Box): GraphicObjectBase {
  const picture = placedPicture({ x, y, width, height })
  // The crop on the left lets a test see that `srcRect` is dropped with the old picture.
  setBlipFill(picture, new CPictureFillSpec({ rasterImageId: 'old', srcRect: new CRelativeRect({ l: 20 }) }))
  page.fill([picture])
  page.select(picture)
  return picture
}

test('replaces a shape with the picture, and undo restores the shape', () => {
  page.fill([shapeWith('a', { box: [10, 10, 40, 40] }, page), shapeWith('b', {}, page)])
  const before = bytesOf(page.drawings)
  selectDrawing(page.controller, page.drawings[0]!, 0)
  expect(replaceSelectionWithImage(page.controller, 'new')).toBe(true)
  expect([page.drawings.map(({ kind }) => kind), pictureOf(page.drawings[0])]).toEqual([['picture', 'shape'], 'new'])
  // The 4:1 picture is fitted into the 40 by 40 box of the shape: 40 wide, 10 high, and moved down
  // by (40 - 10) / 2 = 15 to y = 25. It also takes the shape's index, in front of 'b' in the list.
  expect([boxOf(page.drawings[0]!), page.controller.selectedDrawings]).toEqual([[10, 25, 40, 10], [page.drawings[0]]])
  page.history.undo()
  expect(bytesOf(page.drawings)).toEqual(before)
})

// The rows hold functions because `page` is only assigned in `beforeEach`, after this table has
// been built.
test.each<[string, (imageId: string) => void]>([
  ['as a command', imageId => void replaceSelectionWithImage(page.controller, imageId)],
  [
    'as a property',
    ImageUrl => applyDrawingProps(page.controller, Object.assign(new zyl_CImgProperty(), { ImageUrl })),
  ],
])('shows a new picture in an existing one, without cropping it: %s', (_name, replace) => {
  const picture = selectedPicture([50, 50, 40, 40])
  replace('new')
  expect([page.drawings, pictureOf(picture), getPictureFill(picture)?.srcRect]).toEqual([[picture], 'new', undefined])
  // The area stays 40 * 40 = 1600, which at 4:1 gives 80 by 20 around the same middle (70, 70).
  expect(boxOf(picture)).toEqual([30, 60, 80, 20])
  // Repeated changes must not let the box shrink or drift, as fitting each picture into the
  // previous box would.
  for (const next of ['tall', 'new', 'tall', 'new']) replace(next)
  expect(boxOf(picture)).toEqual([30, 60, 80, 20])
})

// In the corner, the centred result would start at x = -20, so it is pushed back to the edge. At
// page size, equal area would give 400 by 100, which the page width halves to 200 by 50. The last
// picture already is 4:1 and wider than the page, so its own width is the limit and nothing
// changes.
test.each<{ name: string; before: Box; after: Box }>([
  { name: 'in a corner', before: [0, 0, 40, 40], after: [0, 0, 80, 20] },
  { name: 'of the size of the page', before: [0, 0, 200, 200], after: [0, 75, 200, 50] },
  { name: 'larger than the page', before: [-20, 70, 240, 60], after: [-20, 70, 240, 60] },
])('a picture that replaces one $name reaches no further beyond the page', ({ before, after }) => {
  const picture = selectedPicture(before)
  replaceSelectionWithImage(page.controller, 'new')
  expect(boxOf(picture)).toEqual(after)
})

test.each<{ name: string; size: typeof page.size; before: Box; after: Box }>([
  {
    name: 'the lower right corner of a slide',
    size: { width: 200, height: 200 },
    before: [180, 120, 20, 80],
    after: [120, 180, 80, 20],
  },
  { name: 'the first cell of a sheet', size: undefined, before: [0, 0, 20, 80], after: [0, 0, 80, 20] },
])('a picture in $name stays there when it is replaced several times', ({ size, before, after }) => {
  // Without a size there is no lower edge to stay at, but the picture must still keep to the left
  // and top edges.
  page.size = size
  const picture = selectedPicture(before)
  const boxes = ['new', 'tall', 'new', 'tall'].map(next => {
    replaceSelectionWithImage(page.controller, next)
    return boxOf(picture)
  })
  // Centring alone would put the first result at x = 150, y = 150. Since the old box touched the
  // right and lower edges, it ends at 200 on both axes instead, and the next picture returns
  // exactly to the first box.
  expect(boxes).toEqual([after, before, after, before])
})

test('a new picture gets the size that is set together with it', () => {
  const picture = selectedPicture([50, 50, 40, 40])
  const props = Object.assign(new zyl_CImgProperty(), { ImageUrl: 'new', Width: 60, Height: 40 })
  applyDrawingProps(page.controller, props)
  // The explicit 60 by 40 wins over the 80 by 20 that equal area would give, and the corner stays
  // at (50, 50).
  expect([pictureOf(picture), boxOf(picture)]).toEqual(['new', [50, 50, 60, 40]])
  // A single undo must bring back both picture and size, so they have to share one undo step.
  page.history.undo()
  page.recalculate()
  expect([pictureOf(picture), boxOf(picture)]).toEqual(['old', [50, 50, 40, 40]])
})

test('replaces a member of a group inside the group', () => {
  page.fill([10, 60].map(x => shapeWith('', { box: [x, 10, 40, 10] }, page)))
  for (const drawing of page.drawings) selectDrawing(page.controller, drawing, 0)
  groupSelection(page.controller)
  const [group] = page.drawings
  if (!(group instanceof CShapeGroup)) throw new Error('There is no group')
  clearSelection(page.controller)
  // Selecting the member inside its group makes the command swap it there, instead of replacing a
  // drawing of the page.
  selectMember(page.controller, group, group.spTree[0]!, 0)
  replaceSelectionWithImage(page.controller, 'new')
  // The picture must take the index of the removed member, not be appended.
  expect(group.spTree.map(({ kind }) => kind)).toEqual(['picture', 'shape'])
  expect(group.selection.selectedDrawings).toEqual([group.spTree[0]])
})

test('pictures in a selected group keep their middles when all of them are replaced', () => {
  page.fill([20, 120].map(x => placedPicture({ x, y: 60, width: 40, height: 40 })))
  for (const drawing of page.drawings) selectDrawing(page.controller, drawing, 0)
  groupSelection(page.controller)
  const [group] = page.drawings
  for (const ImageUrl of ['new', 'tall', 'new']) {
    applyDrawingProps(page.controller, Object.assign(new zyl_CImgProperty(), { ImageUrl }))
    // The transforms read below are only up to date after this.
    page.recalculate()
    const members = group instanceof CShapeGroup ? group.spTree : []
    // A member's own x and y are relative to its group, whose frame changes with its members, so
    // the middle is mapped to the page: 20 + 40 / 2 = 40 and 120 + 40 / 2 = 140.
    const middles = members.map(({ extX, extY, transform }) => transform.mapX(extX / 2, extY / 2))
    expect(middles.map(Math.round)).toEqual([40, 140])
  }
})
