/*
 * Drives the editor's phone and tablet screens in a browser, and checks what the user sees and
 * what reaches the application. The tests open the sample page with openSample, tap inside its
 * frame, and compare the page's list of requests. After a match, expectRequests empties this list,
 * so the next check sees only new entries. Where a test needs exact positions or timing, it runs a
 * script in the page or raises an engine event itself. The screens react with a delay, so many
 * checks poll or wait for an element.
 */
import { describe, expect } from 'vitest'
import { type Finger, fingersOf, timedTaps } from './fingers'
import { type Box, stableBox, test } from './page-test'
import { expectRequests, middleOf, mixColor, openSample, tablet } from './shell-sample'

test('every button of the toolbar can be reached on a small phone', async ({ openPage }) => {
  const { frame } = await openSample(openPage, { viewport: { width: 320, height: 568 } })
  const boxes = await Promise.all(
    (await frame.locator('#editor-navbar .icon-button').all()).map(each => each.boundingBox()),
  )
  // A button overlaps if it begins left of the right edge of the one before it. After a button at
  // x 0 with a width of 40, the next may begin at 40 but not at 39. The first button is compared
  // with 0, so one that sticks out on the left is reported too.
  const overlaps = boxes.filter((box, index) => box && box.x < (boxes[index - 1] ? right(boxes[index - 1]) : 0))
  expect([boxes.length, overlaps, Math.max(...boxes.map(right)) <= 320]).toEqual([7, [], true])
})

test('captions that the system enlarges leave room for the name of the document', async ({ openPage }) => {
  const { frame } = await openSample(openPage, { viewport: { width: 360, height: 640 } })
  const bar = frame.locator('#editor-navbar')
  await bar.evaluate(element =>
    element.append(Object.assign(document.createElement('style'), { textContent: '.caption { font-size: 13px }' })),
  )
  await bar.locator('.document-title > *').waitFor()
  // The difference between scrollWidth and clientWidth is 0 if a caption fits, and positive if
  // part of its text is cut off.
  const captions = await bar
    .locator('.caption')
    .evaluateAll(all => all.map(each => [each.textContent, each.scrollWidth - each.clientWidth]))
  expect(captions).toEqual([
    ['Format', 0],
    ['Insert', 0],
  ])
})

describe.each([
  ['phone', {}, '.edit-sheet'],
  ['tablet', tablet, '#edit-popover'],
])('on a %s', (_device, options, panel) => {
  test('a palette colour can be chosen, and a mixed colour is still there after a reload', async ({ openPage }) => {
    const sample = await openSample(openPage, options)
    const { frame, reload } = sample
    await frame.locator('#btn-edit').tap()
    await frame.locator(panel).getByLabel('blue', { exact: true }).first().tap()
    await frame.getByLabel('Standard colors').getByLabel('dark red').tap()
    await expectRequests(sample, 'color 4f81bd 5', 'color c00000')
    // The second choice must take over the mark of the first, so that one cell is active, not two.
    await expect.poll(() => frame.locator('.color-cell.active').count()).toBe(1)
    // This returns after the request has arrived, so the reload can't come before the colour is
    // stored.
    await mixColor(sample)
    await reload()
    await frame.locator('#btn-edit').tap()
    await frame.getByLabel('Custom colors').getByLabel('blue').waitFor()
  })
})

test('the panel on a tablet points at its button, and the back key closes its pages one by one', async ({
  openPage,
}) => {
  const { frame, pressBackKey } = await openSample(openPage, tablet)
  const button = frame.locator('#btn-edit')
  await button.tap()
  // middleOf gives NaN while an element has no box. NaN is not less than 2, so the poll goes on
  // until both elements can be measured.
  const distance = async () => Math.abs((await middleOf(frame.locator('.popover-arrow'))) - (await middleOf(button)))
  await expect.poll(distance).toBeLessThan(2)
  await frame.getByRole('tab', { name: 'Text' }).tap()
  await frame.getByText('Font').tap()
  await frame.getByText('Tinos').tap()
  // The elements of the array are awaited from left to right, so these are three presses in a row.
  // Two find something to close, and the third returns 0 because nothing is left.
  expect([await pressBackKey(), await pressBackKey(), await pressBackKey()]).toEqual([1, 1, 0])
  await frame.locator('#edit-popover').waitFor({ state: 'detached' })
})

