/*
 * Checks how the PDF page gets from a requested address to a usable document: loading, passwords,
 * form fields and their scripts, searching, and ways in which opening or closing can go wrong.
 * Tests open the document through `openFile`, or through `openPdf` where something must be set up
 * before the page loads. The simulated app records its calls in the page; `waitForCall` searches
 * them, and `takeCalls` empties the list. A wait after `takeCalls` therefore needs a new call, and
 * a file must be taken after the call that ends its saving.
 */
import { readFileSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import { PDFDocument, PDFName, PDFString } from '@cantoo/pdf-lib'
import { expect, inject } from 'vitest'
import { checkInOtherProgram, pdfFile } from './pdf-file'
import { beginText, drawStroke, openPdf, startEditing, takeCalls, tap, waitForCall } from './pdf-page-app'
import { test } from './pdf-page-test'

test('a field shows the text that was entered, even with characters that its font lacks', async ({
  openFile,
  openPage,
}) => {
  // With more than one annotation, the library stacks them so high that they cover the menu, which this test uses.
  const page = await openFile(pdfFile([{ note: '', hasField: true }]))
  await waitForCall(page, 'docloaded')
  await page.locator('.textWidgetAnnotation input').fill('张三')
  await page.getByLabel('More').tap()
  await tap(page, 'printFile')
  await waitForCall(page, 'menuclick')
  const { file } = await takeCalls(page)
  await checkInOtherProgram(openPage, file, { page: 1 }, find => {
    const [left, top, right, bottom] = find((red, green) => red > 200 && green < 140)!
    // A precision of 1.5 digits allows a difference of 0.0158, about 9 points of the width 595 and
    // 13 of the height 842. The expected left edge is 62 / 595 = 0.104.
    expect([left, (top + bottom) / 2]).toEqual([expect.closeTo(62 / 595, 1.5), expect.closeTo(167 / 842, 1.5)])
    // The width of the characters depends on the fonts of the machine.
    expect(right - left).toBeGreaterThan(0.02)
  })
})

test('a form that asks other programs to draw its fields shows all letters there', async ({ openFile }) => {
  const file = await PDFDocument.create()
  const [form, paper] = [file.getForm(), file.addPage([595, 842])]
  for (const [row, name] of ['name', 'city'].entries())
    form.createTextField(name).addToPage(paper, { x: 60, y: 600 - 50 * row, width: 200, height: 30 })
  form.acroForm.dict.set(PDFName.of('NeedAppearances'), file.context.obj(true))
  const page = await openFile(Buffer.from(await file.save({ useObjectStreams: false })))
  await waitForCall(page, 'docloaded')
  for (const [row, text] of ['Łucja', 'Berlin'].entries())
    await page.locator('.textWidgetAnnotation input').nth(row).fill(text)
  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
  const saved = await PDFDocument.load((await takeCalls(page)).file)
  const fields = saved.getForm().getFields()
  // While NeedAppearances is set, a PDF reader may draw the fields itself instead of using the
  // saved appearances. So the flag must be gone, and both fields must carry an appearance;
  // `expect.anything()` rejects the undefined of a missing one.
  expect(saved.getForm().acroForm.dict.has(PDFName.of('NeedAppearances'))).toBe(false)
  expect(fields.map(({ acroField }) => acroField.getWidgets()[0]!.getAppearances()?.normal)).toEqual([
    expect.anything(),
    expect.anything(),
  ])
})

test('a form with a chosen radio button only counts as changed after another one is chosen', async ({ openFile }) => {
  const file = await PDFDocument.create()
  const [group, paper] = [file.getForm().createRadioGroup('person'), file.addPage([595, 842])]
  for (const [index, name] of ['tenant', 'owner'].entries()) {
    group.addOptionToPage(name, paper, { x: 60 + 100 * index, y: 600, width: 30, height: 30 })
  }
  group.select('tenant')
  const page = await openFile(Buffer.from(await file.save()))
  await waitForCall(page, 'docloaded')
  const choices = page.locator('.radioButton input')
  await choices.nth(1).waitFor()
  // The absence of a call cannot be waited for, so the page gets 100 ms in which a wrong
  // docChanged could arrive. The list is emptied next, so the last wait needs a call caused by the
  // second button.
  await page.waitForTimeout(100)
  expect((await takeCalls(page)).calls).not.toContain('docChanged')
  await choices.nth(1).tap()
  await waitForCall(page, 'docChanged')
})

test('a script can ask a question in a dialog of the page, and continues with the answer', async ({ openFile }) => {
  const script = `
    var field = this.getField("field 0");
    field.value = "I am ";
    field.value += app.response("Your name?", "", "Ann");`
  const page = await openFile(pdfFile([{ note: '', hasField: true }], script))
  await waitForCall(page, 'docloaded')
  await page.getByLabel('More').tap()
  await tap(page, 'formScripts')
  await page.getByLabel('Your name?').fill('Eve')
  // The script has already assigned a value when the dialog opens, but the field stays empty until
  // the answer lets the script finish.
  expect(await page.locator('.textWidgetAnnotation input').inputValue()).toBe('')
  await page.keyboard.press('Enter')
  await page.waitForFunction(
    () => document.querySelector<HTMLInputElement>('.textWidgetAnnotation input')?.value === 'I am Eve',
  )
})

test('an amount with a decimal comma can be composed by the keyboard, entered again and continued', async ({
  openFile,
}) => {
  const file = await PDFDocument.create()
  const field = file.getForm().createTextField('rent')
  field.addToPage(file.addPage([595, 842]), { x: 60, y: 600, width: 200, height: 30 })
  const script = (JS: string) => file.context.obj({ S: 'JavaScript', JS: PDFString.of(JS) })
  const scripts = { K: script('AFNumber_Keystroke(2, 2)'), F: script('AFNumber_Format(2, 2, 0, 0, "", true)') }
  field.acroField.dict.set(PDFName.of('AA'), file.context.obj(scripts))
  file.addJavaScript('open', 'this.getField("rent").value = "1"')
  const page = await openFile(Buffer.from(await file.save()))
  await waitForCall(page, 'docloaded')
  await page.getByLabel('More').tap()
  await tap(page, 'formScripts')
  const input = page.locator('.textWidgetAnnotation input')
  const shows = (text: string) =>
    page.waitForFunction(
      expected => document.querySelector<HTMLInputElement>('.textWidgetAnnotation input')?.value === expected,
      text,
    )
  await shows('1')
  const keyboard = await page.context().newCDPSession(page)
  // The open script leaves 1 in the field. Adding 234,5 makes 1234,5, shown as 1.234,50 once the
  // field is left. The empty entry visits the field without typing and must change nothing. The 7
  // must then land directly behind the 5, although the field showed a 0 there before it was
  // touched.
  for (const [typed, shown] of [
    ['234,5', '1.234,50'],
    ['', '1.234,50'],
    ['7', '1.234,57'],
  ] as const) {
    await input.tap()
    await page.keyboard.press('End')
    // Each step replaces the composition with a longer one: 2, then 23, then 234 and so on, with
    // the caret at its end. `Input.insertText` then commits the text. For the empty entry, neither
    // is sent.
    for (let end = 1; end <= typed.length; end++) {
      const text = typed.slice(0, end)
      await keyboard.send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end })
    }
    if (typed) await keyboard.send('Input.insertText', { text: typed })
    await page.touchscreen.tap(200, 700)
    await shows(shown)
  }
})

