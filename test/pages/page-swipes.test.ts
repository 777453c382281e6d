/*
 * Moves a finger over the editor and records for each `touchmove` whether the page prevented its
 * default action. The order of the swipes matters, because the list in the settings has to be
 * scrolled before a downward swipe can move it back.
 */
import { expect } from 'vitest'
import { type Finger, fingersOf } from './fingers'
import { stableBox, test } from './page-test'
import { openSample } from './shell-sample'

test('browsers get only swipes that scroll something, because others could reload or leave the page', async ({
  openPage,
}) => {
  const { page, frame, run } = await openSample(openPage, { viewport: { width: 390, height: 200 } })
  const move = await fingersOf(page)
  /** Returns whether the browser may use the movement from one point to the other. */
  const isLeftToBrowser = async (from: Finger, to: Finger) => {
    await run('window.kept = []')
    await move([from], [to])
    // Without any recorded event the swipe proves nothing, so that counts as false too.
    return run('kept.length > 0 && !kept.includes(true)')
  }
  await run('addEventListener("touchmove", event => kept.push(event.defaultPrevented))')
  expect([await isLeftToBrowser([60, 20], [60, 190]), await isLeftToBrowser([60, 20], [380, 20])]).toEqual([
    false,
    false,
  ])

  await frame.locator('#btn-settings').tap()
  const list = frame.locator('.modal-in .page-content').last()
  const { x, y, height } = await stableBox(list)
  const [top, low]: [Finger, Finger] = [
    [x + 60, y + 20],
    [x + 60, y + height - 20],
  ]
  // Goes further sideways than up: with 100 px of height, it is 120 px to the right. The list
  // still has to scroll.
  const aslant: Finger = [low[0] + 1.2 * (low[1] - top[1]), top[1]]
  const swipes = [await isLeftToBrowser(top, low), await isLeftToBrowser(low, aslant)]
  expect(swipes).toEqual([false, true])
  expect(await list.evaluate(element => element.scrollTop)).toBeGreaterThan(0)
  // The list is no longer at its top, so the downward swipe that was refused before is now
  // allowed.
  expect([await isLeftToBrowser(top, [x + 380, y + 20]), await isLeftToBrowser(top, low)]).toEqual([false, true])
})
