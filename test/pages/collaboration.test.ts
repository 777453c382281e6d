/*
 * Runs the editor inside a host page that passes a letter between people and logs what happens.
 * The tests wait for log entries before they act, then type, review tracked changes, view an older
 * version or compare copies. The first characters of the document serve as evidence: they differ
 * depending on whether the typed greeting is present, hidden or removed.
 */
import { expect } from 'vitest'
import { test } from './page-test'

test('a letter is passed on to another person with the text that was typed into it', async ({ openPage }) => {
  const page = await openPage('editor91/debug/collaboration.html')
  // Attached is enough, because an entry of the log needn't be visible to be found.
  const hears = (text: string) => page.locator('#log li', { hasText: text }).waitFor({ state: 'attached' })
  await hears('Ann Lee has the document')
  await page.touchscreen.tap(150, 220)
  await page.keyboard.press('Control+Home')
  await page.keyboard.type('Dear Bob, ')
  // The letter is passed on after the host has heard of the change, so the check for Bob depends
  // on edited text.
  await hears('It has changes')
  await page.locator('summary').tap()
  await page.getByText('Bob Moss').tap()
  await hears('Bob Moss has the document')
  const editor = page.frameLocator('iframe').locator('body')
  expect(await editor.evaluate('Common.EditorApi.get().zyl_getDocumentHead(9)')).toBe('Dear Bob,')
})

test('tracked changes can be reviewed and hidden, and an older version can be viewed', async ({ openPage }) => {
  const page = await openPage('editor91/debug/collaboration.html')
  const frame = page.frameLocator('iframe')
  const hears = (text: string) => page.locator('#log li', { hasText: text }).waitFor({ state: 'attached' })
  // Twelve characters tell the two states apart: "Dear Bob, Ms" with the greeting, "Ms Joan Reed"
  // without it.
  const text = () => frame.locator('body').evaluate('Common.EditorApi.get().zyl_getDocumentHead(12)')
  // Chains the taps, so each name is looked up after the tap before it has finished. The last
  // panel page that isn't inert is taken as the current one.
  const choose = (...names: readonly string[]) =>
    names.reduce<Promise<unknown>>(
      (before, name) =>
        before.then(() =>
          frame.locator('.modal-in .panel-page:not([inert])').last().getByText(name, { exact: true }).tap(),
        ),
      Promise.resolve(),
    )
  await hears('Ann Lee has the document')
  await frame.locator('#btn-coauth').tap()
  await choose('Review', 'Track changes')
  await frame.getByLabel('Close', { exact: true }).last().tap()
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  await page.touchscreen.tap(150, 220)
  await page.keyboard.press('Control+Home')
  await page.keyboard.type('Dear Bob, ')
  await expect.poll(text).toBe('Dear Bob, Ms')

  await frame.locator('#btn-coauth').tap()
  await choose('Review', 'Display mode', 'Original')
  // Here the insertion is merely hidden. After the return to markup it is found again as a change.
  await expect.poll(text).toBe('Ms Joan Reed')
  await choose('Markup', 'Back', 'Review changes')
  await frame.locator('#btn-next-change').tap()
  await frame.getByText('Inserted: Dear Bob,').waitFor()
  await frame.locator('#btn-reject-change').tap()
  await expect.poll(text).toBe('Ms Joan Reed')
  await frame.getByText('There is no change at the cursor').waitFor()
  await frame.getByLabel('Close', { exact: true }).last().tap()
  await frame.locator('.panel-page').first().waitFor({ state: 'detached' })
  // Undo brings back the rejected insertion, which the version history below then has to leave
  // out.
  await frame.locator('#btn-undo').tap()
  await expect.poll(text).toBe('Dear Bob, Ms')

  // At this zoom, the cursor is beside the view.
  await frame.locator('body').evaluate('Common.EditorApi.get().zyl_setZoom(3)')
  const place = () =>
    frame
      .locator('body')
      .evaluate('(({ scroll, places }) => ({ ...scroll, zoom: places.zoom }))(Common.EditorApi.get().page.view)')
  // Scroll position and zoom are noted before the older version replaces the view, and must be the
  // same after the return.
  const before = await place()
  await frame.locator('#btn-settings').tap()
  await choose('Version history')
  // The version from which the document was opened is shown. It lacks the latest changes.
  await expect.poll(text).toBe('Ms Joan Reed')
  await frame.locator('#editor-navbar').getByLabel('Back').tap()
  await expect.poll(text).toBe('Dear Bob, Ms')
  await expect.poll(place).toEqual(before)
  await page.keyboard.press('Control+Home')
  await page.keyboard.type('My ')
  await expect.poll(text).toBe('My Dear Bob,')
  await frame.locator('#btn-undo').tap()
  // The first undo removes "My ", the second the greeting typed before the older version was
  // viewed. So the steps from before that visit are still there.
  await frame.locator('#btn-undo').tap()
  await expect.poll(text).toBe('Ms Joan Reed')
})

test('a returned copy can be compared, and the differences can be reviewed', async ({ openPage }) => {
  const page = await openPage('editor91/debug/collaboration.html')
  const frame = page.frameLocator('iframe')
  const hears = (text: string) => page.locator('#log li', { hasText: text }).waitFor({ state: 'attached' })
  const text = () => frame.locator('body').evaluate('Common.EditorApi.get().zyl_getDocumentHead(12)')
  await hears('Ann Lee has the document')
  await page.touchscreen.tap(150, 220)
  await page.keyboard.press('Control+Home')
  await page.keyboard.type('Dear Bob, ')
  await expect.poll(text).toBe('Dear Bob, Ms')
  await page.locator('summary').tap()
  // The copy lacks the greeting typed above, so the comparison reports it as deleted, and
  // accepting that change removes it.
  await page.locator('#copies').selectOption('Letter')
  await page.getByText('Compare with').tap()
  // A second tap folds the host's controls up again before the editor is used.
  await page.locator('summary').tap()
  await frame.locator('#btn-coauth').tap()
  for (const name of ['Review', 'Review changes']) {
    await frame.locator('.modal-in .panel-page:not([inert])').last().getByText(name, { exact: true }).tap()
  }
  await frame.locator('#btn-next-change').tap()
  await frame.getByText('Deleted: Dear Bob,').waitFor()
  await frame.locator('#btn-accept-change').tap()
  await expect.poll(text).toBe('Ms Joan Reed')
})
