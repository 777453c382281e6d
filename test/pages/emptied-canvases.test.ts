/*
 * Checks that text comes back after canvases have lost their pixels. The first test opens one file
 * in each kind of editor, waits until dark text is visible, empties the canvases and waits for the
 * text again. The second does the same with the font names in an open panel, which are canvases,
 * too.
 */
import { expect } from 'vitest'
import { DocumentUser, type EditorUser, PresentationUser, SheetUser } from './editor-user'
import { test } from './page-test'
import { PdfUser } from './pdf-user'

/** Returns whether the canvases of the document show text: neither nothing at all nor only black. */
function showsText(area: Element): boolean {
  let [opaque, dark] = [0, 0]
  for (const canvas of area.querySelectorAll('canvas')) {
    // getImageData throws if the width or height is 0.
    if (canvas.width * canvas.height === 0) continue
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
    for (let i = 0; i < data.length; i += 4) {
      // Pixels are four bytes each, with alpha last. Cleared ones have alpha 0, so they don't
      // count as black.
      if (data[i + 3] !== 255) continue
      opaque++
      if (data[i]! < 100) dark++
    }
  }
  // An emptied area gives 0 dark pixels and fails the first condition. A black one with 10000
  // opaque pixels gives 10000 dark ones, which isn't less than 5000, and fails the second.
  return dark > 500 && dark < opaque / 2
}

/** Does what web views do when the phone has taken back the memory of the canvases. */
function emptyCanvases(area: Element): void {
  for (const canvas of area.querySelectorAll('canvas')) {
    const context = canvas.getContext('2d')!
    // reset() clears the pixels but fires no event, so the event is sent by hand.
    context.reset()
    canvas.dispatchEvent(new Event('contextrestored'))
  }
}

test.for([
  ['text', DocumentUser, 'letter'],
  ['sheet', SheetUser, 'budget'],
  ['presentation', PresentationUser, 'talk'],
  ['PDF file', PdfUser, 'form'],
] as const)(
  'a %s is drawn again after the web view has emptied its canvases',
  async ([_kind, User, file], { openPage }) => {
    const user = new User(await openPage('about:blank')) as unknown as EditorUser<unknown>
    await user.open(file)
    const area = user.frame.locator('#editor_sdk')
    await expect.poll(() => area.evaluate(showsText)).toBe(true)
    await area.evaluate(emptyCanvases)
    await expect.poll(() => area.evaluate(showsText)).toBe(true)
  },
)

test('an open list of fonts is drawn again, too', async ({ openPage }) => {
  const user = new DocumentUser(await openPage('about:blank'))
  await user.open('letter')
  await user.openPanel('edit')
  await user.choose('Font')
  const name = user.frame.getByLabel('Courier New', { exact: true })
  const hasText = () =>
    name.evaluate(element => {
      const { width, height } = element as HTMLCanvasElement
      return (element as HTMLCanvasElement).getContext('2d')!.getImageData(0, 0, width, height).data.some(Boolean)
    })
  await expect.poll(hasText).toBe(true)
  await user.frame.locator('.modal-in').last().evaluate(emptyCanvases)
  // There is no polling here: the names must be drawn again by the time of the next call into the
  // page.
  expect(await hasText()).toBe(true)
})
