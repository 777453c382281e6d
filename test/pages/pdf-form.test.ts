/*
 * Fills in PDF forms by tapping fields and typing, and reads the values back from the editor's
 * document. A field's name leads to its object, whose middle is mapped to a point on the screen;
 * tapping, filling and checking positions all build on this. Two tests use a prepared form, while
 * the others build a small file with pdf-lib and open its bytes. Values and messages follow an
 * entry with a delay, so the tests wait for them before going on.
 */
import { PDFDocument, PDFName } from '@cantoo/pdf-lib'
import { expect } from 'vitest'
import type { Point } from './editor-user'
import { stableBox, test } from './page-test'
import { PdfUser } from './pdf-user'

/** A user who fills in a form. */
class FormFiller extends PdfUser {
  /** Returns the middle of a field, in pixels of the page. */
  async fieldAt(name: string): Promise<Point> {
    const [x, y] = await this.ask((editor, fieldName) => {
      const { document, viewer } = editor
      // Not every object in the list has a `fullName`, so this is tested first. An unknown name
      // makes the next line throw.
      const field = document.objectsOf('fields').find(object => 'fullName' in object && object.fullName === fieldName)!
      const { left, top, right, bottom } = field.bounds
      // The transform must be that of the field's own page. The middle is computed in page units
      // first: edges at 50 and 250 give 150.
      const { pointsToScreen } = viewer.getPageTransforms(field.page!.index)!
      const [across, down] = [(left + right) / 2, (top + bottom) / 2]
      return [pointsToScreen.mapX(across, down), pointsToScreen.mapY(across, down)] as const
    }, name)
    // The mapped point is relative to the main view, while taps count from the corner of the page.
    const area = await stableBox(this.frame.locator('#id_main_view'))
    return [area.x + x, area.y + y]
  }

  /** Taps the middle of a field, or a point that is `right` pixels to the right of the middle. */
  async tap(name: string, right = 0): Promise<void> {
    const [x, y] = await this.fieldAt(name)
    await this.page.touchscreen.tap(x + right, y)
  }

  /**
   * Taps a field and types into it. Keys pressed before the editor has switched to text input
   * would be lost, so the input kind is awaited in between.
   */
  async fill(name: string, text: string): Promise<void> {
    await this.tap(name)
    await expect.poll(() => this.ask(editor => editor.input.inputKind())).toMatch(/text|plain/)
    await this.page.keyboard.type(text)
  }

  /**
   * Returns the value that the document holds for a field, or false if the field has no
   * `fieldData`.
   */
  value(name: string): Promise<unknown> {
    return this.ask((editor, fieldName) => {
      const fields = editor.document.objectsOf('fields')
      const field = fields.find(object => 'fullName' in object && object.fullName === fieldName)!
      return 'fieldData' in field && (field.fieldData as { readonly value?: string }).value
    }, name)
  }
}

test('a form can be filled in with text, lists and check boxes, its sums are updated, and a rejected entry is explained', async ({
  openPage,
}) => {
  const user = new FormFiller(await openPage('about:blank'))
  await user.open('form')
  const { frame } = user
  await user.fill('name', 'Anna Berg')
  await user.fill('code', '4711')
  await user.fill('price', '99999')
  // Going to another field ends the entry of the price, and only then is 99999 checked against the
  // upper limit of 10000.
  await user.tap('size')
  await frame.getByText('The value must be from 0 to 10000').waitFor()
  await frame.getByText('Large', { exact: true }).tap()
  await expect.poll(() => user.value('size')).toBe('Large')
  await user.panelIsClosed()

  // This form only accepts a point as the decimal separator.
  await user.fill('price', '40,0')
  await frame.getByText('The entry does not fit the format of price').waitFor()
  await user.fill('count', '3')
  // The finger is beside the small box.
  await user.tap('gift', -12)
  // The sum is calculated after the tap. Once it has arrived, the other values can be read without
  // polling.
  await expect.poll(() => user.value('total')).toBe('1080')
  const values = await Promise.all(['name', 'code', 'gift'].map(name => user.value(name)))
  expect(values).toEqual(['Anna Berg', '4711', 'Yes'])
  // Two presses are enough to take the sum from 1080 back to 0.
  await frame.locator('#btn-undo').tap()
  await frame.locator('#btn-undo').tap()
  await expect.poll(() => user.value('total')).toBe('0')
})

