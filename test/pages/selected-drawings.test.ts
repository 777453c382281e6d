/*
 * Moves, resizes, rotates, groups and types into drawings on a debug page, first with a mouse and
 * then with fingers. Places are given in mm and converted to pixels with the box of the view,
 * which is measured once after the text has become stable. The page reports the selected drawing
 * as text, and the tests poll it after their steps.
 */
import { expect } from 'vitest'
import { type Finger, fingersOf } from './fingers'
import { stableBox, test, textIsStable } from './page-test'

type Place = readonly [x: number, y: number]

test('a chart can be moved, resized, copied and grouped like other drawings, and its title can be edited', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/selected_drawings.html')
  await textIsStable(page)
  const view = await stableBox(page.locator('#view'))
  // The view is 98 mm wide. If it had 392 pixels, the scale would be 4, and the place (37, 165)
  // would be 148 pixels to the right of its corner and 660 below it.
  const scale = view.width / 98
  const at = ([x, y]: Place): Place => [view.x + x * scale, view.y + y * scale]
  const drag = async (from: Place, to: Place): Promise<void> => {
    await page.mouse.move(...at(from))
    await page.mouse.down()
    await page.mouse.move(...at(to), { steps: 4 })
    await page.mouse.up()
  }
  const expectState = (text: string | RegExp): Promise<void> =>
    expect.poll(() => page.locator('#state').textContent()).toMatch(text)

  const [title, body]: readonly Place[] = [
    [37, 154],
    [37, 165],
  ]
  await page.mouse.click(...at(body!))
  await expectState('chart: 58.0 × 32.0 mm, 0°')
  const original = await page.locator('#page').screenshot()
  await page.mouse.click(...at(title!))
  await page.mouse.click(...at(title!))
  // Typing waits for a visible selection, so that the letters go into the title.
  await expect.poll(() => page.locator('#selection').innerHTML()).not.toBe('')
  await page.keyboard.type('Sales')
  await page.mouse.click(...at(body!))
  expect((await page.locator('#page').screenshot()).equals(original)).toBe(false)

  await drag(body!, [42, 160])
  // The chart has just moved by 5 mm to the right and 5 up, which puts its lower right corner at
  // (71, 177). Pulling that corner by 10 and 3 mm turns 58 × 32 into 68 × 35.
  await drag([71, 177], [81, 180])
  await expectState('chart: 68.0 × 35.0 mm, 0°')
  await page.keyboard.down('Control')
  await drag([42, 160], [42, 130])
  await page.keyboard.up('Control')
  await page.click('#group')
  await expectState(/^shape: /)
  // The five steps are the typed title, the move, the resizing, the copy and the group.
  // Afterwards, the screenshot must equal the first one byte for byte.
  for (let step = 0; step < 5; step++) await page.click('#undo')
  await page.mouse.click(...at(body!))
  await expectState('chart: 58.0 × 32.0 mm, 0°')
  expect((await page.locator('#page').screenshot()).equals(original)).toBe(true)
})

test('a finger can select, drag, resize and rotate drawings and type into them, and scrolls elsewhere', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/selected_drawings.html')
  await textIsStable(page)
  const protocol = await page.context().newCDPSession(page)
  const moveFingers = await fingersOf(page)
  const view = await stableBox(page.locator('#view'))
  const pixelsPerMm = view.width / 98
  // The index of a place becomes the number of its finger, so a move continues the touch that
  // started with the same index. The end is sent without places, because all fingers leave the
  // screen.
  const touch = async (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: readonly Place[]): Promise<void> => {
    const touchPoints = places.map(([x, y], id) => ({ x: view.x + x * pixelsPerMm, y: view.y + y * pixelsPerMm, id }))
    await protocol.send('Input.dispatchTouchEvent', { type, touchPoints })
  }
  const drag = async (from: Place, to: Place): Promise<void> => {
    const onScreen = ([x, y]: Place): Finger => [view.x + x * pixelsPerMm, view.y + y * pixelsPerMm]
    await moveFingers([onScreen(from)], [onScreen(to)])
  }
  const tap = async (place: Place): Promise<void> => {
    // If a busy page had to respond between the two events, the finger would rest so long that it selects.
    await Promise.all([touch('touchStart', place), touch('touchEnd')])
  }
  const state = page.locator('#state')
  const expectState = (text: string): Promise<void> => expect.poll(() => state.textContent()).toBe(text)

  await tap([26, 20])
  await expectState('image: 36.0 × 26.0 mm, 0°')
  await drag([26, 20], [30, 30])
  // The corner opposite the handle doesn't move, and pictures keep their proportions.
  await drag([48, 44], [30, 31])
  // After the move, the picture reaches from (12, 18) to (48, 44). With the corner at (30, 31), 18
  // × 13 mm remain, which is half of each side.
  await expectState('image: 18.0 × 13.0 mm, 0°')

  await tap([76, 62])
  // The middle of the star is at (76, 62), so its handle moves from above to the right.
  await drag([76, 40], [98, 62])
  await expectState('shape: 28.0 × 28.0 mm, 90°')

  await tap([70, 20])
  await tap([70, 20])
  await expect.poll(() => page.locator('#caret').isVisible()).toBe(true)
  await page.keyboard.type('Typed')
  // Takes back the typing, the rotation, the resizing and the move. The picture then has its first
  // size and is selected again.
  for (let i = 0; i < 4; i++) await page.click('#undo')
  await expectState('image: 36.0 × 26.0 mm, 0°')

  // Two fingers zoom, whatever is below them.
  await tap([27, 111])
  await touch('touchStart', [20, 111], [34, 111])
  await touch('touchMove', [13, 111], [41, 111])
  await touch('touchEnd')
  // The fingers go from 14 to 28 mm apart, which doubles the distance. The limit of 1.5 leaves
  // room for a zoom that starts a little late.
  await expect.poll(async () => (await page.locator('#page').boundingBox())!.width).toBeGreaterThan(1.5 * view.width)
  await expectState('shape: 34.0 × 22.0 mm, 0°')

  // Since the zoom, places no longer stand for mm on the page, only for positions on the screen.
  await tap([90, 180])
  await expectState('Nothing is selected')
  await drag([26, 110], [26, 60])
  await expect.poll(async () => (await page.locator('#sheet').boundingBox())!.y).toBeLessThan(view.y - 100)
  await expectState('Nothing is selected')
})
