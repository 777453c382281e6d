/*
 * Inserts shapes into freshly opened files of four kinds without tapping the document first, and
 * checks that keys reach the right place. `insertShape` does the common part and returns only when
 * the focus has moved, because keys typed earlier would go elsewhere.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { DocumentUser, PresentationUser, SheetUser } from './editor-user'
import { test } from './page-test'
import { PdfUser } from './pdf-user'

/**
 * All four users share one page, so a file has to be dealt with before the next user opens
 * another.
 */
const usersOf = (page: Page) =>
  [
    [new DocumentUser(page), 'letter'],
    [new SheetUser(page), 'budget'],
    [new PresentationUser(page), 'talk'],
    [new PdfUser(page), 'guide'],
  ] as const

type User = ReturnType<typeof usersOf>[number][0]

/**
 * Inserts a shape with the panel, and waits until the document has the focus with this kind of keyboard. Returns the
 * text area that receives the keys.
 */
async function insertShape(user: User, name: string, keyboard: 'text' | 'none') {
  await user.openPanel('add', 'Shape')
  await user.choose(name)
  await user.panelIsClosed()
  const area = user.frame.getByLabel('Document', { exact: true })
  // Gives `false` until the area has the focus, then its `inputmode`. With `none`, browsers show
  // no virtual keyboard.
  await expect
    .poll(() => area.evaluate(element => element === document.activeElement && element.getAttribute('inputmode')))
    .toBe(keyboard)
  return area
}

test('a new text box can be typed into at once, although the document was never tapped', async ({ openPage }) => {
  const page = await openPage('about:blank')
  for (const [user, file] of usersOf(page)) {
    await user.open(file)
    const area = await insertShape(user, 'Text box', 'text')
    await page.keyboard.type('Note')
    expect((await area.inputValue()).trim()).toBe('Note')
  }
})

test('keys also reach a new shape if the document was never tapped, and no keyboard opens', async ({ openPage }) => {
  const page = await openPage('about:blank')
  for (const [user, file] of usersOf(page)) {
    await user.open(file)
    await insertShape(user, 'Rectangle', 'none')
    const undo = user.frame.getByRole('button', { name: 'Undo' })
    // The insertion has to be undoable before the key is pressed. The button then turns off only
    // if the key arrived and there was nothing else to undo.
    await expect.poll(() => undo.isEnabled()).toBe(true)
    await page.keyboard.press('Control+z')
    await expect.poll(() => undo.isEnabled()).toBe(false)
  }
})