test('a filled-in form can be saved if the connection is lost before any screen was loaded', async ({
  openPage,
  pageErrors,
}) => {
  const user = new FormFiller(await openPage('about:blank'))
  const { page } = user
  let isLost = false
  // Must be set before the file is opened. The first request for a screen sets `isLost`, and from
  // then on it and all later requests for parts fail, while earlier ones go through.
  await page.route('**/parts/**', route => {
    isLost ||= /screens/.test(route.request().url())
    return isLost ? route.abort() : route.continue()
  })
  await user.open('form')
  // Without this wait, the form could be filled in while the connection still worked.
  await expect.poll(() => isLost).toBe(true)
  await user.fill('name', 'Anna Berg')
  const saved = await user.saveToQuit()
  // Opening the saved file needs the connection again.
  await page.unrouteAll()
  await user.open(saved)
  expect(await user.value('name')).toBe('Anna Berg')
  // `splice` also empties the list. Otherwise the fixture would fail the test for the one error
  // that is expected here.
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('screens')])
})

test('a field near the bottom of the screen stays visible when the keyboard opens, which stays there after undo', async ({
  openPage,
}) => {
  const file = await PDFDocument.create()
  const field = file.getForm().createTextField('place')
  // PDF coordinates start at the lower edge, so y = 60 is near the bottom of the page.
  field.addToPage(file.addPage([595, 842]), { x: 50, y: 60, width: 200, height: 24 })
  const user = new FormFiller(await openPage('about:blank'))
  await user.open(Buffer.from(await file.save()))
  await user.tap('place')
  await expect.poll(() => user.ask(editor => editor.input.inputKind())).toBe('text')
  // The smaller viewport plays the part of the opened keyboard, which leaves 480 of the 844
  // pixels.
  await user.page.setViewportSize({ width: 390, height: 480 })
  await expect.poll(async () => (await user.fieldAt('place'))[1]).toBeLessThan(480)

  // Undo neither closes the keyboard nor opens one that the user has closed.
  await user.page.keyboard.type('Oslo')
  const input = user.frame.locator('#area_id')
  // The title records a loss of focus for good, even if the focus returns at once. It must still
  // be missing at the end.
  await input.evaluate(area => area.addEventListener('blur', () => area.setAttribute('title', 'left')))
  await user.frame.locator('#btn-undo').tap()
  await user.page.keyboard.type('Rome')
  // Nine characters would be enough to show 'OsloRome', so 'Rome' alone proves that the first word
  // was undone.
  await expect.poll(() => user.ask(editor => editor.input.textAroundCaret(9).before)).toBe('Rome')
  expect(await input.getAttribute('title')).toBeNull()

  // Returns the middle of the caret's height on the screen. Without a transform, the coordinates
  // are used as they are.
  const caret = await user.ask(({ viewer }) => {
    const { rect, transform } = viewer.caret!
    const [x, y] = [rect.x, rect.y + rect.height / 2]
    return viewer.toScreen({
      x: transform?.mapX(x, y) ?? x,
      y: transform?.mapY(x, y) ?? y,
      page: rect.page,
    })
  })
  const area = await stableBox(user.frame.locator('#id_main_view'))
  await user.page.touchscreen.tap(area.x + caret.x, area.y + caret.y)
  await user.frame.getByRole('button', { name: 'Paste', exact: true }).waitFor()
})

test('a button leads to an area of a page, which fills the width of the screen', async ({ openPage }) => {
  const file = await PDFDocument.create()
  const page = file.addPage([595, 842])
  const button = file.getForm().createButton('go')
  button.addToPage('Go', page, { x: 50, y: 780, width: 120, height: 30 })
  // The numbers after `FitR` are the left, bottom, right and top edges. The area is 200 units
  // wide, so filling 390 pixels takes a scale of 1.95.
  const action = { S: 'GoTo', D: [page.ref, PDFName.of('FitR'), 300, 400, 500, 450] }
  button.acroField.getWidgets()[0]!.dict.set(PDFName.of('A'), file.context.obj(action))
  const user = new FormFiller(await openPage('about:blank'))
  await user.open(Buffer.from(await file.save()))
  await user.tap('go')
  const edges = () =>
    user.ask(({ viewer }) => {
      const { pointsToScreen } = viewer.getPageTransforms(0)!
      return [300, 500].map(x => pointsToScreen.mapX(x, 0))
    })
  // A precision of -1 allows a difference of less than 5 pixels at either edge.
  await expect.poll(edges).toEqual([expect.closeTo(0, -1), expect.closeTo(390, -1)])
})