test('the search runs once after typing, goes to other results, replaces text, and ends with a tap on the document', async ({
  openPage,
}) => {
  const sample = await openSample(openPage)
  const { page, frame, run } = sample
  await frame.locator('#btn-search').tap()
  await frame.locator('.search-field input').focus()
  // Runs inside the page, so that a busy machine causes no pause between the letters.
  await run('for (const letter of "abc") document.execCommand("insertText", false, letter)')
  // Requests are compared as text, so the order of the JSON keys counts. The search and replace
  // requests share this ending.
  const options = '"caseSensitive":false,"highlight":true}'
  // Three letters must lead to a single request for "abc". Further requests for "a" or "ab" would
  // make the lists differ.
  await expectRequests(sample, `search {"find":"abc",${options}`)
  await frame.getByLabel('Previous result').tap()
  await expectRequests(sample, `search {"find":"abc","forward":false,${options}`)

  await frame.locator('#idx-btn-search-settings').tap()
  await frame.getByText('Find and replace', { exact: true }).tap()
  await frame.getByLabel('Close', { exact: true }).tap()
  await frame.locator('#idx-replace-val').fill('x')
  await frame.locator('#replace-link').tap()
  await expectRequests(sample, `replace {"find":"abc","replace":"x",${options}`)
  await frame.locator('#editor_sdk').tap({ position: { x: 200, y: 500 } })
  await frame.locator('#idx-replace-val').waitFor({ state: 'detached' })

  await frame.locator('#btn-search').tap()
  await frame.locator('#idx-replace-val').waitFor()
  // Opening the search again shows the replace field, but must not search by itself. The list was
  // emptied after the replacement, so an entry found after this pause would come from closing or
  // reopening the search.
  await page.waitForTimeout(500)
  expect(await run('requests')).toEqual([])

  // If the user taps a button right after typing, no search for the typed text runs later. It would scroll to another
  // result.
  for (const [letter, button, request] of [
    ['d', '[aria-label="Next result"]', `search {"find":"d","replace":"x","forward":true,${options}`],
    ['e', '#replace-link', `replace {"find":"e","replace":"x",${options}`],
  ]) {
    // Because everything is selected first, the letter replaces the old text. The timer without a
    // delay ends the current task, so the screens can react to the input before the click.
    await run(`(async () => {
      document.querySelector('.search-field input').focus()
      document.execCommand('selectAll')
      document.execCommand('insertText', false, '${letter}')
      await new Promise(done => setTimeout(done))
      document.querySelector('${button}').click()
    })()`)
    // A search that comes late would be a second entry in the list. Without the pause, the check
    // could pass before that entry arrives.
    await page.waitForTimeout(500)
    await expectRequests(sample, request!)
  }
})

test('a panel or dialog that is closing receives no touches', async ({ openPage }) => {
  const { page, frame, run } = await openSample(openPage)
  const showMessage = () => page.evaluate('docEditor.showMessage("", "First")')
  for (const [open, selector] of [
    [() => frame.locator('#btn-settings').tap(), '.popup'],
    [() => frame.locator('#btn-edit').tap(), '.sheet-modal'],
    [showMessage, '.dialog'],
  ] as const) {
    await open()
    await stableBox(frame.locator(`${selector}.modal-in`))
    // Runs in the page, because closing takes less than half a second.
    const isTouched = await run(`(async () => {
      const closing = document.querySelector('${selector}')
      const { left, bottom } = closing.getBoundingClientRect()
      parent.JS_tryClosePopup()
      while (closing.matches('.modal-in')) await new Promise(requestAnimationFrame)
      return closing.contains(document.elementFromPoint(left + 20, bottom - 20))
    })()`)
    // The tested point lies 20 pixels inside the lower left corner, measured before the closing
    // began. The script waits frame by frame until the class modal-in is gone, then looks up the
    // topmost element at that point. The selector is in both arrays so that a failure shows which
    // case it was.
    expect([selector, isTouched]).toEqual([selector, false])
    await frame.locator(selector).waitFor({ state: 'detached' })
  }
})

test('the context menu opens only if nothing else is open', async ({ openPage }) => {
  const sample = await openSample(openPage)
  const { frame, run, pressBackKey } = sample
  const showMenu = () => run('Common.EditorApi.get().raise("zyl_onShowPopMenu", 150, 300)')
  await frame.locator('#btn-settings').tap()
  await frame.locator('.settings-popup').waitFor()
  await showMenu()
  expect(await frame.locator('#idx-context-menu-popover').count()).toBe(0)
  await pressBackKey()
  // The menu must not open while the settings are there, so they have to leave the page before the
  // second attempt.
  await frame.locator('.settings-popup').waitFor({ state: 'detached' })
  await showMenu()
  // The engine can hide the menu and show it elsewhere without a pause.
  await frame.getByText('More').waitFor()
  await run(`(editor => {
    editor.raise('zyl_onHidePopMenu')
    editor.raise('zyl_onShowPopMenu', 150, 500)
  })(Common.EditorApi.get())`)
  // The menu was first requested at a height of 300 and then at 500, so a position beyond 400
  // shows that it has moved.
  await expect.poll(async () => (await frame.getByText('More').boundingBox())?.y).toBeGreaterThan(400)
  await frame.getByText('More').tap()
  await frame.getByText('Delete').tap()
  await expectRequests(sample, 'menu delete')
})

