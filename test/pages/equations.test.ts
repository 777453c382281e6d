/*
 * Edits equations by touch and keyboard and checks the result in three ways: by the pixels of the
 * canvas, by the linear text of the equations in the document, and by the bytes of the whole
 * document. The pixels or bytes are taken before the first edit, so that undo can be held against
 * them. Tests that save open the result in a second page, which shows that the change is in the
 * file and not just in the open editor.
 */
import { expect } from 'vitest'
import { DocumentUser } from './editor-user'
import { stableBox, test, textIsStable } from './page-test'

test('part of an equation can be tapped, typed into, selected and deleted, and undo restores everything', async ({
  openPage,
}) => {
  const page = await openPage('editor91/debug/equations.html')
  await textIsStable(page)
  // The data URL covers the whole canvas, so two pictures are equal only if everything is drawn
  // alike, not just the equation.
  const picture = () => page.evaluate(() => document.querySelector('canvas')!.toDataURL())
  const before = await picture()
  const caretHeight = async () => (await stableBox(page.locator('#caret'))).y
  const atStart = await caretHeight()

  // Taps the denominator of the first fraction.
  await page.touchscreen.tap(210, 309)
  await expect.poll(caretHeight).not.toBe(atStart)
  const below = await caretHeight()
  // The numerator is above the denominator, so the caret's y gets smaller, and the way down must
  // lead back to exactly the same height.
  await page.keyboard.press('ArrowUp')
  await expect.poll(caretHeight).toBeLessThan(below)
  await page.keyboard.press('ArrowDown')
  await expect.poll(caretHeight).toBe(below)

  await page.keyboard.type('+7')
  await expect.poll(picture).not.toBe(before)
  const typed = await picture()
  // Two steps to the left select the two characters of "+7", which Backspace then deletes
  // together.
  await page.keyboard.press('Shift+ArrowLeft')
  await page.keyboard.press('Shift+ArrowLeft')
  await expect.poll(() => page.evaluate(() => document.getElementById('start')!.hidden)).toBe(false)
  await page.keyboard.press('Backspace')
  await expect.poll(picture).not.toBe(typed)
  await page.keyboard.press('Home')
  await page.keyboard.press('Home')
  await page.keyboard.press('Enter')
  // The two typed characters, the deletion and Enter make four steps if each counts as one. Six
  // clicks leave some over, and these must change nothing.
  for (let steps = 0; steps < 6; steps++) await page.click('#undo')
  await expect.poll(picture).toBe(before)
})

test('a denominator in a document can be changed and undone, and a saved change is there after reopening', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('formulas')
  const atStart = await user.bytes()
  /** Returns the equations of the document as linear text. */
  const formulasOf = (reader: DocumentUser) =>
    reader.ask(({ document }) => {
      // Elements without content are skipped, and so are items without toLinearText, since flatMap
      // drops the empty array. What remains are the equations in document order.
      const items = document.content.flatMap(element => ('content' in element ? element.content : []))
      return (items as readonly { toLinearText?(): string }[]).flatMap(item => item.toLinearText?.() ?? [])
    })
  const [inText, displayed = '', ...others] = await formulasOf(user)
  // A sum in a denominator needs brackets in linear text: an equation that ends in "/2a" ends in
  // "/(2a+7)" after "+7" is typed. If the text didn't end in "2a", replace would return it
  // unchanged and the comparison would fail.
  const withDenominator = (text: string) => displayed.replace(/2a$/, `(${text})`)

  await user.page.touchscreen.tap(195, 131)
  await user.page.keyboard.press('End')
  await user.page.keyboard.type('+7')
  expect(await formulasOf(user)).toEqual([inText, withDenominator('2a+7'), ...others])
  await user.pressAll('undo')
  // Comparing first and checking the boolean keeps a failure from printing two whole documents.
  expect((await user.bytes()) === atStart).toBe(true)

  // Nothing is tapped again, so this also shows that undo has left the caret at the end of the
  // denominator.
  await user.page.keyboard.type('+b')
  const saved = await user.saveToQuit()
  const reader = new DocumentUser(await openPage('about:blank'))
  await reader.open(saved)
  expect(await formulasOf(reader)).toEqual([inText, withDenominator('2a+b'), ...others])
})