test('an endless script is stopped, and fields can be filled in', async ({ openFile }) => {
  const page = await openFile(pdfFile([{ note: '', hasField: true }], 'while (true);'))
  await waitForCall(page, 'docloaded')
  await page.getByLabel('More').tap()
  await tap(page, 'formScripts')
  await page.getByText('scripts were stopped').waitFor()
  await page.locator('.textWidgetAnnotation input').fill('Ann')
  await tap(page, 'editorSave')
  await waitForCall(page, 'finishSaveBlob')
})

test('a document that failed to load can be requested again', async ({ openFile, pageErrors }) => {
  const page = await openFile()
  const tryAgain = page.getByText('Try again')
  await tryAgain.waitFor()
  pageErrors.splice(0)
  // Of several matching routes, the one registered last answers, so this one replaces the 404 of
  // `openPdf` for the second request.
  await page.route('**/document.pdf', route => route.fulfill({ body: pdfFile([{}]) }))
  await tryAgain.tap()
  await waitForCall(page, 'docloaded')
})

test('if the library cannot run, the app is notified and the page can be closed', async ({ openPage, pageErrors }) => {
  const page = await openPage('about:blank')
  // The missing method and the replaced script must be in place before `openPdf` navigates, so
  // `openFile` cannot be used here. The replaced script throws as soon as it runs, and the app
  // gets neither init nor docloaded.
  await page.addInitScript(() => Reflect.deleteProperty(String.prototype, 'toWellFormed'))
  await page.route('**/viewer.js', route => route.fulfill({ body: 'Array.fromTheFuture()' }))
  await openPdf(page, new URL('pdf_editor/web/viewer.html', inject('siteAddress')))
  await page.getByText('Update the system web view').waitFor()
  await tap(page, 'editorExit')
  await waitForCall(page, 'quit')
  expect((await takeCalls(page)).calls).toEqual(['appChannel', 'appErr', 'quit'])
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('fromTheFuture')])
})