test('lists and questions ignore swipes, and taps that began before the user could see them', async ({ openPage }) => {
  const sample = await openSample(openPage)
  const { page, frame, run } = sample
  const tapAt = await timedTaps(page)
  await run('Common.EditorApi.get().raise("zyl_onShowPopMenu", 150, 10, 20)')
  const more = middleOfBox(await stableBox(frame.getByText('More')))
  // The toolbar is 44 pixels high, and the selection ends 30 pixels below it.
  expect(more[1]).toBeGreaterThan(44 + 30)
  await frame.getByText('More').tap()
  const remove = middleOfBox(await stableBox(frame.getByText('Delete')))
  const cancel = middleOfBox(await stableBox(frame.getByText('Cancel')))
  const move = await fingersOf(page)
  // The finger slides from Cancel to Delete. This must neither choose an entry nor close the list,
  // because the next tap has to find Delete and cause exactly one request.
  await move([cancel], [remove])
  await frame.getByText('Delete').tap()
  await expectRequests(sample, 'menu delete')

  await page.evaluate('docEditor.showMessage("", "First"); docEditor.showMessage("", "Other")')
  const message = frame.locator('.dialog.modal-in')
  await message.getByText('First').waitFor()
  const button = middleOfBox(await stableBox(message.getByText('OK')))
  const time = Date.now()
  await tapAt(button, time)
  await message.getByText('Other').waitFor()
  await stableBox(message.getByText('OK'))
  // This tap is given a time 100 ms after the first one, although the second message is already
  // visible when it is sent. It acts like the second half of a quick double tap, so the message
  // must stay.
  await tapAt(button, time + 100)
  expect(await message.getByText('Other').count()).toBe(1)
  await tapAt(button, Date.now() + 2000)
  await message.waitFor({ state: 'detached' })
})

test('the colour wheel and its button are visible in landscape format and on a small phone', async ({ openPage }) => {
  const { page, frame } = await openSample(openPage, { viewport: { width: 844, height: 390 } })
  await frame.locator('#btn-edit').tap()
  await frame.getByText('Custom color', { exact: true }).tap()
  for (const size of [
    { width: 844, height: 390 },
    { width: 320, height: 568 },
  ]) {
    // The panel stays open while the size changes, so the second pass also checks that an open
    // panel adapts.
    await page.setViewportSize(size)
    for (const part of [frame.locator('.color-wheel'), frame.locator('#add-new-color')]) {
      await expect.poll(async () => bottom(await part.boundingBox())).toBeLessThanOrEqual(size.height)
    }
  }
})

test('the toolbar is hidden while the user scrolls down, and the engine is notified', async ({ openPage }) => {
  const { run } = await openSample(openPage)
  const scrollTo = (offset: number) => run(`Common.EditorApi.get().raise('zyl_onScroll', ${offset})`)
  // Pairs the offset that the engine was given with the real height of the main area. With the
  // toolbar these are 44 and 800. Without it, the main area gets all 844 pixels.
  const sizes = () => run('[Common.EditorApi.get().topOffset, document.querySelector("#id_main").clientHeight]')
  const withBar = [44, 800]
  await expect.poll(sizes).toEqual(withBar)
  await scrollTo(100)
  await expect.poll(sizes).toEqual([0, 844])
  await scrollTo(-10)
  await expect.poll(sizes).toEqual(withBar)
})

/**
 * The tests above can use these constants because their bodies run after the whole module has been
 * evaluated. Code at the top level before this point could not.
 */
const middleOfBox = ({ x, y, width, height }: Box): Finger => [x + width / 2, y + height / 2]

const right = (box: { x: number; width: number } | null | undefined) => (box ? box.x + box.width : 0)

/**
 * Unlike 0, NaN fails the comparison with the screen height, so an element without a box doesn't
 * pass as visible.
 */
const bottom = (box: { y: number; height: number } | null) => (box ? box.y + box.height : Number.NaN)
