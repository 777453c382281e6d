/*
 * Tests a document with its undo history, its active object and the geometry of its pages. The
 * first tests open a file with two pages, add marks in actions and check what the view is told to
 * repaint and what undo restores. The last two need no file: they lay out pages with `PagePlaces`
 * and check the functions that convert between screen and page. Changes to the object lists are
 * made inside `doAction`, which takes them back if the action is cancelled or throws.
 */
import { beforeEach, expect, test } from 'vitest'
import { LockType } from '../../common/base/co-editing/object-lock'
import { History, history, useHistory } from '../../common/base/history/history'
import { resetEngine } from '../../common/base/reset-engine'
import { PagePlaces } from '../../common/page/page-places'
import type { PageBand, ViewPort } from '../../common/page/view-port'
import { openFile, pdfOf } from '../module/pdf-files.test-model'
import { dragObjects, pressObjects, releaseObjects, removeFromActive } from './active-object'
import { cancelAction, doAction } from './history-actions'
import { RedMark } from './page-object.test-model'
import { getCenterPosition, getMostVisiblePage, getPageTransforms } from './page-transforms'
import { CPdfDocument } from './pdf-document'
import { PdfAction } from './pdf-dfh'
import { pageObjectLists } from './pdf-page'

beforeEach(resetEngine)

async function openDocument() {
  const file = await openFile(await (await pdfOf({ size: [300, 400] }, { size: [300, 400], turn: 90 })).save())
  const document = new CPdfDocument()
  // Makes this the current history, so the imported `history` refers to it in the tests. They cast
  // it to `History` to call its methods.
  useHistory(new History(document))
  document.open(file, undefined)
  const shown: [page: number, band: PageBand | undefined][] = []
  document.viewPort = {
    pageChanged: (page: number, band?: PageBand) => void shown.push([page, band]),
    setCaret() {},
    clearSelection() {},
  } as unknown as ViewPort
  // Must be called in an action, since the list records its changes for undo.
  const add = (page: number, ...marks: readonly RedMark[]) =>
    pageObjectLists.annotations.insert(document.pages[page]!, 0, marks)
  // Empties the record as it reads it, so that a later call returns only what has been repainted
  // since.
  return { document, add, takeShown: () => shown.splice(0).map(([page, band]) => [page, band && round(band)]) }
}

const round = ({ top, bottom }: PageBand) => [Math.round(top), Math.round(bottom)]

test('adding an object repaints its part of the page, also in undo and redo', async () => {
  const { document, add, takeShown } = await openDocument()
  // The mark is 72 points wide and 144 high. Turned by 90°, its x range becomes the vertical one,
  // so the band is 0 to 72 points, or 25 mm. Without the rotation it would reach down to 51 mm.
  const mark = new RedMark({ left: 0, top: 0, right: 72, bottom: 144 })
  doAction(document, PdfAction.Unnamed, () => add(1, mark))
  // The page is rotated by 90°, so its left edge is shown at the top.
  expect(takeShown()).toEqual([[1, [0, 25]]])
  expect(mark.page?.index).toBe(1)
  ;(history as History).undo()
  // Undo is called on the history itself here, outside an action, so the test asks for the
  // repaint.
  document.showChanges()
  expect([mark.page, takeShown()]).toEqual([undefined, [[1, [0, 25]]]])
  ;(history as History).redo()
  expect(document.pages[1]!.objects.annotations).toEqual([mark])
})

test('an action that is cancelled or fails is undone together with its nested actions', async () => {
  const { document, add } = await openDocument()
  const marks = () => document.objectsOf('annotations').length
  // Adds one mark in the outer action and one in a finished inner action before `last` runs. A
  // cancelled or failed outer action therefore has to take back work that the inner one has
  // already completed.
  const nested = (last: () => void) => () => {
    add(0, new RedMark())
    doAction(document, PdfAction.Unnamed, () => add(1, new RedMark()))
    last()
  }
  doAction(
    document,
    PdfAction.Unnamed,
    nested(() => cancelAction(document)),
  )
  // A cancelled action leaves no undo step behind either.
  expect([marks(), (history as History).canUndo()]).toEqual([0, false])
  const fail = nested(() => {
    throw new Error('Broken')
  })
  expect(() => doAction(document, PdfAction.Unnamed, fail)).toThrow('Broken')
  // The depth must return to 0 after an error, or later actions would count as nested.
  expect([marks(), document.action.depth]).toEqual([0, 0])
  doAction(
    document,
    PdfAction.Unnamed,
    nested(() => {}),
  )
  ;(history as History).undo()
  // If nothing fails, the two actions remain separate undo steps, so a single undo leaves one of
  // the two marks.
  expect(marks()).toBe(1)
})

