/*
 * Sends raw touches with controlled pauses to check scrolling, zooming, long presses, selection
 * handles and the scroll bar. The outcome is read from the position of the page, the marked text,
 * the menu and the focused element. A focus that is still on the body shows that a touch was not
 * taken for a tap.
 */
import { describe, expect } from 'vitest'
import { type Finger, test } from './input-user'

describe('touches', () => {
  test('a page continues to scroll after a swipe, and the finger that stops it does not count as a tap', async ({
    user,
  }) => {
    await user.touch('touchStart', [200, 700])
    await user.move([[200, 700]], [[200, 500]])
    await user.touch('touchEnd')
    await user.wait(100)
    await user.touch('touchStart', [200, 400])
    const stopped = await user.scrolled()
    // The finger moved only 200 pixels, so more than 100 come from the page moving on by itself.
    // The new touch has to stop it at once, and lifting that finger must not start it again.
    expect(stopped.y).toBeLessThan(-300)
    await user.wait(500)
    await user.touch('touchEnd')
    await user.wait(500)
    expect(await user.scrolled()).toEqual(stopped)
    expect(await user.page.evaluate(() => document.activeElement?.tagName)).toBe('BODY')
  })

  test('a page that is pulled beyond its start follows half as far and moves back', async ({ user }) => {
    await user.touch('touchStart', [200, 200])
    // The finger moves 210 pixels and the page 100, which is half of 200. So 10 pixels of the way
    // have no effect.
    await user.move([[200, 200]], [[200, 410]])
    await user.wait(20)
    expect(await user.scrolled()).toMatchObject({ y: 100 })
    await user.touch('touchEnd')
    await user.wait(320)
    expect(await user.scrolled()).toMatchObject({ y: 0 })
  })

  test('two fingers zoom around the point between them, and the finger that remains does nothing', async ({ user }) => {
    const fingers: Finger[] = [
      [150, 400],
      [250, 400],
    ]
    await user.touch('touchStart', fingers[0]!)
    await user.touch('touchStart', ...fingers)
    // The distance between the fingers grows from 100 to 200, which gives the zoom of 2, while
    // their middle moves down by 20.
    await user.move(fingers, [
      [100, 420],
      [300, 420],
    ])
    await user.wait(20)
    // The page is placed relative to the view, so the top of the view is subtracted from both
    // heights. With a view at 50, the expected y is 370 - 700 = -330.
    const view = (await user.page.locator('#view').boundingBox())!
    // The point that was at (200, 400) is now at (200, 420), and everything is twice as large.
    const zoomed = { x: 200 - 2 * 200, y: 420 - view.y - 2 * (400 - view.y), zoom: 2 }
    expect(await user.scrolled()).toEqual(zoomed)
    await user.lift(1, [300, 420])
    // The remaining finger moves 120 pixels, enough to scroll if it counted. The long wait also
    // rules out a late movement.
    await user.move([[100, 420]], [[100, 300]])
    await user.lift(0, [100, 300])
    await user.wait(1000)
    expect(await user.scrolled()).toEqual(zoomed)
    expect(await user.page.evaluate(() => document.activeElement?.tagName)).toBe('BODY')
  })

  test('a long press selects a word, and a handle changes the selection, even beyond the edge', async ({ user }) => {
    const word = (await user.page.locator('#page p').nth(5).boundingBox())!
    await user.touch('touchStart', [word.x + 40, word.y + 10])
    const menu = user.page.locator('#menu')
    // The word is selected after 750 milliseconds: not yet at 740, but 10 later. The menu waits
    // until the finger is lifted.
    await user.wait(740)
    expect(await user.marked('selected')).toBe('')
    await user.wait(10)
    expect([await user.marked('selected'), await menu.isVisible()]).toEqual(['line', false])
    await user.touch('touchEnd')
    expect(await menu.isVisible()).toBe(true)

    const handle = (await user.page.locator('#selection .handle').last().boundingBox())!
    // The handle is below its line of text.
    const grip: Finger = [handle.x + 7, handle.y + 10]
    await user.touch('touchStart', grip)
    await user.move([grip], [[word.x + 300, grip[1]]])
    expect(await user.marked('selected')).toBe('line to scroll past.')
    // The finger stays at 840, beyond the edge, and the page has to scroll on under it. At least
    // 20 full stops in the selection show that it went far past the first line.
    await user.move([[word.x + 300, grip[1]]], [[word.x + 300, 840]])
    expect(await menu.isVisible()).toBe(false)
    await user.wait(1000)
    await user.touch('touchEnd')
    expect(await menu.isVisible()).toBe(true)
    expect((await user.marked('selected')).split('.').length).toBeGreaterThan(20)

    // Each composed text replaces the one before, and the first replaces the selection. Only the
    // committed text may remain, right where the selected word began.
    for (const text of ['に', 'にほ', '日本']) await user.compose(text)
    await user.commit('日本')
    expect(await user.paragraph(5)).toMatch(/^3. A 日本/)
  })
})

test('a touch that the web view cancels does not count as a tap', async ({ user }) => {
  // A cancelled touch is tried before and after the long press takes effect. The first must select
  // nothing, even later. The second keeps its selection but must not open the menu, as lifting the
  // finger would.
  await user.touch('touchStart', [100, 400])
  await user.touch('touchCancel')
  await user.wait(1000)
  expect(await user.marked('selected')).toBe('')
  await user.touch('touchStart', [100, 400])
  await user.wait(750)
  expect(await user.marked('selected')).not.toBe('')
  await user.touch('touchCancel')
  expect(await user.page.locator('#menu').isVisible()).toBe(false)
  expect(await user.page.evaluate(() => document.activeElement?.tagName)).toBe('BODY')
})

test('the thumb of a scroll bar can move the page to both of its ends', async ({ openPage }) => {
  const page = await openPage('editor91/debug/input_debug.html', { isMobile: false, hasTouch: false })
  // Reads the vertical shift from the transform of the page, which is negative when scrolled down.
  const scrolled = () => page.evaluate(() => new DOMMatrix(document.getElementById('page')?.style.transform).f)
  const bar = (await page.locator('#bar').boundingBox())!
  const lowest = await page.evaluate(() => {
    const [shown, whole] = ['view', 'page'].map(id => document.getElementById(id)?.getBoundingClientRect().height ?? 0)
    return shown! - whole!
  })
  await page.mouse.move(bar.x + 7, bar.y + 20)
  await page.mouse.down()
  // The pointer goes far beyond the bar, and the page must stop exactly at its end. Moving back to
  // the starting point has to give 0 again, so the way beyond the end must not add up.
  await page.mouse.move(bar.x + 7, bar.y + 2000)
  expect(await scrolled()).toBe(lowest)
  await page.mouse.move(bar.x + 7, bar.y + 20)
  expect(await scrolled()).toBe(0)
  await page.mouse.up()
})
