/*
 * Writes, answers, resolves and deletes comments as people who share a document on a host page. A
 * helper class combines the gestures and waits: a long press opens the menu, an item leads to a
 * panel, and writing ends when its screen has gone. Its methods rely on the document being open,
 * so `has` comes first in the tests that use the host page. Other tests check comments in
 * read-only mode and changes of the sharing settings.
 */
import type { FrameLocator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { DocumentUser } from './editor-user'
import { fingersOf } from './fingers'
import { stableBox, test, textIsStable } from './page-test'

/** Time in ms for which a finger rests to select what is below it. */
const LONG_PRESS = 900

/** A user who works on a document with others. */
class Colleague {
  readonly page: Page
  readonly frame: FrameLocator

  constructor(page: Page) {
    this.page = page
    this.frame = page.frameLocator('iframe')
  }

  async has(document: string): Promise<void> {
    const { page } = this
    const list = page.locator('#documents')
    await this.hears('Ann Lee has the document')
    // The host starts with this document, so nothing has to be selected.
    if (document === 'Letter') return textIsStable(page)
    // The log already has the same entry for the first document. Without clearing it, the wait
    // below would end at once, before the new document is there.
    await page.locator('#log').evaluate(log => log.replaceChildren())
    await page.locator('summary').tap()
    await list.selectOption(document)
    await page.locator('summary').tap()
    await this.hears('Ann Lee has the document')
    await textIsStable(page)
  }

  hears(text: string): Promise<void> {
    return this.page.locator('#log li', { hasText: text }).waitFor({ state: 'attached' })
  }

  async passOnTo(name: string): Promise<void> {
    await this.page.locator('summary').tap()
    await this.page.getByText(name, { exact: true }).tap()
    await this.hears(`${name} has the document`)
    await this.page.locator('summary').tap()
    await textIsStable(this.page)
  }

  async hold(x: number, y: number): Promise<void> {
    const fingers = await fingersOf(this.page)
    // Start and end are the same point and there are no steps, so the finger rests without moving
    // and the gesture doesn't become a scroll.
    await fingers([[x, y]], [[x, y]], { rest: LONG_PRESS, steps: 0 })
  }

  /** Holds a finger on the first word of a text. */
  async holdFirstWord(): Promise<void> {
    // Relies on the cursor standing before the first word. With a cursor at x 50, y 100 and a
    // height of 20, the finger goes to 58, 110, which is inside the word.
    const { x, y, height } = await stableBox(this.frame.locator('#id_target_cursor'))
    await this.hold(x + 8, y + height / 2)
  }

  /** Chooses an item of the menu at the finger, or of the list behind its item "More". */
  async chooseFromMenu(name: string): Promise<void> {
    const menu = this.frame.locator('.pop-menu')
    await menu.waitFor()
    const item = menu.getByText(name, { exact: true })
    // `count` doesn't wait, so the menu must be there first. Otherwise an item that is still to
    // appear would be searched for behind "More".
    if ((await item.count()) > 0) return item.tap()
    await menu.getByText('More', { exact: true }).tap()
    await this.choose(name)
  }

  /** Taps an item of the topmost panel or dialog, by its text or label. */
  choose(name: string): Promise<void> {
    // The menu at the finger is left out, as it could otherwise be taken for the topmost panel.
    const top = this.frame.locator('.modal-in:not(.pop-menu)').last()
    return top
      .getByText(name, { exact: true })
      .or(top.getByLabel(name, { exact: true }))
      .last()
      .tap()
  }

  async write(text: string): Promise<void> {
    await this.frame.locator('.comment-writing textarea').fill(text)
    await this.choose('Done')
    // Waiting for the screen to go keeps the next tap from landing on it while it closes.
    await this.frame.locator('.comment-writing').waitFor({ state: 'detached' })
  }

  /** Undoes everything, and returns the number of steps. */
  undoAll(): Promise<number> {
    return this.frame.locator('#btn-undo').evaluate(async (button: HTMLButtonElement) => {
      let steps = 0
      for (; !button.disabled; steps++) {
        button.click()
        // Two frames give the button time to become disabled after the last step. Without the
        // pause, the loop could click and count once too often.
        for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame)
      }
      return steps
    })
  }
}