test('a new equation is built up while it is typed, can be turned into text and back, and is saved', async ({
  openPage,
}) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('invitation')
  const atStart = await user.bytes()
  const equation = (reader: DocumentUser) =>
    reader.ask(({ document }) => {
      // Unlike formulasOf above, this keeps an item without toLinearText as undefined, so an
      // unexpected item makes the comparison fail.
      const items = document.paragraphs.flatMap(({ content }) => content).filter(item => item.hasOwnText)
      return (items as readonly { toLinearText?(): string }[]).map(item => item.toLinearText?.())
    })

  await user.openPanel('add', 'Other')
  await user.choose('Equation', 'New equation')
  await user.panelIsClosed()
  // One empty string means that there is one equation and that it has no content yet.
  await expect.poll(() => equation(user)).toEqual([''])
  // The keyboard opens after the panel has closed.
  await expect.poll(() => user.frame.locator('textarea:focus').count()).toBe(1)
  // Typing replaces "+-" by "±" and "\sqrt" by "√". The space at the end finishes the fraction and
  // doesn't become part of the formula.
  await user.page.keyboard.type('x=(-b+-\\sqrt(b^2-4ac))/2a ')
  const formula = 'x=(-b±√(b^2-4ac))/2a'
  expect(await equation(user)).toEqual([formula])
  const isText = () => user.ask(editor => editor.zyl_getEquation()?.isText)
  expect(await isText()).toBe(false)

  await user.openPanel('edit', 'Equation')
  await user.choose('Turn into text')
  await expect.poll(isText).toBe(true)
  await user.choose('Build up')
  await expect.poll(isText).toBe(false)
  await user.closePanel()

  const saved = await user.saveToQuit()
  const reader = new DocumentUser(await openPage('about:blank'))
  await reader.open(saved)
  expect(await equation(reader)).toEqual([formula])
  // The first editor is still open after saving. Its undo must go back over both conversions, the
  // typing and the insertion.
  await user.pressAll('undo')
  expect((await user.bytes()) === atStart).toBe(true)
})

test('a system of equations is filled in with Enter alone, and its rows can be moved apart', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('invitation')
  const equation = () =>
    user.ask(({ document }) => {
      const items = document.paragraphs.flatMap(({ content }) => content).filter(item => item.hasOwnText)
      const [found] = items as readonly { toLinearText?(): string; root?: { height: number } }[]
      return { text: found?.toLinearText?.(), height: found?.root?.height ?? 0 }
    })
  await user.openPanel('add', 'Other')
  await user.choose('Equation', 'System of equations')
  await user.panelIsClosed()
  await expect.poll(() => user.frame.locator('textarea:focus').count()).toBe(1)
  await user.page.keyboard.type('x+y=1')
  // Enter has to move the caret to the second row by itself, as no tap follows. In the linear
  // text, "@" separates the rows.
  await user.page.keyboard.press('Enter')
  await user.page.keyboard.type('x-y=3')
  const { text, height } = await equation()
  expect(text).toBe('{█(x+y=1@x-y=3)┤ ')

  await user.openPanel('edit', 'Equation')
  const spacing = user.frame.locator('li', { hasText: 'Row spacing' })
  await spacing.getByRole('button').last().click()
  await expect.poll(() => spacing.locator('output').textContent()).toBe('1.5')
  expect((await equation()).height).toBeGreaterThan(height)
  await user.closePanel()
  // The spacing must be a single step: one undo brings back the exact height, with both rows still
  // filled in.
  await user.page.keyboard.press('Control+z')
  await expect.poll(async () => (await equation()).height).toBe(height)
})
