import { expect } from 'vitest'
import { DocumentUser, type Point } from './editor-user'
import { awaitedLater, test } from './page-test'

const title =
  'a report can get a table, a photo and a drawing, and undo and redo restore the original and the changed file'

/** The test uses only what users have: touches, a keyboard and the choices on the screen. */
test(title, async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  const { page, frame } = user
  // While the clock stands still, two taps close to each other are a double tap.
  await page.clock.setFixedTime('2026-05-04T09:00:00Z')
  await user.open('report')
  const atStart = await user.bytes()

  const tap = (...[x, y]: Point) => page.touchscreen.tap(x, y)
  const addOther = async (...choices: string[]) => {
    await user.openPanel('add', 'Other')
    await user.choose(...choices)
    await user.panelIsClosed()
  }

  // Types a heading, a list and a table without another tap on the text.
  await tap(140, 112)
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Summary')
  await user.openPanel('edit', 'Paragraph')
  await user.choose('Style', 'Heading 2')
  await user.closePanel()
  await page.keyboard.press('Enter')
  await page.keyboard.type('Boats')
  await user.openPanel('edit', 'Text')
  await user.choose('Bullets', '•')
  await user.closePanel()
  for (const key of ['Enter', 'Enter']) await page.keyboard.press(key)
  await user.openPanel('add', 'Table')
  await user.choose('Insert table')
  await user.panelIsClosed()
  await page.keyboard.type('Rowing')
  await user.hold([90, 147], [195, 147])
  await user.choose('More')
  await user.choose('Merge cells')
  await frame.locator('.actions-modal').waitFor({ state: 'detached' })

  // Adds a photo with text around it.
  await tap(200, 190)
  const photo = await page.screenshot({ clip: { x: 60, y: 100, width: 100, height: 70 } })
  const chooser = awaitedLater(page.waitForEvent('filechooser'))
  await user.openPanel('add', 'Picture')
  await user.choose('Picture from library')
  await (await chooser).setFiles({ name: 'photo.png', mimeType: 'image/png', buffer: photo })
  await user.panelIsClosed()
  await user.openPanel('edit')
  await user.choose('Wrap', 'Square')
  await user.closePanel()

  await addOther('Page number', 'Bottom center')

  // Adds a footnote, and a table of contents that is updated after another heading was added.
  await tap(300, 300)
  await addOther('Footnote')
  await page.keyboard.type('Only in dry weather.')
  await tap(62, 112)
  await page.keyboard.press('Home')
  await user.openPanel('add', 'Other')
  await user.choose('Table of contents')
  await frame.getByLabel('With page numbers').tap()
  await user.panelIsClosed()
  await tap(110, 118)
  await user.openPanel('edit', 'Paragraph')
  await user.choose('Style', 'Heading 1')
  await user.closePanel()
  await tap(200, 109)
  await user.openPanel('edit', 'Contents')
  await user.choose('Update all')
  await user.closePanel()

  await addOther('Draw by hand')
  await user.drag([100, 400], [150, 450], [250, 420])
  await frame.getByText('Done').tap()

  await frame.locator('#btn-search').tap()
  await frame.getByLabel('Search settings').tap()
  await user.choose('Find and replace all')
  await user.closePanel()
  await frame.getByRole('textbox', { name: 'Search' }).fill('harbour')
  await frame.getByRole('textbox', { name: 'Replace' }).fill('port')
  await frame.getByText('Replace all').tap()
  await frame.getByLabel('Close search').tap()

  const atEnd = await user.bytes()
  // One step for each action.
  const steps = 21
  expect(await user.pressAll('undo')).toBe(steps)
  expect((await user.bytes()) === atStart).toBe(true)
  expect(await user.pressAll('redo')).toBe(steps)
  expect((await user.bytes()) === atEnd).toBe(true)
})