test('a pressed object is active until something else is pressed, and is deleted unless another user has locked it', async () => {
  const { document, add } = await openDocument()
  const [page] = document.pages
  const mark = new RedMark({ left: 10, top: 10, right: 50, bottom: 50 })
  doAction(document, PdfAction.Unnamed, () => add(0, mark))
  // The mark spans 10 to 50 in both directions, so a press at x = 20 hits it and one at x = 200
  // misses it.
  const press = (x: number) => pressObjects(document, page!, { x, y: 20, presses: 1, extend: false, isFinger: true })
  expect(press(20)).toBe(true)
  dragObjects(document, { x: 90, y: 20 })
  releaseObjects(document, page, { x: 90, y: 20 })
  expect(press(200)).toBe(false)
  // The release at x = 90 is reported to the pressed object although it happens outside it.
  // Deactivation comes only with the press that misses.
  expect(mark.heard).toEqual(['activate', 'press', 'release outside', 'deactivate'])
  press(20)
  // While another user holds the lock, removing has no effect and the mark stays on its page. Once
  // the lock is released, the same call deletes it and leaves no active object.
  mark.lock.acquire(LockType.Other, 'colleague')
  removeFromActive(document, 'backwards')
  expect(mark.page).toBe(page)
  mark.lock.release()
  removeFromActive(document, 'backwards')
  expect([mark.page, document.active.current]).toEqual([undefined, undefined])
})

test.each([
  // Rotation, and point in the upper left corner of the screen, in points of the unrotated page.
  [0, [0, 0]],
  [90, [0, 400]],
  [180, [300, 400]],
  [270, [300, 0]],
] as const)('converts points of a page that is rotated by %i° to screen pixels and back', (rotation, corner) => {
  const places = new PagePlaces()
  const scale = 25.4 / 72
  const page = { width: 300, height: 400, rotation }
  // `PagePlaces` gets the size of the page as shown, so width and height are swapped for quarter
  // turns, while `page` keeps the size before the rotation.
  const [width, height] = rotation % 180 === 0 ? [300, 400] : [400, 300]
  places.setCount(1, () => ({ width: width * scale, height: height * scale }))
  const view = { places, size: { width: 1000, height: 1000 }, scroll: { x: 0, y: 0 } }
  for (const zoom of [20, 100, 333]) {
    places.zoom = zoom
    const { screenToPoints, pointsToScreen } = getPageTransforms(view, 0, page)!
    const [x, y] = [pointsToScreen.mapX(123, 45), pointsToScreen.mapY(123, 45)]
    expect(screenToPoints.mapX(x, y)).toBeCloseTo(123)
    expect(screenToPoints.mapY(x, y)).toBeCloseTo(45)
  }
  places.zoom = 100
  const { screenToPoints } = getPageTransforms(view, 0, page)!
  const { pixelWidth, top } = places.at(0)!
  // The page is centred in the view, which is 1000 pixels wide, and its left edge is cut to whole
  // pixels.
  const left = Math.trunc((1000 - pixelWidth) / 2)
  expect([screenToPoints.mapX(left, top), screenToPoints.mapY(left, top)].map(Math.round)).toEqual(corner)
  const center = getCenterPosition(view, 0, page)
  // The result is in mm of the unrotated page. Divided by `scale` it is in points, and the middle
  // is (150, 200) whatever the rotation.
  expect([center.x / scale, center.y / scale].map(Math.round)).toEqual([150, 200])
})

test('the most visible page is the first one that is completely visible, or else the one with the largest visible part', () => {
  const places = new PagePlaces()
  places.setCount(3, () => ({ width: 100, height: 100 }))
  const view = { places, size: { width: 400, height: 820 }, scroll: { x: 0, y: 0 } }
  const mostVisible = (y: number, height = 820) =>
    getMostVisiblePage({ ...view, scroll: { x: 0, y }, size: { width: 400, height } })
  // Scrolled by 30, the first page is cut off at the top, so the second wins as the first complete
  // one. In the last two cases the view is only 300 pixels high and the larger visible height
  // decides.
  expect([mostVisible(0), mostVisible(30), mostVisible(300, 300), mostVisible(150, 300)]).toEqual([0, 1, 1, 0])
})