test('one person comments on a word, another replies and resolves the comment', async ({ openPage }) => {
  const user = new Colleague(await openPage('editor91/debug/collaboration.html'))
  const { frame } = user
  const shown = frame.locator('.view-comment-sheet')
  await user.has('Letter')
  await user.holdFirstWord()
  await user.chooseFromMenu('Add comment')
  await user.write('Is she a doctor?')
  await shown.getByText('Is she a doctor?').waitFor()

  await user.passOnTo('Bob Moss')
  await user.holdFirstWord()
  await user.chooseFromMenu('View comment')
  await user.choose('Add reply')
  await frame.locator('.comment-writing textarea').fill('No.')
  // The screen for the next reply can be opened while that of the last one is still closing.
  const nextReply = await frame.locator('body').evaluate(async body => {
    const frameDrawn = () => new Promise(requestAnimationFrame)
    body.querySelector<HTMLElement>('#reply-done')!.click()
    // One frame after the click the old screen may still be closing. Running both clicks inside
    // the page keeps the gap this short, which separate taps from outside couldn't promise.
    await frameDrawn()
    const buttons = [...body.querySelectorAll<HTMLElement>('.view-comment-sheet button')]
    buttons.find(({ textContent }) => textContent === 'Add reply')!.click()
    await frameDrawn()
    return body.querySelector<HTMLTextAreaElement>('.comment-writing textarea')!.value
  })
  // The new field must not take over "No." from the screen before.
  expect(nextReply).toBe('')
  await user.choose('Cancel')
  await frame.locator('.comment-writing').waitFor({ state: 'detached' })
  await shown.getByText('No.').waitFor()
  await user.choose('Resolve')
  await shown.waitFor({ state: 'detached' })

  await frame.locator('#btn-coauth').tap()
  await user.choose('Comments')
  await user.choose('Reopen')
  await user.choose('More about this reply')
  await user.choose('Delete reply')
  await user.choose('OK')
  await frame.getByText('No.').waitFor({ state: 'detached' })
  await user.choose('More about this comment')
  await user.choose('Delete comment')
  await user.choose('OK')
  await frame.getByText('There are no comments').waitFor()
  await user.choose('Close')
  // Five steps belong to Bob: the reply, resolving, reopening, deleting the reply and deleting the
  // comment. Adding the comment came before the document was passed on and isn't among them, so
  // the comment is there again below.
  expect(await user.undoAll()).toBe(5)
  await frame.locator('#btn-coauth').tap()
  await user.choose('Comments')
  await frame.getByText('Is she a doctor?').waitFor()
})

test('an app without comments still shows those of a file, in read-only mode', async ({ openPage }) => {
  const reader = new DocumentUser(await openPage('about:blank'))
  await reader.open('contract')
  const { frame, page } = reader
  const user = new Colleague(page)
  await reader.hold([200, 236])
  await user.chooseFromMenu('View comment')
  await frame.locator('.view-comment-sheet').getByText('Could half of it be paid before?').waitFor()
  // Without buttons there is no way to reply, resolve or delete from this sheet.
  expect(await frame.locator('.view-comment-sheet button').count()).toBe(0)
})

for (const document of ['Budget', 'Talk']) {
  test(`a comment in ${document} is written, found, and gone after undo`, async ({ openPage }) => {
    const user = new Colleague(await openPage('editor91/debug/collaboration.html'))
    const { frame } = user
    await user.has(document)
    // The same point serves both documents, so it has to hit something in each that can be
    // commented on.
    await user.hold(60, 280)
    await user.chooseFromMenu('Add comment')
    await user.write('Why?')
    const shown = frame.locator('.view-comment-sheet')
    await shown.getByText('Why?').waitFor()
    // Taps near the top edge, above the sheet, which closes it.
    await frame.locator('.sheet-backdrop').tap({ position: { x: 200, y: 10 } })
    await shown.waitFor({ state: 'detached' })
    await frame.locator('#btn-coauth').tap()
    await user.choose('Comments')
    await frame.locator('.comment-list').getByText('Why?').waitFor()
    expect(await user.undoAll()).toBe(1)
    await frame.getByText('Why?').waitFor({ state: 'detached' })
  })
}

test("only the host's own sharing page can change who may open the document", async ({ openPage }) => {
  const page = await openPage('editor91/debug/collaboration.html')
  const user = new Colleague(page)
  const { frame } = user
  await user.has('Letter')
  const body = frame.locator('body')
  // The listener is set inside the editor's frame before the panel opens, so that every update
  // during the test is recorded in `heard`.
  await body.evaluate(
    `globalThis.heard = []; Common.Notifications.on('collaboration:sharingupdate', given => heard.push(given))`,
  )
  await frame.locator('#btn-coauth').tap()
  await user.choose('Sharing settings')
  const people = frame.frameLocator('.sharing-placeholder iframe')
  await people.getByText('Whoever has the link').waitFor()
  await page.evaluate(() => {
    const message = { Referer: 'hollowmere', needUpdate: true, sharingSettings: 'none' }
    // Sent by the outer page, not by the sharing page in the inner frame, so the editor has to
    // ignore it despite its form.
    window.frames[0]!.postMessage(JSON.stringify(message), '*')
  })
  await people.getByText('Whoever has the link').tap()
  await people.getByText('Done').tap()
  await frame.locator('.sharing-placeholder').waitFor({ state: 'detached' })
  // One update was heard although two messages were sent: the one that followed "Done" counts.
  expect(await body.evaluate('heard.length')).toBe(1)
  expect(await body.evaluate('heard[0].length')).toBe(3)
})