test('a page whose script failed to load can be reloaded', async ({ openPage, pageErrors }) => {
  const page = await openPage('about:blank')
  await page.route('**/viewer.js', route => route.abort())
  await openPdf(page, new URL('pdf_editor/web/viewer.html', inject('siteAddress')), pdfFile([{}]))
  await page.getByText('The document cannot be opened.').waitFor()
  expect(pageErrors.splice(0)).toEqual([expect.stringContaining('viewer.js')])
  // The route has to go before the retry, or viewer.js would be aborted again. The route for the
  // document stays, and the init script runs again on a reload.
  await page.unroute('**/viewer.js')
  await page.getByText('Try again').tap()
  await waitForCall(page, 'docloaded')
})

test('the keyboard does not cover what is being typed', async ({ openFile }) => {
  const page = await openFile(pdfFile([{}, {}]))
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await beginText(page, 60, 680)
  await page.keyboard.type('Low')
  // The smaller window stands for an opened keyboard. The text was begun at the height 680, below
  // the new bottom at 450, so the page has to bring it into view above the footer.
  await page.setViewportSize({ width: 390, height: 450 })
  await page.waitForFunction(() => {
    const text = document.querySelector('.freeTextEditor')!.getBoundingClientRect()
    return text.bottom < document.querySelector('footer')!.getBoundingClientRect().top
  })
})

test('a protected document asks for its password until it is right', async ({ openFile }) => {
  const page = await openFile(readFileSync('test/pages/locked.pdf'))
  for (const password of ['guess', 'secret']) {
    await page.locator('dialog input').fill(password)
    await page.keyboard.press('Enter')
  }
  await waitForCall(page, 'docloaded')
})

test('leaving a changed document asks for confirmation, unless the app closes the page', async ({ openFile }) => {
  // A page with annotations is drawn again when editing ends, which must not start editing again.
  const page = await openFile(pdfFile([{ note: 'Old' }]))
  await waitForCall(page, 'docloaded')
  await drawStroke(page, 400)
  await takeCalls(page)
  await tap(page, 'editorExit')
  await page.getByText('Stay').tap()
  // Earlier calls were taken out, so the empty list shows that staying sends nothing to the app.
  // `js_closeEditor` then plays the part of the app, and must lead to quit without an answer from
  // the user.
  expect((await takeCalls(page)).calls).toEqual([])
  await page.evaluate('js_closeEditor()')
  await waitForCall(page, 'quit')
})

test('text is found on all pages', async ({ openFile }) => {
  const page = await openFile(pdfFile([{ text: 'First' }, { text: 'Second' }, { text: 'Second again' }]))
  await waitForCall(page, 'docloaded')
  await tap(page, 'openFindBar')
  await page.getByRole('searchbox').fill('second')
  // The search ignores case, so it finds one result on page 2 and one on page 3. Enter moves to
  // the second result, and the page number must follow.
  await page.getByText('1/2').waitFor()
  await page.keyboard.press('Enter')
  await page.getByText('2/2').waitFor()
  await page.getByText('3 / 3').waitFor()
})

test('the page works from disk, with its Chinese texts', async ({ openPage }) => {
  const page = await openPage('about:blank')
  const address = pathToFileURL(`${inject('siteDirectory')}/pdf_editor/web/viewer.html`)
  await openPdf(page, address, pdfFile([{}]), 'zh')
  await waitForCall(page, 'docloaded')
  await startEditing(page)
  await beginText(page, 100, 200)
  await page.locator('[default-content="输入文字…"]').waitFor()
})
